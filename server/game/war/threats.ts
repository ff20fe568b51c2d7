import { dayKey, dayTime, raidHourWindow } from '../../../src/core/calendar';
import { mulberry32 } from '../../../src/core/rand';
import { DAY_MS, HOUR_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { CLASS_BY_ID } from '../../../src/core/tables/classes';
import type { Fighter } from '../../../src/core/types/battle';
import { fieldPower } from '../../../src/game/battles/resolve';
import {
  BELL_MS,
  type DefenceTactic,
  RAID_PARTS,
  type RaidPart,
  squadSize,
  THREAT_LOOT_MINUTES,
  THREAT_ROAD_MS,
} from '../../../src/game/online/war';
import type { WarMarch, WarState } from '../../../src/net/records/war';
import { addColumn, statements } from '../../statements';
import { attempt, complain } from '../faults';
import { missed } from '../moment';
import { REALM_LORDS } from '../realmlords';
import { ringBell } from './bell';
import { shutAt, type WarDesk } from './desk';
import { reportShutOut } from './raidend';
import type { Strike } from './strikes';

/** The Realm Lords declare raids every evening, so that Raid Hour never passes quietly. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS threats (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    lord INTEGER NOT NULL,
    part TEXT NOT NULL,
    /* When he leaves. */
    at INTEGER NOT NULL,
    dtac TEXT,
    over INTEGER NOT NULL DEFAULT 0,
    /* The bell has called the city's heroes home. */
    rung INTEGER NOT NULL DEFAULT 0,
    UNIQUE (account, day)
  );
