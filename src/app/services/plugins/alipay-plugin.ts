import { registerPlugin } from '@capacitor/core';

const AlipayPlugin = registerPlugin<{ pay(options: { order: string }): Promise<unknown> }>('AlipayPlugin');

/** The shell's way into the Alipay app. A payment rejects when it fails, as all do outside the shell. */
export const Alipay = {
  /** Settles when the user is back from Alipay. `order` is the order text that the server has signed. */
  pay: (order: string) => AlipayPlugin.pay({ order }),
};
