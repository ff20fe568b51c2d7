import { housingCap } from '../../core/formulas/cityrules';
import { payGold } from '../../core/formulas/income';
import { buildingSpot, PORTAL_PLOT } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { isRecord, type Loose } from '../../core/outside';
import { isWords, said } from '../../core/said';
import { WEEK_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { heroMaxHp, justArrived, presentHero } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { heroRecord } from '../../core/state/records';
import { CLASS_BY_ID, TRAITS } from '../../core/tables/classes';
import { leavesFor } from '../../core/tables/errands';
import { GOODS } from '../../core/tables/goods';
import { ARTIFACT_BY_ID, LEGEND_BY_ID } from '../../core/tables/materials';
import { plainName } from '../../core/tables/names';
import { ANCIENT_SKILLS, skillChoices } from '../../core/tables/skills';
import { SKIN_BY_ID } from '../../core/tables/skins';
import { MECH_KINDS } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero, HeroTrait, StoryLine } from '../../core/types/hero';
import { GLAD_MAX, PVP_TITLES } from '../online/pvp';
import { admitHero } from '../town/economy';
import { leaveHome } from '../town/homes';
import { bookIncome, lordGives } from '../town/purse';
import { dropMarriage } from '../town/weddings';
import { BELONGINGS } from './belongings';
import { leaveParty, ownParty } from './parties';

/**
 * The Hero Market between cities. The server carries each deal through and sends every order until it has an answer,
 * so the answers are kept and an order that comes again does nothing twice.
 */

export const TRANSFER_ANSWER_MS = 43_200_000;
/** What a bid offers, in asking prices, and what a counter-offer adds, in hero's shares. */
export const TRANSFER_BID_STEPS = [1, 1.25, 1.5] as const;
export const TRANSFER_COUNTER_STEPS = [0.5, 1, 1.5] as const;
/** Offers that a buyer may have open, and that may wait for one seller. */
export const OFFERS_MAX = 3;
/** How long an offer that is over stands in the lists. */
export const OFFERS_SHOWN_MS = WEEK_MS;
/** A lord may buy heroes so many levels above his own best. */
export const TRANSFER_LEVEL_GAP = 5;
/** Shares of the price; the market keeps the rest. */
export const TRANSFER_HERO_SHARE = 0.3;
export const TRANSFER_SELLER_SHARE = 0.5;
/** Seconds before a hero who was sold, or stayed, can be sold again. */
const TRANSFER_COOLDOWN = 14_400;
const KEPT_HAPPY = 50;
const ARRIVAL_HAPPY = 60;

type TransferResult = 'ok' | 'gone' | 'bad';

/** The chance that a hero turns an offer down; the server rolls against it. */
export function stayChance(hero: Pick<Hero, 'trait' | 'happiness'>, price: number, counter: number): number {
  const greedy = hero.trait === 'greedy';
  const leaning = hero.trait === 'loyal' ? 0.2 : greedy ? -0.1 : 0;
  const gold = (counter / Math.max(1, price)) * (greedy ? 1.5 : 1);
  return clamp(0.1 + 0.003 * hero.happiness + gold + leaning, 0.05, 0.9);
}

/** Whether nothing else binds a hero: no errand, no wound, no team that counts on him. */
function heroFree(city: City, hero: Hero): boolean {
  const { state, goal } = hero;
  if (state === 'dead' || state === 'away' || state === 'gone') return false;
  if (hero.mis !== undefined || hero.raid !== undefined || hero.dig || hero.help !== undefined) return false;
  if ((hero.lock ?? 0) > 0 || (hero.hurt ?? 0) > 0) return false;
  if (!leavesFor('journey', goal)) return false;
  const party = ownParty(city, hero);
  return party?.dg === undefined && party?.ab === undefined;
}

// Answers

const RESULTS_KEPT = 300;

const knownResult = (city: City, key: string): TransferResult | undefined =>
  city.xfr && Object.hasOwn(city.xfr, key) ? city.xfr[key] : undefined;

function noteResult(city: City, key: string, result: TransferResult): TransferResult {
  city.xfr ??= {};
  city.xfr[key] = result;
  const keys = Object.keys(city.xfr);
  for (const old of keys.slice(0, Math.max(0, keys.length - RESULTS_KEPT))) delete city.xfr[old];
  return result;
}

