import type { MqttClient } from 'mqtt';

/** With the 4 s until the client reconnects, a dead line is replaced within 20 s. */
const PING_AFTER_SECONDS = 5;
const DEAD_AFTER_SECONDS = PING_AFTER_SECONDS + 8;

/**
 * Finds a connection that has died without a word, long before its keep-alive does, and cuts it so that the client
 * reconnects. Answers how to stop.
 */
export function watchLine(client: MqttClient): () => void {
  // Ticks, not the clock: a page that was frozen has had no chance to hear the answer.
  let quietSeconds = 0;

  function ping(): void {
    if (!client.connected) return;
    quietSeconds = Math.max(quietSeconds, PING_AFTER_SECONDS);
    client.sendPing();
  }

  function tick(): void {
    if (!client.connected || (document.hidden && quietSeconds < PING_AFTER_SECONDS)) return;
    quietSeconds++;
    if (quietSeconds === PING_AFTER_SECONDS) ping();
    else if (quietSeconds >= DEAD_AFTER_SECONDS) client.stream.destroy();
  }

  const listening = new AbortController();
  const { signal } = listening;
  const timer = setInterval(tick, 1000);
  client.on('packetreceive', () => (quietSeconds = 0));
  window.addEventListener('online', ping, { signal });
  document.addEventListener('visibilitychange', () => document.hidden || ping(), { signal });
  return () => {
    clearInterval(timer);
    listening.abort();
  };
}
