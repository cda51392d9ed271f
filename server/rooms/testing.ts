import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { io, type Socket } from 'socket.io-client';
import { afterAll, afterEach, beforeAll, onTestFinished } from 'vitest';
import type { CallSignal } from '@/records/push-messages';
import { questions, type Question } from '../data/questions/questions';
import { call } from '../testing';
import { attachSockets } from './sockets';

/** Serves the sockets for the tests of a file, and answers the way to connect. It fails when the login is refused. */
export function useSockets(): (namespace: string, auth: object, headers?: Record<string, string>) => Promise<Socket> {
  const web = createServer();
  const sockets = attachSockets(web);
  beforeAll(() => once(web.listen(0, '127.0.0.1'), 'listening'));
  // Before the store is closed, or whoever leaves a room could not be noted.
  afterEach(() => void sockets.disconnectSockets(true));
  afterAll(() => sockets.close());

  return (namespace, auth, extraHeaders) => {
    const url = `http://127.0.0.1:${(web.address() as AddressInfo).port}${namespace}`;
    const socket = io(url, { auth, extraHeaders, forceNew: true, reconnection: false, transports: ['websocket'] });
    onTestFinished(() => void socket.disconnect());
    return opened(socket);
  };
}

export function opened(socket: Socket): Promise<Socket> {
  return new Promise((resolve, reject) => socket.once('connect', () => resolve(socket)).once('connect_error', reject));
}

export function next<T = unknown>(socket: Socket, event: string): Promise<T> {
  return new Promise((resolve) => socket.once(event, resolve));
}

/** Stores as much of a question as rooms read, and answers its id. */
export function questionOf(askerId: string, answererId: string): string {
  return questions.add({ askerId, answererId, state: '1' } as Question).id;
}

export function relay(from: string, to: string, message: object) {
  return call(from, 'POST /system/oss/sendPtpMessage', { to, data: JSON.stringify(message) });
}

export function signal(from: string, to: string, code: CallSignal['code'], more: Partial<CallSignal> = {}) {
  return relay(from, to, { type: 'call', code, userId: from, ...more });
}

/** One rings, the other accepts. Answers the call log's id. */
export async function acceptedCall(callerId: string, calleeId: string): Promise<string> {
  await signal(callerId, calleeId, 'call');
  const created = { fromUserId: callerId, kinds: 'common' };
  const { data: callId } = await call<{ data: string }>(calleeId, 'POST /velko/callLog/create', created);
  await signal(calleeId, callerId, 'accept', { callId });
  return callId;
}
