/*
 * Turns the colours of a land into shader uniforms and supplies the GLSL that reads them.
 * `LandLook` holds the uniforms: `wear` sets the palette, while `layWays` and `moonlight` write
 * values that `wear` never touches, so the three may be called in any order. `LAND_HEAD` declares
 * the uniforms and the helpers that `LAND_MESH` and `LAND_GROUND` call, so it has to come before
 * both in a shader. `LAND_GROUND` also needs `WILD_NOISE` and then `LAND_CRACKS` ahead of it, as
 * the cracks are drawn with that noise.
 */
import { Color, type Texture, Vector4 } from 'three';
import { CITY_RADII } from '../../core/map/layout';
import { BELT_RADII } from '../../core/map/zonegeo';

/**
 * What a land does to all that lies, stands and grows in it: it colours earth and leaves, lets snow fall on roofs, glows in its
 * cracks and shines red under the Crimson Moon. The shaders lay it over whatever was painted and built, so it costs no draw.
 */

/** Colours as the eye sees them in full daylight, each with how much of it takes over, 0 to 1. */
export interface LandTones {
  /**
   * The share governs more than this colour. The three colours of `day` are laid on with it too,
   * and at 0 the ground shader skips burnt earth and the ragged edge of the lawn. The colour is
   * multiplied by the painted brightness, so the pattern of the ground stays visible through it.
   */
  readonly earth?: readonly [color: number, share: number];
  /** The earth's colours by day, where they aren't those of the night: inside the walls, around them, and in the outer lands. */
  readonly day?: readonly [city: number, near: number, far: number];
  /** Patches with a clear outline: snow, ashes, petals, mist. */
  readonly cover?: readonly [color: number, share: number];
  /**
   * Foliage is found by its colour, not by a mark: the material id must be below 1.5 and green
   * must clearly exceed both red and blue. A painted (0.1, 0.4, 0.05) gives 1 - 0.1 / 0.4 = 0.75,
   * above the upper limit of 0.45, and is recoloured by the full share. Where green is not the
   * strongest channel nothing changes, so trees already painted in autumn colours keep them.
   */
  readonly leaves?: readonly [color: number, share: number];
  /** Earth that dragons have burnt, and what shines in it, from place to place; without cracks it is cold and grey. */
  readonly ashes?: readonly [earth: number, ...veins: readonly [number, number, number]];
  /** Roads that aren't paved; elsewhere they are bare earth. */
  readonly roads?: readonly [color: number, share: number];
  /** How much snow lies on roofs, walls and branches. */
  readonly snow?: number;
  /** What shines in the cracks of the ground, and in those of the outermost hunting ring. */
  readonly cracks?: number;
  /**
   * This does more than light the cracks. Any colour that isn't almost black also gives living
   * things in the last ring the bright edge of the night at noon, and a faint violet gleam. The
   * light on the ground appears only on dark violet earth, between ten metres inside the last ring
   * and ten metres beyond its end, and `reach` does not cut it off.
   */
  readonly rift?: number;
  /** How much of the cracks' light is left from high above the city. */
  readonly afar?: number;
  /** What crystals outside the walls shine with by day. */
  readonly gems?: number;
  /** What the sun by day adds to the colours of the sides that it reaches. The earth has its colour from it, and loses it at night. */
  readonly sun?: readonly [color: number, share: number];
  /** Metres from the city's middle to which it goes on; farther out begin other lands. */
  readonly reach?: number;
}

/**
 * Serves both as the first value of `uLandReach` and as the default in `wear`, so a land that
 * names no reach gets the same limit as one that was never put on.
 */
const REACH = 1100;
const FIRE = 0xff5912;
/**
 * Used when a land names no ashes: one colour for the burnt earth, then three for the veins, in
 * the order in which `wear` takes them apart. With three equal veins the fire has one colour
 * everywhere. These colours show only if the land has light in its cracks; otherwise the ground
 * shader takes `COLD_ASH` instead.
 */
const EMBER_ASHES = [0x623528, FIRE, FIRE, FIRE] as const;

