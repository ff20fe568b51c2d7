import { Color, InstancedMesh, type Material, Mesh, MeshLambertMaterial, type Object3D, Vector4 } from 'three';
import type { MechRigRecord } from '../../art/figures/mech/statue';
import type { Rgb } from '../../core/color';
import { showSlots } from './crowd';
import { KeepMeshBuilder, toColour } from './meshbuilder';

/** What fighters wear of their side's colour: light around their edges, and standards over their ranks. */

/** Light around everybody's edges; within them he keeps his own colours. */
const EDGES = { friend: new Color(0x2f9dff), foe: new Color(0xff3a22) } as const;

/** The cloth over a machine's trunk; all else of it is pale steel and brass, so that from afar it is a few large things. */
const CLOTH = { friend: new Color(0x2458a8), foe: new Color(0xa82824) } as const;

/** How strong the light is; how much of an edge is that of a plain round body; how much each facet shows. */
const LOOKS = {
  hero: { light: 0.9, round: 0.4, facets: 1 },
  mech: { light: 0.8, round: 0.5, facets: 0.6 },
} as const;

/** Where the trunk begins over a shape's origin, in shares of its height over the feet: an arm is never so long. */
const BEGINS = { feet: 1, trunk: 0, arm: 9 } as const;

const ROUND = /* glsl */ `
vec3 sideRound = normalize(vec3(position.x, 0.3 * (position.y - 1.0), position.z) + 0.0001);
vSideRound = normalMatrix * sideRound;
objectNormal = normalize(mix(sideRound, objectNormal, uSideLook.y));
vSideAt = position.yz / max(uSideLook.z, 0.01) - vec2(uSideLook.w, 0.0);
#include <defaultnormal_vertex>`;

const HEAD = /* glsl */ `
uniform vec4 uSide;
uniform vec4 uSideLook;
uniform vec3 uSideCloth;
varying vec3 vSideRound;
varying vec2 vSideAt;
`;
const TONE = /* glsl */ `
#include <color_fragment>
if (uSideLook.z > 0.0) {
  vec3 own = diffuseColor.rgb;
  float most = max(own.r, max(own.g, own.b));
  float pure = (most - min(own.r, min(own.g, own.b))) / (most + 0.001);
  // Bright yellow is brass, all else steel, light or dark.
  float brass = smoothstep(0.55, 0.75, pure) * smoothstep(0.25, 0.45, own.g / (own.r + 0.001));
  brass *= step(own.b, own.r) * smoothstep(0.2, 0.35, own.r);
  float pale = smoothstep(0.0, 0.1, dot(own, vec3(0.3, 0.5, 0.2)));
  diffuseColor.rgb = mix(mix(vec3(0.08, 0.09, 0.12), vec3(0.33, 0.41, 0.5), pale), vec3(0.75, 0.42, 0.1), brass);
  float cloth = step(0.02, vSideAt.x) * step(vSideAt.x, 0.56) * step(abs(vSideAt.y), 0.37);
  diffuseColor.rgb = mix(diffuseColor.rgb, uSideCloth, cloth * (1.0 - brass));
}
`;
const EDGE = /* glsl */ `
vec3 sideView = normalize(vViewPosition);
float sideEdge = 1.0 - mix(abs(dot(sideView, normal)), abs(dot(sideView, normalize(vSideRound))), uSideLook.x);
float sideSun = 0.0;
// Whoever fights is a little lighter than the ground.
outgoingLight += 0.16 * diffuseColor.rgb;
#if NUM_DIR_LIGHTS > 0
  sideSun = smoothstep(0.05, 0.7, dot(normal, directionalLights[0].direction));
#endif
outgoingLight = mix(outgoingLight, uSide.rgb, uSide.a * (1.0 - 0.8 * sideSun) * smoothstep(0.6, 0.88, sideEdge));
#if NUM_DIR_LIGHTS > 0
  outgoingLight += 0.1 * uSideLook.y * directionalLights[0].color * sideSun * smoothstep(0.3, 0.75, sideEdge);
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
  dress(figure: Object3D, side: keyof typeof EDGES, mech: MechRigRecord | null): void {
    const clothe = (root: Object3D, high: number, over: number): void =>
      root.traverse((part) => {
        if (part instanceof Mesh && part.material instanceof MeshLambertMaterial) {
          part.material = this.coat(part.material, side, high, over);
        }
      });
    if (mech) {
      const { up, sh, pivot } = mech.art;
      clothe(mech.rider, 0, BEGINS.feet);
      for (const arm of sh) clothe(arm, pivot, BEGINS.arm);
      clothe(up, pivot, BEGINS.trunk);
    }
    clothe(figure, mech?.art.pivot ?? 0, BEGINS.feet);
  }

  /** `high` is from a machine's feet to its trunk, 0 for who walks; `over` is one of `BEGINS`. */
  private coat(material: MeshLambertMaterial, side: keyof typeof EDGES, high: number, over: number): Material {
    if (this.own.has(material)) return material;
    const key = `${side} ${high} ${over} ${material.uuid}`;
    const known = this.coats.get(key);
    if (known) return known;
    const coat = material.clone();
    if (material.defines) coat.defines = material.defines;
    const { r, g, b } = EDGES[side];
    const { light, round, facets } = LOOKS[high ? 'mech' : 'hero'];
    const edge = new Vector4(r, g, b, light);
    const look = new Vector4(round, facets, high, over);
    coat.onBeforeCompile = (shader, renderer) => {
      material.onBeforeCompile(shader, renderer);
      Object.assign(shader.uniforms, {
        uSide: { value: edge },
        uSideLook: { value: look },
        uSideCloth: { value: CLOTH[side] },
      });
      shader.vertexShader =
        `uniform vec4 uSideLook;\nvarying vec3 vSideRound;\nvarying vec2 vSideAt;\n${shader.vertexShader}`.replace(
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
