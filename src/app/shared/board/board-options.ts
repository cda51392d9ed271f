import { InjectionToken } from '@angular/core';

/** How the board and its document differ from page to page. */
export interface BoardOptions {
  /** What shows while a picture loads, and for how long at most. */
  pictureLoading: { text: string; seconds: number };
  /** Pictures can be turned, and a wide one is at first. */
  turnsPictures?: boolean;
  /** The document keeps margins, so that it lies where the other member's does. */
  keepsMargins?: boolean;
  zoomClearsDrawing?: boolean;
  /** When positions are mapped with displacement: "hidden" means while no document shows. */
  displacement: 'always' | 'hidden' | 'never';
  /** A picture's message names the window's size instead of the screen's. */
  sendsWindowSize?: boolean;
  /** PDFs and their page steps are followed, not only pictures. */
  showsPdfs?: boolean;
  /** The user only watches: nothing is sent, and no stroke stays. */
  isReview?: boolean;
}

export const BOARD_OPTIONS = new InjectionToken<BoardOptions>('BOARD_OPTIONS');

export const REPLAY_BOARD: BoardOptions = {
  pictureLoading: { text: '文档加载中...', seconds: 3 },
  displacement: 'never',
  showsPdfs: true,
  isReview: true,
};

export const RECORDING_BOARD: BoardOptions = {
  pictureLoading: { text: '图片加载中...', seconds: 10 },
  displacement: 'hidden',
  sendsWindowSize: true,
  showsPdfs: true,
};

export const ROOM_BOARD: BoardOptions = {
  pictureLoading: { text: '文档同步中...', seconds: 10 },
  turnsPictures: true,
  keepsMargins: true,
  zoomClearsDrawing: true,
  displacement: 'always',
};
