import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { GlobalData } from '@/services/core/global-data';

/** Entering a login page ends the login, so one that the browser's history brings back leads home instead. */
export const keepLoginGuard: CanActivateFn = () => {
  const router = inject(Router);
  // An address that was typed in has no state yet.
  const isFromHistory = router.currentNavigation()?.trigger === 'popstate' && !!history.state;
  return isFromHistory && inject(GlobalData).logined ? router.parseUrl('/') : true;
};
