import {
  BufferGeometry,
  CustomBlending,
  DoubleSide,
  Float32BufferAttribute,
  OneFactor,
  ShaderMaterial,
  SrcAlphaFactor,
  SrcColorFactor,
  UniformsLib,
  UniformsUtils,
  ZeroFactor,
} from 'three';
import { WILD_NOISE } from '../../art/models/landlook';

import type { Point } from '../../core/types/hero';

/** Flat bands of light along a zone's outline, and what closes a land. */

function mesh(positions: readonly number[]): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.computeBoundingSphere();
  return geometry;
}

/** Each point with the next; the last one closes the line. */
function pairs(line: readonly Point[]): (readonly [Point, Point])[] {
  return line.map((point, i) => [point, line[(i + 1) % line.length] ?? point]);
}

/**
 * From the land's heart to the border and back: metres behind it, height, how bright the light is there, and how closed the
 * land. What is below zero lies on the ground, under all that stands there; the rest lies over both.
 */
const ACROSS = [
  [Number.POSITIVE_INFINITY, 0.05, 0, -1],
  [10, 0.05, 0, -1],
  [1, 0.05, 0, -0.3],
  [-3.4, 0.06, 0, 0],
  [-1.3, 0.07, 0.22, 0],
  [0, 0.1, 1, 0],
  [0.3, 1.7, 0.46, 0],
  [0.8, 5.5, 0, 0],
  [1, 0.1, 0, 0.3],
  [10, 0.1, 0, 1],
  [Number.POSITIVE_INFINITY, 0.1, 0, 1],
] as const;
/** Metres between two of its posts at most, and how far dusk reaches into a ring. */
const STEP = 7;
const RING = 48;

/** Waves that cross each other, -1 to 1. */
const billows = (x: number, z: number): number =>
  (Math.sin(x / 2.7 + Math.sin(z / 4.1)) + Math.sin(z / 2.3 + 1.7 * Math.sin(x / 5.3)) + Math.sin((x + z) / 7.9)) / 3;

/**
 * A veil of light stands on the outline of a land, and dusk lies over the land behind it: one inside the line, or one that
 * begins `beyond` it. `uv` says how much there is of both.
 */
export function lockMarker(line: readonly Point[], beyond: boolean): BufferGeometry {
  const n = line.length;
  const [hx = 0, hz = 0] = [0, 1].map((axis) => line.reduce((sum, point) => sum + (point[axis] ?? 0), 0) / n);
  const positions: number[] = [];
  const shares: number[] = [];
  const index: number[] = [];
  for (const [[ax, az], [bx, bz]] of pairs(line)) {
    const steps = Math.ceil(Math.hypot(bx - ax, bz - az) / STEP);
    for (let i = 0; i < steps; i++) {
      const [x, z] = [ax + ((bx - ax) * i) / steps, az + ((bz - az) * i) / steps];
      const [dx, dz] = [hx - x, hz - z];
      const away = Math.hypot(dx, dz) || 1;
      const wander = 1.5 * billows(z / 1.6, x / 1.6);
      const swell = billows(x, z);
      const first = positions.length / 3;
      for (const [k, [into, up, light, closed]] of ACROSS.entries()) {
        const far = beyond ? -Math.min(into + wander, RING) / away : Math.min((into + wander) / away, 1);
        positions.push(x + dx * far, up * (1 + 0.35 * swell), z + dz * far);
        shares.push(light * (1 + 0.3 * swell), beyond && into > RING ? 0 : closed);
        const next = first + ACROSS.length;
        if (k > 0) index.push(first + k - 1, first + k, next + k - 1, first + k, next + k, next + k - 1);
      }
    }
  }
  const count = positions.length / 3;
  return mesh(positions)
    .setAttribute('uv', new Float32BufferAttribute(shares, 2))
    .setIndex(index.map((at) => at % count));
}

const LOCK_VERTEX = /* glsl */ `
#include <fog_pars_vertex>
varying vec2 vAt;
varying vec2 vShare;
void main() {
  vAt = position.xz;
  vShare = uv;
  vec4 mvPosition = modelViewMatrix * vec4( position, 1.0 );
  gl_Position = projectionMatrix * mvPosition;
  // Whatever stands on the land is in its air, too: it would be cut off at the ankles.
  float away = max( 0.01, - mvPosition.z );
  vec4 near = projectionMatrix * vec4( mvPosition.xyz * ( 1.0 - min( 0.5, 17.0 * max( 0.0, uv.y ) / away ) ), 1.0 );
  if ( gl_Position.w > 0.0 ) gl_Position.z = near.z / near.w * gl_Position.w;
  #include <fog_vertex>
}`;

