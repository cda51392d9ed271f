import type { RoomCommand } from '../net';
import type { Place } from './board-fields';
import type { PageFrame } from './page-mapping';
import type { StrokeData } from './stroke';
import type { Known } from './versions';

/** The codes of the whiteboard's commands. */
export const CMD = {
  joined: '101',
  memberAttr: '102',
  memberList: '103',
  screenSize: '110',
  screenRequest: '111',
  historyRequest: '112',
  scroll: '113',
  path: '201',
  changed: '202',
  deleted: '203',
  text: '204',
  property: '205',
  cleared: '206',
  background: '207',
  shown: '208',
  selection: '209',
  webPage: '310',
  picture: '315',
  line: '401',
  rectangle: '402',
  circle: '403',
  triangle: '404',
  message: '900',
} as const;

/** "TEA" keeps the board for those who come later. */
export type UserType = 'TEA' | 'STU';

/** A member's own announcement, with the attributes that were set since. */
export interface RoomMember extends RoomCommand {
  userName?: string | null;
  userType?: UserType;
  voipClientId?: string;
  /** The screen's long side divided by its short one. */
  targetScale?: number;
  state?: 'online';
  /** What the member has of the room's board, so that both can make up for what they have missed. */
  known?: Known;
}

/** One command of the whiteboard. Positions are in the sender's pixels, on a screen of `sw` × `sh`. */
export interface SketchpadCmd extends RoomMember, Partial<Place> {
  sw?: number;
  sh?: number;
  /** The sender's document, when the object belongs to it. */
  page?: PageFrame;

  /** Tells in a room which of two changes to the same thing is the later one. */
  version?: number;
  /** The version with which an object came onto the board: the newer lie on top. */
  born?: number;
  /** The objects that clearing took away. Without it all go. */
  gone?: string[];

  attrName?: string;
  attrValue?: unknown;
  memberList?: RoomMember[];
  needReply?: boolean;
  /** How far the sender has scrolled down. */
  st?: number | string;

  /** Names the same object on every member's board. */
  id?: string;
  type?: string;
  /** A stroke; despite its name not an SVG document. */
  svg?: StrokeData;
  width?: number;
  height?: number;
  group?: Place;
  /** The members of a selection, placed relative to it. */
  subs?: (Place & { id: string })[];

  text?: string;
  originX?: string;
  fontSize?: number;
  'font-size'?: number;
  fontWeight?: string | number;
  fontStyle?: string;
  align?: string;
  color?: string;
  modifytype?: string;
  value?: string | number;

  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  opacity?: number;
  radius?: number;
  x1?: number;
  y1?: number;
  x2?: number;
  y2?: number;

  showflag?: 'true' | 'false';
  src?: string;
  /** A `RoomMessage` as JSON text. */
  msg?: string;
}

/** These name their sender, who has acted already. Of the rest, what creates an object is known again by its id. */
const SKIPPED_BY_SENDER: readonly string[] = [
  CMD.screenSize,
  CMD.historyRequest,
  CMD.changed,
  CMD.selection,
  CMD.picture,
];
const LINE_BREAK = '<br/>';

/** The code as `CMD` writes it: peers may send a number. */
export function codeOf({ code }: RoomCommand): string {
  return String(Number.parseInt(String(code), 10));
}

/** Whether the room has only returned what this user did. A recorded command names nobody, so it is never one. */
export function isOwnCopy(command: RoomCommand, userId: string | null | undefined): boolean {
  return !!userId && command.userId === userId && SKIPPED_BY_SENDER.includes(codeOf(command));
}

/** A text as it travels. */
export function replaceSomeChar(text: string | undefined): string {
  return (text ?? '').replace(/[\r\n]/g, LINE_BREAK);
}

/** A text as it is shown. */
export function restoreSomeChar(text: unknown): string {
  return typeof text === 'string' ? text.replaceAll(LINE_BREAK, '\n') : '';
}

/** A random UUID. The browser's own is missing on pages without TLS. */
export function guid(): string {
  const digit = (from: number, count: number) => (from + Math.floor(Math.random() * count)).toString(16);
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (mark) => (mark === 'x' ? digit(0, 16) : digit(8, 4)));
}
