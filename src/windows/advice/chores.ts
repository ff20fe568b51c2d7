import { esc } from '../../core/esc';
import { nextZone } from '../../core/formulas/cityrules';
import { altered, inheritLevel, rootOf } from '../../core/formulas/formulas';
import { gainLately, usualPurchases } from '../../core/formulas/income';
import {
  embattled,
  wallHp,
  wallLevel,
  wallMaxHp,
  wallName,
  wallRepairCost,
  wallRepairError,
  wallUpgradeCost,
  wallUpgradeError,
} from '../../core/formulas/wall';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { IMPROVEMENT_BY_ID, improvementSlots, RESOURCE_BY_ID } from '../../core/map/hexres';
import { MINUTE_S } from '../../core/spans';
import { buildingLevel, citiesOf, hallLevel, isRealm } from '../../core/state/city';
import { buildingCost, buildingName, isBuilding } from '../../core/tables/buildings';
import { DUNGEONS } from '../../core/tables/dungeons';
import { GOODS, type Good } from '../../core/tables/goods';
import { MONSTERS } from '../../core/tables/monsters';
import { PARTY_UPGRADES, partySizeBase, REALM_HALL_LEVEL, TIER_NAMES, WARP_LEVEL } from '../../core/tables/tuning';
import {
  WONDER_MAX,
  WONDERS,
  wonderCost,
  wonderDesc,
  wonderLevel,
  wonderName,
  wondersOpen,
} from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import type { City, Mission } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { seesRaids } from '../../game/defence/raidside';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { dungeonBusy, dungeonFolk, readyGate, wantedOutside } from '../../game/dungeon/dungeongate';
import { DUNGEON_TEAM_MIN } from '../../game/dungeon/dungeonrun';
import { SETTLERS, settlersMissing } from '../../game/goals/citygoals';
import { dailyBadgeCount, dailyGold } from '../../game/goals/claims';
import { chestMaxTier } from '../../game/goals/daily';
import { claimableQuests } from '../../game/goals/quests';
import { rewardCity } from '../../game/goals/rewards';
import type { HearthUpgrade } from '../../game/heroes/partycmd';
import { hearthUpgrade } from '../../game/heroes/partyinfo';
import { heroAvailable } from '../../game/heroes/roster';
import { lastScout } from '../../game/heroes/scouts';
import { wantedBy } from '../../game/heroes/wanted';
import { nextToCross } from '../../game/heroes/warp';
import { goodHex, improvementCost, landFree } from '../../game/land/improvements';
import { freeFor, missionKind, missionMaxTeam, missionTime, teamChance } from '../../game/missions/missions';
import { redoGold, redoWaits } from '../../game/step/awaygold';
import { activeBuilds, builderFreeIn, builderSlots, upgradeBlock } from '../../game/town/build';
import { goodBasePrice, goodCount, goodOffer, goodPrice, stewardOpen } from '../../game/town/goods';
import { missionsOpen } from '../../game/town/opened';
import { SKIP_SECS } from '../../game/town/storage';
import { firstName, fmtDecimal } from '../kit/kit';
import { cityMark } from '../kit/labels';
import { ESSENTIALS, POWER_BUILDINGS, stands } from './look';
import { isTrifle } from './purse';
import { awaited } from './soon';
import {
  adding,
  buildHere,
  giveTome,
  ordinaryKinds,
  prizeOf,
  raise,
  type Step,
  spotFor,
  stepTo,
  teachScout,
} from './steps';

/** What a lord can do for his city besides his goal and the advisor's worries. */

export const AWAY: readonly string[] = ['dead', 'gone', 'away'];

/** A new building, or its next level. */
interface Work {
  readonly kind: string;
  readonly plot: number;
  readonly level: number;
  readonly cost: number;
}

/** The cheapest that makes heroes stronger and can be had now; of those whose price their lord doesn't feel the greatest. */
function powerWork(city: City, purse: City): Work | undefined {
  const found = POWER_BUILDINGS.map((kind): Work => {
    const standing = city.plots.findIndex(({ type }) => type === kind);
    const plot = standing < 0 ? spotFor(city, kind) : upgradeBlock(city, standing) ? -1 : standing;
    const level = 1 + (city.plots[plot]?.level ?? 0);
    return { kind, plot, level, cost: buildingCost(kind, level) };
  });
  const works = found.filter(({ plot }) => plot >= 0).sort((a, b) => a.cost - b.cost);
  return works.filter((work) => isTrifle(purse, work)).at(-1) ?? works[0];
}

