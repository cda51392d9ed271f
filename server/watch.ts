import { followMove, followUser } from './data/questions/dispatch';
import { repeatSummons } from './data/questions/summonses';
import { guarded, runDeadlines } from './frame/deadlines';
import { presenceEvents, type PresenceEvent } from './push/presence';
import { endCallsOf, repeatRings } from './push/ringing';

/** Starts all that the server does unasked, following the clock and who comes and goes. Answers how to stop it. */
export function startWatching(): () => void {
  const stops = [
    runDeadlines(),
    onPresence('changed', followUser),
    onPresence('connected', repeatSummons),
    onPresence('connected', repeatRings),
    onPresence('gone', endCallsOf),
    onPresence('moved', followMove),
    onPresence('moved', repeatSummons),
  ];
  return () => stops.forEach((stop) => stop());
}

function onPresence(event: PresenceEvent, act: (userId: string) => void): () => void {
  const listener = (userId: string) => guarded(() => act(userId));
  presenceEvents.on(event, listener);
  return () => presenceEvents.off(event, listener);
}