/**
 * Packs a colour and its share into one vec4, the share in the fourth place, where the shaders
 * read it as `a`. three turns the sRGB hex value into linear light on the way: 0x808080 with a
 * share of 0.5 becomes about (0.216, 0.216, 0.216, 0.5). The default gives a share of 0, which the
 * shaders treat as switched off.
 */
const tone = ([color, share]: readonly [number, number] = [0, 0]): Vector4 => {
  const { r, g, b } = new Color(color);
  return new Vector4(r, g, b, share);
};

/**
 * Holds the state of one land for the shaders. The entries of `uniforms` are created once and
 * afterwards only their `value` changes, so a material that holds the same entry objects sees a
 * new land without being compiled again. Replacing an entry itself would cut that link.
 */
export class LandLook {
  /**
   * Names and kinds must match the declarations in `LAND_HEAD`: a `Vector4` for a colour with a
   * share, a `Color` for a vec3, and exactly three veins. The first values mean a land that
   * changes no colours. `uLandHalf` starts at 1 because the ground shader divides by it, and
   * `uLandWays` stays null until `layWays` is called.
   */
  readonly uniforms = {
    uLandEarth: { value: tone() },
    uLandCity: { value: new Color(0) },
    uLandNear: { value: new Color(0) },
    uLandFar: { value: new Color(0) },
    uLandCover: { value: tone() },
    uLandAshes: { value: new Color(0) },
    uLandVeins: { value: [new Color(0), new Color(0), new Color(0)] },
    uLandLeaves: { value: tone() },
    uLandRoads: { value: tone() },
    uLandSnow: { value: 0 },
    uLandCracks: { value: new Color(0) },
    uLandRift: { value: new Color(0) },
    uLandAfar: { value: 1 },
    uLandGems: { value: new Color(0) },
    uLandSun: { value: tone() },
    uLandReach: { value: REACH },
    uLandWays: { value: null as Texture | null },
    uLandHalf: { value: 1 },
    uLandMoon: { value: new Vector4(0, 0, 0, 0) },
  };

  /**
   * Puts on a whole land, not a change to the last one: whatever `tones` leaves out goes back to
   * its default, so no snow or glow stays behind from the land worn before. The map of roads and
   * the moon are left as they are.
   */
  wear(tones: LandTones): void {
    const { earth, cover, leaves, roads, snow = 0, cracks = 0, rift = 0, afar = 1, sun, reach = REACH } = tones;
    // Without `day` all three zones take the earth's own colour: an earth of [0x336633, 0.5] gives
    // 0x336633 in the city, near it and far out. Without an earth either they are black, which is
    // never seen, since the share of the earth is then 0.
    const { day: [city, near, far] = Array<number>(3).fill(earth?.[0] ?? 0), gems = 0 } = tones;
    const [ashes, ...veins] = tones.ashes ?? EMBER_ASHES;
    const { uniforms } = this;
    // `tone` makes a new vector each time, so whoever needs the current one has to read it through
    // the uniform. The plain colours below are changed in place.
    uniforms.uLandEarth.value = tone(earth);
    uniforms.uLandCity.value.set(city);
    uniforms.uLandNear.value.set(near);
    uniforms.uLandFar.value.set(far);
    uniforms.uLandCover.value = tone(cover);
    uniforms.uLandAshes.value.set(ashes);
    // The shader declares an array of three, and the tuple in `LandTones` ensures that exactly
    // three colours are left after the first.
    uniforms.uLandVeins.value = veins.map((color) => new Color(color));
    uniforms.uLandLeaves.value = tone(leaves);
    uniforms.uLandRoads.value = tone(roads);
    // Works as a factor, 0 to 1. On buildings and trees it counts only where a face looks upward
    // enough, from a normal with y = 0.3 and in full from 0.46. On the ground it whitens paving
    // alone; snow on open earth comes from `cover`.
    uniforms.uLandSnow.value = snow;
    // Black is the sign for no cracks. The shader compares the squared length of the colour with
    // 0.0001, and below that burnt earth turns cold and grey as well, whatever its own veins are.
    uniforms.uLandCracks.value.set(cracks);
    uniforms.uLandRift.value.set(rift);
    // Fades in with the distance from the camera, from 90 to 260 metres. With 0.2, cracks seen
    // from 175 metres, halfway, keep mix(1, 0.2, 0.5) = 0.6 of their light. Those in the torn
    // ground of the last ring keep all of it.
    uniforms.uLandAfar.value = afar;
    // Black turns off the whole crystal branch, including the shift of pink things toward violet.
    // Otherwise it works by day only, and grows over the first eight metres outside the wall.
    uniforms.uLandGems.value.set(gems);
    // Its share also darkens the ground at night, because the bright earth of such a land comes
    // from the sun: at full night the earth's colour is multiplied by 1 - 0.6 * share, so a share
    // of 0.5 leaves 0.7 of it.
    uniforms.uLandSun.value = tone(sun);
    // The limit is hard, with no fading: `landShare` drops to 0 just beyond it, and unpaved roads
    // lose their colour at the same distance.
    uniforms.uLandReach.value = reach;
  }

