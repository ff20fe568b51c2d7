import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  DoubleSide,
  DynamicDrawUsage,
  Group,
  Mesh,
  MeshBasicMaterial,
} from 'three';
import { RIGHT_ANGLE } from '../../../art/models/kit';

/** Light that follows a blade: crescents that open along its path, and a short ribbon behind its edge. */

const glow = (): MeshBasicMaterial =>
  new MeshBasicMaterial({
    vertexColors: true,
    transparent: true,
    blending: AdditiveBlending,
    side: DoubleSide,
    depthWrite: false,
    fog: false,
  });

/** One for all trails of a view; the view disposes it. */
export const trailMaterial = glow;

/** A strip of quads over pairs of vertices: positions and colours are filled in later. */
function strip(pairs: number, dynamic: boolean): BufferGeometry {
  const geometry = new BufferGeometry();
  for (const name of ['position', 'color']) {
    const attribute = new BufferAttribute(new Float32Array(pairs * 6), 3);
    if (dynamic || name === 'color') attribute.setUsage(DynamicDrawUsage);
    geometry.setAttribute(name, attribute);
  }
  const index: number[] = [];
  for (let i = 0; i + 1 < pairs; i++) {
    const a = 2 * i;
    index.push(a, a + 2, a + 1, a + 1, a + 2, a + 3);
  }
  geometry.setIndex(index);
  return geometry;
}

const ARCS = 20;
const SEGMENTS = 18;

interface Arc {
  /** Turned about the vertical; inside it one tilted about its own x axis. */
  readonly g: Group;
  readonly p: Group;
  readonly m: Mesh<BufferGeometry>;
  t: number;
  /** Seconds in which it opens, and in which it is gone. */
  sweep: number;
  life: number;
  on: boolean;
  readonly col: Color;
}

export class SlashArcs {
  readonly group = new Group();
  private readonly material = glow();
  private readonly arcs: readonly Arc[];

  constructor() {
    this.arcs = Array.from({ length: ARCS }, () => {
      const m = new Mesh(strip(SEGMENTS + 1, false), this.material);
      m.frustumCulled = false;
      m.renderOrder = 8;
      const p = new Group().add(m);
      const g = new Group().add(p);
      g.visible = false;
      this.group.add(g);
      return { g, p, m, t: 0, sweep: 0.1, life: 0.2, on: false, col: new Color() };
    });
  }

  /** A crescent about (x, y, z) from one angle to another, `inner` of its radius wide. */
  arc(
    x: number,
    y: number,
    z: number,
    yaw: number,
    tilt: number,
    from: number,
    to: number,
    radius: number,
    colour: number,
    sweep: number,
    life: number,
    inner = 0.5,
  ): void {
    const arc = this.next();
    if (!arc) return;
    arc.on = true;
    arc.t = 0;
    arc.sweep = Math.max(0.02, sweep);
    arc.life = Math.max(arc.sweep + 0.05, life);
    arc.col.set(colour);
    arc.g.visible = true;
    arc.g.position.set(x, y, z);
    arc.g.rotation.y = yaw - RIGHT_ANGLE;
    arc.p.rotation.x = tilt;
    const position = arc.m.geometry.getAttribute('position');
    for (let i = 0; i <= SEGMENTS; i++) {
      const a = from + ((to - from) * i) / SEGMENTS;
      const cos = Math.cos(a) * radius;
      const sin = Math.sin(a) * radius;
      position.setXYZ(2 * i, cos * (1 - inner), sin * (1 - inner), 0);
      position.setXYZ(2 * i + 1, cos, sin, 0);
    }
    position.needsUpdate = true;
    paint(arc);
  }

  /** A flash across somebody who was hit. */
  impact(x: number, y: number, z: number, yaw: number, colour: number, heavy: boolean): void {
    const tilt = -1.1 + (Math.random() - 0.5) * 0.9;
    this.arc(x, y, z, yaw, tilt, -0.9, 0.9, heavy ? 1.5 : 1.05, colour, 0.05, 0.2, 0.32);
  }

  update(dt: number): void {
    for (const arc of this.arcs) {
      if (!arc.on) continue;
      arc.t += dt;
      if (arc.t < arc.life) paint(arc);
      else {
        arc.on = false;
        arc.g.visible = false;
      }
    }
  }

