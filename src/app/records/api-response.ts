/** What a server operation answers: the payload `T`, or a refusal and its reason. */
export type ApiResponse<T = unknown> = Agreed<T> | Refusal;
export type Agreed<T> = { code: 200; msg?: string } & T;
export type Refusal = { code: number; msg: string };
export type Data<T> = { data: T };
export type Page<Row> = { rows: Row[]; total: number };

/** The code of a request that failed on its way, and so says nothing about what the server did. */
export const NO_ANSWER = 0;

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
