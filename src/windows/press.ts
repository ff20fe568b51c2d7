import { agreedPrice } from '../core/formulas/income';
import { t, UNITS } from '../core/i18n';
import { type Box, holds, type Point, type Turn, takesTurns, turnBefore, turnOf } from './meant';
import { notePlace } from './stepback';

/**
 * Which press counts, for city, windows and rooms. What only shows something counts at once. What costs something, or has the next
 * press pay, or is for good must have been meant, and is asked for that where it leaves, by `mayPay`:
 * 1. Its button has stood there uncovered for a moment, also the part that he presses; a question, or a price that has risen,
 *    long enough to be read.
 * 2. Whoever has just paid in this place pauses before he pays there again, but for what he wants many of in a row; and the other
 *    half of a double tap is for nothing that has come there since.
 * 3. A button that waits for the server takes no press.
 * Where buttons take turns, `meant.ts` says for which of them a press was.
 */

/** A press this soon after a button has appeared may have been meant for what was there before. */
const MOMENT_MS = 350;
/** Time to read a question or a price, and the pause after paying. */
export const PRICE_READ_MS = 600;
const LOOK_EVERY_MS = 100;
/** A click that comes later isn't part of the press before it. */
const CLICK_MS = 1000;
/** A quick answer needs no sign that it is waited for. */
const WAITS_MS = 400;
/** After this many refusals in a row of quick presses he is told why; at once of one that he has taken his time for. */
const PUZZLED = 2;
const BUTTONS = 'button, a, [role=button], [data-act], .toast.act';
const REFUSED = 'refused';
/** It hasn't been drawn yet. */
const UNSEEN = Number.POSITIVE_INFINITY;

/** A button that can be pressed, as he has it before him. */
interface Sight extends Turn {
  says: string;
  box: Box;
  /** Since when it has been in this place; `UNSEEN` until it is drawn. */
  since: number;
  /** Since when its question or its price has been there. */
  news: number;
}

/** A place where a button was, and since when it has gone. */
interface Gap extends Turn, Pick<Sight, 'since'> {
  /** He has moved it away himself. */
  readonly rolled: boolean;
}

/** A finger or the mouse has gone down, or a key has pressed a button. */
interface Press {
  /** The button; nothing for one that answers a question. */
  readonly key: string;
  /** The button that he has meant, where they take turns. */
  readonly meant: Turn | undefined;
  readonly box: Box;
  readonly place: Point;
  readonly at: number;
  /** He has paid here, and hasn't paused since. */
  paid: boolean;
  /** The other half of a double tap that has paid already. */
  readonly half: boolean;
  /** He has pressed here a moment ago. */
  readonly quick: boolean;
  /** Another button has lain here until a moment ago; what the press itself has closed was only beside it. */
  readonly bare: boolean;
  /** Ignore the click that follows: the press was for the ground, or has closed the dialog that it was on. */
  spent: boolean;
}

/** A press whose action runs. */
interface Running {
  /** What is done by it. */
  readonly key: string;
  /** Nothing where neither finger nor key has pressed. */
  readonly press: Press | null;
  /** Why it may not pay, as the key of a text that may be empty: for one thing, and for one of many in a row. */
  readonly early: readonly [one?: string | undefined, many?: string | undefined];
  /** Whether it may, once something has wanted to leave that costs. */
  pays?: boolean;
}

/** Nothing before the page has looked for the first time. */
let seen: readonly Sight[] | undefined;
let gone: readonly Gap[] = [];
let lookedAt = Number.NEGATIVE_INFINITY;
let scrolledAt = Number.NEGATIVE_INFINITY;
/** He has moved the buttons himself since the last look. */
let rolled = false;
let press: Press | null = null;
/** The press whose action runs now: whatever leaves meanwhile comes from it. */
let running: Running | null = null;
let refusals = 0;
/** Since when buttons wait for the server's answer. */
const waiting = new Map<string, number>();

/** How a lord hears why his presses don't count. */
export const refusal = { tell(_why: string): void {} };

/** From corner to corner: of a button that is half covered, or half rolled out of sight, one of these can be pressed. */
const [MIDDLE, ...CORNERS] = [0.5, 0.15, 0.85] as const;
const pointOf = ({ left, right, top, bottom }: Box, part: number): Point => [
  left + (right - left) * part,
  top + (bottom - top) * part,
];

