/*
 * Builds a single instanced mesh for the smoke, flames and embers of a list of fires. `makeSmoke`
 * writes the place, kind, phase and pace of each particle into attributes once. From then on the
 * vertex shader derives position and size from the time alone, and the fragment shader colour and
 * cover. The caller drives it by writing to `time.value` and `seen.value`, the same objects that
 * the material holds as uniforms.
 */
import {
  CustomBlending,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  Mesh,
  OneFactor,
  OneMinusSrcAlphaFactor,
  PlaneGeometry,
  ShaderMaterial,
} from 'three';
import { fxCount } from '../../art/combat/kit';
import type { Point3 } from '../../art/models/kit';
import { hash01 } from './meshbuilder';

/** Flames, the smoke over them and the embers in it: all in one draw, and moved by the graphics card alone. */

export interface Fire {
  readonly at: Point3;
  readonly size: number;
  /** Smoulders only: smoke without flames. */
  readonly cold?: boolean;
}

/**
 * The shaders tell the kinds apart by comparing with 0.5 and 1.5, so these numbers and those
 * branches must change together.
 */
const KIND = { smoke: 0, flame: 1, ember: 2 } as const;
/** So many of each a fire has, and how often one of them comes again, in a second. */
const MANY = { smoke: 13, flame: 10, ember: 12 } as const;
const OFTEN = { smoke: 0.13, flame: 1.25, ember: 0.3 } as const;

/**
 * `age` runs from 0 to 1 and starts over, so no state is kept between frames. The quad's corners
 * are added after the view transform, which keeps it facing the camera. A flame of size 2 at age
 * 0.5 has risen 2 * (0.1 + 0.85) = 1.9.
 */
const VERTEX = /* glsl */ `
attribute vec4 from;
attribute vec3 kind;
uniform float uTime;
varying vec2 vAt;
varying vec3 vLife;
void main() {
  float age = fract( uTime * kind.z + kind.y );
  float own = fract( 37.7 * kind.y );
  vec3 at = from.xyz;
  float size = from.w;
  vAt = 2.0 * position.xy;
  if ( kind.x < 0.5 ) {
    at.y += size * ( 0.6 + 8.5 * age );
    at.xz += size * age * ( vec2( 2.6, 0.8 ) * age + 1.1 * vec2( sin( 9.0 * own + 2.0 * age ), cos( 7.0 * own ) ) );
    size *= 0.9 + 2.6 * age;
    float turn = 6.0 * own + age;
    vAt = mat2( cos( turn ), sin( turn ), -sin( turn ), cos( turn ) ) * vAt;
  } else if ( kind.x < 1.5 ) {
    at.xz += 0.5 * size * ( 1.0 - age ) * vec2( sin( 40.0 * own ), cos( 31.0 * own ) );
    at.y += size * ( 0.1 + 1.7 * age );
    size *= 0.95 * ( 1.0 - 0.75 * age );
  } else {
    at.y += size * ( 0.4 + 7.0 * age );
    at.xz += size * ( 0.5 + 2.2 * age ) * vec2( sin( 17.0 * own + 5.0 * age ) + 1.2 * age, cos( 23.0 * own + 4.0 * age ) );
    size = 0.13 * ( 1.0 - 0.6 * age );
  }
  vLife = vec3( kind.x, age, own );
  vec4 seen = modelViewMatrix * vec4( at, 1.0 );
  seen.xy += size * position.xy * 2.0;
  gl_Position = projectionMatrix * seen;
}
`;

/**
 * Colour leaves already multiplied by its cover, and `light` takes away from the alpha: at 0 smoke
 * covers what is behind it, at 1 an ember is purely added. Smoke and flames have no cover at
 * either end of their life, so their jump back to the start goes unseen.
 */
