import { rootOf } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { hallLevel, isRealm } from '../../core/state/city';
import { buildingCost } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { seesRaids } from '../../game/defence/raidside';
import { upgradeBlock } from '../../game/town/build';
import { idleBeds } from './goalplan';
import { canPay, iconOf, type Look, nameOf, ordinary, reachable, waitsForGoods } from './look';
import { PRESSING, raising, say } from './needs';
import { TRIFLE } from './purse';
import { raise, type Step, settled } from './steps';

/** What idle gold is for: the cheapest work there is. */

interface Upgrade {
  plot: number;
  kind: string;
  level: number;
  cost: number;
}

/** Once the New Realm's castle stands at its full height gold is there, and builders are few: then they get the greatest work. */
const GREAT_WORKS_HALL = 10;
const GREAT_WORK_SHARE = 0.5;

/** The cheapest, or else the greatest that leaves half of the treasury. */
function nextUpgrade(city: City, dearest: number): Upgrade | undefined {
  const great = isRealm(city) && hallLevel(city) >= GREAT_WORKS_HALL;
  const most = great ? Math.min(dearest, GREAT_WORK_SHARE * city.treasury) : dearest;
  let best: Upgrade | undefined;
  for (const [plot, site] of city.plots.entries()) {
    const kind = site.type;
    // A faster Warp Machine is for those who wait for it.
    if (plot === 0 || plot === PORTAL_PLOT) continue;
    if (!kind || site.build || !ordinary(city, kind) || site.level >= reachable(city, kind)) continue;
    const level = site.level + 1;
    // Nobody can use its ores yet, and the Steward buys them all.
    if (kind === 'mining' && !rootOf(city).realm) continue;
    if (kind === 'tower' && !seesRaids(city, plot, level)) continue;
    // A higher house is of no use while others are empty.
    if (kind === 'house' && idleBeds(city)) continue;
    const cost = buildingCost(kind, level);
    const better = !best || (great ? cost > best.cost : cost < best.cost);
    if (cost > most || !better || waitsForGoods(city, kind, level)) continue;
    best = { plot, kind, level, cost };
  }
  return best;
}

/** Builders needn't yawn while he saves for something great: the next work that takes next to nothing of what he has, or wants. */
export function smallWork(city: City, sum: number): Step | null {
  const best = nextUpgrade(city, TRIFLE * TRIFLE * Math.max(city.treasury, sum));
  return best && !upgradeBlock(city, best.plot) ? raise(city, best.plot) : null;
}

function monument(look: Look): void {
  const { city } = look;
  const plot = city.plots.findIndex(({ type }) => type === 'monument');
  const site = city.plots[plot];
  if (!site || site.build || site.level >= reachable(city, 'monument')) return;
  const level = site.level + 1;
  const cost = buildingCost('monument', level);
  if (canPay(look, cost)) say(look, 48, '🗿', t('game.advisor.monument', { level, cost }), raising(city, plot));
}

/** Gold lies in the treasury, a builder yawns, and nothing else presses. */
export function idleGold(look: Look): void {
  const { city, hall, hallReady, plan } = look;
  // First come the shops that heroes can't do without.
  if (look.freePlot && !settled(city)) return;
  if (!look.builderFree || look.said.some(({ pri }) => pri >= PRESSING)) return;
  const best = nextUpgrade(city, plan?.cheap ?? Number.POSITIVE_INFINITY);
  const castleOpen = hallReady && !plan;
  const level = hall + 1;
  const price = castleOpen ? buildingCost('townhall', level) : Number.POSITIVE_INFINITY;
  if (price <= (best?.cost ?? Number.POSITIVE_INFINITY) && canPay(look, 1.1 * price)) {
    const about = { name: nameOf(look, 'townhall'), level, cost: price };
    say(look, 50, '💰', t('game.advisor.cheapUpgrade', about), raising(city, 0));
  } else if (best) {
    if (!canPay(look, 2 * best.cost)) return;
    const about = { name: nameOf(look, best.kind), level: best.level, cost: best.cost };
    say(look, 50, '💰', t('game.advisor.cheapUpgrade', about), raising(city, best.plot));
  } else if (castleOpen) {
    const text = t('game.advisor.hallStuck', { level, cost: price });
    say(look, canPay(look, price) ? 68 : 35, iconOf('townhall'), text, raising(city, 0));
  } else if (!plan) monument(look);
}
