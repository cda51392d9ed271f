import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { CMD, isOwnCopy, type SketchpadCmd, type UserType } from '@/records/board/sketchpad';
import type { Known } from '@/records/board/versions';
import { RoomTalk } from './room-talk';

describe('RoomTalk', () => {
  beforeEach(() => vi.stubGlobal('screen', { width: 1200, height: 2000 }));
  afterEach(() => vi.unstubAllGlobals());

  /** A room that delivers as the server does. Its log tells who sent what to whom. */
  function room(known?: Known) {
    const talks = new Map<string, RoomTalk>();
    const queue: SketchpadCmd[] = [];
    const log: string[] = [];

    function join(userId: string, userType: UserType): RoomTalk {
      const note = (what: unknown, touid?: string | null) => log.push(`${userId} ${what} ${touid || 'all'}`);
      const talk = new RoomTalk({
        me: () => ({ userId, userType }),
        send: (command) => void (note(command.code, command.touid), queue.push(command)),
        known: () => known,
        handOver: (touid) => note('history', touid),
        tell: () => undefined,
      });
      talks.set(userId, talk);
      log.length = 0;
      queue.push(talk.joinCommand());
      talk.sendScreenSize(true);
      for (let command; (command = queue.shift());) {
        for (const [id, member] of talks)
          if ((command.touid || id) === id && !isOwnCopy(command, id)) member.hear(command);
      }
      return talk;
    }
    return { join, log };
  }

  it.each<[UserType, UserType, string[]]>([
    ['TEA', 'STU', ['first history late', 'first 103 late', 'first 110 late']],
    ['STU', 'TEA', ['first 101 all', 'first 110 late', 'late history first', 'late 103 first']],
    ['STU', 'STU', ['first 110 late']],
    ['TEA', 'TEA', ['first 110 late']],
  ])('%s is there and %s joins', (firstType, lateType, answers) => {
    const { join, log } = room();
    const [first, late] = [join('first', firstType), join('late', lateType)];
    expect(log).toEqual(['late 110 all', ...answers]);
    expect([first.members().length, late.members().length]).toEqual([2, firstType === lateType ? 1 : 2]);
  });

  it.each<[UserType, UserType]>([
    ['TEA', 'STU'],
    ['STU', 'TEA'],
  ])('%s and a later %s make up for what either has missed, once', (firstType, lateType) => {
    const { join, log } = room({ here: [], gone: [] });
    join('first', firstType);
    join('late', lateType);
    const histories = log.filter((line) => line.includes('history'));
    expect(histories.slice(0, 2).sort()).toEqual(['first history late', 'late history first']);
    expect(histories.length).toBeLessThan(5);
  });

  it('lists a member who returns once and last, and keeps attributes that are set', () => {
    const { join } = room();
    const teacher = join('teacher', 'TEA');
    ['pupil', 'guest', 'pupil'].forEach((userId) => join(userId, 'STU'));
    teacher.hear({ code: 102, userId: 'pupil', attrName: 'voipClientId', attrValue: 'c1' });
    teacher.hear({ code: CMD.memberAttr, userId: 'nobody', attrName: 'voipClientId', attrValue: 'c2' });
    expect(teacher.members().map(({ userId }) => userId)).toEqual(['teacher', 'guest', 'pupil']);
    expect(teacher.findMember('STU')).toMatchObject({ voipClientId: 'c1', state: 'online', targetScale: 1.66 });
    expect(teacher.findMember(null, 'nobody')).toEqual({});
  });
});
