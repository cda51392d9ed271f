import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { GoodsForm } from '@/pages/common/goods/edit/goods-form';
import { LabelList } from '@/pages/common/goods/edit/label-list';
import { GlobalData } from '@/services/core/global-data';
import { Drafts } from '@/shared/drafts/drafts';
import { takeUp } from '@/shared/drafts/form-draft';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';
import MyPage from './my.component';

it.each([
  ['ends what was still being written about it', '9', false],
  ['leaves what is being written about another', '8', true],
])('a goods that is deleted %s', async (_, id, isKept) => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  const { subject: page, agree, utils } = withScriptedServer(() => TestBed.createComponent(MyPage));
  Object.assign(utils, { confirm: vi.fn(async () => true) });
  TestBed.inject(GlobalData).updateUserProfile({ userId: 'me', token: 'token' });
  page.detectChanges();
  const writeNew = () =>
    takeUp(TestBed.inject(Drafts), GoodsForm, { id: undefined, create: () => new GoodsForm(new LabelList()) });
  const form = writeNew();
  form.id.set('9');
  page.debugElement.query(By.directive(GoodsWaterfallComponent)).triggerEventHandler('remove', { id });
  await agree('/velko/goods/delete');
  expect(writeNew() === form).toBe(isKept);
});
