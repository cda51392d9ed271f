import type { BrowserContextOptions } from '@playwright/test';

const android = (mobile: string) =>
  `Mozilla/5.0 (Linux; Android 14; K) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 ${mobile}Safari/537.36`;

/** The app tells its two layouts apart by the word "Mobile" in the user agent. A desktop gets the phone's. */
export const DEVICES = {
  phone: {
    viewport: { width: 390, height: 844 },
    userAgent: android('Mobile '),
    hasTouch: true,
    isMobile: true,
  },
  tablet: { viewport: { width: 1180, height: 820 }, userAgent: android(''), hasTouch: true, isMobile: true },
  desktop: { viewport: { width: 1440, height: 900 } },
} satisfies Record<string, BrowserContextOptions>;

export type Screen = keyof typeof DEVICES;
export type Device = Exclude<Screen, 'desktop'>;
