import { Vector3 } from 'three';
import { leadTo } from '../../city/camera';
import type { CityView } from '../../city/city';
import { labelBox } from '../../city/labels/labels';
import { buildingSpot, PLOT_SLOTS, plotUsable } from '../../core/map/layout';
import { zoneCentre } from '../../core/map/zonegeo';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Selection } from '../../core/types/selection';
import { plotBuildBlock } from '../../game/town/build';
import { TRADE_SPOT } from '../../game/town/goods';
import { raidLook } from '../hud/fightplace';
import { cityPointState, Remembered } from './probes';
import type { StepAnchor, TargetRect, TargetState } from './types';

/** Finds the things in the city that a bubble points at, and where they are on the screen. */

type WorldKind = 'plot' | 'hero' | 'bld' | 'mon' | 'zone' | 'raid';
type WorldAnchor = Extract<StepAnchor, { k: WorldKind }>;

/** Height above the ground, and side of the square around the thing in pixels. */
const MARKS: Readonly<Record<WorldKind, readonly [height: number, size: number]>> = {
  plot: [0.6, 56],
  hero: [1, 52],
  bld: [1, 84],
  mon: [1.4, 72],
  zone: [0, 96],
  raid: [1, 96],
};
/** A ring this small has to be seen whole, so far up and down; of larger things a part is enough. */
const HALF: Readonly<Record<WorldKind, number>> = { plot: 22, hero: 26, bld: 0, mon: 0, zone: 0, raid: 0 };

/** Pixels from the window's edge: still visible, worth choosing, comfortably in sight. */
const VISIBLE = 12;
const CANDIDATE = 28;
const CALM = { side: 96, top: 76, bottom: 110 } as const;
const EDGE_PENALTY = 600;
const BEST = 4;

/** Metres around the Steward's stall in which a finger may meet him instead. */
const STALL = 10;

const RECHOOSE_EVERY = 700;
const MOVE_AFTER = 4000;
const COVER_EVERY = 200;
const SIZE_EVERY = 400;
/** Heroes and bosses walk on while the finger comes down: so far around one, and so long after he was last pointed at, he is meant. */
const MEANT_MARGIN = 16;
const MEANT_FOR = 1500;

const ZONE_DIST = 95;
const FAR_DIST = 70;
const NEAR_DIST = 46;

const OVER_CITY = '#left.show, #modal.show, #menu.show, #hxmore.show';

interface Place {
  readonly id: number;
  readonly x: number;
  readonly z: number;
}

interface Seen {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly score: number;
}

const point = new Vector3();

/** Pixels of the window; nothing for what lies behind the camera. */
function project(view: CityView, x: number, y: number, z: number): { x: number; y: number } | null {
  point.set(x, y, z).project(view.camera);
  if (!(Math.abs(point.z) < 1) || !Number.isFinite(point.x + point.y)) return null;
  return { x: ((point.x + 1) / 2) * innerWidth, y: ((1 - point.y) / 2) * innerHeight };
}

const within = ({ x, y }: { x: number; y: number }, side: number, top = side, bottom = side): boolean =>
  x >= side && x <= innerWidth - side && y >= top && y <= innerHeight - bottom;

/** Whether a ring of that height can be seen from top to bottom. */
function ringState({ x, y }: { x: number; y: number }, half: number): TargetState {
  const top = cityPointState(x, y - half);
  return half > 0 && top === 'on' ? cityPointState(x, y + half) : top;
}

const calm = (at: { x: number; y: number }): boolean => within(at, CALM.side, CALM.top, CALM.bottom);

