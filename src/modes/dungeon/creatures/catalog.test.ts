/*
 * Builds the catalog's creatures, drives each one through five kinds of moment at five amounts,
 * and checks that no bone gets a non-finite matrix or strays too far from the origin. State is
 * written straight into the creature and posed with a zero time step. Attack hit times and the
 * lookup of an inherited object key are checked too.
 */
import { expect, it } from 'vitest';
import { CREATURES } from './catalog';
import { type Creature, createCreature } from './creature';

/** Every moment that a pose has to stand: [what runs, steps of a quarter of it]. */
const MOMENTS = ['walk', 'atk0', 'atk1', 'hit', 'dead'] as const;

function show(creature: Creature, moment: (typeof MOMENTS)[number], amount: number): void {
  const { state } = creature;
  // Clears what the last moment left, since one creature serves them all.
  Object.assign(state, { walk: 0, atk: 0, hit: 0, dead: 0, alert: amount });
  if (moment === 'walk') Object.assign(state, { walk: 1, phase: amount * Math.PI * 2 });
  else if (moment === 'atk0' || moment === 'atk1') Object.assign(state, { atk: amount, atkKind: Number(moment[3]) });
  else state[moment] = amount;
  creature.update(0);
  creature.object.updateMatrixWorld(true);
}

it('holds creatures that keep their shape in every moment', () => {
  for (const [id, def] of CREATURES) {
    const creature = createCreature(id);
    for (const moment of MOMENTS) {
      for (const amount of [0.01, 0.25, 0.5, 0.75, 1]) {
        show(creature, moment, amount);
        for (const bone of Object.values(creature.bones)) {
          // Column-major, so elements 12, 13 and 14 are the bone's place in the world.
          const place = bone.matrixWorld.elements;
          expect(place.every(Number.isFinite), `${id}: ${bone.name} in ${moment} ${amount}`).toBe(true);
          // Nothing flies farther than the space it is drawn in.
          expect(Math.hypot(place[12], place[13], place[14]), `${id}: ${bone.name}`).toBeLessThan(def.height * 4 + 4);
        }
      }
    }
    for (const { duration, hitAt, name } of def.attacks) expect(hitAt, `${id}: ${name}`).toBeLessThan(duration);
    creature.dispose();
  }
});

it('refuses a name that only objects have', () => {
  expect(() => createCreature('constructor')).toThrow('Bilinmeyen yaratık: constructor');
});
