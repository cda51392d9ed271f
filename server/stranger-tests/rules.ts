import { ACCOUNT_RULES } from './accounts';
import { APP_RULES } from './apps';
import { COMMUNITY_RULES } from './communities';
import { GOODS_RULES } from './goods';
import { MONEY_RULES } from './money';
import { QUESTION_RULES } from './questions';
import type { Rules } from './rule';

/** Every operation has its line. A new one fails the test until it says what a stranger may do with it. */
export const RULES: Rules = {
  ...ACCOUNT_RULES,
  ...QUESTION_RULES,
  ...MONEY_RULES,
  ...COMMUNITY_RULES,
  ...GOODS_RULES,
  ...APP_RULES,
};
