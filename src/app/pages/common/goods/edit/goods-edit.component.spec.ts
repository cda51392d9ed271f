import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { GoodsEditComponent } from './goods-edit.component';

const STORED = { id: '7', title: '最值', content: '<p>三步</p>', logo: 'a.jpg', labelCode: 'maths' };

/** Publishes a stored goods by a double tap, as a user who says yes to every question. */
async function publishAs(profile: { userId: string; userName: string }) {
  const links = { back: vi.fn(), go: vi.fn() };
  const create = () => TestBed.createComponent(GoodsEditComponent);
  const { subject: fixture, agree, utils } = withScriptedServer(create, [{ provide: PageLinks, useValue: links }]);
  const { confirm } = Object.assign(utils, { confirm: vi.fn().mockResolvedValue(true) });
  TestBed.inject(GlobalData).updateUserProfile(profile);
  fixture.componentRef.setInput('goodsId', STORED.id);
  fixture.detectChanges();
  await agree('/velko/goods/seek', STORED);
  fixture.detectChanges();
  const button = fixture.nativeElement.querySelector('footer ion-button');
  button.click();
  button.click();
  expect(await agree('/velko/goods/save', STORED.id)).toHaveLength(1);
  expect(links.back).toHaveBeenCalledOnce();
  return { ...links, ...utils, confirm };
}

it('tells a teacher with a mobile number of the success, whatever his name', async () => {
  const { showToast, confirm } = await publishAs({ userId: '13800000001', userName: '陈老师' });
  expect(showToast).toHaveBeenCalledExactlyOnceWith('操作成功', 'middle', 500);
  expect(confirm).not.toHaveBeenCalled();
});

it('offers a teacher without one to bind it', async () => {
  const { showToast, confirm, go } = await publishAs({ userId: 'wx7', userName: '13800000001' });
  expect(confirm).toHaveBeenCalledExactlyOnceWith('操作成功', expect.stringContaining('是否现在绑定手机号?'));
  expect(go).toHaveBeenCalledExactlyOnceWith('bindingMobile', { tips: '为在您离线时及时派单,请绑定手机号' });
  expect(showToast).not.toHaveBeenCalled();
});
