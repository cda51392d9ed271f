import { helpEntries } from '../data/help';
import { answererOf, answerers, askerOf, newAnswerer } from '../data/identities';
import { captchas, newCaptcha } from '../data/login/captchas';
import { setPassword } from '../data/login/passwords';
import { notices } from '../data/notices';
import { chen, otherPupil, pupil, su, uncertified } from '../data/questions/testing';
import { SYSTEM_SETTINGS } from '../data/dictionaries';
import { articles } from '../data/articles';
import { LABELS, MAIN_SCENES } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { LISTED, PHYSICS_TEACHERS, SIGNINGS } from '../seeds/signing-table';
import { UPLOADED, smsCodeFor } from '../testing';
import { STRANGER, forAll, onlyFor, refused, type Rules } from './rule';

const { maths, english, chemistry, charity } = LABELS;
const [PASSWORD, NEW_NUMBER] = ['secret-123', '13900008888'];
const NAME = { name: '新名字', bewrite: '' };

const application = () => ({
  ids: answerers.add({ ...newAnswerer(uncertified, maths.labelCode), pictures: [UPLOADED] }).id,
  labelCode: maths.labelCode,
  url: `${UPLOADED}2`,
  free: 'n',
});
const signedTeacher = () => ({ answererId: answererOf(su, english.labelCode)!.id });
const captcha = (uid: string) => {
  const { uuid } = newCaptcha();
  return { uid, uuid, code: captchas.get(uuid)!.answer };
};

