/** What the address of a live room says. Anybody can type one, so nothing in it names the member. */
export interface RoomQuery {
  /** Names the board's room and the call's channel. Without it there is neither. */
  roomId?: string;
  type?: string;
  /** The id of the question, call or goods. */
  key?: string;
  /** "1" for the side that has accepted or grabbed, which leads on the board. */
  initiator?: string | number;
  backUrl?: string;
  /** Who talks with the user, and about what, after a request from another client. */
  remoteId?: string | null;
  questionId?: string;
}

/** Paths of the document that are no address to return to. */
const NO_WAY_BACK = ['', '/tutor', '/velko/'];

export function initiatorOf({ initiator }: RoomQuery): '0' | '1' {
  return String(initiator) === '1' ? '1' : '0';
}

export function backUrlOf({ backUrl = '' }: RoomQuery): string | undefined {
  return NO_WAY_BACK.includes(backUrl) ? undefined : String(backUrl);
}
