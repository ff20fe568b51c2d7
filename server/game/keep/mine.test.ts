import { expect, test } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import type { KeepDesk } from './desk';
import { openMines } from './mine';

test('heroes weigh the notice while their lord is away, too, though his city is asked less often', async () => {
  const mine = () => ({ ore: {}, shifts: [], limits: {} });
  const keep = (owner: number) => ({ owner, weeks: 0, lv: [0, 0, 0, 0, 0] });
  const war = { state: 'idle', keeps: [keep(1), keep(0)], mines: [mine(), mine()] };
  const [playing, away] = [7, 8];
  const asked: number[] = [];
  const play = {
    owed: () => () => {},
    towns: { onKept: [] },
    playing: () => new Set([playing]),
    async ask(lord: number) {
      asked.push(lord);
      return [];
    },
  };
  const lord = (id: number) => ({ id, ally: 1, card: { name: '', lands: { wage: 100, diggers: [] } } });
  const realm = () => [lord(playing), lord(away)];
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
  expect(await askedAfter(5)).toEqual([]);
  expect(await askedAfter(10)).toEqual([playing]);
  expect(await askedAfter(HOUR_MS / MINUTE_MS)).toEqual([playing, away]);
});
