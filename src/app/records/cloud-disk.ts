/** One file on the user's cloud disk. */
export interface CloudFile {
  id: string;
  name: string;
  /** In megabytes. */
  size: number;
  createDate: string;
  url: string;
}

export interface CloudFileQuery {
  name: string;
  /** The admitted endings, joined by commas; empty for all. */
  suffix: string;
  currentPage: number;
  pageSize: number;
  totalCount: number;
}

export interface CloudFilePage {
  result: { list: CloudFile[]; query: { totalCount: number } };
}
