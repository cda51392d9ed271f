import type { PushPacket } from '@/services/native/plugins/dravelon-plugin';
import type { PushMessage, Received } from '@/records/push-messages';
import { jsonList, jsonObject } from '@/basics/values';

/** Only the shell's store delivers pushes this old. What they tell of may be long over. */
const FRESH_MS = 30_000;

/** The message in a packet, or null. All its fields come as texts, because other senders write ids as numbers. */
export function decode({ message, time }: PushPacket): Received<PushMessage> | null {
  const fields = Object.entries(jsonObject(message, {}))
    .filter(([, value]) => typeof value !== 'object')
    .map(([name, value]) => [name, String(value)]);
  const decoded = { ...Object.fromEntries(fields), time };
  return decoded.type ? decoded : null;
}

/** The stored packets in their order. Of all offers and calls only the last can still matter, and it comes last. */
export function messageListMerge(stored: string): PushPacket[] {
  const packets = jsonList<PushPacket>(stored).filter(decode);
  return [...packets.filter((packet) => !isSolveOrCall(packet)), ...packets.filter(isSolveOrCall).slice(-1)];
}

export function isSolveOrCall(packet: PushPacket): boolean {
  return ['solve', 'call'].includes(decode(packet)?.type ?? '');
}

export function isStale({ time }: { time?: number }, freshMs = FRESH_MS): boolean {
  return !!time && Date.now() - time > freshMs;
}
