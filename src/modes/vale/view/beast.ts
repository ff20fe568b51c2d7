/*
 * Loads a creature's model, dresses it in the given material and poses its joints anew on each
 * call of animate. Until the promise settles the group is empty and not ready; material and shadow
 * set in the meantime are remembered and applied when the model arrives. A failed load leaves it
 * that way for good, with a warning. The pose is computed from a walk phase, a walk strength, the
 * time and the course of an attack, all added up per joint.
 */
import { Group, type Material, Mesh } from 'three';
import { fetchGlb, hasGlb, type LoadedModel, loadGlb, type ModelLoader } from '../../../art/figures/glb';
import { Joints } from '../../../art/figures/joints';

/** A creature from a model file: it stands in for a foe's plain body near the camera, and moves its named joints. */

interface BeastModel {
  /** Name of its file. */
  readonly m: string;
  /**
   * Scale of the model, which also multiplies its height.
   */
  readonly s: number;
  /** Radians of the walk in a second at full stride. */
  readonly gait: number;
  /**
   * Wings beat faster and wider than those of a walker.
   */
  readonly fly?: true;
}

/** By the look of the foe; all others keep their plain bodies. */
const BEAST_MODELS: Readonly<Record<string, BeastModel>> = {
  gobcut: { m: 'toryluzul', s: 1.3, gait: 11 },
  gobspear: { m: 'thounubel', s: 1.3, gait: 10 },
  hurler: { m: 'kiovydor', s: 1, gait: 8 },
  stoneogre: { m: 'druipip', s: 1, gait: 6 },
  yeti: { m: 'moridyk', s: 1, gait: 6 },
  exploder: { m: 'druonigar', s: 1.3, gait: 12 },
};

/**
 * Limbs, jaw and tail are left out, so fewer meshes are drawn into the shadow map.
 */
const CASTS = /^(body|head|wing_[lr])/;
const ease = (k: number): number => k * k * (3 - 2 * k);

export const beastOf = (look: string): BeastModel | null => {
  // The own-property check keeps a look such as "constructor" from finding something inherited.
  const model = Object.hasOwn(BEAST_MODELS, look) ? BEAST_MODELS[look] : undefined;
  return model && hasGlb(model.m) ? model : null;
};

/** Raised arms, the lean of the body and the open jaw through an attack, whose progress is 0 to 1. */
function blowAt(c: number): readonly [arms: number, lean: number, jaw: number] {
  // Three phases that meet without a jump: up to 0.22 the arms rise and the body leans back, up to
  // 0.5 the blow comes down, then all returns to rest. A progress of 1 is the rest pose.
  if (c >= 1) return [0, 0, 0];
  if (c < 0.22) {
    const e = ease(c / 0.22);
    return [e, -0.5 * e, 0.3 * e];
  }
  if (c < 0.5) {
    const e = (c - 0.22) / 0.28;
    // Halfway through the blow, at 0.36, this gives arms 0.35, lean 0.25 and jaw 0.65.
    return [1 - 1.3 * e, -0.5 + 1.5 * e, 0.3 + 0.7 * e];
  }
  const e = ease((c - 0.5) / 0.5);
  return [-0.3 * (1 - e), 1 - e, 1 - e];
}

export class TitanBeast extends Group {
  ready = false;
  top = 2;
  private readonly inner = new Group();
  private joints = new Joints();
  private readonly meshes: Mesh[] = [];
  private readonly casters: Mesh[] = [];
  private shadow = false;
  private ph = 0;
  private amp = 0;

  constructor(
    private readonly d: BeastModel,
    private mat: Material,
    load: ModelLoader = loadGlb,
  ) {
    super();
    // Heading is applied outermost, so a pitch or roll stays relative to where the creature faces.
    this.rotation.order = 'YXZ';
    // Nothing in this class shows it again; that is up to the owner, who can look at ready.
    this.visible = false;
    // The quarter turn sits on the inner group, which leaves the outer rotation free for the
    // heading.
    this.inner.rotation.y = Math.PI / 2;
    this.inner.scale.setScalar(d.s);
    this.add(this.inner);
    load(d.m).then(
      (model) => this.wear(model),
      (error: unknown) => console.warn('yaratık modeli yüklenemedi', d.m, error),
    );
  }

