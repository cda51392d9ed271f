import type { ScreenSize } from '@/records/board/screen-mapping';
import type { SketchpadCmd, UserType } from '@/records/board/sketchpad';
import type { Point } from '@/records/board/stroke';

/** A page's use of the whiteboard. */
export interface Visit {
  /** Without a room the whiteboard is offline, and its commands reach only the listener. */
  roomId?: string;
  userType?: UserType;
  userId?: string | null;
  userName?: string | null;
  /** What the user draws doesn't stay. */
  reviewModel?: boolean;
}

/** What the listeners get. */
export interface SketchpadEvents {
  /** The last event of a visit, while its drawing is still there. */
  visitEnds: void;
  /** Every command that leaves, online or not, except the join. */
  sendSocketCmd: SketchpadCmd;
  /** The kind of what was selected. */
  selected: string;
  /** The id of a stroke that the user has finished. */
  pathCreated: string;
  'mouse:dblclick': Point;
  syncScreenSize: ScreenSize;
  /** How far down another member wants the page scrolled. */
  syncScroll: number;
  receiveMessage: SketchpadCmd;
  syncMemberList: SketchpadCmd;
  onNewMemberJoin: SketchpadCmd;
  syncIframeSrc: SketchpadCmd;
}

/** Lays a picture on every member's board: `w` wide, or `h` high, or else across the screen. */
export interface PictureTool extends Partial<ScreenSize> {
  code: 'pic';
  src: string;
  w?: number;
  h?: number;
  left?: number;
  top?: number;
  selectable?: boolean;
  /** Stands it on the screen's bottom edge, turned to the left. */
  swap?: boolean;
}

export type Tool = { code: 'brush' | 'select' | 'eraser' | 'clean' | 'bg' } | PictureTool;

export interface TextToAdd {
  left: number;
  top: number;
  fontSize: number;
  text: string;
  fill?: string;
}