export function strengthen(city: City, purse = city): Step[] {
  const work = powerWork(city, purse);
  if (!work) return [];
  const { kind, plot, level } = work;
  return [level === 1 ? buildHere(city, plot, kind) : raise(city, plot)];
}

/** Raids change sides with each boss that falls: a watchtower that they no longer pass is of no use. */
const serves = (city: City, kind: string): boolean =>
  kind === 'tower'
    ? city.plots.some(({ type, level }, plot) => type === kind && seesRaids(city, plot, Math.max(1, level)))
    : stands(city, kind);

/**
 * What the city lacks: first what serves with its level in the old city at once, then the cheapest; nothing else as long as heroes miss
 * a shop that they can't do without.
 */
export function lacking(city: City): readonly string[] {
  const missing = ESSENTIALS.filter((kind) => !stands(city, kind));
  if (missing.length > 0) return missing;
  const inherits = (kind: string): boolean => isBuilding(kind) && inheritLevel(city, kind) > 0;
  // Beds are built when they are missing.
  return ['commons', ...ordinaryKinds(city)]
    .filter((kind) => kind !== 'house' && !serves(city, kind))
    .sort((a, b) => Number(inherits(b)) - Number(inherits(a)) || buildingCost(a, 1) - buildingCost(b, 1));
}

/** The first of the kinds that could be had now. */
function firstOf(city: City, kinds: readonly string[]): Step[] {
  for (const kind of kinds) {
    const spot = spotFor(city, kind);
    if (spot >= 0) return [buildHere(city, spot, kind)];
  }
  return [];
}

export const opened = (city: City): Step[] => firstOf(city, lacking(city));

/** All builders are at work. */
export const buildersBusy = (city: City): boolean => activeBuilds(city) >= builderSlots(city);

/** Seconds for which the gold for the next work waits for a builder: else something else would have it just before. */
const SOON_DONE = 600;

/** The sites as they are once the next of the builders is done, if that is soon. */
function soonDone(city: City): City['plots'] {
  const left = buildersBusy(city) ? builderFreeIn(city) : Number.POSITIVE_INFINITY;
  if (left > SOON_DONE) return city.plots;
  return city.plots.map(({ build, ...site }) => {
    if (!build) return site;
    return build.end - city.time <= left ? { ...site, level: build.to } : { ...site, build };
  });
}

const soonRich = (city: City): City => altered(city, { treasury: Number.MAX_SAFE_INTEGER, plots: soonDone(city) });

/** What the city will have next: its lord saves for that, and is offered it once the gold is there, and a builder. */
export function nextWish(city: City): Step[] {
  const rich = soonRich(city);
  return [...firstOf(rich, lacking(rich)), ...strengthen(rich, city)];
}

// The Steward

/** He buys whatever heroes bring, and that may be all that a city keeps: then its treasury never fills. */
export function boughtEmpty(city: City): boolean {
  const gain = gainLately(city);
  return stewardOpen(city) && gain <= 0 && gain + usualPurchases(city) > 0;
}

/** Only machines of the New Realm take them. */
const isOre = ({ id }: Good): boolean => id === 'orik' || id === 'eter';
const takesOre = ({ realm }: City): boolean =>
  realm !== undefined && hallLevel(realm) >= (REALM_HALL_LEVEL['mechworks'] ?? 0);

/**
 * While he buys the treasury empty his lord has him offer less for what costs most: first for ores that nobody can use yet, never for
 * crystals. Of all others he refuses only one: it takes a while until the city's income shows what that saves.
 */
