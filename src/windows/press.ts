/**
 * Which press counts, for city, windows and rooms. What only shows something counts from the first moment in which it is seen.
 * What costs something or is for good must have been meant: it doesn't count while the finger may still have been after what
 * lay there before, nor as the answer to a question whose words couldn't be read yet. A refused press shows it. So does one on a
 * button that waits for the server.
 */

/** For so long a press may have been meant for the button that lay there before, or for what a card has covered. */
const MOMENT_MS = 350;
/** A question is read, and so is what has come where he pressed a moment ago. */
export const READ_MS = 600;
/** Whoever presses again after he has seen the refusal means it; later it is another press. */
const AGAIN_MS = { from: 300, to: 3000 } as const;
const LOOK_EVERY_MS = 100;
/** A busy page hears of a press late. */
const KEPT_MS = 2000;
/** A click that comes later isn't part of the press before it. */
const CLICK_MS = 1000;
/** A quick answer needs no sign that it is waited for. */
const WAITS_MS = 400;
/** A button that gives way a little is still the same. */
const SLACK = 12;
const BUTTONS = 'button, a, [role=button], [data-act], .toast.act';
const REFUSED = 'refused';

type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

interface Standing {
  readonly deed: string;
  readonly box: Box;
}

interface Look {
  /** On screen since then; endless until its picture has been drawn. */
  since: number;
  readonly buttons: readonly Standing[];
}

/** What the finger went down on. */
interface Press extends Standing {
  readonly at: number;
  /** Milliseconds for which the button had been there. */
  shown: number;
  /** The same since another one had lain there; endless over bare ground. */
  alone: number;
  /** He had just pressed something else in this place. */
  readonly follows: boolean;
  /** The click after it belongs to nothing else: it was for the ground, or has closed what it was on. */
  spent: boolean;
}

const looks: Look[] = [];
let lookedAt = Number.NEGATIVE_INFINITY;
/** When the player last scrolled. */
let scrolledAt = Number.NEGATIVE_INFINITY;
let press: Press | null = null;
let refused = { deed: '', at: Number.NEGATIVE_INFINITY };
/** The button whose action runs now. */
let acting = '';
/** Since when buttons wait for the server's answer. */
const waiting = new Map<string, number>();

const holds = ({ left, right, top, bottom }: Box, x: number, y: number, slack = 0): boolean =>
  x > left - slack && x < right + slack && y > top - slack && y < bottom + slack;

/** Of three parts of a value the last is what a switch goes on to: `city:ground:mode`. */
const SWITCH = /^([^:]+:[^:]+):[^:]+$/;

/**
 * What it does. The value of a plus or a minus goes on with each press: those are known by their sign, and a switch by all but
 * its last part.
 */
function deedOf({ attributes, textContent }: Element): string {
  const text = textContent ?? '';
  let deed = '';
  for (const { name, value } of attributes) {
    if (name.startsWith('data-')) deed += `${name}=${text.length === 1 ? text : value.replace(SWITCH, '$1')} `;
  }
  // Only a count or a clock on it may change.
  return deed || text.replace(/\d+/g, '');
}

/** Its question is gone by the time that it waits. */
const orderOf = (deed: string): string => deed.replace('data-sure= ', '');

/** What the running action asks of the server: until it is answered, its button waits. */
export function awaitAnswer(answer: Promise<unknown>): void {
  const order = acting;
  if (!order) return;
  waiting.set(order, performance.now());
  void answer.then(() => waiting.delete(order));
}

function showWaiting(button: Element, deed: string, now: number): void {
  const waits = now - (waiting.get(orderOf(deed)) ?? now) > WAITS_MS;
  if (waits === button.hasAttribute('aria-busy')) return;
  if (waits) button.setAttribute('aria-busy', 'true');
  else button.removeAttribute('aria-busy');
}

const buttonAt = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(BUTTONS) : null;

/**
 * At the end of a frame, when the page is laid out as it will be seen: a slow device shows it only as the next one begins. Of
 * buttons that something covers nobody knows.
 */
export function lookAtButtons(began: number, now: number): void {
  const last = looks.at(-1);
  if (last) last.since = Math.min(last.since, began);
  if (now - lookedAt < LOOK_EVERY_MS) return;
  lookedAt = now;
  const buttons: Standing[] = [];
  for (const button of document.querySelectorAll(BUTTONS)) {
    const box = button.getBoundingClientRect();
    if (box.width === 0) continue;
    const deed = deedOf(button);
    showWaiting(button, deed, now);
    const top = document.elementFromPoint((box.left + box.right) / 2, (box.top + box.bottom) / 2);
    if (top && buttonAt(top) === button) buttons.push({ deed, box });
  }
  looks.push({ since: Number.POSITIVE_INFINITY, buttons });
  while ((looks[1]?.since ?? now) < now - KEPT_MS) looks.shift();
}

