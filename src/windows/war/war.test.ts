import { expect, test } from 'vitest';
import { HUNT_BOSS_FROM } from '../../core/calendar';
import { spoken } from '../../core/said';
import { bossSign } from '../../game/online/foes';
import type { WarRally, WarState } from '../../net/records/war';
import type { RaidEstimate } from '../../net/records/world';
import { musterBanner } from './banners';
import { warReportsHtml } from './reports';
import { joinFault, lootWords, raidsOut, supportsOut } from './war';

const NOW = 1000;
const rally: WarRally = {
  id: 1,
  state: 'gather',
  by: 2,
  byName: 'Bo',
  to: 3,
  toName: 'Cy',
  end: NOW + 60,
  players: 1,
  ways: [50, 9, 9],
};
const raid = { from: 1, kind: 'raid' };

test.each([
  ['can be joined in time', {}, [raid], ''],
  ['sets out before he is there', { end: NOW + 49 }, [], 'late'],
  ['is his own', { by: 1 }, [], 'joined'],
  ['finds his parties away', {}, [raid, raid, { from: 1, kind: 'help' }], 'max'],
])('a rally that %s', (_, more, marches, fault) => {
  expect(joinFault({ ...rally, ...more }, { me: 1, marches } as unknown as WarState, NOW)).toBe(fault);
});

test('whoever is on his way home, from a raid or from an ally, or goes to a hunt, lets the next party set out', () => {
  const marches = ['raid', 'car', 'help', 'esc'].flatMap((kind) =>
    ['out', 'back'].map((state) => ({ from: 1, kind, state })),
  );
  const hunt = { from: 1, kind: 'raid', state: 'out', boss: HUNT_BOSS_FROM };
  const war = { me: 1, marches: [...marches, hunt, hunt] } as unknown as WarState;
  expect([raidsOut(war), supportsOut(war, 'help'), supportsOut(war, 'esc')]).toEqual([2, 1, 1]);
});

test.each([
  ['of a raid without what his party keeps', { part: 'treasury' }, '800'],
  ['of a boss without it, too', { boss: 1 }, '800'],
  ['of a boss before whom all have fallen', { boss: 1, noneLeft: true }, '1,000'],
  ['of a nest', { nest: 7 }, '1,000'],
])('the list of reports names the gold %s', (_, more, gold) => {
  const report = { id: 1, time: NOW, seen: true, side: 'att' as const, foe: 'Bo', won: true, gold: 1000, ...more };
  expect(warReportsHtml({ list: [report] }, NOW, true)).toContain(`+${gold}<`);
});

test.each([
  ['weak', { mul: 0.44 }, '~800 gold (defense far weaker than your squad: ~44% of the loot)'],
  ['weak beside a rally', { mul: 0.7, lords: 2 }, '~800 gold (defense far weaker than all of you: ~70% of the loot)'],
  [
    'weak with few at home, and less so with many',
    { mul: 0.85, least: 0.7, most: 0.95, lords: 3 },
    '~800 gold (defense weaker than all of you: 70–95% of the loot)',
  ],
  ['hardly weaker', { mul: 0.95 }, '~800 gold (defense weaker than your squad: ~95% of the loot)'],
  [
    'defended by many or by few',
    { mul: 1, least: 0.5, span: [500, 1000] },
    '400–800 gold (the fewer defend it, the less)',
  ],
  ['the same beside a rally', { mul: 0.98, least: 0.8, lords: 3 }, '~800 gold (the fewer defend it, the less)'],
  ['rich', { mul: 1, rich: true }, '~800 gold (rich target +25%)'],
  ['as strong as they are', { mul: 1 }, '~800 gold'],
])('what a raid brings says by how much the loot is less: a city that is %s', (_, more, says) => {
  expect(spoken(lootWords({ gold: 1000, ...more } as unknown as RaidEstimate, false))).toBe(says);
});

test.each([
  ['a raid', 'Kara', 'Kara'],
  ['a boss', bossSign(3), 'World Eater'],
])('%s on its way to an ally calls a lord for as long as his heroes can be there before it', (_, fromName, named) => {
  const allyIn = [{ id: 3, to: 2, toName: 'Ada', fromName, arrive: 600_000, way: 400_000 }];
  const flags = (now: number) => musterBanner({ me: 1, now, marches: [], allyIn }, now);
  expect([0, 199_000, 200_000].map((now) => flags(now).length)).toEqual([1, 1, 0]);
  expect(flags(0)[0]?.text).toContain(`${named} raids our ally Ada`);
});
