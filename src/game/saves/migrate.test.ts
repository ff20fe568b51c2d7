import { describe, expect, it } from 'vitest';
import { incomeAverages } from '../../core/formulas/cityrules';
import { cityFame, rootOf } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { wallHp, wallRaidDefense } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { PLOT_SLOTS } from '../../core/map/layout';
import { pickSkySite, skySiteCheck } from '../../core/map/skysites';
import { sectorPoint, zoneDist } from '../../core/map/zonegeo';
import { mulberry32 } from '../../core/rand';
import { HOUR_S } from '../../core/spans';
import { GEO_VERSION } from '../../core/state/city';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { RELICS } from '../../core/tables/relics';
import { PROJECTS } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { StoryLine } from '../../core/types/hero';
import { stoneCap } from '../court/court';
import { realmGoalCheck } from '../goals/citygoals';
import { dailyQuestProgress } from '../goals/quests';
import { spawnMonster } from '../hunt/spawn';
import { dispatchCommand } from '../orders/commands';
import { gameTick } from '../step/tick';
import { foundRealm } from '../town/lord';
import { loadCity, normalizeRoot } from './migrate';

/** A lord with two cities, a full treasury and a crowd of heroes. */
function twoCities(seed = 5): City {
  const root = newCity(seed);
  root.treasury = 1e8;
  Object.assign(root.plots[0] ?? {}, { level: 10 });
  ['warp', 'inn', 'blacksmith', 'market', 'tavern', 'temple', 'lodge', 'guild'].forEach((type, i) => {
    Object.assign(root.plots[type === 'warp' ? 18 : i + 1] ?? {}, { type, level: 3 });
  });
  while (root.heroes.length < 50) root.heroes.push(newHero(root, 1 + (root.heroes.length % 30)));
  const place = pickSkySite([], mulberry32(1));
  expect(foundRealm(root, `${place?.x},${place?.y}`)).toBeUndefined();
  return root;
}

const stored = (city: City): string => JSON.stringify(city);

function load(city: City, change: (save: City) => void = () => {}): City {
  const save: City = JSON.parse(stored(city));
  change(save);
  const loaded = loadCity(JSON.parse(stored(save)), (reason) => {
    throw new Error(reason);
  });
  if (!loaded) throw new Error('refused');
  expect(loadCity(loaded), 'a second load changes nothing').toEqual(loaded);
  return loaded;
}

/** Writes what today's types no longer allow. */
const put = (record: object | undefined, fields: object): void => void Object.assign(record ?? {}, fields);

it.each<[string, (save: City) => unknown]>([
  ['v', (save) => put(save, { v: 2 })],
  ['worldBoss', (save) => put(save, { worldBoss: undefined })],
  ['treasury', (save) => put(save, { treasury: '500' })],
  ['monsters', (save) => put(save, { monsters: {} })],
  ['realm.world', (save) => put(save.realm, { world: 0 })],
  ['realm.zones', (save) => put(save.realm, { zones: null })],
])('refuses a state with a broken %s, and says so', (field, damage) => {
  const save = twoCities();
  damage(save);
  const before = stored(save);
  let reason = '';
  expect(
    loadCity(save, (why) => {
      reason = why;
    }),
  ).toBeNull();
  expect(reason).toContain(field);
  expect(stored(save)).toBe(before);
});

it('leaves a state of today as it is, and joins what both cities share', () => {
  const root = twoCities();
  const loaded = load(root);
  expect(stored(loaded)).toBe(stored(root));
  expect(loaded.realm?.goods).toBe(loaded.goods);
  expect(loaded.realm?.col).toBe(loaded.col);
  expect(loaded.realm && rootOf(loaded.realm)).toBe(loaded);

  // A state from the network goes into the record that others hold.
  Object.assign(root, JSON.parse(stored(root)));
  normalizeRoot(root);
  expect(root.realm?.relics).toBe(root.relics);
  expect(root.realm && rootOf(root.realm)).toBe(root);
});

