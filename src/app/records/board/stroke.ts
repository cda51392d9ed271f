import { colorIn, numbersIn, placeIn, type Place } from './board-fields';

export interface Point {
  x: number;
  y: number;
}

/** A move, a line, or a curve with its control point. */
export type Segment = ['M' | 'L', number, number] | ['Q', number, number, number, number];

/** A free-hand stroke, in the fields with which the canvas library writes a path. */
export interface StrokeData extends Place {
  type: 'Path';
  originX: 'left' | 'center';
  originY: 'top' | 'center';
  /** Comes from stretching a selection that holds turned strokes. */
  skewX?: number;
  stroke: string;
  strokeWidth: number;
  path: Segment[];
}

const SEGMENT_LENGTHS: Record<string, number> = { M: 3, L: 3, Q: 5 };

/** The smooth stroke along the points that a pen has touched. One point gives a dot. */
export function strokeThrough(points: readonly Point[], color: string, width: number): StrokeData {
  const round = (value: number) => Math.round(value * 100) / 100;
  const [first, last] = [points[0], points[points.length - 1]];
  const curves = points.slice(1).map((to, index): Segment => {
    const from = points[index];
    return ['Q', round(from.x), round(from.y), round((from.x + to.x) / 2), round((from.y + to.y) / 2)];
  });
  // A line without length would not be painted.
  const end: Segment = ['L', round(last.x + (curves.length ? 0 : 0.01)), round(last.y)];
  return strokeAlong([['M', round(first.x), round(first.y)], ...curves, end], color, width);
}

/** The plain stroke in what a peer or a recording calls one, without whatever else it holds. */
export function readStroke(sent: unknown): StrokeData | undefined {
  const { type, path, stroke, originX, originY }: Record<string, unknown> = Object(sent);
  if (String(type).toLowerCase() !== 'path' || !Array.isArray(path) || !path.length) return undefined;
  if (!path.every(isSegment)) return undefined;
  const { strokeWidth = 1, skewX } = numbersIn(sent, 'strokeWidth', 'skewX');
  const color = colorIn(stroke) ?? '#000000';
  const place = placeIn(sent);
  if (!place) return strokeAlong(path, color, strokeWidth);
  return {
    type: 'Path',
    originX: originX === 'center' ? originX : 'left',
    originY: originY === 'center' ? originY : 'top',
    ...place,
    skewX,
    stroke: color,
    strokeWidth,
    path,
  };
}

/** The box around a path's middle line. */
export function boundsOf(path: readonly Segment[]): { left: number; top: number; width: number; height: number } {
  const [left, right] = extentOf(path, 1);
  const [top, bottom] = extentOf(path, 2);
  return { left, top, width: right - left, height: bottom - top };
}

function strokeAlong(path: Segment[], stroke: string, strokeWidth: number): StrokeData {
  const { left, top } = boundsOf(path);
  const place = { left: left - strokeWidth / 2, top: top - strokeWidth / 2, angle: 0, scaleX: 1, scaleY: 1 };
  return { type: 'Path', originX: 'left', originY: 'top', ...place, stroke, strokeWidth, path };
}

function isSegment(sent: unknown): sent is Segment {
  if (!Array.isArray(sent) || SEGMENT_LENGTHS[sent[0]] !== sent.length) return false;
  for (let index = 1; index < sent.length; index++) if (!Number.isFinite(sent[index])) return false;
  return true;
}

/** The least and the greatest x (axis 1) or y (axis 2). */
function extentOf(path: readonly Segment[], axis: 1 | 2): [number, number] {
  let [least, most, from] = [Infinity, -Infinity, path[0][axis]];
  for (const segment of path) {
    const control = segment[axis];
    const to = segment[0] === 'Q' ? (segment[axis + 2] as number) : control;
    // A curve turns back where its control point lies beyond both of its ends.
    const turn = (control - from) * (control - to) > 0 ? (from * to - control ** 2) / (from - 2 * control + to) : to;
    least = Math.min(least, to, turn);
    most = Math.max(most, to, turn);
    from = to;
  }
  return [least, most];
}
