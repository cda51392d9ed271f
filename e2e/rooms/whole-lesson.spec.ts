/*
 * Takes paid lessons through silent lines, reloads, server stops and a crash, and checks after
 * each fault that both pages agree again. Her page and his have a line of their own, so one side
 * can be cut off while the other goes on. For a comparison, sheetOf reads the drawing and document
 * and secondsOn the clock; expectAlike repeats this until the pages match and records how long it
 * took. The marks stay on one board from step to step, so adding or removing a stroke shifts the
 * counts expected after it. Two shorter tests cover getting in over a silent or a slow line.
 */
import { setTimeout } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { spendAll, walletOf } from '../support/asking';
import { LYING_PHONE, documentShown, drawStroke, hook } from '../support/board';
import { questionOf, uploadQuestionPhoto } from '../support/dispatch';
import { PEOPLE, expect, expectToast, test } from '../support/fixtures';
import type { VisitOptions } from '../support/fixtures';
import { TABLET, exitRoom, expectMeeting, meet, openWithCamera, ring, roomOf, time } from '../support/lesson';
import { button, press } from '../support/screen';
import { dropRequests } from '../support/weak-line';

/** How soon both are to see the same again, and what a busy machine may add. What heals by itself takes longer. */
const SOON_MS = 3000;
const MACHINE_LOAD_MS = 12_000;
/** How soon one gets in whose line takes 2.5 s each way. */
const SLOW_MS = 15_000;
/** After this long both ends of a dead line have noticed. */
const SILENCE_MS = 15_000;
/** Two clocks that differ by less only have a line between them. */
const TOLERATED_SECONDS = 2;
/**
 * Matches the request for a single question by its number, not longer paths below it.
 */
const RECORD = /\/velko\/questions\/\d+$/;

const LYING_TABLET: VisitOptions = { ...TABLET, viewport: { width: 1180, height: 820 } };
const { secondPupil: pupil, teacher } = PEOPLE;
/** An alert above it takes away its role. */
const panel = (page: Page) => page.getByText('评价打分');

/** The drawing from the bottom up, with each mark's place on the document's page, and how the document is. */
function sheetOf(page: Page, isOnPage: boolean) {
  return page.evaluate(async (isOnPage) => {
    // Throws if there is no document view, for instance during a reload. Inside expectAlike that
    // just leads to another try.
    const view = document.querySelector<HTMLElement>('app-tutor app-document-view')!;
    const [picture, screenWidth] = [
      view.querySelector('img'),
      getComputedStyle(view).getPropertyValue('--screen-width'),
    ];
    const [top, left, width] = [view.style.marginTop, view.style.marginLeft, view.style.width].map(parseFloat);
    const marks = (await workbench.sketchpad()).GLOBAL_CANVAS!.getObjects().map((object) => {
      const { x, y } = object.getCenterPoint();
      // Percent of the page's width.
      const place = isOnPage ? [(x - left) / width, (y - top) / width].map((part) => part * 100) : [];
      return { id: object.id, place };
    });
    // Width against the screen without its two margins, to one decimal: with a screen of 400, a
    // margin of 20 and a width of 396 it is 396 / 360, so 1.1.
    const zoom = Math.round((10 * width) / (parseFloat(screenWidth) - 2 * left)) / 10;
    return { marks, document: { isShown: !view.hidden, url: picture?.src, turn: picture?.style.transform, zoom } };
  }, isOnPage);
}

function eraseFirst(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const sketchpad = await workbench.sketchpad();
    // The eraser acts on the selected mark, so the bottom one is selected first. The brush is
    // restored afterwards because later steps draw again.
    sketchpad.GLOBAL_CANVAS!.setActiveObject(sketchpad.GLOBAL_CANVAS!.getObjects()[0]);
    sketchpad.onEvent({ code: 'eraser' });
    sketchpad.onEvent({ code: 'brush' });
  });
}

async function secondsOn(page: Page): Promise<number | string> {
  const text = (await time(page).textContent()) ?? '';
  // For 1分5秒 this gives 65. A text such as 暂停 or 审题(12) matches nothing and is returned as it is.
  // 0秒 gives the number 0, since the captured '0' is a non-empty string.
  const [, minutes = 0, seconds] = /^(?:(\d+)分)?(\d+)秒$/.exec(text) ?? [];
  return seconds ? Number(minutes) * 60 + Number(seconds) : text;
}

const ROADS: [string, VisitOptions, VisitOptions, 'money' | 'exit'][] = [
  ['her phone, his tablet, until her money runs out', LYING_PHONE, TABLET, 'money'],
  ['her tablet, his phone, until he leaves while she is away', LYING_TABLET, LYING_PHONE, 'exit'],
];

