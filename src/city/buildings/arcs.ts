/*
 * Keeps a fixed number of short-lived lightning arcs in a single mesh. spawn takes a free place
 * and writes the arc's shape there once; update, called with the seconds passed, ages all arcs,
 * may start a new one and rewrites the colours, which fade and flicker. Each place owns the same
 * stretch of both buffers. Dead arcs between living ones are still drawn, but in black, which adds
 * no light.
 */
import { BufferAttribute, BufferGeometry, DoubleSide, Mesh, Vector3 } from 'three';
import { spread } from '../../art/combat/kit';
import { PORTAL_FRAME, RING_FACE, ringPointAt } from '../../art/models/buildings/portalframe';
import type { Point3 } from '../../art/models/kit';
import { toVec3 } from '../../art/models/kit';
import { between, either, glowMaterial, noPick, portalFloorY } from './kit';

/** Thin lightning that crackles along the ring, into the portal and over the floor. */

const ARC_POINTS = 9;
/** A core and a halo, each of two sheets that cross. */
const SHEET_VERTICES = 6 * ARC_POINTS;
/**
 * Nine pieces of 6 vertices make 54 a sheet, so an arc has 216: the core's two sheets from 0, the
 * halo's two from 108.
 */
const ARC_VERTICES = 4 * SHEET_VERTICES;
/** How much wider than the core its halo is. */
const HALO = 4;
const ARC_COLOURS: readonly Point3[] = [[0.62, 0.36, 1], [0.8, 0.55, 1], [0.45, 0.5, 1]]; // biome-ignore format: three violets
const ARC_SIDE_AXIS = new Vector3(1, 0, 0);
const ARC_FLOOR_AXIS = new Vector3(0, 1, 0);

const { px, r, R, floor } = PORTAL_FRAME;

/** Along the rim, toward the centre, from a crystal, over the floor. */
type ArcKind = 0 | 1 | 2 | 3;

/** It keeps its shape for the moment that it lives, and flickers. */
interface Arc {
  /** Seconds left; from 0 on its place in the mesh is free. */
  life: number;
  /**
   * The life it began with, so that life / max falls from 1 to 0. It starts at 1 because a place
   * that was never used may be painted too, and that must not divide by 0.
   */
  max: number;
  c: Point3;
}

export class PortalArcs {
  readonly mesh: Mesh;
  /**
   * May change while it runs. When lowered, arcs beyond it live out their time and aren't
   * replaced; raised above the first value it brings no more arcs, as places and buffers are laid
   * out once.
   */
  cap: number;
  private readonly arcs: readonly Arc[];
  private readonly position: BufferAttribute;
  private readonly color: BufferAttribute;
  private readonly geometry = new BufferGeometry();
  private readonly along = new Vector3();
  private readonly across = new Vector3();
  private readonly up = new Vector3();

  constructor(
    cap: number,
    private readonly crystals: readonly number[],
    private readonly onFloor: boolean,
  ) {
    this.cap = cap;
    this.arcs = Array.from({ length: cap }, () => ({ life: 0, max: 1, c: [1, 1, 1] }));
    const room = cap * ARC_VERTICES * 3;
    this.position = new BufferAttribute(new Float32Array(room), 3);
    this.color = new BufferAttribute(new Float32Array(room), 3);
    this.geometry.setAttribute('position', this.position);
    this.geometry.setAttribute('color', this.color);
    this.geometry.setDrawRange(0, 0);
    this.mesh = noPick(new Mesh(this.geometry, glowMaterial({ vertexColors: true, side: DoubleSide })));
    // The shapes change all the time, while three.js computes a bounding sphere once and keeps it:
    // by that the arcs could vanish while in view.
    this.mesh.frustumCulled = false;
  }

  /**
   * Takes the lowest free place, which keeps the drawn range short. When none is free, or only one
   * beyond the cap, nothing happens.
   */
  spawn(kind: ArcKind = this.anyKind()): void {
    const place = this.arcs.findIndex(({ life }) => life <= 0);
    const arc = this.arcs[place];
    if (!arc || place >= this.cap) return;
    arc.life = arc.max = between(0.07, 0.23);
    arc.c = ARC_COLOURS[Math.floor(Math.random() * ARC_COLOURS.length)] ?? [1, 1, 1];
    const face = Math.random() < 0.72 ? 1 : -1;
    this.lay(place, kind === 0 ? rimArc(face) : this.boltArc(kind, face), between(0.022, 0.042));
  }

