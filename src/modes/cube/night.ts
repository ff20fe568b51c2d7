/*
 * Builds the meshes and lights of the night once, at full capacity, and sets their glow anew on
 * each step. The Night object also carries the plan that planMobs writes and stepMobs reads, so
 * the creatures' bodies, glows and eyes are filled from there. stepNight takes the darkness of the
 * daylight as a weight for rifts, gem and fireflies, and then counts down to the next growl.
 */
import {
  AdditiveBlending,
  BufferGeometry,
  Color,
  Float32BufferAttribute,
  type InstancedMesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
} from 'three';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { touch } from '../../settings/gfx';
import { riftTexture } from './emblems';
import { CREATURE_COLORS, cubeRng } from './kit';
import type { Daylight } from './light';
import { mobGeometry } from './props/mobs';
import type { Ground, Mob, PhaseMoment } from './types';
import type { CubeRealmView } from './view';
import { instances, LIGHT, play } from './viewkit';

/** What makes a night of the Cube Realm: rifts in the ground, the throne's gem, fireflies, and growls in the dark. */

/** Creatures of one kind at once. */
const CREATURES = { low: 14, touch: 26, full: 48 } as const;
const FLIES = 60;

type Lights = Points<BufferGeometry, PointsMaterial>;

/**
 * Takes a flat list of x, y, z. The colours start at zero, which is black, until someone writes
 * them.
 */
function points(at: readonly number[], look: ConstructorParameters<typeof PointsMaterial>[0]): Lights {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(at, 3));
  geometry.setAttribute('color', new Float32BufferAttribute(new Float32Array(at.length), 3));
  const cloud = new Points(geometry, new PointsMaterial({ ...LIGHT, ...look, vertexColors: true }));
  // The points are moved after they are made, and three.js would go on culling by the bounds it
  // worked out first.
  cloud.frustumCulled = false;
  cloud.visible = false;
  return cloud;
}

function makeEyes(most: number): Lights {
  // Three numbers for each creature that can be drawn at once: with four kinds and 48 of each, 576
  // numbers for 192 points.
  const at = Array.from({ length: 3 * CREATURE_COLORS.length * most }, () => 0);
  // Without attenuation the size is in pixels, so the eyes stay visible however far the camera is.
  const eyes = points(at, { size: 4, sizeAttenuation: false, opacity: 0 });
  eyes.geometry.setDrawRange(0, 0);
  eyes.renderOrder = 3;
  return eyes;
}

function flyHomes({ island }: Ground): Night['flyHomes'] {
  // A fixed seed, so the homes are the same each time the same island is built.
  const draw = cubeRng(61_937);
  return Array.from({ length: FLIES }, () => {
    const angle = 2 * Math.PI * draw();
    // Keeps the middle free: a draw of 0 gives 7 from the centre, a draw of 0.5 gives 27.
    const far = 7 + 40 * draw();
    const [x, z] = [Math.cos(angle) * far, Math.sin(angle) * far];
    return [x, island.heightAt(x, z) + 0.6 + 2.2 * draw(), z, 6.28 * draw()] as const;
  });
}

/**
 * Makes one mesh per kind for part 0, the lit body, or part 1, the shining bits. Both parts get
 * the same capacity, because stepMobs writes a creature to the same slot in each.
 */
function creatures({ scene, look, low, shadows }: Ground, part: 0 | 1, most: number): InstancedMesh[] {
  const white = new Color(0xffffff);
  return CREATURE_COLORS.map((_, kind) => {
    const material = part === 0 ? look.lit : look.shine;
    const mesh = instances(mobGeometry(kind, low)[part], material, most, part === 0 && shadows);
    // The first call creates the colour buffer of the instances, and white leaves the model's own
    // colours as they are.
    for (let slot = 0; slot < most; slot++) mesh.setColorAt(slot, white);
    scene.add(mesh);
    return mesh;
  });
}

