import { expect, test } from 'vitest';
import { DAY_MS, HOUR_MS, WEEK_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { AllianceRecord } from '../../net/records/alliance';
import { feudHtml } from './feud';
import { sysText } from './systext';
import type { AllianceView } from './view';
import { limitText } from './weekly';

const MONDAY = 0;
const SUNDAY = 6;
const FOE = { foe: { tag: 'FOE', name: 'Foes', bot: false } };

/** The panel at ten on a day of the week, without a rival unless there is `more`. */
function panelOn(wd: number, n: number, more: object = {}): string {
  const none = { us: 0, them: 0 };
  const now = wd * DAY_MS + 10 * HOUR_MS;
  const feud = {
    cups: 0,
    streak: 0,
    best: 0,
    hist: [],
    days: [],
    wd,
    next: WEEK_MS,
    end: 6 * DAY_MS,
    theme: 'hunt',
    themeEnd: now + HOUR_MS,
    me: 0,
    final: 0,
    raids: none,
    bonus: none,
    total: none,
    ...more,
  };
  return feudHtml(
    { home: newCity(1), now, armed: '' } as unknown as AllianceView,
    { id: 1, n, bn: {}, members: [], feud } as unknown as AllianceRecord,
  );
}

test('on a Monday the feud begins tomorrow; from Tuesday on it says what scores', () => {
  const told = [MONDAY, 1].map((wd) => {
    const html = panelOn(wd, 2, FOE);
    return [/Begins tomorrow \(in 14/.test(html), /Scoring now/.test(html)];
  });
  expect(told).toEqual([
    [true, false],
    [false, true],
  ]);
});

test('a lord who is alone in his alliance isn’t promised a rival on any day', () => {
  for (const wd of [MONDAY, 3, SUNDAY]) {
    expect(panelOn(wd, 1)).toContain('needs at least 2 members');
    expect(panelOn(wd, 2)).toContain('Pairing happens');
  }
});

test('the chat names the Lords’ Army in the language of its reader, whatever the server called it', () => {
  const line = sysText({ sys: 'feud.sys.paired', args: { tag: 'RLM', foe: 'Realm Lords' } });
  expect(line).toContain('[RLM] Lords’ Army.');
});

test.each<[string, string, number, RegExp, object?]>([
  ['a hill', 'pvp.sys.won', 1, /^🚩 Eagle Hill: 🏆 VICTORY! We beat Elm/],
  ['a hill that is lost', 'pvp.sys.lost', 1, /^🚩 Eagle Hill: 🏳️ Defeat/],
  ['a field', 'pvp.sys.won', -1, /^🏆 VICTORY! We beat Elm.*Rewards/],
  ['a field that has paid nobody', 'pvp.sys.won', -1, /^🏆 VICTORY! We beat Elm.*paid already/, { unpaid: 1 }],
])('the chat tells the end of a battle for %s by its name', (_, sys, hl, said, more = {}) => {
  expect(sysText({ sys, args: { foe: 'Elm', hl, fid: 7, ...more } })).toMatch(said);
});

test('whoever can still give something hears how much, and not that he has reached the limit', () => {
  expect([limitText('daily', 110), limitText('daily', 0)]).toEqual([
    expect.stringContaining('110'),
    expect.stringContaining('reached'),
  ]);
});
