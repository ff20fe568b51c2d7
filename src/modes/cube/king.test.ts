/*
 * Plays stretches of a night through stepKing and looks at what is left on the view: the King's
 * place, his phase, his guards and the news. Effects and paintings are replaced by stubs, and both
 * HUD channels write into one list, so the tests can check what was told and in which order.
 * Health and route are set by hand, which fixes when phases change and when he falls.
 */
import { Sprite, Texture } from 'three';
import { describe, expect, it, vi } from 'vitest';
import type { KingRoute } from '../../core/types/cube';
import { CUBE_WEEK_PHASES, cubePhaseStart } from '../../game/cube/record';
import { stepKing } from './king';
import { PHASE_SECONDS } from './marks';
import { readPhase } from './phase';
import { islandAt, watch } from './testnight';
import type { CubeRealmView } from './view';

vi.mock('../../art/combat/beams', () => ({ beam: () => {}, thunder: () => {} }));
vi.mock('../../art/combat/blows', () => ({ ring: () => {}, crack: () => {}, explosion: () => {} }));
vi.mock('./hud', () => {
  const tell = (view: CubeRealmView & { news: string[] }, line: string): void => void view.news.push(line);
  return { feed: tell, banner: tell };
});
vi.mock('./paintings', () => ({ glowTexture: () => new Texture(), crackSprite: () => new Sprite() }));
// Texts come back as their keys, so the expected news does not depend on a language.
vi.mock('../../core/i18n', async (load) => ({ ...(await load<object>()), t: (key: string) => key }));

const FIRST_NIGHT = 67;

interface Night {
  readonly view: CubeRealmView;
  readonly news: string[];
  play(from: number, to: number): void;
}

/** A night with the King whose health and route are given. */
function kingNight(hp: readonly [before: number, after: number], route: Partial<KingRoute>): Night {
  const news: string[] = [];
  const view = islandAt(FIRST_NIGHT, {}, news);
  // Has just the parts of an element that the King's health bar and the view's root are used for.
  const element = () => ({
    hidden: true,
    textContent: '',
    style: {},
    classList: { add() {}, remove() {}, toggle() {} },
  });
  Object.assign(view, { el: element(), hud: { king: element(), kingFill: element(), kingText: element() } });
  const { run } = view;
  if (!run?.boss || !run.cur?.kr) throw new Error('no King');
  // Health before the round sits on the boss, health after it on the round itself.
  Object.assign(run.boss, { hp: hp[0], max: 900 });
  Object.assign(run.cur, { boss: hp[1] });
  Object.assign(run.cur.kr, route);
  // The share is derived from the seconds, so health and movement always belong to the same
  // moment.
  const step = (t: number, dt: number): void =>
    stepKing(view, dt, { seconds: t, share: t / PHASE_SECONDS, king: true, leapt: view.clock.leapt });
  return { view, news, play: (from, to) => watch(view, from, to, step) };
}

describe('the Square King', () => {
  it('is at the same place for whoever watched him come and whoever looks in later', () => {
    const [early, late] = [0, 1].map(() => kingNight([900, 800], { p0: 0, d: [1, 0, 0] }));
    for (const t of [1, 16, 26, 100.5]) {
      // One view has watched the 20 seconds before, the other opens at this very moment.
      early?.play(Math.max(0, t - 20), t);
      late?.play(t, t);
      const [a, b] = [early?.view.king.figure, late?.view.king.figure];
      expect(a?.group.visible).toBe(true);
      // With 0 digits the places may differ by less than half a unit; a missing figure becomes NaN
      // and fails.
      expect([a?.x, a?.z]).toEqual([expect.closeTo(b?.x ?? Number.NaN, 0), expect.closeTo(b?.z ?? Number.NaN, 0)]);
    }
    expect(late?.news).toEqual([]);
  });

  it('is expected on his nights until he has fallen', () => {
    const { view } = kingNight([900, 100], {});
    view.clock.now = cubePhaseStart(CUBE_WEEK_PHASES * 10 + FIRST_NIGHT + 2);
    expect(readPhase(view).king).toBe(true);
    // With no health left the night goes on, but without him.
    Object.assign(view.run?.boss ?? {}, { hp: 0 });
    expect(readPhase(view)).toMatchObject({ night: true, king: false });
  });

  it('goes through his phases with the fight, and each is told once', () => {
    const { view, news, play } = kingNight([900, 100], { p0: 0, d: [0.3, 0.3, 0.4] });
    // The phases change between 341 and 345 and between 683 and 690, so the samples lie close to
    // both sides of each change.
    const shown = [100, 341, 345, 683, 690].map((t) => {
      play(t, t + 0.1);
      return view.king.phase;
    });
    expect(shown).toEqual([0, 0, 1, 1, 2]);
    expect(news).toEqual(['kupv.rage1', 'kupv.f.rage1', 'kupv.rage2', 'kupv.f.rage2']);
    expect(view.king.figure?.crown.visible).toBe(true);
    // At 500 the first rage is well over eight seconds old, so someone who looks in then is told
    // nothing.
    const late = kingNight([900, 100], { p0: 0, d: [0.3, 0.3, 0.4] });
    late.play(500, 501);
    expect(late.news).toEqual([]);
  });

  it('falls once, when the fight that kills him is over, and stays away', () => {
    // He starts in his last phase and only half of the fight is used, so he dies between 560 and
    // 580.
    const { view, news, play } = kingNight([300, 0], { p0: 2, d: [0, 0, 0.5] });
    play(560, 580);
    expect(news).toEqual(['kupv.bossFell', 'kupv.f.bossFell']);
    expect([view.king.phase, view.king.figure?.group.visible, view.king.goldRain]).toEqual([-1, false, null]);
    expect(view.rubble.cubes.length).toBeGreaterThan(100);
    // Later frames of the same night must not let him fall a second time.
    play(1100, 1101);
    expect([news.length, view.king.figure?.group.visible]).toEqual([2, false]);
  });

  it('sends guards in the middle of the fight, and those who were slain do not come home', () => {
    const { view, play } = kingNight([600, 400], { p0: 1, d: [0, 0.5, 0.5] });
    // Only the first tower gets a gk above 0, so only its four guards should go missing.
    for (const [k, result] of (view.run?.cur?.t ?? []).entries()) result.gk = k === 0 ? 1e6 : 0;
    const seen = [5, 40, 565, 580].map((t) => {
      play(t, t + 0.1);
      return view.king.guards?.count ?? 0;
    });
    // None at 5 seconds, four for each tower at 40, the first tower's four missing at 565, and all
    // gone by 580.
    expect(seen).toEqual([0, 4 * view.towers.length, 4 * (view.towers.length - 1), 0]);
  });
});
