/*
 * Patches a Lambert material's program so that directional lights ask `softShadow` instead of
 * `getShadow`. With the basic shadow map it blends four neighbouring lookups by where the point
 * lies between their centres; with other kinds it is `getShadow` itself.
 */
import { type MeshLambertMaterial, ShaderChunk } from 'three';

/**
 * On a phone each point of the shadows' map has hard edges. On what is painted so, four neighbours share them as long as
 * the light has a radius over 1.
 */

const SOFT = /* glsl */ `
#include <shadowmap_pars_fragment>
#if defined( USE_SHADOWMAP ) && NUM_DIR_LIGHT_SHADOWS > 0
  #ifdef SHADOWMAP_TYPE_BASIC
    float softShadow( sampler2D map, vec2 size, float strength, float bias, float radius, vec4 at ) {
      if ( radius <= 1.0 ) return getShadow( map, size, strength, bias, radius, at );
      vec2 point = at.xy * size - 0.5;
      vec2 part = fract( point );
      vec4 low = vec4( ( floor( point ) + 0.5 ) / size, at.zw );
      vec4 high = vec4( low.xy + 1.0 / size, at.zw );
      return mix(
        mix( getShadow( map, size, strength, bias, radius, low ), getShadow( map, size, strength, bias, radius, vec4( high.x, low.yzw ) ), part.x ),
        mix( getShadow( map, size, strength, bias, radius, vec4( low.x, high.yzw ) ), getShadow( map, size, strength, bias, radius, high ), part.x ),
        part.y
      );
    }
  #else
    #define softShadow getShadow
  #endif
#endif`;

/**
 * Needs the function that `SOFT` declares, so both chunks are always swapped together.
 */
const LIGHTS = ShaderChunk.lights_fragment_begin.replace(
  'getShadow( directionalShadowMap',
  'softShadow( directionalShadowMap',
);

export function softlyShaded(material: MeshLambertMaterial): MeshLambertMaterial {
  const { onBeforeCompile } = material;
  // Read before the method is replaced below; called from inside the new one, it would call itself
  // without end.
  const program = material.customProgramCacheKey();
  material.onBeforeCompile = (shader, renderer) => {
    onBeforeCompile.call(material, shader, renderer);
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <shadowmap_pars_fragment>', SOFT)
      .replace('#include <lights_fragment_begin>', LIGHTS);
  };
  // three.js shares programs by this key: without the suffix, a material that still has the old
  // key could be given this program, or the other way round.
  material.customProgramCacheKey = () => `${program} soft`;
  return material;
}
