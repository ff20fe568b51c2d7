/*
 * Checks the blood moon from its calendar to its rewards: when it shines, which ground it takes,
 * what it does to monsters and how kills are counted. Each test starts from a fresh city and moves
 * the moon with `turnMoon`, mostly to the even phase that begins at RISE, or to a later one. Steps
 * within a test build on each other, because the phase, the lit zone and the kill record stay on
 * the city.
 */
import { beforeEach, expect, it } from 'vitest';
import { linkRealm } from '../formulas/formulas';
import { t } from '../i18n';
import { DAY_MS } from '../spans';
import { newHero } from '../state/hero';
import { newCity } from '../state/newcity';
import type { City } from '../types/city';
import type { Monster } from '../types/monster';
import {
  bloodMoonKill,
  knownPhase,
  moonPhase,
  moonScore,
  moonWindow,
  moonZone,
  normMoonRecord,
  turnMoon,
} from './moon';

/** A Monday, 00:00 in UTC+3, on which a moon rises. */
const RISE = 334_800_000 + 700 * 28 * DAY_MS;

let root: City;

const beast = (type: string, zone: number, more: Partial<Monster> = {}) =>
  ({ id: 1, type, zone, level: 20, hp: 50, maxHp: 100, boss: false, ...more }) as Monster;

beforeEach(() => {
  root = newCity(9);
  // Zone 7 is a front, so the search from the top passes over it and zone 2 is the best ground
  // left.
  for (const i of [1, 2, 7]) Object.assign(root.zones[i] ?? {}, { unlocked: true });
});

it('shines fourteen days, then is gone for fourteen', () => {
  expect(moonWindow(RISE)).toEqual({ open: true, to: RISE + 14 * DAY_MS, nextFrom: RISE + 28 * DAY_MS });
  // The end doesn't belong to the window: at exactly fourteen days the moon is gone.
  expect(moonWindow(RISE + 14 * DAY_MS).open).toBe(false);
  expect(moonWindow(RISE - 1)).toMatchObject({ open: false, nextFrom: RISE });
});

it('rises over the best ground that is no front, and leaves it as it was', () => {
  const [plain, lord, other] = [beast('lancer', 2), beast('bloodmoon', 2, { moon: 1.5 }), beast('spitter', 1)];
  root.monsters = [plain, lord, other];
  const up = moonPhase(RISE);
  expect(turnMoon(root, up)).toBeNull();
  expect(root.zones.map((zone) => zone.moon === true).indexOf(true)).toBe(2);
  // Health grows by 1.6, present and full alike, so a wounded monster stays at half.
  expect(plain).toMatchObject({ hp: 80, maxHp: 160, moon: 1.5 });
  expect(other.moon).toBeUndefined();
  Object.assign(root.zones[3] ?? {}, { unlocked: true });
  // When it is told again it stays, and comes only to a city that has had no ground for it.
  expect(turnMoon(root, up)).toBeNull();
  expect([moonZone(root), knownPhase(root)]).toEqual([2, up]);
  root.realm = newCity(4, 1);
  // The new realm city has no record, so its phase reads as -2 and doesn't match; telling the same
  // phase again brings it in.
  expect(knownPhase(root)).toBeNull();
  expect(turnMoon(root, up)).toBeNull();
  expect([moonZone(root), moonZone(root.realm), knownPhase(root)]).toEqual([2, 0, up]);

  expect(turnMoon(root, up + 1)).toBeNull();
  expect(root.zones.some((zone) => zone.moon)).toBe(false);
  // Multiplying by 1.6 and then by 1 / 1.6 can leave a rounding error, so this isn't compared
  // exactly.
  expect(plain.hp).toBeCloseTo(50);
  expect(plain.moon).toBeUndefined();
  expect(lord.hp).toBe(0);
  expect(turnMoon(root, up)).toBe(t('evz.err.stale'));
  // NaN has to be refused by the integer test, as comparing it with the last phase would be false
  // and let it through.
  expect(turnMoon(root, Number.NaN)).toBe(t('net.cmd.bad'));
});

