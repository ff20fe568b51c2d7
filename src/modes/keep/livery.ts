/*
 * Recolours figures by side without touching the materials they came with: each Lambert material
 * is cloned once per side, and the clone's shader gets a coloured edge. Machines are first recast
 * into plain shapes, which are kept per side and kind. Livery owns the clones and shapes that it
 * caches, and frees them together. The standards are a separate instanced mesh that the caller
 * owns.
 */
import { Color, InstancedMesh, type Material, Mesh, MeshLambertMaterial, type Object3D } from 'three';
import { registerVariants } from '../../art/drawing/variants';
import { plainMech } from '../../art/figures/mech/plain';
import type { MechRigRecord, MechShapes } from '../../art/figures/mech/statue';
import type { Rgb } from '../../core/color';
import { showSlots } from './crowd';
import { KeepMeshBuilder, toColour } from './meshbuilder';

/** What fighters wear of their side's colour: light around their edges, and standards over their ranks. */

/** Light around everybody's edges; within them he keeps his own colours. */
const EDGES = { friend: new Color(0x2f9dff), foe: new Color(0xff3a22) } as const;

/** The cloth that a machine wears. */
const CLOTH = { friend: 0x2458a8, foe: 0xa82824 } as const;

/**
 * Points from (0, 1, 0) to the vertex, with height flattened, as the normal of a simple round body
 * in view space. The small addend keeps normalize() from a zero vector. The include stands at the
 * end because this text replaces that very line.
 */
const ROUND = /* glsl */ `
vSideRound = normalMatrix * normalize(vec3(position.x, 0.3 * (position.y - 1.0), position.z) + 0.0001);
#include <defaultnormal_vertex>`;

/**
 * Runs just before the lit colour is written out. The edge value is 0 where the surface faces the
 * viewer and 1 at the outline, and the side's colour sets in between 0.6 and 0.88. It covers up to
 * 0.9 of the light in shade, but only 0.18 in full sun (0.9 * 0.2).
 */
const EDGE = /* glsl */ `
vec3 sideView = normalize(vViewPosition);
// In part the edge of a plain round body.
float sideEdge = 1.0 - mix(abs(dot(sideView, normal)), abs(dot(sideView, normalize(vSideRound))), 0.4);
float sideSun = 0.0;
// Whoever fights is a little lighter than the ground.
outgoingLight += 0.16 * diffuseColor.rgb;
// Under the low sun white stays warm, and keeps its folds.
float sidePale = smoothstep(0.5, 0.85, min(diffuseColor.r, min(diffuseColor.g, diffuseColor.b)));
outgoingLight *= mix(vec3(1.0), vec3(1.04, 0.98, 0.9) / (1.0 + 0.45 * outgoingLight.r), sidePale);
#if NUM_DIR_LIGHTS > 0
  sideSun = smoothstep(0.05, 0.7, dot(normal, directionalLights[0].direction));
#endif
outgoingLight = mix(outgoingLight, uSide, 0.9 * (1.0 - 0.8 * sideSun) * smoothstep(0.6, 0.88, sideEdge));
#if NUM_DIR_LIGHTS > 0
  outgoingLight += 0.1 * directionalLights[0].color * sideSun * smoothstep(0.3, 0.75, sideEdge);
#endif
#include <opaque_fragment>`;

const WOOD = toColour([96, 74, 56]);
const WHITE: Rgb = [1, 1, 1];
/** So many standards at most. */
const STANDARDS = 32;

export class Livery {
  private readonly coats = new Map<string, Material>();
  private readonly own = new Set<Material>();
  private readonly mechs = new Map<string, MechShapes>();

  /** Whatever is seen of a fighter; a machine is a few large shapes under its side's cloth. */
  dress(figure: Object3D, side: keyof typeof EDGES, mech: MechRigRecord | null): void {
    if (mech) mech.art.recast(this.shapes(mech, side));
    figure.traverse((part) => {
      // Parts with a list of materials, or with one of another type, stay as they are.
      if (part instanceof Mesh && part.material instanceof MeshLambertMaterial) {
        part.material = this.coat(part.material, side);
      }
    });
  }

  private shapes({ k, art }: MechRigRecord, side: keyof typeof EDGES): MechShapes {
    const key = `${side} ${k}`;
    const shapes = this.mechs.get(key) ?? plainMech(k, CLOTH[side], art.tips);
    this.mechs.set(key, shapes);
    return shapes;
  }

  private coat(material: MeshLambertMaterial, side: keyof typeof EDGES): Material {
    // A figure dressed again already wears coats; without this check each round would wrap one
    // more coat around the last.
    if (this.own.has(material)) return material;
    const key = `${side} ${material.uuid}`;
    const known = this.coats.get(key);
    if (known) return known;
    // Some figures walk and some don't: each kind needs a program of its own.
    const coat = registerVariants(material.clone());
    if (material.defines) coat.defines = material.defines;
    coat.onBeforeCompile = (shader, renderer) => {
      // clone() doesn't take this hook along, so the source's own changes are run first. They must
      // leave both include lines in place, or the replacements below find nothing.
      material.onBeforeCompile(shader, renderer);
      shader.uniforms.uSide = { value: EDGES[side] };
      shader.vertexShader = `varying vec3 vSideRound;\n${shader.vertexShader}`.replace(
        '#include <defaultnormal_vertex>',
        ROUND,
      );
      shader.fragmentShader = `uniform vec3 uSide;\nvarying vec3 vSideRound;\n${shader.fragmentShader}`.replace(
        '#include <opaque_fragment>',
        EDGE,
      );
    };
    const program = material.customProgramCacheKey();
    // The renderer shares programs by this key. Its default is the text of the hook, which is the
    // same for every coat even when the wrapped hooks differ. Both sides may share one program, as
    // their colour is a uniform.
    coat.customProgramCacheKey = () => `${program} side`;
    this.coats.set(key, coat);
    this.own.add(coat);
    return coat;
  }

  dispose(): void {
    // Only the clones: the source materials belong to whoever made the figures.
    for (const coat of this.own) coat.dispose();
    for (const { full, lower, upper, up, fo, arm } of this.mechs.values()) {
      for (const shape of [full, lower, ...upper, ...up, ...fo, ...arm]) shape?.dispose();
    }
  }
}

/** A cloth that hangs from a pole and takes the colour of its side. */
export function makeStandards(): InstancedMesh {
  const built = new KeepMeshBuilder();
  built.cyl(0, 0, 0.09, 0, 5, WOOD, 5);
  built.beam([-0.95, 4.8, 0], [0.95, 4.8, 0], 0.14, 0.14, WOOD);
  // Each cloth is seen from one side only, so two hang back to back, 0.12 from the middle and
  // clear of the pole's radius of 0.09.
  for (const side of [-1, 1]) built.pennon(0, 0.12 * side, 0, side, 1.6, 2.8, 4.8, WHITE);
  built.gem(0, 5.2, 0, 0.24, 0.32, WHITE, 4);
  const standards = new InstancedMesh(built.build(), new MeshLambertMaterial({ vertexColors: true }), STANDARDS);
  // The places of the instances change later, and a bounding sphere from before would hide
  // standards that are in view.
  standards.frustumCulled = false;
  standards.castShadow = true;
  showSlots(standards, 0);
  return standards;
}
