import { beforeAll, describe, expect, it } from 'vitest';
import { guardSecondTaps } from './second-taps';

/**
 * `first` is what stands by then where the tap before has hit; left out, it is the same as here. `isDrawnAnew`: the page
 * has been since.
 */
type Hit = [selector: string, ms: number, how?: PointerEventInit & { first?: string; isDrawnAnew?: boolean }];

const MOUSE = { pointerType: 'mouse' };
const HTML = `
  <button id="ask">开始提问</button>
  <button id="star" aria-label="3星"><i></i></button>
  <label id="row">已读<input type="checkbox"></label>
  <canvas></canvas>
  <div class="ion-page"><button id="back" aria-label="返回"></button></div>
  <div class="ion-page"><button id="back-beneath" aria-label="返回"></button></div>
  <div class="ion-page">
    <button id="bin" aria-label="删除图片"></button><button id="next-bin" aria-label="删除图片"></button>
    <textarea></textarea><ion-range></ion-range>
  </div>
  <i class="mask" id="upper"></i><i class="mask" id="lower"></i>
  <section role="dialog" aria-label="评价"><button id="send">提 交</button></section>
  <section role="dialog" aria-label="提问"><button id="ask-at-once">开始提问</button></section>`;

let now = 0;

/** Answers whether this event of a tap reaches the page. */
function hit(kind: string, ...[selector, ms, { pointerType = 'touch', first = selector, ...how } = {}]: Hit): boolean {
  document.elementFromPoint = () => document.querySelector(first);
  const place = { clientX: 100, clientY: 700 };
  const event = new MouseEvent(kind, { detail: 1, ...place, ...how, bubbles: true, cancelable: true });
  Object.defineProperties(event, { timeStamp: { value: now + ms }, pointerType: { value: pointerType } });
  let isHeard = false;
  const target = document.querySelector(selector)!;
  target.addEventListener(kind, () => (isHeard = true), { once: true });
  target.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(kind === 'click' && !isHeard);
  return isHeard;
}

function drawPage(): void {
  document.body.innerHTML = HTML;
}

/** Answers which of these taps reach the page. */
function taps(...hits: Hit[]): boolean[] {
  drawPage();
  now += 10_000;
  return hits.map((tap) => {
    if (tap[2]?.isDrawnAnew) drawPage();
    return hit('click', ...tap);
  });
}

describe('the second of two taps', () => {
  beforeAll(guardSecondTaps);

  it.each<[string, boolean, ...Hit[]]>([
    ['on what has come in its place', false, ['#send', 0], ['#ask', 600]],
    ['by a finger that has moved a little', false, ['#send', 0], ['#ask', 300, { clientX: 110, clientY: 690 }]],
    ['by a pen', false, ['#send', 0], ['#ask', 300, { pointerType: 'pen' }]],
    ['in a browser that names no pointer', false, ['#send', 0], ['#ask', 300, { pointerType: '' }]],
    ['of a double click', false, ['#send', 0, MOUSE], ['#ask', 150, { ...MOUSE, detail: 2 }]],
    ['on a button of the same name in a dialog that has opened', false, ['#ask', 0], ['#ask-at-once', 400]],
    ['on a button of the same name beneath a dialog that has closed', false, ['#ask-at-once', 0], ['#ask', 400]],
    ['on the next row’s bin, which has moved up', false, ['#bin', 0], ['#next-bin', 300]],
    ['on another thing without a name', false, ['#upper', 0], ['#lower', 300]],
    ['after a moment', true, ['#send', 0], ['#ask', 701]],
    ['elsewhere', true, ['#send', 0], ['#ask', 100, { clientX: 134 }]],
    ['by a mouse that clicks quickly', true, ['#send', 0, MOUSE], ['#ask', 100, MOUSE]],
    ['by a key or the app', true, ['#send', 0], ['#ask', 100, { pointerType: '', detail: 0 }]],
    ['on the same button', true, ['#star', 0], ['#star i', 100]],
    ['on the same button, drawn anew', true, ['#bin', 0], ['#bin', 300, { isDrawnAnew: true }]],
    ['on the button beside a text field', true, ['textarea', 0], ['#send', 300, { first: 'textarea' }]],
    ['on its neighbour', true, ['#star', 0], ['#send', 100, { first: '#star i' }]],
    ['on a canvas', true, ['canvas', 0], ['canvas', 100]],
    ['on the arrow of the page beneath', true, ['#back', 0], ['#back-beneath', 100]],
    ["by the browser, on a label's field", true, ['#row', 0], ['#ask', 0]],
  ])('%s counts: %s', (_, counts, first, second) => {
    expect(taps(first, second)).toEqual([true, counts]);
  });

  it.each<[string, boolean, first: string, ms: number]>([
    ['that has come in its place', false, '#send', 600],
    ['later', true, '#send', 701],
    ['that was tapped before', true, 'ion-range', 300],
  ])('moves a slider %s: %s', (_, moves, first, ms) => {
    taps([first, 0]);
    const press: [string, number][] = [
      ['pointerdown', 0],
      ['touchstart', 0],
      ['pointerup', 200],
      ['mousedown', 200],
    ];
    expect(press.map(([kind, later]) => hit(kind, 'ion-range', ms + later))).toEqual(press.map(() => moves));
  });

  it('gets through in the end for who taps on and on', () => {
    expect(taps(['#send', 0], ['#ask', 300], ['#ask', 600], ['#ask', 900], ['#ask', 1000])).toEqual([
      ...[true, false, false],
      ...[true, true],
    ]);
  });
});
