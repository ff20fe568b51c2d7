import type { GameUi } from '../gameui';
import {
  type Box,
  EDGE,
  FLAG,
  flagPlace,
  GAP,
  LOW_FOOT,
  onLowScreen,
  onPhone,
  openPlace,
  type Place,
  type Size,
  SLIP,
  slipPlace,
  widePlace,
} from './places';

/** What lies over the city, measured when something has opened, closed or grown, and the places that this leaves to speak. */

/** The boards along the upper edge. */
export const BOARDS = '#hudtl > *, .hxr > *, #hudtc > *, #hudtr > .hmoney';
/** The picture and the badge of a button stand out above its edge. */
const HELD = `${BOARDS}, #quest, .hud .hb, .hud .hb > :not(em), #side.show, #selbar.show > *, #nav.show, #advice.show, #alerts.show, #hxmore.show, #chat.show, .afield`;
const CARDS = '#sgslot > *, #evslot > *, #ufkhall.show';
const BUBBLE = '#tutor:not(.tut-off) .tut-bub';
/** What the advisor or the goal card means: a slip with a link would take the press. */
const MEANT =
  '#tutor:not(.tut-off) .tut-ring, [data-step="crier"] #left [data-v="recruit"], [data-step="festival"] #left [data-v="festival"]';
/** What he reads beside the map. */
const MAP_CARD = '#world .wcard';
/** How much there is of what a window asks for, such as the gold that he may still send today. */
const COUNTS = '.show .cxh small';
/** What he gets today. */
const PRIZE = '.show .dcard';
/** What he is choosing, and how many he has by now: the name of a list that has its own buttons. */
const CHOICE = '.show .cxh:has(> .acts) > b';
/** By what he chooses heroes. */
const HINT = '.show .cxh + .muted:has(+ .cxpick)';
/** Figures side by side, such as what comes in each minute. */
const TILES = '.show .cxg > *';
/** What he has to know before he pays or sends somebody. */
const WARNINGS = '.show .warn, .show .bad';
/** The advisor's owl looks over the upper edge of his paper. */
const OWL = 14;
const SPEAKERS = '#bnr > *, #toasts > *, #feed > p';

/** A danger with all that can be done about it, or the list of all. */
const UNFOLDED = '.danger.open, .danger ~ .danger';
const ORDERS = '.danger.open, .sgcard:not(.evmini)';

/** What closes a window, whatever is said meanwhile, and the flags. */
const CLOSES = '.show .wx, .show .mclose, #world .mclose';
const FLAGS = '#bnr > *, #overflag';

/** Something that walks over the screen isn't measured at every step. */
const REST_MS = 200;
/** In a room each look goes through all its buttons, beside a fight that needs the time. */
const ROOM_REST_MS = 1000;
/** For so long nobody speaks over what a lord reads in a room: after it an alarm may not be true any more. */
const READING_MS = 30_000;
/** Over a window or the card of a battle slips lie clear of the buttons at its foot, or of this much where it has none. */
const FOOT = '.show > .box > .acts:last-child, .show > .box :is(.wcomp, .tut-wel) .acts, body > .epres > .epbtn';
const WINDOW_FOOT = 78;
const WINDOWS = '#left.show > .win, .show > .box';
/**
 * Neither a slip nor a flag lies over what can be pressed where the city is hidden, as long as there is room beside it. Of a chart
 * enough is left.
 */
const PRESSED =
  'button:not(.inchart), [role=button], input, select, textarea, a, [data-act]:not(.inchart), .watch [data-k]:not([data-k=menu]), #murwin > canvas';
/** How a battle for a Sky Keep has ended, in the room where he has watched it. */
const ENDED = '.klv-after:not([hidden])';
/** Nor over the health of those who fight in a room. */
const HEALTH = `.watch-foe, .watch-row > *, ${ENDED}`;

