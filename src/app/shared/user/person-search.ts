import { inject, signal } from '@angular/core';
import { plainMobile } from '@/basics/texts';
import { UserService } from '@/services/login/user.service';
import { Reading } from '../reading';

const MOBILE_LENGTH = 11;

/** Finds users by mobile number, as soon as it is complete. */
export class PersonSearch {
  private readonly users = inject(UserService);
  private readonly mobile = signal('');

  readonly result = new Reading((userId) => this.users.searchUser({ userId }), { about: this.mobile });

  find(typed: string): void {
    const mobile = plainMobile(typed);
    if (mobile.length !== MOBILE_LENGTH) return;
    this.mobile.set(mobile);
    void this.result.reload();
  }
}
