import { jsonList } from '@/basics/values';
import { readStored, store, storedNames } from './storage';

/** The names under which the device keeps what its user has chosen. Whoever logs in next brings choices of their own. */
export const OWN_CHOICES = {
  /** Whether the user asks or answers. */
  mode: 'currentQuestionModel',
  orderSide: 'currentOrderModel',
  /** Of the strips that offer single identities. */
  labelCode: 'currentLabelCode',
  /** Of those that put all labels of one name together. */
  labelName: 'currentLabelName',
  /** Of the labels whose goods were shown last. */
  discoveredCodes: 'discoverLabelCodes',
  /** Followed by a label's code. */
  askSettings: 'currentAskCfg_',
} as const;

/** Holds the mark of the user whose choices these are. */
const OWNER_KEY = 'velko_choice_owner';
/** Holds the choices of the device's other users, those of the last one at the end. */
const KEPT_KEY = 'velko_kept_choices';
const MOST_KEPT = 50;

interface KeptChoices {
  owner: string;
  choices: [name: string, value: string | null][];
}

/** Puts away what the former user has chosen, and brings back what this one had. */
export function handOverChoices(userId: string, isTeacher: boolean): void {
  const [former, owner] = [readStored(OWNER_KEY), markOf(userId)];
  if (former === owner) return;
  claimChoices(userId);
  if (!former) return;
  const kept = jsonList<KeptChoices>(readStored(KEPT_KEY));
  const others = kept.filter((one) => one.owner !== former && one.owner !== owner);
  const choices = chosenNames().map((name): [string, string | null] => [name, readStored(name)]);
  store(KEPT_KEY, JSON.stringify([...others, { owner: former, choices }].slice(-MOST_KEPT)));
  // A teacher goes on answering on a colleague's device, but no pupil is taken for one.
  const mode = isTeacher ? readStored(OWN_CHOICES.mode) : null;
  forgetChoices();
  store(OWN_CHOICES.mode, mode);
  kept.find((one) => one.owner === owner)?.choices.forEach(([name, value]) => store(name, value));
}

/** For who gets another id, but stays the same person. */
export function claimChoices(userId: string): void {
  store(OWNER_KEY, markOf(userId));
}

export function forgetChoices(): void {
  chosenNames().forEach((name) => store(name, null));
}

function chosenNames(): string[] {
  return storedNames().filter((name) => Object.values(OWN_CHOICES).some((own) => name.startsWith(own)));
}

/** Tells the users of one device apart. It is too short to tell the next one a user's id, which is a mobile number. */
function markOf(userId: string): string {
  return [...userId].reduce((mark, digit) => (mark * 31 + digit.charCodeAt(0)) % 65_521, 7).toString(36);
}
