/*
 * Checks how toasts treat repeated texts and a value that is no text, with a stubbed kit in place
 * of Ionic's controllers.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { OverlayKit } from './overlay-kit';
import { Overlays } from './overlays';

it('lays no equal text over one that is still on screen', async () => {
  const overlays = TestBed.inject(Overlays);
  const shown: string[] = [];
  let close!: () => void;
  // All toasts of this test share the promise, so none leaves before `close` is called, and a
  // later one leaves at once.
  const closing = new Promise<void>((resolve) => (close = resolve));
  const create = async ({ message }: { message: string }) => ({
    present: async () => shown.push(message),
    onWillDismiss: () => closing,
  });
  vi.spyOn(overlays, 'loadKit').mockResolvedValue({ toasts: { create } } as unknown as OverlayKit);
  // A timer fires after the pending promises, so `loadKit`, `create` and `present` have run by
  // then.
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  for (const text of ['超时', '超时', '余额不足', '超时']) {
    overlays.showToast(text);
    await settle();
  }
  expect(shown).toEqual(['超时', '余额不足']);
  close();
  await settle();
  overlays.showToast('超时');
  await settle();
  expect(shown).toEqual(['超时', '余额不足', '超时']);
});

it('hands a toast nothing but text, whatever another user sent as one', async () => {
  const overlays = TestBed.inject(Overlays);
  const shown = await new Promise((resolve) => {
    const create = async ({ message }: { message: unknown }) => ({
      present: () => resolve(message),
      onWillDismiss: vi.fn(),
    });
    vi.spyOn(overlays, 'loadKit').mockResolvedValue({ toasts: { create } } as unknown as OverlayKit);
    // `JSON.parse` returns `any`, so the object gets past the compiler; `String` turns it into
    // '[object Object]'.
    overlays.showToast(JSON.parse('{ "tag": "iframe" }'));
  });
  expect(shown).toBeTypeOf('string');
});
