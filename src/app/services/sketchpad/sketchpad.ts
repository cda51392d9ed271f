import { Injectable, inject, signal } from '@angular/core';
import { ActiveSelection, IText, type FabricObject } from 'fabric';
import { PageMapping, drawingMapping, pageIn, type PageFrame } from '@/records/board/page-mapping';
import { ScreenMapping, screenIn, type ScreenSize } from '@/records/board/screen-mapping';
import { CMD, codeOf, guid, isOwnCopy, type SketchpadCmd } from '@/records/board/sketchpad';
import { SHARED, Versions, type Known } from '@/records/board/versions';
import { EventPool } from '@/services/core/event-pool';
import { NetService } from '@/services/net/net.service';
import { isWebAddress } from '@/services/utils/page';
import { BoardCanvas } from './board-canvas';
import { Drawing } from './drawing';
import { applyToDrawing, writtenText } from './incoming';
import { newsIn } from './news';
import { ObjectTalk } from './object-talk';
import { ownScreen } from './own-screen';
import { Picture, pictureLayout } from './picture';
import { RoomTalk } from './room-talk';
import type { PictureTool, SketchpadEvents, TextToAdd, Tool, Visit } from './sketchpad-types';

/** Lets the socket connect first. */
const JOIN_DELAY_MS = 500;
const PAPER = '#FFFFFF';
/** A stroke is this part of the screen's short side wide. */
const STROKE_WIDTH = 1 / 500;

/**
 * The whiteboard, which serves one page at a time. It sends a command for each finished gesture, and applies every
 * command before it returns, so none overtakes another. Outside a visit its operations do nothing.
 */
@Injectable({ providedIn: 'root' })
export class Sketchpad {
  private readonly net = inject(NetService);

  private visit: Visit = {};
  private drawing?: Drawing;
  private objects?: ObjectTalk;
  /** Only in a room, where others change the same things. */
  private versions?: Versions;
  private eventPools = new EventPool<SketchpadEvents>();
  private joining?: ReturnType<typeof setTimeout>;
  private calcDisplacement = true;
  private size = { width: 0, height: 0 };
  private readonly color = signal('#FF0000');
  private readonly tool = signal<'brush' | 'select'>('brush');
  private readonly paper = signal(false);
  private readonly talk = new RoomTalk({
    me: () => {
      const { roomId, userId, userName, userType = 'STU' } = this.visit;
      return { roomId, userId, userName, userType, voipClientId: this.GLOBAL_VOIP_CLIENT_ID };
    },
    send: (command) => this.sendToRoom(command),
    known: () => this.versions?.known((id) => !!this.drawing?.find(id)),
    handOver: (touid, known) => this.handOver(touid, known),
    tell: (name, value) => this.eventPools.invokingEvent(name, value),
  });

  /** The user's client id in the call, which a join tells the others. */
  GLOBAL_VOIP_CLIENT_ID = '';
  readonly GLOBAL_TOOLFLAG = this.tool.asReadonly();
  readonly ROOM_MEMBER_LIST = this.talk.members.asReadonly();
  readonly hasPaper = this.paper.asReadonly();
  /** The colour outlasts a visit. */
  readonly getCurrentColor = this.color.asReadonly();
  readonly getMemberInfo = this.talk.findMember.bind(this.talk);
  readonly sendScreenSize = this.talk.sendScreenSize.bind(this.talk);

  get GLOBAL_CANVAS(): BoardCanvas | undefined {
    return this.drawing?.canvas;
  }

  get GLOBAL_UID(): Visit['userId'] {
    return this.visit.userId;
  }

