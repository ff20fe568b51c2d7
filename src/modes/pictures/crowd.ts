import {
  type BufferGeometry,
  Color,
  DoubleSide,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  Mesh,
  PlaneGeometry,
  ShaderMaterial,
  type ShaderMaterialParameters,
  type Texture,
  Vector2,
} from 'three';
import type { WalkAtlas } from './sheetcut';

/** Drawn figures as squares that face the camera, all of them in one call. */

/** Colours a figure: by the light around it, and red where it is hit. */
export const FIGURE_PIXEL = /* glsl */ `
uniform sampler2D uMap;
uniform vec3 uTint;
uniform float uCut;
uniform float uA2c;
varying vec2 vAt;
varying float vFlash;
vec4 figurePixel() {
  vec4 texel = texture2D(uMap, vAt);
  if (texel.a < uCut) discard;
  return vec4(mix(texel.rgb * uTint, vec3(1.0, 0.32, 0.22), vFlash * 0.55), mix(1.0, texel.a, uA2c));
}`;

export const pixelUniforms = (map: Texture, a2c: boolean) => ({
  uMap: { value: map },
  uTint: { value: new Color(1, 1, 1) },
  uCut: { value: a2c ? 0.2 : 0.5 },
  uA2c: { value: a2c ? 1 : 0 },
});

/** Squares of which each has numbers of its own; only those in use are sent and drawn. */
export class Squares {
  readonly mesh: Mesh<BufferGeometry, ShaderMaterial>;
  n = 0;
  private readonly geometry = new InstancedBufferGeometry();
  private readonly numbers: readonly InstancedBufferAttribute[];

  constructor(
    readonly cap: number,
    /** How many numbers each attribute holds. */
    sizes: Readonly<Record<string, number>>,
    material: ShaderMaterialParameters,
  ) {
    const square = new PlaneGeometry(1, 1).translate(0.5, 0.5, 0);
    this.geometry.setIndex(square.getIndex());
    this.geometry.setAttribute('position', square.getAttribute('position'));
    this.numbers = Object.entries(sizes).map(([name, size]) => {
      const attribute = new InstancedBufferAttribute(new Float32Array(cap * size), size).setUsage(DynamicDrawUsage);
      this.geometry.setAttribute(name, attribute);
      return attribute;
    });
    this.geometry.instanceCount = 0;
    this.mesh = new Mesh(this.geometry, new ShaderMaterial({ side: DoubleSide, ...material }));
    this.mesh.frustumCulled = false;
  }

  begin(): void {
    this.n = 0;
  }

  /** One more, with its numbers in the order of the attributes; beyond the capacity nothing happens. */
  put(...values: readonly number[]): void {
    if (this.n >= this.cap) return;
    let at = 0;
    for (const { array, itemSize } of this.numbers) {
      for (let k = 0; k < itemSize; k++) array[this.n * itemSize + k] = values[at++] ?? 0;
    }
    this.n++;
  }

  end(): void {
    this.geometry.instanceCount = this.n;
    for (const attribute of this.numbers) {
      attribute.clearUpdateRanges();
      attribute.addUpdateRange(0, this.n * attribute.itemSize);
      attribute.needsUpdate = this.n > 0;
    }
  }

  dispose(): void {
    this.mesh.removeFromParent();
    this.geometry.dispose();
    this.mesh.material.dispose();
  }
}

const VERTEX = /* glsl */ `
attribute vec3 iPos;
attribute float iCell;
attribute float iSize;
attribute float iFlash;
uniform vec2 uGrid;
uniform float uBias;
uniform float uFoot;
varying vec2 vAt;
varying float vFlash;
void main() {
  vec4 at = modelViewMatrix * vec4(iPos, 1.0);
  at.xy += (position.xy - vec2(0.5, uFoot)) * iSize;
  // A little nearer, so that the ground doesn't cut the feet.
  at.xyz -= normalize(at.xyz) * iSize * uBias;
  gl_Position = projectionMatrix * at;
  float row = floor((iCell + 0.5) / uGrid.x);
  vAt = (vec2(iCell - row * uGrid.x, uGrid.y - 1.0 - row) + position.xy) / uGrid;
  vFlash = iFlash;
}`;

const FRAGMENT = /* glsl */ `${FIGURE_PIXEL}
void main() {
  gl_FragColor = figurePixel();
  #include <colorspace_fragment>
}`;

const FOOT = 0.22;

export class SpriteCrowd {
  private readonly squares: Squares;

  constructor(
    atlas: Pick<WalkAtlas, 'tex' | 'cols' | 'rows'> & { readonly foot?: number },
    cap = 1024,
    { a2c = false } = {},
  ) {
    this.squares = new Squares(
      cap,
      { iPos: 3, iCell: 1, iSize: 1, iFlash: 1 },
      {
        vertexShader: VERTEX,
        fragmentShader: FRAGMENT,
        alphaToCoverage: a2c,
        uniforms: {
          ...pixelUniforms(atlas.tex, a2c),
          uGrid: { value: new Vector2(atlas.cols, atlas.rows) },
          uBias: { value: 0.35 },
          uFoot: { value: atlas.foot ?? FOOT },
        },
      },
    );
  }

  get mesh(): Mesh {
    return this.squares.mesh;
  }

  begin(): void {
    this.squares.begin();
  }

  /** A figure with its feet at this place, from a cell of the atlas whose side is `size` metres. */
  put(x: number, y: number, z: number, cell: number, size: number, flash = 0): void {
    this.squares.put(x, y, z, cell, size, flash);
  }

  end(): void {
    this.squares.end();
  }

  dispose(): void {
    this.squares.dispose();
  }
}
