import { valueNoise2 } from '../../../art/models/shapes/noise';
import { clamp, smoothstep } from '../../../core/math';
import type { MapDefinition, MapPoint, PlazaDef, RampDef, StepDef, ZoneDef, ZoneStyle } from './def';
import { nearestOnPath, type PathRecord, pathDistance, pathRecord } from './path';

/** The lie of a dungeon's land: worked out for any point, so it is exact at any resolution. */

export const WATER_LEVEL = -0.13;

/** Farther from an edge than this reads as this. */
export const FAR = 8;
/** The ground starts to dip this far outside of a shore. */
const SHORE = 0.25;
const MOST_PATCHES = 8;
const MOST_CHANNELS = 4;

interface Plaza {
  readonly x: number;
  readonly z: number;
  readonly hx: number;
  readonly hz: number;
  /** Radius of its corners; a disc is all corner. */
  readonly c: number;
  readonly cos: number;
  readonly sin: number;
}

interface Zone {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  readonly soft: number;
  readonly color: number;
  readonly strength: number;
  readonly style: ZoneStyle;
  readonly sx: number;
  readonly sz: number;
}

interface Pond {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  readonly wobble: number;
  readonly sx: number;
  readonly sz: number;
  readonly seed: number;
}

export interface Channel extends PathRecord {
  readonly id: string;
  readonly index: number;
}

/** A deck that can be walked on: length along its own x, width, height of its arch over `base`. */
interface Bridge {
  readonly x: number;
  readonly z: number;
  readonly cos: number;
  readonly sin: number;
  readonly L: number;
  readonly W: number;
  readonly H: number;
  readonly base: number;
}

interface Ramp {
  readonly x: number;
  readonly hw: number;
  readonly run: number;
}

interface Tier {
  readonly z: number;
  readonly line: readonly MapPoint[] | null;
  readonly rise: number;
  readonly ramps: readonly Ramp[];
}

/** What a question about surge channels answers: the nearest one, or index -1. */
export interface ChannelProbe {
  index: number;
  /** To its edge, negative inside. */
  d: number;
  along: number;
  lat: number;
}

interface EdgeCollider {
  readonly type: 'set';
  readonly x: number;
  readonly z: number;
  readonly r: number;
}

function plazaOf({ at: [x, z], r = 5, size, rot = 0, round = 1 }: PlazaDef): Plaza {
  if (!size) return { x, z, hx: 0, hz: 0, c: r, cos: 1, sin: 0 };
  const [width, depth] = size;
  return { x, z, hx: width / 2 - round, hz: depth / 2 - round, c: round, cos: Math.cos(rot), sin: Math.sin(rot) };
}

function zoneOf(zone: ZoneDef): Zone {
  const { at, r = 6, soft = 3, color = 0x6a5238, strength = 0.7, style = 'toprak', stretch = [1, 1] } = zone;
  return { x: at[0], z: at[1], r, soft, color, strength, style, sx: stretch[0], sz: stretch[1] };
}

const rampOf = ({ x = 0, width = 10, run = 10 }: RampDef): Ramp => ({ x, hw: width / 2, run: Math.max(0.5, run) });

function tierOf({ z = 0, points, rise, ramps = [] }: StepDef, usual: number): Tier {
  const line = points ? [...points].sort((a, b) => a[0] - b[0]) : null;
  return { z, line, rise: rise ?? usual, ramps: ramps.map(rampOf) };
}

/** Where a terrace's edge runs at this x. */
function tierLine({ z, line }: Tier, x: number): number {
  const first = line?.[0];
  if (!line || !first) return z;
  let before = first;
  for (const point of line) {
    if (x <= point[0]) {
      const t = (x - before[0]) / (point[0] - before[0] || 1);
      return point === first ? first[1] : before[1] + (point[1] - before[1]) * t;
    }
    before = point;
  }
  return before[1];
}

const basin = (d: number): number => (d >= SHORE ? 0 : -0.95 * smoothstep(0, 1.8, SHORE - d));

/** Of several ramps the last one counts. */
function rampAt({ ramps }: Tier, x: number): Ramp | undefined {
  for (let i = ramps.length - 1; i >= 0; i--) {
    const ramp = ramps[i] as Ramp;
    if (Math.abs(x - ramp.x) < ramp.hw) return ramp;
  }
  return undefined;
}