export class OnScreen {
  /** Something has changed since the last look. */
  stale = true;
  measuredAt = Number.NEGATIVE_INFINITY;
  /** A slip has just been laid down, or come out from over a window: its place must be right before it is read. */
  fresh = false;
  /** A window hides the city. */
  covered = false;
  /** He reads how a battle has ended: whoever speaks makes room with its first picture. */
  ended = false;
  /** A sheet lies over the room that has its place, and he may still be reading it. */
  reads = false;
  /** When none did last. */
  #readFrom = Number.NEGATIVE_INFINITY;
  /** Where the advisor's bubble stands; empty while he is silent. */
  bubble = '';
  /** Only what he speaks of is lit. */
  dimmed = false;
  /** Lower edge of the boards. */
  top = 0;
  /** Where a fight goes on, which no flag should cover. */
  fight: readonly Box[] = [];
  /** What stays where it is, whoever speaks. */
  held: readonly Box[] = [];
  /** All that lies over the city, flags, slips and cards among it. */
  over: readonly Box[] = [];
  readonly #sizes = new ResizeObserver(() => {
    this.stale = true;
  });

  watch(...elements: readonly Element[]): void {
    for (const element of elements) this.#sizes.observe(element);
  }

  advise(bubble: string, dimmed: boolean): void {
    this.dimmed = dimmed;
    if (bubble !== this.bubble) this.stale = true;
    this.bubble = bubble;
  }

  cover(covered: boolean, reads = false): void {
    if (covered !== this.covered) this.stale = this.fresh = true;
    this.covered = covered;
    const now = performance.now();
    if (!reads) this.#readFrom = now;
    this.reads = reads && now - this.#readFrom < READING_MS;
  }
}

function boxes(selector: string): Box[] {
  const found: Box[] = [];
  for (const element of document.querySelectorAll(selector)) {
    const box = element.getBoundingClientRect();
    if (box.width > 0 && box.height > 0) found.push(box);
  }
  return found;
}

/** Words without the line that goes on behind them. */
const textBoxes = (selector: string): Box[] =>
  [...document.querySelectorAll(selector)].map((element) => {
    const words = document.createRange();
    words.selectNodeContents(element);
    return words.getBoundingClientRect();
  });

/** Those that nothing hides but who speaks: neither a window over theirs nor the head of their own list. */
function uncovered(selector: string): Box[] {
  const speaks = (element: Element): boolean => element.closest('#toasts, #overflag') !== null;
  return [...document.querySelectorAll(selector)].flatMap((element) => {
    const box = element.getBoundingClientRect();
    if (box.width === 0) return [];
    const [x, y] = [box.left + box.width / 2, box.top + box.height / 2];
    const top = document.elementsFromPoint(x, y).find((one) => !speaks(one));
    return top && element.contains(top) ? box : [];
  });
}

/** The advisor's bubble at the end of its glide. */
function bubbleBoxes(): Box[] {
  const bubble = document.querySelector<HTMLElement>(BUBBLE);
  if (!bubble) return [];
  const from = new DOMMatrix(getComputedStyle(bubble).transform);
  const to = new DOMMatrix(bubble.style.transform);
  const [x, y] = [to.e - from.e, to.f - from.f];
  const { left, top, right, bottom } = bubble.getBoundingClientRect();
  return [{ left: left + x, top: top + y - OWL, right: right + x, bottom: bottom + y }];
}

/** A window begins with its name and a room's titan has his above the fight: over them the flag stands at the foot. */
function placeFor(h: number, over: HTMLElement, pressed: readonly Box[], screen: Size, inWindow: boolean): Place {
  // He has asked for it: over a window, where hardly anything is free, it has its place whatever he scrolls.
  if (over.querySelector(UNFOLDED)) return openPlace(inWindow ? [] : [...pressed, ...boxes(MAP_CARD)], screen, h, true);
  const more = h - FLAG.h;
  // It grows upward, where a button needs as much more room, and a folded one leaves that.
  const grown = ({ left, top, right, bottom }: Box): Box => ({ left, top, right, bottom: bottom + more });
  // There is room beside the card of a map, and on a desk beside every window that he reads.
  const read = onPhone()
    ? [...boxes(`${MAP_CARD}, ${COUNTS}, ${PRIZE}`), ...textBoxes(`${CHOICE}, ${WARNINGS}`)].map(grown)
    : boxes(`${MAP_CARD}, ${WINDOWS}`).map(grown);
  const top = GAP + more;
  const beside = (others: readonly Box[]): Place =>
    slipPlace(pressed.map(grown), screen, top, undefined, [...read, ...others]);
  // It may touch that sentence, and doesn't grow narrow and high for it.
  const hints = uncovered(HINT).map(({ left, top, right, bottom }) => grown({ left, top: top + GAP, right, bottom }));
  // Nor over figures, whose frame it may touch: then there is often room at the foot.
  const framed = ({ left, top, right, bottom }: Box): Box => ({ left, top, right, bottom: bottom - 2 * GAP });
  const tiles = onPhone() ? boxes(TILES).map(grown).map(framed) : [];
  const edge = beside([...hints, ...tiles]);
  const isFree = tiles.every((one) => one.bottom <= edge.y || one.top >= edge.y + FLAG.h);
  const clear = isFree ? edge : beside(hints);
  const place = clear.w < FLAG.least ? beside([]) : clear;
  return { ...place, y: place.y - more };
}