/** A flag's arrow does what the line does on which it stands, and goes by its name. */
function buttonAt(target: EventTarget | null): HTMLElement | null {
  if (!(target instanceof Element)) return null;
  const button = target.closest<HTMLElement>(BUTTONS);
  return button?.classList.contains('evx') ? button.closest<HTMLElement>('[data-act]') : button;
}

/** Grey, yet pressable: the press only tells what it lacks, and that at once. */
const refuses = (button: HTMLElement): boolean => button.getAttribute('aria-disabled') === 'true';
const asks = (button: HTMLElement): boolean => button.dataset['sure'] !== undefined;

/** What it does, whatever it costs. A question goes by the name of what it asks about. */
const keyOf = ({ dataset }: HTMLElement): string => JSON.stringify({ ...dataset, sure: undefined, cost: undefined });

/** What has to be read on it. */
const wordsOn = (button: HTMLElement): string => `${asks(button) ? '?' : ''}${button.textContent}`;

/** A sum with its unit: 999K and 1M are nearly the same. */
const NUMBERS = new RegExp(`\\d+(?:[.,]\\d+)*(?:(?:${[...UNITS.keys()].join('|')})(?!\\p{L}))?`, 'gu');
/** Thousands are parted by the other sign than decimals are, and those are never three. */
function amountOf(text: string): number {
  const unit = text.replace(/^[\d.,]+/, '');
  const figure = text.slice(0, text.length - unit.length);
  return Number(figure.replace(/[.,](?=\d{3}(?!\d))/g, '').replace(',', '.')) * (UNITS.get(unit) ?? 1);
}

/**
 * Other words, or a higher number: another price or level. A stock or a clock that runs down is no news, nor is a price that has
 * risen by no more than its lord is spared.
 */
function saysNews(before: string, now: string): boolean {
  if (before === now) return false;
  if (before.replace(NUMBERS, '') !== now.replace(NUMBERS, '')) return true;
  const had = before.match(NUMBERS)?.map(amountOf) ?? [];
  for (const [i, number] of (now.match(NUMBERS) ?? []).entries()) {
    const read = had[i] ?? 0;
    const pays = agreedPrice(amountOf(number), read);
    if (pays !== read) return pays === undefined;
  }
  return false;
}

/** What the running action asks of the server: until it is answered, its button waits. */
export function awaitAnswer(answer: Promise<unknown>): void {
  const key = running?.key;
  if (!key) return;
  waiting.set(key, performance.now());
  void answer.then(() => {
    waiting.delete(key);
    lookedAt = Number.NEGATIVE_INFINITY;
  });
}

function showWaiting(button: HTMLElement, key: string, now: number): void {
  const waits = now - (waiting.get(key) ?? now) > WAITS_MS;
  if (waits === button.hasAttribute('aria-busy')) return;
  if (waits) button.setAttribute('aria-busy', 'true');
  else button.removeAttribute('aria-busy');
}

/** The same button as before, unless it has moved away by itself. */
const known = (before: readonly Sight[], key: string, place: Point): Sight | undefined =>
  before.find((one) => one.key === key && (rolled || holds(one.box, place)));

/** At the end of a frame, when the page is laid out as it will be seen: a slow device shows it only as the next one begins. */
export function lookAtButtons(began: number, now: number): void {
  const before = seen ?? [];
  for (const one of [...before, ...gone]) one.since = Math.min(one.since, began);
  for (const one of before) one.news = Math.min(one.news, began);
  if (now - lookedAt < LOOK_EVERY_MS) return;
  lookedAt = now;
  const sights = new Set<Sight>();
  for (const button of document.querySelectorAll<HTMLElement>(BUTTONS)) {
    const box = button.getBoundingClientRect();
    if (box.width === 0) continue;
    const open = (part: number): boolean => buttonAt(document.elementFromPoint(...pointOf(box, part))) === button;
    if (!open(MIDDLE) && !CORNERS.some(open)) continue;
    const key = keyOf(button);
    showWaiting(button, key, now);
    const says = wordsOn(button);
    const old = known(before, key, pointOf(box, MIDDLE));
    const read = old ? !saysNews(old.says, says) : !asks(button);
    const sight = old ?? { ...turnOf(button, key, box), says, since: UNSEEN, news: Number.NEGATIVE_INFINITY };
    sights.add(Object.assign(sight, { says, box }, !read && { news: UNSEEN }));
  }
  const left = before
    .filter((one) => !sights.has(one))
    .map(({ key, does, turns, box }) => ({ key, does, turns, box, since: UNSEEN, rolled }));
  gone = [...gone.filter(({ since }) => since > now - MOMENT_MS), ...left];
  seen = [...sights];
  rolled = false;
}

