import {
  BufferGeometry,
  DataTexture,
  Float32BufferAttribute,
  LinearMipmapLinearFilter,
  Mesh,
  MeshLambertMaterial,
  NearestFilter,
  SRGBColorSpace,
} from 'three';
import { FACE_HEIGHT, FACE_WIDTH, muralWear, newFaceImage, paintMuralImage } from '../../art/drawing/muralface';
import { CITY_RADII } from '../../core/map/layout';
import { clamp, DEGREE } from '../../core/math';
import { faceKey, isEmptyFace, MURAL_PANELS, type MuralFrame, openPanels } from '../../core/mural';
import type { MuralSpot, MuralWallView, WallSegment } from '../types';
import { MURAL_H, MURAL_LIFT, MURAL_SPAN, MURAL_SPOTS, MURAL_Y, muralLookSpot, wrapDeg } from './spots';

/** The pictures on the city wall: one texture and one mesh carry them all. */

const WALL_HALF = 0.5;
const HALF_SPAN = MURAL_SPAN / 2;
/** Shorter pieces of a panel, in degrees, can't be seen. */
const SLIVER = 0.001;
/** How dark a panel gets on a wall that is all but gone. */
const RUIN_SHADE = 0.45;

/** Half of the ring never sees the sun; its pictures keep this much of their colours. */
const IN_THE_SHADE = 0.3;

/** Each panel has a row of the texture: its inner face to the left, its outer face to the right. */
const ATLAS_WIDTH = 2 * FACE_WIDTH;
const ATLAS_HEIGHT = MURAL_PANELS * FACE_HEIGHT;

interface MuralFace {
  readonly px: Uint8Array | null;
  readonly fr: MuralFrame;
  /** It is being painted now. */
  readonly guide: boolean;
}

const wearOf = (health: number): number => 1 - clamp(health, 0, 1);

/** What the panels' quads are made of. */
class Quads {
  readonly positions: number[] = [];
  readonly normals: number[] = [];
  readonly uvs: number[] = [];
  readonly colors: number[] = [];
  readonly index: number[] = [];

  /** A flat upright piece from `from` to `to`, seen from the side that `normal` points to; `from` lies to the left. */
  add(
    [from, to]: readonly [readonly [x: number, z: number, u: number], readonly [x: number, z: number, u: number]],
    [y0, y1]: readonly [number, number],
    [v0, v1]: readonly [number, number],
    [nx, nz]: readonly [number, number],
    grey: number,
  ): void {
    const first = this.positions.length / 3;
    for (const [x, z, u] of [from, to]) {
      this.positions.push(x, y0, z, x, y1, z);
      this.uvs.push(u, v0, u, v1);
    }
    for (let i = 0; i < 4; i++) {
      this.normals.push(nx, 0, nz);
      this.colors.push(grey, grey, grey);
    }
    this.index.push(first, first + 2, first + 1, first + 1, first + 2, first + 3);
  }

  geometry(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute(this.positions, 3));
    geometry.setAttribute('normal', new Float32BufferAttribute(this.normals, 3));
    geometry.setAttribute('uv', new Float32BufferAttribute(this.uvs, 2));
    geometry.setAttribute('color', new Float32BufferAttribute(this.colors, 3));
    geometry.setIndex(this.index);
    return geometry;
  }
}

export class MuralWall implements MuralWallView {
  readonly mesh: Mesh<BufferGeometry, MeshLambertMaterial>;
  private readonly texels = new Uint8Array(4 * ATLAS_WIDTH * ATLAS_HEIGHT);
  private readonly texture = new DataTexture(this.texels, ATLAS_WIDTH, ATLAS_HEIGHT);
  private readonly image = newFaceImage();
  private readonly faces = new Map<number, MuralFace>();
  private readonly wear = new Float32Array(MURAL_PANELS);
  /** Panels of which at least a piece hangs on the wall. */
  private readonly drawn = new Set<number>();
  private readonly looks: readonly (MuralSpot | null)[];
  private on = true;
  private outer = 0;

  constructor(private readonly world: 0 | 1) {
    const { texture } = this;
    texture.colorSpace = SRGBColorSpace;
    texture.magFilter = NearestFilter;
    texture.minFilter = LinearMipmapLinearFilter;
    texture.generateMipmaps = true;
    texture.anisotropy = 4;
    texture.needsUpdate = true;
    const material = new MeshLambertMaterial({
      map: texture,
      emissiveMap: texture,
      emissive: 0xffffff,
      emissiveIntensity: IN_THE_SHADE,
      alphaTest: 0.5,
      vertexColors: true,
      polygonOffset: true,
      polygonOffsetFactor: -2,
      polygonOffsetUnits: -2,
    });
    this.mesh = new Mesh(new BufferGeometry(), material);
    this.mesh.receiveShadow = true;
    this.mesh.visible = false;
    this.mesh.userData.pick = { kind: 'wall', id: 0 };
    this.looks = MURAL_SPOTS[world].map((_, panel) => muralLookSpot(world, panel));
  }

