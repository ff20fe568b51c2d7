/*
 * Checks the rules of the news desk: what is listed, what counts as told, and what two copies of a
 * desk make of each other when joined. Each test builds its own desk and passes in the clock in
 * milliseconds, so nothing depends on real time or on another test. Several expectations call
 * functions that change the desk inside an array literal; its elements are evaluated from left to
 * right, so their order is part of the test.
 */
import { expect, test } from 'vitest';
import { said } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import type { News, NewsDesk } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import {
  addGains,
  clearDesk,
  forgetLosses,
  forgetUndone,
  joinDesks,
  markRead,
  newDesk,
  noteHeard,
  putDown,
  withUnread,
} from './desk';
import { sayAnew } from './spokennews';

/**
 * The text defaults to the key, and the rank to 'end'; a test names only the fields that matter to
 * it.
 */
const news = (k: string, more: Partial<News> = {}): News => ({ k, rank: 'end', text: k, ...more });
const names = (list: readonly { k: string }[]): string[] => list.map(({ k }) => k);
const put = (desk: NewsDesk, list: readonly News[], clock = 0): void => {
  for (const one of list) putDown(desk, one, clock);
};

test('what has happened is told once under its name, and the last word of a thing takes the place of the others', () => {
  const desk = newDesk();
  put(desk, [news('raid 1'), news('raid 1'), news('taken', { of: 'keep' }), news('lost', { of: 'keep' })]);
  expect(names(desk.list)).toEqual(['raid 1', 'lost']);
  // Gains are attached through the subject in `of`: 'keep' finds the item 'lost', while nothing on
  // the desk is about 'boss', so that call gives false.
  expect([addGains(desk, 'keep', [{ icon: '', text: '+5' }]), addGains(desk, 'boss', [])]).toEqual([true, false]);
  expect(desk.list[1]?.gains).toHaveLength(1);
  noteHeard(desk, 'raid 1', 0);
  put(desk, [news('raid 1')]);
  expect(names(desk.list)).toEqual(['lost']);
});

test('friends who give each day push out no other news', () => {
  const desk = newDesk();
  const gift = { from: 'Bo', msg: '', relics: [] };
  // The 100 gifts and the season make 101 items, and the season, put down first, is still at the
  // front.
  put(desk, [news('season'), ...Array.from({ length: 100 }, (_, n) => news(`gift ${n}`, { gift }))]);
  expect([desk.list.length, desk.list[0]?.k]).toEqual([101, 'season']);
});

test('two pages of one lord know together what he has been told, and what it has cost him until he has read it', () => {
  const [phone, desk] = [newDesk(), newDesk()];
  for (const device of [phone, desk]) put(device, [news('raided', { loss: true })]);
  put(desk, [news('arena')]);
  noteHeard(phone, 'raided', 0);
  // Only the phone has heard of the raid, yet that is enough to take it off the joined list. Its
  // loss stays until forgetLosses, and then the phone's copy, which still has it, can't bring it
  // back.
  const joined = joinDesks(phone, desk, 0);
  expect([names(joined.list), names(joined.losses)]).toEqual([['arena'], ['raided']]);
  forgetLosses(joined, 0);
  expect(joinDesks(joined, phone, 0).losses).toEqual([]);
});

test('news is said anew, but for what an update has given other values: that stays as it was written', () => {
  const desk = newDesk();
  const rows = (h: string) => [['Fallen', `Alp ${h}`]] as const;
  // This message is given `h`, whereas the second item below gives it `at`. Only the latter is
  // spoken anew; the former keeps its written rows.
  const lock = said('result.lock', { h: 6 });
  put(desk, [
    news('old', { rows: rows('(back in 6 h)'), said: { text: 'old', rows: [['Fallen', lock]] } }),
    news('new', { text: '?', said: { text: said('result.lock', { at: '14:05' }) } }),
  ]);
  sayAnew(desk);
  expect(desk.list).toMatchObject([{ rows: rows('(back in 6 h)') }, { text: 'back at 14:05' }]);
});

test('an older record brings nothing back, and a device without one goes on where the lord has stopped', () => {
  const page = { ...newDesk(), heard: [50, 20], lang: 'tr' };
  const team = news('out', { of: 'dungeon' });
  put(page, [team, news('end', { of: 'dungeon' }), news('report', { rank: 'kept' })]);
  const saved = { ...newDesk(), heard: [40, 30], list: [team, news('report', { rank: 'home' })] };
  // Joined in both orders, to show that neither side is favoured: the larger number wins at each
  // place of `heard`, 'end' replaces the older 'out' about the same dungeon, and the report stays
  // 'kept' rather than going back to 'home'.
  for (const joined of [joinDesks(page, saved, 0), joinDesks(saved, page, 0)]) {
    expect([joined.list.map(({ k, rank }) => `${k} ${rank}`), joined.heard]).toEqual([
      ['end end', 'report kept'],
      [50, 30],
    ]);
  }
  expect(joinDesks(newDesk(), page, 0)).toEqual(page);
});