/** He moves the buttons himself, and so does the list that rolls on after his finger. */
export function noteScroll({ type, timeStamp }: Event): void {
  if (type === 'scroll') {
    if (timeStamp - scrolledAt > MOMENT_MS) return;
    rolled = true;
  }
  scrolledAt = timeStamp;
}

/**
 * The button that a press was for. If `own`, the one under his finger, has only just taken another one's place, that is the other one,
 * unless he has brought it there himself by the press before.
 */
function meantOn(own: Turn | undefined, place: Point, at: number): Turn | undefined {
  const key = own?.key ?? '';
  const sight = known(seen ?? [], key, place);
  if ((sight && at - sight.since >= MOMENT_MS) || (press && at - press.at < CLICK_MS)) return own;
  const lately = gone.filter(({ since }) => since === UNSEEN || at - since < MOMENT_MS);
  return turnBefore([...(seen ?? []), ...lately], key, place) ?? own;
}

const stands = (key: string, place: Point): boolean =>
  [...document.querySelectorAll<HTMLElement>(BUTTONS)].some(
    (button) =>
      holds(button.getBoundingClientRect(), place) &&
      keyOf(button) === key &&
      getComputedStyle(button).visibility !== 'hidden',
  );

/** Another button has lain over this part until a moment ago. What had covered all of it, or is around it, is no matter here. */
function laidBare(key: string, box: Box, place: Point, at: number): boolean {
  const other = (one: Pick<Gap, 'key' | 'box'>): boolean =>
    one.key !== key &&
    holds(one.box, place) &&
    !(holds(one.box, [box.left, box.top]) && holds(one.box, [box.right, box.bottom]));
  return (
    gone.some((one) => !one.rolled && at - one.since < MOMENT_MS && other(one)) ||
    (!rolled && (seen ?? []).some((one) => other(one) && !stands(one.key, place)))
  );
}

function pressAt(button: HTMLElement | null, place: Point, at: number, onFlag = false): Press {
  const [x, y] = place;
  const box = button?.getBoundingClientRect() ?? { left: x, right: x, top: y, bottom: y };
  const key = button ? keyOf(button) : '';
  const answers = button !== null && asks(button);
  const since = press && holds(press.box, place) ? at - press.at : Number.POSITIVE_INFINITY;
  const paid = press?.paid === true;
  const half = paid && since < MOMENT_MS && press?.key !== key;
  const own = button ? turnOf(button, key, box) : undefined;
  const meant = onFlag || own?.turns ? meantOn(own, place, at) : undefined;
  const quick = since < PRICE_READ_MS;
  const bare = button !== null && laidBare(key, box, place, at);
  return { key: answers ? '' : key, meant, box, place, at, paid: paid && quick, half, quick, bare, spent: false };
}

/** A finger or the mouse goes down. */
export function notePress({ target, clientX, clientY, timeStamp }: PointerEvent): void {
  notePlace(target);
  const onFlag = target instanceof Element && target.closest('.banner') !== null;
  press = pressAt(buttonAt(target), [clientX, clientY], timeStamp, onFlag);
  press.spent = target instanceof HTMLCanvasElement;
}

/** The press has closed what it was on: what lies below must not get its click. */
export function spendPress(): void {
  if (press) press.spent = true;
}

/**
 * Whether the press was meant for a button that has just vanished there: any above the ground, a flag's above a window. Call it before
 * `notePress`.
 */
