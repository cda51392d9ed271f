import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import type { GoodsDraft } from '@/records/goods';
import { GoodsService } from './goods.service';

describe('GoodsService.checkGoodsSave', () => {
  it.each([
    ['keeps the id of a saved goods and sends nothing', { id: '3' }, null, '3'],
    ['gives a new goods its id', {}, { code: 200, data: '4' }, '4'],
    ['gives none when the save fails', {}, { code: 500, msg: '出错', data: '4' }, undefined],
  ])('%s', async (_, fields, answer, id) => {
    const { network, requestTo } = setUpApp();
    const draft = Object.freeze({ title: '函数', ...fields }) as GoodsDraft;
    const saved = firstValueFrom(TestBed.inject(GoodsService).checkGoodsSave(draft));
    if (answer) requestTo('/velko/goods/save').flush(answer);
    network.verify();
    expect(await saved).toEqual({ title: '函数', id });
  });
});
