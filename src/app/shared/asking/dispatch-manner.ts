/** How a search behaves, which depends on the screen that asked. */
export interface DispatchManner {
  headline: string;
  /** The headline once the server has found nobody; without one the news stays unseen. */
  nobodyHeadline?: string;
  /** Whether a picture priced per question may become a task. Every other search ends in a cancel. */
  offersTask: boolean;
  cancelledToast?: string;
  /** With this toast a running search refuses a new question, instead of asking whether to give way. */
  searchingToast?: string;
}

const COMMON = { headline: '派单中', nobodyHeadline: '通知Zefo上线中' };
const GOODS = { ...COMMON, offersTask: false, searchingToast: '正在呼叫中,请稍稍...' };

export const DISPATCH_MANNERS = {
  sheet: { ...COMMON, offersTask: true, cancelledToast: '派单取消' },
  workspace: { headline: COMMON.headline, offersTask: true },
  goods: GOODS,
  purchase: { ...GOODS, headline: '努力派单中' },
} satisfies Record<string, DispatchManner>;
