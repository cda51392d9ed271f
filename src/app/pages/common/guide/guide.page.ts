import { Component, DestroyRef, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { swapHorizontalOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { AnswererService } from '@/services/api/answerer.service';
import { isOk } from '@/records/api-response';
import { AskerService } from '@/services/api/asker.service';
import { GlobalData } from '@/services/core/global-data';
import { insist } from '@/services/core/insist';
import type { LabelInfo, NewIdentity } from '@/records/labels';
import { NativeService } from '@/services/native/native.service';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { PageLinks } from '@/services/core/page-link';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { LabelPickerComponent } from '../labels/picker/label-picker.component';
import { SceneDialogComponent } from '../labels/picker/scene-dialog.component';
import { ScenePicker } from '../labels/picker/scene-picker';

const ROLES = [
  {
    code: 'STU',
    name: '我要提问',
    motto: '拍下难题',
    promise: '老师在线讲给你听',
    picture: 'assets/img/guide-asker.svg',
  },
  {
    code: 'TEA',
    name: '我要答疑',
    motto: '用你所长',
    promise: '陪学生弄懂每道题',
    picture: 'assets/img/guide-answerer.svg',
  },
] as const;
type Role = (typeof ROLES)[number];

/** A new account's first page: a role, and the labels to begin with. */
@Component({
  selector: 'app-guide',
  imports: [IonButton, IonContent, IonIcon, IonSpinner, LabelPickerComponent, SceneDialogComponent],
  templateUrl: './guide.page.html',
  styleUrl: './guide.page.scss',
})
export default class GuidePage {
  private readonly answerers = inject(AnswererService);
  private readonly askers = inject(AskerService);
  private readonly globalData = inject(GlobalData);
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);

  protected readonly picker = new ScenePicker({ isGuide: true });
  protected readonly role = signal<Role>(ROLES[0]);
  /** The codes of the marked labels. They are dropped with their category. */
  protected readonly marked = linkedSignal({
    source: computed(() => this.picker.subScene()?.id),
    computation: (): ReadonlySet<string> => new Set(),
  });
  protected readonly submitting = new OneAtATime();

  protected readonly roles = ROLES;
  protected readonly swapIcon = swapHorizontalOutline;

  constructor() {
    void this.picker.loadMyDefaultSceneList();
    onScreen({ entered: () => this.native.hideLaunchScreen(), engages: () => true });
  }

  protected clickLabel({ id }: LabelInfo): void {
    const marked = new Set(this.marked());
    if (!marked.delete(id)) marked.add(id);
    this.marked.set(marked);
  }

  protected addLabels(): Promise<void> {
    return this.submitting.run(async () => {
      const role = this.role();
      const labels = this.picker.labelList().filter(({ id }) => this.marked().has(id));
      const identities = labels.map((label) => this.picker.identityFor(label));
      if (!identities.length) return this.utils.showToast('请至少选一个标签');
      const answer = await firstValueFrom(this.users.updateUserType(role.code));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      GlobalData.setTea(role.code === 'TEA');
      // The guide doesn't come again, so no label may be lost on its way.
      await Promise.all(identities.map((identity) => this.labelBinding(role, identity)));
      if (!this.life.destroyed) await this.links.goRoot('/');
    });
  }

  protected onSkip(): void {
    const home = Utils.getCurrentOS().isTablet ? 'stuHome' : 'phone';
    void this.links.goRoot(this.links.address(home));
  }

  private async labelBinding(role: Role, identity: NewIdentity): Promise<void> {
    const api = role.code === 'TEA' ? this.answerers : this.askers;
    const answer = await firstValueFrom(insist(() => api.add(identity)));
    if (isOk(answer)) this.globalData.isFlash = true;
    else this.utils.showToast(answer.msg);
  }
}
