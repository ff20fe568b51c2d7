/*
 * Checks the creature runtime and the key tracks against numbers worked out by hand. The catalog
 * is replaced by one small record with three bones and two attacks, whose pose turns the head by a
 * fixed quarter and lifts the body by the clock, so each expected position can be computed. The
 * tests then step a creature through time and read its state, flags and bones. Step sizes matter,
 * since attacks, falls and fades advance by whole updates.
 */
import type { Vector3 } from 'three';
import { describe, expect, it, vi } from 'vitest';
import { boxGeo } from '../../../art/models/shapes/geo';
import { boneGroup } from './bind';
import { Creature } from './creature';
import { defineCreature } from './def';
import { creatureGeometry } from './mesh';
import { keyTrack, type TrackKey } from './track';

const attack = { name: '', hitAt: 0.5, range: 1, damage: 1, area: 1 };

/**
 * The mock's factory is lifted above the imports, so what it refers to has to be hoisted too. It
 * reads `def` only when called, which lets the record be filled in below.
 */
const dummy = vi.hoisted(() => ({ def: null as unknown }));
vi.mock('./catalog', () => ({ creatureDef: () => dummy.def }));

dummy.def = defineCreature({
  name: 'Kukla',
  tier: 'normal',
  desc: '',
  color: 0,
  radius: 1,
  height: 2,
  hp: 1,
  speed: 2,
  stride: 3,
  death: 1.6,
  attacks: [
    { ...attack, duration: 1.5 },
    { ...attack, duration: 1 },
  ],
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 1, 0]],
    ['bas', 'govde', [0, 2, 0.5]],
  ],
  build: () => [
    boneGroup('govde', { geo: boxGeo(1, 1, 1), color: 0, pos: [0, 1, 0] }),
    boneGroup('bas', [null, { geo: boxGeo(0.2, 0.2, 0.2), color: 0, pos: [0, 2, 1] }]),
  ],
  pose(bones, { t }) {
    bones.bas.rotation.x = Math.PI / 2;
    bones.govde.position.y += t;
  },
});

const run = (creature: Creature, seconds: number, step = 0.05): void => {
  for (let i = 0; i < Math.round(seconds / step); i++) creature.update(step);
};

describe('a creature', () => {
  it('moves its parts with their bones, each from where it hangs', () => {
    const creature = new Creature('kukla', { phase: 3 });
    creature.object.updateMatrixWorld(true);
    const { body } = creature;
    const nose = body.getVertexPosition(36, body.position.clone());
    const rest = body.position.clone().fromBufferAttribute(body.geometry.getAttribute('position'), 36) as Vector3;
    // The head nods a quarter turn about its pivot, and the body stands 3 higher.
    expect(nose.y).toBeCloseTo(2 + 3 - (rest.z - 0.5));
    expect(nose.z).toBeCloseTo(0.5 + (rest.y - 2));
    expect(creatureGeometry('kukla')).toBe(body.geometry);
    // The clock goes from 3 to 4, so the body stands at 1 + 4. Had the pose not started again from
    // rest, the earlier lift of 3 would still be in it and give 8.
    creature.update(1);
    expect(creature.bones.govde?.position.y).toBe(1 + 4);
  });

  it('plays an attack to its end, and its first one for a wrong number', () => {
    const creature = new Creature('kukla');
    expect(creature.attack(5).duration).toBe(1.5);
    expect([creature.state.atkKind, creature.state.atk > 0]).toEqual([0, true]);
    // Steps of 0.5 in an attack of 1.5 seconds give a third, two thirds, then 1, which ends it and
    // sets the progress back to 0.
    const seen = [0, 1, 2].map(() => {
      creature.update(0.5);
      return [Number(creature.state.atk.toFixed(3)), creature.attacking];
    });
    expect(seen).toEqual([
      [0.333, true],
      [0.667, true],
      [0, false],
    ]);
  });

  it('falls, dissolves, is gone when it said, and can come back', () => {
    const creature = new Creature('kukla');
    const time = creature.die();
    // 1.6 * 0.8 seconds of falling and 0.9 of dissolving make 2.18; a second call gives the same
    // answer.
    expect([time, creature.die()]).toEqual([expect.closeTo(2.18), time]);
    // 25 steps bring the fall to 1.25 / 1.6 = 0.78, just short of the 0.8 where dissolving starts.
    run(creature, 1.25);
    expect(creature.state.fade).toBe(0);
    run(creature, time - 1.25 - 0.1);
    expect([creature.gone, creature.body.castShadow]).toEqual([false, false]);
    run(creature, 0.2);
    expect([creature.gone, creature.object.visible]).toEqual([true, false]);
    creature.revive();
    expect([creature.object.visible, creature.state.fade]).toEqual([true, 1]);
    run(creature, 0.75);
    expect([creature.state.fade, creature.body.castShadow, creature.dying]).toEqual([0, true, false]);
  });
});

it('passes through the keys of a track without going beyond them', () => {
  const keys: TrackKey[] = [
    [0, 0.1],
    [0.4, -0.5, 'yavas'],
    [0.6, 1, 'hizli'],
    [1, 0],
  ];
  expect([-1, 0, 0.4, 0.6, 1, 2].map((t) => keyTrack(t, keys))).toEqual([0.1, 0.1, -0.5, 1, 0, 0]);
  // Slow at the end of the wind-up, fast at the end of the blow.
  expect(keyTrack(0.2, keys)).toBeLessThan(-0.2);
  // A straight line would be at 0.25 here, halfway from -0.5 to 1.
  expect(keyTrack(0.5, keys)).toBeLessThan(0.25);
});