export class TerrainField {
  readonly size: readonly [width: number, depth: number];
  readonly half: readonly [x: number, z: number];
  readonly paths: readonly PathRecord[];
  readonly plazas: readonly Plaza[];
  readonly zones: readonly Zone[];
  readonly ponds: readonly Pond[];
  readonly streams: readonly PathRecord[];
  readonly channels: readonly Channel[];
  /** The builder of the scene adds one for each bridge. */
  readonly bridges: Bridge[] = [];
  readonly hasWater: boolean;
  readonly tiers: readonly Tier[];
  readonly tierRise: number;
  private readonly edge: number;
  /** Shifts the noise of shores and banks, so that maps differ. */
  private readonly key: number;
  private readonly probe: ChannelProbe = { index: -1, d: FAR, along: 0, lat: 0 };

  constructor({ size = [60, 60], seed = 1, ground = {}, water = [] }: MapDefinition) {
    this.size = size;
    this.half = [size[0] / 2, size[1] / 2];
    this.key = seed * 0.731;
    this.paths = (ground.paths ?? []).map(({ points, width = 2.4 }) => pathRecord(points, width / 2));
    this.plazas = (ground.plazas ?? []).slice(0, MOST_PATCHES).map(plazaOf);
    this.zones = (ground.zones ?? []).slice(0, MOST_PATCHES).map(zoneOf);

    const ponds: Pond[] = [];
    const streams: PathRecord[] = [];
    const channels: Channel[] = [];
    water.forEach((entry, i) => {
      if (entry.type !== 'dere') {
        const { at, r = 5, wobble = 0.16, stretch = [1, 1] } = entry;
        ponds.push({ x: at[0], z: at[1], r, wobble, sx: stretch[0], sz: stretch[1], seed: this.key + i * 9.7 });
        return;
      }
      const bed = pathRecord(entry.points, (entry.width ?? 3.2) / 2);
      const index = channels.length;
      if (!entry.surge || index >= MOST_CHANNELS) streams.push(bed);
      else channels.push({ ...bed, id: entry.id ?? `akis${index + 1}`, index });
    });
    this.ponds = ponds;
    this.streams = streams;
    this.channels = channels;
    this.hasWater = water.length > 0;

    const { rise = 4, edge = 0.5, steps = [] } = ground.tiers ?? {};
    this.tierRise = rise;
    this.edge = Math.max(0.05, edge);
    this.tiers = steps.map((step) => tierOf(step, rise));
  }

  /** To the nearest edge of a path, negative on it; so are all distances here. */
  pathDist(x: number, z: number): number {
    let d = FAR;
    for (const path of this.paths) d = Math.min(d, pathDistance(path, x, z, FAR));
    return d;
  }

  plazaDist(x: number, z: number): number {
    let d = FAR;
    for (const { x: px, z: pz, hx, hz, c, cos, sin } of this.plazas) {
      const dx = x - px;
      const dz = z - pz;
      const u = Math.abs(dx * cos + dz * sin) - hx;
      const v = Math.abs(-dx * sin + dz * cos) - hz;
      d = Math.min(d, Math.hypot(Math.max(u, 0), Math.max(v, 0)) + Math.min(Math.max(u, v), 0) - c);
    }
    return d;
  }

  /** To ponds and streams, not to surge channels. */
  staticDist(x: number, z: number): number {
    let d = FAR;
    for (const { x: px, z: pz, r, wobble, sx, sz, seed } of this.ponds) {
      const u = (x - px) / sx;
      const v = (z - pz) / sz;
      const out = Math.hypot(u, v);
      if (out > r * 1.5 + FAR) continue;
      const [du, dv] = out > 0.0001 ? [u / out, v / out] : [1, 0];
      const shore = r * (1 + wobble * (valueNoise2(du * 1.3 + seed, dv * 1.3 - seed) - 0.5) * 2);
      d = Math.min(d, (out - shore) * Math.min(sx, sz));
    }
    if (!this.streams.length) return d;
    const bank = (valueNoise2(x * 0.35 + this.key, z * 0.35 - this.key) - 0.5) * 0.9;
    for (const stream of this.streams) d = Math.min(d, pathDistance(stream, x, z, FAR) + bank);
    return d;
  }

