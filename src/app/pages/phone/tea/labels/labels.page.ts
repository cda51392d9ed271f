import { Component, inject, input } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';
import type { LabelInfo } from '@/records/labels';
import { Utils } from '@/services/utils/utils';
import { Validators } from '@/basics/validators';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageLinks } from '@/services/core/page-link';
import { onScreen } from '@/shared/screen/on-screen';
import { ANSWERER_LABELS_IMPORTS, AnswererLabels } from '../../../common/labels/answerer/answerer-labels';
import { ScenePicker } from '../../../common/labels/picker/scene-picker';

const BINDING_TIPS = '为及时答疑派单(短信+AI电话),请绑定手机号';

/** The answerer's qualifications on a phone. Labels are taken only by an account that has a mobile number. */
@Component({
  selector: 'app-phone-tea-labels',
  imports: ANSWERER_LABELS_IMPORTS,
  templateUrl: '../../../common/labels/answerer/answerer-labels.html',
  styleUrl: '../../../common/labels/answerer/answerer-labels.scss',
})
export default class LabelsPage extends AnswererLabels {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly utils = inject(Utils);
  private readonly binding = new OneAtATime();

  /** `msg` says which qualification the opener missed. */
  readonly data = input<{ msg?: string }>();

  protected readonly isTablet = false;
  protected readonly picker: ScenePicker = new ScenePicker({ reload: () => this.initAllWithMe() });

  constructor() {
    super();
    onScreen({
      shown: () => this.initAllWithMe(),
      entered: () => {
        const msg = this.data()?.msg;
        if (msg) this.utils.showAlert('认证提示', msg);
        this.checkMustMobile();
      },
    });
  }

  protected override clickLabel(label: LabelInfo): void {
    if (this.checkMustMobile()) super.clickLabel(label);
  }

  /** Whether the account has a mobile number. If not, it is asked for one. */
  private checkMustMobile(): boolean {
    const isMobile = this.hasMobile();
    if (!isMobile) void this.binding.run(() => this.offerBinding());
    return isMobile;
  }

  private async offerBinding(): Promise<void> {
    await this.links.modal('bindingMobile', { tips: BINDING_TIPS }, 'autoscreen-modal');
    // A number that had an account already logs in there, and that account has labels of its own.
    if (this.hasMobile()) this.initAllWithMe();
  }

  private hasMobile(): boolean {
    return Validators.isMobileNumber(this.globalData.getUserProfile().userId ?? '');
  }
}
