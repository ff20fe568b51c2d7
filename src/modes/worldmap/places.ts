import { fmtNum } from '../../core/i18n';
import { clamp } from '../../core/math';
import { mapBossModel } from '../../core/tables/mapboss';
import type { CaravanEntry, WorldBossEntry } from '../../net/records/world';
import { hexPx } from './hexes';
import type { Point } from './points';
import type { WorldMapWindow } from './window';

/** Where the things that travel are now, and how large they all stand on screen. */

const between = (fx: number, fy: number, tx: number, ty: number, share: number): Point => ({
  x: fx + (tx - fx) * share,
  y: fy + (ty - fy) * share,
});

const travelled = (now: number, depart: number, arrive: number): number =>
  clamp((now - depart) / Math.max(1, arrive - depart), 0, 1);

export function bossPos({ x, y, state, tx, ty, depart = 0, arrive = 0 }: WorldBossEntry, now: number): Point {
  if (tx === undefined || ty === undefined || state === 'idle') return { x, y };
  return state === 'fight' ? { x: tx, y: ty } : between(x, y, tx, ty, travelled(now, depart, arrive));
}

type Project = (x: number, y: number) => readonly [number, number];
/** A city's mark grows with its castle up to this level. */
const GREAT_HALL = 10;

export const caravanPos = ({ fx, fy, tx, ty, depart, arrive }: CaravanEntry, now: number): Point =>
  between(fx, fy, tx, ty, travelled(now, depart, arrive));

/** Radius of a marker in pixels. */
export const caravanRadius = (scale: number): number => clamp(5 + 5 * scale, 7, 14);

export const caravanLabel = ({ fromName, gold }: CaravanEntry): string =>
  gold > 0 ? `${fromName} · ~${fmtNum(gold)}` : fromName;

/** Where it stands on the screen: at either end of its road beside the city, which would hide it. */
export function caravanSpot(
  caravan: CaravanEntry,
  now: number,
  project: Project,
  scale: number,
): [x: number, y: number] {
  const [fx, fy] = project(caravan.fx, caravan.fy);
  const [tx, ty] = project(caravan.tx, caravan.ty);
  const road = Math.hypot(tx - fx, ty - fy);
  const beside = Math.min(road / 2, cityRadius(scale, GREAT_HALL) + caravanRadius(scale) + 2);
  const gone = clamp(travelled(now, caravan.depart, caravan.arrive) * road, beside, road - beside) / (road || 1);
  return [fx + (tx - fx) * gone, fy + (ty - fy) * gone];
}

/** The nearest caravan under a point of the screen. */
export function caravanHit(
  caravans: readonly CaravanEntry[],
  now: number,
  project: Project,
  scale: number,
  [px, py]: readonly [number, number],
): { id: number; d: number } | null {
  let best: { id: number; d: number } | null = null;
  for (const caravan of caravans) {
    const [sx, sy] = caravanSpot(caravan, now, project, scale);
    const d = Math.hypot(sx - px, sy - py);
    if (d < caravanRadius(scale) + 8 && (!best || d < best.d)) best = { id: caravan.id, d };
  }
  return best;
}

// Sizes in pixels

export function cityRadius(scale: number, hall: number): number {
  const hex = hexPx(scale);
  return hex >= 12 ? hex * 0.46 : clamp(hex * 0.3, 2.2, 4.2) + Math.min(10, hall) * 0.1;
}
export const bossRadius = (scale: number, tier: number): number =>
  clamp(6 + scale * 6, 9, 17) + mapBossModel(tier) * 1.5;

/** Room for a boss's name between it and the city below, in pixels. */
const NAME_ROOM = 18;
/** Pixels between two badges: each has a glow of its own. */
const BADGE_GAP = 8;

type Seen = Pick<WorldMapWindow, 'data' | 'scale'>;

/** Above a city that it would cover, so that both can be seen and touched. */
function badgeSpot({ data, scale }: Seen, boss: WorldBossEntry, now: number): Point {
  const { x, y } = bossPos(boss, now);
  if (boss.state === 'march') return { x, y };
  const reach = (hall: number): number => (bossRadius(scale, boss.tier) + cityRadius(scale, hall)) / scale;
  const city = data?.cities.find((one) => Math.hypot(one.x - x, one.y - y) < reach(one.hall));
  return city ? { x: city.x, y: city.y - reach(city.hall) - NAME_ROOM / scale } : { x, y };
}

export interface Badge extends Point {
  readonly boss: WorldBossEntry;
}

/** Where the badges of all bosses stand: one that would cover another stands to the right of it, unless either only passes by. */
export function bossBadges(map: Seen, now: number): Badge[] {
  const badges: Badge[] = [];
  for (const boss of map.data?.bosses ?? []) {
    let { x, y } = badgeSpot(map, boss, now);
    for (const other of badges) {
      if (boss.state === 'march' || other.boss.state === 'march') continue;
      const room = (bossRadius(map.scale, boss.tier) + bossRadius(map.scale, other.boss.tier) + BADGE_GAP) / map.scale;
      if (Math.hypot(other.x - x, other.y - y) < room) [x, y] = [other.x + room, other.y];
    }
    badges.push({ boss, x, y });
  }
  return badges;
}

export const hillRadius = (scale: number, tier: number): number => clamp(6 + scale * 6, 9, 17) + (tier === 2 ? 3 : 0);
