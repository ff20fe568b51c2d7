import { Group, type Material, Mesh } from 'three';
import { hasGlb, loadGlb, type ModelLoader } from './glb';
import { Joints } from './joints';

/** An ordinary monster from a model file: it walks, beats its wings, wags its tail and bites. */

interface CreatureLook {
  /** Metres to a unit of its file, for a monster of size 1. */
  readonly scale: number;
  /** Radians of the walk in a second at full stride. */
  readonly gait: number;
}

/** By the name of the file, of which the catalogue's `mob` tells; without its file a monster keeps the body built of code. */
const CREATURE_MODELS: ReadonlyMap<string, CreatureLook> = new Map([
  ['thounubel', { scale: 1.3, gait: 10 }],
  ['toryluzul', { scale: 1.3, gait: 11 }],
  ['druonigar', { scale: 1.3, gait: 11 }],
  ['druonox', { scale: 1, gait: 8 }],
  ['moridyk', { scale: 1, gait: 7 }],
  ['druipip', { scale: 1, gait: 6 }],
  ['kiovydor', { scale: 1, gait: 6 }],
  ['atkopek', { scale: 1, gait: 9 }],
  ['fenyra', { scale: 1, gait: 10 }],
  ['fenumedor', { scale: 1, gait: 6 }],
  ['peinira', { scale: 1, gait: 6 }],
]);

/** A cooldown that rises by more than this many seconds tells of an attack. */
const STRUCK = 0.3;
const BITE_RATE = 3;

export class CreatureModel extends Group {
  private readonly inner = new Group();
  private joints = new Joints();
  private phase = 6 * Math.random();
  private movement = 0;
  private bite = 0;
  private cooldown = 0;

  constructor(
    id: string,
    material: Material,
    private readonly look: CreatureLook,
    load: ModelLoader = loadGlb,
  ) {
    super();
    this.inner.rotation.y = Math.PI / 2;
    this.inner.scale.setScalar(look.scale);
    this.add(this.inner);
    load(id).then(
      (model) => {
        const body = model.copy();
        body.traverse((part) => {
          if (!(part instanceof Mesh)) return;
          part.material = material;
          part.castShadow = true;
        });
        this.joints = new Joints(body);
        this.inner.add(body);
      },
      (error: unknown) => console.warn('yaratık modeli yüklenemedi', error),
    );
  }

  /** `time` differs from creature to creature, so that they don't breathe as one. */
  animate(dt: number, time: number, moving: boolean, engaged: boolean, cooldown: number, speed = 1): void {
    if (cooldown > this.cooldown + STRUCK) this.bite = 1;
    this.cooldown = cooldown;
    this.bite = Math.max(0, this.bite - BITE_RATE * dt);
    this.movement += ((moving ? 1 : 0) - this.movement) * Math.min(1, 8 * dt);
    const m = this.movement;
    this.phase += dt * this.look.gait * (0.3 + 0.7 * m) * (1 + (speed - 1) * m);
    const { joints } = this;
    const s = Math.sin(this.phase);
    const c = Math.sin(Math.PI * this.bite);
    joints.turn('arm_l', 0.55 * s * m - 0.35 * c);
    joints.turn('arm_r', -0.55 * s * m - 0.35 * c);
    joints.turn('weapon', 0.9 * c);
    joints.turn('leg_r', 0.55 * s * m);
    joints.turn('leg_l', -0.55 * s * m);
    joints.turn('wing_l', 0, 0, 0.5 * Math.sin(9 * time));
    joints.turn('wing_r', 0, 0, -0.5 * Math.sin(9 * time));
    joints.turn('body', 0.04 * Math.abs(s) * m + 0.1 * c);
    joints.turn('head', 0.06 * Math.sin(2 * this.phase) * m + 0.04 * Math.sin(1.7 * time) + 0.35 * c);
    joints.turn('jaw', 0.08 + 0.06 * Math.max(0, Math.sin(1.3 * time)) * (1 - m) + 0.7 * c);
    const wag = engaged ? 0.45 * Math.sin(9 * time) : 0.25 * Math.sin(3 * time);
    joints.turn('tail', 0.08 * Math.sin(2.3 * time), wag);
    joints.extra.forEach((part, i) => {
      joints.turn(part, 0.2 * Math.sin(2.5 * time + i), 0.2 * Math.sin(1.9 * time + 2 * i));
    });
  }
}

/** Nothing for a monster without a model file. */
export function makeCreature(mob: string | undefined, material: Material): CreatureModel | null {
  const look = mob === undefined ? undefined : CREATURE_MODELS.get(mob);
  return mob !== undefined && look && hasGlb(mob) ? new CreatureModel(mob, material, look) : null;
}
