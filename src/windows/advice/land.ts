import { nextZone } from '../../core/formulas/cityrules';
import { t } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { TOP_HALL } from '../../core/tables/buildings';
import { bossTimerRate, LAIR_BURST } from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { settlersMissing } from '../../game/goals/citygoals';
import { lastScout } from '../../game/heroes/scouts';
import { moonKeepsOut } from '../../game/heroes/zonerules';
import { bossOf, nearestTo } from '../../game/hunt/bossdare';
import { lairBountyStep } from '../../game/hunt/lairs';
import { hallBossNeed, zoneUnlockBlock } from '../../game/town/build';
import { gearGifts } from '../../game/town/lord';
import { fmtDecimal } from '../kit/kit';
import { nextPower } from './deeds';
import { outAt, toCastle, waitOf } from './goalplan';
import { canPay, iconOf, type Look, nameOf } from './look';
import { moonWaits } from './moonland';
import { building, exploring, raising, say, show } from './needs';
import { isTrifle } from './purse';
import { LOW_PRICES } from './remedies';
import { moonText, stepTo } from './steps';

/** The land outside: lairs, zones to open, and the bosses that stand before a greater castle. */

const TOP = 5;
const LAIR_WARNING = 84;

/**
 * Heroes find a lair by themselves, too: a price on it is for those who can spare it, if nobody is there. In its last minute it would
 * come too late.
 */
export const sparesLair = (city: City): boolean =>
  isTrifle(city, { cost: lairBountyStep(city) }) && !city.heroes.some(({ target }) => target === city.lair.id);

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

export function explore(look: Look): void {
  const { city, heroes, hall } = look;
  const road = hall >= TOP_HALL;
  const next = nextZone(city);
  const zone = next > 0 ? cityZones(city)[next] : undefined;
  if (!zone) return;
  const req = zoneUnlockBlock(city, next);
  if (req) {
    // The best of an old city leave it, and wild lands ask for strength: what those lack no castle tells.
    if (!city.realm && !zone.wild && (lastScout(city)?.level ?? 0) < zone.minL) return;
    look.zoneAdvised = next;
    say(look, 38, zone.icon, t('game.advisor.zoneReq', { zone: zone.name, req }), {
      ...show('focusZone', next - 1),
      road,
    });
    return;
  }
  const moon = moonKeepsOut(city, next);
  if (moon && moonWaits(city, next)) {
    // Nobody would go.
    if (city.realm) say(look, 38, '🌕', `${moonText(city, zone.name)}.`, { ...show('focusZone', next), road });
    return;
  }
  look.zoneAdvised = next;
  look.zoneOpenable = true;
  if (moon) {
    say(look, 72, '🌕', `${t('rira.now.moon', { zone: zone.name })}.`, exploring(city, next));
    return;
  }
  const rich = canPay(look, zone.unlockCost);
  const kind = zone.front?.sky ? 'sky' : zone.wild ? 'wild' : 'zone';
  const best = heroes
    .map((hero) => hero.level)
    .sort((a, b) => b - a)
    .slice(0, TOP);
  const level = Math.round(best.reduce((sum, one) => sum + one, 0) / best.length);
  const text = t(`game.advisor.${kind}${rich ? 'Ready' : 'Save'}`, { level, zone: zone.name, cost: zone.unlockCost });
  say(look, rich ? 72 : 40, zone.icon, text, { ...exploring(city, next), road });
}

/** With what makes the heroes strong enough for a boss. */
function tooWeak(look: Look, text: string, zone: Zone): void {
  const { city } = look;
  const work = nextPower(city);
  if (work) {
    const { kind, plot, level, cost } = work;
    const key = level === 1 ? 'game.advisor.hallBossFixBuild' : 'game.advisor.hallBossFixUp';
    const fix = t(key, { name: nameOf(look, kind), next: level, cost });
    const way = level === 1 ? building(city, kind) : raising(city, plot);
    say(look, canPay(look, cost) ? 56 : 44, iconOf(kind), `${text} ${fix}`, { ...way, road: true });
    return;
  }
  const wait = gearGifts(city).length > 0 ? 'game.advisor.hallBossFixWait' : 'rira.now.grow';
  const price = city.priceMul > LOW_PRICES ? 'game.advisor.hallBossFixPrice' : wait;
  // A handful of settlers lacks company before all else.
  const fix = isRealm(city) && settlersMissing(city) > 0 ? 'rira.now.more' : price;
  const isOpen = city.zones[zone.id]?.unlocked;
  say(look, 34, zone.icon, `${text} ${t(fix)}`, { ...(isOpen && show('focusZone', zone.id)), road: true });
}

/** A boss must fall before the castle can grow. What that waits for its plan knows. */
export function hallBoss(look: Look): void {
  const { city, hall, hallReady } = look;
  const level = hall + 1;
  const need = hallReady || hall >= TOP_HALL || city.plots[0]?.build ? null : hallBossNeed(city, level);
  if (!need || need[0] === look.zoneAdvised) return;
  const [z, n] = need;
  const [zone, state] = [cityZones(city)[z], city.zones[z]];
  if (!zone || !state) return;
  const about = { level, boss: zone.bossName, zone: zone.name, have: state.bossKills, n };
  if (!state.unlocked) {
    const text = t('game.advisor.hallBossLocked', about);
    // No building brings levels.
    if ((lastScout(city)?.level ?? 0) < zone.minL)
      say(look, 34, zone.icon, `${text} ${t('rira.now.grow')}`, { road: true });
    else tooWeak(look, text, zone);
    return;
  }
  if (bossOf(city, z)) {
    const { foe } = waitOf(toCastle(city)) ?? {};
    // Whoever hunts there is only too weak for the boss. Of a fight the goal card tells.
    const key = foe && foe.dare.hunters > 0 ? 'game.advisor.hallBossStrong' : 'game.advisor.hallBossWeak';
    if (foe?.weak) tooWeak(look, t(key, about), zone);
    return;
  }
  if ((nearestTo(city, z)?.share ?? 0) < 1) {
    tooWeak(look, t('game.advisor.hallBossWeak', about), zone);
    return;
  }
  const min = fmtDecimal(Math.round(zone.bossEvery / bossTimerRate(buildingLevel(city, 'lookout')) / 30) / 2);
  // Nobody is there yet, or the boss may stay away.
  const key = outAt(city, z) === 0 || isRealm(city) ? 'game.advisor.hallBossMay' : 'game.advisor.hallBossGo';
  say(look, 40, zone.icon, t(key, { ...about, min }), { ...show('focusZone', z), road: true });
}
