import { Pipe, type PipeTransform } from '@angular/core';
import type { Maybe } from '@/basics/values';

const THUMBNAIL = '/assets/img/thumbnail.svg';
const SIZE_NAMES = ['zx100', 'zx200', 'zx400', 'zx700'];

/** A picture, or a drawn one in its place. The argument names either a scaled copy or the template's own fallback. */
@Pipe({ name: 'defaultPic' })
export class DefaultPicPipe implements PipeTransform {
  transform(address: Maybe<string>, sizeOrFallback = ''): string {
    if (SIZE_NAMES.includes(sizeOrFallback)) return address ? `${address}-${sizeOrFallback}` : THUMBNAIL;
    return address || sizeOrFallback || THUMBNAIL;
  }
}
