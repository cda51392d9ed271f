import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { MAX_INTRODUCTION_LENGTH, MAX_PROOF_PICTURES, proofPictures, type UserAnswerer } from '@/records/answerer';
import { groupByScene, isCharity, type LabelInfo, type NewIdentity, type SceneGroup } from '@/records/labels';
import { AnswererService } from '@/services/api/answerer.service';
import { isOk, isSilent, type ApiResponse } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker } from '@/shared/picture-picker';
import { HeldLabels } from '../held-labels';

/** An answerer's identities of one category. */
export interface MySceneGroup extends SceneGroup<UserAnswerer> {
  open: boolean;
  checkAll: boolean;
}

const holds = (url: string) => (identity: UserAnswerer) => proofPictures(identity.certUrl).includes(url);

/** An answerer's identities, and the application that is put together for the selected ones. */
export class Qualifications {
  private readonly answerers = inject(AnswererService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();

  /** The groups that were opened or closed, by scene code. Otherwise only the first is open. */
  private readonly opened = signal<Record<string, boolean>>({});
  /** The pictures uploaded for this selection. They show although its certified identities lack them. */
  private readonly uploaded = signal<string[]>([]);
  private lastChange: Promise<unknown> = Promise.resolve();
  /** The introduction as the server has it. Anything else in the box was typed. */
  private storedMind = '';

  readonly held = new HeldLabels(this.answerers.my);
  readonly applying = new OneAtATime();
  readonly pictures = new PicturePicker({ holdsMany: true });
  readonly selectedIds = signal<ReadonlySet<string>>(new Set());
  readonly auditMind = signal('');

  readonly mySubSceneList = computed((): MySceneGroup[] =>
    groupByScene(this.held.rows()).map((group, index) => ({
      ...group,
      open: this.opened()[group.sceneCode] ?? index === 0,
      checkAll: group.labelList.every(({ id }) => this.selectedIds().has(id)),
    })),
  );
  readonly selected = computed(() => this.held.rows().filter(({ id }) => this.selectedIds().has(id)));
  /** The selected identities whose proof may still change. */
  readonly uncertified = computed(() => this.selected().filter(({ state }) => state !== '2'));
  /** The pictures that all selected identities have in common. */
  readonly picList = computed(() => {
    const all = new Set(this.selected().flatMap(({ certUrl }) => proofPictures(certUrl)));
    const holders = (url: string) => (this.uploaded().includes(url) ? this.uncertified() : this.selected());
    return [...all].filter((url) => holders(url).every(holds(url)));
  });
  readonly canReq = computed(() => this.uncertified().some(({ certUrl }) => certUrl));
  readonly isFree = computed(() => this.held.rows().some(isCharity));

  /** Loads the identities, which come back unselected. */
  async reload(): Promise<void> {
    this.select(new Set());
    await this.held.reload();
  }

  setOpen(sceneCode: string, open: boolean): void {
    this.opened.update((opened) => ({ ...opened, [sceneCode]: open }));
  }

  selectMyLabel(identity: UserAnswerer): void {
    this.setSelected([identity], !this.selectedIds().has(identity.id));
    if (this.auditMind() && this.auditMind() !== this.storedMind) return;
    this.storedMind = identity.auditMind ?? '';
    this.auditMind.set(this.storedMind);
  }

  selectAll({ labelList, checkAll }: MySceneGroup): void {
    this.setSelected(labelList, !checkAll);
  }

  /** Takes a label of the catalogue, or gives it back. Asks first where an application or a certification goes with it. */
  async toggleLabel(label: LabelInfo, identity: NewIdentity): Promise<void> {
    const held = this.held.rows().find(({ labelCode }) => labelCode === identity.labelCode);
    if (held && held.state !== '0') return this.deleteConfirm(held);
    // So that the new identity is in sight among the user's own.
    this.setOpen(identity.sceneCode, true);
    await this.held.toggle(label, {
      add: () => this.answerers.add(identity),
      remove: ({ labelCode }) => this.answerers.delete({ labelCode }),
    });
  }

  async deleteConfirm({ labelCode }: UserAnswerer): Promise<void> {
    const question = { header: '移除确认', message: '您确认移除吗?', success: null };
    if (!(await this.confirm.run(this.answerers.delete({ labelCode }), question))) return;
    this.globalData.isFlash = true;
    await this.reload();
  }

  /** Adds the chosen picture to every selected identity that is not certified yet. */
  async uploadImg(chooser: HTMLInputElement): Promise<void> {
    const identities = this.uncertified();
    const obstacle = this.uploadObstacle();
    if (obstacle) {
      chooser.value = '';
      return this.utils.showAlert('提示', obstacle);
    }
    await this.pictures.pick(chooser, ({ url }) => {
      this.uploaded.update((urls) => [...urls, url]);
      // After silence it stays in its place for another try, or the application would go out without it.
      return this.updateCert(identities, (urls) => [...new Set([...urls, url])]);
    });
  }

  async removePic(url: string): Promise<void> {
    await this.updateCert(this.uncertified(), (urls) => urls.filter((other) => other !== url));
  }

  /** Applies for the selected identities that have proof. They count as in review once the server has agreed. */
  async reqAudit(): Promise<void> {
    await this.applying.run(async () => {
      if (!(await this.pictures.settled())) return;
      await this.lastChange;
      const ids = this.uncertified().flatMap(({ id, certUrl }) => (certUrl ? id : []));
      const auditMind = this.auditMind();
      if (!ids.length) return this.utils.showAlert('提示', '请选择标签并上传资料图片');
      if (auditMind.length > MAX_INTRODUCTION_LENGTH) return this.utils.showAlert('提示', '自我介绍请控制在300字内');
      const free = this.isFree() ? 'y' : 'n';
      const request = this.answerers.reqAudit({ ids: ids.join(), auditMind: auditMind || null, free });
      if (!isOk(await this.answerTo(request))) return;
      this.storedMind = auditMind;
      ids.forEach((id) => this.patch(id, { state: '1', auditMind, free }));
      this.globalData.isFlash = true;
      this.utils.showToast('提交成功');
    });
  }

  /** Switches free charity answering on or off, for all identities. */
  agreeFree(): Promise<void> {
    return this.inTurn(async () => {
      const before = this.held.rows();
      const free = this.isFree() ? 'n' : 'y';
      before.forEach(({ id }) => this.patch(id, { free }));
      if (!isOk(await this.answerTo(this.answerers.agreeFree({ free })))) {
        before.forEach((identity) => this.patch(identity.id, { free: identity.free }));
      } else if (free === 'y') {
        this.utils.showToast('感谢您提供免费公益答疑');
      }
    });
  }

  private uploadObstacle(): string | undefined {
    if (!this.selected().length) return '请先选择对应的项目';
    if (!this.uncertified().length) return '已认证的项目不能修改证明资料';
    const room = MAX_PROOF_PICTURES - this.pictures.all().length;
    const isFull = this.uncertified().some(({ certUrl }) => proofPictures(certUrl).length >= room);
    return isFull ? '最多只能上传5张证明图片' : undefined;
  }

  /**
   * Changes the pictures of these identities at once, and back for each one that isn't saved. False if the server has
   * not answered for all of them.
   */
  private updateCert(identities: UserAnswerer[], change: (urls: string[]) => string[]): Promise<boolean> {
    return this.inTurn(async () => {
      const current = this.held.rows().filter(({ id }) => identities.some((identity) => identity.id === id));
      const saves = current.map(async ({ id, certUrl }) => {
        const url = change(proofPictures(certUrl)).join();
        this.patch(id, { certUrl: url });
        const answer = await this.answerTo(this.answerers.updateCert({ ids: id, url }));
        this.patch(id, { certUrl: isOk(answer) ? url : certUrl });
        return !isSilent(answer);
      });
      return (await Promise.all(saves)).every(Boolean);
    });
  }

  /** A change sends whole values, so it waits until the one before it is kept or taken back. */
  private inTurn<T>(change: () => Promise<T>): Promise<T> {
    const turn = this.lastChange.then(change);
    this.lastChange = turn;
    return turn;
  }

  /** Shows why, if the server hasn't agreed. */
  private async answerTo(request: Answer): Promise<ApiResponse> {
    const answer = await firstValueFrom(request);
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return answer;
  }

  private patch(id: string, changes: Partial<UserAnswerer>): void {
    this.held.value.update((rows) => rows?.map((row) => (row.id === id ? { ...row, ...changes } : row)));
  }

  private setSelected(identities: UserAnswerer[], isSelected: boolean): void {
    const ids = new Set(this.selectedIds());
    identities.forEach(({ id }) => (isSelected ? ids.add(id) : ids.delete(id)));
    this.select(ids);
  }

  private select(ids: ReadonlySet<string>): void {
    this.selectedIds.set(ids);
    this.uploaded.set([]);
  }
}
