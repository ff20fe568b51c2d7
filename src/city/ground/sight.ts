import { Vector4 } from 'three';
import { lookThrough, SIGHT_HEAD } from '../../art/drawing/sight';
import type { ShaderPatch } from '../../art/drawing/variants';
import { writeAfter } from '../../art/models/shapes/material';
import { CITY_RADII } from '../../core/map/layout';
import { clamp, dist2 } from '../../core/math';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';

/** Trees, rocks and columns outside the walls let the eye through to the heroes who hunt behind them. */

const MOST = 12;
/** Metres around a hero, so that one sees whom he fights, too. */
const WIDE = 2.4;
/** From farther up heroes are a few pixels high. */
const SEEN = 115;
/** Only heroes this near to the camera's target get a gap, which closes over the last `CLOSES` metres. */
const REACH = 55;
const CLOSES = 6;

const uSights = { value: Array.from({ length: MOST }, () => new Vector4()) };

/** Hides all of a tree above the gap, or its top would hang in the air; its foot stays and shows where it stands. */
const OPENING = /* glsl */ `
  float open = 0.0;
  for ( int i = 0; i < ${MOST}; i ++ ) {
    vec4 who = uSights[ i ];
    if ( who.w <= 0.0 ) break;
    vec2 aside = sightAside( who, vViewPosition );
    if ( vViewPosition.z < who.z - 0.7 ) open = max( open, sightOpen( who, vec2( aside.x, min( aside.y, 0.0 ) ) ) );
  }
  if ( open > 0.0 ) thinOut( 0.9 * open * smoothstep( 0.2, 0.9, vDetailPos.y ) );`;

export const openToHeroes: ShaderPatch = {
  key: 'sight',
  fn(shader) {
    shader.uniforms.uSights = uSights;
    const head = `uniform vec4 uSights[ ${MOST} ];\n${SIGHT_HEAD}`;
    shader.fragmentShader = writeAfter(shader.fragmentShader, '#include <common>', head);
    shader.fragmentShader = writeAfter(shader.fragmentShader, '#include <clipping_planes_fragment>', OPENING);
  },
};

const found: HeroFigure[] = [];
/** Where the camera looks. */
let [x, z] = [0, 0];
const away2 = (hero: HeroFigure): number => dist2(hero.x, hero.z, x, z);
const nearer = (a: HeroFigure, b: HeroFigure): number => away2(a) - away2(b);

/** Opens gaps for the heroes nearest to the camera's target; called each frame. */
export function lookForHeroes({ people, cam, camera }: CityView): void {
  found.length = 0;
  ({ x, z } = cam.target);
  if (cam.dist < SEEN) {
    for (const hero of people.heroes.values()) {
      if (hero.dead || !hero.group.visible || away2(hero) > REACH ** 2) continue;
      if (dist2(hero.x, hero.z, 0, 0) > CITY_RADII.wallR ** 2) found.push(hero);
    }
    found.sort(nearer);
  }
  // With more heroes than gaps, the gap of the farthest closes before another hero takes it over.
  const next = found[MOST];
  const end = next ? Math.sqrt(away2(next)) : REACH;
  uSights.value.forEach((sight, i) => {
    const hero = found[i];
    if (!hero) sight.w = 0;
    else lookThrough(sight, camera, hero.group.position, WIDE * clamp((end - Math.sqrt(away2(hero))) / CLOSES, 0, 1));
  });
}
