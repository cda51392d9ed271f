import type { Routes } from './operation';
import { login } from './routes/login';
import { oss } from './routes/oss';
import { user } from './routes/user';

/** Every operation that the local server knows: one table for each service of the app. */
export const OPERATIONS: Routes = {
  ...login,
  ...oss,
  ...user,
};
