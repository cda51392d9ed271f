import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { MODALS, PAGES } from '@/app.pages';
import type { Device } from './support/devices';
import { PEOPLE, expect, expectRoute, test, topModal } from './support/fixtures';
import { accessibilityFindings, sidewaysOverflow, standStill } from './support/inspection';
import { STOPS, type Row, type Stop } from './support/tour-stops';

/** Set by `npm run tour`: where the screenshots go. */
const FOLDER = process.env['TOUR_FOLDER'];
const DEVICES: Device[] = FOLDER ? ['phone', 'tablet', 'desktop'] : ['phone', 'tablet'];
const ROWS = { ...PAGES, ...MODALS };

/** The plain page that stands in for a screen to come needs no stop of its own. */
function plannedStop(row: Row): Stop | undefined {
  const link = ROWS[row];
  return 'inputs' in link && link.inputs?.['heading'] ? { shows: '这个页面还在建设中' } : undefined;
}

for (const row of Object.keys(ROWS) as Row[]) {
  test(`tour: ${row}`, async ({ server, user, visitor }) => {
    const stop = STOPS[row] ?? plannedStop(row);
    if (!stop) throw new Error(`The tour doesn't know "${row}". Give it a stop in e2e/support/tour-stops.ts.`);

    for (const device of DEVICES) {
      await test.step(device, async () => {
        const options = { device, path: null, permissions: ['camera', 'microphone'], ...stop.visit };
        const page = await (stop.user === null ? visitor(options) : user(stop.user ?? PEOPLE.pupil, options));
        const data = (typeof stop.data === 'function' ? await stop.data(server) : stop.data) ?? {};
        const isModal = row in MODALS || (device === 'tablet' && !!stop.modal);
        await (stop.open ? stop.open(page, server) : isModal ? openModal(page, row, data, stop) : go(page, row, data));

        const screen = isModal ? topModal(page) : page.locator('ion-app');
        const sign = typeof stop.shows === 'function' ? stop.shows(screen) : screen.getByText(stop.shows);
        await expect(sign.filter({ visible: true }).first()).toBeVisible();
        await standStill(page);
        if (FOLDER) await page.screenshot({ path: join(FOLDER, `${row}.${device}.png`) });
        expect.soft(await sidewaysOverflow(page), `overflow on a ${device}`).toEqual([]);
        expect.soft(await accessibilityFindings(page), `accessibility on a ${device}`).toEqual([]);
        await page.context().close();
      });
    }
  });
}

async function go(page: Page, row: Row, data: object): Promise<void> {
  const query = new URLSearchParams(Object.entries(data).map(([name, value]) => [name, String(value)]));
  await page.goto(`/#/${PAGES[row as keyof typeof PAGES].path}?${query}`);
}

async function openModal(page: Page, row: Row, data: object, { modal = 'fullscreen-modal' }: Stop): Promise<void> {
  await page.goto('/');
  await expectRoute(page, /^\/(phone|pad)\//);
  await page.evaluate(
    ([row, data, modal]) => void workbench.links.modal({ ...workbench.PAGES, ...workbench.MODALS }[row], data, modal),
    [row, data, modal] as const,
  );
}
