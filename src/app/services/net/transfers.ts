import { inject } from '@angular/core';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import type { NetEvents, TransferMessage } from '@/records/net';
import type { EventPool } from '@/services/core/event-pool';
import { Overlays } from '@/services/core/overlays';
import { getUuid } from '@/basics/texts';

/** Registers what the app does with transfers: notices, and the requests to talk that other clients send. */
export function answerTransfers(net: EventPool<NetEvents>, send: (message: TransferMessage) => void): void {
  const profile = inject(GlobalData).userProfile;
  const links = inject(PageLinks);
  const overlays = inject(Overlays);

  async function enterRoom({ roomId, fromUserId, questionId }: TransferMessage, initiator: '0' | '1'): Promise<void> {
    await overlays.dismissAll();
    await links.go('tutor', { roomId, remoteId: fromUserId, questionId, initiator });
  }

  async function answerCall(request: TransferMessage): Promise<void> {
    const { fromUserId: toUserId, questionId } = request;
    if (!toUserId) return;
    const isAccepted = await (questionId
      ? overlays.confirm('答疑接单', '您的答疑任务有人接单啦,是否接通?', '接通', '拒绝')
      : overlays.confirm('呼叫转入', '您有人找啦，是否接通?', '接通', '拒绝'));
    const { userId: fromUserId, userName: fromUserName } = profile();
    const answer = { code: 'call_resp', toUserId, fromUserId, fromUserName, questionId } as const;
    if (!isAccepted) return send({ ...answer, replyCode: 'reject' });
    const roomId = getUuid(10, 3);
    send({ ...answer, replyCode: 'accept', roomId });
    await enterRoom({ ...request, roomId }, '0');
  }

  net.addEventListener('call', (request) => void answerCall(request));
  net.addEventListener('call_resp', (answer) => {
    if (answer.replyCode === 'accept') void enterRoom(answer, '1');
    else overlays.showToast('对方正忙，请稍后再尝试！');
  });
  net.addEventListener('call_err', () => overlays.showToast('对方不在线,连线失败！'));
  net.addEventListener('notice', ({ title }) => overlays.showToast(title));
}
