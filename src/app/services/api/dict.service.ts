/*
 * Reads dictionaries, help entries and settings through `HttpService`. Nothing is kept here, so a
 * caller that needs a value often has to hold on to it.
 */
import { Injectable, inject } from '@angular/core';
import type { Data, Page } from '@/records/api-response';
import type { DictData, QaInfo, QaQuery, SettingInfo } from '@/records/dict';
import { HttpService, path } from '@/services/core/http.service';

/** The server's dictionaries, help entries and single settings. */
@Injectable({ providedIn: 'root' })
export class DictService {
  private readonly http = inject(HttpService);

  getData = (type: string) => this.http.getList<DictData>(path`/system/dict/data/type/${type}`);
  listQaLink = (query: QaQuery) => this.http.get<Page<QaInfo>>('/velko/qa/list', query);
  getQaInfo = (id: string) => this.http.get<Data<QaInfo>>(path`/velko/qa/${id}`);
  /**
   * The one lookup here that posts: the code goes in the body, not in the path.
   */
  getSettingInfo = (code: string) => this.http.post<Data<SettingInfo>>('/velko/settings/getInfo', { code });
}