  /** Starts a visit with nothing of the last, which it ends if need be. */
  init(element: HTMLCanvasElement, visit: Visit): void {
    this.destroy();
    this.visit = visit;
    this.calcDisplacement = true;
    this.drawing = new Drawing(this.createCanvas(element));
    this.versions = visit.roomId ? new Versions() : undefined;
    this.objects = new ObjectTalk(visit, this.drawing, this.versions, {
      placingFrom: (sender) => this.placingFrom(sender),
      send: (command) => this.sendToRoom(command),
    });
    this.useTool('brush');
    if (!visit.roomId) return;
    this.net.login(visit.userId);
    this.net.addEventListener(this.net.EVNET_SKETCHPAD, (command) => this.netCmdProc(command));
    // What was sent into a line that was dying is lost, and so is what came meanwhile.
    this.net.addEventListener('rejoined', () => this.talk.compareBoards(true));
    this.joining = setTimeout(() => {
      this.net.joinRoom(this.talk.joinCommand());
      this.sendScreenSize(true);
    }, JOIN_DELAY_MS);
  }

  /** Ends the visit and drops the listeners. */
  destroy(): void {
    if (!this.drawing) return;
    this.eventPools.invokingEvent('visitEnds', undefined);
    clearTimeout(this.joining);
    this.eventPools = new EventPool();
    this.drawing.canvas.release();
    this.drawing = this.objects = undefined;
    this.paper.set(false);
    this.talk.members.set([]);
    this.GLOBAL_VOIP_CLIENT_ID = '';
    if (!this.visit.roomId) return;
    this.net.removeEventListener(this.net.EVNET_SKETCHPAD);
    this.net.removeEventListener('rejoined');
    this.net.logout(this.visit.userId);
  }

  /** Each name has one listener: the last one added. */
  addListener<Name extends keyof SketchpadEvents>(name: Name, handler: (value: SketchpadEvents[Name]) => void): void {
    this.eventPools.addEventListener(name, handler);
  }

  /** Runs a tool. The answer is "cleanOk" when the eraser has removed something. */
  onEvent(tool: Tool): 'OK' | 'cleanOk' {
    if (!this.drawing) return 'OK';
    switch (tool.code) {
      case 'brush':
      case 'select':
        this.useTool(tool.code);
        break;
      case 'eraser':
        return this.eraseSelected(this.drawing) ? 'cleanOk' : 'OK';
      case 'clean': {
        const command = this.clearingCommand();
        this.drawing.clear(command.gone);
        command.gone?.forEach((id) => this.versions?.take(id, command.version));
        this.sendToRoom(command);
        break;
      }
      case 'bg':
        this.showSketchpadBg(!this.paper());
        this.versions?.renew(SHARED.paper);
        this.sendPaper();
        break;
      case 'pic':
        this.addPicture(tool);
    }
    return 'OK';
  }

  sendTxt({ left, top, fill = this.color(), ...writing }: TextToAdd): void {
    if (!this.drawing) return;
    const text = this.named(writtenText({ ...writing, fill }, { left, top }));
    this.drawing.add(text);
    this.objects?.send(text);
    this.useTool('select');
  }

  setCurrentColor(color: string): void {
    this.color.set(color);
    if (this.drawing) this.drawing.canvas.pen.color = color;
  }

  /** For a shared screen. */
  setDisablePath(isDisabled: boolean): void {
    if (this.objects) this.objects.isDisablePath = isDisabled;
  }

  setCalcDisplacement(isOn: boolean): void {
    this.calcDisplacement = isOn;
  }

  /** How the positions of a message get to this screen; none when the message names no usable screen. */
  mappingFrom(sender: Partial<ScreenSize>): ScreenMapping | undefined {
    const screen = screenIn(sender);
    return screen && new ScreenMapping(ownScreen(), screen, this.calcDisplacement);
  }

  /** The same for what is drawn. In a room it has to lie beside the same things on every screen. */
  private placingFrom(sender: Partial<ScreenSize> & { page?: unknown }): ScreenMapping | undefined {
    const [screen, page, ownPage] = [screenIn(sender), pageIn(sender.page), this.visit.document?.page()];
    if (!screen || !ownPage) return this.mappingFrom(sender);
    return page ? new PageMapping(ownScreen(), screen, ownPage, page) : drawingMapping(ownScreen(), screen);
  }

