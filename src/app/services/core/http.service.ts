import { HttpClient, HttpErrorResponse, HttpParams } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { NEVER, TimeoutError, catchError, defer, mergeMap, of, timeout, type Observable } from 'rxjs';
import { PageLinks } from './page-link';
import type { ApiResponse, Refusal } from '@/records/api-response';
import { GlobalData } from './global-data';

const TIMEOUT_MS = 8000;
const LOGIN_EXPIRED = 401;
const CONTENT_HEADERS = { 'Content-Type': 'application/json; charset=UTF-8', Accept: 'application/json;charset=utf-8' };

const TIMEOUT_TEXT = '访问超时，请检查网络是否正常连接！';
const OTHER_FAILURE_TEXT = '请求发生异常';
const STATUS_TEXTS: Record<number, string | undefined> = {
  0: '请求失败，请检查网络是否正常连接！',
  401: '请求失败，Token失效',
  404: '请求失败，未找到请求地址',
  500: '请求失败，服务器出错，请稍后再试',
};

/** One answer of the server, requested on subscription. After an expired login or a logout it never comes. */
export type Answer<T = unknown> = Observable<ApiResponse<T>>;

/** A path with ids in it, each percent-encoded: path`/velko/qa/${id}`. */
export function path(parts: TemplateStringsArray, ...ids: (string | number)[]): string {
  return String.raw({ raw: parts }, ...ids.map(encodeURIComponent));
}

/** The one client of the marketplace API. Every failure arrives as an answer with code 0. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  private readonly client = inject(HttpClient);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private loginNumber = 0;

  get<T = unknown>(path: string, query: object | null = null, noToken = false): Answer<T> {
    return this.request('GET', path, { query, noToken });
  }

  post<T = unknown>(path: string, body: object | null = null, noToken = false): Answer<T> {
    return this.request('POST', path, { body, noToken });
  }

  put<T = unknown>(path: string, record: object): Answer<T> {
    return this.request('PUT', path, { body: record, query: record });
  }

  delete<T = unknown>(path: string, query: object | null = null): Answer<T> {
    return this.request('DELETE', path, { query });
  }

  /** Makes sure that nothing asked for one user is answered to the next. */
  dropRunningRequests(): void {
    this.loginNumber++;
  }

  private request<T>(
    method: string,
    path: string,
    { body, query, noToken }: { body?: object | null; query?: object | null; noToken?: boolean },
  ): Answer<T> {
    const url = path.startsWith(GlobalData.openApiUrl) ? path : GlobalData.openApiUrl + path;
    return defer(() => {
      const { loginNumber } = this;
      const token = noToken ? null : this.globalData.getUserProfile().token;
      const headers = token ? { ...CONTENT_HEADERS, Authorization: `Bearer ${token}` } : CONTENT_HEADERS;
      return this.client.request<ApiResponse<T> | null>(method, url, { headers, body, params: toParams(query) }).pipe(
        timeout(TIMEOUT_MS),
        catchError((failure) => of(this.requestFailed(url, failure))),
        mergeMap((answer) => {
          if (loginNumber !== this.loginNumber) return NEVER;
          if (answer?.code !== LOGIN_EXPIRED) return of(answer ?? this.requestFailed(url, null));
          this.dropRunningRequests();
          void this.links.goRoot('/login');
          return NEVER;
        }),
      );
    });
  }

  private requestFailed(url: string, failure: unknown): Refusal {
    const status = failure instanceof HttpErrorResponse ? failure.status : -1;
    const msg = failure instanceof TimeoutError ? TIMEOUT_TEXT : (STATUS_TEXTS[status] ?? OTHER_FAILURE_TEXT);
    console.warn(url, status, msg);
    return { code: 0, msg };
  }
}

function toParams(query: object | null | undefined): HttpParams {
  const members = Object.entries(query ?? {}).filter(([, value]) => value !== null && value !== undefined);
  return new HttpParams({ fromObject: Object.fromEntries(members) });
}
