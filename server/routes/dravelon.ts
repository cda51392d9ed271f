import type { DravelonTaskInfo } from '@/records/dravelon';
import { dravelonTasks } from '../data/dravelon-tasks';
import { oneOf, text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const dravelon: Routes = {
  'GET /velko/dravelonTasks/listMy': ({ userId, query }) => {
    const own = dravelonTasks.filter((task) => task.userId === userId);
    return page<DravelonTaskInfo>(own, query);
  },
  'POST /velko/dravelonTasks/updateTask': ({ userId, body }) => {
    const id = text(body['id']);
    if (dravelonTasks.get(id)?.userId !== userId) refuse('任务不存在');
    dravelonTasks.update(id, { state: oneOf(body['state'], ['0', '1']) });
  },
};
