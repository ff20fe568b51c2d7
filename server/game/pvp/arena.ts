import { randomInt } from 'node:crypto';
import { dayKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, WEEK_MS } from '../../../src/core/spans';
import { DRUM_BONUS } from '../../../src/core/tables/goods';
import type { FieldBattleInput, Fighter } from '../../../src/core/types/battle';
import { fieldPower, resolveField } from '../../../src/game/battles/resolve';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import { ARENA_TEAM, ARENA_WIN, PVP_TACTICS, type PvpTactic } from '../../../src/game/online/pvp';
import type { ArenaFight, ArenaFoe, ArenaRecord } from '../../../src/net/records/pvp';
import type { Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { complain } from '../faults';
import { REALM_LORDS } from '../realmlords';
import { inRealm, type PvpDesk } from './desk';
import type { League } from './league';
import { ticketsOf, today } from './lords';
import { shadowsOf } from './shadows';

/** Fights of one team against another, for rating and honour. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS arena_fights (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    att INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* Null for a Shadow Lord. */
    def INTEGER REFERENCES accounts ON DELETE CASCADE,
    attName TEXT NOT NULL,
    defName TEXT NOT NULL,
    won INTEGER NOT NULL,
    /* What it changed in the attacker's rating. */
    d INTEGER NOT NULL,
    rev INTEGER NOT NULL,
    time INTEGER NOT NULL,
    /* Until when the defender may take revenge; 0 when he may not. */
    right INTEGER NOT NULL,
    input TEXT NOT NULL
  );
  /* Whom each lord can meet now, as JSON. */
  CREATE TABLE IF NOT EXISTS arena_foes (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    foes TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS arena_of_att ON arena_fights (att);
  CREATE INDEX IF NOT EXISTS arena_of_def ON arena_fights (def);
`;
const KEPT_MS = 14 * DAY_MS;
const SHOWN = 20;
const FOES = 6;
const FOES_MS = HOUR_MS;
/** Real lords among them, and how many are looked at for that. */
const REAL_FOES = 3;
const REAL_TRIES = 8;
/** Whoever hasn't been here for so long is left in peace. */
const ACTIVE_MS = WEEK_MS;
/** Shadow Lords from the weakest to the strongest, as shares of the own team, with what that does to their rating. */
const SHADOWS = [
  [0.75, -100],
  [0.85, -50],
  [0.95, 0],
  [1.02, 40],
  [1.1, 80],
] as const;
const RULES = { v: 4, maxT: 150 } as const;
const K = { lord: 32, shadow: 16 } as const;
const WIN_MINUTES = 10;
const LOST = { fame: 2, honor: 3 } as const;
const HELD = { fame: 5, honor: 5 } as const;
const REVENGE_MS = DAY_MS;
const WOUND_MS = 1_800_000;

/** Somebody to fight, with the team that he will be met with. */
interface Foe extends Omit<ArenaFoe, 'lg'> {
  readonly f: readonly Fighter[];
  readonly tac: PvpTactic;
}

interface FightRow {
  readonly id: number;
  readonly att: number;
  readonly def: number | null;
  readonly attName: string;
  readonly defName: string;
  readonly won: number;
  readonly d: number;
  readonly rev: number;
  readonly time: number;
  readonly right: number;
  readonly input: string;
}

interface Arena {
  readonly operations: Operations<'pvpArenaFight' | 'loadArenaFight'>;
  foes(account: number): ArenaFoe[];
  fights(account: number): ArenaFight[];
  /** Finds others to fight when the last ones are an hour old. */
  refresh(account: number): void;
  close(): void;
}

/** What a fight changes in the rating of who attacked. */
function ratingChange(own: number, foe: number, won: boolean, k: number): number {
  const odds = 1 / (1 + 10 ** ((foe - own) / 400));
  const change = Math.round(k * (Number(won) - odds));
  return won ? Math.max(1, change) : Math.min(-1, change);
}

export function openArena(desk: PvpDesk, league: League): Arena {
  const { db, play, gems, members, race, lords, wounds, push, changed } = desk;
  db.exec(SCHEMA);
  db.prepare('DELETE FROM arena_fights WHERE time < ?').run(Date.now() - KEPT_MS);
  const add = db.prepare(
    `INSERT INTO arena_fights (att, def, attName, defName, won, d, rev, time, right, input)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  const one = db.prepare('SELECT * FROM arena_fights WHERE id = ?');
  const own = db.prepare(`SELECT * FROM arena_fights WHERE att = ? OR def = ? ORDER BY id DESC LIMIT ${SHOWN}`);
  const useRight = db.prepare('UPDATE arena_fights SET right = 0 WHERE id = ?');
  const known = db.prepare('SELECT foes FROM arena_foes WHERE account = ?');
  const keepFoes = db.prepare('INSERT OR REPLACE INTO arena_foes (account, foes) VALUES (?, ?)');
  let closed = false;
  /** Lords whose fight is under way, and those for whom foes are being sought. */
  const fighting = new Set<number>();
  const seeking = new Set<number>();

  const nameOf = (account: number): string => play.accounts.byId(account)?.name ?? '?';
  const tagOf = (account: number): string => members.alliance(members.of(account)?.ally ?? 0)?.tag ?? '';

  // Whom one can meet

  async function realFoe(account: number): Promise<Foe | null> {
    const team = await play.look(account, { about: 'fighters', ids: null, at: Date.now(), most: ARENA_TEAM });
    if (!team?.f.length) return null;
    const { rating, banner } = lords.get(account);
    const tag = tagOf(account);
    const about = { id: account, ai: false, name: nameOf(account), ...(tag && { tag }), banner, rating };
    return { ...about, power: fieldPower(team.f), n: team.f.length, ...team };
  }

  async function nearLords(account: number): Promise<Foe[]> {
    const { rating } = lords.get(account);
    const now = Date.now();
    const near = play.towns
      .cards()
      .filter(({ id, realm }) => id !== account && realm > 0 && play.towns.get(id).at > now - ACTIVE_MS)
      .map(({ id }) => ({ id, far: Math.abs(lords.get(id).rating - rating) }))
      .sort((a, b) => a.far - b.far || a.id - b.id)
      .slice(0, REAL_TRIES);
    const found: Foe[] = [];
    for (const { id } of near) {
      const foe = found.length < REAL_FOES ? await realFoe(id) : null;
      if (foe) found.push(foe);
    }
    return found;
  }

  function shadowFoes(team: readonly Fighter[], rating: number, count: number): Foe[] {
    const from = randomInt(REALM_LORDS.length);
    const power = fieldPower(team);
    return Array.from({ length: count }, (_, i) => {
      const step = Math.round((i * (SHADOWS.length - 1)) / Math.max(1, count - 1));
      const [share, more] = SHADOWS[step] ?? SHADOWS[2];
      const { id = -1, name = '?' } = REALM_LORDS[(from + i) % REALM_LORDS.length] ?? {};
      const f = shadowsOf(team, team.length, power * share);
      const tac = PVP_TACTICS[randomInt(PVP_TACTICS.length)] ?? 'charge';
      const about = { id, ai: true, name, banner: 0, rating: Math.max(0, rating + more) };
      return { ...about, power: fieldPower(f), n: f.length, f, tac };
    });
  }

  async function seek(account: number): Promise<void> {
    if (seeking.has(account) || !inRealm(desk, account)) return;
    seeking.add(account);
    try {
      const team = await play.look(account, { about: 'fighters', ids: null, at: null, most: ARENA_TEAM });
      const real = team?.f.length ? await nearLords(account) : [];
      const shadows = shadowFoes(team?.f ?? [], lords.get(account).rating, team?.f.length ? FOES - real.length : 0);
      const foes = [...real, ...shadows].sort((a, b) => b.rating - a.rating);
      if (!play.accounts.byId(account)) return;
      play.together(() => {
        keepFoes.run(account, JSON.stringify(foes));
        lords.change(account, { foesAt: Date.now() });
      });
      changed(account);
    } finally {
      seeking.delete(account);
    }
  }
  const seekSoon = (account: number): void =>
    void seek(account).catch((error) => {
      if (!closed) complain(`Foes for ${account}`, error);
    });

  function foesOf(account: number): Foe[] {
    const row = known.get(account) as { foes: string } | undefined;
    return row ? (JSON.parse(row.foes) as Foe[]) : [];
  }

  // The fight

  interface Meeting {
    readonly account: number;
    readonly foe: Foe;
    /** The fight that is taken revenge for, 0 for none. */
    readonly rev: number;
  }

  function payAttacker({ account, foe, rev }: Meeting, won: boolean, team: readonly number[], hurt: number[]): void {
    const times = rev ? 2 : 1;
    const { fame, honor } = won ? ARENA_WIN : LOST;
    const now = Date.now();
    const until = hurt.length ? now + WOUND_MS : 0;
    const result = {
      ...{ k: 'arena' as const, won, foe: foe.name, hurt, until, fame: fame * times, ttl: [] },
      ...{ mins: won ? WIN_MINUTES : 0, win: won ? [...team] : [] },
      ...(rev && { rev: true as const }),
    };
    play.order(account, 1, '_pvpRes', { result });
    lords.honour(account, 'arena', honor * times);
    if (until) wounds.add(account, until);
    if (won && !foe.ai) race.score(account, 'arena');
    const day = dayKey(now);
    for (let i = 0; won && i < GEM_SOURCES.arenaDay; i++) {
      if (gems.earn(account, 'arena', GEM_SOURCES.arena, `arena:${day}:${i}`)) break;
    }
  }

  function payDefender(account: number, foe: string, held: boolean, d: number, team: readonly number[]): void {
    const { fame, honor } = held ? HELD : { fame: 0, honor: 0 };
    const rest = { hurt: [], until: 0, mins: 0, win: [], ttl: [] };
    play.order(account, 1, '_pvpRes', { result: { k: 'def', won: held, foe, fame, ...rest } });
    lords.honour(account, 'def', honor);
    const lord = lords.get(account);
    const rating = Math.max(0, lord.rating - d);
    const best = Math.max(lord.best, rating);
    const score = held ? { w: lord.w + 1 } : { l: lord.l + 1 };
    lords.change(account, { rating, best, team: JSON.stringify(team), ...score });
  }

  const idsOf = (f: readonly Fighter[]): number[] => f.flatMap(({ heroId }) => heroId ?? []);

  /** Decides the fight and writes down all that follows from it, at once. */
  function settle(meeting: Meeting, f: Fighter[], tac: PvpTactic): number {
    const { account, foe, rev } = meeting;
    const now = Date.now();
    const lord = lords.get(account);
    const boost = lord.drum ? { boost: DRUM_BONUS } : {};
    const tag = tagOf(account);
    const input: FieldBattleInput = {
      ...{ ...RULES, seed: randomInt(2 ** 32) },
      a: { f, tac, name: nameOf(account), ...(tag && { tag }), banner: lord.banner, ...boost },
      b: { f: [...foe.f], tac: foe.tac, name: foe.name, ...(foe.tag && { tag: foe.tag }), banner: foe.banner },
    };
    const { won, hp } = resolveField(input);
    const fallen = f.flatMap(({ heroId }, i) => (heroId !== undefined && (hp[0][i] ?? 0) <= 0 ? heroId : []));
    const team = idsOf(f);
    return play.together(() => {
      const theirs = foe.ai ? foe.rating : lords.get(foe.id).rating;
      const d = ratingChange(lord.rating, theirs, won, foe.ai ? K.shadow : K.lord);
      const rating = Math.max(0, lord.rating + d);
      const { day, used, bought } = today(lord, now);
      lords.change(account, {
        ...{ rating, best: Math.max(lord.best, rating), w: lord.w + Number(won), l: lord.l + Number(!won) },
        ...{ team: JSON.stringify(team), drum: 0, foesAt: 0, day, used: used + (rev ? 0 : 1), bought },
      });
      payAttacker(meeting, won, team, fallen);
      // The others can still be met until new ones are found.
      keepFoes.run(account, JSON.stringify(foesOf(account).filter(({ id }) => id !== foe.id)));
      if (!foe.ai) payDefender(foe.id, nameOf(account), !won, d, idsOf(foe.f));
      if (rev) useRight.run(rev);
      const right = won && !foe.ai && !rev ? now + REVENGE_MS : 0;
      const who = [account, foe.ai ? null : foe.id, nameOf(account), foe.name];
      const row = [...who, Number(won), d, rev ? 1 : 0, now, right, JSON.stringify(input)];
      const id = Number(add.run(...row).lastInsertRowid);
      push(account, { k: 'fought', id, won });
      if (!foe.ai) push(foe.id, { k: 'defended', id, won: !won, name: nameOf(account) });
      return id;
    });
  }

  async function meet(meeting: Meeting): Promise<void> {
    const { account } = meeting;
    const go = await play.ask(account, 1, '_pvpGo', {});
    // The city has told its lord why.
    if (!go || typeof go === 'string') return push(account, { k: 'err', err: 'gold' });
    // The heroes are those whom the city sends; how strong they are only the stored city says.
    const team = await play.look(account, { about: 'fighters', ids: idsOf(go.f), at: null, most: ARENA_TEAM });
    if (!team?.f.length) return push(account, { k: 'err', err: 'bad' });
    settle(meeting, team.f, go.tac);
    seekSoon(account);
  }

  function begin(meeting: Meeting): void {
    const { account } = meeting;
    fighting.add(account);
    meet(meeting)
      .catch((error) => {
        complain(`The arena of ${account}`, error);
        push(account, { k: 'err', err: 'bad' });
      })
      .finally(() => fighting.delete(account));
  }

  /** The fight that gives a lord the right to strike back. */
  function insultOf(account: number, foe: unknown, fight: unknown): FightRow | null {
    const row = Number.isSafeInteger(fight) ? (one.get(fight) as FightRow | undefined) : undefined;
    return row?.def === account && row.att === foe && row.right > Date.now() ? row : null;
  }

  const pvpArenaFight: Operation<'pvpArenaFight'> = async (who, { foe: id, rev }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`pvp ${who.id}`, CALLS)) return { err: 'busy' };
    if (!play.present(who.id)) return { err: 'offline' };
    if (!inRealm(desk, who.id)) return { err: 'realm' };
    if (fighting.has(who.id)) return { err: 'busy' };
    const lord = lords.get(who.id);
    if (rev) {
      const insult = insultOf(who.id, id, rev);
      if (!insult) return { err: 'revenge' };
      fighting.add(who.id);
      const foe = await realFoe(insult.att).catch(() => null);
      fighting.delete(who.id);
      if (!foe) return { err: 'foe' };
      begin({ account: who.id, foe, rev: insult.id });
      return {};
    }
    if (ticketsOf(lord, Date.now()) <= 0) return { err: 'tickets' };
    const foe = foesOf(who.id).find((one) => one.id === id);
    if (!foe || (!foe.ai && !play.accounts.byId(foe.id))) {
      seekSoon(who.id);
      return { err: 'foe' };
    }
    begin({ account: who.id, foe, rev: 0 });
    return {};
  };

  const loadArenaFight: Operation<'loadArenaFight'> = (who, { id }) => {
    if (!who) return { err: 'auth' };
    const row = Number.isSafeInteger(id) ? (one.get(id) as FightRow | undefined) : undefined;
    // What happened between two lords is nobody else's business.
    if (!row || (row.att !== who.id && row.def !== who.id)) return { err: 'bad' };
    const { att, def, won, d, input } = row;
    const about = { att, def: def ?? 0, won: won === 1, d, ai: def === null };
    return { ...about, input: JSON.parse(input) as FieldBattleInput } satisfies ArenaRecord;
  };

  return {
    operations: { pvpArenaFight, loadArenaFight },
    foes: (account) =>
      foesOf(account).map(({ f: _f, tac: _tac, ...foe }) => ({ ...foe, lg: league.leagueOf(foe.rating) })),
    fights: (account) =>
      (own.all(account, account) as FightRow[]).map(({ input: _input, right, won, rev, def, ...fight }) => ({
        ...fight,
        ...{ def: def ?? 0, mine: fight.att === account, won: won === 1, rev: rev === 1 },
        canRev: def === account && right > Date.now(),
      })),
    refresh(account) {
      if (Date.now() - lords.get(account).foesAt >= FOES_MS) seekSoon(account);
    },
    close() {
      closed = true;
    },
  };
}
