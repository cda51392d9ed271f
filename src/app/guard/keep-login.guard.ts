import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { FROM_HISTORY } from '@/services/core/app-nav';
import { GlobalData } from '@/services/core/global-data';

/** Entering a login page ends the login, so one that the browser's history brings back leads home instead. */
export const keepLoginGuard: CanActivateFn = () => {
  const router = inject(Router);
  const isFromHistory = router.currentNavigation()?.extras.info === FROM_HISTORY;
  return isFromHistory && inject(GlobalData).logined ? router.parseUrl('/') : true;
};
