/*
 * Edits a roster application in a local draft and sends it on `submit`. The draft starts from the
 * server's entry laid over blanks, and typing, pictures and the video reach it through `change`.
 * Uploads run on their own and put their addresses into the draft when they finish, so `submit`
 * waits for them before it reads the draft. `submit` is public, for the page that holds the form
 * to call.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { closeCircle } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { split } from '@/basics/texts';
import { entriesOf, type Maybe } from '@/basics/values';
import { AddTileComponent } from '@/components/media-grid/add-tile.component';
import { isOk } from '@/records/api-response';
import type { DravelonRosterInfo, RosterApplication } from '@/records/dravelon';
import { BLANK, PROOF_PICTURES, faultOf, type Draft } from '@/records/roster-application';
import { DravelonService } from '@/services/api/dravelon.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker } from '@/shared/picture-picker';
import { TextModelDirective } from '@/shared/text-model.directive';
import { allSettled } from '@/shared/uploads/uploads';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { StepsComponent } from '../steps.component';
import { ProofVideo } from './proof-video';
import { ProofsComponent } from './proofs.component';
import { ReviewRowComponent } from './review-row.component';

/**
 * `as const` keeps the names as literal types, so that they can serve as the `keyof Draft` that
 * `write` asks for.
 */
const CONTACT_FIELDS = [
  { name: 'contactName', label: '姓名', type: 'text' },
  { name: 'contactTel', label: '电话', type: 'tel' },
  { name: 'address', label: '地址', type: 'text' },
] as const;

const STEPS = [
  '1、提交材料(推荐由村、镇、学校等开具的贫困生红章证明)',
  '2、平台核实材料、确认使用地网络环境(限Mireval计划)',
  '3、审核通过可获得免费答疑权限(限课程）',
  '---以下为参加城乡Mireval计划后续流程---',
  '4、获得捐助定制款:智能台灯+学习Pad',
  '5、收取设备及电话流量卡物流',
  '6、积极完成日常Mireval任务城乡互动',
];

/** The user's application to the roster. The server learns of a change only with `submit`. */
@Component({
  selector: 'app-entry-form',
  imports: [
    AddTileComponent,
    IonIcon,
    IonSelect,
    IonSelectOption,
    ProofsComponent,
    ReviewRowComponent,
    StepsComponent,
    TextModelDirective,
    UploadsComponent,
  ],
  templateUrl: './entry-form.component.html',
  styleUrl: './entry-form.component.scss',
})
export class EntryFormComponent {
  private readonly dravelon = inject(DravelonService);
  protected readonly pictures = new PicturePicker({ holdsMany: true });
  private readonly utils = inject(Utils);
  private readonly sending = new OneAtATime();
  protected readonly videos = new ProofVideo();

  /** What the server holds, if the user has applied before. */
  readonly entry = input.required<Maybe<DravelonRosterInfo>>();

  protected readonly contactFields = CONTACT_FIELDS;
  protected readonly closeCircle = closeCircle;
  protected readonly steps = STEPS;
  /**
   * The later spread wins, so fields from `entriesOf` replace those of the entry, and the rest,
   * such as its id, come along. A new `entry` rebuilds the draft and drops what was typed.
   */
  protected readonly draft = linkedSignal<Draft>(() => ({ ...this.entry(), ...entriesOf(this.entry(), BLANK) }));

  private readonly picList = computed(() => split(this.draft().pics, ','));

  async submit(): Promise<void> {
    // Checked before the wait, so a faulty form is refused at once, with no request.
    const fault = faultOf(this.draft());
    if (fault) return this.utils.showAlert('提示', fault);
    await this.sending.run(async () => {
      // Finishing uploads write their addresses into the draft. It is read after this wait; read
      // earlier, it would go out without them.
      if (!(await allSettled(this.pictures, this.videos))) return;
      const answer = await firstValueFrom(this.dravelon.applyRoster(this.draft() as RosterApplication));
      this.utils.showToast(isOk(answer) ? '申请成功,敬请留意工作人员的回访电话!' : answer.msg);
    });
  }

  /**
   * Lays the changes over the draft as it stands at that moment, so typing and a finishing upload
   * don't undo each other.
   */
  protected change(changes: Partial<Draft>): void {
    this.draft.update((draft) => ({ ...draft, ...changes }));
  }

  protected write(field: keyof Draft, text: string): void {
    this.change({ [field]: text });
  }

  protected addPicture(chooser: HTMLInputElement): void {
    const limit = { ...PROOF_PICTURES, held: this.picList().length };
    // The list is read when an upload ends, not when it starts. With 'a' held and b and c on their
    // way, the draft becomes 'a,b' and then 'a,b,c'; an early reading would lose b. `join()` puts
    // commas, which `picList` splits at.
    void this.pictures.pick(chooser, ({ url }) => this.change({ pics: [...this.picList(), url].join() }), { limit });
  }

  /**
   * Drops whatever equals the address: 'a,b' without b is 'a', and the last picture leaves ''.
   */
  protected removePicture(url: string): void {
    this.change({
      pics: this.picList()
        .filter((other) => other !== url)
        .join(),
    });
  }

  /**
   * There is room for one video, so a new address replaces the one before.
   */
  protected addVideo(chooser: HTMLInputElement): void {
    this.videos.pick(chooser, (video) => this.change({ video }));
  }
}
