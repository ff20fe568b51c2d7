import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';
import { afterAll, expect, test } from 'vitest';
import { closeDatabase, type Database, databaseFile, openDatabase } from './database';
import { startGame } from './game/start';
import { statements } from './statements';

/** Two lords have played in it: Ada has sent a party against Işık. */
const OLD_STORE = new URL('./oldstore.db.br', import.meta.url);

const folders = Array.from({ length: 2 }, () => mkdtempSync(join(tmpdir(), 'vandrith-')));
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});

const columnsOf = (db: Database): string[] =>
  statements(db)
    .all<{ place: string }>(
      `SELECT own.name || '.' || info.name AS place FROM sqlite_schema AS own, pragma_table_info(own.name) AS info
       WHERE own.type = 'table' ORDER BY place`,
    )()
    .map(({ place }) => place);

const indexesOf = (db: Database): string[] =>
  statements(db)
    .all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'index' ORDER BY name")()
    .map(({ name }) => name);

test('a store of an earlier release gets every column and index that was added since, and its lords find their cities', async () => {
  const [folder = '', other = ''] = folders;
  writeFileSync(databaseFile(folder), brotliDecompressSync(readFileSync(OLD_STORE)));
  const old = openDatabase(folder);
  const { state } = old.prepare('SELECT state FROM cities WHERE account = 2').get() as { state: Uint8Array };
  // Releases before that one had none of these.
  old.exec(`
    ALTER TABLE cities DROP COLUMN lang;
    ALTER TABLE cities DROP COLUMN card;
    ALTER TABLE court_sieges DROP COLUMN open;
    DROP INDEX accounts_called;
    DROP INDEX IF EXISTS scores_of;
    ALTER TABLE accounts DROP COLUMN called;
  `);
  const play = await startGame(old);
  const { passwordSignIn } = play.accounts.operations;
  const lord = { mode: 'login', name: 'IŞIK', pass: 'stronghold' };
  expect(await passwordSignIn(null, lord, '127.0.0.1')).toMatchObject({ name: 'Işık' });
  expect(play.towns.stored(2)).toMatchObject({ state, lang: 'en' });
  await play.close();

  const fresh = openDatabase(other);
  await (await startGame(fresh)).close();
  expect(columnsOf(old), 'a column without its `addColumn`').toEqual(columnsOf(fresh));
  expect(indexesOf(old)).toEqual(indexesOf(fresh));
  closeDatabase(old);
  closeDatabase(fresh);
});
