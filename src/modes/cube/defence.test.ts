import { describe, expect, it, vi } from 'vitest';
import { CUBE_MAX_FLOORS } from '../../game/cube/record';
import { blueprintFor, SHAPE } from './blueprint';
import { stepDefence } from './defence';
import { PHASE_SECONDS } from './marks';
import { MOB_END, planMobs } from './mobplan';
import { islandAt, type Shown, watch } from './testnight';
import { placeTurret } from './turret';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';

// Calls the projectile callback at once, so each shot shows up in the counter in shown.
vi.mock('../../art/combat/shots', () => ({
  projectile: ({ projectile }: Record<string, () => void>) => projectile?.(),
}));
// Feed and banner write into one list, which lets a test check their order too.
vi.mock('./hud', () => {
  const tell = (view: CubeRealmView & { news: string[] }, line: string): void => void view.news.push(line);
  return { feed: tell, banner: tell };
});
// Returning the key keeps the expected news free of any language.
vi.mock('../../core/i18n', async (load) => ({ ...(await load<object>()), t: (key: string) => key }));

const [DAY, NIGHT] = [40, 49];

interface Scene {
  readonly view: CubeRealmView;
  readonly tower: TowerView;
  readonly news: string[];
  readonly shown: Shown;
  play(from: number, to: number): void;
}

/** The first tower with defences from `df` to `after`, of which the rules say nothing when none is left. */
function scene(
  phase: number,
  df: number[],
  after: number[] | undefined,
  stock: readonly [before: number, after: number],
): Scene {
  const news: string[] = [];
  const shown: Shown = {};
  const view = islandAt(phase, shown, news);
  const [tower] = view.towers;
  if (!tower?.result) throw new Error('no round');
  // With one tower left, the spike count and the news can come from nowhere else.
  view.towers.length = 1;
  Object.assign(tower.team, { df, dk: stock[0] });
  // Set before planMobs runs, so that the plan is made with these numbers.
  Object.assign(tower.result, { df: after, dk: stock[1], kills: 30, ab: 3, tk: 4, lost: 0 });
  const round = view.run?.cur ?? null;
  planMobs(view, round);
  const night = phase === NIGHT;
  const play = (from: number, to: number): void =>
    watch(view, from, to, (t, dt) =>
      stepDefence(view, dt, {
        seconds: t,
        share: t / PHASE_SECONDS,
        round,
        night,
        leapt: view.clock.leapt,
        king: false,
      }),
    );
  return { view, tower, news, shown, play };
}

describe('the defences of a tower', () => {
  it('show a new level when the day has built it, and tell only those who saw it', () => {
    const { tower, news, play } = scene(DAY, [2, 0, 0], [3, 0, 0], [0, 0]);
    // The turret rises at half of the phase, which lies between 599 and 601 seconds. The shares of
    // 2 are never reached.
    tower.defenceAt = [0.5, 2, 2];
    play(590, 599);
    expect([tower.defences[0], tower.turret?.level, news]).toEqual([2, 2, []]);
    play(599, 601);
    expect([tower.defences[0], tower.turret?.level, news]).toEqual([3, 3, ['kupv.f.def', 'kupv.defMax']]);
    // This scene is first watched after the rise, so level 3 must stand at once and without news.
    const late = scene(DAY, [2, 0, 0], [3, 0, 0], [0, 0]);
    late.tower.defenceAt = [0.5, 2, 2];
    late.play(700, 701);
    expect([late.tower.turret?.level, late.news]).toEqual([3, []]);
  });

  it.each(Object.values(SHAPE))('keep the turret of shape %i on its ledge while floors are added', (shape) => {
    const { view, tower } = scene(DAY, [1, 0, 0], [1, 0, 0], [0, 0]);
    Object.assign(tower, { cubes: { ...tower.cubes, blueprint: blueprintFor(shape) } });
    for (const bearing of [0, 1.5, 3, 4.5]) {
      const heights = Array.from({ length: CUBE_MAX_FLOORS }, (_, floor) => {
        placeTurret(view, Object.assign(tower, { bearing, top: floor + 1, turretFloor: -1 }));
        return tower.turretSpot[1];
      });
      // Equal to its sorted copy means that the turret never sinks as floors are added; equal
      // heights may follow one another.
      expect(heights).toEqual([...heights].sort((a, b) => a - b));
    }
  });

  it('lose a turret at the end of a bad night', () => {
    const { view, tower, play } = scene(NIGHT, [1, 0, 0], undefined, [0, 0]);
    play(1070, 1079);
    expect(tower.turret?.group.parent).toBe(view.scene);
    // Kept here, because tower.turret is null once the turret has fallen.
    const turret = tower.turret;
    play(1079, 1081);
    expect([tower.turret, turret?.group.parent]).toEqual([null, null]);
    expect(view.rubble.cubes.length).toBeGreaterThan(0);
  });

  it('spend a spike for each creature that it catches, and all of them when floors fall', () => {
    const { view, tower, play } = scene(NIGHT, [0, 0, 1], [0, 0, 1], [5, 2]);
    play(0, 1);
    expect(view.defence.spikes.count).toBe(5);
    const caught = view.night.mobs.filter(({ end }) => end === MOB_END.spike);
    const last = Math.max(...caught.map(({ diesAt }) => diesAt));
    // A caught spike needs a little over half a second to sink, so the count is taken a second
    // after the last catch.
    play(last + 1, last + 2);
    expect([caught.length, view.defence.spikes.count]).toEqual([3, 2]);
    // Set only now, as the earlier counts need a night without fallen floors.
    if (tower.result) tower.result.lost = 2;
    play(1090, 1091);
    expect(view.defence.spikes.count).toBe(0);
  });

  it('shoot down each creature that the round gives to the turret, in time for its end', () => {
    const { view, shown, play } = scene(NIGHT, [2, 0, 0], [2, 0, 0], [0, 0]);
    const shot = view.night.mobs.filter(({ end }) => end === MOB_END.turret);
    expect(shot).toHaveLength(4);
    for (const { diesAt } of shot) {
      const before = shown.projectile ?? 0;
      // Each window ends with the creature's death, so a shot that comes too late does not count.
      play(diesAt - 1.5, diesAt);
      expect((shown.projectile ?? 0) - before).toBeGreaterThan(0);
    }
  });
});
