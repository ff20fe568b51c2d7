/*
 * Checks the damage rules on one hero and one foe: what scales a blow, what gear answers it, who
 * falls and whom a foe picks. Most cases call dealDamage directly; the burn needs whole steps of
 * the run, as it bites over time.
 */
import { beforeEach, expect, test } from 'vitest';
import { dealDamage, foeTarget, pullFoe } from './damage';
import { neutralInput } from './input';
import { refreshGear } from './items';
import { spawnMob } from './mobs';
import { newRun } from './newrun';
import { heroAt } from './state';
import { runStep } from './step';
import { PARTY } from './testparty';
import type { FoeUnit, HeroUnit, RunEvent, TitanState } from './types';

let run: TitanState;
let hero: HeroUnit;
let foe: FoeUnit;

// A fresh run for each test, so gear, threat and stats do not carry over. The 1000 health lets the
// foe outlive the blows, and clearing run.ev leaves out the events of the setup.
beforeEach(() => {
  run = newRun({ seed: 3, diff: 1, party: PARTY });
  const first = heroAt(run, 0);
  if (!first) throw new Error('no hero');
  hero = first;
  foe = spawnMob(run, 'cut', 5, 0, -1);
  foe.hp = 1000;
  foe.maxHp = 1000;
  run.ev = [];
});

/**
 * The first letter picks the slot: w is 0, a is 1, the rest 2. Putting on a second armour
 * therefore replaces the first.
 */
function wear(...items: string[]): void {
  for (const it of items) hero.hero.eq[it.startsWith('w') ? 0 : it.startsWith('a') ? 1 : 2] = it;
  refreshGear(hero);
}
const told = <K extends RunEvent['k']>(kind: K) => run.ev.filter((event) => event.k === kind);

// 100 * 1.5 gives 150, and a guard of 0.4 leaves 60 of that. The last blow counts just the 30
// health left, so the stats hold 150 + 60 + 30 = 240. A blow at the dead foe adds no second kill.
test('rage, guard and gear change a blow; what is left of the health bounds it', () => {
  hero.st.rageT = 1;
  hero.st.rageF = 0.5;
  expect(dealDamage(run, hero, foe, 100, 'melee')).toBeCloseTo(150);
  foe.st.guardT = 1;
  foe.st.guardF = 0.4;
  expect(dealDamage(run, hero, foe, 100, 'melee')).toBeCloseTo(60);
  foe.st.guardT = 0;
  foe.hp = 30;
  expect(dealDamage(run, hero, foe, 100, 'melee')).toBe(30);
  expect(run.stats.dmg[0]).toBeCloseTo(240);
  expect(foe.alive).toBe(false);
  expect(dealDamage(run, hero, foe, 100, 'melee')).toBe(0);
  expect(run.stats.kills).toBe(1);
});

test('nothing touches a hero who rolls', () => {
  hero.st.iframe = 0.1;
  expect(dealDamage(run, foe, hero, 100, 'melee')).toBe(0);
  expect(told('miss')).toHaveLength(1);
  expect(hero.hp).toBe(hero.maxHp);
});

// The first blow on a_guard raises the shield and the second is halved. The single 'shield' event
// shows that the second blow did not raise it anew.
test('thorns answer only blows, and a shield rests after it has held', () => {
  wear('a_thorn');
  dealDamage(run, foe, hero, 10, 'ranged');
  expect(foe.hp).toBe(1000);
  const dealt = dealDamage(run, foe, hero, 10, 'melee');
  expect(foe.hp).toBeCloseTo(1000 - dealt * 0.6);
  wear('a_guard');
  dealDamage(run, foe, hero, 10, 'melee');
  const guarded = dealDamage(run, foe, hero, 10, 'melee');
  expect(guarded).toBeCloseTo(10 * (1 - hero.hero.gm.dr) * 0.5);
  expect(told('proc').map((event) => event.k === 'proc' && event.fx)).toEqual(['thorns', 'shield']);
});

test('a phoenix rises once', () => {
  wear('a_phoenix');
  dealDamage(run, foe, hero, 1e6, 'melee');
  expect([hero.hero.down, hero.hp]).toEqual([false, hero.maxHp / 2]);
  // The rise leaves him untouchable for a while; without this reset the second blow would miss.
  hero.st.iframe = 0;
  dealDamage(run, foe, hero, 1e6, 'melee');
  expect([hero.hero.down, hero.hp, run.stats.downs[0]]).toEqual([true, 0, 1]);
});

// The neighbour stands 1 away and takes half, 50. The foe stays at 900, so the splash neither
// returns to it nor spreads again.
test('splash and lightning reach the others, but set off nothing themselves', () => {
  const near = spawnMob(run, 'cut', 6, 0, -1);
  near.hp = 1000;
  wear('w_cleave');
  dealDamage(run, hero, foe, 100, 'melee');
  expect([foe.hp, near.hp]).toEqual([900, 950]);
});

// Without threat the nearest hero wins; 20 damage moves the foe to the archer, and the taunt
// overrides that threat.
test('a foe goes for whoever taunts it, else for whoever hurt it most, else for the nearest', () => {
  expect(foeTarget(run, foe)?.id).toBe(4);
  const archer = heroAt(run, 1);
  dealDamage(run, archer, foe, 20, 'ranged');
  expect(foeTarget(run, foe)?.id).toBe(2);
  foe.st.tauntT = 1;
  foe.st.tauntBy = 3;
  expect(foeTarget(run, foe)?.id).toBe(3);
});

test('a burn bites every half second and ends', () => {
  wear('w_ember');
  pullFoe(run, foe);
  dealDamage(run, hero, foe, 1, 'melee');
  // Moved far off together with its home, so the burn is left to work with nobody near.
  Object.assign(foe, { x: 60, z: 30 });
  Object.assign(foe.foe, { hx: 60, hz: 30 });
  const bites: number[] = [];
  for (let i = 0; i < 150; i++) {
    runStep(run, neutralInput());
    for (const event of run.ev) if (event.k === 'hit' && event.how === 'dot') bites.push(run.tick);
  }
  // Six bites 15 ticks apart make up the burn's 3 seconds. The loop runs on to 150 steps to show
  // that none follows.
  expect(bites).toEqual([15, 30, 45, 60, 75, 90]);
});
