import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { isCalled, musterOn } from '../../game/defence/muster';
import { siegeRecord } from '../../game/defence/sieges';
import { spawnMonster } from '../../game/hunt/spawn';
import { musterHeroes } from '../../game/online/war';
import { dispatchCommand, type OrderOutcome, packOrder } from '../../game/orders/commands';
import type { GameUi } from '../gameui';
import { NowBoard } from './agenda';
import { callHunters, raidNote, thiefNote } from './raidnote';
import { followRaid, goldDue, huntersOut, letHuntersGo, metRaiders, RaidTale } from './raidtale';

const raider = (id: number): Monster =>
  ({ id, type: 'blob', zone: -1, level: 3, hp: 9, maxHp: 9, x: 80, z: 0 }) as Monster;

const uiOf = (s: City, tale = new RaidTale()): GameUi =>
  ({
    s,
    home: s,
    tale,
    watching: null,
    view: { inBattle: false },
    now: new NowBoard(),
    fightMark: { cam: { stays: false } },
  }) as GameUi;

function raided(treasury = 100_000): City {
  const city = newCity(7);
  city.treasury = treasury;
  city.monsters = [1, 2, 3, 4].map(raider);
  Object.assign(city.raid, { active: true, count: 4, stolen: 0 });
  return city;
}

test('the treasury shows stolen gold until the thief has it, and no longer when nobody leads him', () => {
  const tale = new RaidTale();
  const city = raided();
  const due = (underWay: number, now: number): number => {
    goldDue(tale, city, underWay, now);
    return tale.due;
  };
  expect(due(0, 900)).toBe(0);
  city.raid.sk = 300;
  expect([due(0, 1000), due(300, 1100), due(300, 7000), due(0, 7100)]).toEqual([300, 300, 300, 0]);
  delete city.raid.sk;
  expect(due(0, 9000)).toBe(0);
  city.raid.sk = 200;
  expect([due(0, 10_000), due(0, 10_700)]).toEqual([200, 0]);
});

test('the bill of a raid names the thief, what the others left behind, the wages of that time, and who fell', () => {
  const city = raided();
  const tale = new RaidTale();
  const { raid } = city;
  const [hero, hunter] = city.heroes;
  if (hero) Object.assign(hero, { state: 'hunting', goal: { k: 'defend' } });
  followRaid(tale, city, 0);
  const each = (tale.running?.wanted ?? 0) / 4;
  Object.assign(raid, { stolen: 30, sk: 30 });
  // Who falls in the field has nothing to do with it.
  for (const one of [hero, hunter]) if (one) one.state = 'dead';
  followRaid(tale, city, 250);
  expect([tale.bill, tale.counts]).toEqual([null, false]);
  city.minuteTimer += 50;
  city.incomeHist.push({ tax: 0, shop: 0, service: 0, spent: 0, upkeep: 323 });
  followRaid(tale, city, 9000);
  expect(tale.counts).toBe(true);
  Object.assign(raid, { active: false, wave: 1, last: { t: city.time, g: 30, won: true } });
  delete raid.sk;
  followRaid(tale, city, 9250);
  expect(tale.bill).toMatchObject({ count: 4, thief: 30, looted: 0, held: 100_000, wages: 323, fallen: [hero?.name] });
  expect(tale.bill?.safe).toBe(Math.round(3 * each));
  expect(tale.running).toBeNull();
});

test('whoever falls to another lord’s raiders meanwhile doesn’t stand in the monsters’ bill', () => {
  const city = raided();
  const tale = new RaidTale();
  const [first, second, third] = city.heroes;
  if (!first || !second || !third) throw new Error('no heroes');
  for (const hero of [first, second, third]) Object.assign(hero, { state: 'hunting', goal: { k: 'defend' } });
  followRaid(tale, city, 0);
  // He falls to the monsters, and is up again before the raiders come.
  third.state = 'dead';
  followRaid(tale, city, 100);
  third.state = 'hunting';
  first.state = 'dead';
  // A guest with the number of one who falls to the monsters.
  const met = [first, third].map((hero) => heroBattleSnapshot(city, hero));
  const defence = [...met, { ...heroBattleSnapshot(city, second), u: 9 }];
  metRaiders(tale, defence);
  second.state = 'dead';
  followRaid(tale, city, 250);
  Object.assign(city.raid, { active: false, wave: 1 });
  followRaid(tale, city, 500);
  expect(tale.bill?.fallen).toEqual([third.name, second.name]);
});