  /** `map`: how much of an unpaved road lies where, over a square around the city; `half` is half its side in metres. */
  layWays(map: Texture, half: number): void {
    // The shader looks up 0.5 + 0.5 * position / half in the red channel, so the city's middle is
    // the centre of the map: with a half of 400, x = 200 reads at 0.75. Map and half belong
    // together, and setting one without the other would shift every road that isn't in the middle.
    // The texture is neither copied nor disposed here.
    this.uniforms.uLandWays.value = map;
    this.uniforms.uLandHalf.value = half;
  }

  /** Where the Crimson Moon stands and how brightly it shines; 0 for not at all. */
  moonlight(x: number, y: number, z: number, light: number): void {
    // The position is in the same space as `vDetailPos`, as the shader subtracts one from the
    // other to get the direction of the light. With a light of 0 `landMoonlight` returns before it
    // changes any colour. Larger values are multiplied by distance and angle and then capped at
    // 0.8, so beyond some point more light only widens the red area. Ground inside the wall gets
    // none.
    this.uniforms.uLandMoon.value.set(x, y, z, light);
  }
}

/** Noise for ground that no gardener has levelled. */
export const WILD_NOISE = /* glsl */ `
float wildHash( vec2 p ) {
  p = fract( p * vec2( 0.1031, 0.1137 ) );
  p += dot( p, p.yx + 33.33 );
  return fract( ( p.x + p.y ) * p.x );
}
float wildNoise( vec2 p ) {
  vec2 i = floor( p );
  vec2 f = p - i;
  f = f * f * ( 3.0 - 2.0 * f );
  return mix( mix( wildHash( i ), wildHash( i + vec2( 1.0, 0.0 ) ), f.x ),
    mix( wildHash( i + vec2( 0.0, 1.0 ) ), wildHash( i + 1.0 ), f.x ), f.y );
}
`;

/** `metre`: how many of them a pixel covers; `calm`: 0 in the wild, more where most cracks are closed. */
export const LAND_CRACKS = /* glsl */ `
vec3 landCracks( vec3 shine, vec2 at, float metre, float calm ) {
  const float SLAB = 9.0;
  vec2 p = ( at + 1.6 * vec2( wildNoise( at / 3.1 ), wildNoise( at / 3.1 + 40.0 ) ) ) / SLAB;
  vec2 cell = floor( p );
  vec2 first = vec2( 9.0 ), second = vec2( 9.0 );
  for ( int i = -1; i <= 1; i ++ ) {
    for ( int j = -1; j <= 1; j ++ ) {
      vec2 id = cell + vec2( float( i ), float( j ) );
      vec2 to = id + 0.15 + 0.7 * vec2( wildHash( id ), wildHash( id + 57.0 ) ) - p;
      if ( dot( to, to ) < dot( first, first ) ) {
        second = first;
        first = to;
      } else if ( dot( to, to ) < dot( second, second ) ) second = to;
    }
  }
  // Metres to the line between the two nearest slabs.
  float away = 0.5 * SLAB * dot( first + second, normalize( second - first ) );
  float open = smoothstep( 0.44, 0.66, wildNoise( at / 17.0 + 9.0 ) - calm );
  float width = 0.04 + 0.16 * open;
  float line = 1.0 - smoothstep( width, width + max( 0.1, metre ), away );
  float core = 1.0 - smoothstep( 0.0, width + 0.5 * metre, away );
  return open * ( shine * ( 0.6 * line + 0.16 * exp( -1.1 * away ) ) + 0.6 * core * sqrt( shine ) );
}
`;

