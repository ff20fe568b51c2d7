import { describe, expect, it, vi } from 'vitest';
import { stepDef } from './defence';
import { PHASE_SECONDS } from './marks';
import { MOB_END, planMobs } from './mobplan';
import { islandAt, type Shown, watch } from './testnight';
import type { CubeRealmView, TowerView } from './types';

vi.mock('./hud', () => {
  const tell = (view: CubeRealmView & { news: string[] }, line: string): void => void view.news.push(line);
  return { feed: tell, banner: tell };
});
vi.mock('../../core/i18n', async (load) => ({ ...(await load<object>()), t: (key: string) => key }));

const [DAY, NIGHT] = [40, 49];

interface Scene {
  readonly view: CubeRealmView;
  readonly tv: TowerView;
  readonly news: string[];
  readonly shown: Shown;
  play(from: number, to: number): void;
}

/** The first tower with defences from `df` to `after`. */
function scene(phase: number, df: number[], after: number[], stock: readonly [before: number, after: number]): Scene {
  const news: string[] = [];
  const shown: Shown = {};
  const view = islandAt(phase, shown, news);
  const [tv] = view.towers;
  if (!tv?.ph) throw new Error('no round');
  view.towers.length = 1;
  Object.assign(tv.team, { df, dk: stock[0] });
  Object.assign(tv.ph, { df: after, dk: stock[1], kills: 30, ab: 3, tk: 4, lost: 0 });
  const round = view.run?.cur ?? null;
  planMobs(view, round);
  const night = phase === NIGHT;
  const play = (from: number, to: number): void =>
    watch(view, from, to, (t, dt) => stepDef(view, dt, t, t / PHASE_SECONDS, round, night, view.jump, false));
  return { view, tv, news, shown, play };
}

describe('the defences of a tower', () => {
  it('show a new level when the day has built it, and tell only those who saw it', () => {
    const { tv, news, play } = scene(DAY, [2, 0, 0], [3, 0, 0], [0, 0]);
    tv.dIn = [0.5, 2, 2];
    play(590, 599);
    expect([tv.dLv[0], tv.tur?.lv, news]).toEqual([2, 2, []]);
    play(599, 601);
    expect([tv.dLv[0], tv.tur?.lv, news]).toEqual([3, 3, ['kupv.f.def', 'kupv.defMax']]);
    const late = scene(DAY, [2, 0, 0], [3, 0, 0], [0, 0]);
    late.tv.dIn = [0.5, 2, 2];
    late.play(700, 701);
    expect([late.tv.tur?.lv, late.news]).toEqual([3, []]);
  });

  it('lose a turret at the end of a bad night', () => {
    const { view, tv, play } = scene(NIGHT, [1, 0, 0], [0, 0, 0], [0, 0]);
    play(1070, 1079);
    expect(tv.tur?.g.parent).toBe(view.scene);
    const turret = tv.tur;
    play(1079, 1081);
    expect([tv.tur, turret?.g.parent]).toEqual([null, null]);
    expect(view.debris.length).toBeGreaterThan(0);
  });

  it('spend a spike for each creature that it catches, and all of them when floors fall', () => {
    const { view, tv, play } = scene(NIGHT, [0, 0, 1], [0, 0, 1], [5, 2]);
    play(0, 1);
    expect(view.spikeMesh.count).toBe(5);
    const caught = view.mobs.filter(({ role }) => role === MOB_END.spike);
    const last = Math.max(...caught.map(({ t2 }) => t2));
    play(last + 1, last + 2);
    expect([caught.length, view.spikeMesh.count]).toEqual([3, 2]);
    if (tv.ph) tv.ph.lost = 2;
    play(1090, 1091);
    expect(view.spikeMesh.count).toBe(0);
  });

  it('shoot down each creature that the round gives to the turret, in time for its end', () => {
    const { view, shown, play } = scene(NIGHT, [2, 0, 0], [2, 0, 0], [0, 0]);
    const shot = view.mobs.filter(({ role }) => role === MOB_END.turret);
    expect(shot).toHaveLength(4);
    for (const { t2 } of shot) {
      const before = shown.projectile ?? 0;
      play(t2 - 1.5, t2);
      expect((shown.projectile ?? 0) - before).toBeGreaterThan(0);
    }
  });
});
