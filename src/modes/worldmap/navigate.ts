/*
 * Turns a tap into a selection on the map window. The nearest city, boss, hill and nest are
 * measured in screen pixels, the old selection is cleared, and the kinds are then tried in a fixed
 * order, the first that is near enough winning. A tap that hits none of them goes to tapLand.
 * While a place is being chosen, only cities and land count.
 */
import { hexAt, hexClass, MAP_H, MAP_W, snapHex } from '../../core/map/terrain';
import { HILLS } from '../../game/online/pvp';
import type { Point } from '../mapkit/gestures';
import { nestRadius } from './nests';
import { type Badge, bossBadges, bossRadius, caravanHit, cityRadius, hillRadius } from './places';
import type { WorldMapWindow } from './window';

/** What a tap on the map means. */

interface Hit<T> {
  /**
   * With nothing in reach this is null and the distance infinite, so distances can be compared
   * without a test for null.
   */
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
    // Each thing has its own reach, and of two equally near the earlier one stays.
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
  // These must be read before clearSelection; they tell later whether the tap hit the same thing
  // again, in which case map.compose is kept.
  const was = map.selected;
  const [lastHex, lastNest, lastBoss, lastCar] = [map.selHex, map.selNest, map.selBoss, map.selCar];
  const city = nearest(
    map,
    at,
    data?.cities,
    (it) => it,
    (it) => Math.max(16, cityRadius(map.scale, it.hall) + 6),
  );
  const none = { it: null, d: Number.POSITIVE_INFINITY };
  const boss: Hit<Badge> = opts.place
    ? none
    : nearest(
        map,
        at,
        bossBadges(map, now),
        (it) => it,
        ({ boss }) => bossRadius(map.scale, boss.tier) + 8,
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
  // A nest loses a tie with a boss but wins one with a city or hill. At 10 pixels it beats a city
  // at 12, yet not one at 9.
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
  // No caravan was chosen, so a composition meant for one is out of date.
  if (map.compose?.car !== undefined) map.compose = null;
  if (boss.it && boss.d <= city.d && boss.d <= hill.d) {
    const { tier } = boss.it.boss;
    if (lastBoss !== tier) map.compose = null;
    map.selBoss = tier;
    return;
  }
  if (hill.it && hill.d <= city.d) {
    map.compose = null;
    map.selHill = hill.it.id;
    return;
  }
  // Reached only for a city or bare land, where what was composed against a boss no longer fits.
  if (lastBoss !== null) map.compose = null;
  if (city.it) map.sel = city.it;
  else tapLand(map, at, was, lastHex);
}

function tapLand(map: WorldMapWindow, at: Point, was: boolean, last: WorldMapWindow['selHex']): void {
  const [x, y] = map.toMap(...at);
  if (map.opts.place) {
    map.cand = snapHex(x, y);
    map.suggested = false;
    map.errMsg = '';
    // The card must have its new size before the test below can tell whether it hides the tapped
    // point.
    map.render();
    // With so much to say the card may have grown over the place.
    if (map.card.contains(document.elementFromPoint(...at))) map.lookAt(map.cand, 0);
    return;
  }
  const { q, r } = hexAt(x, y);
  const same = last?.[0] === q && last[1] === r;
  const land = x >= 0 && x <= MAP_W && y >= 0 && y <= MAP_H && hexClass(q, r) !== 'water';
  // A tap on land while something is selected only closes that selection; choosing a hex takes
  // another tap.
  if (!was && !same && land) map.selHex = [q, r];
}