`;
/** Declared at eight, or as soon as the server is there again, for the hour after nine. */
const DECLARED_AT = 20 * 60;
const DECLARES_MS = HOUR_MS;
const LEAVES = { from: 5, to: 45 } as const;
const CHANCE = 0.6;
const HALL = 3;
/** Beside the power of the heroes and guards who usually await him: walls, towers and a call to the wall are all his lord's gain. */
const POWER = [0.65, 0.95] as const;
/** Where he comes from, beside the city. */
const CAMP = 150;
/** Marches are told by number; those of lords are counted from 1. */
const MARCH_FROM = 2_000_000_000;
const BAND = ['warrior', 'ranger', 'mage', 'berserker', 'rogue', 'priest'] as const;

interface Threat {
  readonly id: number;
  readonly account: number;
  readonly lord: number;
  readonly part: RaidPart;
  readonly at: number;
  readonly dtac: DefenceTactic | null;
}

export interface Threats {
  of(account: number, now: number): NonNullable<WarState['threats']>;
  /** Those who have left for a lord's city. */
  marches(account: number): WarMarch[];
  setTactic(march: number, account: number, tactic: DefenceTactic): boolean;
  tick(now: number): void;
}

interface ThreatStore {
  /** Whether a lord has lost a battle at home since. */
  looted(account: number, since: number): boolean;
  /** False when one was declared for that day. */
  declare(account: number, day: string, lord: number, part: RaidPart, at: number): boolean;
  open(account: number): Threat[];
  /** Who has left. */
  due(now: number): Threat[];
  /** Those who leave or left before then, and for whom no bell has rung. */
  unrung(before: number): Threat[];
  ring(id: number): void;
  /** False when its city is gone. */
  end(id: number): boolean;
  /** Only against one who has left. */
  setTactic(tactic: DefenceTactic, id: number, account: number, now: number): boolean;
  forget(before: number): void;
}

interface ThreatDesk extends WarDesk, ThreatStore {
  readonly strike: Strike;
}

function openStore({ db }: WarDesk): ThreatStore {
  db.exec(SCHEMA);
  addColumn(db, 'threats', 'rung INTEGER NOT NULL DEFAULT 0');
  const { change, any, all } = statements(db);
  return {
    looted: any(
      `SELECT 1 FROM war_reports WHERE account = ? AND time > ? AND brief ->> 'side' = 'def' AND brief ->> 'won' = 1
         AND brief ->> 'car' IS NULL`,
    ),
    declare: change('INSERT INTO threats (account, day, lord, part, at) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING'),
    open: all<Threat>('SELECT * FROM threats WHERE account = ? AND over = 0'),
    due: all<Threat>('SELECT * FROM threats WHERE over = 0 AND at <= ?'),
    unrung: all<Threat>('SELECT * FROM threats WHERE over = 0 AND rung = 0 AND at <= ?'),
    ring: change('UPDATE threats SET rung = 1 WHERE id = ?'),
    end: change('UPDATE threats SET over = 1 WHERE id = ?'),
    setTactic: change('UPDATE threats SET dtac = ? WHERE id = ? AND account = ? AND over = 0 AND at <= ?'),
    forget: change('DELETE FROM threats WHERE at < ?'),
  };
}

const lordName = (id: number): string => REALM_LORDS.find((lord) => lord.id === id)?.name ?? '?';

/** As many as the lord himself could send, and a little weaker than those who await them. */
async function bandOf({ play }: WarDesk, { id, account, lord, part }: Threat): Promise<Fighter[]> {
  const card = play.towns.card(account);
  if (!card) return [];
  const raiders = squadSize(card.hall);
  const city = await play.look(account, { about: 'defence', part, raiders });
  if (!city) return [];
  const band = Array.from({ length: raiders }, (_, i): Fighter => {
    const cls = BAND[i % BAND.length] ?? 'warrior';
    const name = i ? `${lordName(lord)} ${i + 1}` : lordName(lord);
    return { name, cls, level: Math.max(1, card.top), hp: 100, atk: 10, cd: CLASS_BY_ID[cls]?.cd ?? 1 };
  });
  const [least, most] = POWER;
  const power = city.power * (least + (most - least) * mulberry32(id)());
  const measure = power / Math.max(1, fieldPower(band));
  return band.map((one) => ({ ...one, hp: Math.max(1, Math.round(one.hp * measure)), atk: one.atk * measure }));
}

function marchOf({ play, world, nameOf }: WarDesk, { id, account, lord, part, at, dtac }: Threat): WarMarch[] {
  const site = world.site(account);
  if (!site) return [];
  return [
    {
      id: MARCH_FROM + id,
      kind: 'raid',
      state: 'out',
      from: lord,
      fromName: lordName(lord),
      part,
      to: account,
      toName: nameOf(account),
      n: squadSize(play.towns.card(account)?.hall ?? 1),
      depart: at,
      arrive: at + THREAT_ROAD_MS,
      bx: site.x - CAMP,
      by: site.y,
      ...(dtac && { dtac }),
    },
  ];
}

function threaten({ allied, nameOf, told, declare }: ThreatDesk, account: number, day: string, evening: number): void {
  // The same for everybody who asks again tonight.
  const random = mulberry32(account * 7919 + Math.floor(evening / DAY_MS));
  if (random() >= CHANCE) return;
  const lord = REALM_LORDS[Math.floor(random() * REALM_LORDS.length)];
  const part = RAID_PARTS[Math.floor(random() * RAID_PARTS.length)] ?? 'treasury';
  const minutes = LEAVES.from + Math.floor(random() * (LEAVES.to - LEAVES.from));
  const at = evening + (60 + minutes) * MINUTE_MS;
  if (!lord || !declare(account, day, lord.id, part, at)) return;
  const ally = allied.of(account);
  const min = Math.round((at + THREAT_ROAD_MS - Date.now()) / MINUTE_MS);
  if (ally) allied.say(ally, 'ally.sys.rivalPlan', { att: lord.name, def: nameOf(account), min, to: account });
  told(account);
}

function declareAll(desk: ThreatDesk, now: number, day: string, evening: number): void {
  const { play, world, lords, looted, forget } = desk;
  forget(now - 2 * DAY_MS);
  const hour = raidHourWindow(now);
  const there = new Set(lords.seenSince(now - WEEK_MS));
  for (const { id } of world.sites()) {
    attempt(`The evening of city ${id}`, () => {
      const safe = lords.get(id).shield > hour.from || looted(id, dayTime(day, 0));
      if (there.has(id) && !safe && (play.towns.card(id)?.hall ?? 0) >= HALL) threaten(desk, id, day, evening);
    });
  }
}

async function arrive(desk: ThreatDesk, threat: Threat): Promise<void> {
  const { play, lords, battles, strike, end, told } = desk;
  const { id, account, lord, part, dtac } = threat;
  const foe = lordName(lord);
  const { shield, kind } = lords.get(account);
  const shut = shield > Date.now();
  const attackers = shut ? [] : await bandOf(desk, threat);
  // Others may have come meanwhile: he waits for them, too, and finds their shield.
  if (attackers.length && (lords.shielded(account, Date.now()) || battles.busy(account))) return;
  const raid = `m${MARCH_FROM + id}`;
  const attack = { foe, part, attackers, kind: 'raid', capMinutes: THREAT_LOOT_MINUTES, brief: { foeId: lord, part } };
  play.together(() => {
    const ended = end(id);
    if (ended && attackers.length) strike(account, { ...attack, raid, ...(dtac && { route: dtac }) });
    else if (ended && shut) reportShutOut(desk, account, { foe, foeId: lord, part, raid, sleep: kind === 'sleep' });
    // Of a battle its lord hears when it is over.
    else told(account);
  });
}

/** Who hunts while his lord is away hears of it as of any other raid. */
function ringBells(desk: ThreatDesk, now: number): void {
  for (const { id, account, at } of desk.unrung(now + BELL_MS - THREAT_ROAD_MS)) {
    if (shutAt(desk, account, at + THREAT_ROAD_MS)) continue;
    attempt(`The bell of city ${account}`, () => {
      desk.ring(id);
      ringBell(desk, account);
    });
  }
}

/** While no server runs, the Realm Lords stay at home. */
function stayHome({ told, due, end }: ThreatDesk, now: number): void {
  for (const { id, account, at } of due(now)) if (missed(at + THREAT_ROAD_MS) && end(id)) told(account);
}

/** Tells who has left, and lets them arrive. */
function leader(desk: ThreatDesk): (now: number) => void {
  const { allied, battles, told, due } = desk;
  const fighting = new Set<number>();
  let gone = new Set<number>();
  return (now) => {
    const left = due(now);
    for (const threat of left) {
      const { id, account, at } = threat;
      if (!gone.has(id)) told(account, ...allied.members(allied.of(account)));
      // Where others fight he waits for his turn.
      if (now < at + THREAT_ROAD_MS || fighting.has(id) || battles.busy(account)) continue;
      fighting.add(id);
      arrive(desk, threat)
        .catch((error) => complain(`The raid ${id} of a Realm Lord`, error))
        .finally(() => fighting.delete(id));
    }
    gone = new Set(left.map(({ id }) => id));
  };
}

export function openThreats(war: WarDesk, strike: Strike): Threats {
  const desk: ThreatDesk = { ...war, ...openStore(war), strike };
  const { open, setTactic } = desk;
  const lead = leader(desk);
  let declared = '';
  return {
    of: (account, now) =>
      open(account)
        .filter(({ at }) => at > now)
        .map(({ id, at, lord, part }) => ({ id, at, byName: lordName(lord), part })),
    marches: (account) =>
      open(account)
        .filter(({ at }) => at <= Date.now())
        .flatMap((threat) => marchOf(desk, threat)),
    setTactic: (march, account, tactic) => setTactic(tactic, march - MARCH_FROM, account, Date.now()),
    tick(now) {
      const day = dayKey(now);
      const evening = dayTime(day, DECLARED_AT);
      if (day !== declared && now >= evening && now < evening + DECLARES_MS) {
        declared = day;
        declareAll(desk, now, day, evening);
      }
      stayHome(desk, now);
      ringBells(desk, now);
      lead(now);
    },
  };
}
