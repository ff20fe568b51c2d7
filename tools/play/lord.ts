import { housingCap, nextZone } from '../../src/core/formulas/cityrules';
import { steadyIncome } from '../../src/core/formulas/income';
import { hallLevel, isRealm, plotOfKind } from '../../src/core/state/city';
import { buildingUpkeep, heroWage } from '../../src/core/tables/buildings';
import { RUNES_MAX, WARP_LEVEL } from '../../src/core/tables/tuning';
import { cityZones } from '../../src/core/tables/zones';
import type { City } from '../../src/core/types/city';
import { eventChoiceCost } from '../../src/game/goals/cityevents';
import { dispatchCommand } from '../../src/game/orders/commands';
import { activeBuilds, bountyStep, hallBossNeed, hallUpgradeBlock, zoneUnlockBlock } from '../../src/game/town/build';
import { goodCount, goodOffer } from '../../src/game/town/goods';
import { type Order, people, wishesOf } from './wishes';

/** A sensible lord: he looks at his cities now and then, and gives the orders that a player's screen gives. */

export type Listener = (order: Order, city: City) => void;

export function give(root: City, city: City, order: Order, listen: Listener): boolean {
  const result = dispatchCommand(root, isRealm(city) ? 1 : 0, order.command, order.args);
  if (typeof result === 'string') return false;
  listen(order, city);
  return true;
}

export const order = (command: string, ...args: unknown[]): Order => ({ command, args, cost: 0 });

/** Gold that he keeps for the next minutes' wages and upkeep. */
function reserve(city: City): number {
  let due = 0;
  for (const { type, level } of city.plots) if (type) due += buildingUpkeep(type, level);
  for (const hero of city.heroes) due += heroWage(hero.level);
  return 2 * Math.min(due, 0.5 * Math.max(20, steadyIncome(city)));
}

/** Buys in the order of worth for gold until he must save. */
function invest(root: City, city: City, listen: Listener): void {
  for (let n = 0; n < 8; n++) {
    const wishes = wishesOf(root, city);
    const kept = reserve(city);
    let saving = 0;
    const bought = wishes.find((wish) => {
      if (city.treasury - kept < wish.cost + saving) {
        // For something that much better he leaves lesser things alone; small ones don't delay it.
        saving ||= wish.cost * 0.7;
        return false;
      }
      return give(root, city, wish, listen);
    });
    if (!bought) return;
  }
}

// Heroes and zones

/** A price on the head of the boss that stands between the city and its next step. */
function bounties(root: City, city: City, listen: Listener): void {
  const next = nextZone(city);
  const wanted = new Set<number>();
  if (next > 0 && zoneUnlockBlock(city, next)) wanted.add(next - 1);
  const need = hallBossNeed(city, hallLevel(city) + 1);
  if (need && hallUpgradeBlock(city, hallLevel(city) + 1)) wanted.add(need[0]);
  for (const zone of wanted) {
    const state = city.zones[zone];
    const price = bountyStep(city, zone);
    if (!state?.unlocked || state.bounty >= price || city.treasury < 4 * price) continue;
    give(root, city, { command: 'bounty', args: [zone, price], cost: price }, listen);
  }
}

function edicts(root: City, city: City, listen: Listener): void {
  const income = Math.max(20, steadyIncome(city));
  const mood = city.heroes.reduce((sum, hero) => sum + hero.happiness, 0) / Math.max(1, city.heroes.length);
  const rich = city.treasury > 30 * income;
  if (mood < 45 && rich) give(root, city, order('edict', 'festival'), listen);
  const room = people(city) < housingCap(city);
  if (room && city.treasury > 1000 && rich) give(root, city, order('edict', 'recruit'), listen);
  if (city.raid.active && rich) give(root, city, order('edict', 'war'), listen);
}

function store(root: City, city: City, listen: Listener): void {
  const best = [...city.heroes].filter(({ state }) => state !== 'gone').sort((a, b) => b.level - a.level)[0];
  if (!best) return;
  if ((city.goods.tome ?? 0) > 0) give(root, city, order('useGood', 'tome', best.id), listen);
  if ((city.goods.sand ?? 0) > 0 && activeBuilds(city) > 0) give(root, city, order('useGood', 'sand'), listen);
  const fight = city.worldBoss.active || city.raid.active;
  if (fight && (city.goods.drum ?? 0) > 0 && (city.buffs?.drum ?? 0) < city.time) {
    give(root, city, order('useGood', 'drum'), listen);
  }
  if ((city.goods.charm ?? 0) > 0 && (city.buffs?.charm ?? 0) < city.time) {
    give(root, city, order('useGood', 'charm'), listen);
  }
  const { inv = {} } = root.daily ?? {};
  const slow = city.plots.some(({ build }) => build && build.end - city.time > 1800);
  if (slow && (inv.h1 ?? 0) > 0) give(root, city, order('dSkip', 'h1'), listen);
  if (slow && (inv.h6 ?? 0) > 0) give(root, city, order('dSkip', 'h6'), listen);
  const armed = [...city.heroes].sort((a, b) => a.weapon - b.weapon)[0];
  if (armed && (inv.chest ?? 0) > 0) give(root, city, order('openChest', armed.id), listen);
}

