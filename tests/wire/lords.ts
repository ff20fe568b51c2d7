import { gzipSync } from 'node:zlib';
import { expect, vi } from 'vitest';
import type { City } from '../../src/core/types/city';
import { setCubeQuota } from '../../src/game/cube/lord';
import { server } from '../../src/net/address';
import type { WarState } from '../../src/net/records/war';
import { connect, type GameSession } from '../../src/net/session';
import { grownCity } from '../../tools/bench/growncity';
import type { RealGame } from './realgame';

/** Lords with grown cities on the map of a real server. They play as pages do: through the calls and the socket. */

export interface Sleeper {
  readonly id: number;
  readonly name: string;
  readonly token: string;
  ask<T = Record<string, unknown>>(name: string, args?: object): Promise<T & { err?: string }>;
}

export interface Lord extends Sleeper {
  readonly net: GameSession;
  war(): WarState;
}

export const FRAME_MS = 25;
const SHARED = { timeout: 60_000, interval: 50 } as const;

/** Waits for what several lords and the server must first agree on. */
export const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check(), String(check)).toBe(true), SHARED);

/** Lets no time pass in a city: only what the server orders changes it. */
export function holdStill(net: GameSession): void {
  // The server's clock is that of this process, and tests set it.
  net.offset += Date.now() - net.serverNow();
  net.at = Date.now();
  if (performance.now() >= net.due) net.save();
}

const twoWorlds = (): City => ({ ...grownCity(20, 1), realm: grownCity(2, 0.1, { x: 168, y: 525 }) });

export class Lords {
  readonly #game: RealGame;
  readonly #city: () => City;
  #awake: GameSession[] = [];
  #frames: NodeJS.Timeout;

  /**
   * Their cities stand still: every coin can be counted, and nobody whom a test needs has fallen at home, however long a busy
   * machine takes.
   */
  constructor(game: RealGame, city: () => City = twoWorlds) {
    this.#game = game;
    this.#city = city;
    server.base = game.url;
    this.#frames = setInterval(() => {
      for (const net of this.#awake) holdStill(net);
    }, FRAME_MS);
  }

  /** A lord with a grown city, who is not there. */
  async add(name: string, shape: (city: City) => void = () => {}): Promise<Sleeper> {
    const game = this.#game;
    const answer = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
    const token = String(answer.token);
    const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
    const { net } = await connect(token, null);
    await net.flush();
    net.close();
    await vi.waitFor(() => expect(game.play.present(id)).toBe(false), 60_000);
    // A busy machine may still have to store his last save: it would undo what follows.
    await game.play.towns.get(id).turn;
    const city = this.#city();
    // On Saturdays the Cube Realm would call away whom a test needs.
    setCubeQuota(city, 0);
    const { sync } = game.stored(id);
    shape(city);
    const state = gzipSync(JSON.stringify({ ...city, sync }));
    game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(state, id);
    return { id, name, token, ask: (operation, args = {}) => game.ask(operation, args, token) as Promise<never> };
  }

  async wake({ token }: Sleeper): Promise<GameSession> {
    const { net } = await connect(token, null);
    // A page gives up after a while. What a test reads next has to be in the store, however busy the machine is.
    const { flush } = net;
    net.flush = (limit = SHARED.timeout) => flush.call(net, limit);
    this.#awake.push(net);
    await net.flush();
    return net;
  }

  /** Gives the city a place on the map. */
  place({ id }: Sleeper, x: number): void {
    this.#game.db.prepare('INSERT INTO sites (account, x, y) VALUES (?, ?, 500)').run(id, x);
  }

  /** A lord who is there, with his city on the map. */
  async enter(name: string, x: number, shape?: (city: City) => void): Promise<Lord> {
    const lord = await this.add(name, shape);
    this.place(lord, x);
    const net = await this.wake(lord);
    // A city that stands still may not be saved again, and a server that is killed now would never have seen it.
    const { towns } = this.#game.play;
    await until(() => Boolean(towns.card(lord.id)?.realm) === Boolean(net.root.realm));
    return { ...lord, net, war: () => net.news.last.war as WarState };
  }

  /** Makes them members of one alliance, the first its leader. */
  ally(tag: string, ...lords: readonly Pick<Lord, 'id'>[]): number {
    const { db } = this.#game;
    const ally = db.prepare('INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, 0)').run(tag, tag, tag);
    const join = db.prepare('INSERT INTO members (account, ally, role, joined) VALUES (?, ?, ?, 0)');
    for (const [i, { id }] of lords.entries()) join.run(id, ally.lastInsertRowid, i ? 'member' : 'leader');
    return Number(ally.lastInsertRowid);
  }

  /** Everybody leaves. */
  sleep(): void {
    for (const net of this.#awake) net.close();
    this.#awake = [];
  }

  close(): void {
    clearInterval(this.#frames);
    this.sleep();
  }
}
