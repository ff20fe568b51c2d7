/*
 * Runs the guide over a made-up phase, one look per second, and checks which towers it sends the
 * camera to.
 */
import { expect, it } from 'vitest';
import { Guide, guideCamera } from './guide';
import { planMobs } from './mobplan';
import { islandAt } from './testnight';
import type { PhaseMoment } from './types';

/** The towers that the camera goes to in the first minutes of a phase, unless somebody takes it. */
function towersSeen(phase: number, seconds: number, takenAt = Number.POSITIVE_INFINITY): number[] {
  const view = islandAt(phase);
  Object.assign(view, { guide: new Guide(), eye: { tower: -1 }, hud: { wait: 0 } });
  planMobs(view, view.run?.cur ?? null);
  const moment = { phase, running: true, night: phase % 2 === 1, king: false } as PhaseMoment;
  const seen: number[] = [];
  for (let t = 0; t < seconds; t++) {
    view.time = view.clock.seconds = t;
    view.guide.on = t < takenAt;
    guideCamera(view, moment);
    if (view.cam.goal) seen.push(view.cam.chosen);
    // Clearing the goal makes the next second count only if the guide chooses again.
    view.cam.goal = null;
  }
  return seen;
}

it('shows the tallest tower by day and the fights by night, until the player looks elsewhere', () => {
  const [tallest] = [...islandAt(20).towers].sort((a, b) => b.top - a.top);
  // Seconds 0 and 1 both lie within the opening view of the whole island, so nothing is chosen
  // yet.
  expect(towersSeen(20, 2)).toEqual([]);
  expect(towersSeen(20, 600)).toEqual([tallest?.place]);
  // Taken at second 1, before the guide's first choice, the camera is never sent anywhere.
  expect(towersSeen(20, 600, 1)).toEqual([]);
  expect(new Set(towersSeen(21, 600)).size).toBeGreaterThan(1);
});
