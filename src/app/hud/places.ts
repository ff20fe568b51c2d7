import { clamp } from '../../core/math';

/** Finds room on the screen between what the player has open. Pixels of the window. */

export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface Size {
  readonly w: number;
  readonly h: number;
}

export interface Place {
  readonly x: number;
  readonly y: number;
  readonly w: number;
}

interface Wish extends Size {
  /** The width that it needs; `w` is the one that it likes. */
  readonly least: number;
  /** As far to the left as it goes: on a phone the middle belongs to the city. */
  readonly aside?: boolean;
}

export const EDGE = 8;
export const GAP = 6;
export const FLAG: Wish = { w: 460, least: 250, h: 50 };
const FLAG_ASIDE: Wish = { ...FLAG, w: 330, aside: true };
/** With all that can be done about it: on a phone held sideways there is width to spare between the buttons, and no height. */
const FLAG_WIDE = { w: 640, least: 400 };
const FLAG_DESK: Wish = { w: 760, least: 520, h: 330 };
/** So high are the buttons at the foot of such a screen. */
export const LOW_FOOT = 74;
export const SLIP: Wish = { w: 420, least: 250, h: 50 };
/** Where there is height to spare a slip rather goes up than grows narrow. */
const SLIP_HIGH: Wish = { ...SLIP, least: 360 };
/** Narrow, but in nobody's way. */
const SLIP_TIGHT: Wish = { ...SLIP, least: 190 };
/** A phone held sideways, and one held upright; the style sheets measure the same. */
const LOW = 560;
const NARROW = 600;
const isPhone = ({ w, h }: Size): boolean => h <= LOW || w <= NARROW;
/** A phone held sideways. */
export const onLowScreen = (): boolean => innerHeight <= LOW;
/** Held upright: what is open there has no room beside it. */
export const onNarrowScreen = (): boolean => innerWidth <= NARROW;
export const onPhone = (): boolean => isPhone({ w: innerWidth, h: innerHeight });

/** The widest free stretch of a band of the screen, and the wish as near to the middle of it as it goes. */
function within(held: readonly Box[], screen: Size, y: number, { w, least, h, aside }: Wish): Place | null {
  const inBand = held.filter(({ top, bottom }) => top < y + h + GAP && bottom > y - GAP);
  let from = EDGE;
  let best = { from: 0, to: 0 };
  for (const { left, right } of [...inBand].sort((a, b) => a.left - b.left)) {
    if (left - GAP - from > best.to - best.from) best = { from, to: left - GAP };
    from = Math.max(from, right + GAP);
  }
  if (screen.w - EDGE - from > best.to - best.from) best = { from, to: screen.w - EDGE };
  const room = best.to - best.from;
  if (room < least) return null;
  const width = Math.min(w, room);
  return { x: aside ? best.from : clamp((screen.w - width) / 2, best.from, best.to - width), y, w: width };
}

/** The first of some bands with room. */
function find(held: readonly Box[], screen: Size, wish: Wish, top: number, bands: readonly number[]): Place | null {
  for (const y of bands) {
    const place = y >= top && y <= screen.h - EDGE - wish.h ? within(held, screen, y, wish) : null;
    if (place) return place;
  }
  return null;
}

/** Where nothing is free. */
const anywhere = (screen: Size, { w }: Wish, y: number): Place => ({ x: EDGE, y, w: Math.min(w, screen.w - 2 * EDGE) });

/**
 * On a phone held sideways an unfolded flag reaches from one edge's buttons to the other's, and on a desk it is wide and flat; nothing
 * where something is open there.
 */
export function widePlace(held: readonly Box[], screen: Size, top: number): Place | null {
  if (!isPhone(screen)) return within(held, screen, top, FLAG_DESK);
  return screen.w > NARROW ? within(held, screen, top, { ...FLAG_WIDE, h: screen.h - LOW_FOOT - top }) : null;
}

/** The flag hangs from the boards at `top`, clear of everything that is held; `h` is how far down it reaches. */
export function flagPlace(held: readonly Box[], screen: Size, top: number, h = FLAG.h): Place {
  const bands = [top, ...held.map(({ bottom }) => bottom + GAP)].sort((a, b) => a - b);
  const wish = { ...(isPhone(screen) ? FLAG_ASIDE : FLAG), h };
  return find(held, screen, wish, top, bands) ?? anywhere(screen, wish, top);
}

/**
 * The slip lies as low as it can, and leaves room for a second flag below the first as long as there is any. On a full screen
 * it covers other `speakers` rather than a button. `flag.h`: the height of one that says more than usual.
 */
