import { housingCap, nextZone } from '../../src/core/formulas/cityrules';
import { cosmeticGoldPrice, ownsCosmetic } from '../../src/core/formulas/cosmrules';
import { WALL_ADDON_MAX, wallAddonCost, wallAddonNeed, wallLevel, wallUpgradeCost } from '../../src/core/formulas/wall';
import {
  COMMONS_PLOT,
  doublePlotFree,
  isWallSlot,
  PORTAL_PLOT,
  plotFree,
  siteNeighbours,
} from '../../src/core/map/layout';
import { buildingLevel, hallLevel, isRealm, plotOfKind } from '../../src/core/state/city';
import { BUILDING_IDS, buildingCost, REALM_ONLY_BUILDINGS } from '../../src/core/tables/buildings';
import { COSMETICS } from '../../src/core/tables/cosmetics';
import { isTowerType, REALM_FOUND_COST, RUNES_MAX } from '../../src/core/tables/tuning';
import {
  PROJECTS,
  projectCost,
  WONDER_MAX,
  WONDERS,
  wonderCost,
  wonderLevel,
  wondersOpen,
} from '../../src/core/tables/wonders';
import { cityZones } from '../../src/core/tables/zones';
import type { City } from '../../src/core/types/city';
import {
  COURT_OPEN_PRICE,
  courtOpen,
  courtTowerKinds,
  courtTowerLevel,
  courtTowerPrice,
  stoneLvCap,
  stoneLvPrice,
  WORKSHOP_PRICE,
  workshopCap,
} from '../../src/game/court/court';
import {
  grandBountyPrice,
  grandBountyReady,
  plotBuildBlock,
  plotLevelCap,
  upgradeBlock,
  zoneUnlockBlock,
} from '../../src/game/town/build';

/** What a lord would like to have, with its price: from the first house to the last stage of a wonder. */

export interface Order {
  readonly command: string;
  readonly args: readonly unknown[];
  readonly cost: number;
}

/** Something worth having; the lord takes what gives most for its gold, and saves for it when he must. */
interface Wish extends Order {
  /** How much dearer than a plain upgrade it may be. */
  readonly worth: number;
}

const wish = (worth: number, cost: number, command: string, ...args: unknown[]): Wish => ({
  command,
  args,
  cost,
  worth,
});

const BASICS = ['inn', 'blacksmith', 'alchemist', 'market', 'temple', 'armorer'];
/** The New Realm's own, in the order in which they pay. */
const REALM_FIRST = ['school', 'bastion', 'gym', 'track', 'anvil', 'workshop', 'warhall', 'motel', 'epic', 'lookout'];

/** The Mech Works stand on two plots side by side: in the New Realm nothing else gets these. */
const MECH_PLOT = 69;
const keptForMechs = (city: City, plot: number): boolean =>
  isRealm(city) && plotOfKind(city, 'mechworks') < 0 && siteNeighbours(MECH_PLOT).includes(plot);

function freePlot(city: City, kind: string): number {
  if (kind === 'warp') return city.plots[PORTAL_PLOT]?.type ? -1 : PORTAL_PLOT;
  if (kind === 'commons') return city.plots[COMMONS_PLOT]?.type ? -1 : COMMONS_PLOT;
  const fits = (i: number): boolean => {
    if (isTowerType(kind)) return isWallSlot(i) && !city.plots[i]?.type;
    if (kind === 'mechworks') return doublePlotFree(city, i);
    return plotFree(city, i) && !keptForMechs(city, i) && (kind !== 'arena' || i > 5);
  };
  // The inner ring is small: it is for shops, so houses and towers begin outside.
  const outer = kind === 'house' || kind === 'tower' || kind === 'arena';
  const plots = city.plots.map((_, i) => i).filter(fits);
  return (outer ? plots.find((i) => i > 5) : undefined) ?? plots[0] ?? -1;
}

export const people = (city: City): number => city.heroes.filter(({ state }) => state !== 'gone').length;

function housing(city: City): Wish[] {
  if (people(city) < housingCap(city)) return [];
  const wishes: Wish[] = [];
  city.plots.forEach(({ type, level, build }, i) => {
    if (type !== 'house' || build || level >= Math.min(3, plotLevelCap(city, 'house'))) return;
    wishes.push(wish(8, buildingCost('house', level + 1), 'upgrade', i));
  });
  const plot = freePlot(city, 'house');
  if (plot >= 0) wishes.push(wish(10, buildingCost('house', 1), 'build', plot, 'house'));
  return wishes;
}

/** The city as it would be with all the gold in the world: what is refused there is refused for another reason. */
const withGold = (city: City): City => ({ ...city, treasury: Number.POSITIVE_INFINITY });

function newBuildings(city: City): Wish[] {
  const rich = withGold(city);
  const kinds = [...BUILDING_IDS, 'warp', 'commons'];
  const wishes: Wish[] = [];
  for (const kind of kinds) {
    const many = kind === 'house' || kind === 'tower' || isTowerType(kind);
    const have = city.plots.filter(({ type }) => type === kind).length;
    if (kind === 'house' || have >= (many ? 2 : 1)) continue;
    const plot = freePlot(city, kind);
    if (plot < 0 || plotBuildBlock(rich, plot, kind)) continue;
    const worth = BASICS.includes(kind) ? 12 : REALM_FIRST.includes(kind) ? 6 : kind === 'warp' ? 20 : 4;
    wishes.push(wish(worth, buildingCost(kind, 1), 'build', plot, kind));
  }
  return wishes;
}

