import { once } from 'node:events';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { claimPorts } from './ports';

/** How many ports in a row a server listens on. */
const PORTS = [0, 1, 2];

/** A way of its own for one browser to the server: open the app at its `url`. */
export interface Relay {
  url: string;
  /** From now on whatever either end sends is lost, and neither is told, not even that the other has closed. */
  fallSilent(): void;
  /** New connections work again. Those from before turn out to be broken. */
  comeBack(): void;
  /** From now on whatever either end sends takes this long. */
  slowDown(ms: number): void;
  close(): Promise<void>;
}

export async function openRelay(serverPort: number): Promise<Relay> {
  const { port, release } = await claimPorts();
  const ends = new Set<Socket>();
  let isSilent = false;
  let delay = 0;

  function join(from: Socket, to: Socket): void {
    ends.add(from);
    const pass = (act: () => unknown) => (delay ? void setTimeout(act, delay) : act());
    from.on('data', (bytes) => isSilent || pass(() => to.write(bytes)));
    from.on('close', () => isSilent || pass(() => to.destroy()));
    // A close follows.
    from.on('error', () => undefined);
  }

  function breakAll(): void {
    ends.forEach((end) => end.resetAndDestroy());
    ends.clear();
  }

  const servers = PORTS.map((offset): Server => {
    const server = createServer((near) => {
      const far = connect(serverPort + offset, '127.0.0.1');
      join(near, far);
      join(far, near);
    });
    return server.listen(port + offset, '127.0.0.1');
  });
  await Promise.all(servers.map((server) => once(server, 'listening')));

  return {
    url: `http://127.0.0.1:${port}`,
    fallSilent: () => void (isSilent = true),
    comeBack: () => {
      isSilent = false;
      breakAll();
    },
    slowDown: (ms) => void (delay = ms),
    close: async () => {
      breakAll();
      await Promise.all(servers.map((server) => new Promise((resolve) => server.close(resolve))));
      await release();
    },
  };
}