export function slipPlace(
  held: readonly Box[],
  screen: Size,
  top: number,
  flag?: Place & { readonly h?: number },
  speakers: readonly Box[] = [],
): Place {
  const wish = screen.h > LOW ? SLIP_HIGH : SLIP;
  const floor = screen.h - EDGE - wish.h;
  const hung = (flags: number): Box[] => {
    if (!flag) return [];
    const { x, y, w, h = FLAG.h } = flag;
    return [{ left: x, top: y, right: x + w, bottom: y + h + (flags - 1) * FLAG.h }];
  };
  const tops = [...held, ...speakers, ...hung(1)].map((box) => box.top - GAP - wish.h);
  const bands = [floor, ...tops, top].sort((a, b) => b - a);
  const besides = (others: readonly Box[], size = wish): Place | null =>
    find([...held, ...others], screen, size, top, bands);
  return (
    besides([...speakers, ...hung(2)]) ??
    besides([...speakers, ...hung(1)]) ??
    besides(speakers, SLIP_TIGHT) ??
    besides(hung(1)) ??
    besides([]) ??
    besides([], SLIP_TIGHT) ??
    anywhere(screen, wish, floor)
  );
}

/**
 * A flag that has been unfolded, `h` high. It has one width, or on a low screen the usual one where the `wide` one has no room: one
 * that gave way by degrees would grow higher, and go elsewhere at each look. Where nothing is free it stands whole at the foot.
 */
export function openPlace(held: readonly Box[], screen: Size, h: number, wide = false): Place {
  const [w = 0, usual = w] = [wide && screen.h <= LOW ? FLAG_WIDE.w : FLAG.w, FLAG.w].map((one) =>
    Math.min(one, screen.w - 2 * EDGE),
  );
  const floor = Math.max(EDGE, screen.h - EDGE - h);
  const bands = [floor, ...held.map(({ top }) => top - GAP - h)].sort((a, b) => b - a);
  const free = (width: number): Place | null => find(held, screen, { w: width, least: width, h }, EDGE, bands);
  return free(w) ?? free(usual) ?? { x: (screen.w - w) / 2, y: floor, w };
}

/** Half of the mark that points out of the screen, and its way to the edge with the arrow. */
const MARK = 34;
const ARROW = 46;

interface EdgeMark {
  readonly x: number;
  readonly y: number;
  /** Where the thing lies from there, in degrees. */
  readonly turn: number;
}

const covering = (held: readonly Box[], x: number, y: number, by: number): Box | undefined =>
  held.find(({ left, right, top, bottom }) => x > left - by && x < right + by && y > top - by && y < bottom + by);

/** The mark hangs so many pixels above what is too far away to be made out, or else below or beside it: on the screen, over no button. */
const OFF = 64;

export function markAbove(
  held: readonly Box[],
  screen: Size,
  top: number,
  { x, y }: { x: number; y: number },
): EdgeMark | null {
  const places: readonly EdgeMark[] = [
    { x, y: y - OFF, turn: 90 },
    { x, y: y + OFF, turn: -90 },
    { x: x - OFF, y, turn: 0 },
    { x: x + OFF, y, turn: 180 },
  ];
  const isSeen = (at: EdgeMark): boolean =>
    at.x >= MARK && at.x <= screen.w - MARK && at.y >= top + OFF / 2 && at.y <= screen.h - MARK;
  return places.find((at) => isSeen(at) && !covering(held, at.x, at.y, MARK)) ?? null;
}

/** A mark at the edge of the free screen for something out of sight; nothing while it can be seen. */
export function edgeMark(
  held: readonly Box[],
  screen: Size,
  top: number,
  at: { x: number; y: number },
): EdgeMark | null {
  const x1 = screen.w - ARROW;
  const y0 = top + ARROW;
  const y1 = screen.h - ARROW;
  if (at.x > ARROW && at.x < x1 && at.y > top && at.y < y1 && !covering(held, at.x, at.y, 0)) return null;
  const cx = screen.w / 2;
  const cy = (y0 + y1) / 2;
  const reach = Math.max(Math.abs(at.x - cx) / (cx - ARROW), Math.abs(at.y - cy) / ((y1 - y0) / 2), 0.01);
  const edge = { x: clamp(cx + (at.x - cx) / reach, ARROW, x1), y: clamp(cy + (at.y - cy) / reach, y0, y1) };
  // Inward along its own line until it stands on nothing.
  for (let inward = 0; inward <= 1; inward += 0.05) {
    const x = edge.x + (cx - edge.x) * inward;
    const y = edge.y + (cy - edge.y) * inward;
    if (!covering(held, x, y, MARK)) return { x, y, turn: (Math.atan2(at.y - y, at.x - x) * 180) / Math.PI };
  }
  return null;
}
