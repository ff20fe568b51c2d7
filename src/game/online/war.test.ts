/*
 * Plays both sides of a war between cities through dispatchCommand: marches that leave this city
 * and bring loot home, and raids that strike it, with the bell, the captains' moves and the costs
 * around them. Each case starts from a new city with three equal warriors, a million gold and a
 * known income, so that loot, prizes and fees can be stated as multiples of that income. A raid
 * changes the city it strikes, which is why cases that compare two fights clone the city first and
 * put the clone back in between.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { heroHitTakenMul } from '../../core/formulas/formulas';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroBattleSnapshot } from '../battles/snapshot';
import { defenders, type RaidBattle, raidDefence } from '../defence/raiddefence';
import { gatePoint } from '../heroes/roster';
import { insideWalls } from '../land/obstacles';
import { dispatchCommand } from '../orders/commands';

const INCOME = 1000;
let city: City;

beforeEach(() => {
  city = newCity(5);
  city.plots[0] = { type: 'townhall', level: 6, revenue: 0, builtAt: 0 };
  // One entry of history with nothing but tax fixes the income at exactly 1000; the sums expected
  // below rest on it.
  city.incomeHist = [{ tax: INCOME, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  city.treasury = 1e6;
  city.heroes = [30, 30, 30].map((level) => newHero(city, level, 'warrior', 'loyal'));
});

const ids = () => city.heroes.map(({ id }) => id);
const run = (name: string, ...args: unknown[]) => dispatchCommand(city, 0, name, args);

/**
 * Health is 50 times the attack, so one number sets the whole strength of a band; whatever stands
 * in more overrides it, as for a boss with huge health and hardly any attack.
 */
const army = (n: number, atk: number, more: Partial<Fighter> = {}): Fighter[] =>
  Array.from({ length: n }, (_, i) => ({
    name: `Raider ${i}`,
    cls: 'warrior',
    level: 30,
    hp: 50 * atk,
    atk,
    cd: 1,
    heroId: 900 + i,
    ...more,
  }));

interface Hit {
  part?: string;
  attackers?: Fighter[];
  helpers?: Fighter[];
  boss?: number;
  cap?: number;
  tactic?: string;
  route?: string;
  moves?: string[] | null;
}
/**
 * The command takes its arguments by position, so their order here must match it. A default
 * replaces only undefined: moves left out become [], the lord wants none, while null passes
 * through and lets the captains choose.
 */
const raid = ({ part = 'treasury', boss = 0, cap = 0, moves = [], ...hit }: Hit = {}) =>
  run(
    ...(['_raidHit', 'Mordane', part, hit.attackers ?? army(12, 1e5), 7, '', hit.helpers ?? [], 0, boss, cap] as const),
    ...[hit.tactic ?? 'storm', hit.route ?? 'gates', 1, ['catapult'], moves, [], [['cat', 2]]],
  ) as RaidBattle;

