import { type BufferGeometry, CanvasTexture, type Material, type Texture } from 'three';
import { DETAIL_MAT } from '../../art/models/detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, joinParts, spherePrim } from '../../art/models/kit';

/** The street lamp's post and glass, and the soft white spots of its light. */

const STONE = 0x8d8778;
const IRON = 0x1c2420;
const PAINTED_IRON = 0x26302b;

/** Height of the lantern's middle. */
export const LAMP_GLASS_Y = 2.2;

export function lampPostGeometry(): BufferGeometry {
  const bar = 0.115;
  return joinParts([
    coloredMesh(cylinderPrim(0.2, 0.24, 0.16, 8), STONE, { y: 0.08, m: DETAIL_MAT.STONE }),
    coloredMesh(cylinderPrim(0.11, 0.15, 0.22, 8), IRON, { y: 0.27 }),
    coloredMesh(cylinderPrim(0.035, 0.05, 1.7, 6), PAINTED_IRON, { y: 1.2 }),
    coloredMesh(cylinderPrim(0.07, 0.06, 0.06, 8), IRON, { y: 0.42 }),
    coloredMesh(cylinderPrim(0.06, 0.06, 0.05, 8), IRON, { y: 1.45 }),
    coloredMesh(cylinderPrim(0.12, 0.05, 0.12, 8), IRON, { y: 2 }),
    coloredMesh(boxPrim(0.26, 0.03, 0.26), PAINTED_IRON, { y: 2.07 }),
    coloredMesh(boxPrim(0.3, 0.035, 0.3), PAINTED_IRON, { y: 2.34 }),
    coloredMesh(conePrim(0.2, 0.17, 4), PAINTED_IRON, { y: 2.44, ry: Math.PI / 4 }),
    coloredMesh(spherePrim(0.035, 6, 4), IRON, { y: 2.55 }),
    ...[
      [-bar, -bar],
      [bar, -bar],
      [bar, bar],
      [-bar, bar],
    ].map(([x, z]) => coloredMesh(boxPrim(0.025, 0.27, 0.025), PAINTED_IRON, { x, y: LAMP_GLASS_Y, z })),
    coloredMesh(boxPrim(0.025, 0.36, 0.025), IRON, { x: -0.06, y: 0.55, rz: 0.35 }),
    coloredMesh(boxPrim(0.025, 0.36, 0.025), IRON, { x: 0.06, y: 0.55, rz: -0.35 }),
  ]);
}

/** Fills the lantern between its two plates. */
export function lampGlassGeometry(): BufferGeometry {
  return boxPrim(0.21, 0.26, 0.21).translate(0, LAMP_GLASS_Y, 0);
}

const SPOT_SIZE = 64;

function spotTexture(draw: (pen: CanvasRenderingContext2D) => void): Texture {
  const canvas = document.createElement('canvas');
  canvas.width = SPOT_SIZE;
  canvas.height = SPOT_SIZE;
  const pen = canvas.getContext('2d');
  if (pen) draw(pen);
  return new CanvasTexture(canvas);
}

const GLOW_STOPS = [
  [0, 1],
  [0.15, 0.78],
  [0.35, 0.45],
  [0.65, 0.15],
  [1, 0],
] as const;

let glow: Texture | undefined;

/** The halo of a lantern; white, so that its material gives the colour. */
export function glowSprite(): Texture {
  glow ??= spotTexture((pen) => {
    const fade = pen.createRadialGradient(32, 32, 0, 32, 32, 32);
    for (const [at, alpha] of GLOW_STOPS) fade.addColorStop(at, `rgba(255,255,255,${alpha})`);
    pen.fillStyle = fade;
    pen.fillRect(0, 0, SPOT_SIZE, SPOT_SIZE);
  });
  return glow;
}

/** How bright the light on the ground is at a pixel, 0 to 255. */
function lightPoolAlpha(x: number, y: number): number {
  const r = Math.min(1, Math.hypot(x - 31.5, y - 31.5) / 32);
  return Math.round(255 * (1 - r) ** 1.6 * (1 - r * r));
}

let pool: Texture | undefined;

/** The light on the ground below a lamp; white too. */
export function lightPoolSprite(): Texture {
  pool ??= spotTexture((pen) => {
    const image = pen.createImageData(SPOT_SIZE, SPOT_SIZE);
    for (let y = 0; y < SPOT_SIZE; y++) {
      for (let x = 0; x < SPOT_SIZE; x++) {
        image.data.set([255, 255, 255, lightPoolAlpha(x, y)], (y * SPOT_SIZE + x) * 4);
      }
    }
    pen.putImageData(image, 0, 0);
  });
  return pool;
}

/** How many of the lamps burn, 0 to 1: their halos first, and when it is darker the light below them. */
export const burning = { glow: { value: 0 }, pool: { value: 0 } };

const KINDLE_VERTEX = /* glsl */ `
#ifdef USE_INSTANCING
  #define LAMP_PLACE instanceMatrix
#else
  #define LAMP_PLACE modelMatrix
#endif
// Each lamp has its own moment, by where it stands.
float lampTurn = 0.8 * fract( sin( dot( LAMP_AT, vec2( 12.99, 78.23 ) ) ) * 437.58 );
vLampLit = smoothstep( lampTurn, lampTurn + 0.2, sqrt( uBurning ) ) / max( uBurning, 0.001 );
`;

/** Has the lamps go on one by one where they would all fade in together. `at` is where one stands, in its shader's words. */
export function oneByOne<T extends Material>(material: T, share: { value: number }, at: string): T {
  material.onBeforeCompile = (shader) => {
    shader.uniforms.uBurning = share;
    shader.vertexShader = `uniform float uBurning;\nvarying float vLampLit;\n${shader.vertexShader}`.replace(
      '#include <begin_vertex>',
      `#include <begin_vertex>${KINDLE_VERTEX.replace('LAMP_AT', at)}`,
    );
    shader.fragmentShader = `varying float vLampLit;\n${shader.fragmentShader}`.replace(
      '#include <color_fragment>',
      '#include <color_fragment>\ndiffuseColor.a *= vLampLit;',
    );
  };
  material.customProgramCacheKey = () => `lamp ${at}`;
  return material;
}
