/*
 * A boss stands here before its model does: the figure takes acts at once, and wear() hangs the
 * loaded parts into it later. From then on drawing one of its meshes calls tick(), which takes a
 * pose from the act player, adds sway, bends the joints, lifts what sank below the ground, and
 * moves embers, glow and lamp. The meshes share one skin material, so a change to its uniforms
 * shows on the whole body.
 */
import {
  AdditiveBlending,
  type Camera,
  CircleGeometry,
  Color,
  Group,
  InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  OctahedronGeometry,
  PointLight,
  Vector3,
} from 'three';
import { type Act, ActPlayer, type ActTable } from './acts';
import type { Fighter } from './fighter';
import { hasGlb, type LoadedModel, loadGlb, type ModelLoader } from './glb';
import { lightFromViewer, placeOne, shadowDisc } from './hover';
import { Joints } from './joints';

/** A boss from a model file that has no clips: its named parts are posed, embers rise around it, and it brings its light. */

interface MobBossLook {
  /** Height at which its health hangs, in metres. */
  readonly bar: number;
  /**
   * Sizes the model, its shadow, the ring of embers and the shifts in bend(); the lamp and `bar`
   * do not follow it.
   */
  readonly scale: number;
  readonly ember: number;
  readonly light: number;
  /** It dies on its belly; whoever walks upright falls over. */
  readonly fourLegs?: true;
}

/** By the name of the file, of which the catalogue's `mob` tells; without its file a boss keeps the body built of code. */
const MOB_BOSSES: ReadonlyMap<string, MobBossLook> = new Map([
  ['atkopek', { bar: 4.4, scale: 2.3, ember: 0x40e0c0, light: 0xc8fff0, fourLegs: true }],
  ['fenyra', { bar: 4.6, scale: 2.4, ember: 0x90b8ff, light: 0xd0e0ff, fourLegs: true }],
  ['fenumedor', { bar: 5.2, scale: 2.7, ember: 0xc070ff, light: 0xe8d0ff }],
  ['peinira', { bar: 5.6, scale: 2.9, ember: 0xff7a30, light: 0xffe0c0 }],
]);

/**
 * `lift` and `squat` shift the body by a share of `scale`, `glow` is a factor of brightness, and
 * the others feed angles in radians.
 */
type Pose =
  'lift' | 'squat' | 'lean' | 'twist' | 'nod' | 'jaw' | 'rx' | 'rz' | 'lx' | 'lz' | 'wing' | 'tail' | 'fall' | 'glow';

const MOB_REST: Readonly<Record<Pose, number>> = {
  lift: 0,
  squat: 0.1,
  lean: 0.05,
  twist: 0,
  nod: 0,
  jaw: 0.05,
  rx: -0.15,
  rz: -0.12,
  lx: -0.1,
  lz: 0.12,
  wing: 0,
  tail: 0,
  fall: 0,
  glow: 1,
};

// biome-ignore format: one act a block, one curve a line
const MOB_ACTS: ActTable<Pose> = {
  attack: {
    dur: 1,
    hit: 0.5,
    pose: {
      rx: [[0, 0], [0.34, -2.2], [0.5, -0.5], [0.62, 0.2], [1, 0]],
      lean: [[0, 0], [0.34, -0.2], [0.5, 0.35], [0.65, 0.28], [1, 0]],
      twist: [[0, 0], [0.34, -0.4], [0.5, 0.35], [1, 0]],
      squat: [[0, 0], [0.3, 0], [0.5, 0.5], [1, 0]],
      jaw: [[0, 0], [0.35, 0.1], [0.5, 0.5], [1, 0]],
      glow: [[0, 0], [0.4, 0.5], [1, 0]],
    },
  },
  combo: {
    dur: 1.5,
    hit: 0.66,
    pose: {
      rx: [[0, 0], [0.2, -1.8], [0.34, 0.1], [0.66, -0.4], [1, 0]],
      lx: [[0, 0], [0.34, -0.3], [0.52, -2.3], [0.66, 0.1], [0.78, 0.2], [1, 0]],
      twist: [[0, 0], [0.2, -0.5], [0.34, 0.5], [0.52, 0.6], [0.66, -0.5], [1, 0]],
      lean: [[0, 0], [0.34, 0.25], [0.52, -0.1], [0.66, 0.4], [1, 0]],
      squat: [[0, 0], [0.34, 0.4], [0.52, 0], [0.66, 0.6], [1, 0]],
      jaw: [[0, 0], [0.5, 0.2], [0.66, 0.6], [1, 0]],
      glow: [[0, 0], [0.5, 0.7], [1, 0]],
    },
  },
  skill: {
    dur: 2,
    hit: 0.62,
    pose: {
      lift: [[0, 0], [0.2, 0], [0.45, 0.35], [0.62, 0], [1, 0]],
      squat: [[0, 0], [0.18, 0.9], [0.3, 0], [0.62, 1], [0.78, 0.8], [1, 0]],
      rx: [[0, 0], [0.45, -2.7], [0.62, -0.6], [0.78, -0.5], [1, 0]],
      lx: [[0, 0], [0.45, -2.7], [0.62, -0.6], [0.78, -0.5], [1, 0]],
      lean: [[0, 0], [0.45, -0.3], [0.62, 0.5], [0.78, 0.4], [1, 0]],
      nod: [[0, 0], [0.45, -0.35], [0.62, 0.2], [1, 0]],
      jaw: [[0, 0], [0.3, 0.2], [0.45, 0.8], [0.8, 0.5], [1, 0]],
      wing: [[0, 0], [0.45, 0.9], [0.62, -0.3], [1, 0]],
      glow: [[0, 0], [0.45, 1.8], [0.7, 1.4], [1, 0]],
    },
  },
  die: {
    dur: 2.4,
    hit: 1,
    pose: {
      lean: [[0, 0], [0.2, -0.3], [0.5, 0.3], [1, 0.15]],
      squat: [[0, 0], [0.2, 0.2], [0.45, 1], [1, 0.6]],
      fall: [[0, 0], [0.35, 0], [0.72, 1.45], [0.8, 1.32], [0.88, 1.42], [1, 1.4]],
      nod: [[0, 0], [0.2, -0.4], [0.6, 0.4], [1, 0.3]],
      jaw: [[0, 0], [0.2, 0.8], [1, 0.3]],
      rz: [[0, 0], [0.5, -0.5], [1, -0.4]],
      lz: [[0, 0], [0.5, 0.5], [1, 0.4]],
      wing: [[0, 0], [0.4, 0.5], [1, -0.4]],
      glow: [[0, 0], [0.1, 1], [0.6, -1], [1, -1]],
    },
  },
};

