/*
 * Turns a recorded war into the state at any moment. The constructor parses the rows once and
 * pulls out what doesn't depend on the moment: waves, marks and told events. `advance` then
 * applies rows to the zones, squads, owner, stone and log, going on from where it stopped or from
 * the start when time goes back, and `scene` describes that state. Call `advance` with the same
 * moment before `scene`, which applies no rows itself; `events` works from its own list and needs
 * no `advance`.
 */
import { KEEP_ZONES } from '../../core/tables/keep';
import { type Garrison, readRow, type TapeRow } from '../../net/keeptape';
import type { Health, KeepEvent, KeepState, KeepTape, SquadState } from '../../net/records/keep';
import { markLevel } from './looks';
import { concerns, type MarkKind, type ReplayMark } from './records';

/** Plays the rows of a tape up to any moment, and tells how the keep stood then. */

const LOG_LINES = 30;
/** A squad that nobody may see yet isn't shown longer than this before it lands. */
const IN_SIGHT = 60_000;
const MARKED: ReadonlySet<string> = new Set(['gate', 'zone', 'take', 'clash', 'delve', 'raid'] satisfies MarkKind[]);

export interface TapeWave {
  readonly id: number;
  readonly zone: number;
  readonly at: number;
  readonly end: number;
  readonly entry: number;
  readonly ally: number;
}

type RowOf<K extends TapeRow['kind']> = Extract<TapeRow, { kind: K }>;

/**
 * Working state of a zone. A zero in `max`, `w`, `oil` or `fix` stands for nothing there, and
 * `zoneState` then leaves the field out; `oil` and `fix` are moments, shown while they lie ahead.
 */
interface ZoneThen {
  hp: number;
  max: number;
  w: number;
  oil: number;
  fix: number;
  guards: Garrison;
  /** Inner gates, where there are some. */
  ig: readonly Health[];
}
interface SquadThen {
  readonly id: number;
  readonly ally: number;
  readonly gate: number;
  zone: number;
  st: SquadState;
  /**
   * How many heroes still stand, counted from the front of `cls`: with `n` at 1, the first shows 1
   * health and the second 0.
   */
  n: number;
  t0: number;
  arr: number;
  readonly cls: readonly string[];
  readonly marks: readonly number[];
  readonly player: string;
}

