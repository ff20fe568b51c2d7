/*
 * Plays whole dungeon runs from fixed setups and checks that they repeat exactly, wake the camps
 * in order, and end in victory, defeat or timeout as they should. Most cases go through watch,
 * which steps a run to its end and collects the effects, or through runResult, which gives only
 * the outcome. The hazard case instead builds a run, plants one strike by hand and takes a single
 * step.
 */
import { describe, expect, it } from 'vitest';
import { DUNGEONS, dungeonMobCount } from '../../core/tables/dungeons';
import type { RunMember, RunRole, RunSetup } from '../../core/types/dungeon';
import { dungeonRun, dungeonStep, type RunEffect, type RunState, runResult } from './dungeonsim';

/**
 * The overrides are spread last, so a test can replace any default, even one that follows from the
 * role.
 */
const member = (id: number, role: RunRole, more: Partial<RunMember> = {}): RunMember => ({
  id,
  n: `Hero ${id}`,
  c: role === 'heal' ? 'priest' : 'warrior',
  L: 120,
  hp: 1000,
  cd: 1,
  dps: 100,
  rg: role === 'tank' || role === 'melee' ? 1.9 : 6.5,
  sp: 4.2,
  pot: 2,
  role,
  rgn: 0,
  ...more,
});
const TEAM: RunRole[] = ['tank', 'melee', 'range', 'heal', 'buff', 'ward'];
/**
 * A missing or zero lv is left out of the object, so the run falls back to level 1.
 */
const setup = (d: number, seed = 7, more: Partial<RunMember> = {}, lv?: number): RunSetup => ({
  d,
  seed,
  ref: { dps: 100, hp: 1000 },
  team: TEAM.map((role, i) => member(11 + i, role, more)),
  ...(lv ? { lv } : {}),
});

/** Steps a run to its end and keeps its effects. */
function watch(set: RunSetup): { run: RunState; seen: RunEffect[] } {
  const run = dungeonRun(set);
  const seen: RunEffect[] = [];
  while (!run.done) {
    dungeonStep(run);
    // dungeonStep empties run.fx at its start, so the effects have to be collected after every
    // step. The copy is shallow: a and b still point at the live units and show their final state
    // once the run is over.
    seen.push(...run.fx.map((effect) => ({ ...effect })));
  }
  return { run, seen };
}

describe('a dungeon run', () => {
  it.each(DUNGEONS.map(({ id }, d) => [id, d] as const))(
    'through %s is the same however often it is played',
    (_, d) => {
      const set = setup(d, 1234);
      const first = watch(set);
      // The stored setup has been through JSON when the viewer gets it.
      const again = watch(JSON.parse(JSON.stringify(set)));
      expect(again.run).toEqual(first.run);
      expect(JSON.stringify(again.seen)).toBe(JSON.stringify(first.seen));
      const { t, ok, kills, room } = first.run;
      expect(runResult(set)).toMatchObject({ t, ok, kills, room });
      // A neighbouring seed has to end at another time, otherwise the seed would not be steering
      // the run.
      expect(watch({ ...set, seed: 1235 }).run.t).not.toBe(t);
    },
  );

  it('wakes its camps one by one, and its boss calls for help once', () => {
    for (const [d, dungeon] of DUNGEONS.entries()) {
      const { run, seen } = watch(setup(d, 5, { hp: 9000 }));
      expect(seen.flatMap((effect) => (effect.k === 'room' ? effect.n : []))).toEqual([0, 1, 2, 3, 4, 5, 6]);
      expect(seen.filter(({ k }) => k === 'call')).toHaveLength(1);
      expect(run.ok).toBe(true);
      expect(run.kills).toBe(run.mobs.length);
      // Helpers called by the boss are added to run.mobs, so a won run counts more kills than the
      // dungeon's own creatures.
      expect(run.kills).toBeGreaterThan(dungeonMobCount(dungeon));
    }
  });

  it('can be won by a typical team, and hardly where the dungeon has grown to its full power', () => {
    const wins = (lv?: number) => {
      let won = 0;
      // The seed also picks the dungeon, so 60 seeds give ten runs in each of the first six.
      for (let seed = 0; seed < 60; seed++) won += Number(runResult(setup(seed % 6, seed, {}, lv)).ok);
      return won;
    };
    expect(wins()).toBeGreaterThan(45);
    expect(wins(10)).toBeLessThan(30);
  });

  it('is lost when everybody has fallen, and when time runs out', () => {
    const weak = runResult(setup(1, 3, { hp: 40 }));
    expect(weak).toMatchObject({ ok: false, fallen: [11, 12, 13, 14, 15, 16] });
    // Almost no damage against huge health: nobody falls, the first camp is never cleared, and the
    // clock ends the run.
    const idle = runResult(setup(1, 3, { dps: 0.01, hp: 1e7 }));
    expect(idle).toMatchObject({ ok: false, t: 720, fallen: [], room: 0 });
    // Whoever has come to the boss hears how much of him was left.
    const slow = runResult(setup(5, 3, { dps: 30, hp: 9000 }));
    expect([weak.late, slow]).toMatchObject([undefined, { ok: false, room: 6, late: { mob: 'satoBekcisi' } }]);
    expect(slow.late?.left).toBeLessThan(100);
  });

  it('strikes whoever stands in the circle that it has drawn, and nobody well outside of it', () => {
    const hurtAt = (part: number): boolean => {
      const run = dungeonRun(setup(1));
      const [hero] = run.heroes;
      if (!hero) throw new Error('no hero');
      const r = 3;
      // With no time left the strike lands in the very next step. It lies 2.94 or 4.5 from the
      // hero's starting place, against a reach of 3.6 with the margin.
      run.hs = [{ x: hero.x + part * r, z: hero.z, r, t: 0 }];
      dungeonStep(run);
      return run.fx.some((effect) => effect.k === 'zap' && effect.b === hero);
    };
    expect([0.98, 1.5].map(hurtAt)).toEqual([true, false]);
  });

  it('has its healers fight as long as nobody needs them', () => {
    // With this much health nobody drops below the share at which healing begins.
    const { seen } = watch(setup(0, 5, { hp: 1e6 }));
    expect(seen.some(({ k }) => k === 'heal')).toBe(false);
    expect(seen.some((effect) => effect.k === 'hit' && effect.a.hero && effect.a.type === 'priest')).toBe(true);
  });
});
