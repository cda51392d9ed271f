/*
 * Tells a browser tour how to reach the app's screens: who is logged in, which query or modal data
 * to hand over, and which text or element proves that the content has loaded. The tour spec looks
 * up the stop for each row and runs it on several devices. A field left out falls back to the
 * spec's default, such as the usual pupil or empty data. Data is a plain object, or a function
 * that first prepares records on the local server. Many expected values come from the server's
 * seeds, so a change to a seed can call for a change here.
 */
import type { Locator, Page } from '@playwright/test';
import type { MODALS, PAGES } from '@/app.pages';
import type { ModalClass } from '@/services/core/page-link';
import { LABELS } from '../../server/seeds/catalogue';
import { CHANNELS } from '../../server/seeds/channel-table';
import { GOODS } from '../../server/seeds/goods-table';
import { ORDERS, ORDER_CHAT } from '../../server/seeds/order-table';
import { PAIR, PROJECTS, ROSTER } from '../../server/seeds/pairing/pairing-table';
import { PEOPLE } from '../../server/seeds/people';
import { PLANS } from '../../server/seeds/plan-table';
import { LISTED, SIGNINGS } from '../../server/seeds/signing-table';
import { TASKS } from '../../server/seeds/task-table';
import { ask, expectOnline, uploadQuestionPhoto } from './dispatch';
import type { VisitOptions } from './fixtures';
import { takenPurchase, takenQuestion } from './lesson';
import type { LocalServer } from './local-server';
import { rosterEntries } from './pairing';

/**
 * The keys of both tables, so a misspelt name in `STOPS` doesn't compile. A missing one does,
 * since `STOPS` is partial; the tour then fails in the test of that row.
 */
export type Row = keyof typeof PAGES | keyof typeof MODALS;

/** How the tour reaches one screen. */
export interface Stop {
  /** A text, or an element, that is there only once the screen has loaded its content. */
  shows: string | RegExp | ((screen: Locator) => Locator);
  /** The pupil 小满, unless given. Nobody is logged in with null. */
  user?: { id: string } | null;
  /** The query of the route, or what the modal is handed. */
  data?: object | ((server: LocalServer) => Promise<object>);
  /** The class of the modal. A screen with an address then opens as one on the tablet. */
  modal?: ModalClass;
  /**
   * Spread last into the options with which the spec opens the page, so a key given here replaces
   * the spec's own: `permissions` would take the place of the camera and microphone. The stops
   * below use it for `storage` entries that a screen is to find, such as `currentLabelName` for
   * stuSigning.
   */
  visit?: VisitOptions;
  /** For a screen that only another one, or a push, can open. The page is still blank. */
  open?: (page: Page, server: LocalServer) => Promise<unknown>;
}

const { teacher, pupil, blankPupil } = PEOPLE;

/**
 * Serves stuAnswerers as a query, and teaSigning as a query or as modal data, depending on the
 * device. The plan's id goes in as `memId`, beside the fields of the English label.
 */
const ENGLISH_PLAN = { memId: PLANS.english.id, ...LABELS.english };

/**
 * The channel's id travels as `channelCode`. The detail, edit and apply screens take it as it is,
 * and channelsAudit adds the applicant to it.
 */
const GEOMETRY = { channelCode: CHANNELS.geometry.id };

/**
 * Uploads in the pupil's name and gives the address of the picture. It is called from within
 * `data` or `open`, because the server is there only while a test runs, and so each device gets an
 * upload of its own.
 */
const samplePicture = (server: LocalServer) => uploadQuestionPhoto(server, pupil);

/**
 * May match several images: the spec settles for the first visible one.
 */
const picture = (screen: Locator) => screen.locator('img');

const goodsCard = (screen: Locator) => screen.locator('app-goods-card');

