/*
 * Scatters small things over the free flat cells of a court and sets standards around the stone.
 * The shapes are built once for each `Dressing`; `lay` then throws away the previous instances,
 * picks a place, turn and size per cell, and `put` draws each kind as one instanced mesh. What a
 * cell can carry depends on whether it lies in the yard, near a wall or in the open. Placement
 * works in cell units, and only `put` converts to world positions.
 */
import { type BufferGeometry, Group, InstancedMesh, type Material, Matrix4, Quaternion, Vector3 } from 'three';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { joinParts, rodBetween } from '../../../art/models/kit';
import { rockClusterGeometry } from '../../../art/models/scenery';
import { inStrip } from '../../../core/formulas/courtterrain';
import { COURT_SIDE, T_FLAT } from '../../../core/tables/courtgrid';
import type { CourtState } from '../../../game/court/siege/types';
import { touch } from '../../../settings/gfx';
import { cellRandom } from '../engines/chance';
import { worldOf } from '../engines/wallplan';
import { landHeight } from './relief';

/** What lies about in a court where nothing is built: bushes on the field, the remains of sieges, goods in the yard. */

const { CLOTH, PLANK } = DETAIL_MAT;
const [WOOD, WOOD_DARK, IRON, GOLD] = [0x8a6238, 0x5a3d24, 0x54585e, 0xd8a838];

const bush = (): BufferGeometry => rockClusterGeometry(0x5f9038);

/** Sharpened trunks on a beam, toward whoever comes. */
const stakes = (): BufferGeometry =>
  joinParts([
    rodBetween([-0.75, 0.3, 0], [0.75, 0.3, 0], 0.07, WOOD_DARK),
    ...[-0.6, -0.2, 0.2, 0.6].flatMap((x, i) => {
      // Neighbouring trunks lean opposite ways, so that they cross over the beam.
      const side = i % 2 ? 1 : -1;
      return [
        rodBetween([x, -0.02, -0.36 * side], [x, 0.62, 0.36 * side], 0.06, WOOD, 0.05),
        rodBetween([x, 0.61, 0.35 * side], [x, 0.78, 0.54 * side], 0.05, 0xd9bd8c, 0.005),
      ];
    }),
  ]);

/** A shield, a broken wheel and arrows that missed. */
const remains = (): BufferGeometry =>
  joinParts([
    drumAt(0.24, 0.24, 0.05, 10, 0x6a4a34, 0.28, 0.1, 0.2, { rx: 0.35 }),
    drumAt(0.07, 0.09, 0.07, 8, IRON, 0.28, 0.14, 0.21, { rx: 0.35 }),
    ...[
      [-0.35, -0.2, 0.12],
      [-0.1, 0.42, -0.16],
      [-0.5, 0.25, 0.05],
      [0.1, -0.45, -0.1],
    ].flatMap(([x = 0, z = 0, tilt = 0]) => [
      rodBetween([x, 0, z], [x + tilt, 0.5, z + 0.1], 0.017, WOOD),
      boxAt(0.07, 0.12, 0.02, 0xf0ead8, x + 0.9 * tilt, 0.45, z + 0.09),
    ]),
  ]);

/**
 * The two iron hoops repeat the x and z of the two barrels; move a barrel and its hoop must
 * follow.
 */
const goods = (): BufferGeometry =>
  joinParts([
    boxAt(0.5, 0.44, 0.5, 0xc09a64, -0.2, 0.22, 0.1, { ry: 0.2, m: PLANK }),
    boxAt(0.34, 0.3, 0.34, 0xd6b27c, -0.18, 0.59, 0.1, { ry: 0.5, m: PLANK }),
    drumAt(0.17, 0.17, 0.46, 9, WOOD_DARK, 0.32, 0.23, -0.12, { m: PLANK }),
    ...[-0.12, 0.36].map((z) => drumAt(0.185, 0.185, 0.06, 9, IRON, z < 0 ? 0.32 : 0.24, 0.34, z)),
    drumAt(0.17, 0.17, 0.46, 9, WOOD_DARK, 0.24, 0.23, 0.36, { m: PLANK }),
  ]);

/**
 * Height of the pole; the cloth and its gilding are measured down from the top, so they move along
 * when it changes.
 */
const STANDARD = 2.6;
const standard = (cloth: number): BufferGeometry =>
  joinParts([
    drumAt(0.16, 0.22, 0.14, 8, 0xb0a68e, 0, 0.05, 0),
    drumAt(0.03, 0.045, STANDARD, 6, WOOD_DARK, 0, STANDARD / 2, 0),
    boxAt(0.74, 0.05, 0.05, GOLD, 0, STANDARD - 0.16, 0.05),
    boxAt(0.64, 1.15, 0.025, cloth, 0, STANDARD - 0.76, 0.05, { m: CLOTH }),
    coneAt(0.32, 0.36, 4, cloth, 0, STANDARD - 1.5, 0.05, { rx: Math.PI, sz: 0.06, m: CLOTH }),
    boxAt(0.2, 0.2, 0.035, GOLD, 0, STANDARD - 0.7, 0.05, { rz: Math.PI / 4 }),
    coneAt(0.06, 0.2, 6, GOLD, 0, STANDARD + 0.08, 0),
  ]);

/** Cells around the walls that armies have trodden bare. */
const NO_MANS_LAND = 3;
/** How often something lies on a cell of its land. */
const ODDS = { bush: 0.055, stakes: 0.075, remains: 0.045, goods: 0.07 } as const;
/**
 * Touch devices get about 70 percent of the things.
 */
