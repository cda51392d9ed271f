import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import BindingPartnerPage from './binding-partner.page';

const STORED = { id: '7', kinds: 'P', userId: 'me', partnerId: '13800000001', partnerName: '妈妈' };

it.each([
  ['a first binding as the account alone', [], { partnerId: '13800000002' }],
  ['an update as the whole stored binding', [STORED], { ...STORED, partnerId: '13800000002' }],
])('sends %s', async (_, rows, sent) => {
  const { subject: fixture, reply, agree } = withScriptedServer(() => TestBed.createComponent(BindingPartnerPage));
  fixture.detectChanges();
  await reply('/velko/binding/my', { code: 200, rows, total: rows.length });
  fixture.detectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const account = page.querySelector('input')!;
  account.value = '13800000002';
  account.dispatchEvent(new Event('input'));
  page.querySelector('form')!.dispatchEvent(new Event('submit'));
  expect(await agree('/velko/binding/add')).toEqual([sent]);
});
