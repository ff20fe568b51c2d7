import { KEEP_ZONES } from '../../core/tables/keep';
import type { KeepEvent, KeepIndex, KeepState, KeepTape, SquadState } from '../../net/records/keep';
import { markLevel } from './looks';
import { concerns, type MarkKind, type ReplayMark } from './records';

/** Plays the rows of a tape up to any moment, and tells how the keep stood then. */

const LOG_LINES = 30;
/** A squad that nobody may see yet isn't shown longer than this before it lands. */
const IN_SIGHT = 60_000;
const MARKED: ReadonlySet<string> = new Set(['gate', 'zone', 'take', 'clash', 'delve', 'raid'] satisfies MarkKind[]);
const STATES: ReadonlySet<unknown> = new Set(['march', 'camp', 'q', 'fight', 'home'] satisfies SquadState[]);

export interface TapeWave {
  readonly id: number;
  readonly zone: number;
  readonly at: number;
  readonly end: number;
  readonly entry: number;
  readonly ally: number;
}

interface ZoneThen {
  hp: number;
  max: number;
  w: number;
  oil: number;
  fix: number;
  d: readonly unknown[];
  ig?: { hp: number; max: number }[];
}
interface SquadThen {
  readonly id: number;
  readonly ally: number;
  readonly gate: number;
  zone: number;
  st: SquadState;
  n: number;
  t0: number;
  arr: number;
  readonly cls: readonly string[];
  readonly marks: readonly number[];
  readonly player: string;
}

const num = (value: unknown): number => (typeof value === 'number' && Number.isFinite(value) ? value : 0);
const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

function isEvent(value: unknown): value is KeepEvent {
  return typeof value === 'object' && value !== null && 'k' in value && typeof value.k === 'string';
}

/** Index of the first one for which the test holds, of a list where it holds from some place on. */
export function firstWhere<T>(items: readonly T[], test: (item: T) => boolean): number {
  let [low, high] = [0, items.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (test(items[middle] as T)) high = middle;
    else low = middle + 1;
  }
  return low;
}

export class TapeCursor {
  readonly waves = new Map<number, TapeWave>();
  readonly marks: readonly ReplayMark[];
  /** Grows whenever something has changed. */
  version = 0;
  private readonly rows: readonly { readonly t: number; readonly row: readonly unknown[] }[];
  private readonly told: { readonly t: number; readonly ev: KeepEvent }[] = [];
  private next = 0;
  private time = Number.NEGATIVE_INFINITY;
  private owner = 0;
  private stone: [number, number, number] = [1, 1, 0];
  private zones: ZoneThen[] = [];
  private squads = new Map<number, SquadThen>();
  private log: KeepEvent[] = [];

  constructor(private readonly tape: KeepTape) {
    let latest = Number.NEGATIVE_INFINITY;
    this.rows = tape.rows.map(([t, row]) => {
      latest = Math.max(latest, num(t));
      return { t: latest, row: list(row) };
    });
    const marks: ReplayMark[] = [{ t: tape.from, k: 'war' }];
    for (const { t, row } of this.rows) {
      const [kind, first] = row;
      if (kind === 'w') this.addWave(row);
      if (kind !== 'e' || !isEvent(first) || !concerns(first, tape.k)) continue;
      this.told.push({ t, ev: first });
      if (MARKED.has(first.k)) marks.push({ t, k: first.k as MarkKind, ev: first });
    }
    this.marks = marks.sort((a, b) => a.t - b.t);
    this.reset();
  }

  private addWave([, id, keep, zone, at, end, entry, ally]: readonly unknown[]): void {
    if (num(keep) !== this.tape.k || !KEEP_ZONES[this.tape.k]?.[num(zone)]) return;
    const [wave, place, gate] = [num(id), num(zone), num(entry)];
    this.waves.set(wave, { id: wave, zone: place, at: num(at), end: num(end), entry: gate, ally: num(ally) });
  }

  private reset(): void {
    this.next = this.owner = 0;
    this.time = Number.NEGATIVE_INFINITY;
    this.stone = [1, 1, 0];
    this.zones = (KEEP_ZONES[this.tape.k] ?? []).map(() => ({ hp: 0, max: 0, w: 0, oil: 0, fix: 0, d: [] }));
    this.squads = new Map();
    this.log = [];
  }

  // Playing

  /** True when something has changed. Going back begins anew. */
  advance(t: number): boolean {
    let changed = t < this.time;
    if (changed) this.reset();
    for (let at = this.rows[this.next]; at && at.t <= t; at = this.rows[this.next]) {
      this.apply(at.row);
      this.next++;
      changed = true;
    }
    this.time = t;
    if (changed) this.version++;
    return changed;
  }

  private apply(row: readonly unknown[]): void {
    const [kind, first] = row;
    if (kind === 's') this.moveSquad(row);
    else if (kind === 'x') this.squads.delete(num(first));
    else if (kind === 'e') {
      if (isEvent(first) && concerns(first, this.tape.k)) this.log = [...this.log, first].slice(-LOG_LINES);
    } else if (kind === 'b') {
      if (num(row[4]) === this.tape.k) this.addSquad(row);
    } else if (num(first) === this.tape.k) this.applyKeep(row);
  }