const FRAGMENT = /* glsl */ `
uniform float uSeen;
varying vec2 vAt;
varying vec3 vLife;
void main() {
  float r = length( vAt );
  float age = vLife.y;
  vec3 color;
  float cover;
  float light = 0.0;
  if ( vLife.x < 0.5 ) {
    float lump = 0.3 * sin( 3.4 * vAt.x + 9.0 * vLife.z ) * cos( 2.9 * vAt.y + 5.0 * vLife.z + 2.0 * age );
    cover = 0.4 * ( 1.0 - smoothstep( 0.0, 0.95, r + lump ) ) * smoothstep( 0.0, 0.12, age ) * pow( 1.0 - age, 1.3 );
    color = mix( mix( vec3( 0.9, 0.42, 0.16 ), vec3( 0.34, 0.28, 0.31 ), smoothstep( 0.0, 0.16, age ) ), vec3( 0.74, 0.6, 0.56 ), age );
  } else if ( vLife.x < 1.5 ) {
    cover = ( 1.0 - smoothstep( 0.2, 1.0, r ) ) * smoothstep( 0.0, 0.1, age ) * ( 1.0 - age );
    color = mix( vec3( 1.0, 0.78, 0.3 ), vec3( 1.0, 0.24, 0.05 ), smoothstep( 0.0, 0.75, age + 0.3 * r ) );
    light = 0.75;
  } else {
    cover = ( 1.0 - smoothstep( 0.1, 1.0, r ) ) * ( 1.0 - age );
    color = vec3( 1.0, 0.55, 0.16 );
    light = 1.0;
  }
  cover *= uSeen;
  gl_FragColor = vec4( color * cover, cover * ( 1.0 - light ) );
}
`;

export interface Smoke {
  readonly mesh: Mesh;
  /** Seconds, and how much of it is seen. */
  readonly time: { value: number };
  /**
   * Starts at 0, which shows nothing until the caller raises it; it multiplies every particle's
   * cover.
   */
  readonly seen: { value: number };
}

export function makeSmoke(fires: readonly Fire[]): Smoke {
  const [from, kinds]: [number[], number[]] = [[], []];
  for (const { at, size, cold } of fires) {
    for (const name of ['smoke', 'flame', 'ember'] as const) {
      // A cold fire still gets its embers.
      if (cold && name === 'flame') continue;
      // With fewer flames a fire would go out at times.
      const many = name === 'flame' ? MANY.flame : fxCount(MANY[name]);
      for (let i = 0; i < many; i++) {
        const own = hash01(at[0] + 3.1 * i);
        from.push(...at, size);
        // Phases are spread evenly with some jitter, so that a fire's particles don't rise
        // together. For i = 3 of 10 flames and `own` 0.5 the phase is 0.33 and the pace 1.25, a
        // life of 0.8 seconds.
        kinds.push(KIND[name], (i + 0.6 * own) / many, OFTEN[name] * (0.85 + 0.3 * own));
      }
    }
  }
  const quad = new PlaneGeometry(1, 1);
  const shape = new InstancedBufferGeometry();
  shape.setIndex(quad.index);
  shape.setAttribute('position', quad.getAttribute('position'));
  shape.setAttribute('from', new InstancedBufferAttribute(new Float32Array(from), 4));
  shape.setAttribute('kind', new InstancedBufferAttribute(new Float32Array(kinds), 3));
  // Three numbers in `kinds` make one particle.
  shape.instanceCount = kinds.length / 3;
  const [time, seen] = [{ value: 0 }, { value: 0 }];
  // The blend factors fit the premultiplied colour from the fragment shader; with ordinary alpha
  // blending embers, whose alpha is 0, would vanish.
  const look = new ShaderMaterial({
    uniforms: { uTime: time, uSeen: seen },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    blending: CustomBlending,
    blendSrc: OneFactor,
    blendDst: OneMinusSrcAlphaFactor,
  });
  const mesh = new Mesh(shape, look);
  // Bounds would be taken from the small quad at the origin, not from where the shader puts the
  // particles, so culling could drop the mesh while fires are in view.
  mesh.frustumCulled = false;
  mesh.renderOrder = 2;
  return { mesh, time, seen };
}
