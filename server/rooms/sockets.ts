import type { Server as WebServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import { CALLS_NAMESPACE } from '@/records/signalling';
import { sessionEvents, userOfToken } from '../data/login/sessions';
import { watchTime } from '../frame/deadlines';
import { withReachableFiles } from '../files/storage';
import { originFor } from '../frame/client';
import { settings } from '../frame/settings';
import { MINUTE, SECOND } from '../frame/time';
import { closeRooms, serveRoomSocket } from './room-socket';
import { endCalls, serveSignalling } from './signalling';

type Line = Socket['conn'];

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
  io.engine.on('connection', nameReachableFiles);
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

/**
 * Files are named by the host by which each reader knows this machine. A message is written once for all its readers,
 * and again for who comes back to it, so the place to do this is the line itself.
 */
function nameReachableFiles(line: Line): void {
  line.on('packetCreate', (packet: { data?: unknown; options: object }) => {
    if (typeof packet.data !== 'string') return;
    const data = withReachableFiles(packet.data, originFor(line.request.headers));
    // The frame that was made for all readers holds the message as it was.
    if (data !== packet.data)
      Object.assign(packet, { data, options: { ...packet.options, wsPreEncodedFrame: undefined } });
  });
}

function signIn(socket: Socket, next: (error?: Error) => void): void {
  const token: unknown = socket.handshake.auth['token'];
  const userId = typeof token === 'string' ? userOfToken(token) : undefined;
  // A recovered socket is back in its user's rooms already.
  if (!userId || (socket.recovered && socket.data.userId !== userId)) return next(new Error('Not logged in'));
  Object.assign(socket.data, { userId, token, isChat: socket.handshake.auth['isChat'] === true });
  next();
}
