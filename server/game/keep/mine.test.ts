import { expect, test } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { DIG_SHIFT_MS } from '../../../src/game/keep/dig';
import type { KeepDesk } from './desk';
import { openMines } from './mine';

/** One of the keeps has an owner, whose heroes dig. */
function idleWar(shifts: readonly { readonly hero: number }[] = []) {
  const mine = () => ({ ore: {}, shifts, limits: {} });
  const keep = (owner: number) => ({ owner, weeks: 0, lv: [0, 0, 0, 0, 0] });
  return { state: 'idle', keeps: [keep(1), keep(0)], mines: [mine(), { ...mine(), shifts: [] }] };
}

test('whoever has dug to the end of his shift goes home to his own lord, and the others dig on', () => {
  const now = Date.now();
  const shift = (lord: number, hero: number, left: number) => ({ lord, hero, level: 9, from: 0, until: now + left });
  const shifts = [shift(7, 1, -1), shift(8, 1, 5), shift(7, 2, 5), shift(8, 3, -1), shift(8, 4, 0)];
  const war = idleWar(shifts);
  const home: unknown[] = [];
  const play = {
    owed: () => (lord: number, heroes: readonly number[]) => void home.push([lord, heroes]),
    towns: { onKept: [] },
    playing: () => new Set(),
    accounts: { byId: () => ({}) },
  };
  const desk = { play, members: { of: () => ({ ally: 1 }) }, war: () => war, realm: () => [] };
  const change = (work: (siege: object) => unknown) => work({ war, now });
  openMines({ ...desk, change } as unknown as KeepDesk).tick(now);
  expect(home).toEqual([
    [7, [1]],
    [8, [3, 4]],
  ]);
  expect(war.mines[0]?.shifts.map(({ hero }) => hero)).toEqual([1, 2]);
});

test('heroes weigh the notice while their lord is away, too, though his city is asked less often', async () => {
  const war = idleWar();
  const [playing, away, alone] = [7, 8, 9];
  const asked: number[] = [];
  const ends: number[] = [];
  const play = {
    owed: () => () => {},
    towns: { onKept: [] },
    playing: () => new Set([playing]),
    // His line has broken: his city is left to him.
    isAlone: (lord: number) => lord === alone,
    async ask(lord: number, _w: number, _order: string, { time }: { time: number }) {
      asked.push(lord);
      ends.push(time);
      return [];
    },
  };
  const lord = (id: number) => ({ id, ally: 1, card: { name: '', lands: { wage: 100, diggers: [] } } });
  const realm = () => [lord(playing), lord(away), lord(alone)];
  const desk = { play, tokens: {}, members: {}, war: () => war, realm } as unknown as KeepDesk;
  const { tick } = openMines(desk);
  const now = Date.now();
  const askedAfter = async (minutes: number): Promise<number[]> => {
    asked.length = 0;
    tick(now + minutes * MINUTE_MS);
    await new Promise(setImmediate);
    return [...asked];
  };
  expect(await askedAfter(0)).toEqual([playing, away]);
  // Each city reckons without them until their shift ends.
  expect(Math.min(...ends)).toBeGreaterThanOrEqual(now + DIG_SHIFT_MS);
  expect(await askedAfter(5)).toEqual([]);
  expect(await askedAfter(10)).toEqual([playing]);
  expect(await askedAfter(HOUR_MS / MINUTE_MS)).toEqual([playing, away]);
});
