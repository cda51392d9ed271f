import type { PageLink } from './services/core/page-link';

type Pages = typeof PAGES;
type Modals = typeof MODALS;

declare module './services/core/page-link' {
  interface PageRows extends Pages {}
  interface ModalRows extends Modals {}
}

const link = <Screen>(path: string, page: PageLink<Screen>['page']): PageLink<Screen> => ({ path, page });

/** A screen without a way back of its own: on its route the root view lays a floating one over it. */
const withGoBack = <Screen>(screen: PageLink<Screen>): PageLink<Screen> => ({ ...screen, goBack: true });

// Screens with more than one row.
const referralsPage = () => import('./pages/common/account/referrals/referrals.page');
const answererProfilePage = () => import('./pages/common/rosters/answerers/answerers-detail.page');
const askerProfilePage = () => import('./pages/common/rosters/askers/askers-detail.page');
const partnerListPage = () => import('./pages/common/rosters/lists/partner-list.page');

/** Every screen with an address. The route table is made of these rows; on a tablet most also open as modals. */
export const PAGES = {
  // Start and login
  splash: link('splash', () => import('./pages/common/splash/splash.page')),
  login: link('login', () => import('./pages/common/login/login.page')),
  forget: link('login/forget', () => import('./pages/common/login/forget/forget.page')),
  reg: link('login/reg', () => import('./pages/common/login/reg/reg.page')),
  bindingMobile: link('binding-mobile', () => import('./pages/common/login/binding-mobile/binding-mobile.page')),

  // Account
  settings: link('settings', () => import('./pages/common/account/settings/settings.page')),
  changePwd: link('changePwd', () => import('./pages/common/account/change-pwd/change-pwd.page')),
  logoff: link('logoff', () => import('./pages/common/account/log-off/log-off.page')),
  feedback: link('feedback', () => import('./pages/common/account/feedback/feedback.page')),
  complaint: link('complaint', () => import('./pages/common/account/complaint/complaint.page')),
  agreement: link('agreement', () => import('./pages/common/account/agreement/agreement.page')),
  privacy: link('privacy', () => import('./pages/common/account/privacy/privacy.page')),

  // Labels
  guide: link('guide', () => import('./pages/common/guide/guide.page')),
  stuLabels: link('stu-labels', () => import('./pages/phone/stu/labels/labels.page')),
  teaLabels: link('tea-labels', () => import('./pages/phone/tea/labels/labels.page')),
  padStuLabels: link('pad/stu/labels', () => import('./pages/pad/stu/labels/labels.page')),
  padTeaLabels: link('pad/tea/labels', () => import('./pages/pad/tea/labels/labels.page')),

  // Phone
  phone: link('phone', () => import('./pages/phone/tabs/tabs.page')),
  home: link('phone/home', () => import('./pages/phone/home/home.page')),
  questions: link('phone/questions', () => import('./pages/phone/questions/questions.page')),
  mine: link('phone/mine', () => import('./pages/phone/mine/mine.page')),
  mineGoods: link('phone/mine/my', () => import('./pages/phone/mine/goods/my.component')),
  mineFavorites: link('phone/mine/favorites', () => import('./pages/phone/mine/goods/favorites.component')),
  mineGoodjob: link('phone/mine/goodjob', () => import('./pages/phone/mine/goods/goodjob.component')),
  mineEdit: link('phone/mine/edit', () => import('./pages/phone/mine/edit/edit.page')),
  chats: link('chats', () => import('./pages/phone/chats/chats.page')),
  notice: link('chats/notice', () => import('./pages/phone/chats/notice/notice.page')),

  // Tablet
  pad: link('pad', () => import('./pages/pad/tabs/tabs.page')),
  stuHome: link('pad/stu', () => import('./pages/pad/stu/home/home.page')),
  stuApps: link('pad/stu/apps', () => import('./pages/pad/stu/apps/apps.page')),
  teaHome: link('pad/tea', () => import('./pages/pad/tea/home/home.page')),
  teaAskers: link('pad/tea/askers', () => import('./pages/pad/tea/askers/askers.page')),

  // Questions and rooms
  chat: link('chat', () => import('./pages/common/chat/chat.page')),
  tutor: { ...link('tutor', () => import('./pages/common/tutor/tutor.page')), animated: false },
  seebuy: { ...link('seebuy', () => import('./pages/common/seebuy/seebuy.page')), animated: false },
  taskPool: link('task-pool', () => import('./pages/common/tasks/task-pool.page')),
  marking: link('marking', () => import('./pages/common/explanation/marking/marking.page')),
  replay: link('replay', () => import('./pages/common/explanation/replay/replay.page')),
  records: link('records', () => import('./pages/common/questions/records.page')),
  agora: withGoBack(link('agora', () => import('./pages/common/agora/agora.page'))),

  // Money
  balance: link('balance', () => import('./pages/common/finance/balance/balance.page')),
  cashout: link('balance/cashout', () => import('./pages/common/finance/cashout/cashout.page')),
  deposit: link('balance/deposit', () => import('./pages/common/finance/deposit/deposit.page')),
  membership: link('membership', () => import('./pages/common/account/membership/membership.page')),
  stuMembership: link('pad/stu/membership', () => import('./pages/pad/stu/membership/membership.page')),
  team: link('team', () => import('./pages/common/team/team.page')),
  referrals: link('phone/home/referrals', referralsPage),
  stuReferrals: link('pad/stu/referrals', referralsPage),
  teaReferrals: link('pad/tea/referrals', referralsPage),

  // People
  stuAnswerers: link('pad/stu/answerers', () => import('./pages/pad/stu/answerers/answerers.page')),
  teaSigning: link('tea-signing', () => import('./pages/common/account/signing/answerers/signing-answerers.page')),
  teaSigningDetail: link('tea-signing/detail', answererProfilePage),
  stuSigning: link('stu-signing', () => import('./pages/common/account/signing/askers/signing-askers.page')),
  stuSigningDetail: link('stu-signing/detail', askerProfilePage),
  teaProfile: link('tea-profile', answererProfilePage),
  stuProfile: link('stu-profile', askerProfilePage),
  binding: link('binding', () => import('./pages/common/account/binding/binding-partner.page')),
  blacklist: { ...link('blacklist', partnerListPage), inputs: { kind: 'black' } },
  whitelist: { ...link('whitelist', partnerListPage), inputs: { kind: 'white' } },

  // Goods and orders
  goodsEdit: link('goods-edit', () => import('./pages/common/goods/edit/edit.page')),
  goodsDetail: link('goods-detail', () => import('./pages/common/goods/detail/detail.page')),
  order: link('order', () => import('./pages/common/orders/order.page')),
  orderDetail: link('order/detail', () => import('./pages/common/orders/detail/order-detail.page')),

  // Channels
  channels: link('channels', () => import('./pages/common/channels/list/channels.page')),
  channelsDetail: link('channels/detail', () => import('./pages/common/channels/detail/channels-detail.page')),
  channelsEdit: link('channels/edit', () => import('./pages/common/channels/edit/channels-edit.page')),
  channelsSearch: link('channels/search', () => import('./pages/common/channels/search/channel-search.page')),
  channelsApply: link('channels/apply', () => import('./pages/common/channels/apply/channels-apply.page')),
  channelsAudit: link('channels/audit', () => import('./pages/common/channels/audit/channels-audit.page')),

  // Pairing programme and help
  dravelon: link('dravelon', () => import('./pages/common/dravelon/projects.page')),
  dravelonDetail: link('dravelon/detail', () => import('./pages/common/dravelon/detail/detail.page')),
  dravelonContract: link('dravelon/contract', () => import('./pages/common/dravelon/contract/contract.page')),
  dravelonRoster: link('dravelon/roster', () => import('./pages/common/dravelon/roster/roster.page')),
  dravelonNeedy: link('dravelon/needy', () => import('./pages/common/dravelon/needy/needy.page')),
  discover: link('discover', () => import('./pages/common/discover/discover.page')),
  qa: link('qa', () => import('./pages/common/qa/qa.page')),
  manual: link('manual', () => import('./pages/common/manual/manual.page')),
};

/** Screens that exist only as modals. */
export const MODALS = {
  // Media
  camera: { page: () => import('./modals/camera/camera.page') },
  cloudDisk: { page: () => import('./modals/cloud-disk/cloud-disk.page') },
  cropper: { page: () => import('./modals/cropper/cropper.page') },
  imageModal: { page: () => import('./modals/image-modal/image-modal.page') },
  preview: { page: () => import('./modals/preview/preview.page') },

  // Calls
  incoming: { page: () => import('./modals/incoming/incoming.page'), animated: false, isCall: true, isUnasked: true },
  call: { page: () => import('./modals/call/call.page'), animated: false, isCall: true },

  // Phone
  questionEdit: { page: () => import('./modals/question-edit/question-edit.component') },

  // Tablet
  padSetting: { page: () => import('./pages/pad/common/setting/setting.page'), animated: false },
  padNotice: { page: () => import('./pages/pad/common/notice/notice.page'), animated: false },
};
