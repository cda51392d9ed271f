import { BUCKETS } from '@env/buckets';
import { oneOf, text } from '../frame/fields';
import { issueUploadToken } from '../files/upload-tokens';
import type { Routes } from '../frame/operation';
import { relay } from '../push/relay';
import { issueChannelToken } from '../rooms/channel-tokens';

export const oss: Routes = {
  'GET /system/oss/getToken/:kind': ({ userId, token, params }): { token: string } => ({
    token: issueUploadToken({ userId, login: token, bucket: BUCKETS[oneOf(params['kind'], ['1', '2', '3', '4'])] }),
  }),
  'POST /system/oss/getRtcToken': ({ userId, body, names }): { token: string } => ({
    token: issueChannelToken(userId, names.meant(text(body['channelName']))),
  }),
  'POST /system/oss/sendPtpMessage': (call): void => relay(call, text(call.body['to']), text(call.body['data'], 4000)),
};
