import { InstancedMesh, type Material, Mesh, MeshLambertMaterial, type Object3D } from 'three';
import type { Rgb } from '../../core/color';
import { showSlots } from './crowd';
import { KeepMeshBuilder, toColour } from './meshbuilder';

/** What fighters wear of their side's colour: a coat of paint, and standards over their ranks. */

interface Coat {
  /** What it makes of a body's own colours, and what it adds to them. */
  readonly paint: Rgb;
  readonly glow: Rgb;
}

/** No more than a breath: everybody keeps his own colours. */
const COATS = {
  friend: {
    hero: { paint: [0.95, 1.02, 1.16], glow: [0, 0.006, 0.02] },
    mech: { paint: [0.95, 1.05, 1.25], glow: [0, 0.008, 0.025] },
  },
  foe: {
    hero: { paint: [1.16, 0.97, 0.93], glow: [0.02, 0.004, 0] },
    mech: { paint: [1.25, 0.97, 0.92], glow: [0.025, 0.005, 0] },
  },
} as const satisfies Record<string, Record<string, Coat>>;

const WOOD = toColour([96, 74, 56]);
const WHITE: Rgb = [1, 1, 1];
/** So many standards at most. */
const STANDARDS = 32;

export class Livery {
  private readonly coats = new Map<string, Material>();
  private readonly own = new Set<Material>();

  /** Whatever is seen of a fighter. */
  dress(figure: Object3D, side: keyof typeof COATS, mech: boolean): void {
    const kind = mech ? 'mech' : 'hero';
    figure.traverse((part) => {
      if (part instanceof Mesh && part.material instanceof MeshLambertMaterial) {
        part.material = this.coat(part.material, COATS[side][kind], `${side} ${kind}`);
      }
    });
  }

  private coat(material: MeshLambertMaterial, { paint, glow }: Coat, name: string): Material {
    if (this.own.has(material)) return material;
    const key = `${name} ${material.uuid}`;
    const known = this.coats.get(key);
    if (known) return known;
    const coat = material.clone();
    // The same shader, so that nothing has to be compiled.
    coat.onBeforeCompile = material.onBeforeCompile;
    coat.customProgramCacheKey = material.customProgramCacheKey;
    if (material.defines) coat.defines = material.defines;
    coat.color.setRGB(...paint);
    coat.emissive.setRGB(...glow);
    this.coats.set(key, coat);
    this.own.add(coat);
    return coat;
  }

  dispose(): void {
    for (const coat of this.own) coat.dispose();
  }
}

/** A cloth that hangs from a pole and takes the colour of its side. */
export function makeStandards(): InstancedMesh {
  const built = new KeepMeshBuilder();
  built.cyl(0, 0, 0.09, 0, 5, WOOD, 5);
  built.beam([-0.95, 4.8, 0], [0.95, 4.8, 0], 0.14, 0.14, WOOD);
  for (const side of [-1, 1]) built.pennon(0, 0.12 * side, 0, side, 1.6, 2.8, 4.8, WHITE);
  built.gem(0, 5.2, 0, 0.24, 0.32, WHITE, 4);
  const standards = new InstancedMesh(built.build(), new MeshLambertMaterial({ vertexColors: true }), STANDARDS);
  standards.frustumCulled = false;
  standards.castShadow = true;
  showSlots(standards, 0);
  return standards;
}
