import { endSession, extendSession } from '../data/sessions';
import { loginResult } from '../data/users';
import { open, type Routes } from '../operation';

export const user: Routes = {
  'POST /logout': open(({ token }) => endSession(token)),
  'GET /velko/user/refreshToken': ({ userId, token }) => {
    extendSession(token);
    return loginResult(userId);
  },
};