const ORES = ['orik', 'eter'] as const;
/** More ore than the first machines take only drains the treasury; the flying ones of a grown realm take a lot. */
const ORE_STOCK = 40;
const FLEET_ORE = 1100;

/** Tells the Steward what to buy; both cities share the storage and the prices. */
function trade(root: City, listen: Listener): void {
  const wanted = root.realm && hallLevel(root.realm) >= 8 ? FLEET_ORE : ORE_STOCK;
  for (const ore of ORES) {
    const buys = goodOffer(root, ore) >= 1;
    const enough = goodCount(root, ore) >= wanted;
    if (buys === enough) give(root, root, order('offer', ore, enough ? -1 : 1), listen);
  }
}

const LEY_STOCK = 12;

/** Only the giant turtle carries the crystals of the Warp Machine: a notice sends heroes after it. */
function huntTurtle(root: City, listen: Listener): void {
  const here = (root.turtle?.id ?? -1) >= 0;
  if (here && hallLevel(root) >= 8 && goodCount(root, 'ley') < LEY_STOCK)
    give(root, root, order('announce', 'ley'), listen);
}

/** One of the last goals at home asks for a hero with all his runes: whoever is nearest stays until he has them. */
function keepChampion(root: City, listen: Listener): void {
  const kept = root.heroes.find(({ stay }) => stay);
  const done = root.heroes.some(({ rune = 0 }) => rune >= RUNES_MAX);
  if (done === (kept === undefined)) return;
  const best = [...root.heroes].sort((a, b) => (b.rune ?? 0) - (a.rune ?? 0) || b.level - a.level)[0];
  const hero = kept ?? best;
  if (hero) give(root, root, order('warpHold', hero.id), listen);
}

/** Those who are far enough go to the New Realm; it needs them more. */
function emigrants(root: City, listen: Listener): void {
  if (!root.realm || plotOfKind(root, 'warp') < 0) return;
  keepChampion(root, listen);
  const ready = root.heroes.filter(
    ({ level, state, stay }) => level >= WARP_LEVEL && !stay && state !== 'dead' && state !== 'away',
  );
  const hero = ready.some(({ warpNow }) => warpNow) ? undefined : ready[0];
  if (hero && root.heroes.length > 20) give(root, root, order('warpSend', hero.id), listen);
}

/** Under a Crimson Moon the far grounds are closed by themselves; he wants his veterans out there. */
function openFarGrounds(root: City, city: City, listen: Listener): void {
  const far = cityZones(city).some(({ front, wild }, i) => (front || wild) && city.zones[i]?.unlocked);
  if (far && !city.moonFree) give(root, city, order('zMoon', false), listen);
}

/** What waits at the inn for his word. */
function innkeeper(root: City, city: City, listen: Listener): void {
  for (const guest of [...(city.innQ ?? [])]) {
    const fits = people(city) < housingCap(city);
    give(root, city, order(fits ? 'innOk' : 'innNo', guest.id), listen);
  }
}

/** A story in the city waits for his answer: the first that he can well afford. */
export function answers(root: City, city: City, listen: Listener): void {
  const event = city.cityEvent;
  if (!event) return;
  for (const choice of [0, 1, 2]) {
    const cost = eventChoiceCost(city, event, choice);
    if (cost <= city.treasury / 3 && give(root, city, { ...order('evChoice', choice), cost }, listen)) return;
  }
}

/** Gifts, packs and quests of the day and the week. */
function claimDaily(root: City, listen: Listener): void {
  for (const claim of ['dLogin', 'dPack', 'dPack2', 'dSpin', 'dDouble', 'dChest', 'wChest']) {
    give(root, root, order(claim), listen);
  }
  (root.daily?.quests ?? []).forEach((quest, i) => {
    if (!quest.got) give(root, root, order('dQuest', i), listen);
  });
  (root.daily?.week?.quests ?? []).forEach((quest, i) => {
    if (!quest.got) give(root, root, order('wQuest', i), listen);
  });
}

/** A new lord has his hands full; he finds the calendar and the quests of the day a little later. */
const FINDS_GIFTS = 900;

/** One look of the lord at everything that is his. */
export function govern(root: City, listen: Listener): void {
  if (root.time > FINDS_GIFTS) claimDaily(root, listen);
  for (const city of root.realm ? [root, root.realm] : [root]) {
    innkeeper(root, city, listen);
    answers(root, city, listen);
    invest(root, city, listen);
    bounties(root, city, listen);
    edicts(root, city, listen);
    store(root, city, listen);
    openFarGrounds(root, city, listen);
  }
  trade(root, listen);
  huntTurtle(root, listen);
  emigrants(root, listen);
}
