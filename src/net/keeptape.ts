import type { Health, KeepEvent, KeepIndex, SquadState, StoneHealth } from './records/keep';

/**
 * How a war for a keep went, row by row. Stored and sent, a row is a list that begins with a letter for its kind; only
 * `writeRow` and `readRow` know which thing stands in which place.
 */

/** Who defends a zone: their classes, or how many they are where nobody may look. */
export type Garrison = readonly string[] | { readonly heroes: number; readonly wardens: number };

/** Alliances are named by id, 0 for none. */
export type TapeRow =
  /** How all of it stood when the record began. */
  | {
      readonly kind: 'whole';
      readonly keep: KeepIndex;
      readonly owner: number;
      readonly stone: StoneHealth;
      readonly zones: readonly (ZoneRow | null)[];
    }
  | { readonly kind: 'keep'; readonly keep: KeepIndex; readonly owner: number; readonly stone: StoneHealth }
  | {
      readonly kind: 'zone';
      readonly keep: KeepIndex;
      readonly zone: number;
      readonly gate: Health;
      readonly wave: number;
      readonly oil: number;
      readonly fix: number;
      readonly guards: Garrison;
      /** What is left of the inner gates. */
      readonly inner?: readonly number[];
    }
  /** A squad sets out. */
  | {
      readonly kind: 'squad';
      readonly id: number;
      readonly ally: number;
      readonly keep: KeepIndex;
      readonly gate: number;
      readonly heroes: readonly (readonly [cls: string, mark: number])[];
      /** Its lord; empty where nobody may know. */
      readonly player: string;
    }
  /** Where a squad is now; `st` is null for a state that this game doesn't know. */
  | {
      readonly kind: 'move';
      readonly id: number;
      readonly zone: number;
      readonly st: SquadState | null;
      readonly n: number;
      readonly t0: number;
      readonly arr: number;
    }
  | { readonly kind: 'gone'; readonly id: number }
  | {
      readonly kind: 'wave';
      readonly id: number;
      readonly keep: KeepIndex;
      readonly zone: number;
      readonly at: number;
      readonly end: number;
      readonly entry: number;
      readonly ally: number;
    }
  | { readonly kind: 'event'; readonly event: KeepEvent };

interface ZoneRow {
  readonly gate: Health;
  readonly guards: Garrison;
  readonly inner?: readonly Health[];
}

const packed = (guards: Garrison): readonly unknown[] =>
  'heroes' in guards ? [guards.heroes, guards.wardens] : guards;

export function writeRow(row: TapeRow): readonly unknown[] {
  switch (row.kind) {
    case 'whole': {
      const zones = row.zones.map(
        (zone) => zone && [...zone.gate, packed(zone.guards), ...(zone.inner ? [zone.inner] : [])],
      );
      return ['S', row.keep, row.owner, ...row.stone, zones];
    }
    case 'keep':
      return ['k', row.keep, row.owner, ...row.stone];
    case 'zone': {
      const { keep, zone, gate, wave, oil, fix, guards, inner } = row;
      return ['z', keep, zone, ...gate, wave, oil, fix, packed(guards), ...(inner ? [inner] : [])];
    }
    case 'squad': {
      const { id, ally, keep, gate, heroes, player } = row;
      return ['b', id, 0, ally, keep, gate, heroes.map(([cls]) => cls), player, heroes.map(([, mark]) => mark)];
    }
    case 'move':
      return ['s', row.id, row.zone, row.st, row.n, row.t0, row.arr];
    case 'gone':
      return ['x', row.id];
    case 'wave':
      return ['w', row.id, row.keep, row.zone, row.at, row.end, row.entry, row.ally];
    case 'event':
      return ['e', row.event];
  }
}

// Reading: a tape may be older than the game that plays it

const STATES: readonly SquadState[] = ['march', 'camp', 'q', 'fight', 'home'];

const num = (value: unknown): number => (typeof value === 'number' && Number.isFinite(value) ? value : 0);
const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const pair = (value: unknown): Health => [num(list(value)[0]), num(list(value)[1])];
const isEvent = (value: unknown): value is KeepEvent =>
  typeof value === 'object' && value !== null && 'k' in value && typeof value.k === 'string';

function garrison(value: unknown): Garrison {
  const all = list(value);
  if (all.length === 2 && typeof all[0] === 'number') return { heroes: num(all[0]), wardens: num(all[1]) };
  return all.filter((one) => typeof one === 'string');
}

function zoneRow(value: unknown): ZoneRow | null {
  if (!Array.isArray(value)) return null;
  const [hp, max, guards, inner] = value;
  return {
    gate: [num(hp), num(max)],
    guards: garrison(guards),
    ...(Array.isArray(inner) && { inner: inner.map(pair) }),
  };
}

type Reader = (row: readonly unknown[], keep: KeepIndex) => TapeRow | null;

const READERS: Readonly<Record<string, Reader>> = {
  S([, at, owner, hp, max, seal, zones], keep) {
    if (num(at) !== keep) return null;
    const stone = [num(hp), num(max), num(seal)] as const;
    return { kind: 'whole', keep, owner: num(owner), stone, zones: list(zones).map(zoneRow) };
  },
  k([, at, owner, hp, max, seal], keep) {
    return num(at) === keep ? { kind: 'keep', keep, owner: num(owner), stone: [num(hp), num(max), num(seal)] } : null;
  },
  z([, at, zone, hp, max, wave, oil, fix, guards, inner], keep) {
    if (num(at) !== keep) return null;
    return {
      kind: 'zone',
      keep,
      zone: num(zone),
      gate: [num(hp), num(max)],
      wave: num(wave),
      oil: num(oil),
      fix: num(fix),
      guards: garrison(guards),
      ...(Array.isArray(inner) && { inner: inner.map(num) }),
    };
  },
  b([, id, , ally, at, gate, classes, player, marks], keep) {
    if (num(at) !== keep) return null;
    const heroes = list(classes).flatMap((cls, i) =>
      typeof cls === 'string' ? [[cls, num(list(marks)[i])] as const] : [],
    );
    const lord = typeof player === 'string' ? player : '';
    return { kind: 'squad', id: num(id), ally: num(ally), keep, gate: num(gate), heroes, player: lord };
  },
  s([, id, zone, st, n, t0, arr]) {
    const known = STATES.find((state) => state === st) ?? null;
    return { kind: 'move', id: num(id), zone: num(zone), st: known, n: num(n), t0: num(t0), arr: num(arr) };
  },
  x: ([, id]) => ({ kind: 'gone', id: num(id) }),
  w([, id, at, zone, from, to, entry, ally], keep) {
    if (num(at) !== keep) return null;
    const place = { keep, zone: num(zone), entry: num(entry) };
    return { kind: 'wave', id: num(id), ...place, at: num(from), end: num(to), ally: num(ally) };
  },
  e: ([, event]) => (isEvent(event) ? { kind: 'event', event } : null),
};

/** Null for a row of another keep, and for what is none. */
export function readRow(value: unknown, keep: KeepIndex): TapeRow | null {
  const row = list(value);
  const [kind] = row;
  return typeof kind === 'string' && Object.hasOwn(READERS, kind) ? (READERS[kind]?.(row, keep) ?? null) : null;
}
