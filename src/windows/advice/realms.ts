import { rootOf } from '../../core/formulas/formulas';
import { fmtPct, t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { percent } from '../../core/math';
import { buildingLevel, hallLevel, isRealm, plotOfKind } from '../../core/state/city';
import { cityAge } from '../../core/tables/ages';
import { type BuildingId, buildingCost, TOP_HALL } from '../../core/tables/buildings';
import { MINE_BONUS_STEPS } from '../../core/tables/depths';
import { WARP_LEY_COST } from '../../core/tables/goods';
import { isForged, MATERIALS } from '../../core/tables/materials';
import { REALM_HALL_LEVEL } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { sharedZoneOdds } from '../../game/defence/rivals';
import { warpWaiting } from '../../game/heroes/warp';
import { mineBonusIndex } from '../../game/hunt/depths';
import { needHall } from '../../game/town/build';
import { goodAdvertised, goodCount } from '../../game/town/goods';
import { REALM_HALL, realmFoundBlock } from '../../game/town/lord';
import { newAgeBar, newAgeReq, SPACE_CENTER_LEVEL } from '../../game/town/newage';
import { ageFlag } from '../../net/flags';
import { fmtDecimal } from '../kit/kit';
import { buyAgain } from './chores';
import { type Plan, stepOf, toRaise, toRealm, unfit, type Wait } from './goalplan';
import { canPay, iconOf, type Look, oresFor, reachable } from './look';
import { announce, building, say, show } from './needs';
import { isTrifle } from './purse';
import { priced, type Step, stepTo } from './steps';

/** What only one of the two cities needs: the New Realm's buildings, and the old city's way there. */

/** With so much gold the richest hero can use a gym and a track, with the second sum a school. */
const RICH = 200_000;
const SCHOOL_MONEY = 300_000;

type Wanted = 'workshop' | 'school' | 'beacon' | 'bastion' | 'gym' | 'track' | 'warhall' | 'lookout' | 'spacetech';

/** `later`: how urgent it is while it has to wait. */
function build(look: Look, kind: Wanted, pri: number, later: number, key = `game.advisor.${kind}`): void {
  const cost = buildingCost(kind, 1);
  const opens = REALM_HALL_LEVEL[kind] ?? 0;
  const early = look.hall < opens;
  const text = early ? `${t(key, { cost })} ${needHall(opens)}` : t(key, { cost });
  say(look, !early && canPay(look, cost) ? pri : later, iconOf(kind), text, building(look.city, kind));
}

/** A notice sends some more heroes down for the scarcer ore. It brings little, so its lord may post one, but isn't told to. */
function lacksOre(look: Look, level: number): void {
  const { city } = look;
  const { o, e, ho, he } = oresFor(city, level);
  const { step, ...notice } = announce(city, he / e <= ho / o ? 'eter' : 'orik');
  const helps = step && buildingLevel(city, 'mining') > 0;
  const link = helps ? { ...notice, btn: priced({ ...step, label: t('game.advisor.btnAnnounce') }) } : {};
  say(look, 26, '🚀', t('maden.advisor.spaceMat', { o, e, ho, he }), { ...link, growth: look.hall === TOP_HALL });
}

export function realmBuildings(look: Look): void {
  const { city, heroes, hall } = look;
  if (!isRealm(city) || !look.freePlot) return;
  const lacks = (kind: BuildingId): boolean => plotOfKind(city, kind) < 0;
  const purse = heroes.reduce((most, { gold }) => Math.max(most, gold), 0);
  const rich = purse >= RICH;

  if (lacks('workshop') && MATERIALS.some(({ id }) => isForged(id) && (city.mats?.[id] ?? 0) >= 4))
    build(look, 'workshop', 70, 42);
  else if (lacks('school') && purse >= SCHOOL_MONEY) build(look, 'school', 68, 40);
  else if (lacks('beacon') && city.zones.filter(({ unlocked }) => unlocked).length >= 2) build(look, 'beacon', 62, 36);

  if (lacks('bastion') && city.heroes.length >= 5) build(look, 'bastion', 66, 40);
  else if (lacks('gym') && rich) build(look, 'gym', 64, 38);
  else if (lacks('track') && rich) build(look, 'track', 63, 37);
  else if (lacks('warhall') && city.heroes.length >= 6) build(look, 'warhall', 58, 32);
  else if (lacks('lookout') && hall >= 7) build(look, 'lookout', 56, 30);

  if (!lacks('spacetech') || hall < 8) return;
  if (oresFor(city, 1).enough) build(look, 'spacetech', 60, 34, 'maden.advisor.space');
  else lacksOre(look, 1);
}

/** A greater guild finds more, and a bonus draws heroes down: both are next to nothing to a lord who has come so far. */
function moreOre(city: City): Step | null {
  const work = stepOf(toRaise(city, 'mining'));
  if (work && isTrifle(city, work)) return work;
  if (buildingLevel(city, 'mining') === 0 || mineBonusIndex(city) > 0) return null;
  const most = MINE_BONUS_STEPS.length - 1;
  const label = `⛏️ ${t('maden.ui.prim')}: ${fmtPct(percent(MINE_BONUS_STEPS[most] ?? 1))}`;
  return stepTo('ore', label, 'minePrim', most, { why: t('maden.ui.primTitle') });
}

/** After the last castle and all lands a New Age comes next, and that takes a Space Center: its lord is led there. */
export function toAge(city: City): Plan {
  if (!isRealm(city) || hallLevel(city) < TOP_HALL || !ageFlag() || newAgeReq(rootOf(city)).ok) return null;
  const plot = plotOfKind(city, 'spacetech');
  const { level = 0, build } = city.plots[plot] ?? {};
  const { o, e, ho, he, enough } = oresFor(city, level + 1);
  if (build || enough) return toRaise(city, 'spacetech');
  const wait = { em: `🚀 ${ho}/${o} · ${he}/${e}`, line: t('maden.err.spaceMat', { o, e, ho, he }) };
  // In the days of his first castle he may have refused them.
  const step = buyAgain(city, [...(ho < o ? ['orik'] : []), ...(he < e ? ['eter'] : [])]) ?? moreOre(city);
  return step ? { step, wait } : { wait };
}

/** What a New Age waits for; missing gold is told beside it. Once it may begin the line says so until its lord begins it. */
export function ageLine(city: City, wait: Wait | null): string {
  const root = rootOf(city);
  const title = `🌅 ${t('proto.k.age')}`;
  if (newAgeBar(root, ageFlag()) === null) return `${title}: ${t('age.btn.start', { n: cityAge(root) + 1 })}`;
  if (!wait || wait.saves !== undefined) return '';
  const asked = t('age.req.space', { n: SPACE_CENTER_LEVEL, have: buildingLevel(city, 'spacetech') });
  return `${title}: ${asked}. ${wait.line}`;
}

export function spaceCenter(look: Look): void {
  const { city } = look;
  const center = isRealm(city) ? city.plots[plotOfKind(city, 'spacetech')] : undefined;
  if (!center || center.build || center.level >= reachable(city, 'spacetech')) return;
  if (!oresFor(city, center.level + 1).enough) lacksOre(look, center.level + 1);
}

export function bloodyPass(look: Look): void {
  const { city } = look;
  if (!isRealm(city)) return;
  const zones = cityZones(city);
  const pass = zones.findIndex(({ shared }) => shared === 'pvp');
  const least = zones[pass]?.minL;
  if (least === undefined || !look.heroes.some(({ level }) => level >= least)) return;
  const odds = sharedZoneOdds(city, pass);
  if (odds < 1) say(look, 22, '⚔️', t('game.advisor.pvp', { mul: fmtDecimal(odds) }));
}

/** The old city's way to a second one: crystals, the Warp Machine, founders. */
export function refounding(look: Look): void {
  const { city, hall } = look;
  if (isRealm(city) || city.realm || hall < REALM_HALL) return;
  const machine = show('focusPlot', PORTAL_PLOT);
  if (!city.plots[PORTAL_PLOT]?.type) {
    const [n, have] = [WARP_LEY_COST[1], goodCount(city, 'ley')];
    if (have >= n) say(look, 66, '🌀', t('game.advisor.warpBuild'), { ...machine, step: stepOf(toRealm(city)) });
    else say(look, 50, '🔮', t('game.advisor.warpLey', { n, have }));
  } else if (buildingLevel(city, 'warp') >= 1) {
    // Without anybody to settle there it would lie empty for days.
    const [err, alone] = [realmFoundBlock(city), unfit(city)];
    const map = { act: 'realmMap', btn: t('game.advisor.btnMap'), step: stepOf(toRealm(city)) };
    if (err) say(look, 40, '🌍', t('game.advisor.realmReq', { err }), machine);
    else if (alone) say(look, 40, '🌍', t('game.advisor.realmAlone', { err: alone }), machine);
    else say(look, 72, '🌍', t('game.advisor.realmReady'), map);
  }
}

/**
 * With fewer crystals in store a turtle is urgent: one comes at every other short visit and leaves a crystal or two, and each of them takes
 * a hero to the New Realm.
 */
const CRYSTALS_KEPT = 60;

const needsCrystals = (city: City): boolean => hallLevel(city) >= 8 && goodCount(city, 'ley') < CRYSTALS_KEPT;

export function crystals(look: Look): void {
  const { city, hall } = look;
  if (isRealm(city)) return;
  if ((city.turtle?.id ?? -1) >= 0 && !goodAdvertised(city, 'ley')) {
    const needed = needsCrystals(city);
    const text = t(needed ? 'game.advisor.turtleNeed' : 'game.advisor.turtle');
    const unasked = hall >= 8 ? 34 : 0;
    say(look, needed ? 74 : unasked, '🐢', text, needed ? { ...announce(city, 'ley'), first: true } : {});
    return;
  }
  const n = city.realm ? warpWaiting(city) : 0;
  const { timer = 0 } = city.turtle ?? {};
  const next = timer > 0 ? ` 🐢 ${t('ui.turtle.next', { time: fmtClock(timer) })}` : '';
  if (n > 0) say(look, 30, '🔮', t('game.advisor.leyOut', { n }) + next, show('mtab', 'kahya'));
}

export function weddings(look: Look): void {
  const { city, hall, freePlot } = look;
  if (isRealm(city) || hall < 9 || plotOfKind(city, 'chapel') >= 0) return;
  const n = city.wed?.pairs.filter(({ e }) => e).length ?? 0;
  if (n === 0) return;
  const cost = buildingCost('chapel', 1);
  const text = t(freePlot ? 'game.advisor.wedWait' : 'game.advisor.wedWaitNoPlot', { n, cost });
  say(look, freePlot && canPay(look, cost) ? 55 : 36, '💒', text, building(city, 'chapel'));
}
