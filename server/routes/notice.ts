import type { Page } from '@/records/api-response';
import type { NoticeInfo } from '@/records/notice';
import { notices, noticesOf } from '../data/notices';
import { filter, oneOf, text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const notice: Routes = {
  'GET /velko/notice/loadNoticePage': ({ userId, query }): Page<NoticeInfo> => {
    if (filter(query['orderByColumn'])) return page(noticesOf(userId), query);
    // The unread counters ask without an order, and show the last row as the latest news.
    const { rows, total } = page(noticesOf(userId), { ...query, orderByColumn: 'create_time', isAsc: 'desc' });
    return { rows: rows.toReversed(), total };
  },
  'POST /velko/notice/updateNotice': ({ userId, body }): void => {
    const id = text(body['id']);
    if (notices.get(id)?.userId !== userId) refuse('通知不存在');
    notices.update(id, { state: oneOf(body['state'], ['1']) });
  },
};
