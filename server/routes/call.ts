import type { Data } from '@/records/api-response';
import type { CallLog } from '@/records/call';
import { calls, endCall, type DirectCall } from '../data/calls';
import { faceOf } from '../data/users';
import { oneOf, seconds, text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';
import { requireRinging } from '../push/ringing';

export const call: Routes = {
  'POST /velko/callLog/create': ({ userId, body }): Data<string> => {
    const fromUserId = text(body['fromUserId']);
    requireRinging(fromUserId, userId);
    const kinds = oneOf(body['kinds'], ['help', 'common']);
    return { data: calls.add({ fromUserId, toUserId: userId, kinds, taskId: text(body['taskId']), state: '1' }).id };
  },

  'GET /velko/callLog/:id': ({ userId, params }): Data<CallLog> => ({ data: callLog(ownCall(userId, params['id'])) }),

  // A side that reloads its room starts again, and both sides may stop: the first time counts.
  'POST /velko/callLog/startTiming': ({ userId, body }): void => {
    const { id, state, startedAt = Date.now() } = ownCall(userId, body['id']);
    if (state !== '1') refuse('通话已结束');
    calls.update(id, { startedAt });
  },

  'POST /velko/callLog/stopTiming': ({ userId, body }): void =>
    endCall(ownCall(userId, body['id']), Date.now(), seconds(body['pauseSeconds'])),
};

function ownCall(userId: string, id: unknown): Readonly<DirectCall> {
  const found = calls.get(text(id));
  return found && [found.fromUserId, found.toUserId].includes(userId) ? found : refuse('通话不存在');
}

function callLog(record: DirectCall): CallLog {
  const [from, to] = [faceOf(record.fromUserId), faceOf(record.toUserId)];
  return {
    ...record,
    fromUserName: from.name,
    fromUserAvatar: from.avatar,
    toUserName: to.name,
    toUserAvatar: to.avatar,
  };
}