test.each([
  ['with the alarm', 59, 172],
  ['long before it', 20, 0],
])('wages that were paid %s belong to the bill or not', (_, minuteTimer, wages) => {
  const city = raided(1545);
  const tale = new RaidTale();
  city.minuteTimer = minuteTimer;
  city.incomeHist.push({ tax: 0, shop: 0, service: 0, spent: 0, upkeep: 172 });
  followRaid(tale, city, 0);
  Object.assign(city.raid, { active: false, wave: 1 });
  followRaid(tale, city, 250);
  expect(tale.bill?.wages).toBe(wages);
});

test.each<[string, (ui: GameUi) => void, boolean]>([
  ['for the raid alone are let go', () => {}, true],
  ['before his page began anew are let go', (ui) => Object.assign(ui, { tale: new RaidTale() }), true],
  ['with all others, for a march that comes, stay', ({ home }) => musterHeroes(home, 100), false],
  ['stay while another lord is on his way', (ui) => Object.assign(ui, { siege: {} }), false],
])('hunters who were called %s after it', (_, meanwhile, free) => {
  const city = raided();
  const [hunter, fighter] = city.heroes;
  Object.assign(hunter ?? {}, { state: 'hunting', zone: 0, goal: { k: 'zone' } });
  Object.assign(fighter ?? {}, { state: 'hunting', zone: ALTAR, goal: { k: 'zone' } });
  const ui = uiOf(city);
  ui.exec = (w, name, ...args) => dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<typeof name>;
  ui.order = (name, ...args) => typeof ui.exec(0, name, ...args) !== 'string';
  callHunters(ui);
  letHuntersGo(ui);
  // As many as the button says.
  expect([huntersOut(city), city.heroes.filter((hero) => isCalled(city, hero))]).toEqual([1, [hunter]]);
  meanwhile(ui);
  city.raid.active = false;
  letHuntersGo(ui);
  expect(musterOn(city)).toBe(!free);
});

test.each<[string, (city: City) => void, boolean]>([
  ['before the lord’s eyes', () => {}, true],
  ['while his page slept', (city) => (city.time += 200), false],
  ['while others go on fighting', (city) => Object.assign(city.raid, { active: true }), false],
])('a siege that ends %s has a bill or leaves its end to the log', (_, meanwhile, billed) => {
  const city = newCity(7);
  const tale = new RaidTale();
  const siege = Object.assign(siegeRecord(city), { active: true, count: 3 });
  followRaid(tale, city, 0);
  Object.assign(siege, { active: false, stolen: 500, wave: 1 });
  meanwhile(city);
  followRaid(tale, city, 250);
  expect(tale.bill !== null).toBe(billed);
});

test('a siege has its flag and its bill like a raid', () => {
  const city = newCity(7);
  const tale = new RaidTale();
  const siege = Object.assign(siegeRecord(city), { active: true, count: 3 });
  city.monsters = [1, 2, 3].map(raider);
  followRaid(tale, city, 0);
  expect(raidNote(uiOf(city, tale))).toMatchObject({ k: 'siege', kind: 'raiders', hang: Number.POSITIVE_INFINITY });
  Object.assign(siege, { active: false, stolen: 500, wave: 1 });
  followRaid(tale, city, 250);
  expect(tale.bill).toMatchObject({ kind: 'siege', looted: 500, thief: 0 });
  expect(raidNote(uiOf(city, tale))?.kind).toBe('lost');
});

