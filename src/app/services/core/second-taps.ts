/** Two taps so close to each other are the halves of a double tap. */
const DOUBLE_TAP = { ms: 700, px: 30 };
/** Sooner than any finger comes the browser's own click, on the field of a tapped label. */
const FINGER_MS = 50;
const CONTROLS = 'a, button, label, .ion-activatable';
/** These follow the finger and wait for no click. */
const FOLLOWERS = 'ion-range, ion-segment, ion-toggle';
const PRESS = ['pointerdown', 'touchstart', 'mousedown', 'pointerup'] as const;

interface Tap {
  ms: number;
  x: number;
  y: number;
  control: Element;
  words: string;
  /** What this screen held besides. The next row's bin may take the place of the tapped one. */
  others: WeakSet<Element>;
}

/**
 * Has the second half of a double tap count only for what the first has hit. Many people tap twice, or again because
 * nothing has happened yet, and would press what has come in its place: a button beneath a sheet that has closed, or one
 * of a screen that opens.
 */
export function guardSecondTaps(): void {
  let last: Tap | undefined;
  const isStray = (tap: Tap) => !!last && isNear(tap, last) && !isSame(tap, last) && !isInPlace(last);

  const onClick = (event: PointerEvent) => {
    // A key and the app itself click without a count.
    if (!event.detail) return;
    const tap = tapOf(event);
    if (last && isNear(tap, last) && tap.ms - last.ms < FINGER_MS) return;
    if (isStray(tap) && isHalfOfDouble(event)) {
      // It doesn't become the last one, so whoever goes on tapping soon gets through.
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    last = tap;
  };
  window.addEventListener('click', onClick, { capture: true });

  // Decided once for the whole press, which may outlast the time of a double tap.
  let isHeldBack = false;
  const options = { capture: true, passive: true };
  const onPointerDown = (event: PointerEvent) =>
    (isHeldBack = !!(event.target as Element).closest(FOLLOWERS) && isStray(tapOf(event)));
  window.addEventListener('pointerdown', onPointerDown, options);
  for (const part of PRESS)
    window.addEventListener(part, (event) => isHeldBack && event.stopImmediatePropagation(), options);
}

function tapOf({ target, timeStamp: ms, clientX: x, clientY: y }: MouseEvent): Tap {
  const control = (target as Element).closest(CONTROLS);
  const screen = control?.closest('.ion-page') ?? document;
  const others = new WeakSet(control ? [...screen.querySelectorAll(control.localName)] : []);
  return { ms, x, y, control: control ?? (target as Element), words: control ? wordsOf(control) : '', others };
}

/** Whether what this has hit is still there. Then the next tap was meant for its neighbour. */
function isInPlace({ x, y, control }: Tap): boolean {
  const there = document.elementFromPoint(x, y);
  return (there?.closest(CONTROLS) ?? there) === control;
}

/** What a control says, and in which dialog: there a button of the same name does something else. */
function wordsOf(control: Element): string {
  const name = control.getAttribute('aria-label') ?? control.textContent.trim();
  const dialog = control.closest('[role="dialog"]');
  return name && [control.localName, name, dialog?.getAttribute('aria-label')].join();
}

function isNear(tap: Tap, last: Tap): boolean {
  return tap.ms - last.ms < DOUBLE_TAP.ms && Math.hypot(tap.x - last.x, tap.y - last.y) < DOUBLE_TAP.px;
}

/** A control may be drawn anew after each tap, and the arrow back is another one on each page. */
function isSame(tap: Tap, last: Tap): boolean {
  return tap.control === last.control || (!!tap.words && tap.words === last.words && !last.others.has(tap.control));
}

/** A mouse is quick and exact, so there only what the browser itself calls a double click is one. */
function isHalfOfDouble({ pointerType, detail }: PointerEvent): boolean {
  return pointerType !== 'mouse' || detail > 1;
}