  /** The document's page lies elsewhere now, and what is drawn on it goes along. */
  followPage(from: PageFrame, to: PageFrame, isShown: boolean): void {
    this.drawing?.follow(from, to, isShown);
  }

  setCanvasSize(width: number, height: number): void {
    this.size = { width, height };
    this.drawing?.canvas.setSize(width, height);
  }

  // These act on this board alone. Where the others are to follow, a room message tells them.

  clearCanvas(): void {
    this.drawing?.clear();
  }

  savePageHis(page: number): void {
    this.drawing?.savePage(page);
  }

  reloadPageHis(page: number): void {
    this.drawing?.reloadPage(page);
  }

  clearPageHisQueue(): void {
    this.drawing?.forgetPages();
  }

  // These are for the rooms, whose members have to end with the same whatever has got lost on the way.

  /** Undoes or redoes on this board. Answers the command that does it on the others, if there was anything to do. */
  revert(type: 'undo' | 'redo'): SketchpadCmd | undefined {
    const version = this.versions?.next();
    const object = type === 'undo' ? this.drawing?.undo() : this.drawing?.redo(version);
    if (!object) return undefined;
    this.versions?.take(object.id, version);
    return type === 'undo' ? { code: CMD.deleted, id: object.id, version } : this.objects?.describe(object);
  }

  /** Does what another member has undone or redone. */
  followRevert(command: SketchpadCmd): void {
    const { id, version, born } = command;
    // The own copy comes back to its own spot. Mapped to the other screen and back again, it would lie beside it.
    const isBack = codeOf(command) !== CMD.deleted && !!id && !!this.drawing?.hasRemoved(id);
    if (!isBack) return this.netCmdProc(command);
    if (this.isLatest(id, version)) this.drawing?.redo(born, id);
  }

  /** The command that takes away what is on this board now, and nothing that others draw meanwhile. */
  clearingCommand(): SketchpadCmd {
    return this.versions
      ? { code: CMD.cleared, gone: this.drawing?.ids(), version: this.versions.next() }
      : { code: CMD.cleared };
  }

  /** With the version at which the document was hidden, what is on it goes too; with 0 it comes back. */
  hideOlder(version: number): void {
    this.drawing?.hideOlder(version);
  }

  nextVersion(): number | undefined {
    return this.versions?.next();
  }

  /** 0 for what nobody in the room has changed. */
  versionOf(name: string): number {
    return this.versions?.of(name) ?? 0;
  }

  /** Notes a change to something shared, and answers whether it is the latest; outside a room each one is. */
  isLatest(name: string, version?: number): boolean {
    return this.versions?.take(name, version) ?? true;
  }

  showSketchpadBg(isShown: boolean): void {
    if (!this.drawing) return;
    this.paper.set(isShown);
    this.drawing.canvas.set({ backgroundColor: isShown ? PAPER : '' }).requestRenderAll();
  }

  /** Sends a room message to one member, or to all: then it also comes back here. */
  sendMessage(to: string | null | undefined, message: { code: string; version?: number }): void {
    this.sendToRoom({ code: CMD.message, userId: this.visit.userId, touid: to, msg: JSON.stringify(message) });
  }

  sendMemberAttr(userId: Visit['userId'], attrName: string, attrValue: unknown): void {
    this.sendSocketCmd({ code: CMD.memberAttr, userId, attrName, attrValue });
  }

