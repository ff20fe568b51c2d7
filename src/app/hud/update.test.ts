import '../news/testpage';
import { beforeAll, expect, test, vi } from 'vitest';
import { grantCosmetic } from '../../core/formulas/cosmrules';
import { MINUTE_MS } from '../../core/spans';
import type { WarState } from '../../net/records/war';
import { begin, game, leavePage, load, pass, root, ui } from '../news/testpage';
import { Clocks, noteCosm } from './update';

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));

test('a look that is unlocked while a raid is near is told once that is over, though the page ends before', () => {
  begin();
  Object.assign(ui, { clocks: new Clocks() });
  noteCosm(ui);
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
  Object.assign(ui, { clocks: new Clocks() });
  noteCosm(ui);
  pass(MINUTE_MS);
  const looks = (told: readonly string[]): number => told.filter((text) => text.includes('New look')).length;
  expect([looks(early), looks(game.told)]).toEqual([0, 1]);
});
