import { signal } from '@angular/core';
import { screenIn, toDecimal2 } from '@/records/board/screen-mapping';
import { CMD, codeOf, type RoomMember, type SketchpadCmd, type UserType } from '@/records/board/sketchpad';
import type { Known } from '@/records/board/versions';
import { isWebAddress } from '@/services/utils/page';
import { ownScreen } from './own-screen';
import type { SketchpadEvents } from './sketchpad-types';

/** What the talk needs of the whiteboard. */
export interface TalkHost {
  /** The own entry as it is now. */
  me(): RoomMember;
  send(command: SketchpadCmd): void;
  /** What this board holds, and what it has held. */
  known(): Known | undefined;
  /** Sends a member what it lacks, and takes away what has gone there. One that doesn't say what it has gets all. */
  handOver(touid: RoomMember['userId'], known?: Known): void;
  tell<Name extends keyof SketchpadEvents>(listener: Name, value: SketchpadEvents[Name]): void;
}

/** The commands that leave the drawing as it is: who is in the room, their screens, and their messages. */
export class RoomTalk {
  /** Those who have left stay listed. */
  readonly members = signal<readonly RoomMember[]>([]);

  constructor(private readonly host: TalkHost) {}

  joinCommand(): RoomMember {
    return { code: CMD.joined, ...this.host.me(), targetScale: toDecimal2(proportion()), known: this.host.known() };
  }

  /** Tells one member or all what this board has, to get what it lacks; with `needReply` they get theirs as well. */
  compareBoards(needReply: boolean, touid?: string | null): void {
    const [{ userId }, known] = [this.host.me(), this.host.known()];
    this.host.send({ code: CMD.historyRequest, touid: touid ?? '', userId, needReply, known });
  }

  sendScreenSize(needReply: boolean, touid?: string | null): void {
    const screen = { targetScale: toDecimal2(proportion()), ...ownScreen() };
    this.host.send({ code: CMD.screenSize, touid: touid ?? '', userId: this.host.me().userId, ...screen, needReply });
  }

  /** The last member of this type or with this id, or else an empty record. */
  findMember(userType?: UserType | null, userId?: string | null): RoomMember {
    const matches = (one: RoomMember) => (userType && one.userType === userType) || (userId && one.userId === userId);
    return this.members().findLast(matches) ?? {};
  }

  /** Acts on a command, and answers whether it is one of these. */
  hear(command: SketchpadCmd): boolean {
    const { host } = this;
    switch (codeOf(command)) {
      case CMD.joined:
        this.welcome(command);
        break;
      case CMD.memberAttr:
        this.setAttribute(command);
        break;
      case CMD.memberList:
        if (Array.isArray(command.memberList)) command.memberList.forEach((member) => this.enter(member));
        host.tell('syncMemberList', command);
        break;
      case CMD.screenSize:
        this.noteScreen(command);
        break;
      case CMD.screenRequest:
        this.sendScreenSize(false, command.userId);
        break;
      case CMD.historyRequest:
        if (command.known || host.me().userType === 'TEA') host.handOver(command.userId, command.known);
        if (command.known && command.needReply) this.compareBoards(false, command.userId);
        break;
      case CMD.scroll:
        host.tell('syncScroll', Number.parseInt(String(command.st), 10) || 0);
        break;
      case CMD.webPage:
        if (isWebAddress(command.src)) host.tell('syncIframeSrc', command);
        break;
      case CMD.message:
        host.tell('receiveMessage', command);
        break;
      default:
        return false;
    }
    return true;
  }

  private welcome({ known, ...member }: RoomMember): void {
    const me = this.host.me();
    this.enter({ ...member, state: 'online' });
    if (member.userId === me.userId) return;
    const isMyPupil = me.userType === 'TEA' && member.userType !== 'TEA';
    if (known || isMyPupil) this.host.handOver(member.userId, known);
    if (known) this.compareBoards(false, member.userId);
    if (isMyPupil) {
      this.host.send({ code: CMD.memberList, touid: member.userId, memberList: [...this.members()] });
    }
    // Only so does a teacher who comes later learn who is there.
    if (me.userType === 'STU' && member.userType === 'TEA') {
      this.host.send({ code: CMD.joined, ...me, targetScale: proportion(), known: this.host.known() });
    }
    this.host.tell('onNewMemberJoin', member);
  }

  private enter(member: RoomMember | null): void {
    if (member?.userId) this.members.update((all) => [...all.filter(({ userId }) => userId !== member.userId), member]);
  }

  private setAttribute({ userId, attrName, attrValue }: SketchpadCmd): void {
    if (!attrName) return;
    this.members.update((all) => all.map((one) => (one.userId === userId ? { ...one, [attrName]: attrValue } : one)));
  }

  private noteScreen(command: SketchpadCmd): void {
    if (command.needReply) this.sendScreenSize(false, command.userId);
    const screen = screenIn(command);
    if (screen) this.host.tell('syncScreenSize', screen);
  }
}

function proportion(): number {
  const { sw, sh } = ownScreen();
  return sw / sh;
}
