import {
  CustomBlending,
  DoubleSide,
  Mesh,
  OneFactor,
  OneMinusSrcAlphaFactor,
  PlaneGeometry,
  ShaderMaterial,
  Shape,
  ShapeGeometry,
  UniformsLib,
  UniformsUtils,
} from 'three';
import { joinParts } from '../../art/models/kit';
import { WILD_NOISE } from '../../art/models/landlook';
import { ARCH_SPRING, GATE_ARCH_RADIUS } from '../../art/models/objects/summit-gate';

/** What one sees in the arch of a giant gate that leads nowhere: a void that turns slowly, and its light on the floor. */

/** Metres that the light reaches before the gate and behind it, and its height over the threshold. */
const REACH = 14;
const FLOOR = 0.15;

const VERTEX = /* glsl */ `
#include <fog_pars_vertex>
varying vec3 vAt;
varying float vFlat;
void main() {
  vAt = position;
  vFlat = normal.y;
  vec4 mvPosition = modelViewMatrix * vec4( position, 1.0 );
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}`;

const FRAGMENT = /* glsl */ `
#include <common>
#include <fog_pars_fragment>
uniform float uTime;
varying vec3 vAt;
varying float vFlat;
const float WIDE = ${GATE_ARCH_RADIUS.toFixed(1)};
const float SPRING = ${ARCH_SPRING.toFixed(1)};
${WILD_NOISE}
float clouds( vec2 p ) {
  return 0.58 * wildNoise( p / 2.4 + 20.0 ) + 0.28 * wildNoise( p / 1.0 + 40.0 ) + 0.14 * wildNoise( p / 0.42 + 60.0 );
}
void main() {
  vec4 light;
  if ( vFlat > 0.5 ) {
    float aside = abs( vAt.x ) / ( WIDE + 0.35 * abs( vAt.z ) );
    float falls = exp( -0.2 * abs( vAt.z ) ) * ( 1.0 - smoothstep( 0.5, 1.1, aside ) );
    falls *= 1.0 - smoothstep( 0.6, 1.0, abs( vAt.z ) / ${REACH.toFixed(1)} );
    float waver = 0.75 + 0.5 * wildNoise( vec2( vAt.x / 2.5 + 30.0, vAt.z / 5.0 + 30.0 - 0.25 * uTime ) );
    light = vec4( falls * waver * vec3( 0.16, 0.035, 0.42 ), 0.0 );
  } else {
    // The nearer to its eye, the farther it has turned.
    vec2 p = vAt.xy - vec2( 0.0, 7.4 );
    float r = length( p );
    float turn = 3.4 * log( r + 0.7 ) + 0.16 * uTime;
    float cloud = clouds( mat2( cos( turn ), sin( turn ), - sin( turn ), cos( turn ) ) * p );
    float stone = WIDE - ( vAt.y > SPRING ? length( vec2( vAt.x, vAt.y - SPRING ) ) : abs( vAt.x ) );
    vec3 color = mix( vec3( 0.012, 0.003, 0.04 ), vec3( 0.2, 0.035, 0.6 ), smoothstep( 0.4, 0.66, cloud ) );
    color += vec3( 0.36, 0.17, 0.66 ) * smoothstep( 0.6, 0.8, cloud );
    color *= smoothstep( -0.3, 3.0, r );
    light = vec4( color + exp( -1.5 * stone ) * vec3( 0.36, 0.09, 0.85 ), 1.0 );
  }
  #ifdef USE_FOG
    light *= 1.0 - smoothstep( fogNear, fogFar, vFogDepth );
  #endif
  gl_FragColor = light;
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

/** Stands in the gate's own metres; `now` is the clock by which it turns. */
export function voidVeil(now: () => number): Mesh {
  const r = GATE_ARCH_RADIUS;
  const arch = new Shape().moveTo(-r, 0).lineTo(r, 0).lineTo(r, ARCH_SPRING).absarc(0, ARCH_SPRING, r, 0, Math.PI);
  const floor = new PlaneGeometry(2 * REACH, 2 * REACH).rotateX(-Math.PI / 2).translate(0, FLOOR, 0);
  const uTime = { value: 0 };
  const look = new ShaderMaterial({
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    fog: true,
    side: DoubleSide,
    uniforms: { ...UniformsUtils.clone(UniformsLib.fog), uTime },
    // The void hides what is behind it; its light is only added to the floor.
    blending: CustomBlending,
    blendSrc: OneFactor,
    blendDst: OneMinusSrcAlphaFactor,
    transparent: true,
    depthWrite: false,
    forceSinglePass: true,
  });
  const veil = new Mesh(joinParts([new ShapeGeometry(arch), floor]), look);
  veil.renderOrder = 2;
  veil.onBeforeRender = () => {
    uTime.value = now();
  };
  return veil;
}