/** Parts that hold a body up; a weapon, a horn or a crest may go into the ground. */
const BEARS = /^(body|arm_|leg_)/;
/** To all sides of a shape: its farthest corners that way are those that it can rest on. */
const SIDES = Array.from(
  { length: 27 },
  (_, i) => new Vector3((i % 3) - 1, (Math.floor(i / 3) % 3) - 1, Math.floor(i / 9) - 1),
);

const EMBERS = 14;
const WARM = 0xffc070;
const FLASH = 0xff5040;
/**
 * Intensity at rest: tick() takes it down to a quarter, 7.5, as a boss dies, and up to 40.5 while
 * `glow` is above 1.4.
 */
const LIGHT = 30;
const LIGHT_HEIGHT = 5.4;

/** Bright colours of the model shine and pulse; all others give off a little light. */
function mobSkin() {
  const material = new MeshStandardMaterial({ vertexColors: true, roughness: 0.72, metalness: 0.08 });
  const glow = { value: 1 };
  const flash = { value: new Color(0) };
  // The uniform objects go in by reference, so tick() writes to their `value` and nothing is
  // compiled again. Both replacements hang on include lines of three's own shader: were one
  // absent, replace() would change nothing and raise no error.
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, { uGlow: glow, uFlash: flash });
    // The brightest channel decides: at 0.42 or less a colour gives off 0.18 of itself, at 0.8 or
    // more and `uGlow` 1 it gives 1.6 + 0.18 = 1.78.
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', '#include <common>\nuniform float uGlow;\nuniform vec3 uFlash;')
      .replace(
        '#include <emissivemap_fragment>',
        `#include <emissivemap_fragment>
  float shine = smoothstep(0.42, 0.8, max(vColor.r, max(vColor.g, vColor.b)));
  totalEmissiveRadiance += vColor.rgb * (shine * uGlow * 1.6 + 0.18) + uFlash;`,
      );
  };
  // Skins share one compiled program under this key, so their shader text must stay the same; only
  // the uniforms may differ.
  material.customProgramCacheKey = () => 'mobboss';
  return { material, glow, flash };
}

/**
 * Scratch for farCorners() and settle(); the next use overwrites it, so what must last is copied
 * out.
 */
const corner = new Vector3();

/**
 * Keeps, for each direction, the vertex with the greatest dot product in the mesh's own space, so
 * settle() tests 27 points a mesh and not every vertex. On a tie the first one stays; without
 * vertices the origin is kept.
 */
function farCorners(part: Mesh): { part: Object3D; at: Vector3 }[] {
  const points = part.geometry.getAttribute('position');
  return SIDES.map((side) => {
    const at = new Vector3();
    let far = Number.NEGATIVE_INFINITY;
    for (let i = 0; i < points.count; i++) {
      const reach = corner.fromBufferAttribute(points, i).dot(side);
      if (reach <= far) continue;
      far = reach;
      at.copy(corner);
    }
    return { part, at };
  });
}

