import { randomInt } from 'node:crypto';
import { dayKey, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import {
  nextRnightStart,
  RNIGHT_NOTICE_MS,
  RNIGHT_TIER_REWARDS,
  RNIGHT_TIERS,
  RNIGHT_WAVE_GAP,
  RNIGHT_WAVES,
  rnightSpan,
} from '../../../src/core/tables/raidnight';
import type { BlackRaidResult } from '../../../src/game/online/raidnight';
import type { BlackRaidNight, BlackRaidRow } from '../../../src/net/records/alliance';
import { complain } from '../faults';
import { type Aid, fightersOf } from './aid';
import type { WarDesk } from './desk';
import type { Fallen } from './fallen';

/** The Black Raid Night: twenty waves come for the members' cities in the New Realm, and allies stand by each other. */

const SCHEMA = `
  /* One city in one night, and what its lord has done for others. */
  CREATE TABLE IF NOT EXISTS night_cities (
    night TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    /* Its measure, from which the waves are made. */
    hp INTEGER NOT NULL,
    atk INTEGER NOT NULL,
    level INTEGER NOT NULL,
    wave INTEGER NOT NULL DEFAULT 0,
    fell INTEGER NOT NULL DEFAULT 0,
    held INTEGER NOT NULL DEFAULT 0,
    pts INTEGER NOT NULL DEFAULT 0,
    help INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (night, account)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS nights (
    night TEXT PRIMARY KEY,
    start INTEGER NOT NULL,
    /* What has been told: the notice, the start, the last wave, the end. */
    told INTEGER NOT NULL DEFAULT 0
  );
`;
const NIGHT_MEMBERS = 3;
/** A held wave is worth so much for each number of its own. */
const WAVE_POINTS = 100;
const HELP_MUL = 1.5;
/** Cities without their lords that are woken at once. */
const AT_ONCE = 4;
const COINS = 3;
/** Minutes of income for those who have helped most. */
const HELP_MINUTES = [30, 20, 10] as const;
const BEST_ALLIANCES = 10;
const BEST_REWARD = { gold: 60, h1: 1 } as const;
const TOLD = { soon: 1, start: 2, last: 4, end: 8 } as const;

interface Row {
  readonly night: string;
  readonly account: number;
  readonly ally: number;
  readonly hp: number;
  readonly atk: number;
  readonly level: number;
  readonly wave: number;
  readonly fell: number;
  readonly held: number;
  readonly pts: number;
  readonly help: number;
}
interface Night {
  readonly night: string;
  readonly start: number;
  readonly told: number;
}

export interface Nights {
  record(ally: number): BlackRaidNight;
  tick(now: number): void;
}

export function openNights(desk: WarDesk, { aid, hurt }: { readonly aid: Aid; readonly hurt: Fallen }): Nights {
  const { db, play, gifts, allied, nameOf } = desk;
  db.exec(SCHEMA);
  const alliances = db.prepare('SELECT id FROM alliances ORDER BY id');
  const begin = db.prepare('INSERT INTO nights (night, start) VALUES (?, ?) ON CONFLICT DO NOTHING');
  const last = db.prepare('SELECT * FROM nights ORDER BY start DESC LIMIT 1');
  const finished = db.prepare(`SELECT * FROM nights WHERE told >= ${TOLD.end} ORDER BY start DESC LIMIT 1`);
  const tell = db.prepare('UPDATE nights SET told = told | ? WHERE night = ?');
  const enter = db.prepare(
    'INSERT INTO night_cities (night, account, ally, hp, atk, level) VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const cities = db.prepare('SELECT * FROM night_cities WHERE night = ? ORDER BY pts + help DESC, account');
  const fought = db.prepare(
    'UPDATE night_cities SET wave = ?, fell = ?, held = held + ?, pts = pts + ? WHERE night = ? AND account = ? AND wave < ?',
  );
  /** Whoever has no city there may still stand by others. */
  const helped = db.prepare(
    `INSERT INTO night_cities (night, account, ally, hp, atk, level, help) VALUES (?, ?, ?, 0, 0, 0, ?)
     ON CONFLICT DO UPDATE SET help = help + excluded.help`,
  );
  const old = db.prepare('DELETE FROM night_cities WHERE night < ?');
  const rowsOf = (night: string, ally?: number): Row[] =>
    (cities.all(night) as Row[]).filter((row) => ally === undefined || row.ally === ally);
  const allies = (): number[] => (alliances.all() as { id: number }[]).map(({ id }) => id);
  const busy = new Set<number>();
  let opening = false;

  // The beginning

  const able = (): number[] => allies().filter((ally) => allied.members(ally).length >= NIGHT_MEMBERS);

  async function open(night: string, start: number): Promise<void> {
    for (const ally of able()) {
      const there = allied.members(ally).filter((id) => play.towns.card(id)?.realm);
      const looks = await Promise.all(there.map((id) => play.look(id, { about: 'garrison' })));
      play.together(() => {
        for (const [i, id] of there.entries()) {
          const { hp = 0, atk = 0, level = 1 } = looks[i] ?? {};
          if (hp > 0) enter.run(night, id, ally, hp, atk, level);
        }
        const n = rowsOf(night, ally).length;
        if (n) allied.say(ally, 'rnight.sys.start', { waves: RNIGHT_WAVES, n, gap: RNIGHT_WAVE_GAP / MINUTE_MS });
      });
      allied.changed(ally);
    }
    begin.run(night, start);
    tell.run(TOLD.soon | TOLD.start, night);
  }

  // Waves

  /** What a held wave is worth, by the damage of the city's own people and of each lord who stood by it. */
  function share(row: Row, wave: number, result: BlackRaidResult, owners: readonly number[]): void {
    const { h, o, hd, g } = result;
    const held = h === 1;
    const all = o + hd.reduce((sum, n) => sum + n, 0) || 1;
    const worth = held ? WAVE_POINTS * wave : 0;
    const own = Math.round((worth * o) / all);
    if (!fought.run(wave, held ? 0 : wave, held ? 1 : 0, own, row.night, row.account, wave).changes) return;
    for (const [i, owner] of owners.entries())
      helped.run(row.night, owner, row.ally, Math.round((worth * HELP_MUL * (hd[i] ?? 0)) / all));
    if (!held) allied.say(row.ally, 'rnight.sys.fell', { name: nameOf(row.account), wave, gold: g });
  }

  async function fight(row: Row, wave: number): Promise<void> {
    const { account, hp, atk, level, night, ally } = row;
    const guests = aid.guests(account);
    const helpers = fightersOf(guests);
    const now = Date.now();
    const order = { wave, hp, atk, level, seed: randomInt(2 ** 31), helpers, hurt: now, week: night };
    const result = await play.ask(account, 1, '_rnight', { ...order, bonus: allied.perks(account).defence });
    if (!result || typeof result === 'string') return;
    play.together(() => {
      const owners = guests.flatMap((trip) => trip.party.map(() => trip.account));
      share(row, wave, result, owners);
      aid.fell(guests, result.d, (trip, heroes) => {
        // They stay, and nurse their wounds there.
        const until = now + HOUR_MS;
        hurt.add(trip.account, until);
        play.order(trip.account, trip.w, '_rnHurt', { raid: trip.id, heroes, until, foe: nameOf(account) });
      });
    });
    allied.changed(ally);
  }

  function send(row: Row, wave: number): void {
    busy.add(row.account);
    fight(row, wave)
      .catch((error) => complain(`The night of city ${row.account}`, error))
      .finally(() => busy.delete(row.account));
  }

  // The end

  function end(night: string): void {
    const all = rowsOf(night);
    const totals = [...new Set(all.map(({ ally }) => ally))]
      .map((ally) => {
        const rows = all.filter((row) => row.ally === ally);
        return { ally, rows, big: rows.reduce((sum, { pts, help }) => sum + pts + help, 0) };
      })
      .sort((a, b) => b.big - a.big);
    play.together(() => {
      tell.run(TOLD.end, night);
      for (const [place, { ally, rows, big }] of totals.entries()) {
        const helpers = rows.filter(({ help }) => help > 0).sort((a, b) => b.help - a.help);
        for (const { account, held } of rows) {
          const tier = RNIGHT_TIERS.filter((least) => held >= least).length;
          const more = HELP_MINUTES[helpers.findIndex((row) => row.account === account)] ?? 0;
          const reward = RNIGHT_TIER_REWARDS[tier - 1];
          if (reward || more) gifts.give(account, `night:${night}`, { ...reward, gold: (reward?.gold ?? 0) + more });
          if (tier) allied.earn(account, COINS * tier, `night:${night}`);
          if (!held || place >= BEST_ALLIANCES || big === 0) continue;
          gifts.give(account, `nightbest:${night}`, BEST_REWARD);
          play.order(account, 0, '_rnAward', {});
        }
        const held = rows.reduce((sum, row) => sum + row.held, 0);
        const top = helpers.slice(0, HELP_MINUTES.length).map(({ account }) => nameOf(account));
        const result = { held, big, rank: place + 1, n: totals.length, top: top.join(', ') || '—' };
        allied.say(ally, 'rnight.sys.end', result);
        allied.changed(ally);
      }
      old.run(dayKey(Date.now() - 60 * DAY_MS));
    });
  }

  const toRow = ({ account, wave, fell, held, pts, help }: Row): BlackRaidRow => ({
    ...{ id: account, name: nameOf(account), wave, pts, help, held },
    ...(fell && { fell }),
  });
  const sums = (rows: readonly Row[]): { held: number; pts: number } => ({
    held: rows.reduce((sum, { held }) => sum + held, 0),
    pts: rows.reduce((sum, { pts, help }) => sum + pts + help, 0),
  });

  return {
    record(ally) {
      const now = Date.now();
      const next = nextRnightStart(now);
      const night = last.get() as Night | undefined;
      const ok = allied.members(ally).length >= NIGHT_MEMBERS;
      const wave = night ? Math.floor((now - night.start) / RNIGHT_WAVE_GAP) + 1 : 0;
      const rows = night && night.told < TOLD.end && wave <= RNIGHT_WAVES ? rowsOf(night.night, ally) : [];
      const before = finished.get() as Night | undefined;
      const past = before ? rowsOf(before.night) : [];
      const own = past.filter((row) => row.ally === ally);
      const totals = [...new Set(past.map((row) => row.ally))]
        .map((id) => ({ id, ...sums(past.filter((row) => row.ally === id)) }))
        .sort((a, b) => b.pts - a.pts);
      const rank = totals.findIndex(({ id }) => id === ally) + 1;
      return {
        ...{ ok, next },
        ...(night &&
          rows.length && {
            on: {
              ...{ wave: Math.max(1, wave), ...sums(rows), rows: rows.map(toRow) },
              ...(wave < RNIGHT_WAVES && { nextAt: night.start + wave * RNIGHT_WAVE_GAP }),
            },
          }),
        ...(before &&
          own.length && {
            last: {
              ...{ at: before.start, ...sums(own), allies: totals.length, rows: own.map(toRow) },
              ...(rank && { rank }),
              top: own
                .filter(({ help }) => help > 0)
                .sort((a, b) => b.help - a.help)
                .slice(0, HELP_MINUTES.length)
                .map(({ account }) => nameOf(account)),
            },
          }),
      };
    },
    tick(now) {
      const before = last.get() as Night | undefined;
      if (before && before.told < TOLD.end && now >= before.start + rnightSpan() + RNIGHT_WAVE_GAP && !busy.size)
        return end(before.night);
      const start = nextRnightStart(now);
      if (now < start - RNIGHT_NOTICE_MS || now >= start + rnightSpan() + RNIGHT_WAVE_GAP) return;
      const night = weekStartKey(dayKey(start));
      const known = before?.night === night ? before : null;
      if (now < start) {
        if (known) return;
        begin.run(night, start);
        tell.run(TOLD.soon, night);
        for (const ally of able()) allied.say(ally, 'rnight.sys.soon', { min: Math.round((start - now) / MINUTE_MS) });
        return;
      }
      if (!known || !(known.told & TOLD.start)) {
        if (opening) return;
        opening = true;
        open(night, start)
          .catch((error) => complain('The Black Raid Night', error))
          .finally(() => {
            opening = false;
          });
        return;
      }
      // Waves that came while the server stood still have gone by.
      const wave = Math.min(RNIGHT_WAVES, Math.floor((now - start) / RNIGHT_WAVE_GAP) + 1);
      const waiting = rowsOf(night).filter(
        (row) => row.hp > 0 && !row.fell && row.wave < wave && !busy.has(row.account),
      );
      if (wave === RNIGHT_WAVES && !(known.told & TOLD.last)) {
        tell.run(TOLD.last, night);
        for (const ally of new Set(rowsOf(night).map((row) => row.ally))) allied.say(ally, 'rnight.sys.boss');
      }
      const present = waiting.filter(({ account }) => play.present(account));
      const alone = waiting.filter(({ account }) => !play.present(account));
      const woken = [...busy].filter((account) => !play.present(account)).length;
      for (const row of [...present, ...alone.slice(0, Math.max(0, AT_ONCE - woken))]) send(row, wave);
    },
  };
}
