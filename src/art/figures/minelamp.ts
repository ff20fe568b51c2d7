/*
 * Builds lamps for a digging figure's head and for a machine's hull, and points their light. Both
 * wearers own a LampLight, which eases its beam toward a target and answers the distance at which
 * the light lands; the wearer then lays the pool there. The beam hangs on the lamp itself, while
 * the pool gets no parent here and has to be added by whoever owns the lamp. Geometries, the
 * beam's material and the pool's texture are shared between lamps, but the pool's material belongs
 * to one lamp, since its opacity changes with the aim.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CanvasTexture,
  CylinderGeometry,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  SphereGeometry,
  TorusGeometry,
} from 'three';
import { coloredMesh, cylinderPrim, joinParts, meshCache, RIGHT_ANGLE } from '../models/kit';
import type { BodyKind } from './knock';

/** Lamps for the dark of the Depths: a beam, and the pool of light where it meets the ground. */

const POOL_TEXELS = 128;
/**
 * Alpha reaches 0 at the rim, and the canvas corners beyond it take that last stop, so the square
 * plane shows no edges.
 */
const POOL_STOPS = [
  [0, 'rgba(255,255,255,1)'],
  [0.25, 'rgba(255,250,235,0.75)'],
  [0.6, 'rgba(255,235,200,0.25)'],
  [1, 'rgba(255,230,190,0)'],
] as const;

/**
 * Drawn at the first request and shared from then on; disposing of one lamp leaves it alone.
 */
let poolTexture: CanvasTexture | undefined;

/** A soft round light. */
export function lampPoolTexture(): CanvasTexture {
  if (poolTexture) return poolTexture;
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = POOL_TEXELS;
  const pen = canvas.getContext('2d');
  const middle = POOL_TEXELS / 2;
  // Without a 2D context the canvas stays blank, yet the texture is still made and kept.
  if (pen) {
    const light = pen.createRadialGradient(middle, middle, 0, middle, middle, middle);
    for (const [at, color] of POOL_STOPS) light.addColorStop(at, color);
    pen.fillStyle = light;
    pen.fillRect(0, 0, POOL_TEXELS, POOL_TEXELS);
  }
  poolTexture = new CanvasTexture(canvas);
  return poolTexture;
}

const BEAM_LIGHT = 0xffe2a8;
/**
 * Light adds to what is behind it and writes no depth, so overlapping beams don't cut each other
 * out.
 */
const glow = { transparent: true, depthWrite: false, blending: AdditiveBlending } as const;
const beamMaterial = new MeshBasicMaterial({ ...glow, vertexColors: true, side: DoubleSide, fog: false });

/** One unit long and wide, along x; it fades on its way. */
const beamGeometry = (): BufferGeometry =>
  meshCache('lamp beam', () => {
    // The narrow end is moved to the origin and the wide end turned to x = 1, so scaling x
    // lengthens the beam away from the lamp. Six segments along it give the fade vertices to work
    // on.
    const cone = new CylinderGeometry(0.05, 0.5, 1, 16, 6, true).translate(0, -0.5, 0).rotateZ(RIGHT_ANGLE);
    const beam = coloredMesh(cone, BEAM_LIGHT);
    const [position, color] = [beam.getAttribute('position'), beam.getAttribute('color')];
    for (let i = 0; i < position.count; i++) {
      // Brightness is 0.3 at the lamp, about 0.1 halfway and 0 at the end. The max() matters: a
      // rounding error past x = 1 would raise a negative number to 1.6 and give NaN.
      const k = 0.3 * Math.max(0, 1 - position.getX(i)) ** 1.6;
      color.setXYZ(i, color.getX(i) * k, color.getY(i) * k, color.getZ(i) * k);
    }
    return beam;
  });

/** Distance and height of what a lamp is pointed at. */
export type LampTarget = readonly [distance: number, height: number];

/**
 * The light without its housing. Lengths passed in are in world units, and results are divided by
 * the scale because the meshes are meant to hang under a parent of that scale.
 */
class LampLight {
  readonly beam = new Mesh(beamGeometry(), beamMaterial);
  readonly pool: Mesh<BufferGeometry, MeshBasicMaterial>;
  private tilt = 0.45;
  private far = 3;

