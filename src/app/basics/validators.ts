import { isMobileNumber } from './texts';

/** The input tests of the forms. */
export class Validators {
  static readonly isMobileNumber = isMobileNumber;
}