export class MobBoss extends Group implements Fighter {
  readonly barY: number;
  readonly skillFx: readonly [number, number];
  private readonly acts = new ActPlayer<Pose>(MOB_ACTS, MOB_REST, 'attack');
  private readonly skin = mobSkin();
  /** Falls over when it dies; its shadow stays flat. */
  private readonly root = new Group();
  /**
   * Holds the quarter turn, the size and the height shift of the model, which leaves `root` free
   * to tip and be lifted in the boss's own axes.
   */
  private readonly inner = new Group();
  /**
   * Without parts until wear() brings those of the model.
   */
  private joints = new Joints();
  private readonly rests: { readonly part: Object3D; readonly at: Vector3 }[] = [];
  private readonly embers: InstancedMesh;
  private readonly emberLook: MeshBasicMaterial;
  private readonly lamp: PointLight;

  constructor(
    id: string,
    private readonly look: MobBossLook,
    load: ModelLoader = loadGlb,
  ) {
    super();
    const { bar, scale, ember, light } = look;
    this.barY = bar;
    this.skillFx = [ember, WARM];
    // Brings the model's +z to +x, the side to which a negative turn of `root` around z tips it.
    this.inner.rotation.y = Math.PI / 2;
    this.inner.scale.setScalar(scale);
    this.root.add(this.inner);
    const glow = { color: ember, opacity: 0.85, transparent: true, blending: AdditiveBlending, depthWrite: false };
    this.emberLook = new MeshBasicMaterial(glow);
    this.embers = new InstancedMesh(new OctahedronGeometry(0.07), this.emberLook, EMBERS);
    // Embers move with each step, so a bounding sphere taken once would not tell where they are.
    this.embers.frustumCulled = false;
    this.lamp = new PointLight(light, LIGHT, 15, 1.6);
    this.lamp.position.set(2.4, LIGHT_HEIGHT, 0);
    const shadow = shadowDisc(new CircleGeometry(1, 28).rotateX(-Math.PI / 2), 0.42 * scale);
    // Only the body sits in `root`; embers and lamp do not tip over with it. The tests look for
    // `root` as child 0.
    this.add(this.root, shadow, this.embers, this.lamp);
    this.rise(performance.now() / 1000, 1);
    // A failed load ends in a warning: embers, lamp and shadow stay, and the acts go on working.
    load(id).then(
      (model) => this.wear(model),
      (error: unknown) => console.warn('boss modeli yüklenemedi', error),
    );
  }

