import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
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

it('follows its news, and leaves the waybill that is being written', async () => {
  vi.spyOn(Utils, 'copyToClipboard').mockReturnValue();
  const { subject: fixture, take, agree } = withScriptedServer(() => TestBed.createComponent(OrderDetailComponent));
  TestBed.inject(GlobalData).updateUserProfile({ userId: 'me', token: 'token' });
  fixture.componentRef.setInput('orderId', '7');
  fixture.componentRef.setInput('salesman', 'true');
  const page: HTMLElement = document.body.appendChild(fixture.nativeElement);
  const labels = () => [...page.querySelectorAll('footer button')].map(({ textContent }) => textContent?.trim());
  const press = (label: string) => {
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === label)!.click();
    fixture.detectChanges();
  };
  fixture.detectChanges();
  await agree('/velko/mall/getOrderInfo', { id: '7', status: '2', orderAttr: {} });
  fixture.detectChanges();
  for (const label of ['发货登记', '填写登记']) press(label);
  const waybill = page.querySelector<HTMLInputElement>('[aria-label=货运单号]')!;
  waybill.focus();
  waybill.value = 'SF1';

  TestBed.inject(GlobalData).isFlash = true;
  fixture.detectChanges();
  const [news] = await vi.waitUntil(async () => {
    const requests = await take('/velko/mall/getOrderInfo');
    return requests.length && requests;
  });
  news.flush({ code: 200, data: { id: '7', status: '6', asStatus: '0', orderAttr: {} } });
  await vi.waitFor(() => {
    fixture.detectChanges();
    expect(labels()).toContain('同意退款');
  });
  expect([document.activeElement, waybill.value]).toEqual([waybill, 'SF1']);
});
