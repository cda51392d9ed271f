/*
 * Checks how a chat session is completed for one viewer: which side becomes the partner, and which
 * line sums up the last message. Both tables reuse one session and vary only the user id or the
 * content.
 */
import { describe, expect, it } from 'vitest';
import { parseContent, type ChatSession } from './chat';

const SESSION: ChatSession = {
  id: '1',
  fromUserId: 'buyer',
  fromUserName: '小满',
  fromUserAvatar: 'buyer.png',
  toUserId: 'staff',
  toUserName: '陈老师',
  toUserAvatar: 'staff.png',
  relationType: 'O',
  relationId: '7',
  content: '',
  updateTime: '2026-01-01 10:00:00',
  count: 0,
};

describe('parseContent', () => {
  it.each([
    ['buyer', { partnerId: 'staff', partnerName: '陈老师', partnerAvatar: 'staff.png' }],
    ['staff', { partnerId: 'buyer', partnerName: '小满', partnerAvatar: 'buyer.png' }],
  ])('shows the %s the other side', (userId, partner) => {
    expect(parseContent(SESSION, userId)).toMatchObject(partner);
  });

  // Text wins over video, video over voice, voice over picture. JSON that holds no object, such as
  // 666 or null, counts as typed text.
  it.each([
    ['', '发起了会话'],
    ['{"txt":"看这里","pic":"p"}', '看这里'],
    ['{"txt":"","pic":"p","voice":"a","video":"v"}', '发来了一段视频'],
    ['{"txt":null,"pic":"p","voice":"a"}', '发来了一段录音'],
    ['{"pic":"p"}', '发来了一张图片'],
    ['{"file":"f"}', ''],
    ['在吗', '在吗'],
    ['666', '666'],
    ['null', 'null'],
  ])('sums up %j as %j', (content, summary) => {
    expect(parseContent({ ...SESSION, content }, 'buyer').data.txt).toBe(summary);
  });
});
