// Connects many users to the push broker, in a process of its own so that hearing the pushes slows nobody else.
// It is sent the broker's `port` and the `logins`, and at the end "report" for when which question was offered to whom.
import { performance } from 'node:perf_hooks';
import process from 'node:process';
import mqtt from 'mqtt';

const OFFER = '1';
const offers = [];

process.on('message', async (message) => {
  if (message === 'report') return process.send(offers, () => process.exit());
  for (const login of message.logins) await listen(message.port, login);
  process.send('listening');
});

async function listen(port, { userId, token }) {
  const client = await mqtt.connectAsync(`ws://127.0.0.1:${port}`, { username: userId, password: token });
  client.on('message', (_topic, payload) => {
    const time = performance.timeOrigin + performance.now();
    const { code, tid } = JSON.parse(payload.toString());
    if (code === OFFER) offers.push({ questionId: tid, userId, time });
  });
  await client.subscribeAsync(`TOPIC_USER_PTP_${userId}`);
}
