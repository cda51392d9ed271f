import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Utils } from '@/services/utils/utils';
import { setUpApp, silence } from '../../../testing/app-test-bed';
import { ChatNotices } from './chat-notices';

it.each([
  ['taken', 200, 0],
  ['refused, which the user is told', 500, 1],
])('a notice is repeated as the same one over a silent line, until it is %s', async (_, code, alerts) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const showAlert = vi.fn();
  const { requestTo, network } = setUpApp({ providers: [{ provide: Utils, useValue: { showAlert } }] });
  TestBed.inject(ChatNotices).send('2', { type: 'chat', questionId: '7' });
  const sent = ['lost', 'lost', 'answered'].map((fate) => {
    const request = requestTo('/system/oss/sendPtpMessage');
    request.flush(fate === 'lost' ? silence() : { code, msg: '不行' });
    vi.advanceTimersByTime(2000);
    return request.request.body;
  });
  network.verify();
  expect(sent).toEqual(
    Array(3).fill({ to: '2', data: '{"type":"chat","questionId":"7"}', requestId: sent[0].requestId }),
  );
  expect(sent[0].requestId).toBeTruthy();
  expect(showAlert).toHaveBeenCalledTimes(alerts);
});
