import type { Data } from '@/records/api-response';
import type { DiscoverInfo } from '@/records/discover';
import { articles } from '../data/articles';
import { text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';

export const discover: Routes = {
  'POST /velko/discover/load': ({ body }): Data<DiscoverInfo> => ({
    data: articles.get(text(body['code'])) ?? refuse('文章不存在'),
  }),
};
