import { expect, test } from 'vitest';
import { lerp } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import { fieldPower } from '../../game/battles/resolve';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { defendRaid } from '../../game/defence/raiddefence';
import { bossPower } from '../../game/online/blows';
import { setOut } from '../../game/online/march';
import { ATTACK_TACTICS, DEFENCE_TACTICS, moveSlots, musterHeroes } from '../../game/online/war';
import { stepWorld } from '../../game/step/step';
import type { WarState } from '../../net/records/war';
import { incomingMarches } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { Dangers } from './dangers';
import { raidOdds } from './raidodds';

const NOW = 1_000_000;
const MINUTES = 3;

function live(city: City, minutes: number): City {
  for (let i = 0; i < (60 * minutes) / STEP_DT; i++) stepWorld(city, STEP_DT);
  return city;
}

interface Life {
  readonly castle: number;
  readonly heroes: number;
  readonly raiders: number;
  /** Half of his heroes are on a march of his. */
  readonly half?: boolean;
  readonly called?: boolean;
  /** What his alliance adds. */
  readonly bonus?: number;
  /** A boss of the map comes in place of raiders: however many are at home, all of them meet it. */
  readonly boss?: Fighter;
}

/** One blow takes more than these heroes have, as of those for whom the map's bosses are made. */
const GOLEM: Fighter = { name: 'Golem', cls: 'warrior', level: 60, mon: 'wb', hp: 1e6, atk: 1e4, cd: 2, cleave: 2 };
const WYRM: Fighter = { ...GOLEM, atk: 2e4, cleave: 3 };

/** What a lord reads of a raid of such power that is minutes away. */
function read(home: City, { castle, raiders, bonus = 0 }: Life, pw: number, minutes = MINUTES) {
  const march = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home' } as const;
  const marches = [{ ...march, n: raiders, pw, depart: NOW, arrive: NOW + minutes * MINUTE_MS }];
  const war: WarState = { me: 1, now: NOW, marches, mv: { slots: moveSlots(castle), att: [], def: null }, bonus };
  const ui = { home, dangers: new Dangers(), watching: null, serverNow: () => NOW } as unknown as GameUi;
  const [raid] = incomingMarches(war);
  const known = raid && raidOdds(ui, war, raid, 'treasury');
  if (!known) throw new Error('no raid');
  return known;
}

/**
 * Of raids on a city that lives on until they strike: which part of them has won, by the word that its lord had read; last, how much
 * of the gold that he had read the poorest prize has brought.
 */
function playOut(life: Life): number[] {
  const { castle, heroes, raiders, half, called, bonus = 0, boss } = life;
  const draw = mulberry32(heroes);
  const home = newCity(7);
  Object.assign(home.plots[0] ?? {}, { level: castle });
  home.heroes = Array.from({ length: heroes }, (_, i) => newHero(home, 20 + (i % 12)));
  const raid = home.heroes.slice(0, raiders).map((hero) => heroBattleSnapshot(home, hero));
  const party = boss ? [boss] : raid;
  const powerOf = (some: readonly Fighter[]): number => (boss && some[0] ? bossPower(some[0], home) : fieldPower(some));
  const ends: boolean[][] = [[], [], []];
  const prizes: number[] = [];
  const city = live(home, MINUTES);
  if (half) for (const hero of city.heroes.filter((_, i) => i % 2)) setOut(city, hero, 9);
  for (let moment = 0; moment < 6; moment++) {
    if (called) musterHeroes(city, 900);
    const equal = 1e6 / read(city, life, 1e6).times;
    const raids = Array.from({ length: 20 }, () => {
      // How many meet a boss is open: only a weak or a great one leaves no doubt.
      const [least, most] = boss ? [0.1, 2.4] : [0.4, 1.8];
      const mul = (lerp(least, most, draw()) * equal) / powerOf(party);
      // Other bosses are hardier, and strike no softer; their march has tired them all.
      const hp = (boss?.hp ?? 0) * mul ** 2;
      const attackers = boss
        ? [{ ...boss, hp, max: 2 * hp }]
        : party.map((one) => ({ ...one, hp: one.hp * mul, atk: one.atk * mul }));
      const { odds, prize: promised } = read(city, life, powerOf(attackers));
      return { attackers, odds, promised };
    });
    live(city, MINUTES);
    for (const [seed, { attackers, odds, promised }] of raids.entries()) {
      const { won, prize = 0 } = defendRaid(structuredClone(city), {
        foe: 'Kara',
        part: 'treasury',
        attackers,
        seed,
        helpers: [],
        bonus,
        capMinutes: 0,
        hour: 1,
        bossShare: boss ? 0.6 : 0,
        tactic: ATTACK_TACTICS[seed % 3] ?? 'storm',
        route: DEFENCE_TACTICS[Math.floor(3 * draw())] ?? 'gates',
        // No boss plays any.
        attMoves: boss ? [] : ['volley', 'horn'].slice(0, Math.min(moveSlots(castle), seed % 4)),
        defMoves: null,
        engines: [],
      });
      ends[odds]?.push(won);
      if (!won && odds === 0 && !boss) prizes.push(prize / promised);
    }
  }
  return [...ends.map((list) => list.filter(Boolean).length / list.length), Math.min(...prizes)];
}

