import type { Routes } from './frame/operation';
import { address } from './routes/address';
import { answerer } from './routes/answerer';
import { apps } from './routes/apps';
import { asker } from './routes/asker';
import { binding } from './routes/binding';
import { channel } from './routes/channel';
import { channelMembers } from './routes/channel-members';
import { call } from './routes/call';
import { chat } from './routes/chat';
import { dict } from './routes/dict';
import { discover } from './routes/discover';
import { labelRoutes } from './routes/labels';
import { dravelon } from './routes/dravelon';
import { finance } from './routes/finance';
import { goods } from './routes/goods';
import { goodsAppraise } from './routes/goods-appraise';
import { goodsLists } from './routes/goods-lists';
import { login } from './routes/login';
import { mall } from './routes/mall';
import { membership } from './routes/membership';
import { notice } from './routes/notice';
import { oss } from './routes/oss';
import { questionChat } from './routes/question-chat';
import { questionRoutes } from './routes/questions';
import { rosters } from './routes/rosters';
import { signing } from './routes/signing';
import { tasks } from './routes/tasks';
import { team } from './routes/team';
import { user } from './routes/user';

/** Every operation that the local server knows: one table for each service of the app. */
export const OPERATIONS: Routes = {
  ...address,
  ...answerer,
  ...apps,
  ...asker,
  ...binding,
  ...channel,
  ...channelMembers,
  ...call,
  ...chat,
  ...dict,
  ...discover,
  ...dravelon,
  ...finance,
  ...goods,
  ...goodsAppraise,
  ...goodsLists,
  ...labelRoutes,
  ...login,
  ...mall,
  ...membership,
  ...notice,
  ...oss,
  ...questionChat,
  ...questionRoutes,
  ...rosters,
  ...signing,
  ...tasks,
  ...team,
  ...user,
};