it('stands where a good part of the heroes hunt, however much land is open beyond', () => {
  const hunters = (zone: number, n: number) => Array.from({ length: n }, () => ({ ...newHero(root, 30), xz: zone }));
  Object.assign(root.zones[5] ?? {}, { unlocked: true });
  Object.assign(root.zones[6] ?? {}, { unlocked: true });
  Object.assign(root.zones[7] ?? {}, { unlocked: true });
  const far = [hunters(1, 5), hunters(7, 15)];
  const picked = far.flat().map(({ id }) => id);
  // A ground needs a quarter of all heroes. In the first row that is 10.25 of 41, so the 9 in zone
  // 5 are too few and zone 2 wins; in the second it is 10.75 of 43, and 11 are enough.
  for (const [there, place, zr] of [
    [[hunters(1, 10), hunters(2, 20), hunters(5, 9), hunters(6, 2)], 2],
    [[hunters(1, 10), hunters(2, 20), hunters(5, 11), hunters(6, 2)], 5],
    [[hunters(0, 30), hunters(1, 2), hunters(2, 1)], 1],
    // Under the moon only picked heroes go to the seventh, unless their lord has opened it; nor does he let anybody in where he has closed.
    [far, 6],
    [far, 1, { 7: { m: 0 } }],
    [far, 1, { 7: { ids: picked } }],
    [far, 5, { 6: { m: 2 } }],
    [[hunters(0, 30)], 5, { 6: { m: 2 } }],
  ] as const) {
    root.heroes = there.flat();
    // Rows without rules assign undefined, which clears those of the row before.
    Object.assign(root, { zr });
    expect(moonZone(root)).toBe(place);
  }
});

it('counts kills by period, and Lords for Seals and looks', () => {
  const kill = (type: string, moon = 1.5) => bloodMoonKill(root, beast(type, 2, { moon }));
  kill('lancer');
  expect(root.evz).toMatchObject({ kills: 1, pk: 0 });
  turnMoon(root, moonPhase(RISE));
  kill('lancer');
  bloodMoonKill(root, beast('lancer', 2));
  expect(moonScore(root, RISE + DAY_MS)).toBe(1);
  // 28 days later the period is 701, while the kills belong to 700.
  expect(moonScore(root, RISE + 28 * DAY_MS)).toBe(0);

  kill('bloodmoon');
  kill('bloodmoon');
  expect(root.relics.moonseal).toBe(2);
  for (let i = 0; i < 3; i++) kill('bloodmoon');
  expect(root.evz?.cos).toEqual(['cloak']);
  expect(root.cosm.own).toEqual(['hero.moon']);
  // The first two Seals are sure and the next three are left to chance, so only the upper bound is
  // fixed.
  expect(root.relics.moonseal).toBeLessThanOrEqual(5);
});

it('counts what both cities of a lord have slain', () => {
  const realm = newCity(4, 1);
  root.realm = realm;
  linkRealm(root);
  turnMoon(root, moonPhase(RISE));
  const kill = (city: City, type: string, n: number): void => {
    for (let i = 0; i < n; i++) bloodMoonKill(city, beast(type, 0, { moon: 1.5 }));
  };
  kill(root, 'lancer', 1);
  kill(realm, 'lancer', 10);
  kill(root, 'bloodmoon', 2);
  expect(root.cosm.own).toEqual([]);
  kill(realm, 'bloodmoon', 3);
  expect(root.cosm.own).toEqual(['hero.moon']);
  // Lords count as kills too: 1 + 10 + 2 + 3 makes 16, whichever city is asked.
  for (const city of [root, realm]) expect(moonScore(city, RISE + DAY_MS)).toBe(16);
  // The last moon's kills in one of them count for nothing in the next.
  turnMoon(root, moonPhase(RISE) + 2);
  kill(realm, 'lancer', 1);
  expect(moonScore(root, RISE + 28 * DAY_MS)).toBe(1);
});

it('mends a broken record', () => {
  // Numbers are cut to whole ones and held to their least value, unreadable ones become that
  // value, and doubled or unknown cosmetics are dropped.
  expect(
    normMoonRecord({ hi: 1e9, p: -5, kills: 3.7, boss: 'x', cos: ['halo', 'halo', 'toString'], pk: null }),
  ).toEqual({
    hi: 100_000,
    p: -1,
    kills: 3,
    boss: 0,
    seal: 0,
    cos: ['halo'],
    pn: -1,
    pk: 0,
  });
});