// The offer

/** Another lord bids: the hero stays on the market's hook until the deal is made or off. */
export function lockSale(city: City, id: number, sale: number, buyer: string): 'ok' | 'gone' | 'taken' | 'bad' {
  if (!(sale > 0)) return 'bad';
  const hero = presentHero(city, id);
  if (!hero?.sale) return 'gone';
  if (hero.sale['o'] === sale) return 'ok';
  if (hero.sale['o']) return 'taken';
  hero.sale['o'] = sale;
  hero.sale.b = buyer;
  pushLog(city, line('xf.log.offer', { buyer, name: hero.name }), 'info');
  return 'ok';
}

/** The deal is off; his notice stays up. */
export function freeSale(city: City, id: number, sale: number): 'ok' | 'gone' {
  const notice = presentHero(city, id)?.sale;
  if (notice?.['o'] !== sale) return 'gone';
  delete notice['o'];
  delete notice['go'];
  delete notice.b;
  return 'ok';
}

// Gold

/** Whoever is bought needs one. */
export const hasBed = (city: City): boolean => city.heroes.length + (city.inbox?.length ?? 0) < housingCap(city);

/** Takes a bid (`p`) or a counter-offer (`c`) into escrow. A refusal changes nothing and may be asked again. */
export function paySale(
  city: City,
  sale: number,
  gold: number,
  kind: 'c' | 'p',
  name: string,
): TransferResult | 'gold' | 'housing' {
  const key = kind + sale;
  const known = knownResult(city, key);
  if (known) return known;
  const n = Math.round(gold);
  if (!(n > 0)) return 'bad';
  if (city.treasury < n) return 'gold';
  if (kind === 'p' && !hasBed(city)) return 'housing';
  payGold(city, n);
  pushLog(city, line(kind === 'p' ? 'xf.log.bid' : 'xf.log.counter', { name, n }), 'info');
  return noteResult(city, key, 'ok');
}

const GAIN_NEWS = { s: 'xf.log.sold', b: 'xf.log.back', r: 'xf.log.ctrBack' } as const;

/** Gold from the market: the share of a sale, or a bid (`b`) or counter-offer (`r`) that comes back. */
export function gainSale(city: City, sale: number, gold: number, kind: 'b' | 'r' | 's', name: string): TransferResult {
  const key = kind + sale;
  const known = knownResult(city, key);
  if (known) return known;
  const n = Math.round(gold);
  city.treasury += n;
  if (kind === 's') bookIncome(city, n);
  pushLog(city, line(GAIN_NEWS[kind], { name, n, gold: n }), kind === 's' ? 'good' : 'info');
  return noteResult(city, key, 'ok');
}

/** The hero stays; a counter-offer goes into his purse, or back to the treasury when he is no longer here. */
export function transferKept(city: City, id: number, sale: number, gold: number): TransferResult {
  const key = `k${sale}`;
  const known = knownResult(city, key);
  if (known) return known;
  const n = Math.max(0, Math.round(gold));
  const hero = presentHero(city, id);
  if (!hero) {
    city.treasury += n;
    return noteResult(city, key, 'gone');
  }
  lordGives(hero, n);
  hero.happiness = Math.max(hero.happiness, KEPT_HAPPY);
  hero.unhappyTime = 0;
  hero.xc = city.time + TRANSFER_COOLDOWN;
  hero.sale = undefined;
  pushLog(city, line(n > 0 ? 'xf.log.keptPaid' : 'xf.log.kept', { name: hero.name, n, gold: n }), 'good');
  heroNote(city, hero, said('xf.note.kept'));
  return noteResult(city, key, 'ok');
}

// Leaving

