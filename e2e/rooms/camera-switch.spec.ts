import { TEST_CHANNEL } from '@/records/signalling';
import { PEOPLE, expect, test } from '../support/fixtures';
import { devices, expectPicture, watchMedia } from '../support/media';

const { pupil, teacher } = PEOPLE;

test.use({
  launchOptions: ({ launchOptions: { args = [], ...options } }, use) =>
    use({ ...options, args: [...args, '--use-fake-device-for-media-stream=device-count=2'] }),
});

test('a switch of camera before the call has joined holds, and one during it reaches the other side', async ({
  user,
}) => {
  const permissions = ['camera', 'microphone'];
  const path = `/#/tutor?roomId=${TEST_CHANNEL}`;
  const [page, other] = await Promise.all([
    user(pupil, { permissions, path: null }),
    user(teacher, { permissions, path }),
  ]);
  const cameras = () =>
    page.evaluate(() => mediaLog.tracks.filter(({ kind }) => kind === 'video').map(({ label }) => label));
  const switchCamera = () => page.getByRole('button', { name: '切换摄像头' }).click();
  await watchMedia(page);
  await page.route('**/getRtcToken', (route) => switchCamera().then(() => route.continue()));
  await page.goto(path);
  await expect.poll(cameras).toEqual(['fake_device_1']);

  await switchCamera();
  await expect.poll(cameras).toEqual(['fake_device_1', 'fake_device_0']);
  expect(await devices(page)).toEqual({ audio: ['live'], video: ['ended', 'live'] });
  await expectPicture(other.locator(`[id="${pupil.id}"]`));
});
