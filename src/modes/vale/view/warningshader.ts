import { Color, DoubleSide, ShaderMaterial, UniformsLib, UniformsUtils, Vector2 } from 'three';
import type { AreaKind } from '../../../core/math';

/** How warnings look on the ground: a clear edge, and a fill that reaches it in the moment of the blow. */

export const SHAPE_CODES: Readonly<Record<AreaKind, number>> = { circle: 0, donut: 1, cone: 2, line: 3 };

const VERTEX = `
  uniform vec2 uExt;
  uniform vec2 uOff;
  varying vec2 vAt;
  #include <fog_pars_vertex>
  void main() {
    vAt = position.xy * uExt + uOff;
    vec4 mvPosition = modelViewMatrix * vec4(vAt.x, 0.0, vAt.y, 1.0);
    gl_Position = projectionMatrix * mvPosition;
    #include <fog_vertex>
  }`;

/**
 * `inside` is how deep a point lies in the shape, in metres, and `reached` what share of the way to its edge that is, as
 * the blow travels: outward in round shapes, forward in lines.
 */
const FRAGMENT = `
  #define RIM 0.12
  uniform int uShape;
  uniform float uR, uR0, uW, uAng, uP, uA, uT, uSoak, uHaz, uBeam;
  uniform vec3 uCol;
  varying vec2 vAt;
  #include <fog_pars_fragment>

  void main() {
    float r = length(vAt);
    float turn = atan(vAt.x, vAt.y);
    float inside = uR - r;
    float reached = r / uR;
    if (uShape == 1) {
      inside = min(inside, r - uR0);
      reached = (r - uR0) / max(0.01, uR - uR0);
    } else if (uShape == 2) {
      float side = uAng - abs(turn);
      inside = min(inside, side >= 1.5707963 ? r : r * sin(side));
    } else if (uShape == 3) {
      inside = min(min(vAt.y, uR - vAt.y), uW - abs(vAt.x));
      reached = vAt.y / uR;
    }
    float soft = max(fwidth(inside), 0.02);
    // A dark rim sets the shape apart from ground of its own colour.
    float body = smoothstep(-RIM - soft, -RIM, inside);
    if (body <= 0.0) discard;
    float within = smoothstep(-soft, 0.0, inside);

    float edge = 1.0 - smoothstep(0.14, 0.14 + soft, inside);
    float glow = exp(-max(0.0, inside) * 1.4);
    vec3 colour = uCol;
    float a;
    if (uHaz > 0.5) {
      // Ground that burns on: it heaves while it hurts, and is only outlined while it wakes.
      float swell = 0.5 + 0.5 * sin(vAt.x * 1.7 + uT * 2.3) * sin(vAt.y * 1.9 - uT * 1.9);
      a = uHaz > 1.5 ? 0.12 + 0.3 * glow : 0.44 + 0.2 * swell + 0.25 * glow;
      a = max(a, edge * (uHaz > 1.5 ? 0.55 + 0.35 * sin(uT * 12.0) : 0.85));
    } else {
      float full = 1.0 - smoothstep(uP - 0.015, uP + 0.015, reached);
      float front = (1.0 - smoothstep(0.0, 0.05, abs(reached - uP))) * step(0.02, uP);
      float last = smoothstep(0.8, 1.0, uP);
      a = 0.3 + 0.3 * full + 0.25 * front + 0.15 * glow;
      a = max(a, edge) + last * 0.2 * (0.5 + 0.5 * sin(uT * 32.0));
      colour = mix(colour, vec3(1.0), 0.45 * edge + 0.35 * front);
    }
    // Rings that run inward call everybody in.
    if (uSoak > 0.5) a = max(a, 0.75 * smoothstep(0.62, 0.8, fract(reached * 3.0 + uT * 1.1)) * (0.35 + 0.65 * reached));
    if (uBeam > 0.5) a += 0.2 * smoothstep(0.55, 0.95, fract(reached * 5.0 - uT * 2.6));
    a = mix(uHaz > 1.5 ? 0.15 : 0.5, a, within);
    colour *= within;
    gl_FragColor = vec4(colour, clamp(a, 0.0, 1.0) * body * uA);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    #include <fog_fragment>
  }`;

export function warningMaterial() {
  return new ShaderMaterial({
    uniforms: UniformsUtils.merge([
      UniformsLib.fog,
      {
        uShape: { value: 0 },
        uR: { value: 1 },
        uR0: { value: 0 },
        uW: { value: 1 },
        uAng: { value: 1 },
        uP: { value: 0 },
        uA: { value: 1 },
        uT: { value: 0 },
        uSoak: { value: 0 },
        uHaz: { value: 0 },
        uBeam: { value: 0 },
        uCol: { value: new Color() },
        uExt: { value: new Vector2(1, 1) },
        uOff: { value: new Vector2() },
      },
    ]),
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    fog: true,
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
}
