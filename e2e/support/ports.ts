import { randomInt } from 'node:crypto';
import { createServer, type Server } from 'node:net';

// Below the range from which systems number outgoing connections, so that none of those takes a port in between.
const FIRST_PORT = 20_000;
const BLOCKS = 3000;
const BLOCK_SIZE = 4;

export interface PortClaim {
  /** The first of three free ports in a row. */
  port: number;
  release(): Promise<void>;
}

/**
 * Claims three ports for one server. The claim is a listener on a fourth: every other test run on this machine sees
 * it, also while the server is stopped, and it ends with the process.
 */
export async function claimPorts(): Promise<PortClaim> {
  for (let tries = 0; tries < BLOCKS; tries++) {
    const port = FIRST_PORT + randomInt(BLOCKS) * BLOCK_SIZE;
    const claim = await listen(port + 3);
    if (!claim) continue;
    const probes = await Promise.all([port, port + 1, port + 2].map(listen));
    await Promise.all(probes.map((probe) => probe && close(probe)));
    if (probes.every(Boolean)) return { port, release: () => close(claim) };
    await close(claim);
  }
  throw new Error('Found no three free ports in a row.');
}

function listen(port: number): Promise<Server | undefined> {
  return new Promise((resolve) => {
    const server = createServer((socket) => socket.destroy());
    server.once('error', () => resolve(undefined)).listen(port, '127.0.0.1', () => resolve(server));
  });
}

function close(server: Server): Promise<void> {
  return new Promise((resolve) => server.close(() => resolve()));
}
