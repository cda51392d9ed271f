/*
 * Checks that a membership search which failed once and is then retried still leads to the lookup
 * of the joined channels.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import ChannelsPage from './channels.page';

it('lists the joined channels also after a retry', async () => {
  const { subject: fixture, agree, refuse, reply } = withScriptedServer(() => TestBed.createComponent(ChannelsPage));
  const page: HTMLElement = fixture.nativeElement;
  fixture.detectChanges();
  // No own channels, so the name below can't come from one of them.
  await agree('/velko/channel/', []);
  await refuse('/velko/channelAsker/search', '繁忙');
  fixture.detectChanges();
  page.querySelector<HTMLElement>('app-load-state button')!.click();
  // The row carries no channel name; only the lookup by id can supply it.
  await reply('/velko/channelAsker/search', { code: 200, rows: [{ channelCode: '7', state: '2' }], total: 1 });
  await agree('/velko/channel/searchWithIds', [{ id: '7', name: '几何' }]);
  fixture.detectChanges();
  expect(page.textContent).toContain('几何');
});
