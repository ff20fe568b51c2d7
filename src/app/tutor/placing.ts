import { clamp } from '../../core/math';

/** Where the bubble stands: beside what it speaks of, and on as little else as possible. */

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface Panel extends Box {
  /**
   * How much it matters that the panel stays in sight, 0 to 1; a group of buttons has none, each button has its own.
   * Above 1 it stays free wherever there is room.
   */
  readonly weight: number;
}

/** A side of the target: right, left, below, above. */
type Side = 'r' | 'l' | 'b' | 't';

export interface Spot {
  readonly side: Side;
  /** Beside the panel that holds the target, not beside the target itself. */
  readonly far: boolean;
}

/** The window as the bubble finds it. */
export interface Room {
  readonly wide: boolean;
  readonly bubble: { readonly w: number; readonly h: number };
  /** Range of the bubble's upper left corner. */
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
  readonly panels: readonly Panel[];
  readonly selbar: Box | null;
}

export const EDGE = 8;
const GAP = 14;
/** The height of a phone held sideways, at most. */
const LOW = 560;
/** From the tail to the corner of the bubble, at least. */
export const TAIL = 16;
const SIDES_WIDE: readonly Side[] = ['r', 'l', 'b', 't'];
const SIDES_TALL: readonly Side[] = ['b', 't', 'r', 'l'];
const RANK_COST = 0.002;
/** More than any panel's area. */
const UNDER_PANELS = 1e9;

function overlap(a: Box, b: Box): number {
  const w = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
  const h = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
  return w > 0 && h > 0 ? w * h : 0;
}

function joined(a: Box, b: Box): Box {
  const x = Math.min(a.x, b.x);
  const y = Math.min(a.y, b.y);
  return { x, y, w: Math.max(a.x + a.w, b.x + b.w) - x, h: Math.max(a.y + a.h, b.y + b.h) - y };
}

export interface Target {
  /** Stays uncovered: the ring with the hand. */
  readonly keep: Box;
  readonly cx: number;
  readonly cy: number;
  readonly host: Box | null;
}

/** How much of the panels a bubble hides, weighed. */
export function cover({ panels, bubble }: Room, x: number, y: number): number {
  let sum = 0;
  for (const panel of panels) sum += panel.weight * overlap({ x, y, ...bubble }, panel);
  return sum;
}

/** Beside its target a bubble slides off what it would hide, as far as its tail still reaches. */
function slide(room: Room, at: { x: number; y: number }, along: 'x' | 'y', middle: number): void {
  const size = along === 'x' ? room.bubble.w : room.bubble.h;
  const [least, most] = along === 'x' ? [room.x0, room.x1] : [room.y0, room.y1];
  let hidden = cover(room, at.x, at.y);
  const wishes = hidden
    ? room.panels.flatMap((panel) => {
        const from = panel[along];
        return [from - EDGE - size, from + (along === 'x' ? panel.w : panel.h) + EDGE];
      })
    : [];
  for (const wish of wishes) {
    if (wish < least || wish > most || middle < wish + TAIL || middle > wish + size - TAIL) continue;
    const place = { ...at, [along]: wish };
    const hides = cover(room, place.x, place.y);
    if (hides >= hidden) continue;
    hidden = hides;
    at[along] = wish;
  }
}

/** What has to stay free sends the bubble on, farther from its target, until nothing is in its way or the screen ends. */
function moveOn({ panels, bubble, x0, x1, y0, y1 }: Room, at: { x: number; y: number }, side: Side): void {
  for (;;) {
    const { x, y } = at;
    const panel = panels.find((one) => one.weight > 1 && overlap({ ...at, ...bubble }, one) > 0);
    if (!panel) return;
    if (side === 'b') at.y = clamp(panel.y + panel.h + EDGE, y0, y1);
    else if (side === 't') at.y = clamp(panel.y - EDGE - bubble.h, y0, y1);
    else if (side === 'r') at.x = clamp(panel.x + panel.w + EDGE, x0, x1);
    else at.x = clamp(panel.x - EDGE - bubble.w, x0, x1);
    if (at.x === x && at.y === y) return;
  }
}

interface Beside {
  readonly x: number;
  readonly y: number;
  /** How much of the target it covers there. */
  readonly over: number;
  /** Something lies between it and its target. */
  readonly past: boolean;
}

/** The bubble's place on a side of the target. */
export function placeBeside(room: Room, target: Target, { side, far }: Spot): Beside {
  const { bubble, x0, y0, x1, y1 } = room;
  const { keep, host } = target;
  const box = far && host ? joined(keep, host) : keep;
  let x = target.cx - bubble.w / 2;
  let y = target.cy - bubble.h / 2;
  if (side === 'r') x = box.x + box.w + GAP;
  else if (side === 'l') x = box.x - GAP - bubble.w;
  else if (side === 'b') y = box.y + box.h + GAP;
  else y = box.y - GAP - bubble.h;
  const at = { x: clamp(x, x0, x1), y: clamp(y, y0, y1) };
  if (side === 'r' || side === 'l') slide(room, at, 'y', target.cy);
  else slide(room, at, 'x', target.cx);
  const near = { ...at };
  moveOn(room, at, side);
  const past = far || at.x !== near.x || at.y !== near.y;
  return { ...at, over: overlap({ ...at, ...bubble }, keep), past };
}

