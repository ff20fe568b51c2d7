import {
  dayKey,
  dayTime,
  HUNT_AKCE,
  HUNT_BOSS_FROM,
  HUNT_SLOT_MS,
  HUNT_TIER_MINUTES,
  HUNT_TOP_MINUTES,
  hhmm,
  huntTier,
  huntTripTime,
  isHuntBoss,
} from '../../../src/core/calendar';
import { mapBoss } from '../../../src/core/map/land';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { FIGHT_S } from '../../../src/game/battles/twoteam';
import { HUNT_MEMBERS } from '../../../src/game/online/alliance';
import { bossSign } from '../../../src/game/online/foes';
import type { BoarHunt } from '../../../src/net/records/alliance';
import type { Operation } from '../../http';
import type { OwnBosses } from '../war/ownbosses';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import { isStaff } from './members';
import { type Muster, ranked, topOf } from './muster';
import type { Points } from './points';

/** The Boar Hunt: half an hour in which all members strike one boar that never falls. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS hunts (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    start INTEGER NOT NULL,
    end INTEGER NOT NULL,
    over INTEGER NOT NULL DEFAULT 0,
    hunt TEXT NOT NULL,
    PRIMARY KEY (ally, start)
  ) WITHOUT ROWID;
  /* Minutes of the day, as JSON. */
  CREATE TABLE IF NOT EXISTS hunt_times (
    ally INTEGER PRIMARY KEY REFERENCES alliances ON DELETE CASCADE,
    times TEXT NOT NULL
  );