export function buyLess(city: City): Step | null {
  if (!boughtEmpty(city)) return null;
  const found = GOODS.filter(({ raw }) => !raw);
  const least = found.some(({ id }) => goodOffer(city, id) === 0) ? 1 : 0;
  const cost = ({ id, drop }: Good): number => drop * goodPrice(city, id);
  const idle = rootOf(city).realm || buildingLevel(city, 'mining') === 0 ? [] : GOODS.filter(isOre);
  const [dearest] = [
    ...idle.filter(({ id }) => goodOffer(city, id) > 0),
    ...found.filter(({ id }) => goodOffer(city, id) > least).sort((a, b) => cost(b) - cost(a)),
  ];
  if (!dearest) return null;
  const { id, icon, name } = dearest;
  const label = `${icon} ${t('rira.now.thrift', { name })}`;
  return stepTo(`offer:${id}`, label, 'offer', `${id}:-1`, { why: t('rira.now.thriftWhy') });
}

/** What he has refused in need he buys again, once both cities can pay it and somebody can use it; or only what is `wanted` now. */
export function buyAgain(city: City, wanted?: readonly string[]): Step | null {
  if (citiesOf(rootOf(city)).some(boughtEmpty)) return null;
  const isUsed = (one: Good): boolean => wanted?.includes(one.id) ?? (!isOre(one) || takesOre(rootOf(city)));
  const refused = GOODS.find((one) => goodOffer(city, one.id) === 0 && isUsed(one));
  if (!refused || !isTrifle(city, { cost: goodBasePrice(city, refused.id) })) return null;
  const { id, icon, name } = refused;
  return stepTo(`offer:${id}`, `${icon} ${t('rira.now.buyAgain', { name })}`, 'offer', `${id}:1`);
}

// Missions

/** A team with worse odds is not worth the wounds. */
const FAIR_CHANCE = 0.5;
/** So many heroes may beat a boss of the New Realm. */
const BAND = 4;
/** With fewer a city has one team out at a time. */
const MANY = 10;

/** Who can be sent without a word from the lord: nobody for whom his goal waits. */
export function freeCrew(city: City, mission: Mission): Hero[] {
  const stays = awaited(city);
  return freeFor(city, mission).filter((hero) => hero !== stays);
}

/**
 * The mission with the best odds for those who are free. `within`: one that is over in so many seconds, since a reward waits for it; for
 * that its lord may send heroes who are needed at home.
 */
export function bestMission(city: City, within = Number.POSITIVE_INFINITY): Mission | undefined {
  if (!missionsOpen(city)) return undefined;
  const hurries = Number.isFinite(within);
  // The city lives on those who stay, and a new one on its only hero.
  const few = city.heroes.length < MANY && city.missions.list.some(({ out }) => out);
  const stay = city.heroes.length > 1 && !few && 2 * city.heroes.filter(heroAvailable).length >= city.heroes.length;
  if (!hurries && !stay) return undefined;
  // A small band needs everybody while it fights a boss; a handful has no chance against him anyway.
  const fights = city.monsters.some(
    ({ id, boss, hp, maxHp, zone }) =>
      boss && zone >= 0 && hp > 0 && (hp < maxHp || city.heroes.some(({ target }) => target === id)),
  );
  if (!hurries && fights && city.heroes.length >= BAND && city.heroes.length < SETTLERS) return undefined;
  let [best, most]: [Mission | undefined, number] = [undefined, FAIR_CHANCE];
  for (const mission of city.missions.list) {
    // A dungeon takes a party.
    if (mission.out || mission.kind === 'dungeon' || missionTime(mission) > within) continue;
    // Whoever is called meanwhile wouldn't be back in time.
    if (!hurries && wantedBy(city, undefined, missionTime(mission))) continue;
    const volunteers = city.heroes.filter(({ mis }) => mis === mission.id);
    const free = freeCrew(city, mission).sort((a, b) => b.level - a.level);
    const { min } = missionKind(mission);
    // Whoever is strong enough goes without a word from the lord.
    const go = volunteers.length >= min && teamChance(city, mission, volunteers) > FAIR_CHANCE;
    if (free.length < min || (go && !hurries)) continue;
    const chance = teamChance(city, mission, free.slice(0, missionMaxTeam(city, mission)));
    if (chance > most) [best, most] = [mission, chance];
  }
  return best;
}

export const MISSIONS = 'tab:missions';
export const sendOut = (why = ''): Step => stepTo(MISSIONS, `📋 ${t('rira.now.mission')}`, 'tab', 'missions', { why });

