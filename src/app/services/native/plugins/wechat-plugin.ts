import { registerPlugin } from '@capacitor/core';

/** A link card for WeChat. */
export interface WechatShareData {
  message: {
    title: string;
    description: string;
    /** The address of the card's picture. */
    thumb: string;
    /** Type 7 is a web page. */
    media: { type: 7; webpageUrl: string };
  };
  /** A chat, the timeline, the favourites. */
  scene: 0 | 1 | 2;
}

interface WechatMethods {
  isInstalled(): Promise<{ installed: boolean }>;
  auth(request: { scope: string; state: string }): Promise<{ code?: string; state?: string }>;
  share(card: WechatShareData): Promise<unknown>;
  sendPaymentRequest(parameters: object): Promise<unknown>;
}

const WechatPlugin = registerPlugin<WechatMethods>('WechatPlugin');

/** The shell's way into the WeChat app. Every call rejects when it fails, as all do outside the shell. */
export const Wechat = {
  isInstalled: async () => (await WechatPlugin.isInstalled()).installed,
  auth: () => authorize(WechatPlugin.auth),
  share: (card: WechatShareData) => WechatPlugin.share(card),
  pay: (parameters: object) => WechatPlugin.sendPaymentRequest(parameters),
};

/** Asks for an authorisation code. One that comes back with another `state` belongs to somebody else's request. */
export async function authorize(ask: WechatMethods['auth']): Promise<{ code: string }> {
  const state = `_${Date.now()}`;
  const answer = await ask({ scope: 'snsapi_userinfo', state });
  if (!answer.code || answer.state !== state) throw new Error('WeChat did not authorise this request');
  return { code: answer.code };
}
