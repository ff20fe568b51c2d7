/**
 * Which press counts, for city, windows and rooms. What only shows something counts from the first moment in which it is seen.
 * What costs something or is for good must have been meant: it doesn't count while the finger may still have been after what
 * lay there before, nor as the answer to a question whose words couldn't be read yet. When his own press has changed what stands
 * on a button, such as its price, the next one buys only what he could read since; where it has changed nothing, a quick second
 * tap belongs to the first. A refused press shows it. So does one on a button that waits for the server.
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
  /** What stands on it. */
  readonly says: string;
  readonly box: Box;
}

interface Look {
  /** On screen since then; endless until its picture has been drawn. */
  since: number;
  readonly buttons: readonly Standing[];
}

/** What the finger went down on, or what a key has pressed. */
interface Press extends Standing {
  readonly button: Element | null;
  readonly at: number;
  /** Milliseconds for which the button had been there. */
  shown: number;
  /** The same since another one had lain there; endless over bare ground. */
  alone: number;
  /** He had just pressed something else in this place, or his press has changed what stands on the button. */
  readonly follows: boolean;
  /** A moment ago he has paid by the same button, and nothing on it tells of that: he has tapped twice. */
  readonly twice: boolean;
  counted: boolean;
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
/** What stood on the buttons that he has paid by, and when that was done. */
const paid = new Map<string, { readonly says: string; at: number }>();

const holds = ({ left, right, top, bottom }: Box, x: number, y: number, slack = 0): boolean =>
  x > left - slack && x < right + slack && y > top - slack && y < bottom + slack;

/** Of three parts of a value the last is what a switch goes on to: `city:ground:mode`. */
const SWITCH = /^([^:]+:[^:]+):[^:]+$/;
/** More or less of something. */
const STEP = /^[+−▲▼]$/;

const wordsOf = ({ textContent }: Element): string => textContent ?? '';

/**
 * What it does. The value of a plus or a minus goes on with each press: those are known by their sign, and a switch by all but
 * its last part.
 */
function deedOf(button: Element): string {
  const text = wordsOf(button);
  let deed = '';
  for (const { name, value } of button.attributes) {
    if (name.startsWith('data-')) deed += `${name}=${STEP.test(text) ? text : value.replace(SWITCH, '$1')} `;
  }
  // Only a count or a clock on it may change.
  return deed || text.replace(/\d+/g, '');
}

/** Its question is gone by the time that it waits. */
const orderOf = (deed: string): string => deed.replace('data-sure= ', '');

const NUMBERS = /\d+/g;

/** Other words, or a higher number: another price or level. A stock or a clock that runs down is no news. */
function saysNews(before: string, now: string): boolean {
  if (before.replace(NUMBERS, '') !== now.replace(NUMBERS, '')) return true;
  const had = before.match(NUMBERS) ?? [];
  const changed = now.match(NUMBERS)?.map((number, i) => Number(number) - Number(had[i])) ?? [];
  return (changed.find((by) => by !== 0) ?? 0) > 0;
}

/** What the running action asks of the server: until it is answered, its button waits. */
export function awaitAnswer(answer: Promise<unknown>): void {
  const order = acting;
  if (!order) return;
  waiting.set(order, performance.now());
  void answer.then(() => {
    waiting.delete(order);
    // Only now does something else stand on it.
    const own = paid.get(order);
    if (own) own.at = performance.now();
    lookedAt = Number.NEGATIVE_INFINITY;
  });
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
    if (top && buttonAt(top) === button) buttons.push({ deed, says: wordsOf(button), box });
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

/** How long a button has been in a place, and how long no other one has; `reads`: with the same words on it. */
function timesOf(
  { deed, says }: Pick<Standing, 'deed' | 'says'>,
  [x, y]: readonly [x: number, y: number],
  at: number,
  reads: boolean,
): Pick<Press, 'shown' | 'alone'> {
  const isIt = (one: Standing): boolean =>
    one.deed === deed && holds(one.box, x, y, SLACK) && !(reads && saysNews(one.says, says));
  let shown = Number.POSITIVE_INFINITY;
  let until = at;
  for (const { since, buttons } of looks.filter((look) => look.since <= at).reverse()) {
    if (!buttons.some(isIt)) {
      shown = Math.min(shown, at - until);
      if (buttons.some(({ box }) => holds(box, x, y))) return { shown, alone: at - until };
    }
    until = since;
  }
  return { shown, alone: Number.POSITIVE_INFINITY };
}

const around = (x: number, y: number): Box => ({
  left: x - SLACK,
  right: x + SLACK,
  top: y - SLACK,
  bottom: y + SLACK,
});

function pressOn(button: Element | null, place: readonly [x: number, y: number], at: number, byKey = false): Press {
  const deed = button ? deedOf(button) : '';
  const says = button ? wordsOf(button) : '';
  const box = button?.getBoundingClientRect() ?? around(...place);
  const before = press && at - press.at < KEPT_MS ? press : null;
  const last = before && (byKey ? before.button === button : holds(before.box, ...place)) ? before : null;
  const unread = last !== null && (last.deed !== deed || (last.follows && !last.counted));
  const own = paid.get(orderOf(deed));
  const since = at - (own?.at ?? Number.NEGATIVE_INFINITY);
  const follows = unread || (own !== undefined && since < KEPT_MS && saysNews(own.says, says));
  const twice = own?.says === says && since < MOMENT_MS;
  // A key presses what has the focus, whatever lay there before.
  const times =
    byKey && !follows
      ? { shown: Number.POSITIVE_INFINITY, alone: Number.POSITIVE_INFINITY }
      : timesOf({ deed, says }, place, at, follows);
  // Whoever taps on without a pause hasn't read it any more than before.
  if (follows && last) times.shown = Math.min(times.shown, at - last.at);
  return { button, deed, says, box, at, ...times, follows, twice, counted: false, spent: false };
}

/** A finger or the mouse goes down. */
export function notePress({ target, clientX, clientY, timeStamp }: PointerEvent): void {
  press = pressOn(buttonAt(target), [clientX, clientY], timeStamp);
  press.spent = target instanceof HTMLCanvasElement;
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

/** Enter or Space has pressed it. */
function keyPress(button: Element, at: number): Press {
  const { left, right, top, bottom } = button.getBoundingClientRect();
  return pressOn(button, [(left + right) / 2, (top + bottom) / 2], at, true);
}

/** False for a click that belongs to the press before it, and not to what has come under the finger since. */
export function noteClick({ detail, isTrusted, target, timeStamp }: MouseEvent): boolean {
  const button = buttonAt(target);
  // Keys and scripts click without a pointer: their clicks carry no count.
  if (detail === 0) press = isTrusted && button ? keyPress(button, timeStamp) : null;
  if (!press || timeStamp - press.at > CLICK_MS) return true;
  if (press.spent) return target instanceof HTMLCanvasElement;
  if (button && deedOf(button) !== press.deed) press.shown = press.alone = 0;
  return true;
}

function isMeant({ deed, at, shown, alone, follows, twice }: Press, answers: boolean, auto: boolean): boolean {
  if (twice) return false;
  if (follows) return shown >= READ_MS;
  const since = at - refused.at;
  if (refused.deed === deed && since > AGAIN_MS.from && since < AGAIN_MS.to) return true;
  if (answers) return shown >= READ_MS;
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

function notePaid(order: string, { says, at }: Press): void {
  for (const [old, { at: then }] of paid) if (at - then > KEPT_MS && !waiting.has(old)) paid.delete(old);
  paid.set(order, { says, at });
  // From its first picture on he reads what his press has changed.
  lookedAt = Number.NEGATIVE_INFINITY;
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
    if (press) {
      press.counted = true;
      if (costs || answers) notePaid(order, press);
    }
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
