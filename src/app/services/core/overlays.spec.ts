import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { OverlayKit } from './overlay-kit';
import { Overlays } from './overlays';

it('hands a toast nothing but text, whatever another user sent as one', async () => {
  const overlays = TestBed.inject(Overlays);
  const shown = await new Promise((resolve) => {
    const create = async ({ message }: { message: unknown }) => ({ present: () => resolve(message) });
    vi.spyOn(overlays, 'loadKit').mockResolvedValue({ toasts: { create } } as unknown as OverlayKit);
    overlays.showToast(JSON.parse('{ "tag": "iframe" }'));
  });
  expect(shown).toBeTypeOf('string');
});
