/** What a server operation answers: the payload `T`, or a refusal and its reason. */
export type ApiResponse<T = unknown> = Agreed<T> | Refusal;
export type Agreed<T> = { code: 200; msg?: string } & T;
/** `isSilence` is set by the app when nobody knows what the server did: the line was silent, or a gateway alone answered. */
export type Refusal = { code: number; msg: string; isSilence?: true };
export type Data<T> = { data: T };
export type Page<Row> = { rows: Row[]; total: number };

/** What the server carries out once under its id, however often it comes. `Wish` gives one. */
export type Once<Body> = Body & { requestId: string };
/** A record to save: a new one once, and one that has its `id` as often as it changes. */
export type Saved<Draft> = Draft & { requestId?: string };

/** The paging members that a list request carries beside its filters. */
export interface PageQuery {
  /** Counted from 1. */
  pageNum: number;
  pageSize: number;
  total?: number;
  /** One server column, or several joined by commas. */
  orderByColumn?: string;
  isAsc?: 'desc' | 'asc';
}

export function isOk<T>(answer: ApiResponse<T>): answer is Agreed<T> {
  return answer.code === 200;
}

/** Whether the server has said nothing, neither yes nor no: it may have done what it was asked to. */
export function isSilent(answer: ApiResponse): boolean {
  return !isOk(answer) && !!answer.isSilence;
}
