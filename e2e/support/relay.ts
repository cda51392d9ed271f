import { once } from 'node:events';
import { connect, createServer, type Server } from 'node:net';
import { claimPorts } from './ports';

/** How many ports in a row a server listens on. */
const PORTS = [0, 1, 2];

/** A way of its own for one browser to the server: open the app at its `url`. */
export interface Relay {
  url: string;
  /**
   * From now on nothing passes, and neither end is told, not even that the other has closed. What was sent comes
   * through when the line is back, as TCP would send it again.
   */
  fallSilent(): void;
  comeBack(): void;
  close(): Promise<void>;
}

export async function openRelay(serverPort: number): Promise<Relay> {
  const { port, release } = await claimPorts();
  let held: (() => void)[] | undefined;
  const pass = (step: () => void) => (held ? void held.push(step) : step());
  const ends = new Set<{ destroy(): void }>();

  const servers = PORTS.map((offset): Server => {
    const server = createServer((near) => {
      const far = connect(serverPort + offset, '127.0.0.1');
      for (const [from, to] of [
        [near, far],
        [far, near],
      ]) {
        ends.add(from);
        from.on('data', (bytes) => pass(() => void to.write(bytes)));
        from.on('close', () => pass(() => to.end()));
        // A close follows.
        from.on('error', () => undefined);
      }
    });
    return server.listen(port + offset, '127.0.0.1');
  });
  await Promise.all(servers.map((server) => once(server, 'listening')));

  return {
    url: `http://127.0.0.1:${port}`,
    fallSilent: () => void (held ??= []),
    comeBack: () => {
      const steps = held ?? [];
      held = undefined;
      steps.forEach((step) => step());
    },
    close: async () => {
      ends.forEach((end) => end.destroy());
      await Promise.all(servers.map((server) => new Promise((resolve) => server.close(resolve))));
      await release();
    },
  };
}
