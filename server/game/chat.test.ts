import { afterAll, beforeAll, expect, test } from 'vitest';
import { DAY_MS } from '../../src/core/spans';
import type { ChatHistory } from '../../src/net/records/chat';
import { RealGame } from '../../tests/wire/realgame';

const game = new RealGame();
beforeAll(() => game.open());
afterAll(() => game.close());

test('old lines go, and a letter waits for whom hasn’t been there since it came', async () => {
  const { db } = game;
  const now = Date.now();
  const lords = ['Ada', 'Bo', 'Cem'];
  for (const [i, name] of lords.entries())
    db.prepare("INSERT INTO accounts (id, name, called, pass, made) VALUES (?, ?, ?, '', 0)").run(i + 1, name, name);
  const seen = db.prepare("REPLACE INTO war_lords (account, lord) VALUES (?, json_object('seen', ?))");
  seen.run(1, now);
  seen.run(2, now - 60 * DAY_MS);
  const say = db.prepare("INSERT INTO chat_lines (ch, author, reader, time, text) VALUES (?, 3, ?, ?, 'Hello')");
  for (const reader of [null, 1, 2])
    for (const days of [50, 5]) say.run(reader ? 'p' : 'w', reader, now - days * DAY_MS);
  await game.restart();
  const left = db.prepare('SELECT reader, count(*) AS n FROM chat_lines GROUP BY reader ORDER BY reader').all();
  expect(left).toEqual([
    { reader: null, n: 1 },
    { reader: 1, n: 1 },
    { reader: 2, n: 2 },
  ]);
});

test('however much was said since, a lord who was away finds how battles of his alliance have ended', async () => {
  const { db } = game;
  const now = Date.now();
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name: 'Edda', pass: 'stronghold', age: 1 });
  db.exec(`INSERT INTO alliances (id, tag, name, fold, made) VALUES (1, 'OAK', 'Oak', 'oak', 0);
    INSERT INTO members (account, ally, role, joined) SELECT id, 1, 'leader', 0 FROM accounts WHERE name = 'Edda'`);
  const say = db.prepare("INSERT INTO chat_lines (ch, ally, time, text, sys) VALUES ('a', 1, ?, '', ?)");
  for (const days of [4, 2]) for (const sys of ['pvp.sys.won', 'pvp.sys.half']) say.run(now - days * DAY_MS, sys);
  for (let i = 0; i < 200; i++) say.run(now, 'ally.sys.donated');
  const { a } = (await game.ask('chatHistory', {}, String(token))) as unknown as ChatHistory;
  const old = a.filter(({ time }) => time < now);
  expect([old, a[0]]).toMatchObject([[{ sys: 'pvp.sys.won', time: now - 2 * DAY_MS }], old[0]]);
});
