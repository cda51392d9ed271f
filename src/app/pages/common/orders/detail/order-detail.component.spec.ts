import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { OrderDetailComponent } from './order-detail.component';

it.each([
  ['no id', undefined, '未找到相应记录'],
  ['a refused id', '7', '订单不存在'],
])('with %s the footer is there, and the page says why there is no order', async (_, orderId, why) => {
  const { subject: fixture, refuse } = withScriptedServer(() => TestBed.createComponent(OrderDetailComponent));
  fixture.componentRef.setInput('orderId', orderId);
  fixture.detectChanges();
  if (orderId) await refuse('/velko/mall/getOrderInfo', why);
  await fixture.whenStable();
  fixture.detectChanges();
  expect(fixture.nativeElement.textContent).toContain(why);
  expect(fixture.nativeElement.querySelector('footer')?.textContent).toContain('更多');
});
