/*
 * Sends one nova through showSkill with a handful of invented monsters and reads the struck points
 * from the cast.
 */
import { expect, test } from 'vitest';
import type { HeroCast } from '../../art/combat/hero';
import { SKILL_BY_ID } from '../../core/tables/skills';
import type { CityView } from '../city';
import type { MonsterFigure } from '../types';
import { showSkill } from './skills';

test('a blow is seen to strike whoever falls by it, and spares guests and those who lay there before', () => {
  const [nova] = Object.entries(SKILL_BY_ID).find(([, skill]) => skill?.k === 'nova') ?? [];
  const figure = (x: number, more: object = {}): MonsterFigure =>
    ({ x, z: 0, sc: 1, by: 0, who: {}, ph0: undefined, ...more }) as unknown as MonsterFigure;
  const mons = [figure(0.5), figure(0.6, { who: { peace: true } }), figure(0.7, { ph0: 2 }), figure(0.8, { ph0: 0 })];
  const casts: HeroCast[] = [];
  // push returns the new length, which counts as shown, so the plain drawing that would need
  // view.fx is never reached.
  const view = {
    beasts: { mons: new Map(mons.map((one, id) => [id, one])), gone: [figure(0.9)] },
    skfx: { skill: (cast: HeroCast) => casts.push(cast) },
  } as unknown as CityView;
  showSkill(view, { t: 'skill', id: 1, sk: nova ?? '', x: 0, z: 0, tx: 0, tz: 0 }, undefined);
  // The guest at 0.6 and the one at 0.7 with a ph0 of 2 drop out; a ph0 of 0 still counts, as does
  // the one in gone.
  expect(casts[0]?.hits?.map(({ x }) => x)).toEqual([0.5, 0.8, 0.9]);
});
