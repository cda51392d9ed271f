import { Injectable, inject } from '@angular/core';
import type { Page, PageQuery } from '@/records/api-response';
import { HttpService } from '@/services/core/http.service';
import type { Partner, RosterEntryInfo } from '@/records/rosters';

/** Whom the user has put on the white list or the black list, and whom the user follows. */
@Injectable({ providedIn: 'root' })
export class RostersService {
  private readonly http = inject(HttpService);

  loadWhitelist = (query: PageQuery) =>
    this.http.post<Page<RosterEntryInfo>>('/velko/whitelist/my', { ...query, prefixItem: '' });
  /** Here and in its like: the entries that name a partner, none when the partner is not listed. */
  isWhitelist = (body: Partner) => this.http.postList<RosterEntryInfo>('/velko/whitelist/check', body);
  addWhitelist = (body: Partner) => this.http.post('/velko/whitelist/add', body);
  deleteWhitelist = (body: Partner | { id: string }) => this.http.post('/velko/whitelist/delete', body);

  loadBlacklist = (query: PageQuery) =>
    this.http.post<Page<RosterEntryInfo>>('/velko/blacklist/my', { ...query, prefixItem: '' });
  isBlacklist = (body: Partner) => this.http.postList<RosterEntryInfo>('/velko/blacklist/check', body);
  addBlacklist = (body: Partner) => this.http.post('/velko/blacklist/add', body);
  deleteBlacklist = (body: Partner | { id: string }) => this.http.post('/velko/blacklist/delete', body);

  checkFollow = (body: Partner) => this.http.postList<RosterEntryInfo>('/velko/follow/check', body);
  addFollow = (body: Partner) => this.http.post('/velko/follow/add', body);
  deleteFollow = (body: Partner) => this.http.post('/velko/follow/delete', body);
}