export const ACCOUNT_RULES: Rules = {
  // Here an SMS code takes the place of the token; whoever holds the phone is no stranger.
  'GET /captchaImage': forAll(),
  'POST /velko/login/sendSms': forAll(() => captcha(pupil)),
  'POST /velko/login/mobile': forAll(() => ({ userId: pupil, mobile: STRANGER, code: smsCodeFor(STRANGER) })),
  'POST /velko/login/wechat/app': refused(),
  'POST /velko/login/checkSpreadCode': forAll({ spreadCode: '8KQ2M7' }),
  'POST /velko/login/reg': refused(() => ({
    userName: pupil,
    smsCode: smsCodeFor(STRANGER),
    nickName: '冒名',
    passwd: PASSWORD,
    passwd2: PASSWORD,
  })),
  'POST /velko/login/resetPwd': refused(() => ({
    userId: pupil,
    code: smsCodeFor(STRANGER),
    userPwd: PASSWORD,
    userPwd2: PASSWORD,
  })),
  'POST /velko/user/bindingMobile': forAll(() => ({ userId: pupil, mobile: NEW_NUMBER, code: smsCodeFor(NEW_NUMBER) })),
  'GET /velko/user/refreshToken': forAll({ userId: pupil }),
  'POST /logout': forAll({ userId: pupil }),

  'GET /velko/userProfile/:id': forAll({ id: pupil }),
  'GET /velko/user/getMySpreadCode': onlyFor(pupil),
  'POST /velko/user/search': forAll({ userId: pupil }),
  'POST /velko/user/locationCity': forAll({ userId: uncertified }),
  'POST /velko/user/whoOnline': forAll({ ids: pupil }),
  'POST /velko/user/updateState': onlyFor(chen, { state: '3' }),
  'POST /velko/user/updateKinds': onlyFor(pupil, { kinds: 'TEA' }),
  'POST /velko/user/updateAvatar': onlyFor(pupil, { url: UPLOADED }),
  'POST /velko/user/updateName': onlyFor(pupil, NAME),
  'POST /velko/user/updateInfo': onlyFor(pupil, { id: pupil, ...NAME, gender: '' }),
  'POST /velko/user/changePwd': onlyFor(pupil, () => {
    setPassword(pupil, PASSWORD, PASSWORD);
    return { userPwd: PASSWORD, userPwd2: `${PASSWORD}4`, userPwd3: `${PASSWORD}4` };
  }),
  'POST /velko/user/logoff': onlyFor(PEOPLE.blankPupil.id),
  'POST /velko/user/feedback': onlyFor(pupil, { description: '很好' }),
  'POST /velko/complaint/push': forAll({ userId: pupil, kinds: 'O', cause: '不好', toId: chen }, 'complaint'),
  'POST /velko/complaint/chat': forAll({ userId: pupil, kinds: 'O', cause: '不好', toId: chen }, 'complaint'),
  'GET /velko/notice/loadNoticePage': onlyFor(pupil),
  'POST /velko/notice/updateNotice': onlyFor(pupil, () => ({
    id: notices.find(({ userId, state }) => userId === pupil && state === '0')!.id,
    state: '1',
  })),

  'GET /system/oss/getToken/:kind': forAll({ id: '1' }),
  'GET /system/dict/data/type/:type': forAll({ id: 'unknown' }),
  'POST /velko/settings/getInfo': forAll({ code: [...SYSTEM_SETTINGS.keys()][0] }),
  'GET /velko/qa/list': forAll(),
  'GET /velko/qa/:id': forAll(() => ({ id: helpEntries.all()[0].id })),
  'POST /velko/discover/load': forAll(() => ({ code: articles.all()[0].id })),

  'GET /velko/scene/list': forAll(),
  'GET /velko/scene/listsub': forAll(),
  'GET /velko/labels/list': forAll(),
  'GET /velko/scene/listMyScene': onlyFor(pupil),
  'POST /velko/scene/setMyScene': onlyFor(pupil, { id: MAIN_SCENES.university.id }),
  'GET /velko/userAsker/my': onlyFor(pupil),
  'GET /velko/userAsker/search': forAll({ userId: pupil }),
  'GET /velko/userAsker/buyed': onlyFor(pupil),
  'POST /velko/userAsker': onlyFor(pupil, chemistry),
  'DELETE /velko/userAsker/:id': onlyFor(pupil, () => ({ id: askerOf(pupil, charity.labelCode)!.id })),
  'GET /velko/userAnswerer/my': onlyFor(chen),
  'GET /velko/userAnswerer/search': forAll({ userId: chen }),
  'POST /velko/userAnswerer/loadInfo': onlyFor(uncertified, application),
  'POST /velko/userAnswerer': onlyFor(chen, chemistry),
  'POST /velko/userAnswerer/delete': onlyFor(chen, maths),
  'POST /velko/userAnswerer/updateCert': onlyFor(uncertified, application),
  'POST /velko/userAnswerer/reqAudit': onlyFor(uncertified, application),
  'POST /velko/userAnswerer/agreeFree': onlyFor(chen, () => ({ id: answererOf(chen, maths.labelCode)!.id, free: 'n' })),

  'POST /velko/userAnswerer/checkSigned': onlyFor(pupil, signedTeacher),
  'POST /velko/userAnswerer/signApply': onlyFor(pupil, () => ({
    answererId: answererOf(PHYSICS_TEACHERS[1].id, english.labelCode)!.id,
  })),
  'POST /velko/userAnswerer/signReply': onlyFor(su, { memId: SIGNINGS.waiting.id, state: 'OK' }),
  'POST /velko/userAnswerer/signClose': onlyFor(pupil, signedTeacher),
  'POST /velko/memberAnswerer/listAnswerers': onlyFor(pupil),
  'POST /velko/memberAnswerer/listAskers': onlyFor(su),
  'GET /velko/memberAnswerer/:id': onlyFor(pupil, { id: SIGNINGS.signed.id }),

  'GET /velko/binding/my': onlyFor(pupil),
  'GET /velko/binding/withMe': onlyFor(PEOPLE.parent.id, { partnerId: PEOPLE.parent.id }),
  // Only for who has the number.
  'POST /velko/binding/add': refused({ partnerId: pupil }),
  ...rosterRules('whitelist', LISTED.white[0].id),
  ...rosterRules('blacklist', LISTED.black[0].id),
  ...rosterRules('follow', LISTED.follow[0].id),
  'POST /velko/whitelist/my': onlyFor(pupil),
  'POST /velko/blacklist/my': onlyFor(pupil),
};

function rosterRules(list: string, partnerId: string): Rules {
  return {
    [`POST /velko/${list}/check`]: onlyFor(pupil, { partnerId }),
    [`POST /velko/${list}/add`]: forAll({ userId: otherPupil, partnerId }, 'rosterEntry'),
    [`POST /velko/${list}/delete`]: onlyFor(pupil, { partnerId }),
  };
}
