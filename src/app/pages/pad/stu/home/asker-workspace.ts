import { DestroyRef, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { People, type Person } from '@/pages/common/questions/people';
import { QuestionList } from '@/pages/common/questions/question-list';
import { isCharity } from '@/records/labels';
import { isLive, type ListedQuestion } from '@/records/question';
import { PageLinks } from '@/services/core/page-link';
import { SolvePushes } from '@/services/push/solve-pushes';
import { Asking } from '@/shared/asking/asking';
import { DispatchFollower, type Ending } from '@/shared/asking/dispatch-follower';
import { DISPATCH_MANNERS } from '@/shared/asking/dispatch-manner';
import type { PickedPicture } from '@/shared/picture-picker';
import { withRetry } from '@/shared/reading';
import { QuestionPane } from '../../common/workspace/question-pane';
import { LIST_LENGTH, reviewName, type Workspace } from '../../common/workspace/workspace';

/** An asker reads and asks under one label at a time. */
export class AskerWorkspace implements Workspace {
  private readonly links = inject(PageLinks);

  readonly asking = new Asking({
    manner: DISPATCH_MANNERS.workspace,
    needsNoPicture: true,
    noLabelToast: '请选择标签话题',
    depositTips: '余额不足10元,请充值!',
  });
  private readonly labels = this.asking.labels;
  private readonly labelCode = computed(() => this.labels.currentLabel()?.labelCode);

  readonly ownPage = 'stuProfile';
  readonly labelRead = withRetry(this.labels.identities, () => this.load());
  readonly people = new People('asker', { codes: () => [this.labelCode() ?? []].flat() });
  readonly list = new QuestionList('asker', { pageSize: LIST_LENGTH });
  readonly pane = new QuestionPane(this.list);

  readonly labelRows = computed(() =>
    this.labels.labelList().map((label) => ({
      key: label.labelCode,
      name: label.labelName,
      scene: label.sceneName,
      isChosen: label.labelCode === this.labelCode(),
      isCharity: isCharity(label),
      standing: isCharity(label) ? reviewName(label) : undefined,
    })),
  );
  readonly channelRows = this.labels.channelList;
  readonly mayAddChannel = computed(() => !!this.labelCode());
  readonly showsPeople = computed(() => this.people.companions().length > 0);

  constructor() {
    // The labels that arrive make their own choice, and the chosen answerer's signing may be gone after a reload.
    effect(() => {
      const shown = this.list.filter();
      const isListed = !shown?.partnerId || !!this.people.chosen();
      const fits = !!shown && shown.labelCode === this.labelCode() && isListed;
      if (!fits && this.labelRead.status() === 'resolved') untracked(() => this.showLabel());
    });
    inject(DispatchFollower)
      .ended.pipe(takeUntilDestroyed())
      .subscribe((ending) => this.noteEnding(ending));
    // The list tells how each search goes, also one that another device has begun.
    inject(DestroyRef).onDestroy(inject(SolvePushes).follow(() => true));
  }

  load(): void {
    this.list.reload();
    void this.asking.load();
    void this.people.load();
  }

  selectLabel(labelCode: string): void {
    this.labels.selectLabel({ labelCode });
    this.showLabel();
  }

  /** Only an answerer narrows the list. */
  selectPerson(person: Person): void {
    this.people.choose(person);
    const shown = this.list.filter();
    if (person.signing && person.userId !== shown?.partnerId) this.list.show({ ...shown, partnerId: person.userId });
  }

  openLabels(): void {
    void this.links.modal('padStuLabels');
  }

  openChannels(): void {
    void this.links.modal('channels', { labelCode: this.labelCode() });
  }

  /** A live question heads the list and fills the pane; a task has opened its own chat. Answers whether it is posted. */
  async ask({ url, voice }: PickedPicture): Promise<boolean> {
    const chosen = this.people.chosen();
    const offerTo = chosen?.signing && this.people.isOnline(chosen) ? [chosen.userId] : [];
    const asked = await this.asking.ask({ imgUrl: url, voiceUrl: voice, offerTo });
    if (!asked) return false;
    // Nobody has taken it yet, so a list of one answerer's questions would lack it or soon lose it.
    if (this.list.filter()?.partnerId) this.list.show({ labelCode: this.labelCode() });
    if (!isLive(asked)) return true;
    this.pane.show(asked.id);
    // What the server adds to a question stays unknown until the next load; a row shows none of it yet.
    const row = { ...asked, money: asked.agreedPrice, state: '0', createTime: new Date().toISOString() };
    this.list.putFirst(row as ListedQuestion);
    return true;
  }

  private showLabel(): void {
    this.people.choose(undefined);
    this.list.show({ labelCode: this.labelCode() });
  }

  private noteEnding({ id, outcome }: Ending): void {
    if (outcome === 'cancelled' || outcome === 'replaced') this.list.dismiss((question) => question.id === id);
    else this.list.reload();
    // Its chat stays, and tells how the question stands now.
    if (this.pane.holds(id)) this.pane.show(id);
  }
}
