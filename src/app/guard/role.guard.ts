/*
 * Asks for the network type and lets the route open if there is none; any other answer redirects
 * to an address chosen from the login, the user's type and the device.
 */
import { Injectable, inject } from '@angular/core';
import { Router, type CanActivate, type UrlTree } from '@angular/router';
import { map, type Observable } from 'rxjs';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import type { UserProfile } from '@/records/user';
import { Utils } from '@/services/utils/utils';

/** Shows the splash page only while there is no network, and otherwise leads straight to the user's home. */
@Injectable({ providedIn: 'root' })
export class RoleGuard implements CanActivate {
  private readonly router = inject(Router);
  private readonly native = inject(NativeService);
  private readonly globalData = inject(GlobalData);

  /**
   * The order counts: without a token the type is ignored, and a new user gets the guide on any
   * device. On a tablet, whoever isn't a teacher gets the student's home.
   */
  static getHomePage({ token, userType }: Pick<UserProfile, 'token' | 'userType'>): string {
    if (!token) return 'login';
    if (userType === GlobalData.USER_TYPE_NEW) return 'guide';
    if (!Utils.getCurrentOS().isTablet) return 'phone';
    return userType === GlobalData.USER_TYPE_TEA ? 'pad/tea' : 'pad/stu';
  }

  canActivate(): Observable<true | UrlTree> {
    // A function, so that the profile is read when the network's answer arrives.
    const home = () => this.router.parseUrl(RoleGuard.getHomePage(this.globalData.getUserProfile()));
    return this.native.getNetworkType().pipe(map(({ type }) => type === 'NONE' || home()));
  }
}
