import { isMobileNumber } from '@/basics/texts';
import type { RosterApplication } from './dravelon';

const LONGEST_ADDRESS = 100;

export const PROOF_PICTURES = { most: 5, text: '最多只能上传5张证明图片' };

/** An application while it is being filled in. */
export type Draft = Omit<RosterApplication, 'netType'> & { netType: RosterApplication['netType'] | '' };

export const BLANK: Draft = {
  kinds: '2',
  contactName: '',
  contactTel: '',
  address: '',
  netType: '',
  pics: '',
  video: '',
};

type Checked = Record<'contactName' | 'address' | 'contactTel' | 'netType', string>;

/** The first thing that keeps an application from being accepted. */
export function faultOf({ contactName, address, contactTel, netType }: Checked): string | undefined {
  if (!contactName.trim()) return '请填写正确的联系人姓名';
  if (!address.trim()) return '请填写正确的联系地址';
  if (address.length > LONGEST_ADDRESS) return '联系地址最长100中文,请检查';
  if (!isMobileNumber(contactTel)) return '请填写正确的联系人手机';
  return netType ? undefined : '请确认真实网络环境类型';
}
