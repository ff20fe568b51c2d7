import { monthKey } from '../../core/calendar';
import { nextShowcaseMonth, ownsCosmetic, showcaseOf } from '../../core/formulas/cosmrules';
import { t } from '../../core/i18n';
import { DAY_MS, HOUR_S, MINUTE_MS } from '../../core/spans';
import { hallLevel, isRealm } from '../../core/state/city';
import { buildingName } from '../../core/tables/buildings';
import { COSMETIC_IDS, COSMETICS, type Cosmetic, cosmeticGemPrice, cosmeticName } from '../../core/tables/cosmetics';
import { SKIN_TIERS, SKINS, skinName } from '../../core/tables/skins';
import type { City } from '../../core/types/city';
import { DAILY_FLAGS, dailyDone, freezeCount } from '../../game/goals/daily';
import { FREEZE_MAX } from '../../game/goals/rewards';
import {
  BAG_MAX,
  BUILDER_DAYS_MS,
  BUILDER_HALL,
  GEM_PRICES,
  type GemItem,
  gemCost,
  HOSTILE_HURRY_FLOOR_MS,
  hurryQuote,
  isBagItem,
  RELAY_CUT_MS,
} from '../../game/online/gems';
import { BUILDER_DAY_CAP, builderTimeLeft, builderUsedToday, fmtDuration } from '../../game/town/build';
import type { GemRecord } from '../../net/records/gems';
import type { HurryWay } from './window';

/** What the gem window sells: prices, and why something can't be bought now. */

/** Something that is about to be bought. */
export interface Spend {
  readonly item: GemItem;
  readonly w: 0 | 1;
  /** The plot, quest, skin or look. */
  readonly arg: number;
  /** The price that the player has accepted for finishing a build. */
  readonly max: number;
  /** The party that is to be hurried. */
  readonly key?: string;
}

export const isGemItem = (id: string): id is GemItem => Object.hasOwn(GEM_PRICES, id);

export function usesLeft(gems: GemRecord | null, item: GemItem): number {
  const { lim } = GEM_PRICES[item];
  if (!gems) return 0;
  return lim ? Math.max(0, lim - (gems.used[item] ?? 0)) : 99;
}

/** The city that the item is for: a fourth builder works where his lord is, or where the castle has room for him. */
export function targetCity(item: GemItem, home: City): 0 | 1 {
  if (item !== 'builder' || !home.realm || home.xb) return 0;
  const there = home.active === 1 && hallLevel(home.realm) >= BUILDER_HALL;
  return there || hallLevel(home) < BUILDER_HALL ? 1 : 0;
}

export const spendPrice = ({ item, arg, max }: Spend): number => gemCost(item, arg, max);

/** Seconds that a hired builder may still work today. */
export const builderAllowance = (gems: GemRecord | null, home: City): number =>
  Math.max(0, BUILDER_DAY_CAP - (gems?.skip ?? 0) - builderUsedToday(home));

/** Items that are bought where they are used. */
const SOLD_ELSEWHERE: readonly GemItem[] = ['finish', 'reroll', 'hurry', 'kkLook', 'skin', 'cos'];

function hiredText(city: City, gems: GemRecord | null, home: City, now: number): string {
  const hours = Math.ceil(((city.xb ?? now) - now) / 1000 / HOUR_S);
  const d = hours >= 48 ? t('gem.ui.days', { n: Math.ceil(hours / 24) }) : t('gem.ui.hours', { n: Math.max(0, hours) });
  const today = Math.min(builderAllowance(gems, home), builderTimeLeft(city));
  const time = fmtDuration(Math.floor(today / 60) * 60);
  return `${t('gem.ui.builderOn', { d })} · ${t('gem.ui.builderToday', { t: time })}`;
}

const builderCity = (home: City): City => (targetCity('builder', home) === 1 ? (home.realm ?? home) : home);

export const builderNeed = (home: City) =>
  t('gem.err.builderHall', { name: buildingName('townhall', isRealm(builderCity(home))), n: BUILDER_HALL });

function builderBlock(gems: GemRecord | null, home: City, now: number): string {
  const city = builderCity(home);
  if (city.xb) return hiredText(city, gems, home, now);
  if (hallLevel(city) >= BUILDER_HALL) return '';
  return builderNeed(home);
}

/** Why an item can't be picked; empty when it can. */
export function blockOf(item: GemItem, gems: GemRecord | null, home: City, now: number): string {
  if (!gems) return t('gem.ui.wait');
  if (SOLD_ELSEWHERE.includes(item)) return t(`gem.ui.${item}Where`);
  if (isBagItem(item) && gems.bag[item] >= BAG_MAX) return t('gem.err.bagFull', { n: BAG_MAX });
  // How long a hired builder stays is said nowhere else: it comes before the week's limit.
  const builder = item === 'builder' && builderBlock(gems, home, now);
  if (builder) return builder;
  if (usesLeft(gems, item) <= 0) return t('gem.err.limit');
  if (item === 'spin' && !dailyDone(home, DAILY_FLAGS.spin)) return t('gem.err.spinFree');
  return item === 'freeze' && freezeCount(home) >= FREEZE_MAX ? t('gem.err.freezeFull', { n: FREEZE_MAX }) : '';
}

