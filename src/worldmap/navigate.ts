/*
 * Turns pointer and wheel input on the map canvas into panning, zooming and taps, and works out
 * what a tap selects. The listeners from bindPointers share the pointers still pressed, the first
 * press and the current pinch. A press that ends without becoming a drag or a pinch goes to tap,
 * which runs select and then renders the map. select measures distances on the screen, so reaches
 * are in pixels, and falls back to tapLand when no object is hit.
 */
import { hexAt, hexClass, MAP_H, MAP_W, snapHex } from '../core/map/terrain';
import type { WorldBossEntry } from '../net/records/world';
import { HILLS } from '../rules/pvp';
import { zoomAt } from './focus';
import { nestRadius } from './nests';
import { bossPos, bossRadius, caravanHit, cityRadius, hillRadius } from './places';
import type { WorldMapWindow } from './window';

/** Fingers and the mouse on the map, and what a tap means. */

type Point = readonly [x: number, y: number];

/** A press that moved farther than this many pixels is no tap. */
const TAP_SLOP = 6;

export function bindPointers(map: WorldMapWindow): void {
  const { canvas } = map;
  // Last known canvas position of each pressed pointer, by pointer id. Its size decides the
  // gesture: one pans, two pinch.
  const pointers = new Map<number, Point>();
  let down: { readonly at: Point; moved: boolean } | null = null;
  let pinch: { readonly d: number; readonly scale: number } | null = null;

  const place = (event: MouseEvent): Point => {
    const { left, top } = canvas.getBoundingClientRect();
    return [event.clientX - left, event.clientY - top];
  };
  const spread = (): number => {
    const [a, b] = [...pointers.values()] as [Point, Point];
    return Math.hypot(a[0] - b[0], a[1] - b[1]);
  };

  canvas.addEventListener('pointerdown', (event) => {
    // Capture keeps the moves and the release coming to the canvas when the pointer leaves it, so
    // no entry stays behind in the map.
    canvas.setPointerCapture(event.pointerId);
    const at = place(event);
    pointers.set(event.pointerId, at);
    if (pointers.size === 1) down = { at, moved: false };
    else if (pointers.size === 2) {
      // Two fingers on the same spot would give a spread of 0, and the zoom divides by it, hence
      // the 1.
      pinch = { d: spread() || 1, scale: map.scale };
      // A pinch must not end as a tap when its last finger lifts.
      if (down) down.moved = true;
    }
  });

  canvas.addEventListener('pointermove', (event) => {
    const before = pointers.get(event.pointerId);
    // A mouse that hovers without a pressed button has no entry and moves nothing.
    if (!before) return;
    const at = place(event);
    pointers.set(event.pointerId, at);
    if (pointers.size === 1) {
      // Pixels divided by the scale are map units: at scale 2, a drag of 10 pixels to the right
      // lowers cx by 5, so the land follows the finger.
      map.cx -= (at[0] - before[0]) / map.scale;
      map.cy -= (at[1] - before[1]) / map.scale;
      map.clampView();
      if (down && Math.hypot(at[0] - down.at[0], at[1] - down.at[1]) > TAP_SLOP) down.moved = true;
    } else if (pointers.size === 2 && pinch) {
      const [a, b] = [...pointers.values()] as [Point, Point];
      // Scales from the start of the pinch, not from the last move, so rounding doesn't add up: a
      // spread going from 100 to 150 at scale 2 gives 3.
      zoomAt(map, [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2], (pinch.scale * spread()) / pinch.d);
    }
  });

  const release = (event: PointerEvent): void => {
    if (!pointers.delete(event.pointerId)) return;
    if (pointers.size < 2) pinch = null;
    // The finger left over from a pinch goes on panning; `down` stays marked as moved until the
    // last one is up.
    if (pointers.size) return;
    if (event.type === 'pointerup' && down && !down.moved) tap(map, place(event));
    down = null;
  };
  canvas.addEventListener('pointerup', release);
  canvas.addEventListener('pointercancel', release);

  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      // Equal turns multiply the scale equally: a deltaY of -100 gives about 1.16 times, 100 about
      // 0.86 times. The listener must not be passive, or preventDefault would have no effect.
      zoomAt(map, place(event), map.scale * 1.0015 ** -event.deltaY);
    },
    { passive: false },
  );
}

/**
 * With nothing hit, `it` is null and `d` infinite, so distances can be compared before `it` is
 * looked at.
 */
interface Hit<T> {
  readonly it: T | null;
  readonly d: number;
}

