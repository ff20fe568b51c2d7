/*
 * Makes the cloud layers and moves them. `paintClouds` prepares the textures in steps, so that a
 * caller can spread the work, and hands them on with the random source that placed them; the
 * constructor of `CloudSea` then builds the meshes around the given edge. After that `drift`
 * slides the textures and leaves the geometry alone. `dispose` also frees the textures, so one set
 * of paint serves one `CloudSea`.
 */
import {
  BufferGeometry,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
  type Texture,
} from 'three';
import { puffSprite, seaTexture, veilTexture } from '../../../art/drawing/clouds';
import { RIGHT_ANGLE } from '../../../art/models/kit';
import { seededRandom } from '../../../core/rand';
import { getLowGfx, touch } from '../../../settings/gfx';
import { type Brink, PEAKS, SEA_Y } from './mountain';

/** The clouds below the court: a closed sea, shreds that drift over it, and white heads around the foot of the rock. */

const SIDE = 760;
/**
 * Metres that one repeat of a texture covers.
 */
const TILE = { sea: 130, veil: 210 } as const;
/** Metres a second. */
const WIND = { sea: 0.35, veil: 1.1 } as const;
/** The shreds begin at the rock, and are gone before the far sea ends: how far out, and how dense. */
const VEIL = [
  [9, 0],
  [20, 0.75],
  [70, 0.6],
  [230, 0],
] as const;
const PUFFS = touch ? 46 : 80;

function veilShape(brink: readonly Brink[]): BufferGeometry {
  const positions: number[] = [];
  const uvs: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  const rows = VEIL.length;
  // One column of four points for each point of the edge, so the point for a given row has the
  // index i * rows + row.
  brink.forEach(({ x, z, nx, nz }, i) => {
    for (const [out, alpha] of VEIL) {
      const [px, pz] = [x + nx * out, z + nz * out];
      positions.push(px, SEA_Y + 4, pz);
      // Taken from the position on the ground and not from the place in the ring, so the pattern
      // keeps its scale where the ring widens.
      uvs.push(px / TILE.veil, -pz / TILE.veil);
      // The fourth number is the opacity; three.js reads it only from a four-part colour on a
      // see-through material.
      colors.push(1, 1, 1, alpha);
    }
    // The last column joins the first and closes the ring.
    const next = (i + 1) % brink.length;
    for (let row = 0; row < rows - 1; row++) {
      const [a, b] = [i * rows + row, next * rows + row];
      // This order turns the faces upward for an edge that runs from +x toward +z, as `courtBrink`
      // does. Run the other way, they would be culled from above.
      faces.push(a, b, a + 1, b, b + 1, a + 1);
    }
  });
  return new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('uv', new Float32BufferAttribute(uvs, 2))
    .setAttribute('color', new Float32BufferAttribute(colors, 4))
    .setIndex(faces);
}

interface CloudPaint {
  readonly sea: Texture;
  readonly veil: Texture;
  readonly random: () => number;
}

/** What they are painted with: one picture after the other, and where the clouds go on by chance. */
export function* paintClouds(): Generator<void, CloudPaint> {
  // All draws come from this one source, so the order of painting, and of `heads` after it,
  // decides the picture.
  const random = seededRandom(31);
  const sea = yield* seaTexture(random);
  yield;
  const veil = veilTexture(random);
  yield;
  return { sea, veil, random };
}

export class CloudSea {
  readonly group = new Group();
  private readonly sea;
  private readonly veil;
  private readonly puffs: Points<BufferGeometry, PointsMaterial> | null;

  constructor(brink: readonly Brink[], { sea, veil, random }: CloudPaint) {
    sea.repeat.setScalar(SIDE / TILE.sea);
    this.sea = new Mesh(new PlaneGeometry(SIDE, SIDE).rotateX(-RIGHT_ANGLE), new MeshBasicMaterial({ map: sea }));
    this.sea.position.y = SEA_Y;
    const thin = { transparent: true, depthWrite: false, vertexColors: true } as const;
    this.veil = new Mesh(veilShape(brink), new MeshBasicMaterial({ ...thin, map: veil }));
    this.puffs = getLowGfx() ? null : heads(brink, random);
    this.group.add(this.sea, this.veil);
    if (this.puffs) this.group.add(this.puffs);
  }

  drift(dt: number): void {
    const { sea, veil } = this;
    // Metres become shares of a tile: 0.35 / 130 a second, so the sea repeats after about 371
    // seconds.
    if (sea.material.map) sea.material.map.offset.x += (WIND.sea * dt) / TILE.sea;
    if (veil.material.map) veil.material.map.offset.x += (WIND.veil * dt) / TILE.veil;
  }

  dispose(): void {
    for (const part of [this.sea, this.veil, this.puffs]) {
      part?.material.map?.dispose();
      part?.material.dispose();
      part?.geometry.dispose();
    }
  }
}

function heads(brink: readonly Brink[], random: () => number): Points<BufferGeometry, PointsMaterial> {
  const places: number[] = [];
  for (let i = 0; i < PUFFS; i++) {
    const { x, z, nx, nz } = brink[Math.floor(brink.length * random())] ?? { x: 0, z: 0, nx: 1, nz: 0 };
    // Squaring crowds the heads toward the rock: half of them lie within 17 + 60 * 0.25 = 32
    // metres of the edge.
    const out = 17 + 60 * random() ** 2;
    places.push(x + nx * out, SEA_Y + 1 + 2.5 * random(), z + nz * out);
  }
  // And before the feet of the peaks.
  for (const [bearing, away, s] of PEAKS) {
    for (const aside of [-1.1, -0.4, 0.4, 1.1]) {
      // `aside` counts in sizes of the peak; divided by the distance it becomes an angle. For size
      // 9 at 92 metres, 1.1 is 9.9 metres sideways.
      const angle = 2 * Math.PI * bearing + (aside * s) / away;
      // The inner two stand further forward than the outer two: 82.6 against 85.2 metres for that
      // same peak.
      const near = away - s * (1.2 - 0.4 * Math.abs(aside));
      places.push(near * Math.cos(angle), SEA_Y + 2 + 2 * random(), near * Math.sin(angle));
    }
  }
  const geometry = new BufferGeometry().setAttribute('position', new Float32BufferAttribute(places, 3));
  const look = { map: puffSprite(random), size: 30, transparent: true, opacity: 0.62, depthWrite: false } as const;
  return new Points(geometry, new PointsMaterial(look));
}
