import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { City, DailyRecord } from '../../core/types/city';
import { dispatchCommand } from '../orders/commands';
import { type Claim, dailyBadgeCount, dailyGold, dailyNext } from './claims';
import { dayRollover } from './daily';

const DAY = '2026-03-11';

function city(change: (daily: DailyRecord, root: City) => void = () => {}): City {
  const root = newCity(7);
  dayRollover(root, DAY, false);
  if (root.daily) change(root.daily, root);
  return root;
}

/** Makes every claim that is offered, as the claim-all button does. */
function takeAll(root: City): string[] {
  const taken: string[] = [];
  for (let claim: Claim | undefined = dailyNext(root); claim; claim = dailyNext(root)) {
    const got = dispatchCommand(root, 0, claim.k, claim.i === undefined ? [] : [claim.i], null);
    expect(got).toBeTypeOf('object');
    taken.push(claim.k + (claim.i ?? ''));
    if (taken.length > 16) break;
  }
  return taken;
}

const finish = (daily: DailyRecord): void => {
  for (const quest of daily.quests ?? []) quest.base -= quest.goal;
};

test.each<[string, City, string[]]>([
  ['before the first day nothing', newCity(7), []],
  ['a fresh day: the login, but never the wheel', city(), ['dLogin']],
  ['finished quests open their chest', city(finish), ['dQuest0', 'dQuest1', 'dQuest2', 'dChest', 'dLogin']],
  [
    'a broken streak holds the login back',
    city((daily) => {
      daily.rest = { n: 5, day: DAY };
    }),
    [],
  ],
  [
    'until a quest has mended it',
    city((daily) => {
      daily.rest = { n: 5, day: DAY };
      const quest = daily.quests?.[1];
      if (quest) quest.base -= quest.goal;
    }),
    ['dQuest1', 'dLogin'],
  ],
  [
    'the week brings its quests and their chest, at what each was worth when it was done',
    city((daily) => {
      const quests = daily.quests?.map((quest) => ({
        ...quest,
        base: quest.base - quest.goal,
        worth: [500] as [number],
      }));
      daily.week = { key: DAY, quests: quests ?? [] };
    }),
    ['dLogin', 'wQuest0', 'wQuest1', 'wQuest2', 'wChest'],
  ],
])('%s', (_, root, claims) => {
  expect(dailyBadgeCount(root)).toBe(claims.length);
  const gold = root.treasury + dailyGold(root, root);
  expect(takeAll(root)).toEqual(claims);
  expect(root.treasury).toBe(gold);
});
