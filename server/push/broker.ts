import { createServer, type Server } from 'node:http';
import { Aedes, type Client } from 'aedes';
import { WebSocketServer, createWebSocketStream } from 'ws';
import { TOPIC_ROOT } from '@/records/push-messages';
import { sessionEvents, userOfToken } from '../data/login/sessions';
import { withReachableFiles } from '../files/storage';
import { originFor } from '../frame/client';
import { comeOnline } from './presence';
import { isMeant, pushEvents, type Logins } from './publish';

/** Clients only sign in, subscribe and ping. */
const MAX_PACKET_BYTES = 4096;

/** One signed-in connection. It counts as online from its subscription on, when pushes can reach it. */
interface Listener {
  userId: string;
  token: string;
  goOffline?: () => void;
}

/** MQTT over WebSocket. A client signs in with user id and login token, hears its own topic and says nothing. */
export async function createBroker(): Promise<Server> {
  const listeners = new Map<Client, Listener>();
  /** The connections that hear each user's topic. */
  const hearing = new Map<string, Set<Client>>();
  const broker = await Aedes.createBroker({
    concurrency: 1000,
    authenticate(client, userId, password, done) {
      const token = password?.toString() ?? '';
      if (!userId || userOfToken(token) !== userId) return done(null, false);
      // A connection replaces the one with the same client id, so those of different users must never agree.
      client.id = `${userId}/${client.id}`;
      listeners.set(client, { userId, token });
      client.conn.once('close', () => {
        listeners.get(client)?.goOffline?.();
        listeners.delete(client);
        hearing.get(userId)?.delete(client);
        if (!hearing.get(userId)?.size) hearing.delete(userId);
      });
      done(null, true);
    },
    authorizeSubscribe(client, subscription, done) {
      const listener = listeners.get(client);
      done(null, listener && subscription.topic === TOPIC_ROOT + listener.userId ? subscription : null);
    },
    authorizePublish: (_client, _packet, done) => done(new Error('Clients only listen')),
  });

  broker.on('subscribe', (subscriptions, client) => {
    const listener = listeners.get(client);
    if (listener && subscriptions.some(({ topic }) => topic === TOPIC_ROOT + listener.userId)) {
      hearing.set(listener.userId, new Set(hearing.get(listener.userId)).add(client));
      listener.goOffline ??= comeOnline(listener.userId, listener.token);
    }
  });

  // To each connection by itself, because a topic can't leave one login out.
  function deliver(to: string, text: string, logins: Logins): void {
    hearing.get(to)?.forEach((client) => {
      if (!isMeant(listeners.get(client)!.token, logins)) return;
      const payload = withReachableFiles(text, originFor(client.req?.headers));
      client.publish({ cmd: 'publish', topic: TOPIC_ROOT + to, payload, qos: 0, retain: false, dup: false }, warn);
    });
  }
  const dropEnded = (endedId: string) =>
    listeners.forEach(({ userId, token }, client) => userId === endedId && !userOfToken(token) && client.close());
  pushEvents.on('published', deliver);
  sessionEvents.on('ended', dropEnded);

  const server = createServer((_request, response) => response.writeHead(426).end());
  const sockets = new WebSocketServer({ noServer: true, handleProtocols: () => 'mqtt', maxPayload: MAX_PACKET_BYTES });
  server.on('upgrade', (request, connection, head) =>
    sockets.handleUpgrade(request, connection, head, (socket) => {
      const stream = createWebSocketStream(socket, { writev }).on('error', () => socket.terminate());
      broker.handle(stream, request);

      // A packet comes in several pieces, and each sent by itself would take as long as all together.
      function writev(pieces: { chunk: Buffer }[], done: (error?: Error | null) => void): void {
        socket.send(Buffer.concat(pieces.map(({ chunk }) => chunk)), done);
      }
    }),
  );
  return server.on('close', () => {
    pushEvents.off('published', deliver);
    sessionEvents.off('ended', dropEnded);
    broker.close();
  });
}

function warn(error?: Error | null): void {
  if (error) console.warn('A push was lost.', error.message);
}
