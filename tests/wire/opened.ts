import { afterAll, beforeAll } from 'vitest';
import type { City } from '../../src/core/types/city';
import { server } from '../../src/net/address';
import { Lords } from './lords';
import { type RealGame, useSockets } from './realgame';

/** Opens a game before the tests of a file and closes it after them; its lords have all the time that they need. */
export function lordsOf(game: RealGame, city?: () => City): Lords {
  useSockets();
  const lords = new Lords(game, city);
  beforeAll(async () => {
    await game.open();
    server.base = game.url;
  });
  afterAll(async () => {
    lords.close();
    await game.close();
  });
  return lords;
}
