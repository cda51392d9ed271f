import { runDispatch } from './data/dispatch';
import { runDeadlines } from './frame/deadlines';

/** Starts all that the server does unasked, following the clock and who comes and goes. Answers how to stop it. */
export function startWatching(): () => void {
  const stops = [runDeadlines(), runDispatch()];
  return () => stops.forEach((stop) => stop());
}
