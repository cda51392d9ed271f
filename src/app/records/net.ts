/** A whiteboard command or a join. The room reads only the address; all other fields belong to the whiteboard. */
export interface RoomCommand {
  roomId?: string | null;
  /** The one member who is to get it. Without it all do, the sender too. */
  touid?: string | null;
  userId?: string | null;
  code?: string | number;
}

/** A chat line on its way to the other side. All other fields belong to the chat. */
export interface ChatLine {
  /** The question or order, whose id also names the room. */
  relationId: string;
  fromUserId: string;
}

/** A message for one user, in whatever room. */
export interface TransferMessage {
  code: 'call' | 'call_resp' | 'notice';
  /** "accept" or "reject" in an answer; from the server, "OK" (passed on) or "NOT" (the user isn't connected). */
  replyCode?: 'accept' | 'reject' | 'OK' | 'NOT';
  toUserId: string;
  fromUserId?: string | null;
  fromUserName?: string | null;
  /** The room that the accepting side made up. */
  roomId?: string;
  questionId?: string;
  title?: string;
}

/** What the app sends on the room socket. */
export interface RoomRequests {
  online(user: { userId: string }): void;
  logout(user: { userId: string | null }): void;
  'join-room'(command: RoomCommand): void;
  'sync-message'(command: RoomCommand): void;
  chat(line: ChatLine): void;
  transfer(message: TransferMessage): void;
}

/** What the server sends on the room socket. */
export type RoomNews = Pick<RoomRequests, 'sync-message' | 'chat' | 'transfer'>;

/**
 * The pool of `NetService`. "rejoined" follows an opening where there is a room. A transfer is raised under its code,
 * with "_err" behind it when it reached nobody.
 */
export type NetEvents = {
  EVNET_CHAT: ChatLine;
  EVNET_SKETCHPAD: RoomCommand;
  rejoined: undefined;
} & Record<`${TransferMessage['code']}${'' | '_err'}`, TransferMessage>;
