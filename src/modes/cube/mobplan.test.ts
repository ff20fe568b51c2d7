import { describe, expect, it } from 'vitest';
import { PHASE_SECONDS } from './marks';
import { MOB_END, planMobs, walkK } from './mobplan';
import { islandAt } from './testnight';
import type { CubeRealmView } from './types';

const round = (view: CubeRealmView) => {
  const cur = view.run?.cur;
  if (!cur) throw new Error('no round');
  return cur;
};

describe('the creatures of a night', () => {
  it('are as many as the rules counted, end as they say, and do so alike everywhere', () => {
    for (const phase of [1, 21, 49]) {
      const [view, other] = [islandAt(phase), islandAt(phase)];
      for (const one of [view, other]) planMobs(one, round(one));
      expect(other.mobs).toEqual(view.mobs);
      for (const result of round(view).t) {
        const tv = view.towers.find(({ id }) => id === result.id);
        const own = view.mobs.filter(({ k }) => k === tv?.k);
        const ending = (role: number) => own.filter((mob) => mob.role === role).length;
        expect(own).toHaveLength(result.kills);
        expect(ending(MOB_END.spike)).toBeLessThanOrEqual(result.ab ?? 0);
        expect(ending(MOB_END.turret)).toBe(Math.min(result.kills, Math.round(result.tk ?? 0)));
      }
      for (const mob of view.mobs) {
        expect(mob.t2).toBeLessThan(PHASE_SECONDS);
        expect(walkK(mob, mob.t0)).toBe(0);
        expect(walkK(mob, mob.t1 + 0.001)).toBeCloseTo(1, 3);
        expect(mob.fly && mob.role === MOB_END.spike).toBe(false);
      }
    }
  });

  it('run into the spikes that stand, the outermost first, and walk slowly in the light of torches', () => {
    const view = islandAt(1);
    const [tv] = view.towers;
    const [result] = round(view).t;
    if (!tv || !result) throw new Error('no team');
    Object.assign(tv.team, { df: [0, 1, 1], dk: 3 });
    Object.assign(result, { kills: 30, ab: 9, tk: 0 });
    planMobs(view, round(view));
    const own = view.mobs.filter(({ k }) => k === tv.k);
    const caught = own.filter(({ role }) => role === MOB_END.spike).sort((a, b) => a.t1 - b.t1);
    expect(caught.map(({ blk }) => blk).sort()).toEqual([0, 1, 2]);
    expect(tv.blkT.slice(0, 4).map(Number.isFinite)).toEqual([true, true, true, false]);
    for (const mob of own) expect(mob.slow).toBe(mob.fly ? 1 : 0.6);
  });

  it('are too many to be true in a damaged record, and the page goes on', () => {
    const view = islandAt(1);
    for (const result of round(view).t) Object.assign(result, { kills: 1e9, ab: -3, tk: Number.NaN });
    planMobs(view, round(view));
    expect(view.mobs).toHaveLength(2000 * view.towers.length);
  });
});
