import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { silence } from '../../../testing/app-test-bed';
import { withScriptedServer } from '../../../testing/scripted-server';
import { OrderViewComponent } from './order-view.component';

const [SEARCH, SHIP] = ['/velko/mall/searchOrder', '/velko/mall/delivery'];

it.each<[string, string, number]>([
  ['tells the seller that his parcel is noted, without noting it again', '7', 0],
  ['notes the next order’s parcel, whatever has become of the former', '8', 1],
])('after a long silence %s', async (_, nextId, requests) => {
  const {
    subject: fixture,
    agree,
    reply,
    take,
    utils,
  } = withScriptedServer(() => TestBed.createComponent(OrderViewComponent));
  fixture.componentRef.setInput('goods', { id: '5' });
  fixture.componentRef.setInput('buyer', '12');
  fixture.detectChanges();
  await agree(SEARCH);
  const ship = (id: string) => fixture.componentInstance['ship']({ id } as never, { waybillCode: 'SF1' } as never);
  void ship('7');
  await reply(SHIP, silence('超时'));
  await reply(SEARCH, silence());
  const next = ship(nextId);
  (await take(SEARCH)).forEach((search) => search.flush({ code: 200, data: { id: '7' } }));
  const sent = await take(SHIP);
  sent.forEach((shipment) => shipment.flush({ code: 200 }));
  await next;
  expect([sent.length, utils.showToast.mock.calls]).toEqual([requests, [['超时'], ['发货成功']]]);
});
