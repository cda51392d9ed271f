export const SECOND = 1000;
export const MINUTE = 60 * SECOND;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** A moment as the API writes it: "yyyy-MM-dd HH:mm:ss" in local time. */
export function timeText(time = Date.now()): string {
  const local = time - new Date(time).getTimezoneOffset() * MINUTE;
  return new Date(local).toISOString().slice(0, 19).replace('T', ' ');
}

/** The whole seconds that a room's clock has run between two moments. One that never started has run for none. */
export function secondsRun(startedAt: number | undefined, stoppedAt: number, pauseSeconds = 0): number {
  return Math.max(0, Math.floor((stoppedAt - (startedAt ?? stoppedAt)) / SECOND - pauseSeconds));
}

/** The moment, in milliseconds, of a text that `timeText` wrote. */
export function timeOf(text: string): number {
  return new Date(text.replace(' ', 'T')).getTime();
}

/** The same day and hour some months later or earlier, or the last day of a month that is too short for it. */
export function addMonths(time: number, months: number): number {
  const date = new Date(time);
  const day = date.getDate();
  date.setMonth(date.getMonth() + months);
  if (date.getDate() !== day) date.setDate(0);
  return date.getTime();
}