/** The creatures, and the lights that come out with them. */
export class Night {
  mobs: Mob[] = [];
  /**
   * What the current plan was made from; planMobs leaves the creatures alone as long as it
   * matches.
   */
  key = '';
  /** Nights planned so far. */
  plans = 0;
  /** Seconds that the longest-lived creature is about. */
  longest = 30;
  /** Creatures of a kind at once. */
  readonly most: number;
  /**
   * Indexed by a creature's kind, as are the glows, so their order has to follow that of
   * CREATURE_COLORS and MOB.
   */
  readonly bodies: readonly InstancedMesh[];
  readonly glows: readonly InstancedMesh[];
  readonly eyes: Lights;
  growlIn = 0;
  rifts: InstancedMesh;
  readonly riftMat = new MeshBasicMaterial({
    ...LIGHT,
    opacity: 0,
    blending: AdditiveBlending,
    map: riftTexture(),
    color: 0xd04aff,
  });
  readonly flies: Lights;
  readonly flyHomes: readonly (readonly [x: number, y: number, z: number, phase: number])[];

  constructor(ground: Ground) {
    this.most = ground.low ? CREATURES.low : touch ? CREATURES.touch : CREATURES.full;
    this.bodies = creatures(ground, 0, this.most);
    this.glows = creatures(ground, 1, this.most);
    this.eyes = makeEyes(this.most);
    this.rifts = instances(new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE), this.riftMat, 16);
    this.rifts.renderOrder = 2;
    this.rifts.visible = false;
    this.flyHomes = flyHomes(ground);
    // Drops the phase, the fourth number, since the position attribute takes three per point.
    const homes = this.flyHomes.flatMap((fly) => fly.slice(0, 3));
    this.flies = points(homes, { size: 0.4, blending: AdditiveBlending });
    ground.scene.add(this.eyes, this.rifts, this.flies);
  }
}

function glowRifts(view: CubeRealmView, weight: number, shown: boolean, red: boolean): void {
  view.night.rifts.visible = shown;
  if (!shown) return;
  // Pulses between 0.2 and 0.9 of the weight.
  view.night.riftMat.opacity = weight * (0.55 + 0.35 * Math.sin(2.3 * view.time));
  view.night.riftMat.color.setHex(red ? 0xff3a2a : 0xd04aff);
}

function glowThrone(view: CubeRealmView, weight: number, boss: boolean): void {
  const { color } = view.eye.gem;
  // A king without a figure counts as present too; the gem goes dull once the figure is gone.
  if (boss && !view.king.figure?.gone) {
    const p = 0.5 + 0.5 * Math.sin(5 * view.time);
    color.setRGB(0.7 + 0.3 * p, 0.12 + 0.1 * p, 0.08);
  } else if (boss) color.setHex(0x3a2a2a);
  else color.setHex(0x4fd8c8).multiplyScalar(0.55 + 0.45 * weight);
}

function moveFlies(view: CubeRealmView, weight: number): void {
  const { flies } = view.night;
  const { time } = view;
  flies.visible = weight > 0.1 && !view.low && view.cam.dist < 140;
  // Hidden flies are not moved. Their place comes from the time alone, so they need no catching
  // up.
  if (!flies.visible) return;
  const { position, color } = flies.geometry.attributes;
  if (!position || !color) return;
  for (const [i, [x, y, z, phase]] of view.night.flyHomes.entries()) {
    const drift = 0.4 * time + phase;
    position.setXYZ(i, x + 1.6 * Math.sin(drift), y + 0.4 * Math.sin(1.7 * drift), z + 1.6 * Math.cos(0.8 * drift));
    // The cube makes short flashes with long dark gaps: a sine of 0.5 leaves 0.125, and the
    // negative half gives nothing.
    const glow = Math.max(0, Math.sin(1.7 * time + 3 * phase)) ** 3 * weight;
    color.setXYZ(i, 0.85 * glow, glow, 0.45 * glow);
  }
  position.needsUpdate = true;
  color.needsUpdate = true;
}

export function stepNight(
  view: CubeRealmView,
  dt: number,
  { night, king }: PhaseMoment,
  { dark, crimson }: Daylight,
): void {
  glowRifts(view, dark, night && dark > 0.05, king || crimson);
  glowThrone(view, dark, king);
  moveFlies(view, dark);
  // The countdown rests by day, in twilight and when the clock has leapt, so a leap sets off no
  // growl.
  if (!night || dark <= 0.5 || view.clock.leapt) return;
  view.night.growlIn -= dt;
  if (view.night.growlIn > 0) return;
  // Nine to eighteen seconds. The first growl comes as soon as it is dark enough, for growlIn
  // starts at 0.
  view.night.growlIn = 9 + 9 * Math.random();
  play(view, 'kupGrowl');
}