  // Pictures

  setFace(key: number, px: Uint8Array | null, fr: MuralFrame, guide = false): void {
    this.faces.set(key, { px, fr, guide });
    this.paint(key);
    if (key & 1) {
      const bit = 1 << (key >> 1);
      this.outer = guide || this.has(key) ? this.outer | bit : this.outer & ~bit;
    }
  }

  /** There is something to see on the face. */
  has(key: number): boolean {
    const face = this.faces.get(key);
    return face !== undefined && (face.fr !== '' || (face.px !== null && !isEmptyFace(face.px)));
  }

  clear(): void {
    this.faces.clear();
    this.outer = 0;
    this.texels.fill(0);
    this.texture.needsUpdate = true;
  }

  private paint(key: number): void {
    const face = this.faces.get(key);
    if (!face) return;
    const { px, fr, guide } = face;
    const image = paintMuralImage(px, fr, guide, this.image);
    const panel = key >> 1;
    if (!guide) muralWear(image, key, this.wear[panel] ?? 0);
    const row = 4 * FACE_WIDTH;
    for (let y = 0; y < FACE_HEIGHT; y++) {
      const at = 4 * ((panel * FACE_HEIGHT + y) * ATLAS_WIDTH + (key & 1) * FACE_WIDTH);
      this.texels.set(image.subarray(y * row, (y + 1) * row), at);
    }
    this.texture.needsUpdate = true;
  }

  // On the wall

  build(
    segments: readonly WallSegment[],
    level: number,
    height: number,
    states: readonly number[],
    fractions: readonly number[],
    share: number,
  ): void {
    const quads = new Quads();
    const wear = new Float32Array(MURAL_PANELS);
    this.drawn.clear();
    for (let panel = 0; panel < openPanels(level); panel++) {
      const centre = MURAL_SPOTS[this.world][panel] ?? 0;
      for (const segment of segments) {
        if (this.world === 1 && (states[segment.k] ?? 0) >= 2) continue;
        const from = Math.max(-HALF_SPAN, wrapDeg(segment.a0 - centre));
        const to = Math.min(HALF_SPAN, wrapDeg(segment.a1 - centre));
        if (to - from < SLIVER) continue;
        const health = this.world === 1 ? (fractions[segment.k] ?? 1) : share;
        wear[panel] = Math.max(wear[panel] ?? 0, wearOf(health));
        this.drawn.add(panel);
        for (const face of [0, 1] as const) hang(quads, { panel, face, centre }, segment, [from, to], height, health);
      }
    }
    this.mesh.geometry.dispose();
    this.mesh.geometry = quads.geometry();
    wear.forEach((now, panel) => {
      if (now === this.wear[panel]) return;
      this.wear[panel] = now;
      for (const face of [0, 1]) this.paint(faceKey(panel, face));
    });
    this.show(this.on);
  }

  show(on: boolean): void {
    this.on = on;
    this.mesh.visible = on && this.drawn.size > 0;
  }

  get outside(): number {
    return this.on ? this.outer : 0;
  }

  get lookSpots(): MuralSpot[] {
    if (!this.on) return [];
    return this.looks.flatMap((spot, panel) =>
      spot && this.drawn.has(panel) && this.has(faceKey(panel, 0)) ? [spot] : [],
    );
  }
}

/** Lays what a wall piece carries of a panel flat on the piece. `span` is in degrees from the panel's middle. */
function hang(
  quads: Quads,
  { panel, face, centre }: { panel: number; face: 0 | 1; centre: number },
  { a0, a1 }: WallSegment,
  span: readonly [number, number],
  height: number,
  health: number,
): void {
  const side = face ? 1 : -1;
  const distance = CITY_RADII.wallR + side * (WALL_HALF + MURAL_LIFT);
  const middle = ((a0 + a1) / 2) * DEGREE;
  const end = (t: number): [number, number, number] => {
    const a = (centre + t) * DEGREE;
    const r = distance / Math.cos(a - middle);
    // From outside the picture runs the other way round.
    const along = face ? HALF_SPAN - t : t + HALF_SPAN;
    return [r * Math.cos(a), r * Math.sin(a), (face + along / MURAL_SPAN) / 2];
  };
  const ends = [end(span[0]), end(span[1])] as const;
  quads.add(
    face ? [ends[1], ends[0]] : ends,
    [MURAL_Y * height - MURAL_H / 2, MURAL_Y * height + MURAL_H / 2],
    // The texture's first row is a picture's top.
    [((panel + 1) * FACE_HEIGHT) / ATLAS_HEIGHT, (panel * FACE_HEIGHT) / ATLAS_HEIGHT],
    [side * Math.cos(middle), side * Math.sin(middle)],
    1 - RUIN_SHADE * (1 - health),
  );
}
