import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT } from '@/services/media/upload';
import { withScriptedServer } from '../../testing/scripted-server';
import { PicturePicker } from './picture-picker';

it.each([
  { held: 4, urls: [`${GlobalData.imagesCloudUrl}face-zx100`], toasts: [], alerts: [] },
  { held: 5, urls: [], toasts: [['已满']], alerts: [] },
  { held: 4, isBroken: true, urls: [], toasts: [], alerts: [[...UPLOAD_FAILED_ALERT]] },
])(
  'with $held of 5 pictures held, the picker hands over $urls and empties the chooser (%#)',
  async ({ held, isBroken, urls, toasts, alerts }) => {
    const { subject: picker, utils } = withScriptedServer(() => new PicturePicker());
    const oss = TestBed.inject(OssService);
    const fitted = isBroken ? throwError(() => new Error('no picture')) : of(new Blob(['face']));
    vi.spyOn(oss, 'compressImg').mockReturnValue(fitted);
    vi.spyOn(oss, 'uploadImg').mockReturnValue(of({ code: 'OK', result: { key: 'face' } }));
    const chooser = { value: 'face.png', files: [new File([], 'face.png', { type: 'image/png' })] };

    const taken: string[] = [];
    const limit = { held, most: 5, text: '已满' };
    const take = ({ url }: { url: string }) => taken.push(url);
    await picker.pick(chooser as unknown as HTMLInputElement, take, { limit, size: '-zx100' });
    expect([taken, utils.showToast.mock.calls, utils.showAlert.mock.calls]).toEqual([urls, toasts, alerts]);
    expect(chooser.value).toBe('');
  },
);
