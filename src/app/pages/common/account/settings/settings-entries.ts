import {
  banOutline,
  chatbubbleEllipsesOutline,
  createOutline,
  documentTextOutline,
  informationCircleOutline,
  linkOutline,
  listOutline,
  lockClosedOutline,
  logOutOutline,
  mailOutline,
  megaphoneOutline,
  peopleOutline,
  personRemoveOutline,
  phonePortraitOutline,
  radioOutline,
  ribbonOutline,
  shieldCheckmarkOutline,
  walletOutline,
} from 'ionicons/icons';
import type { UserType } from '@/records/user';
import type { PageName } from '@/services/core/page-link';
import { environment } from '@env/environment';

/** What the entries depend on. */
export interface Account {
  /** Empty while no number is bound. */
  mobile: string;
  /** The mode of this device, which is independent of `kinds`. */
  isTea: boolean;
  kinds: UserType | null;
}

export interface Target {
  link: PageName;
  /** The way of `PageLinks`. */
  way: 'go' | 'open' | 'openInstead';
}

export interface SettingsEntry {
  text: string;
  icon: string;
  note?: string;
  hidden?: boolean;
  opens?: Target;
  /** Makes the entry a switch that is kept on the device under this key. */
  storageKey?: string;
  logsOut?: true;
}

const route = (link: PageName): Target => ({ link, way: 'go' });
const above = (link: PageName): Target => ({ link, way: 'open' });

/** The entries that this account sees, in their groups. */
export function settingsEntries({ mobile, isTea, kinds }: Account): SettingsEntry[][] {
  const signing = isTea
    ? { note: '学生列表', opens: above('stuSigning') }
    : { note: 'Zefo列表', opens: above('teaSigning') };

  // prettier-ignore
  const groups: SettingsEntry[][] = [
    [
      { text: '绑定手机', icon: phonePortraitOutline, note: mobile || '待绑定', opens: route('bindingMobile') },
    ], [
      { text: '答主认证', icon: ribbonOutline, note: '审核后才可派单', opens: route('teaLabels'), hidden: !isTea },
      { text: '我的频道', icon: radioOutline, note: '频道匹配更精准', opens: route('channels') },
    ], [
      { text: '我的余额', icon: walletOutline, note: '余额及套餐', opens: route('balance') },
      { text: '收费标准', icon: listOutline, note: '答疑提问', opens: route('manual') },
    ], [
      { text: '答疑签约', icon: createOutline, ...signing },
      { text: '关联绑定', icon: linkOutline, note: '关联后可随时呼叫', opens: above('binding'), hidden: kinds === 'TEA' },
      { text: '黑名单', icon: banOutline, note: '相互拒绝派单', opens: above('blacklist') },
      { text: '白名单', icon: shieldCheckmarkOutline, note: '定向优先派单', opens: above('whitelist') },
      { text: '我的团队', icon: peopleOutline, note: '推荐用户好处多多', opens: above('team') },
    ], [
      { text: '用户协议', icon: documentTextOutline, opens: above('agreement') },
      { text: '私隐政策', icon: lockClosedOutline, opens: above('privacy') },
      { text: 'APP备案号', icon: informationCircleOutline, note: environment.filingNumber },
    ], [
      { text: '关闭邮件推送', icon: mailOutline, storageKey: 'velko_setting_emailPush' },
      { text: '关闭广告营销', icon: megaphoneOutline, storageKey: 'velko_setting_adPush' },
    ], [
      { text: '问题反馈', icon: chatbubbleEllipsesOutline, opens: route('feedback') },
      { text: '账户注销', icon: personRemoveOutline, opens: { link: 'logoff', way: 'openInstead' } },
      { text: '退出登录', icon: logOutOutline, logsOut: true },
    ],
  ];
  return groups.map((group) => group.filter(({ hidden }) => !hidden));
}
