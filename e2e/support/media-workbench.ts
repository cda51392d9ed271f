import { expect, type Locator, type Page } from '@playwright/test';
import { inspectPicture, type SampleFile } from './sample-files';
import { topModal } from './screen';

export const MEDIA_PAGE = '/#/workbench/media';

/** A button of the uppermost modal. */
export function control(page: Page, name: string): Locator {
  return topModal(page).getByRole('button', { name });
}

/** Chooses a file in one of the page's cropping rows and waits until the crop view is ready. */
export async function openCropView(page: Page, file: SampleFile, row = '相册裁剪'): Promise<void> {
  await page.getByLabel(row).setInputFiles(file);
  await expect(control(page, '裁剪')).toBeEnabled();
}

/** Waits until the page lists this many uploaded pictures, and reads the last from the storage. */
export async function uploadedPicture(page: Page, count = 1) {
  await expect(page.getByAltText('已上传')).toHaveCount(count);
  const url = (await page.getByAltText('已上传').last().getAttribute('src'))!;
  return { url, ...(await inspectPicture(url)) };
}

/** Speaks for one second, lets five more pass on the clock, and leaves the recording running. */
export async function speakLongEnough(page: Page): Promise<void> {
  await control(page, '点击录音').click();
  await expect(page.getByRole('timer')).toBeVisible();
  await page.clock.fastForward(5000);
  await expect(page.getByRole('timer')).toHaveText(/^([6-9]|\d\d)秒$/);
}