export function wasForButton({ target, clientX, clientY, timeStamp }: PointerEvent): boolean {
  // What he has just closed himself is gone for him, too.
  if (press && timeStamp - press.at < CLICK_MS) return false;
  // Where they take turns the next one knows which of them he has meant.
  if (target instanceof Element && takesTurns(target)) return false;
  const ground = target instanceof HTMLCanvasElement;
  const place: Point = [clientX, clientY];
  const lately = gone.filter(({ since }) => timeStamp - since < MOMENT_MS);
  // Whatever lies on a part of a flag's button that still hangs there is meant itself.
  const hung = (seen ?? []).filter(
    ({ key, turns, box }) => ground || (turns && holds(box, place) && !stands(key, place)),
  );
  return [...hung, ...lately].some(({ box, turns }) => (ground || turns) && holds(box, place));
}

/** False for a click that belongs to the press before it, and not to what has come under the finger since. */
export function noteClick({ detail, isTrusted, target, timeStamp }: MouseEvent): boolean {
  const button = buttonAt(target);
  const late = !press || timeStamp - press.at > CLICK_MS;
  // Keys and scripts click without a pointer: their clicks carry no count.
  if (detail === 0) {
    notePlace(target);
    const box = button?.getBoundingClientRect();
    if (isTrusted && box) press = pressAt(button, pointOf(box, MIDDLE), timeStamp);
    // The page itself clicks what a second finger has pressed.
    else if (late || !press || !box || !holds(box, press.place)) press = null;
  }
  return late || !press?.spent || target instanceof HTMLCanvasElement;
}

/** Enter presses a button that hasn't the focus: it has to be meant as any other press. */
export function pressByEnter(button: HTMLElement, { timeStamp }: KeyboardEvent): void {
  press = pressAt(button, pointOf(button.getBoundingClientRect(), MIDDLE), timeStamp);
  button.click();
}

/** What the running action has ordered was refused: he has paid nothing. */
export function unpaid(): void {
  if (press) press.paid = false;
}

/** Shows that a press didn't count. */
export function refuse(button: Element): void {
  button.classList.remove(REFUSED);
  // The movement begins anew only for a new style.
  button.getBoundingClientRect();
  button.classList.add(REFUSED);
  button.addEventListener('animationend', () => button.classList.remove(REFUSED), { once: true });
}

// Back and Escape

/** They press a button, and whether it has acted. */
let step: { taken: boolean } | null = null;
/** Fields whose text the next press drops, and what stood there as he was told so. */
const warned = new WeakMap<Element, string>();

/** What the browser has filled in by itself, such as his password, it fills in again. Older ones don't know that sign. */
const TYPED = 'textarea, input:is(:not([type]), [type=text], [type=password]):not(:is(:autofill))';

/**
 * What he has typed, and would lose: neither a draft nor something to search for. `data-typed`: what was typed there is written back
 * into the markup, so the field always holds what it came with.
 */
const typedIn = (root: HTMLElement): HTMLInputElement[] =>
  [...root.querySelectorAll<HTMLInputElement>(TYPED)].filter(
    (field) =>
      field.dataset['draft'] === undefined &&
      field.value !== (field.dataset['typed'] === undefined ? field.defaultValue : '') &&
      field.getClientRects().length > 0,
  );

/** Asked before he leaves a window, or goes back in it: of text that he would lose he is told once, and stays. */
export function mayDropTyped(root: HTMLElement): boolean {
  const unsaid = typedIn(root).filter((field) => warned.get(field) !== field.value);
  for (const field of unsaid) warned.set(field, field.value);
  if (unsaid.length > 0) refusal.tell(t('ui.back.typed'));
  return unsaid.length === 0;
}

/**
 * Goes one step back inside a window: presses the innermost button in sight that is marked as the way back. Nothing that costs leaves
 * by that. False when there is none, and the window itself is left.
 */
export function stepInside(root: HTMLElement): boolean {
  if (!mayDropTyped(root)) return true;
  const ways = [...root.querySelectorAll<HTMLElement>('[data-back]')].filter((way) => way.getClientRects().length > 0);
  const own = { taken: false };
  step = own;
  press = null;
  ways.at(-1)?.click();
  step = null;
  return own.taken;
}

