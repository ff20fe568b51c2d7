import { nextZone } from '../../core/formulas/cityrules';
import { t } from '../../core/i18n';
import { TOP_HALL } from '../../core/tables/buildings';
import { LAIR_BURST } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { lastScout } from '../../game/heroes/scouts';
import { lairBountyStep } from '../../game/hunt/lairs';
import { hallUpgradeBlock, zoneUnlockBlock } from '../../game/town/build';
import { type Plan, toCastle, toOpen, waitOf } from './goalplan';
import type { Look } from './look';
import { type Link, say, show } from './needs';
import { isTrifle } from './purse';
import { stepTo } from './steps';

/** Lairs, and what the next castle level and the next land wait for. */

/** Seconds that a lair has grown before its lord hears of it. */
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

/** What can't be done yet, in the words of its plan or its rule: the next castle level, and the next land. */
export function notYet(look: Look): void {
  const { city, hall, hallReady } = look;
  const tell = (pri: number, plan: Plan, link: Link): void => {
    const { buys, line } = waitOf(plan) ?? {};
    if (buys) say(look, pri, '💰', `${buys}: ${line}`, link);
  };
  const castle = { ...show('focusPlot', 0), growth: true };
  const barred = hall < TOP_HALL && !city.plots[0]?.build && hallUpgradeBlock(city, hall + 1);
  if (hallReady) tell(44, toCastle(city), castle);
  else if (barred) say(look, 34, '🏰', barred, castle);
  const next = nextZone(city);
  const zone = next > 0 ? cityZones(city)[next] : undefined;
  if (!zone) return;
  const growth = hall >= TOP_HALL;
  const req = zoneUnlockBlock(city, next);
  if (!req) tell(38, toOpen(city, next), { ...show('focusZone', next), growth });
  // Where heroes only lack its levels, the goal or the castle says so. Neither does for a wild land, which asks for strength, nor for an
  // old city whose best leave for the New Realm.
  else if (city.realm || zone.wild || (lastScout(city)?.level ?? 0) >= zone.minL) {
    const text = t('game.advisor.zoneReq', { zone: zone.name, req });
    say(look, 38, zone.icon, text, { ...show('focusZone', next - 1), growth });
  }
}
