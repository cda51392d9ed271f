import { beforeEach, expect, it } from 'vitest';
import { openAccount } from '../data/accounts';
import { answerers, newAnswerer } from '../data/identities';
import { messageFor } from '../data/names';
import { useStillClock } from '../data/questions/testing';
import { users } from '../data/users';
import type { Fields, Routes } from '../frame/operation';
import { dumpStore } from '../frame/store';
import { OPERATIONS } from '../operations';
import { LABELS } from '../seeds/catalogue';
import { call, setUsableFen, useSeededServer, type Answer } from '../testing';
import { STRANGER } from './rule';
import { RULES } from './rules';

/** By kind, the fields that no answer to a stranger may hold. */
const SECRETS: Record<string, string[]> = {
  user: ['birthday'],
  session: ['id'],
  trade: ['key'],
  address: ['address'],
  mallOrder: ['orderCode', 'waybillCode', 'notes'],
  chatLine: ['content'],
  dravelonRoster: ['contactTel', 'address'],
  dravelonContract: ['citizenContent', 'countrymanContent', 'express'],
};

useStillClock();
useSeededServer();

// He has money and is certified, so that no refusal is owed to a mere lack of either.
beforeEach(() => {
  openAccount(STRANGER, { name: '陌生人', kinds: 'TEA' });
  setUsableFen(STRANGER, 1000_00);
  for (const { labelCode } of [LABELS.maths, LABELS.physics, LABELS.english])
    answerers.add({ ...newAnswerer(STRANGER, labelCode), state: '2', level: 3 });
});

it('every operation says what a stranger may do with it', () => {
  expect(Object.keys(RULES).sort()).toEqual(Object.keys(OPERATIONS).sort());
});

it.each(Object.entries(RULES))('a stranger and %s', async (operation, { owner, changes = [], isRefused, sent }) => {
  const fields: Fields = { userId: owner, ...(typeof sent === 'function' ? await sent() : sent) };
  // Only a login is asked for with a typed number.
  const asKnown = OPERATIONS[operation as keyof Routes].isOpen ? fields : messageFor(STRANGER, fields);

  const numbers = users.all().flatMap(({ id }) => (id === STRANGER ? [] : id));
  const before = dumpStore();
  const answer = await call(STRANGER, routeTo(operation, asKnown), asKnown);
  const after = dumpStore();
  expect(changedOfOthers(before, after).filter((key) => !changes.includes(kindOf(key)))).toEqual([]);
  expect(secretsIn(before).filter((secret) => JSON.stringify(answer).includes(secret))).toEqual([]);
  expect(numbers.filter((number) => JSON.stringify(answer).includes(number))).toEqual([]);
  if (!owner) return expect(answer).toMatchObject({ code: isRefused ? 500 : 200 });

  const rightful = await call(owner, routeTo(operation, fields), fields);
  expect(rightful).toMatchObject({ code: 200 });
  expect(shownBy(answer).filter((shown) => shownBy(rightful).includes(shown))).toEqual([]);
  const hasActed = changedOfOthers(after, dumpStore()).some((key) => kindOf(key) !== 'session');
  expect(hasActed || shownBy(rightful).length || answer.code !== 200, 'the request names something').toBeTruthy();
});

const kindOf = (key: string) => key.split(' ')[0];
const routeTo = (operation: string, { id }: Fields) => operation.replace(/:\w+/, String(id)) as keyof Routes;

/** What was not the stranger's and is changed or gone, and what is new and names somebody else. */
function changedOfOthers(before: Map<string, string>, after: Map<string, string>): string[] {
  const userIds = [...before.keys()].filter((key) => kindOf(key) === 'user').map((key) => key.split(' ')[1]);
  const others = userIds.filter((id) => id !== STRANGER).map((id) => `"${id}"`);
  const isOthers = (was?: string, is?: string) =>
    was ? !was.includes(STRANGER) : others.some((other) => is?.includes(other));
  const keys = [...new Set([...before.keys(), ...after.keys()])];
  return keys.filter((key) => before.get(key) !== after.get(key) && isOthers(before.get(key), after.get(key)));
}

function secretsIn(records: Map<string, string>): string[] {
  return [...records]
    .filter(([, body]) => !body.includes(STRANGER))
    .flatMap(([key, body]) => SECRETS[kindOf(key)]?.map((field) => JSON.parse(body)[field]) ?? [])
    .filter(Boolean)
    .map((secret) => JSON.stringify(secret).slice(1, -1));
}

/** The records of an answer, each by its id where it has one. */
function shownBy({ code, msg, total, ...payload }: Answer): string[] {
  const shown = Object.values(payload).flat().filter(Boolean);
  return shown.map((item) => JSON.stringify(Object(item).id ?? item));
}