describe('a march', () => {
  it('is refused whole when one of the party cannot go', () => {
    const [first] = city.heroes;
    expect(run('_march', 4, [], 'treasury', 'Foe')).toContain('at least one');
    // Three of the city's own and six unknown ids make nine, one over the limit, and the size is
    // what the refusal names.
    expect(run('_march', 4, [...ids(), 91, 92, 93, 94, 95, 96], 'treasury', 'Foe')).toContain('at most 8');
    if (first) first.hurt = 5;
    // The copy is taken after the wound is set, so equality proves that the two healthy heroes
    // weren't sent off before the third was refused.
    const before = structuredClone(city);
    expect(run('_march', 4, ids(), 'treasury', 'Foe')).toContain('cannot raid');
    expect(city).toEqual(before);
  });

  it('takes heroes out of the gate, buries the fallen, and brings the others home with their share', () => {
    const [one, two, three] = city.heroes;
    if (!one || !two || !three) throw new Error('no heroes');
    const party = run('_march', 4, ids(), 'treasury', 'Foe') as Fighter[];
    expect(party.map(({ heroId }) => heroId)).toEqual(ids());
    expect(one).toMatchObject({ raid: 4, goal: { k: 'raid', id: 4 }, state: 'moving' });
    // A path is a flat list of x and z in turn, so its last two numbers are the point where the
    // march leaves the map of the city: outside the walls.
    expect(insideWalls(one.path.at(-2) ?? 0, one.path.at(-1) ?? 0)).toBe(false);
    // On their way to the gate they are gone already.
    expect(raidDefence(city, 'treasury', [], 0).home).toBe(0);

    // The heroes are put abroad by hand, as no time passes in this test. The id 999 in the report
    // belongs to nobody here and isn't counted: the log speaks of one lost.
    for (const hero of city.heroes) hero.state = 'away';
    run('_raidRep', 4, [one.id, 999], 8e6, true, 'Foe', false, false, '', 1001, ['horn', 'horn', 'prayer']);
    expect(city.log.map(({ msg }) => msg)).toContain('⚔️ Our raid on Foe succeeded! +801 gold · 💀 1 lost');
    expect(one).toMatchObject({ state: 'dead', lock: 8e6 });
    expect(one.raid).toBeUndefined();
    // The report tells of 801 gold, but none of it has arrived: the treasury is 5000 below its
    // start until _raidBack pays. The survivors stay bound to raid 4 until then, too.
    expect(city.treasury).toBe(1e6 - 5 * INCOME);
    expect(two.raid).toBe(4);

    const purse = two.gold;
    // Of 1001 gold each of the two survivors keeps 100, which leaves 801 for the treasury, the sum
    // that the report announced. Goods of an unknown name are dropped.
    run('_raidBack', 4, { gold: 1001, goods: { sand: 2, nonsense: 4 }, mats: { scale: 1 } }, 9, 'Foe', false);
    expect(two.gold - purse).toBe(100);
    expect(city.treasury).toBe(1e6 - 5 * INCOME + 801);
    expect(city.goods).toEqual({ sand: 2 });
    expect([two.state, two.raid, three.raid, city.fameBonus]).toEqual(['moving', undefined, undefined, 9]);
    run('_unlock', 8e6);
    expect(one.lock).toBeUndefined();
  });

  it('pays the lord all of the loot where everybody fell, and the log says so at once', () => {
    run('_march', 4, ids(), 'treasury', 'Foe');
    run('_raidRep', 4, ids(), 8e6, true, 'Foe', false, false, '', 1001, []);
    expect(city.log.map(({ msg }) => msg)).toContain('⚔️ Our raid on Foe succeeded! +1,001 gold · 💀 3 lost');
    const { treasury } = city;
    run('_raidBack', 4, { gold: 1001, goods: {}, mats: {} }, 9, 'Foe', false);
    expect(city.treasury - treasury).toBe(1001);
  });

  it('brings home who has turned back, and counts no gold there', () => {
    run('_march', 4, ids(), 'treasury', 'Foe');
    run('_raidBack', 4, { gold: 0, goods: {}, mats: {} }, 0, 'Foe', false);
    expect(city.log.at(-1)?.msg).toMatch(/came home from Foe\.$/);
  });
});

