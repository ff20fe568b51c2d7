/*
 * Checks how heroes without a leader's hand decide, and how skills come out, on a real run with a
 * fixed seed. Some tests ask one function for its answer, others let `runStep` play for seconds
 * and look at where the party ended up. The shared `run` is made anew before each test, so that
 * changes to units and encounters don't leak.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { addTelegraph } from './areas';
import { fallUnit } from './damage';
import { neutralInput } from './input';
import { spawnMob } from './mobs';
import { newRun } from './newrun';
import { assignRoles, partyContext } from './party';
import { useSkill } from './skills';
import { skillSpec } from './spec';
import { edgeDistance, heroAt } from './state';
import { runStep } from './step';
import { PARTY } from './testparty';
import { heroThink } from './think';
import type { HeroUnit, TitanHeroSpec, TitanState } from './types';

/**
 * Aimed at the party's side, with its middle at z -6; ahead is towards negative z.
 */
const BLOW = { shape: 'circle', x: 0, z: -6, r: 3, dur: 3, dmg: 10, src: -1, hits: 0, kind: 'rift' } as const;
let run: TitanState;
const hero = (slot: number): HeroUnit => {
  const found = heroAt(run, slot);
  if (!found) throw new Error('no hero');
  return found;
};
const begin = (party: readonly TitanHeroSpec[] = PARTY) => {
  run = newRun({ seed: 9, diff: 0, party });
};
beforeEach(() => begin());

// Without a melee class nobody leads. The golem goes before warrior and rogue, and the warrior
// before a rogue in an earlier slot.
test.each([
  [['ranger', 'mage', 'ranger', 'mage'], -1],
  [['warrior', 'rogue', 'golem', 'mage'], 2],
  [['rogue', 'warrior', 'ranger', 'mage'], 1],
])('%j is led into the fight by %i', (classes, tank) => {
  const melee = ['warrior', 'rogue', 'golem'];
  // The role is taken out, so that only class and attack decide.
  begin(
    PARTY.map(({ role: _role, ...spec }, i) => ({
      ...spec,
      cls: classes[i] ?? '',
      attack: melee.includes(classes[i] ?? '') ? 'melee' : 'ranged',
    })),
  );
  expect(assignRoles(run).indexOf('tank')).toBe(tank);
});

