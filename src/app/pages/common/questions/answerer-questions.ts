import { inject } from '@angular/core';
import { AnswererService } from '@/services/api/answerer.service';
import { LabelChoice } from '@/shared/label-choice';
import { LastSteps } from '@/shared/last-steps';
import { withRetry } from '@/shared/reading';
import { HeldLabels } from '../labels/held-labels';
import { People, type Person } from './people';
import { QuestionList, type QuestionListOptions } from './question-list';

/** An answerer's labels, the people of the chosen one, and the questions that label and person leave. */
export class AnswererQuestions {
  private readonly steps = inject(LastSteps);

  readonly held = new HeldLabels(inject(AnswererService).my, { onValue: () => this.followLabels() });
  readonly labelRead = withRetry(this.held, () => this.load());
  readonly labels = new LabelChoice(this.held.rows);
  readonly people = new People('answerer', this.labels);
  readonly list: QuestionList;

  constructor(options?: QuestionListOptions) {
    this.list = new QuestionList('answerer', options);
  }

  async load(): Promise<void> {
    this.list.listen();
    await Promise.all([this.held.reload(), this.people.load()]);
    if (this.list.filter()?.partnerId && !this.people.chosen()) this.showLabel();
  }

  selectLabel(name: string): void {
    // Labels that are still on their way must not lead away from here.
    this.steps.take('answerer');
    this.labels.select(name);
    this.showLabel();
  }

  selectPerson(person: Person): void {
    const [labelName, partnerId] = [this.labels.name(), person.userId];
    this.people.choose(person);
    if (partnerId !== this.list.filter()?.partnerId) this.list.show({ labelName, partnerId });
  }

  /** A list that is narrowed to one person stays so for as long as their label does. */
  private followLabels(): void {
    const hasStepped = this.labels.goTo(this.steps.take('answerer'));
    const stays = this.labels.keep() && !hasStepped;
    if (stays && this.people.chosen()) this.list.reload();
    else this.showLabel();
  }

  /** Nobody stays chosen, or the call button would ring a person who is no longer shown. */
  private showLabel(): void {
    const labelName = this.labels.name();
    this.people.choose(undefined);
    if (labelName) this.list.show({ labelName });
    else this.list.clear();
  }
}