/** One of several plots or heroes, kept as long as it can be seen: a pointing hand shouldn't wander. */
class Choice {
  id = -1;
  private key = '';
  private at = Number.NEGATIVE_INFINITY;
  private movedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly view: CityView,
    private readonly height: number,
    private readonly half: number,
  ) {}

  /** `places` are asked for only when a choice is due. */
  pick(now: number, key: string, valid: (id: number) => boolean, places: () => readonly Place[]): number {
    const lost = key !== this.key || this.id < 0 || !valid(this.id);
    if (!lost && now - this.at < RECHOOSE_EVERY) return this.id;
    // Where nothing fits, the search isn't repeated every frame.
    if (key === this.key && this.id < 0 && now - this.at < RECHOOSE_EVERY) return -1;
    this.key = key;
    this.at = now;
    const all = places();
    const old = lost ? undefined : all.find(({ id }) => id === this.id);
    this.id = old ? this.keepOrMove(now, old, all) : (this.best(all)?.id ?? nearestCentre(all));
    return this.id;
  }

  private keepOrMove(now: number, old: Place, all: readonly Place[]): number {
    const at = project(this.view, old.x, this.height, old.z);
    if (!at || !within(at, VISIBLE)) return this.best(all)?.id ?? old.id;
    const clear = calm(at) && ringState(at, this.half) === 'on';
    if (clear || now - this.movedAt < MOVE_AFTER) return old.id;
    this.movedAt = now;
    const next = this.best(all);
    return next && calm(next) && ringState(next, this.half) === 'on' ? next.id : old.id;
  }

  /** The first of those nearest to the middle of the screen that nothing covers. */
  private best(all: readonly Place[]): Seen | undefined {
    const seen: Seen[] = [];
    for (const { id, x, z } of all) {
      const at = project(this.view, x, this.height, z);
      if (!at || !within(at, CANDIDATE)) continue;
      const score = Math.hypot(at.x - innerWidth / 2, at.y - innerHeight / 2) + (calm(at) ? 0 : EDGE_PENALTY);
      seen.push({ id, ...at, score });
    }
    seen.sort((a, b) => a.score - b.score).length = Math.min(BEST, seen.length);
    return seen.find((at) => ringState(at, this.half) === 'on') ?? seen[0];
  }
}

function nearestCentre(all: readonly Place[]): number {
  let best = -1;
  let least = Number.POSITIVE_INFINITY;
  for (const { id, x, z } of all) {
    const r = Math.hypot(x, z);
    if (r >= least) continue;
    least = r;
    best = id;
  }
  return best;
}

const plotPlace = (id: number): Place => {
  const [x, z] = buildingSpot(id);
  return { id, x, z };
};

