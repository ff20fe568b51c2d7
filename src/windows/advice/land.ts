import { heroZoneOdds, nextZone, strikeShare } from '../../core/formulas/cityrules';
import { heroPower } from '../../core/formulas/heropower';
import { t } from '../../core/i18n';
import { MINUTE_S } from '../../core/spans';
import { buildingLevel, isRealm } from '../../core/state/city';
import { buildingCost, TOP_HALL } from '../../core/tables/buildings';
import { bossTimerRate, LAIR_BURST } from '../../core/tables/tuning';
import { riskTolerance } from '../../core/tables/worldboss';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { settlersMissing } from '../../game/goals/citygoals';
import { skyMechReady } from '../../game/heroes/mechstate';
import { lastScout } from '../../game/heroes/scouts';
import { riskNeed } from '../../game/heroes/zonechoice';
import { moonKeepsOut } from '../../game/heroes/zonerules';
import { bossDarePaid, bossOf, isFought } from '../../game/hunt/bossdare';
import { lairBountyStep } from '../../game/hunt/lairs';
import { hallBossNeed, hallUpgradeBlock, zoneUnlockBlock } from '../../game/town/build';
import { gearGifts } from '../../game/town/lord';
import { fmtDecimal } from '../kit/kit';
import { canPay, iconOf, type Look, nameOf, POWER_BUILDINGS, reachable, stands } from './look';
import { moonWaits } from './moonland';
import { building, exploring, raising, say, show } from './needs';
import { isTrifle } from './purse';
import { LOW_PRICES } from './remedies';
import { moonText, stepTo } from './steps';

/** The land outside: lairs, zones to open, and the bosses that stand before a greater castle. */

const TOP = 5;
const LAIR_WARNING = 84;

/** Heroes find a lair by themselves, too: a price on it is for those who can spare it, in its last minute, if nobody is there. */
export const sparesLair = (city: City): boolean =>
  city.lair.grow > LAIR_BURST - MINUTE_S &&
  isTrifle(city, { cost: lairBountyStep(city) }) &&
  !city.heroes.some(({ target }) => target === city.lair.id);

export function lair(look: Look): void {
  const { city } = look;
  const { id, bounty, grow } = city.lair;
  if (id < 0 || bounty > 0 || grow <= LAIR_WARNING || city.raid.active) return;
  const n = Math.max(1, Math.ceil((LAIR_BURST - grow) / 60));
  const cost = lairBountyStep(city);
  const step = stepTo('lair', `🕳️ ${t('rira.now.lair')}`, 'focusLair', '', { mark: 'lair', cost });
  // While it grows nothing is bought for idle gold: it may have to pay for this.
  const link = { act: 'focusLair', btn: t('game.advisor.btnGo'), step, quiet: !sparesLair(city) };
  say(look, 85, '🕳️', t('game.advisor.lair', { n }), link);
}

function topMean(values: number[]): number {
  const top = values.sort((a, b) => b - a).slice(0, TOP);
  return top.length > 0 ? top.reduce((sum, value) => sum + value, 0) / top.length : 0;
}

/** Whether the best heroes are a match for the zone, and their mean level. */
function strongEnough({ city, heroes }: Look, { wild, front, minL }: Zone): [ready: boolean, level: number] {
  const level = topMean(heroes.map((hero) => hero.level));
  if (!wild) return [level >= minL + 1, level];
  const able = front?.sky ? heroes.filter((hero) => skyMechReady(city, hero)) : heroes;
  return [able.length > 0 && topMean(able.map((hero) => heroPower(city, hero))) >= wild.need, level];
}

export function explore(look: Look): void {
  const { city } = look;
  const next = nextZone(city);
  const zone = next > 0 ? cityZones(city)[next] : undefined;
  if (!zone) return;
  const [ready, level] = strongEnough(look, zone);
  const req = zoneUnlockBlock(city, next);
  // The best of an old city leave it, and isles in the sky ask for mechs: what such a land lacks no castle tells.
  if (!ready && !((city.realm || zone.front?.sky) && req)) return;
  if (!req && moonKeepsOut(city, next) && !moonWaits(city, next)) {
    look.zoneAdvised = next;
    look.zoneOpenable = true;
    say(look, 72, '🌕', `${t('rira.now.moon', { zone: zone.name })}.`, exploring(city, next));
    return;
  }
  // Under the moon nobody would go.
  if (!req && moonKeepsOut(city, next)) {
    if (city.realm) say(look, 38, '🌕', `${moonText(city, zone.name)}.`, show('focusZone', next));
    return;
  }
  look.zoneAdvised = next;
  if (req) {
    say(look, 38, zone.icon, t('game.advisor.zoneReq', { zone: zone.name, req }), show('focusZone', next - 1));
    return;
  }
  look.zoneOpenable = true;
  const rich = canPay(look, zone.unlockCost);
  const kind = zone.front?.sky ? 'sky' : zone.wild ? 'wild' : 'zone';
  const about = { level: Math.round(level), zone: zone.name, cost: zone.unlockCost };
  const text = t(`game.advisor.${kind}${rich ? 'Ready' : 'Save'}`, about);
  say(look, rich ? 72 : 40, zone.icon, text, exploring(city, next));
}

