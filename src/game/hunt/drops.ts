import { rand, randPick } from '../../core/rand';
import { called, said, type Words } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import {
  ARTIFACT_BY_BOSS,
  ARTIFACT_BY_ID,
  type Artifact,
  addMaterials,
  artifactChance,
  artifactPower,
  artifactPrice,
  BOSS_MATS,
  LEGEND_BY_ID,
  LEGEND_ITEMS,
  MATERIAL_BY_BOSS,
} from '../../core/tables/materials';
import { bossCalled, sharedKind } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { pushEvent } from '../step/events';
import { bookIncome } from '../town/purse';

/** Rare things that bosses leave behind, and who gets them. */

const LEGEND_CHANCE = 0.2;
/** What the treasury gets for a legendary item that nobody keeps. */
const LEGEND_PRICE = 400_000;

/** A hero who can still take his share: he lives, and hasn't left for good. */
export function livingHero(city: City, id: number): Hero | null {
  if (id < 0) return null;
  for (const hero of city.heroes)
    if (hero.id === id) return hero.state === 'dead' || hero.state === 'gone' ? null : hero;
  return null;
}

/** Draws one of those who hurt the boss, by his part of the damage. */
export function luckyHero(city: City, boss: Monster, total: number): Hero | null {
  let left = rand(city) * total;
  let last: Hero | null = null;
  for (const id in boss.dmgBy) {
    left -= boss.dmgBy[id] ?? 0;
    last = livingHero(city, Number(id)) ?? last;
    if (left <= 0 && last) break;
  }
  return last;
}

function sell(city: City, gold: number): void {
  city.treasury += gold;
  bookIncome(city, gold);
}

/** He keeps a legendary item that beats his own, else the treasury gets its price. */
export function offerLegend(city: City, boss: Monster, hero: Hero, item: (typeof LEGEND_ITEMS)[number]): void {
  const own = hero.leg ? (LEGEND_BY_ID[hero.leg]?.power ?? 0) : 0;
  const news = { name: hero.name, boss: bossCalled(city, boss), icon: item.icon, leg: called(item) };
  if (item.power <= own) {
    sell(city, LEGEND_PRICE);
    pushLog(city, line('sim.log.legendSold', { ...news, gold: LEGEND_PRICE }), 'good');
    return;
  }
  hero.leg = item.id;
  heroNote(city, hero, said('sim.note.legend', news), 1);
  pushLog(city, line('sim.log.legend', news), 'good');
  pushEvent({ t: 'rare', id: hero.id, art: item.id });
}

export function offerArtifact(city: City, boss: Monster, hero: Hero, item: Artifact, zone: number): void {
  const own = hero.art ? ARTIFACT_BY_ID[hero.art] : null;
  const news = { name: hero.name, boss: bossCalled(city, boss), icon: item.icon, art: called(item) };
  if (artifactPower(item) <= artifactPower(own)) {
    const gold = artifactPrice(zone);
    sell(city, gold);
    pushLog(city, line('sim.log.artSold', { ...news, gold }), 'good');
    return;
  }
  hero.art = item.id;
  heroNote(city, hero, said('sim.note.ultraRare', news), 1);
  pushLog(city, line('sim.log.ultraRare', news), 'good');
  pushEvent({ t: 'rare', id: hero.id, art: item.id });
}

/** The bosses of the home city's fronts; tells the city by itself and adds nothing to the kill's own line. */
export function legendDrop(city: City, boss: Monster, total: number): '' {
  if (!boss.dmgBy || rand(city) >= LEGEND_CHANCE) return '';
  const item = randPick(city, LEGEND_ITEMS);
  const hero = luckyHero(city, boss, total);
  if (hero) offerLegend(city, boss, hero, item);
  return '';
}

/** Our own part of the damage in a ground shared with other lords. */
function ourShare(city: City, boss: Monster, total: number): number {
  if (!sharedKind(city, boss.zone)) return 1;
  let ours = 0;
  for (const id in boss.dmgBy) if (Number(id) >= 0) ours += boss.dmgBy[id] ?? 0;
  return ours / total;
}

/** Materials and artifacts of the New Realm's bosses, as a text for the kill's line. */
export function realmBossDrops(city: City, boss: Monster, total: number): Words {
  const found: Words[] = [];
  const share = ourShare(city, boss, total);
  const material = MATERIAL_BY_BOSS[boss.type];
  if (material) {
    const n = Math.round((rand(city) < 0.5 ? BOSS_MATS.b : BOSS_MATS.a) * share);
    if (n > 0) {
      addMaterials(city, { [material.id]: n });
      found.push(' ', said('sim.loot.mats', { n, icon: material.icon, mat: called(material) }));
      if (share < 0.999) found.push(' ', said('sim.loot.share', { pct: Math.round(share * 100) }));
    }
  }
  const artifact = ARTIFACT_BY_BOSS[boss.type];
  if (artifact && rand(city) < artifactChance(boss.zone)) {
    const hero = luckyHero(city, boss, total);
    if (hero) offerArtifact(city, boss, hero, artifact, boss.zone);
  }
  return found;
}