describe('an old save', () => {
  it.each([
    [11, 11],
    [12, 13],
    [13, 14],
    [14, 17],
  ])('goes on with goal %i at its new number %i', (was, now) => {
    expect(load(newCity(1), (save) => put(save, { tutorial: was, questV: undefined })).tutorial).toBe(now);
  });

  it.each([
    [12, 12],
    [13, 12],
    [15, 14],
    [20, 18],
    [21, 21],
  ])("goes on with the New Realm's goal %i at its new place %i", (was, now) => {
    const loaded = load(twoCities(), ({ realm }) => put(realm, { rq: was, questV: 2 }));
    expect(loaded.realm?.rq).toBe(now);
    // The first forging was paid then.
    const realm = Object.assign(loaded.realm ?? newCity(1, 1), { forged: { blade: 1 } });
    expect(realmGoalCheck(realm)?.id).toBe(was > 12 ? undefined : 'forge');
  });

  it("keeps what was done for a quest when heroes' homes no longer count", () => {
    const quest = { id: 'build', goal: 10, base: 3 };
    const loaded = load(newCity(1), (save) => {
      put(save.plots[60], { type: 'home', level: 5 });
      put(save, { daily: { quests: [quest] }, questV: 2 });
    });
    expect(dailyQuestProgress(loaded, 0)).toBe(3);
  });

  it('brings the legends of the New Realm into the one hall', () => {
    const legend = { name: 'Ece', cls: 'mage', level: 101 };
    const loaded = load(twoCities(), ({ realm }) => put(realm, { legends: [legend] }));
    expect([loaded.legends.map(({ name }) => name), loaded.realm?.legends]).toEqual([['Ece'], []]);
  });

  it('forgets which city is shown only when there is no other', () => {
    expect(load(newCity(1), (save) => put(save, { active: 1 }))).not.toHaveProperty('active');
    expect(load(twoCities(), (save) => put(save, { active: 1 })).active).toBe(1);
    expect(load(twoCities(), (save) => put(save, { active: 0 }))).not.toHaveProperty('active');
  });

  it('takes a Lord and elites whom nobody could fell out of the way, and lets the moon rise where heroes hunt', () => {
    const root = twoCities();
    for (const zone of root.zones.slice(0, 7)) zone.unlocked = true;
    Object.assign(root.zones[6] ?? {}, { moon: true });
    spawnMonster(root, 'bloodmoon', 99, 6, 200, 200, true, 6);
    spawnMonster(root, 'troll', 92, 6, 200, 200, false, 6).el = 1;
    spawnMonster(root, 'ogrechief', 118, 7, 200, 200, false);
    for (const hero of root.heroes) hero.xz = 4;
    const { zones, monsters } = load(root, (save) => put(save, { geoV: 7 }));
    expect(zones.findIndex(({ moon }) => moon)).toBe(4);
    expect(monsters.filter(({ zone, hp }) => zone >= 6 && hp > 0)).toEqual([]);
  });

  it.each([0, 1])('finds its monsters a place in the land of world %i', (world) => {
    for (let geoV = 1; geoV < GEO_VERSION; geoV++) {
      const root = twoCities();
      const city = world ? root.realm : root;
      if (!city) throw new Error('no city');
      // Just beyond the far end of their zones, as if these had shrunk since.
      cityZones(city).forEach((zone, i) => {
        const [x, z] = sectorPoint(zone, 1.03, 0);
        for (const level of [zone.minL, zone.maxL]) spawnMonster(city, 'blob', level, i, x, z, false);
        spawnMonster(city, zone.boss, zone.bossLevel, i, x, z, true);
      });
      const loaded = load(root, (save) => put(world ? save.realm : save, { geoV }));
      const there = world ? loaded.realm : loaded;
      // In later versions only some zones still had other ends than today.
      const changed = (zone: number) =>
        world ? geoV < 2 || cityZones(city)[zone]?.belt !== undefined : geoV < 4 || zone <= 1;
      const moved = there?.monsters.filter(({ zone }) => changed(zone));
      expect(moved?.length).toBeGreaterThan(0);
      for (const { zone, x, z } of moved ?? []) {
        const ground = cityZones(city)[zone];
        expect(ground && zoneDist(ground, x, z), `geometry ${geoV}, zone ${zone}`).toBeLessThan(0);
      }
    }
  });

  it('closes zones that are gone or changed, and brings their hunters home', () => {
    const root = newCity(3);
    const [first, second, third] = root.heroes;
    put(first, { state: 'hunting', zone: 1 });
    put(second, { state: 'moving', goal: { k: 'zone', zone: ZONE_GONE }, path: [1, 1] });
    put(third, { state: 'hunting', zone: 0 });
    put(root.zones[1], { unlocked: true, bounty: 30, kills: 9 });
    spawnMonster(root, 'blob', 1, 1, 100, 0, false);
    const changed = load(root, (save) => put(save.monsters[0], { type: 'unheard-of' }));
    expect(changed.zones[1]).toMatchObject({ unlocked: false, bounty: 0, kills: 0 });
    expect(changed.monsters).toEqual([]);
    expect(changed.treasury).toBe(root.treasury + 30);
    expect(changed.heroes.map(({ zone, state }) => [zone, state])).toEqual([
      [-1, 'town'],
      [-1, 'moving'],
      [0, 'hunting'],
    ]);

    const shrunk = load(root, (save) => {
      save.zones.push({ unlocked: true, bossTimer: 0, bounty: 70, kills: 0, bossKills: 0, spawnTimer: 0 });
      put(save.raid, { zone: ZONE_GONE });
    });
    expect(shrunk.zones).toHaveLength(ZONE_GONE);
    expect(shrunk.treasury).toBe(root.treasury + 70);
    expect(shrunk.raid.zone).toBe(0);
    expect(shrunk.heroes[1]).toMatchObject({ state: 'town', goal: { k: 'idle' }, path: [] });
  });

  it('keeps nothing over which the rules would hang, and no words of strangers in names', () => {
    const city = load(twoCities(), (save) => {
      const [one, other] = save.heroes;
      const [monster] = save.monsters;
      put(one, { name: `\u202e\n${'Buy here! '.repeat(200)}`, trait: 'toString' });
      put(save, {
        monsters: [...save.monsters, { ...monster, id: 1e6, zone: 1e6 }],
        missions: { ...save.missions, list: [1, 2] },
        parties: [{ id: 1, name: 0, made: 0, kills: 0, bosses: 0, ids: Array(9e4).fill(other?.id) }],
      });
    });
    const [hero, other] = city.heroes;
    expect(hero).toMatchObject({ name: expect.stringMatching(/^Buy here!.{31}$/), trait: 'normal' });
    expect(city.monsters.every(({ zone }) => zone < city.zones.length)).toBe(true);
    expect(city.missions.list).toEqual([]);
    expect(city.parties).toMatchObject([{ ids: [other?.id] }]);
  });

  it('compares no strength with one that was measured differently', () => {
    const save = newCity(5);
    Object.assign(save, {
      dare: { boss: 1, strength: 43 },
      scouts: { zone: 4, learned: 20, strength: 9 },
    });
    const { dare, scouts } = loadCity(save) ?? {};
    expect([dare, scouts]).toEqual([undefined, { zone: 4, learned: 20 }]);
  });

  it('opens new building sites and hunting grounds', () => {
    const loaded = load(newCity(3), (save) => {
      save.plots.length = 59;
      save.zones.length = 5;
    });
    expect(loaded.plots).toHaveLength(PLOT_SLOTS.length);
    expect(loaded.zones.at(-1)).toMatchObject({ unlocked: false, kills: 0 });
  });

  it('puts the gold of the old court into the City Stone, and the rest into the treasury', () => {
    const root = twoCities();
    const { realm } = root;
    if (!realm) throw new Error('no realm');
    Object.assign(realm.plots[0] ?? {}, { level: 10 });
    realm.treasury = 1e8;
    expect(dispatchCommand(root, 1, 'kkOpen', [])).toBeNull();
    if (!realm.kk) throw new Error('no court');
    const cap = stoneCap(realm, realm.kk);
    const loaded = load(root, ({ realm: save }) =>
      put(save?.kk, { st: undefined, pool: cap - 99.5, ch: [150, -3, 50], chT: 1 }),
    ).realm;
    expect(loaded?.kk).toMatchObject({ st: cap, ak: 10 });
    expect(loaded?.kk).not.toHaveProperty('pool');
    expect(loaded?.treasury).toBe(realm.treasury + 100);
  });

  it('finds a place for a city whose isle has drifted away', () => {
    const loaded = load(twoCities(), ({ realm }) => put(realm, { sky: { x: 3, y: 3 }, skyV: 1 }));
    const { x = 0, y = 0 } = loaded.realm?.sky ?? {};
    expect(skySiteCheck(x, y)).toBeNull();
    for (const city of [loaded, loaded.realm])
      expect(city?.log.filter(({ msg }) => msg.startsWith(t('sky.moved').slice(0, 12)))).toHaveLength(1);
  });

  it('dates what a hero lived through at home by the clock of the New Realm', () => {
    const line = (time: number, m = 'x'): StoryLine => ({ t: time, m });
    const root = twoCities();
    const { realm } = root;
    if (!realm) throw new Error('no realm');
    put(root, { time: 9000 });
    put(realm, { time: 1000 });
    const stories: [StoryLine[], number[]][] = [
      [
        [line(100), line(8300, t('sim.note.warpedOut')), line(400)],
        [0, 300, 400],
      ],
      [
        [line(8100), line(8300), line(400)],
        [100, 300, 400],
      ],
      [
        [line(100), line(300, t('sim.note.warpedOut')), line(400)],
        [100, 300, 400],
      ],
    ];
    for (const [story] of stories) realm.heroes.push(Object.assign(newHero(realm, 90), { story, joined: 301 }));
    const told = load(root).realm?.heroes.map(({ story }) => story.map((one) => one.t));
    expect(told).toEqual(stories.map(([, times]) => times));
  });
});

