import { dayKey } from '../../../src/core/calendar';
import { ALLY_DAY_POINTS, allyNextLevel } from '../../../src/game/online/alliance';
import { statements } from '../../statements';
import type { AllyDesk } from './desk';
import type { Member } from './members';

/** Points: they raise the alliance's level, and each member can bring so many a day. */

export interface Points {
  /** Points that no single member has brought. */
  grow(ally: number, points: number): void;
  /** A member's own; gives how many of them the day still had room for. */
  earn(account: number, points: number): number;
  today(member: Member): number;
}

export function openPoints({ db, play, members, chat, changed }: AllyDesk): Points {
  const { change } = statements(db);
  const setLevel = change('UPDATE alliances SET level = ?, xp = ? WHERE id = ?');
  const book = change('UPDATE members SET points = points + ?, day = ?, today = ? WHERE account = ?');

  const today: Points['today'] = ({ day, today: n }) => (day === dayKey(Date.now()) ? n : 0);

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
      const n = Math.min(points, ALLY_DAY_POINTS - today(member));
      if (n <= 0) return 0;
      play.together(() => {
        book(n, dayKey(Date.now()), today(member) + n, account);
        grow(member.ally, n);
      });
      return n;
    },
  };
}
