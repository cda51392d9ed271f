import type { Routes } from './operation';
import { dict } from './routes/dict';
import { login } from './routes/login';
import { oss } from './routes/oss';
import { rosters } from './routes/rosters';
import { user } from './routes/user';

/** Every operation that the local server knows: one table for each service of the app. */
export const OPERATIONS: Routes = {
  ...dict,
  ...login,
  ...oss,
  ...rosters,
  ...user,
};
