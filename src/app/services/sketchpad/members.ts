import { signal } from '@angular/core';
import { toDecimal2 } from '@/records/screen-mapping';
import { CMD, type RoomMember, type SketchpadCmd, type UserType } from '@/records/sketchpad';
import { ownScreen } from './own-screen';

/** What the members' talk needs of the whiteboard. */
export interface MembersHost {
  /** The own entry as it is now. */
  me(): RoomMember;
  send(command: SketchpadCmd): void;
  sendHistory(touid: RoomMember['userId']): void;
}

/** Who is in the room, and what members tell each other about themselves. Those who have left stay listed. */
export class Members {
  readonly list = signal<readonly RoomMember[]>([]);

  constructor(private readonly host: MembersHost) {}

  joinCommand(): RoomMember {
    return { code: CMD.joined, ...this.host.me(), targetScale: toDecimal2(proportion()) };
  }

  sendScreenSize(needReply: boolean, touid?: string | null): void {
    const screen = { targetScale: toDecimal2(proportion()), ...ownScreen() };
    this.host.send({ code: CMD.screenSize, touid: touid ?? '', userId: this.host.me().userId, ...screen, needReply });
  }

  /** Enters whoever has joined, and answers whether that is somebody else. */
  welcome(member: RoomMember): boolean {
    const me = this.host.me();
    this.enter({ ...member, state: 'online' });
    if (member.userId === me.userId) return false;
    if (me.userType === 'TEA' && member.userType !== 'TEA') {
      this.host.sendHistory(member.userId);
      this.host.send({ code: CMD.memberList, touid: member.userId, memberList: [...this.list()] });
    }
    // Only so does a teacher who comes later learn who is there.
    if (me.userType === 'STU' && member.userType === 'TEA') {
      this.host.send({ code: CMD.joined, ...me, targetScale: proportion() });
    }
    return true;
  }

  enterAll(members: unknown): void {
    if (Array.isArray(members)) members.filter((member) => member?.userId).forEach((member) => this.enter(member));
  }

  setAttribute({ userId, attrName, attrValue }: SketchpadCmd): void {
    if (!attrName) return;
    this.list.update((list) => list.map((one) => (one.userId === userId ? { ...one, [attrName]: attrValue } : one)));
  }

  /** The last member of this type or with this id, or else an empty record. */
  find(userType?: UserType | null, userId?: string | null): RoomMember {
    const matches = (one: RoomMember) => (userType && one.userType === userType) || (userId && one.userId === userId);
    return this.list().findLast(matches) ?? {};
  }

  private enter(member: RoomMember): void {
    this.list.update((list) => [...list.filter(({ userId }) => userId !== member.userId), member]);
  }
}

function proportion(): number {
  const { sw, sh } = ownScreen();
  return sw / sh;
}
