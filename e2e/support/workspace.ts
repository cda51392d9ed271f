/*
 * Finds the label line, the label list and the question column for the specs; both functions start
 * from the 选择标签 button, which therefore has to be on the screen.
 */
import type { Page } from '@playwright/test';
import { button } from './screen';

export const chosenLabel = (page: Page) => page.locator('.label-line h2');
export const labelRows = (page: Page) => page.getByRole('group', { name: '我的标签' }).locator('[aria-pressed]');
export const questionRows = (page: Page) => page.locator('app-question-column app-question-card');

export async function chooseLabel(page: Page, name: string): Promise<void> {
  await button(page, '选择标签').click();
  // `hasText` also matches a part, and the click needs exactly one row, so the name must not occur
  // in two labels.
  await labelRows(page).filter({ hasText: name }).click();
}

/** Opens the label page, for a user who has labels already. */
export async function manageLabels(page: Page): Promise<void> {
  await button(page, '选择标签').click();
  await page.getByRole('button', { name: '管理维护' }).click();
}