  constructor(private readonly big = false) {
    const floor = meshCache('plane', () => new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE));
    this.pool = new Mesh(floor, new MeshBasicMaterial({ ...glow, map: lampPoolTexture(), color: BEAM_LIGHT }));
    this.beam.renderOrder = 3;
    this.pool.renderOrder = 2;
    this.beam.userData.noBatch = this.pool.userData.noBatch = true;
  }

  set visible(on: boolean) {
    this.beam.visible = this.pool.visible = on;
  }

  /** Turns toward a point, or down ahead; answers how far away the light meets the ground. */
  aim(height: number, scale: number, target: LampTarget | null, time: number, id: number): number {
    const { big, beam, pool } = this;
    const ahead = big ? 0.36 : 0.42;
    // With no target, the light falls where a fixed downward angle meets the ground: from height 1
    // at 0.42 radians, about 2.24 away.
    const distance = target ? Math.max(0.5, target[0]) : height / Math.tan(ahead);
    // A drop of at least 0.2 keeps the tilt above zero even when the target is higher than the
    // lamp; the length below divides by its sine.
    const tilt = target ? Math.atan2(Math.max(0.2, height - target[1]), distance) : ahead;
    // A fifth of the gap is closed per call, so the speed depends on how often this runs. From 3
    // toward 2, the distance goes 2.8, then 2.64.
    this.tilt += 0.2 * (tilt - this.tilt);
    this.far += 0.2 * (distance - this.far);
    // The slanting way from the lamp to the ground, and a little more to sink into it. Height 1.5
    // at a tilt of 0.42 and scale 1 gives about 3.68 + 0.3.
    const length = height / Math.sin(this.tilt) / scale + 0.3;
    const width = length * (big ? 0.26 : 0.3);
    beam.scale.set(length, width, width);
    beam.rotation.z = -this.tilt;
    // The id shifts both waves, so lamps side by side don't flicker in step; the factor stays
    // within 0.93 and 1.07.
    const flicker = 1 + 0.04 * Math.sin(23 * time + id) + 0.03 * Math.sin(7.1 * time + 2 * id);
    const size = ((target ? 1.6 : 2.3) * (big ? 1.9 : 1) * flicker) / scale;
    pool.scale.set(target ? size : 1.4 * size, 1, size);
    pool.material.opacity = target ? 0.6 : 0.42;
    return this.far;
  }

  /**
   * Leaves the shared geometries, texture and beam material for the other lamps.
   */
  dispose(): void {
    this.beam.removeFromParent();
    this.pool.removeFromParent();
    this.pool.material.dispose();
  }
}

/** Where the lamp sits on a head: the head's middle, its radii along and up, and the angle above its middle. */
const HEADS: Readonly<Record<BodyKind, { b: number; a: number; o: number; s: number }>> = {
  human: { b: 1.45, a: 0.45, o: 0.45, s: 0.5 },
  egg: { b: 0.78, a: 0.6, o: 0.72, s: 0.85 },
  ghost: { b: 1.05, a: 0.57, o: 0.6, s: 0.75 },
};

/** A strap around the head, and the lamp's housing on its brow. */
const strap = (kind: BodyKind): BufferGeometry =>
  meshCache(`lamp strap:${kind}`, () => {
    const { b, a, o, s } = HEADS[kind];
    // The lamp's angle picks a point on the head's ellipse: for a human 0.45 * cos 0.5 = 0.39 out
    // and 1.45 + 0.45 * sin 0.5 = 1.67 up. The strap is a level ring of that radius at that
    // height.
    const round = a * Math.cos(s);
    const [x, y] = [round + 0.01, b + o * Math.sin(s)];
    return joinParts([
      coloredMesh(new TorusGeometry(round, 0.026, 5, 24), 0x4e321c, { y, rx: RIGHT_ANGLE }),
      coloredMesh(cylinderPrim(0.085, 0.075, 0.09, 10), 0xb8862a, { x: x + 0.02, y, rz: -RIGHT_ANGLE - 0.6 * s }),
      coloredMesh(new TorusGeometry(0.08, 0.014, 5, 12), 0x5a6070, { x: x + 0.06, y, ry: RIGHT_ANGLE }),
    ]);
  });

