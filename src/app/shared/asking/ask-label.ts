import type { UserAsker } from '@/records/asker';
import type { MemberInfo, MembershipLabel } from '@/records/membership';

/** An asker's identity with what the memberships say about it. */
export interface AskLabel extends UserAsker {
  /** Another label has the same name, so the scene must tell them apart. */
  isSameName: boolean;
  /** Whether a membership covers it. */
  buyed: boolean;
  /** The covering plan, and the asker's purchase of it. */
  memId?: string;
  memberId?: string;
  /** How many more answerers the asker may sign under that plan. */
  signingsLeft: number;
}

/** Of several plans that cover a label, and of several purchases of a plan, the last one counts. */
export function withMemberships(
  identities: UserAsker[],
  members: MemberInfo[],
  covered: MembershipLabel[],
): AskLabel[] {
  return identities.map((identity) => {
    const { labelCode, labelName } = identity;
    const plan = covered.findLast(({ labelId }) => labelId === labelCode);
    const purchases = members.filter(({ memId }) => plan && memId === plan.memId);
    return {
      ...identity,
      isSameName: identities.some((other) => other.labelName === labelName && other.labelCode !== labelCode),
      buyed: !!plan,
      memId: plan?.memId,
      memberId: purchases.at(-1)?.id,
      signingsLeft: purchases.reduce((sum, one) => sum + (one.answererNum || 0) - (one.answererNum2 || 0), 0),
    };
  });
}
