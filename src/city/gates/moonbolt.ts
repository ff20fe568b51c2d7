/*
 * Builds and animates a single lightning strike. A seeded random source bends a path from the sky
 * to the ground, and the path becomes a wide red stroke with branches, a thin bright core inside
 * it and a glow on the ground. Everything is shaped once in the constructor; after that `update`
 * changes only opacities and the size of the glow. The owner adds `group` to the scene, calls
 * `update` until it returns false and then calls `dispose`.
 */
import {
  AdditiveBlending,
  BufferGeometry,
  type CanvasTexture,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  type Texture,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { canvasTexture } from '../../art/drawing/paint';
import { TAU } from '../../core/math';
import { seededRandom } from '../../core/rand';

/** Red lightning that comes down with the creatures of the Crimson Moon. */

type Random = () => number;

/** By size: the path's points and spread, radii of its strokes, branches, the glow on the ground, seconds. */
const BOLTS = {
  small: { points: 12, spread: 4, outer: 0.45, core: 0.13, branches: 2, branch: 0.16, glow: 10, life: 0.6 },
  big: { points: 16, spread: 6, outer: 0.8, core: 0.24, branches: 4, branch: 0.26, glow: 16, life: 1.1 },
} as const;
const STROKE = 0xff1830;
const CORE = 0xfff0f0;
/** Of a stroke, seen from above. */
const SIDES = 5;

/**
 * Painted at the first strike and shared by all later ones, so a single bolt must not dispose of
 * it.
 */
let glowTexture: CanvasTexture | undefined;

function emberGlowTexture(): Texture {
  glowTexture ??= canvasTexture(64, 64, (pen) => {
    const light = pen.createRadialGradient(32, 32, 0, 32, 32, 32);
    light.addColorStop(0, 'rgba(255,240,235,1)');
    light.addColorStop(0.25, 'rgba(255,70,60,0.8)');
    light.addColorStop(1, 'rgba(120,0,10,0)');
    pen.fillStyle = light;
    pen.fillRect(0, 0, 64, 64);
  });
  return glowTexture;
}

/** Strays most in its middle. */
function jaggedPath(from: Vector3, to: Vector3, points: number, spread: number, random: Random): Vector3[] {
  // `side` is level and square to the way, `second` is square to both. A way straight down has no
  // level part and would leave `side` at zero length, so the x axis stands in.
  const way = to.clone().sub(from);
  const side = new Vector3(-way.z, 0, way.x);
  if (side.lengthSq() < 1e-6) side.set(1, 0, 0);
  side.normalize();
  const second = way.clone().cross(side).normalize();
  const path = [from];
  for (let k = 1; k < points; k++) {
    const share = k / points;
    // With spread 4 the stray is at most 4.05 halfway and falls towards 1.05 near the ends. The
    // two end points themselves never stray.
    const stray = 0.75 * spread * (0.35 + Math.sin(Math.PI * share));
    path.push(
      from
        .clone()
        .addScaledVector(way, share)
        .addScaledVector(side, (2 * random() - 1) * stray)
        .addScaledVector(second, (2 * random() - 1) * 0.6 * stray),
    );
  }
  return [...path, to];
}

/** A ring of corners around each point; all lie level, since it comes down from above. */
function strokeAlong(path: readonly Vector3[], radius: number): BufferGeometry {
  const corners: number[] = [];
  const faces: number[] = [];
  path.forEach(({ x, y, z }, i) => {
    for (let side = 0; side < SIDES; side++) {
      const angle = (side / SIDES) * TAU;
      corners.push(x + radius * Math.cos(angle), y, z + radius * Math.sin(angle));
      if (i === 0) continue;
      // Ring i starts at i * SIDES. The remainder joins the last corner to the first, and each
      // pair of triangles ties this ring to the one before, which is why the first ring adds no
      // faces.
      const [here, next] = [i * SIDES + side, i * SIDES + ((side + 1) % SIDES)];
      faces.push(here, next, here - SIDES, next, next - SIDES, here - SIDES);
    }
  });
  return new BufferGeometry().setIndex(faces).setAttribute('position', new Float32BufferAttribute(corners, 3));
}

function branches(
  path: readonly Vector3[],
  { branches: count, branch }: (typeof BOLTS)['big' | 'small'],
  random: Random,
) {
  return Array.from({ length: count }, () => {
    // A small bolt's path has 13 points, so branches start at index 2 to 9: neither right at the
    // top nor at the ground.
    const start = path[2 + Math.floor(random() * (path.length - 5))] ?? new Vector3();
    const end = start.clone();
    end.x += 9 * (2 * random() - 1);
    // A branch ends 6 to 18 lower than it starts, but is held at 1 or higher so that it doesn't
    // run into the ground.
    end.y = Math.max(1, end.y - 6 - 12 * random());
    end.z += 9 * (2 * random() - 1);
    return strokeAlong(jaggedPath(start, end, 5, 1.5, random), branch);
  });
}

/**
 * Additive light only brightens what is behind it, and without depth writes the overlapping
 * strokes don't cut holes in each other.
 */
const light = (color: number, opacity: number, map: Texture | null = null): MeshBasicMaterial =>
  new MeshBasicMaterial({
    color,
    opacity,
    map,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    fog: false,
    side: DoubleSide,
  });

/** One strike from the moon down to the ground. */
export class MoonBolt {
  readonly group = new Group();
  readonly start: Vector3;
  private age = 0;
  private readonly look: (typeof BOLTS)['big' | 'small'];
  private readonly outer = light(STROKE, 0.8);
  private readonly core = light(CORE, 1);
  private readonly shine = light(0xffffff, 1, emberGlowTexture());
  private readonly glow: Mesh;

  constructor(
    x: number,
    z: number,
    moon: { readonly x: number; readonly z: number },
    private readonly big: boolean,
    private readonly seed: number,
  ) {
    const random = seededRandom(seed);
    this.look = big ? BOLTS.big : BOLTS.small;
    const { points, spread, outer, core, glow } = this.look;
    const [dx, dz] = [moon.x - x, moon.z - z];
    const far = Math.hypot(dx, dz);
    // From a far moon it comes out of the clouds in between.
    const share = far > 70 ? 45 / far : 1;
    // With the moon 100 away the share is 0.45, so the bolt starts 45 from the strike on the
    // moon's side. Up to 70 away it starts level with the moon's own x and z.
    this.start = new Vector3(x + share * dx, 58, z + share * dz);
    const path = jaggedPath(this.start, new Vector3(x, 0, z), points, spread, random);
    // Merging works because every stroke has the same make-up: an index and positions, nothing
    // else.
    const strokes = mergeGeometries([strokeAlong(path, outer), ...branches(path, this.look, random)]);
    this.glow = new Mesh(new PlaneGeometry(1, 1).rotateX(-Math.PI / 2), this.shine);
    this.glow.position.set(x, 0.15, z);
    // The plane is 1 by 1, so the scale is the glow's width.
    this.glow.scale.setScalar(glow);
    this.group.add(new Mesh(strokes, this.outer), new Mesh(strokeAlong(path, core), this.core), this.glow);
    for (const part of this.group.children) {
      part.frustumCulled = false;
      part.renderOrder = 6;
    }
  }

  /** False once it is over. */
  update(dt: number): boolean {
    this.age += dt;
    const { life, glow } = this.look;
    const p = this.age / life;
    if (p >= 1) return false;
    // Fades with age while a flicker swings between 0.3 and 1 of that; the seed shifts the flicker
    // so that bolts don't blink together.
    let strength = (1 - p) ** 1.4 * (0.65 + 0.35 * Math.sin(70 * this.age + this.seed));
    // A big bolt flares up once more, from about 0.39 to 0.55 seconds of its 1.1.
    if (this.big && p > 0.35 && p < 0.5) strength = Math.max(strength, 0.95);
    this.outer.opacity = 0.8 * strength;
    this.core.opacity = Math.min(1, 1.3 * strength);
    this.shine.opacity = Math.min(1, 1.2 * strength);
    this.glow.scale.setScalar(glow * (1 + 0.6 * p));
    return true;
  }

  dispose(): void {
    this.group.removeFromParent();
    for (const part of this.group.children) if (part instanceof Mesh) part.geometry.dispose();
    // Disposing of `shine` leaves its texture alone, which other bolts still use.
    for (const material of [this.outer, this.core, this.shine]) material.dispose();
  }
}
