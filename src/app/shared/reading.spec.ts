import { EnvironmentInjector, createEnvironmentInjector, runInInjectionContext, signal } from '@angular/core';
import { expect, it, vi } from 'vitest';
import type { Data } from '@/records/api-response';
import { HttpService } from '@/services/core/http.service';
import { TestBed } from '@angular/core/testing';
import { withScriptedServer } from '../../testing/scripted-server';
import { Reading, allOf } from './reading';

function setUp(onValue?: () => void) {
  const id = signal('1');
  const read = (id: string) => id && TestBed.inject(HttpService).get<Data<string | null>>(`/record/${id}`);
  const { subject: reading, ...server } = withScriptedServer(() => new Reading(read, { about: id, onValue }));
  return { id, reading, stand: () => [reading.status(), reading.value(), reading.error()?.message], ...server };
}

it('keeps its value through a reload and a refusal, which it shows, and recovers', async () => {
  const { reading, stand, agree, refuse, utils } = setUp();
  expect(stand()).toEqual(['idle', undefined, undefined]);
  const first = reading.reload();
  expect(reading.status()).toBe('loading');
  await agree('/record/1', 'old');
  expect(await first).toBe('old');
  const second = reading.reload();
  expect(stand()).toEqual(['reloading', 'old', undefined]);
  await refuse('/record/1', '不行');
  expect(await second).toBeUndefined();
  expect(stand()).toEqual(['error', 'old', '不行']);
  expect(utils.showToast).toHaveBeenCalledExactlyOnceWith('不行');
  void reading.reload();
  await agree('/record/1', 'new');
  expect(stand()).toEqual(['resolved', 'new', undefined]);
});

it('drops what a later read has overtaken, and says once what has come', async () => {
  const onValue = vi.fn(() => expect(reading.value()).toBe('late'));
  const { reading, take } = setUp(onValue);
  void reading.reload();
  const [early] = await take('/record/1');
  void reading.reload();
  const [late] = await take('/record/1');
  late.flush({ code: 200, data: 'late' });
  early.flush({ code: 500, msg: '不行' });
  await take('');
  expect([reading.status(), reading.value()]).toEqual(['resolved', 'late']);
  expect(onValue).toHaveBeenCalledOnce();
});

it('bothers nobody with the refusal for a page that has gone', async () => {
  const {
    subject: page,
    refuse,
    utils,
  } = withScriptedServer(() => createEnvironmentInjector([], TestBed.inject(EnvironmentInjector)));
  const read = () => TestBed.inject(HttpService).get<Data<string>>('/record');
  void runInInjectionContext(page, () => new Reading(read)).reload();
  page.destroy();
  await refuse('/record');
  expect(utils.showToast).not.toHaveBeenCalled();
});

it('asks again when a change overtakes the answer on its way', async () => {
  const { reading, take, agree } = setUp();
  void reading.reload();
  const [early] = await take('/record/1');
  reading.update(() => 'changed');
  early.flush({ code: 200, data: 'old' });
  expect(reading.value()).toBe('changed');
  await agree('/record/1', 'changed, and more');
  expect([reading.status(), reading.value()]).toEqual(['resolved', 'changed, and more']);
  reading.update((value) => `${value}!`);
  expect([await take('/record/1'), reading.value()]).toEqual([[], 'changed, and more!']);
});

it('never shows a record under another id, nor a missing one as loading', async () => {
  const { id, reading, stand, agree, reply } = setUp();
  void reading.reload();
  await agree('/record/1', 'one');
  void reading.reload();
  id.set('2');
  expect(stand()).toEqual(['idle', undefined, undefined]);
  await agree('/record/1', 'one');
  expect(stand()).toEqual(['idle', undefined, undefined]);
  void reading.reload();
  await agree('/record/2', null);
  expect(stand()).toEqual(['resolved', undefined, undefined]);
  void reading.reload();
  await reply('/record/2', { code: 200, msg: '操作成功' });
  expect(stand()).toEqual(['resolved', undefined, undefined]);
  id.set('');
  await reading.reload();
  expect(stand()).toEqual(['resolved', undefined, undefined]);
});

it('stands for several as the worst of them does, and reads again only what failed', async () => {
  const read = (id: string) => TestBed.inject(HttpService).get<Data<string>>(`/${id}`);
  const { subject, agree, refuse, take } = withScriptedServer(() =>
    ['a', 'b'].map((id) => new Reading(() => read(id))),
  );
  const both = allOf(...subject);
  expect(both.status()).toBe('idle');
  subject.forEach((reading) => void reading.reload());
  await agree('/a', 'one');
  expect(both.status()).toBe('loading');
  await refuse('/b', '不行');
  expect([both.status(), both.error()?.message]).toEqual(['error', '不行']);
  both.reload();
  expect(await take('/a')).toEqual([]);
  await agree('/b', 'two');
  expect(both.status()).toBe('resolved');
});
