import { ALLY_BANNER_COSMETIC } from '../../core/calendar';
import { grantCosmetic } from '../../core/formulas/cosmrules';
import { TITAN_MAX } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { listed, said, thingWords, type Words } from '../../core/said';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { heroNote, line, pushLog } from '../../core/state/log';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { MATERIALS, winMaterials } from '../../core/tables/materials';
import type { City, Reward } from '../../core/types/city';
import { grantReward, rewardWords } from '../goals/rewards';
import { byPower, raiseTitan } from '../heroes/titan';
import { bookIncome } from '../town/purse';
import { isLiving, namesOf, wound } from './march';
import { takeTitan } from './trips';
import { HURT_MS } from './war';

/** What the seasons, the Dark Nests and the alliance's shop bring to a city. */

// Seasons

export const SEASON_CATS = ['power', 'fame', 'boss', 'arena', 'war', 'ally'] as const;
export type SeasonCat = (typeof SEASON_CATS)[number];
export const SEASON_CAT_ICON: Readonly<Record<SeasonCat, string>> = {
  power: '💪',
  fame: '⭐',
  boss: '🐉',
  arena: '🏟️',
  war: '⚔️',
  ally: '🤝',
};

/** Chests by place in the table. */
const SEASON_BOX = {
  '1': { gold: 600, h6: 2, chest: 3, relic: 1 },
  top3: { gold: 360, h6: 1, chest: 2 },
  top10: { gold: 240, h1: 3, chest: 1 },
  reg: { gold: 120, h1: 2 },
  top100: { gold: 60, h1: 1 },
} as const satisfies Readonly<Record<string, Reward>>;

/** What a place in a table is worth. */
export type SeasonTier = keyof typeof SEASON_BOX;
/** Among fewer lords a place is soon won: its chest holds no more than that of the hundredth. */
const FEW_LORDS = 10;
export const chestTier = (tier: SeasonTier, lords: number): SeasonTier => (lords < FEW_LORDS ? 'top100' : tier);
/** So many alliances of the first win a banner for their members. */
export const SEASON_ALLY_BANNERS = 3;
/** Before a season ends: whoever joined his alliance later has no part in its prize, and whoever began to play later wins none. */
export const SEASON_MEMBER_MS = 3 * DAY_MS;
/** What the text of the prizes tells. */
export const SEASON_WORDS = {
  h: SEASON_BOX['1'].gold / 60,
  s: SEASON_BOX['1'].h6,
  chests: SEASON_BOX['1'].chest,
  h100: SEASON_BOX.top100.gold / 60,
  few: FEW_LORDS,
  days: SEASON_MEMBER_MS / DAY_MS,
  ally: SEASON_ALLY_BANNERS,
} as const;
/** Minutes of income in its chest. */
export const seasonGold = (tier: SeasonTier): number => SEASON_BOX[tier].gold;

const AWARD_ID = /^(title|cos|box):[a-z0-9_]+$/;
const BOX_ID = /^box:s(\d+)_[a-z]+_([a-z0-9]+)$/;
const AWARD_ID_MAX = 48;
/** More than these in one order are not taken. */
export const AWARDS_AT_ONCE = 24;
const AWARDS_KEPT = 400;

function openBox(root: City, id: string): void {
  const [, season, tier = ''] = BOX_ID.exec(id) ?? [];
  if (!Object.hasOwn(SEASON_BOX, tier)) return;
  const granted = grantReward(root, root, SEASON_BOX[tier as keyof typeof SEASON_BOX], said('season.why'));
  const { gold = 0 } = granted;
  pushLog(root, line('season.log.box', { n: Number(season), list: rewardWords(granted), gold }), 'good');
}

/** Adds what the city hasn't received yet; gives how many that were. */
export function seasonAwards(root: City, season: number, awards: unknown): number {
  if (!Array.isArray(awards)) return 0;
  const own = [...(root.seasonAw ?? [])];
  let count = 0;
  for (const id of awards.slice(0, AWARDS_AT_ONCE) as unknown[]) {
    if (typeof id !== 'string' || id.length > AWARD_ID_MAX || !AWARD_ID.test(id)) continue;
    if (own.includes(id)) continue;
    own.push(id);
    count++;
    openBox(root, id);
  }
  if (!count) return 0;
  root.seasonAw = own.slice(-AWARDS_KEPT);
  pushLog(root, line('season.log.award', { n: Math.trunc(season) || 0, count }), 'good');
  return count;
}

/** Shares of the feud's final on Saturday, and the damage that each takes part with. */
export const FEUD_FINAL_SHARE = {
  rival: 0.25,
  rivalMin: 3000,
  other: 0.1,
  otherMin: 1000,
  ai: 0.05,
  aiMin: 500,
} as const;
export const FEUD_BANNER = 'banner.feud';

// Dark Nests

export const NEST_ICON = '🕳️';
export const nestName = (stars: number) => t('nest.name', { n: stars });
export const nestStars = (stars: number): string => '⭐'.repeat(stars);

