import type { ScreenMapping } from '@/records/board/screen-mapping';
import { readStroke, type StrokeData } from '@/records/board/stroke';
import { Stroke } from './stroke';

interface Built {
  data: StrokeData;
  stroke: Stroke;
  /** What later commands may change, beside the place. */
  asDrawn: object;
}

/** By the `svg` of their command, and for as long as that lives: every seek applies the same commands again. */
const built = new WeakMap<object, Built>();

/** The stroke that a command holds, as it was drawn and placed on this screen. It is built only once. */
export function strokeFor(svg: object | undefined, mapping: ScreenMapping): Stroke | undefined {
  const known = svg && built.get(svg);
  const entry = known && !known.stroke.canvas ? known : build(svg);
  return entry && Object.assign(entry.stroke, entry.asDrawn, mapping.place(entry.data));
}

function build(svg: object | undefined): Built | undefined {
  const data = readStroke(svg);
  if (!svg || !data) return undefined;
  const stroke = new Stroke(data);
  const { width, height, skewX, skewY, flipX, flipY, opacity } = stroke;
  const entry = { data, stroke, asDrawn: { width, height, skewX, skewY, flipX, flipY, opacity, stroke: data.stroke } };
  built.set(svg, entry);
  return entry;
}
