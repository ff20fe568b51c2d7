/*
 * Feeds showAttack and showGuardShot a view made of plain objects and checks whose swing starts
 * and where shots begin. Both drawing paths stay simple: `basic` returns false, so shots fall
 * through to the plain pool, and its array is what the tests read.
 */
import { expect, test } from 'vitest';
import type { EventOf } from '../../core/types/events';
import type { CityView } from '../city';
import { showAttack, showGuardShot } from './attacks';

/** A hero at 0, 0 with his hired sword or drone, and two of the guard, who have left their posts for the gate. */
function scene(d: boolean) {
  const merc = { x: 1, z: 1, y: d ? 2.4 : 0, swing: 0, d };
  const hero = { id: 7, cls: 'mage', x: 0, z: 0, swing: 0, mu: undefined as number | undefined, merc };
  const guards = [1, 2].map((z) => ({ x: 48, z, y: 0, swing: 0, d: false }));
  const shots: { from: { x: number; y: number; z: number } }[] = [];
  const view = {
    people: { heroes: new Map([[7, hero]]), guards },
    beasts: { shown: [] },
    mechs: null,
    time: 3,
    gRate: 1,
    fx: { flying: { pjData: shots } },
    skfx: { basic: () => false },
    fxLow: false,
    // Delayed strokes are dropped, so a melee blow leaves no drawing behind here, just the swing.
    after: () => {},
  } as unknown as CityView;
  return { view, hero, merc, guards, shots };
}

/**
 * Without `by` no hero is looked up, which is what the watchtower and the rival rely on, though
 * both strike from the hero's own place.
 */
const BLOW = { t: 'atk', x: 0, z: 0, y: 0.9, tx: 5, tz: 0 } as const;

test.each<
  readonly [who: string, drone: boolean, event: EventOf<'atk'>, swings: readonly [hero: boolean, hired: boolean]]
>([
  ['a hero', false, { ...BLOW, kind: 'melee', by: 7 }, [true, false]],
  ['his hired sword', false, { ...BLOW, kind: 'melee', by: 7, hired: true }, [false, true]],
  ['his drone', true, { ...BLOW, kind: 'ranged', by: 7, hired: true }, [false, true]],
  ['the watchtower behind him', false, { ...BLOW, kind: 'tower' }, [false, false]],
  ['a rival beside him', false, { ...BLOW, kind: 'melee' }, [false, false]],
])('who strikes is who moves: %s', (_who, drone, event, swings) => {
  const { view, hero, merc, shots } = scene(drone);
  showAttack(view, event, true, false);
  // A melee blow sets mu to 0 and leaves swing alone, while a shot sets swing to 1; either counts
  // as moving.
  expect([hero.swing > 0 || hero.mu !== undefined, merc.swing > 0]).toEqual(swings);
  if (drone) expect(shots.map(({ from }) => from.y)).toEqual([merc.y]);
});

test('a guard shoots from where he has run to', () => {
  const { view, guards, shots } = scene(false);
  // The event's own x of -50 must not show up: index 1 picks the second guard, and the shot has to
  // start at his 48, 2.
  showGuardShot(view, { t: 'guard', i: 1, x: -50, z: 0, tx: 60, tz: 0 }, true);
  expect([guards.map(({ swing }) => swing), shots.map(({ from }) => [from.x, from.z])]).toEqual([[0, 1], [[48, 2]]]);
});
