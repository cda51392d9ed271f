import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { withScriptedServer } from '../../../../../testing/scripted-server';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { OssService } from '@/services/media/oss.service';
import type { UploadEvent } from '@/services/media/upload';
import { GoodsEditComponent } from './goods-edit.component';

const STORED = { id: '7', title: '最值', content: '<p>三步</p>', logo: 'a.jpg', labelCode: 'maths' };

async function editStored(profile = { userId: 'wx7', userName: '陈老师' }, fields: object = {}) {
  const links = { back: vi.fn(), go: vi.fn() };
  const create = () => TestBed.createComponent(GoodsEditComponent);
  const { subject: fixture, ...server } = withScriptedServer(create, [{ provide: PageLinks, useValue: links }]);
  TestBed.inject(GlobalData).updateUserProfile({ ...profile, token: 'token' });
  fixture.componentRef.setInput('goodsId', STORED.id);
  fixture.detectChanges();
  await server.agree('/velko/goods/seek', { ...STORED, ownerId: profile.userId, ...fields });
  fixture.detectChanges();
  return { ...server, fixture, links };
}

/** Publishes a stored goods by a double tap, as a user who says yes to every question. */
async function publishAs(profile: { userId: string; userName: string }) {
  const { fixture, agree, links, utils } = await editStored(profile);
  const { confirm } = Object.assign(utils, { confirm: vi.fn().mockResolvedValue(true) });
  const button = fixture.nativeElement.querySelector('footer ion-button');
  button.click();
  button.click();
  expect(await agree('/velko/goods/save', STORED.id)).toHaveLength(1);
  expect(links.back).toHaveBeenCalledOnce();
  return { ...links, ...utils, confirm };
}

it('begins no form for a page that was left before its goods came', async () => {
  const { subject: fixture, agree, take } = withScriptedServer(() => TestBed.createComponent(GoodsEditComponent));
  fixture.componentRef.setInput('goodsId', STORED.id);
  fixture.detectChanges();
  fixture.destroy();
  await agree('/velko/goods/seek', STORED);
  expect(await take('')).toEqual([]);
});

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

it('keeps what is being written when the page comes back after a change elsewhere', async () => {
  const { fixture, take } = await editStored();
  const page = document.body.appendChild(document.createElement('section'));
  page.append(fixture.nativeElement);
  const title = fixture.nativeElement.querySelector('input.title');
  title.value = '新的标题';
  title.dispatchEvent(new Event('input'));
  fixture.detectChanges();
  for (const name of ['WillLeave', 'DidLeave']) page.dispatchEvent(new CustomEvent(`ionView${name}`));
  TestBed.inject(GlobalData).isFlash = true;
  for (const name of ['WillEnter', 'DidEnter']) page.dispatchEvent(new CustomEvent(`ionView${name}`));
  // The own profile comes late, or has changed.
  TestBed.inject(GlobalData).updateUserProfile({ avatar: 'new.jpg' });
  fixture.detectChanges();
  expect([await take('/velko/goods/seek'), title.isConnected, title.value]).toEqual([[], true, '新的标题']);
});

it.each([
  ['S', '发布知识点服务'],
  ['P', '发布商品'],
])('leaves a goods of kind %s what it is when its heading is tapped', async (kinds, publish) => {
  const { fixture } = await editStored(undefined, { kinds });
  const page: HTMLElement = fixture.nativeElement;
  page.querySelector<HTMLElement>('h1')!.click();
  page.querySelector<HTMLElement>('h1 .m')?.click();
  fixture.detectChanges();
  expect(page.querySelector('footer')?.textContent?.trim()).toBe(publish);
});

it("doesn't open another's goods, and says why", async () => {
  const { fixture } = await editStored(undefined, { ownerId: 'somebody' });
  const page: HTMLElement = fixture.nativeElement;
  expect([page.querySelector('input'), page.querySelector('footer')]).toEqual([null, null]);
  expect(page.textContent).toContain('只能修改自己发布的商品');
});

it('shows a new goods again as it was left, with the film that has come since, until it is emptied', async () => {
  const open = () => TestBed.createComponent(GoodsEditComponent);
  const { subject: left, take, utils } = withScriptedServer(open, [{ provide: PageLinks, useValue: {} }]);
  TestBed.inject(GlobalData).updateUserProfile({ userId: 'me', token: 'token' });
  const upload = new Subject<UploadEvent>();
  vi.spyOn(TestBed.inject(OssService), 'uploadVideo').mockReturnValue(upload);
  Object.assign(utils, { confirm: vi.fn(async () => true) });
  /** What the form says above the title, the title, and whether there is a film. */
  const look = async (fixture: typeof left) => {
    fixture.detectChanges();
    await take('');
    fixture.detectChanges();
    const page: HTMLElement = fixture.nativeElement;
    const notice = page.querySelector('[role=status]')?.textContent?.replace(/\s+/g, '');
    return [notice, page.querySelector<HTMLInputElement>('input.title')!.value, !!page.querySelector('video')];
  };
  expect(await look(left)).toEqual([undefined, '', false]);
  const title = left.nativeElement.querySelector('input.title');
  title.value = '写了一半';
  title.dispatchEvent(new Event('input'));
  const chooser = left.nativeElement.querySelector('[aria-label=添加视频]');
  Object.defineProperty(chooser, 'files', { value: [new File([''], 'film.mp4', { type: 'video/mp4' })] });
  chooser.dispatchEvent(new Event('change'));
  left.destroy();
  upload.next({ code: 'OK', result: { key: 'film' } });

  const again = TestBed.runInInjectionContext(open);
  expect(await look(again)).toEqual(['已恢复上次未保存的内容清空', '写了一半', true]);
  again.nativeElement.querySelector('[role=status] button').click();
  await take('');
  expect(await look(again)).toEqual([undefined, '', false]);
});
