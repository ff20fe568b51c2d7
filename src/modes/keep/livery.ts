import { Color, InstancedMesh, type Material, Mesh, MeshLambertMaterial, type Object3D, Vector3, Vector4 } from 'three';
import type { Rgb } from '../../core/color';
import { showSlots } from './crowd';
import { KeepMeshBuilder, toColour } from './meshbuilder';

/** What fighters wear of their side's colour: light around their edges, and standards over their ranks. */

/** Light around everybody's edges; within them he keeps his own colours. */
const EDGES = { friend: new Color(0x2f9dff), foe: new Color(0xff3a22) } as const;

/** What a machine's many plates have in common, so that from afar it is one thing. */
const STEEL = { friend: new Color(0x5f86b8), foe: new Color(0xa8523c) } as const;

/** How strong the light is; how much of an edge is that of a plain round body; how much a machine is its side's steel. */
const LOOKS = {
  hero: { light: 0.9, round: 0.4, steel: 0, facets: 1 },
  mech: { light: 0.75, round: 0.5, steel: 0.4, facets: 0.5 },
} as const;

const ROUND = /* glsl */ `
vec3 sideRound = normalize(vec3(position.x, 0.3 * (position.y - 1.0), position.z) + 0.0001);
vSideRound = normalMatrix * sideRound;
objectNormal = normalize(mix(sideRound, objectNormal, uSideLook.z));
#include <defaultnormal_vertex>`;

const HEAD = /* glsl */ `
uniform vec4 uSide;
uniform vec3 uSideLook;
uniform vec3 uSideSteel;
varying vec3 vSideRound;
`;
const TONE = /* glsl */ `
#include <color_fragment>
diffuseColor.rgb = mix(diffuseColor.rgb, uSideSteel, uSideLook.y);
`;
const EDGE = /* glsl */ `
vec3 sideView = normalize(vViewPosition);
float sideEdge = 1.0 - mix(abs(dot(sideView, normal)), abs(dot(sideView, normalize(vSideRound))), uSideLook.x);
float sideSun = 0.0;
#if NUM_DIR_LIGHTS > 0
  sideSun = smoothstep(0.05, 0.7, dot(normal, directionalLights[0].direction));
#endif
outgoingLight = mix(outgoingLight, uSide.rgb, uSide.a * (1.0 - 0.7 * sideSun) * smoothstep(0.36, 0.82, sideEdge));
#if NUM_DIR_LIGHTS > 0
  outgoingLight += 0.1 * uSideLook.z * directionalLights[0].color * sideSun * smoothstep(0.3, 0.75, sideEdge);
#endif
#include <opaque_fragment>`;

const WOOD = toColour([96, 74, 56]);
const WHITE: Rgb = [1, 1, 1];
/** So many standards at most. */
const STANDARDS = 32;

export class Livery {
  private readonly coats = new Map<string, Material>();
  private readonly own = new Set<Material>();

  /** Whatever is seen of a fighter; who rides a machine keeps a hero's look. */
  dress(figure: Object3D, side: keyof typeof EDGES, rider: Object3D | null): void {
    rider?.traverse((part) => this.clothe(part, side, 'hero'));
    figure.traverse((part) => this.clothe(part, side, rider ? 'mech' : 'hero'));
  }

  private clothe(part: Object3D, side: keyof typeof EDGES, kind: keyof typeof LOOKS): void {
    if (part instanceof Mesh && part.material instanceof MeshLambertMaterial) {
      part.material = this.coat(part.material, side, kind);
    }
  }

  private coat(material: MeshLambertMaterial, side: keyof typeof EDGES, kind: keyof typeof LOOKS): Material {
    if (this.own.has(material)) return material;
    const key = `${side} ${kind} ${material.uuid}`;
    const known = this.coats.get(key);
    if (known) return known;
    const coat = material.clone();
    if (material.defines) coat.defines = material.defines;
    const { r, g, b } = EDGES[side];
    const { light, round, steel, facets } = LOOKS[kind];
    const edge = new Vector4(r, g, b, light);
    const look = new Vector3(round, steel, facets);
    coat.onBeforeCompile = (shader, renderer) => {
      material.onBeforeCompile(shader, renderer);
      Object.assign(shader.uniforms, {
        uSide: { value: edge },
        uSideLook: { value: look },
        uSideSteel: { value: STEEL[side] },
      });
      shader.vertexShader = `uniform vec3 uSideLook;\nvarying vec3 vSideRound;\n${shader.vertexShader}`.replace(
        '#include <defaultnormal_vertex>',
        ROUND,
      );
      shader.fragmentShader = `${HEAD}${shader.fragmentShader}`
        .replace('#include <color_fragment>', TONE)
        .replace('#include <opaque_fragment>', EDGE);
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
