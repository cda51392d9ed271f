import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { withScriptedServer } from '../../../../testing/scripted-server';
import type { QuestionInfo } from '@/records/question';
import { PageLinks } from '@/services/core/page-link';
import { LiveRooms } from '@/services/push/live-rooms';
import { CardActions } from './card-actions';
import type { QuestionList } from './question-list';

it('opens the answerer’s profile, but not above a lesson that has begun since the tap', async () => {
  const { subject, agree } = withScriptedServer(() => new CardActions({ side: 'asker' } as QuestionList));
  const go = vi.spyOn(TestBed.inject(PageLinks), 'go').mockResolvedValue(true);
  const mustStay = vi.spyOn(TestBed.inject(LiveRooms), 'mustStay').mockReturnValue(false);
  const tap = async () => {
    void subject.showUserDetail({ answererId: 'tea', labelCode: '101' } as QuestionInfo);
    await agree('/velko/userAnswerer/loadInfo', { id: '7' });
  };
  await tap();
  mustStay.mockReturnValue(true);
  await tap();
  expect(go.mock.calls).toEqual([['teaProfile', { userId: 'tea', answererId: '7' }]]);
});