/** How high it is at that width. */
function heightAt(over: HTMLElement, w: number): number {
  over.style.width = `${w}px`;
  const { offsetHeight } = over;
  over.style.width = '';
  return offsetHeight;
}

/** The narrower it is, the higher: it mustn't stay in a narrow place only because it is high there. */
function overPlace(over: HTMLElement, pressed: readonly Box[], screen: Size, inWindow: boolean): Place {
  // What can be done about a danger has a width of its own.
  if (over.querySelector(UNFOLDED)) return placeFor(over.offsetHeight, over, pressed, screen, inWindow);
  const usual = Math.min(SLIP.w, screen.w - 2 * EDGE);
  const place = placeFor(heightAt(over, usual), over, pressed, screen, inWindow);
  return place.w < usual ? placeFor(heightAt(over, place.w), over, pressed, screen, inWindow) : place;
}

/** An unfolded flag: a slip would be lost under it, and is in nobody's way above it. */
const boxAt = ({ x, y, w }: Place, h: number): Box => ({ left: x, top: y, right: x + w, bottom: y + h });

/** Below such a window a slip covers nothing of it. */
function leavesFoot({ h }: Size): boolean {
  const windows = boxes(WINDOWS);
  return windows.length > 0 && windows.every(({ bottom }) => bottom + GAP + FLAG.h + EDGE <= h);
}

/**
 * A slip grows upward from its place. One that says so much that it would reach over the edge, or what closes a window, lies at its
 * full width where it doesn't.
 */
function placeSlip({ toasts }: GameUi, slip: Place, screen: Size, set: (name: string, value: number) => void): void {
  const put = ({ x, y, w }: Place, h: number): void => {
    set('--slip-x', x);
    set('--slip-b', screen.h - y - h);
    set('--slip-w', w);
  };
  put(slip, FLAG.h);
  const tall = toasts.childElementCount > 0 ? toasts.offsetHeight : 0;
  if (tall <= FLAG.h) return;
  const closes = boxes(CLOSES);
  const [top, end, right] = [slip.y + FLAG.h - tall, slip.y + FLAG.h, slip.x + slip.w];
  const covers = (box: Box): boolean => box.bottom > top && box.top < end && box.right > slip.x && box.left < right;
  if (top >= EDGE && !closes.some(covers)) return;
  set('--slip-w', openPlace([], screen, tall).w);
  const h = toasts.offsetHeight;
  put(openPlace([...closes, ...boxes(`${FLAGS}, ${FOOT}, ${MEANT}`)], screen, h), h);
}

