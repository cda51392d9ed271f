import type { Data, Page } from '@/records/api-response';
import type { DiscoverInfo, ResLinkInfo } from '@/records/discover';
import { resLinks } from '../data/apps';
import { articles } from '../data/articles';
import { text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const discover: Routes = {
  'POST /velko/discover/load': ({ body }): Data<DiscoverInfo> => ({
    data: articles.get(text(body['code'])) ?? refuse('文章不存在'),
  }),
  'GET /velko/resLink/list': ({ query }): Page<ResLinkInfo> => page(resLinks.all(), query),
};
