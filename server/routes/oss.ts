import { issueUploadToken } from '../files/upload-tokens';
import { oneOf } from '../fields';
import type { Routes } from '../operation';
import { BUCKETS } from '../../src/environments/buckets';

export const oss: Routes = {
  'GET /system/oss/getToken/:kind': ({ params }) => ({
    token: issueUploadToken(BUCKETS[oneOf(params['kind'], ['1', '2', '3', '4'])]),
  }),
};