for (const whose of ['her', 'his'])
  test(`both get in although ${whose} line is silent when he takes it`, async ({ user, server, newLine }) => {
    const line = await newLine();
    // Only the page whose line is to fail goes through it; the other one connects directly.
    const [hers, his] = ['her', 'his'].map((name) => (name === whose ? { baseURL: line.url } : {}));
    const both = await ring(user, server, {}, pupil, hers, { ...TABLET, ...his });
    line.fallSilent();
    await button(both.he, '抢 答').click();
    // His request is the last thing that comes through.
    if (whose === 'his') await server.ok(teacher.id, 'POST /velko/questions/grab', { id: both.id });
    // Only the cut-off page has its time wound on, so that its waits and retries run out while the
    // line is still silent.
    await (whose === 'his' ? both.he : both.she).clock.runFor(20_000);
    line.comeBack();
    await expectMeeting(both);
  });

test('a room on a slow line says that it connects, and soon does', async ({ user, server, newLine }, testInfo) => {
  const line = await newLine();
  const both = await ring(user, server, {}, pupil, { baseURL: line.url });
  line.slowDown(2500);
  await button(both.he, '抢 答').click();
  const note = both.she.getByText('正在连接...');
  // The note has to be seen first, or its absence below would pass before it had ever appeared.
  await expect(note).toBeVisible();
  const start = Date.now();
  await expect(note).toHaveCount(0);
  const ms = Date.now() - start;
  testInfo.annotations.push({ type: 'a slow line', description: `${ms} ms` });
  // 15 s and 12 s make a limit of 27 s. A soft check reports an excess but lets the test go on to
  // the stroke.
  expect.soft(ms).toBeLessThan(SLOW_MS + MACHINE_LOAD_MS);
  await drawStroke(both.he, hook(200, 100));
  await expect.poll(async () => (await sheetOf(both.she, false)).marks.length).toBe(1);
});