  update(dt: number, pulse: number): void {
    const { arcs, cap } = this;
    let alive = 0;
    // Every arc ages in this very test, and those still alive are counted on the way.
    for (const arc of arcs) if ((arc.life -= dt) > 0) alive++;
    // With a cap of 20 a pulse of 0 wants 9 arcs, and one of 0.55 all 20.
    const wanted = Math.min(cap, Math.round(0.45 * cap + pulse * cap));
    // At most one arc a call. The chance grows with dt, so the rate hardly depends on the frame
    // rate: without a pulse about 22 tries a second succeed, or 0.37 a frame at 60 frames.
    if (alive < wanted && Math.random() < dt * (22 + 40 * pulse)) this.spawn();
    // One past the last living place: beyond it nothing needs painting or drawing.
    let end = 0;
    arcs.forEach((arc, place) => {
      if (arc.life > 0) end = place + 1;
    });
    for (let place = 0; place < end; place++) this.paint(place);
    this.geometry.setDrawRange(0, end * ARC_VERTICES);
    // Ranges pile up unless cleared. They count single numbers and not vertices, hence the 3.
    this.color.clearUpdateRanges();
    this.color.addUpdateRange(0, 3 * end * ARC_VERTICES);
    this.color.needsUpdate = true;
  }

  dispose(): void {
    this.geometry.dispose();
    (this.mesh.material as ReturnType<typeof glowMaterial>).dispose();
  }

  /**
   * The second roll happens only after the first has failed: 45% run along the rim, about 25%
   * toward the centre, and the remaining 30% start at crystals, or split evenly with the floor
   * where that is allowed.
   */
  private anyKind(): ArcKind {
    if (Math.random() < 0.45) return 0;
    if (Math.random() < 0.45) return 1;
    return this.onFloor && Math.random() < 0.5 ? 3 : 2;
  }

  private boltArc(kind: 1 | 2 | 3, face: number): Vector3[] {
    const [from, to] = this.ends(kind, face);
    const line = to.clone().sub(from);
    // Long bolts stray farther, up to a limit: 0.22 for a length of 1, and 0.3 from about 1.36 on.
    const push = Math.min(0.3, 0.22 * line.length());
    // At right angles to the bolt; over the floor the upright axis keeps this direction level.
    const aside = line
      .clone()
      .cross(kind === 3 ? ARC_FLOOR_AXIS : ARC_SIDE_AXIS)
      .normalize();
    return Array.from({ length: ARC_POINTS + 1 }, (_, i) => {
      const share = i / ARC_POINTS;
      // 0 at both ends and 1 in the middle, so the bolt stays fixed where it starts and lands.
      const bow = Math.sin(Math.PI * share);
      const point = from
        .clone()
        .addScaledVector(line, share)
        .addScaledVector(aside, bow * spread(push));
      // First raised to just above the floor, then lifted by up to 0.08 midway, so the sideways
      // jitter can't sink it.
      if (kind === 3) point.y = Math.max(point.y, portalFloorY(point.x) + 0.02) + 0.08 * bow;
      return point;
    });
  }

  private ends(kind: 1 | 2 | 3, face: number): [Vector3, Vector3] {
    if (kind === 1) {
      const angle = spread(2.4);
      const x = px + 0.07 * face;
      return [
        toVec3(ringPointAt(angle, r - 0.04, x)),
        toVec3(ringPointAt(angle + spread(0.45), r * between(0.35, 0.75), x)),
      ];
    }
    if (kind === 2) {
      // Without crystals the index finds nothing and the angle falls back to 0.
      const angle = this.crystals[Math.floor(Math.random() * this.crystals.length)] ?? 0;
      return [
        toVec3(ringPointAt(angle + spread(0.25), r + 0.1, px + face * RING_FACE)),
        toVec3(ringPointAt(angle, R + 0.42, px + 0.1 * face)),
      ];
    }
    const start = toVec3(ringPointAt(either() * between(2.2, 2.45), r, px + 0.25 * face)).setY(floor + 0.05);
    // Reaches 0.6 to 2.8 out on one side, but only 0.6 to 2.0 on the other.
    const x = px + face * (0.6 + Math.random() * (face > 0 ? 2.2 : 1.4));
    const edge = x > 1.5 ? 1.1 : 2.1;
    // Drawn toward the side where it starts, then kept within the edge: at x = 2 a value of 1.8
    // becomes 1.1.
    const z = Math.min(edge, Math.max(-edge, 0.6 * start.z + spread(1.3)));
    return [start, new Vector3(x, portalFloorY(x) + 0.03, z)];
  }

