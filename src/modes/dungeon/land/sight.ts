import { type Camera, Vector3, type Vector4 } from 'three';
import { SHADER_LINES, type ShaderPatch, writeAfter } from '../../../art/models/shapes/material';

/** Crowns and roofs between the camera and those it follows let the eye through; stems and walls stay. */

/** Height of the eye's goal above the ground. */
const CHEST = 0.8;

const TALL = `
#ifdef USE_INSTANCING
  vTall = transformed.y * length(instanceMatrix[1].xyz);
#else
  vTall = transformed.y;
#endif`;

/**
 * `uSight`: where they stand as the camera sees it (right, up, ahead), and how far around them is open. A leaf right before
 * the camera would fill a third of the picture: less than half way to them everything tall is open.
 */
const OPENING = `
  if (vTall > 1.3 && vViewPosition.z < uSight.z - 1.0) {
    vec2 aside = -vViewPosition.xy * (uSight.z / vViewPosition.z) - uSight.xy;
    float around = 1.0 - smoothstep(0.8, 1.0, length(aside) / max(uSight.w, 0.01));
    float close = 1.0 - smoothstep(0.35, 0.5, vViewPosition.z / uSight.z);
    float open = max(around, close) * smoothstep(1.3, 2.2, vTall);
    float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    if (open > grain) discard;
  }`;

export const openSight: ShaderPatch = (shader) => {
  shader.vertexShader = writeAfter(shader.vertexShader, SHADER_LINES.declareGlow, 'varying float vTall;');
  shader.vertexShader = writeAfter(shader.vertexShader, SHADER_LINES.passGlow, TALL);
  shader.fragmentShader = writeAfter(
    shader.fragmentShader,
    SHADER_LINES.declareGlow,
    'varying float vTall;\nuniform vec4 uSight;',
  );
  shader.fragmentShader = writeAfter(shader.fragmentShader, '#include <clipping_planes_fragment>', OPENING);
};

interface Point3 {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

const spot = new Vector3();

/** `wide`: metres to each side that stay in sight. */
export function lookThrough(sight: Vector4, camera: Camera, at: Point3, wide: number): void {
  camera.updateMatrixWorld();
  spot.set(at.x, at.y + CHEST, at.z).applyMatrix4(camera.matrixWorldInverse);
  sight.set(spot.x, spot.y, -spot.z, wide);
}
