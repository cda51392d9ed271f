/*
 * Fills the form through its inputs, answers its request for the carriers and presses the button.
 * Each case then compares all that was handed on, and all toasts, with the expected lists. So a
 * refused form must emit nothing and show one toast, and an accepted one must show none.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { withScriptedServer } from '../../../testing/scripted-server';
import { ShipmentFormComponent } from './shipment-form.component';

const shipment = (logisticsCompany: string, logisticsCode: string, waybillCode: string) => ({
  logisticsCompany,
  logisticsCode,
  waybillCode,
});

// The carrier's code comes from the dictionary, so "OLD" gives way to "SF", or to nothing without
// a company. A return keeps its empty code.
it.each([
  { forReturn: false, entries: shipment('顺丰', 'OLD', ' 123 '), sent: [shipment('顺丰', 'SF', '123')] },
  { forReturn: false, entries: shipment('', 'OLD', '123'), sent: [shipment('', '', '123')] },
  { forReturn: false, entries: shipment('顺丰', '', ' '), sent: [] },
  { forReturn: true, entries: shipment('顺丰', '', ''), sent: [shipment('顺丰', '', '')] },
])('the shipment form hands on $sent for $entries', async ({ forReturn, entries, sent }) => {
  const { subject: fixture, agree, utils } = withScriptedServer(() => TestBed.createComponent(ShipmentFormComponent));
  const submitted = vi.fn();
  fixture.componentInstance.submitted.subscribe(submitted);
  fixture.componentRef.setInput('forReturn', forReturn);
  fixture.componentRef.setInput('shipment', entries);
  // The carriers must be there before the click, as submitting looks the code up in what has been
  // loaded by then.
  await agree('/system/dict/data/type/FREIGHT_LIST', [{ dictLabel: '顺丰', dictValue: 'SF' }]);
  fixture.detectChanges();
  fixture.nativeElement.querySelector('ion-button').click();
  expect(submitted.mock.calls.flat()).toEqual(sent);
  expect(utils.showToast.mock.calls.flat()).toEqual(sent.length ? [] : ['请确认运单号']);
});
