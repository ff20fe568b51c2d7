/*
 * Draws many round points that face the camera in one call, either as soft smoke or as lights that
 * add up. The owner writes straight into the arrays of places, sizes and opacities, which are the
 * very memory of the geometry's attributes, and then calls flush to set how many are drawn and to
 * send them. Just before drawing, the factor from metres to pixels is taken from the current
 * camera and target.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  DynamicDrawUsage,
  NormalBlending,
  type PerspectiveCamera,
  Points,
  ShaderMaterial,
  type WebGLRenderer,
} from 'three';

/** Round sprites whose size is given in metres: puffs of smoke, and small lights. */

const VERTEX = /* glsl */ `
attribute float aSize;
attribute float aA;
uniform float uScale;
varying float vA;
void main() {
  vec4 at = modelViewMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * at;
  vA = aA;
  float size = aSize * uScale / max(0.1, -at.z);
  #ifdef GLOW
    size = max(3.0, size);
  #endif
  gl_PointSize = aA <= 0.002 ? 0.0 : size;
}`;

/**
 * The falloff k is 1 in the middle and 0 at the rim; at half the radius d is 0.25 and k is 0.5625.
 * A glow fades through its colour and keeps alpha at 1, while a puff fades through alpha.
 */
const FRAGMENT = /* glsl */ `
uniform vec3 uCol;
varying float vA;
void main() {
  if (vA <= 0.002) discard;
  vec2 q = gl_PointCoord * 2.0 - 1.0;
  float d = dot(q, q);
  if (d > 1.0) discard;
  float k = (1.0 - d) * (1.0 - d);
  #ifdef GLOW
    gl_FragColor = vec4(uCol * vA * (exp(-22.0 * d) * 1.6 + 0.16 * k), 1.0);
  #else
    // Darker below, so that each puff looks round.
    gl_FragColor = vec4(uCol * (0.86 + 0.14 * (1.0 - q.y)), vA * k);
  #endif
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

function pointSpriteMaterial(glow: boolean): ShaderMaterial {
  return new ShaderMaterial({
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    uniforms: { uScale: { value: 1 }, uCol: { value: new Color(1, 1, 1) } },
    defines: glow ? { GLOW: '' } : {},
    blending: glow ? AdditiveBlending : NormalBlending,
    transparent: true,
    depthWrite: false,
  });
}

export class PointSprites extends Points<BufferGeometry, ShaderMaterial> {
  readonly places: Float32Array;
  readonly sizes: Float32Array;
  readonly alphas: Float32Array;

  constructor(count: number, glow: boolean) {
    super(new BufferGeometry(), pointSpriteMaterial(glow));
    const add = (name: string, width: number): Float32Array => {
      const store = new Float32Array(count * width);
      this.geometry.setAttribute(name, new BufferAttribute(store, width).setUsage(DynamicDrawUsage));
      return store;
    };
    this.places = add('position', 3);
    this.sizes = add('aSize', 1);
    this.alphas = add('aA', 1);
    this.geometry.setDrawRange(0, 0);
    // Places change after a bounding sphere has been worked out, so culling by it could drop
    // sprites that are in view.
    this.frustumCulled = false;
    this.renderOrder = glow ? 3 : 2;
    this.userData.noBatch = this.userData.noAo = true;
  }

  get color(): Color {
    return this.material.uniforms.uCol?.value;
  }

  /** A size in metres becomes pixels by the height of the picture and the camera's angle. */
  override onBeforeRender = (renderer: WebGLRenderer, _scene: unknown, camera: unknown): void => {
    // With a matrix element of 1 and a picture 1000 pixels high the factor is 500, so a sprite of
    // 2 m at 10 m becomes 100 pixels wide.
    const { uScale } = this.material.uniforms;
    const high = renderer.getRenderTarget()?.height ?? renderer.domElement.height;
    if (uScale) uScale.value = ((camera as PerspectiveCamera).projectionMatrix.elements[5] ?? 1) * high * 0.5;
  };

  /** Draws the first so many, and sends them anew. */
  flush(count: number): void {
    this.geometry.setDrawRange(0, count);
    // With a count of 0 nothing is drawn, so the upload is skipped.
    for (const name in this.geometry.attributes) {
      const attribute = this.geometry.attributes[name];
      if (attribute) attribute.needsUpdate = count > 0;
    }
  }
}
