import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { buildingLevel, isRealm, plotOfKind } from '../../core/state/city';
import { GOODS, SAND_TIME } from '../../core/tables/goods';
import { RETIRE_LEVEL, reviveDelay } from '../../core/tables/tuning';
import { callFor } from '../../game/missions/missions';
import { fmtDuration } from '../../game/town/build';
import { happinessInputs, happinessTarget } from '../../game/town/economy';
import { goodCount, goodOffer } from '../../game/town/goods';
import { REALM_HALL } from '../../game/town/lord';
import { missionsOpen } from '../../game/town/opened';
import { fmtDecimal } from '../kit/kit';
import { bestMission, sendOut } from './chores';
import { bedsComing } from './goalplan';
import { comers, DEAR_PRICES, DEAR_TAX, type Look, nameOf, reachable, stands } from './look';
import { building, raising, say, show } from './needs';
import { cheerUp, openGates, stepTo } from './steps';

/** What the heroes lack: a roof, a shop, a smile, a mission. */

function veteran({ heroes }: Look) {
  let best: (typeof heroes)[number] | undefined;
  for (const hero of heroes) {
    if (hero.level >= RETIRE_LEVEL && hero.state !== 'dead' && hero.level > (best?.level ?? 0)) best = hero;
  }
  return best;
}

export function housing(look: Look): void {
  if (!look.crowded) return;
  const { city, cap, hall, freePlot, hallReady, plan } = look;
  const n = look.heroes.length;
  // In the old city, once there is a second one, it matters less.
  const pri = !isRealm(city) && hall >= REALM_HALL && city.realm ? 40 : 80;
  const house = city.plots.findIndex(
    ({ type, build, level }) => type === 'house' && !build && level < reachable(city, 'house'),
  );
  look.houseAdvised = house >= 0 || freePlot;
  const more = comers(city);
  // Those who could cross count, too.
  const full = (key: string, kind: string): string =>
    t(n < cap ? 'game.advisor.housingComers' : key, { n, cap, more, name: nameOf(look, kind) });
  const text = full(house >= 0 ? 'game.advisor.housingUpgrade' : 'game.advisor.housingBuild', 'house');
  const roof = house >= 0 ? raising(city, house) : building(city, 'house');
  // One house after the other.
  if (look.houseAdvised) say(look, pri, '🏠', text, { ...roof, quiet: roof.quiet || bedsComing(city) });
  if (hallReady && !plan) say(look, 60, '🏰', full('game.advisor.housingHall', 'townhall'), raising(city, 0));
  if (look.houseAdvised || hallReady) return;
  const old = veteran(look);
  if (!old) return;
  const parting = t('game.advisor.retire', { name: esc(old.name), level: old.level });
  say(look, 42, '🎖️', parting, show('selHero', old.id));
}

export function fallen(look: Look): void {
  const { city } = look;
  const n = look.heroes.filter(({ state }) => state === 'dead').length;
  if (n < 3) return;
  const [temple, level] = [plotOfKind(city, 'temple'), buildingLevel(city, 'temple')];
  if (temple < 0) say(look, 70, '⛪', t('game.advisor.deadNoTemple', { n }), building(city, 'temple'));
  else if (!city.plots[temple]?.build && reviveDelay(level + 1) < reviveDelay(level))
    say(look, 70, '⛪', t('game.advisor.deadTemple', { n }), raising(city, temple));
}

/** Below that heroes may leave. */
const CONTENT = 40;
/** Where more than one hero in so many is unhappy, some will soon leave. */
const MANY_UNHAPPY = 6;

export function mood(look: Look): void {
  const { city, heroes } = look;
  if (heroes.length < 3) return;
  const inputs = happinessInputs(city);
  const mean = heroes.reduce((sum, hero) => sum + happinessTarget(city, hero, inputs), 0) / heroes.length;
  if (mean >= CONTENT) return;
  // With beds for all of them they would be content, and a roof is advised already.
  if (look.houseAdvised && mean + inputs.crowd >= CONTENT) return;
  let fix = t(stands(city, 'tavern') ? 'game.advisor.fixFestival' : 'game.advisor.fixTavern');
  if (city.taxRate > DEAR_TAX) fix = t('game.advisor.fixTax', { n: Math.round(city.taxRate * 100) });
  else if (city.priceMul > DEAR_PRICES) fix = t('game.advisor.fixPrice', { mul: fmtDecimal(city.priceMul) });
  const text = t('game.advisor.lowHappiness', { n: Math.round(mean), fix });
  const first = MANY_UNHAPPY * city.heroes.filter(({ unhappyTime }) => unhappyTime > 0).length > city.heroes.length;
  say(look, mean < 25 ? 90 : 65, '😟', text, { step: cheerUp(city), first });
}

/** With room for more, or a Caravanserai that waits for guests, whoever has shut the gates may have forgotten it. */
export function gates(look: Look): void {
  const { city, heroes, cap } = look;
  const open = (isRealm(city) ? stands(city, 'motel') : heroes.length < cap) && openGates(city);
  if (open) say(look, 52, '🚪', open.why, { act: 'gates', btn: t('wall.btn.auto'), step: open });
}

/** Gold that nobody fetches, sand that nobody sprinkles, missions that nobody wants. */
export function leftovers(look: Look): void {
  const { city } = look;
  let held = 0;
  for (const { id } of GOODS) {
    if (goodOffer(city, id) < 1) for (const { goods } of city.heroes) held += goods?.[id] ?? 0;
  }
  if (held >= 3) say(look, 30, '🧾', t('game.advisor.heldGoods', { n: held }));

  const sand = goodCount(city, 'sand');
  const left = city.plots.map(({ type, build }) => (type !== 'home' && build ? build.end - city.time : 0));
  const longest = Math.max(...left);
  // All that it takes in one press.
  const n = Math.min(sand, Math.floor(longest / SAND_TIME));
  if (n > 0) {
    const v = `sand:${left.indexOf(longest)}:${n}`;
    const adds = `−${fmtDuration(n * SAND_TIME)}`;
    const step = { ...stepTo('use:sand', `⏳ ${t('rira.now.sand')}`, 'useGood', v), adds };
    const link = { act: 'useGood', v, btn: t('game.advisor.btnSprinkle'), step };
    say(look, 28, '⏳', t('game.advisor.sand', { n: sand }), link);
  }

  if (!missionsOpen(city)) return;
  // While all are needed at home nobody signs up, whatever it pays.
  const idle = city.missions.list.filter(
    (one) => !one.out && one.heroes.length === 0 && one.expire - city.time <= 360 && !callFor(city, one),
  );
  if (idle.length > 0) {
    const step = bestMission(city) ? sendOut() : null;
    say(look, 30, '📋', t('mission.advisor.idle', { n: idle.length }), { ...show('tab', 'missions'), step });
  }
}