/** Heroes who hunt in a zone or are on their way there; without any, those who would dare to. */
function hunters({ city, heroes }: Look, z: number): { there: number; willing: number } {
  const there = heroes.filter(
    ({ state, zone, goal }) =>
      (state === 'hunting' && zone === z) || (state === 'moving' && goal.k === 'zone' && goal.zone === z),
  ).length;
  if (there > 0) return { there, willing: there };
  const willing = heroes.filter(
    (hero) =>
      hero.state !== 'dead' &&
      heroZoneOdds(city, hero, z) >= riskNeed(hero) &&
      strikeShare(city, hero, z) <= riskTolerance(hero.trait),
  ).length;
  return { there, willing };
}

/** How the heroes become strong enough for a boss. */
function strengthen(look: Look, text: string, zone: Zone, open: boolean): void {
  const { city } = look;
  const missing = look.freePlot && POWER_BUILDINGS.find((kind) => !stands(city, kind));
  if (missing) {
    const cost = buildingCost(missing, 1);
    const fix = t('game.advisor.hallBossFixBuild', { name: nameOf(look, missing), cost });
    say(look, canPay(look, cost) ? 56 : 44, iconOf(missing), `${text} ${fix}`, building(city, missing));
    return;
  }
  let best: { plot: number; kind: string; next: number; cost: number } | undefined;
  for (const kind of POWER_BUILDINGS) {
    const plot = city.plots.findIndex(({ type }) => type === kind);
    const site = city.plots[plot];
    if (!site || site.build || site.level >= reachable(city, kind)) continue;
    const next = site.level + 1;
    const cost = buildingCost(kind, next);
    if (!best || cost < best.cost) best = { plot, kind, next, cost };
  }
  if (best) {
    const { plot, kind, next, cost } = best;
    const fix = t('game.advisor.hallBossFixUp', { name: nameOf(look, kind), next, cost });
    say(look, canPay(look, cost) ? 56 : 44, iconOf(kind), `${text} ${fix}`, raising(city, plot));
  } else {
    const wait = gearGifts(city).length > 0 ? 'game.advisor.hallBossFixWait' : 'rira.now.grow';
    const price = city.priceMul > LOW_PRICES ? 'game.advisor.hallBossFixPrice' : wait;
    // A handful of settlers lacks company before all else.
    const fix = isRealm(city) && settlersMissing(city) > 0 ? 'rira.now.more' : price;
    say(look, 34, zone.icon, `${text} ${t(fix)}`, open ? show('focusZone', zone.id) : {});
  }
}

/** A boss must fall before the castle can grow. */
export function hallBoss(look: Look): void {
  const { city, hall } = look;
  const level = hall + 1;
  if (hall >= TOP_HALL || city.plots[0]?.build || !hallUpgradeBlock(city, level)) return;
  const need = hallBossNeed(city, level);
  if (!need || need[0] === look.zoneAdvised) return;
  const [z, n] = need;
  const zone = cityZones(city)[z];
  const state = city.zones[z];
  if (!zone || !state) return;
  const about = { level, boss: zone.bossName, zone: zone.name, have: state.bossKills, n };
  if (!state.unlocked) {
    const lacksLevels = (lastScout(city)?.level ?? 0) < zone.minL;
    const text = t('game.advisor.hallBossLocked', about);
    // No building brings those.
    if (lacksLevels) say(look, 34, zone.icon, `${text} ${t('rira.now.grow')}`);
    else strengthen(look, text, zone, false);
    return;
  }
  const weak = (key: 'hallBossWeak' | 'hallBossStrong' = 'hallBossWeak'): void =>
    strengthen(look, t(`game.advisor.${key}`, about), zone, true);
  const boss = bossOf(city, z);
  if (boss) {
    // Who stands there already needn't be waited for; of the fight the goal card tells.
    if (isFought(boss)) return;
    const { dared, dare } = bossDarePaid(city, boss, undefined);
    // Whoever hunts there is only too weak for the boss.
    if (!dared) weak(dare.hunters > 0 ? 'hallBossStrong' : 'hallBossWeak');
    return;
  }
  const { there, willing } = hunters(look, z);
  if (there === 0 && willing < 3) {
    weak();
    return;
  }
  const min = fmtDecimal(Math.round(zone.bossEvery / bossTimerRate(buildingLevel(city, 'lookout')) / 30) / 2);
  // Nobody is there yet, or the boss may stay away.
  const key = there === 0 || isRealm(city) ? 'game.advisor.hallBossMay' : 'game.advisor.hallBossGo';
  say(look, 40, zone.icon, t(key, { ...about, min }), show('focusZone', z));
}