/** The first place after the home city's zones. */
const ZONE_GONE = newCity(1).zones.length;

it('mends a damaged save', () => {
  const root = newCity(3);
  spawnMonster(root, 'blob', 1, 0, 100, 100, false);
  spawnMonster(root, 'blob', 1, 0, 110, 100, false);
  const loaded = load(root, (save) => {
    put(save, {
      log: undefined,
      goals: { n: null, st: 7 },
      incomeHist: 'x',
      nextId: 2,
      time: null,
      cosm: null,
      lair: { timer: null },
    });
    put(save.heroes[0], { hp: null, goal: undefined, story: undefined, path: null });
    put(save.heroes[1], { cls: 'constructor', id: 1 });
    put(save.heroes, [save.heroes[0], save.heroes[1], null]);
    put(save.monsters[0], { x: null });
    put(save.plots, { 4: null });
  });
  expect(loaded).toMatchObject({ time: 0, incomeHist: [], cosm: { own: [], sel: {} }, lair: { timer: 600, id: -1 } });
  expect(loaded.goals).toEqual({ st: 7 });
  expect(loaded.heroes.map(({ cls }) => cls)).toEqual(['warrior', 'warrior']);
  expect(loaded.heroes[0]).toMatchObject({ path: [], story: [], goal: { k: 'idle' } });
  expect(loaded.heroes[0]?.hp).toBeGreaterThan(0);
  expect(loaded.monsters).toHaveLength(1);
  expect(loaded.plots[4]).toEqual({ type: null, level: 0, revenue: 0, builtAt: 0 });
  const ids = [...loaded.heroes, ...loaded.monsters].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  expect(loaded.nextId).toBeGreaterThan(Math.max(...ids));
});

