import { WB_ELEMENT } from '../../art/combat/tables';
import { dist2 } from '../../core/math';
import { ARTIFACT_BY_BOSS, ARTIFACT_BY_ID, LEGEND_BY_ID } from '../../core/tables/materials';
import { MONSTERS } from '../../core/tables/monsters';
import { ALTAR, WALLS } from '../../core/tables/zones';
import type { EventOf, ViewEvent } from '../../core/types/events';
import { touch } from '../../settings/gfx';
import { isOn } from '../../settings/switches';
import type { CityView } from '../city';
import type { BossSeen, MonsterFigure } from '../types';

/** What the fallen leave behind. The rules have shared it out already; this only shows it. */

/** From farther away common monsters leave nothing to see. */
const LOOT_VIEW_DIST = 90;
const BOSS_REACH = 12;
const BOSS_HEROES = 6;
const LOOTER_REACH = 8;
/** Kills further back in the frame's events don't count as a find's source. */
const LOOK_BACK = 60;
const GREAT_LEVEL = 80;
const GREAT_TYPES: readonly string[] = ['bloodmoon', 'turtle'];

/** Heroes around a point, nearest first. */
function heroesNear(view: CityView, x: number, z: number, radius: number, count: number): number[] {
  const near: { id: number; d: number }[] = [];
  for (const hero of view.people.heroes.values()) {
    const d = dist2(hero.x, hero.z, x, z);
    if (d <= radius * radius && !hero.dead && !hero.inside && !hero.away) near.push({ id: hero.id, d });
  }
  return near
    .sort((a, b) => a.d - b.d)
    .slice(0, count)
    .map(({ id }) => id);
}

const heightOf = (view: CityView, hero: number | undefined): number =>
  view.people.heroes.get(hero ?? -1)?.group.position.y ?? 0;

/** Where a boss's chest lands: before it, on the side of the heroes who beat it. */
function lootFront(view: CityView, x: number, z: number, type: string): [dx: number, dz: number, distance: number] {
  const distance = (MONSTERS[type]?.r ?? 1) + 1.4;
  const hero = view.people.heroes.get(heroesNear(view, x, z, BOSS_REACH, 1)[0] ?? -1);
  const dx = (hero?.x ?? view.camera.position.x) - x;
  const dz = (hero?.z ?? view.camera.position.z) - z;
  const length = Math.hypot(dx, dz) || 1;
  return [dx / length, dz / length, distance];
}

/** The figure of one who fell there in this frame; great ones are still falling. */
export const fallenAt = ({ beasts: { gone, falling } }: CityView, x: number, z: number): MonsterFigure | undefined =>
  [...gone, ...falling].find(({ who, ph0 }) => !ph0 && dist2(who.x, who.z, x, z) < 1);

/** The hero who gets a common monster's loot: who found something there, else the nearest. */
function looter(view: CityView, events: readonly ViewEvent[], index: number, x: number, z: number): number {
  for (let i = index + 1; i < events.length; i++) {
    const event = events[i];
    if (event?.t === 'kill') break;
    if ((event?.t === 'drop' || event?.t === 'rare') && view.people.heroes.has(event.id)) return event.id;
  }
  return heroesNear(view, x, z, LOOTER_REACH, 1)[0] ?? -1;
}

/** Takes the boss that was last seen where one fell. */
function takeSeen({ beasts: { bossAt } }: CityView, x: number, z: number, type: string): BossSeen | undefined {
  let found: number | undefined;
  let least = 16;
  for (const [id, seen] of bossAt) {
    const d = dist2(seen.x, seen.z, x, z);
    if (seen.type !== type || d >= least) continue;
    least = d;
    found = id;
  }
  if (found === undefined) return undefined;
  const seen = bossAt.get(found);
  bossAt.delete(found);
  return seen;
}

interface BossHoard {
  readonly grade: 2 | 3 | 4 | 5;
  readonly chests: number;
  readonly items: number;
  readonly coins: number;
}

const COINS = { 2: 8, 3: 10, 4: 14, 5: 18 } as const;

/** How much a boss's fall showers on the ground. */
export function bossHoard(type: string, seen: Partial<BossSeen> | undefined, small: boolean): BossHoard {
  const level = seen?.lv ?? 1;
  const world = seen ? seen.zone === ALTAR : type in WB_ELEMENT;
  const lich = seen?.lich === true;
  const big = world || seen?.zone === WALLS || GREAT_TYPES.includes(type) || level >= GREAT_LEVEL;
  const grade = lich ? 5 : world ? 4 : big || ARTIFACT_BY_BOSS[type] ? 3 : 2;
  const byLevel = level < 25 ? 1 : level < 50 ? 2 : level < 80 ? 3 : 4;
  const wished = Math.max(byLevel, big ? 3 : 0) + (world ? 1 : 0) + (lich ? 1 : 0);
  const chests = Math.min(small ? 4 : 6, wished);
  const items = Math.min(small ? 3 : 6, chests - 1 + (world ? 1 : 0));
  const coins = Math.round((COINS[grade] + 3 * (chests - 1)) * (small ? 0.6 : 1));
  return { grade, chests, items, coins };
}

