import { InjectionToken } from '@angular/core';
import type { PaymentOptions } from '@/shared/payment';

/** What the membership page says differently on a phone and on a tablet. */
export interface MembershipWording extends Pick<PaymentOptions, 'channelChoice'> {
  searchTab: string;
  noPurchases: string;
  signedAnswerers: string;
  coveredLabels: string;
  cycle?: string;
  chooseLabels: string;
  /** Stands in a bought label in place of its scene. */
  bought?: string;
  /** Follows a number of answerers. */
  answererUnit?: string;
  refunded: string;
  /** Shows a refused refund as an alert under this header instead of as a toast. */
  refundRefusalHeader?: string;
}

export const MEMBERSHIP_WORDING = new InjectionToken<MembershipWording>('MEMBERSHIP_WORDING');
