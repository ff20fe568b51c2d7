import type { Reward } from '../../src/core/types/city';
import type { Database } from '../database';
import { statements } from '../statements';
import type { Give } from './owed';
import type { Play } from './play';

/** Prizes and presents for a lord's city, each given once however often it is asked for. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS gifts (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* What it is for, such as \`race:123:0\`. */
    key TEXT NOT NULL,
    time INTEGER NOT NULL,
    UNIQUE (account, key)
  );
`;

interface GiftWords {
  readonly tr?: string;
  readonly en?: string;
  /** The lord whom it comes from. */
  readonly from?: string;
  /** The place in a table that it is given for. */
  readonly place?: number;
  /** Alliance Coins that he gets with it, from another purse. */
  readonly coins?: number | undefined;
  /** 1 for the city of the New Realm; who has none now gets it in the old one. */
  readonly w?: 0 | 1;
}

export interface Gifts {
  /** False when that lord has had it already. `coin` is gold, `gold` minutes of income. */
  give(account: number, key: string, reward: Reward, words?: GiftWords): boolean;
  /** The same for each of several who have won something together. */
  readonly award: Give<GiftWords & { readonly key: string; readonly reward: Reward }>;
}

export function openGifts(db: Database, play: Play): Gifts {
  db.exec(SCHEMA);
  /** 0 for one that has been given. */
  const add = statements(db).number(
    'INSERT INTO gifts (account, key, time) VALUES (?, ?, ?) ON CONFLICT DO NOTHING RETURNING id',
  );
  const give: Gifts['give'] = (account, key, reward, { tr = '', en = '', from = '', place = 0, coins, w = 0 } = {}) =>
    play.together(() => {
      const id = add(account, key, Date.now());
      const [why = ''] = key.split(':');
      const home = play.towns.card(account)?.realm ? w : 0;
      if (id) play.order(account, home, '_gift', { id, reward, tr, en, from, why, place, coins });
      return id > 0;
    });
  return {
    give,
    award: play.owed('gift', (account, { key, reward, ...words }) => void give(account, key, reward, words)),
  };
}
