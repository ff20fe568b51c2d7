import { rootOf } from '../../core/formulas/formulas';
import { buildingSpot, plotDoor } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { called, said } from '../../core/said';
import { buildingLevel, citiesOf, hallLevel, plotOfKind } from '../../core/state/city';
import { newHero } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { leavesFor } from '../../core/tables/errands';
import { firstName, heroNameOfSex, heroSex } from '../../core/tables/names';
import {
  BOND_DECAY,
  BOND_MAX,
  CHILD_GROW_TIME,
  CHILD_INTERVAL,
  CHILD_LEVEL_SHARE,
  CHILD_XP_BONUS,
  chapelBondRate,
  familyCap,
  festivalTime,
  KIDS_MAX,
  weddingFee,
} from '../../core/tables/tuning';
import type { City, Parent, WeddingRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { insideWalls } from '../land/obstacles';
import { returnToTown, walkToPlot } from '../land/routing';
import { pushEvent } from '../step/events';
import { heroById } from '../step/stepcache';
import { heroPays } from './purse';

/** Heroes who spend time together fall in love, marry at the chapel and raise children at the Family Hearth. */

export type Pair = WeddingRecord['pairs'][number];
export type Couple = WeddingRecord['couples'][number];

const WEDDING_HALL = 9;
const PAIRS_MAX = 80;
/** Seconds between two looks at who stands beside whom. */
const COURTING_GAP = 2;
const COURTING_REACH2 = 5 * 5;
const CEREMONY_TIME = 8;
const WEDDING_HAPPY = 15;
/** After a wait in vain the pair leaves the chapel alone for a while. */
const WAIT_AGAIN = 300;
const CHILD_STAY = 2;

const hearthHomes = (city: City): number => familyCap(buildingLevel(city, 'hearth'));

/** Whether a hero lives at the Family Hearth: couples move in in the order in which they married. */
export function hearthResident(city: City, hero: Hero): boolean {
  const { wed } = city;
  if (!wed || hero.wed === undefined) return false;
  const homes = Math.min(wed.couples.length, hearthHomes(city));
  for (let i = 0; i < homes; i++) if (wed.couples[i]?.id === hero.wed) return true;
  return false;
}

// When one of them goes

/** Only the way to the New Realm parts no couple. */
function spouseGone(city: City, hero: Hero, since: number, warped = false): void {
  const name = hero.sp ?? '';
  hero.wed = undefined;
  if (warped) {
    heroNote(city, hero, said('wed.note.spouseWarped', { name }));
    return;
  }
  hero.sp = undefined;
  if (rootOf(city).legends.some((legend) => legend.name === name && legend.retired >= since)) {
    heroNote(city, hero, said('wed.note.spouseRetired', { name }));
    return;
  }
  heroNote(city, hero, said('wed.note.spouseLeft', { name }));
  pushLog(city, line('wed.log.split', { a: hero.name, b: name }), 'bad');
}

/** A couple is one no more: its child at the hearth grows up there all the same. `known` are those of the two who are. */
export function keepChild({ wed }: City, { id, a, b, grow }: Couple, known: readonly Hero[]): void {
  const [one] = known;
  if (!wed || grow === undefined || !one) return;
  const parent = (of: number): Parent => {
    const { name, cls, level } = known.find((hero) => hero.id === of) ?? { ...one, name: one.sp ?? one.name };
    return { id: of, name, cls, level };
  };
  (wed.cradles ??= []).push({ id, grow, a: parent(a), b: parent(b) });
}

function dropEngagement({ wed, heroes }: City, hero: Hero): Hero | undefined {
  const pair = wed?.pairs.find((one) => one.e && partnerIn(one, hero.id) >= 0);
  if (!wed || !pair) return undefined;
  wed.pairs = wed.pairs.filter((one) => one !== pair);
  return heroes.find(({ id }) => id === partnerIn(pair, hero.id));
}

/** A hero takes his leave of the city, and of the spouse who stays, or would have been one. */
export function dropMarriage(city: City, hero: Hero): void {
  const promised = dropEngagement(city, hero);
  if (promised) heroNote(city, promised, said('wed.note.promiseOff', { name: hero.name }));
  const couples = city.wed?.couples ?? [];
  const i = couples.findIndex(({ id }) => id === hero.wed);
  const couple = couples[i];
  const warps = hero.goal.k === 'warp';
  hero.wed = undefined;
  if (!warps) hero.sp = undefined;
  if (!couple) return;
  couples.splice(i, 1);
  const other = couple.a === hero.id ? couple.b : couple.a;
  const spouse = city.heroes.find(({ id, wed }) => id === other && wed === couple.id);
  keepChild(city, couple, spouse ? [hero, spouse] : [hero]);
  if (spouse) spouseGone(city, spouse, couple.t, warps);
}

function spouseOf(couple: Couple, id: number): Hero | undefined {
  const hero = heroById.get(id);
  return hero && hero.state !== 'gone' && hero.wed === couple.id ? hero : undefined;
}

function partLostCouples(city: City, { couples }: WeddingRecord): void {
  for (let i = couples.length - 1; i >= 0; i--) {
    const couple = couples[i];
    if (!couple) continue;
    const wife = spouseOf(couple, couple.a);
    const husband = spouseOf(couple, couple.b);
    if (wife && husband) continue;
    couples.splice(i, 1);
    const known = [couple.a, couple.b].flatMap((id) => heroById.get(id) ?? []);
    keepChild(city, couple, known);
    const left = wife ?? husband;
    if (left) spouseGone(city, left, couple.t);
  }
}

/** Whether a hero of that name lives in the city, rests at its inn, or is about to step out there. */
function livesIn({ heroes, inbox = [], innRest = [] }: City, name: string): boolean {
  const isHe = (hero: Hero): boolean => hero.name === name && hero.state !== 'gone';
  return heroes.some(isHe) || innRest.some(isHe) || inbox.some(isHe);
}

/** Couples whom the way to the New Realm has parted: whoever is left hears of it, in whichever city he lives. */
function newsFromOver(root: City): void {
  const cities = citiesOf(root);
  if (cities.length < 2) return;
  for (const city of cities) {
    for (const hero of city.heroes) {
      const { sp } = hero;
      if (sp === undefined || hero.wed !== undefined || hero.state === 'gone') continue;
      if (!cities.some((one) => livesIn(one, sp))) spouseGone(city, hero, 0);
    }
  }
}

// Courting

const isSingle = ({ sp, state }: Hero): boolean => sp === undefined && state !== 'gone';

const isCourting = (hero: Hero): boolean =>
  isSingle(hero) && !hero.sale && hero.state !== 'dead' && hero.state !== 'away' && hero.goal.k !== 'leave';

/** What a moment inside the city's walls counts. */
export const COURTING_HOME = 2;

/** How much a moment brings two heroes together; the city's walls make it count more, and siblings stay siblings. */
function closeness(a: Hero, b: Hero): number {
  if (a.kin !== undefined && a.kin === b.kin) return 0;
  if (dist2(a.x, a.z, b.x, b.z) > COURTING_REACH2) return 0;
  return insideWalls(a.x, a.z) && insideWalls(b.x, b.z) ? COURTING_HOME : 1;
}

function engage(city: City, pair: Pair, a: Hero, b: Hero): void {
  pair.e = 1;
  heroNote(city, a, said('wed.note.engaged', { name: b.name }));
  heroNote(city, b, said('wed.note.engaged', { name: a.name }));
  const key = buildingLevel(city, 'chapel') > 0 ? 'wed.log.engaged' : 'wed.log.engagedNoHall';
  pushLog(city, line(key, { a: a.name, b: b.name }), 'info');
}

function courtingStep(city: City, wed: WeddingRecord): void {
  const gain = COURTING_GAP * chapelBondRate(buildingLevel(city, 'chapel'));
  const engaged = new Set<number>();
  for (const pair of wed.pairs) if (pair.e) engaged.add(pair.a).add(pair.b);
  const women: Hero[] = [];
  const men: Hero[] = [];
  const free = new Set<number>();
  for (const hero of city.heroes) {
    if (engaged.has(hero.id) || !isCourting(hero)) continue;
    free.add(hero.id);
    (heroSex(hero) === 'f' ? women : men).push(hero);
  }

  const known = wed.pairs;
  wed.pairs = known.filter((pair) => {
    const a = heroById.get(pair.a);
    const b = heroById.get(pair.b);
    if (!a || !b || !isSingle(a) || !isSingle(b)) return false;
    if (pair.e) return true;
    const meeting = free.has(a.id) && free.has(b.id) ? closeness(a, b) : 0;
    pair.p = meeting > 0 ? Math.min(BOND_MAX, pair.p + gain * meeting) : pair.p - COURTING_GAP * BOND_DECAY;
    if (pair.p >= BOND_MAX && !engaged.has(a.id) && !engaged.has(b.id)) {
      engaged.add(a.id).add(b.id);
      engage(city, pair, a, b);
    }
    return pair.p > 0;
  });

  for (const a of women) {
    for (const b of men) {
      const meeting = closeness(a, b);
      if (meeting === 0 || known.some((pair) => pair.a === a.id && pair.b === b.id)) continue;
      wed.pairs.push({ a: a.id, b: b.id, p: gain * meeting });
    }
  }
  if (wed.pairs.length > PAIRS_MAX) wed.pairs = wed.pairs.sort((a, b) => b.p - a.p).slice(0, PAIRS_MAX);
}

/** What an absence brings a pair together, by the second, and in a city of how many heroes. In a larger one nobody sees everybody. */
const BOND_AWAY = 0.01;
const BOND_AWAY_HEROES = 12;

/** Whoever likes each other sees each other also while the lord is away; their promise waits until they meet before his eyes. */
export function courtAway({ wed, heroes }: City, seconds: number): void {
  const gain = seconds * BOND_AWAY * Math.min(1, BOND_AWAY_HEROES / Math.max(1, heroes.length));
  for (const pair of wed?.pairs ?? []) if (!pair.e) pair.p = Math.min(BOND_MAX, pair.p + gain);
}

// The wedding

const mayWed = (hero: Hero): boolean =>
  isSingle(hero) &&
  hero.mis === undefined &&
  hero.state !== 'away' &&
  hero.state !== 'dead' &&
  leavesFor('wedding', hero.goal);

const partnerIn = (pair: Pair, id: number): number => (pair.a === id ? pair.b : pair.b === id ? pair.a : -1);

/** Sends an engaged hero to the chapel, and calls his partner back from the hunt. */
export function weddingCall(city: City, hero: Hero): boolean {
  const { wed, time } = city;
  if (!wed || buildingLevel(city, 'chapel') < 1 || (wed.fest ?? 0) > time) return false;
  for (const pair of wed.pairs) {
    if (!pair.e || (pair.c ?? 0) > time) continue;
    const partner = heroById.get(partnerIn(pair, hero.id));
    if (!partner || !mayWed(partner)) continue;
    const { state, zone, goal } = partner;
    if ((state === 'hunting' && zone >= 0) || (state === 'moving' && goal.k === 'zone')) returnToTown(city, partner);
    const plot = plotOfKind(city, 'chapel');
    hero.goal = { k: 'wed', plot, id: partner.id };
    walkToPlot(city, hero, plot);
    return true;
  }
  return false;
}

/** Nobody came to the chapel. */
export function weddingWaitOver(city: City, hero: Hero, partner: number): void {
  const pair = city.wed?.pairs.find((one) => partnerIn(one, hero.id) === partner);
  if (pair) pair.c = city.time + WAIT_AGAIN;
}

function marry(city: City, hero: Hero, spouse: Hero, couple: number): void {
  hero.wed = couple;
  hero.sp = spouse.name;
  hero.state = 'busy';
  hero.timer = CEREMONY_TIME;
  hero.happiness = Math.min(100, hero.happiness + WEDDING_HAPPY);
  hero.unhappyTime = 0;
  heroNote(city, hero, said('wed.note.married', { name: spouse.name }), 1);
}

/** Both have come to the chapel: they pay, marry, and the city celebrates. */
export function wedCouple(city: City, record: WeddingRecord, hero: Hero, partner: Hero, plot: number): void {
  for (const one of [hero, partner]) {
    heroPays(city, one, weddingFee(one.level, one.gold) * city.priceMul, plot, 'service');
  }
  const [a, b] = heroSex(hero) === 'f' ? [hero, partner] : [partner, hero];
  const id = city.nextId++;
  record.couples.push({ id, a: a.id, b: b.id, t: city.time, kids: 0 });
  record.pairs = record.pairs.filter((pair) => partnerIn(pair, a.id) < 0 && partnerIn(pair, b.id) < 0);
  record.n++;
  record.fest = city.time + festivalTime(buildingLevel(city, 'chapel'));
  marry(city, a, b, id);
  marry(city, b, a, id);
  pushLog(city, line('wed.log.married', { a: a.name, b: b.name }), 'good');
  const [x, z] = buildingSpot(plot);
  pushEvent({ t: 'wed', a: a.id, b: b.id, x, z });
}

// Children

function bornEvent(city: City, grown: boolean): void {
  const [x, z] = buildingSpot(plotOfKind(city, 'hearth'));
  pushEvent({ t: 'born', x, z, grown });
}

function childBorn(city: City, wed: WeddingRecord, couple: Couple, mother: Hero, father: Hero): void {
  couple.kids++;
  wed.kids++;
  heroNote(city, mother, said('wed.note.born'));
  heroNote(city, father, said('wed.note.born'));
  pushLog(city, line('wed.log.born', { a: mother.name, b: father.name }), 'good');
  bornEvent(city, false);
}

/** What a child learned at the hearth, in percent. */
function legacy(city: City): number {
  const [least, most] = CHILD_XP_BONUS;
  return Math.round(least + rand(city) * (most - least));
}

function childGrows(city: City, couple: number, mother: Parent, father: Parent): void {
  const cls = rand(city) < 0.5 ? mother.cls : father.cls;
  const trait = rand(city) < 0.5 ? 'loyal' : undefined;
  const level = Math.max(1, Math.round(((mother.level + father.level) / 2) * CHILD_LEVEL_SHARE));
  const child = newHero(city, level, cls, trait);
  const sex = rand(city) < 0.5 ? 'f' : 'm';
  const family = father.name.slice(father.name.indexOf(' ') + 1);
  const used = new Set(city.heroes.map(({ name }) => firstName(name)));
  child.name = heroNameOfSex(() => rand(city), sex, family, used);
  child.kin = couple;
  child.kx = legacy(city);
  child.kg = legacy(city);
  child.story = [];
  heroNote(city, child, said('wed.note.kid', { a: mother.name, b: father.name }));

  [child.x, child.z] = plotDoor(plotOfKind(city, 'hearth'));
  child.state = 'busy';
  child.timer = CHILD_STAY;
  city.heroes.push(child);
  city.totals.arrived++;
  const { name, kx, kg } = child;
  for (const { id } of [mother, father]) {
    const parent = heroById.get(id);
    if (parent) heroNote(city, parent, said('wed.note.kidJoined', { name }));
  }
  const kind = CLASS_BY_ID[cls];
  const news = { icon: kind?.icon ?? '', name, level, cls: called(kind), xp: kx, gold: kg };
  pushLog(city, line('wed.log.grown', news), 'hero');
  bornEvent(city, true);
}

/** After a long absence several things have fallen due, each so long after the one before. */
function familyStep(city: City, wed: WeddingRecord, couple: Couple): void {
  const mother = heroById.get(couple.a);
  const father = heroById.get(couple.b);
  if (!mother || !father) return;
  for (let now = city.time; ; ) {
    const { grow, kids } = couple;
    if (grow !== undefined) {
      if (grow > city.time) return;
      now = grow;
      delete couple.grow;
      childGrows(city, couple.id, mother, father);
    } else {
      if (kids >= KIDS_MAX) return;
      couple.next ??= now + randRange(city, ...CHILD_INTERVAL);
      if (couple.next > city.time) return;
      now = couple.next;
      delete couple.next;
      couple.grow = now + CHILD_GROW_TIME;
      childBorn(city, wed, couple, mother, father);
    }
  }
}

function cradlesStep(city: City, cradles: NonNullable<WeddingRecord['cradles']>): void {
  for (let i = cradles.length - 1; i >= 0; i--) {
    const cradle = cradles[i];
    if (!cradle || cradle.grow > city.time) continue;
    cradles.splice(i, 1);
    childGrows(city, cradle.id, cradle.a, cradle.b);
  }
}

export function weddingTick(city: City, dt: number): void {
  if (!city.wed) {
    if (hallLevel(city) < WEDDING_HALL) return;
    city.wed = { t: COURTING_GAP, pairs: [], couples: [], n: 0, kids: 0 };
  }
  const { wed } = city;
  if (wed.fest !== undefined && wed.fest <= city.time) delete wed.fest;
  partLostCouples(city, wed);
  wed.t -= dt;
  if (wed.t <= 0) {
    wed.t += COURTING_GAP;
    newsFromOver(city);
    courtingStep(city, wed);
  }
  const homes = hearthHomes(city);
  if (wed.cradles && homes > 0) cradlesStep(city, wed.cradles);
  const families = Math.min(wed.couples.length, homes);
  for (let i = 0; i < families; i++) {
    const couple = wed.couples[i];
    if (couple) familyStep(city, wed, couple);
  }
}
