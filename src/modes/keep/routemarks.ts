/*
 * Draws flat marks a little above the keep's ground: a highlight for one zone, and bands of arrows
 * along the ways to gates. `select` and `routes` each remember a key of what they last showed and
 * rebuild geometry only when it differs. Each mesh under `root` owns its geometry but borrows its
 * material. `update` animates the marks through the shared texture and the highlight's opacity,
 * without touching a mesh.
 */
import {
  BufferGeometry,
  CanvasTexture,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
  RepeatWrapping,
  RingGeometry,
} from 'three';
import type { RouteKind } from '../../windows/keep/panel';
import { approach, type KeepZoneMark, zoneMark } from './spots';
import { groundY } from './walk';
import type { KeepWorld } from './world';

/** What the keep panel marks on the ground: the chosen zone, and the ways to the gates. */

export interface KeepRoute {
  /** Outer gate. */
  readonly g: number;
  readonly c: RouteKind;
}

const HEIGHT = 0.45;
const WIDTH = 5;
/**
 * Length of way that one tile of the texture covers; a tile holds two arrows, so they stand 4.5
 * apart.
 */
const REPEAT = 9;
const SEGMENTS = 96;
const CHOSEN = 0xffd36a;
const COLORS: Readonly<Record<RouteKind, number>> = { on: CHOSEN, my: 0xffa23a, plan: 0x58b4ff, foe: 0xff5a46 };

function arrows(): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = 64;
  canvas.height = 32;
  const g = canvas.getContext('2d');
  if (g) {
    g.fillStyle = 'rgba(255,255,255,0.4)';
    g.fillRect(0, 10, 64, 12);
    g.lineWidth = 3;
    g.lineJoin = 'round';
    g.strokeStyle = 'rgba(0,0,0,0.55)';
    g.fillStyle = '#fff';
    for (const x of [6, 38]) {
      g.beginPath();
      g.moveTo(x, 4);
      g.lineTo(x + 17, 16);
      g.lineTo(x, 28);
      g.lineTo(x + 7, 16);
      g.closePath();
      g.stroke();
      g.fill();
    }
  }
  const texture = new CanvasTexture(canvas);
  // Needed because `band` lets u grow past 1 along the way, and `update` shifts it further.
  texture.wrapS = RepeatWrapping;
  return texture;
}

/** A band along points, flat on the ground. */
function band(
  points: readonly (readonly [x: number, z: number])[],
  width: number,
  heightAt: (x: number, z: number) => number,
): BufferGeometry {
  const position: number[] = [];
  const uv: number[] = [];
  const index: number[] = [];
  let way = 0;
  points.forEach(([x, z], i) => {
    const [px, pz] = points[i - 1] ?? [x, z];
    const [qx, qz] = points[i + 1] ?? [x, z];
    // The direction at a point runs from its neighbour before to the one after; an end uses itself
    // in place of the missing one. Where both coincide, the 1 avoids a division by zero.
    const length = Math.hypot(qx - px, qz - pz) || 1;
    // Half the width, square to the direction: heading along +x with width 5 gives (0, 2.5), so
    // the two edges lie at z + 2.5 and z - 2.5.
    const [sx, sz] = [(-(qz - pz) / length) * (width / 2), ((qx - px) / length) * (width / 2)];
    way += Math.hypot(x - px, z - pz);
    const y = heightAt(x, z) + HEIGHT;
    position.push(x + sx, y, z + sz, x - sx, y, z - sz);
    uv.push(way / REPEAT, 1, way / REPEAT, 0);
    // Each point adds two vertices, and two triangles join them to the pair before: for i = 1
    // these are 0, 1, 2 and 2, 1, 3.
    if (i > 0) index.push(2 * i - 2, 2 * i - 1, 2 * i, 2 * i, 2 * i - 1, 2 * i + 1);
  });
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(position, 3));
  geometry.setAttribute('uv', new Float32BufferAttribute(uv, 2));
  return geometry.setIndex(index);
}

