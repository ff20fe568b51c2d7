import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../../src/core/spans';
import type { TokenState } from '../../../src/net/records/token';
import { until } from '../../../tests/wire/lords';
import { lordsOf } from '../../../tests/wire/opened';
import { RealGame } from '../../../tests/wire/realgame';
import type { Play } from '../play';
import { openLedger } from './ledger';

/** Every PVN and every look is in one place, whatever the cities answer and whenever the server stops. */

const game = new RealGame();
const lords = lordsOf(game);

async function newLord(name: string) {
  const lord = await lords.add(name);
  // Whoever has just come earns nothing yet.
  game.db.prepare('UPDATE accounts SET made = 0 WHERE id = ?').run(lord.id);
  const net = await lords.wake(lord);
  const tok = (): TokenState => {
    if (!net.news.last.tok) throw new Error('no news of tokens');
    return net.news.last.tok;
  };
  return { ...lord, net, tok };
}

test('what a lord has earned comes though his castle and his New Realm went with their age', async () => {
  const cem = await newLord('Cemalan');
  expect(await cem.ask('tokOp', { op: 'terms', v: 1 })).toEqual({});
  const gateIn = (age: number) => {
    const play = { towns: { card: () => ({ hall: 1, realm: 0, age }) }, owed: () => () => {} };
    return openLedger(game.db, play as unknown as Play, () => {}).gate(cem.id);
  };
  expect([gateIn(1), gateIn(2)]).toEqual([{ ok: false, why: 'hall' }, { ok: true }]);
});

test('tokens buy looks, numbered ones change hands, and the sums agree after a stop', async () => {
  const [ada, bora] = [await newLord('Adamant'), await newLord('Boranoa')];
  await until(() => ada.net.news.last.tok !== undefined);
  expect(ada.tok().gate).toMatchObject({ ok: false, why: 'terms' });
  const look = ada.tok().vit?.items[0]?.id ?? '';
  expect(await ada.ask('tokBuyOp', { id: look })).toEqual({ err: 'terms' });
  for (const lord of [ada, bora]) expect(await lord.ask('tokOp', { op: 'terms', v: 1 })).toEqual({});
  expect(await ada.ask('tokBuyOp', { id: look })).toEqual({ err: 'tok' });
  game.db.prepare('UPDATE token_purses SET n = 1000000').run();

  expect(await ada.ask('tokBuyOp', { id: 'keep.harvest' })).toEqual({ err: 'month' });
  expect(await ada.ask('tokBuyOp', { id: look })).toEqual({});
  expect(await ada.ask('tokBuyOp', { id: look })).toEqual({ err: 'owned' });
  await until(() => ada.net.root.cosm.own.includes(look));
  await game.restart();
  await until(() => game.db.prepare('SELECT 1 FROM token_orders').get() === undefined);
  await until(() => ada.net.live && bora.net.live && ada.tok().gate.ok);
  expect(ada.tok()).toMatchObject({ n: 600_000, spent: 400_000, mk: { own: [{ item: look, serial: 1 }] } });

  const copy = ada.tok().mk?.own[0]?.id;
  expect(await bora.ask('tokOp', { op: 'list', item: copy, pvn: 300 })).toEqual({ err: 'notOwned' });
  expect(await ada.ask('tokOp', { op: 'list', item: copy, pvn: 3 })).toEqual({ err: 'price' });
  expect(await ada.ask('tokOp', { op: 'list', item: copy, pvn: 300 })).toEqual({});
  await ada.net.flush();
  await until(() => bora.tok().mk?.list.length === 1);
  expect(game.stored(ada.id).cosm.own).not.toContain(look);
  // A second one would be lost as soon as the first comes off the market.
  expect(await ada.ask('tokBuyOp', { id: look })).toEqual({ err: 'owned' });
  const sale = bora.tok().mk?.list[0]?.id;
  expect(await ada.ask('tokOp', { op: 'mbuy', id: sale })).toEqual({ err: 'mine' });
  expect(await bora.ask('tokOp', { op: 'mbuy', id: sale })).toEqual({});
  await game.restart();
  await until(() => game.db.prepare('SELECT 1 FROM token_orders').get() === undefined);
  await until(() => bora.net.live && ada.net.live && ada.tok().n === 600_000 + 285_000);
  await until(() => bora.tok().mk?.own.length === 1);
  expect(game.stored(bora.id).cosm.own).toContain(look);
  expect(bora.tok()).toMatchObject({ n: 700_000, mk: { own: [{ item: look, serial: 1 }], list: [] } });
  expect(await bora.ask('tokOp', { op: 'list', item: copy, pvn: 300 })).toEqual({ err: 'lock' });

  // The Council: the weight is the root of the balance.
  const poll = bora.tok().polls?.find(({ done }) => !done);
  expect(await bora.ask('tokOp', { op: 'vote', id: poll?.id, k: 2 })).toEqual({});
  expect(await bora.ask('tokOp', { op: 'propose', id: poll?.id, text: 'More cats' })).toEqual({ err: 'poll' });
  const { lastInsertRowid: question } = game.db
    .prepare("INSERT INTO token_polls (kind, q, ends, propose) VALUES ('ask', 'What next?', ?, 1)")
    .run(Date.now() + MINUTE_MS);
  expect(await bora.ask('tokOp', { op: 'propose', id: question, text: 'More sh1t' })).toEqual({ err: 'words' });
  const born = game.db.prepare('UPDATE accounts SET made = ? WHERE id = ?');
  born.run(Date.now(), bora.id);
  expect(await bora.ask('tokOp', { op: 'propose', id: question, text: 'More cats' })).toEqual({ err: 'gate' });
  born.run(0, bora.id);
  game.db.prepare('INSERT INTO mutes (account, until) VALUES (?, ?)').run(bora.id, Date.now() + MINUTE_MS);
  expect(await bora.ask('tokOp', { op: 'propose', id: question, text: 'More cats' })).toEqual({ err: 'muted' });
  await until(() => ada.tok().polls?.find(({ id }) => id === poll?.id)?.opts[2]?.w === 26.46);
  expect(await bora.ask('tokOp', { op: 'donate', n: 10 })).toEqual({ err: 'ally' });
  lords.ally('PVN', bora);
  for (const n of [0, 10.5]) expect(await bora.ask('tokOp', { op: 'donate', n })).toEqual({ err: 'least' });
  expect(await bora.ask('tokWalletOp', { op: 'mail', mail: 'a@b.cd' })).toEqual({ err: 'mail' });
});

test('a lord who leaves the game while his tokens are told breaks nothing', async () => {
  const { ask, name } = await newLord('Passerby');
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await ask('tokOp', { op: 'terms', v: 1 })).toEqual({});
  expect(await ask('deleteAccount', { name })).toEqual({});
  await new Promise((done) => setTimeout(done, 300));
  expect(complaints).not.toHaveBeenCalled();
  complaints.mockRestore();
});
