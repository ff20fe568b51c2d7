import { refuse, spendPress } from '../../windows/press';

/**
 * What a mouse learns by hovering, a finger learns by resting, and a key by arriving: the tip of what is there, on a slip of
 * paper. Of a grey button mouse and finger learn it by a press.
 */

const REST_MS = 450;
/** A finger that moves farther drags or scrolls. */
const SLACK = 10;
const EDGE = 8;
const FINGER = 28;
/** It goes by itself once it has been read: nobody may touch the screen for a long while. */
const LEAST_MS = 4000;
const LETTER_MS = 70;

let slip: HTMLElement | undefined;
let reading = 0;

/** Above a point; or below a `foot`, where that leaves room. */
function showSlip(text: string, x: number, y: number, foot = Number.POSITIVE_INFINITY): void {
  slip ??= document.createElement('div');
  slip.className = 'toast touchtip';
  slip.textContent = text;
  document.body.append(slip);
  const { offsetWidth: w, offsetHeight: h } = slip;
  const above = y - FINGER - h;
  slip.style.left = `${Math.max(EDGE, Math.min(innerWidth - EDGE - w, x - w / 2))}px`;
  const lowest = innerHeight - EDGE - h;
  slip.style.top = `${foot + EDGE <= lowest ? foot + EDGE : above >= EDGE ? above : Math.min(lowest, y + FINGER)}px`;
  clearTimeout(reading);
  reading = window.setTimeout(() => slip?.remove(), Math.max(LEAST_MS, LETTER_MS * text.length));
}

/** Drawings have their words in an element of their own. */
const TOLD = '[title], :has(> title)';
const tipOf = (about: Element | null): string | null | undefined =>
  about?.getAttribute('title') ?? about?.querySelector(':scope > title')?.textContent;

const greyAt = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('button:disabled') : null;

/** `answers`: a grey button has said itself why it can't be pressed. */
export function tipsByTouch(answers: (grey: HTMLElement) => boolean): void {
  let rest = 0;
  let from = { id: 0, x: 0, y: 0, at: 0 };
  /** The press has shown a tip: lifting the finger doesn't press the button as well. */
  let told = false;
  /** Whose tip it is. */
  let about: Element | null = null;
  /** It hears no click. */
  let grey: HTMLElement | null = null;
  const leave = (): void => clearTimeout(rest);
  /** The finger was after something else: a tip that has come meanwhile goes again. */
  const drop = (): void => {
    leave();
    grey = null;
    slip?.remove();
  };

  addEventListener(
    'pointerdown',
    ({ pointerId: id, pointerType, button, target, clientX: x, clientY: y, timeStamp: at }) => {
      drop();
      told = false;
      from = { id, x, y, at };
      // Only the main button of a mouse presses.
      grey = button ? null : greyAt(target);
      about = target instanceof Element ? target.closest(TOLD) : null;
      const tip = tipOf(about);
      if (pointerType === 'mouse' || !tip) return;
      rest = window.setTimeout(() => {
        told = true;
        showSlip(tip, x, y);
      }, REST_MS);
    },
    { capture: true, passive: true },
  );
  // Whoever uses the press at once is played with: a finger that rests there asks nothing.
  addEventListener('pointerdown', ({ defaultPrevented }) => {
    if (defaultPrevented) leave();
  });
  addEventListener(
    'pointermove',
    ({ pointerId, pointerType, target, clientX, clientY }) => {
      // The other hand moves the picture meanwhile.
      if (pointerId !== from.id) return;
      // A finger covers what it asks about; the mouse lies beside it and may move.
      const stays =
        pointerType === 'mouse'
          ? target instanceof Node && (grey ?? about)?.contains(target) === true
          : Math.hypot(clientX - from.x, clientY - from.y) <= SLACK;
      if (!stays) drop();
    },
    { passive: true },
  );
  // A list that rolls away under the finger takes it along.
  addEventListener(
    'scroll',
    ({ target }) => {
      if (about && target instanceof Node && target.contains(about)) drop();
    },
    { capture: true, passive: true },
  );
  for (const end of ['pointerup', 'pointercancel'] as const) {
    addEventListener(end, ({ timeStamp }) => {
      leave();
      // A page that hung hears of a short tap late: what counts is how long the finger lay there.
      if (!told || timeStamp - from.at >= REST_MS) return;
      told = false;
      slip?.remove();
    });
  }
  addEventListener('pointerup', ({ target, clientX: x, clientY: y }) => {
    const pressed = grey;
    grey = null;
    if (!pressed || pressed !== greyAt(target) || told) return;
    // Its answer may wake it, or put another button in its place: that one hears a click after all.
    spendPress();
    if (answers(pressed)) return;
    // What is chosen already isn't grey.
    if (!pressed.matches('.on')) refuse(pressed);
    const tip = tipOf(about);
    if (tip) showSlip(tip, x, y);
  });
  addEventListener(
    'click',
    (event) => {
      if (!told) return;
      told = false;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true },
  );
  // Whoever goes from button to button by Tab has neither.
  addEventListener('keyup', ({ key }) => {
    if (key !== 'Tab') return;
    drop();
    const focused = document.activeElement;
    const tip = tipOf(focused);
    if (!focused || !tip) return;
    const { left, top, width, bottom } = focused.getBoundingClientRect();
    // What a button is about stands above it.
    showSlip(tip, left + width / 2, top, bottom);
  });
  // The browser's own menu would lie over the slip.
  addEventListener('contextmenu', (event) => {
    if (told) event.preventDefault();
  });
}