test('over another battle the flag names the city, and leaves out how the fight goes on there', () => {
  const city = raided();
  const ui = uiOf(city);
  const keys = (): unknown[] => (['city', 'window', 'room'] as const).map((place) => raidNote(ui, place)?.k);
  ui.tale.thief = 'comes';
  expect(keys()).toEqual(['raidComes', 'raid', 'raid']);
  const othersToStop = (): boolean => raidNote(ui)?.text.includes('the others') === true;
  expect(othersToStop()).toBe(true);
  Object.assign(ui.tale, { thief: null, counts: true, watched: true });
  expect(raidNote(ui, 'window')?.text).toContain('attacking the city');
  expect(raidNote(ui, 'city')?.text).not.toContain('attacking the city');
  // He still runs when the others have been beaten.
  Object.assign(ui.tale, { thief: 'goes', gold: city.treasury });
  city.raid.active = false;
  expect(keys()).toEqual(['raidGoes', undefined, undefined]);
  expect(othersToStop()).toBe(false);
  // For a few coins nobody is alarmed.
  ui.tale.gold = 1;
  expect(keys()).toEqual([undefined, undefined, undefined]);
});

/** The buttons of a flag, in their order. */
const deeds = (buttons = ''): string[] => [...buttons.matchAll(/data-act="(\w+)"/g)].map(([, act = '']) => act);

test('from the alarm on the flag offers what helps most, and the way to the fight until he looks on', () => {
  const city = raided();
  const ui = uiOf(city);
  const offered = (): string[] => deeds(raidNote(ui)?.buttons);
  expect(offered()).toEqual(['focusCity']);
  const [hunter] = city.heroes;
  if (hunter) Object.assign(hunter, { state: 'hunting', zone: 0, goal: { k: 'hunt' } });
  // What a raid is he is to see first.
  city.raid.wave = 0;
  expect(offered()).toEqual(['focusCity']);
  // He has been there, and may be back in the city.
  ui.fightMark.cam.knows = true;
  expect(offered()).toEqual(['raidCall', 'focusCity']);
  expect(raidNote(ui)?.buttons).toContain('hunters: 1<');
  // Whoever strikes a boss comes later.
  const { id } = spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
  const late = Object.assign(newHero(city, 4), { state: 'hunting', zone: 0, target: id });
  city.heroes.push(late);
  expect(raidNote(ui)?.buttons).toContain('hunters: 1+<');
  city.heroes.pop();
  city.raid.wave = 1;
  expect(offered()).toEqual(['raidCall', 'focusCity']);
  city.wall = { lv: 1, hp: 200 };
  // Mending costs more than these could carry off.
  expect(offered()).toEqual(['raidCall', 'focusCity']);
  followRaid(ui.tale, city, 0);
  Object.assign(ui.tale.running ?? {}, { wanted: 5000 });
  expect(offered()).toEqual(['wallFix', 'focusCity']);
  ui.tale.watched = true;
  expect(offered()).toEqual(['wallFix']);
  // Over a battle that he watches meanwhile the flag hangs as well.
  Object.assign(ui.tale, { watched: false });
  Object.assign(ui.view, { inBattle: true });
  expect(offered()).toEqual(['wallFix']);
});

test.each<[string, (city: City) => void, string[] | null]>([
  ['in a poor city he is best met by spending', (city) => Object.assign(city, { treasury: 500 }), ['advice']],
  ['unless there is nothing to buy', (city) => Object.assign(city, { treasury: 20 }), []],
  ['in a rich one he can’t carry more', () => {}, []],
  ['a weak wall comes first', (city) => Object.assign(city, { wall: { lv: 1, hp: 300 } }), ['wallFix']],
  ['nothing of him while there is time', ({ raid }) => Object.assign(raid, { timer: 300 }), null],
  ['nor where no wall keeps the others out', (city) => Object.assign(city, { wall: { lv: 1, hp: 0, broke: 1 } }), null],
])('the thief is announced before the raid: %s', (_, change, acts) => {
  const city = newCity(7);
  city.treasury = 50_000;
  city.raid.timer = 30;
  change(city);
  const note = thiefNote(uiOf(city));
  expect(note && deeds(note.buttons)).toEqual(acts);
});
