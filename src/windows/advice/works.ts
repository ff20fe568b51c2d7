import { rootOf } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { hallLevel, isRealm } from '../../core/state/city';
import { buildingCost, TOP_HALL } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { seesRaids } from '../../game/defence/raidside';
import { cancelRefund, upgradeBlock } from '../../game/town/build';
import { idleBeds } from './goalplan';
import { canPay, iconOf, type Look, nameOf, ordinary, reachable, waitsForGoods } from './look';
import { PRESSING, raising, say, show } from './needs';
import { freeGold, TRIFLE } from './purse';
import { chooseProject, nextProject, raise, type Step } from './steps';

/** What the treasury is for: the castle first, then whatever is cheap. */

const SOON = 180;

/** All builders are busy for long; the job that ends last could make room for the castle. */
function cancelForHall(look: Look, level: number, cost: number): void {
  const { city } = look;
  let soonest = Number.POSITIVE_INFINITY;
  let last = -1;
  for (const [i, { type, build }] of city.plots.entries()) {
    if (i === 0 || !build || !type || type === 'home') continue;
    soonest = Math.min(soonest, build.end);
    if (build.end > (city.plots[last]?.build?.end ?? 0)) last = i;
  }
  const job = city.plots[last];
  if (!job?.type || soonest - city.time <= SOON || city.treasury + cancelRefund(city, last) < cost) return;
  const about = { level, name: nameOf(look, job.type), n: job.build?.to ?? 0 };
  say(look, 64, '🏰', t('game.advisor.hallCancel', about), show('focusPlot', last));
}

export function castle(look: Look): void {
  const { city, plan, builderFree } = look;
  if (!plan) return;
  const { level, cost } = plan;
  if (!builderFree) cancelForHall(look, level, cost);
  else if (canPay(look, cost)) say(look, 82, '🏰', t('game.advisor.hallReady', { level, cost }), raising(city, 0));
  else {
    const have = Math.floor(freeGold(city));
    say(look, 44, '🏰', t('game.advisor.hallSave', { level, have, cost }), raising(city, 0));
  }
}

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

export function project(look: Look): void {
  const { city, hall, plan } = look;
  if (hall < 4 || plan) return;
  const { project: one, stage, cost } = nextProject(city);
  if (!canPay(look, 1.5 * cost)) return;
  const left = look.zoneOpenable || look.houseAdvised || nextUpgrade(city, Number.POSITIVE_INFINITY);
  const late = !isRealm(city) && hall >= TOP_HALL && !left;
  const branch = ({ icon, text }: typeof one.a): string => `${icon} ${t(text)}`;
  const about = { name: one.name, n: stage, cost: fmtNum(cost), a: branch(one.a), b: branch(one.b) };
  const text = t(late ? 'game.advisor.projectLate' : 'game.advisor.project', about);
  say(look, late ? 84 : 46, one.icon, text, { ...show('mtab', 'projects'), step: chooseProject(city) });
}
