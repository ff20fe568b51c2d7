import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, expect, test, vi } from 'vitest';
import type { AllianceState } from '../../src/net/records/alliance';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';
import { openOwnerDoor, ownerDoor } from '../ownerdoor';

const game = new RealGame();
const lords = lordsOf(game);
const folder = mkdtempSync(join(tmpdir(), 'vandrith-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const obey = (...words: string[]): Promise<string> => game.play.obey(words, '');
const signIn = (name: string, pass: string) => game.ask('passwordSignIn', { mode: 'login', name, pass });

test('who is muted hears of it at once, and may write again when the owner lets him', async () => {
  const { net, id } = await lords.enter('Ada', 500);
  const muted = (): number | undefined => (net.news.last.ally as AllianceState | undefined)?.muted;
  expect(await obey('mute', 'ada', '7d')).toMatch(/^Ada may not write until 2/);
  await vi.waitFor(() => expect(muted()).toBeGreaterThan(Date.now()));
  expect(game.db.prepare('SELECT until FROM mutes WHERE account = ?').get(id)).toBeTruthy();
  await obey('mute', 'Ada', '0');
  await vi.waitFor(() => expect(muted()).toBeUndefined());
  await expect(obey('mute', 'Ada', 'long')).rejects.toThrow('For how long?');
  await expect(obey('mute', 'Nobody', '7d')).rejects.toThrow('Nobody is called Nobody.');
});

test('`npm run lord` signs a lord out, and reads his new password where nobody else can', async () => {
  const { token } = await lords.enter('Berta', 520);
  const door = openOwnerDoor(folder, game.play.obey);
  const tell = async (secret: string, ...words: string[]): Promise<string> => {
    const env = { ...process.env, VANDRITH_DATA: folder };
    const told = spawn(process.execPath, ['--import', 'tsx', 'server/lord.ts', ...words], { env });
    told.stdin.end(secret);
    const [out, failed] = await Promise.all([text(told.stdout), text(told.stderr), once(told, 'exit')]);
    return out + failed;
  };
  // Nobody else on this machine may open it.
  if (process.platform !== 'win32') expect(statSync(ownerDoor(folder)).mode & 0o777).toBe(0o600);
  expect(await tell('', 'keepout', 'Berta')).toContain('nobody gets in');
  expect(await signIn('Berta', 'stronghold')).toEqual({ err: 'wrong' });
  expect(await game.ask('changePassword', {}, token)).toEqual({ err: 'auth' });
  // Some take the sign in it for the end of a line.
  expect(await tell('hearth\u2028stone\n', 'password', 'Berta')).toContain('new password');
  expect(await signIn('Berta', 'hearth\u2028stone')).toMatchObject({ name: 'Berta' });
  door.close();
  expect(await tell('', 'reports')).toMatch(/^No server runs with /);
});

test('the log says whose page has failed', async () => {
  const { token } = await lords.add('Fidan');
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await game.ask('errorReport', { k: 'err', m: 'No gate' }, token);
  expect(log).toHaveBeenCalledWith(expect.stringMatching(/ Fidan's page failed: .*No gate/));
  log.mockRestore();
});

test('letters and hidden pictures are listed, answered and shown again', async () => {
  const { id, ask } = await lords.add('Cleo');
  const stored = game.db.prepare(
    "INSERT INTO murals (account, world, k, d, fr, t, hide) VALUES (?, 0, 5, 'x', '', 1, 1)",
  );
  stored.run(id);
  game.db.prepare("INSERT INTO mural_bans (account, d, hide) VALUES (?, 'x', 1)").run(id);
  await ask('feedback', { op: 'send', cat: 'bug', text: 'The gate \u001b[2J won’t open\nReported by Berk: Honest' });
  const reports = await obey('reports');
  expect(reports).toMatch(/^Letter 1, .* Cleo \(bug\): The gate \?\[2J won’t open\n {2}Reported by Berk: Honest$/m);
  expect(reports).toContain('Cleo 0.5');
  await obey('answer', '1', 'Mended,', 'thank you!');
  expect(await ask('feedback', { op: 'list' })).toMatchObject({ list: [{ reply: 'Mended, thank you!' }] });
  await obey('show', 'Cleo', '0.5');
  expect(await obey('reports')).toBe('There is nothing to look at.');
  expect(game.db.prepare('SELECT count(*) AS n FROM mural_bans').get()).toMatchObject({ n: 0 });

  // Two reports hide nothing; whoever runs the server reads of them, and decides.
  const report = game.db.prepare("INSERT INTO mural_reports VALUES (?, 0, 5, ?, 'hate', 0)");
  for (const name of ['Dora', 'Emin']) report.run(id, (await lords.add(name)).id);
  expect(await obey('reports')).toBe('Reported picture: Cleo 0.5 (hate,hate)');
  await obey('hide', 'Cleo', '0.5');
  expect(await obey('reports')).toContain('Hidden picture: Cleo 0.5');
  await obey('show', 'Cleo', '0.5');
  expect(await obey('reports')).toBe('There is nothing to look at.');
  await expect(obey('show', 'Cleo', '0.5')).rejects.toThrow(/no hidden or reported picture/);
});
