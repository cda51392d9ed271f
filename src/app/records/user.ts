import type { CallMarks } from './answerer';
import type { PageQuery } from './api-response';
import type { Incomplete, Maybe } from '@/basics/values';

/** No role chosen yet, answerer, asker. */
export type UserType = 'NEW' | 'TEA' | 'STU';

/** Disconnected, online, busy, away. */
export type UserState = '0' | '1' | '2' | '3';

/** The signed-in user as this device knows them. */
export interface UserProfile {
  userId: string | null;
  userName: string | null;
  name: string | null;
  token: string | null;
  avatar: string | null;
  logined: null;
  cityCode: string | null;
  cityName: string | null;
  userType: UserType | null;
  defaultScene: string | null;
  state: UserState | null;
}

/** What a login, a token refresh or a phone binding answers. A refresh brings no new token. */
export interface LoginResult {
  token?: string;
  userId: string;
  userName: string;
  avatar: string;
  userType: UserType;
}

/** The server's profile of any user. */
export interface UserProfileInfo {
  id: string;
  name: string;
  avatar: string;
  kinds: UserType;
  cityCode: string;
  cityName: string;
  /** The one-line self-description. */
  bewrite: Maybe<string>;
  background: string;
  gender: '男' | '女' | '';
  /** "yyyy-MM-dd", or empty. */
  birthday: string;
  fans: number;
  follow: number;
  goodjob: number;
  /** The share of good ratings, 0 to 1; missing until the first rating. */
  favRate?: number;
  /** The answerer level, 1 to 3. */
  level: number;
  /** The grade that grows with `exp`. */
  levels: number;
  exp: number;
  /** Whether the answerer waits for offers ("1") or rests ("3"). For the user alone, and not every server says it. */
  teaState?: '1' | '3';
}

export type ProfileEdit = Pick<
  UserProfileInfo,
  'id' | 'name' | 'avatar' | 'background' | 'bewrite' | 'gender' | 'birthday'
>;

export type NameAndDescription = Record<'name' | 'bewrite', string>;

export const NO_NAME: NameAndDescription = { name: '', bewrite: '' };

/** What to tell a user whose name or self-description can't be saved; nothing if both are fine. */
export function nameFault({ name, bewrite }: NameAndDescription): string | undefined {
  if (name.length < 2 || name.length > 10) return '请输入有效的姓名[2-10中文]';
  if (bewrite.length < 2 || bewrite.length > 30) return '请输入有效的简介[2-30中文]';
  return undefined;
}

export interface OnlineUser {
  id: string;
}

export interface City {
  cityCode: string;
  cityName: string;
}

/** A picture of a sum in Base64, and the id to send back with its result. */
export interface CaptchaImage {
  img: string;
  uuid: string;
}

/** `uid` is the phone number, `uuid` and `code` are the captcha and its answer. */
export interface SmsRequest {
  uid: string;
  uuid?: string;
  code?: string;
  kinds?: 'reg';
}

/** Who invited the user; both are empty texts when nobody did. */
export interface Referral {
  spreadCode: string;
  tenantId: string;
}

export interface MobileCode {
  mobile: string;
  code: string;
}

/** `userName` is the phone number. */
export interface RegistrationForm {
  userName: string;
  passwd: string;
  passwd2: string;
  nickName: string;
  referralCode: string;
  smsCode: string;
  code: string;
}

/** `userId` is the phone number, `code` the SMS code, `code2` the captcha's answer; the password comes twice. */
export interface PasswordReset {
  userId: string;
  code: string;
  code2: string;
  times: 0;
  timeInfo: '';
  userPwd: string;
  userPwd2: string;
}

/** The old password, the new one, and the new one again. */
export interface PasswordChange {
  userId: string | null;
  userPwd: string;
  userPwd2: string;
  userPwd3: string;
}

export interface LogOffRequest {
  userId: string;
  code: string;
  pwd: string;
  pwd2: string;
  times: number;
  timeInfo: string;
}

/** The longest description of a feedback or a complaint. */
export const MAX_REPORT_LENGTH = 300;

export interface FeedbackInfo {
  /** The category, as it is shown. */
  kinds: string;
  description: string | null;
  /** Only from the app store: the name of the app that the user asks for. */
  cfg?: string | null;
}

/** Not solved, rated unfairly, politically sensitive, unfit for children, other. */
export type ComplaintKind = 'B' | 'E' | 'P' | 'C' | 'O';

export interface ComplaintInfo {
  cause: string;
  kinds?: ComplaintKind;
  /** A question's or an order's id. */
  questionId?: string;
  /** Whether the user asked that question or placed that order. */
  isStu?: boolean;
  /** What `relationId` names: "C" a chat message, "goods" a goods, "A" nothing. */
  relationType?: string;
  relationId?: string;
  /** The sender of the chat message. */
  toId?: string | null;
  toName?: string | null;
}

/** A user as the search by phone number shows them. */
export type FoundUser = Pick<UserProfileInfo, 'id' | 'name' | 'avatar'>;

/** Somebody whom the user has invited. */
export interface SpreadMemberInfo extends FoundUser, Pick<UserProfileInfo, 'bewrite' | 'cityName' | 'kinds'> {
  createTime: string;
}

/** Says that a user has bound a partner's account to their own. The only kind is "P", a parent. */
export interface BindingInfo extends CallMarks {
  id: string;
  kinds: 'P';
  userId: string;
  userName: string;
  userAvatar: string;
  partnerId: string;
  partnerName: string;
  partnerAvatar: string;
}

export type BindingQuery = PageQuery & Pick<BindingInfo, 'kinds'>;

/** A delivery address as the user writes it. It has no `id` until it is saved. */
export interface AddressDraft {
  id?: string;
  /** Who receives the goods. */
  liaison: string;
  tel: string;
  province: string;
  city: string;
  area: string;
  /** Street, building and room. */
  address: string;
  /** "1" for the default address. */
  kinds: '0' | '1';
}

export const NO_ADDRESS: AddressDraft = {
  liaison: '',
  tel: '',
  province: '',
  city: '',
  area: '',
  address: '',
  kinds: '0',
};

/** One that is stored. A backend may know less of it. */
export interface UserAddress extends Incomplete<AddressDraft> {
  id: string;
}
