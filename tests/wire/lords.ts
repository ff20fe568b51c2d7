import { gunzipSync, gzipSync } from 'node:zlib';
import { expect, vi } from 'vitest';
import type { City } from '../../src/core/types/city';
import { server } from '../../src/net/address';
import type { WarState } from '../../src/net/records/war';
import { connect, type GameSession } from '../../src/net/session';
import { grownCity } from '../../tools/bench/growncity';
import type { RealGame } from './realgame';

/** Lords with grown cities on the map of a real server. They play as pages do: through the calls and the socket. */

export interface Lord {
  readonly id: number;
  readonly name: string;
  readonly net: GameSession;
  ask(name: string, args?: object): Promise<Record<string, unknown>>;
  war(): WarState;
}

export const FRAME_MS = 25;

/** Lets no time pass in a city: only what the server orders changes it. */
function holdStill(net: GameSession): void {
  net.at = net.serverNow();
  if (Date.now() >= net.due) net.save();
}

const freshCity = (): City => ({ ...grownCity(20, 1), realm: grownCity(2, 0.1, { x: 168, y: 525 }) });

export class Lords {
  readonly #game: RealGame;
  #all: Lord[] = [];
  #frames: NodeJS.Timeout;

  /** Of cities that stand still every coin can be counted. */
  constructor(game: RealGame, { still = false } = {}) {
    this.#game = game;
    server.base = game.url;
    this.#frames = setInterval(() => {
      for (const { net } of this.#all) {
        if (still) holdStill(net);
        else net.update();
      }
    }, FRAME_MS);
  }

  async enter(name: string, x: number, shape: (city: City) => void = () => {}): Promise<Lord> {
    const game = this.#game;
    const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
    const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
    const first = await connect(String(token), null);
    await first.net.flush();
    first.net.close();
    await vi.waitFor(() => expect(game.play.present(id)).toBe(false), 20_000);
    const city = freshCity();
    const { sync } = this.stored(id);
    shape(city);
    const state = gzipSync(JSON.stringify({ ...city, sync }));
    game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(state, id);
    game.db.prepare('INSERT INTO sites (account, x, y) VALUES (?, ?, 500)').run(id, x);
    const { net } = await connect(String(token), null);
    await net.flush();
    const lord: Lord = {
      ...{ id, name, net },
      ask: (operation, args = {}) => game.ask(operation, args, String(token)),
      war: () => net.news.last.war as WarState,
    };
    this.#all = [...this.#all, lord];
    return lord;
  }

  /** What the server would start with if it were killed now. */
  stored(id: number): City {
    const { state } = this.#game.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as {
      state: Uint8Array;
    };
    return JSON.parse(gunzipSync(state).toString()) as City;
  }

  /** Makes them members of one alliance, the first its leader. */
  ally(tag: string, ...lords: readonly Lord[]): number {
    const { db } = this.#game;
    const ally = db.prepare('INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, 0)').run(tag, tag, tag);
    const join = db.prepare('INSERT INTO members (account, ally, role, joined) VALUES (?, ?, ?, 0)');
    for (const [i, { id }] of lords.entries()) join.run(id, ally.lastInsertRowid, i ? 'member' : 'leader');
    return Number(ally.lastInsertRowid);
  }

  close(): void {
    clearInterval(this.#frames);
    for (const { net } of this.#all) net.close();
  }
}