  private wear(model: LoadedModel): void {
    const body = model.copy();
    body.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.material = this.skin.material;
      part.castShadow = true;
      // Runs just before three draws the mesh, so a boss out of view stands still unless tick() is
      // called from elsewhere. Several meshes mean several calls a frame; tick() returns early
      // when there is no step to show.
      part.onBeforeRender = (_renderer, _scene, camera) => this.tick(camera);
      if (BEARS.test(part.parent?.name ?? '')) this.rests.push(...farCorners(part));
    });
    this.joints = new Joints(body);
    this.joints.setOrder('YXZ');
    this.inner.add(body);
  }

  get dead(): boolean {
    return this.acts.dead;
  }

  get busy(): boolean {
    return this.acts.busy;
  }

  play(act: Act): void {
    this.acts.play(act);
  }

  strike(): boolean {
    return this.acts.strike();
  }

  hurt(): void {
    this.acts.hurt();
  }

  tick(camera?: Camera): void {
    const step = this.acts.step();
    if (!step) return;
    const { pose, at, flash, time } = step;
    // Falls from 1 to 0 as a boss dies, and is 0 from `at` = 0.625 on, since 1.6 × 0.625 = 1. It
    // scales the sways below, so a corpse lies still.
    const life = this.dead ? 1 - Math.min(1, 1.6 * at) : 1;
    const s = life * Math.sin(1.6 * time);
    pose.lift += 0.004 * s;
    pose.lean += 0.03 * s - 0.12 * flash * life;
    pose.wing += life * (0.12 + 0.12 * Math.sin(1.1 * time));
    pose.nod += life * (0.06 * Math.sin(0.7 * time) - 0.15 * flash);
    pose.twist += 0.05 * life * Math.sin(0.45 * time);
    pose.tail += 0.3 * life * Math.sin(1.3 * time);
    pose.jaw += 0.08 * life * Math.max(0, Math.sin(0.9 * time));
    pose.rx += 0.05 * s;
    pose.lx -= 0.05 * s;
    // bend() sets the height of `root` afresh and settle() corrects it by measuring the bent body;
    // swapped, the correction would be lost.
    this.bend(pose, life * Math.sin(1.9 * time));
    this.settle();
    this.rise(time, life);

    const { skin, lamp } = this;
    skin.flash.value.setHex(FLASH).multiplyScalar(0.35 * flash);
    // Held at 0, as a negative factor would take light away from the bright colours.
    skin.glow.value = Math.max(0, pose.glow * (0.85 + 0.15 * Math.sin(3.3 * time)));
    this.emberLook.opacity = 0.85 * life * Math.min(1.4, 0.6 + 0.4 * pose.glow);
    lamp.intensity = LIGHT * (0.25 + 0.75 * life) * (pose.glow > 1.4 ? 1.35 : 1);
    if (camera) lightFromViewer(this, lamp, camera, LIGHT_HEIGHT);
  }

  private bend(pose: Readonly<Record<Pose, number>>, wag: number): void {
    const { joints, root, inner } = this;
    const { scale, fourLegs } = this.look;
    const { lift, squat, lean, twist, nod, jaw, rx, rz, lx, lz, wing, tail, fall } = pose;
    // Four legs slide apart.
    const sprawl = fourLegs ? fall : 0;
    // At `fall` 1.4 an upright boss tips by 1.4 onto its front. On four legs `sprawl` is 1.4 too,
    // which cancels the tipping: it rolls by 0.21, and `inner` sinks by 0.7 × `scale`.
    root.rotation.set(0.15 * sprawl, 0, sprawl - fall);
    root.position.y = 0.1 * scale * (fall - sprawl);
    inner.position.y = scale * (lift - 0.14 * squat - 0.5 * sprawl);
    joints.turn('body', lean, twist);
    joints.turn('head', nod - 0.4 * lean + 0.2 * sprawl, -0.5 * twist);
    joints.turn('jaw', jaw);
    // Under whoever lies on his face there is no room for them.
    const aside = 0.5 * fall - 1.4 * sprawl;
    // At `fall` 1.4 `aside` is 0.7 for an upright boss and 0.7 - 1.96 = -1.26 on four legs,
    // against 2.31 for the hind legs: they slide opposite ways.
    joints.turn('arm_r', rx - lean + aside, 0, rz);
    joints.turn('arm_l', lx - lean + aside, 0, lz);
    // It flicks on at the top of a great swing.
    joints.turn('weapon', rx < -1.5 ? 0.3 * (rx + 1.5) : 0);
    joints.turn('leg_l', -0.9 * squat - lean + 1.65 * sprawl, 0, -0.12 * squat);
    joints.turn('leg_r', -0.9 * squat - lean + 1.65 * sprawl, 0, 0.12 * squat);
    joints.turn('wing_l', 0, 0.9 * wing, 0.35 * wing);
    joints.turn('wing_r', 0, -0.9 * wing, -0.35 * wing);
    joints.turn('tail', 0.1 * wag - 0.9 * fall, tail);
  }

  /** Nothing that bears it sinks into the ground. */
  private settle(): void {
    const { root, rests, matrixWorld } = this;
    // Turning joints changes local values only; the corners need fresh world matrices.
    root.updateMatrixWorld(true);
    // The boss's height in the world and its vertical scale, which holds while it is turned around
    // the upright axis only. A scale of 0 counts as 1, to keep the division finite.
    const [ground, size] = [matrixWorld.elements[13] ?? 0, matrixWorld.elements[5] || 1];
    let lowest = ground;
    for (const { part, at } of rests) lowest = Math.min(lowest, corner.copy(at).applyMatrix4(part.matrixWorld).y);
    if (lowest === ground) return;
    // From world units to the boss's own: at scale 2 a corner 0.3 too low lifts `root` by 0.15. As
    // `lowest` starts at the ground, this never lowers a body.
    root.position.y += (ground - lowest) / size;
    root.updateMatrixWorld(true);
  }

  private rise(time: number, life: number): void {
    const { scale } = this.look;
    for (let i = 0; i < EMBERS; i++) {
      // Share of the climb, back to 0 at the top: ember 0 needs 1 / 0.18, about 5.6 seconds, ember
      // 4 about 3.3. Its size is near 0 by then, which hides the jump.
      const u = (time * (0.18 + 0.03 * (i % 5)) + 0.137 * i) % 1;
      // Steps of 2.39 radians, close to the golden angle, keep neighbours in the list apart.
      const a = 2.39 * i + 0.2 * time;
      const r = scale * (0.25 + 0.04 * (i % 7));
      const size = (1 - u) * (0.7 + 0.4 * (i % 3)) * (0.4 + 0.6 * life);
      placeOne(this.embers, i, r * Math.cos(a), 1.3 * scale * u, r * Math.sin(a), [time + i, 1.3 * time, 0], size);
    }
  }
}

/** Nothing for a boss without a model file. */
export function makeMobBoss(id: string | undefined): MobBoss | null {
  const look = id === undefined ? undefined : MOB_BOSSES.get(id);
  return id !== undefined && look && hasGlb(id) ? new MobBoss(id, look) : null;
}