// What lies behind is multiplied by its colour, which is added as much as alpha says: dusk keeps the colours of a land.
const LOCK_FRAGMENT = /* glsl */ `
#include <common>
#include <fog_pars_fragment>
uniform float uTime;
uniform float uDay;
varying vec2 vAt;
varying vec2 vShare;
${WILD_NOISE}
void main() {
  float light = min( 1.0, vShare.x );
  float closed = abs( vShare.y );
  bool low = vShare.y < 0.0;
  // Banks with clear air between them; whoever stands in one is seen as a shadow before it.
  vec2 at = vec2( 0.8 * vAt.x + 0.6 * vAt.y, 0.8 * vAt.y - 0.6 * vAt.x );
  float turn = 6.0 * wildNoise( at / vec2( 24.0, 17.0 ) + 0.02 * uTime );
  float bank = 0.5 + 0.5 * sin( at.x / 9.0 + turn + 0.07 * uTime ) * sin( at.y / 6.0 - turn );
  float wisps = low ? wildNoise( at / vec2( 8.0, 4.5 ) - 0.08 * uTime ) : 0.5;
  float thick = closed * smoothstep( 0.52, 1.0, 0.7 * bank + 0.5 * wisps );
  // From high above they would look like marble.
  thick *= 1.0 - 0.55 * smoothstep( 120.0, 280.0, 1.0 / gl_FragCoord.w );
  float mist = ( low ? 0.46 : 0.2 ) * thick;
  float dusk = low ? 0.0 : closed - 0.35 * thick;
  vec3 color = ( 1.0 - mist ) * mix( vec3( 1.0 ), vec3( 0.56, 0.68, 0.96 ), dusk );
  color *= mix( vec3( 1.0 ), vec3( 1.0, 0.3, 0.27 ), light );
  float shown = uDay;
  #ifdef USE_FOG
    shown *= 1.0 - smoothstep( fogNear, fogFar, vFogDepth );
  #endif
  gl_FragColor = vec4( pow( mix( vec3( 1.0 ), color, shown ), vec3( 2.2 ) ), shown * ( mist / ( 1.0 - mist ) + 0.75 * light ) );
  #include <colorspace_fragment>
}`;

/** Of all closed lands; `now` is the clock by which their mist drifts, `daylight` 0 to 1. */
export function lockLook(now: () => number, daylight: () => number): ShaderMaterial {
  const [uTime, uDay] = [{ value: 0 }, { value: 0 }];
  const look = new ShaderMaterial({
    ...{ vertexShader: LOCK_VERTEX, fragmentShader: LOCK_FRAGMENT, fog: true, side: DoubleSide },
    uniforms: { ...UniformsUtils.clone(UniformsLib.fog), uTime, uDay },
    ...{ blending: CustomBlending, blendSrc: SrcAlphaFactor, blendDst: SrcColorFactor },
    ...{ blendSrcAlpha: ZeroFactor, blendDstAlpha: OneFactor },
    ...{ transparent: true, depthWrite: false, forceSinglePass: true },
  });
  look.onBeforeRender = () => {
    uTime.value = now();
    // Its light would be glaring at night.
    uDay.value = 0.35 + 0.65 * daylight();
  };
  return look;
}

/** Lies flat, its middle on the outline. */
export function outlineRing(line: readonly Point[], width: number): BufferGeometry {
  const n = line.length;
  const side = (i: number, offset: number): Point => {
    const [x, z] = line[i % n] ?? [0, 0];
    const [ax, az] = line[(i + n - 1) % n] ?? [x, z];
    const [bx, bz] = line[(i + 1) % n] ?? [x, z];
    const length = Math.hypot(bx - ax, bz - az) || 1;
    return [x - ((bz - az) / length) * offset, z + ((bx - ax) / length) * offset];
  };
  return mesh(
    line.flatMap((_, i) => {
      const [ax, az] = side(i, -width / 2);
      const [bx, bz] = side(i, width / 2);
      const [cx, cz] = side(i + 1, width / 2);
      const [dx, dz] = side(i + 1, -width / 2);
      return [ax, 0, az, bx, 0, bz, cx, 0, cz, ax, 0, az, cx, 0, cz, dx, 0, dz];
    }),
  );
}

/** A ring along both edges of a belt. */
export function beltRings(edges: readonly [readonly Point[], readonly Point[]], width: number): BufferGeometry {
  const [inner, outer] = edges.map((edge) => outlineRing(edge, width).getAttribute('position').array);
  return mesh([...(inner ?? []), ...(outer ?? [])]);
}
