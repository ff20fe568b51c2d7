/*
 * Checks that a strike's hit is held back until the blade lands and keeps the name of its swing,
 * with and without a rush before it. Real event playback, swing start and impact timing run
 * against a stub view, whose queue of waiting hits shows the outcome.
 */
import { expect, test } from 'vitest';
import { levelOf, setLevel } from '../../../game/vale/layout';
import { newRun } from '../../../game/vale/newrun';
import { SKILL_RULES } from '../../../game/vale/numbers';
import { heroAt } from '../../../game/vale/state';
import { PARTY } from '../../../game/vale/testparty';
import type { RunEvent } from '../../../game/vale/types';
import { playEvents } from './events';
import type { HeroFigure } from './herofigure';
import { impactIn, startSwing } from './heropose';
import type { TitanView } from './scene';

const skill = 'wa_lunge';

test.each([
  ['on the spot', 0],
  ['after a rush', SKILL_RULES.dashT],
])('a strike %s is shown as its blade lands, and with its name', (_, dashT) => {
  const run = newRun({ seed: 3, diff: 0, party: PARTY });
  setLevel(levelOf(run));
  const hero = heroAt(run, 0);
  if (hero) hero.dashT = dashT;
  const src = hero?.id;
  const figure = { cls: { attack: 'melee', weapon: 'sword' }, aT: -1, aD: 0, aS: '' } as unknown as HeroFigure;
  // It holds no fx, and pos answers false: a hit shown at once would end early in showHit and
  // leave the queue empty, which fails the match.
  const view = {
    waiting: [],
    cam: { x: 1e4, z: 1e4 },
    time: 0,
    units: {
      attack: (_unit: unknown, ...how: [kind: 'strike', pace: number, colour: number, time: number]) =>
        startSwing(figure, ...how),
      impactIn: () => impactIn(figure),
      styleOf: () => figure.aS,
      hitOf() {},
      pos: () => false,
    },
  } as unknown as TitanView;
  const hit = { k: 'hit', src, dst: 99, dmg: 5, crit: 0, how: `skill:${skill}` } as unknown as RunEvent;
  const cast = { k: 'skill', src, skill, x: 0, z: 0, r: 0 } as unknown as RunEvent;
  // A plain blow of the same frame doesn't cut it short.
  const blow = { k: 'swing', src, dst: 99 } as unknown as RunEvent;
  // Whoever rushes strikes once he is there, everybody else in the same step.
  playEvents(view, run, dashT ? [blow, cast] : [blow, hit, cast]);
  // Moves the swing's clock on by the whole rush without running frames; the hit must still find
  // time left before the impact.
  figure.aT = dashT;
  if (dashT) playEvents(view, run, [hit]);
  expect(view.waiting).toMatchObject([{ swing: 'slam' }]);
});
