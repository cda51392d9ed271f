import type { Data, Page } from '@/records/api-response';
import { CYCLE_MONTHS } from '@/records/membership';
import type { SpreadMemberInfo } from '@/records/user';
import { ofUser, statementOf } from '../data/money/ledger';
import { requireUser, users, type User } from '../data/users';
import { filter, oneOf, text } from '../frame/fields';
import { refuse, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';
import { DAY, addMonths, timeText } from '../frame/time';

export const team: Routes = {
  'POST /velko/finance/incomeSummary': ({ userId, body }): Data<number> => {
    const since = periodBegin(body);
    const earnings = statementOf(ofUser(userId)).filter(
      ({ booking, usable }) => booking.purpose === 'earning' && usable > 0 && booking.createTime >= since,
    );
    return { data: earnings.reduce((sum, { usable }) => sum + usable, 0) / 100 };
  },
  'POST /velko/user/countSpread': ({ userId, body }): Data<number> => {
    const since = periodBegin(body);
    return { data: teamOf(userId).filter(({ createTime }) => createTime >= since).length };
  },
  'GET /velko/user/listSpread': ({ userId, query }): Page<SpreadMemberInfo> => {
    const part = filter(query['name'])?.trim().toLowerCase() ?? '';
    const found = teamOf(userId).filter(({ name }) => name.toLowerCase().includes(part));
    return page(found, query);
  },
  'POST /velko/user/bindingSpread': ({ userId, body }): Data<SpreadMemberInfo> => {
    const { id, referrerId } = requireUser(text(body['id']));
    if (id === userId) refuse('不能绑定自己');
    if (id === requireUser(userId).referrerId) refuse('不能绑定自己的推荐人');
    if (referrerId) refuse(referrerId === userId ? '该用户已在您的团队中' : '该用户已有推荐人');
    return { data: memberRow(users.update(id, { referrerId: userId, boundTime: timeText() })) };
  },
};

function periodBegin(body: Fields): string {
  const cycle = oneOf(body['cycle'], ['w', 'm', 's', 'h', 'y']);
  return timeText(cycle === 'w' ? Date.now() - 7 * DAY : addMonths(Date.now(), -CYCLE_MONTHS[cycle]));
}

function teamOf(userId: string): SpreadMemberInfo[] {
  return users.filter(({ referrerId }) => referrerId === userId).map(memberRow);
}

/** Its time is that of joining the team. */
function memberRow({ id, name, avatar, bewrite, cityName, kinds, createTime, boundTime }: User): SpreadMemberInfo {
  return { id, name, avatar, bewrite, cityName, kinds, createTime: boundTime ?? createTime };
}