/** One stop for each row of `app.pages.ts`, in its order. */
export const STOPS: Partial<Record<Row, Stop>> = {
  // Start and login. With a network the splash page leads straight on.
  splash: { user: null, shows: '获取验证码' },
  login: { user: null, shows: '获取验证码' },
  forget: { user: null, shows: '获取验证码' },
  reg: { user: null, shows: '获取验证码' },
  bindingMobile: { shows: '提交绑定' },

  // Account
  settings: { shows: '用户协议', modal: 'middle-modal' },
  changePwd: { shows: '修改密码', modal: 'middle-modal' },
  logoff: { shows: '注销', modal: 'middle-modal' },
  feedback: { shows: '反馈', modal: 'middle-modal' },
  complaint: { shows: '提交投诉', data: { isStu: true }, modal: 'middle-modal' },
  agreement: { user: null, shows: '协议' },
  privacy: { user: null, shows: '隐私' },

  // Labels
  guide: { user: blankPupil, shows: '我要答疑' },
  stuLabels: { shows: '数学' },
  teaLabels: { user: teacher, shows: '数学' },
  padStuLabels: { shows: '数学', modal: 'middle-modal' },
  padTeaLabels: { user: teacher, shows: '数学', modal: 'middle-modal' },

  // Phone
  phone: { shows: '问答' },
  home: { shows: goodsCard },
  questions: { shows: '已结算' },
  mine: { shows: '推荐码:8KQ2M7' },
  mineGoods: { user: teacher, shows: goodsCard },
  mineFavorites: { shows: goodsCard },
  mineGoodjob: { shows: goodsCard },
  mineEdit: { shows: '出生年月' },
  chats: { shows: teacher.name },
  notice: { shows: (screen) => screen.locator('app-notice-card') },

  // Tablet
  pad: { shows: '数学' },
  stuHome: { shows: '数学' },
  stuApps: { shows: '口算练习' },
  teaHome: { user: teacher, shows: '数学' },
  teaAskers: { user: PEOPLE.secondTeacher, shows: '小满' },

  // Questions and rooms
  chat: { shows: '答疑完毕', data: { questionId: TASKS.answered.id } },
  tutor: { shows: '审题中', data: (server) => takenQuestion(server, pupil, teacher) },
  seebuy: {
    shows: '添加新地址',
    user: PEOPLE.secondPupil,
    // Replaces the spec's own navigation, because the expected text is looked for only after a tap
    // on the page. The purchase is taken for the second pupil, who must be the `user` of this stop
    // too.
    open: async (page, server) => {
      // The argument is worked out first, so the purchase exists on the server before the page
      // asks for it. Its fields become the query as they are.
      await page.goto(`/#/seebuy?${new URLSearchParams(await takenPurchase(server, PEOPLE.secondPupil))}`);
      // The controls stand on the page before it is shown and has entered its room.
      await page.getByLabel('我的画面').waitFor();
      await page.getByLabel('购物车').click();
    },
  },
  taskPool: { user: teacher, shows: '计件结算', modal: 'middle-modal' },
  marking: {
    user: teacher,
    shows: picture,
    data: { key: TASKS.held.id },
    visit: { storage: { velko_marking_pop: '3' } },
  },
  replay: { shows: '暂停', data: { key: TASKS.answered.id } },
  records: { shows: '已结算' },
  agora: { shows: (screen) => screen.locator('ion-button') },

  // Money
  balance: { shows: '我的套餐(1)', modal: 'middle-modal' },
  cashout: { user: teacher, shows: '可提现:1286.50 元', modal: 'middle-modal' },
  deposit: { shows: '余额不足2元', data: { tips: '余额不足2元,请充值!' }, modal: 'middle-modal' },
  membership: { user: PEOPLE.secondPupil, shows: '已过期', data: { showType: 1 } },
  stuMembership: { shows: '公益辅导', modal: 'middle-modal' },
  team: { user: teacher, shows: '沈星禾', modal: 'middle-modal' },
  referrals: { user: teacher, shows: '沈星禾' },
  stuReferrals: { shows: '未找到符合条件的记录' },
  teaReferrals: { user: teacher, shows: '沈星禾' },

  // People
  stuAnswerers: { shows: '已签(2)', data: ENGLISH_PLAN },
  teaSigning: { shows: '已签约', data: ENGLISH_PLAN, modal: 'middle-modal' },
  stuSigning: {
    user: PEOPLE.secondTeacher,
    shows: '小满',
    visit: { storage: { currentLabelName: '英语' } },
    modal: 'middle-modal',
  },
  teaSigningDetail: { user: teacher, shows: '我的推荐码', data: { userId: teacher.id }, modal: 'simulator-modal' },
  stuSigningDetail: { shows: '我的推荐码', data: { userId: pupil.id } },
  teaProfile: { shows: '+ 黑名单', data: { userId: teacher.id }, modal: 'middle-modal' },
  stuProfile: {
    user: SIGNINGS.waiting.teacher,
    shows: '- 拒 约',
    data: { userId: SIGNINGS.waiting.asker.id, answererId: SIGNINGS.waiting.id },
    modal: 'middle-modal',
  },
  binding: { shows: '当前绑定', modal: 'middle-modal' },
  blacklist: { shows: LISTED.black[0].name, modal: 'middle-modal' },
  whitelist: { shows: LISTED.white[0].name, modal: 'middle-modal' },

  // Goods and orders
  goodsEdit: { user: teacher, shows: PEOPLE.thirdTeacher.name, data: { id: GOODS.service.id } },
  goodsDetail: { shows: '试看60秒', data: { id: GOODS.service.id } },
  order: { shows: '确认收货' },
  orderDetail: { shows: '订单编号', data: { id: ORDERS.shipped.id } },

  // Channels
  channels: { shows: '1 / 30', modal: 'middle-modal' },
  channelsDetail: { shows: '已结算', data: GEOMETRY, modal: 'middle-modal' },
  channelsEdit: { user: teacher, shows: '初中 - 物理', data: GEOMETRY, modal: 'middle-modal' },
  channelsSearch: {
    shows: '已加入',
    visit: { storage: { currentLabelCode: LABELS.maths.labelCode } },
    modal: 'middle-modal',
  },
  channelsApply: {
    user: PEOPLE.thirdTeacher,
    // A plain string wouldn't do here: the spec looks strings up with `getByText`, which doesn't
    // see an accessible label.
    shows: (screen) => screen.getByLabel('撤回物理'),
    data: GEOMETRY,
    visit: { storage: { currentQuestionModel: 'answerer' } },
    modal: 'middle-modal',
  },
  channelsAudit: {
    user: teacher,
    shows: '标签列表(2)',
    data: { ...GEOMETRY, userId: PEOPLE.thirdTeacher.id, userType: 'tea' },
    modal: 'middle-modal',
  },

  // Pairing programme
  dravelon: { shows: '我的Mireval' },
  dravelonDetail: { shows: '详调', data: { id: PROJECTS.signing.id }, modal: 'middle-modal' },
  dravelonContract: { shows: '小伙伴的留言:', data: { id: PAIR.id }, modal: 'middle-modal' },
  dravelonRoster: { shows: ROSTER[0][0], modal: 'middle-modal' },
  dravelonNeedy: {
    shows: (screen) => screen.getByRole('article'),
    // Asks the server for the entries under the name that dravelonRoster also expects, and takes
    // the id of the first. Without a match `[0].id` throws, and the test ends before the modal
    // opens.
    data: async (server) => ({ id: (await rosterEntries(server, ROSTER[0][0]))[0].id }),
    modal: 'simulator-modal',
  },

  // Help
  discover: { shows: '孩子的信息怎样保护', data: { code: 'DRAVELON_EXPLAIN' }, modal: 'middle-modal' },
  qa: { shows: '答疑怎样收费？', modal: 'middle-modal' },
  manual: { shows: '元/每小题', modal: 'middle-modal' },

  // Only modals
  camera: { shows: (screen) => screen.locator('video') },
  cloudDisk: { shows: '云盘' },
  cropper: {
    // Waits for the crop frame and not just for the modal, which could stand there before the
    // picture can be cropped.
    shows: (screen) => screen.locator('.cropper-crop-box'),
    // This row opens only as a modal, so the values keep their types: `true` arrives as a boolean,
    // where a query would make it the text "true".
    data: async (server) => ({ imageUrl: await samplePicture(server), voiceReocrd: true }),
  },
  imageModal: { shows: picture, data: async (server) => ({ images: [await samplePicture(server)] }) },
  preview: {
    shows: picture,
    data: async (server) => {
      // One upload serves as the only item of the list and as the current one. Two calls of
      // `samplePicture` would upload twice, and the current picture might then not be found in the
      // list.
      const current = { type: 'pic', url: await samplePicture(server) };
      return { list: [current], current };
    },
  },
  incoming: {
    user: teacher,
    shows: '抢 答',
    // The order matters: the app loads, the server counts the teacher as online, and only then
    // does the pupil ask. A question asked earlier could go out while nobody is there to be
    // called. The spec then looks for the text in the topmost modal, although it didn't open that
    // itself.
    open: async (page, server) => {
      await page.goto('/');
      await expectOnline(server, teacher);
      await ask(server, pupil, { imgUrl: await samplePicture(server) });
    },
  },
  call: { shows: teacher.name, data: { userId: teacher.id, userName: teacher.name } },
  questionEdit: { shows: '2元/每题 呼叫答疑', modal: 'fullscreen-modal' },
  padSetting: { shows: '设置', modal: 'autoscreen-modal' },
  padNotice: { shows: (screen) => screen.locator('app-notice-card'), modal: 'autoscreen-modal' },
};

/** For a row that shows another screen with another query. */
export const FURTHER_STOPS: { name: string; row: Row; stop: Stop }[] = [
  { name: 'orderChat', row: 'chat', stop: { user: teacher, shows: '指派', data: { sessionId: ORDER_CHAT.id } } },
];
