import { Circle, IText, Line, Rect, Triangle, type FabricObject } from 'fabric';
import type { ScreenMapping } from '@/records/board/screen-mapping';
import { colorIn, numbersIn, placeIn, type Place } from '@/records/board/board-fields';
import { CMD, codeOf, restoreSomeChar, type SketchpadCmd } from '@/records/board/sketchpad';
import { isWebAddress } from '@/services/utils/page';
import type { BoardCanvas } from './board-canvas';
import type { Drawing } from './drawing';
import { rewrite } from './open-text';
import { ownScreen } from './own-screen';
import { Picture } from './picture';
import { strokeFor } from './stroke-store';

/** Does what a command says about objects. Peers and recordings are outside input: only checked fields count. */
export function applyToDrawing(drawing: Drawing, command: SketchpadCmd, mapping?: ScreenMapping): void {
  const { canvas } = drawing;
  const { id } = command;
  switch (codeOf(command)) {
    case CMD.changed:
      return changeObject(drawing, command, mapping);
    case CMD.selection:
      return changeSelection(canvas, command, mapping);
    case CMD.property:
      return changeProperty(canvas, command);
    case CMD.deleted:
      return drawing.erase(id);
    case CMD.cleared:
      return drawing.clear(command.gone);
  }
  // A room's command names a version when it holds the object's later state.
  const former = canvas.find(id);
  if (!id || (former && command.born === undefined)) return;
  // In its place a new one would close the text to whoever is writing on it.
  if (former instanceof IText && former.isEditing) return changeObject(drawing, command, mapping);
  const object = createdObject(command, mapping);
  if (object) drawing.add(Object.assign(object, { id, born: command.born, made: command.born && command }));
}

/** The object that a command describes, if it describes one that can be placed here. */
function createdObject(command: SketchpadCmd, mapping?: ScreenMapping): FabricObject | undefined {
  switch (codeOf(command)) {
    case CMD.path:
      return mapping && strokeFor(command.svg, mapping);
    case CMD.text: {
      const place = placeIn(command);
      const namesNoScreen = command.sw === undefined && command.sh === undefined;
      const here = place && (namesNoScreen ? place : mapping?.place(place));
      return here && writtenText(command, here);
    }
    case CMD.picture: {
      if (!mapping || !isWebAddress(command.src)) return undefined;
      const top = Math.max(mapping.displacementY, 0);
      return new Picture(String(command.src), { left: 0, top, fit: { width: ownScreen().sw } });
    }
    default:
      return shapeOf(command);
  }
}

export function writtenText(command: SketchpadCmd, place: Partial<Place>): IText {
  return new IText(restoreSomeChar(command.text), {
    ...place,
    ...numbersIn(command, 'fontSize'),
    fill: colorIn(command.fill) ?? '#000000',
    originX: command.originX === 'center' || command.originX === 'right' ? command.originX : 'left',
    fontFamily: 'sans-serif',
  });
}

function changeObject(drawing: Drawing, command: SketchpadCmd, mapping?: ScreenMapping): void {
  const [object, place] = [drawing.find(command.id), placeIn(command)];
  if (!object || !place || !mapping) return;
  noteChange(object, command);
  const isPlacedSince = drawing.canvas.dissolve([object]);
  if (object instanceof IText) rewrite(object, restoreSomeChar(command.text));
  else object.set(numbersIn(command, 'width', 'height'));
  if (!isPlacedSince) object.set(mapping.place(place));
  object.setCoords();
  drawing.canvas.requestRenderAll();
}

/** From now on the command that made it no longer describes it. */
export function noteChange(object: FabricObject, { sw, sh, page }: SketchpadCmd): void {
  object.made = undefined;
  object.placedOn = { sw, sh, page };
}

function changeSelection(canvas: BoardCanvas, command: SketchpadCmd, mapping?: ScreenMapping): void {
  const { group, subs } = command;
  const frame = placeIn(group);
  if (!frame || !mapping || !Array.isArray(subs)) return;
  const members = new Map<FabricObject, Place>();
  for (const sub of subs) {
    const [member, place] = [canvas.find(sub?.id), placeIn(sub)];
    if (!member || !place) continue;
    noteChange(member, command);
    members.set(member, mapping.place(place));
  }
  // The members carry the scale between the screens; on the frame too it would count twice.
  const { left, top } = mapping.place(frame);
  if (members.size) canvas.placeSelection(members, { ...frame, left, top });
}

function changeProperty(canvas: BoardCanvas, { id, modifytype, value }: SketchpadCmd): void {
  const object = canvas.find(id);
  if (!object) return;
  const text = String(value);
  object.made = undefined;
  if (modifytype === 'opacity') object.set(numbersIn({ opacity: Number.parseInt(text, 10) / 100 }, 'opacity'));
  else if (object instanceof IText) object.set(textProperty(object, modifytype, text));
  else if (modifytype === 'color') object.set({ stroke: text });
  object.setCoords();
  canvas.requestRenderAll();
}

function textProperty(text: IText, name: string | undefined, value: string): object {
  const changes = new Map<string | undefined, object>([
    ['align', { textAlign: value }],
    ['bold', { fontWeight: text.fontWeight === 'bold' ? 'normal' : 'bold' }],
    ['italic', { fontStyle: text.fontStyle === 'italic' ? 'normal' : 'italic' }],
    ['underline', { underline: !text.underline, linethrough: false }],
    ['line-through', { underline: false, linethrough: !text.linethrough }],
    ['line-height', numbersIn({ lineHeight: Number(value) }, 'lineHeight')],
    ['font-size', numbersIn({ fontSize: Number(value) }, 'fontSize')],
    ['txt', { text: restoreSomeChar(value) }],
    ['color', { fill: value }],
    ['bgcolor', { textBackgroundColor: value }],
  ]);
  return changes.get(name) ?? {};
}

/** Shapes are placed as they were sent, without mapping. */
function shapeOf(command: SketchpadCmd): FabricObject | undefined {
  const fill = colorIn(command.fill);
  const edge = { ...numbersIn(command, 'left', 'top', 'strokeWidth'), stroke: colorIn(command.stroke) };
  switch (codeOf(command)) {
    case CMD.line: {
      const { x1 = 0, y1 = 0, x2 = 0, y2 = 0 } = numbersIn(command, 'x1', 'y1', 'x2', 'y2');
      return new Line([x1, y1, x2, y2], edge);
    }
    case CMD.rectangle:
      return new Rect({ ...edge, ...numbersIn(command, 'width', 'height'), fill });
    case CMD.circle: {
      const { radius = 0 } = numbersIn(command, 'radius');
      // A canvas throws at a negative radius, which would end every later painting of the board there.
      return radius < 0 ? undefined : new Circle({ ...edge, radius, fill });
    }
    case CMD.triangle:
      return new Triangle({ ...numbersIn(command, 'left', 'top', 'width', 'height', 'opacity'), fill });
    default:
      return undefined;
  }
}
