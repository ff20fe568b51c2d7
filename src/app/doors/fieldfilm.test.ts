import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { applyPvpResult } from '../../game/online/pvp';
import type { Shell } from '../context';
import { fieldFilm } from './fieldfilm';

vi.mock('../../net/api', () => ({ call: async () => ({}) }));

test('the film of a battle says at its end what it has brought, also when he has been told of that long ago', async () => {
  const home = newCity(3);
  const realm = newCity(4, 1);
  home.realm = realm;
  const hero = newHero(realm, 5);
  realm.heroes.push(hero);
  const result = { k: 'field', won: true, foe: 'Elm', mins: 60, fame: 20, honor: 40, win: [], ttl: [] } as const;
  for (const fight of [7, 8])
    applyPvpResult(realm, { ...result, win: [], ttl: [], hurt: [hero.id], until: 9e12, fight, feud: 1000 * fight });
  const hill = { ...result, k: 'hill', won: false, lost: true, hl: 1, regain: 9e12 } as const;
  applyPvpResult(realm, { ...hill, win: [], ttl: [], hurt: [], until: 0, fight: 6 });
  const ends: string[] = [];
  const ui = { home, watching: null, desk: { list: [] } };
  const fights = {
    awaited: (coming: unknown) => coming,
    board: (...[, , , brought]: (() => string)[]) => void ends.push(brought?.() ?? ''),
  };
  const shell = { ui, fights, session: { serverNow: () => 0 } } as unknown as Shell;
  const film = fieldFilm(shell, { info: () => null, nameOf: (id) => `battle ${id}`, missing() {} });
  for (const battle of [8, 9, 6]) await film.watch(battle);
  const [told = '', unknown, lost] = ends;
  expect(told).toMatch(/victory over Elm.*\+20 fame.*\+40 honor.*Wounded.*Blood Feud: \+8,000 points for us/);
  expect(told.match(/victory/g)).toHaveLength(1);
  expect(unknown).toBe('');
  expect(lost).toMatch(/Elm took Eagle Hill from us.*then we can take it back/);
});
