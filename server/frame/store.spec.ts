import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import {
  FORMER_USER,
  Kind,
  afterCommit,
  atomic,
  closeStore,
  forgetUser,
  openStore,
  renameUser,
  type Stored,
} from './store';

const letters = new Kind<Stored & { from: string; to: string }>('letter', { owners: ['from'], parties: ['to'] });
const boxes = new Kind<Stored>('box', { owners: ['id'] });

/** Read anew from the database, as after a restart. */
function storedLetters(): string[] {
  letters.unload();
  return letters.all().map(({ from, to }) => `${from}>${to}`);
}

beforeEach(() => {
  openStore(':memory:');
  letters.add({ from: 'ann', to: 'bo' });
  letters.add({ from: 'bo', to: 'ann' });
  boxes.add({ id: 'ann' });
});
afterEach(() => {
  closeStore();
  vi.restoreAllMocks();
});

it('names the file that it can’t use, and stays as it was', () => {
  // The name of a folder says nothing about other servers.
  const folder = mkdtempSync(join(tmpdir(), 'locked-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const note = join(folder, 'note');
  writeFileSync(note, '');
  for (const file of [folder, join(note, 'records.db')]) {
    expect(() => openStore(file)).toThrow(`Can't use ${file}`);
  }
  expect(storedLetters()).toEqual(['ann>bo', 'bo>ann']);
});

it('takes back all that a failed transaction did, in memory and in the database, and keeps the order', () => {
  const before = letters.all();
  const effect = vi.fn();
  const failing = () => {
    letters.remove('1');
    letters.update('2', { to: 'cy' });
    letters.add({ from: 'cy', to: 'cy' });
    afterCommit(effect);
    throw new Error('no');
  };
  expect(() => atomic(failing)).toThrow('no');
  expect(letters.all()).toEqual(before);
  expect(storedLetters()).toEqual(['ann>bo', 'bo>ann']);
  expect(effect).not.toHaveBeenCalled();
});

it('keeps an index true through changes, removals, a failed transaction and a renamed user', () => {
  const lettersTo = letters.index(({ to }) => [to]);
  const idsTo = (to: string) => lettersTo(to).map(({ id }) => id);
  expect([idsTo('ann'), idsTo('bo'), idsTo('cy')]).toEqual([['2'], ['1'], []]);
  letters.add({ from: 'cy', to: 'ann' });
  letters.update('1', { to: 'ann' });
  letters.remove('2');
  expect([idsTo('ann'), idsTo('bo')]).toEqual([['1', '3'], []]);
  const failing = () => {
    letters.update('3', { to: 'bo' });
    throw new Error('no');
  };
  expect(() => atomic(failing)).toThrow('no');
  renameUser('ann', 'di');
  expect(lettersTo('di').map(({ from }) => from)).toEqual(['di', 'cy']);
  expect([idsTo('ann'), idsTo('bo')]).toEqual([[], []]);
});

it('takes new and changed records back without reading the others again, which would hold up a long past', () => {
  const lettersTo = letters.index(({ to }) => [to]);
  const [before, toAnn] = [letters.all(), lettersTo('ann')];
  const failing = () => {
    letters.update('1', { to: 'cy' });
    const { id } = letters.add({ from: 'cy', to: 'ann' });
    letters.update(id, { to: 'bo' });
    letters.update('1', { to: 'ann' });
    throw new Error('no');
  };
  expect(() => atomic(failing)).toThrow('no');
  expect(letters.all().every((letter, at) => letter === before[at])).toBe(true);
  expect([letters.all().length, lettersTo('ann'), lettersTo('cy')]).toEqual([2, toAnn, []]);
  expect(storedLetters()).toEqual(['ann>bo', 'bo>ann']);
});

it('runs effects after the writes, each whatever becomes of the others', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const seen: number[] = [];
  atomic(() => {
    afterCommit(() => letters.update('missing', {}));
    afterCommit(() => seen.push(letters.all().length));
    letters.remove('1');
  });
  expect(seen).toEqual([1]);
});

it('leaves a long text in the database, and shows it as if it were there', () => {
  const [long, longer] = ['x'.repeat(20_000), 'y'.repeat(30_000)];
  const isInMemory = (id: string) => 'value' in Object.getOwnPropertyDescriptor(letters.get(id)!, 'to')!;
  const { id } = letters.add({ from: 'cy', to: long });
  expect([isInMemory('1'), isInMemory(id), letters.get(id)?.to]).toEqual([true, false, long]);
  const failing = () => {
    letters.update(id, { to: longer });
    throw new Error('no');
  };
  expect(() => atomic(failing)).toThrow('no');
  expect(letters.get(id)?.to).toBe(long);
  letters.update(id, { from: 'di' });
  expect(storedLetters().at(-1)).toBe(`di>${long}`);
  expect(isInMemory(id)).toBe(false);
  letters.update(id, { to: longer });
  expect(letters.get(id)).toMatchObject({ from: 'di', to: longer });
});

it('never uses an id twice', () => {
  letters.remove('2');
  expect(letters.add({ from: 'bo', to: 'cy' }).id).toBe('3');
});

it('gives all records of a renamed user to the new id', () => {
  renameUser('ann', 'cy');
  expect(storedLetters()).toEqual(['cy>bo', 'bo>cy']);
  expect(boxes.all().map(({ id }) => id)).toEqual(['cy']);
});

it('removes what a forgotten user owns and anonymises the rest', () => {
  forgetUser('ann');
  expect(storedLetters()).toEqual([`bo>${FORMER_USER}`]);
  expect(boxes.all()).toEqual([]);
});
