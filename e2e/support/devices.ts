import type { BrowserContextOptions } from '@playwright/test';

const android = (mobile: string) =>
  `Mozilla/5.0 (Linux; Android 14; K) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 ${mobile}Safari/537.36`;

/** The two layouts. The app tells them apart by the word "Mobile" in the user agent. */
export const DEVICES = {
  phone: {
    viewport: { width: 390, height: 844 },
    userAgent: android('Mobile '),
    hasTouch: true,
    isMobile: true,
  },
  tablet: { viewport: { width: 1180, height: 820 }, userAgent: android(''), hasTouch: true, isMobile: true },
} satisfies Record<string, BrowserContextOptions>;

export type Device = keyof typeof DEVICES;
