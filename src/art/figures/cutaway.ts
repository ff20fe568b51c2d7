import { DoubleSide, Group, type Material, Mesh, type Object3D, Plane, type Scene, Sprite } from 'three';
import type { AttackStyle } from '../../core/tables/classes';

/** How the last fighter of a battle falls, and bodies that a blade has cut in two. */

export type FinisherKind = 'split' | 'launch' | 'fling';
export type Half = 0 | 1;

const BLADES: readonly (string | undefined)[] = ['sword', 'dagger', 'axe'];

/** Degrees by which the cut leans away from a level one. */
const SPLIT_ANGLE: Readonly<Record<string, number>> = { axe: 78, sword: 34, dagger: 56 };
export const splitAngle = (weapon = ''): number => SPLIT_ANGLE[weapon] ?? 40;

export function finisherKind(
  weapon: string | undefined,
  attack: AttackStyle,
  { shot, mech, cut }: { readonly shot: boolean; readonly mech: boolean; readonly cut: boolean },
): FinisherKind {
  if (shot || attack !== 'melee') return 'launch';
  if (!mech && BLADES.includes(weapon)) return cut ? 'split' : 'launch';
  return 'fling';
}

const channels = (color: number): string =>
  [color >> 16, color >> 8, color].map((c) => ((c & 255) / 255).toFixed(3)).join(', ');

/** Copies of materials that draw one half of a body, and paint what the cut lays open. */
export class CutawayMaterials {
  readonly planes: readonly [Plane, Plane] = [new Plane(), new Plane()];
  private readonly made = new Map<Material, [Material | null, Material | null]>();

  constructor(private readonly inner: number) {}

  get(material: Material, half: Half): Material {
    const known = this.made.get(material) ?? [null, null];
    this.made.set(material, known);
    known[half] ??= this.clip(material, half);
    return known[half];
  }

  private clip(source: Material, half: Half): Material {
    const made = source.clone();
    made.side = DoubleSide;
    made.clippingPlanes = [this.planes[half]];
    made.clipShadows = true;
    made.onBeforeCompile = (shader, renderer) => {
      source.onBeforeCompile(shader, renderer);
      shader.fragmentShader = shader.fragmentShader.replace(
        '#include <dithering_fragment>',
        `#include <dithering_fragment>\nif (!gl_FrontFacing) gl_FragColor.rgb = vec3(${channels(this.inner)});`,
      );
    };
    made.customProgramCacheKey = () => `cut${this.inner.toString(16)}|${source.customProgramCacheKey()}`;
    return made;
  }

  /** A half of a body; bars and labels stay with the whole. */
  copy(object: Object3D, half: Half): Object3D {
    const copied = this.node(object, half);
    copied.position.copy(object.position);
    copied.rotation.copy(object.rotation);
    copied.scale.copy(object.scale);
    copied.visible = object.visible;
    for (const child of object.children) if (!(child instanceof Sprite)) copied.add(this.copy(child, half));
    return copied;
  }

  private node(object: Object3D, half: Half): Object3D {
    if (!(object instanceof Mesh) || Array.isArray(object.material)) return new Group();
    const mesh = new Mesh(object.geometry, this.get(object.material, half));
    if (object.morphTargetInfluences) mesh.morphTargetInfluences = [...object.morphTargetInfluences];
    mesh.castShadow = object.castShadow;
    return mesh;
  }

  dispose(): void {
    for (const halves of this.made.values()) for (const material of halves) material?.dispose();
    this.made.clear();
  }
}

/** Gets the halves' programs compiled before anybody sees them: a speck far below the ground. */
export function warmCutaway(
  scene: Scene | Object3D,
  body: Object3D,
  cut: CutawayMaterials,
  x: number,
  z: number,
): Group {
  const group = new Group();
  group.position.set(x, -40, z);
  group.scale.setScalar(0.001);
  group.add(cut.copy(body, 0), cut.copy(body, 1));
  group.traverse((node) => {
    node.frustumCulled = false;
  });
  scene.add(group);
  return group;
}
