import { HttpClient, HttpErrorResponse, HttpParams, type HttpProgressEvent } from '@angular/common/http';
import { Injectable, inject, untracked } from '@angular/core';
import {
  NEVER,
  Subject,
  TimeoutError,
  catchError,
  defer,
  finalize,
  map,
  mergeMap,
  of,
  tap,
  type Observable,
} from 'rxjs';
import { isOk, type ApiResponse, type Data, type Refusal } from '@/records/api-response';
import { uniform } from '@/records/uniform';
import { GlobalData } from './global-data';
import { endLoginTurn, loginTurn } from './login-turn';
import { noteAnswer } from './pace';
import { whileItMoves } from './transfer';

const LOGIN_EXPIRED = 401;
/** No connection; and a gateway whose backend is starting, or gone. */
const SILENT_STATUSES = [0, 502, 503, 504];
const CONTENT_HEADERS = { 'Content-Type': 'application/json; charset=UTF-8', Accept: 'application/json;charset=utf-8' };

const TIMEOUT_TEXT = '访问超时，请检查网络是否正常连接！';
const OTHER_FAILURE_TEXT = '请求发生异常';
const STATUS_TEXTS: Record<number, string | undefined> = {
  0: '请求失败，请检查网络是否正常连接！',
  401: '请求失败，Token失效',
  404: '请求失败，未找到请求地址',
  500: '请求失败，服务器出错，请稍后再试',
};

/** One answer of the server, requested on subscription. It never comes once the login has ended or changed. */
export type Answer<T = unknown> = Observable<ApiResponse<T>>;

export interface RequestOptions {
  noToken?: boolean;
  /** For a request that no screen waits for: when it is refused the login ends, but the page stays. */
  inBackground?: boolean;
  /** Follows what is large, up or down. */
  onProgress?: (progress: HttpProgressEvent) => void;
}

export interface LoginRefusal {
  /** None, if the request had none to show. */
  token: string | null;
  /** Whether a screen waits for an answer, which no running request will have now. */
  isAwaited: boolean;
}

interface RequestParts extends RequestOptions {
  body?: object | null;
  query?: object | null;
  isSum?: boolean;
}

/** A path with ids in it, each percent-encoded: path`/velko/qa/${id}`. */
export function path(parts: TemplateStringsArray, ...ids: (string | number)[]): string {
  return String.raw({ raw: parts }, ...ids.map(encodeURIComponent));
}

/** The one client of the marketplace API. Every failure arrives as an answer with code 0; `isSilent` tells which kind. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly client = inject(HttpClient);
  private readonly globalData = inject(GlobalData);
  /** How many requests are running that a screen may be waiting for. */
  private awaited = 0;

  /** Whoever hears of a refused login ends it, or has the same user's newer one to go on with. */
  readonly refusals = new Subject<LoginRefusal>();

  get<T = unknown>(path: string, query: object | null = null, options: RequestOptions = {}): Answer<T> {
    return this.request('GET', path, { ...options, query });
  }

  post<T = unknown>(path: string, body: object | null = null, options: RequestOptions = {}): Answer<T> {
    return this.request('POST', path, { ...options, body });
  }

  /** Gets a list, which may come as null while it is empty. */
  getList<Row>(path: string, query: object | null = null): Answer<Data<Row[]>> {
    return this.get<Data<Row[]>>(path, query).pipe(map(withRows));
  }

  /** Like `getList`, where the server wants a POST. */
  postList<Row>(path: string, body: object | null = null): Answer<Data<Row[]>> {
    return this.post<Data<Row[]>>(path, body).pipe(map(withRows));
  }

  /** Posts what a sum or a count answers. Any other number alone in `data` is an id, and arrives as text. */
  sum(path: string, body: object): Answer<Data<number>> {
    return this.request('POST', path, { body, isSum: true });
  }

  put<T = unknown>(path: string, record: object): Answer<T> {
    return this.request('PUT', path, { body: record, query: record });
  }

  delete<T = unknown>(path: string, query: object | null = null): Answer<T> {
    return this.request('DELETE', path, { query });
  }

  private request<T>(method: string, path: string, parts: RequestParts): Answer<T> {
    const { body, query, noToken, inBackground, onProgress, isSum } = parts;
    const url = path.startsWith(GlobalData.openApiUrl) ? path : GlobalData.openApiUrl + path;
    return defer(() => {
      const token = noToken ? null : this.globalData.getUserProfile().token;
      const turn = untracked(loginTurn);
      const headers = token ? { ...CONTENT_HEADERS, Authorization: `Bearer ${token}` } : CONTENT_HEADERS;
      const options = { headers, body, params: toParams(query), observe: 'events', reportProgress: true } as const;
      const start = Date.now();
      if (!inBackground) this.awaited++;
      return this.client.request<ApiResponse<T>>(method, url, options).pipe(
        whileItMoves(onProgress),
        tap(() => noteAnswer(Date.now() - start)),
        map((answer) => (isSum ? answer : uniform(answer))),
        catchError((failure) => of(this.requestFailed(url, failure))),
        finalize(() => inBackground || this.awaited--),
        mergeMap((answer) => {
          if (turn !== untracked(loginTurn)) return NEVER;
          if (answer?.code !== LOGIN_EXPIRED) return of(answer ?? this.requestFailed(url, null));
          const heldToken = () => untracked(this.globalData.userProfile).token;
          if (!token || token === heldToken()) this.refusals.next({ token, isAwaited: this.awaited > 0 });
          const newerToken = heldToken();
          if (token && newerToken && newerToken !== token) return this.request<T>(method, path, parts);
          endLoginTurn();
          return NEVER;
        }),
      );
    });
  }

  private requestFailed(url: string, failure: unknown): Refusal {
    const status = failure instanceof HttpErrorResponse ? failure.status : -1;
    const isTimeout = failure instanceof TimeoutError;
    const msg = isTimeout ? TIMEOUT_TEXT : (STATUS_TEXTS[status] ?? OTHER_FAILURE_TEXT);
    console.warn(url, status, msg);
    return { code: 0, msg, ...((isTimeout || SILENT_STATUSES.includes(status)) && { isSilence: true }) };
  }
}

function withRows<Row>(answer: ApiResponse<Data<Row[]>>): ApiResponse<Data<Row[]>> {
  return isOk(answer) ? { ...answer, data: answer.data ?? [] } : answer;
}

function toParams(query: object | null | undefined): HttpParams {
  const members = Object.entries(query ?? {}).filter(([, value]) => value !== null && value !== undefined);
  return new HttpParams({ fromObject: Object.fromEntries(members) });
}
