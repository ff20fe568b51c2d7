import { Color, InstancedMesh, type Material, Mesh, MeshLambertMaterial, type Object3D, Vector4 } from 'three';
import type { Rgb } from '../../core/color';
import { showSlots } from './crowd';
import { KeepMeshBuilder, toColour } from './meshbuilder';

/** What fighters wear of their side's colour: light around their edges, and standards over their ranks. */

/** Light around everybody's edges; within them he keeps his own colours. */
const EDGES = { friend: new Color(0x2f9dff), foe: new Color(0xff3a22) } as const;

/** How strong it is: machines have edges everywhere. */
const STRENGTH = { hero: 0.95, mech: 0.4 } as const;

const EDGE = /* glsl */ `
float sideEdge = 1.0 - abs(dot(normalize(vViewPosition), normal));
float sideSun = 0.0;
#if NUM_DIR_LIGHTS > 0
  sideSun = smoothstep(0.05, 0.7, dot(normal, directionalLights[0].direction));
#endif
outgoingLight = mix(outgoingLight, uSide.rgb, uSide.a * (1.0 - 0.7 * sideSun) * smoothstep(0.34, 0.64, sideEdge));
#if NUM_DIR_LIGHTS > 0
  outgoingLight += 0.13 * directionalLights[0].color * sideSun * smoothstep(0.3, 0.75, sideEdge);
#endif
#include <opaque_fragment>`;

const WOOD = toColour([96, 74, 56]);
const WHITE: Rgb = [1, 1, 1];
/** So many standards at most. */
const STANDARDS = 32;

export class Livery {
  private readonly coats = new Map<string, Material>();
  private readonly own = new Set<Material>();

  /** Whatever is seen of a fighter. */
  dress(figure: Object3D, side: keyof typeof EDGES, mech: boolean): void {
    figure.traverse((part) => {
      if (part instanceof Mesh && part.material instanceof MeshLambertMaterial) {
        part.material = this.coat(part.material, side, mech ? 'mech' : 'hero');
      }
    });
  }

  private coat(material: MeshLambertMaterial, side: keyof typeof EDGES, kind: keyof typeof STRENGTH): Material {
    if (this.own.has(material)) return material;
    const key = `${side} ${kind} ${material.uuid}`;
    const known = this.coats.get(key);
    if (known) return known;
    const coat = material.clone();
    if (material.defines) coat.defines = material.defines;
    const { r, g, b } = EDGES[side];
    const light = new Vector4(r, g, b, STRENGTH[kind]);
    coat.onBeforeCompile = (shader, renderer) => {
      material.onBeforeCompile(shader, renderer);
      shader.uniforms.uSide = { value: light };
      shader.fragmentShader = `uniform vec4 uSide;\n${shader.fragmentShader}`.replace(
        '#include <opaque_fragment>',
        EDGE,
      );
    };
    const program = material.customProgramCacheKey();
    coat.customProgramCacheKey = () => `${program} side`;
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
