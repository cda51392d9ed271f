import type { Page } from '@playwright/test';
import { press } from './screen';

/** Opens the tablet's menu behind the gear and taps one of its entries. */
export async function chooseInMenu(page: Page, name: string): Promise<void> {
  await press(page, '设置');
  await page.getByRole('navigation', { name: '设置' }).getByRole('button', { name }).click();
}