  private wear(model: LoadedModel): void {
    const body = model.copy();
    this.top = model.top * this.d.s;
    body.traverse((node) => {
      if (!(node instanceof Mesh)) return;
      node.material = this.mat;
      this.meshes.push(node);
      // A mesh without a name is judged by its parent joint; one with a name is judged by that
      // alone.
      if (!CASTS.test(node.name || (node.parent?.name ?? ''))) return;
      node.castShadow = this.shadow;
      this.casters.push(node);
    });
    this.joints = new Joints(body);
    this.inner.add(body);
    // Comes last, because animate relies on the joints once this is true.
    this.ready = true;
  }

  setMat(material: Material): void {
    if (material === this.mat) return;
    this.mat = material;
    for (const mesh of this.meshes) mesh.material = material;
  }

  setShadow(on: boolean): void {
    if (on === this.shadow) return;
    this.shadow = on;
    for (const mesh of this.casters) mesh.castShadow = on;
  }

  /** `swing` is 1 as an attack begins and falls to 0, and so does `hit` after a wound. */
  animate(dt: number, time: number, moving: boolean, swing: number, hit: number, alive: boolean): void {
    if (!this.ready) return;
    // Walk strength eases towards 1 or 0. The cap keeps a frame longer than 0.125 seconds from
    // overshooting.
    this.amp += ((moving && alive ? 1 : 0) - this.amp) * Math.min(1, 8 * dt);
    // The phase is summed up instead of computed from the time, so a change of pace makes no jump.
    // With a gait of 6 it runs at 1.8 radians a second at rest and 6 at full stride.
    this.ph += dt * this.d.gait * (0.3 + 0.7 * this.amp);
    const [a, s] = [this.amp, Math.sin(this.ph)];
    // Swing counts down, progress counts up: 0.78 becomes 0.22. Without an attack, or when dead, 1
    // gives the rest pose.
    const [raise, lean, open] = blowAt(alive && swing > 0 ? 1 - swing : 1);
    const droop = alive ? 0 : 0.5;
    const { joints } = this;
    // The left arm swings with the right leg, and the right arm with the left; a raise of 1 turns
    // both by -1.6.
    joints.turn('arm_l', 0.55 * s * a - 1.6 * raise - droop, 0, -0.4 * droop);
    joints.turn('arm_r', -0.55 * s * a - 1.6 * raise - droop, 0, 0.4 * droop);
    joints.turn('leg_r', 0.6 * s * a);
    joints.turn('leg_l', -0.6 * s * a);
    const beat = alive ? (this.d.fly ? 0.65 : 0.4) : 0.05;
    const wing = beat * Math.sin((this.d.fly ? 13 : 8) * time) - 0.4 * raise;
    joints.turn('wing_l', 0, 0, wing);
    joints.turn('wing_r', 0, 0, -wing);
    joints.turn('body', 0.05 * Math.abs(s) * a + 0.16 * lean - 0.12 * hit);
    const nod = 0.06 * Math.sin(2 * this.ph) * a + 0.05 * Math.sin(1.7 * time) + 0.3 * lean - 0.3 * hit;
    joints.turn('head', nod, 0.15 * Math.sin(0.7 * time) * (1 - a));
    const chew = 0.07 * Math.max(0, Math.sin(1.3 * time)) * (1 - a);
    joints.turn('jaw', 0.06 + chew + 0.75 * open + (alive ? 0 : 0.4));
    const swish = swing > 0 ? 0.4 * Math.sin(9 * time) : 0.22 * Math.sin(3 * time);
    joints.turn('tail', 0.08 * Math.sin(2.3 * time), swish * (alive ? 1 : 0.1));
    // The index shifts the phase, so extra parts do not sway in step.
    joints.extra.forEach((node, i) => {
      joints.turn(node, 0.2 * Math.sin(2.5 * time + i), 0.2 * Math.sin(1.9 * time + 2 * i));
    });
  }
}

/** Begins to load the models of these foes before they come. */
export function preloadBeasts(looks: Iterable<string>): void {
  // Not awaited: the call only starts the loading. A look without a model passes undefined.
  for (const look of looks) void fetchGlb(beastOf(look)?.m);
}
