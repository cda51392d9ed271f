import { inject } from '@angular/core';
import { PAGES } from '@/app.pages';
import { PageLinks } from '@/shared/page-link';
import { GlobalData } from '../global-data';
import type { TransferMessage } from '../net';
import type { NetService } from '../net.service';
import { Overlays } from '../overlays';
import { Utils } from '../utils';

/** Registers what the app does with transfers: notices, and the requests to talk that other clients send. */
export function answerTransfers(net: NetService): void {
  const profile = inject(GlobalData).userProfile;
  const links = inject(PageLinks);
  const overlays = inject(Overlays);

  async function enterRoom({ roomId, fromUserId, questionId }: TransferMessage, initiator: '0' | '1'): Promise<void> {
    await overlays.dismissAll();
    await links.go(PAGES.tutor, { roomId, remoteId: fromUserId, questionId, initiator });
  }

  async function answerCall(request: TransferMessage): Promise<void> {
    const { fromUserId: toUserId, questionId } = request;
    if (!toUserId) return;
    const isAccepted = await (questionId
      ? overlays.confirm('答疑接单', '您的答疑任务有人接单啦,是否接通?', '接通', '拒绝')
      : overlays.confirm('呼叫转入', '您有人找啦，是否接通?', '接通', '拒绝'));
    const { userId: fromUserId, userName: fromUserName } = profile();
    const answer = { code: 'call_resp', toUserId, fromUserId, fromUserName, questionId } as const;
    if (!isAccepted) return net.transfer({ ...answer, replyCode: 'reject' });
    const roomId = Utils.getUuid(10, 3);
    net.transfer({ ...answer, replyCode: 'accept', roomId });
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
