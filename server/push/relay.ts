import type { PushMessage } from '@/records/push-messages';
import { answerPeek, askForPeek } from '../data/bindings';
import { ClientNames } from '../data/names';
import { faceOf, requireUser } from '../data/users';
import { oneOf, text } from '../frame/fields';
import { refuse, type Call, type Fields } from '../frame/operation';
import { isHeard, mayNotify } from '../rooms/room-access';
import { publish } from './publish';
import { answerCall, calledAs, hangUp, noteAcceptance, startRinging } from './ringing';

const NOT_ALLOWED = '不能发送这条消息';

/** One message on its way. */
interface Passage extends Pick<Call, 'token' | 'names'> {
  from: string;
  to: string;
  /** The text that is published. */
  sent: string;
}

/** Refuses what may not be sent. `false` keeps a message back, and its sender doesn't learn of it. */
type Check = (message: Fields, passage: Passage) => boolean | void;

/** The pushes that users may send each other. Apps take all others for the server's own word. */
const CHECKS: { [Type in PushMessage['type']]?: Check } = { call: followCall, chat: checkChat, peek: followPeek };

/** Publishes one user's message on another's topic: as written, but for the name and face in a call's signal. */
export function relay({ userId: from, token, names }: Call, to: string, data: string): void {
  const message = parse(data);
  const check = Object.entries(CHECKS).find(([type]) => type === message['type'])?.[1] ?? refuse(NOT_ALLOWED);
  const { name: userName, avatar: userAvatar } = faceOf(from);
  const sent = message['type'] === 'call' ? JSON.stringify({ ...message, userName, userAvatar }) : data;
  // A caller's app knows an answer by the name under which it has called.
  const receiver = new ClientNames(to);
  const name = calledAs(to, from);
  if (name) receiver.meant(name);
  if (check(message, { from, to, token, names, sent }) === false) return;
  if (message['type'] === 'call' && message['code'] === 'accept') noteAcceptance(to, from, receiver.rewrite(sent));
  publish(to, sent, {}, receiver);
}

function parse(data: string): Fields {
  try {
    return Object(JSON.parse(data));
  } catch {
    return refuse(NOT_ALLOWED);
  }
}

/** Besides checking the sender, it notes who rings whom: only a call that rings can be accepted. */
function followCall(signal: Fields, { from, to, token, names, sent }: Passage): void {
  // A receiver reads an offer's `uid` as the sender too.
  if (text(signal['userId']) !== from || 'uid' in signal) refuse(NOT_ALLOWED);
  requireUser(to);
  const code = oneOf(signal['code'], ['call', 'hangup', 'accept', 'reject', 'busying']);
  if (code === 'call')
    startRinging({
      callerId: from,
      calleeId: to,
      calledAs: names.sentAs(to),
      isPurchase: !!signal['goodsId'],
      text: sent,
    });
  else if (code === 'hangup') hangUp(from, to);
  else answerCall(to, from, code, token);
}

function checkChat(notice: Fields, { from, to }: Passage): boolean {
  const ids = [notice['questionId'], notice['orderId']].filter(Boolean);
  const id = text(ids[0]);
  // The asker's app opens the chat for its parties' lines only.
  if (ids.length !== 1 || !mayNotify(from, to, id, !!notice['byGuest'])) refuse(NOT_ALLOWED);
  // A refusal would tell who has just handed in an explanation that this has failed.
  return isHeard(from, id);
}

function followPeek(peek: Fields, { from, to }: Passage): void {
  if (oneOf(peek['kinds'], ['request', 'response']) === 'response') return answerPeek(from, to);
  if (text(peek['fromUserId']) !== from) refuse(NOT_ALLOWED);
  askForPeek(from, to);
}
