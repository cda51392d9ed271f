import type { Page } from '@playwright/test';
import { answerAlert } from './screen';

/** Answers the simulated payment, and then says that it went well. */
export async function payInSimulation(page: Page, button: '模拟付款' | '放弃' = '模拟付款'): Promise<void> {
  await answerAlert(page, { header: '模拟支付', message: '本地演示，不会扣款' }, button);
  await answerAlert(page, { header: '支付确认', message: '支付过程是否顺利?' }, '支付成功');
}