describe('a raid on the city', () => {
  it('robs the treasury up to the cap, kills who fell, and fights the same way each time', () => {
    // The copy must be made before the first raid, which kills heroes and takes gold. Since the
    // same city gives an equal battle, the fight draws on nothing outside the city and its
    // arguments.
    const copy = structuredClone(city);
    const battle = raid({ cap: 20 });
    expect(battle).toMatchObject({ won: true, loot: { gold: 20 * INCOME }, fame: expect.any(Number) });
    expect(city.treasury).toBe(1e6 - 20 * INCOME);
    expect(battle.deadDef).toHaveLength(3);
    expect(city.heroes.every(({ state }) => state === 'dead')).toBe(true);
    expect(city.wall?.hp).toBeLessThan(1000);
    city = copy;
    expect(raid({ cap: 20 })).toEqual(battle);
  });

  it('leaves the city richer when it is beaten back', () => {
    const hero = city.heroes[0];
    if (!hero) throw new Error('no hero');
    hero.hp = heroMaxHp(city, hero) / 2;
    // The raid uses up the call: muster is gone afterwards, though the battle's account still says
    // that it was in force.
    city.muster = 1e9;
    const battle = raid({ attackers: army(12, 40) });
    expect(battle).toMatchObject({ won: false, prize: 20 * INCOME, fame: 0, loot: { gold: 0 } });
    expect(battle.deadAtt).toHaveLength(12);
    expect(city.treasury).toBe(1e6 + 20 * INCOME);
    expect(city.fameBonus).toBe(6);
    expect(hero.hp).toBeLessThanOrEqual(heroMaxHp(city, hero) / 2);
    expect(city.muster).toBeUndefined();
    expect(battle.why).toMatchObject({ muster: true, home: 3 });
  });

  it('says how many heroes it has where a call would have brought more of them', () => {
    // At 900, 900 the heroes are too far off to defend, so home is 0 and all tells of the three
    // who might have come. After a call that hint is left out.
    for (const hero of city.heroes) [hero.x, hero.z] = [900, 900];
    const called = structuredClone(city);
    expect(raid().why).toMatchObject({ home: 0, all: city.heroes.length });
    city = called;
    run('muster', 1200);
    expect(raid().why?.all).toBeUndefined();
  });

  it('is met by the strongest when their lord has called them, though the bell rings after that, and by the nearest when only it has', () => {
    const [best] = city.heroes;
    const near = Array.from({ length: 20 }, () => newHero(city, 10, 'warrior', 'loyal'));
    // Twenty weak heroes stand right at the gate, so whoever is picked by nearness comes from
    // them, and the stronger first hero is met only if strength decides.
    for (const hero of near) [hero.x, hero.z] = gatePoint;
    city.heroes.push(...near);
    run('bell', true);
    const isMet = (): boolean => defenders(city, 6).some(({ id }) => id === best?.id);
    run('_bell');
    expect(isMet()).toBe(false);
    // Nor does the report say that he has called them.
    const rung = structuredClone(city);
    expect(raid().why?.muster).toBe(false);
    city = rung;
    run('muster', 1200);
    run('_bell');
    expect([isMet(), city.log.at(-1)?.k]).toEqual([true, 'war.log.bell']);
  });

  it('brings next to nothing when a few weak heroes are beaten back', () => {
    const battle = raid({ attackers: army(1, 1) });
    expect(battle.won).toBe(false);
    expect(battle.prize).toBeLessThan(INCOME);
    expect(city.fameBonus).toBe(0);
  });

  it('is won by a world boss only when every defender fell', () => {
    // This boss can neither be killed nor kill anybody, so the fight ends undecided, and that
    // counts as held: fame for the city, but no prize. The second boss fells everyone and wins.
    const boss = army(1, 0.001, { hp: 1e12, mon: 'wb' });
    const battle = raid({ attackers: boss, boss: 0.5 });
    expect(battle).toMatchObject({ won: false, fame: 0 });
    expect(battle.prize).toBeUndefined();
    expect(battle.why).toBeUndefined();
    expect(city.fameBonus).toBe(6);
    expect(raid({ attackers: army(1, 1e7, { mon: 'wb', cleave: 5 }), boss: 0.5 }).won).toBe(true);
  });

  it('counts everybody who defends, guards by part of the city', () => {
    city.plots[5] = { type: 'tower', level: 2, revenue: 0, builtAt: 0 };
    const [helper] = army(1, 5);
    const watch = (part: string) => raid({ part, helpers: helper ? [helper] : [], attackers: army(1, 1) });
    const { def, why } = watch('store');
    expect(why).toMatchObject({ home: 3, help: 1, watch: 4, towers: 1, defs: 0 });
    // Three heroes, one helper, four guards and one tower make nine, in that order; so the slice
    // from 4 to 8 holds just the guards.
    expect(def).toHaveLength(9);
    expect(def.slice(4, 8).map(({ cls }) => cls)).toEqual(['warrior', 'warrior', 'ranger', 'warrior']);
    expect(watch('treasury').why?.watch).toBe(12);
  });

  it('rouses more of a full city the more have come, never more than those; a boss meets everybody', () => {
    city.heroes = Array.from({ length: 40 }, () => newHero(city, 30, 'warrior', 'loyal'));
    const full = structuredClone(city);
    // Every count starts from the same full city, or the dead of one raid would be missing in the
    // next. No helpers are sent, so a heroId marks the city's own heroes.
    const met = (hit: Hit): number => {
      city = structuredClone(full);
      return raid(hit).def.filter(({ heroId }) => heroId !== undefined).length;
    };
    const [few = 0, band = 0, rally = 0] = [3, 12, 36].map((n) => met({ attackers: army(n, 1) }));
    expect(few).toBeLessThan(band);
    expect(band).toBeLessThan(12);
    expect(rally).toBeGreaterThan(12);
    expect(met({ attackers: army(1, 1, { mon: 'wb' }), boss: 0.5 })).toBe(40);
  });

  it('meets a hero whose armour wards off harm as one of more health, and leaves him no more of his own', () => {
    city.plots[5] = { type: 'bastion', level: 5, revenue: 0, builtAt: 0 };
    const [hero] = city.heroes;
    if (!hero) throw new Error('no hero');
    const full = heroMaxHp(city, hero);
    hero.hp = full;
    // Armour goes into the battle as added health: a hero who takes 0.8 of the harm would enter
    // with 1.25 times his health. What he loses there has to be scaled back afterwards, or he
    // would come out with too much.
    expect(heroBattleSnapshot(city, hero).hp / full).toBeCloseTo(1 / heroHitTakenMul(city, hero), 2);
    expect(heroHitTakenMul(city, hero)).toBeLessThan(1);
    // One stone of the catapult.
    raid({ attackers: army(1, 1) });
    expect(hero.hp).toBeLessThan(0.9 * full);
    expect(hero.hp).toBeGreaterThan(0.7 * full);
  });

  it('takes finds and boss materials from the store, no gold', () => {
    city.goods = { sand: 10, tome: 1 };
    city.realm = newCity(6, 1);
    city.realm.mats = { scale: 10 };
    const { loot, mul } = raid({ part: 'store' });
    // Three tenths, times the raid's own factor, rounded down: with a factor of 1 that is 3 of 10
    // sand, and of a single tome 0.3, thus none. Boss materials are taken from the realm, where
    // this city keeps them.
    const taken = Math.floor(10 * 0.3 * mul);
    expect(loot.gold).toBe(0);
    expect(city.goods).toEqual({ sand: 10 - taken, tome: 1 });
    expect(city.realm.mats).toEqual({ scale: 10 - taken });
  });

  it('is told with all that it has cost', () => {
    city.goods = { sand: 100 };
    const { loot } = raid({ part: 'bazaar' });
    const line = city.log.find(({ msg }) => msg.includes('Mordane raided'))?.msg;
    expect(line).toContain(`${loot.gold / 1000}K gold`);
    expect(line).toContain(`Hourglass Sand ×${loot.goods['sand']}.`);
  });

  it.each([
    ['storm', 'oil', 1],
    ['storm', 'sortie', -1],
    ['gate', 'sortie', 0],
  ])('%s against %s gives the edge %i', (tactic, route, edge) => {
    const attackers = army(2, 10);
    const { why, att } = raid({ tactic, route, attackers });
    expect(why?.edge).toBe(edge);
    // The edge is counted from the attackers' side: above 0 it lifts their attack over the 10 they
    // came with, at 0 or below it doesn't.
    expect((att[0]?.atk ?? 0) > 10).toBe(edge > 0);
  });

  it.each([
    ['nothing was chosen', null, ['wallbows', 'shieldwall']],
    ['the lord wants none', [], []],
    ['he chose one of the attackers', ['horn', 'prayer'], ['prayer']],
  ])('plays moves when %s', (_, moves, planned) => {
    // The first list holds the attackers' moves, the second the defenders'. Of horn and prayer
    // only prayer is kept, since horn belongs to the attackers.
    expect(raid({ moves }).why?.mv).toEqual([['catapult'], planned]);
  });
});

