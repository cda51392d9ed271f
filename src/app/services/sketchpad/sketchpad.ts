import { Injectable, inject, signal } from '@angular/core';
import { ActiveSelection, IText, type FabricObject } from 'fabric';
import { ScreenMapping, screenIn, type ScreenSize } from '@/records/board/screen-mapping';
import { CMD, codeOf, guid, isOwnCopy, type SketchpadCmd } from '@/records/board/sketchpad';
import { EventPool } from '@/services/core/event-pool';
import { NetService } from '@/services/net/net.service';
import { isWebAddress } from '@/services/utils/page';
import { BoardCanvas } from './board-canvas';
import { Drawing } from './drawing';
import { applyToDrawing, writtenText } from './incoming';
import { changingCommand, creatingCommand } from './outgoing';
import { ownScreen } from './own-screen';
import { Picture, pictureLayout } from './picture';
import { RoomTalk } from './room-talk';
import type { PictureTool, SketchpadEvents, TextToAdd, Tool, Visit } from './sketchpad-types';
import { Stroke } from './stroke';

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
  private eventPools = new EventPool<SketchpadEvents>();
  private joining?: ReturnType<typeof setTimeout>;
  private calcDisplacement = true;
  private isDisablePath = false;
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
    sendHistory: (touid) => this.sendHisContent(touid),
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
    this.isDisablePath = false;
    this.drawing = new Drawing(this.createCanvas(element));
    this.useTool('brush');
    if (!visit.roomId) return;
    this.net.login(visit.userId);
    this.net.addEventListener(this.net.EVNET_SKETCHPAD, (command) => this.netCmdProc(command));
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
    this.drawing = undefined;
    this.paper.set(false);
    this.talk.members.set([]);
    this.GLOBAL_VOIP_CLIENT_ID = '';
    if (!this.visit.roomId) return;
    this.net.removeEventListener(this.net.EVNET_SKETCHPAD);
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
      case 'clean':
        this.clearCanvas();
        this.sendToRoom({ code: CMD.cleared });
        break;
      case 'bg':
        this.showSketchpadBg(!this.paper());
        this.sendToRoom({ code: CMD.background, showflag: this.paper() ? 'true' : 'false' });
        break;
      case 'pic':
        this.addPicture(tool);
    }
    return 'OK';
  }

  sendTxt({ left, top, fill = this.color(), ...writing }: TextToAdd): void {
    if (!this.drawing) return;
    const text = Object.assign(writtenText({ ...writing, fill }, { left, top }), { id: guid() });
    this.drawing.add(text);
    this.sendObject(text);
    this.useTool('select');
  }

  setCurrentColor(color: string): void {
    this.color.set(color);
    if (this.drawing) this.drawing.canvas.pen.color = color;
  }

  /** While the screen is shared the others see the strokes in the video, so none is sent. */
  setDisablePath(isDisabled: boolean): void {
    this.isDisablePath = isDisabled;
  }

  setCalcDisplacement(isOn: boolean): void {
    this.calcDisplacement = isOn;
  }

  /** How the positions of a message get to this screen; none when the message names no usable screen. */
  mappingFrom(sender: Partial<ScreenSize>): ScreenMapping | undefined {
    const screen = screenIn(sender);
    return screen && new ScreenMapping(ownScreen(), screen, this.calcDisplacement);
  }

  setCanvasSize(width: number, height: number): void {
    this.size = { width, height };
    this.drawing?.canvas.setSize(width, height);
  }

  // These act on this board alone. Where the others are to follow, a room message tells them.

  undo(): void {
    this.drawing?.undo();
  }

  redo(): void {
    this.drawing?.redo();
  }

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

  showSketchpadBg(isShown: boolean): void {
    if (!this.drawing) return;
    this.paper.set(isShown);
    this.drawing.canvas.set({ backgroundColor: isShown ? PAPER : '' }).requestRenderAll();
  }

  /** Sends a room message to one member, or to all: then it also comes back here. */
  sendMessage(to: string | null | undefined, message: { code: string }): void {
    this.sendToRoom({ code: CMD.message, userId: this.visit.userId, touid: to, msg: JSON.stringify(message) });
  }

  sendMemberAttr(userId: Visit['userId'], attrName: string, attrValue: unknown): void {
    this.sendSocketCmd({ code: CMD.memberAttr, userId, attrName, attrValue });
  }

  /** Applies a command from the room or from a recording. One that it doesn't know changes nothing. */
  netCmdProc(command: SketchpadCmd): void {
    if (!this.drawing || isOwnCopy(command, this.visit.userId)) return;
    const { canvas } = this.drawing;
    const isOn = command.showflag === 'true';
    switch (codeOf(command)) {
      case CMD.background:
        return this.showSketchpadBg(isOn);
      case CMD.shown:
        return isOn ? canvas.setSize(this.size.width, this.size.height) : canvas.setSize(0, 0);
    }
    if (this.talk.hear(command)) return;
    applyToDrawing(this.drawing, command, this.mappingFrom(command));
    // Who only watches has no use for the handles of somebody's selection.
    if (this.visit.reviewModel) canvas.deselect();
  }

  private createCanvas(element: HTMLCanvasElement): BoardCanvas {
    const canvas = new BoardCanvas(element);
    Object.assign(canvas.pen, { color: this.color(), width: ownScreen().sh * STROKE_WIDTH });
    canvas.on('path:created', ({ path }) => this.addStroke(Object.assign(path, { id: guid() })));
    // The end of a text's editing is reported as this too.
    canvas.on('object:modified', ({ target }) => {
      this.sendToRoom({ ...changingCommand(target), userId: this.visit.userId });
    });
    canvas.onDoubleTap((point) => {
      if (this.tool() !== 'select' || canvas.getActiveObject() instanceof IText) return;
      this.eventPools.invokingEvent('mouse:dblclick', point);
    });
    const tellSelected = () => {
      const selected = canvas.getActiveObject();
      if (!selected) return;
      this.eventPools.invokingEvent(
        'selected',
        selected instanceof ActiveSelection ? 'activeSelection' : selected.type,
      );
    };
    canvas.on({ 'selection:created': tellSelected, 'selection:updated': tellSelected });
    return canvas;
  }

  private useTool(tool: 'brush' | 'select'): void {
    this.tool.set(tool);
    this.drawing?.canvas.setDrawing(tool === 'brush');
  }

  private addStroke(stroke: FabricObject): void {
    this.sendObject(stroke);
    if (!this.visit.reviewModel) this.drawing?.add(stroke);
    this.eventPools.invokingEvent('pathCreated', stroke.id);
  }

  private addPicture(tool: PictureTool): void {
    if (!isWebAddress(tool.src)) return;
    const picture = new Picture(tool.src, pictureLayout(tool, this.mappingFrom(tool)?.displacementY));
    this.drawing?.add(Object.assign(picture, { id: guid() }));
    void picture.shown.then((isShown) => isShown && this.sendObject(picture));
  }

  private eraseSelected(drawing: Drawing): boolean {
    const selected = drawing.canvas.getActiveObjects();
    drawing.canvas.deselect();
    for (const { id } of selected) {
      drawing.erase(id);
      this.sendToRoom({ code: CMD.deleted, id });
    }
    this.useTool('select');
    return selected.length > 0;
  }

  private sendHisContent(touid: Visit['userId']): void {
    this.drawing?.canvas.deselect();
    this.drawing?.canvas.getObjects().forEach((object) => this.sendObject(object, touid));
  }

  private sendObject(object: FabricObject, touid?: Visit['userId']): void {
    if (this.isDisablePath && object instanceof Stroke) return;
    const command = creatingCommand(object, this.visit.userId);
    if (command) this.sendToRoom({ ...command, touid });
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
