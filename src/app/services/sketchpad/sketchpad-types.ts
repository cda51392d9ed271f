import type { PageFrame } from '@/records/board/page-mapping';
import type { ScreenSize } from '@/records/board/screen-mapping';
import type { SketchpadCmd, UserType } from '@/records/board/sketchpad';
import type { Point } from '@/records/board/stroke';

/** The document under the drawing. */
export interface Underlay {
  page(): PageFrame;
  /** Whether it shows. */
  showLockCtrl(): boolean;
}

/** A member who has come, or come back, and may have missed something. */
export interface Newcomer {
  touid?: string | null;
  /** Whether it lacks the latest change to what has this name among the versions. */
  lacks(name: string): boolean;
}

/** A page's use of the whiteboard. */
export interface Visit {
  /** Without a room the whiteboard is offline, and its commands reach only the listener. */
  roomId?: string;
  userType?: UserType;
  userId?: string | null;
  userName?: string | null;
  /** What the user draws doesn't stay. */
  reviewModel?: boolean;
  /** In a room, what is drawn while it shows belongs to it. */
  document?: Underlay;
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
  /** Asks for what the newcomer lacks beside the drawing, which follows. */
  handOver: Newcomer;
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
