import { TEST_CHANNEL } from '@/records/signalling';
import { SECOND } from './time';

const env = process.env;
const port = Number(env['PORT'] ?? 8100);

/** Everything that the environment may set, with its default. */
export const settings = {
  host: env['HOST'] ?? '127.0.0.1',
  /** App, API and room socket. */
  port,
  /** Where the server itself listens for them: elsewhere while a development server with live reload holds `port`. */
  apiPort: Number(env['API_PORT'] ?? port),
  filesPort: port + 1,
  pushPort: port + 2,
  dataDir: env['DATA_DIR'] ?? '.data',
  /** The built app that is served. */
  appDir: env['APP_DIR'] ?? 'dist/app/browser',
  /** The one room that is open to every logged-in user. */
  testChannel: env['TEST_CHANNEL'] ?? TEST_CHANNEL,
  /** How long a room socket may stay silent. Tests that wind a page's clock forward need it long. */
  socketTimeoutMs: Number(env['SOCKET_TIMEOUT_MS'] ?? 10_000),
  /** Answers with ids as numbers where they are, as other backends do. Everything else keeps them as texts. */
  numberIds: env['NUMBER_IDS'] === '1',
  /** How much each user may keep in the file storage. */
  quotaMegabytes: Number(env['QUOTA_MEGABYTES'] ?? 5000),
  /** Keeps the simulated payment open where the developer inbox is closed. */
  simulatedPayments: env['SIMULATED_PAYMENTS'] === '1',
  /** How long a review takes: of an answerer's application, a goods, a roster entry or a pair. */
  reviewSeconds: Number(env['REVIEW_SECONDS'] ?? 5),
  /** How long the room of a lesson or call may stand empty before the server ends it. */
  lessonIdleSeconds: Number(env['LESSON_IDLE_SECONDS'] ?? 1800),
  /** How long an answer waits for its evaluation before it is paid without one. */
  ratingSeconds: Number(env['RATING_SECONDS'] ?? 7 * 24 * 3600),
};

/** Whether a host name or address can only mean this machine. */
export function isLoopback(host: string): boolean {
  return /^(localhost|(::ffff:)?127(\.\d+){3}|::1|\[::1\])$/.test(host);
}

/** No staff reviews anything here: a review that starts now ends by itself at this moment. */
export function reviewEndFromNow(): number {
  return Date.now() + settings.reviewSeconds * SECOND;
}
