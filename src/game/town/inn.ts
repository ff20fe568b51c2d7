import { HOUSING_LIMIT, housingCap, housingCapped } from '../../core/formulas/cityrules';
import { heroScore } from '../../core/formulas/heropower';
import { noGold, payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { livingHeroes } from '../../core/state/city';
import { backToTown, heroMaxHp, leaveGround } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { RETIRE_LEVEL } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { leaveParty } from '../heroes/parties';
import { namesOf } from '../online/march';
import { pushEvent } from '../step/events';
import { admitHero, welcomeHero } from './economy';
import { homeIndexOf } from './homeinfo';
import { giftPrice } from './lord';
import { lordGives } from './purse';
import { freeToGo, prideOf } from './settlers';
import { keepChild } from './weddings';

/** The inn keeps travellers who wait for the lord's leave, and heroes for whom the old city has grown too small. */

export function housingFullText(city: City) {
  const atLimit = housingCapped(city) && housingCap(city) >= HOUSING_LIMIT;
  return atLimit ? t('inn.capFull', { max: HOUSING_LIMIT, lv: RETIRE_LEVEL }) : t('inn.err.full');
}

const housingFull = (city: City): boolean => livingHeroes(city) >= housingCap(city);

/** Gold that makes a traveller's start a happy one. */
export const innGiftPrice = (_city: City, hero: Hero): number => giftPrice(hero.level);

function leaveQueue(city: City, hero: Hero): void {
  city.innQ = city.innQ?.filter((one) => one !== hero);
  if (!city.innQ?.length) delete city.innQ;
}

function settleHero(city: City, hero: Hero): void {
  hero.joined = city.time;
  hero.unhappyTime = 0;
  hero.hp = heroMaxHp(city, hero);
}

export function innAccept(city: City, id: number, gift: boolean): string | undefined {
  const hero = city.innQ?.find((one) => one.id === id);
  if (!hero) return t('inn.err.gone');
  if (housingFull(city)) return housingFullText(city);
  const cost = gift ? innGiftPrice(city, hero) : 0;
  if (cost > city.treasury) return noGold(cost);
  leaveQueue(city, hero);
  if (gift) {
    payGold(city, cost);
    lordGives(hero, cost);
    hero.happiness = 100;
  }
  settleHero(city, hero);
  admitHero(city, hero);
  heroNote(city, hero, gift ? said('inn.note.gift') : said('inn.note.ok'));
  welcomeHero(city, hero);
}

export function innRefuse(city: City, id: number): string | undefined {
  const hero = city.innQ?.find((one) => one.id === id);
  if (!hero) return t('inn.err.gone');
  leaveQueue(city, hero);
}

export function innRecall(city: City, id: number): string | undefined {
  const hero = city.innRest?.find((one) => one.id === id);
  if (!hero) return t('inn.err.restGone');
  if (housingFull(city)) return housingFullText(city);
  city.innRest = city.innRest?.filter((one) => one !== hero);
  if (!city.innRest?.length) delete city.innRest;
  settleHero(city, hero);
  heroNote(city, hero, said('inn.note.recall'));
  admitHero(city, hero);
  const { name, level } = hero;
  pushLog(city, line('inn.log.recall', { icon: CLASS_BY_ID[hero.cls]?.icon ?? '', name, level }), 'hero');
  pushEvent({ t: 'arrive', id });
}

// More heroes than the old city may house

function sendToRest(city: City, hero: Hero): void {
  if (hero.party !== undefined) leaveParty(city, hero);
  city.arena.picks = city.arena.picks.filter((pick) => pick !== hero.id);
  city.heroes = city.heroes.filter((one) => one !== hero);
  hero.path = [];
  backToTown(hero);
  leaveGround(hero);
  hero.timer = 0;
  hero.warpNow = undefined;
  heroNote(city, hero, said('inn.note.rest'));
  (city.innRest ??= []).push(hero);
}

/** Married heroes go together, and their marriage ends with the move. */
function partCouple(city: City, hero: Hero, spouse: Hero | undefined): void {
  const couple = city.wed?.couples.find(({ id }) => id === hero.wed);
  if (couple) keepChild(city, couple, spouse ? [hero, spouse] : [hero]);
  if (city.wed) city.wed.couples = city.wed.couples.filter((one) => one !== couple);
  for (const one of [hero, spouse]) if (one) one.wed = one.sp = undefined;
}

/** So many are named who went to rest. */
const NAMED = 8;

/** After time away: what the old city can't house goes to rest at the inn, the weakest and freest first, its own children last. */
export function restOverflow(city: City): void {
  if (!housingCapped(city) || city.heroes.length <= HOUSING_LIMIT) return;
  let surplus = livingHeroes(city) - HOUSING_LIMIT;
  if (surplus <= 0) return;
  const pride = prideOf(city);
  const canRest = (hero: Hero) => !hero.sale && !pride.has(hero.id) && freeToGo(city, hero);
  const housed = (hero: Hero) => homeIndexOf(city, hero) >= 0;
  const ranked = city.heroes
    .filter(canRest)
    .map((hero) => ({ hero, score: heroScore(city, hero), party: hero.party === undefined ? 0 : 1 }))
    .sort((a, b) => a.score - b.score || a.hero.id - b.hero.id);
  const gone: Hero[] = [];
  const send = (hero: Hero) => {
    sendToRest(city, hero);
    surplus--;
    gone.push(hero);
  };

  const isChild = ({ kin }: Hero) => kin !== undefined;
  const single = ranked.filter(({ hero }) => hero.wed === undefined && !hero.stay && !housed(hero) && !isChild(hero));
  for (const { hero } of single.sort((a, b) => a.party - b.party)) {
    if (surplus <= 0) break;
    send(hero);
  }

  const group = (hero: Hero) => (isChild(hero) ? 3 : housed(hero) ? 2 : hero.wed === undefined ? 0 : 1);
  const rest = surplus > 0 ? ranked.map((row) => ({ ...row, group: group(row.hero) })) : [];
  for (const { hero } of rest.sort((a, b) => a.group - b.group)) {
    if (surplus <= 0) break;
    if (!city.heroes.includes(hero)) continue;
    if (hero.wed !== undefined) {
      const spouse = city.heroes.find((one) => one !== hero && one.wed === hero.wed);
      // They go in the turn of the one who goes last.
      if (spouse && (!canRest(spouse) || group(spouse) > group(hero))) continue;
      partCouple(city, hero, spouse);
      if (spouse) send(spouse);
    }
    send(hero);
  }
  const [n, max] = [gone.length, HOUSING_LIMIT];
  if (n > NAMED) pushLog(city, line('inn.log.rest', { n, max }), 'hero');
  else if (n > 0) pushLog(city, line('inn.log.restNamed', { names: namesOf(gone), max }), 'hero');
}
