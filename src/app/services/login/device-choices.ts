import { jsonObject } from '@/basics/values';
import { readStored, store, storedNames } from '@/services/core/storage';

/** Holds the mark of the user whose choices these are. */
const OWNER_KEY = 'velko_choice_owner';
/** Followed by a user's mark, it holds the choices of one who is not logged in. */
const KEPT_KEY = 'velko_choices_';
const MODE_KEY = 'currentQuestionModel';
const CHOICES =
  /^(currentQuestionModel|currentOrderModel|currentAskCfg_.*|currentLabelCode|currentLabelName|discoverLabelCodes)$/;

/** Puts away what the former user has chosen on this device, and brings back what this one had. */
export function handOverDevice(userId: string, isNewLogin: boolean, isTeacher: boolean): void {
  const [owner, own] = [readStored(OWNER_KEY), markOf(userId)];
  store(OWNER_KEY, own);
  if (!isNewLogin || !owner || owner === own) return;
  const names = storedNames().filter((name) => CHOICES.test(name));
  store(KEPT_KEY + owner, JSON.stringify(Object.fromEntries(names.map((name) => [name, readStored(name)]))));
  // Only a pupil must not be taken for a teacher.
  const mode = isTeacher && readStored(MODE_KEY);
  names.forEach((name) => store(name, null));
  if (mode) store(MODE_KEY, mode);
  const kept = jsonObject<Record<string, string>>(readStored(KEPT_KEY + own), {});
  Object.entries(kept).forEach(([name, value]) => store(name, value));
}

/** Tells the users of one device apart. It is too short to tell the next one a user's id, which is a mobile number. */
function markOf(userId: string): string {
  return [...userId].reduce((mark, digit) => (mark * 31 + digit.charCodeAt(0)) % 65_521, 7).toString(36);
}
