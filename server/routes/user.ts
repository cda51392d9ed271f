import type { Data } from '@/records/api-response';
import { MAX_REPORT_LENGTH, type City, type LoginResult, type OnlineUser } from '@/records/user';
import type { FoundUser, NameAndDescription, ProfileEdit, UserProfileInfo } from '@/records/user';
import { bindMobile, closeAccount, logIn } from '../data/accounts';
import { checkPassword, setPassword } from '../data/login/passwords';
import { complaints, feedbacks } from '../data/reports';
import { nameFor } from '../data/names';
import { seesOnline } from '../data/online';
import { countFans, rosterOf } from '../data/rosters';
import { endAllSessions, endSession } from '../data/login/sessions';
import { HOME_CITY, faceOf, requireUser, users } from '../data/users';
import { oneOf, sized, text, webAddress } from '../frame/fields';
import { refuse, taking, type Call, type Fields, type Routes } from '../frame/operation';
import { choiceOf, endRest, reportNotBusy, reportState } from '../push/presence';
import { provenMobile } from './login';

const MAX_IDS_LENGTH = 20_000;

export const user: Routes = {
  'GET /velko/userProfile/:id': ({ userId, params }): Data<UserProfileInfo> => ({
    data: profile(params['id'] === 'self' ? userId : params['id'], userId),
  }),
  'GET /velko/user/getMySpreadCode': ({ userId }): { spreadCode: string } => ({
    spreadCode: requireUser(userId).spreadCode,
  }),
  'POST /velko/user/search': ({ userId, body }): Data<FoundUser[]> => {
    const id = text(body['userId']);
    // Not the number that was typed: the reader's lists may hold them already.
    return { data: users.get(id) ? [{ id: nameFor(userId, id), ...faceOf(id) }] : [] };
  },
  // An address on the local network says nothing about a place: users keep their city, or get the server's own.
  'POST /velko/user/locationCity': ({ userId }): City => {
    const known = requireUser(userId);
    const { cityCode, cityName } = known.cityCode ? known : users.update(userId, HOME_CITY);
    return { cityCode, cityName };
  },

  'POST /velko/user/whoOnline': taking(2 * MAX_IDS_LENGTH, ({ userId, body }): Data<OnlineUser[]> => {
    const ids = new Set(text(body['ids'], MAX_IDS_LENGTH).split(','));
    return { data: [...ids].filter((id) => seesOnline(userId, id)).map((id) => ({ id })) };
  }),
  'POST /velko/user/updateState': ({ userId, token, body }): void => {
    const state = oneOf(body['state'], ['1', '2', '3']);
    if (state === '1' && body['keepsRest']) reportNotBusy(userId, token);
    else if (state === '1' && body['endsRest']) endRest(userId);
    else reportState(userId, token, state);
  },

  'POST /velko/user/updateKinds': ({ userId, body }): void =>
    void users.update(userId, { kinds: oneOf(body['kinds'], ['STU', 'TEA']) }),
  'POST /velko/user/updateAvatar': ({ userId, body }): void =>
    void users.update(userId, { avatar: webAddress(body['url']) }),
  'POST /velko/user/updateName': ({ userId, body }): void => void users.update(userId, nameAndDescription(body)),
  'POST /velko/user/updateInfo': ({ userId, body }): void =>
    void users.update(userId, {
      ...nameAndDescription(body),
      avatar: webAddress(body['avatar']),
      background: webAddress(body['background']),
      gender: oneOf(body['gender'], ['男', '女', '']),
      birthday: birthday(body['birthday']),
    } satisfies Required<Omit<ProfileEdit, 'id'>>),

  'POST /velko/user/changePwd': ({ userId, token, address, body }): void => {
    checkPassword(userId, text(body['userPwd']), address);
    setPassword(userId, text(body['userPwd2']), text(body['userPwd3']));
    endAllSessions(userId, token);
  },
  'POST /velko/user/bindingMobile': ({ userId, token, address, body }): LoginResult => {
    const mobile = provenMobile(body['mobile'], body['code'], address);
    endSession(token);
    bindMobile(userId, mobile);
    return logIn(mobile);
  },
  'POST /velko/user/logoff': ({ userId }): void => closeAccount(userId),

  'POST /velko/user/feedback': ({ userId, body }): void => {
    const [description, appName] = [text(body['description']), text(body['cfg'])];
    if (!description && !appName) refuse('请输入描述内容');
    feedbacks.add({ userId, kinds: text(body['kinds'], 20), description, appName });
  },
  'POST /velko/complaint/push': complain,
  'POST /velko/complaint/chat': complain,
};

/** What others may know of a user, and for the user alone the birthday and whether they rest. */
function profile(id: string, viewerId: string): UserProfileInfo {
  const found = requireUser(id);
  const { name, avatar, kinds, cityCode, cityName, bewrite, background, gender } = found;
  const { goodjob, favRate, level, levels, exp } = found;
  const [fans, follow] = [countFans(id), rosterOf(id, 'follow').length];
  const own = id === viewerId ? { birthday: found.birthday, teaState: choiceOf(id) } : { birthday: '' };
  const standing = { fans, follow, goodjob, favRate, level, levels, exp };
  return { id, name, avatar, kinds, cityCode, cityName, bewrite, background, gender, ...own, ...standing };
}

function nameAndDescription(body: Fields): NameAndDescription {
  return {
    name: sized(body['name'], 2, 10, '请输入有效的姓名[2-10中文]'),
    bewrite: sized(body['bewrite'], 0, 30, '请输入有效的简介[2-30中文]'),
  };
}

function birthday(sent: unknown): string {
  const date = text(sent);
  // A day that the month lacks is read as one of the next month, and then reads back differently.
  const isReal = /^\d{4}-\d\d-\d\d$/.test(date) && new Date(date).toJSON()?.startsWith(date);
  return !date || isReal ? date : refuse('出生日期不正确');
}

function complain({ userId, body }: Call): void {
  complaints.add({
    userId,
    kinds: oneOf(body['kinds'], ['B', 'E', 'P', 'C', 'O', '']),
    cause: text(body['cause'], MAX_REPORT_LENGTH) || refuse('请输入描述内容'),
    questionId: text(body['questionId']),
    relationType: text(body['relationType']) || 'A',
    relationId: text(body['relationId']),
    toId: text(body['toId']),
  });
}