/**
 * `toFixed(1)` is needed because GLSL takes a number without a decimal point for an integer: a
 * radius of 60 has to be written as 60.0. The radii are fixed into the text when the module loads.
 * `landShare` gives 1 near the city, 0.85 from the last ring until eight metres before the rings
 * end, and 0 beyond the reach. `landMoonlight` works in two ways at once: it changes the colour
 * passed to it and returns light that the caller must add to the emissive sum. `vDetailPos` must
 * be declared before this text.
 */
export const LAND_HEAD = /* glsl */ `
#if defined( DETAIL_LAND ) || defined( DETAIL_ALIVE )
const float WALL = ${CITY_RADII.wallR.toFixed(1)};
const float SECOND_RING = ${BELT_RADII[1].toFixed(1)};
const float BURNT_RING = ${BELT_RADII[3].toFixed(1)};
const float BURNT_END = ${BELT_RADII[4].toFixed(1)};
const float LAST_RING = ${BELT_RADII[5].toFixed(1)};
const float RINGS_END = ${BELT_RADII[6].toFixed(1)};
const vec3 COLD_ASH = vec3( 0.12, 0.092, 0.115 );
uniform vec4 uLandEarth;
uniform vec3 uLandCity;
uniform vec3 uLandNear;
uniform vec3 uLandFar;
uniform vec4 uLandCover;
uniform vec3 uLandAshes;
uniform vec3 uLandVeins[ 3 ];
uniform vec4 uLandLeaves;
uniform vec4 uLandRoads;
uniform float uLandSnow;
uniform vec3 uLandCracks;
uniform vec3 uLandRift;
uniform float uLandAfar;
uniform vec3 uLandGems;
uniform vec4 uLandSun;
uniform float uLandReach;
uniform sampler2D uLandWays;
uniform float uLandHalf;
uniform vec4 uLandMoon;

// The farther out a hunting ring lies, the more is left of its own colours.
float landShare( float r ) {
  float rings = smoothstep( SECOND_RING, LAST_RING, r ) * ( 1.0 - smoothstep( RINGS_END - 8.0, RINGS_END + 14.0, r ) );
  return r > uLandReach ? 0.0 : 1.0 - 0.15 * rings;
}

// 1 where dragons have burnt the earth, which is painted dark and red there.
float landAshes( vec3 earth, float painted, float r ) {
  float red = earth.r - earth.b;
  float burnt = smoothstep( -0.02, 0.06, red ) * ( 1.0 - smoothstep( 0.15, 0.18, red ) );
  burnt *= 1.0 - smoothstep( 0.16, 0.32, painted );
  return burnt * smoothstep( BURNT_RING - 24.0, BURNT_RING - 6.0, r ) * ( 1.0 - smoothstep( BURNT_END + 6.0, BURNT_END + 24.0, r ) );
}

// 1 where the ground may be torn open.
float landEdge( float r ) {
  return step( LAST_RING - 10.0, r ) * step( r, RINGS_END + 10.0 );
}

// Red light that comes from low over its ground, and takes the other colours away. The city keeps its own night.
// What dark ground gains under it is "earth"; light ground loses as much as "shade" says, and takes on so much of its "tint".
vec3 landMoonlight( inout vec3 color, vec3 n, vec3 earth, float shade, float tint ) {
  float outside = smoothstep( WALL, WALL + 16.0, length( vDetailPos.xz ) );
  if ( uLandMoon.w * outside <= 0.0 ) return vec3( 0.0 );
  vec3 to = uLandMoon.xyz - vDetailPos;
  float away = length( to );
  float near = length( to.xz ) / 62.0;
  float reach = outside * ( exp( - near * near ) + 2.0 * exp( - away / 90.0 ) );
  float light = min( 0.8, uLandMoon.w * reach * ( 0.22 + 0.78 * max( 0.0, dot( n, to / away ) ) ) );
  shade *= light * smoothstep( 0.04, 0.2, dot( color, vec3( 0.3, 0.59, 0.11 ) ) );
  color *= mix( vec3( 1.0 ), vec3( 1.0, 0.3, 0.32 ), tint * light );
  color += light * ( 0.4 + 14.0 * color.r ) * max( 0.0, 1.0 - 4.0 * color.r ) * earth;
  color *= 1.0 - shade;
  return tint * light * ( 0.4 * color.r + 0.025 ) * vec3( 1.0, 0.04, 0.07 );
}
#endif
`;

