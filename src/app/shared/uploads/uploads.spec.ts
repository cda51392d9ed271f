import { EnvironmentInjector, createEnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { TOO_LARGE, uploadFailure, type UploadEvent } from '@/services/media/upload';
import type { UploadPlan } from './upload';
import { Uploads, allSettled, type UploadsOptions } from './uploads';

const settle = () => new Promise((resolve) => setTimeout(resolve));

/** One place of a screen. Its files are named "A", "B" and so on, and each try of a file is a stream in `tries`. */
function setUp(options?: UploadsOptions) {
  const screen = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const uploads = runInInjectionContext(screen, () => new Uploads(options));
  const tries: Record<string, Subject<UploadEvent>[]> = {};
  const taken: string[] = [];
  const plan = (name: string, take?: UploadPlan['take']): UploadPlan => ({
    name,
    send: () => {
      const events = new Subject<UploadEvent>();
      (tries[name] ??= []).push(events);
      return events;
    },
    take: take ?? ((key) => void taken.push(key)),
  });
  return {
    uploads,
    tries,
    taken,
    plan,
    leave: () => screen.destroy(),
    shown: () => uploads.all().map((upload) => [upload.plan.name, upload.percent()]),
    arrive: (name: string) => tries[name].at(-1)!.next({ code: 'OK', result: { key: name } }),
    fail: (name: string, code?: number) => tries[name].at(-1)!.next(uploadFailure('no answer', code)),
    isRunning: (name: string) => tries[name].at(-1)!.observed,
  };
}

describe('a place with one file', () => {
  it('shows how far it is, keeps it after a failure, and takes it at the next try', async () => {
    const { uploads, tries, taken, plan, shown, arrive, fail } = setUp();
    uploads.start(plan('A'));
    tries['A'][0].next({ code: 'ING', result: { total: { percent: 41.9 } } });
    expect(shown()).toEqual([['A', 41]]);
    fail('A');
    expect([shown(), uploads.isBusy()]).toEqual([[['A', undefined]], false]);

    uploads.all()[0].send();
    uploads.all()[0].send();
    expect([shown(), tries['A'].length]).toEqual([[['A', 0]], 2]);
    arrive('A');
    await settle();
    expect([shown(), taken]).toEqual([[], ['A']]);
  });

  it('knows that there is no room for it, until a try fails otherwise', () => {
    const { uploads, plan, fail } = setUp();
    uploads.start(plan('A'));
    const [upload] = uploads.all();
    const failures = [TOO_LARGE, 0].map((code) => (upload.send(), fail('A', code), upload.isTooLarge()));
    expect(failures).toEqual([true, false]);
  });

  it('holds the last choice, whichever is ready first, and calls the others off', async () => {
    const { uploads, taken, plan, shown, arrive, isRunning } = setUp();
    uploads.start(plan('A'));
    let decide!: (late: UploadPlan) => void;
    void uploads.add(new Promise((resolve) => (decide = resolve)));
    expect(shown()).toEqual([['A', 0]]);
    uploads.start(plan('C'));
    decide(plan('B'));
    await settle();
    expect([shown(), isRunning('A')]).toEqual([[['C', 0]], false]);
    arrive('C');
    await settle();
    expect(taken).toEqual(['C']);
  });

  it('keeps the file on its way when a second choice comes to nothing', async () => {
    const { uploads, plan, shown } = setUp();
    uploads.start(plan('A'));
    await uploads.add(Promise.resolve(undefined));
    expect(shown()).toEqual([['A', 0]]);
  });

  it('keeps a stored file that was not taken, and doesn’t store it again', async () => {
    const { uploads, tries, plan, shown, arrive } = setUp();
    const answers = [false, true];
    uploads.start(plan('A', async () => answers.shift()));
    arrive('A');
    await settle();
    expect(shown()).toEqual([['A', undefined]]);
    uploads.all()[0].send();
    await settle();
    expect([shown(), tries['A'].length]).toEqual([[], 1]);
  });
});

describe('whoever needs the file', () => {
  type Place = ReturnType<typeof setUp>;
  const chooseLater = ({ uploads, plan }: Place) => uploads.add(settle().then(() => plan('A')));

  it.each<[string, boolean, begin: (place: Place) => void, go: (place: Place) => void]>([
    ['goes on once it has come', true, ({ uploads, plan }) => uploads.start(plan('A')), ({ arrive }) => arrive('A')],
    ['waits for a choice too', true, (place) => void chooseLater(place), ({ arrive }) => arrive('A')],
    [
      'waits for the one that takes its place',
      true,
      ({ uploads, plan }) => uploads.start(plan('A')),
      ({ uploads, plan, arrive }) => (uploads.start(plan('B')), setTimeout(() => arrive('B'))),
    ],
    [
      'tries a failed one again',
      true,
      ({ uploads, plan, fail }) => (uploads.start(plan('A')), fail('A')),
      ({ arrive }) => arrive('A'),
    ],
    ['stops when it fails', false, ({ uploads, plan }) => uploads.start(plan('A')), ({ fail }) => fail('A')],
    [
      'stops when it is given up',
      false,
      ({ uploads, plan }) => uploads.start(plan('A')),
      ({ uploads }) => uploads.drop(uploads.all()[0]),
    ],
    ['stops when the screen is left', false, ({ uploads, plan }) => uploads.start(plan('A')), ({ leave }) => leave()],
    [
      'stops when the screen is left before the choice',
      false,
      (place) => void chooseLater(place),
      ({ leave }) => leave(),
    ],
  ])('%s', async (_, isThere, begin, go) => {
    const place = setUp();
    begin(place);
    let outcome: boolean | undefined;
    const waiting = place.uploads.settled().then((settled) => (outcome = settled));
    if (place.uploads.all().length) await Promise.resolve();
    else if (isThere) await settle().then(settle);
    expect(outcome).toBeUndefined();
    go(place);
    expect(await waiting).toBe(isThere);
  });

  it('waits for all places of a form, also for what is chosen meanwhile', async () => {
    const [first, second] = [setUp(), setUp()];
    first.uploads.start(first.plan('A'));
    second.uploads.start(second.plan('B'));
    const waiting = allSettled(first.uploads, second.uploads).then((isWhole) => [isWhole, ...first.taken]);
    first.arrive('A');
    await settle();
    first.uploads.start(first.plan('C'));
    second.arrive('B');
    await settle();
    first.arrive('C');
    expect(await waiting).toEqual([true, 'A', 'C']);
  });
});

it('takes nothing any more once the screen is left, neither an upload nor a choice', async () => {
  const { uploads, tries, plan, isRunning, leave } = setUp({ holdsMany: true });
  uploads.start(plan('A'));
  uploads.start(plan('B'));
  expect(uploads.all()).toHaveLength(2);
  const choice = uploads.add(settle().then(() => plan('C')));
  leave();
  await choice;
  expect([isRunning('A'), isRunning('B'), Object.keys(tries)]).toEqual([false, false, ['A', 'B']]);
});
