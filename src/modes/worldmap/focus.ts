import { MAP_H, MAP_W } from '../../core/map/terrain';
import { clamp } from '../../core/math';
import { HILLS } from '../../game/online/pvp';
import type { WarRally } from '../../net/records/war';
import { bossPos, caravanPos } from './places';
import type { WorldMapWindow } from './window';

/** Ways to look at something on the map. */

const ZOOM_MAX = 14;

/** Zooms about a point of the screen. */
export function zoomAt(map: WorldMapWindow, [sx, sy]: readonly [sx: number, sy: number], to: number): void {
  const [mx, my] = map.toMap(sx, sy);
  const before = Math.min(map.scale, map.home * 1.5);
  map.scale = clamp(to, Math.min(map.fit * 0.8, map.home), map.fit * ZOOM_MAX);
  map.cx = mx - (sx - map.w / 2) / map.scale;
  map.cy = my - (sy - map.h / 2) / map.scale;
  if (map.scale < before) {
    // Whoever zooms out to the whole map finds it in the middle.
    const pull = map.scale <= map.home ? 1 : (before - map.scale) / (before - map.home);
    map.cx += (MAP_W / 2 - map.cx) * pull;
    map.cy += (MAP_H / 2 - map.cy) * pull;
  }
  map.clampView();
}

export function showNest(map: WorldMapWindow, id: number): void {
  const nest = map.data?.nests?.find((one) => one.id === id);
  if (!nest) return;
  map.clearSelection();
  map.compose = null;
  map.selNest = id;
  map.lookAt(nest);
}

export function showBoss(map: WorldMapWindow, tier: number): void {
  const boss = map.data?.bosses?.find((one) => one.tier === tier);
  if (!boss) {
    if (map.data?.bossDead?.some((one) => one.tier === tier && one.fin)) showFallen(map, tier);
    return;
  }
  map.clearSelection();
  map.compose = null;
  map.selBoss = tier;
  map.lookAt(bossPos(boss, map.now()));
}

/** How a boss fell the last time. */
export function showFallen(map: WorldMapWindow, tier: number): void {
  map.clearSelection();
  map.compose = null;
  map.selFin = tier;
  map.render();
}

export function showCaravan(map: WorldMapWindow, id: number): void {
  const caravan = map.data?.caravans?.find((one) => one.id === id);
  if (!caravan) return;
  map.clearSelection();
  map.compose = null;
  map.selCar = id;
  map.lookAt(caravanPos(caravan, map.now()));
}

export function showHill(map: WorldMapWindow, id: number): void {
  const hill = HILLS.find((one) => one.id === id);
  if (!hill) return;
  map.clearSelection();
  map.compose = null;
  map.selHill = id;
  map.lookAt(hill);
}

export function focusCity(map: WorldMapWindow, id: number): void {
  const city = map.cityOf(id);
  if (!city || map.opts.place) return;
  map.clearSelection();
  map.compose = null;
  map.sel = city;
  map.lookAt(city);
}

/** Shows where a party of the player is headed. */
export function armyGo(map: WorldMapWindow, id: number): void {
  const info = map.info();
  const march = info?.marches.find((one) => one.id === id);
  if (!march || !info) return;
  const { bx: x, by: y } = march;
  // What they fought may be gone by now, and some foes come from no city: then he sees the place.
  if (x !== undefined && y !== undefined) map.lookAt({ x, y });
  if (march.nest !== undefined) showNest(map, march.nest);
  else if (march.boss !== undefined) showBoss(map, march.boss);
  else if (march.car !== undefined) showCaravan(map, march.car);
  else focusCity(map, march.from === info.me ? march.to : march.from);
}

/** Shows what a rally goes for; the card of that is where one joins it. */
export function showGoal(map: WorldMapWindow, { to, boss, nest }: WarRally): void {
  if (nest !== undefined) {
    if (map.selNest !== nest) showNest(map, nest);
  } else if (boss !== undefined) {
    if (map.selBoss !== boss) showBoss(map, boss);
  } else if (map.sel?.id !== to) focusCity(map, to);
}