/** Why a press on a button may not pay, as the key of a text. */
function tooEarly(button: HTMLElement, { place, at, paid, bare }: Press, many: boolean): string | undefined {
  const sight = seen && known(seen, keyOf(button), place);
  const isRead = sight && (many || (at - sight.news >= PRICE_READ_MS && !saysNews(sight.says, wordsOn(button))));
  if (seen && !(isRead && at - sight.since >= MOMENT_MS && !bare)) return 'ui.press.read';
  return paid && !many ? 'ui.press.paid' : undefined;
}

function tellWhy(why: string, quick = false): void {
  refusals = quick ? refusals + 1 : PUZZLED;
  if (refusals === PUZZLED) refusal.tell(t(why));
}

/**
 * Asked wherever something leaves that costs: whether it may. What a press has set off is paid once, and what the page does by
 * itself needs no press. `many`: he wants many of it in a row.
 */
export function mayPay(many = false): boolean {
  if (!running) return true;
  const { press: from, early, pays } = running;
  if (pays === undefined) {
    const why = early[many ? 1 : 0];
    running.pays = why === undefined;
    if (why) tellWhy(why, from?.quick);
  }
  if (from && running.pays) from.paid = true;
  return running.pays === true;
}

/** False when the running action wanted something that costs, and its press wasn't meant for that. */
export const counted = (): boolean => running?.pays !== false;

/** `own`: it does what stands on it, and not what he has meant instead. */
function earlyFor(button: HTMLElement, own: boolean): Running['early'] {
  if (step) return ['', ''];
  if (!own) return ['ui.press.read', 'ui.press.read'];
  if (!press || refuses(button)) return [];
  return [tooEarly(button, press, false), tooEarly(button, press, true)];
}

function run(button: HTMLElement, key: string, own: boolean, act: () => void): boolean {
  const why = waiting.has(key) ? 'ui.press.waits' : press?.half && 'ui.press.paid';
  if (why) {
    refuse(button);
    tellWhy(why, press?.quick);
    return false;
  }
  const now: Running = { key, press, early: earlyFor(button, own) };
  const back = step;
  running = now;
  setTimeout(() => {
    // By now the action has drawn anew what it was on.
    if (now.pays === false && !back) refuse(button);
    if (running === now) running = null;
  });
  // A question is read, however many he wants.
  if (!asks(button) || mayPay()) act();
  if (now.pays === false) return false;
  refusals = 0;
  // From its first picture on he reads what his press has changed.
  lookedAt = Number.NEGATIVE_INFINITY;
  if (back) back.taken = true;
  return true;
}

/**
 * The door through which buttons act: those below `root` that carry their action in `data-` and `at`, and its value in `data-v`.
 * The answer presses one of them otherwise, and says whether that counted. `data-sure` marks a button that answers a question.
 */
export function onPress(
  root: HTMLElement,
  at: string,
  act: (action: string, value: string, button: HTMLElement) => void,
  { signal }: { readonly signal?: AbortSignal } = {},
): (button: HTMLElement) => boolean {
  const does =
    (button: HTMLElement, { [at]: action = '', v = '' }: Readonly<DOMStringMap>) =>
    () =>
      act(action, v, button);
  /** Whose turn it was, if that one had such a button. */
  const meantHere = (): Turn | undefined => {
    const { [at]: action, sure } = press?.meant?.does ?? {};
    return action !== undefined && sure === undefined ? press?.meant : undefined;
  };
  const pressed = (button: HTMLElement): boolean => {
    const own = keyOf(button);
    const meant = asks(button) || !takesTurns(button) ? undefined : meantHere();
    return run(button, meant?.key ?? own, !meant || meant.key === own, does(button, meant?.does ?? button.dataset));
  };
  const hear = ({ target }: Event): void => {
    if (!(target instanceof Element)) return;
    const button = target.closest<HTMLElement>(`[data-${at}]`);
    if (button && !button.matches(':disabled')) pressed(button);
    const flag = button ? null : target.closest<HTMLElement>('.banner');
    // The flag that he has meant has just made way for this one, which has no button there.
    const meant = flag && meantHere();
    if (flag && meant) run(flag, meant.key, false, does(flag, meant.does));
  };
  root.addEventListener('click', hear, signal && { signal });
  return pressed;
}
