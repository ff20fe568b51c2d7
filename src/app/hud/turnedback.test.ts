import { expect, test } from 'vitest';
import { spoken } from '../../core/said';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { Told } from '../../core/types/news';
import type { WarState } from '../../net/records/war';
import type { GameUi } from '../gameui';
import { drawnNotes, lord, NOW, raid } from './testhome';
import { shieldRaised, shutBy, tellGone, tellShutOut } from './turnedback';

test('a shield that he has bought says at once whom it turns away, also from his caravan, and nobody says it again', () => {
  const threat = { id: 5, byName: 'Iron', part: 'treasury', at: NOW + MINUTE_MS } as const;
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + MINUTE_MS }];
  const war: WarState = {
    me: 1,
    now: NOW,
    marches: [raid(1, 50_000), raid(2, 3 * HOUR_MS)],
    threats: [threat],
    robbers,
  };
  const [known, told] = [new Set<string>(), [] as string[]];
  const tell = ({ k, text }: Told) => void (known.has(k) || told.push(spoken(text)));
  const ui = { ...lord(newCity(7)), war, tell, heard: (k: string) => known.add(k) } as unknown as GameUi;
  expect(spoken(shieldRaised(ui, 's2'))).toMatch(/until .*\. Kara, Iron, Ivo turn back at it\.$/);
  // The server has yet to hear of it.
  tellShutOut(ui, war);
  const shield = NOW + 2 * HOUR_MS + 500;
  tellShutOut(ui, { ...war, shield });
  // He has set out by now, and is told of as any other.
  ui.war = { ...war, shield, threats: [], marches: [{ ...raid(9, 2 * MINUTE_MS), fromName: 'Iron' }] };
  tellShutOut(ui, ui.war);
  expect(told).toEqual([]);
});

test('who gives up a raid or a caravan is told of, but not who has arrived or turns round before a shield', () => {
  const robber = (id: number, left: number) => ({ id, car: 1, byName: `Robber ${id}`, arrive: NOW + left });
  const before: WarState = {
    me: 1,
    now: NOW,
    marches: [raid(1, 500), raid(2, 90_000), raid(3, 95_000)],
    robbers: [robber(4, 60_000), robber(5, 1000), robber(6, 60_000)],
  };
  const after = { ...before, marches: [raid(3, 95_000)], robbers: [robber(6, 60_000)] };
  const told: string[] = [];
  const ui = { tell: ({ k }: Told) => told.push(k) } as unknown as GameUi;
  tellGone(ui, before, after);
  expect(told).toEqual(['inm2 gone', 'rob4 gone']);
  tellGone(ui, before, { ...after, shield: NOW + 1e6 });
  // Or one of them has struck: his page had slept while he hurried.
  tellGone(ui, before, { ...after, robbers: before.robbers ?? [], lastReport: 5 });
  expect(told).toHaveLength(2);
});

test('what he may take of a caravan stands on its robber’s line, and who turns round before a shield has a word', () => {
  const load = { gold: 50_000, goods: {} };
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + 60_000, load }];
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)], robbers };
  const told: string[] = [];
  const ui = { ...lord(newCity(7)), war, tell: ({ text }: Told) => told.push(spoken(text)) } as unknown as GameUi;
  expect(drawnNotes(ui, 'map').some(({ html }) => html.includes('Ivo') && html.includes('≤15K'))).toBe(true);
  tellShutOut(ui, war);
  expect(told).toEqual([]);
  tellShutOut(ui, { ...war, marches: [raid(1, 50_000), raid(2, 52_000)], shield: NOW + 55_000 });
  expect(told).toEqual([expect.stringContaining('Kara, Kara won’t get past')]);
  // It drops when he sets out on a raid himself.
  for (const shield of [0, NOW + 55_000]) tellShutOut(ui, { ...war, shield });
  expect(told[1]).toContain('Kara won’t get past');
  expect(shutBy(ui, NOW + 55_000, NOW)).toEqual(['Kara']);
});
