/** Where an object lies. */
export interface Place {
  left: number;
  top: number;
  angle: number;
  scaleX: number;
  scaleY: number;
}

/** Those of the named fields that hold a finite number: what peers and recordings send may be anything. */
export function numbersIn<Name extends string>(sent: unknown, ...names: Name[]): Partial<Record<Name, number>> {
  const fields: Record<string, unknown> = Object(sent);
  const numbers: Partial<Record<Name, number>> = {};
  for (const name of names) if (Number.isFinite(fields[name])) numbers[name] = fields[name] as number;
  return numbers;
}

/** The place that a command gives, or none when it lacks a position. */
export function placeIn(sent: unknown): Place | undefined {
  const { left, top, ...rest } = numbersIn(sent, 'left', 'top', 'angle', 'scaleX', 'scaleY');
  return left === undefined || top === undefined ? undefined : { left, top, angle: 0, scaleX: 1, scaleY: 1, ...rest };
}

/** A colour only as text: in its place the canvas library also takes patterns, which fetch what they name. */
export function colorIn(sent: unknown): string | undefined {
  return typeof sent === 'string' ? sent : undefined;
}
