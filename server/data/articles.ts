import type { DiscoverInfo } from '@/records/discover';
import { Kind, type Stored } from '../frame/store';

/** The operator's articles, each under its code. */
export const articles = new Kind<Stored & DiscoverInfo>('article');
