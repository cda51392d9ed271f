import { Injectable, inject } from '@angular/core';
import { defer, map, of, tap, type Observable } from 'rxjs';
import { isOk, type Data, type Once, type Page, type Saved } from '@/records/api-response';
import type {
  ChannelApplication,
  ChannelAudit,
  ChannelDraft,
  ChannelInfo,
  ChannelLabelInfo,
  ChannelMemberInfo,
  ChannelQuery,
  MemberQuery,
  MemberRemoval,
} from '@/records/channel';
import { HttpService, path, type Answer } from '@/services/core/http.service';
import { parsePrice, type PriceListQuery, type PriceQuery, type PriceQuote } from '@/records/price-quote';

type Members = Page<ChannelMemberInfo>;
type PriceRows = Data<ChannelLabelInfo[]>;

const priceKey = ({ sceneCode, channel, labelCode }: PriceListQuery) =>
  JSON.stringify([sceneCode ?? '', channel, labelCode ?? '']);

/** Channels, their members, and the prices of questions. */
@Injectable({ providedIn: 'root' })
export class ChannelService {
  private readonly http = inject(HttpService);
  /** The price lists that quotes were made from. One serves every level and both ways of charging. */
  private readonly priceList = new Map<string, ChannelLabelInfo[]>();

  search = (query: ChannelQuery) =>
    this.http.get<Page<ChannelInfo>>('/velko/channel/search', { ...query, scopeType: '', kinds: '' });
  searchOwn = (body: { labelCode?: string }) => this.http.postList<ChannelInfo>('/velko/channel/searchOwn', body);
  /** `ids` are joined by commas. */
  searchWithIds = (body: { ids: string }) => this.http.postList<ChannelInfo>('/velko/channel/searchWithIds', body);
  getInfo = (id: string) => this.http.get<Data<ChannelInfo>>(path`/velko/channel/${id}`);
  getChannelLabels = (body: { channelCode: string }) =>
    this.http.postList<ChannelLabelInfo>('/velko/channelLabels/search', body);
  saveChannel = (body: Saved<ChannelDraft>) => this.http.post<Data<string>>('/velko/channel/save', body);
  dissolution = (body: Once<{ id?: string }>) => this.http.post('/velko/channel/dissolution', body);

  searchAsker = (query: MemberQuery) => this.http.get<Members>('/velko/channelAsker/search', query);
  applyAsker = (body: ChannelApplication) => this.http.post('/velko/channelAsker/apply', body);
  auditAsker = (body: ChannelAudit & { state: '2' | '-1' }) => this.http.post('/velko/channelAsker/audit', body);
  deleteAsker = (body: MemberRemoval) => this.http.post('/velko/channelAsker/delete', body);

  searchAnswerer = (query: MemberQuery) => this.http.get<Members>('/velko/channelAnswerer/search', query);
  /** `labelCode` holds the chosen codes, joined by commas. */
  applyAnswerer = (body: ChannelApplication & { labelCode: string }) =>
    this.http.post('/velko/channelAnswerer/apply', body);
  /** `labelCode` holds a decision for each label: "12_Y,13_N". */
  auditAnswerer = (body: ChannelAudit & { labelCode: string | null }) =>
    this.http.post('/velko/channelAnswerer/audit', body);
  /** With `id`, the application for that one label is withdrawn. */
  deleteAnswerer = (body: MemberRemoval | { id: string }) => this.http.post('/velko/channelAnswerer/delete', body);

  /** The price of a question. */
  seekPrice(query: PriceQuery): Observable<PriceQuote>;
  /** A channel's price list, always loaded anew. */
  seekPrice(query: PriceListQuery, asList: true): Answer<PriceRows>;
  seekPrice(query: PriceListQuery, asList = false): Observable<unknown> {
    return asList ? this.requestPrices(query) : this.quote(query as PriceQuery);
  }

  /** Prices may change at any time, so a screen that quotes them anew begins with this. */
  forgetPrices(): void {
    this.priceList.clear();
  }

  private quote(query: PriceQuery): Observable<PriceQuote> {
    return this.loadPrices(query).pipe(
      map((answer): PriceQuote => (isOk(answer) ? parsePrice(answer.data, query) : { failed: true, msg: answer.msg })),
      // A list that can't be read is asked for again.
      tap(({ failed }) => failed && this.priceList.delete(priceKey(query))),
    );
  }

  private loadPrices(query: PriceListQuery): Answer<PriceRows> {
    const key = priceKey(query);
    return defer(() => {
      const data = this.priceList.get(key);
      if (data) return of({ code: 200 as const, data });
      return this.requestPrices(query).pipe(
        tap((answer) => {
          if (isOk(answer) && answer.data.length) this.priceList.set(key, answer.data);
        }),
      );
    });
  }

  private requestPrices(query: PriceListQuery): Answer<PriceRows> {
    return this.http.postList<ChannelLabelInfo>('/velko/channel/seekPrice', query);
  }
}
