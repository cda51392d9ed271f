export const SECOND = 1000;
export const MINUTE = 60 * SECOND;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** A moment as the API writes it: "yyyy-MM-dd HH:mm:ss" in local time. */
export function timeText(time = Date.now()): string {
  const local = time - new Date(time).getTimezoneOffset() * MINUTE;
  return new Date(local).toISOString().slice(0, 19).replace('T', ' ');
}
