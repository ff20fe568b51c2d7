/*
 * Plays a war through the client's panel against a real game server and then reads the outcome
 * from the database. The war is written straight into the tables and the server restarted to take
 * it up. The panel is real but stands on a bare substitute for its surrounding window, and each
 * press goes from the button's markup through `act` to the server. The presses share one war, so
 * the later ones meet what the earlier ones left.
 */
import { expect, test, vi } from 'vitest';
import { dayKey } from '../../../src/core/calendar';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { KEEP_NICK_PRICE, KEEP_OIL, type KeepId } from '../../../src/core/tables/keep';
import { credentials } from '../../../src/net/credentials';
import { KeepWarPanel } from '../../../src/windows/keep/panel';
import { PvpPanel } from '../../../src/windows/pvp/panel';
import { type Lord, until } from '../../../tests/wire/lords';
import { lordsOf } from '../../../tests/wire/opened';
import { RealGame } from '../../../tests/wire/realgame';
import { newWar } from './garrison';
import type { Squad, War } from './war';

/** What a Sovereign presses in the panel of the war comes to pass at the keeps of the real server. */

const game = new RealGame();
const lords = lordsOf(game);

/**
 * Reads the saved row rather than the server's memory, so what is expected of it has also been
 * stored.
 */
const stored = (): War =>
  JSON.parse((game.db.prepare('SELECT war FROM keep_state').get() as { war: string }).war) as War;

/** One of his two heroes in line at the North Gate. */
function squad(id: number, { id: lord, name, net }: Lord, ally: number, keep: KeepId): Squad {
  // Odd and even ids pick different heroes, so Borana's squads 2 and 3 do not share one.
  const { id: hero = 0 } = net.root.realm?.heroes[id % 2] ?? {};
  return {
    id,
    lord,
    name,
    ally,
    keep,
    zone: 0,
    gate: 0,
    st: 'q',
    t0: 0,
    arr: id,
    rest: 0,
    tac: 'charge',
    focus: 'weak',
    heroes: [
      { id: hero, f: { name: 'H', cls: 'warrior', level: 90, hp: 1000, atk: 10, cd: 1, heroId: hero }, hp: 1000 },
    ],
  };
}

/** The panel with these texts in its fields. `press` finds a button in its markup, and comes back once the order is done. */
function panelOf({ net }: Lord, fields: Record<string, string>) {
  const [toast, onWave] = [vi.fn(), vi.fn()];
  // The object has the methods of `PvpPanel`, but its constructor never runs. Only what is
  // assigned here exists on it, so anything more the war panel reads from it must be added.
  const pvp = Object.assign(Object.create(PvpPanel.prototype) as PvpPanel, {
    host: { now: Date.now, toast, root: net.root },
    win: { isOpen: false },
    render() {},
    chosen: (name: string) => fields[name] ?? '',
    clear: (name: string) => delete fields[name],
  });
  const doors = { onWave, live3d: () => false, tokens: () => 1e6, earning: () => undefined, pictures: () => null };
  const panel = new KeepWarPanel(pvp, doors as unknown as KeepWarPanel['doors']);
  async function press(action: string, html: () => string): Promise<void> {
    // Without a matching button both parts are empty, and the next check fails with the name of
    // the action.
    const [button = '', value = ''] =
      new RegExp(`<button[^>]*data-y="${action}" data-v="(\\d+)"[^>]*>`).exec(html()) ?? [];
    // A button that is shown but disabled fails here, since `act` would be called all the same.
    expect(button, action).toMatch(/^<button(?!.* disabled)/);
    // Earlier toasts must go first, or the wait below would end before this order is answered.
    toast.mockClear();
    panel.act(action, value);
    await until(() => toast.mock.calls.length > 0);
    // Exactly one toast of the kind `ok` is allowed, so a refusal fails the test at the press that
    // caused it.
    expect(toast.mock.calls).toEqual([[expect.any(String), 'ok']]);
  }
  return { panel, onWave, press };
}

test('a Sovereign pours oil, raids a rival’s camp, and gives his keep a decree and a name', async () => {
  const [ada, bo] = [await lords.enter('Adalet', 600), await lords.enter('Borana', 620)];
  const [wolves, owls] = [lords.ally('WLF', ada), lords.ally('OWL', bo)];
  const now = Date.now();
  const war = newWar();
  Object.assign(war, { week: dayKey(now), state: 'war', from: now - MINUTE_MS, to: now + HOUR_MS, paid: false });
  // The decree and the name need a keep of her own, and the oil needs a rival before it, which is
  // squad 3. The raid is pressed at keep 0, where squads 1 and 2 stand at the same gate.
  war.keeps[1].owner = wolves;
  war.squads = [squad(1, ada, wolves, 0), squad(2, bo, owls, 0), squad(3, bo, owls, 1)];
  // Nobody attacks before the test is over.
  for (const zone of war.keeps.flatMap(({ zones }) => zones)) zone.next = now + HOUR_MS;
  game.db.prepare('INSERT OR REPLACE INTO keep_state (id, war) VALUES (1, ?)').run(JSON.stringify(war));
  game.db.prepare('INSERT OR REPLACE INTO keep_clock (id, at) VALUES (1, ?)').run(now);
  // This covers one pouring of oil and no more.
  game.db.prepare('INSERT INTO ally_coins (account, n) VALUES (?, ?)').run(ada.id, KEEP_OIL.akce);
  const purse = game.db.prepare('INSERT OR REPLACE INTO token_purses (account, n) VALUES (?, ?)');
  purse.run(ada.id, 1000 * KEEP_NICK_PRICE);
  await game.restart();
  await until(() => ada.net.live);

  credentials.token = ada.token;
  const fields = { kd1: 'No tax on honey', kn1: 'The Honey Keep' };
  const { panel, onWave, press } = panelOf(ada, fields);
  panel.refresh();
  // `refresh` does not wait for the answer, so no markup is searched until `info` has come.
  await until(() => panel.info !== null);
  await press('koil', () => panel.panelHtml(1, 0));
  await press('kraid', () => panel.panelHtml(0, 0));
  await press('kdecree', () => panel.html());
  await press('knick', () => panel.html());
  // Squad 3 began with 1000 health, so exactly one pouring has reached it.
  expect(stored().squads.find(({ id }) => id === 3)?.heroes).toMatchObject([{ hp: 1000 * (1 - KEEP_OIL.dmg) }]);
  expect(onWave).toHaveBeenCalledWith(expect.any(Number));
  // The decree and the name leave nothing in the log.
  expect(stored().log.map(({ k }) => k)).toEqual(['oil', 'raid']);
  expect(stored().keeps[1]).toMatchObject({ decree: 'No tax on honey', nick: 'The Honey Keep' });
  // `clear` deletes from this object, so an empty one shows that both texts were taken out of
  // their fields once sent.
  expect(fields).toEqual({});
});
