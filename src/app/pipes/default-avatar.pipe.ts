import { Pipe, type PipeTransform } from '@angular/core';
import type { Maybe } from '@/basics/values';

/** A person's picture, or the drawn one for somebody who has none. */
@Pipe({ name: 'defaultAvatar' })
export class DefaultAvatarPipe implements PipeTransform {
  transform(address: Maybe<string>): string {
    return address || 'assets/img/avatar.svg';
  }
}
