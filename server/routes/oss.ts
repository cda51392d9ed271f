import { BUCKETS } from '../../src/environments/buckets';
import { oneOf } from '../fields';
import { issueUploadToken } from '../files/upload-tokens';
import type { Routes } from '../operation';

export const oss: Routes = {
  'GET /system/oss/getToken/:kind': ({ params }) => ({
    token: issueUploadToken(BUCKETS[oneOf(params['kind'], ['1', '2', '3', '4'])]),
  }),
};
