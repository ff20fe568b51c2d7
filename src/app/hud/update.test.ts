import '../news/testpage';
import { beforeAll, expect, test, vi } from 'vitest';
import { grantCosmetic, unlockEarnedLooks } from '../../core/formulas/cosmrules';
import { MINUTE_MS } from '../../core/spans';
import { COSMETICS } from '../../core/tables/cosmetics';
import type { WarState } from '../../net/records/war';
import { begin, game, leavePage, load, pass, root, ui } from '../news/testpage';
import { noteCosm } from './update';

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));

const looks = (told: readonly string[]): number => told.filter((text) => text.includes('New look')).length;

test('a look that is unlocked while a raid is near is told once that is over, though the page ends before', () => {
  begin();
  const now = Date.now();
  const raid = {
    id: 1,
    kind: 'raid',
    state: 'out',
    from: 2,
    fromName: 'Kara',
    to: 1,
    toName: 'Home',
    part: 'treasury',
  };
  const marches = [{ ...raid, n: 3, depart: now, arrive: now + 10 * MINUTE_MS }];
  ui.war = { me: 1, now, marches } as unknown as WarState;
  pass(1000);
  grantCosmetic(root, 'keep.azure');
  noteCosm(ui);
  pass(1000);
  const early = [...game.told];
  leavePage();
  load();
  pass(MINUTE_MS);
  expect([looks(early), looks(game.told)]).toEqual([0, 1]);
});

test('what a lord has earned while he was away is told, though the first ticks unlock it', () => {
  begin();
  grantCosmetic(root, 'keep.azure');
  root.seasonAw = ['title:season3_raid_1'];
  load();
  unlockEarnedLooks(root);
  noteCosm(ui);
  pass(MINUTE_MS);
  expect([looks(game.told), game.told.join().includes('Azure')]).toEqual([1, false]);
});

test('of many looks that are unlocked together the first are named', () => {
  begin();
  for (const { id } of COSMETICS.filter(({ src }) => src === 'ach').slice(0, 6)) grantCosmetic(root, id);
  noteCosm(ui);
  pass(MINUTE_MS);
  expect(game.told.find((text) => text.includes('New look'))).toMatch(/^[^“]*(“[^”]*”[^“]*){3}\+3 more$/);
});
