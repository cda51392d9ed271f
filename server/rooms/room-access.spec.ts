import { describe, expect, it, vi } from 'vitest';
import type { QuestionKinds } from '@/records/question';
import { PEOPLE } from '../seeds/people';
import { questions } from '../data/questions/questions';
import { settings } from '../frame/settings';
import { call, useSeededServer } from '../testing';
import { DAY, MINUTE } from '../frame/time';
import { acceptedCall, questionOf, signal } from './testing';

useSeededServer();

const [pupil, teacher, stranger] = [PEOPLE.pupil.id, PEOPLE.teacher.id, PEOPLE.secondTeacher.id];
const PURCHASE = { goodsId: '5' };

function settledQuestion(age: number, kinds: QuestionKinds = '0'): string {
  return questions.update(questionOf(pupil, teacher), { kinds, state: '4', stateTime: Date.now() - age }).id;
}

async function whoGetsAToken(channelName: string): Promise<string[]> {
  const users = [pupil, teacher, stranger];
  const answers = await Promise.all(users.map((id) => call(id, 'POST /system/oss/getRtcToken', { channelName })));
  return users.filter((_, index) => answers[index]['token']);
}

describe('who may enter', () => {
  it.each<[string, () => string | Promise<string>, string[]]>([
    ['the room of a question', () => `A${questionOf(pupil, teacher)}`, [pupil, teacher]],
    ['the chat of a question', () => questionOf(pupil, teacher), [pupil, teacher]],
    ['the room of a question that nobody has taken', () => `A${questionOf(pupil, '')}`, [pupil]],
    ['the room of a question that was just settled', () => `A${settledQuestion(0)}`, [pupil, teacher]],
    ['the room of a question that was settled before', () => `A${settledQuestion(2 * MINUTE)}`, []],
    ['the chat of a question that was settled before', () => settledQuestion(2 * MINUTE), [pupil, teacher]],
    ['the room of a purchase that has just ended', () => settledQuestion(0, '-3'), [pupil, teacher]],
    ['the room of a purchase that ended before', () => settledQuestion(2 * MINUTE, '-3'), []],
    ['the room of a call', async () => `C${await acceptedCall(pupil, teacher)}`, [pupil, teacher]],
    ['a call room under the id of a question', () => `C${questionOf(pupil, teacher)}`, []],
    ['a room that nothing names', () => 'A404', []],
    ['a room without a name', () => '', []],
    ['the test channel', () => settings.testChannel, [pupil, teacher, stranger]],
  ])('%s', async (_, room, allowed) => {
    expect(await whoGetsAToken(await room())).toEqual(allowed);
  });
});

describe('the room of a purchase call', () => {
  const ring = () => signal(pupil, teacher, 'call', PURCHASE);
  const accept = () => signal(teacher, pupil, 'accept', PURCHASE);

  it.each<[string, (() => unknown)[], string[]]>([
    ['opens once the callee accepts', [ring, accept], [pupil, teacher]],
    ['is closed while it rings', [ring], []],
    ['stays closed after a hang-up', [ring, () => signal(pupil, teacher, 'hangup'), accept], []],
    ['stays closed after a refusal', [ring, () => signal(teacher, pupil, 'reject'), accept], []],
    ['is not opened by an ordinary call', [() => signal(pupil, teacher, 'call'), accept], []],
    ['is not opened by somebody who was not called', [ring, () => signal(stranger, pupil, 'accept', PURCHASE)], []],
    ['closes in time', [ring, accept, () => vi.setSystemTime(Date.now() + DAY)], []],
    [
      'passes to the next seller',
      [ring, accept, () => signal(pupil, stranger, 'call', PURCHASE), () => signal(stranger, pupil, 'accept')],
      [pupil, stranger],
    ],
  ])('%s', async (_, steps, allowed) => {
    for (const step of steps) await step();
    expect(await whoGetsAToken(`B${pupil}`)).toEqual(allowed);
  });
});