function mission(city: City): Step | null {
  const best = bestMission(city);
  const tomes = best && stewardOpen(city) && missionKind(best).goods.includes('tome');
  return best ? sendOut(tomes ? t('rira.now.missionTome') : '') : null;
}

const collect = (): Step => stepTo('daily', `🎁 ${t('rira.now.daily')}`, 'daily');

/**
 * The gold of the time away once more, for a task done within half an hour: no other step brings as much. `now`: only for one that
 * he can do at once, and not for a quest that is still open.
 */
export function earnRedo(city: City, now: boolean): Step | null {
  const root = rootOf(city);
  const redo = redoWaits(root);
  if (!redo) return null;
  const left = redo.until - root.time;
  const about = { gold: fmtNum(redoGold(redo)), min: Math.max(1, Math.ceil(left / MINUTE_S)) };
  const adds = t('rira.now.redo', about);
  // A quest that is done only has to be claimed; a team takes its time, may fail, and has to be chosen first.
  if (claimableQuests(root) > 0) return { ...collect(), adds };
  if (bestMission(city, left - MINUTE_S)) return { ...sendOut(), label: `📋 ${t('rira.now.redoTeam')}`, adds };
  const open = !now && root.daily?.quests?.some(({ got }) => !got);
  return open ? { ...stepTo('daily', `🎯 ${t('rira.now.redoQuest')}`, 'daily', 'quests'), adds } : null;
}

// Small things, the most useful first

/** A place in the lord's land where heroes would learn more by a grove; the map opens on it. What else stands there pays back in weeks. */
export function improve(city: City): Step | null {
  if (isRealm(city) || !landFree(city) || goodHex(city, 'grove') === undefined) return null;
  const cost = improvementCost(city, 1);
  if (!isTrifle(city, { cost })) return null;
  const more = 100 * ((RESOURCE_BY_ID['gem']?.per ?? 1) - 1) * (IMPROVEMENT_BY_ID['grove']?.units['gem'] ?? 0);
  const adds = t('rira.now.xp', { n: fmtPct(fmtDecimal(Math.round(10 * more) / 10)) });
  const n = improvementSlots(hallLevel(city)) - (city.tes?.length ?? 0);
  const why = t('rira.now.landWhy', { name: t('world.tes.n.grove'), adds, n });
  return { ...stepTo('land', `🧭 ${t('rira.now.land')}`, 'world', 'grove', { cost, why }), adds };
}

/** With so much of its strength left the wall needs no mending. */
const SOUND_WALL = 0.9;
/** The same while somebody storms it: each blow would call for the next repair, at twice the price. */
const STORMED_WALL = 0.5;

function mend(city: City): Step | null {
  const full = wallMaxHp(wallLevel(city), isRealm(city));
  const cost = wallRepairCost(city);
  // It mends itself, too, if more slowly.
  const dear = !isTrifle(city, { cost });
  const sound = embattled(city) ? STORMED_WALL : SOUND_WALL;
  if (dear || wallHp(city) >= sound * full || wallRepairError(city) !== null) return null;
  return stepTo('wall', `🧱 ${t('rira.now.wall')}`, 'wall', '', { mark: 'wall', cost });
}

/** The next level of the wall: for a lord whose gold has nothing better to do, since nobody misses it before the wall falls. */
export function greaterWall(city: City): Step | null {
  const [lv, realm] = [wallLevel(city) + 1, isRealm(city)];
  const cost = wallUpgradeCost(lv, realm);
  if (wallUpgradeError(city) !== null) return null;
  const adds = `❤️ ${fmtNum(wallMaxHp(lv - 1, realm))} → ${fmtNum(wallMaxHp(lv, realm))}`;
  return {
    ...stepTo('wallUp', `🧱 ${wallName(lv)}`, 'wallUp', '', { cost, why: t('wall.btn.upTitle') }),
    adds,
  };
}

