import type { Page } from '@playwright/test';
import { PEOPLE, answerAlert, expect, expectAlert, expectToast, test } from '../support/fixtures';
import { MEDIA_PAGE, control, uploadedPicture } from '../support/media-workbench';
import { quarteredPicture } from '../support/sample-files';
import { enterShell } from '../support/shell';

const TIP = { header: '权限申请', message: '请求相机、麦克风及存储权限,用于提问拍照、视频通话等' };
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile/15E148';

async function startApp(page: Page): Promise<void> {
  await page.goto('about:blank');
  await page.goto(MEDIA_PAGE);
  await expect(page.getByText('拍照提问')).toBeVisible();
}

/** Answers the shell's code, and whether the tip was shown for this request. */
function requestPermissions(page: Page) {
  return page.evaluate(async () => {
    const { code } = await workbench.answerOf(workbench.native.requestPermissions({ type: 'checkMC' }));
    return { code, hasTip: !!document.querySelector('ion-alert') };
  });
}

/** Answers the shell's code for a request that first shows the tip. */
async function requestAfterTip(page: Page): Promise<number> {
  const request = requestPermissions(page);
  await expectAlert(page, TIP);
  await page.clock.fastForward(3000);
  return (await request).code;
}

test('Android explains the permissions three seconds before asking, until they are granted', async ({ visitor }) => {
  const page = await visitor({ path: null, clock: true });
  const shell = await enterShell(page, { VoipPlugin: { requestPermissions: { code: 1 } } });
  await startApp(page);
  const asked = await page.evaluate(() => Date.now());
  expect(await requestAfterTip(page)).toBe(1);
  const [request] = await shell.calls('VoipPlugin.requestPermissions');
  expect(request.options).toEqual({ type: 'checkMC' });
  expect(request.time - asked).toBeGreaterThan(2900);

  await startApp(page);
  expect(await requestPermissions(page)).toEqual({ code: 1, hasTip: false });
  expect(await page.evaluate(() => localStorage.getItem('requestPermissionsTips'))).toBe('yes');
});

test('refused permissions are told, and the tip returns only in the next run', async ({ visitor }) => {
  const page = await visitor({ path: null, clock: true });
  await enterShell(page, { VoipPlugin: { requestPermissions: { code: -1 } } });
  await startApp(page);
  await Promise.all([requestAfterTip(page), expectToast(page, '请设置摄像头及麦克风权限后重试')]);
  await answerAlert(page, TIP, '确认');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  expect(await requestPermissions(page)).toEqual({ code: -1, hasTip: false });

  await startApp(page);
  expect(await requestAfterTip(page)).toBe(-1);
});

test('calls and web pages go to the shell', async ({ visitor }) => {
  const page = await visitor({ path: null });
  const shell = await enterShell(page, {
    DravelonPlugin: { openWebpage: {} },
    VoipPlugin: { call: { code: 0 }, hangup: {} },
  });
  await startApp(page);
  const answer = await page.evaluate(async () => {
    const { native, answerOf } = workbench;
    await answerOf(native.openWebpage('https://example.com'));
    await answerOf(native.openWebpage('javascript:alert("https")'));
    await answerOf(native.hangup(null));
    return answerOf(native.call({ roomId: 'A1', localId: '7', initiator: '0', videoEnable: true }));
  });
  expect(answer).toEqual({ code: 0 });
  expect(await shell.calls('DravelonPlugin.openWebpage')).toMatchObject([{ options: { url: 'https://example.com' } }]);
  expect(await shell.calls('VoipPlugin.hangup')).toMatchObject([{ options: null }]);
});

for (const { name, hasUsb, userAgent, width } of [
  { name: 'a USB camera takes the photograph', hasUsb: true, width: 400 },
  { name: 'without a USB camera the shell’s own takes it', hasUsb: 'true', width: 600 },
  { name: 'iOS never uses a USB camera', hasUsb: true, userAgent: IPHONE, width: 600 },
]) {
  test(name, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { path: null, ...(userAgent && { userAgent }) });
    const base64 = async (width: number) => (await quarteredPicture(width, 400)).buffer.toString('base64');
    await enterShell(page, {
      DravelonPlugin: { hasUsbCamera: { data: hasUsb }, capturePicture: { data: await base64(400) } },
      Camera: { takePhoto: { webPath: `data:image/jpeg;base64,${await base64(600)}` } },
    });
    await startApp(page);
    await page.getByText('拍照提问').click();
    await control(page, '裁剪').click();
    const picture = await uploadedPicture(page);
    expect(picture.width / picture.height).toBeCloseTo(width / 400, 1);
  });
}