  dispose(): void {
    for (const { m } of this.arcs) m.geometry.dispose();
    this.material.dispose();
    this.group.clear();
  }

  /** A free one, else the one that is nearest to its end. */
  private next(): Arc | undefined {
    let choice: Arc | undefined;
    let gone = -1;
    for (const arc of this.arcs) {
      if (!arc.on) return arc;
      if (arc.t / arc.life <= gone) continue;
      gone = arc.t / arc.life;
      choice = arc;
    }
    return choice;
  }
}

function paint({ m, t, sweep, life, col }: Arc): void {
  const open = Math.min(1, t / sweep);
  const fade = t <= sweep ? 1 : Math.max(0, 1 - (t - sweep) / (life - sweep));
  const color = m.geometry.getAttribute('color');
  for (let i = 0; i <= SEGMENTS; i++) {
    // The edge that cuts shines, what lies behind it dims.
    const b = fade * (0.12 + 0.88 * Math.max(0, 1 - (open - i / SEGMENTS) * 1.3));
    color.setXYZ(2 * i, col.r * b * 0.2, col.g * b * 0.2, col.b * b * 0.2);
    color.setXYZ(2 * i + 1, col.r * b, col.g * b, col.b * b);
  }
  color.needsUpdate = true;
  m.geometry.setDrawRange(0, 6 * Math.max(1, Math.ceil(open * SEGMENTS)));
}

const SAMPLES = 14;
const SAMPLE_LIFE = 0.16;
/** Tip and base of a blade, and how old they are. */
const STRIDE = 7;
const AGE = 6;

export class WeaponTrail {
  readonly mesh: Mesh<BufferGeometry>;
  /** Newest first. */
  private readonly samples = new Float32Array(SAMPLES * STRIDE);
  private readonly colour = new Color();
  private count = 0;

  constructor(material: MeshBasicMaterial) {
    this.mesh = new Mesh(strip(SAMPLES, true), material);
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = 7;
    this.mesh.visible = false;
  }

  push(tipX: number, tipY: number, tipZ: number, baseX: number, baseY: number, baseZ: number, colour: number): void {
    const { samples } = this;
    this.colour.set(colour);
    samples.copyWithin(STRIDE, 0, (SAMPLES - 1) * STRIDE);
    samples[0] = tipX;
    samples[1] = tipY;
    samples[2] = tipZ;
    samples[3] = baseX;
    samples[4] = baseY;
    samples[5] = baseZ;
    samples[AGE] = 0;
    this.count = Math.min(SAMPLES, this.count + 1);
  }

  update(dt: number): void {
    const { samples, mesh, colour } = this;
    let young = 0;
    for (let i = 0; i < this.count; i++) {
      const at = i * STRIDE + AGE;
      samples[at] = (samples[at] ?? 0) + dt;
      if (young === i && (samples[at] ?? 0) < SAMPLE_LIFE) young++;
    }
    this.count = young;
    mesh.visible = young > 1;
    if (young < 2) return;
    const position = mesh.geometry.getAttribute('position');
    const color = mesh.geometry.getAttribute('color');
    for (let i = 0; i < young; i++) {
      const at = i * STRIDE;
      const b = (1 - (samples[at + AGE] ?? 0) / SAMPLE_LIFE) * (1 - (0.6 * i) / young);
      position.setXYZ(2 * i, samples[at] ?? 0, samples[at + 1] ?? 0, samples[at + 2] ?? 0);
      position.setXYZ(2 * i + 1, samples[at + 3] ?? 0, samples[at + 4] ?? 0, samples[at + 5] ?? 0);
      color.setXYZ(2 * i, colour.r * b, colour.g * b, colour.b * b);
      color.setXYZ(2 * i + 1, colour.r * b * 0.15, colour.g * b * 0.15, colour.b * b * 0.15);
    }
    position.needsUpdate = true;
    color.needsUpdate = true;
    mesh.geometry.setDrawRange(0, 6 * (young - 1));
  }

  /** Forgets the blade at once, for a figure that is used again. */
  clear(): void {
    this.count = 0;
    this.mesh.visible = false;
  }

  /** The material belongs to the view. */
  dispose(): void {
    this.mesh.geometry.dispose();
  }
}
