/*
 * Draws the scene once more with a single override material, filling a target with normals and a
 * depth texture for the ambient occlusion pass. `NormalPass.render` first hides whatever
 * `castsShade` rejects by emptying its layer mask, then draws, then puts masks, background and
 * clear colour back even if drawing throws. As one material stands in for all, its
 * `onBeforeRender` fetches the alpha test and clipping plane of the object's own material just
 * before that object is drawn.
 */
import {
  type Camera,
  Color,
  DepthTexture,
  HalfFloatType,
  type Material,
  Matrix3,
  type Mesh,
  NearestFilter,
  NoBlending,
  type Object3D,
  type Scene,
  ShaderLib,
  ShaderMaterial,
  type Texture,
  UniformsUtils,
  Vector4,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';

/** Normals and depth of all that is solid: what the shade in corners is worked out from. */

const FACING = new Color(0x7777ff);
/** Keeps everything. */
const NO_CLIP = new Vector4(0, 0, 0, 1);

/**
 * Throws when the anchor is absent, since a silent miss would leave the shader without its cuts.
 * The replacement is a function so that a `$` in the text is taken literally.
 */
function insert(source: string, after: string, text: string): string {
  if (!source.includes(after)) throw new Error(`post: ${after}`);
  return source.replace(after, () => `${after}\n${text}`);
}

const VERTEX_HEAD = /* glsl */ `
uniform mat3 uCutM;
varying vec2 vCutUv;
varying vec3 vWorld;
`;
/**
 * The world position is worked out here, with batch and instance matrices applied before the
 * model's, because the clipping plane is tested in world space.
 */
const VERTEX_BODY = /* glsl */ `
vCutUv = ( uCutM * vec3( uv, 1.0 ) ).xy;
vec4 worldSpot = vec4( transformed, 1.0 );
#ifdef USE_BATCHING
  worldSpot = batchingMatrix * worldSpot;
#endif
#ifdef USE_INSTANCING
  worldSpot = instanceMatrix * worldSpot;
#endif
vWorld = ( modelMatrix * worldSpot ).xyz;
`;
const FRAGMENT_HEAD = /* glsl */ `
uniform sampler2D uCutMap;
uniform float uCut;
uniform vec4 uClip;
varying vec2 vCutUv;
varying vec3 vWorld;
`;
/**
 * A `uCut` of 0 skips the test for holes, and `NO_CLIP` yields 0 + 1, which is never below 0.
 */
const FRAGMENT_BODY = /* glsl */ `
if ( uCut > 0.0 && texture2D( uCutMap, vCutUv ).a < uCut ) discard;
if ( dot( uClip.xyz, vWorld ) + uClip.w < 0.0 ) discard;
`;

type Cut = Material & { readonly map?: Texture | null };

/** Of a list of materials, the one that the current group is drawn with. */
function ownMaterial(object: Object3D, group: unknown): Cut | undefined {
  const { material } = object as Partial<Mesh>;
  if (!Array.isArray(material)) return material;
  const index = (group as { materialIndex?: number } | null)?.materialIndex ?? 0;
  return material[index] ?? material[0];
}

/** Draws normals; leaves with holes and clipped shapes count only where they are seen. */
function aoNormalMaterial(): ShaderMaterial {
  const { uniforms, vertexShader, fragmentShader } = ShaderLib.normal;
  // The spread below copies references, so these holders stay the ones that the material reads.
  const cut = {
    uCutMap: { value: null as Texture | null },
    uCut: { value: 0 },
    uCutM: { value: new Matrix3() },
    uClip: { value: NO_CLIP.clone() },
  };
  const material = new ShaderMaterial({
    uniforms: { ...UniformsUtils.clone(uniforms), ...cut },
    vertexShader: insert(
      insert(vertexShader, '#include <uv_pars_vertex>', VERTEX_HEAD),
      '#include <project_vertex>',
      VERTEX_BODY,
    ),
    fragmentShader: insert(
      insert(fragmentShader, '#include <uv_pars_fragment>', FRAGMENT_HEAD),
      '#include <clipping_planes_fragment>',
      FRAGMENT_BODY,
    ),
    blending: NoBlending,
  });
  material.onBeforeRender = (_renderer, _scene, _camera, _geometry, object, group) => {
    const own = ownMaterial(object, group);
    // A map matters only together with an alpha test; without one the shape counts as whole.
    const map = own && own.alphaTest > 0 ? (own.map ?? null) : null;
    cut.uCutMap.value = map;
    cut.uCut.value = map && own ? own.alphaTest : 0;
    if (map) {
      if (map.matrixAutoUpdate) map.updateMatrix();
      cut.uCutM.value.copy(map.matrix);
    }
    const plane = own?.clippingPlanes?.[0];
    if (plane) cut.uClip.value.set(plane.normal.x, plane.normal.y, plane.normal.z, plane.constant);
    else cut.uClip.value.copy(NO_CLIP);
    // Objects drawn in a row share this material, and without the flag the renderer could keep the
    // values of the one before.
    material.uniformsNeedUpdate = true;
  };
  return material;
}

const solid = (material: Material | undefined): boolean =>
  material !== undefined && !material.transparent && material.depthWrite;

/** Light, glass, sprites and clouds of points throw no shade into corners. */
export function castsShade(object: Object3D): boolean {
  const { isMesh, material } = object as Partial<Mesh>;
  // Groups and other plain nodes have no material and pass, so they are left alone; sprites,
  // points and lines have one and fail.
  if (!isMesh) return !('material' in object);
  if (object.userData.noAo) return false;
  return Array.isArray(material) ? material.some(solid) : solid(material);
}

export class NormalPass {
  readonly target: WebGLRenderTarget;
  readonly depth = new DepthTexture(1, 1);
  private readonly material = aoNormalMaterial();
  private readonly hidden: Object3D[] = [];
  private readonly masks: number[] = [];
  private readonly clearColor = new Color();

  constructor() {
    this.target = new WebGLRenderTarget(1, 1, {
      type: HalfFloatType,
      minFilter: NearestFilter,
      magFilter: NearestFilter,
      depthTexture: this.depth,
    });
  }

  private hide(scene: Scene): void {
    scene.traverseVisible((object) => {
      if (castsShade(object)) return;
      this.hidden.push(object);
      this.masks.push(object.layers.mask);
      // A mask of 0 matches no camera, yet children are still visited and judged by themselves,
      // which setting `visible` to false would prevent.
      object.layers.mask = 0;
    });
  }

  private restore(): void {
    this.hidden.forEach((object, i) => {
      object.layers.mask = this.masks[i] ?? 1;
    });
    // Both lists run in step and must be emptied together, or the next frame would write back
    // stale masks.
    this.hidden.length = this.masks.length = 0;
  }

  render(renderer: WebGLRenderer, scene: Scene, camera: Camera): void {
    const { background } = scene;
    renderer.getClearColor(this.clearColor);
    const alpha = renderer.getClearAlpha();
    this.hide(scene);
    scene.background = null;
    scene.overrideMaterial = this.material;
    try {
      // Pixels that nothing covers keep this colour as their normal.
      renderer.setClearColor(FACING, 1);
      renderer.setRenderTarget(this.target);
      renderer.clear();
      renderer.render(scene, camera);
    } finally {
      scene.overrideMaterial = null;
      scene.background = background;
      this.restore();
      renderer.setClearColor(this.clearColor, alpha);
    }
  }

  dispose(): void {
    this.target.dispose();
    this.depth.dispose();
    this.material.dispose();
  }
}