function openGate(city: City): Step | null {
  const d = isRealm(city) && !wantedOutside(city) ? readyGate(city) : -1;
  const dungeon = DUNGEONS[d];
  const free = dungeonFolk(city, d) - dungeonBusy(city, d).length;
  return dungeon && free >= DUNGEON_TEAM_MIN
    ? stepTo('gate', `${dungeon.icon} ${t('rira.now.gate')}`, 'focusDungeon', d)
    : null;
}

export const WONDER = 'wonder';

/** The cheapest stage; its lord may choose another one there. */
export function wonder(city: City): Step | undefined {
  const home = rootOf(city);
  if (!wondersOpen(home)) return undefined;
  const [next] = WONDERS.filter(({ id }) => wonderLevel(home, id) < WONDER_MAX).sort(
    (a, b) => wonderCost(home, a.id) - wonderCost(home, b.id),
  );
  if (!next) return undefined;
  const { id, icon } = next;
  const step = stepTo(WONDER, `${icon} ${wonderName(id)}`, 'mtab', 'wonders', { cost: wonderCost(home, id) });
  return adding(step, wonderDesc(id, wonderLevel(home, id) + 1), home.realm !== undefined && t('rira.now.both'));
}

/** A weapon chest out of the lord's store, for the greatest whom it arms better. */
function openChest(city: City): Step | null {
  if ((rootOf(city).daily?.inv?.chest ?? 0) < 1) return null;
  const top = chestMaxTier(city);
  const lacking = city.heroes.filter(({ state, weapon }) => !AWAY.includes(state) && weapon < top);
  const [best] = lacking.sort((a, b) => b.level - a.level || a.id - b.id);
  if (!best) return null;
  const label = `🧰 ${t('rira.now.chest', { name: esc(firstName(best)) })}`;
  return { ...stepTo('chest', label, 'openChest', best.id), adds: `→ ${TIER_NAMES[best.weapon + 1] ?? ''}` };
}

/** Room for one more hero in each party, where it is a trifle. */
export function greaterParties(city: City): Step | null {
  const plot = city.plots.findIndex(({ type, build }) => type === 'lodge' && !build);
  const { level = 0 } = city.plots[plot] ?? {};
  if (plot < 0 || partySizeBase(level + 1) === partySizeBase(level) || upgradeBlock(city, plot)) return null;
  return raise(city, plot);
}

/** What the parties' medals can buy at their hearth; the lord chooses there. */
export function hearthOffers(city: City): HearthUpgrade[] {
  const medals = city.ocak?.n ?? 0;
  const all = Object.keys(PARTY_UPGRADES) as HearthUpgrade[];
  return all.filter((id) => (PARTY_UPGRADES[id].costs[hearthUpgrade(city, id)] ?? Number.POSITIVE_INFINITY) <= medals);
}

function spendMedals(city: City): Step | null {
  const plot = city.plots.findIndex(({ type, level }) => type === 'lodge' && level > 0);
  const offers = plot < 0 ? [] : hearthOffers(city);
  if (offers.length === 0) return null;
  const why = offers.map((id) => `${PARTY_UPGRADES[id].icon} ${t(`party.up.${id}`)}`).join(' · ');
  const label = `🎖️ ${t('rira.now.medals', { n: city.ocak?.n ?? 0 })}`;
  return stepTo('medals', label, 'hearth', plot, { why });
}

/** Whoever has so many speed-ups needn't mind if the rest of an hour is lost, as long as he saves some minutes. */
const PLENTY = 10;
const SOME_MINUTES = 300;

function hurry(city: City, plot: number, n: number): Step {
  const label = `⏩ ${t('rira.now.faster', { name: buildingName(city.plots[plot]?.type ?? '', isRealm(city)) })}`;
  return { ...stepTo('speed', label, 'speedUp', plot), adds: t('rira.now.held', { n }) };
}

const speedUpsHeld = (city: City): number => {
  const { h1 = 0, h6 = 0 } = rootOf(city).daily?.inv ?? {};
  return Math.floor(h1) + Math.floor(h6);
};

/** For a castle that only waits for a builder: a speed-up for the work that ends first. The last one in store is kept. */
export function freeBuilder(city: City): Step | null {
  const [n, left] = [speedUpsHeld(city), builderFreeIn(city)];
  const plot = city.plots.findIndex(({ type, build }) => type !== 'home' && build && build.end - city.time === left);
  return n > 1 && plot >= 0 && left >= SOME_MINUTES ? hurry(city, plot, n) : null;
}

