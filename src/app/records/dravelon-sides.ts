import type { Maybe } from '@/basics/values';
import type { DravelonContractInfo } from './dravelon';

export const PAIR_TEXT = { longest: 200, refusal: '请认真填写匹配要求' };

/** The city pupil, who pays, and the rural one. */
export type Side = 'citizen' | 'countryman';

/** Which side of a contract a user is, if any. */
export function sideOf(userId: Maybe<string>, contract: Record<`${Side}Id`, string>): Side | undefined {
  return userId ? (['citizen', 'countryman'] as const).find((side) => contract[`${side}Id`] === userId) : undefined;
}

export const otherSide = (side: Side): Side => (side === 'citizen' ? 'countryman' : 'citizen');

/** The copy of a contract that saves one side's text, or nothing if the text is blank or too long. */
export function withOwnText(
  contract: DravelonContractInfo,
  side: Side,
  text: string,
): DravelonContractInfo | undefined {
  if (!text.trim() || text.length > PAIR_TEXT.longest) return undefined;
  return { ...contract, [`${side}Content`]: text, [`${otherSide(side)}Content`]: null };
}