test('an alarm is news again as soon as it has been heard everywhere, rewards that he has left at a later start, all else never', () => {
  const desk = newDesk();
  const all = [news('built', { w: 0 }), news('gate', { w: 0, rank: 'alarm' }), news('day 5', { rank: 'day' })];
  // Offers the same three items again at a given time and returns what is then listed, so each
  // call builds on the ones before.
  const again = (clock: number): string[] => {
    put(desk, all, clock);
    return names(desk.list);
  };
  again(0);
  // The gate by a slip over a window, and by the flag that hangs beyond it.
  for (const k of ['built', 'gate', 'day 5', 'gate']) noteHeard(desk, k, 0);
  // After one second nothing returns; after two minutes the alarm does, and after two hours the
  // day's reward as well. 'built' stays away throughout.
  expect([again(1000), again(2 * MINUTE_MS), again(120 * MINUTE_MS)]).toEqual([[], ['gate'], ['gate', 'day 5']]);
  // Nobody has heard it until it was over.
  clearDesk(desk, 240 * MINUTE_MS);
  // Clearing at four hours takes the unheard alarm off the list but leaves the reward.
  expect(names(desk.list)).toEqual(['day 5']);
});

test('however much he has been told in two weeks, an older record doesn’t repeat the last minutes', () => {
  const desk = newDesk();
  for (let n = 0; n < 600; n++) noteHeard(desk, `raid ${n}`, n);
  put(desk, [news('built', { w: 0 })], 600);
  // The copy is taken while 'built' is still unheard, so only the memory of the newer desk can
  // keep it off the joined list.
  const saved = structuredClone(desk);
  noteHeard(desk, 'built', 600);
  noteHeard(desk, 'raid 600', 600);
  // Fewer than 600 names remembered shows that old ones are dropped; the empty list shows that the
  // latest are not.
  expect([joinDesks(desk, saved, 600).list, Object.keys(desk.told).length < 600]).toEqual([[], true]);
});

test('however many slips he reads, no card comes again, and a phone that he has put away repeats none of them', () => {
  const desk = { ...newDesk(), heard: [10] };
  put(desk, [news('cube 12'), news('built', { rank: 'word' })]);
  // The phone's copy still lists both items, and 600 more slips are then heard on the desk alone.
  const phone = structuredClone(desk);
  for (const k of ['cube 12', 'built']) noteHeard(desk, k, 0);
  for (let n = 0; n < 600; n++) {
    put(desk, [news(`alchemist ${n}`, { rank: 'word' })]);
    noteHeard(desk, `alchemist ${n}`, 0);
  }
  desk.heard = [5000];
  expect([putDown(desk, news('cube 12'), 0), joinDesks(phone, desk, 0).list]).toEqual([false, []]);
});

test('where more has gathered than anybody reads, small news makes room, and stolen gold stays', () => {
  const desk = newDesk();
  put(desk, [
    news('report', { rank: 'home' }),
    news('robbed', { rank: 'word', loss: true }),
    ...Array.from({ length: 99 }, (_, n) => news(`${n}`, { rank: 'word' })),
  ]);
  // Of 101 items fewer than 99 remain. The report and the robbery keep their places in front, and
  // the newest small item, '98', survives at the end.
  expect([...names(desk.list).slice(0, 2), desk.list.at(-1)?.k]).toEqual(['report', 'robbed', '98']);
  expect(desk.list.length).toBeLessThan(99);
});

test('of a life that a backup has undone a device knows nothing any more, but of the last minutes before a save', () => {
  const now = 5 * 60 * MINUTE_MS;
  const desk = newDesk();
  put(desk, [news('waits')]);
  for (const [k, at] of [['_gift 9', 0] as const, ['siege 4', 0] as const, ['_gift 11', now] as const])
    noteHeard(desk, k, at);
  // With 9 nothing has been undone, and the very same desk comes back, not a copy.
  expect(forgetUndone(desk, 9, now)).toBe(desk);
  const undone = forgetUndone(desk, 8, now);
  // With 8, 'gift 9' lies beyond the save, so the desk is emptied of it, of the siege and of the
  // waiting item. '_gift 11' is beyond it too, but was heard just now and is kept.
  expect([Object.keys(undone.told), undone.list]).toEqual([['_gift 11'], []]);
});

test('a report that he hasn’t read and the next one become one, and a later part of the same time away takes its place', () => {
  // Fills in only the fields this test needs, hence the cast. `since` tells one absence from
  // another.
  const part = (since: number, away: number) =>
    ({
      away,
      seconds: away,
      cities: [{ world: 0, since, treasury: away, ups: [], upN: 0 }],
    }) as unknown as OfflineReport;
  const desk = newDesk();
  put(desk, [news('report 1', { rank: 'home', report: part(100, 8) })]);
  const next = (): number => withUnread(desk, part(900, 1), 1000).away;
  // The next absence, since 900, is added to the unread one: 8 + 1 = 9. The part since 100 belongs
  // to the same absence, so its 9 replaces the 8 instead of making 17.
  expect([next(), withUnread(desk, part(100, 9), 1000).away]).toEqual([9, 9]);
  // It may still lie open.
  markRead(desk, 'report 1');
  // Once read, the report no longer adds its 8 to the next, though it is still on the list.
  expect([next(), desk.list.length]).toEqual([1, 1]);
  noteHeard(desk, 'report 1', 0);
  expect(next()).toBe(1);
});