  /** Applies a command from the room or from a recording. One that it doesn't know changes nothing. */
  netCmdProc(received: SketchpadCmd): void {
    if (!this.drawing || isOwnCopy(received, this.visit.userId)) return;
    const command = this.versions ? newsIn(received, this.versions, this.drawing) : received;
    if (!command) return;
    const { canvas } = this.drawing;
    const isOn = command.showflag === 'true';
    switch (codeOf(command)) {
      case CMD.background:
        return this.showSketchpadBg(isOn);
      case CMD.shown:
        return isOn ? canvas.setSize(this.size.width, this.size.height) : canvas.setSize(0, 0);
    }
    if (this.talk.hear(command)) return;
    applyToDrawing(this.drawing, command, this.placingFrom(command));
    // Who only watches has no use for the handles of somebody's selection.
    if (this.visit.reviewModel) canvas.deselect();
  }

  private createCanvas(element: HTMLCanvasElement): BoardCanvas {
    const canvas = new BoardCanvas(element);
    Object.assign(canvas.pen, { color: this.color(), width: ownScreen().sh * STROKE_WIDTH });
    canvas.on('path:created', ({ path }) => this.addStroke(this.named(path)));
    // The end of a text's editing is reported as this too.
    canvas.on('object:modified', ({ target }) => this.objects?.sendChange(target));
    canvas.onDoubleTap((point) => {
      if (this.tool() !== 'select' || canvas.getActiveObject() instanceof IText) return;
      this.eventPools.invokingEvent('mouse:dblclick', point);
    });
    const tellSelected = () => {
      const selected = canvas.getActiveObject();
      if (!selected) return;
      const kind = selected instanceof ActiveSelection ? 'activeSelection' : selected.type;
      this.eventPools.invokingEvent('selected', kind);
    };
    canvas.on({ 'selection:created': tellSelected, 'selection:updated': tellSelected });
    return canvas;
  }

  private useTool(tool: 'brush' | 'select'): void {
    this.tool.set(tool);
    this.drawing?.canvas.setDrawing(tool === 'brush');
  }

  private addStroke(stroke: FabricObject): void {
    this.objects?.send(stroke);
    if (!this.visit.reviewModel) this.drawing?.add(stroke);
    this.eventPools.invokingEvent('pathCreated', stroke.id);
  }

  private addPicture(tool: PictureTool): void {
    if (!isWebAddress(tool.src)) return;
    const picture = new Picture(tool.src, pictureLayout(tool, this.mappingFrom(tool)?.displacementY));
    this.drawing?.add(this.named(picture));
    void picture.shown.then((isShown) => isShown && this.objects?.send(picture));
  }

  private eraseSelected(drawing: Drawing): boolean {
    const selected = drawing.canvas.getActiveObjects();
    drawing.canvas.deselect();
    for (const { id } of selected) {
      drawing.erase(id);
      this.sendToRoom({ code: CMD.deleted, id, version: this.versions?.renew(id) });
    }
    this.useTool('select');
    return selected.length > 0;
  }

  /** An object that the user has made. */
  private named<Made extends FabricObject>(object: Made): Made {
    const id = guid();
    return Object.assign(object, { id, born: this.versions?.renew(id) });
  }

  /** The objects go last, for what lies under them must be there. */
  private handOver(touid: Visit['userId'], known?: Known): void {
    const lacks = this.objects?.compare(known);
    if (!lacks) return;
    this.eventPools.invokingEvent('handOver', { touid, lacks });
    if (lacks(SHARED.paper)) this.sendPaper(touid);
    this.objects?.handOver({ touid, lacks });
  }

  private sendPaper(touid?: Visit['userId']): void {
    const showflag = this.paper() ? 'true' : 'false';
    this.sendToRoom({ code: CMD.background, touid, showflag, version: this.versions?.of(SHARED.paper) });
  }

  private sendToRoom(command: SketchpadCmd): void {
    this.sendSocketCmd({ ...command, roomId: this.visit.roomId });
  }

  private sendSocketCmd(command: SketchpadCmd): void {
    // A send after the visit would open the socket again.
    if (!this.drawing) return;
    if (this.visit.roomId) this.net.sendSketchpadSync(command);
    this.eventPools.invokingEvent('sendSocketCmd', command);
  }
}
