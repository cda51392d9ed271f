/** The articles about the pairing programme: what it is, how to join, how to get on its roster. */
export type ArticleCode = 'DRAVELON_EXPLAIN' | 'DRAVELON_JOIN' | 'DRAVELON_ROSTER';

/** An article. */
export interface DiscoverInfo {
  title: string;
  /** HTML. */
  content: string;
}

/** A link to a site for learning. */
export interface ResLinkInfo {
  name: string;
  logo: string;
  url: string;
}
