import { type BufferGeometry, InstancedMesh, Matrix4, MeshLambertMaterial, Quaternion, Vector3 } from 'three';
import type { ShadowDecals } from '../../art/models/herolook';
import { rockClusterGeometry, roundTreeGeometry, tuftGeometry } from '../../art/models/scenery';
import type { SpriteCrowd } from './crowd';
import type { WalkAtlas } from './sheetcut';

/** Trees, rocks and grass: models, until somebody has drawn some. */

type Ring = readonly [inner: number, outer: number];

/** Evenly over the ring's ground. */
function spot([inner, outer]: Ring, rnd: () => number): readonly [x: number, z: number] {
  const angle = 2 * Math.PI * rnd();
  const far = inner + Math.sqrt(rnd()) * (outer - inner);
  return [far * Math.cos(angle), far * Math.sin(angle)];
}

const UP = new Vector3(0, 1, 0);

export function plainDeco(rnd: () => number): InstancedMesh[] {
  const material = new MeshLambertMaterial({ vertexColors: true });
  const strew = (geometry: BufferGeometry, count: number, scale: number, ring: Ring): InstancedMesh => {
    const mesh = new InstancedMesh(geometry, material, count);
    for (let i = 0; i < count; i++) {
      const [x, z] = spot(ring, rnd);
      const size = scale * (0.7 + 0.6 * rnd());
      const turn = new Quaternion().setFromAxisAngle(UP, 6.3 * rnd());
      mesh.setMatrixAt(i, new Matrix4().compose(new Vector3(x, 0, z), turn, new Vector3(size, size, size)));
    }
    return mesh;
  };
  return [
    strew(roundTreeGeometry(0x4f8a3a), 60, 1.6, [38, 49]),
    strew(rockClusterGeometry(0x8d8a80), 14, 1, [0, 44]),
    strew(tuftGeometry(0x5a9a3a), 120, 1, [0, 50]),
  ];
}

export interface Prop {
  readonly x: number;
  readonly z: number;
  readonly row: number;
  readonly col: number;
  /** Side of its cell in metres. */
  readonly size: number;
  /** Radius of its shadow. */
  readonly r: number;
}

/** Height of what each row of the props sheet shows, in metres, and the radius of its shadow. */
const PROP_HEIGHTS = [6.5, 2.2, 1.5, 0.9] as const;
const PROP_SHADOWS = [1.7, 0.9, 0.7, 0] as const;
const USUAL_FIGURE = 0.7;

const PLACES: readonly (readonly [count: number, row: 0 | 1 | 2 | 3, ring: Ring])[] = [
  [56, 0, [38, 49]],
  [6, 0, [8, 30]],
  [30, 1, [4, 50]],
  [16, 2, [4, 62]],
  [100, 3, [2, 50]],
];

/** `cells` are the heights of the drawn things, as shares of a cell. */
export function placeProps(cells: readonly (number | undefined)[], rnd: () => number): Prop[] {
  const props = PLACES.flatMap(([count, row, ring]) =>
    Array.from({ length: count }, () => {
      const [x, z] = spot(ring, rnd);
      const jitter = 0.8 + 0.4 * rnd();
      const col = Math.floor(4 * rnd());
      const size = (PROP_HEIGHTS[row] * jitter) / Math.max(0.05, cells[4 * row + col] ?? USUAL_FIGURE);
      return { x, z, row, col, size, r: PROP_SHADOWS[row] * jitter };
    }),
  );
  return props.sort((a, b) => a.z - b.z);
}

export function drawProps(
  props: readonly Prop[],
  { cell }: WalkAtlas,
  crowd: SpriteCrowd,
  shadows: Pick<ShadowDecals, 'put'>,
): void {
  crowd.begin();
  for (const { x, z, row, col, size, r } of props) {
    crowd.put(x, 0, z, cell(0, row, col), size);
    if (r > 0) shadows.put(x, 0, z, r, 1);
  }
  crowd.end();
}
