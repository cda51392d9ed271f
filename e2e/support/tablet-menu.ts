import type { Page } from '@playwright/test';

/** Opens the tablet's menu behind the gear and taps one of its entries. */
export async function chooseInMenu(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: '设置', exact: true }).click();
  await page.getByRole('navigation', { name: '设置' }).getByRole('button', { name }).click();
}
