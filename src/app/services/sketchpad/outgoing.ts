import { ActiveSelection, Circle, IText, Line, Rect, Triangle, type FabricObject } from 'fabric';
import { colorIn, type Place } from '@/records/board/board-fields';
import type { ScreenMapping } from '@/records/board/screen-mapping';
import { CMD, replaceSomeChar, type SketchpadCmd } from '@/records/board/sketchpad';
import { toldText } from './open-text';
import { ownScreen } from './own-screen';
import { Picture } from './picture';
import { Stroke } from './stroke';

/** The command with which another board gets this object. */
export function creatingCommand(object: FabricObject, userId?: string | null): SketchpadCmd | undefined {
  const { id, type, left, top, width, height, angle, strokeWidth } = object;
  const fill = colorIn(object.fill);
  if (object instanceof Stroke) return { code: CMD.path, id, type, svg: object.toData(), ...ownScreen() };
  if (object instanceof IText) {
    const look = { fill, originX: String(object.originX), fontSize: object.fontSize };
    const text = replaceSomeChar(toldText(object));
    return { code: CMD.text, id, type, text, ...placeOf(object), ...look, ...ownScreen() };
  }
  const box = { id, type, left, top, width, height, angle };
  if (object instanceof Picture) return { code: CMD.picture, userId, src: object.address, ...box, ...ownScreen() };
  const shape = { ...box, strokeWidth, stroke: colorIn(object.stroke) };
  if (object instanceof Line) {
    const { x1, y1, x2, y2 } = object;
    return { code: CMD.line, ...shape, x1, y1, x2, y2 };
  }
  if (object instanceof Rect) return { code: CMD.rectangle, ...shape, fill };
  if (object instanceof Circle) return { code: CMD.circle, ...shape, fill, radius: object.radius };
  return object instanceof Triangle ? { code: CMD.triangle, ...shape, fill } : undefined;
}

/** Puts what is placed on this screen where it lies on the one from which the mapping leads here. */
export function seenFrom(command: SketchpadCmd, mapping: ScreenMapping): SketchpadCmd {
  if (command.svg) return { ...command, svg: { ...command.svg, ...mapping.placeBack(command.svg) } };
  // Nothing else is mapped on its way.
  return command.code === CMD.text ? { ...command, ...mapping.placeBack(command as Place) } : command;
}

/** The command that tells where an object or a selection lies now, and what a text says. */
export function changingCommand(object: FabricObject): SketchpadCmd {
  if (object instanceof ActiveSelection) {
    const subs = object.getObjects().map((member) => ({ id: member.id, ...placeOf(member) }));
    return { code: CMD.selection, group: placeOf(object), subs, ...ownScreen() };
  }
  const { id, type, width, height } = object;
  const { text, fontSize, fontWeight, fontStyle }: Partial<IText> = object instanceof IText ? object : {};
  const writing = { text: replaceSomeChar(text), 'font-size': fontSize, fontWeight, fontStyle, align: 'center' };
  const color = colorIn(object.stroke);
  return { code: CMD.changed, id, type, ...placeOf(object), width, height, ...writing, color, ...ownScreen() };
}

function placeOf({ left, top, angle, scaleX, scaleY }: FabricObject): Place {
  return { left, top, angle, scaleX, scaleY };
}
