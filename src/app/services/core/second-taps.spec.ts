import { beforeAll, describe, expect, it } from 'vitest';
import { guardSecondTaps } from './second-taps';

/** `first` is what stands by then where the tap before has hit; left out, it is the same as here. */
type Hit = [selector: string, ms: number, how?: PointerEventInit & { first?: string }];

const MOUSE = { pointerType: 'mouse' };
const HTML = `
  <button id="ask">开始提问</button>
  <button id="star" aria-label="3星"><i></i></button>
  <label id="row">已读<input type="checkbox"></label>
  <canvas></canvas>
  <div class="ion-page"><button id="back" aria-label="返回"></button></div>
  <div class="ion-page"><button id="back-beneath" aria-label="返回"></button></div>
  <i class="mask" id="upper"></i><i class="mask" id="lower"></i>
  <section role="dialog" aria-label="评价"><button id="send">提 交</button></section>
  <section role="dialog" aria-label="提问"><button id="ask-at-once">开始提问</button></section>`;

let now = 0;

/** Answers which of these taps reach the page. */
function taps(...hits: Hit[]): boolean[] {
  document.body.innerHTML = HTML;
  now += 10_000;
  return hits.map(([selector, ms, { pointerType = 'touch', first = selector, ...how } = {}]) => {
    document.elementFromPoint = () => document.querySelector(first);
    const place = { clientX: 100, clientY: 700 };
    const tap = new MouseEvent('click', { detail: 1, ...place, ...how, bubbles: true, cancelable: true });
    Object.defineProperties(tap, { timeStamp: { value: now + ms }, pointerType: { value: pointerType } });
    let isHeard = false;
    document.body.addEventListener('click', () => (isHeard = true), { once: true });
    document.querySelector(selector)!.dispatchEvent(tap);
    expect(tap.defaultPrevented).toBe(!isHeard);
    return isHeard;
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
    ['on another thing without a name', false, ['#upper', 0], ['#lower', 300]],
    ['after a moment', true, ['#send', 0], ['#ask', 701]],
    ['elsewhere', true, ['#send', 0], ['#ask', 100, { clientX: 134 }]],
    ['by a mouse that clicks quickly', true, ['#send', 0, MOUSE], ['#ask', 100, MOUSE]],
    ['by a key or the app', true, ['#send', 0], ['#ask', 100, { pointerType: '', detail: 0 }]],
    ['on the same button', true, ['#star', 0], ['#star i', 100]],
    ['on its neighbour', true, ['#star', 0], ['#send', 100, { first: '#star i' }]],
    ['on a canvas', true, ['canvas', 0], ['canvas', 100]],
    ['on the arrow of the page beneath', true, ['#back', 0], ['#back-beneath', 100]],
    ["by the browser, on a label's field", true, ['#row', 0], ['#ask', 0]],
  ])('%s counts: %s', (_, counts, first, second) => {
    expect(taps(first, second)).toEqual([true, counts]);
  });

  it('gets through in the end for who taps on and on', () => {
    expect(taps(['#send', 0], ['#ask', 300], ['#ask', 600], ['#ask', 900], ['#ask', 1000])).toEqual([
      ...[true, false, false],
      ...[true, true],
    ]);
  });
});