describe('the party', () => {
  test('sends as many into a shared blow as it takes, and one to the fallen, the healer first', () => {
    const blow = addTelegraph(run, { ...BLOW, soak: 1 });
    // One metre from the middle of the blow, so he is the one to share it.
    Object.assign(hero(1), { x: 0, z: -5 });
    fallUnit(run, hero(2), undefined);
    const { soak, rev } = partyContext(run);
    expect(soak).toEqual([null, blow, null, null]);
    // Slot 3, the healer, is sent to slot 2.
    expect(rev).toEqual([-1, -1, -1, 2]);
  });

  test('follows its leader without passing him, and stops before warned ground', () => {
    for (let i = 0; i < 240; i++) {
      // Half a stride forward for 240 steps, or 8 seconds.
      runStep(run, { ...neutralInput(), mz: -0.5 });
      for (const slot of [1, 2, 3]) expect(hero(slot).z).toBeGreaterThan(hero(0).z - 0.5);
    }
    expect(hero(3).z).toBeLessThan(hero(0).z + 9);
    const friend = hero(1);
    // The heading of a quarter turn lays the line across the path. Its middle is 2.2 ahead and
    // half its width is 1, so the warned ground begins 1.2 before his feet.
    addTelegraph(run, { ...BLOW, shape: 'line', x: -30, z: friend.z - 2.2, r: 60, w: 1, face: Math.PI / 2, dur: 2 });
    Object.assign(hero(0), { z: friend.z - 10 });
    run.tick++;
    const out = neutralInput();
    // Asked directly, so that his intent can be read before anything moves.
    heroThink(run, friend, out, false);
    expect(out.mz).toBeGreaterThanOrEqual(-0.05);
  });

  test('goes for the foe that its leader has named, also for one who sleeps', () => {
    const foe = spawnMob(run, 'ogre', hero(0).x, hero(0).z - 16, -1);
    for (let i = 0; i < 240; i++) runStep(run, { ...neutralInput(), tgt: foe.id, cmd: 2 });
    expect(foe.hp).toBeLessThan(foe.maxHp);
  });

  // The followers start some 130 m behind, with 40 seconds to arrive. Command 2 matters: under
  // command 0 they would turn back to a leader farther off than `LOST`.
  test('finds round the bends to the great foe that its leader fights far ahead', () => {
    // Cleared encounters open the ways out of the arenas.
    for (const encounter of run.encs) encounter.st = 3;
    Object.assign(hero(0), { x: 0, z: -400 });
    for (const slot of [1, 2, 3]) Object.assign(hero(slot), { x: slot - 24, z: -270 });
    // Huge health and no attack keep the fight from ending before they arrive.
    const foe = Object.assign(spawnMob(run, 'ogre', 0, -404, -1), { hp: 1e9, maxHp: 1e9, atk: 0 });
    for (let i = 0; i < 1200; i++) runStep(run, { ...neutralInput(), tgt: foe.id, cmd: 2 });
    for (const slot of [1, 2, 3]) expect(edgeDistance(hero(slot), foe)).toBeLessThan(hero(slot).range + 1);
  });

  test('left to itself it wins the first two titans on Easy, and nobody dies of it', () => {
    // Stops at the second arena's clearing or after 420 seconds; the next line tells which it was.
    while (run.time < 420 && (run.stats.bossT[1] ?? -1) < 0) runStep(run, { ...neutralInput(), auto: true });
    expect(run.stats.bossT[1]).toBeGreaterThan(0);
    expect(run.wipes).toBe(0);
  });
});

describe('skills', () => {
  // The spec is copied before the skill goes in, because the party's specs are shared between
  // tests.
  const cast = (id: string, slot: number, input = {}) => {
    const caster = hero(slot);
    caster.hero.spec = { ...caster.hero.spec, sk: [skillSpec(id)] };
    return useSkill(run, caster, 0, { ...neutralInput(), ...input });
  };

  test('a volley needs foes, and shoots at as many as there are', () => {
    expect(cast('ra_fan', 1)).toBe(false);
    for (const x of [0, 3]) spawnMob(run, 'cut', x, -6, -1);
    expect(cast('ra_fan', 1)).toBe(true);
    expect(run.shots).toHaveLength(2);
  });

  test('a fighter dashes up to a far foe and strikes on arrival; an aimed blow lands where it was aimed', () => {
    const foe = spawnMob(run, 'ogre', hero(0).x, hero(0).z - 8, -1);
    expect(cast('ro_step', 0, { tgt: foe.id })).toBe(true);
    // The blow waits in `pend` while he dashes, so the foe is still unhurt.
    expect([foe.hp, hero(0).hero.pend?.tgt]).toEqual([foe.maxHp, foe.id]);
    for (let i = 0; i < 12; i++) runStep(run, neutralInput());
    expect(foe.hp).toBeLessThan(foe.maxHp);
    // Emptied so that the search below finds the new cast only.
    run.ev = [];
    expect(cast('ma_fireball', 2, { aim: true, ax: hero(2).x + 50, az: hero(2).z })).toBe(true);
    // Aimed 50 m away, the blow comes down at 12 m in the same direction.
    expect(run.ev.find(({ k }) => k === 'skill')).toMatchObject({ x: hero(2).x + 12, z: hero(2).z });
  });

  test('a heal reaches friends nearby only when it is meant to', () => {
    for (const slot of [1, 3]) hero(slot).hp = 50;
    cast('pr_prayer', 3);
    // A quarter of the friend's own full health is added: with 300 at most, 50 becomes 125.
    expect(hero(1).hp).toBeCloseTo(50 + 0.25 * hero(1).maxHp);
  });
});
