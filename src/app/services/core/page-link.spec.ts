/*
 * Opens several modals, goes to a page and checks which of them close. The screens and Ionic's
 * modals are stubbed, so what is tested is the way of an abort from `go` through each wish's
 * signal to `dismiss`.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { MODALS, PAGES } from '@/app.pages';
import { setUpApp } from '../../../testing/app-test-bed';
import type { OverlayKit } from './overlay-kit';
import { Overlays } from './overlays';
import { PageLinks, SCREENS, type ScreenName } from './page-link';

@Component({ template: '' })
class AnyScreen {}

afterEach(() => document.querySelectorAll('ion-modal').forEach((modal) => modal.remove()));

it('has modals make way for a page, also those on their way, but no call', async () => {
  const rows = Object.entries({ ...PAGES, ...MODALS });
  const page = async () => ({ default: AnyScreen });
  // Only the loader is replaced; flags such as `isCall`, which decide what stays, come from the
  // app's own rows.
  const screens = Object.fromEntries(rows.map(([name, row]) => [name, { ...row, page }]));
  setUpApp({ providers: [{ provide: SCREENS, useValue: screens }] });
  const [links, overlays] = [TestBed.inject(PageLinks), TestBed.inject(Overlays)];
  const create = async () => {
    const modal = document.body.appendChild(document.createElement('ion-modal'));
    // Dismissing only settles the promise; the element stays in the document and goes on being
    // counted.
    const closed = new Promise<void>((resolve) => Object.assign(modal, { dismiss: resolve }));
    return Object.assign(modal, { present: vi.fn(), onDidDismiss: () => closed });
  };
  vi.spyOn(overlays, 'loadKit').mockResolvedValue({ modals: { create } } as unknown as OverlayKit);

  const gone: ScreenName[] = [];
  const open = (...names: ScreenName[]) => names.forEach((name) => void links.modal(name).then(() => gone.push(name)));
  open('settings', 'preview', 'incoming', 'call');
  await vi.waitFor(() => expect(document.querySelectorAll('ion-modal')).toHaveLength(4));
  // Still being created when `go` aborts it, so it is removed without ever being presented.
  open('blacklist');
  await links.go('chat');
  await vi.waitFor(() => expect(gone.sort()).toEqual(['blacklist', 'preview', 'settings']));
  open('blacklist');
  // The four earlier elements are still there, so a fifth is the new modal, which the past abort
  // must not touch.
  await vi.waitFor(() => expect(document.querySelectorAll('ion-modal').length).toBeGreaterThan(4));
  expect(gone).toHaveLength(3);
});
