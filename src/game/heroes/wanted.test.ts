/*
 * Checks which call, if any, keeps heroes at home at a given moment. Time is set by hand on the
 * root city, and battles and raid nights are made known through the `_due` command, so the
 * question is always put to a city's state as it stands. The first two tests ask the realm about
 * the alliance's battles; the last sets the raid fields of a single city directly.
 */
import { expect, test } from 'vitest';
import { dayKey, weekStartKey } from '../../core/calendar';
import { linkRealm } from '../../core/formulas/formulas';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { nextRnightStart } from '../../core/tables/raidnight';
import type { City } from '../../core/types/city';
import { dispatchCommand } from '../orders/commands';
import { tellTime } from '../step/clock';
import { wantedBy } from './wanted';

const NIGHT = nextRnightStart(Date.UTC(2026, 2, 4));

/**
 * A home city linked to a realm with two heroes of level 90, both told that it is `now`.
 */
function realmAt(now: number): City {
  const root = newCity(1);
  root.realm = newCity(2, 1);
  linkRealm(root);
  tellTime(root, now);
  root.realm.heroes = [newHero(root.realm, 90), newHero(root.realm, 90)];
  return root;
}

// Minutes count from the night's start, and without `away` an errand takes 240 seconds. So at -3
// the start is 180 seconds off and calls, while at -60 it doesn't.
test.each<[string, number, { w: number; f: number; week?: number } | undefined, string | undefined]>([
  ['an hour before it', -60, undefined, undefined],
  ['when nobody would be back in time', -3, undefined, 'night'],
  ['while waves come', 10, { w: 5, f: 0 }, 'night'],
  ['once a wave has broken through', 10, { w: 5, f: 5 }, undefined],
  ['after one that was lost a week ago', 0, { w: 5, f: 5, week: -7 * 24 }, 'night'],
  ['after the last wave', 39, { w: 20, f: 0 }, undefined],
  ['when it is over, though the city has heard of no wave', 50, undefined, undefined],
])('the Black Raid Night needs all heroes of the New Realm: %s', (_, minutes, wave, call) => {
  const root = realmAt(NIGHT + minutes * MINUTE_MS);
  const { realm } = root;
  if (!realm) throw new Error('no New Realm');
  // Nothing is known of the night until the command below brings its start.
  expect(wantedBy(realm)).toBeUndefined();
  dispatchCommand(root, 1, '_due', [NIGHT, {}]);
  if (wave) {
    const { week = 0, w, f } = wave;
    // The record counts for the week in `wk` alone: moved back by 7 * 24 hours, a lost night no
    // longer ends this one.
    realm.rnight = { wk: weekStartKey(dayKey(NIGHT + week * HOUR_MS)), w, f, t: 0 };
  }
  expect(wantedBy(realm)).toBe(call);
  expect(wantedBy(root)).toBeUndefined();
});

test('whoever has been named for a battle is needed as it comes near, and for a long errand hours before', () => {
  const now = Date.UTC(2026, 2, 7, 12);
  const root = realmAt(now);
  const [named, other] = root.realm?.heroes ?? [];
  if (!root.realm || !named || !other) throw new Error('nobody there');
  const called = (away?: number) => [named, other].map((hero) => wantedBy(root.realm as City, hero, away));
  dispatchCommand(root, 1, '_due', [0, { [named.id]: now + HOUR_MS }]);
  // The battle is 3600 seconds off: beyond an errand of 240, but within one of 8 * 3600.
  expect([called(), called(8 * 3600)]).toEqual([
    [undefined, undefined],
    ['battle', undefined],
  ]);
  tellTime(root, now + HOUR_MS - MINUTE_MS);
  expect(called()).toEqual(['battle', undefined]);
  // An empty list replaces the old one, so his name is off it at once.
  dispatchCommand(root, 1, '_due', [0, {}]);
  expect(called()).toEqual([undefined, undefined]);
});

test('a lord’s first raid finds his few heroes at home, later ones don’t wait for anybody', () => {
  const city = newCity(1);
  city.heroes = [4, 4, 5].map((level) => newHero(city, level));
  const called = (away: number) => wantedBy(city, undefined, away);
  Object.assign(city.raid, { timer: 300 });
  // The raid comes in 300 seconds: whoever is back in 200 may go, whoever needs 400 may not.
  expect([called(200), called(400)]).toEqual([undefined, 'raid']);
  Object.assign(city.raid, { active: true });
  expect(called(0)).toBe('raid');
  // The timer still stands at 300, so it is the wave already behind them that lifts the call.
  Object.assign(city.raid, { active: false, wave: 1 });
  expect(called(400)).toBeUndefined();
});
