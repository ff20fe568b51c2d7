import {
  AdditiveBlending,
  BufferGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
} from 'three';
import { joinParts } from '../../art/models/kit';
import { LAND_CRACKS, WILD_NOISE } from '../../art/models/landlook';
import { PIT_FROM, PIT_TO, pitDepth, zoneHalfWidth, zoneLength } from '../../core/map/zonegeo';
import { smoothstep } from '../../core/math';
import type { Zone } from '../../core/tables/zones';
import { PIT_HAZE_LAYERS, type PitHazeLayer } from '../sky/rainplan';

/** Dark haze in sheets over each other: the pit of a hunting ground looks sunken, and glows from its cracks. */

const ALONG = 90;
const ACROSS = 48;
/** Half widths of the zone that the haze covers. */
const REACH = 1.22;
/** The floor can just be made out. */
const THICK = 0.82;
const DARK = [0.0016, 0.0009, 0.001] as const;
/** Metres over which it thins out toward the land's edge. */
const RIM = 10;

/** The lowest sheet. */
const [FLOOR] = PIT_HAZE_LAYERS;

type EdgeDistance = (x: number, z: number) => number;

function sheet(zone: Zone, { alpha, sink }: PitHazeLayer, edge?: EdgeDistance): BufferGeometry {
  const { near, cos, sin } = zone;
  const length = zoneLength(zone);
  const [from, to] = [PIT_FROM - 0.2, PIT_TO + 0.6];
  const middle = near + (length * (from + to)) / 2;
  const positions: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  for (let n = 0; n <= ALONG; n++) {
    const depth = from + ((to - from) * n) / ALONG;
    const half = zoneHalfWidth(zone, depth);
    const away = near + length * depth;
    for (let k = 0; k <= ACROSS; k++) {
      const side = REACH * ((2 * k) / ACROSS - 1);
      const crag = 0.03 * Math.sin(5.3 * side + 1.7) + 0.018 * Math.sin(13.7 * side + depth);
      const x = away * cos - side * half * sin;
      const z = away * sin + side * half * cos;
      positions.push(x - middle * cos, 0, z - middle * sin);
      // Higher sheets begin nearer to the city, so that together they lean like a slope.
      const back = length * (sink + crag);
      const pit = pitDepth(zone, x - back * cos, z - back * sin);
      const phase = side > 0 ? 0 : 2.5;
      const bank = 0.9 + 0.07 * Math.sin(6.1 * depth + phase) + 0.04 * Math.sin(15.3 * depth + 1.3 * phase);
      const shown = 1 - smoothstep(0, 0.2, Math.abs(side) - bank);
      colors.push(...DARK, pit * shown * (edge ? smoothstep(0, RIM, edge(x, z)) : 1) * alpha * THICK);
    }
  }
  const clear = (corner: number): boolean => colors[4 * corner + 3] === 0;
  for (let n = 0; n < ALONG; n++) {
    for (let k = 0; k < ACROSS; k++) {
      const a = n * (ACROSS + 1) + k;
      const b = a + ACROSS + 1;
      // Most of the sheet lies where there is no pit.
      if (clear(a) && clear(a + 1) && clear(b) && clear(b + 1)) continue;
      faces.push(a, b, a + 1, b, b + 1, a + 1);
    }
  }
  return new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('color', new Float32BufferAttribute(colors, 4))
    .setIndex(faces);
}

const GLOW_VERTEX = /* glsl */ `
#include <fog_pars_vertex>
varying vec2 vAt;
varying float vDeep;
void main() {
  vec4 at = modelMatrix * vec4( position, 1.0 );
  vAt = at.xz;
  vDeep = color.a;
  vec4 mvPosition = viewMatrix * at;
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}`;

const GLOW_FRAGMENT = /* glsl */ `
#include <common>
#include <fog_pars_fragment>
varying vec2 vAt;
varying float vDeep;
${WILD_NOISE}
${LAND_CRACKS}
void main() {
  vec3 light = vec3( 0.02, 0.007, 0.034 ) + landCracks( vec3( 1.0, 0.035, 0.02 ), vAt, length( fwidth( vAt ) ), -0.1 );
  #ifdef USE_FOG
    light *= 1.0 - smoothstep( fogNear, fogFar, vFogDepth );
  #endif
  gl_FragColor = vec4( light * vDeep, 1.0 );
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

/** Lies on the haze: whoever stands in the pit stands out from it, also at night. */
function pitGlow(zone: Zone, edge?: EdgeDistance): Mesh {
  const look = new ShaderMaterial({
    vertexShader: GLOW_VERTEX,
    fragmentShader: GLOW_FRAGMENT,
    vertexColors: true,
    fog: true,
    uniforms: UniformsUtils.clone(UniformsLib.fog),
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
  });
  const glow = new Mesh(sheet(zone, FLOOR, edge), look);
  glow.position.y = FLOOR.y;
  glow.renderOrder = 2;
  return glow;
}

/** With `edge`, the metres to the end of the land, it ends there too. */
export function lairPitDecal(zone: Zone, edge?: EdgeDistance): Mesh {
  const look = new MeshBasicMaterial({ vertexColors: true, transparent: true, depthWrite: false, side: DoubleSide });
  // A flat sheet has no far side that would have to be drawn before the near one.
  look.forceSinglePass = true;
  const middle = zone.near + (zoneLength(zone) * (PIT_FROM + PIT_TO + 0.4)) / 2;
  // From the ground up: the farthest from the eye comes first.
  const haze = new Mesh(
    joinParts(PIT_HAZE_LAYERS.map((layer) => sheet(zone, layer, edge).translate(0, layer.y, 0))),
    look,
  );
  haze.position.set(middle * zone.cos, 0, middle * zone.sin);
  haze.renderOrder = 1;
  haze.add(pitGlow(zone, edge));
  return haze;
}
