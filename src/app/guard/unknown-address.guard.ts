import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';

/** Started on an unknown address the app goes home; later such an address leaves the page as it is. */
export const unknownAddressGuard: CanActivateFn = () => {
  const router = inject(Router);
  return router.lastSuccessfulNavigation() ? false : router.parseUrl('/');
};
