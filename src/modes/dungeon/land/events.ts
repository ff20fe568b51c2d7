/*
 * Runs a timetable of events on a clock of its own, which moves on only through update(). The
 * constructor lays each map entry over the defaults of its type; update() first runs the tasks
 * that have come due, then starts the events whose time has come. start() tells the listeners,
 * looks the type up in RUN and calls that function, which turns back to the scheduler for places,
 * random draws and delayed blows. The running events share one clock, one task queue and one
 * random source, so their blows may interleave.
 */
import { clamp } from '../../../core/math';
import type { LaneDef, MapEventDef, MapPoint, Range, WeatherKind } from './def';
import { EVENT_TYPES, type EventType, type EventTypeId } from './eventtypes';
import { WATER_LEVEL } from './field';
import type { Anchor } from './place';
import type { DungeonWorld, GroundPoint, WorldEvents } from './world';

/**
 * Decides when a map's disasters come and where they strike, and changes its weather, light and channels meanwhile. It
 * hurts nothing and draws nothing: its listeners hear of every blow. A world that gets one keeps it running.
 */

interface MapEvent extends EventType {
  readonly id: string;
  readonly type: EventTypeId;
  /**
   * Seconds from one start to the next, drawn anew at each start. Without it the event comes by
   * itself once at most, at the entry's `first`.
   */
  readonly every?: Range;
  /** When it starts by itself, and when its latest run ends. */
  next: number;
  active: number;
}

interface Point3 {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/** Options of an effect, and what a listener needs to know where it hurts. */
interface MapBlow {
  readonly fx: string;
  readonly opts: Readonly<Record<string, unknown>>;
  readonly damage: number;
  readonly channel?: string;
  /** Hurts as long as it lasts. */
  readonly tick?: true;
  /**
   * Ends on the map plane; heights are left to `opts`.
   */
  readonly lane?: { readonly from: MapPoint; readonly to: MapPoint; readonly width: number };
}

type Named = Pick<MapEvent, 'id' | 'type' | 'name'>;
export type MapEventMessage =
  | (Named & { readonly what: 'start'; readonly duration: number; readonly damage: number })
  | (Named & { readonly what: 'fx' } & MapBlow)
  | (Named & { readonly what: 'end' });

/** A message without what every one of them tells. */
type News<M = MapEventMessage> = M extends unknown ? Omit<M, keyof Named> : never;
type Listener = (message: MapEventMessage) => void;

/** Seconds between two events that start by themselves. */
const APART = 7;
/**
 * Places that point() tries before it gives up with null.
 */
const TRIES = 24;
/**
 * How far point() stays inside the map's edge.
 */
const EDGE = 2;

const away = (a: GroundPoint, b: GroundPoint): number => Math.hypot(a.x - b.x, a.z - b.z);
const middle = ({ from, to }: LaneDef): GroundPoint => ({ x: (from[0] + to[0]) / 2, z: (from[1] + to[1]) / 2 });

/** From a point to the nearest one of a lane. */
function toLane({ x, z }: GroundPoint, { from, to }: LaneDef): number {
  const [dx, dz] = [to[0] - from[0], to[1] - from[1]];
  // t is the share of the lane at which the point lies, held to its ends; `|| 1` keeps a lane of
  // no length from dividing by zero. For a lane from (0, 0) to (10, 0) and the point (13, 4), t is
  // 1.3, held to 1, and the distance is that from (10, 0): 5.
  const t = clamp(((x - from[0]) * dx + (z - from[1]) * dz) / (dx * dx + dz * dz || 1), 0, 1);
  return Math.hypot(x - from[0] - dx * t, z - from[1] - dz * t);
}

export class MapEventScheduler implements WorldEvents {
  readonly list: readonly MapEvent[];
  /** While false nothing starts by itself. */
  enabled = true;
  /**
   * Stands in for a target when the world names none, and ranks ponds, spouts and most lanes by
   * nearness.
   */
  centre: GroundPoint = { x: 0, z: 0 };
  private clock = 0;
  /**
   * Far enough back that APART holds up nothing at the beginning, when the clock is 0.
   */
  private lastStart = -100;
  /**
   * In the order they were queued, not by time, so update() has to look through the whole list.
   */
  private tasks: { readonly at: number; run(): void }[] = [];
  private readonly listeners = new Set<Listener>();