/** The nearest thing within its own reach of a point. */
function nearest<T>(
  map: WorldMapWindow,
  [px, py]: Point,
  things: readonly T[] | undefined,
  at: (thing: T) => { readonly x: number; readonly y: number },
  reach: (thing: T) => number,
): Hit<T> {
  let hit: Hit<T> = { it: null, d: Number.POSITIVE_INFINITY };
  for (const it of things ?? []) {
    const { x, y } = at(it);
    const [sx, sy] = map.toScreen(x, y);
    const d = Math.hypot(sx - px, sy - py);
    // Both comparisons are strict: a thing exactly at its reach is missed, and of two equally near
    // the earlier one stays.
    if (d < reach(it) && d < hit.d) hit = { it, d };
  }
  return hit;
}

export function tap(map: WorldMapWindow, at: Point): void {
  select(map, at);
  map.render();
  map.dirty = true;
}

/** Nests go before cities and hills, caravans and bosses before both. */
function select(map: WorldMapWindow, at: Point): void {
  const { data, opts } = map;
  const now = map.now();
  const was = map.selected;
  // Read before anything is cleared, since the branches below compare the new choice with the old
  // one to decide whether `compose` may stay.
  const [lastHex, lastNest, lastBoss, lastCar] = [map.selHex, map.selNest, map.selBoss, map.selCar];
  map.selHex = null;
  const city = nearest(
    map,
    at,
    data?.cities,
    (it) => it,
    (it) => Math.max(16, cityRadius(map.scale, it.hall) + 6),
  );
  // While `opts.place` is set, only cities can be hit; any other tap goes to tapLand.
  const none = { it: null, d: Number.POSITIVE_INFINITY };
  const boss: Hit<WorldBossEntry> = opts.place
    ? none
    : nearest(
        map,
        at,
        data?.bosses,
        (it) => bossPos(it, now),
        ({ tier }) => bossRadius(map.scale, tier) + 8,
      );
  const hill: Hit<(typeof HILLS)[number]> = opts.place
    ? none
    : nearest(
        map,
        at,
        HILLS,
        (it) => it,
        ({ tier }) => hillRadius(map.scale, tier) + 8,
      );
  const nest = opts.place
    ? none
    : nearest(
        map,
        at,
        data?.nests,
        (it) => it,
        ({ star }) => nestRadius(map.scale, star) + 8,
      );

  map.clearSelection();
  // A nest wins a tie with a city or hill but must be strictly nearer than a boss. It returns
  // before caravans are looked up.
  if (nest.it && nest.d < boss.d && nest.d <= city.d && nest.d <= hill.d) {
    if (lastNest !== nest.it.id) map.compose = null;
    map.selNest = nest.it.id;
    return;
  }
  if (lastNest !== null) map.compose = null;
  const caravan = opts.place
    ? null
    : caravanHit(data?.caravans ?? [], now, (x, y) => map.toScreen(x, y), map.scale, at);
  if (caravan && caravan.d <= Math.min(city.d, boss.d, hill.d)) {
    if (lastCar !== caravan.id) map.compose = null;
    map.selCar = caravan.id;
    return;
  }
  if (map.compose?.car !== undefined) map.compose = null;
  // Two misses tie at infinity, so `boss.it` has to be checked as well.
  if (boss.it && boss.d <= city.d && boss.d <= hill.d) {
    if (lastBoss !== boss.it.tier) map.compose = null;
    map.selBoss = boss.it.tier;
    return;
  }
  if (hill.it && hill.d <= city.d) {
    map.compose = null;
    map.selHill = hill.it.id;
    return;
  }
  if (lastBoss !== null) map.compose = null;
  if (city.it) map.sel = city.it;
  else tapLand(map, at, was, lastHex);
}

function tapLand(map: WorldMapWindow, at: Point, was: boolean, last: WorldMapWindow['selHex']): void {
  const [x, y] = map.toMap(...at);
  if (map.opts.place) {
    map.cand = snapHex(x, y);
    map.errMsg = '';
    return;
  }
  const { q, r } = hexAt(x, y);
  // A second tap on the selected hex leaves it unselected, because select has already set selHex
  // to null.
  const same = last?.[0] === q && last[1] === r;
  const land = x >= 0 && x <= MAP_W && y >= 0 && y <= MAP_H && hexClass(q, r) !== 'water';
  // If something was selected before, a tap on land only clears it; a hex is chosen by the next
  // tap.
  if (!was && !same && land) map.selHex = [q, r];
}