test.each<[string, Life]>([
  ['who come and go', { castle: 8, heroes: 24, raiders: 10 }],
  ['who come and go, against a few', { castle: 8, heroes: 24, raiders: 3 }],
  ['half of whom are on a march', { castle: 8, heroes: 24, raiders: 10, half: true }],
  ['who were called, and an alliance', { castle: 8, heroes: 24, raiders: 10, called: true, bonus: 0.2 }],
  ['who were called in a smaller city', { castle: 4, heroes: 12, raiders: 6, called: true }],
  ['whom a boss meets', { castle: 8, heroes: 24, raiders: Number.POSITIVE_INFINITY, boss: GOLEM }],
  [
    'of whom a boss may meet nearly all or hardly anybody',
    { castle: 8, heroes: 60, raiders: Number.POSITIVE_INFINITY, boss: WYRM },
  ],
  [
    'who were called before a greater one',
    { castle: 8, heroes: 24, raiders: Number.POSITIVE_INFINITY, boss: WYRM, called: true },
  ],
])('“you’ll hold” and “you’ll be beaten” come true, and “even” is open, for a lord with heroes %s', (_, life) => {
  const [held = 1, even = 0, beaten = 0, prize = 0] = playOut(life);
  expect(held).toBeLessThan(0.1);
  expect(even).toBeGreaterThan(0.1);
  expect(even).toBeLessThan(0.9);
  expect(beaten).toBeGreaterThan(0.9);
  expect(prize).toBeGreaterThanOrEqual(1);
});

test('a call to the wall makes no boss look worse, also where there is hardly anybody to call', () => {
  const life = { castle: 8, heroes: 3, raiders: Number.POSITIVE_INFINITY };
  const home = newCity(7);
  Object.assign(home.plots[0] ?? {}, { level: life.castle });
  home.heroes = Array.from({ length: life.heroes }, (_, i) => newHero(home, 20 + i));
  const equal = 1e6 / read(home, life, 1e6).times;
  const called = structuredClone(home);
  musterHeroes(called, 900);
  const oddsOf = (city: City): number[] => [0.5, 0.75, 1, 1.5].map((mul) => read(city, life, mul * equal).odds);
  expect(oddsOf(home)).toEqual([0, 0, 1, 2]);
  expect(oddsOf(called)).toEqual([0, 0, 1, 2]);
});

/** A city that has earned something for half an hour, and a party of its own heroes that comes for it. */
function grown(life: Life) {
  const home = newCity(7);
  Object.assign(home.plots[0] ?? {}, { level: life.castle });
  home.heroes = Array.from({ length: life.heroes }, (_, i) => newHero(home, 20 + i));
  const attackers = home.heroes.slice(0, life.raiders).map((hero) => heroBattleSnapshot(home, hero));
  return { home: live(home, 35), attackers };
}

const prizeOf = (home: City, attackers: Fighter[]): number | undefined =>
  defendRaid(home, {
    foe: 'Kara',
    part: 'treasury',
    attackers,
    seed: 1,
    helpers: [],
    bonus: 0,
    bossShare: 0,
    capMinutes: 0,
    hour: 1,
    tactic: 'storm',
    route: 'gates',
    attMoves: [],
    defMoves: null,
    engines: [],
  }).prize;

test('the prize that he reads comes, also where his heroes have earned nothing since he called them', () => {
  const life = { castle: 4, heroes: 12, raiders: 6 };
  const { home, attackers } = grown(life);
  const [near = 0, far] = [17, 60].map((minutes) => read(home, life, fieldPower(attackers), minutes).prize);
  expect([near > 0, far]).toEqual([true, 0]);
  musterHeroes(home, 20 * 60);
  expect(prizeOf(live(home, 17), attackers)).toBeGreaterThanOrEqual(near);
});

test('heroes whom he calls home in the last minute make the prize no smaller than he has read', () => {
  const life = { castle: 4, heroes: 12, raiders: 2 };
  const { home, attackers } = grown(life);
  const out = structuredClone(home);
  for (const hero of out.heroes) hero.x = 500;
  for (const hero of home.heroes) Object.assign(hero, { x: 0, z: 0 });
  const { prize } = read(out, life, fieldPower(attackers), 0.9);
  expect(prize).toBeGreaterThan(0);
  musterHeroes(home, 60);
  expect(prizeOf(home, attackers)).toBeGreaterThanOrEqual(prize);
});

test('what help on its way is worth counts at once', () => {
  const home = newCity(7);
  Object.assign(home.plots[0] ?? {}, { level: 8 });
  home.heroes = Array.from({ length: 12 }, () => newHero(home, 20));
  const road = { id: 1, state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', n: 6, depart: NOW } as const;
  const raid = { ...road, kind: 'raid', pw: 40_000, arrive: NOW + 9 * MINUTE_MS } as const;
  const war: WarState = { me: 1, now: NOW, marches: [raid] };
  const ui = { home, dangers: new Dangers(), watching: null, serverNow: () => NOW } as unknown as GameUi;
  const timesOf = (more: WarState['marches']): number => {
    const all = { ...war, marches: [raid, ...more] };
    const [one] = incomingMarches(all);
    return (one && raidOdds(ui, all, one, 'treasury'))?.times ?? 0;
  };
  const help = { ...road, id: 3, from: 5, kind: 'help', pw: 400_000, arrive: NOW + 6 * MINUTE_MS } as const;
  const alone = timesOf([]);
  expect(timesOf([{ ...help, arrive: NOW + 10 * MINUTE_MS }])).toBe(alone);
  expect(timesOf([help])).toBeLessThan(alone / 2);
});
