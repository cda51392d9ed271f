import { BUCKETS } from '@env/buckets';
import { oneOf, text } from '../frame/fields';
import { issueUploadToken } from '../files/upload-tokens';
import type { Routes } from '../frame/operation';
import { relay } from '../push/relay';
import { issueChannelToken } from '../rooms/channel-tokens';

export const oss: Routes = {
  'GET /system/oss/getToken/:kind': ({ userId, token, params }) => ({
    token: issueUploadToken({ userId, login: token, bucket: BUCKETS[oneOf(params['kind'], ['1', '2', '3', '4'])] }),
  }),
  'POST /system/oss/getRtcToken': ({ userId, body }) => ({
    token: issueChannelToken(userId, text(body['channelName'])),
  }),
  'POST /system/oss/sendPtpMessage': ({ userId, token, body }) =>
    relay(userId, text(body['to']), text(body['data'], 4000), token),
};
