import { Component } from '@angular/core';
import { MEMBERSHIP_IMPORTS, MembershipScreen } from '../../../common/account/membership/membership-screen';
import { MEMBERSHIP_WORDING, type MembershipWording } from '../../../common/account/membership/membership-wording';

const WORDING: MembershipWording = {
  searchTab: '新购',
  noPurchases: '未找到您购买的会员',
  signedAnswerers: '已签约老师',
  coveredLabels: '可签约课程',
  cycle: '有效期',
  chooseLabels: '选择项目',
  refunded: '退费成功',
  refundRefusalHeader: '提示',
  channelChoice: 'alipayOnlyNamingWechat',
};

/** The asker's memberships on a tablet, mostly shown as a modal. */
@Component({
  selector: 'app-pad-stu-membership',
  imports: MEMBERSHIP_IMPORTS,
  providers: [{ provide: MEMBERSHIP_WORDING, useValue: WORDING }],
  templateUrl: '../../../common/account/membership/membership-screen.html',
  styleUrl: '../../../common/account/membership/membership-screen.scss',
})
export default class StuMembershipPage extends MembershipScreen {}
