import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { map } from 'rxjs';
import { FROM_HISTORY } from '@/services/core/app-nav';
import { UserService } from '@/services/login/user.service';

/** Entering a login page ends the login, so one that the browser's history brings back leads home instead. */
export const keepLoginGuard: CanActivateFn = () => {
  const router = inject(Router);
  if (router.currentNavigation()?.extras.info !== FROM_HISTORY) return true;
  const confirmation = inject(UserService).confirmLogin();
  return confirmation.pipe(map((isLoggedIn) => !isLoggedIn || router.parseUrl('/')));
};
