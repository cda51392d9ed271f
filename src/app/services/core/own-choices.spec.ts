/*
 * Checks what a device shows as users follow one another on it: the former one's choices are put
 * away and come back with their owner. The storage has to start empty, for a leftover owner would
 * turn the first login into a change of users.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { OWN_CHOICES, claimChoices, forgetChoices, handOverChoices } from './own-choices';
import { readStored, store } from './storage';

const [PUPIL, TEACHER] = ['13800000001', '13800000011'];
const ASK_SETTINGS = `${OWN_CHOICES.askSettings}11`;

const logIn = (userId: string) => handOverChoices(userId, userId === TEACHER);
const shown = () => [OWN_CHOICES.mode, ASK_SETTINGS].map((name) => readStored(name));
const choose = (mode: string, settings: string) => {
  store(OWN_CHOICES.mode, mode);
  store(ASK_SETTINGS, settings);
};

beforeEach(() => localStorage.clear());

it.each<[string, () => void, (string | null)[]]>([
  ['the next pupil, who is no teacher', () => logIn('13800000002'), [null, null]],
  ['a teacher, who goes on answering on a colleague’s device', () => logIn(TEACHER), ['answerer', null]],
  ['the same one after somebody else', () => ['13800000002', PUPIL].forEach(logIn), ['answerer', 'minutes']],
  [
    'the same one under a number that was bound since',
    () => {
      // Moves the mark to the new number while the choices lie in place, so the login right after
      // it changes nothing.
      claimChoices('13900000000');
      ['13900000000', '13800000002', '13900000000'].forEach(logIn);
    },
    ['answerer', 'minutes'],
  ],
  [
    'who has closed the account and opens one again',
    () => {
      // The owner's mark stays, but no choices are left to put away for this pupil at the next
      // login.
      forgetChoices();
      ['13800000002', PUPIL].forEach(logIn);
    },
    [null, null],
  ],
])('after a user with choices of their own it shows those of %s', (_, change, expected) => {
  // Chosen before the device knew whose choices it holds.
  choose('answerer', 'minutes');
  // With no former owner noted, this only claims what is there.
  logIn(PUPIL);
  change();
  expect(shown()).toEqual(expected);
  // No name or value in the storage may contain a user's whole mobile number.
  expect(JSON.stringify(localStorage)).not.toMatch(/1[38]\d{9}/);
});

it('forgets nobody’s choices while the storage is blocked', () => {
  // Vitest runs these hooks in reverse order, so the names are cleared after the spies are gone.
  onTestFinished(() =>
    ['velko_choice_owner', 'velko_kept_choices', ...Object.values(OWN_CHOICES), ASK_SETTINGS].forEach((name) =>
      store(name, null),
    ),
  );
  for (const method of ['getItem', 'setItem', 'removeItem'] as const) {
    const spy = vi.spyOn(Storage.prototype, method).mockImplementation(() => {
      throw new DOMException('no');
    });
    onTestFinished(() => spy.mockRestore());
  }
  logIn(PUPIL);
  choose('answerer', 'minutes');
  logIn('13800000002');
  const next = shown();
  logIn(PUPIL);
  expect([next, shown()]).toEqual([
    [null, null],
    ['answerer', 'minutes'],
  ]);
});

it('fills no school’s tablet with the choices of all who have ever used it', () => {
  const size = () => JSON.stringify(localStorage).length;
  // Both counts exceed the 50 users that are kept, so ten times as many may add hardly anything.
  const sizes = [60, 600].map((users) => {
    for (let user = 0; user < users; user++) {
      logIn(String(13_800_000_000 + user));
      choose('asker', 'by the question');
    }
    return size();
  });
  expect(sizes[1]).toBeLessThan(1.1 * sizes[0]);
});
