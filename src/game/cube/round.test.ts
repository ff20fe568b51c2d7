/*
 * Plays whole phases through cubeRound with small made-up teams and checks the results against
 * figures worked out by hand. The builders at the top fill in an ordinary hero, team and round, so
 * a test states just what it changes. The seed is fixed unless a test passes its own, which keeps
 * the draws repeatable.
 */
import { describe, expect, it } from 'vitest';
import { cubeRound } from './resolve';
import { cubeKingPhase } from './round';
import type { CubeHeroInput, CubeRoundInput, CubeTeamInput } from './tower';

const hero = (id: number, more: Partial<CubeHeroInput> = {}): CubeHeroInput => ({
  id,
  r: 1,
  w: 0,
  tr: 0,
  rg: 0,
  ...more,
});
/**
 * Ids start at 1 while places start at 0, so mixing up the two would show.
 */
const crew = (n: number, more: Partial<CubeHeroInput> = {}) => Array.from({ length: n }, (_, i) => hero(i + 1, more));
const team = (id: number, more: Partial<CubeTeamInput> = {}): CubeTeamInput => ({
  id,
  fl: 5,
  pr: 0,
  base: 1,
  m: [0, 0, 0, 0, 0],
  dep: 0,
  sh: 0,
  h: crew(4),
  ...more,
});
/**
 * With foc at -1 no job counted from 0 gets the focus bonus. The extra fields are spread last and
 * may override the defaults.
 */
const play = (i: number, t: CubeTeamInput[], more: Partial<CubeRoundInput> = {}, seed = 7) =>
  cubeRound({ i, foc: -1, ward: 0, t, ...more }, seed);

describe('nights', () => {
  it('are clean behind a strong team, which shares exactly 15 points for it', () => {
    const [strong] = play(1, [team(1, { h: crew(3, { r: 1000 }) })]).t;
    expect(strong).toMatchObject({ cl: 1, b1: 1, lost: 0 });
    // Each of the three gets 20 * 0.5 * 1 = 10 for being there; the other terms are 15 for the
    // clean night and 2 for each kill.
    expect(strong?.pts).toBeCloseTo(3 * 10 + 15 + 2 * (strong?.kills ?? 0), 1);
  });

  it('bring down a tower that nobody defends, and throw some of its floors away', () => {
    const [idle] = play(61, [team(1, { fl: 20, h: crew(4, { rest: true }), br: 2, bb: 1 })]).t;
    // One collapse takes ceil(20 * 0.25) = 5 floors. Wages and falls go by the active heroes, and
    // here there are none, hence no points and nobody fallen.
    expect(idle).toMatchObject({ lost: 5, f1: 15, kills: expect.any(Number), jobs: [-1, -1, -1, -1], pts: 0 });
    expect(idle?.fall).toEqual([]);
  });

  it('pay twice under a crimson sky, before the city takes its part', () => {
    const strong = () => [team(1, { h: crew(3, { r: 1000 }) })];
    const plain = play(1, strong());
    const red = play(1, strong(), { rare: 1 });
    expect(red.wave).toBeCloseTo(1.5 * plain.wave, 1);
    // Kills are read from the red night itself, as its larger wave may bring a different number
    // than the plain one.
    expect(red.t[0]?.pts).toBeCloseTo(2 * (3 * 10 + 15 + 2 * (red.t[0]?.kills ?? 0)), 1);
    expect(red.cut).toBeCloseTo(0.2 * (red.t[0]?.pts ?? 0), 1);
  });
});

describe('the Square King', () => {
  // 100 of 900 lies under both of the King's steps, 600 and 300, which goes with the last phase,
  // 2, expected as p0.
  const nearDeath = () =>
    play(71, [team(1, { h: crew(4, { r: 50 }) }), team(2, { fl: 9 })], { boss: 100, bm: 900, kt: 2 });

  it('dies of no more damage than he had health, shared in proportion', () => {
    const { boss, bk, t, kr } = nearDeath();
    expect({ boss, bk }).toEqual({ boss: 0, bk: 1 });
    expect(t.reduce((sum, { bd }) => sum + bd, 0)).toBeCloseTo(100, 2);
    expect(kr).toMatchObject({ t: 2, t2: 1, p0: 2 });
  });

  it('pays the tower that withstands him and not the one that falls', () => {
    const stone = { ward: 5, boss: 5000, bm: 5000 };
    const [held] = play(67, [team(1, { h: crew(4, { r: 50 }) })], stone).t;
    // Same id, seed and crew as above, so the weaker base alone makes the difference.
    const [fell] = play(67, [team(1, { base: 0.1, h: crew(4, { r: 50 }) })], stone).t;
    expect(held?.hd).toBe(1);
    expect(held?.lost).toBe(0);
    expect(fell?.hd).toBeUndefined();
    expect(fell?.lost).toBeGreaterThan(0);
  });

  it('loses his health along the night as the round foresaw', () => {
    const route = { p0: 0, d: [0.5, 0.25, 0.25] };
    const at = (progress: number) => cubeKingPhase(route, 900, 150, 900, progress);
    // The steps of 900 are 600 and 300. Half the night leads from 900 to 600, so a quarter gives
    // 750; the next quarter ends at 300 and the last at 150.
    expect([0, 0.25, 0.5, 0.75, 1].map((progress) => Math.round(at(progress).hp))).toEqual([900, 750, 600, 300, 150]);
    expect([0.1, 0.6, 0.9].map((progress) => at(progress).p)).toEqual([0, 1, 2]);
  });
});

describe('days', () => {
  it('turn stores into floors, never beyond the thirtieth', () => {
    const rich = [9999, 999, 999, 999, 999];
    const built = play(40, [team(1, { m: rich, h: crew(5, { r: 20 }) }), team(2, { fl: 30, m: rich })]).t;
    expect(built[0]?.f1).toBeGreaterThan(5);
    expect(built[0]?.m[0]).toBeLessThan(9999 + 14 * 100);
    expect(built[1]).toMatchObject({ f0: 30, f1: 30 });
    // A tower at the limit keeps no progress, and a progress of 0 is left out of the result.
    expect(built[1]?.p1).toBeUndefined();
  });

  it('let the star fall beside the same team for the same seed', () => {
    const teams = () => [team(1), team(2), team(3)];
    const lucky = (seed: number) => play(4, teams(), { rare: 2 }, seed).t.findIndex(({ sr }) => sr === 1);
    // 5 % 3 is 2, and -1 is read as the unsigned 4294967295, whose remainder is 0.
    expect([0, 1, 2, 5, -1].map(lucky)).toEqual([0, 1, 2, 2, 4294967295 % 3]);
  });

  it("don't depend on the other teams' luck", () => {
    const alone = play(10, [team(2, { fl: 20 })]).t[0];
    // Team 2 now stands second in the list. Its generator is seeded from its id, not its place, so
    // the whole result must match.
    const among = play(10, [team(1, { fl: 25, h: crew(5) }), team(2, { fl: 20 })]).t[1];
    expect(among).toEqual(alone);
  });
});