`;
const NOON_AND_EVENING = [720, 1140] as const;
const HALF_HOUR = 30;
/** Between the beginnings of two hunts. */
const APART = 60;
/** Damage for each tier, in full fights of all active members. */
const NEED = [0.5, 1, 2, 4, 8] as const;
const HURT_MS = HOUR_MS;
const SPEEDUP_FROM = 3;
const TIER_POINTS = 20;

interface Hunt {
  readonly need: readonly number[];
  readonly atk: number;
  readonly damage: Record<string, number>;
  readonly squads: Record<string, number>;
}
interface StoredHunt {
  readonly start: number;
  readonly end: number;
  readonly hunt: Hunt;
}

interface Hunts {
  readonly huntTimesSave: Operation<'huntTimesSave'>;
  record(ally: number, me: number): BoarHunt;
  readonly own: OwnBosses;
  tick(now: number): void;
}

export function openHunts(desk: AllyDesk, muster: Muster, points: Points, coins: Coins): Hunts {
  const { db, play, members, chat, gifts, race, changed } = desk;
  db.exec(SCHEMA);
  const setTimes = db.prepare('INSERT OR REPLACE INTO hunt_times (ally, times) VALUES (?, ?)');
  const times = db.prepare('SELECT times FROM hunt_times WHERE ally = ?');
  const begin = db.prepare('INSERT INTO hunts (ally, start, end, hunt) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING');
  const keep = db.prepare('UPDATE hunts SET hunt = ? WHERE ally = ? AND start = ?');
  const finish = db.prepare('UPDATE hunts SET over = 1 WHERE ally = ? AND start = ?');
  const open = db.prepare('SELECT start, end, hunt FROM hunts WHERE ally = ? AND over = 0 AND end > ?');
  const last = db.prepare('SELECT start, end, hunt FROM hunts WHERE ally = ? AND over = 1 ORDER BY start DESC LIMIT 1');
  const due = db.prepare('SELECT ally, start, end, hunt FROM hunts WHERE over = 0 AND end <= ?');
  const old = db.prepare('DELETE FROM hunts WHERE over = 1 AND end < ?');

  const read = (row: unknown): StoredHunt | null => {
    const known = row as { start: number; end: number; hunt: string } | undefined;
    return known ? { ...known, hunt: JSON.parse(known.hunt) as Hunt } : null;
  };
  const running = (ally: number): StoredHunt | null => read(open.get(ally, Date.now()));
  const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';

  function slotsOf(ally: number): { readonly slots: readonly number[]; readonly set: boolean } {
    const row = times.get(ally) as { times: string } | undefined;
    return row ? { slots: JSON.parse(row.times) as number[], set: true } : { slots: NOON_AND_EVENING, set: false };
  }

  /** When the next hunt begins after a moment. */
  function nextOf(ally: number, now: number): number {
    const { slots } = slotsOf(ally);
    const today = dayKey(now);
    const starts = [...slots, ...slots.map((slot) => slot + DAY_MS / MINUTE_MS)].map((slot) => dayTime(today, slot));
    return Math.min(...starts.filter((start) => start > now));
  }

  function start(ally: number, from: number): void {
    const { dps, body } = muster.strength(ally);
    const tier = HUNT_BOSS_FROM + ally;
    const need = NEED.map((fights) => Math.max(100, Math.round(dps * FIGHT_S * fights)));
    const hunt: Hunt = { need, atk: Math.max(1, Math.round(mapBoss(tier).bite * body)), damage: {}, squads: {} };
    play.together(() => {
      if (!begin.run(ally, from, from + HUNT_SLOT_MS, JSON.stringify(hunt)).changes) return;
      chat.say(ally, 'hunt.sys.open', { wb: tier, min: Math.round((from + HUNT_SLOT_MS - Date.now()) / MINUTE_MS) });
      changed(ally);
    });
  }

  function end(ally: number, { start: from, hunt }: StoredHunt): void {
    const places = ranked(hunt.damage).filter(([id]) => members.of(id)?.ally === ally);
    const total = places.reduce((sum, [, dealt]) => sum + dealt, 0);
    const tier = huntTier(total, hunt.need);
    play.together(() => {
      finish.run(ally, from);
      if (!places.length) return chat.say(ally, 'hunt.sys.none');
      for (const [i, [id]] of places.entries()) {
        const gold = (HUNT_TIER_MINUTES[tier] ?? 0) + (HUNT_TOP_MINUTES[i] ?? 0);
        gifts.give(id, `hunt:${ally}:${from}`, { gold, ...(tier >= SPEEDUP_FROM && { h1: 1 }) });
        const more = i < HUNT_TOP_MINUTES.length ? HUNT_AKCE.top : 0;
        coins.earn(id, HUNT_AKCE.base + HUNT_AKCE.per * tier + more, `hunt:${ally}:${from}`);
      }
      const xp = TIER_POINTS * tier;
      points.grow(ally, xp);
      const top = places.slice(0, HUNT_TOP_MINUTES.length).map(([id]) => nameOf(id));
      chat.say(ally, 'hunt.sys.end', { tier, big: total, n: places.length, top: top.join(', '), xp });
    });
    changed(ally);
  }

  const own: OwnBosses = {
    has: isHuntBoss,
    meet(tier, account) {
      const ally = tier - HUNT_BOSS_FROM;
      const found = running(ally);
      const place = muster.place(ally, 2);
      if (members.of(account)?.ally !== ally || !found || !place) return null;
      const { cleave, cd } = mapBoss(tier);
      // More than anybody can take from it in one fight.
      const hp = 10 * (found.hunt.need.at(-1) ?? 0);
      return {
        fighter: { name: bossSign(tier), cls: 'warrior', level: 50, hp, atk: found.hunt.atk, cleave, cd, mon: 'boar' },
        ...place,
      };
    },
    hit(tier, account, damage) {
      const ally = tier - HUNT_BOSS_FROM;
      const found = running(ally);
      if (!found) return false;
      const { hunt } = found;
      hunt.damage[account] = (hunt.damage[account] ?? 0) + Math.round(damage);
      hunt.squads[account] = (hunt.squads[account] ?? 0) + 1;
      play.together(() => {
        keep.run(JSON.stringify(hunt), ally, found.start);
        race.score(account, 'hunt');
      });
      changed(ally);
      return false;
    },
    live(account) {
      const ally = members.of(account)?.ally ?? 0;
      const found = ally ? running(ally) : null;
      const place = found && muster.place(ally, 2);
      if (!found || !place) return [];
      const max = found.hunt.need.at(-1) ?? 1;
      const ranking = topOf(found.hunt.damage, account, nameOf);
      const boar = { tier: HUNT_BOSS_FROM + ally, hp: max, max, state: 'idle' as const, hunt: true, until: found.end };
      return [{ ...boar, ...place, ...ranking }];
    },
    hurt: (now) => now + HURT_MS,
    road: (distance) => huntTripTime(distance) * 1000,
  };

  const huntTimesSave: Hunts['huntTimesSave'] = (who, args) => {
    const me = who && members.of(who.id);
    if (!me) return { err: 'noally' };
    if (!isStaff(me)) return { err: 'role' };
    const list = Array.isArray(args.times) ? (args.times as unknown[]) : [];
    const slots = list.filter((slot): slot is number => Number.isInteger(slot) && Number(slot) % HALF_HOUR === 0);
    const [a = -1, b = a + DAY_MS / MINUTE_MS / 2] = slots;
    const sound = slots.length === list.length && list.length >= 1 && list.length <= 2;
    const within = slots.every((slot) => slot >= 0 && slot < DAY_MS / MINUTE_MS);
    const gap = Math.min(Math.abs(a - b), DAY_MS / MINUTE_MS - Math.abs(a - b));
    if (!sound || !within || gap < APART) return { err: 'bad' };
    const sorted = [...slots].sort((x, y) => x - y);
    play.together(() => {
      setTimes.run(me.ally, JSON.stringify(sorted));
      chat.say(me.ally, 'hunt.sys.set', { name: me.name, times: sorted.map(hhmm).join(', ') });
    });
    changed(me.ally);
    return {};
  };

  return {
    huntTimesSave,
    own,
    record(ally, me) {
      const found = running(ally);
      const before = read(last.get(ally));
      const { slots, set } = slotsOf(ally);
      const shown = found && topOf(found.hunt.damage, me, nameOf, found.hunt.squads);
      const past = before && topOf(before.hunt.damage, me, nameOf, before.hunt.squads);
      return {
        ...(found &&
          shown && {
            open: {
              ...{ tier: HUNT_BOSS_FROM + ally, total: shown.total, need: found.hunt.need, end: found.end },
              ...{ mine: shown.mine, myN: found.hunt.squads[me] ?? 0, rows: shown.top, players: shown.players },
            },
          }),
        ...{ slots, set },
        next: members.count(ally) >= HUNT_MEMBERS ? nextOf(ally, Date.now()) : 0,
        ...(before &&
          past && {
            last: {
              ...{ at: before.start, tier: huntTier(past.total, before.hunt.need), total: past.total },
              ...{ players: past.players, mine: past.mine, top: past.top, ...(past.rank && { rank: past.rank }) },
            },
          }),
      };
    },
    tick(now) {
      for (const row of due.all(now) as { ally: number }[]) {
        const hunt = read(row);
        if (hunt) end(row.ally, hunt);
      }
      old.run(now - 2 * DAY_MS);
      for (const { id } of members.alliances()) {
        const from = nextOf(id, now - HUNT_SLOT_MS);
        if (from <= now && members.count(id) >= HUNT_MEMBERS) start(id, from);
      }
    },
  };
}
