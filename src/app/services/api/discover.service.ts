/*
 * Reads single articles by code and learning links by page, and stores neither.
 */
import { Injectable, inject } from '@angular/core';
import type { Data, Page, PageQuery } from '@/records/api-response';
import type { ArticleCode, DiscoverInfo, ResLinkInfo } from '@/records/discover';
import { HttpService } from '@/services/core/http.service';

/** The operator's articles and learning links. */
@Injectable({ providedIn: 'root' })
export class DiscoverService {
  private readonly http = inject(HttpService);

  /**
   * `ArticleCode` limits the codes that compile; the code travels in the body of a POST.
   */
  load = (code: ArticleCode) => this.http.post<Data<DiscoverInfo>>('/velko/discover/load', { code });
  listResLink = (query: PageQuery) => this.http.get<Page<ResLinkInfo>>('/velko/resLink/list', query);
}
