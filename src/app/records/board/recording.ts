import { formatSeconds } from '@/basics/dates';
import { jsonList, jsonObject, type Maybe } from '@/basics/values';

/** Recorded explanations count their time in ticks of this length. */
export const TICK_MS = 500;
const TICKS_PER_SECOND = 1000 / TICK_MS;
/** What is made before the recording starts shows one second into it. */
const TICK_BEFORE_START = 2;

/** A whiteboard command or a document message, as a room would send it but without its addressing. */
export interface MarkingCmd {
  code: string;
  /** The tick at which it was made, in spite of the name. */
  timeSeconds: number;
  [member: string]: unknown;
}

/** What the `content` of a `QuestionReply` holds. Older replies hold the bare list. */
export interface MarkingContent {
  /** In the order in which they were made, which is not always that of their ticks. */
  cmdList: MarkingCmd[];
  screen: { w: number; h: number };
}

/** A command as a recording keeps it: a copy, so that nothing that happens on the board later can change it. */
export function stamped(command: object, tick: number): MarkingCmd {
  const kept = { ...unaddressed(command), timeSeconds: tick || TICK_BEFORE_START };
  return JSON.parse(JSON.stringify(kept)) as MarkingCmd;
}

/** The commands of a reply's `content` in the order in which they play; none if it is unreadable. */
export function readTimeline(content: Maybe<string>): MarkingCmd[] {
  const list = jsonObject<{ cmdList?: unknown }, null>(content, null)?.cmdList ?? jsonList(content);
  if (!Array.isArray(list)) return [];
  return (list as Maybe<MarkingCmd>[])
    .filter((command): command is MarkingCmd => Number.isInteger(command?.timeSeconds) && command!.timeSeconds >= 0)
    .map(unaddressed)
    .sort((a, b) => a.timeSeconds - b.timeSeconds);
}

/** The whole seconds that so many ticks reach into: a recording's `duration`, and where a seek sets the voice. */
export function secondsOf(ticks: number): number {
  return Math.ceil(ticks / TICKS_PER_SECOND);
}

/** So many ticks as the status bars show them; empty for none. */
export function formatTicks(ticks: number): string {
  return formatSeconds(ticks / TICKS_PER_SECOND);
}

/** The length of a replay in ticks: by the question's `duration`, else up to the last command. */
export function lengthInTicks(duration: Maybe<number>, timeline: readonly MarkingCmd[]): number {
  return duration ? duration * TICKS_PER_SECOND : (timeline.at(-1)?.timeSeconds ?? 0);
}

/** Without a sender nobody takes a command for their own and skips it, not even its author. */
function unaddressed<Command extends object>(command: Command): Command {
  const { roomId, touid, userId, ...rest } = command as Record<string, unknown>;
  return rest as Command;
}
