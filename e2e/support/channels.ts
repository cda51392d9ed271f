/*
 * Drives a page through the add-channel menu and the application form for joining a channel.
 */
import { expect, type Page } from '@playwright/test';
import { expectToast, press } from './screen';

export async function fromMenu(page: Page, entry: string): Promise<void> {
  await press(page, '添加频道');
  await press(page, entry);
}

export async function applyWithProof(page: Page): Promise<void> {
  await page.getByLabel('相册').setInputFiles('e2e/support/question.webp');
  // A `blob:` or `data:` preview would not match, so the form goes out only after the picture has
  // an http address.
  await expect(page.getByAltText('资料图片')).toHaveAttribute('src', /^http/);
  await page.getByLabel('申请描述').fill('初二三班');
  // The wait for the toast starts before the tap, so a brief one isn't missed.
  await Promise.all([expectToast(page, '申请成功'), press(page, '申请加入')]);
}

export async function openApplication(page: Page): Promise<void> {
  await press(page, '申请加入');
  await expect(page.getByLabel('申请描述')).toBeVisible();
  await expect(page.locator('app-channels-detail')).toBeHidden();
}
