/*
 * Gathers placed geometry by kind and band, then merges each list into a single geometry in world
 * coordinates. Callers add everything first and run the bake generators afterwards, since a bake
 * takes the list as it is at that moment. The generators yield between heavy steps, so the work
 * can be spread over time. Welded sources are kept in a map that all bakes of a level share, which
 * saves repeated work for props that stand in many places.
 */
import { BufferAttribute, BufferGeometry, Euler, Matrix3, Matrix4, Quaternion, Vector3 } from 'three';
import { weld } from '../../../art/models/weld';
import { clamp } from '../../../core/math';
import type { LevelBounds } from '../../../game/vale/types';
import { hasVertices, type PropRecord } from './props/parts';

/** Collects all that stands still in a level and bakes it into one mesh for each kind and stretch of land. */

const BAND_DEPTH = 120;
/**
 * Eight bands of 120 cover a depth of 960; whatever lies beyond falls into the first or last band.
 */
export const BANDS = 8;

/** By kind: what its material reads. */
const READ = {
  solid: ['position', 'normal', 'color', 'mat'],
  glow: ['position', 'color'],
  water: ['position', 'uv'],
  lava: ['position', 'uv'],
} as const;
export type BatchKind = keyof typeof READ;
export const BATCH_KINDS = Object.keys(READ) as readonly BatchKind[];

interface Piece {
  readonly geometry: BufferGeometry;
  readonly at: Matrix4;
}

const UP = new Vector3(0, 1, 0);
const spin = new Quaternion();
const move = new Vector3();
const size = new Vector3();

const turn = new Matrix3();

/** Writes a piece's points, or its directions, as they are where it stands. */
function stand(source: ArrayLike<number>, at: Matrix4, points: boolean, out: Float32Array, from: number): void {
  // Elements come column by column. Directions need the normal matrix, because a heightFactor
  // other than 1 stretches a piece unevenly and would tilt its normals off the surface.
  const [a, b, c, d, e, f, g, h, i] = (points ? turn.setFromMatrix4(at) : turn.getNormalMatrix(at)).elements;
  move.setFromMatrixPosition(at);
  for (let k = 0; k < source.length; k += 3) {
    const x = source[k] as number;
    const y = source[k + 1] as number;
    const z = source[k + 2] as number;
    const px = a * x + d * y + g * z;
    const py = b * x + e * y + h * z;
    const pz = c * x + f * y + i * z;
    // Scaling changes the length of a normal, so it is brought back to 1; a zero normal is divided
    // by 1 and stays zero instead of becoming NaN.
    const unit = points ? 1 : 1 / (Math.sqrt(px * px + py * py + pz * pz) || 1);
    out[from + k] = px * unit + (points ? move.x : 0);
    out[from + k + 1] = py * unit + (points ? move.y : 0);
    out[from + k + 2] = pz * unit + (points ? move.z : 0);
  }
}

/** The rooms of arrays are known before they are filled, so nothing is copied twice. */
function* baked(
  pieces: readonly Piece[],
  kind: BatchKind,
  welded: Map<BufferGeometry, BufferGeometry>,
): Generator<void, BufferGeometry> {
  const ready: Piece[] = [];
  for (const { geometry, at } of pieces) {
    // The key is the geometry alone, without its kind, so one geometry object must stay with one
    // kind: the first bake decides which attributes are kept.
    let known = welded.get(geometry);
    if (!known) {
      yield;
      // Shares the source's index and arrays but leaves out attributes that the material does not
      // read, so they play no part in the weld.
      const bare = new BufferGeometry().setIndex(geometry.index);
      for (const name of READ[kind]) bare.setAttribute(name, geometry.getAttribute(name));
      known = weld(bare);
      welded.set(geometry, known);
    }
    ready.push({ geometry: known, at });
  }
  const vertices = ready.reduce((sum, { geometry }) => sum + geometry.getAttribute('position').count, 0);
  const corners = ready.reduce((sum, { geometry }) => sum + (geometry.index?.count ?? 0), 0);
  const whole = new BufferGeometry();
  for (const name of READ[kind]) {
    yield;
    // The width of the first piece counts for all, so every piece of a kind needs the same item
    // size for an attribute.
    const width = ready[0]?.geometry.getAttribute(name).itemSize ?? 1;
    const values = new Float32Array(vertices * width);
    let from = 0;
    for (const { geometry, at } of ready) {
      const { array } = geometry.getAttribute(name);
      // Only places and directions depend on where a piece stands; colours, uv and the like are
      // copied as they are.
      if (name === 'position' || name === 'normal') stand(array, at, name === 'position', values, from);
      else values.set(array, from);
      from += array.length;
    }
    whole.setAttribute(name, new BufferAttribute(values, width));
  }
  // With at most 65,535 vertices the highest corner is 65,534, which fits 16 bits; larger meshes
  // need 32.
  const index = vertices < 65_536 ? new Uint16Array(corners) : new Uint32Array(corners);
  let first = 0;
  let at = 0;
  for (const { geometry } of ready) {
    // Corners count from the start of their own piece, so they are moved up by the vertices before
    // it: after a piece of 24, corner 3 becomes 27.
    for (const corner of geometry.index?.array ?? []) index[at++] = first + corner;
    first += geometry.getAttribute('position').count;
  }
  whole.setIndex(new BufferAttribute(index, 1));
  whole.computeBoundingSphere();
  return whole;
}

