const SHORTEST_OPENING_MS = 5000;
export const LONGEST_OPENING_MS = 20_000;
const ROUND_TRIPS = 4;

let lastAnswerMs = Infinity;

/** Notes how long the server's latest answer was on its way. */
export function noteAnswer(ms: number): void {
  lastAnswerMs = ms;
}

/**
 * How long an attempt to open a lasting connection may take. Over a slow line it needs up to four round trips, of which
 * each can be seconds long. But one that began over a dead line stays lost when that is back, and would be waited for.
 */
export function openingLimit(): number {
  return Math.min(Math.max(ROUND_TRIPS * lastAnswerMs, SHORTEST_OPENING_MS), LONGEST_OPENING_MS);
}
