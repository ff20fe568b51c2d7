import '../news/testpage';
import { beforeAll, expect, test, vi } from 'vitest';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { hordeTick } from '../../game/defence/horde';
import { raidTick } from '../../game/defence/raids';
import { siegeRecord, siegeTick } from '../../game/defence/sieges';
import { monsterById } from '../../game/step/fieldlists';
import { stepCache } from '../../game/step/stepcache';
import { begin, game, leavePage, load, PLACES, type Place, pass, realm, root, stage, ui } from '../news/testpage';
import { raidNote, thiefNote } from './raidnote';

/** Fights at the walls: each end has a bill or a line, and is told once. */

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));

interface Fight {
  readonly begin: (city: City) => void;
  readonly end: (city: City) => void;
  /** What is told of it, and whether the lord of another city hears nothing. */
  readonly says: readonly RegExp[];
  readonly near?: true;
}

const raid = (says: RegExp, stolen = 0, sk = 0): Fight => ({
  begin: (city) => Object.assign(city.raid, { active: true, count: 4, stolen, sk }),
  end: (city) => {
    stepCache.wallFoes = 0;
    raidTick(city, 0);
  },
  says: [says],
});
const siege = (says: RegExp, stolen = 0): Fight => ({
  begin: (city) => Object.assign(siegeRecord(city), { active: true, lord: 1, count: 5, kills: 5, stolen }),
  end: (city) => siegeTick(city, 0),
  says: [says],
});
const horde = (says: RegExp, stole = 0, ids: number[] = []): Fight => ({
  begin: (city) => {
    const on = { sec: 0, ids, n: 9, kills: 9, stole, t0: city.time - 480 };
    city.horde = { wave: 1, next: 0, on };
    for (const id of ids) monsterById.set(id, { id, hp: 1, ag: 2 } as Monster);
  },
  end: (city) => city.horde && hordeTick(city, city.horde),
  says: [says],
});

/** The second one ends so many seconds after the first; `again`: it begins only then. */
const both = (first: Fight, second: Fight, again = false, after = 25): Fight => ({
  begin: (city) => {
    first.begin(city);
    if (!again) second.begin(city);
  },
  end: (city) => {
    first.end(city);
    if (again) second.begin(city);
    game.next = { at: city.time + after, run: () => second.end(city) };
  },
  says: [...first.says, ...second.says],
});

const CLEAN = raid(/(raid|monsters).*repelled/i);
const ROBBED = raid(/90/, 90, 90);
const LOST = raid(/80/, 80, 30);
const HELD = siege(/siege was repelled/);
const FALLEN = siege(/70/, 70);
const FIGHTS: Readonly<Record<string, Fight>> = {
  'a raid without a loss': { ...CLEAN, near: true },
  'a raid with a thief': ROBBED,
  'a lost raid': LOST,
  'a siege': HELD,
  'a lost siege': FALLEN,
  'a horde': horde(/repelled/),
  'a horde that robbed': horde(/60/, 60),
  'a horde that got nowhere': horde(/broke up/, 0, [1, 2]),
  'raiders, and then the lord whom they came with': both(LOST, HELD),
  'a lord, and then the raiders who came with him': both(FALLEN, ROBBED),
  'raiders, and a lair’s raiders at their heels': both(ROBBED, LOST, true),
  'raiders, and a lord at their heels': both(ROBBED, FALLEN, true),
  'raiders, while a horde outlasts their bill': both(ROBBED, horde(/60/, 60), false, 130),
};

const asleep =
  (ms: number): Place =>
  (happen) => {
    happen();
    vi.advanceTimersByTime(ms);
    pass(240_000);
    return game.told;
  };

const FIGHT_PLACES: Readonly<Record<string, Place>> = {
  ...PLACES,
  'a page that stalls for ten seconds': asleep(10_000),
  'a page hidden for half a minute': asleep(30_000),
  'a page hidden for nine minutes': asleep(540_000),
  'the way to his other city': (happen) => {
    game.covered = true;
    happen();
    pass(1000);
    leavePage();
    game.covered = false;
    load(root);
    pass(60_000);
    return game.told;
  },
  'the way from his other city': (happen) => {
    leavePage();
    load(root);
    happen();
    pass(20_000);
    leavePage();
    load(realm);
    pass(60_000);
    return game.told;
  },
  'his other city': PLACES['the city in sight'] as Place,
};

test.each(Object.entries(FIGHT_PLACES))('how a fight has ended is told once: %s', (where, place) => {
  const wrong: Record<string, unknown> = {};
  const far = where === 'his other city';
  for (const [name, { begin: start, end, says, near }] of Object.entries(FIGHTS)) {
    begin();
    const city = far ? root : realm;
    start(city);
    pass(1000);
    place(() => {
      game.happens = () => end(city);
    });
    pass(200_000);
    const told = [...game.told];
    const unseen = far || where === 'the way from his other city';
    const expected = unseen && near ? [] : says;
    const each = expected.every((one) => told.filter((text) => one.test(text)).length === 1);
    if (told.length !== expected.length || !each) wrong[name] = told;
  }
  expect(wrong).toEqual({});
});

test('the thief is announced over a window too, and once the window is gone there is one flag of him', () => {
  begin();
  load(root);
  Object.assign(root, { treasury: 5000 }).raid.timer = 40;
  game.covered = true;
  pass(1000);
  expect(ui.flags.over.hidden).toBe(false);
  game.covered = false;
  pass(500);
  expect(ui.flags.over.hidden).toBe(true);
  // Of millions he takes nothing that their lord would miss.
  const text = thiefNote(ui)?.text ?? '';
  expect(text).not.toBe('');
  // Over a battle of others he reads whose city that is.
  expect(thiefNote(ui, 'window')?.text).toMatch(/^.+: /);
  expect(thiefNote(ui, 'window')?.text.endsWith(text)).toBe(true);
  root.treasury = 5e6;
  expect(thiefNote(ui)).toBeNull();
});

/** He is in a room from before the fight until so long after its end. */
function fightFromRoom({ begin: start, end }: Fight, ms: number): void {
  begin();
  load(root);
  start(root);
  game.covered = true;
  stage.room = { el: { id: 'axw' } };
  pass(1000);
  game.happens = () => end(root);
  pass(ms);
}

test('whoever comes back from a room soon has the bill of a raid before him', () => {
  const hangs = (fight: Fight): boolean => {
    fightFromRoom(fight, 20_000);
    game.covered = false;
    stage.room = null;
    pass(1000);
    return ui.turns.flag !== null && ui.turns.flag.k === raidNote(ui)?.k;
  };
  expect([ROBBED, CLEAN].map(hangs)).toEqual([true, true]);
});

test('what a raid has cost waits behind the bell, however long its lord stays in a room', () => {
  const bell = (fight: Fight): number => {
    fightFromRoom(fight, 300_000);
    return ui.desk.losses.length + ui.desk.list.filter(({ loss }) => loss).length;
  };
  expect([ROBBED, LOST, CLEAN].map(bell)).toEqual([1, 1, 0]);
});
