import type { Server, Socket } from 'node:net';
import { Obstacle } from './obstacle';
import { settings } from './settings';

const GRACE_MS = 300;

const servers: Server[] = [];
const sockets = new Set<Socket>();

/** Opens a port, until `closePorts`. */
export function listen(server: Server, port: number): Promise<void> {
  servers.push(server);
  server.on('connection', (socket) => sockets.add(socket.once('close', () => sockets.delete(socket))));
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const advice = `Port ${port} is taken. Stop what uses it, or set PORT to the first of three free ports.`;
      reject(error.code === 'EADDRINUSE' ? new Obstacle(advice) : error);
    });
    server.listen(port, settings.host, resolve);
  });
}

/** Takes no new connections, gives running requests a moment to end, and cuts the lasting ones. */
export async function closePorts(): Promise<void> {
  const timer = setTimeout(() => sockets.forEach((socket) => socket.destroy()), GRACE_MS);
  await Promise.all(servers.map((server) => new Promise((resolve) => server.close(resolve))));
  clearTimeout(timer);
}
