import type { Reward } from '../../src/core/types/city';
import { EN } from '../../src/texts/en/index';
import { TR } from '../../src/texts/tr/index';
import type { Database } from '../database';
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

/** What the server's own gifts are for, by the first word of their keys: the texts that say so. */
const OCCASIONS: Readonly<Record<string, readonly string[]>> = {
  kk: ['kk.title', 'kk.v.chest'],
  ...{ race: ['race.title'], raceslot: ['race.title'], raceday: ['race.title'], raceweek: ['race.title'] },
  ...{ night: ['rnight.title'], nightbest: ['rnight.title'], feud: ['feud.title'], hunt: ['hunt.title'] },
  ...{ keep: ['keep.ui.title'], keepshare: ['keep.ui.title'], keeproom: ['keep.ui.title'] },
  ...{ aby: ['aby.title'], aq: ['aq.title'] },
};

interface GiftWords {
  readonly tr?: string;
  readonly en?: string;
  /** The lord whom it comes from. */
  readonly from?: string;
  /** 1 for the city of the New Realm. */
  readonly w?: 0 | 1;
}

export interface Gifts {
  /** False when that lord has had it already. `coin` is gold, `gold` minutes of income. */
  give(account: number, key: string, reward: Reward, words?: GiftWords): boolean;
}

export function openGifts(db: Database, play: Play): Gifts {
  db.exec(SCHEMA);
  const add = db.prepare('INSERT INTO gifts (account, key, time) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  return {
    give: (account, key, reward, words = {}) =>
      play.together(() => {
        const occasion = OCCASIONS[key.split(':')[0] ?? ''] ?? [];
        const inWords = (texts: Readonly<Record<string, string>>): string =>
          occasion.map((id) => texts[id]).join(' · ');
        const { tr = inWords(TR), en = inWords(EN), from = '', w = 0 } = words;
        const { changes, lastInsertRowid } = add.run(account, key, Date.now());
        if (changes) play.order(account, w, '_gift', { id: Number(lastInsertRowid), reward, tr, en, from });
        return changes > 0;
      }),
  };
}
