import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { CubeEventRecord } from '../../core/types/cube';
import type { News, Told } from '../../core/types/news';
import { blankCube, CUBE_KING_NIGHTS, CUBE_PHASES, CUBE_WEEK_PHASES, cubePhaseStart } from '../../game/cube/record';
import { newDesk, putDown } from '../../game/news/desk';
import { spokenNews } from '../../game/news/spokennews';
import type { Shell } from '../context';
import { cubeFx, tellCubeEnd } from './cubefx';

const EVENT = 40;
const CLOSED = cubePhaseStart(EVENT * CUBE_WEEK_PHASES + CUBE_PHASES);
const HOUR = 3_600_000;

const record: CubeEventRecord = {
  e: EVENT,
  pts: 900,
  kills: 30,
  best: 21,
  boss: 1,
  bp: 0.4,
  nis: 24,
  gold: 198_000,
  xp: 1200,
  heroes: 4,
  teams: [{ names: ['Ece', 'Can'], fl: 21, pts: 900, id: 1, f: 20 }],
};

function lord(name: string, now: number, last: CubeEventRecord[] = [record]): { shell: Shell; desk: () => News[] } {
  const desk = newDesk();
  const root = newCity(5);
  root.kup = { ...blankCube(), last };
  const ui = {
    tell: (news: Told) => putDown(desk, spokenNews(news), 0),
    windows: { cube: { top: async () => ({ me: { rank: 2 } }) } },
  };
  const session = { serverNow: () => now, flush: async () => {} };
  return { shell: { root, name, session, ui } as unknown as Shell, desk: () => desk.list };
}

test('how a round has ended is told once, also to whoever comes back hours later', async () => {
  const { shell, desk } = lord('Ada', CLOSED + 90 * HOUR);
  await tellCubeEnd(shell);
  await tellCubeEnd(shell);
  expect(desk()).toHaveLength(1);
  expect(desk()[0]).toMatchObject({ rank: 'moment', gains: [{ text: '+24 Cube Medals' }] });
  expect(desk()[0]?.rows?.slice(0, 2)).toEqual([
    ['Place among all cities so far', '#2'],
    ['🥇 Ece, Can', '🧱 21 floors'],
  ]);

  // Whoever comes on Saturdays only finds the next one open, and its table.
  const late = lord('Efe', CLOSED + 150 * HOUR);
  await tellCubeEnd(late.shell);
  expect(late.desk()[0]?.rows?.[0]?.[0]).toBe('🥇 Ece, Can');

  for (const other of [
    lord('Bora', CLOSED + 170 * HOUR),
    lord('Cem', CLOSED, []),
    lord('Dila', CLOSED, [{ ...record, heroes: 0 }]),
  ]) {
    await tellCubeEnd(other.shell);
    expect(other.desk()).toEqual([]);
  }
});

test('that a night begins is no news any more once it is over', () => {
  const phase = EVENT * CUBE_WEEK_PHASES + 1;
  const { shell, desk } = lord('Ada', cubePhaseStart(phase) + 1);
  cubeFx({ shell, city: shell.root, here: true, quiet: false }, { t: 'kup', k: 'night', i: 1 });
  expect(desk()).toMatchObject([{ until: cubePhaseStart(phase + 1) }]);
});

test('a lord hears that the Square King has come, and that he has fallen', () => {
  const night = CUBE_KING_NIGHTS[0] ?? 0;
  for (const [i, n, text] of [
    [night, 5000, /landed/],
    [undefined, 0, /fallen/],
  ] as const) {
    const { shell, desk } = lord('Ada', cubePhaseStart(EVENT * CUBE_WEEK_PHASES + night) + 1);
    cubeFx({ shell, city: shell.root, here: false, quiet: true }, { t: 'kup', k: 'boss', n, ...(i && { i }) });
    expect(desk()).toMatchObject([{ text: expect.stringMatching(text) }]);
  }
});