/** Flags hang from above, slips lie below; both keep off each other and off everything that is open. True when they may have moved. */
export function placeSpeakers(ui: GameUi, now: number): boolean {
  const { onScreen } = ui;
  const { over } = ui.flags;
  const speaks = ui.toasts.childElementCount > 0 || !over.hidden;
  const inRoom = document.body.classList.contains('axon');
  // Neither a room nor a map tells anybody when something opens in it.
  const silent = inRoom || document.getElementById('world') !== null;
  // Nor does a window when he scrolls it or presses something there: what could be pressed beside the flag may lie under it then.
  const { covered, measuredAt } = onScreen;
  const moved = covered && (now - measuredAt >= ROOM_REST_MS || ui.calm.playedAt > measuredAt);
  if (speaks && (silent || moved)) onScreen.stale = true;
  const ended = speaks && inRoom && document.querySelector(ENDED) !== null;
  if (ended !== onScreen.ended) onScreen.fresh = true;
  onScreen.ended = ended;
  const { fresh, stale } = onScreen;
  if (!fresh && (!stale || now - measuredAt < (silent ? ROOM_REST_MS : REST_MS))) return false;
  // What has just opened may still be rising: then it is measured again at rest.
  onScreen.stale = fresh && stale;
  onScreen.fresh = false;
  onScreen.measuredAt = now;
  const screen = { w: innerWidth, h: innerHeight };
  const held = boxes(HELD);
  const bubble = bubbleBoxes();
  const cards = boxes(CARDS);
  const shunned = [...bubble, ...boxes(`${MEANT}, ${MAP_CARD}`)];
  onScreen.top = Math.max(0, ...boxes(BOARDS).map(({ bottom }) => bottom));
  const top = onScreen.top + GAP;
  // What he chooses from lies clear of the buttons below; for what has no room there it scrolls.
  const reach = ({ offsetTop, offsetHeight }: HTMLElement): number => offsetHeight && offsetTop + offsetHeight;
  const choices = ui.eventCard.evOpen ? reach(ui.evSlot) : 0;
  // A raid's card hangs above the flags.
  const h = Math.min(Math.max(FLAG.h, reach(ui.sgSlot), reach(ui.banners), choices), screen.h - EDGE - top);
  // The advisor makes room for a flag.
  const orders = ui.banners.parentElement?.querySelector(ORDERS);
  const wide = orders ? widePlace(held, screen, top) : null;
  const flag = wide ?? flagPlace([...held, ...onScreen.fight], screen, top, h);
  const foot = onScreen.covered ? boxes(FOOT) : [];
  // A card that has opened by itself takes no press for a moment, and would be looked through.
  const { modal } = ui;
  const { inert } = modal;
  modal.inert = false;
  const pressed = onScreen.covered && speaks ? [...uncovered(PRESSED), ...boxes(HEALTH)] : [];
  modal.inert = inert;
  const hung = over.hidden ? undefined : overPlace(over, pressed, screen, !silent);
  const whole = inRoom || foot.length > 0 || bubble.length > 0 || (onScreen.covered && leavesFoot(screen));
  const free = { ...screen, h: screen.h - (whole ? 0 : WINDOW_FOOT) };
  const open = hung && over.querySelector(UNFOLDED) ? [boxAt(hung, over.offsetHeight), ...boxes(CLOSES)] : [];
  // On a small phone there is no room left between that and the boards, which the window hides.
  const from = open.length > 0 ? EDGE : top;
  const slip = onScreen.covered
    ? slipPlace([...foot, ...open], free, from, hung && { ...hung, h: over.offsetHeight }, [...shunned, ...pressed])
    : slipPlace(held, screen, top, { ...flag, h }, [...shunned, ...cards]);
  const { style } = ui.root;
  const set = (name: string, value: number): void => {
    const px = `${Math.round(value)}px`;
    // Everything in the interface inherits it.
    if (style.getPropertyValue(name) !== px) style.setProperty(name, px);
  };
  set('--flag-x', flag.x);
  set('--flag-y', flag.y);
  set('--flag-w', flag.w);
  // Where no place is free for the orders, their last ones mustn't lie under those buttons, either.
  set('--flag-foot', orders && onLowScreen() ? LOW_FOOT : EDGE);
  if (hung) {
    set('--over-x', hung.x);
    set('--over-y', hung.y);
    set('--over-w', hung.w);
  }
  placeSlip(ui, slip, screen, set);
  onScreen.held = [...held, ...bubble];
  return true;
}

/** All that lies over the city, asked for once the browser has laid out who speaks: at once it would have to do so twice. */
export const overCity = ({ held }: OnScreen): Box[] => [...held, ...boxes(`${CARDS}, ${SPEAKERS}`)];
