import { followUser } from './data/dispatch';
import { repeatSummons } from './data/summonses';
import { guarded, runDeadlines } from './frame/deadlines';
import { presenceEvents } from './push/presence';

/** Starts all that the server does unasked, following the clock and who comes and goes. Answers how to stop it. */
export function startWatching(): () => void {
  const stops = [runDeadlines(), onPresence('changed', followUser), onPresence('connected', repeatSummons)];
  return () => stops.forEach((stop) => stop());
}

function onPresence(event: 'changed' | 'connected', act: (userId: string) => void): () => void {
  const listener = (userId: string) => guarded(() => act(userId));
  presenceEvents.on(event, listener);
  return () => presenceEvents.off(event, listener);
}
