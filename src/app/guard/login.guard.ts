import { Injectable, inject } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, UrlTree } from '@angular/router';
import type { Observable } from 'rxjs';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';

/** Opens a route only with a login that the server has confirmed in this run. */
@Injectable({ providedIn: 'root' })
export class LoginGuard implements CanActivate {
  private readonly globalData = inject(GlobalData);
  private readonly users = inject(UserService);

  canActivate(route: ActivatedRouteSnapshot): Observable<true | UrlTree> {
    if (this.globalData.getUserProfile().token) fetchCode(route);
    return this.users.checkLogin();
  }
}

/** The router would ask for the pages' code only after the server's answer. It also reports a failure then. */
function fetchCode({ routeConfig, firstChild }: ActivatedRouteSnapshot): void {
  Promise.resolve(routeConfig?.loadComponent?.()).catch(console.warn);
  if (firstChild) fetchCode(firstChild);
}
