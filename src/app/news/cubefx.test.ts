import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { CubeEventRecord } from '../../core/types/cube';
import { blankCube, CUBE_PHASES, CUBE_WEEK_PHASES, cubePhaseStart } from '../../game/cube/record';
import type { Result } from '../../windows/dialogs/result';
import type { Shell } from '../context';
import { tellCubeEnd } from './cubefx';

const EVENT = 40;
const CLOSED = cubePhaseStart(EVENT * CUBE_WEEK_PHASES + CUBE_PHASES);
const HOUR = 3_600_000;

const record: CubeEventRecord = {
  ...{ e: EVENT, pts: 900, kills: 30, best: 21, boss: 1, bp: 0.4, nis: 24, gold: 198_000, xp: 1200, heroes: 4 },
  teams: [{ names: ['Ece', 'Can'], fl: 21, pts: 900, id: 1, f: 20 }],
};

function lord(name: string, now: number, last: CubeEventRecord[] = [record]): { shell: Shell; told: Result[] } {
  const told: Result[] = [];
  const root = newCity(5);
  root.kup = { ...blankCube(), last };
  const ui = { result: (one: Result) => told.push(one), windows: { cube: { top: async () => ({ me: { rank: 2 } }) } } };
  const session = { serverNow: () => now, flush: async () => {} };
  return { shell: { root, name, session, ui } as unknown as Shell, told };
}

test('how a round has ended is told once, also to whoever comes back hours later', async () => {
  const store = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    setItem: (key: string, value: string) => store.set(key, value),
  });
  const { shell, told } = lord('Ada', CLOSED + 90 * HOUR);
  await tellCubeEnd(shell);
  await tellCubeEnd(shell);
  expect(told).toHaveLength(1);
  expect(told[0]).toMatchObject({ won: true, gains: [{ text: '+24 Cube Medals' }] });
  expect(told[0]?.rows?.slice(0, 2)).toEqual([
    ['Place among all cities', '#2'],
    ['🥇 Ece, Can', '🧱 21 floors'],
  ]);

  for (const other of [
    lord('Bora', CLOSED + 150 * HOUR),
    lord('Cem', CLOSED, []),
    lord('Dila', CLOSED, [{ ...record, heroes: 0 }]),
  ]) {
    await tellCubeEnd(other.shell);
    expect(other.told).toEqual([]);
  }
  vi.unstubAllGlobals();
});
