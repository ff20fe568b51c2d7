import { SIGHT_HEAD } from '../../../art/drawing/sight';
import { SHADER_LINES, type ShaderPatch, writeAfter } from '../../../art/models/shapes/material';

/** Crowns and roofs between the camera and those it follows let the eye through; stems and walls stay. */

const TALL = `
#ifdef USE_INSTANCING
  vTall = transformed.y * length(instanceMatrix[1].xyz);
#else
  vTall = transformed.y;
#endif`;

/** A leaf right before the camera would fill a third of the picture: less than half way to them everything tall is open. */
const OPENING = `
  if (vTall > 1.3 && vViewPosition.z < uSight.z - 1.0) {
    float close = 1.0 - smoothstep(0.35, 0.5, vViewPosition.z / uSight.z);
    float around = sightOpen(uSight, sightAside(uSight, vViewPosition));
    thinOut(max(around, close) * smoothstep(1.3, 2.2, vTall));
  }`;

export const openSight: ShaderPatch = (shader) => {
  shader.vertexShader = writeAfter(shader.vertexShader, SHADER_LINES.declareGlow, 'varying float vTall;');
  shader.vertexShader = writeAfter(shader.vertexShader, SHADER_LINES.passGlow, TALL);
  shader.fragmentShader = writeAfter(
    shader.fragmentShader,
    SHADER_LINES.declareGlow,
    `varying float vTall;\nuniform vec4 uSight;\n${SIGHT_HEAD}`,
  );
  shader.fragmentShader = writeAfter(shader.fragmentShader, '#include <clipping_planes_fragment>', OPENING);
};
