import { dayKey } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { HELPS_A_DAY } from '../../../src/game/online/alliance';
import { ASSIST_MAX, assistCut } from '../../../src/game/online/assist';
import type { AllianceRecord } from '../../../src/net/records/alliance';
import { complain } from '../faults';
import { type AllyActs, type AllyDesk, forMember } from './desk';
import type { Member } from './members';
import type { Points } from './points';

/** Builds that members help each other with. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS helps (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    w INTEGER NOT NULL,
    plot INTEGER NOT NULL,
    bld TEXT NOT NULL,
    lv INTEGER NOT NULL,
    end INTEGER NOT NULL,
    /* The city knows of it. */
    open INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS helpers (
    help INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    PRIMARY KEY (help, account)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS helpers_of ON helpers (account, day);
`;
const OPEN_MAX = 5;
const KEPT_DAYS_MS = 2 * DAY_MS;

interface Help {
  readonly id: number;
  readonly account: number;
  readonly name: string;
  readonly w: 0 | 1;
  readonly plot: number;
  readonly bld: string;
  readonly lv: number;
  readonly end: number;
  readonly n: number;
}

interface BuildHelp {
  readonly ops: Pick<AllyActs, 'assist' | 'assistHelp' | 'assistAll'>;
  record(member: Member): AllianceRecord['assist'];
  /** Whoever leaves takes his requests with him. */
  left(account: number): void;
  tick(now: number): void;
}

export function openHelp(desk: AllyDesk, points: Points): BuildHelp {
  const { db, play, race, changed } = desk;
  db.exec(SCHEMA);
  // Whoever was asked when the server stopped can be asked again.
  db.exec('DELETE FROM helps WHERE open = 0');
  const add = db.prepare('INSERT INTO helps (account, ally, w, plot, bld, lv, end) VALUES (?, ?, ?, ?, ?, ?, ?)');
  const open = db.prepare('UPDATE helps SET open = 1, end = ? WHERE id = ?');
  const move = db.prepare('UPDATE helps SET end = ? WHERE id = ?');
  const drop = db.prepare('DELETE FROM helps WHERE id = ?');
  const dropOf = db.prepare('DELETE FROM helps WHERE account = ?');
  const rows = `SELECT h.id, account, name, w, plot, bld, lv, end,
    (SELECT count(*) FROM helpers WHERE help = h.id) AS n FROM helps h JOIN accounts ON accounts.id = account`;
  const list = db.prepare(`${rows} WHERE ally = ? AND open = 1 ORDER BY h.id`);
  const mine = db.prepare(`${rows} WHERE account = ?`);
  const helped = db.prepare('SELECT help FROM helpers WHERE account = ?');
  const given = db.prepare('SELECT count(*) AS n FROM helpers WHERE account = ? AND day = ?');
  const lend = db.prepare('INSERT INTO helpers (help, account, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const takeBack = db.prepare('DELETE FROM helpers WHERE help = ? AND account = ?');
  const over = db.prepare('DELETE FROM helps WHERE end <= ? RETURNING ally');
  const forget = db.prepare('DELETE FROM helpers WHERE day < ? AND help NOT IN (SELECT id FROM helps)');

  const givenBy = (account: number): number => (given.get(account, dayKey(Date.now())) as { n: number }).n;
  const helpedBy = (account: number): Set<number> =>
    new Set((helped.all(account) as { help: number }[]).map(({ help }) => help));

  const assist: AllyActs['assist'] = forMember(desk, async (me, { w, plot }) => {
    if (!play.present(me.id)) return 'offline';
    const build = await play.look(me.id, { about: 'build', w, plot });
    if (!Array.isArray(build)) return build === 'short' ? 'short' : 'nobuild';
    const [bld, lv, left] = build as [string, number, number];
    const here = (one: Help): boolean => one.w === w && one.plot === plot;
    // What was built there before has been hurried, or was given up.
    for (const old of mine.all(me.id) as Help[]) if (here(old) && (old.bld !== bld || old.lv !== lv)) drop.run(old.id);
    const own = mine.all(me.id) as Help[];
    if (own.some(here)) return 'dup';
    if (own.length >= OPEN_MAX) return 'many';
    const id = Number(add.run(me.id, me.ally, w, plot, bld, lv, Date.now() + left * 1000).lastInsertRowid);
    const answer = await play.ask(me.id, w, '_assistAsk', { plot, request: id });
    if (!Array.isArray(answer)) {
      drop.run(id);
      return answer === 'short' ? 'short' : 'nobuild';
    }
    // The stored city knew how long it takes at most.
    open.run(Date.now() + Math.min(left, answer[2]) * 1000, id);
    changed(me.ally);
    return undefined;
  });

  /** Counts at once; a build that is over by then gives the help back. */
  async function lendHand(me: Member, help: Help): Promise<void> {
    const { id, account, w, plot } = help;
    const answer = await play.ask(account, w, '_assist', { plot, request: id, helper: me.name });
    if (answer === 'gone') drop.run(id);
    if (!Array.isArray(answer)) {
      takeBack.run(id, me.id);
      return changed(me.ally);
    }
    const [, left] = answer;
    play.together(() => {
      move.run(Math.min(help.end, Date.now() + left * 1000), id);
      points.earn(me.id, 1);
      race.score(me.id, 'assist');
    });
    changed(me.ally);
  }

  function start(me: Member, help: Help): void {
    lend.run(help.id, me.id, dayKey(Date.now()));
    move.run(help.end - assistCut((help.end - Date.now()) / 1000) * 1000, help.id);
    void lendHand(me, help).catch((error) => complain(`Help for ${help.account}`, error));
  }

  const openTo = (me: Member): Help[] => {
    const done = helpedBy(me.id);
    return (list.all(me.ally) as Help[]).filter(
      (one) => one.account !== me.id && !done.has(one.id) && one.n < ASSIST_MAX,
    );
  };

  const assistHelp: AllyActs['assistHelp'] = forMember(desk, (me, { id }) => {
    const help = (list.all(me.ally) as Help[]).find((one) => one.id === id);
    if (!help || help.end <= Date.now()) return 'gone';
    if (help.account === me.id) return 'self';
    if (helpedBy(me.id).has(help.id)) return 'done';
    if (help.n >= ASSIST_MAX) return 'hfull';
    if (givenBy(me.id) >= HELPS_A_DAY) return 'limit';
    start(me, help);
    changed(me.ally);
    return undefined;
  });

  const assistAll = forMember(desk, (me) => {
    const left = HELPS_A_DAY - givenBy(me.id);
    if (left <= 0) return 'limit';
    const all = openTo(me).slice(0, left);
    if (!all.length) return 'gone';
    for (const help of all) start(me, help);
    changed(me.ally);
    return undefined;
  });

  return {
    ops: { assist, assistHelp, assistAll },
    record(me) {
      const done = helpedBy(me.id);
      return {
        given: givenBy(me.id),
        list: (list.all(me.ally) as Help[]).map(({ account, ...help }) => ({
          ...help,
          mine: account === me.id,
          helped: done.has(help.id),
        })),
      };
    },
    left: (account) => void dropOf.run(account),
    tick(now) {
      for (const ally of new Set((over.all(now) as { ally: number }[]).map((row) => row.ally))) changed(ally);
      forget.run(dayKey(now - KEPT_DAYS_MS));
    },
  };
}
