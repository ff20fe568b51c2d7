import {
  Color,
  type Frustum,
  type InstancedMesh,
  type Material,
  type PerspectiveCamera,
  type Scene,
  Vector3,
} from 'three';
import type { LandLook, LandTones } from '../../art/models/landlook';
import type { SkySite } from '../../core/map/skysites';
import { beltAt } from '../../core/map/zonegeo';
import { clamp, smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import { type IsleRim, isleTerrain, type RiverPass, rimEdgeDist, rimWave } from '../../game/land/isleterrain';
import { quality } from '../../settings/gfx';
import { paintBelts } from '../ground/belts';
import { BIOME_PALETTES, ISLE_TONES, type IsleBiome, type Soil } from './biomes';
import { LEY_HALF } from './bounds';
import { buildCliff, buildRimRocks } from './cliff';
import { buildFlora, buildPeaks } from './flora';
import { cutIsleGround, paintIsleGround } from './groundpaint';
import { buildIslets, buildRimIslets, floatIslets } from './islets';
import { buildCastle } from './keep';
import { buildLand } from './landplane';
import { landCanvas } from './landtile';
import { buildLey } from './ley';
import { buildLip } from './lip';
import { CellMask, MASK_LEY, MASK_RIVER, MASK_ROAD } from './mask';
import { buildRiver } from './river';
import { buildSea, buildShafts } from './sea';
import { drifting, type IslePiece, IsleStage } from './stage';
import { buildWisps } from './wisps';

/** The floating isle around a city of the New Realm: the same place on the map always has the same land. */

const DEFAULT_SEED = 9173;
const ROAD_WIDTH = 4.5;
const RIVER_WIDTH = 6.5;
const LEY_WIDTH = 3.5;
const WIND = { strong: 7.5, light: 2.4 } as const;

/** A point of the line and its direction. */
export interface LeyLine {
  readonly x: number;
  readonly z: number;
  readonly fx: number;
  readonly fz: number;
}

function leyLine({ ley }: Partial<SkySite>): LeyLine | null {
  if (!ley) return null;
  const away = (ley.off < 0 ? -1 : 1) * (66 + Math.min(15, Math.abs(ley.off)) * 3.2);
  return { x: Math.sin(ley.a) * away, z: -Math.cos(ley.a) * away, fx: Math.cos(ley.a), fz: Math.sin(ley.a) };
}

const leyEnds = ({ x, z, fx, fz }: LeyLine): [Point, Point] => [
  [x - fx * LEY_HALF, z - fz * LEY_HALF],
  [x + fx * LEY_HALF, z + fz * LEY_HALF],
];

const corners = [-1, 1].flatMap((x) => [-1, 1].flatMap((y) => [-1, 1].map((z) => [x, y, z] as const)));
/** Pairs of corners that differ in one coordinate. */
const EDGES = corners.flatMap((a, i) =>
  corners.flatMap((b, j) => (i < j && a.filter((v, k) => v !== b[k]).length === 1 ? [[i, j] as const] : [])),
);
const seen = corners.map(() => new Vector3());
const tint = new Color();

export class RealmIsle {
  readonly biome: IsleBiome;
  readonly seed: number;
  readonly soil: Soil;
  readonly tones: LandTones;
  /** Colours that replace those of the world. */
  readonly palette: { readonly grass: number; readonly city: number; readonly outer: number };
  readonly blot: readonly string[];
  readonly rim: IsleRim | null;
  readonly river: readonly Point[] | null;
  readonly passes: readonly RiverPass[];
  /** Where the river runs over the rim. */
  readonly fall: { readonly x: number; readonly z: number } | null;
  readonly ley: LeyLine | null;
  readonly peak: SkySite['peak'] | null;
  readonly keepAt: SkySite['keep'] | null;
  readonly windy: boolean;
  readonly windA: number;
  /** Metres a second. */
  readonly windX: number;
  readonly windZ: number;

  /** For maps: the open sky beyond the cliff, and the two ends of the ley line. */
  readonly mapVoid: readonly Point[] | null;
  readonly mapLey: readonly [Point, Point] | null;

  private readonly mask = new CellMask();
  private tileMade: HTMLCanvasElement | null = null;
  private stage: IsleStage | null = null;
  private pieces: readonly IslePiece[] = [];
  private low = false;
  private t = 0;

  constructor(site: SkySite | null, roads: readonly (readonly [number, number, number, number])[]) {
    const land = isleTerrain(site ?? {});
    this.biome = site?.biome ?? 'none';
    this.seed = site?.seed ?? DEFAULT_SEED;
    this.soil = BIOME_PALETTES[this.biome];
    this.tones = ISLE_TONES[this.biome];
    this.palette = { grass: this.soil.grass, city: this.soil.city, outer: this.soil.grass };
    this.blot = this.soil.blot;
    this.rim = land.rim;
    this.river = land.river;
    this.passes = land.passes;
    this.fall = land.fall;
    this.ley = leyLine(site ?? {});
    this.peak = site?.peak ?? null;
    this.keepAt = site?.keep ?? null;
    this.windy = Boolean(site?.wind);
    this.windA = land.windA;
    const speed = this.windy ? WIND.strong : WIND.light;
    this.windX = Math.cos(this.windA) * speed;
    this.windZ = Math.sin(this.windA) * speed;
    this.mapVoid = this.rim && this.beside(this.line(-500, 500, 10), 600);
    this.mapLey = this.ley && leyEnds(this.ley);
    for (const [x0, z0, x1, z1] of roads) {
      this.mask.stamp([[x0, z0], [x1, z1]], ROAD_WIDTH, MASK_ROAD); // biome-ignore format: two ends
    }
    if (this.river) this.mask.stamp(this.river, RIVER_WIDTH, MASK_RIVER);
    if (this.mapLey) this.mask.stamp(this.mapLey, LEY_WIDTH, MASK_LEY);
  }

  // Where things are

  /** Metres to the cliff: negative beyond it, endless without one. */
  edge(x: number, z: number): number {
    return rimEdgeDist(this.rim, x, z);
  }

  /** The point of the cliff at a place along it, moved outward by some metres. */
  linePt(along: number, out = 0): [x: number, z: number] {
    const { nx, nz, d, p } = this.rim ?? { nx: 1, nz: 0, d: 0, p: [] };
    const away = d + rimWave(p, along) + out;
    return [nx * away - nz * along, nz * away + nx * along];
  }

  line(from: number, to: number, step: number): Point[] {
    const points: Point[] = [];
    for (let along = from; along <= to + 1e-6; along += step) points.push(this.linePt(along));
    return points;
  }

  /** A line of the cliff, closed by its ends moved toward the void, or with a negative distance into the land. */
  beside(line: readonly Point[], away: number): Point[] {
    const { nx, nz } = this.rim ?? { nx: 0, nz: 0 };
    const ends = [line[line.length - 1], line[0]].filter((point) => point !== undefined);
    return [...line, ...ends.map(([x, z]): Point => [x + nx * away, z + nz * away])];
  }

  bits(x: number, z: number): number {
    return this.mask.bits(x, z);
  }

  /** Free of river, ley line and roads, and that far from the cliff. */
  clear(x: number, z: number, margin: number): boolean {
    return this.edge(x, z) >= margin && this.bits(x, z) === 0;
  }

  /** The colours of the belts fade toward the wild land. */
  beltFade(belt: number): number {
    return 1 - smoothstep(6.1, 6.7, belt);
  }

  /** How brightly the ley line shines: hardly where people hunt. */
  leyDim(x: number, z: number): number {
    const belt = beltAt(x, z);
    return 1 - 0.78 * smoothstep(-0.3, 0.2, belt) * this.beltFade(belt);
  }

  /** How far a point lies from the waterfall's water; endless when it isn't near. */
  fallDist(x: number, z: number): number {
    const { fall, river, rim } = this;
    if (!fall || !river || Math.hypot(x - fall.x, z - fall.z) > 40) return Number.POSITIVE_INFINITY;
    let least = Number.POSITIVE_INFINITY;
    for (let i = 1; i < river.length; i++) {
      const [a, b] = [river[i - 1], river[i]];
      if (!a || !b) continue;
      const [dx, dz] = [b[0] - a[0], b[1] - a[1]];
      const u = clamp(((x - a[0]) * dx + (z - a[1]) * dz) / (dx * dx + dz * dz || 1), 0, 1);
      least = Math.min(least, Math.hypot(a[0] + dx * u - x, a[1] + dz * u - z));
    }
    if (!rim || (x - fall.x) * rim.nx + (z - fall.z) * rim.nz <= 0) return least;
    return Math.min(least, this.besideFall(x, z));
  }

  /** Metres sideways from the line of the falling water. */
  besideFall(x: number, z: number): number {
    const { fall, rim } = this;
    if (!fall || !rim) return Number.POSITIVE_INFINITY;
    return Math.abs(-(x - fall.x) * rim.nz + (z - fall.z) * rim.nx);
  }

  // On the picture of the ground

  private get tile(): HTMLCanvasElement {
    this.tileMade ??= landCanvas(this.biome, this.soil, this.seed);
    return this.tileMade;
  }

  /** Lays the colours of the belts over the land. */
  paintBelts(zones: readonly Zone[], pen: CanvasRenderingContext2D, size: number, half: number): void {
    paintBelts(this, zones, pen, size, half);
  }

  paintGround(pen: CanvasRenderingContext2D, px: (metres: number) => number, k: number): Generator<void> {
    return paintIsleGround(this, { pen, px, k }, this.tile);
  }

  cutGround(pen: CanvasRenderingContext2D, px: (metres: number) => number, k: number): void {
    cutIsleGround(this, { pen, px, k });
  }

  // In the scene

  build(scene: Scene, material: Material, land: LandLook, onInst: (mesh: InstancedMesh) => void): void {
    const stage = new IsleStage(scene, material, land, onInst);
    const pieces = [buildLand(this, stage, this.tile)];
    if (this.rim) {
      const random = seededRandom(this.seed + 31);
      buildCliff(this, stage, random);
      buildLip(this, stage, random);
      buildRimRocks(this, stage, random);
      pieces.push(buildSea(this, stage, this.rim, random));
      buildRimIslets(this, stage, random);
    }
    if (this.river) pieces.push(buildRiver(this, stage, this.river));
    if (this.ley) pieces.push(buildLey(this, stage, this.ley));
    buildFlora(this, stage);
    if (this.peak) buildPeaks(this, stage, this.peak);
    buildIslets(this, stage);
    pieces.push(drifting(floatIslets(stage)), drifting(buildWisps(this, stage)));
    if (this.rim) pieces.push(buildShafts(this, stage, this.rim));
    if (this.keepAt) pieces.push(buildCastle(stage, this.keepAt));
    this.stage = stage;
    this.pieces = pieces;
    this.setLow(this.low);
  }

  setLow(low: boolean): void {
    this.low = low;
    const ultra = !low && quality().ultra;
    for (const piece of this.pieces) piece.setLow?.(low, ultra);
  }

  update(dt: number, camera: PerspectiveCamera, frustum: Frustum, daylight: number, sky: Color): void {
    this.t += dt;
    const night = clamp((0.5 - daylight) / 0.3, 0, 1);
    tint.setScalar(0.4 + 0.6 * daylight).lerp(sky, 0.15);
    for (const basic of this.stage?.basics ?? []) basic.color.copy(tint);
    if (this.stage) this.stage.deep.visible = this.seesSea(camera);
    const now = { dt, t: this.t, camera, frustum, daylight, night };
    for (const piece of this.pieces) piece.update?.(now);
  }

  /** Whether something moves that the camera sees: then every frame is drawn. */
  live(camera: PerspectiveCamera, frustum: Frustum): boolean {
    // The shadows of the clouds wander over the whole land.
    if (!this.low) return true;
    if (this.stage?.spots.some((spot) => frustum.intersectsSphere(spot))) return true;
    return this.pieces.some((piece) => piece.seen?.(frustum)) || this.seesSea(camera);
  }

  /** Whether the camera looks over the cliff: some edge of its view meets the ground's height beyond it. */
  seesSea(camera: PerspectiveCamera): boolean {
    const { rim } = this;
    if (!rim) return false;
    corners.forEach(([x, y, z], i) => {
      seen[i]?.set(x, y, z).unproject(camera);
    });
    return EDGES.some(([i, j]) => {
      const [a, b] = [seen[i], seen[j]];
      if (!a || !b || a.y > 0 === b.y > 0) return false;
      const u = a.y / (a.y - b.y);
      return (a.x + (b.x - a.x) * u) * rim.nx + (a.z + (b.z - a.z) * u) * rim.nz > rim.d - 26;
    });
  }
}
