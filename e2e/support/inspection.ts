import type { Page } from '@playwright/test';
import axe from 'axe-core';

const WCAG_21_AA = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'];

/** Waits until the pictures on screen have arrived and nothing slides or fades any more. */
export async function standStill(page: Page): Promise<void> {
  await page.waitForFunction(() => {
    const isPassing = (move: Animation) => move.playState === 'running' && move.effect?.getTiming().iterations === 1;
    // The browser fetches a lazy picture only once it comes into view.
    const isOnScreen = (image: HTMLImageElement) => {
      const { top, right, bottom, left } = image.getBoundingClientRect();
      return image.checkVisibility() && right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
    };
    const isAwaited = (image: HTMLImageElement) => !image.complete && (image.loading !== 'lazy' || isOnScreen(image));
    const isEntering = document.querySelector('.ion-page-invisible');
    // A modal slides within its own shadow tree, which the document knows nothing of.
    const trees = [document, ...[...document.querySelectorAll('ion-modal')].flatMap((modal) => modal.shadowRoot ?? [])];
    const isMoving = trees.some((tree) => tree.getAnimations().some(isPassing));
    return !isEntering && !isMoving && ![...document.images].some(isAwaited);
  });
}

/** The window, pages and scroll areas that are wider than their place. */
export function sidewaysOverflow(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    // A board is as wide as its document.
    const frames = [...document.querySelectorAll('html, .ion-page, ion-content:not([scroll-x], [scrollx])')];
    return frames
      .filter((frame) => frame.checkVisibility())
      .filter((frame) => {
        const { scrollWidth, clientWidth } = frame.shadowRoot?.querySelector('.inner-scroll') ?? frame;
        return scrollWidth > clientWidth + 1;
      })
      .map((frame) => `${frame.parentElement?.localName} > ${frame.localName}`);
  });
}

/** What keeps somebody with a screen reader or weak eyes from using the screen. */
export async function accessibilityFindings(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  return page.evaluate(async (tags) => {
    const checker: typeof axe = Reflect.get(window, 'axe');
    const { violations } = await checker.run({ runOnly: tags, iframes: false, resultTypes: ['violations'] });
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ target, failureSummary }) => `${id} at ${target}: ${failureSummary}`));
  }, WCAG_21_AA);
}