interface DarkNest {
  /** Minutes of income. */
  readonly mins: number;
  readonly mats: Readonly<Record<string, number>>;
  readonly ley: number;
  readonly titan: number;
  readonly chest: number;
  /** Alliance Coins. */
  readonly akce: number;
}
/** Spoils by stars, from one to five. */
export const DARK_NESTS: readonly DarkNest[] = [
  { mins: 20, mats: { scale: 1 }, ley: 0, titan: 0, chest: 0, akce: 2 },
  { mins: 40, mats: { scale: 1, frost: 1 }, ley: 0, titan: 0, chest: 0, akce: 3 },
  { mins: 60, mats: { frost: 1, void: 1 }, ley: 1, titan: 0, chest: 0, akce: 4 },
  { mins: 90, mats: { void: 2, core: 1 }, ley: 1, titan: 0, chest: 1, akce: 6 },
  { mins: 120, mats: { core: 2, star: 1, pearl: 1 }, ley: 1, titan: 1, chest: 1, akce: 8 },
];
/** Damage of a rally that lacks a tank or a healer, against the two greatest nests. */
export const NEST_NOROLE_MUL = 0.5;
/** The least and the most that one lord may get of its spoils, beside the mean of all who have struck it. */
export const NEST_SPAN = [0.3, 1.5] as const;
/** More spoils for whoever called the rally. */
export const NEST_OPENER_BONUS = 0.1;
/** Lords whom a rally on a nest needs, and full prizes that one of them gets in a day. */
export const NEST_LORDS = 3;
export const NEST_FULL_PRIZES = 5;
/** How a nest strikes back: every so many seconds, at so many at once. */
export const NEST_STROKE = { cd: 2, cleave: 2 } as const;
/** From so many stars on a nest's shield holds unless a tank and a healer have come. */
export const NEST_SHIELD_STARS = 4;

const TANKS: readonly string[] = ['tank', 'golem'];
const HEALERS: readonly string[] = ['priest'];
/** What of it is there among the classes of a rally. */
export const nestRoles = (classes: readonly string[]): { readonly tank: boolean; readonly healer: boolean } => ({
  tank: classes.some((id) => TANKS.includes(id)),
  healer: classes.some((id) => HEALERS.includes(id)),
});

/** How much of a rally's blows reaches a nest. */
export function nestShare(star: number, classes: readonly string[]): number {
  const { tank, healer } = nestRoles(classes);
  return star < NEST_SHIELD_STARS || (tank && healer) ? 1 : NEST_NOROLE_MUL;
}

interface NestNews {
  raid: number;
  heroes: readonly number[];
  hurt: number;
  damage: number;
  /** 1 the nest is destroyed, 2 it was gone, 3 too few came. */
  outcome: number;
  foe: Words;
  /** Its shield held. */
  split: boolean;
}

export function nestReport(city: City, news: NestNews): null {
  const { raid, heroes, hurt, outcome, foe, split } = news;
  const wounded = city.heroes.filter(
    (hero) => hurt > 0 && hero.raid === raid && heroes.includes(hero.id) && hero.state !== 'gone',
  );
  for (const hero of wounded) wound(hero, hurt);
  const key = (['fought', 'killed', 'gone', 'few'] as const)[outcome] ?? 'fought';
  pushLog(
    city,
    line(`nest.log.${key}`, { foe, dmg: Math.round(news.damage), n: NEST_LORDS }),
    outcome === 1 ? 'good' : 'info',
  );
  if (split) pushLog(city, line('nest.log.split'), 'bad');
  if (wounded.length) pushLog(city, line('nest.log.hurt', { names: namesOf(wounded), h: HURT_MS / HOUR_MS }), 'info');
  return null;
}

interface NestPrize {
  foe: Words;
  gold: number;
  mats: Record<string, number>;
  ley: number;
  titan: number;
  chests: number;
  hero: number;
  /** The day's full prizes are used up. */
  capped: boolean;
}

export function nestPrize(root: City, city: City, prize: NestPrize): null {
  const { foe, gold, mats, ley, titan, chests, hero, capped } = prize;
  const what: Words[] = [said('wb.prize.gold', { gold })];
  city.treasury += gold;
  bookIncome(city, gold);
  winMaterials(root, mats);
  for (const thing of MATERIALS) if (mats[thing.id]) what.push(thingWords(thing, mats[thing.id]));
  if (ley || chests) {
    const reward: Reward = { ...(ley ? { goods: { ley } } : {}), ...(chests ? { chest: chests } : {}) };
    grantReward(root, city, reward, 'nest');
  }
  const crystal = GOOD_BY_ID['ley'];
  if (ley && crystal) what.push(thingWords(crystal, ley));
  if (chests) what.push(said('daily.r.chest', { n: chests }));
  const gear = takeTitan(city, hero, titan, foe);
  if (gear) what.push(gear);
  pushLog(
    city,
    line(capped ? 'nest.log.capped' : 'nest.log.prize', { foe, what: listed(what, ' · '), n: NEST_FULL_PRIZES }),
    'good',
  );
  return null;
}

// The alliance's shop

function buyTitan(root: City): string | null {
  for (const city of [root.realm, root]) {
    if (!city) continue;
    const open = city.heroes.filter((hero) => isLiving(hero) && (hero.titan ?? 0) < TITAN_MAX);
    const hero = byPower(city, open)[0];
    if (!hero) continue;
    const n = raiseTitan(hero, 1);
    heroNote(city, hero, said('hunt.note.titan', { n }));
    pushLog(city, line('hunt.log.titan', { name: namesOf([hero]), n }), 'good');
    return null;
  }
  return t('hunt.err.titan');
}

/** Hands over what was bought with Alliance Coins. */
export function allianceCoinBuy(root: City, kind: string): string | null {
  if (kind === 'titan') return buyTitan(root);
  const banner = kind === 'banner' ? ALLY_BANNER_COSMETIC : kind === 'feud' ? FEUD_BANNER : null;
  if (!banner) return t('net.cmd.bad');
  return grantCosmetic(root, banner) ? null : t('hunt.err.owned');
}