for (const [road, hers, his, ending] of ROADS)
  test(`a whole lesson, ${road}`, async ({ user, server, newLine }, testInfo) => {
    const lines = [await newLine(), await newLine()];
    const imgUrl = await uploadQuestionPhoto(server, pupil);
    const visits = [hers, his].map((visit, index) => ({ ...visit, baseURL: lines[index].url }));
    const { she, he, id } = await meet(user, server, { imgUrl, batch: '1' }, pupil, visits[0], visits[1]);
    const both = [she, he];
    let isOnPage = false;
    const { usable } = await walletOf(server, pupil);

    /** Board, document and clock, within 3 s of the line's return. */
    async function expectAlike(after: string, count: number, since = Date.now()): Promise<void> {
      await expect(async () => {
        const [hers, his] = await Promise.all(both.map((page) => sheetOf(page, isOnPage)));
        expect(hers.document).toEqual(his.document);
        expect(hers.marks).toHaveLength(count);
        // With 0 digits two places may differ by less than half a percent of the page's width. Ids
        // and order must be equal.
        const sameSpot = (place: number[]) => place.map((part): unknown => expect.closeTo(part, 0));
        expect(hers.marks).toEqual(his.marks.map(({ id, place }) => ({ id, place: sameSpot(place) })));
        const [herTime, hisTime] = await Promise.all(both.map(secondsOn));
        // A text means that a clock is paused or in review. Then both must show the same, except
        // while his shows the 审题 countdown, when hers may show anything.
        if (typeof herTime === 'string' || typeof hisTime === 'string') {
          if (!String(hisTime).startsWith('审题')) expect(herTime).toBe(hisTime);
        } else expect(Math.abs(herTime - hisTime)).toBeLessThanOrEqual(TOLERATED_SECONDS);
      }).toPass({ intervals: [100], timeout: 40_000 });
      const ms = Date.now() - since;
      testInfo.annotations.push({ type: after, description: `${ms} ms` });
      // The soft limit is 3 s plus 12 s. Pages that don't agree at all within 40 s fail hard in
      // the block above.
      expect.soft(ms, after).toBeLessThan(SOON_MS + MACHINE_LOAD_MS);
    }

    async function review(): Promise<void> {
      // On a busy machine it may be over by now.
      await expect(time(he)).toHaveText(/审题\(\d+\)|秒/);
      // Jumps over the rest of the countdown on his page, whose clock governs the start.
      if ((await time(he).textContent())?.includes('审题')) await he.clock.fastForward(30_000);
    }

    await drawStroke(she, hook(200, 100));
    await drawStroke(he, hook(300, 120));
    await expectAlike('the start', 2);

    // The page that loads the question late is hers on the road that ends with the money and his
    // on the other.
    const late = ending === 'money' ? 0 : 1;
    const fault = await dropRequests(both[late], RECORD);
    await both[late].reload();
    // The reload must have run into the dropped request before the other side shows the document
    // and draws, or the record wouldn't be late.
    await fault.met;
    await press(both[1 - late], '显示文档');
    await drawStroke(both[1 - late], hook(250, 150));
    await fault.mend();
    await expectAlike('a late record', 3);
    await documentShown(she, he);

    await press(both[late], '旋转');
    await press(both[late], '放大');
    // The board is empty after the turn and zoom, so the counts start again from 0.
    await expectAlike('a zoom', 0);
    // What was drawn before lay beside the document.
    isOnPage = true;
    // The first mark on the page itself. With one more from each side while his line is silent,
    // the next count is 3.
    await drawStroke(she, hook(200, 100));

    lines[1].fallSilent();
    await review();
    await drawStroke(he, hook(350, 120));
    await drawStroke(she, hook(400, 140));
    lines[1].comeBack();
    await expectAlike('a start over a dead line', 3);
    await expect(time(she)).toHaveText(/秒$/);
    await expect(time(he)).toHaveText(/秒$/);

    await she.reload();
    await expectAlike('her reload', 3);
    await he.reload();
    await expectAlike('his reload', 3);
    await review();
    await expectAlike('his second review', 3);

    for (const [index, page] of both.entries()) {
      const other = both[1 - index];
      lines[index].fallSilent();
      // Two marks are drawn and one is erased, so each round adds one: 3 becomes 4, then 5.
      await drawStroke(page, hook(200, 180));
      await drawStroke(other, hook(450, 180));
      await eraseFirst(other);
      // This is real time, unlike the page clocks, because the server's end of the line has to
      // notice the silence as well.
      await setTimeout(SILENCE_MS);
      lines[index].comeBack();
      await expectAlike(`15 s on a dead line, ${index}`, 4 + index);
    }

    await server.stop();
    // Drawn while there is no server, so each page has to keep its mark and deliver it later: 5
    // and 2 make 7.
    for (const page of both) await drawStroke(page, hook(500, 100));
    await server.start();
    await expectAlike('a restart', 7);

    for (const line of lines) line.fallSilent();
    for (const page of both) {
      await drawStroke(page, hook(500, 200));
      // Both pages jump ahead by the same 120,000 ms that are given to the crash below.
      await page.clock.fastForward(120_000);
    }
    await server.crash(120_000);
    for (const line of lines) line.comeBack();
    await expectAlike('two minutes', 9);

    lines[0].fallSilent();
    await time(he).click();
    // His own clock must stop at once, without an answer from her. She learns of the pause only
    // when her line returns.
    await expect(time(he)).toHaveText('暂停');
    lines[0].comeBack();
    await expectAlike('a pause over a dead line', 9);
    await time(he).click();
    await expect(time(she)).toHaveText(/秒$/);

    if (ending === 'money') {
      await spendAll(server, pupil);
      // The wait begins before a minute is passed. Once both pages show the message, the race
      // yields an array, which is truthy; the 10 s timer yields undefined, so another minute is
      // passed. After 120 s without the message the wait rejects and the test fails.
      const told = Promise.all(both.map((page) => page.getByText('余额不足').first().waitFor({ timeout: 120_000 })));
      // What no other question could take may still pay for a minute.
      do server.passMinute();
      while (!(await Promise.race([told, setTimeout(10_000)])));
    } else {
      // He leaves while her line is silent and her page has moved on by 30 s, so she must find out
      // after the line returns.
      lines[0].fallSilent();
      await she.clock.fastForward(30_000);
      await exitRoom(he);
      lines[0].comeBack();
      await expectToast(she, '对方离开');
    }
    await expect(panel(she)).toBeVisible();
    // The rating is still owed after a reload, so the panel has to come back.
    await she.reload();
    await expect(panel(she)).toBeVisible();

    // The same pupil opens the lesson on another device, which takes it over: her first page is
    // told so and loses the room, and the rating is given on the second.
    const query = new URLSearchParams({ roomId: `A${id}`, type: 'answer', key: id, initiator: '0' });
    const second = await openWithCamera(user, pupil, { ...LYING_PHONE, path: `/#/tutor?${query}` });
    await expectToast(she, '您已在其他设备上进入答疑');
    await expect(roomOf(she)).toHaveCount(0);
    await press(second, '提交评价');
    for (const page of [second, he]) await expect(roomOf(page)).toHaveCount(0);
    await expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ state: '4', answererStars: 5 });
    // Only a lower balance is asked for, since the number of paid minutes differs from run to run.
    expect((await walletOf(server, pupil)).usable).toBeLessThan(usable);
  });