export class LevelBatches {
  private readonly pieces = Object.fromEntries(
    BATCH_KINDS.map((kind) => [kind, Array.from({ length: BANDS }, (): Piece[] => [])]),
  ) as Record<BatchKind, Piece[][]>;
  private readonly float: Piece[] = [];
  private readonly welded = new Map<BufferGeometry, BufferGeometry>();

  constructor(private readonly bounds: LevelBounds) {}

  bandOf(z: number): number {
    // Bands count from z1 towards smaller z. With z1 at 0, a z of -130 gives floor(130 / 120) = 1.
    return clamp(Math.floor((this.bounds.z1 - z) / BAND_DEPTH), 0, BANDS - 1);
  }

  add(prop: PropRecord, x: number, z: number, scale: number, heightFactor: number, yaw: number, y = 0): void {
    // The scratch vectors can be used again at once, since compose writes their values into a
    // matrix of its own. That matrix is then shared by all kinds of the prop and must not be
    // changed.
    const at = new Matrix4().compose(
      move.set(x, y, z),
      spin.setFromAxisAngle(UP, yaw),
      size.set(scale, scale * heightFactor, scale),
    );
    const band = this.bandOf(z);
    this.push(band, 'solid', prop.g, at);
    for (const kind of ['glow', 'water', 'lava'] as const) this.push(band, kind, prop[kind], at);
  }

  /** For what is already where it belongs. */
  raw(band: number, kind: BatchKind, geometry: BufferGeometry): void {
    this.push(band, kind, geometry, new Matrix4());
  }

  private push(band: number, kind: BatchKind, geometry: BufferGeometry | undefined, at: Matrix4): void {
    // Missing or empty geometry is skipped, and a band outside 0 to 7 has no list, so its piece is
    // dropped silently.
    if (hasVertices(geometry)) this.pieces[kind][band]?.push({ geometry, at });
  }

  /** For pieces that hang in the air; they move together. */
  addFloat(geometry: BufferGeometry, x: number, y: number, z: number, scale: number, yaw: number, tilt = 1): void {
    // The lean comes from the yaw, so pieces turned differently also tilt differently: a yaw of 1
    // leans 0.4 about x and 0.3 about z, and a tilt of 0 keeps the piece upright.
    const at = new Matrix4().makeRotationFromEuler(new Euler(0.4 * yaw * tilt, yaw, 0.3 * yaw * tilt));
    at.scale(size.setScalar(scale)).setPosition(x, y, z);
    this.float.push({ geometry, at });
  }

  *bake(kind: BatchKind, band: number): Generator<void, BufferGeometry | undefined> {
    const pieces = this.pieces[kind][band] ?? [];
    // An empty list gives undefined, so the caller makes no mesh for it.
    return pieces.length > 0 ? yield* baked(pieces, kind, this.welded) : undefined;
  }

  *bakeFloat(): Generator<void, BufferGeometry | undefined> {
    return this.float.length > 0 ? yield* baked(this.float, 'solid', this.welded) : undefined;
  }
}