/** For what stands: `n` looks away from its face, `id` is what it is made of. */
export const LAND_MESH = /* glsl */ `
#ifdef DETAIL_LAND
  // People and beasts keep their colours, and shake the snow off.
  float landHere = vDetailLifeless * landShare( length( vDetailPos.xz ) );
  if ( uLandLeaves.a > 0.0 ) {
    float most = max( diffuseColor.r, diffuseColor.b );
    float leafy = id < 1.5 ? smoothstep( 0.15, 0.45, 1.0 - most / max( diffuseColor.g, 0.001 ) ) : 0.0;
    float leafLight = 0.25 + 3.2 * dot( diffuseColor.rgb, vec3( 0.3, 0.59, 0.11 ) );
    diffuseColor.rgb = mix( diffuseColor.rgb, uLandLeaves.rgb * leafLight, uLandLeaves.a * leafy * landHere * landHere );
  }
  if ( uLandSun.a > 0.0 ) {
    float sunny = smoothstep( 0.1, 0.75, dot( n, normalize( vec3( uDetailSun.x, 1.0, uDetailSun.y ) ) ) );
    sunny *= uLandSun.a * landHere * ( 1.0 - uDetailNight );
    // What is light already gains less.
    diffuseColor.rgb += 2.0 * sunny * uLandSun.rgb * diffuseColor.rgb * ( 1.0 - diffuseColor.rgb );
  }
  if ( dot( uLandGems, uLandGems ) > 0.0 ) {
    float day = landHere * ( 1.0 - uDetailNight ) * smoothstep( WALL, WALL + 8.0, length( vDetailPos.xz ) );
    // Among crystals trees and stones are violet rather than pink.
    float pink = day * smoothstep( 0.0, 0.1, diffuseColor.b - diffuseColor.g );
    diffuseColor.r = mix( diffuseColor.r, min( diffuseColor.r, 0.65 * diffuseColor.b ), pink );
    // Windows are warmer than crystals.
    float gem = id > 15.5 ? day * smoothstep( 0.0, 0.1, diffuseColor.b - 0.8 * diffuseColor.r ) : 0.0;
    if ( gem > 0.0 ) {
      // Lit from within, and white on the side between the eye and the sun.
      vec3 eye = normalize( cameraPosition - vDetailPos );
      float core = dot( n, eye );
      vec2 glint = normalize( normalize( eye.xz ) + 0.8 * uDetailSun );
      float white = smoothstep( 0.8, 0.88, dot( n.xz, glint ) / max( length( n.xz ), 0.01 ) );
      float shade = 0.5 + 0.5 * dot( diffuseColor.rgb, vec3( 0.3, 0.59, 0.11 ) );
      diffuseColor.rgb = mix( diffuseColor.rgb, uLandGems * shade, gem );
      totalEmissiveRadiance += gem * ( ( 0.2 + 0.4 * core * core ) * uLandGems + 0.75 * white );
    }
  }
  if ( uLandSnow > 0.0 ) {
    // Roofs keep theirs in patches, so that each house is still known by its colour.
    vec2 roof = vDetailPos.xz + 0.6 * sin( 1.9 * vDetailPos.zx );
    float drift = sin( 1.5 * roof.x ) * sin( 1.7 * roof.y ) + 0.3 * sin( 4.3 * roof.x + roof.y ) * sin( 5.1 * roof.y );
    float lies = id < 1.5 ? 1.0 : 0.97 * smoothstep( 0.0, 0.2, drift + 0.1 );
    float snowy = id < 15.5 ? uLandSnow * landHere * lies * smoothstep( 0.3, 0.46, n.y ) : 0.0;
    // Slabs in the ground show through it: white all over they would look like paper.
    snowy *= 0.42 + 0.58 * smoothstep( 0.25, 0.6, vDetailPos.y );
    diffuseColor.rgb = mix( diffuseColor.rgb, vec3( 0.78, 0.86, 0.95 ), snowy );
  }
#endif
#ifdef DETAIL_ALIVE
  float edge = 1.0 - abs( dot( normalize( vNormal ), normalize( vViewPosition ) ) );
  // Where the ground is torn it is dark even at noon: black beasts have the edge of the night, and a violet gleam. Elsewhere they
  // have most of that edge.
  float gloom = step( 0.0001, dot( uLandRift, uLandRift ) ) * landEdge( length( vDetailPos.xz ) );
  float black = 1.0 - smoothstep( 0.03, 0.1, max( diffuseColor.r, max( diffuseColor.g, diffuseColor.b ) ) );
  totalEmissiveRadiance += max( uDetailNight, max( gloom, 0.8 * black ) ) * 0.8 * edge * edge * edge * vec3( 0.42, 0.6, 1.0 );
  totalEmissiveRadiance += gloom * ( 1.0 - uDetailNight ) * vec3( 0.028, 0.016, 0.055 );
#endif
#if defined( DETAIL_LAND ) || defined( DETAIL_ALIVE )
  float moonDay = 1.0 - uDetailNight;
  totalEmissiveRadiance += landMoonlight( diffuseColor.rgb, n, vec3( 0.0 ), 0.5 * moonDay * vDetailLifeless, 1.0 - 0.4 * moonDay );
#endif
`;

