import { expect, it, vi } from 'vitest';
import { spoken } from '../../core/said';
import { HOUR_MS, WEEK_MS } from '../../core/spans';
import { spokenNews } from '../../game/news/spokennews';
import type { AllianceRecord, AllianceRole, AllianceState } from '../../net/records/alliance';
import { passwordSignIn } from '../../net/signin';
import { memoryStorage } from '../../settings/memorystorage';
import { keepPlace, lastPlace, placeNews } from './place';

const members = [{ name: 'Bora', role: 'leader' }] as unknown as AllianceRecord['members'];
const state = (role?: AllianceRole, applied: number[] = []): AllianceState => ({
  invites: [],
  applied,
  cd: 0,
  blocked: [],
  ally: role ? ({ id: 7, name: 'Wolves', role, members } as AllianceRecord) : null,
});

it.each([
  ['is accepted', state(undefined, [7]), state('member'), /joined Wolves/],
  ['accepts a call himself', state(), state('member'), null],
  ['is promoted', state('member'), state('officer'), /officer of Wolves/],
  ['inherits the lead', state('officer'), state('leader'), /lead Wolves/],
  ['gives way to another leader', state('leader'), state('officer'), /^👑 Bora now leads/],
  ['loses his office', state('officer'), state('member'), /ordinary member/],
  ['leaves by himself', state('member'), { ...state(), cd: 7 }, /no longer belong to Wolves/],
  ['sees it disbanded', state('member'), state(), /leader has disbanded/],
  ['reads other news', state('member'), state('member'), null],
])('a lord who %s hears of it once', (_, was, now, words) => {
  const news = placeNews(was, now);
  if (words) expect(spoken(news?.text ?? '')).toMatch(words);
  else expect(news).toBeNull();
});

it('whoever is thrown out reads by whom, what he still has a part in, and from when he may join another', () => {
  const out = { ...state(), out: { ally: 7, by: 'Ada', at: 0 } };
  const told = (now: number, cd: number): string => {
    const news = placeNews(state('officer'), { ...out, cd }, now);
    const { title, text, rows } = spokenNews({ k: '', rank: 'word', text: '', ...news });
    return JSON.stringify([title, text, rows]);
  };
  expect(told(0, 0)).toMatch(/Wolves.*Ada has removed you.*for 1d.*at once/);
  expect(told(20 * HOUR_MS, 22 * HOUR_MS)).toMatch(/for 4.h.*in 2.h/);
  expect(told(30 * HOUR_MS, 0)).not.toMatch(/prizes/);
  expect(placeNews(state(), out)).toBeNull();
});

it('a lord hears at his return what others have made of him', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  keepPlace(3, state('officer'), 5);
  const was = lastPlace(3);
  const reads = (now: AllianceState, at: number) => spoken((was && placeNews(was, now, at)?.text) ?? '');
  expect(reads(state('leader'), 6)).toMatch(/lead Wolves/);
  expect(reads(state(), 6)).toMatch(/has disbanded/);
  // He may as well have been thrown out: after so long nobody knows.
  expect(reads(state(), 5 + WEEK_MS)).toMatch(/no longer belong/);
  expect(lastPlace(4)).toBeNull();
  vi.unstubAllGlobals();
});

it('whoever founds his city anew in another world hears nothing of his old alliance', async () => {
  vi.stubGlobal('localStorage', memoryStorage());
  vi.stubGlobal('fetch', async () => new Response('{"token":"new"}'));
  keepPlace(1, state('leader'), 0);
  await passwordSignIn('register', 'Ada', 'stronghold');
  expect(lastPlace(1)).toBeNull();
  vi.unstubAllGlobals();
});
