import { TestBed } from '@angular/core/testing';
import { Subject, of } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { AskerService } from '@/services/api/asker.service';
import { MembershipService } from '@/services/api/membership.service';
import { Utils } from '@/services/utils/utils';
import { OwnPurchases } from '../purchases/own-purchases';
import { PlanSearch } from './plan-search';

const MONTHLY = '[{"cycle":"m","price1":90,"price2":60}]';

async function setUp() {
  const answers: Subject<object>[] = [];
  const later = () => (answers[answers.length] = new Subject());
  const getInfo = () => of({ code: 200, labels: [{ id: '101' }] });
  TestBed.configureTestingModule({
    providers: [
      { provide: MembershipService, useValue: { my: later, search: later, getInfo } },
      { provide: AskerService, useValue: { my: () => of({ code: 200, data: [{ labelCode: '101' }] }) } },
      { provide: Utils, useValue: {} },
    ],
  });
  const purchases = TestBed.runInInjectionContext(() => new OwnPurchases());
  const search = TestBed.runInInjectionContext(() => new PlanSearch(purchases));
  await search.followed.reload();
  search.selectAsker('101');
  const answer = (request: number, ...data: object[]) => {
    answers[request].next({ code: 200, data });
    return new Promise((done) => setTimeout(done));
  };
  void purchases.reload();
  await answer(0);
  answers.length = 0;
  return { purchases, search, answer };
}

describe('PlanSearch', () => {
  it('shows the latest search, each plan with its own choice, and odd prices as none', async () => {
    const { search, answer } = await setUp();
    void search.searchMember();
    void search.searchMember();
    await answer(1, { id: 1, priceJson: MONTHLY }, { id: 2, priceJson: MONTHLY }, { id: 3, priceJson: '{"m":60}' });
    await answer(0, { id: 9 });
    const [first] = search.offers();
    search.chosenPrice(first, first.priceCfg[0]);
    expect(search.offers().map(({ priceCfg, chosen }) => [priceCfg.length, chosen?.price2])).toEqual([
      [1, 60],
      [1, undefined],
      [0, undefined],
    ]);
  });

  it('takes a plan and its labels for bought only while the latest load has it in force', async () => {
    const { purchases, search, answer } = await setUp();
    const shown = () => [search.offers().length, search.askerList()[0].buyed];
    void search.searchMember();
    await answer(0, { id: '1' });
    for (let load = 0; load < 2; load++) void purchases.reload();
    await answer(2, { id: '7', memId: '1', state: '1' });
    await answer(1, { id: '7', memId: '1', state: '0' });
    expect(shown()).toEqual([0, true]);
    purchases.markRefunded('7');
    expect(shown()).toEqual([1, false]);
  });

  it('keeps the ticks when the same labels are read again, as after an order', async () => {
    const { search } = await setUp();
    await search.followed.reload();
    expect(search.askerList()[0].selected).toBe(true);
  });
});
