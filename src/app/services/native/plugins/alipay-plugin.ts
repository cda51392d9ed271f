import { registerPlugin } from '@capacitor/core';

/** Alipay's own `resultStatus`, or the `code` and `message` of a failed call. */
export interface AlipayOutcome {
  resultStatus?: string;
  code?: string;
  message?: string;
}

const AlipayPlugin = registerPlugin<{ pay(options: { order: string }): Promise<AlipayOutcome> }>('AlipayPlugin');

/** The shell's way into the Alipay app. A payment rejects when it fails, as all do outside the shell. */
export const Alipay = {
  /** Settles when the user is back from Alipay. `order` is the order text that the server has signed. */
  pay: (order: string) => AlipayPlugin.pay({ order }),
};