/**
 * Without a depth test walls don't hide the marks, so `renderOrder` decides what lies on top: the
 * chosen zone (4) over the routes (3).
 */
const overAll = { transparent: true, depthTest: false, depthWrite: false, side: DoubleSide } as const;

export class KeepRouteMarks {
  readonly root = new Group();
  private readonly selMat = new MeshBasicMaterial({ color: CHOSEN, ...overAll });
  private sel: Mesh | null = null;
  private selKey: number | null = null;
  private rts: Mesh[] = [];
  private rtKey = '';
  private readonly tex = arrows();
  private readonly mats = new Map<RouteKind, MeshBasicMaterial>();

  constructor(private readonly world: KeepWorld) {}

  select(zone: number | null): void {
    if (zone === this.selKey) return;
    this.selKey = zone;
    this.drop(this.sel);
    const mark = zone === null ? null : zoneMark(this.world, zone);
    this.sel = mark && new Mesh(this.shapeOf(mark), this.selMat);
    if (!this.sel) return;
    this.sel.renderOrder = 4;
    this.root.add(this.sel);
  }

  private shapeOf(mark: KeepZoneMark): BufferGeometry {
    if (mark.kind === 'dot') {
      // The ring is made upright, so it is laid flat first; turning it after the shift would swing
      // its place around the origin too.
      const ring = new RingGeometry(mark.r - 1, mark.r, 40).rotateX(-Math.PI / 2);
      return ring.translate(mark.x, mark.y + HEIGHT, mark.z);
    }
    // One point more than there are segments: the last angle is a full turn, which closes the
    // loop.
    const points = Array.from({ length: SEGMENTS + 1 }, (_, i) =>
      this.world.ring(mark.f, (2 * Math.PI * i) / SEGMENTS),
    );
    return band(points, 1.6, (x, z) => Math.max(0, groundY(this.world, x, z, 0)));
  }

  routes(list: readonly KeepRoute[]): void {
    // Order counts, as in "3my,5foe". An empty list gives the initial key '', so it does nothing
    // at first and later clears the routes.
    const key = list.map(({ g, c }) => `${g}${c}`).join();
    if (key === this.rtKey) return;
    this.rtKey = key;
    for (const mesh of this.rts) this.drop(mesh);
    this.rts = list.flatMap(({ g, c }) => {
      const way = approach(this.world, g);
      if (way.length < 2) return [];
      const mesh = new Mesh(
        band(way, WIDTH, () => 0),
        this.paint(c),
      );
      mesh.renderOrder = 3;
      this.root.add(mesh);
      return [mesh];
    });
  }

  private paint(kind: RouteKind): MeshBasicMaterial {
    // One material for each kind, made when first needed and kept for later routes until
    // `dispose`.
    let material = this.mats.get(kind);
    if (!material) {
      const opacity = kind === 'on' ? 1 : 0.9;
      material = new MeshBasicMaterial({ color: COLORS[kind], map: this.tex, opacity, ...overAll });
      this.mats.set(kind, material);
    }
    return material;
  }

  /** The arrows flow toward the gates, the chosen zone pulses. */
  update(seconds: number): void {
    // A falling offset carries the arrows toward the later points of a way. The remainder keeps
    // the number small, and a jump by a whole tile can't be seen.
    this.tex.offset.x = -((0.9 * seconds) % 1);
    this.selMat.opacity = 0.5 + 0.22 * Math.sin(3.4 * seconds);
  }

  /**
   * Frees the geometry only, since other meshes may still use the material.
   */
  private drop(mesh: Mesh | null): void {
    mesh?.removeFromParent();
    mesh?.geometry.dispose();
  }

  dispose(): void {
    for (const mesh of [this.sel, ...this.rts]) this.drop(mesh);
    for (const material of [this.selMat, ...this.mats.values()]) material.dispose();
    this.tex.dispose();
  }
}