export class WorldTargets {
  private readonly plots: Choice;
  private readonly heroes: Choice;
  private readonly cover = new Map<WorldKind, Remembered<TargetState>>();
  private probeAt = { x: 0, y: 0 };
  private size = { w: 0, h: 0 };
  private sizeKey = -1;
  private sizeAt = Number.NEGATIVE_INFINITY;
  /** The hero or the boss whom the player is asked to touch, and where he was seen. */
  private called = { kind: 'hero' as 'hero' | 'monster', id: -1, x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  /** The hero whom the camera was sent after. */
  private sought: number | null = null;

  constructor(
    private readonly view: CityView,
    private readonly city: City,
  ) {
    this.plots = new Choice(view, MARKS.plot[0], HALF.plot);
    this.heroes = new Choice(view, MARKS.hero[0], HALF.hero);
  }

  /** Where the thing stands in the city. */
  place(anchor: WorldAnchor, now: number): Place | null {
    switch (anchor.k) {
      case 'plot':
        return this.plotPlace(anchor, now);
      case 'hero':
        return this.heroPlace(anchor, now);
      case 'bld': {
        const id = this.city.plots.findIndex(({ type }) => type === anchor.type);
        return PLOT_SLOTS[id] ? plotPlace(id) : null;
      }
      case 'mon':
        return this.city.monsters.find(({ id }) => id === anchor.id) ?? null;
      case 'zone': {
        const zone = cityZones(this.city)[anchor.i];
        if (!zone) return null;
        const [x, z] = zoneCentre(zone);
        return { id: anchor.i, x, z };
      }
      case 'raid':
        return { id: 0, ...raidLook(this.city) };
    }
  }

  rect(anchor: WorldAnchor, now: number): TargetRect | null {
    const place = this.place(anchor, now);
    if (!place) return null;
    const { k } = anchor;
    const sign = k === 'plot' && !this.city.plots[place.id]?.type ? this.plotSign(place.id, now) : null;
    if (sign) return { ...sign, state: this.state(k, place.id, sign.x + sign.w / 2, sign.y + sign.h / 2, now) };
    const [height, size] = MARKS[k];
    const at = project(this.view, place.x, height, place.z);
    if (!at) return { x: 0, y: 0, w: size, h: size, state: 'off' };
    const square = { x: at.x - size / 2, y: at.y - size / 2, w: size, h: size };
    if (k === 'hero' || k === 'mon') {
      this.called = { kind: k === 'mon' ? 'monster' : k, id: place.id, ...at, at: now };
    }
    return { ...square, state: this.state(k, place.id, at.x, at.y, now) };
  }

  /** The hero who is asked for, -1 for none. */
  get calledHero(): number {
    return this.called.kind === 'hero' ? this.called.id : -1;
  }

  /** Whoever is called, when a tap falls into the ring around him. */
  meant(x: number, y: number, now: number): Selection | null {
    const { kind, id, at, ...spot } = this.called;
    const reach = MARKS[kind === 'hero' ? 'hero' : 'mon'][1] / 2 + MEANT_MARGIN;
    return now - at < MEANT_FOR && Math.hypot(x - spot.x, y - spot.y) < reach ? { kind, id } : null;
  }

  focus(anchor: WorldAnchor, now: number): void {
    const place = this.place(anchor, now);
    if (!place) return;
    const { view } = this;
    const near = view.cam.dist > FAR_DIST ? NEAR_DIST : view.cam.dist;
    if (anchor.k === 'mon') leadTo(view, place, near);
    else view.focus(place.x, place.z, anchor.k === 'zone' ? ZONE_DIST : near);
    // He walks on while the player looks for him.
    if (anchor.k === 'hero') view.follow = this.sought = place.id;
  }

  /** He has been found: what comes next shouldn't move with him. */
  letGo(): void {
    if (this.sought !== null && this.view.follow === this.sought) this.view.follow = null;
    this.sought = null;
  }

  private state(kind: WorldKind, id: number, x: number, y: number, now: number): TargetState {
    // The camera can't bring it into sight while a window lies over the city.
    if (!within({ x, y }, VISIBLE)) return document.querySelector(OVER_CITY) ? 'hid' : 'off';
    this.probeAt = { x, y };
    let probe = this.cover.get(kind);
    if (!probe) {
      probe = new Remembered(COVER_EVERY, () => ringState(this.probeAt, HALF[kind]));
      this.cover.set(kind, probe);
    }
    return probe.get(now, String(id));
  }

  private plotPlace({ id, for: kind }: Extract<StepAnchor, { k: 'plot' }>, now: number): Place | null {
    const { plots } = this.city;
    if (id !== undefined) return plots[id] ? plotPlace(id) : null;
    const free = (plot: number): boolean => plot > 0 && !plots[plot]?.type;
    const fits = (plot: number): boolean =>
      free(plot) &&
      (kind === undefined ? plotUsable(this.city, plot) : plotBuildBlock(this.city, plot, kind) === undefined);
    const places = (): Place[] => {
      const all = PLOT_SLOTS.flatMap((_, plot) => (fits(plot) ? [plotPlace(plot)] : []));
      // Where signs crowd, some are left out: the advisor speaks of one that can be seen.
      const signed = all.filter((place) => labelBox(this.view, 'plot', place.id)?.vis);
      return signed.length > 0 ? signed : all;
    };
    const chosen = this.plots.pick(now, kind ?? '', free, places);
    return chosen < 0 ? null : plotPlace(chosen);
  }

  private heroPlace({ id }: Extract<StepAnchor, { k: 'hero' }>, now: number): Place | null {
    const spot = (hero: number): Place | null => {
      const box = labelBox(this.view, 'hero', hero);
      return box && { id: hero, x: box.wx, z: box.wz };
    };
    if (id !== undefined) return spot(id) ?? this.city.heroes.find((hero) => hero.id === id) ?? null;
    const here = (hero: number): boolean => {
      const state = this.city.heroes.find((one) => one.id === hero)?.state;
      return state !== undefined && state !== 'dead' && state !== 'gone' && state !== 'away' && spot(hero) !== null;
    };
    const places = (): Place[] => {
      const all = this.city.heroes.flatMap((hero) => (here(hero.id) ? (spot(hero.id) ?? []) : []));
      // The advisor speaks of the name above him; the Steward has one, too, and is no hero.
      const free = all.filter(({ x, z }) => Math.hypot(x - TRADE_SPOT[0], z - TRADE_SPOT[1]) > STALL);
      const named = free.filter((place) => labelBox(this.view, 'hero', place.id)?.vis);
      return [named, free].find(({ length }) => length > 0) ?? all;
    };
    const chosen = this.heroes.pick(now, '', here, places);
    return chosen < 0 ? null : spot(chosen);
  }

  /** The sign over an empty plot, while it is drawn. */
  private plotSign(plot: number, now: number): { x: number; y: number; w: number; h: number } | null {
    const measure = plot !== this.sizeKey || now - this.sizeAt >= SIZE_EVERY || this.size.w === 0;
    const box = labelBox(this.view, 'plot', plot, measure);
    if (!box?.vis) return null;
    if (measure) {
      this.size = { w: box.w, h: box.h };
      this.sizeKey = plot;
      this.sizeAt = now;
    }
    const { w, h } = this.size;
    return w > 0 ? { x: box.x - w / 2, y: box.y - h, w, h } : null;
  }
}
