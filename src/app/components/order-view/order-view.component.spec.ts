import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { silence } from '../../../testing/app-test-bed';
import { withScriptedServer } from '../../../testing/scripted-server';
import { OrderViewComponent } from './order-view.component';

const [SEARCH, SHIP] = ['/velko/mall/searchOrder', '/velko/mall/delivery'];

it('tells the seller after a long silence that his parcel is noted, without noting it again', async () => {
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
  const ship = () => fixture.componentInstance['ship']({ id: '7' } as never, { waybillCode: 'SF1' } as never);
  void ship();
  await reply(SHIP, silence('超时'));
  await reply(SEARCH, silence());
  void ship();
  await agree(SEARCH, { id: '7' });
  expect([await take(SHIP), utils.showToast.mock.calls]).toEqual([[], [['超时'], ['发货成功']]]);
});
