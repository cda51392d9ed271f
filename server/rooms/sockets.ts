import type { Server as WebServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import { CALLS_NAMESPACE } from '@/records/signalling';
import { sessionEvents, userOfToken } from '../data/login/sessions';
import { watchTime } from '../frame/deadlines';
import { settings } from '../frame/settings';
import { MINUTE, SECOND } from '../frame/time';
import { closeRooms, serveRoomSocket } from './room-socket';
import { endCalls, serveSignalling } from './signalling';

/** Adds the room socket and the signalling of calls to a web server. Both are for logged-in users only. */
export function attachSockets(web: WebServer): Server {
  const io = new Server(web, {
    serveClient: false,
    cors: { origin: true },
    pingInterval: 5 * SECOND,
    pingTimeout: settings.socketTimeoutMs,
    // Over a slow line a change from polling to a web socket takes four round trips.
    upgradeTimeout: 30 * SECOND,
    // Who loses the line for a moment still gets the strokes drawn meanwhile, but shows the login again.
    connectionStateRecovery: { maxDisconnectionDuration: 2 * MINUTE, skipMiddlewares: false },
  });
  const namespaces = [
    io.of('/').use(signIn).on('connection', serveRoomSocket),
    io.of(CALLS_NAMESPACE).use(signIn).on('connection', serveSignalling),
  ];

  function dropEnded(userId: string): void {
    for (const socket of namespaces.flatMap(({ sockets }) => [...sockets.values()])) {
      if (socket.data.userId === userId && !userOfToken(socket.data.token)) socket.disconnect();
    }
  }
  sessionEvents.on('ended', dropEnded);
  const stopWatching = watchTime(() => {
    closeRooms(io.of('/'));
    endCalls(io.of(CALLS_NAMESPACE));
  });
  web.on('close', () => {
    sessionEvents.off('ended', dropEnded);
    stopWatching();
  });
  return io;
}

function signIn(socket: Socket, next: (error?: Error) => void): void {
  const token: unknown = socket.handshake.auth['token'];
  const userId = typeof token === 'string' ? userOfToken(token) : undefined;
  // A recovered socket is back in its user's rooms already.
  if (!userId || (socket.recovered && socket.data.userId !== userId)) return next(new Error('Not logged in'));
  Object.assign(socket.data, { userId, token, isChat: socket.handshake.auth['isChat'] === true });
  next();
}
