import { esc } from '../../core/esc';
import { housingCap, lastOpenZone, nextZone, warpCheck, warpFee } from '../../core/formulas/cityrules';
import { altered, effLevel, MOON_HP, rootOf } from '../../core/formulas/formulas';
import { asItGrows, gainNow, usualPurchases } from '../../core/formulas/income';
import { fmtNum, fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import { plotFree } from '../../core/map/layout';
import { percent } from '../../core/math';
import { AWAY_MS, MINUTE_MS, MINUTE_S } from '../../core/spans';
import { buildingLevel, hallLevel, isRealm, plotOfKind } from '../../core/state/city';
import { huntsAt } from '../../core/state/hero';
import { type BuildingId, buildingName, TOP_HALL } from '../../core/tables/buildings';
import { buffActive } from '../../core/tables/goods';
import { FINE_TIER, forgeMats, forgeMaxTier, hasMaterials, PARAGON_TIER } from '../../core/tables/materials';
import {
  beaconBossBonus,
  REALM_FOUND_COST,
  RUNE_SMITH,
  RUNES_MAX,
  TIER_NAMES,
  WARP_LEVEL,
  WARP_LEY,
} from '../../core/tables/tuning';
import { LICH_BOSS } from '../../core/tables/worldboss';
import { ALTAR, bossDisplayName, cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { FIRST_SIEGE, SIEGE_HEROES } from '../../game/defence/sieges';
import { canStillFall, worldBossMinLevel } from '../../game/defence/worldbosstick';
import { type Aim, SETTLERS, settlersMissing } from '../../game/goals/citygoals';
import { heroAvailable } from '../../game/heroes/roster';
import { lastScout, learnedFor, learnedTonight, visitsUntil } from '../../game/heroes/scouts';
import { inLine, nextSettler, realmHeroes } from '../../game/heroes/warp';
import { moonKeepsOut, zoneRuleMode } from '../../game/heroes/zonerules';
import {
  type BossDare,
  bossAhead,
  bossDared,
  bossDarePaid,
  bossOf,
  gathered,
  isFought,
  shownShare,
  unaided,
} from '../../game/hunt/bossdare';
import { canHave, groundsLeaving, isOutgrown } from '../../game/hunt/outgrown';
import { bossDue, realmBossChance } from '../../game/hunt/spawn';
import { gainAway, timeWithoutLord } from '../../game/step/away';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import {
  bountyStep,
  builderFreeIn,
  FREE_FINISH,
  fmtDuration,
  groundBefore,
  hallBossNeed,
  plotBuildBlock,
  SCOUTS,
  upgradeBlock,
  ZONE_UNLOCK_KILLS,
  zoneUnlockBlock,
} from '../../game/town/build';
import { goodCount } from '../../game/town/goods';
import {
  CALL_TO_ARMS,
  type GearGift,
  gearGifts,
  nearestGift,
  PROJECT_HALL,
  REALM_HALL,
  realmFoundBlock,
  TOWN_CRIER,
} from '../../game/town/lord';
import { gearGold } from '../../game/town/purse';
import { canShop, dueGear, matsAhead, paragonHero, weaponAhead } from '../../game/town/shoplist';
import { firstName, fmtDecimal } from '../kit/kit';
import { bestMission, boughtEmpty, freeBuilder, sendOut } from './chores';
import type { Way } from './goalway';
import { comers, stands } from './look';
import { moonWaits, openLand } from './moonland';
import { affords, freeGold, isNear, isTrifle } from './purse';
import { callToArms, embolden, type Foe, outfit } from './remedies';
import {
  beatDrum,
  buildHere,
  callCrier,
  chooseProject,
  explore,
  foundRealm,
  moonText,
  openGates,
  raise,
  type Step,
  sendOver,
  settled,
  spotFor,
  stepTo,
  teachScout,
  traveller,
  withGain,
} from './steps';
import { toldMinutes } from './told';

/** What a goal needs next: something to do, or something to wait for. */

export interface Wait {
  /** Short, for the closed card. */
  readonly em: string;
  readonly line: string;
  /** The sum that is being saved, and what it buys. */
  readonly saves?: number;
  readonly buys?: string;
  /** Where it can be watched. */
  readonly at?: Way;
  /** The boss whom nobody fights, whether the heroes would, and whether it is strength that they lack. */
  readonly foe?: Foe & { readonly dared: boolean; readonly weak: boolean };
  /** The boss of the farthest land is being fought: whoever is in town for a moment is wanted there again. */
  readonly fought?: boolean;
  /** The land for which heroes have to learn, and what the last of them has of that. */
  readonly land?: Step;
  readonly learned?: number;
  /** How often he has to fall, when once isn't enough. */
  readonly falls?: string;
  /** The ground of a boss who is due and may stay away. */
  readonly rare?: number;
  /** Who waits there: his fall can be prepared meanwhile, and the line says how near that is. */
  readonly meets?: Foe;
  readonly nearer?: string;
  /** The same of the land behind a boss who isn't there: gold and levels for it can be had meanwhile. */
  readonly behind?: Pick<Wait, 'land' | 'learned' | 'meets'>;
  /** The land behind a boss who is there, once enough heroes have its levels: after his fall only its price is missing. */
  readonly opens?: Step;
}

/** A step, or what has to be waited for. If it is both, the step makes the wait shorter. */
export type Plan = { readonly step: Step; readonly wait?: Wait } | { readonly wait: Wait } | null;

export const stepOf = (plan: Plan): Step | null => (plan && 'step' in plan ? plan.step : null);
export const waitOf = (plan: Plan): Wait | null => plan?.wait ?? null;

/** He reads how many more visits it takes if they are so many or fewer: a greater number stays the same from one visit to the next. */
const MANY_VISITS = 3;

const waitFor = (em: string, line: string, saving: Pick<Wait, 'saves' | 'buys'> = {}): Plan => ({
  wait: { em, line, ...saving },
});

/** Minutes that heroes need at most to buy what their lord has paid for. */
const SHOPPING = 4;

/** Minutes until the treasury holds so much; nothing while it doesn't grow. */
export function minutesTo(city: City, cost: number): number | undefined {
  const [missing, given] = [Math.max(0, cost - freeGold(city)), gearGold(city)];
  // While heroes shop with gold for gear they spend little of their own: a night is reckoned without that.
  const gain = given > 0 ? Math.max(gainNow(city), gainAway(city) - usualPurchases(city)) : gainNow(city);
  const own = gain > 1 ? asItGrows(city, missing / gain) : undefined;
  const rest = missing - given;
  if (rest <= 0) return Math.min(SHOPPING, own ?? SHOPPING);
  return own && Math.min(own, SHOPPING + asItGrows(city, rest / gain));
}

/** Minutes beyond which nobody reckons: a city earns otherwise while its lord is away. */
const FAR_OFF = 600;
/** Before this castle level it is a city's first evening, and its lord stays. */
const EVENING_HALL = 4;

/** Minutes until so much more is there. He won't stay for what takes long, and his city earns less in a time away that is summed up. */
function reallyTakes(city: City, missing: number, minutes = Number.POSITIVE_INFINITY): number {
  if (MINUTE_MS * minutes <= AWAY_MS || hallLevel(city) < EVENING_HALL)
    return minutes > FAR_OFF ? Number.POSITIVE_INFINITY : minutes;
  return timeWithoutLord(rootOf(city), (MINUTE_S * missing) / gainAway(city)) / MINUTE_S;
}

/** The gold that is missing, as he can check it in his treasury, and when he can pay; a button has no room for the time. */
export function missingGold(city: City, cost: number, timed = true) {
  // Only the next wages are missing.
  if (city.treasury >= cost) return t('rira.now.goldWages');
  const gold = Math.ceil(cost - city.treasury).toLocaleString(NUM_LOCALE);
  const [missing, minutes] = [Math.ceil(cost - freeGold(city)), minutesTo(city, cost)];
  // When heroes spend what they were given for gear is for them to say.
  if (timed && minutes === SHOPPING && missing <= gearGold(city)) return t('rira.now.goldShops', { gold });
  // Nor does anybody earn while a giant is at the altar, and near the end most of the time would be for wages.
  const unsure = !timed || boughtEmpty(city) || city.worldBoss.active || 4 * (cost - city.treasury) < missing;
  const left = unsure ? Number.POSITIVE_INFINITY : reallyTakes(city, missing - gearGold(city), minutes);
  const time = Number.isFinite(left) ? fmtDuration(MINUTE_S * toldMinutes(city, `gold ${cost}`, left, missing)) : '';
  return t(time ? 'rira.now.gold' : 'rira.now.goldOnly', { gold, time });
}

const toSave = (city: City, step: Step): Plan =>
  waitFor(`💰 ${fmtNum(Math.max(0, Math.floor(city.treasury)))}/${fmtNum(step.cost)}`, missingGold(city, step.cost), {
    saves: step.cost,
    buys: withGain(step),
  });

/** The step if its gold is there, else the wait for that. What else may bar it is for the caller to ask. */
const paid = (city: City, step: Step): Plan => (affords(city, step.cost) ? { step } : toSave(city, step));

// Buildings

/** The gold for the work stays in the treasury until then. */
function builderFree(city: City, { cost, label }: Step): Plan {
  const left = builderFreeIn(city);
  if (!Number.isFinite(left)) return null;
  const line = t('rira.now.builder', { time: fmtClock(left) });
  return waitFor(`🔨 ${fmtClock(left)}`, line, { saves: cost, buys: label });
}

/** Its last minute can be waived: that is something to do, too. */
export function underWork(city: City, plot: number): Plan {
  const { type, build } = city.plots[plot] ?? {};
  if (!type || !build) return null;
  const name = buildingName(type, isRealm(city));
  const left = build.end - city.time;
  if (left <= FREE_FINISH) return { step: stepTo(`finish:${plot}`, t('rira.now.finish', { name }), 'finishNow', plot) };
  const time = fmtClock(left);
  return waitFor(`🔨 ${time}`, t('rira.now.work', { name, time }));
}

/** With gold and idle builders: what is left are reasons that only a greater castle takes away. */
function carefree(city: City, hall: number): City {
  const plots = city.plots.map(({ build: _, ...site }, i) => (i === 0 ? { ...site, level: hall } : site));
  return altered(city, { treasury: Number.MAX_SAFE_INTEGER, plots });
}

/** Whoever lives in a house that has to go needs a bed elsewhere: another one grows first, as long as one can. */
function makeBeds(city: City, going: number, type: string): Plan {
  const plots = city.plots.map((site, i) => (i === going ? { ...site, type: null } : site));
  if (city.heroes.length <= housingCap(altered(city, { plots }))) return null;
  const begun = plots.findIndex((site) => site.type === 'house' && site.build);
  if (begun >= 0) return underWork(city, begun);
  const rich = carefree(city, hallLevel(city));
  const next = plots.findIndex((site, i) => site.type === 'house' && !upgradeBlock(rich, i));
  if (next < 0) return null;
  const work = raise(city, next, t('rira.now.beds', { name: buildingName(type, isRealm(city)) }));
  return affords(city, work.cost) && upgradeBlock(city, next) ? builderFree(city, work) : paid(city, work);
}

/** Houses may have filled the city: one of the smallest makes room, once the gold for the new building is there. */
function makeRoom(city: City, type: string): Plan {
  const sizes = city.plots.map((site) =>
    site.type === 'house' && !site.build ? site.level : Number.POSITIVE_INFINITY,
  );
  const least = Math.min(...sizes);
  if (!Number.isFinite(least)) return null;
  const rich = carefree(city, hallLevel(city));
  const plots = rich.plots.map((site, i) => (sizes[i] === least ? { ...site, type: null } : site));
  const plot = spotFor({ ...rich, plots }, type);
  if (plot < 0) return null;
  const work = buildHere(city, plot, type);
  if (!affords(city, work.cost)) return toSave(city, work);
  const beds = makeBeds(city, plot, type);
  if (beds) return beds;
  const line = t('rira.now.room', { name: buildingName(type, isRealm(city)) });
  const step = stepTo(`room:${plot}`, `🧱 ${t('rira.now.clear')}`, 'focusPlot', plot, { why: line, mark: 'room' });
  return { step, wait: { em: '🧱', line } };
}

/** Whoever waits for a bed will have one. */
export const bedsComing = ({ plots }: City): boolean => plots.some(({ type, build }) => type === 'house' && build);

/** So many beds are empty that no more are needed, and a house can be spared. */
export const idleBeds = (city: City): boolean => 3 * (city.heroes.length + comers(city)) < 2 * housingCap(city);

/** Where idle houses have taken every plot, one goes for the first of the kinds that can be had. */
export function roomFor(city: City, kinds: readonly string[]): Step | null {
  if (!idleBeds(city) || city.plots.some((_, i) => plotFree(city, i))) return null;
  const rich = carefree(city, hallLevel(city));
  for (const kind of kinds) {
    const plan = spotFor(rich, kind) < 0 ? makeRoom(city, kind) : null;
    if (plan && 'step' in plan) return plan.step;
  }
  return null;
}

export function toBuild(city: City, type: string): Plan {
  const begun = city.plots.findIndex((site) => site.type === type && site.build);
  if (begun >= 0) return underWork(city, begun);
  if (stands(city, type)) return null;
  const plot = spotFor(carefree(city, hallLevel(city)), type);
  if (plot < 0) return spotFor(carefree(city, TOP_HALL), type) < 0 ? makeRoom(city, type) : toCastle(city);
  const work = buildHere(city, plot, type);
  return affords(city, work.cost) && plotBuildBlock(city, plot, type) ? builderFree(city, work) : paid(city, work);
}

export function toCastle(city: City): Plan {
  if (city.plots[0]?.build) return underWork(city, 0);
  const level = hallLevel(city) + 1;
  if (level > TOP_HALL) return null;
  const need = hallBossNeed(city, level);
  const work = raise(city, 0);
  if (need && (city.zones[need[0]]?.bossKills ?? 0) < need[1]) {
    const [plan, boss] = [toBoss(city, ...need), bossOf(city, need[0])];
    if (!plan?.wait || !boss || !isFought(boss)) return plan;
    // He may fall at any moment, and then the castle is next.
    return { ...plan, wait: { ...plan.wait, saves: work.cost, buys: work.label } };
  }
  if (!affords(city, work.cost) || !upgradeBlock(city, 0)) return paid(city, work);
  const [busy, step] = [builderFree(city, work), freeBuilder(city)];
  return busy && step ? { ...busy, step } : busy;
}

/** What the city grows by next: its castle, and after the last level of that the next land. */
export const toGrow = (city: City): Plan =>
  toCastle(city) ?? (hallLevel(city) < TOP_HALL ? null : toZone(city, nextZone(city)));

/** Who has most runes, the greatest of them first. */
const bestByRunes = ({ heroes }: City): Hero | undefined =>
  [...heroes].sort((a, b) => (b.rune ?? 0) - (a.rune ?? 0) || b.level - a.level)[0];

/** As long as a goal asks for a hero with all his runes, whoever has most of them is needed where he is. */
function withoutChampion(home: City): City {
  if (TUTORIAL_QUESTS[home.tutorial]?.aim.k !== 'champion') return home;
  const champion = bestByRunes(home);
  return altered(home, { heroes: home.heroes.filter((hero) => hero !== champion || hero.warpNow) });
}

/** Who is sent to the New Realm next. */
export const settler = (home: City): Hero | undefined => nextSettler(withoutChampion(home));

/**
 * Who can be sent together, as far as beds, crystals and gold go, and nobody from a fight. The New Realm's first settlers may take all
 * of that, later ones what the old city doesn't feel.
 */
export function crossers(home: City): Hero[] {
  const { realm } = home;
  if (!realm || facesBoss(home)) return [];
  const missing = settlersMissing(realm);
  const beds = housingCap(realm) - realm.heroes.length - (realm.inbox?.length ?? 0);
  const most = Math.min(beds, Math.floor(goodCount(home, 'ley') / WARP_LEY));
  const ready = { ...home, warpReady: 0 };
  const able = realmHeroes(withoutChampion(home)).filter(
    (hero) => hero.warpNow || (!hero.stay && warpCheck(ready, hero) === null),
  );
  let cost = 0;
  // Those who wait for the machine already have the first places.
  return inLine(home, able)
    .slice(0, Math.max(0, most))
    .filter((hero, i) => {
      cost += warpFee(home, hero);
      return !hero.warpNow && (i < missing ? cost <= home.treasury : isTrifle(home, { cost }));
    });
}

/** The next heroes to cross to the New Realm. The gold for their way stays in the treasury until they have gone. */
function toCross(home: City): Plan {
  const next = settler(home);
  if (!next || (!next.warpNow && facesBoss(home))) return null;
  const all = crossers(home);
  return all.length > 0 ? { step: sendOver(home, all) } : toSave(home, sendOver(home, [next]));
}

/** What it costs to send over all settlers whom the New Realm still lacks, one by one. */
export function faresDue(home: City): number[] {
  const { realm } = home;
  if (!realm) return [];
  const willing = realmHeroes(withoutChampion(home)).filter(({ stay }) => !stay);
  return willing.slice(0, settlersMissing(realm)).map((hero) => warpFee(home, hero));
}

/** While nobody is great enough to cross: who comes nearest to it. */
export function unfit(home: City): string | undefined {
  if (realmHeroes(withoutChampion(home)).length > 0) return;
  const [best] = home.heroes
    .filter(({ state, level }) => state !== 'gone' && level < WARP_LEVEL)
    .sort((a, b) => b.level - a.level);
  const key = home.realm ? 'rira.now.unfit' : 'rira.now.founders';
  return best && t(key, { lv: WARP_LEVEL, name: esc(firstName(best)), have: best.level });
}

/**
 * Whoever could cross is on a mission or a march, wounded or dead, or his lord keeps him: a city founded now would lie empty until he
 * can set out.
 */
function settlersAway(home: City): string | undefined {
  const able = realmHeroes(withoutChampion(home));
  const free = able.filter(({ stay }) => !stay);
  const [first] = free.length > 0 ? free : able;
  if (!first || free.some(heroAvailable)) return;
  return t(first.stay ? 'rira.now.settlersKept' : 'rira.now.settlersAway', { name: esc(firstName(first)) });
}

/** From the greatest castle on the way leads to a second city: the Warp Machine, its founding, and those who settle it. */
export function toRealm(city: City): Plan {
  if (isRealm(city) || hallLevel(city) < REALM_HALL) return null;
  if (city.realm) return settlersMissing(city.realm) > 0 ? toCross(city) : null;
  if (buildingLevel(city, 'warp') === 0) return toBuild(city, 'warp');
  // Nobody would be sent there before the boss has fallen.
  if (realmFoundBlock({ ...city, treasury: REALM_FOUND_COST }) || unfit(city) || facesBoss(city)) return null;
  const [step, away] = [foundRealm(), settlersAway(city)];
  return away ? waitFor('🌍', away, { saves: step.cost, buys: step.label }) : paid(city, step);
}

// The land

/** A giant who comes to the altar has the same name as the lord of a land: that one is told with his land. */
export function bossThere(city: City, z: number): string {
  const { bossName = '', name } = cityZones(city)[z] ?? {};
  return bossName === t(`data.monster.${LICH_BOSS.type}.name`) ? `${bossName} (${name})` : bossName;
}

/** What keeps heroes from a ground but their strength: its lord's rules, or most who have enough hunt on a farther one. */
export function whyAway(city: City, zone: number, { hunters, farther }: BossDare) {
  const mode = zoneRuleMode(city, zone);
  if (mode > 0) return hunters > 0 ? undefined : mode === 1 ? 'picked' : 'closed';
  return farther > hunters ? 'beyond' : undefined;
}

export const nearness = ({ dare }: { readonly dare: BossDare }): string =>
  fmtPct(fmtDecimal(shownShare(dare.strength)));

const health = ({ hp, maxHp }: Monster): string => fmtPct(Math.min(100, Math.ceil((100 * hp) / Math.max(1, maxHp))));

/** What they have gained since the lord's last visit, in percent; he may have opened the boss's land only in this one. */
function gainSince({ dare: noted, scouts }: City, { boss, dare }: Foe): number {
  const before = noted?.boss === boss.id ? noted.share : scouts?.zone === boss.zone ? scouts.share : undefined;
  return before === undefined ? 0 : Math.round(shownShare(dare.strength) - before);
}

/** He reads of no smaller loss, in percent: the number goes up and down by itself. It falls by more only when great heroes have left. */
const LOSS = 3;
function sinceThen(gain: number): string {
  if (gain > 0) return t('rira.now.since', { n: fmtPct(gain) });
  return gain <= -LOSS ? t('rira.now.sinceLess', { n: fmtPct(-gain) }) : '';
}

/** Minutes for which a lord saves; what takes longer comes sooner to a city that grows meanwhile. */
export const PATIENCE = 60;
/** What a lord reads who can pay for nothing that helps: the gold to save, or that it comes by itself. */
export function growing(city: City, cures: readonly Step[]): string {
  const best = cures.find((one) => isNear(city, one));
  return best ? `${withGain(best)}: ${missingGold(city, best.cost)}` : t('rira.now.grow');
}

const outAt = ({ heroes }: City, ground: number): number => heroes.filter((hero) => huntsAt(hero, ground)).length;

/** Whoever fights at the altar is missed everywhere else, and so is what helps for minutes. */
export function altarFirst(city: City): string {
  const n = outAt(city, ALTAR);
  return n > 0 ? t('rira.now.whereAltar', { n }) : '';
}

/** Where they are who dare and don't fight: a lord who waits for them wants to know. */
function whereabouts(city: City, z: number): string {
  const { heroes } = city;
  const away = heroes.filter(({ state }) => state === 'away');
  const [m, cube] = [away.length, away.filter(({ goal }) => goal.k === 'kup').length];
  const key = cube > 0 ? 'rira.now.whereCube' : m > 0 ? 'rira.now.where' : 'rira.now.whereAll';
  return `${t(key, { n: outAt(city, z), m, cube })} ${altarFirst(city)}`.trim();
}

/** Whoever has called them to arms too early wants to know when he can do it again. */
function callRests({ edicts, time }: City): string {
  const { readyAt = 0 } = edicts[CALL_TO_ARMS.id] ?? {};
  return readyAt > time ? t('rira.now.callIn', { edict: CALL_TO_ARMS.name, time: fmtClock(readyAt - time) }) : '';
}

/** The first victory over a boss comes only while the lord is there, and so does the next until the city's usual pace counts one. */
function onlyHere(ground: City['zones'][number] | undefined): string {
  if (!ground || (ground.pace?.calm ?? ground.pace)?.bosses) return '';
  return t(ground.bossKills === 0 ? 'rira.now.stay' : 'rira.now.stayAgain');
}

/**
 * Usually only 40% of a ground's hunters are there at a time, and the strength that they need is reckoned by that. So few may all be there
 * at once: then they dare with 40% of it.
 */
const HANDFUL = 8;
const TOGETHER = 0.4;
export const isHandful = ({ hunters, strength }: BossDare): boolean =>
  hunters > 0 && hunters <= HANDFUL && strength >= TOGETHER;

/** How near the heroes are to a fight with the boss, and how much of that they have gained since the lord's last visit. */
function dareWait(city: City, boss: Monster): Wait {
  const { name } = cityZones(city)[boss.zone] ?? {};
  // The number leaves out what helps only for minutes, or it would fall back again. Whether they dare counts it once they are there.
  const change = unaided(city);
  const { dare, plain, ...lasting } = bossDarePaid(city, boss, change);
  const { dared, shopping } = change && gathered(city, boss) ? bossDarePaid(city, boss, undefined) : lasting;
  const pct = nearness({ dare });
  const gain = gainSince(city, { boss, dare });
  const visits = visitsLeft(100 * dare.strength, gain);
  const away = shopping ? 'shopping' : dared ? 'dared' : whyAway(city, boss.zone, dare);
  const weak = away === undefined;
  const line = [
    t(`rira.now.${away ?? (dare.hunters > 0 ? 'strength' : 'ground')}`, {
      boss: bossThere(city, boss.zone),
      zone: name,
      pct,
    }),
    weak && sinceThen(gain),
    weak && isHandful(dare) && t('rira.now.sooner'),
    weak && boss.moon && t('rira.now.moonBoss', { n: fmtPct(percent(MOON_HP - 1)) }),
    weak && gain > 0 && visits <= MANY_VISITS && `· ${t('rira.now.learnedIn', { n: visits })}`,
    weak && reinforcement(city),
    dared && whereabouts(city, boss.zone),
    dared && callRests(city),
    dared && onlyHere(city.zones[boss.zone]),
  ];
  return {
    em: t('rira.em.strength', { pct }),
    line: line.filter(Boolean).join(' '),
    foe: { boss, dare, plain, dared, weak },
  };
}

function fightWait(city: City, boss: Monster): Wait {
  const pct = health(boss);
  // He is wounded, and nobody fights him just now.
  const key = city.heroes.some(({ target }) => target === boss.id) ? 'rira.now.bossHp' : 'rira.now.bossHurt';
  const line = t(key, { boss: cityZones(city)[boss.zone]?.bossName, pct });
  return { em: t('rira.em.boss', { pct }), line, fought: boss.zone === lastOpenZone(city) };
}

/** He bars the way until he has fallen so often. */
export const fallsLeft = (have: number, need: number) =>
  have > 0 ? t('rira.now.fallen', { have, left: need - have }) : t('rira.now.falls', { n: need });

/** With less than this part of his health left he falls before a bounty draws anybody. */
const NEARLY_FALLEN = 0.25;
const nearlyFallen = ({ hp, maxHp }: Monster): boolean => hp < NEARLY_FALLEN * maxHp;

/** For those who fight already. */
const rouse = (city: City, boss: string): Step | null => beatDrum(city) ?? callToArms(city, boss);

/** The sum isn't the castle's own price, nor the boss's: it says what it is for. */
function forLand(plan: Plan): Plan {
  const { buys, ...wait } = plan?.wait ?? {};
  return buys && 'line' in wait ? { ...plan, wait: { ...wait, line: `${buys}: ${wait.line}` } } : plan;
}

/** A boss of the New Realm comes more surely to a greater beacon. */
export function lure(city: City, { rare: z }: Wait): Step | null {
  const plot = city.plots.findIndex(({ type }) => type === 'beacon');
  if (z === undefined || plot < 0 || upgradeBlock(city, plot)) return null;
  const more = percent(Math.min(beaconBossBonus(1), 1 - realmBossChance(city, z)));
  if (more <= 0) return null;
  const about = { boss: cityZones(city)[z]?.bossName, n: fmtPct(more) };
  return { ...raise(city, plot), adds: t('rira.now.lure', about) };
}

/** Where he keeps heroes from a ground, only he can let them in. */
const zoneRules = (zone: string, z: number): Step =>
  stepTo(`rule:${z}`, `🗺️ ${t('rira.now.rule', { zone })}`, 'mtab', 'zones');

export function toBoss(city: City, z: number, need = 1): Plan {
  const [zone, state] = [cityZones(city)[z], city.zones[z]];
  if (!zone || !state) return null;
  if (!state.unlocked) return forLand(toZone(city, z));
  const boss = bossOf(city, z);
  const count = need > 1 ? ` · ${state.bossKills}/${need}` : '';
  const falls = need > 1 ? fallsLeft(state.bossKills, need) : '';
  const left = falls && ` · ${falls}`;
  if (!boss) {
    const about = { boss: zone.bossName, time: fmtClock(bossDue(city, z)) };
    const em = t('rira.em.bossIn', about) + count;
    if (!isRealm(city)) return waitFor(em, t('rira.now.bossIn', about) + left);
    const n = fmtPct(percent(Math.min(1, realmBossChance(city, z))));
    return { wait: { em, line: t('rira.now.bossMay', { ...about, n }) + left, rare: z } };
  }
  const found = isFought(boss) ? fightWait(city, boss) : dareWait(city, boss);
  const at = { act: 'focusMon', v: String(boss.id) };
  const wait = { ...found, em: found.em + count, line: found.line + left, at, falls };
  const cost = bountyStep(city, z);
  let step: Step | null;
  if (wait.foe && !wait.foe.dared) {
    const away = whyAway(city, z, wait.foe.dare);
    if (away === 'closed' || away === 'picked') return { wait, step: zoneRules(zone.name, z) };
    step = embolden(city, wait.foe);
    // With the drum or the edict that is in force they would.
    const helped = unaided(city) !== undefined && bossDared(city, boss);
    // Without the call that goes with it a drum has been beaten for nothing, unless that was for the giant at the altar.
    const completes = step?.key === CALL_TO_ARMS.id && buffActive(city, 'drum');
    const there = completes ? 4 * outAt(city, z) >= wait.foe.dare.hunters : gathered(city, boss);
    // It would be over before the first blow.
    if ((step || helped) && !there) {
      const few = t(helped ? 'rira.now.few' : 'rira.now.gather', { zone: zone.name });
      return { wait: { ...wait, line: `${wait.line} · ${few}` } };
    }
  }
  // A bounty makes nobody stronger: it helps once they dare, and as long as others can still come in time.
  else if (state.bounty <= 0 && city.treasury >= cost && !nearlyFallen(boss)) {
    const label = t('rira.now.bounty', { boss: zone.bossName });
    step = stepTo(`boss:${z}`, `👑 ${label}`, 'focusMon', boss.id, { mark: 'bounty', cost });
  } else step = gathered(city, boss) ? rouse(city, zone.bossName) : null;
  return step ? { step, wait } : { wait };
}

/** How many more visits it takes. Heroes learn faster as they rise: each visit brings the same part of what they have by then. */
export function visitsLeft(pct: number, gain: number): number {
  // From nothing no pace can be told.
  if (pct <= gain) return Number.POSITIVE_INFINITY;
  return Math.max(1, Math.ceil(Math.log(100 / pct) / Math.log(pct / (pct - gain))));
}

/**
 * What the last of the scouts has gained since the lord's last visit, and how many more of them it takes: by what a night is said to
 * bring, or by that gain where it is less.
 */
function learnedSince(city: City, z: number, pct: number, last: Hero): string[] {
  const { scouts } = city;
  const gain = scouts?.zone === z ? pct - scouts.learned : 0;
  if (gain <= 0) return [];
  const level = cityZones(city)[z]?.minL ?? 1;
  const nights = visitsUntil(city, level, last);
  // Somebody else may be the last of them by then.
  const late = nights === 1 && learnedTonight(city, level) < 100;
  // Whoever looks in each hour needs more visits than nights.
  const n = Math.max(visitsLeft(pct, gain), Number.isFinite(nights) ? nights + (late ? 1 : 0) : 1);
  return [t('rira.now.learned', { n: fmtPct(gain) }), ...(n <= MANY_VISITS ? [t('rira.now.learnedIn', { n })] : [])];
}

/** How near heroes are to a fight with whoever waits in a land that they can't enter yet. */
function nearerLine(city: City, foe: Foe): string {
  const boss = bossThere(city, foe.boss.zone);
  return `${t('rira.now.ahead.strength', { boss, pct: nearness(foe) })} ${sinceThen(gainSince(city, foe))}`.trim();
}

/** A land whose levels the heroes still lack. */
function landAhead(city: City, z: number, last: Hero | undefined) {
  const pct = last ? Math.min(100, learnedFor(city, cityZones(city)[z]?.minL ?? 1, last)) : 0;
  return { land: explore(city, z), learned: pct / 100, meets: bossAhead(city, z) };
}

function learningWait(city: City, z: number, last: Hero): Wait {
  const ahead = landAhead(city, z, last);
  const { land, meets } = ahead;
  const { minL: lv, name: zone } = cityZones(city)[z] ?? {};
  const learned = Math.round(100 * ahead.learned);
  const about = { last: last.level, need: SCOUTS, lv, pct: fmtPct(learned), zone, gold: fmtNum(land.cost) };
  const line = [t('rira.now.scouts', about), ...learnedSince(city, z, learned, last), altarFirst(city)]
    .filter(Boolean)
    .join(' · ');
  // What gold moves stands on the closed card, too.
  const em = [t('rira.em.scouts', about), meets && `⚔️\u00a0${nearness(meets)}`].filter(Boolean).join(' · ');
  return { em, line, ...ahead, ...(meets && { nearer: nearerLine(city, meets) }) };
}

/** Says that a land is still unexplored, unless the wait is for that very land and names it: a nearer one may come first. */
export function unexplored(city: City, z: number, wait?: Wait) {
  const isSaid = city.zones[z]?.unlocked || wait?.land?.key === explore(city, z).key;
  return isSaid ? '' : t('rira.next.land', { zone: cityZones(city)[z]?.name });
}

/** A land that only its price closes. Under the Crimson Moon it is for whoever has as much left: he saves for that, too. */
export function toOpen(city: City, z: number): Plan {
  if (!cityZones(city)[z] || zoneUnlockBlock(city, z)) return null;
  if (!moonKeepsOut(city, z)) return paid(city, explore(city, z));
  const step = openLand(city, z);
  if (!moonWaits(city, z)) return { step };
  const { name = '' } = cityZones(city)[z] ?? {};
  const at = { act: 'focusZone', v: String(z) };
  return { wait: { em: '🌕', line: moonText(city, name), saves: 2 * step.cost, buys: withGain(step), at } };
}

function toZone(city: City, z: number): Plan {
  const zones = cityZones(city);
  const zone = zones[z];
  if (!zone || zone.shared) return null;
  // Wild lands ask for strength: until his heroes have it, their lord turns to other things.
  if (zone.wild) return toOpen(city, z);
  const z0 = groundBefore(city, z);
  const before = city.zones[z0];
  if (!before) return null;
  if (!before.unlocked) return toZone(city, z0);
  const kills = ZONE_UNLOCK_KILLS[z] ?? 1;
  const last = lastScout(city);
  if (before.bossKills < kills) {
    const plan = toBoss(city, z0, kills);
    if (!plan?.wait) return plan;
    if (!bossOf(city, z0)) return { ...plan, wait: { ...plan.wait, behind: landAhead(city, z, last) } };
    return last && last.level >= zone.minL ? { ...plan, wait: { ...plan.wait, opens: explore(city, z) } } : plan;
  }
  if (!last) return isRealm(city) ? toSettlers(city) : toPeople(city, SCOUTS);
  if (last.level < zone.minL) {
    const wait = learningWait(city, z, last);
    const step = teachScout(city, z);
    return step ? { step, wait } : { wait };
  }
  return toOpen(city, z);
}

/**
 * A boss whom somebody fights, or would, the greatest first; else the one who comes next. Weak ones stand for hours where nobody
 * hunts any more.
 */
function toAnyBoss(city: City): Plan {
  const open = city.zones.flatMap(({ unlocked, bossTimer }, z) =>
    unlocked ? { z, boss: bossOf(city, z), bossTimer } : [],
  );
  const here = open.reverse().filter(({ boss }) => boss);
  const [next] = open.filter(({ boss }) => !boss).sort((a, b) => a.bossTimer - b.bossTimer);
  const best =
    here.find(({ boss }) => boss && isFought(boss)) ??
    here.find(({ boss }) => boss && bossDared(city, boss)) ??
    next ??
    here[0];
  return best ? toBoss(city, best.z) : null;
}

// People and fights

function toArena(city: City): Plan {
  if (buildingLevel(city, 'arena') === 0) return toBuild(city, 'arena');
  const time = fmtClock(city.arena.timer);
  return waitFor(`🏟️ ${time}`, t('rira.now.arena', { time }));
}

/** Half of those who dare fight at the altar: before that the others are still on their way, and what lasts minutes is over too soon. */
function mostFight({ heroes }: City, { id, level }: Monster): boolean {
  const able = heroes.filter((hero) => hero.state !== 'gone' && hero.level >= worldBossMinLevel(level, hero));
  const there = able.filter(({ target }) => target === id).length;
  return there > 0 && 2 * there >= able.length;
}

function toWorldBoss(city: City): Plan {
  const { active, id, timer } = city.worldBoss;
  const boss = active ? city.monsters.find((one) => one.id === id && one.hp > 0) : undefined;
  if (boss) {
    const wait = { em: `🐉 ${health(boss)}`, line: t('rira.w.wboss', { pct: health(boss) }) };
    const help = canStillFall(city, boss) ? rouse(city, bossDisplayName(city, boss)) : beatDrum(city);
    const step = mostFight(city, boss) ? help : null;
    return step ? { step, wait } : { wait };
  }
  return timer > 0 ? waitFor(`🐉 ${fmtClock(timer)}`, t('rira.now.wboss', { time: fmtClock(timer) })) : null;
}

/** What bars the next castle level, or land after the last one, for a lord whose goal is about something else. */
export function castleLine(city: City, castle: Wait | null, goal: Wait | null): string {
  if (!castle || castle.line === goal?.line) return '';
  const { saves, at, falls = '' } = castle;
  // What the goal says of the same boss holds here, too; only he may have to fall more than once.
  const line = at && at.v === goal?.at?.v ? falls : castle.line;
  // What gold is missing is said beside it.
  const isSaid = !line || (saves !== undefined && !at);
  if (isSaid || city.plots[0]?.build) return '';
  const lv = hallLevel(city) + 1;
  const { foe } = castle;
  // Only his fall opens it: how strong they are for that is said in short.
  if (foe?.weak && line === castle.line && foe.boss.zone === hallBossNeed(city, lv)?.[0]) {
    const first = t('rira.next.boss', { lv, boss: bossThere(city, foe.boss.zone) });
    const near = [`⚔️\u00a0${nearness(foe)}`, sinceThen(gainSince(city, foe)), falls && `· ${falls}`];
    return [first, ...near].filter(Boolean).join(' ');
  }
  return `${lv > TOP_HALL ? cityZones(city)[nextZone(city)]?.name : t('rira.sil.w', { lv })}: ${line}`;
}

/** A giant at the altar is somebody to beat while all else waits: a drum, as long as it can make the difference. */
export function beatGiant(city: City): Step | null {
  const { id, active } = city.worldBoss;
  const boss = active ? city.monsters.find((one) => one.id === id && one.hp > 0) : undefined;
  if (!boss || !canStillFall(city, boss) || !mostFight(city, boss)) return null;
  // The last one is for the boss who bars the way.
  const drum = goodCount(city, 'drum') > 1 ? beatDrum(city) : null;
  return drum && { ...drum, label: `${drum.label}: ${bossDisplayName(city, boss)}`, adds: `❤️ ${health(boss)}` };
}

/** As many leave as come. */
const grumbles = ({ heroes }: City): boolean =>
  2 * heroes.filter(({ unhappyTime }) => unhappyTime > 0).length > heroes.length;

/** Travellers come by themselves where there are beds; who doesn't want to wait has them called, if he can spare the gold. */
function toPeople(city: City, need: number): Plan {
  const have = city.heroes.length;
  const wait = (more = ''): Plan => waitFor(`👥 ${have}/${need}`, t('rira.now.people', { have, need }) + more);
  const gates = openGates(city);
  if (gates) {
    const line = `${t('rira.now.people', { have, need })} · ${t('wall.gates')}: ${t('wall.gate.shutHand')}`;
    return { step: gates, wait: { em: '🚪', line } };
  }
  if (!settled(city) || hallLevel(city) < 2 || have >= housingCap(city)) return wait();
  const guest = traveller(city);
  if (guest) return { step: guest };
  const ready = city.edicts[TOWN_CRIER.id]?.readyAt ?? 0;
  if (ready > city.time) return wait(` · ${t('rira.now.crier', { time: fmtClock(ready - city.time) })}`);
  const call = callCrier(city);
  // He costs more than a new hero earns for long, but it is one whom the goal asks for.
  if (isTrifle(city, { ...call, gain: 1 })) return { step: call };
  return wait(grumbles(city) ? '' : ` · ${t('rira.now.come')}`);
}

/** The next level of such a building, as long as there is one. */
export function toRaise(city: City, kind: BuildingId, why = ''): Plan {
  const plot = plotOfKind(city, kind);
  if (plot < 0 || city.plots[plot]?.build) return toBuild(city, kind);
  if (upgradeBlock(carefree(city, hallLevel(city)), plot)) return null;
  const work = raise(city, plot, why);
  return affords(city, work.cost) && upgradeBlock(city, plot) ? builderFree(city, work) : paid(city, work);
}

/** Only great smiths make the arms that take runes, or are forged further. */
function toSmiths(city: City): Plan {
  const small = (['blacksmith', 'armorer'] as const).find((kind) => effLevel(city, kind) < RUNE_SMITH);
  return small ? toRaise(city, small) : null;
}

/** His lord pays for one hero's next piece. */
function toArm(city: City, { hero, gold: cost }: GearGift, more: Partial<Step> = {}): Plan {
  const label = `🗡️ ${t('rira.now.gearFor', { name: esc(firstName(hero)) })}`;
  const step = stepTo(`gear:${hero.id}`, label, 'gear', hero.id, { why: t('rira.now.gearBack'), cost });
  return paid(city, { ...step, ...more });
}

/** Heroes buy their gear and first runes themselves, out of what hunting brings; the later ones are too dear for that. */
function toRunes(city: City): Plan {
  const best = bestByRunes(city);
  const have = best?.rune ?? 0;
  if (!best || have >= RUNES_MAX) return null;
  const why = t('rira.now.runes', { have, need: RUNES_MAX });
  const [gift] = gearGifts(city, best.id);
  return (
    toSmiths(city) ?? (gift?.item === 'rune' ? toArm(city, gift, { why }) : waitFor(`✨ ${have}/${RUNES_MAX}`, why))
  );
}

/**
 * Their lord can pay what heroes lack: all together, or where that isn't worth a press to so rich a lord, whoever's next piece is nearest
 * to what he is after.
 */
function toGear(city: City, nearness: (gift: GearGift) => number): Plan {
  const small = toSmiths(city);
  if (small) return small;
  const gifts = gearGifts(city);
  const all = gifts.some((gift) => nearness(gift) > 0) && outfit(city, gifts).at(-1);
  if (all) return paid(city, all);
  const next = nearestGift(city, nearness);
  return next ? toArm(city, next) : null;
}

/** Whoever was sent lives on until the machine is ready. */
function onTheWay(home: City, hero: Hero) {
  const minutes = Math.ceil(((home.warpReady ?? 0) - home.time) / 60);
  return minutes > 0
    ? t('game.rules.warpRecharge', { n: minutes })
    : t(hero.goal.k === 'warp' ? 'rira.now.coming' : 'rira.now.comes', { name: esc(firstName(hero)) });
}

/** Why nobody of the old city can cross, however rich it is; nothing where that passes by itself. */
function whyNobody(home: City): string | null {
  const lacks = goodCount(home, 'ley') < WARP_LEY && t('game.rules.warpNoLey', { n: WARP_LEY });
  return unfit(home) ?? (lacks || (settlersAway(home) ?? null));
}

/** What the next weapon is made of lies with a boss: the first of them that the store lacks. */
function toMaterial(city: City, need: Readonly<Record<string, number>>): Plan {
  const [z] = groundsLeaving(city, need);
  if (z === undefined) return null;
  const plan = toBoss(city, z);
  const { foe } = plan?.wait ?? {};
  if (!isOutgrown(city, z) && !(foe && whyAway(city, z, foe.dare) === 'beyond')) return plan;
  // Hardly anybody goes back there by himself, but whom his lord picks for it does.
  const { name = '', bossName: boss } = cityZones(city)[z] ?? {};
  return { ...plan, step: { ...zoneRules(name, z), key: `left:${z}`, why: t('rira.now.leftWhy', { boss }) } };
}

const isForging = (hero: Hero, item = ''): boolean =>
  (item === 'weapon' || item === 'armor') && hero[item] >= FINE_TIER;

/** Who has all that costs less is forged a piece: runes come before it. One after the other, as the next goal may need the same materials. */
function toForge(city: City): Plan {
  if (buildingLevel(city, 'workshop') === 0) return toBuild(city, 'workshop');
  const needs = (['armor', 'weapon'] as const).map((kind) => forgeMats(city, FINE_TIER + 1, kind));
  const [armor = {}] = needs;
  if (!needs.some((need) => hasMaterials(city, need)))
    return toMaterial(city, needs.find((need) => canHave(city, need)) ?? armor);
  const small = toSmiths(city);
  if (small) return small;
  const buyers = city.heroes.filter((hero) => canShop(hero) && dueGear(city, hero));
  const forges = buyers.find((hero) => isForging(hero, dueGear(city, hero)?.item));
  const worth = ({ hero, item }: GearGift): number => (isForging(hero, item) ? RUNES_MAX : (hero.rune ?? 0));
  const next = forges ? undefined : nearestGift(city, worth);
  if (next) return toArm(city, next);
  const buyer = forges ?? buyers[0];
  if (buyer) return waitFor('🗡️', t('rira.now.paragonShops', { name: esc(firstName(buyer)) }));
  // Once everybody has all that it makes, only a greater one makes more.
  return toRaise(city, 'workshop');
}

/** One hero's way to the best weapon there is: through the Workshop to the Paragon Market, and his lord pays for each step. */
function toParagon(city: City): Plan {
  const missing = (['workshop', 'epic'] as const).find((kind) => buildingLevel(city, kind) === 0);
  if (missing) return toBuild(city, missing);
  const hero = paragonHero(city);
  if (!hero) return null;
  const [next, name] = [weaponAhead(hero), esc(firstName(hero))];
  const forged = next < PARAGON_TIER;
  const why = t(forged ? 'rira.now.paragon' : 'rira.now.gearBack', { name });
  const [gift] = gearGifts(city, hero.id);
  if (gift) return toArm(city, gift, { why, adds: TIER_NAMES[next] ?? '' });
  const small = forged && next > forgeMaxTier(buildingLevel(city, 'workshop'));
  const lacks = next > FINE_TIER ? small && toRaise(city, 'workshop', why) : toSmiths(city);
  const line = t(canShop(hero) ? 'rira.now.paragonShops' : 'rira.now.paragonAway', { name });
  return lacks || (toMaterial(city, matsAhead(city, hero)) ?? waitFor(`🗡️ ${TIER_NAMES[next]}`, line));
}

/** They come through the warp gate of the old city, one after the other. */
function toSettlers(city: City): Plan {
  const home = rootOf(city);
  const plan = toCross(home);
  const next = settler(home);
  if (plan && 'step' in plan) return next?.warpNow ? { ...plan, wait: { em: '🌀', line: onTheWay(home, next) } } : plan;
  const about = { have: SETTLERS - settlersMissing(city), need: SETTLERS };
  const short = plan?.wait.saves !== undefined && home.treasury < plan.wait.saves;
  const held = next ? !plan && t('rira.now.bossFirst', { boss: bossThere(home, lastOpenZone(home)) }) : whyNobody(home);
  const coming = next?.warpNow ? onTheWay(home, next) : held || t('rira.now.people', about);
  return waitFor(`🌀 ${about.have}/${about.need}`, short ? t('rira.now.fee', { line: plan.wait.line }) : coming);
}

/** With so much of the strength for it a fight is in reach, and a lord pays for the rest. */
const IN_REACH = 0.8;
/** All heroes are reckoned for it, and both cities ask twice a second: it holds for so many seconds. */
const REACH_HOLDS = 10;
const reached = new WeakMap<Monster, { readonly at: number; readonly near: boolean }>();

/**
 * Its heroes fight the boss who bars the way to further land, or soon would: without the strongest they no longer dare. For the first
 * settlers of the New Realm one victory is enough.
 */
function facesBoss(city: City): boolean {
  const z = lastOpenZone(city);
  const settling = !city.realm || settlersMissing(city.realm) > 0;
  const falls = settling ? 1 : (ZONE_UNLOCK_KILLS[z + 1] ?? 1);
  const boss = (city.zones[z]?.bossKills ?? 0) < falls ? bossOf(city, z) : undefined;
  if (!boss || isFought(boss)) return boss !== undefined;
  const known = reached.get(boss);
  if (known && Math.abs(city.time - known.at) < REACH_HOLDS) return known.near;
  const { dare } = bossDarePaid(city, boss, undefined);
  // However strong they are, nobody goes where his lord lets nobody in.
  const near = !whyAway(city, z, dare) && dare.strength >= IN_REACH;
  reached.set(boss, { at: city.time, near });
  return near;
}

/** Beyond its settlers the New Realm grows by everybody whom the old city can spare: that pays, and hardly feels it. */
export function moreSettlers(city: City): Step | null {
  const home = rootOf(city);
  // The first ones are the old city's own next step.
  const plan = home.realm && (isRealm(city) || settlersMissing(home.realm) === 0) ? toCross(home) : null;
  if (!plan || !('step' in plan) || !isTrifle(home, plan.step)) return null;
  return { ...plan.step, why: t('rira.now.more') };
}

/** While heroes are too weak for a boss of the New Realm: others could come to their help, or what they lack for that. */
function reinforcement(city: City): string {
  const why = isRealm(city) && whyNobody(rootOf(city));
  return why ? `· ${t('rira.now.more')} ${why}` : '';
}

/** Lords come by the clock at the gates, and only to a city that is worth it. */
function toSiege({ siege, heroes }: City): Plan {
  if (siege?.active) return null;
  const have = heroes.length;
  if (have < SIEGE_HEROES)
    return waitFor(`👥 ${have}/${SIEGE_HEROES}`, t('rira.now.people', { have, need: SIEGE_HEROES }));
  const time = fmtClock(siege?.timer ?? FIRST_SIEGE);
  return waitFor(`⚔️ ${time}`, t('rira.now.siege', { time }));
}

// The city

const toProject = (city: City): Plan =>
  hallLevel(city) < PROJECT_HALL ? toCastle(city) : paid(city, chooseProject(city));

const toMission = (city: City): Plan => (bestMission(city) ? { step: sendOut() } : null);

// The goal

/** Land that the castle waits for, too, has been looked at. */
const toLand = (city: City, z: number, castle: Plan): Plan =>
  castle?.wait?.land?.key === explore(city, z).key ? castle : toZone(city, z);

/** `castle`: the way to its next level. */
export function goalPlan(city: City, aim: Aim, castle: Plan): Plan {
  // Whatever it asks for, an empty city needs people first, and none come to the New Realm by themselves.
  if (isRealm(city) && city.heroes.length === 0) return toSettlers(city);
  switch (aim.k) {
    case 'build':
      return toBuild(city, aim.kind);
    case 'castle':
      return castle;
    case 'land':
      return toLand(city, nextZone(city), castle);
    case 'boss':
      return aim.z === undefined ? toAnyBoss(city) : toBoss(city, aim.z);
    case 'people':
      return toPeople(city, aim.n);
    case 'settlers':
      return toSettlers(city);
    case 'arena':
      return toArena(city);
    case 'giant':
      return toWorldBoss(city);
    case 'siege':
      return toSiege(city);
    case 'project':
      return toProject(city);
    case 'missions':
      return toMission(city);
    case 'champion':
      return toRunes(city);
    case 'runes':
      return toGear(city, ({ item }) => Number(item === 'rune'));
    case 'forge':
      return toForge(city);
    case 'paragon':
      return toParagon(city);
    case 'comes':
      // A greater one takes more guests.
      return aim.at === 'motel' ? toRaise(city, 'motel') : null;
  }
}
