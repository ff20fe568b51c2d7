import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { closeDatabase, type Database, databaseFile, openDatabase, writeQuickly } from './database';
import { statements } from './statements';

const root = mkdtempSync(join(tmpdir(), 'vandrith-'));
afterAll(() => rmSync(root, { recursive: true, force: true }));

const CITY = 'x'.repeat(5000);
function fill(folder: string, cities: number): Database {
  const db = openDatabase(folder);
  db.exec('CREATE TABLE cities (id INTEGER PRIMARY KEY, state TEXT)');
  const found = statements(db).insert('INSERT INTO cities (state) VALUES (?)');
  for (let i = 0; i < cities; i++) found(CITY);
  return db;
}
const count = (db: Database): number => statements(db).number('SELECT count(*) FROM cities')();

test('a store that was closed is one file with everything in it, and can be moved', () => {
  const [folder, other] = [join(root, 'closed'), join(root, 'moved')];
  closeDatabase(fill(folder, 20));
  expect(readdirSync(folder)).toEqual(['vandrith.db']);
  closeDatabase(openDatabase(other));
  writeFileSync(databaseFile(other), readFileSync(databaseFile(folder)));
  const db = openDatabase(other);
  expect(count(db)).toBe(20);
  closeDatabase(db);
});

test('a backup of a store in use has what was saved last; nothing is written over', () => {
  const [folder, to] = [join(root, 'used'), join(root, 'backup')];
  const db = fill(folder, 20);
  const backUp = () =>
    spawnSync(process.execPath, ['--import', 'tsx', 'server/backup.ts', to], {
      env: { ...process.env, VANDRITH_DATA: folder },
      encoding: 'utf8',
    });
  expect(backUp()).toMatchObject({ status: 0, stderr: '' });
  expect(readdirSync(to)).toEqual(['vandrith.db']);
  expect(backUp()).toMatchObject({ status: 1, stderr: `There is a database in ${to} already.\n` });
  const copy = openDatabase(to);
  expect(count(copy)).toBe(20);
  closeDatabase(copy);
  closeDatabase(db);
});

test('what needn’t wait for the disk leaves all else as sure as before, also when it fails', () => {
  const db = fill(join(root, 'quick'), 1);
  const sure = db.prepare('PRAGMA synchronous').all();
  writeQuickly(db, () => {
    expect(db.prepare('PRAGMA synchronous').all()).not.toEqual(sure);
  });
  expect(() => writeQuickly(db, () => db.exec('INSERT INTO cities VALUES (1, 2)'))).toThrow(/UNIQUE/);
  expect(db.prepare('PRAGMA synchronous').all()).toEqual(sure);
  closeDatabase(db);
});

test('a damaged store is refused', () => {
  const folder = join(root, 'damaged');
  closeDatabase(fill(folder, 200));
  const bytes = readFileSync(databaseFile(folder));
  bytes.fill(7, bytes.length / 2, bytes.length / 2 + 4096);
  writeFileSync(databaseFile(folder), bytes);
  expect(() => openDatabase(folder)).toThrow(/it is damaged/);
});

test('a store of a later release is left alone', () => {
  const folder = join(root, 'later');
  const db = fill(folder, 1);
  db.exec('PRAGMA user_version = 999');
  closeDatabase(db);
  expect(() => openDatabase(folder)).toThrow(/a newer release of the game has written it/);
});

test('a transaction that fills the disk fails for that reason, and leaves the store as it was', () => {
  const db = fill(join(root, 'full'), 20);
  db.exec('PRAGMA max_page_count = 60');
  const write = db.transaction(() => {
    for (let i = 0; i < 100; i++) db.exec(`INSERT INTO cities (state) VALUES ('${CITY}')`);
  });
  expect(write).toThrow(/full/);
  expect(count(db)).toBe(20);
  closeDatabase(db);
});
