import { Component } from '@angular/core';
import { MEMBERSHIP_IMPORTS, MembershipScreen } from './membership-screen';
import { MEMBERSHIP_WORDING, type MembershipWording } from './membership-wording';

const WORDING: MembershipWording = {
  searchTab: '检索',
  noPurchases: '未找到您购买的套餐',
  signedAnswerers: '已签老师',
  coveredLabels: '可签课程',
  chooseLabels: '选择标签',
  bought: '已购',
  answererUnit: '位',
  refunded: '退费至您余额中心成功,请查实！',
};

/** The asker's memberships on a phone. */
@Component({
  selector: 'app-membership',
  imports: MEMBERSHIP_IMPORTS,
  providers: [{ provide: MEMBERSHIP_WORDING, useValue: WORDING }],
  templateUrl: './membership-screen.html',
  styleUrl: './membership-screen.scss',
})
export default class MembershipPage extends MembershipScreen {}
