import { KEEP_IDS, type KeepId } from '../../../src/core/tables/keep';
import type { KeepEvent } from '../../../src/net/records/keep';
import { isWarden } from './garrison';
import type { KeepStore, TapeRow } from './store';
import { type Keep, postsAt, type Soldier, type Squad, type War, type Wave } from './war';

/** Writes down how a war goes, each change as a row, so that it can be watched again from any moment on. */

interface Recorder {
  /** A battle or an event, which stand in the record at once. */
  add(keep: KeepId, row: TapeRow): void;
  event(event: KeepEvent): void;
  /** Compares the war with what was written last. Gives the keeps where something has changed. */
  record(war: War, now: number): KeepId[];
  forget(): void;
}

const classOf = (soldier: Soldier): string => (isWarden(soldier) ? 'warden' : soldier.f.cls);
const defenders = (war: War, { zones }: Keep, k: KeepId, zone: number): string[] => [
  ...postsAt(war, k, zone).flatMap(({ heroes }) => heroes.map(classOf)),
  ...(zones[zone]?.own ?? []).map(classOf),
];

const keepRow = ({ owner, stone, seal }: Keep, k: KeepId): TapeRow => ['k', k, owner, ...stone, seal];

function zoneRow(war: War, k: KeepId, i: number): TapeRow {
  const keep = war.keeps[k];
  const { gate = null, ig = [], wave = 0, oil = 0, fix = 0 } = keep.zones[i] ?? {};
  const [hp, max] = gate ?? [0, 0];
  const inner = ig.length ? [ig.map(([left]) => left)] : [];
  return ['z', k, i, hp, max, wave, oil, fix, defenders(war, keep, k, i), ...inner];
}

function wholeRow(war: War, k: KeepId): TapeRow {
  const keep = war.keeps[k];
  const zones = keep.zones.map(({ gate, ig }, i) => {
    const [hp, max] = gate ?? [0, 0];
    return [hp, max, defenders(war, keep, k, i), ...(ig.length ? [ig] : [])];
  });
  return ['S', k, keep.owner, ...keep.stone, keep.seal, zones];
}

const squadRow = ({ id, zone, st, heroes, t0, arr }: Squad): TapeRow => ['s', id, zone, st, heroes.length, t0, arr];
function birthRow({ id, ally, keep, gate, heroes, name }: Squad): TapeRow {
  return ['b', id, 0, ally, keep, gate, heroes.map(({ f }) => f.cls), name, heroes.map(({ f }) => f.mk ?? 0)];
}
export const waveRow = ({ id, keep, zone, at, end, entry, ally }: Wave): TapeRow => [
  ...(['w', id, keep, zone, at, end] as const),
  ...([entry, ally] as const),
];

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
    war.keeps[k].zones.forEach((_, i) => void look(`z${k}:${i}`, zoneRow(war, k, i)));
    for (const squad of war.squads.filter(({ keep }) => keep === k)) {
      const key = `s${k}:${squad.id}`;
      if (!known.has(key)) rows.push(birthRow(squad));
      look(key, squadRow(squad));
    }
    for (const key of known.keys()) {
      if (key.startsWith(`s${k}:`) && !seen.has(key)) rows.push(['x', Number(key.slice(3))]);
    }
    return rows;
  }

  return {
    add: (keep, row) => void fresh[keep].push(row),
    event(event) {
      const { kp } = event.a ?? {};
      for (const k of KEEP_IDS) if (kp === undefined || kp === k) fresh[k].push(['e', event]);
    },
    record(war, now) {
      const seen = new Map<string, string>();
      const changed = KEEP_IDS.filter((k) => {
        const rows = [...changes(war, k, seen), ...fresh[k].splice(0)];
        if (war.state !== 'idle') store.tape(war, now, k, rows);
        return rows.length > 0;
      });
      known = seen;
      return changed;
    },
    forget() {
      known = new Map();
      for (const rows of fresh) rows.length = 0;
    },
  };
}
