import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import CashoutPage from './cashout.page';

it.each([
  ['stays while he looks at something else', 'new@example.com', 'new@example.com'],
  ['gives way to the account that is bound by now, where he has typed none', undefined, 'bound-since@example.com'],
])('the account for a cash-out %s', async (_, typed, expected) => {
  const { subject: fixture, agree } = withScriptedServer(() => TestBed.createComponent(CashoutPage));
  const page = document.body.appendChild(document.createElement('section'));
  page.append(fixture.nativeElement);
  const field: HTMLInputElement = fixture.nativeElement.querySelector('[placeholder=支付宝账号]');
  const arrive = async (bindingNo: string) => {
    fixture.detectChanges();
    await agree('/velko/finance/loadUserBalance', { usable: 100, bindingNo });
    fixture.detectChanges();
  };
  await arrive('bound@example.com');
  expect(field.value).toBe('bound@example.com');
  if (typed) {
    field.value = typed;
    field.dispatchEvent(new Event('input'));
  }
  for (const name of ['WillLeave', 'DidLeave', 'WillEnter', 'DidEnter'])
    page.dispatchEvent(new CustomEvent(`ionView${name}`));
  await arrive('bound-since@example.com');
  expect(field.value).toBe(expected);
});
