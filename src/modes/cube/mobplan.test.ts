/*
 * Runs planMobs on test nights and holds the plan against the round's own counts. Views come fresh
 * from islandAt, and two of the tests overwrite teams or results first, since planMobs reads its
 * input from the view and writes creatures and spike times back into it.
 */
import { describe, expect, it } from 'vitest';
import { PHASE_SECONDS } from './marks';
import { MOB_END, planMobs, wayShare } from './mobplan';
import { islandAt } from './testnight';
import type { CubeRealmView } from './view';

const round = (view: CubeRealmView) => {
  const cur = view.run?.cur;
  if (!cur) throw new Error('no round');
  return cur;
};

describe('the creatures of a night', () => {
  it('are as many as the rules counted, end as they say, and do so alike everywhere', () => {
    for (const phase of [1, 21, 49]) {
      const [view, other] = [islandAt(phase), islandAt(phase)];
      // Two separate views are planned, so equal lists show that no chance from outside the
      // round's seed gets in.
      for (const one of [view, other]) planMobs(one, round(one));
      expect(other.night.mobs).toEqual(view.night.mobs);
      for (const result of round(view).t) {
        const tower = view.towers.find(({ id }) => id === result.id);
        const own = view.night.mobs.filter(({ tower: k }) => k === tower?.place);
        const ending = (role: number) => own.filter((mob) => mob.end === role).length;
        expect(own).toHaveLength(result.kills);
        // Fewer may be caught than were counted, as flyers pass over the spikes and the stock can
        // run out.
        expect(ending(MOB_END.spike)).toBeLessThanOrEqual(result.ab ?? 0);
        expect(ending(MOB_END.turret)).toBe(Math.min(result.kills, Math.round(result.tk ?? 0)));
      }
      for (const mob of view.night.mobs) {
        expect(mob.diesAt).toBeLessThan(PHASE_SECONDS);
        expect(wayShare(mob, mob.comesAt)).toBe(0);
        expect(wayShare(mob, mob.arrivesAt + 0.001)).toBeCloseTo(1, 3);
        expect(mob.flies && mob.end === MOB_END.spike).toBe(false);
      }
    }
  });

  it('run into the spikes that stand, the outermost first, and walk slowly in the light of torches', () => {
    const view = islandAt(1);
    const [tower] = view.towers;
    const [result] = round(view).t;
    if (!tower || !result) throw new Error('no team');
    Object.assign(tower.team, { df: [0, 1, 1], dk: 3 });
    Object.assign(result, { kills: 30, ab: 9, tk: 0 });
    planMobs(view, round(view));
    const own = view.night.mobs.filter(({ tower: k }) => k === tower.place);
    const caught = own.filter(({ end }) => end === MOB_END.spike).sort((a, b) => a.arrivesAt - b.arrivesAt);
    // Slots are handed out as 2, 1, 0, but the new way to a spike can change who arrives first, so
    // they are compared sorted.
    expect(caught.map(({ spike }) => spike).sort()).toEqual([0, 1, 2]);
    expect(tower.spikeTimes.slice(0, 4).map(Number.isFinite)).toEqual([true, true, true, false]);
    for (const mob of own) expect(mob.slow).toBe(mob.flies ? 1 : 0.6);
  });

  it('are too many to be true in a damaged record, and the page goes on', () => {
    const view = islandAt(1);
    // The kills are capped at 2000 a tower, -3 catches nothing, and NaN ends the turret's loop
    // before its first turn.
    for (const result of round(view).t) Object.assign(result, { kills: 1e9, ab: -3, tk: Number.NaN });
    planMobs(view, round(view));
    expect(view.night.mobs).toHaveLength(2000 * view.towers.length);
  });
});