  /** Without a probe of the caller's own, the answer holds until the next question. */
  channelAt(x: number, z: number, probe: ChannelProbe = this.probe): ChannelProbe {
    probe.index = -1;
    probe.d = FAR;
    probe.along = 0;
    if (!this.channels.length) return probe;
    const bank = (valueNoise2(x * 0.4 - this.key, z * 0.4 + this.key) - 0.5) * 0.6;
    for (const channel of this.channels) {
      const d = pathDistance(channel, x, z, FAR) + bank;
      if (d >= probe.d) continue;
      probe.d = d;
      probe.index = channel.index;
      probe.along = nearestOnPath.along;
      probe.lat = nearestOnPath.lat;
    }
    return probe;
  }

  channelDist(x: number, z: number): number {
    return this.channelAt(x, z).d;
  }

  waterDist(x: number, z: number): number {
    return Math.min(this.staticDist(x, z), this.channelDist(x, z));
  }

  private basinDepth(x: number, z: number): number {
    return basin(this.staticDist(x, z));
  }

  /** How far the ground dips at these distances from still water and from a surge channel. */
  dip(still: number, channel: number): number {
    const h = basin(still);
    return channel < SHORE ? Math.min(h, -0.42 * smoothstep(0, 1.1, SHORE - channel)) : h;
  }

  groundAt(x: number, z: number): number {
    return this.dip(this.staticDist(x, z), this.channelDist(x, z)) + this.tierAt(x, z);
  }

  /** How high the terraces lift the ground here. */
  tierAt(x: number, z: number): number {
    let lift = 0;
    for (const tier of this.tiers) {
      const climb = rampAt(tier, x)?.run ?? this.edge;
      lift += tier.rise * clamp((tierLine(tier, x) - z + climb / 2) / climb, 0, 1);
    }
    return lift;
  }

  /** The ground, but on the edge of a terrace the lower side of it. */
  floorAt(x: number, z: number): number {
    const ground = this.groundAt(x, z);
    if (!this.tiers.length) return ground;
    const lift = this.tierAt(x, z);
    const beside = this.edge + 0.1;
    return ground - lift + Math.min(lift, this.tierAt(x, z - beside), this.tierAt(x, z + beside));
  }

  levelY(level: number): number {
    return level * this.tierRise;
  }

  /** Height of the deck over this point, if there is one. */
  bridgeAt(x: number, z: number, inset = 0): number | null {
    for (const { x: bx, z: bz, cos, sin, L, W, H, base } of this.bridges) {
      const dx = x - bx;
      const dz = z - bz;
      const u = dx * cos - dz * sin;
      const v = dx * sin + dz * cos;
      if (Math.abs(u) > L / 2 + inset || Math.abs(v) > W / 2 + inset) continue;
      return base + H * (1 - (u / (L / 2)) ** 2) + 0.1;
    }
    return null;
  }

  /** Where a walker's feet stand. */
  heightAt(x: number, z: number): number {
    return this.bridgeAt(x, z) ?? this.groundAt(x, z);
  }

  isWater(x: number, z: number): boolean {
    return this.basinDepth(x, z) < -0.18 && this.bridgeAt(x, z) === null;
  }

  inBounds(x: number, z: number, inset = 0): boolean {
    return Math.abs(x) <= this.half[0] - inset && Math.abs(z) <= this.half[1] - inset;
  }

  /** The patch that lies on top here. */
  zoneAt(x: number, z: number): ZoneStyle | null {
    let style: ZoneStyle | null = null;
    for (const zone of this.zones) {
      const out = Math.hypot((x - zone.x) / zone.sx, (z - zone.z) / zone.sz);
      if (out < zone.r - zone.soft * 0.5) style = zone.style;
    }
    return style;
  }

  /** What keeps walkers from climbing terraces but by their ramps. */
  tierEdges(x0: number, x1: number, spacing = 0.6, r = 0.5): EdgeCollider[] {
    const edges: EdgeCollider[] = [];
    const stand = (x: number, z: number) => edges.push({ type: 'set', x, z, r });
    for (const tier of this.tiers) {
      for (let x = x0; x <= x1; x += spacing) if (!rampAt(tier, x)) stand(x, tierLine(tier, x));
      for (const ramp of tier.ramps) {
        for (const side of [-1, 1]) {
          const x = ramp.x + side * (ramp.hw + 0.2);
          const z = tierLine(tier, x);
          for (let t = -ramp.run / 2; t <= ramp.run / 2 + 1e-6; t += spacing) stand(x, z - t);
        }
      }
    }
    return edges;
  }
}

export function makeField(definition: MapDefinition): TerrainField {
  return new TerrainField(definition);
}