it.each([
  ['lost', army(12, 1e5), null],
  ['won', army(2, 1), null],
  ['won by a lord who chose himself', army(2, 1), ['wallbows', 'shieldwall']],
])('captains spend nothing on a raid that is %s without them, too', (_, attackers, moves) => {
  city.treasury = 1000;
  const { loot, prize = 0, free } = raid({ attackers, moves });
  expect(free).toBe(moves ? undefined : true);
  // Gold at the start plus the prize, less the loot and what is left, is what the moves cost. With
  // chosen moves it exceeds the 1000 that were there, so the prize has helped to pay.
  const spent = 1000 + prize - loot.gold - city.treasury;
  if (moves) expect(spent).toBeGreaterThan(1000);
  else expect(spent).toBe(0);
  // What was free isn't told as a cost.
  expect(city.log.some(({ k }) => k === 'war.log.moves')).toBe(moves !== null);
});

// At these strengths the captains' moves alone decide: without them the city falls, with them it
// holds. A change to the balance of battle may shift that narrow range, and then 78 and 83 need
// new values.
it.each([
  ['a raid', 0, 78],
  ['a boss', 0.6, 83],
])('the report of %s held off by captains’ moves alone says what they have saved', (_, boss, atk) => {
  const attackers = army(12, atk);
  const before = structuredClone(city);
  const lost = raid({ attackers, boss });
  city = before;
  const held = raid({ attackers, boss, moves: null });
  expect([lost.won, held.won]).toEqual([true, false]);
  expect(held.fee).toBeGreaterThan(0);
  // What was saved is exactly the loot of the same raid on the same city without moves.
  expect(held.saved).toBe(lost.loot.gold);
  expect(city.log.find(({ k }) => k === 'war.log.moves')?.p?.['gold']).toBe(held.fee);
});

