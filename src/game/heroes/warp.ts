import { warpCheck, warpFee } from '../../core/formulas/cityrules';
import { heroScore } from '../../core/formulas/heropower';
import { payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { buildingSpot, PORTAL_PLOT } from '../../core/map/layout';
import { called, said } from '../../core/said';
import { buildingLevel, isRealm } from '../../core/state/city';
import { backToTown, heroMaxHp, leaveGround, presentHero } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { heroRecord } from '../../core/state/records';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { WARP_LEVEL, WARP_LEY, warpCooldown } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';
import { leaveHome } from '../town/homes';
import { dropMarriage, hearthResident } from '../town/weddings';

/** The way through the Warp Machine, from the home city to the one of the New Realm. */

/** Every hero who crosses makes the old city more famous. */
export const WARP_FAME = 20;
/** Moments that a hero carries with him; each city has a clock of its own. */
const OWN_MOMENTS = ['slT', 'rs', 'gb', 'xc', 'tb', 'gU', 'rU', 'cbT'] as const;

/** The hero as he will step out on the other side. */
function traveller(hero: Hero, clockShift: number): Hero {
  const copy = heroRecord(hero);
  copy.path = [];
  copy.story = hero.story.map((line) => ({ ...line, t: Math.max(0, line.t + clockShift) }));
  for (const key of OWN_MOMENTS) {
    const moment = copy[key];
    if (moment !== undefined) copy[key] = moment + clockShift;
  }
  copy.skT = hero.skT?.map((ready) => ready + clockShift);
  if (copy.merc) copy.merc = { ...copy.merc, end: copy.merc.end + clockShift };
  if (copy.mech) copy.mech = { ...copy.mech, hz: (copy.mech.hz ?? 0) + clockShift };
  if (copy.mine) {
    copy.mine = { ...copy.mine };
    delete copy.mine['cd'];
    delete copy.mine['dd'];
  }
  copy.stay = undefined;
  copy.warpNow = undefined;
  copy.party = undefined;
  copy.solo = undefined;
  copy.sale = undefined;
  copy.anT = undefined;
  copy.lull = undefined;
  copy.cbA = undefined;
  // Names a zone of the old country.
  copy.shun = undefined;
  return copy;
}

export function warpOut(city: City, hero: Hero): void {
  const { realm } = city;
  // His lord may have held him back while he was on his way.
  if (!realm || hero.stay || warpCheck(city, hero) !== null) {
    backToTown(hero);
    return;
  }
  const fee = warpFee(city, hero);
  payGold(city, fee);
  city.goods['ley'] = (city.goods['ley'] ?? 0) - WARP_LEY;
  city.warpReady = city.time + warpCooldown(buildingLevel(city, 'warp'));
  city.warped = (city.warped ?? 0) + 1;
  city.fameBonus += WARP_FAME;
  const { id, name, level, x, z } = hero;
  heroNote(city, hero, said('sim.note.warpedOut'));
  pushLog(
    city,
    line('sim.log.warpedOut', { name, level, cls: called(CLASS_BY_ID[hero.cls]), fee, ley: WARP_LEY }),
    'good',
  );
  pushEvent({ t: 'warp', id, x, z, out: true, name });
  city.arena.picks = city.arena.picks.filter((pick) => pick !== id);
  dropMarriage(city, hero);
  leaveHome(city, hero);
  (realm.inbox ??= []).push(traveller(hero, realm.time - city.time));
  hero.state = 'gone';
}

/** Whom their lord has sent to the New Realm, and who could go if the machine were ready. The wounded get well first. */
export function sentOver(city: City): Hero[] {
  const ready = { ...city, warpReady: 0 };
  return city.heroes.filter((hero) => hero.warpNow && hero.hurt === undefined && warpCheck(ready, hero) === null);
}

/** They don't wait for their lord: while he was away they have crossed, each as soon as the machine was ready. Gives their fares. */
export function crossAway(city: City, seconds: number): number {
  const had = city.treasury;
  let ready = Math.max(city.warpReady ?? 0, city.time - seconds);
  for (const hero of sentOver(city)) {
    if (ready > city.time) break;
    city.warpReady = ready;
    // Those before him may have taken the last bed or crystal, or the gold for his way.
    if (warpCheck(city, hero) !== null) continue;
    hero.goal = { k: 'warp', plot: PORTAL_PLOT };
    warpOut(city, hero);
    ready += warpCooldown(buildingLevel(city, 'warp'));
    city.warpReady = ready;
  }
  return had - city.treasury;
}

function stepOut(realm: City, hero: Hero): void {
  hero.id = realm.nextId++;
  [hero.x, hero.z] = buildingSpot(PORTAL_PLOT);
  hero.path = [];
  hero.state = 'busy';
  hero.timer = 1.5;
  hero.goal = { k: 'idle' };
  leaveGround(hero);
  hero.tripKills = 0;
  hero.tripTime = 0;
  hero.unhappyTime = 0;
  hero.xpAcc = 0;
  hero.xpRate = undefined;
  hero.xpN = undefined;
  hero.pc = undefined;
  hero.xz = undefined;
  hero.joined = realm.time;
  hero.hp = heroMaxHp(realm, hero);
  realm.heroes.push(hero);
  realm.totals.arrived++;
  const { id, name, level, x, z } = hero;
  pushLog(realm, line('sim.log.warpArrived', { icon: CLASS_BY_ID[hero.cls]?.icon ?? '', name, level }), 'hero');
  pushEvent({ t: 'warp', id, x, z, out: false, name });
}

export function warpArrivals(realm: City): void {
  for (const hero of realm.inbox ?? []) stepOut(realm, hero);
  delete realm.inbox;
}

// The lord's word

function warpCandidate(city: City, id: number): Hero | string {
  if (isRealm(city)) return t('game.rules.warpInRealm');
  const hero = presentHero(city, id);
  return hero ?? t('game.err.noHero');
}

/** Keeps a hero in the old city, or lets him go again. */
export function holdWarp(city: City, id: number): string | undefined {
  const hero = warpCandidate(city, id);
  if (typeof hero === 'string') return hero;
  const { name } = hero;
  if (hero.stay) {
    hero.stay = undefined;
    pushLog(city, line('game.actions.holdOff', { name }), 'info');
    return;
  }
  hero.stay = 1;
  hero.warpNow = undefined;
  pushLog(city, line('game.actions.holdOn', { name }), 'info');
}

/** Sends a hero to the New Realm. The machine may still be charging: he waits for it in town. */
export function sendWarp(city: City, id: number): string | undefined {
  const hero = warpCandidate(city, id);
  if (typeof hero === 'string') return hero;
  const block = warpCheck({ ...city, warpReady: 0 }, hero);
  if (block !== null) return block;
  // He has been told already.
  if (hero.warpNow) return;
  hero.stay = undefined;
  hero.warpNow = 1;
  const { name } = hero;
  const hunting = hero.state === 'hunting';
  pushLog(city, line(hunting ? 'game.actions.sendWarpHunting' : 'game.actions.sendWarp', { name }), 'info');
}

/** The same for several: who can't go stays. Each crosses as soon as the machine is ready for him, also while their lord is away. */
export function sendAll(city: City, ids: readonly number[]): string | undefined {
  const blocks = ids.map((id) => sendWarp(city, id));
  return blocks.includes(undefined) ? undefined : blocks[0];
}

/** Heroes of a home city who are great enough for the New Realm, the greatest first. */
export const realmHeroes = ({ heroes }: Pick<City, 'heroes'>): Hero[] =>
  heroes.filter(({ level, state }) => level >= WARP_LEVEL && state !== 'gone').sort((a, b) => b.level - a.level);

/** Of those who aren't great enough yet, and whom nobody holds back, the one who comes next to it. */
export const nextToCross = ({ heroes }: City): Hero | undefined =>
  heroes
    .filter(({ level, state, stay }) => level < WARP_LEVEL && state !== 'gone' && !stay)
    .sort((a, b) => b.level - a.level || b.xp - a.xp)[0];

/**
 * In the order in which they cross: whoever was told to, then the strongest, and last of all who would leave his family. Newcomers of
 * a famous city have the level, but neither the weapons nor the runes, and would only fall there.
 */
export function inLine(home: City, heroes: readonly Hero[]): Hero[] {
  const rank = (hero: Hero): number => (hero.warpNow ? 2 : hearthResident(home, hero) ? 0 : 1);
  return heroes
    .map((hero) => ({ hero, rank: rank(hero), score: heroScore(home, hero) }))
    .sort((a, b) => b.rank - a.rank || b.score - a.score)
    .map(({ hero }) => hero);
}

/** Who crosses next: the first whom the treasury can send, else the one who costs least. */
export function nextSettler(home: City): Hero | undefined {
  const rich = { ...home, warpReady: 0, treasury: Number.MAX_SAFE_INTEGER };
  const ready = realmHeroes(home).filter((hero) => !hero.stay && warpCheck(rich, hero) === null);
  const paid = ready.filter((hero) => hero.warpNow || warpFee(home, hero) <= home.treasury);
  return inLine(home, paid)[0] ?? ready.at(-1);
}

/** Heroes who would cross if the store held a Ley Crystal. */
export function warpWaiting(city: City): number {
  if ((city.goods['ley'] ?? 0) >= WARP_LEY) return 0;
  let waiting = 0;
  for (const { level, stay, state, mis, sale } of city.heroes) {
    if (level < WARP_LEVEL || stay || mis !== undefined || sale) continue;
    if (state !== 'dead' && state !== 'away' && state !== 'gone') waiting++;
  }
  return waiting;
}
