import { BufferAttribute, BufferGeometry, Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { atOnce } from '../../../settings/slices';
import type { Point3 } from '../kit';

/**
 * Dungeon scenery and creatures are lists of small parts, merged into one flat-shaded, vertex-coloured geometry.
 * y is up, the ground is y = 0, a front looks along +z.
 */

/** Recolours a corner in place; the normal and the centre are its triangle's, after the part was placed. */
export type VertexPainter = (color: Color, normal: Vector3, centre: Vector3) => void;

export interface ShapePart {
  /** Belongs to this part alone: merging releases it. */
  readonly geo: BufferGeometry;
  /** At the part's highest point; the whole part's without `to`. */
  readonly color: number;
  /** At the part's lowest point. */
  readonly to?: number | undefined;
  readonly pos?: Point3 | undefined;
  /** Turns about z, then y, then x; `quat` goes before it. */
  readonly rot?: Point3 | undefined;
  readonly quat?: Quaternion | undefined;
  readonly scale?: number | Point3 | undefined;
  /** How far it sways: the whole part, or its lowest and highest point. */
  readonly wind?: number | readonly [bottom: number, top: number] | undefined;
  /** How much it shines by itself. */
  readonly glow?: number | undefined;
  /** A creature's bone: its name while the parts are built, its row in the skeleton once they are bound. */
  readonly bone?: number | string | undefined;
  readonly paint?: VertexPainter | undefined;
}

/** Parts in any nesting; empty entries are skipped. */
export type PartList = ShapePart | readonly PartList[] | null | undefined | false;

export function flatParts(list: PartList, found: ShapePart[] = []): ShapePart[] {
  if (!list) return found;
  if ('geo' in list) found.push(list);
  else for (const each of list) flatParts(each, found);
  return found;
}

const euler = new Euler();
const move = new Vector3();
const turn = new Quaternion();
const size = new Vector3();
const matrix = new Matrix4();
const corners = [new Vector3(), new Vector3(), new Vector3()] as const;
/** Of the corners within their part, 0 to 1. */
const heights: [number, number, number] = [0, 0, 0];
const normal = new Vector3();
const edge = new Vector3();
const centre = new Vector3();
const top = new Color();
const bottom = new Color();
const tint = new Color();

/** Turns about z first, then y, then x. */
export function eulerQuat([x, y, z]: Point3, into = new Quaternion()): Quaternion {
  return into.setFromEuler(euler.set(x, y, z, 'XYZ'));
}

function placePart({ pos, rot, quat, scale = 1 }: ShapePart): Matrix4 {
  if (pos) move.set(...pos);
  else move.set(0, 0, 0);
  if (quat) turn.copy(quat);
  else if (rot) eulerQuat(rot, turn);
  else turn.identity();
  if (typeof scale === 'number') size.setScalar(scale);
  else size.set(...scale);
  return matrix.compose(move, turn, size);
}

const cornerCount = ({ geo }: ShapePart): number => (geo.index ?? geo.getAttribute('position')).count;

class Merge {
  readonly position: Float32Array;
  readonly normal: Float32Array;
  readonly color: Float32Array;
  readonly glow: Float32Array;
  readonly wind: Float32Array;
  /** Only where a part hangs on a bone; each corner follows one bone alone. */
  readonly bone: Uint16Array | null;
  readonly weight: Float32Array | null;
  sways = false;
  private at = 0;

  constructor(count: number, rigged: boolean) {
    this.position = new Float32Array(count * 3);
    this.normal = new Float32Array(count * 3);
    this.color = new Float32Array(count * 3);
    this.glow = new Float32Array(count);
    this.wind = new Float32Array(count);
    this.bone = rigged ? new Uint16Array(count * 4) : null;
    this.weight = rigged ? new Float32Array(count * 4) : null;
  }

  add(part: ShapePart): void {
    const { geo, color, to = color, wind = 0, glow = 0, bone, paint } = part;
    if (typeof bone === 'string') throw new Error(`a part is still bound to "${bone}" by name`);
    const points = geo.getAttribute('position');
    const index = geo.index;
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    const count = cornerCount(part);
    for (let i = 0; i < count; i++) {
      const y = points.getY(index ? index.getX(i) : i);
      if (y < low) low = y;
      if (y > high) high = y;
    }
    top.setHex(color);
    bottom.setHex(to);
    const [windLow, windHigh] = typeof wind === 'number' ? [wind, wind] : wind;
    const place = placePart(part);
    const order = place.determinant() < 0 ? MIRRORED : STRAIGHT;
    for (let i = 0; i < count; i += 3) {
      for (let k = 0; k < 3; k++) {
        const from = i + (order[k] as number);
        (corners[k] as Vector3).fromBufferAttribute(points, index ? index.getX(from) : from);
      }
      for (let k = 0; k < 3; k++) {
        const corner = corners[k] as Vector3;
        heights[k] = high > low ? (corner.y - low) / (high - low) : 1;
        corner.applyMatrix4(place);
      }
      normal.subVectors(corners[2], corners[1]).cross(edge.subVectors(corners[0], corners[1])).normalize();
      centre.copy(corners[0]).add(corners[1]).add(corners[2]).divideScalar(3);
      for (let k = 0; k < 3; k++) {
        const height = heights[k] as number;
        tint.lerpColors(bottom, top, height);
        paint?.(tint, normal, centre);
        this.push(corners[k] as Vector3, glow, windLow + (windHigh - windLow) * height, bone ?? 0);
      }
    }
  }

  private push(corner: Vector3, glow: number, wind: number, bone: number): void {
    const i = this.at++;
    corner.toArray(this.position, i * 3);
    normal.toArray(this.normal, i * 3);
    tint.toArray(this.color, i * 3);
    this.glow[i] = glow;
    this.wind[i] = wind;
    if (this.bone && this.weight) {
      this.bone[i * 4] = bone;
      this.weight[i * 4] = 1;
    }
    if (wind > 0) this.sways = true;
  }
}

const STRAIGHT = [0, 1, 2] as const;
/** Keeps faces outward when a part was scaled by a negative number. */
const MIRRORED = [0, 2, 1] as const;

/** Corners after which merging lets others go first. */
const STEP = 3000;

/** Merges parts in list order and releases their geometries; the caller owns the result. */
export function* mergeInSteps(list: PartList): Generator<void, BufferGeometry> {
  const parts = flatParts(list);
  const count = parts.reduce((sum, part) => sum + cornerCount(part), 0);
  const merge = new Merge(
    count,
    parts.some(({ bone }) => bone !== undefined),
  );
  let left = STEP;
  for (const part of parts) {
    merge.add(part);
    left -= cornerCount(part);
    part.geo.dispose();
    if (left > 0) continue;
    left = STEP;
    yield;
  }
  const merged = new BufferGeometry();
  merged.setAttribute('position', new BufferAttribute(merge.position, 3));
  merged.setAttribute('normal', new BufferAttribute(merge.normal, 3));
  merged.setAttribute('color', new BufferAttribute(merge.color, 3));
  merged.setAttribute('glow', new BufferAttribute(merge.glow, 1));
  if (merge.sways) merged.setAttribute('wind', new BufferAttribute(merge.wind, 1));
  if (merge.bone && merge.weight) {
    merged.setAttribute('skinIndex', new BufferAttribute(merge.bone, 4));
    merged.setAttribute('skinWeight', new BufferAttribute(merge.weight, 4));
  }
  merged.computeBoundingSphere();
  return merged;
}

export const mergeParts = (list: PartList): BufferGeometry => atOnce(mergeInSteps(list));

/** For materials that read the sway of every vertex, also where nothing sways. */
export function withWind(geometry: BufferGeometry): BufferGeometry {
  if (!geometry.hasAttribute('wind')) {
    const still = new Float32Array(geometry.getAttribute('position').count);
    geometry.setAttribute('wind', new BufferAttribute(still, 1));
  }
  return geometry;
}
