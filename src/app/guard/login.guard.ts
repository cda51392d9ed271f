import { Injectable, inject } from '@angular/core';
import type { CanActivate, UrlTree } from '@angular/router';
import type { Observable } from 'rxjs';
import { UserService } from '@/services/login/user.service';

/** Opens a route only with a login that the server has confirmed in this run. */
@Injectable({ providedIn: 'root' })
export class LoginGuard implements CanActivate {
  private readonly users = inject(UserService);

  canActivate(): Observable<true | UrlTree> {
    return this.users.checkLogin();
  }
}