it('a damaged minute of the books costs no treasury', () => {
  const books = { tax: 90, shop: 0, service: 0, spent: 0, upkeep: 0 };
  const loaded = load(newCity(3), (save) =>
    put(save, { incomeHist: [{ ...books, greatTax: 'x', purses: null }, books] }),
  );
  expect(incomeAverages(loaded).tax).toBe(90);
});

it('no number of a save makes a city stronger or more famous than any can become', () => {
  const each = (list: readonly { id: string }[], n: number) => Object.fromEntries(list.map(({ id }) => [id, n]));
  const most = (save: City) => {
    put(save, { relics: each(RELICS, 1e12), projects: each(PROJECTS, 1e12), projB: each(PROJECTS, 1e12) });
    put(save, { fameBonus: 1e12, wonders: { colossus: 1e12, spire: 1e12 }, wall: { lv: 1e9, hp: 1e12, sec: [1e12] } });
    put(save.arena, { rating: 1e12 });
  };
  const [plain, loaded] = [load(newCity(3)), load(newCity(3), most)];
  const [hero, same] = [loaded.heroes[0], plain.heroes[0]];
  if (!hero || !same) throw new Error('no founder');
  expect(heroPower(loaded, hero) / heroPower(plain, same)).toBeLessThan(10);
  expect(cityFame(loaded)).toBeLessThan(1e7);
  expect(loaded.arena.rating).toBeLessThan(5000);
  expect(wallRaidDefense(loaded)).toBeLessThan(1);
  expect(Math.max(wallHp(loaded), ...(loaded.wall?.sec ?? []))).toBeLessThan(1e6);
});

it('lives on after a load exactly as it would have without', () => {
  const root = twoCities(77);
  const { realm } = root;
  if (!realm) throw new Error('no realm');
  realm.treasury = 1e8;
  ['townhall', 'inn', 'blacksmith', 'market', 'tavern', 'lodge', 'guild', 'house'].forEach((type, i) => {
    Object.assign(realm.plots[i] ?? {}, { type, level: 9 });
  });
  for (let n = 0; n < 12; n++) realm.heroes.push(newHero(realm, 85 + n));
  const live = (city: City, from: number, to: number): void => {
    for (let tick = from; tick < to; tick++) gameTick(city, tick, true);
  };
  const order = (target: 0 | 1, name: string, ...args: unknown[]) =>
    expect(dispatchCommand(root, target, name, args), name).toBeNull();
  order(0, 'edict', 'war');
  order(1, 'kkOpen');
  live(root, 0, 2400);

  const save = stored(root);
  const loaded = loadCity(JSON.parse(save));
  if (!loaded) throw new Error('refused');
  expect(stored(loaded)).toBe(save);
  live(root, 2400, HOUR_S);
  live(loaded, 2400, HOUR_S);
  expect(root.totals.kills).toBeGreaterThan(0);
  expect(realm.totals.kills).toBeGreaterThan(0);
  expect(stored(loaded)).toBe(stored(root));
}, 60_000);
