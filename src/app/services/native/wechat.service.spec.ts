import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Overlays } from '@/services/core/overlays';
import { Wechat, type WechatShareData } from './plugins/wechat-plugin';
import { WechatService } from './wechat.service';

const CARD: WechatShareData = {
  message: { title: '标题', description: '', thumb: '', media: { type: 7, webpageUrl: 'https://example.com' } },
  scene: 0,
};

describe('WechatService', () => {
  beforeEach(() => localStorage.clear());
  afterEach(() => vi.restoreAllMocks());

  it('answers every share, and explains the storage until one has worked', async () => {
    const showToast = vi.fn();
    TestBed.configureTestingModule({ providers: [{ provide: Overlays, useValue: { showToast } }] });
    vi.spyOn(Wechat, 'share').mockRejectedValueOnce('cancelled').mockResolvedValue('shared');
    const share = async () => [
      await firstValueFrom(TestBed.inject(WechatService).share(CARD)),
      showToast.mock.calls.length,
    ];

    expect(await share()).toEqual(['cancelled', 1]);
    expect(await share()).toEqual(['shared', 2]);
    expect(await share()).toEqual(['shared', 2]);
  });
});
