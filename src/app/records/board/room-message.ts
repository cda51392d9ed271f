import type { SketchpadCmd } from './sketchpad';

/** What the members of a room tell each other beside their drawing. The kind decides the other fields. */
export interface RoomMessage {
  code: string;
  [field: string]: unknown;
}

/** Who sends, from how large a screen. */
type Sender = { userId?: string | null; sw?: number; sh?: number };

/** The board's own command for what a message does to the drawing. Without it each member does that by itself. */
type WithCommand = { command?: SketchpadCmd };

/** The room messages that keep the document under the board alike for all. In a room they carry a `version`. */
export type ViewerMessage = { version?: number } & (
  | ({ code: 'syncImage'; url: string; showLockCtrl: boolean; angle?: number } & Sender)
  | ({ code: 'syncPdfUrl'; url: string } & Sender)
  | ({ code: 'syncViewerScroll'; viewer: 'pdf' | null; scrollTop: number; scrollLeft: number } & Sender)
  | ({ code: 'syncViewerZoom'; zoom: number } & WithCommand)
  /** `page` is a step, not a page's number. */
  | { code: 'syncViewerPage'; page: -1 | 1 }
  | { code: 'syncHideViewer'; showFlag: boolean }
  | ({ code: 'syncRevert'; type: 'undo' | 'redo' } & WithCommand)
);

/** Whatever changes a board or its document: what a recording keeps. */
export type BoardCommand = SketchpadCmd | ViewerMessage;