const FEWER = touch ? 0.7 : 1;
/** Around the City Stone, and how many. */
const RING = { r: 5.7, n: 8 } as const;

type Kind = keyof typeof ODDS | 'standard';
type Place = readonly [x: number, z: number, turn: number, size: number];

/**
 * Scratch objects shared by all instances; `setMatrixAt` copies the numbers, so they may be
 * overwritten at once.
 */
const matrix = new Matrix4();
const turned = new Quaternion();
const [at, scale, up] = [new Vector3(), new Vector3(), new Vector3(0, 1, 0)];

/** 1 for each cell close to a wall. */
function nearWalls({ b }: CourtState): Uint8Array {
  const near = new Uint8Array(COURT_SIDE * COURT_SIDE);
  for (const { sec, x, z } of b) {
    // A negative `sec` means that the building is not part of a wall.
    if (sec < 0) continue;
    for (let dz = -NO_MANS_LAND; dz <= NO_MANS_LAND; dz++) {
      for (let dx = -NO_MANS_LAND; dx <= NO_MANS_LAND; dx++) near[(z + dz) * COURT_SIDE + x + dx] = 1;
    }
  }
  return near;
}

export class Dressing {
  readonly group = new Group();
  private readonly shapes: Readonly<Record<Kind, BufferGeometry>>;

  /**
   * The material comes from outside and stays the caller's; only the geometries made here are
   * freed in `dispose`.
   */
  constructor(
    private readonly mat: Material,
    private readonly cast: boolean,
    cloth: number,
  ) {
    this.shapes = { bush: bush(), stakes: stakes(), remains: remains(), goods: goods(), standard: standard(cloth) };
  }

  /** `taken` marks cells on which something stands or somebody walks. */
  lay(state: CourtState, taken: Uint8Array, yard: Uint8Array): void {
    // Makes it possible to call `lay` again whenever the court changes.
    this.clear();
    const places: Record<Kind, Place[]> = { bush: [], stakes: [], remains: [], goods: [], standard: [] };
    const near = nearWalls(state);
    for (let cell = 0; cell < taken.length; cell++) {
      const [x, z] = [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)];
      if (taken[cell] || inStrip(x, z) || state.terr[cell] !== T_FLAT) continue;
      // Seeded with nothing but the cell's coordinates, so building in one place doesn't reshuffle
      // the rest.
      const random = cellRandom(x + 3, z + 7);
      // Dividing by 0.7 pushes rolls out of reach: a roll of 0.05 becomes 0.071 and misses the
      // 0.055 of a bush.
      const [odds, turn, size] = [random() / FEWER, 6.28 * random(), random()];
      const kinds: readonly Exclude<Kind, 'standard'>[] = yard[cell]
        ? ['goods']
        : near[cell]
          ? ['stakes', 'remains']
          : ['bush'];
      let from = 0;
      for (const kind of kinds) {
        // The kinds share one roll in adjoining bands, so a cell gets one thing at most. Near a
        // wall, below 0.075 gives stakes, from there to 0.12 remains, and above that nothing: 0.09
        // is remains.
        if (odds >= from && odds < from + ODDS[kind]) places[kind].push([x + 0.5, z + 0.5, turn, 0.75 + 0.4 * size]);
        from += ODDS[kind];
      }
    }
    places.standard = this.ring(state);
    for (const kind of Object.keys(places) as Kind[]) this.put(state, kind, places[kind]);
  }

  /** Standards around the stone, where there is room for them. */
  private ring({ b, stone, occ }: CourtState): Place[] {
    // Without a stone there is nothing to stand around.
    const hq = b[stone];
    if (!hq) return [];
    return Array.from({ length: RING.n }, (_, i): Place => {
      // The half step puts the first at 22.5 degrees, which keeps the standards off the axes
      // through the stone.
      const turn = ((i + 0.5) * 2 * Math.PI) / RING.n;
      return [hq.cx + RING.r * Math.cos(turn), hq.cz + RING.r * Math.sin(turn), 0, 1];
    }).filter(([x, z]) => occ[Math.floor(z) * COURT_SIDE + Math.floor(x)] === -1);
  }

  private put({ terr }: CourtState, kind: Kind, places: readonly Place[]): void {
    if (!places.length) return;
    const mesh = new InstancedMesh(this.shapes[kind], this.mat, places.length);
    places.forEach(([x, z, turn, size], i) => {
      // The bush shape is a rock cluster in green, too large as it is: it ends up between 0.315
      // and 0.483 of its size.
      const s = kind === 'bush' ? 0.42 * size : size;
      at.set(worldOf(x), landHeight(terr, x, z), worldOf(z));
      mesh.setMatrixAt(i, matrix.compose(at, turned.setFromAxisAngle(up, turn), scale.setScalar(s)));
    });
    // Only the tall kinds cast shadows; the others just receive them.
    mesh.castShadow = this.cast && (kind === 'standard' || kind === 'stakes');
    mesh.receiveShadow = this.cast;
    this.group.add(mesh);
  }

  private clear(): void {
    // Frees the instance buffers alone. The geometries must survive, since the next `lay` uses
    // them again.
    for (const mesh of [...this.group.children]) if (mesh instanceof InstancedMesh) mesh.dispose();
    this.group.clear();
  }

  dispose(): void {
    this.clear();
    for (const shape of Object.values(this.shapes)) shape.dispose();
  }
}
