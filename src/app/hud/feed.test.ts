import { expect, test } from 'vitest';
import { called, said } from '../../core/said';
import { newHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { TOP_HALL } from '../../core/tables/buildings';
import { wonderCost } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { NewsDesk, Told } from '../../core/types/news';
import { forgetPassing, newDesk, putDown } from '../../game/news/desk';
import { spokenNews } from '../../game/news/spokennews';
import { buildWonder } from '../../game/town/wonder';
import type { GameUi } from '../gameui';
import { hearLog } from './feed';

/** The page of a lord who has read the log so far. */
function listener(city: City): { readonly ui: GameUi; readonly desk: NewsDesk } {
  const desk = newDesk();
  const tell = (news: Told): boolean => putDown(desk, spokenNews(news), 0);
  const ui = { s: city, w: 0, home: city, watching: null, desk, tell, serverNow: () => 0 } as unknown as GameUi;
  hearLog(ui);
  return { ui, desk };
}

test('the card of the first boss leads on to the ground that he barred', () => {
  const city = newCity(1);
  const [meadows, woods] = cityZones(city);
  const { ui, desk } = listener(city);
  if (city.zones[0]) city.zones[0].bossKills = 1;
  city.time++;
  pushLog(city, line('sim.log.bossDefeated', { boss: said(meadows?.bossKey ?? ''), names: 'Ada' }), 'boss');

  hearLog(ui);
  expect(desk.list).toMatchObject([
    { rank: 'moment', gains: [{ text: expect.stringContaining(woods?.name ?? '') }], go: { act: 'focusZone', v: '1' } },
  ]);
});

test('in the New Realm the card of a boss for whom the castle has waited speaks of that, and of its next own ground', () => {
  const [home, realm] = [newCity(1), newCity(2, 1)];
  home.realm = realm;
  const { ui, desk } = listener(home);
  for (const [i, zone] of realm.zones.entries()) Object.assign(zone, { unlocked: i < 6, bossKills: 0 });
  Object.assign(realm.plots[0] ?? {}, { level: 2 });
  Object.assign(realm.zones[0] ?? {}, { bossKills: 1 });
  realm.time++;
  const boss = said(cityZones(realm)[0]?.bossKey ?? '');
  pushLog(realm, line('sim.log.bossDefeated', { boss, names: 'Ada' }), 'boss');
  hearLog(ui);
  expect(desk.list).toMatchObject([{ w: 1, title: expect.stringContaining('Castle 3'), go: { act: 'look' } }]);
  expect(desk.list[0]?.gains?.map(({ text }) => text).join()).toContain('Timeless Lands');

  // The lord of a ground that lies aside bars no way.
  const aside = cityZones(realm).findIndex(({ shared }) => shared);
  Object.assign(realm.zones[aside] ?? {}, { bossKills: 1 });
  realm.time++;
  const border = said(cityZones(realm)[aside]?.bossKey ?? '');
  pushLog(realm, line('sim.log.bossDefeated', { boss: border, names: 'Ada' }), 'boss');
  hearLog(ui);
  const told = desk.list.splice(1).map(({ title, gains }) => [title, gains]);
  expect(told).toEqual([[expect.stringContaining('first time'), undefined]]);

  // Monsters come there by power, not by level.
  Object.assign(realm.plots[0] ?? {}, { level: 9 });
  realm.time++;
  const wild = cityZones(realm)[8];
  pushLog(realm, line('game.actions.zoneUnlocked', { name: wild ? called(wild) : '' }), 'good');
  hearLog(ui);
  expect(desk.list[1]).toMatchObject({ title: expect.stringContaining('Timeless Lands'), rank: 'moment' });
  expect(desk.list[1]?.text).not.toContain('Lv');
});

test.each([
  [3, 0],
  [6, 1],
])('a new ground has a card once it takes days: castle %d', (level, cards) => {
  const city = newCity(1);
  Object.assign(city.plots[0] ?? {}, { level });
  const { ui, desk } = listener(city);
  city.time++;
  const ground = cityZones(city)[4];
  pushLog(city, line('game.actions.zoneUnlocked', { name: ground ? called(ground) : '' }), 'good');
  hearLog(ui);
  expect(desk.list.map(({ go }) => go?.v)).toEqual(['4'].slice(0, cards));
});

test('the fall that the castle has waited for leads to the castle, and that of the Lich names all that he has left', () => {
  const city = newCity(1);
  Object.assign(city.plots[0] ?? {}, { level: 6 });
  Object.assign(city.zones[0] ?? {}, { bossKills: 9 });
  Object.assign(city.zones[4] ?? {}, { bossKills: 1 });
  const { ui, desk } = listener(city);
  city.time++;
  const boss = said(cityZones(city)[4]?.bossKey ?? '');
  pushLog(city, line('sim.log.bossDefeated', { boss, names: 'Ada' }), 'boss');
  pushLog(city, line('sim.log.lichDefeated', { icon: '', boss: 'Lich', gold: 90, fame: 30, names: 'Ada' }), 'boss');
  pushLog(city, line('game.arena.relic', { icon: '🧿', name: 'Amulet', why: 'Lich', desc: '' }), 'good');
  hearLog(ui);
  expect(desk.list.map(({ rank, title, go }) => [rank, title, go?.act])).toEqual([
    ['moment', expect.stringContaining('Castle 7'), 'look'],
    ['moment', expect.any(String), 'bag'],
  ]);
  const spoils = desk.list[1]?.gains?.map(({ text }) => text).join();
  expect(spoils).toMatch(/Amulet.*Weapon Chest/);
});

test('wages that couldn’t be paid are told, and stay behind the bell', () => {
  const city = newCity(1);
  const { ui, desk } = listener(city);
  city.time++;
  pushLog(city, line('sim.log.salariesUnpaid'), 'bad');
  hearLog(ui);
  expect(desk.list).toMatchObject([{ text: expect.stringContaining('wages'), loss: true }]);
});

test('who has left the city for good is told after a night, too', () => {
  const city = newCity(1);
  const { ui, desk } = listener(city);
  city.time++;
  pushLog(city, line('sim.log.heroEmigrates', { name: 'Ada' }), 'bad');
  hearLog(ui);
  forgetPassing(desk);
  expect(desk.list).toMatchObject([{ text: expect.stringContaining('Ada') }]);
});

test('of two titles that a hero has earned meanwhile the higher one is told', () => {
  const city = newCity(1);
  const names = ['Ada Stone', 'Bo Reed'];
  city.heroes = names.map((name, i) => Object.assign(newHero(city, 30), { id: i, name, rank: 1 }));
  const { ui, desk } = listener(city);
  city.time++;
  for (const [hero, title] of [
    [0, 'Knight'],
    [1, 'Ranger'],
    [0, 'Champion'],
  ] as const)
    pushLog(city, line('sim.log.promoted', { name: names[hero] ?? '', title }), 'hero');
  hearLog(ui);
  expect(desk.list.map(({ text }) => text)).toEqual([
    expect.stringMatching(/Bo.*Ranger/),
    expect.stringMatching(/Ada.*Champion/),
  ]);
});

test('a world boss who has fallen in his other city has a card, and what it has repelled or lost a word', () => {
  const [home, realm] = [newCity(1), newCity(2, 1)];
  home.realm = realm;
  home.heroes = [Object.assign(newHero(home, 30), { id: 7, name: 'Ada Stone' })];
  const { ui, desk } = listener(home);
  Object.assign(ui, { s: realm });
  hearLog(ui);
  home.time++;
  const fall = { icon: '💀', boss: 'Soul Reaper', gold: 3_700_000, fame: 25, names: 'Ada Stone' };
  pushLog(home, line('def.log.repelled', { n: 3, gold: 9 }), 'good');
  pushLog(home, line('sim.log.raidLooted', { gold: 9 }), 'bad');
  // An answer that he has settled on may have cost something.
  const answer = { icon: '🦹', title: 'Thieves', msg: 'They took 12%.' };
  for (const kind of ['info', 'bad'] as const) pushLog(home, line('game.events.resultAuto', answer), kind);
  pushLog(home, line('sim.log.wbDefeated', fall), 'boss');
  hearLog(ui);
  expect(desk.list).toMatchObject([
    { rank: 'word' },
    { rank: 'word', w: 0, loss: true, raid: true },
    { rank: 'word', w: 0, loss: true },
    {
      rank: 'end',
      w: 0,
      weight: 3_700_000,
      picture: 'trophy wb_reaper 7',
      text: expect.stringContaining('Soul Reaper'),
    },
  ]);
});

test('whoever buys a wonder hears of it by a card, with what it brings', () => {
  const city = newCity(1);
  Object.assign(city.plots[0] ?? {}, { level: TOP_HALL });
  const { ui, desk } = listener(city);
  Object.assign(city, { treasury: wonderCost(city, 'spire'), time: city.time + 1 });
  expect(buildWonder(city, city, 'spire')).toBeNull();
  hearLog(ui);
  expect(desk.list).toMatchObject([{ rank: 'moment', text: expect.stringMatching(/Sword Spire.*attack \+1%/) }]);
});