/** Hours that can be taken off a building, for the work that still takes longest: whoever saves them up forgets them. */
function speedUp(city: City): Step | null {
  const n = speedUpsHeld(city);
  const left = city.plots.map(({ build }) => (build ? build.end - city.time : 0));
  const plot = left.indexOf(Math.max(...left));
  const { type } = city.plots[plot] ?? {};
  const least = n < PLENTY ? SKIP_SECS.h1 : SOME_MINUTES;
  return n < 1 || !type || (left[plot] ?? 0) < least ? null : hurry(city, plot, n);
}

/** What lies in store and costs no gold. */
export const spoils = (city: City): Step[] =>
  [openChest(city), speedUp(city), spendMedals(city)].filter((one) => one !== null);

/** They are the lord's, whichever city he is in. */
export function rewards(city: City): Step | null {
  const root = rootOf(city);
  if (dailyBadgeCount(root) === 0) return null;
  return adding(collect(), prizeOf(dailyGold(root, rewardCity(root))));
}

/** Nobody crosses to the New Realm without a crystal, and those come from the turtle. */
function lookForCrystals(city: City): Step | null {
  const home = rootOf(city);
  const lacks = isRealm(city) && settlersMissing(city) > 0 && goodCount(home, 'ley') === 0;
  const label = `${cityMark(city, 0)}🐢 ${t('ui.ley.show')}`;
  return lacks && (home.turtle?.id ?? -1) >= 0 ? stepTo('look', label, 'focusTurtle') : null;
}

/** How much there is to see of a hero: a fight with a boss, the hunt, a walk, or the roof under which he is. */
function sight({ monsters }: City, { state, target }: Hero): number {
  if (state !== 'hunting') return state === 'moving' ? 1 : 0;
  return monsters.some(({ id, boss, hp }) => boss && id === target && hp > 0) ? 3 : 2;
}

/** The one whom the button named: it stays with him as long as nobody does more. */
const watched = new WeakMap<City, number>();

function busiest(city: City): Hero | undefined {
  const out = city.heroes.filter(({ state }) => !AWAY.includes(state));
  const most = Math.max(...out.map((hero) => sight(city, hero)));
  const before = watched.get(city);
  const best = out.filter((hero) => sight(city, hero) === most);
  const hero = best.find(({ id }) => id === before) ?? best[0];
  if (hero) watched.set(city, hero.id);
  return hero;
}

/** Nothing to do but to see what the heroes are at. */
export function watch(city: City): Step | null {
  const turtle = lookForCrystals(city);
  if (turtle) return turtle;
  // The fight of the day is the one thing to see.
  if (city.worldBoss.active) {
    const { name = '' } = MONSTERS[currentWorldBoss(city).type] ?? {};
    return stepTo('giant', `👀 ${t('rira.w.look')}: ${name}`, 'focusWB');
  }
  // Heroes find it by themselves, and it is gone before long, or raids the city.
  if (city.lair.id >= 0) return stepTo('watch', `👀 ${t('rira.w.look')}: ${t('ui.lair.name')}`, 'focusLair');
  const hero = busiest(city);
  if (!hero) return null;
  return stepTo('watch', `👀 ${t('rira.now.watch', { name: esc(firstName(hero)) })}`, 'heroVisit', hero.id);
}

/**
 * Those whose levels the next land waits for come first, even while something else keeps their lord from it; then whoever comes
 * next to the New Realm.
 */
function teach(city: City): Step | null {
  const [z, last] = [nextZone(city), lastScout(city)];
  if (last && last.level < (cityZones(city)[z]?.minL ?? 0)) return teachScout(city, z);
  const next = city.realm && nextToCross(city);
  const tome = giveTome(city, next, next && WARP_LEVEL);
  if (!tome || !next) return tome;
  return { ...tome, why: t('rira.now.unfit', { lv: WARP_LEVEL, name: esc(firstName(next)), have: next.level }) };
}

export const chores = (city: City): Step[] =>
  [teach(city), mend(city), openGate(city), improve(city), mission(city)].filter((one) => one !== null);