  constructor(
    readonly world: DungeonWorld,
    entries: readonly MapEventDef[] = world.def.events ?? [],
    readonly random: () => number = world.random,
  ) {
    this.list = entries.map((entry, i) => this.read(entry, i));
  }

  private read(entry: MapEventDef, i: number): MapEvent {
    const { type, every, first } = entry;
    if (!Object.hasOwn(EVENT_TYPES, type)) throw new Error(`Bilinmeyen harita olayı: ${type}`);
    const known = type as EventTypeId;
    const usual: EventType = EVENT_TYPES[known];
    // Without `first`, a repeating event comes early the first time: every [30, 50] gives a start
    // between 10 and 30, every [6, 9] gives exactly 6. With neither, it waits for trigger().
    const next = first ?? (every ? this.draw([Math.min(10, every[0]), every[0]]) : Number.POSITIVE_INFINITY);
    // The order matters: the map's values replace the type's, and the run's own fields come last.
    // The number in a made-up id is the place in the whole list, so a `sel` that is third becomes
    // `sel3` even if it is the only one.
    return { ...usual, ...entry, type: known, id: entry.id ?? `${type}${i + 1}`, next, active: 0 };
  }

  /**
   * Returns the way to unsubscribe. The set holds a function once, so adding it twice brings no
   * double messages, and one removal ends it.
   */
  on(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** By its id, or the first of a type; false when the map has none. */
  trigger(name: string): boolean {
    const event = this.list.find(({ id }) => id === name) ?? this.list.find(({ type }) => type === name);
    if (!event) return false;
    // Neither `enabled` nor the pause of APART holds this back, but it renews lastStart, so events
    // that start by themselves keep their distance from it. A one-off event keeps its `next` and
    // can still come on its own later.
    this.start(event);
    return true;
  }

  update(dt: number, centre?: GroundPoint): void {
    this.clock += dt;
    if (centre) this.centre = centre;
    const due = this.tasks.filter(({ at }) => at <= this.clock);
    if (due.length > 0) {
      // Taken out before they run: whatever a task queues lands in the new list and waits for a
      // later update, even with no delay.
      this.tasks = this.tasks.filter(({ at }) => at > this.clock);
      for (const task of due.reverse()) task.run();
    }
    // Placed after the tasks, so an event already under way still finishes while nothing new
    // begins.
    if (!this.enabled) return;
    for (const event of this.list) {
      if (event.next > this.clock) continue;
      // Too soon after the last start, so it is put off. With a start at 20 and the clock at 23,
      // it moves to somewhere from 27 to 30. Of two events due in one update, the earlier in the
      // list starts and renews lastStart, and the other lands here.
      if (this.clock - this.lastStart < APART) event.next = this.lastStart + APART + 3 * this.random();
      else {
        // start() sets a new time only for repeating events; without this a one-off would be due
        // again as soon as APART has passed.
        if (!event.every) event.next = Number.POSITIVE_INFINITY;
        this.start(event);
      }
    }
  }

  /**
   * `next` counts from the start of this run, not from its end. The start message goes out before
   * the event's function runs, because that may send its first blow at once. The end is a queued
   * message and cancels no blow that is still waiting.
   */
  private start(event: MapEvent): void {
    const { duration, damage, every } = event;
    this.lastStart = this.clock;
    event.active = this.clock + duration;
    if (every) event.next = this.clock + this.draw(every);
    this.send(event, { what: 'start', duration, damage });
    RUN[event.type](this, event);
    this.after(duration, () => this.send(event, { what: 'end' }));
  }

  private send({ id, type, name }: Named, news: News): void {
    const message = { id, type, name, ...news } as MapEventMessage;
    for (const listener of this.listeners) listener(message);
  }

  // What the events work with

  after(seconds: number, run: () => void): void {
    // Counted from the clock as it stands; the task runs in the first update that reaches that
    // time, so a long frame makes it late.
    this.tasks.push({ at: this.clock + seconds, run });
  }

  draw([lo, hi]: Range): number {
    return lo + (hi - lo) * this.random();
  }

  /**
   * Draws again at each call for a range. Rounding makes the two ends half as likely as the
   * numbers between: [5, 8] gives 5 and 8 one time in six each, 6 and 7 one time in three.
   */
  count({ count = 1 }: EventType): number {
    return typeof count === 'number' ? count : Math.round(this.draw(count));
  }

  /**
   * `more` is spread last, so a surge can put its own damage in place of the event's.
   */
  blow(event: MapEvent, fx: string, opts: MapBlow['opts'], more: Partial<MapBlow> = {}): void {
    this.send(event, { what: 'fx', fx, opts, damage: event.damage, ...more });
  }

  ground(x: number, z: number): Point3 {
    return { x, y: this.world.field.heightAt(x, z), z };
  }

  /** Whom events aim at: somebody, or what is looked at. */
  aims(): readonly GroundPoint[] {
    // Holds at least one point in either case, which the callers that take a Math.min over it rely
    // on.
    const targets = this.world.eventTargets?.() ?? [];
    return targets.length > 0 ? targets : [this.centre];
  }

  pick<T>(list: readonly T[]): T | undefined {
    return list[Math.floor(this.random() * list.length)];
  }

  /**
   * Each try picks its target afresh, so blows spread over several people. Null after TRIES
   * failures, for instance with water all around; callers then leave that blow out.
   */
  point(spread: number, fits?: (x: number, z: number) => boolean): Point3 | null {
    const { field } = this.world;
    for (let n = 0; n < TRIES; n++) {
      const base = this.pick(this.aims()) ?? this.centre;
      const turn = 2 * Math.PI * this.random();
      // The root spreads points evenly over the disc: a draw of 0.25 gives half the radius, within
      // which lies a quarter of the area. Without it they would crowd in the middle.
      const far = Math.sqrt(this.random()) * spread;
      const x = clamp(base.x + far * Math.cos(turn), EDGE - field.half[0], field.half[0] - EDGE);
      const z = clamp(base.z + far * Math.sin(turn), EDGE - field.half[1], field.half[1] - EDGE);
      if (!field.isWater(x, z) && (!fits || fits(x, z))) return this.ground(x, z);
    }
    return null;
  }

  /**
   * May return fewer than n, or none, when there is too little room: for n = 4 it asks point() at
   * most 24 times and drops a point that lies within `gap` of an earlier one.
   */
  points(n: number, spread: number, gap = 3.5, fits?: (x: number, z: number) => boolean): Point3[] {
    const found: Point3[] = [];
    for (let k = 0; k < 6 * n && found.length < n; k++) {
      const point = this.point(spread, fits);
      if (point && found.every((other) => away(point, other) > gap)) found.push(point);
    }
    return found;
  }

  /** One after the other, each a gap later. */
  inTurn(points: readonly Point3[], gap: Range | undefined, delay: number, strike: (at: Point3, i: number) => void) {
    let at = delay;
    for (const [i, point] of points.entries()) {
      // With no delay the first blow falls within the same call, not an update later. Without a
      // gap the points share one moment.
      if (at > 0) this.after(at, () => strike(point, i));
      else strike(point, i);
      at += this.draw(gap ?? [0, 0]);
    }
  }

  weather(kind: WeatherKind | undefined, seconds: number): void {
    const { world } = this;
    if (!kind) return;
    world.setWeather(kind, 1, 2);
    const usual = world.def.weather;
    // Goes back to the map's own weather, not to what ruled before the event; a map without any
    // gets null and 0.
    this.after(seconds, () => world.setWeather(usual?.kind ?? null, usual ? (usual.amount ?? 0.5) : 0, 5));
  }

  gloom(level: number, comes: number, lasts: number, goes: number): void {
    this.world.setGloom(level, comes);
    // `lasts` counts from the call, so the time it takes to grow dark is part of it.
    this.after(lasts, () => this.world.setGloom(0, goes));
  }

  surge(event: MapEvent, channel: string, speed = event.speed, hold = event.hold): void {
    const { liquid } = this.world;
    // A speed or hold that is missing or 0 is left out of the options. The message then uses the
    // speed and width of the surge that the world hands back, and without one nothing is sent.
    const run = this.world.surge(channel, { ...(speed && { speed }), ...(hold && { hold }) });
    if (!run) return;
    const opts = { path: run.path, speed: run.speed, width: run.width, kind: liquid };
    this.blow(event, 'akinti', opts, { channel, damage: event.flowDamage ?? event.damage });
  }

  /** Named places near enough, the nearest first by a little chance. */
  mouths({ anchor, from, range = 0 }: EventType, near: readonly GroundPoint[], chance: number): Anchor[] {
    // The chance is drawn once per place, before sorting, so the order stays consistent. With a
    // chance of 8, a place 10 away that draws 0.9 scores 17.2 and loses to one 14 away that draws
    // 0.2 and scores 15.6.
    const ranked = this.world.anchors
      .filter(({ name, type }) => name === anchor && (!from || from.includes(type)))
      .map((place) => ({ place, d: Math.min(...near.map((at) => away(at, place))) + chance * this.random() }))
      .sort((a, b) => a.d - b.d);
    const close = ranked.filter(({ d }) => d < range);
    // When none is within range the whole ranking comes back, so a caller that minds the distance
    // must check it itself, as `gas` does.
    return (close.length > 0 ? close : ranked).map(({ place }) => place);
  }

  lane(lanes: readonly LaneDef[], distance: (lane: LaneDef) => number, chance: number): LaneDef | undefined {
    const ranked = lanes.map((lane) => ({ lane, d: distance(lane) + chance * this.random() }));
    return ranked.sort((a, b) => a.d - b.d)[0]?.lane;
  }

  channelsOf({ channels }: EventType): readonly string[] {
    return channels ?? this.world.field.channels.map(({ id }) => id);
  }
}

// What each event does

type Run = (run: MapEventScheduler, event: MapEvent) => void;

const eruption: Run = (run, event) => {
  const { at, anchor = '', bombs = 0, spread = 0, radius, ash = 0, flowDelay = 0, power = 1 } = event;
  const { world } = run;
  const crater = at ? run.ground(...at) : world.anchor(anchor);
  // A given point wins over the scenery; with neither, it erupts beyond the map's edge.
  const { x, y, z } = crater ?? { x: 0, y: 20, z: -world.field.half[1] - 12 };
  // One message carries the landing points of all bombs, chosen now, and they may be fewer than
  // `bombs`.
  run.blow(event, 'volkanPatlamasi', { position: { x, y, z }, bombs: run.points(bombs, spread), radius, power });
  run.weather('kul', ash);
  run.gloom(0.45, 2, ash, 6);
  for (const [n, channel] of run.channelsOf(event).entries()) {
    run.after(flowDelay + 1.6 * n, () => run.surge(event, channel, event.speed ?? 5, event.hold ?? 7));
  }
};

const fireRain: Run = (run, event) => {
  const { spread = 0, radius, warn, burn, gap = [0, 0] } = event;
  // Chooses its target when it falls, not when it is queued, so the rain follows people who move.
  // Blows through inTurn() keep the places they had at the start.
  const fall = (): void => {
    const target = run.point(spread);
    if (target) run.blow(event, 'atesTopu', { target, radius, warn, burn });
  };
  let at = 0;
  for (let n = run.count(event); n > 0; n--) {
    if (at > 0) run.after(at, fall);
    else fall();
    at += run.draw(gap);
  }
};

const flow: Run = (run, event) => {
  const channels = run.channelsOf(event);
  // Starts at a random channel and goes on around the list: of three channels, starting at index
  // 2, the next is index 0.
  const first = Math.floor(run.random() * channels.length);
  for (let n = 0; n < Math.min(channels.length, run.count(event)); n++) {
    const channel = channels[(first + n) % channels.length];
    if (channel === undefined) continue;
    if (n > 0) run.after(1.5 * n, () => run.surge(event, channel));
    else run.surge(event, channel);
  }
};

const spouts: Run = (run, event) => {
  const { fx = '', radius, warn, time: duration, height } = event;
  // Nearness is measured from the centre alone, not from each target as `gas` does.
  const places = run.mouths(event, [run.centre], 8).slice(0, run.count(event));
  for (const [n, { x, y, z }] of places.entries()) {
    run.after(0.6 * n, () => run.blow(event, fx, { position: { x, y, z }, radius, warn, duration, height }));
  }
};

const wave: Run = (run, event) => {
  const { field } = run.world;
  const { at, radius, warn } = event;
  // Copied first, because sort() would reorder the field's own list.
  const ponds = [...field.ponds].sort((a, b) => away(a, run.centre) - away(b, run.centre));
  const place = at ? { x: at[0], z: at[1] } : ponds[0];
  if (!place) return;
  const { x, z } = place;
  run.blow(event, 'dalga', { position: { x, y: WATER_LEVEL + field.tierAt(x, z), z }, radius, warn });
};

const storm: Run = (run, event) => {
  const { weather, gloom = 0, duration, fx = '', spread = 0, radius, warn, time, gap = [1, 1] } = event;
  run.weather(weather, duration);
  run.gloom(gloom, 2.5, duration, 5);
  const strike = (): void => {
    const point = run.point(spread);
    if (!point) return;
    if (fx === 'karFirtinasi') run.blow(event, fx, { position: point, radius, duration: time }, { tick: true });
    else run.blow(event, fx, { target: point, radius, warn });
  };
  // The times are fixed at the start, the places when each strike comes. With a duration of 14
  // they run from 2 to just under 13. The gap must be above zero, or this loop would not end.
  for (let at = 2; at < duration - 1; at += run.draw(gap)) run.after(at, strike);
};

function sweep(run: MapEventScheduler, event: MapEvent, fx: string, lane: LaneDef | undefined): void {
  if (!lane) return;
  const { warn, speed } = event;
  const width = lane.width ?? event.width ?? 0;
  const ends = { from: run.ground(...lane.from), to: run.ground(...lane.to) };
  // The effect gets the ends as ground points with heights, the listener the flat lane.
  run.blow(event, fx, { ...ends, width, warn, speed }, { lane: { from: lane.from, to: lane.to, width } });
}

const avalanche: Run = (run, event) =>
  sweep(
    run,
    event,
    'cig',
    run.lane(event.lanes ?? [], (lane) => away(middle(lane), run.centre), 14),
  );

const bats: Run = (run, event) => {
  const near = run.aims();
  // Measured to the nearest part of the lane and to whichever target is closest, where the
  // avalanche goes by the lane's middle and the centre.
  const distance = (lane: LaneDef): number => Math.min(...near.map((at) => toLane(at, lane)));
  sweep(run, event, 'yarasaSurusu', run.lane(event.lanes ?? [], distance, 10));
};

const spikes: Run = (run, event) => {
  const { fx = '', spread = 0, radius = 0, warn, shards: count, gap } = event;
  // For a radius of 2.5 the points lie more than 3 apart, so neighbouring circles may still
  // overlap.
  const points = run.points(run.count(event), spread, 1.2 * radius);
  run.inTurn(points, gap, 0, (target) => run.blow(event, fx, { target, radius, warn, count }));
};

/** Where nobody stands on ice, it cracks elsewhere. */
function farIce(run: MapEventScheduler, event: MapEvent): Point3[] {
  const { field } = run.world;
  const zones = field.zones.filter(({ style }) => style === 'buz');
  const found: Point3[] = [];
  for (let n = 0; n < 12 && found.length < run.count(event); n++) {
    const zone = run.pick(zones);
    if (!zone) break;
    const turn = 2 * Math.PI * run.random();
    const far = Math.sqrt(run.random()) * (zone.r - zone.soft);
    // Stays inside the soft rim and stretches with the zone: r 12, soft 3 and sx 1.5 reach up to
    // 13.5 along x. The style is asked again below, as another zone may hold that spot.
    const [x, z] = [zone.x + far * zone.sx * Math.cos(turn), zone.z + far * zone.sz * Math.sin(turn)];
    if (field.zoneAt(x, z) === 'buz') found.push(run.ground(x, z));
  }
  return found;
}

const iceCracks: Run = (run, event) => {
  const { spread = 0, radius = 0, warn, gap } = event;
  const onIce = (x: number, z: number): boolean => run.world.field.zoneAt(x, z) === 'buz';
  const near = run.points(run.count(event), spread, 1.3 * radius, onIce);
  // A single crack near the targets is enough to keep this from looking elsewhere.
  const points = near.length > 0 ? near : farIce(run, event);
  run.inTurn(points, gap, 0, (position) => run.blow(event, 'buzCatlagi', { position, radius, warn }));
};

const caveIn: Run = (run, event) => {
  const { weather, gloom = 0, dust = 0, spread = 0, radius = 0, warn, gap, delay = 0 } = event;
  run.weather(weather, dust);
  run.gloom(gloom, 1.2, dust, 4);
  const points = run.points(run.count(event), spread, 1.3 * radius);
  const fall = (target: Point3, i: number): void =>
    run.blow(event, 'kayaDusmesi', { target, radius, warn, rumble: i === 0 });
  run.inTurn(points, gap, delay, fall);
};

const gas: Run = (run, event) => {
  const { fx = '', spread = 0, radius = 0, warn, time: duration, range = 0 } = event;
  const near = run.aims();
  const count = run.count(event);
  // mouths() falls back to distant vents, so the true distance is tested again; with no vent in
  // reach the gas rises at random points instead.
  const vents = run.mouths(event, near, 6).filter((vent) => near.some((at) => away(at, vent) < range));
  const places: readonly Point3[] = vents.length > 0 ? vents.slice(0, count) : run.points(count, spread, 1.6 * radius);
  for (const [n, { x, y, z }] of places.entries()) {
    const leak = (): void => run.blow(event, fx, { position: { x, y, z }, radius, warn, duration }, { tick: true });
    run.after(0.7 * n, leak);
  }
};

const castleFire: Run = (run, event) => {
  const { fx = '', at, anchor = '', spread = 0, radius = 0, warn, linger, gap } = event;
  const { field } = run.world;
  // Without a point or a tower the shots come from high up beyond the map's edge.
  const far = { x: 0, y: 50 + field.tierAt(0, -field.half[1]), z: -field.half[1] - 40 };
  const { x, y, z } = (at ? run.ground(...at) : run.world.anchor(anchor)) ?? far;
  const points = run.points(run.count(event), spread, 1.3 * radius);
  const shoot = (target: Point3): void => run.blow(event, fx, { from: { x, y, z }, target, radius, warn, linger });
  run.inTurn(points, gap, 0, shoot);
};

/** Over somebody's head, from one end of the map toward the other. */
function flight(run: MapEventScheduler, { length = 0, angle = 0, width = 0 }: MapEvent): LaneDef {
  const { half } = run.world.field;
  const over = run.pick(run.aims()) ?? run.centre;
  // Flies roughly along x, either way, turned by up to `angle`.
  const turn = (run.random() < 0.5 ? 0 : Math.PI) + (2 * run.random() - 1) * angle;
  const aside = (2 * run.random() - 1) * 2.5;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  // Held 1 inside the map, so a flight near the edge gets shorter: of a length of 64 over the
  // middle, along x with half[0] at 25, -24 to 24 is left.
  const end = (d: number): MapPoint => [
    clamp(over.x - sin * aside + cos * d, 1 - half[0], half[0] - 1),
    clamp(over.z + cos * aside + sin * d, 1 - half[1], half[1] - 1),
  ];
  return { from: end(-length / 2), to: end(length / 2), width };
}

const dragon: Run = (run, event) => {
  const { fx = '', lanes = [], warn, speed } = event;
  const lane = run.lane(lanes, (each) => away(middle(each), run.centre), 12) ?? flight(run, event);
  const { from, to } = lane;
  const width = lane.width ?? event.width ?? 0;
  // Ground points at most 3 apart, so the path follows the land: a lane of 64 gives 22 steps and
  // 23 points.
  const steps = Math.max(2, Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1]) / 3));
  const points = Array.from({ length: steps + 1 }, (_, k) =>
    run.ground(from[0] + ((to[0] - from[0]) * k) / steps, from[1] + ((to[1] - from[1]) * k) / steps),
  );
  run.blow(event, fx, { points, width, warn, speed }, { lane: { from, to, width } });
};

/**
 * Typed by EventTypeId, so a new type without a function here does not compile. It is read when an
 * event starts, after the module has loaded, which lets it stand below the class.
 */
const RUN: Readonly<Record<EventTypeId, Run>> = {
  patlama: eruption,
  atesYagmuru: fireRain,
  lavAkisi: flow,
  sel: flow,
  puskurme: spouts,
  gayzer: spouts,
  dalga: wave,
  firtina: storm,
  tipi: storm,
  cig: avalanche,
  sarkit: spikes,
  sarkitYagmuru: spikes,
  buzCatlagi: iceCracks,
  gocuk: caveIn,
  gazSizintisi: gas,
  yarasaAkini: bats,
  kuleAtesi: castleFire,
  ejderGecisi: dragon,
};
