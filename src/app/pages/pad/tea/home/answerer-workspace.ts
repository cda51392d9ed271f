import { computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { AnswererQuestions } from '@/pages/common/questions/answerer-questions';
import type { Person } from '@/pages/common/questions/people';
import { levelName } from '@/records/answerer';
import type { ChannelInfo, ChannelMemberInfo, ChannelMemberState } from '@/records/channel';
import { isCharity } from '@/records/labels';
import { ChannelService } from '@/services/api/channel.service';
import { PageLinks } from '@/services/core/page-link';
import { LatestRead } from '@/shared/lists/latest-read';
import { QuestionPane } from '../../common/workspace/question-pane';
import { LIST_LENGTH, reviewName, type Workspace } from '../../common/workspace/workspace';

const MEMBER_STANDINGS: Partial<Record<ChannelMemberState, string>> = { '1': '待审核', '-1': '已退回' };

/** An answerer sees everything through one label name, whichever scenes it stands in. */
export class AnswererWorkspace implements Workspace {
  private readonly channels = inject(ChannelService);
  private readonly links = inject(PageLinks);
  private readonly channelRead = new LatestRead();
  private readonly ownChannelRead = new LatestRead();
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
  private readonly channelList = linkedSignal({ source: this.labelCode, computation: (): ChannelMemberInfo[] => [] });
  /** An owner answers in his channel without being one of its members. */
  private readonly ownChannels = linkedSignal({ source: this.labelCode, computation: (): ChannelInfo[] => [] });

  readonly labelRows = computed(() =>
    this.labels.entries().map((label) => ({
      key: label.labelName,
      name: label.labelName,
      scene: label.labelCodeArr.length > 1 ? '多场景' : label.sceneName,
      isChosen: label === this.currentLabel(),
      isCharity: isCharity(label),
      standing: label.state === '2' ? levelName(label.level) : reviewName(label),
    })),
  );
  readonly channelRows = computed(() => [
    ...this.ownChannels().map(({ id, name }) => ({ id: `own-${id}`, channelName: name, standing: '频道主' })),
    ...this.channelList().map((member) => ({ ...member, standing: MEMBER_STANDINGS[member.state] })),
  ]);
  readonly mayAddChannel = computed(() => this.currentLabel()?.state === '2');
  readonly showsPeople = computed(() => this.people.all().length > 0);

  constructor() {
    // Each load of the labels brings a new record, so the channels follow that too.
    effect(() => {
      const labelCode = this.currentLabel()?.labelCode;
      untracked(() => void this.loadMyChannel(labelCode));
    });
  }

  load(): void {
    this.list.resume();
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

  private async loadMyChannel(labelCode: string | undefined): Promise<void> {
    if (!labelCode) return [this.channelRead, this.ownChannelRead].forEach((read) => read.forget());
    await Promise.all([
      this.channelRead
        .run(this.channels.searchAnswerer({ pageSize: 200, labelCode }))
        .then((answer) => answer && this.channelList.set(answer.rows)),
      this.ownChannelRead
        .run(this.channels.searchOwn({ labelCode }))
        .then((answer) => answer && this.ownChannels.set(answer.data)),
    ]);
  }
}
