/*
 * Plays short stretches of a day or a night on a test island and checks what the heroes end up
 * doing: falling, building, carrying loads and fighting. The shared helper steps creatures, heroes
 * and throws in turn, and the tests read the figures' fields afterwards. Some tests first
 * overwrite the round's falls or jobs, so that the outcome hangs on one known hero.
 */
import { describe, expect, it, vi } from 'vitest';
import type { CubeTeamResult } from '../../core/types/cube';
import { JOB } from './heroaim';
import { stepHeroes } from './heroes';
import { PHASE_SECONDS } from './marks';
import { planMobs } from './mobplan';
import { stepMobs } from './mobs';
import { planFor } from './planner';
import { stepThrows } from './strokes';
import { islandAt, type Shown, watch } from './testnight';
import type { HeroFigure, PhaseMoment } from './types';
import type { CubeRealmView } from './view';

// The real feed builds DOM lines; here each line lands in the view's own news array, so a test can
// count them.
vi.mock('./hud', () => ({
  feed: (view: CubeRealmView & { news: string[] }, line: string) => view.news.push(line),
  banner: () => {},
}));

const [DAY, NIGHT] = [40, 49];

function resultOf({ tower }: HeroFigure): CubeTeamResult {
  if (!tower.result) throw new Error('no round');
  return tower.result;
}

/**
 * Heroes step after the creatures, whose places they aim at, and before the throws they start.
 * Seconds become a fraction of the phase for stepHeroes.
 */
function play(view: CubeRealmView, from: number, to: number, night: boolean, each = (_t: number): void => {}): void {
  watch(view, from, to, (t, dt) => {
    stepMobs(view, t, view.clock.leapt, night);
    stepHeroes(view, dt, t / PHASE_SECONDS, night, true);
    stepThrows(view, dt);
    each(t);
  });
}

const seated = ({ x, z }: HeroFigure): boolean => Math.abs(Math.hypot(x, z) - 3.9) < 0.01;

describe('the heroes of the island', () => {
  it('fall when the round says so, lie a while, and sit out the night', () => {
    const news: string[] = [];
    const view = islandAt(NIGHT, {}, news);
    const [fig] = view.people.heroes;
    if (!fig) throw new Error('nobody');
    // Clears all other falls, so that one line of news can only be this hero's.
    for (const { result } of view.towers) if (result) result.fall = [];
    resultOf(fig).fall = [fig.id];
    // fallAt stays -1 until a night frame has run, so one is played before it is read.
    play(view, 10, 10, true);
    const at = fig.fallAt * PHASE_SECONDS;
    play(view, at - 1, at - 0.1, true);
    expect([fig.toppled, seated(fig), news.length]).toEqual([0, false, 0]);
    play(view, at - 0.1, at + 3, true);
    expect([fig.toppled, news.length]).toEqual([1, 1]);
    // He lies for 4 seconds, so at 5 he is up and in his seat.
    play(view, at + 3.9, at + 5, true);
    expect([fig.toppled, seated(fig)]).toEqual([0, true]);
  });

  it('climb up to build, and stand there at once for whoever looks in later', () => {
    const [view, late] = [islandAt(DAY), islandAt(DAY)];
    const builder = ({ people: { heroes } }: CubeRealmView) =>
      heroes.find((fig) => fig.place === 0 && fig.tower.stands.length > 0);
    const [fig, other] = [builder(view), builder(late)];
    if (!fig || !other) throw new Error('no tower to stand on');
    for (const one of [fig, other]) resultOf(one).jobs[0] = JOB.build;
    const heights: number[] = [];
    view.clock.before = 5;
    play(late, 200, 200, false);
    watch(view, 0, 120, (t, dt) => {
      view.clock.leapt = false;
      stepHeroes(view, dt, t / PHASE_SECONDS, false, true);
      heights.push(fig.y);
    });
    expect(heights[0]).toBeLessThan(0.5);
    // The first height has no predecessor and is compared with itself; each later one may differ
    // by less than 0.6, which rules out a jump to the top.
    expect(heights.every((y, i) => Math.abs(y - (heights[i - 1] ?? y)) < 0.6)).toBe(true);
    expect([fig.level, fig.x, fig.y, fig.z]).toEqual([
      1,
      ...[other.x, other.y, other.z].map((v) => expect.closeTo(v, 0)),
    ]);
  });

  it('bring each load to its pile when the pile grows', () => {
    const view = islandAt(DAY);
    const moment = { round: view.run?.cur, index: DAY, night: false, running: true } as PhaseMoment;
    for (const tower of view.towers) planFor(view, tower, moment);
    let loads = 0;
    for (const fig of view.people.heroes) {
      // A negative carrier means that the hero brings nothing.
      const trip = fig.carrier < 0 ? undefined : fig.tower.plan?.trips[fig.carrier]?.[0];
      if (!trip) continue;
      const at = trip.at * PHASE_SECONDS;
      play(view, Math.max(0, at - 3), at - 0.1, false);
      expect(fig.load.visible).toBe(true);
      play(view, at - 0.1, at + 0.4, false);
      expect([fig.load.visible, Math.hypot(fig.x - fig.drop[0], fig.z - fig.drop[1]) < 0.5]).toEqual([false, true]);
      loads++;
    }
    // Without this the test would pass if every hero were skipped.
    expect(loads).toBeGreaterThan(0);
  });

  it('meet the creatures of the night, from the tower or face to face', () => {
    const shown: Shown = {};
    const view = islandAt(NIGHT, shown);
    planMobs(view, view.run?.cur ?? null);
    const first = view.night.mobs.find(({ end, flies }) => end === 0 && !flies);
    if (!first) throw new Error('no creature');
    let near = false;
    let thrown = 0;
    play(view, first.arrivesAt - 12, first.diesAt - 0.1, true, () => {
      // Stays true once any melee hero has come within 2 of his foe.
      near ||= view.people.heroes.some(
        ({ ranged, foe, x, z }) => !ranged && foe && Math.hypot(foe.x - x, foe.z - z) < 2,
      );
      thrown = Math.max(thrown, view.people.throws.length);
    });
    expect([near, thrown > 0, (shown.burst ?? 0) > 0]).toEqual([true, true, true]);
    // A foe that a hero still holds must count at least one hunter.
    expect(view.people.heroes.every(({ foe }) => !foe || foe.hunters > 0)).toBe(true);
  });
});
