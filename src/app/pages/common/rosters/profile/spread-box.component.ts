/*
 * Offers the viewer's invitation as a copied code, a shared text or a QR code, and leads to the
 * referrals page. Copying and sharing work on the `Invitation` passed in; for the QR code the box
 * only emits `showQr`.
 */
import { Component, inject, input, output } from '@angular/core';
import { QrCodeComponent } from '@/components/qr-code/qr-code.component';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import type { Invitation } from '@/shared/user/invitation';

/** On one's own profile: the three ways to invite somebody, and the way to those who came. */
@Component({
  selector: 'app-spread-box',
  imports: [QrCodeComponent],
  templateUrl: './spread-box.component.html',
  styleUrl: './spread-box.component.scss',
})
export class SpreadBoxComponent {
  private readonly viewer = inject(GlobalData).userProfile;
  private readonly links = inject(PageLinks);
  private readonly utils = inject(Utils);

  /** One whose code has loaded. */
  readonly invitation = input.required<Invitation>();
  readonly showQr = output();

  protected copyToClipboard(): void {
    Utils.copyToClipboard(this.invitation().spreadCode());
    this.utils.showToast('已复制至您的的剪贴板');
  }

  protected share(): Promise<void> {
    return this.invitation().share('滴滴打题！真人视频答疑！包月,不限时，不限次数！');
  }

  protected openReferrals(): void {
    // The user type matters only on a tablet: "TEA" goes to `teaReferrals` and others to
    // `stuReferrals`. On other devices the target is `referrals` for everybody.
    const onTablet = this.viewer().userType === 'TEA' ? 'teaReferrals' : 'stuReferrals';
    void this.links.go(Utils.getCurrentOS().isTablet ? onTablet : 'referrals');
  }
}
