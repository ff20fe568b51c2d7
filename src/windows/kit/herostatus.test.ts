/*
 * Checks which status text a hero gets when several of his fields could each supply one. Cases run
 * against a fresh city and a fixed time, so no real clock is involved. Most expected texts come
 * from the same t() keys, which ties the tests to the choice of message and not to its wording;
 * the few literal ones need the English texts.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import { fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroStatusText } from './herostatus';

/**
 * In milliseconds, like `hurt` and `lock`, which are set relative to it; `timer` is a plain count
 * of what remains.
 */
const NOW = 1_000_000;

/**
 * Changes the first hero in place, so the returned city holds the very hero under test, and each
 * call starts from a new city.
 */
function heroWith(change: Partial<Hero>): [City, Hero] {
  const city = newCity(3);
  const hero = city.heroes[0] as Hero;
  return [city, Object.assign(hero, change)];
}

// Several rows set two competing fields to fix which wins: a dead hero's timer beats his wound, a
// lock beats the timer, and a beast beats the goal. The timer rounds up, 3.2 to 4. The two `mine`
// rows differ only in `cd`: 598 still counts as just back, 500 doesn't.
test.each<[string, Partial<Hero>, string]>([
  ['revives by his timer', { state: 'dead', timer: 3.2, hurt: NOW + 5000 }, t('ui.status.dead', { n: 4 })],
  [
    'is locked after a raid',
    { state: 'dead', timer: 3, lock: NOW + 60_000 },
    t('war.status.locked', { time: fmtLeft(60_000) }),
  ],
  ['is wounded', { state: 'hunting', hurt: NOW + 5000 }, t('pvp.status.hurt', { time: fmtLeft(5000) })],
  ['fends off a beast', { state: 'moving', fend: 7, goal: { k: 'zone', zone: 0 } }, t('def.status.fend')],
  ['sleeps on the square', { state: 'busy', goal: { k: 'sleep', plot: -1 } }, t('ui.status.sleepSquare')],
  [
    'waits for a partner who left',
    { state: 'busy', goal: { k: 'wed', id: 999 } },
    t('wed.status.waiting', { name: '?' }),
  ],
  ['goes to dig', { state: 'moving', goal: { k: 'mine' } }, t('maden.status.to')],
  ['has just dug', { state: 'moving', goal: { k: 'idle' }, mine: { cd: 598 } }, t('maden.status.back')],
  ['dug a while ago', { state: 'moving', goal: { k: 'idle' }, mine: { cd: 500 } }, t('ui.status.returning')],
  [
    'marches to an ally',
    { state: 'moving', goal: { k: 'raid' }, raid: 4, help: 'Elm' },
    t('ally.status.help', { foe: 'Elm' }),
  ],
  ['plays', { state: 'busy', goal: { k: 'gamble' } }, '🎲 Playing at the Gambling Hall'],
  ['hunts the Crystal Turtle', { state: 'hunting', zone: -3 }, '⚔️ Hunting: Crystal Turtle'],
  ['hunts where no zone is', { state: 'hunting', zone: 99 }, t('ui.status.hunting', { zone: '?' })],
  ['has left', { state: 'gone' }, ''],
])('a hero who %s says so', (_what, change, text) => {
  const [city, hero] = heroWith(change);
  expect(heroStatusText(city, hero, NOW)).toBe(text);
});

test('a list says first when a fallen hero rises, and where one of a party hunts', () => {
  const [city, hero] = heroWith({ state: 'dead', lock: NOW + 60_000 });
  expect(heroStatusText(city, hero, NOW, true)).toBe(t('war.status.rises', { time: fmtLeft(60_000) }));
  Object.assign(city, { parties: [{ id: 4, z: 1 }] });
  Object.assign(hero, { state: 'hunting', zone: 1, party: 4 });
  const zone = cityZones(city)[1]?.name;
  // The same hero is asked twice: the full text names the party, the brief one only the zone.
  expect([false, true].map((brief) => heroStatusText(city, hero, NOW, brief))).toEqual([
    t('party.status.hunting', { zone }),
    `⚔️ ${zone}`,
  ]);
});

test.each([
  ['his lord has called', 'war.log.muster', {}, 'called'],
  ['only the bell has rung', 'war.log.bell', {}, 'bell'],
  ['he is on his way there', 'war.log.muster', { state: 'moving' }, 'called'],
  ['he sleeps all the same', 'war.log.muster', { goal: { k: 'sleep', plot: -1 } }, 'sleepSquare'],
] as const)('at the wall it says who has called him: %s', (_, key, change, status) => {
  // `change` is spread last, so a row can replace the idle goal or the busy state.
  const [city, hero] = heroWith({ state: 'busy', goal: { k: 'idle' }, ...change });
  // Measured on the city's own clock, not NOW. The muster is the same in each row; the log line
  // pushed next is what tells a lord's call from the bell.
  city.muster = city.time + 600;
  pushLog(city, line(key, { n: 3 }), 'info');
  expect(heroStatusText(city, hero, NOW)).toBe(t(`ui.status.${status}`));
});
