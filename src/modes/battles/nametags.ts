/*
 * Paints each fighter's first name into one strip of a shared texture, then draws the strips as
 * instanced planes that face the camera. The constructor paints once; update packs the fighters
 * that get a label into the first instances and writes into aRow which strip each one shows. That
 * row is the fighter's index in the constructor's list, so the list must keep its order.
 */
import {
  type CanvasTexture,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  PlaneGeometry,
  type Scene,
  ShaderMaterial,
} from 'three';
import { canvasTexture } from '../../art/drawing/paint';
import { firstName } from '../../core/tables/names';
import type { ShowFighter } from './types';

/** Who is who: first names over the heads, in the colour of their side. All of them are one picture and one draw call. */

const TILE = { width: 256, height: 48 } as const;
const HIGH = 0.44;
/**
 * 0.44 * 256 / 48 is about 2.35, the tile's own proportions, so the letters are not stretched.
 */
const WIDE = (HIGH * TILE.width) / TILE.height;
const ABOVE_BAR = 0.34;
const TONES = ['#bfe6ff', '#ffc4b8'] as const;

/**
 * Only an instance's centre goes through its matrix; the corners are added in view space, which
 * turns the plane to the camera. Rows count from the top and v from the bottom: with 4 rows, row 1
 * covers v from 0.75 down to 0.5.
 */
const VERTEX = /* glsl */ `
attribute float aRow;
uniform float rows;
varying vec2 vUv;
void main() {
  vUv = vec2(uv.x, 1.0 - (aRow + 1.0 - uv.y) / rows);
  vec4 at = modelViewMatrix * instanceMatrix * vec4(0.0, 0.0, 0.0, 1.0);
  at.xy += position.xy;
  gl_Position = projectionMatrix * at;
}`;
const FRAGMENT = /* glsl */ `
uniform sampler2D map;
varying vec2 vUv;
void main() {
  gl_FragColor = texture2D(map, vUv);
  #include <colorspace_fragment>
}`;

function paintNames(fighters: readonly ShowFighter[]): CanvasTexture {
  return canvasTexture(TILE.width, TILE.height * fighters.length, (pen) => {
    pen.font = '800 30px Nunito, system-ui, sans-serif';
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    pen.lineJoin = 'round';
    pen.lineWidth = 8;
    pen.strokeStyle = 'rgba(18,12,8,0.9)';
    fighters.forEach(({ of, side }, i) => {
      // The last value is the greatest text width, 244 of 256 pixels; the canvas squeezes longer
      // names into it.
      const at = [TILE.width / 2, (i + 0.5) * TILE.height, TILE.width - 12] as const;
      const name = firstName(of.name);
      pen.strokeText(name, ...at);
      pen.fillStyle = TONES[side];
      pen.fillText(name, ...at);
    });
  });
}

const matrix = new Matrix4();

export class NameTags {
  private readonly mesh: InstancedMesh<PlaneGeometry, ShaderMaterial>;
  private readonly rows: InstancedBufferAttribute;
  private readonly map: CanvasTexture;

  constructor(
    private readonly scene: Scene,
    private readonly fighters: readonly ShowFighter[],
  ) {
    this.map = paintNames(fighters);
    const material = new ShaderMaterial({
      uniforms: { map: { value: this.map }, rows: { value: fighters.length } },
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      depthTest: false,
      depthWrite: false,
      transparent: true,
    });
    this.mesh = new InstancedMesh(new PlaneGeometry(WIDE, HIGH), material, fighters.length);
    this.rows = new InstancedBufferAttribute(new Float32Array(fighters.length), 1);
    this.mesh.geometry.setAttribute('aRow', this.rows);
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = 11;
    this.mesh.raycast = () => {};
    scene.add(this.mesh);
  }

  update(): void {
    const { mesh, rows, fighters } = this;
    let n = 0;
    fighters.forEach(({ bar, hidden, root, groundY, barY }, row) => {
      if (!bar || hidden) return;
      const { x, y, z } = root.position;
      mesh.setMatrixAt(n, matrix.makeTranslation(x, y + groundY + barY + ABOVE_BAR, z));
      // Slots stay dense while rows keep their index: if the second of three is hidden, slots 0
      // and 1 carry rows 0 and 2.
      rows.setX(n++, row);
    });
    mesh.count = n;
    mesh.visible = n > 0;
    mesh.instanceMatrix.needsUpdate = rows.needsUpdate = true;
  }

  dispose(): void {
    this.scene.remove(this.mesh);
    this.mesh.geometry.dispose();
    this.mesh.material.dispose();
    this.mesh.dispose();
    // Disposing a material does not free its texture.
    this.map.dispose();
  }
}