export const gemItemName = (item: GemItem) => t(`gem.item.${item}`, { n: BUILDER_DAYS_MS / DAY_MS });

/** Whoever has two cities reads for which of them he hires a builder. */
export function itemDesc(item: GemItem, gems: GemRecord | null, home: City): string {
  const desc = t(`gem.desc.${item}`, {
    n: BUILDER_DAYS_MS / DAY_MS,
    hall: BUILDER_HALL,
    h: BUILDER_DAY_CAP / HOUR_S,
    m: RELAY_CUT_MS / MINUTE_MS,
    pvp: HOSTILE_HURRY_FLOOR_MS / MINUTE_MS,
  });
  if (item === 'builder' && home.realm) {
    return `${desc} ${t('gem.ui.builderAt', { city: t(targetCity(item, home) ? 'hud.realmNew' : 'hud.realmOld') })}`;
  }
  return isBagItem(item) ? `${desc} ${t('gem.hurry.have', { n: gems?.bag[item] ?? 0 })}` : desc;
}

/** Uses left today or this week; empty without a limit. */
export function limitText(item: GemItem, gems: GemRecord | null) {
  const { lim, per } = GEM_PRICES[item];
  return lim ? t(per === 'week' ? 'gem.ui.perWeek' : 'gem.ui.perDay', { n: usesLeft(gems, item), max: lim }) : '';
}

const span = (prices: readonly number[]): string => {
  const [low, high] = [Math.min(...prices), Math.max(...prices)];
  return `${low === high ? low : `${low}–${high}`}\u00a0💎`;
};

export function priceText(item: GemItem): string {
  if (item === 'finish' || item === 'hurry') return t('gem.ui.byTime');
  if (item === 'skin') return span(SKIN_TIERS.map(({ gems }) => gems));
  if (item === 'cos') return span(COSMETICS.flatMap(({ gem = 0 }) => (gem > 0 ? [gem] : [])));
  return `${GEM_PRICES[item].cost}\u00a0💎`;
}

/** What is bought, by name. */
export function spendName({ item, arg }: Spend): string {
  const skin = item === 'skin' ? SKINS[arg] : undefined;
  const look = item === 'cos' ? COSMETICS[arg] : undefined;
  if (skin) return `${t('gem.item.skin')}: ${skin.icon} ${skinName(skin.id)}`;
  if (look) return `${look.icon} ${cosmeticName(look.id)} (${t(`cos.slot.${look.slot}`)})`;
  return gemItemName(item);
}

// Marches

/** A way to hurry a march: what it would bring, and what it costs now; nothing for a writ that is held. */
export interface HurryOffer {
  readonly how: HurryWay;
  readonly left: number;
  readonly saved: number;
  readonly cost: number;
  readonly held: number;
}

/** The cheapest minute first, and nothing to buy that saves no more than something cheaper. */
export function hurryOffers(info: GemRecord | null, left: number, hostile: boolean): HurryOffer[] {
  const offers = (['m50', 'm30', 'gem'] as const).flatMap((how): HurryOffer[] => {
    const quote = hurryQuote(left, how, hostile);
    const held = how === 'gem' ? 0 : (info?.bag[how] ?? 0);
    if (!quote) return [];
    return [{ ...quote, how, held, cost: how === 'gem' ? quote.cost : held > 0 ? 0 : GEM_PRICES[how].cost }];
  });
  // A writ that is sold out for today stands in nobody's way.
  const canHave = ({ how, held }: HurryOffer): boolean => how === 'gem' || held > 0 || usesLeft(info, how) > 0;
  const beaten = ({ cost, saved }: HurryOffer): boolean =>
    offers.some((other) => other.cost < cost && other.saved >= saved && canHave(other));
  return offers
    .filter((offer) => !beaten(offer))
    .sort((a, b) => a.cost / a.saved - b.cost / b.saved || b.saved - a.saved);
}

// The showcase

export interface ShownLook {
  readonly index: number;
  readonly look: Cosmetic;
  readonly own: boolean;
  readonly price: number;
}

export function showcaseLooks(home: City, now: number): ShownLook[] {
  return showcaseOf(monthKey(now)).items.flatMap((id) => {
    const index = COSMETIC_IDS.indexOf(id);
    const look = COSMETICS[index];
    return look ? [{ index, look, own: ownsCosmetic(home, id), price: cosmeticGemPrice(index) }] : [];
  });
}

export function showcaseHead(now: number) {
  const month = monthKey(now);
  const { id, icon } = showcaseOf(month);
  const next = showcaseOf(nextShowcaseMonth(month));
  return t('gem.vit.head', { icon, name: t(`gem.vit.${id}`), next: `${next.icon} ${t(`gem.vit.${next.id}`)}` });
}