const STATS = ['kills', 'deaths', 'bossKills', 'earned', 'taxPaid', 'spent', 'arenaWins'] as const;
/** Whole numbers that come along, and the most that another city's word is taken for. */
const GROWTH = {
  rank: 2,
  rune: 10,
  plus: 12,
  drill: 2000,
  drillK: 1000,
  fs: 20,
  fe: 20,
  titan: 10,
  kx: 50,
  kg: 50,
  glad: GLAD_MAX,
  pvpW: 1e6,
  pt: 2 ** PVP_TITLES.length - 1,
};
const growthKeys = Object.keys(GROWTH) as (keyof typeof GROWTH)[];
/** Of his digging, the gear and the counters. */
const MINE_FIELDS = { kit: 5, rig: 3, n: 1e6, veins: 1e6, gold: 1e15, ant: 1e6, mat: 1e6 };
const mineKeys = Object.keys(MINE_FIELDS) as (keyof typeof MINE_FIELDS)[];

function copyField<K extends keyof Hero>(from: Hero, to: Partial<Hero>, key: K): void {
  if (from[key] !== undefined) to[key] = structuredClone(from[key]);
}

function transferRecord(city: City, hero: Hero): Partial<Hero> {
  const record: Partial<Hero> = {};
  for (const key of BELONGINGS) copyField(hero, record, key);
  record.story = hero.story.map((line) => ({ ...line, t: line.t - city.time }));
  delete record.mine;
  if (hero.mine?.kit) {
    record.mine = {};
    for (const key of mineKeys) if (hero.mine[key]) record.mine[key] = hero.mine[key];
  }
  return record;
}

function sendAway(city: City, hero: Hero, sale: number): void {
  const buyer = hero.sale?.b ?? '?';
  (city.xfo ??= {})[sale] = transferRecord(city, hero);
  leaveParty(city, hero);
  dropMarriage(city, hero);
  leaveHome(city, hero);
  city.arena.picks = city.arena.picks.filter((id) => id !== hero.id);
  hero.state = 'gone';
  hero.goal = { k: 'idle' };
  hero.sale = undefined;
  city.heroes = city.heroes.filter((one) => one !== hero);
  city.totals.left++;
  pushLog(city, line('xf.log.out', { name: hero.name, level: hero.level, buyer }), 'bad');
}

/** The sale is settled. A hero on an errand finishes it first: `wait` asks the server to come again. */
export function transferOut(city: City, id: number, sale: number): TransferResult | 'wait' {
  const key = `g${sale}`;
  const known = knownResult(city, key);
  if (known) return known;
  const hero = presentHero(city, id);
  const lockedBy = hero?.sale?.['o'] ?? sale;
  if (!hero || lockedBy !== sale) return noteResult(city, key, 'gone');
  if (!heroFree(city, hero)) {
    (hero.sale ??= {})['go'] = 1;
    return 'wait';
  }
  sendAway(city, hero, sale);
  return noteResult(city, key, 'ok');
}

/** The buyer has his hero: the copy kept for him can go. */
export function clearSale(city: City, sale: number): null {
  delete city.xfo?.[sale];
  if (city.xfo && Object.keys(city.xfo).length === 0) delete city.xfo;
  return null;
}

// Arriving: the record comes from outside and is believed only as far as it makes sense

const TEXT_MAX = 300;
const STORY_MAX = 24;
const LEVEL_MAX = 1000;
const GOLD_MAX = 1e15;

const numOr = (v: unknown, other = 0): number => (typeof v === 'number' && Number.isFinite(v) ? v : other);
const upTo = (v: unknown, most: number): number => clamp(numOr(v), 0, most);
const wholeUpTo = (v: unknown, most: number): number => Math.floor(upTo(v, most));
const keyOf = (v: unknown, table: object): string | undefined =>
  typeof v === 'string' && Object.hasOwn(table, v) ? v : undefined;

function storyOf(city: City, v: unknown): StoryLine[] {
  if (!Array.isArray(v)) return [];
  return v
    .slice(-STORY_MAX)
    .filter((line): line is Loose => isRecord(line) && typeof line.m === 'string')
    .map(({ t: time, s, m, p }) => ({
      t: Math.max(0, city.time + numOr(time)),
      m: String(m).slice(0, TEXT_MAX),
      ...(isWords(s) && JSON.stringify(s).length <= TEXT_MAX && { s }),
      ...((p === 1 || p === 2) && { p }),
    }));
}

