import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { map } from 'rxjs';
import { FROM_HISTORY, LOGIN_ENDS } from '@/services/core/app-nav';
import { UserService } from '@/services/login/user.service';

/** Entering a login page ends the login, so one that the browser's history or a reload brings back leads home instead. */
export const keepLoginGuard: CanActivateFn = (_, { url }) => {
  const router = inject(Router);
  // Only an entry that the app has shown before has a state.
  const isReload = !router.lastSuccessfulNavigation() && !!history.state && LOGIN_ENDS.test(url);
  if (!isReload && router.currentNavigation()?.extras.info !== FROM_HISTORY) return true;
  const check = inject(UserService).checkLogin();
  return check.pipe(map((answer) => answer !== true || router.parseUrl('/')));
};
