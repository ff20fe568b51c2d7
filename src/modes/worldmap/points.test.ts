import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { WorldBossEntry } from '../../net/records/world';
import { bossCard } from './points';
import type { WorldMapWindow } from './window';

const boss = { tier: 0, hp: 10, max: 10, x: 5, y: 5, players: 0, total: 0, state: 'idle' };

test.each([
  ['before anybody went', [], 0, ['bossAtk'], ['bossWatch', 'armyGo']],
  ['while a party is on its way', ['out'], 0, ['armyGo', 'Brunhild', 'bossAtk'], ['bossWatch']],
  ['on the way home from the fight', ['back'], 40, ['armyGo', 'bossWatch', 'bossAtk'], ['Brunhild']],
] as const)('the card of a boss %s', (_, states, mine, shown, absent) => {
  const home = newCity(3);
  Object.assign(home.heroes[0] ?? {}, { name: 'Brunhild', raid: 7 });
  const marches = states.map((state) => ({
    ...{ id: 7, kind: 'raid', state, from: 1, to: 0, toName: 'Toad', n: 1, boss: 0 },
    ...{ depart: 0, arrive: 900, back: 1800 },
  }));
  const map = {
    ...{ compose: null, mine: null, data: { me: 1, now: 0 }, now: () => 100 },
    ...{ info: () => ({ me: 1, now: 0, marches }), cityOf: () => undefined, opts: { war: { home } } },
  };
  const html = bossCard(map as unknown as WorldMapWindow, { ...boss, mine } as unknown as WorldBossEntry);
  for (const word of shown) expect(html).toContain(word);
  for (const word of absent) expect(html).not.toContain(word);
});