/** He moves the buttons himself, and so does the list that rolls on after his finger: where they stood says nothing any more. */
export function noteScroll({ type, timeStamp }: Event): void {
  if (type === 'scroll') {
    if (timeStamp - scrolledAt > MOMENT_MS) return;
    looks.length = 0;
  }
  scrolledAt = timeStamp;
}

/** How long a button has been in a place, and how long no other one has. */
function timesOf(deed: string, { clientX: x, clientY: y, timeStamp }: PointerEvent): Pick<Press, 'shown' | 'alone'> {
  let shown = Number.POSITIVE_INFINITY;
  let until = timeStamp;
  for (const { since, buttons } of looks.filter((look) => look.since <= timeStamp).reverse()) {
    if (!buttons.some((one) => one.deed === deed && holds(one.box, x, y, SLACK))) {
      shown = Math.min(shown, timeStamp - until);
      if (buttons.some(({ box }) => holds(box, x, y))) return { shown, alone: timeStamp - until };
    }
    until = since;
  }
  return { shown, alone: Number.POSITIVE_INFINITY };
}

/** A finger or the mouse goes down. */
export function notePress(event: PointerEvent): void {
  const { target, clientX: x, clientY: y, timeStamp: at } = event;
  const button = buttonAt(target);
  const deed = button ? deedOf(button) : '';
  const box = button?.getBoundingClientRect() ?? {
    left: x - SLACK,
    right: x + SLACK,
    top: y - SLACK,
    bottom: y + SLACK,
  };
  const follows =
    press !== null && (press.deed !== deed || press.follows) && at - press.at < KEPT_MS && holds(press.box, x, y);
  press = { deed, box, at, ...timesOf(deed, event), follows, spent: target instanceof HTMLCanvasElement };
}

/** It has closed what it went down on: what lies below gets no click of it. */
export function spendPress(): void {
  if (press) press.spent = true;
}

/** A button that was here a moment ago has gone by itself, and the press on the ground is for it; asked before it is noted. */
export function wasForButton({ clientX: x, clientY: y, timeStamp }: PointerEvent): boolean {
  // What he has just closed himself is gone for him, too.
  if (press && timeStamp - press.at < CLICK_MS) return false;
  return looks.some(({ since, buttons }, i) => {
    const until = looks[i + 1]?.since ?? timeStamp;
    return since <= timeStamp && until > timeStamp - MOMENT_MS && buttons.some(({ box }) => holds(box, x, y));
  });
}

/** False for a click that belongs to the press before it, and not to what has come under the finger since. */
export function noteClick({ detail, target, timeStamp }: MouseEvent): boolean {
  // Keys and scripts click without a pointer: their clicks carry no count.
  if (detail === 0) press = null;
  if (!press || timeStamp - press.at > CLICK_MS) return true;
  if (press.spent) return target instanceof HTMLCanvasElement;
  const button = buttonAt(target);
  if (button && deedOf(button) !== press.deed) press.shown = press.alone = 0;
  return true;
}

function isMeant({ deed, at, shown, alone, follows }: Press, answers: boolean, auto: boolean): boolean {
  const since = at - refused.at;
  if (refused.deed === deed && since > AGAIN_MS.from && since < AGAIN_MS.to) return true;
  if (answers || follows) return shown >= READ_MS;
  return (auto ? shown : alone) >= MOMENT_MS;
}

/** Shows that a press didn't count. */
export function refuse(button: Element): void {
  button.classList.remove(REFUSED);
  // The movement begins anew only for a new style.
  button.getBoundingClientRect();
  button.classList.add(REFUSED);
  button.addEventListener('animationend', () => button.classList.remove(REFUSED), { once: true });
}

/**
 * Every door through which buttons act asks here first. `data-sure` marks a button that answers a question, `data-auto` a card
 * that has opened by itself.
 */
export function pressCounts(button: Element, costs = false): boolean {
  const answers = button.hasAttribute('data-sure');
  const order = orderOf(deedOf(button));
  const meant = !press || !(costs || answers) || isMeant(press, answers, button.closest('[data-auto]') !== null);
  if (meant && !waiting.has(order)) {
    acting = order;
    setTimeout(() => {
      acting = '';
    });
    return true;
  }
  if (press && !meant) refused = press;
  refuse(button);
  return false;
}
