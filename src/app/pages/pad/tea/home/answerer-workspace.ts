import { computed, effect, inject } from '@angular/core';
import { AnswererQuestions } from '@/pages/common/questions/answerer-questions';
import type { Person } from '@/pages/common/questions/people';
import { levelName, type UserAnswerer } from '@/records/answerer';
import type { ChannelMemberState } from '@/records/channel';
import { isCharity } from '@/records/labels';
import { ChannelService } from '@/services/api/channel.service';
import { PageLinks } from '@/services/core/page-link';
import { Reading } from '@/shared/reading';
import { QuestionPane } from '../../common/workspace/question-pane';
import { LIST_LENGTH, reviewName, type Workspace } from '../../common/workspace/workspace';

const MEMBER_STANDINGS: Partial<Record<ChannelMemberState, string>> = { '1': '待审核', '-1': '已退回' };

/** Unlike an asker's, a new identity waits for its answerer, who has to apply. */
function standingOf({ state, level }: UserAnswerer): string | undefined {
  if (state === '2') return levelName(level);
  return state === '0' ? '未提交审核' : reviewName({ state });
}

/** An answerer sees everything through one label name, whichever scenes it stands in. */
export class AnswererWorkspace implements Workspace {
  private readonly channels = inject(ChannelService);
  private readonly links = inject(PageLinks);
  private readonly questions = new AnswererQuestions({
    pageSize: LIST_LENGTH,
    state: '0,1,2,3,4',
    orderByColumn: 'state,create_time ',
  });
  private readonly labels = this.questions.labels;

  readonly ownPage = 'teaProfile';
  readonly labelRead = this.questions.labelRead;
  readonly people = this.questions.people;
  readonly list = this.questions.list;
  readonly pane = new QuestionPane(this.list);

  private readonly currentLabel = computed(() =>
    this.labels.entries().find(({ labelName }) => labelName === this.labels.name()),
  );
  private readonly labelCode = computed(() => this.currentLabel()?.labelCode);
  private readonly joined = new Reading(
    (labelCode) => labelCode && this.channels.searchAnswerer({ pageSize: 200, labelCode }),
    { about: this.labelCode },
  );
  /** An owner answers in his channel without being one of its members. */
  private readonly owned = new Reading((labelCode) => labelCode && this.channels.searchOwn({ labelCode }), {
    about: this.labelCode,
  });

  readonly labelRows = computed(() =>
    this.labels.entries().map((label) => ({
      key: label.labelName,
      name: label.labelName,
      scene: label.labelCodeArr.length > 1 ? '多场景' : label.sceneName,
      isChosen: label === this.currentLabel(),
      isCharity: isCharity(label),
      standing: standingOf(label),
    })),
  );
  readonly channelRows = computed(() => [
    ...(this.owned.value() ?? []).map(({ id, name }) => ({ id: `own-${id}`, channelName: name, standing: '频道主' })),
    ...(this.joined.value()?.rows ?? []).map((member) => ({ ...member, standing: MEMBER_STANDINGS[member.state] })),
  ]);
  readonly mayAddChannel = computed(() => this.currentLabel()?.state === '2');
  readonly showsPeople = computed(() => this.people.all().length > 0);

  constructor() {
    // Each load of the labels brings a new record, so the channels follow that too.
    effect(() => {
      if (!this.currentLabel()) return;
      void this.joined.reload();
      void this.owned.reload();
    });
  }

  load(): void {
    void this.questions.load();
  }

  selectLabel(name: string): void {
    this.questions.selectLabel(name);
  }

  selectPerson(person: Person): void {
    this.questions.selectPerson(person);
  }

  openLabels(): void {
    void this.links.modal('padTeaLabels', { showType: 2 });
  }

  openChannels(): void {
    void this.links.modal('channels', { labelCode: this.labels.codes().join() });
  }
}
