export interface Point {
  x: number;
  y: number;
}

/** Where the content's top left corner lies in its box, and how much it is enlarged. */
export interface View extends Point {
  scale: number;
}

export const FITTED: View = { x: 0, y: 0, scale: 1 };

/** Enlarges by `factor` and carries what lay under `from` to `to`, as far as the content still covers its box. */
export function zoomed(
  view: View,
  { factor, from, to }: { factor: number; from: Point; to: Point },
  box: { width: number; height: number },
  max: number,
): View {
  const scale = Math.min(max, Math.max(1, view.scale * factor));
  const place = (axis: 'x' | 'y', length: number) => {
    const wanted = to[axis] - ((from[axis] - view[axis]) * scale) / view.scale;
    return Math.min(0, Math.max(length * (1 - scale), wanted));
  };
  return { x: place('x', box.width), y: place('y', box.height), scale };
}