it.each([1, 30, 300])('whoever beats off raiders of strength %i has no less gold than before', (atk) => {
  const { won, why } = raid({ attackers: army(1, atk), moves: null });
  expect([won, why?.mv[1].length]).toEqual([false, 2]);
  expect(city.treasury).toBeGreaterThanOrEqual(1e6);
});

it('calls home whoever heeds the bell, when the lord allows it: most go on hunting', () => {
  const out = (wishes: Partial<Hero>): Hero[] =>
    Array.from({ length: 200 }, () => {
      // The wishes are spread last, so a group can replace its place, health or trait; all else is
      // equal. Two hundred in each group keep chance from upsetting the comparisons.
      const hero = newHero(city, 5, 'warrior', 'normal');
      return Object.assign(hero, { x: 150, z: 0, state: 'hunting', zone: 0, hp: heroMaxHp(city, hero) }, wishes);
    });
  const groups = [{ trait: 'loyal' }, { trait: 'brave' }, {}, { x: 500 }, { hp: 1 }, { trait: 'greedy' }] as const;
  const heroes = groups.map(out);
  city.heroes = heroes.flat();
  const came = (): number[] => heroes.map((list) => list.filter(({ x, z }) => insideWalls(x, z)).length);
  run('bell', false);
  run('_bell');
  expect(came()).toEqual([0, 0, 0, 0, 0, 0]);
  run('bell', true);
  run('_bell');
  const [loyal = 0, brave = 0, usual = 0, far = 0, hurt = 0, greedy = 0] = came();
  expect(loyal).toBeGreaterThan(brave);
  expect(brave).toBeGreaterThan(usual);
  expect(usual).toBeLessThan(100);
  expect(Math.min(far, hurt)).toBeGreaterThan(greedy);
  expect(Math.max(far, hurt)).toBeLessThan(usual);
  expect(greedy).toBeGreaterThan(0);
  expect(city.heroes.find(({ x }) => x < 50)).toMatchObject({ state: 'town', path: [], zone: -1 });
  expect(city.muster).toBeGreaterThan(city.time);
  // With everybody outside removed, the bell has nobody left to call, and the log must say so.
  city.heroes = city.heroes.filter(({ x, z }) => insideWalls(x, z));
  run('_bell');
  expect(city.log.at(-1)?.msg).toMatch(/nobody out there/);
});

it('charges for shields and for the alliance, as long as the gold lasts', () => {
  expect(run('_shield', 's2')).toBeNull();
  // Every plain object inherits a constructor, so a bare lookup by name would find something; this
  // kind must be refused like any unknown one.
  expect(run('_shield', 'constructor')).toBe('Invalid command.');
  expect(run('_allyPay', 120, 50, 'found')).toBe(120 * INCOME);
  // 120 times the income went to the alliance, so the shield bought first cost 30 times the
  // income; the refused order cost nothing.
  expect(city.treasury).toBe(1e6 - 150 * INCOME);
  city.treasury = 5;
  expect(run('_shield', 's24')).toContain('Not enough gold');
  expect(run('_allyMats', 'scale', 1)).toContain('Not enough');
});