/**
 * The smallest panel around a point, or else the group of buttons there: an open panel lies over those. The selection bar stands in
 * one row with the groups.
 */
export function hostPanel({ panels, selbar }: Room, cx: number, cy: number): Box | null {
  let best: Panel | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const panel of panels) {
    const { x, y, w, h, weight } = panel;
    if ((weight > 0 && weight < 1) || cx < x || cy < y || cx > x + w || cy > y + h) continue;
    const size = w * h + (weight > 0 ? 0 : UNDER_PANELS);
    if (size >= least) continue;
    least = size;
    best = panel;
  }
  return best?.weight === 0 && selbar ? joined(best, selbar) : best;
}

/** From the edge of the screen a bubble may be pushed so far that its tail points past the target. */
function misses({ bubble }: Room, { cx, cy }: Target, side: Side, x: number, y: number): boolean {
  return side === 'r' || side === 'l' ? cy < y || cy > y + bubble.h : cx < x || cx > x + bubble.w;
}

/** The cheapest side; `now` is the one that the bubble would rather keep. */
export function pickSide(room: Room, target: Target, now?: Spot | null): Spot {
  const area = room.bubble.w * room.bubble.h;
  const sides = room.wide ? SIDES_WIDE : SIDES_TALL;
  let best: Spot = { side: sides[0] ?? 'r', far: false };
  let least = Number.POSITIVE_INFINITY;
  for (const far of target.host ? [false, true] : [false]) {
    sides.forEach((side, rank) => {
      const { x, y, over } = placeBeside(room, target, { side, far });
      let cost = cover(room, x, y) + (rank + (far ? 4 : 0)) * RANK_COST * area;
      if (misses(room, target, side, x, y)) cost += 0.5 * area;
      if (over > 0) cost += 8 * area + 1000 * over;
      if (now?.side === side && now.far === far) cost -= 0.25 * area;
      if (cost >= least) return;
      least = cost;
      best = { side, far };
    });
  }
  return best;
}

interface Dock {
  x: number;
  y: number;
  /** How much it hides there. */
  over: number;
}

/** The best place at a height: near the middle, and on as little as possible. */
function dockAt(room: Room, width: number, y: number): Dock {
  const { bubble, x0, x1, panels } = room;
  const centre = clamp((width - bubble.w) / 2, x0, x1);
  let best = { x: centre, y, over: cover(room, centre, y) };
  let least = best.over;
  if (least === 0) return best;
  for (const panel of panels) {
    for (const wish of [panel.x - EDGE - bubble.w, panel.x + panel.w + EDGE]) {
      const x = clamp(wish, x0, x1);
      const over = cover(room, x, y);
      const cost = over + Math.abs(x - centre) * bubble.h * 0.05;
      if (cost >= least) continue;
      least = cost;
      best = { x, y, over };
    }
  }
  return best;
}

/** On a low screen the middle belongs to the city: as far to the left and as high as it can be without hiding anything. */
function aside(room: Room): { x: number; y: number } {
  const { bubble, x0, x1, y0, y1, panels } = room;
  const xs = [x0, ...panels.map(({ x, w }) => x + w + EDGE)].filter((x) => x <= x1);
  const ys = [y0, ...panels.map(({ y, h }) => y + h + EDGE)].filter((y) => y >= y0 && y <= y1);
  let best = { x: x0, y: y0 };
  let least = Number.POSITIVE_INFINITY;
  for (const x of xs) {
    for (const y of ys) {
      const cost = 3 * cover(room, x, y) + 0.05 * (x * bubble.h + y * bubble.w);
      if (cost < least) [least, best] = [cost, { x, y }];
    }
  }
  return best;
}

/** A place as low as it can be without hiding anything, for words about nothing that can be seen. */
export function dock(room: Room, width: number): { x: number; y: number } {
  const { bubble, y0, y1, selbar, panels } = room;
  if (room.wide && y1 + bubble.h < LOW) return aside(room);
  const above = selbar ? selbar.y - EDGE - bubble.h : y1;
  const floor = above >= y0 ? Math.min(above, y1) : y1;
  const rows = panels.map(({ y }) => y - EDGE - bubble.h).filter((y) => y >= y0 && y < floor);
  let best: Dock | undefined;
  for (const y of [floor, ...rows.sort((a, b) => b - a)]) {
    const place = dockAt(room, width, y);
    if (!best || place.over < best.over) best = place;
    if (best.over === 0) break;
  }
  return { x: best?.x ?? room.x0, y: best?.y ?? floor };
}
