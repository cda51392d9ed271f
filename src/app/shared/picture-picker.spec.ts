import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { setUpApp } from '../../testing/app-test-bed';
import { PicturePicker } from './picture-picker';

it.each([
  { held: 4, picked: { url: `${GlobalData.imagesCloudUrl}face-zx100` }, toasts: [] },
  { held: 5, picked: undefined, toasts: [['已满']] },
])(
  'with $held of 5 pictures held, the picker answers $picked and empties the chooser',
  async ({ held, picked, toasts }) => {
    const utils = { showToast: vi.fn(), showLoading: vi.fn(), dismissLoading: vi.fn() };
    setUpApp({ providers: [{ provide: Utils, useValue: utils }] });
    vi.spyOn(TestBed.inject(OssService), 'uploadImgWithCompress').mockReturnValue(
      of({ code: 'OK', result: { key: 'face' } }),
    );
    const chooser = { value: 'face.png', files: [new File([], 'face.png', { type: 'image/png' })] };

    const options = { limit: { held, most: 5, text: '已满' }, size: '-zx100' } as const;
    expect(await TestBed.inject(PicturePicker).pick(chooser as unknown as HTMLInputElement, options)).toEqual(picked);
    expect(utils.showToast.mock.calls).toEqual(toasts);
    expect(chooser.value).toBe('');
  },
);
