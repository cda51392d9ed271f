import type { ConfirmOptions } from '@/shared/confirm';

export type RosterKind = 'white' | 'black';

/** The two lists: their names on their own page and on a profile, and their operations in `RostersService`. */
export const ROSTERS = {
  white: {
    title: '白名单',
    word: '粉 丝',
    load: 'loadWhitelist',
    check: 'isWhitelist',
    add: 'addWhitelist',
    delete: 'deleteWhitelist',
  },
  black: {
    title: '黑名单',
    word: '黑名单',
    load: 'loadBlacklist',
    check: 'isBlacklist',
    add: 'addBlacklist',
    delete: 'deleteBlacklist',
  },
} as const;

export const CHANGE_OF_LIST: ConfirmOptions = { message: '您确认执行此操作吗？', success: null };
