import { grantCosmetic, inShopNow, ownsCosmetic, ownsSkin, unlockSkin } from '../../core/formulas/cosmrules';
import { t } from '../../core/i18n';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../core/spans';
import { hallLevel, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { buildingCalled, buildingName } from '../../core/tables/buildings';
import { COSMETIC_IDS, cosmeticGemPrice } from '../../core/tables/cosmetics';
import { SKINS, skinCalled, skinGemPrice } from '../../core/tables/skins';
import type { City } from '../../core/types/city';
import { unlockStoneLook } from '../court/court';
import { addFreeze, freezeCount, rerollQuest, spinWheel } from '../goals/daily';
import { FREEZE_MAX } from '../goals/rewards';
import { badCommand } from '../orders/args';
import { builderSync } from '../town/build';

/** What gems buy and where they come from. The server keeps the balance; the rules only apply what it has charged. */

// Prices

interface GemPrice {
  readonly icon: string;
  readonly cost: number;
  /** Uses in each period; 0 for as many as one likes. */
  readonly lim: number;
  readonly per: 'day' | 'week';
}
const price = (icon: string, cost: number, lim = 0, per: GemPrice['per'] = 'day'): GemPrice => ({
  icon,
  cost,
  lim,
  per,
});

/** Time, marches and looks have prices of their own. The last three are no longer sold but named in old histories. */
export const GEM_PRICES = {
  finish: price('⚡', 0),
  spin: price('🎡', 20, 3),
  reroll: price('🔄', 10, 3),
  freeze: price('🧊', 60, 2, 'week'),
  builder: price('👷', 300, 1, 'week'),
  m50: price('📯', 50, 5),
  m30: price('🐎', 30, 5),
  hurry: price('💨', 0, 10),
  kkLook: price('🔮', 300),
  skin: price('👘', 200),
  cos: price('🎨', 0),
  h1: price('⏩', 0),
  h6: price('⏭️', 0),
  double: price('💰', 0),
} as const satisfies Record<string, GemPrice>;
export type GemItem = keyof typeof GEM_PRICES;

export const GEM_SPEND_LIST = [
  'finish',
  'spin',
  'reroll',
  'freeze',
  'builder',
  'm50',
  'm30',
  'hurry',
  'kkLook',
  'skin',
  'cos',
] as const satisfies readonly GemItem[];

/** Writs of each kind that fit into the bag. */
export const BAG_MAX = 20;
/** Writs are kept in the bag until a march needs them. */
export const isBagItem = (id: string): id is 'm50' | 'm30' => id === 'm50' || id === 'm30';

/** How long a hired builder stays. */
export const BUILDER_DAYS_MS = WEEK_MS;

// Gems earned

export const GEM_SOURCES = { qchest: 2, wchest: 10, arena: 1, arenaDay: 5, field: 10, aquest: 5, keep: 20 } as const;
/** Days after which the login calendar begins anew, and the gems of some of them. */
export const LOGIN_CYCLE = 28;
export const LOGIN_GEMS: Readonly<Record<number, number>> = { 7: 10, 14: 15, 21: 20, 28: 40 };
/** Once, for each of these castle levels and for the New Realm. */
export const MILESTONE_GEMS = { halls: { 5: 50, 8: 100, 10: 150 }, realm: 200 } as const;
/** Lords who get gems for a Crimson Moon. */
export const MOON_GEM_PLACES = 50;
export const MOON_GEMS = { top50: 20, 1: 100 } as const;
export const SEASON_GEMS = { any: 20, 1: 150 } as const;
export const WB_GEMS = { any: 5, top3: 25 } as const;

/** Lords who get gems for a period of Stone Sieges. */
export const PRIZED_SIEGERS = 10;
export function topRewardGems(rank: number): number {
  if (!(rank >= 1 && rank <= PRIZED_SIEGERS)) return 0;
  return rank === 1 ? 100 : rank <= 3 ? 60 : 30;
}

// Marches

/** Relay horses save half an hour. */
export const RELAY_CUT_MS = 1_800_000;
/** The last ten minutes before a raid belong to its target, whose bell rings then. */
export const HOSTILE_HURRY_FLOOR_MS = 600_000;

/** What hurrying a march would bring; null when there is too little road left to save. */
export function hurryQuote(
  leftMs: number,
  how: 'm50' | 'm30' | 'gem',
  hostile: boolean,
): { left: number; saved: number; cost: number } | null {
  const floor = hostile ? HOSTILE_HURRY_FLOOR_MS : 0;
  const left = Math.max(floor, how === 'm30' ? leftMs - RELAY_CUT_MS : leftMs / 2);
  const saved = leftMs - left;
  if (!(saved >= MINUTE_MS)) return null;
  return { left, saved, cost: how === 'gem' ? Math.ceil(saved / MINUTE_MS) : 0 };
}

// Spending

export const GEM_SPENDS = ['finish', 'spin', 'reroll', 'freeze', 'builder', 'skin', 'cos', 'kkLook'] as const;
/** What the server charges for and the rules carry out. */
export type GemSpend = (typeof GEM_SPENDS)[number];
export const isGemSpend = (kind: string): kind is GemSpend => (GEM_SPENDS as readonly string[]).includes(kind);

export interface GemsUsed {
  used: number;
  spin?: unknown;
}

/** The castle that a hired builder asks for. */
export const BUILDER_HALL = 6;
const priceChanged = () => t('gem.err.price');

/** A gem for each minute that a build still takes. */
export function finishGems(city: City, plot: number): number {
  const build = city.plots[plot]?.build;
  return build ? Math.max(0, Math.ceil((build.end - city.time) / 60)) : 0;
}

function finishBuild(city: City, index: number, paid: number): GemsUsed | string {
  const plot = city.plots[index];
  if (!plot?.build) return t('game.actions.noBuild');
  const gems = finishGems(city, index);
  if (gems > paid) return priceChanged();
  plot.build.end = Math.min(plot.build.end, city.time);
  if (plot.type) {
    const name = buildingCalled(plot.type, isRealm(city));
    pushLog(city, line('gem.log.finish', { name, n: plot.build.to, gems }), 'build');
  }
  return { used: gems };
}

function hireBuilder(city: City, until: number): string | undefined {
  if (hallLevel(city) < BUILDER_HALL) {
    return t('gem.err.builderHall', { name: buildingName('townhall', isRealm(city)), n: BUILDER_HALL });
  }
  if (city.xb) return t('gem.err.builderOn');
  if (!(until > 0)) return badCommand();
  city.xb = until;
  builderSync(city);
  pushLog(city, line('gem.log.builder', { n: BUILDER_DAYS_MS / DAY_MS }), 'build');
}

function buySkin(root: City, index: number, paid: number): GemsUsed | string {
  const skin = SKINS[index];
  const cost = skinGemPrice(index);
  if (!skin || cost <= 0) return badCommand();
  if (paid < cost) return priceChanged();
  if (ownsSkin(root, skin.id)) return t('skin.err.have');
  unlockSkin(root, skin.id);
  pushLog(root, line('skin.log.unlock', { icon: skin.icon, name: skinCalled(skin.id) }), 'good');
  return { used: cost };
}

function buyLook(root: City, index: number, paid: number): GemsUsed | string {
  const id = COSMETIC_IDS[index];
  const cost = cosmeticGemPrice(index);
  if (id === undefined || cost <= 0) return badCommand();
  if (paid < cost) return priceChanged();
  if (ownsCosmetic(root, id)) return t('tok.err.owned');
  grantCosmetic(root, id);
  return { used: cost };
}

/** What a purchase costs; `max` is what the player has agreed to for a build, whose price falls by the minute. */
export function gemCost(item: GemItem, value: number, max: number): number {
  if (item === 'finish') return max;
  if (item === 'skin') return skinGemPrice(value);
  return item === 'cos' ? cosmeticGemPrice(value) : GEM_PRICES[item].cost;
}

export type GemFault = 'freezeFull' | 'owned' | 'vit' | 'builderOn' | 'builderHall';

/** Why a purchase can't be meant for that city, as a code; empty when nothing speaks against it. */
export function gemRefusal(root: City, city: City, item: GemItem, value: number, now: number): GemFault | '' {
  if (item === 'freeze') return freezeCount(root) >= FREEZE_MAX ? 'freezeFull' : '';
  if (item === 'skin') return ownsSkin(root, SKINS[value]?.id ?? '') ? 'owned' : '';
  if (item === 'cos') {
    const id = COSMETIC_IDS[value] ?? '';
    if (ownsCosmetic(root, id)) return 'owned';
    return inShopNow(id, now) ? '' : 'vit';
  }
  if (item !== 'builder') return '';
  if (city.xb) return 'builderOn';
  return hallLevel(city) < BUILDER_HALL ? 'builderHall' : '';
}

/** Carries out a purchase that the server has charged `paid` gems for; a text gives them back. */
export function spendGems(root: City, city: City, kind: GemSpend, value: number, paid: number): GemsUsed | string {
  if (kind === 'finish') return finishBuild(city, value, paid);
  const { cost } = GEM_PRICES[kind];
  if (paid < cost) return priceChanged();
  let block: string | null | undefined;
  switch (kind) {
    case 'spin': {
      const spin = spinWheel(root, root, true);
      return typeof spin === 'string' ? spin : { used: cost, spin };
    }
    case 'skin':
      return buySkin(root, value, paid);
    case 'cos':
      return buyLook(root, value, paid);
    case 'reroll':
      block = rerollQuest(root, value);
      break;
    case 'freeze':
      block = addFreeze(root);
      break;
    case 'builder':
      block = hireBuilder(city, value);
      break;
    case 'kkLook':
      block = isRealm(city) ? unlockStoneLook(city, value) : badCommand();
      break;
    default:
      return badCommand();
  }
  return typeof block === 'string' ? block : { used: cost };
}

/** The hired builder's time is over in every city where it ended by then; he finishes what he has begun. */
export function endBuilder(root: City, time: number): null {
  for (const city of [root, root.realm]) {
    if (!city?.xb || city.xb > time) continue;
    delete city.xb;
    pushLog(city, line('gem.log.builderEnd'), 'info');
  }
  return null;
}
