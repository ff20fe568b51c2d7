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
import type { CubeRealmView, HeroFigure, PhaseMoment } from './types';

vi.mock('./hud', () => ({
  feed: (view: CubeRealmView & { news: string[] }, line: string) => view.news.push(line),
  banner: () => {},
}));

const [DAY, NIGHT] = [40, 49];

function resultOf({ tv }: HeroFigure): CubeTeamResult {
  if (!tv.ph) throw new Error('no round');
  return tv.ph;
}

function play(view: CubeRealmView, from: number, to: number, night: boolean, each = (_t: number): void => {}): void {
  watch(view, from, to, (t, dt) => {
    stepMobs(view, t, view.jump, night);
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
    const [fig] = view.heroes;
    if (!fig) throw new Error('nobody');
    for (const { ph } of view.towers) if (ph) ph.fall = [];
    resultOf(fig).fall = [fig.id];
    play(view, 10, 10, true);
    const at = fig.fallU * PHASE_SECONDS;
    play(view, at - 1, at - 0.1, true);
    expect([fig.downT, seated(fig), news.length]).toEqual([0, false, 0]);
    play(view, at - 0.1, at + 3, true);
    expect([fig.downT, news.length]).toEqual([1, 1]);
    play(view, at + 3.9, at + 5, true);
    expect([fig.downT, seated(fig)]).toEqual([0, true]);
  });

  it('climb up to build, and stand there at once for whoever looks in later', () => {
    const [view, late] = [islandAt(DAY), islandAt(DAY)];
    const builder = ({ heroes }: CubeRealmView) => heroes.find((fig) => fig.j === 0 && fig.tv.stand.length > 0);
    const [fig, other] = [builder(view), builder(late)];
    if (!fig || !other) throw new Error('no tower to stand on');
    for (const one of [fig, other]) resultOf(one).jobs[0] = JOB.build;
    const heights: number[] = [];
    view.prevT = 5;
    play(late, 200, 200, false);
    watch(view, 0, 120, (t, dt) => {
      view.jump = false;
      stepHeroes(view, dt, t / PHASE_SECONDS, false, true);
      heights.push(fig.y);
    });
    expect(heights[0]).toBeLessThan(0.5);
    expect(heights.every((y, i) => Math.abs(y - (heights[i - 1] ?? y)) < 0.6)).toBe(true);
    expect([fig.lv, fig.x, fig.y, fig.z]).toEqual([1, ...[other.x, other.y, other.z].map((v) => expect.closeTo(v, 0))]);
  });

  it('bring each load to its pile when the pile grows', () => {
    const view = islandAt(DAY);
    const moment = { c: view.run?.cur, i: DAY, night: false, running: true } as PhaseMoment;
    for (const tv of view.towers) planFor(view, tv, moment);
    let loads = 0;
    for (const fig of view.heroes) {
      const trip = fig.ci < 0 ? undefined : fig.tv.plan?.trips[fig.ci]?.[0];
      if (!trip) continue;
      const at = trip.at * PHASE_SECONDS;
      play(view, Math.max(0, at - 3), at - 0.1, false);
      expect(fig.carry.visible).toBe(true);
      play(view, at - 0.1, at + 0.4, false);
      expect([fig.carry.visible, Math.hypot(fig.x - fig.ps[0], fig.z - fig.ps[1]) < 0.5]).toEqual([false, true]);
      loads++;
    }
    expect(loads).toBeGreaterThan(0);
  });

  it('meet the creatures of the night, from the tower or face to face', () => {
    const shown: Shown = {};
    const view = islandAt(NIGHT, shown);
    planMobs(view, view.run?.cur ?? null);
    const first = view.mobs.find(({ role, fly }) => role === 0 && !fly);
    if (!first) throw new Error('no creature');
    let near = false;
    let thrown = 0;
    play(view, first.t1 - 12, first.t2 - 0.1, true, () => {
      near ||= view.heroes.some(({ ranged, foe, x, z }) => !ranged && foe && Math.hypot(foe.cx - x, foe.cz - z) < 2);
      thrown = Math.max(thrown, view.throws.length);
    });
    expect([near, thrown > 0, (shown.burst ?? 0) > 0]).toEqual([true, true, true]);
    expect(view.heroes.every(({ foe }) => !foe || foe.n > 0)).toBe(true);
  });
});