const lens = (): BufferGeometry =>
  meshCache('lamp lens', () => coloredMesh(new SphereGeometry(0.066, 8, 6), 0xfff0c0, { sx: 0.55 }));

export class MinerHeadLamp {
  /** Worn on the figure's body; the pool lies in the figure's own group. */
  readonly head = new Group();
  readonly light = new LampLight();
  private readonly ly: number;

  constructor(material: Material, glowMaterial: Material, kind: BodyKind, castShadow: boolean) {
    const { b, a, o, s } = HEADS[kind];
    // Height and x follow the same sums as in strap(); change them together, or the lens and beam
    // leave the housing.
    this.ly = b + o * Math.sin(s);
    const x = a * Math.cos(s) + 0.01;
    const worn = new Mesh(strap(kind), material);
    worn.castShadow = castShadow;
    const shining = new Mesh(lens(), glowMaterial);
    shining.position.set(x + 0.065, this.ly, 0);
    this.light.beam.position.set(x + 0.12, this.ly, 0);
    worn.userData.noBatch = shining.userData.noBatch = true;
    this.head.add(worn, shining, this.light.beam);
  }

  set visible(on: boolean) {
    this.head.visible = on;
    // The pool is no child of the head, so hiding the head alone would leave it shining on the
    // ground.
    this.light.visible = on;
  }

  aim(facing: number, scale: number, extra: number, target: LampTarget | null, time: number, id: number): void {
    const far = this.light.aim((this.ly + extra) * scale, scale, target, time, id);
    const { pool } = this.light;
    // The pool doesn't turn with the body, so the facing is worked in here: 0 puts it along +x, a
    // quarter turn along -z. It floats 0.035 over the ground so that the two surfaces don't
    // flicker through each other.
    pool.position.set((Math.cos(facing) * far) / scale, 0.035 / scale, (-Math.sin(facing) * far) / scale);
    pool.rotation.y = facing;
  }
}

/** Twin lamps on a machine's hull, with one great beam between them. */
const HULL_LAMP = { x: 0.8, y: 0.86, z: 0.44, beam: 1.08 } as const;

const housing = (): BufferGeometry =>
  meshCache('hull lamp', () =>
    joinParts([
      coloredMesh(cylinderPrim(0.15, 0.11, 0.2, 12), 0x3c4048, { rz: -RIGHT_ANGLE }),
      coloredMesh(new TorusGeometry(0.145, 0.025, 6, 16), 0xb8862a, { x: 0.1, ry: RIGHT_ANGLE }),
    ]),
  );

export class MechLamps {
  /** Worn on the hull; the pool lies at the machine's feet. */
  readonly lamps = new Group();
  readonly light = new LampLight(true);

  constructor(material: Material, glowMaterial: Material) {
    for (const side of [-1, 1]) {
      const lamp = new Mesh(housing(), material);
      const shining = new Mesh(lens(), glowMaterial);
      lamp.position.set(HULL_LAMP.x, HULL_LAMP.y, side * HULL_LAMP.z);
      shining.position.copy(lamp.position).setX(HULL_LAMP.x + 0.09);
      shining.scale.setScalar(1.9);
      lamp.userData.noBatch = shining.userData.noBatch = true;
      this.lamps.add(lamp, shining);
    }
    this.light.beam.position.set(HULL_LAMP.beam, HULL_LAMP.y, 0);
    this.lamps.add(this.light.beam);
  }

  set visible(on: boolean) {
    this.lamps.visible = on;
    this.light.visible = on;
  }

  aim(height: number, scale: number, target: LampTarget | null, time: number, id: number): void {
    const far = this.light.aim(height, scale, target, time, id);
    // No facing comes in, so the pool's parent has to turn with the machine. The beam starts 1.08
    // ahead of the middle, which is added in unscaled units: 3 away at scale 1.5 puts the pool at
    // 2 + 1.08.
    this.light.pool.position.set(far / scale + HULL_LAMP.beam, 0.035 / scale, 0);
  }

  dispose(): void {
    this.lamps.removeFromParent();
    this.light.dispose();
  }
}
