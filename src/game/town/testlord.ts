/*
 * Gives a root city and its New Realm a full set of lasting possessions, and reads them back as
 * one detached record that can be compared later. winEverything goes through the game's own buying
 * functions for part of this and writes the remaining fields directly. It opens the court before
 * unlocking its looks, and fills the cube's record before buying from it. What it adds should also
 * appear in treasures if it is meant to be compared.
 */
import { linkRealm } from '../../core/formulas/formulas';
import { COSMETIC_IDS } from '../../core/tables/cosmetics';
import { lordsMoonRecord, normMoonRecord } from '../../core/tables/moon';
import { SKINS } from '../../core/tables/skins';
import type { City } from '../../core/types/city';
import { COURT_LOOKS, COURT_OPEN_PRICE, foundCourt, unlockStoneLook } from '../court/court';
import { buyCubeItem } from '../cube/lord';
import { CUBE_LOOKS, CUBE_MEDAL_SHOP, cubeState } from '../cube/record';
import { ACHIEVEMENTS } from '../goals/achievements';
import { addMedals, upgradeHearth } from '../heroes/partycmd';
import { spendGems } from '../online/gems';

/** For tests: a lord who has one of everything that can be bought or won for good. */

const ENOUGH = 1e6;
/** They go up and down with the city, or with a prize that comes at any moment. */
const OF_THE_DAY = ['pop', 'level', 'fame', 'legends'];

/** Opens the court that each New Realm needs anew. */
export function openCourt(root: City): void {
  // Does nothing without a realm, whereas winEverything throws before it gets here.
  const { realm } = root;
  if (!realm) return;
  linkRealm(root);
  Object.assign(realm.plots[0] ?? {}, { level: 8 });
  // The opening price is added just before the founding, so the realm's own gold need not cover
  // it.
  realm.treasury += COURT_OPEN_PRICE;
  foundCourt(realm);
}

export function winEverything(root: City): void {
  const { realm } = root;
  if (!realm) throw new Error('no New Realm');
  openCourt(root);
  Object.assign(root.plots[1] ?? {}, { type: 'lodge', level: 1 });
  // The loops pass positions in the tables, not ids.
  for (const i of SKINS.keys()) spendGems(root, root, 'skin', i, ENOUGH);
  for (const i of COSMETIC_IDS.keys()) spendGems(root, root, 'cos', i, ENOUGH);
  for (const i of COURT_LOOKS.keys()) unlockStoneLook(realm, i);
  spendGems(root, root, 'freeze', 0, ENOUGH);
  Object.assign(cubeState(root), { nis: ENOUGH, best: 17, n: 4 });
  for (const { id } of [...CUBE_LOOKS, ...CUBE_MEDAL_SHOP]) buyCubeItem(root, root, id);
  addMedals(root, ENOUGH);
  for (const upgrade of ['sz', 'au', 'ra']) upgradeHearth(root, upgrade);
  // The index sets the two cities one apart, 40 wins against 41 for example, so values taken from
  // the wrong city would show.
  for (const [i, city] of [root, realm].entries()) {
    city.arena.wins += 40 + i;
    city.lair.destroyed = 20 + i;
    city.evz = normMoonRecord({ kills: 900 + i, boss: 35 + i, cos: ['cloak'] });
    Object.assign(city.totals, { kills: 9000 + i, bosses: 80 + i, tax: 9e6, shop: 7e6, deaths: 60 + i });
  }
  root.worldBoss.kills = 9;
  Object.assign(root.relics, { moonseal: 3 });
  Object.assign(root, {
    achievements: { kills: 2 },
    ageTree: { banner: 2 },
    wonders: { garden: 2 },
    seasonAw: ['title:season3_fame_1'],
  });
  root.col.tt = ['hunter'];
}

/** What nobody may take from him, however often he starts over. */
export function treasures(root: City) {
  const { cosm, relics, wonders, achievements, ageTree, seasonAw, ocak, kup, daily, col } = root;
  const { kills, boss, cos } = lordsMoonRecord(root);
  // The ids in OF_THE_DAY are left out, since their values may fall without anything being taken
  // from him.
  const counts = ACHIEVEMENTS.filter(({ id }) => !OF_THE_DAY.includes(id)).map(({ id, value }) => [id, value(root)]);
  // The clone cuts the record loose from root, so later play cannot change a snapshot already
  // taken. Absent records come out as undefined instead of throwing.
  return structuredClone({
    looks: cosm.own,
    skins: cosm.skins,
    titles: col.tt,
    relics,
    wonders,
    achievements,
    ageTree,
    seasonAw,
    ocak,
    stone: [root.realm?.kk?.so, root.realm?.kk?.sk],
    cube: [kup?.own, kup?.pal, kup?.pk, kup?.nis, kup?.best, kup?.n],
    moon: [kills, boss, cos],
    freeze: daily?.freeze,
    counts,
  });
}
