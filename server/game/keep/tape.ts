import { KEEP_IDS, type KeepId } from '../../../src/core/tables/keep';
import type { TapeRow } from '../../../src/net/keeptape';
import type { KeepEvent } from '../../../src/net/records/keep';
import { isWarden } from './garrison';
import type { KeepStore } from './store';
import { type Keep, postsAt, type Soldier, type Squad, type War, type Wave, type Zone } from './war';

/** Writes down how a war goes, each change as a row, so that it can be watched again from any moment on. */

interface Recorder {
  /** A battle or an event, which stand in the record at once. */
  add(keep: KeepId, row: TapeRow): void;
  event(event: KeepEvent): void;
  /** Writes down what has changed since the last time. */
  record(war: War, now: number): void;
  forget(): void;
}

const classOf = (soldier: Soldier): string => (isWarden(soldier) ? 'warden' : soldier.f.cls);
const defenders = (war: War, keep: KeepId, zone: number): string[] => [
  ...postsAt(war, keep, zone).flatMap(({ heroes }) => heroes.map(classOf)),
  ...(war.keeps[keep].zones[zone]?.own ?? []).map(classOf),
];

const keepRow = ({ owner, stone, seal }: Keep, keep: KeepId): TapeRow => ({
  kind: 'keep',
  keep,
  owner,
  stone: [...stone, seal],
});

function zoneRow(war: War, keep: KeepId, { gate, ig, wave, oil, fix }: Zone, zone: number): TapeRow {
  return {
    kind: 'zone',
    keep,
    zone,
    gate: gate ?? [0, 0],
    wave,
    oil,
    fix,
    guards: defenders(war, keep, zone),
    ...(ig.length && { inner: ig.map(([left]) => left) }),
  };
}

function wholeRow(war: War, keep: KeepId): TapeRow {
  const { owner, stone, seal, zones } = war.keeps[keep];
  return {
    kind: 'whole',
    keep,
    owner,
    stone: [...stone, seal],
    zones: zones.map(({ gate, ig }, zone) => ({
      gate: gate ?? [0, 0],
      guards: defenders(war, keep, zone),
      ...(ig.length && { inner: ig }),
    })),
  };
}

const moveRow = ({ id, zone, st, heroes: { length: n }, t0, arr }: Squad): TapeRow => ({
  kind: 'move',
  id,
  zone,
  st,
  n,
  t0,
  arr,
});
const squadRow = ({ id, ally, keep, gate, heroes, name }: Squad): TapeRow => ({
  kind: 'squad',
  id,
  ally,
  keep,
  gate,
  player: name,
  heroes: heroes.map(({ f }) => [f.cls, f.mk ?? 0]),
});
export const waveRow = ({ id, keep, zone, at, end, entry, ally }: Wave): TapeRow => ({
  kind: 'wave',
  id,
  keep,
  zone,
  at,
  end,
  entry,
  ally,
});

export function openRecorder(store: KeepStore): Recorder {
  /** The last row of everything, by what it is about. */
  let known = new Map<string, string>();
  const fresh: [TapeRow[], TapeRow[]] = [[], []];

  function changes(war: War, k: KeepId, seen: Map<string, string>): TapeRow[] {
    const rows: TapeRow[] = [];
    const look = (key: string, row: TapeRow): boolean => {
      const line = JSON.stringify(row);
      seen.set(key, line);
      if (known.get(key) === line) return false;
      rows.push(row);
      return true;
    };
    const first = !known.has(`k${k}`);
    if (first) rows.push(wholeRow(war, k));
    look(`k${k}`, keepRow(war.keeps[k], k));
    war.keeps[k].zones.forEach((zone, i) => void look(`z${k}:${i}`, zoneRow(war, k, zone, i)));
    for (const squad of war.squads.filter(({ keep }) => keep === k)) {
      const key = `s${k}:${squad.id}`;
      if (!known.has(key)) rows.push(squadRow(squad));
      look(key, moveRow(squad));
    }
    for (const key of known.keys()) {
      if (key.startsWith(`s${k}:`) && !seen.has(key)) rows.push({ kind: 'gone', id: Number(key.slice(3)) });
    }
    return rows;
  }

  return {
    add: (keep, row) => void fresh[keep].push(row),
    event(event) {
      const { kp } = event.a ?? {};
      for (const k of KEEP_IDS) if (kp === undefined || kp === k) fresh[k].push({ kind: 'event', event });
    },
    record(war, now) {
      const seen = new Map<string, string>();
      for (const k of KEEP_IDS) {
        const rows = [...changes(war, k, seen), ...fresh[k].splice(0)];
        if (war.state !== 'idle') store.tape(war, now, k, rows);
      }
      known = seen;
    },
    forget() {
      known = new Map();
      for (const rows of fresh) rows.length = 0;
    },
  };
}
