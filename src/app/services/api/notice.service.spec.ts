import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { NoticeService } from './notice.service';

/**
 * Has to equal the service's own key, which isn't exported; otherwise the prepared marks would not
 * be found.
 */
const KEY = 'VELKO_LOCAL_NOTICE_STATUS';
const NOW = Date.parse('2026-06-01T08:00:00.000Z');

const daysAgo = (days: number) => new Date(NOW - days * 86_400_000).toISOString();
/**
 * The notice itself says '1', so an answer of '0' proves that its own state is ignored until it is
 * marked.
 */
const broadcast = (id: string) => ({ id, toType: 'ALL', state: '1' }) as const;

function setUp(stored?: string): NoticeService {
  setUpApp();
  if (stored) localStorage.setItem(KEY, stored);
  return TestBed.inject(NoticeService);
}

describe('NoticeService', () => {
  afterEach(() => vi.useRealTimers());

  // The text `null` stays a message although it is valid JSON, and a duration of 12.2 comes out as
  // 13.
  it.each([
    ['', { message: null, type: null }],
    ['<b>你好</b>', { message: '<b>你好</b>', type: null }],
    ['null', { message: 'null', type: null }],
    ['{"type":"voice","url":"u","duration":12.2}', { message: null, type: 'voice', url: 'u', duration: 13 }],
  ])('reads the content %j', (content, expected) => {
    expect(setUp().parseNoticeContent({ content })).toMatchObject(expected);
  });

  // A cut-off text, an object and a list holding null must all count as no marks, and marking must
  // still work over them.
  it.each([undefined, '[{"id', '{}', '[null]'])('takes a broadcast as unread until it is marked, over %j', (stored) => {
    const notices = setUp(stored);
    expect(notices.getLocalNoticeState(broadcast('1'))).toBe('0');
    notices.setLocalNoticeState(broadcast('1'));
    expect(['1', '2'].map((id) => notices.getLocalNoticeState(broadcast(id)))).toEqual(['1', '0']);
  });

  it('leaves personal notices to the server', () => {
    const notices = setUp();
    const personal = { id: '1', toType: 'PSN', state: '1' } as const;
    notices.setLocalNoticeState(personal);
    expect([notices.getLocalNoticeState(personal), localStorage.getItem(KEY)]).toEqual(['1', null]);
  });

  // The number 1 and the text '1' count as one id, so the new mark replaces the old one, at the
  // end. A mark of 361 days goes; one of exactly 360 stays, as does one whose time can't be
  // parsed, since a comparison with NaN is false.
  it('keeps one mark for a notice, and drops old marks only when it writes', () => {
    vi.setSystemTime(NOW);
    const mark = (id: string | number, time: string) => ({ id, time, state: '1' });
    const kept = [mark('3', daysAgo(360)), mark('4', 'unreadable')];
    const notices = setUp(JSON.stringify([mark(1, daysAgo(5)), mark('2', daysAgo(361)), ...kept]));
    // Reading ignores age, so the mark of 361 days still counts until the next write.
    expect(notices.getLocalNoticeState(broadcast('2'))).toBe('1');
    notices.setLocalNoticeState(broadcast('1'));
    expect(JSON.parse(localStorage.getItem(KEY) ?? '')).toEqual([...kept, mark('1', daysAgo(0))]);
  });
});