  private applyKeep(row: readonly unknown[]): void {
    const [kind, , a, b, c, d, e] = row;
    if (kind === 'S' || kind === 'k') {
      this.owner = num(a);
      this.stone = [num(b), num(c), num(d)];
    }
    if (kind === 'S') {
      this.zones.forEach((zone, id) => {
        const at = list(e)[id];
        if (Array.isArray(at)) this.zones[id] = snapshot(at);
        else Object.assign(zone, { w: 0, oil: 0, fix: 0 });
      });
    } else if (kind === 'z') {
      const zone = this.zones[num(a)];
      if (zone) changeZone(zone, row);
    }
  }

  private addSquad([, id, , ally, , gate, cls, player, marks]: readonly unknown[]): void {
    const known = list(cls).flatMap((one, i) => (typeof one === 'string' ? [{ one, mark: list(marks)[i] }] : []));
    this.squads.set(num(id), {
      ...{ id: num(id), ally: num(ally), gate: num(gate), zone: num(gate), st: 'march', t0: 0, arr: 0 },
      n: known.length,
      cls: known.map(({ one }) => one),
      marks: known.map(({ mark }) => markLevel(mark)),
      player: typeof player === 'string' ? player : '',
    });
  }

  private moveSquad([, id, zone, st, n, t0, arr]: readonly unknown[]): void {
    const squad = this.squads.get(num(id));
    if (!squad) return;
    Object.assign(squad, { zone: num(zone), n: num(n), t0: num(t0), arr: num(arr) });
    if (STATES.has(st)) squad.st = st as SquadState;
  }

  /** What happened after one moment, up to another. */
  events(from: number, to: number): readonly KeepEvent[] {
    const [start, end] = [from, to].map((moment) => firstWhere(this.told, ({ t }) => t > moment));
    return this.told.slice(start, end).map(({ ev }) => ev);
  }

  // How it stood

  scene(now: number, mine: readonly number[]): KeepState {
    const { k, gw, als, from, to } = this.tape;
    const place = (ally: number): number => (ally ? als.findIndex(({ id }) => id === ally) : -1);
    const squads = [...this.squads.values()].filter(
      ({ st, player, arr }) => st !== 'home' && (player !== '' || st !== 'march' || arr - gw - now <= IN_SIGHT),
    );
    return {
      ...{ v: this.version, now, k: k as KeepIndex, gw, als, pn: [], stone: [...this.stone], log: [...this.log] },
      war: { state: now < from ? 'muster' : now < to ? 'war' : 'idle', from, to },
      owner: place(this.owner),
      zones: this.zones.map((zone) => zoneState(zone, now)),
      squads: squads.map(({ id, ally, gate, zone, st, t0, arr, n, player, cls, marks }) => ({
        ...{ id, al: place(ally), gate, zone, st, t0, arr, n },
        ...(player && {
          p: player,
          h: cls.map((one, i) => [one, i < n ? 1 : 0, 1, ...(marks[i] ? [marks[i]] : [])] as const as HeroThen),
        }),
      })),
      waves: [...this.waves.values()]
        .filter(({ at, end }) => at <= now && end > now)
        .map(({ id, zone, at, end, entry, ally }) => [id, zone, at, end, entry, place(ally)] as const),
      my: mine.filter((id) => squads.some((squad) => squad.id === id)),
    };
  }
}

type HeroThen = readonly [cls: string, hp: number, max: number, mark?: number];

function snapshot([hp, max, d, ig]: readonly unknown[]): ZoneThen {
  const zone: ZoneThen = { hp: num(hp), max: num(max), w: 0, oil: 0, fix: 0, d: list(d) };
  if (Array.isArray(ig)) zone.ig = ig.map((pair) => ({ hp: num(list(pair)[0]), max: num(list(pair)[1]) }));
  return zone;
}

function changeZone(zone: ZoneThen, [, , , hp, max, w, oil, fix, d, ig]: readonly unknown[]): void {
  Object.assign(zone, { hp: num(hp), max: num(max), w: num(w), oil: num(oil), fix: num(fix), d: list(d) });
  if (!Array.isArray(ig)) return;
  zone.ig = ig.map((value, i) => ({ hp: num(value), max: Math.max(zone.ig?.[i]?.max ?? 0, num(value)) }));
}

/** Defenders are classes, or counts of heroes and wardens where nobody may look. */
function garrison(d: readonly unknown[]): Partial<KeepState['zones'][number]> {
  if (d.length === 2 && typeof d[0] === 'number') {
    return { fog: 1, n: num(d[0]), ...(num(d[1]) !== 0 && { wn: num(d[1]) }) };
  }
  const names = d.filter((one) => typeof one === 'string');
  return { d: names.map((cls) => [cls, 1, 1, -1, cls === 'warden' ? 1 : 0] as const) };
}

function zoneState({ hp, max, w, oil, fix, d, ig }: ZoneThen, now: number): KeepState['zones'][number] {
  return {
    ...(max !== 0 && { gate: [hp, max] as const }),
    ...(w !== 0 && { w }),
    ...(ig && { ig: ig.map((gate) => [gate.hp, gate.max || gate.hp] as const) }),
    ...(oil > now && { oil }),
    ...(fix > now && { fix }),
    ...garrison(d),
  };
}
