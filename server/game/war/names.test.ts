import { afterAll, expect, test, vi } from 'vitest';

/** Lords who speak another language than the server. */

process.env['VANDRITH_LANG'] = 'tr';
const { RealGame, useSockets } = await import('../../../tests/wire/realgame');
process.env['VANDRITH_LANG'] = 'en';
// Whatever is read from here on is the page of an English lord.
vi.resetModules();
const { Lords } = await import('../../../tests/wire/lords');
const { sysText } = await import('../../../src/windows/alliance/systext');
const { warReportsHtml } = await import('../../../src/windows/war/reports');
const { fightFromReport } = await import('../../../src/windows/war/fights');

useSockets();
const game = new RealGame();
await game.open();
const lords = new Lords(game);
afterAll(async () => {
  lords.close();
  await game.close();
});

const until = (check: () => boolean): Promise<void> => vi.waitFor(() => expect(check()).toBe(true), 60_000);

test('an English lord reads English names of bosses and nests on a Turkish server', async () => {
  const lord = await lords.enter('Englisher', 600);
  // Fewer can't call a rally on a nest.
  lords.ally('ENG', lord, await lords.add('Companionin'), await lords.add('Companionet'));
  await until(() => game.db.prepare('SELECT 1 FROM nests').get() !== undefined);
  const { id: nest } = game.db.prepare('SELECT id FROM nests').get() as { id: number };
  const party = (from: number): number[] => lord.net.root.heroes.slice(from, from + 3).map(({ id }) => id);
  expect(await lord.ask('sendBossAttack', { tier: 0, ids: party(0), w: 0 })).toEqual({});
  expect(await lord.ask('openNestRally', { nest, ids: party(3), w: 0, wait: 60 })).toEqual({});
  await until(() => lord.war().marches.length === 2);
  const seen = lord.war();
  game.hurry();
  await until(() => lord.war().marches.every(({ state }) => state === 'back'));
  game.hurry();
  await until(() => lord.war().marches.length === 0);

  const { list } = await lord.ask<{ list: { id: number }[] }>('fetchWarReports');
  const fights = await Promise.all(list.map(({ id }) => lord.ask('fetchWarReport', { id })));
  const { a, w } = await lord.ask<{ a: object[]; w: object[] }>('chatHistory');
  const read = [
    ...lord.net.root.log.map(({ msg }) => msg),
    ...[...seen.marches, ...(seen.rallies ?? [])].map(({ toName }) => toName),
    warReportsHtml({ list } as never, Date.now(), true),
    ...fights.map((fight) => JSON.stringify(fightFromReport(fight as never))),
    ...[...a, ...w].map((line) => sysText(line)),
  ];
  expect(read.join('\n')).not.toMatch(/Kurbağa|Yuva|#wb|#nest/);
  for (const [what, name] of [
    ['boss', 'Gluttonous Toad'],
    ['nest', 'Dark Nest'],
  ])
    expect(read.filter((line) => line.includes(name ?? '')).length, what).toBeGreaterThan(4);
});
