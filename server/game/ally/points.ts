import { dayKey } from '../../../src/core/calendar';
import { ALLY_DAY_POINTS, allyNextLevel } from '../../../src/game/online/alliance';
import type { Database } from '../../database';
import { dropColumn, statements } from '../../statements';
import type { AllyDesk } from './desk';

/** Points: they raise the alliance's level, and each lord can bring so many a day. */

const SCHEMA = `
  /* A day is one day for a lord, in however many alliances he spends it. */
  CREATE TABLE IF NOT EXISTS ally_days (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    n INTEGER NOT NULL
  );
`;

export interface Points {
  /** Points that no single member has brought. */
  grow(ally: number, points: number): void;
  /** A member's own; gives how many of them the day still had room for. */
  earn(account: number, points: number): number;
  today(account: number): number;
}

/** In an older store the day stands in the member's row, and ends with his membership. */
function moveDays(db: Database): void {
  if (!statements(db).any("SELECT 1 FROM pragma_table_info('members') WHERE name = 'today'")()) return;
  db.exec('INSERT OR IGNORE INTO ally_days SELECT account, day, today FROM members');
  for (const column of ['day', 'today']) dropColumn(db, 'members', column);
}

export function openPoints({ db, play, members, chat, changed }: AllyDesk): Points {
  db.exec(SCHEMA);
  db.transaction(() => moveDays(db))();
  const { change, number } = statements(db);
  const setLevel = change('UPDATE alliances SET level = ?, xp = ? WHERE id = ?');
  const add = change('UPDATE members SET points = points + ? WHERE account = ?');
  const book = change('INSERT OR REPLACE INTO ally_days (account, day, n) VALUES (?, ?, ?)');
  const brought = number('SELECT n FROM ally_days WHERE account = ? AND day = ?');

  const today: Points['today'] = (account) => brought(account, dayKey(Date.now()));

  const grow: Points['grow'] = (id, points) => {
    const ally = members.alliance(id);
    if (!ally || !(points > 0)) return;
    let { level } = ally;
    let xp = ally.xp + points;
    play.together(() => {
      for (let need = allyNextLevel(level); need > 0 && xp >= need; need = allyNextLevel(level)) {
        xp -= need;
        level++;
        chat.say(id, 'ally.sys.level', { n: level });
      }
      setLevel(level, xp, id);
    });
    changed(id);
  };

  return {
    grow,
    today,
    earn(account, points) {
      const member = members.of(account);
      if (!member) return 0;
      const before = today(account);
      const n = Math.min(points, ALLY_DAY_POINTS - before);
      if (n <= 0) return 0;
      play.together(() => {
        add(n, account);
        book(account, dayKey(Date.now()), before + n);
        grow(member.ally, n);
      });
      return n;
    },
  };
}