function bossLoot(
  view: CityView,
  { x, z, type }: EventOf<'kill'>,
  heroes: readonly number[],
  height: number,
  front: readonly [number, number, number],
): void {
  const { grade, chests, items, coins } = bossHoard(type, takeSeen(view, x, z, type), touch);
  view.loot.bossChests(x, z, height, grade, chests, items, coins, heroes, ...front);
}

/** Shows the loot of a kill; answers how many drops it started, 0 or 1. */
export function lootKill(view: CityView, events: readonly ViewEvent[], index: number, kill: EventOf<'kill'>): number {
  if (!isOn('loot')) return 0;
  const { x, z, type, boss } = kill;
  if (boss) {
    const heroes = heroesNear(view, x, z, BOSS_REACH, BOSS_HEROES);
    const height = heightOf(view, heroes[0]);
    const front = lootFront(view, x, z, type);
    if (type === 'lair') {
      const [dx, dz, d] = front;
      view.loot.drop('crate', 2, x + dx * d, z + dz * d, height, heroes[0] ?? -1);
    } else bossLoot(view, kill, heroes, height, front);
    return 1;
  }
  if (type === 'exploder') return 0;
  const elite = fallenAt(view, x, z)?.ring === 'elite';
  if (!elite && (view.fxLow || view.cam.dist > LOOT_VIEW_DIST)) return 0;
  const hero = looter(view, events, index, x, z);
  if (hero < 0) return 0;
  const height = heightOf(view, hero);
  const r = MONSTERS[type]?.r ?? 0.5;
  if (elite) view.loot.drop('crate', 1, x, z, height, hero);
  else if (r >= 1 && Math.random() < 0.5) view.loot.drop('pouch', 0, x, z, height, hero);
  else view.loot.coins(x, z, height, r >= 0.9 ? 3 : r >= 0.6 || Math.random() < 0.4 ? 2 : 1, hero);
  return 1;
}

/** A thing that a hero found: its shape, its rarity and its name. */
export interface Find {
  readonly kind: string;
  readonly tier: number;
  readonly name: string | undefined;
}

const RARE_SHAPES: Readonly<Record<string, string>> = {
  crown: 'crown',
  hornhelm: 'crown',
  voidblade: 'sword',
  bonecleaver: 'axe',
  yakhide: 'shield',
};

/** Artifacts are rarer than legendary gear. */
export const rareFind = ({ art }: { readonly art: string }): Find => ({
  kind: RARE_SHAPES[art] ?? 'gem',
  tier: ARTIFACT_BY_ID[art] ? 5 : 4,
  name: (ARTIFACT_BY_ID[art] ?? LEGEND_BY_ID[art])?.name,
});

/** The kill that a find comes from. */
function sourceOf(
  events: readonly ViewEvent[],
  index: number,
  x: number,
  z: number,
  boss: boolean,
): EventOf<'kill'> | null {
  const reach = boss ? 14 : 8;
  for (let i = index - 1; i >= Math.max(0, index - LOOK_BACK); i--) {
    const event = events[i];
    if (event?.t !== 'kill' || (boss && !event.boss)) continue;
    if (dist2(event.x, event.z, x, z) <= reach * reach) return event;
  }
  return null;
}

interface Finder {
  readonly id: number;
  readonly x: number;
  readonly z: number;
}

/** A hero has found something: it flies to him from where the monster fell. */
export function lootItem(
  view: CityView,
  events: readonly ViewEvent[],
  index: number,
  { id: hero, x, z }: Finder,
  { kind, tier, name }: Find,
  boss: boolean,
): void {
  if (!isOn('loot')) return;
  const kill = sourceOf(events, index, x, z, boss);
  let fromX = kill?.x ?? 0;
  let fromZ = kill?.z ?? 0;
  if (!kill) {
    const angle = 2 * Math.PI * Math.random();
    fromX = x + 1.2 * Math.cos(angle);
    fromZ = z + 1.2 * Math.sin(angle);
  } else if (boss) {
    // It comes off the boss's edge, not out of its middle.
    const distance = Math.hypot(x - fromX, z - fromZ) || 1;
    const step = Math.min(0.75 * distance, (MONSTERS[kill.type ?? '']?.r ?? 1) + 0.6) / distance;
    fromX += (x - fromX) * step;
    fromZ += (z - fromZ) * step;
  }
  view.loot.drop(kind, tier, fromX, fromZ, heightOf(view, hero), hero, name ? { label: name } : {});
}
