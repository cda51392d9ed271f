import { ActiveSelection, type FabricObject } from 'fabric';
import type { PageFrame } from '@/records/board/page-mapping';
import type { ScreenMapping, ScreenSize } from '@/records/board/screen-mapping';
import type { SketchpadCmd } from '@/records/board/sketchpad';
import { knownIn, type Known, type Versions } from '@/records/board/versions';
import type { Drawing } from './drawing';
import { noteChange } from './incoming';
import { changingCommand, creatingCommand, seenFrom } from './outgoing';
import type { Newcomer, Visit } from './sketchpad-types';
import { Stroke } from './stroke';

/** What the talk needs of the whiteboard. */
interface ObjectHost {
  placingFrom(sender: Partial<ScreenSize> & { page?: unknown }): ScreenMapping | undefined;
  send(command: SketchpadCmd): void;
}

/** Tells the other boards of this visit's objects: of each that is made or changed here, and a newcomer of all. */
export class ObjectTalk {
  /** While the screen is shared the others see the strokes in the video, so none is sent. */
  isDisablePath = false;

  constructor(
    private readonly visit: Visit,
    private readonly drawing: Drawing,
    private readonly versions: Versions | undefined,
    private readonly host: ObjectHost,
  ) {}

  send(object: FabricObject, touid?: Visit['userId']): void {
    if (this.isDisablePath && object instanceof Stroke) return;
    const command = this.describe(object);
    if (command) this.host.send({ ...command, touid });
  }

  /** For an object or a selection that the user has moved, or a text that was written on. */
  sendChange(target: FabricObject): void {
    const changed = target instanceof ActiveSelection ? target.getObjects() : [target];
    const version = this.versions?.renew(...changed.map(({ id }) => id));
    const command = { ...changingCommand(target), userId: this.visit.userId, version, page: this.pageUnder() };
    for (const object of changed) noteChange(object, command);
    this.host.send(command);
  }

  /** Takes away what has gone on the newcomer's board, and tells what that lacks; nothing outside a room. */
  compare(known?: Known): Newcomer['lacks'] | undefined {
    const { drawing, versions } = this;
    if (!versions) return undefined;
    const { here, gone } = knownIn(known);
    for (const [id, version] of gone) if (versions.take(id, version)) drawing.forget(id);
    const theirs = new Map([...here, ...gone]);
    return (name) => versions.of(name) > (theirs.get(name) ?? 0);
  }

  handOver({ touid, lacks }: Newcomer): void {
    const lacking = this.drawing.all().filter(({ id }) => lacks(id));
    this.drawing.canvas.dissolve(lacking);
    for (const object of lacking) this.send(object, touid);
  }

  /** The command with which another board gets the object as it is now. */
  describe(object: FabricObject): SketchpadCmd | undefined {
    if (!this.versions) return creatingCommand(object, this.visit.userId);
    object.made ??= this.describeAnew(object);
    return object.made && { ...object.made, version: this.versions.of(object.id), born: object.born };
  }

  /** In the pixels of the screen on which it was placed, for mapping there and back leads to another place. */
  private describeAnew(object: FabricObject): SketchpadCmd | undefined {
    const command = creatingCommand(object, this.visit.userId);
    const mapping = object.placedOn && this.host.placingFrom(object.placedOn);
    if (command && mapping) return seenFrom({ ...command, ...object.placedOn }, mapping);
    return command && { ...command, page: this.pageUnder(this.drawing.isAway(object)) };
  }

  /** The document's page while it shows. What was hidden with it still belongs to it. */
  private pageUnder(isAway = false): PageFrame | undefined {
    const { document } = this.visit;
    return isAway || document?.showLockCtrl() ? document?.page() : undefined;
  }
}