  /** Writes the shape of an arc, thickest in its middle. */
  private lay(place: number, points: readonly Vector3[], width: number): void {
    const { along, across, up } = this;
    // From 0.9 of the width at the ends to nearly 1.4 in the middle. Neighbouring pieces share the
    // value at their joint, so no step shows.
    const wide = (i: number) => width * (1.4 - Math.abs(i / ARC_POINTS - 0.5));
    for (let i = 0; i < ARC_POINTS; i++) {
      const [from, to] = [points[i], points[i + 1]];
      if (!from || !to) continue;
      along.copy(to).sub(from);
      across.copy(along).cross(ARC_SIDE_AXIS);
      // A piece that runs along the x axis has no usable cross product with it, and normalizing
      // that would give no direction.
      if (across.lengthSq() < 1e-6) across.copy(along).cross(ARC_FLOOR_AXIS);
      across.normalize();
      // The second sheet stands at right angles to the first, so the arc keeps some breadth from
      // wherever it is seen.
      up.copy(along).cross(across).normalize();
      [across, up].forEach((side, sheet) => {
        // Place 2, second sheet, piece 3: 432 + 54 + 18 = 504. The halo's piece lies 108 further
        // on.
        const at = place * ARC_VERTICES + sheet * SHEET_VERTICES + 6 * i;
        this.quad(at, from, to, side, wide(i), wide(i + 1));
        this.quad(at + 2 * SHEET_VERTICES, from, to, side, HALO * wide(i), HALO * wide(i + 1));
      });
    }
    this.position.needsUpdate = true;
  }

  /**
   * Two triangles without an index, so two corners are written twice. The widths are measured from
   * the middle line to either side.
   */
  private quad(at: number, from: Vector3, to: Vector3, side: Vector3, w0: number, w1: number): void {
    const vertex = (i: number, end: Vector3, out: number): void => {
      this.position.setXYZ(at + i, end.x + side.x * out, end.y + side.y * out, end.z + side.z * out);
    };
    vertex(0, from, -w0);
    vertex(1, from, w0);
    vertex(2, to, w1);
    vertex(3, from, -w0);
    vertex(4, to, w1);
    vertex(5, to, -w1);
  }

  /** Its light adds to what lies behind it: black is nothing. */
  private paint(place: number): void {
    const arc = this.arcs[place];
    if (!arc) return;
    const { life, max, c } = arc;
    // Fades with the life left, and flickers between 0.55 and 1 at each call. A fresh arc reaches
    // 1.25 at most, one at half its life 0.625.
    const k = (Math.max(0, life) / max) * (0.55 + 0.45 * Math.random()) * 1.25;
    const first = place * ARC_VERTICES;
    // The core is mixed toward white with full blue, while the halo below keeps the pure colour at
    // 0.28 of the strength.
    this.fill(first, (0.55 + 0.45 * c[0]) * k, (0.5 + 0.5 * c[1]) * k, k);
    this.fill(first + 2 * SHEET_VERTICES, 0.28 * k * c[0], 0.28 * k * c[1], 0.28 * k * c[2]);
  }

  /** Both sheets of a core, or of a halo. */
  private fill(first: number, red: number, green: number, blue: number): void {
    // Writes past the attribute's own setters; update flags the buffer once after all arcs are
    // painted.
    const { array } = this.color;
    for (let i = 3 * first; i < 3 * (first + 2 * SHEET_VERTICES); i += 3) {
      array[i] = red;
      array[i + 1] = green;
      array[i + 2] = blue;
    }
  }
}

/** A bow along the inner edge that stands off the face in its middle. */
function rimArc(face: number): Vector3[] {
  const from = spread(2.4);
  const sweep = either() * between(0.35, 1.15);
  return Array.from({ length: ARC_POINTS + 1 }, (_, i) => {
    const share = i / ARC_POINTS;
    const bow = Math.sin(Math.PI * share);
    // Stands off by 0.03 to 0.13 at the ends and by 0.13 to 0.55 in the middle.
    const x = px + face * (0.1 + 0.32 * Math.random()) * (0.3 + bow);
    const [, y, z] = ringPointAt(from + sweep * share, r - 0.05 - 0.14 * Math.random() * bow);
    return new Vector3(x, Math.max(y, floor + 0.02), z);
  });
}
