/*
 * Runs `checkGoodsSave` against a faked network, with and without an id in the draft, and compares
 * its first answer with the expected one.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import type { GoodsDraft } from '@/records/goods';
import { GoodsService } from './goods.service';

describe('GoodsService.checkGoodsSave', () => {
  it.each([
    ['answers the id of a saved goods and sends nothing', { id: '3' }, null, { code: 200, data: '3' }],
    ['gives a new goods its id', {}, { code: 200, data: '4' }, { code: 200, data: '4' }],
    ['says why the save fails', {}, { code: 500, msg: '出错' }, { code: 500, msg: '出错' }],
  ])('%s', async (_, fields, answer, result) => {
    const { network, requestTo } = setUpApp();
    // Frozen, so that writing an id into the caller's draft would throw.
    const draft = Object.freeze({ title: '函数', ...fields }) as GoodsDraft;
    const saved = firstValueFrom(TestBed.inject(GoodsService).checkGoodsSave(draft));
    // The null row flushes nothing, so `verify` fails there if a request is still open.
    if (answer) requestTo('/velko/goods/save').flush(answer);
    network.verify();
    expect(await saved).toEqual(result);
  });
});