/** For the ground, where it isn't paved: `natural`; grass is `green`. */
export const LAND_GROUND = /* glsl */ `
#ifdef DETAIL_LAND
  vec2 landAt = vDetailPos.xz;
  float landAway = length( landAt );
  float metre = length( fwidth( landAt ) );
  float painted = dot( diffuseColor.rgb, vec3( 0.3, 0.59, 0.11 ) );
  // Roads are seen on every isle, with their ruts and edges; sand is told by its colour, which is far redder than other earth.
  float way = texture2D( uLandWays, 0.5 + 0.5 * landAt / uLandHalf ).r;
  float trodden = max( smoothstep( 0.3, 0.7, way ), smoothstep( 0.185, 0.235, diffuseColor.r - diffuseColor.b ) );
  float bare = max( natural, green ) * ( 1.0 - trodden );
  // The last ring is told by its dark violet earth from the grounds that are cut out of it.
  float violet = ( 1.0 - smoothstep( 0.03, 0.07, painted ) ) * smoothstep( -0.004, 0.004, diffuseColor.b - diffuseColor.g );
  float torn = bare * violet * landEdge( landAway );
  float landHere = ( bare - torn ) * landShare( landAway );
  // Where the isle is torn the cracks of ashes shine, and colour them; elsewhere they are cold and grey.
  float ashes = uLandEarth.a > 0.0 ? bare * landAshes( diffuseColor.rgb, painted, landAway ) : 0.0;
  float burns = step( 0.0001, dot( uLandCracks, uLandCracks ) );
  float vein = 0.5 + 0.5 * sin( landAt.x / 13.0 + 2.0 * sin( landAt.y / 17.0 ) );
  vec3 fire = mix( uLandVeins[ 0 ], uLandVeins[ 1 ], smoothstep( 0.1, 0.5, vein ) );
  fire = mix( fire, uLandVeins[ 2 ], smoothstep( 0.55, 0.95, vein ) );
  vec3 veins = mix( uLandCracks, burns * fire, ashes );
  diffuseColor.rgb = mix( diffuseColor.rgb, mix( COLD_ASH, uLandAshes * ( 0.45 + 6.0 * painted ), burns ), ashes );
  float own = landHere * ( 1.0 - mix( 0.85, 1.0, burns ) * ashes );
  // By day the earth of an isle is nowhere darker than its own colour: it would look like dusk.
  float least = min( 0.26, dot( uLandEarth.rgb, vec3( 0.3, 0.59, 0.11 ) ) );
  float dusky = uLandEarth.a * own * ( 1.0 - uDetailNight ) * max( 0.0, least - painted );
  diffuseColor.rgb *= 1.0 + dusky / max( painted, 0.03 );
  painted += dusky;
  // Earth that the sun makes bright is dark at night.
  vec3 sunlit = mix( uLandNear, uLandFar, smoothstep( WALL + 20.0, LAST_RING, landAway ) );
  if ( uLandEarth.a > 0.0 && landAway < WALL ) {
    // The lawn ends in tongues and patches before the walls, as the land outside begins there.
    float edge = landAway + 16.0 * wildNoise( landAt / 5.0 + 11.0 );
    sunlit = mix( uLandCity, sunlit, smoothstep( WALL - 9.0, WALL + 9.0, edge ) );
  }
  vec3 earth = mix( sunlit, uLandEarth.rgb * ( 1.0 - 0.6 * uLandSun.a ), uDetailNight );
  diffuseColor.rgb = mix( diffuseColor.rgb, earth * ( 0.35 + 2.6 * painted ), uLandEarth.a * own );
  // They are of one kind from the wall to the last ring.
  float road = uLandRoads.a * max( natural, green ) * trodden * step( landAway, uLandReach );
  diffuseColor.rgb = mix( diffuseColor.rgb, uLandRoads.rgb * ( 0.4 + 2.2 * painted ), road );
  if ( uLandSnow > 0.0 ) {
    // Paving is cold stone where snow lies, and holds some of it in its joints.
    float paved = uLandSnow * ( 1.0 - max( natural, green ) );
    float flakes = smoothstep( 0.5, 0.62, 0.55 * wildNoise( landAt / 2.6 + 7.0 ) + 0.45 * wildNoise( landAt / 0.7 ) );
    diffuseColor.rgb = mix( diffuseColor.rgb, painted * vec3( 0.92, 1.0, 1.12 ), 0.65 * paved );
    diffuseColor.rgb = mix( diffuseColor.rgb, vec3( 0.78, 0.86, 0.95 ), 0.75 * paved * flakes );
  }
  if ( uLandCover.a > 0.0 ) {
    float drift = 0.6 * wildNoise( landAt / 11.0 + 3.0 ) + 0.28 * wildNoise( landAt / 4.3 ) + 0.12 * wildNoise( landAt / 1.3 );
    float rim = 0.01 + 0.05 * metre;
    diffuseColor.rgb = mix( diffuseColor.rgb, uLandCover.rgb, uLandCover.a * own * smoothstep( 0.5 - rim, 0.5 + rim, drift ) );
  }
  vec3 shine = veins * smoothstep( 0.3, 0.9, landHere ) + uLandRift * torn;
  if ( dot( shine, shine ) > 0.0001 ) {
    // Inside the walls people have filled most of them.
    float filled = landAway < WALL + 5.0 ? 1.0 : 0.0;
    // They grow thinner where less of the isle is left.
    float calm = 0.08 * ( filled - torn ) + 0.25 * ( bare - torn - landHere );
    float afar = ( 1.0 - torn ) * smoothstep( 90.0, 260.0, distance( cameraPosition, vDetailPos ) );
    totalEmissiveRadiance += landCracks( shine, landAt, metre, calm ) * ( 1.0 - 0.4 * filled ) * mix( 1.0, uLandAfar, afar );
  }
  // By day it is light and red enough for the dark beasts on it; meadows lie in a dusk, and not in pink, and roads keep their colour.
  float moonDay = 1.0 - uDetailNight;
  vec3 redEarth = moonDay * vec3( 0.22, 0.055, 0.035 );
  float moonTint = 1.0 - moonDay * mix( 0.32, 0.8, trodden );
  totalEmissiveRadiance += landMoonlight( diffuseColor.rgb, vec3( 0.0, 1.0, 0.0 ), redEarth, 0.95 * moonDay, moonTint );
#endif
`;