function takeSkills(hero: Hero, { sk, an }: Loose): void {
  const learned: string[] = [];
  for (const id of Array.isArray(sk) ? sk : []) {
    if (!skillChoices(hero.cls, learned.length).includes(id)) break;
    learned.push(id);
  }
  if (learned.length > 0) {
    hero.sk = learned;
    hero.skT = learned.map(() => 0);
  }
  if (typeof an === 'string' && ANCIENT_SKILLS.includes(an)) hero.an = an;
}

function takeGear(hero: Hero, record: Loose): void {
  for (const key of growthKeys) {
    const n = wholeUpTo(record[key], GROWTH[key]);
    if (n > 0) hero[key] = n;
  }
  if (record.hk === 1) hero.hk = 1;
  const items = { art: ARTIFACT_BY_ID, leg: LEGEND_BY_ID, skin: SKIN_BY_ID };
  for (const key of ['art', 'leg', 'skin'] as const) {
    const id = keyOf(record[key], items[key]);
    if (id) hero[key] = id;
  }
  const { goods, mech, mine } = record;
  for (const { id } of GOODS) {
    const n = isRecord(goods) ? wholeUpTo(goods[id], 1000) : 0;
    if (n > 0) (hero.goods ??= {})[id] = n;
  }
  const kind = isRecord(mech) ? MECH_KINDS.find((k) => k === mech.k) : undefined;
  if (kind && isRecord(mech)) {
    hero.mech = { k: kind, mk: clamp(Math.floor(numOr(mech.mk, 1)), 1, 5), f: upTo(mech.f, 1) };
    if (mech.w) hero.mech.w = 1;
  }
  if (!isRecord(mine)) return;
  hero.mine = {};
  for (const key of mineKeys) hero.mine[key] = wholeUpTo(mine[key], MINE_FIELDS[key]);
}

function newcomer(city: City, name: string, cls: string, record: Loose, gold: number): Hero {
  const trait = (keyOf(record.trait, TRAITS) ?? 'normal') as HeroTrait;
  const hero = heroRecord({
    id: city.nextId++,
    name: plainName(name),
    cls,
    trait,
    level: clamp(Math.round(numOr(record.level, 1)), 1, LEVEL_MAX),
    xp: Math.max(0, numOr(record.xp)),
    hp: 0,
    gold: clamp(Math.round(numOr(record.gold) + gold), 0, GOLD_MAX),
    weapon: wholeUpTo(record.weapon, 9),
    armor: wholeUpTo(record.armor, 9),
    potions: wholeUpTo(record.potions, 6),
    training: wholeUpTo(record.training, 100),
    ...justArrived(city),
    happiness: ARRIVAL_HAPPY,
    story: storyOf(city, record.story),
    xc: city.time + TRANSFER_COOLDOWN,
  });
  // His share of the price came from the lord's own chest.
  hero.dole = clamp(Math.round(gold), 0, hero.gold);
  for (const key of STATS) hero[key] = upTo(record[key], GOLD_MAX);
  takeSkills(hero, record);
  takeGear(hero, record);
  hero.hp = heroMaxHp(city, hero);
  return hero;
}

function transferArrive(city: City, hero: Hero): void {
  if (isRealm(city)) {
    [hero.x, hero.z] = buildingSpot(PORTAL_PLOT);
    hero.state = 'busy';
    hero.timer = 1.5;
    city.heroes.push(hero);
  } else admitHero(city, hero);
  city.totals.arrived++;
}

/** A bought hero arrives with his share of the price. */
export function transferIn(
  city: City,
  transfer: number,
  record: unknown,
  gold: number,
  seller: string,
): TransferResult {
  const key = `i${transfer}`;
  const known = knownResult(city, key);
  if (known) return known;
  if (!isRecord(record) || typeof record.name !== 'string') return noteResult(city, key, 'bad');
  const cls = keyOf(record.cls, CLASS_BY_ID);
  if (!cls) return noteResult(city, key, 'bad');
  const hero = newcomer(city, record.name, cls, record, gold);
  transferArrive(city, hero);
  // Nobody has sold whoever comes back to his own lord.
  const from = seller ? 'in' : 'home';
  pushLog(city, line(`xf.log.${from}`, { name: hero.name, level: hero.level, seller }), 'hero');
  heroNote(city, hero, said(`xf.note.${from}`, { seller }));
  return noteResult(city, key, 'ok');
}
