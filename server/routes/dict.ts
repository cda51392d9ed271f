import type { Data, Page } from '@/records/api-response';
import type { DictData, QaInfo, SettingInfo } from '@/records/dict';
import { SYSTEM_SETTINGS, dictionary } from '../data/dictionaries';
import { helpEntries } from '../data/help';
import { filter, matches, text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const dict: Routes = {
  'GET /system/dict/data/type/:type': ({ params }): Data<DictData[]> => ({ data: dictionary(params['type']) }),
  'POST /velko/settings/getInfo': ({ body }): Data<SettingInfo> => {
    const code = text(body['code']);
    return { data: { code, contents: SYSTEM_SETTINGS.get(code) ?? refuse('没有这项设置') } };
  },
  'GET /velko/qa/list': ({ query }): Page<QaInfo> => {
    const words = filter(query['title'])?.trim() ?? '';
    const found = helpEntries.filter(
      ({ scope, title }) => (!scope || matches(query['scope'], scope)) && title.includes(words),
    );
    return page<QaInfo>(found, query);
  },
  'GET /velko/qa/:id': ({ params }): Data<QaInfo> => ({
    data: helpEntries.get(params['id']) ?? refuse('这条帮助不存在'),
  }),
};