function upgrades(city: City): Wish[] {
  const rich = withGold(city);
  const wishes: Wish[] = [];
  city.plots.forEach(({ type, level }, i) => {
    if (!type || upgradeBlock(rich, i)) return;
    const own = REALM_ONLY_BUILDINGS.includes(type);
    const worth = i === 0 ? 8 : own ? 3 : BASICS.includes(type) || type === 'academy' ? 1.5 : 1;
    wishes.push(wish(worth, buildingCost(type, level + 1), 'upgrade', i));
  });
  return wishes;
}

/** Bosses a minute, where heroes slay one every half hour. */
const BOSS_FALLS = 1 / 30;

function ventures(city: City): Wish[] {
  const wishes: Wish[] = [];
  const zone = nextZone(city);
  if (zone > 0 && !zoneUnlockBlock(city, zone)) {
    wishes.push(wish(10, cityZones(city)[zone]?.unlockCost ?? 0, 'unlock', zone));
  }
  if (hallLevel(city) >= 4) {
    for (const project of PROJECTS) {
      const stages = city.projects[project.id] ?? 0;
      wishes.push(wish(1, projectCost(project, stages), 'project', project.id, stages % 2 ? 'b' : 'a'));
    }
  }
  const founds = !isRealm(city) && !city.realm && buildingLevel(city, 'warp') > 0 && people(city) >= 50;
  if (founds) wishes.push(wish(20, REALM_FOUND_COST, 'found', 'coast'));
  return wishes;
}

function defences(city: City): Wish[] {
  const wishes: Wish[] = [];
  const realm = isRealm(city);
  const level = wallLevel(city);
  if (level < 5) wishes.push(wish(0.5, wallUpgradeCost(level + 1, realm), 'wallUp'));
  if (!realm) return wishes;
  for (const kind of ['moat', 'spike'] as const) {
    const next = (city.wall?.[kind] ?? 0) + 1;
    if (next > WALL_ADDON_MAX || level < wallAddonNeed(next)) continue;
    wishes.push(wish(0.5, wallAddonCost(kind, next), `${kind}Up`));
  }
  return wishes;
}

/** The City Stone and the court around it. */
function stoneWorks(city: City): Wish[] {
  if (!courtOpen(city)) return [];
  const { kk } = city;
  if (!kk) return [wish(1, COURT_OPEN_PRICE, 'kkOpen')];
  const wishes: Wish[] = [];
  if (kk.lv < stoneLvCap(hallLevel(city))) wishes.push(wish(1, stoneLvPrice(kk.lv + 1), 'kkUp'));
  for (const kind of courtTowerKinds(city)) {
    const level = courtTowerLevel(kk, kind);
    if (level < kk.lv) wishes.push(wish(0.7, courtTowerPrice(kind, level + 1), 'kkTUp', kind));
  }
  const workshop = kk.ws ?? 0;
  if (workshop < workshopCap(kk.lv)) wishes.push(wish(0.7, WORKSHOP_PRICE[workshop + 1] ?? 0, 'kkWs'));
  return wishes;
}

/** Gold for the heroes of the home city, by way of a boss: without it they take weeks to buy all their runes. */
function largesse(city: City): Wish[] {
  if (isRealm(city) || !grandBountyReady(city)) return [];
  if (city.heroes.some(({ rune = 0 }) => rune >= RUNES_MAX)) return [];
  const zone = Math.max(...city.zones.map(({ pace }, i) => ((pace?.bosses ?? 0) > BOSS_FALLS ? i : -1)));
  const price = grandBountyPrice(city);
  if (zone < 0 || (city.zones[zone]?.bounty ?? 0) > price / 4) return [];
  return [wish(2, price, 'grandBounty', zone)];
}

/** What is left to wish for when everything stands: wonders, and looks that cost days of income. */
function splendour(root: City): Wish[] {
  if (!wondersOpen(root)) return [];
  const wishes: Wish[] = [];
  for (const { id } of WONDERS) {
    if (wonderLevel(root, id) < WONDER_MAX) wishes.push(wish(1, wonderCost(root, id), 'wonder', id));
  }
  for (const look of COSMETICS) {
    if (look.src !== 'gold' || ownsCosmetic(root, look.id)) continue;
    wishes.push(wish(0.3, cosmeticGoldPrice(root, look), 'cosGold', look.id));
  }
  return wishes;
}

/** All that can be had now, the most for its gold first. */
export const wishesOf = (root: City, city: City): Wish[] =>
  [
    ...housing(city),
    ...newBuildings(city),
    ...upgrades(city),
    ...ventures(city),
    ...largesse(city),
    ...defences(city),
    ...stoneWorks(city),
    ...splendour(root),
  ].sort((a, b) => a.cost / a.worth - b.cost / b.worth);
