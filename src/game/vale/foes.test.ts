/*
 * Tests how mobs, titans and guards behave in a fresh run that is built before each test. Most
 * tests call a single think by hand, so events gather in run.ev and can be counted with told; the
 * bomber's goes through whole steps and collects the events after each one. Setting aggro by hand
 * puts a foe into the fight without a pull.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { bossThink, spawnBoss } from './bosses';
import { dealDamage, pullFoe } from './damage';
import { spawnGuards } from './guards';
import { neutralInput } from './input';
import { levelOf } from './layout';
import { mobThink, spawnMob } from './mobs';
import { newRun } from './newrun';
import { skillSpec } from './spec';
import { heroAt, unitById } from './state';
import { applyStun } from './status';
import { runStep } from './step';
import { PARTY } from './testparty';
import type { HeroUnit, RunEvent, TitanState } from './types';

let run: TitanState;
let hero: HeroUnit;
const told = (kind: RunEvent['k']) => run.ev.filter(({ k }) => k === kind);

beforeEach(() => {
  run = newRun({ seed: 4, diff: 1, party: PARTY });
  const first = heroAt(run, 0);
  if (!first) throw new Error('no hero');
  // Enough health to outlast every blow these tests let fall on him.
  hero = Object.assign(first, { hp: 1e6, maxHp: 1e6 });
});

describe('mobs', () => {
  test('an elite strikes the ground at its third blow and all around its front at its sixth', () => {
    const ogre = spawnMob(run, 'ogre', hero.x, hero.z - 2, 0);
    pullFoe(run, ogre);
    dealDamage(run, hero, ogre, 1, 'melee');
    // Stands for 20 seconds. Only the ogre thinks, so its attack timer is run down by hand; at a
    // cd of 1.9 that leaves room for about ten attacks, enough to reach the ninth.
    for (let i = 0; i < 600; i++) {
      ogre.atkT -= 1 / 30;
      mobThink(run, ogre);
    }
    const casts = told('cast').map((event) => event.k === 'cast' && event.ab);
    expect(casts.slice(0, 3)).toEqual(['mob_slam', 'mob_cone', 'mob_slam']);
    expect(told('swing').length).toBeGreaterThan(casts.length);
  });

  test('a bomber is gone when its blast lands, and the blast lands all the same', () => {
    const bomber = spawnMob(run, 'boom', hero.x, hero.z - 2.5, -1);
    bomber.foe.aggro = 1;
    // With this much health nothing but its own blast can finish it.
    Object.assign(bomber, { hp: 1e6, maxHp: 1e6 });
    const kinds: string[] = [];
    for (let i = 0; i < 60; i++) {
      runStep(run, neutralInput());
      for (const event of run.ev) if (event.k === 'boom' || event.k === 'die') kinds.push(event.k);
    }
    // Sorted because the order does not matter here, only that each event comes exactly once.
    expect(kinds.sort()).toEqual(['boom', 'die']);
  });

  test('a stun takes away the cast and what it had warned of', () => {
    const bomber = spawnMob(run, 'boom', hero.x, hero.z - 2, -1);
    bomber.foe.aggro = 1;
    mobThink(run, bomber);
    expect(run.tele).toHaveLength(1);
    applyStun(run, bomber, 1);
    mobThink(run, bomber);
    expect([run.tele.length, told('interrupt').length]).toEqual([0, 1]);
  });

  test('one dragged too far goes home and is as good as new', () => {
    const mob = spawnMob(run, 'cut', 0, -2, 0);
    // Put into the fighting state by hand, so that the return to 1 at the end can be seen.
    run.encs[0] = { st: 2, ids: [mob.id] };
    // Home now lies 58 away along -z, which is why the mob must first walk that way and is healed
    // only once it stands 1 short of it.
    Object.assign(mob.foe, { aggro: 1, hz: -60 });
    mob.hp = 1;
    mobThink(run, mob);
    expect(mob.mz).toBeLessThan(0);
    Object.assign(mob, { x: 0, z: -59 });
    mobThink(run, mob);
    expect([mob.hp, mob.foe.aggro, run.encs[0]?.st]).toEqual([mob.maxHp, 0, 1]);
  });
});

describe('titans', () => {
  test('one great blow may begin two phases, each with its call', () => {
    const boss = spawnBoss(run, 3);
    boss.foe.aggro = 1;
    // A fifth of its health lies below both phase marks, 0.7 and 0.35, so a single think has to
    // pass the two in order.
    boss.hp = boss.maxHp * 0.2;
    run.ev = [];
    bossThink(run, boss);
    expect(told('phase').map((event) => event.k === 'phase' && event.phase)).toEqual([1, 2]);
    expect(boss.foe.cast?.ab).toBe('void_call');
  });

  test('stuns fill the meter; only a full one brings a titan down', () => {
    const boss = spawnBoss(run, 0);
    boss.foe.aggro = 1;
    applyStun(run, boss, 4);
    bossThink(run, boss);
    expect([boss.st.stun, boss.foe.stg]).toEqual([0, 4]);
    // The first 4 seconds only went into stg. These make 8, enough for a limit such as the giant's
    // 7; the meter then empties instead of keeping the surplus.
    applyStun(run, boss, 4);
    bossThink(run, boss);
    expect([boss.st.stun, boss.foe.stg, told('interrupt').length]).toEqual([3, 0, 1]);
  });
});

test('guards stand in two rows before the way in, with the health they bring', () => {
  const guards = PARTY.map((spec, i) => ({
    spec: { ...spec, sk: [skillSpec('pr_prayer')] },
    u: false,
    hpf: i === 0 ? 0.02 : 1,
  }));
  const passage = newRun({ seed: 4, diff: 1, party: PARTY, map: 'passage', guards, kr: { t: 300 } });
  spawnGuards(passage, 0, passage.encs.length - 1);
  const [melee, ...others] = passage.gs.map(({ id }) => unitById(passage, id));
  if (!melee) throw new Error('no guard');
  // The guard brought 0.02 of his health but starts with 0.05, the least he is given.
  expect(melee.hp / melee.maxHp).toBeCloseTo(0.05);
  const arena = levelOf(passage).arenas[0];
  if (!arena) throw new Error('no arena');
  // Distance from the centre measured towards the way in, positive on that side; dividing by r
  // gives plain units as long as the way in lies on the rim.
  const depth = ({ x, z }: { x: number; z: number }) =>
    ((x - arena.x) * (arena.inX - arena.x) + (z - arena.z) * (arena.inZ - arena.z)) / arena.r;
  expect(depth(melee)).toBeCloseTo(3.5);
  for (const other of others) expect(other && depth(other)).toBeCloseTo(-3.5);
});