/** Index of the first one for which the test holds, of a list where it holds from some place on. */
export function firstWhere<T>(items: readonly T[], test: (item: T) => boolean): number {
  // Halves the range until both ends meet. The answer is the length when the test holds nowhere,
  // and 0 for an empty list.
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
  /**
   * Times never fall from one row to the next, which `advance` relies on to stop at the first
   * later row.
   */
  private readonly rows: readonly { readonly t: number; readonly row: TapeRow }[];
  private readonly told: { readonly t: number; readonly ev: KeepEvent }[] = [];
  private next = 0;
  private time = Number.NEGATIVE_INFINITY;
  private owner = 0;
  private stone: KeepState['stone'] = [1, 1, 0];
  private zones: ZoneThen[] = [];
  private squads = new Map<number, SquadThen>();
  private log: KeepEvent[] = [];

  constructor(private readonly tape: KeepTape) {
    let latest = Number.NEGATIVE_INFINITY;
    this.rows = tape.rows.flatMap(([t, sent]) => {
      // A row stamped earlier than one before it takes the latest time so far: 2500 after 3000
      // counts as 3000. The binary search in `events` needs this order too.
      latest = Math.max(latest, t || 0);
      const row = readRow(sent, tape.k);
      return row ? [{ t: latest, row }] : [];
    });
    const marks: ReplayMark[] = [{ t: tape.from, k: 'war' }];
    for (const { t, row } of this.rows) {
      // Waves in a zone this keep doesn't have are left out, so `waves.has` is false for them.
      if (row.kind === 'wave' && KEEP_ZONES[tape.k]?.[row.zone]) this.waves.set(row.id, row);
      if (row.kind !== 'event' || !concerns(row.event, tape.k)) continue;
      const ev = row.event;
      this.told.push({ t, ev });
      if (MARKED.has(ev.k)) marks.push({ t, k: ev.k as MarkKind, ev });
    }
    this.marks = marks.sort((a, b) => a.t - b.t);
    this.reset();
  }

  private reset(): void {
    this.next = this.owner = 0;
    this.time = Number.NEGATIVE_INFINITY;
    this.stone = [1, 1, 0];
    this.zones = (KEEP_ZONES[this.tape.k] ?? []).map(() => ({
      hp: 0,
      max: 0,
      w: 0,
      oil: 0,
      fix: 0,
      guards: [],
      ig: [],
    }));
    this.squads = new Map();
    this.log = [];
  }

  // Playing

  /** True when something has changed. Going back begins anew. */
  advance(t: number): boolean {
    // Rows can't be undone one by one, so an earlier moment means a reset and a replay; that
    // counts as a change even if no row applies.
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

  private apply(row: TapeRow): void {
    if (row.kind === 'whole' || row.kind === 'keep') {
      this.owner = row.owner;
      this.stone = row.stone;
    }
    if (row.kind === 'whole') {
      // A whole picture clears the wave and the timers of every zone, but a zone it doesn't
      // describe keeps its last gate and guards.
      this.zones.forEach((zone, id) => {
        Object.assign(zone, { w: 0, oil: 0, fix: 0 });
        const then = row.zones[id];
        if (!then) return;
        const { gate, guards, inner: ig = [] } = then;
        Object.assign(zone, { hp: gate[0], max: gate[1], guards, ig });
      });
    } else if (row.kind === 'zone') {
      const zone = this.zones[row.zone];
      if (zone) changeZone(zone, row);
    } else if (row.kind === 'squad') this.addSquad(row);
    else if (row.kind === 'move') this.moveSquad(row);
    else if (row.kind === 'gone') this.squads.delete(row.id);
    else if (row.kind === 'event' && concerns(row.event, this.tape.k)) {
      this.log = [...this.log, row.event].slice(-LOG_LINES);
    }
  }

  private addSquad({ id, ally, gate, heroes, player }: RowOf<'squad'>): void {
    this.squads.set(id, {
      id,
      ally,
      gate,
      zone: gate,
      st: 'march',
      t0: 0,
      arr: 0,
      n: heroes.length,
      player,
      cls: heroes.map(([cls]) => cls),
      marks: heroes.map(([, mark]) => markLevel(mark)),
    });
  }

  private moveSquad({ id, zone, st, n, t0, arr }: RowOf<'move'>): void {
    const squad = this.squads.get(id);
    // Moves of unknown squads are ignored, and a move without a state keeps the old one.
    if (squad) Object.assign(squad, { zone, n, t0, arr, st: st ?? squad.st });
  }

  /** What happened after one moment, up to another. */
  events(from: number, to: number): readonly KeepEvent[] {
    // `from` is excluded and `to` included, so adjoining spans tell each event once: 3500 to 3600
    // skips what a span up to 3500 has told.
    const [start, end] = [from, to].map((moment) => firstWhere(this.told, ({ t }) => t > moment));
    return this.told.slice(start, end).map(({ ev }) => ev);
  }

  // How it stood

  scene(now: number, mine: readonly number[]): KeepState {
    const { k, gw, als, from, to } = this.tape;
    // Position in `als`, or -1 for no ally and for one the tape doesn't list.
    const place = (ally: number): number => (ally ? als.findIndex(({ id }) => id === ally) : -1);
    // A nameless marching squad stays hidden until a minute before landing: with `arr` 200,000 and
    // `gw` 20,000 it appears at 120,000. `my` is filtered by this same list, so it names no squad
    // the scene lacks.
    const squads = [...this.squads.values()].filter(
      ({ st, player, arr }) => st !== 'home' && (player !== '' || st !== 'march' || arr - gw - now <= IN_SIGHT),
    );
    return {
      v: this.version,
      now,
      k,
      gw,
      als,
      pn: [],
      stone: this.stone,
      log: [...this.log],
      war: { state: now < from ? 'muster' : now < to ? 'war' : 'idle', from, to },
      owner: place(this.owner),
      zones: this.zones.map((zone) => zoneState(zone, now)),
      squads: squads.map(({ id, ally, gate, zone, st, t0, arr, n, player, cls, marks }) => ({
        id,
        al: place(ally),
        gate,
        zone,
        st,
        t0,
        arr,
        n,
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

function changeZone(zone: ZoneThen, { gate: [hp, max], wave: w, oil, fix, guards, inner }: RowOf<'zone'>): void {
  Object.assign(zone, { hp, max, w, oil, fix, guards });
  // Inner gates come without a maximum here, so the highest value seen serves: 70 and then 40
  // gives 40 of 70.
  if (inner) zone.ig = inner.map((left, i) => [left, Math.max(zone.ig[i]?.[1] ?? 0, left)]);
}

function garrison(guards: Garrison): Partial<KeepState['zones'][number]> {
  // Guards are either a list of classes or bare counts; counts become a fogged zone without a list
  // of heroes.
  if (!('heroes' in guards)) return { d: guards.map((cls) => [cls, 1, 1, -1, cls === 'warden' ? 1 : 0] as const) };
  const { heroes: n, wardens: wn } = guards;
  return { fog: 1, n, ...(wn !== 0 && { wn }) };
}

function zoneState({ hp, max, w, oil, fix, guards, ig }: ZoneThen, now: number): KeepState['zones'][number] {
  return {
    ...(max !== 0 && { gate: [hp, max] as const }),
    ...(w !== 0 && { w }),
    ...(ig.length > 0 && { ig: ig.map(([left, full]) => [left, full || left] as const) }),
    ...(oil > now && { oil }),
    ...(fix > now && { fix }),
    ...garrison(guards),
  };
}
