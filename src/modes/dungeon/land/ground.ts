/*
 * Builds the ground mesh: a Lambert material whose colour and glow come from GLSL spliced into the
 * stock shader. The plazas, zones and half size of the field are packed into uniforms and worked
 * out per pixel, while distances to paths and water arrive as a vertex attribute of the geometry.
 * The shader text is the same for any dungeon; palette, style and lava differ only by uniforms.
 * Names, slot counts and style numbers here must therefore agree with the shader.
 */
import { type BufferGeometry, Color, type IUniform, Mesh, MeshLambertMaterial, Vector2, Vector4 } from 'three';
import { type Uniforms, writeAfter } from '../../../art/models/shapes/material';
import type { GroundColor, GroundDef, GroundStyle, GroundTheme, ZoneStyle } from './def';
import type { TerrainField } from './field';
import { groundGeometry } from './groundgrid';
import { GROUND_PIXEL, GROUND_VERTEX } from './groundshader';
import type { Surface } from './surface';
import type { WorldUniforms } from './uniforms';

/** The ground of a dungeon, coloured by what lies there. */

type Palette = Readonly<Record<GroundColor, number>>;

/**
 * Used when a ground names no theme. The keys turn into uniform names, so a new or renamed one
 * needs its counterpart in the shader.
 */
const GRASS: Palette = {
  grassA: 0x3f8a3a,
  grassB: 0x62ab46,
  grassC: 0x9bd25c,
  grassDry: 0xb9b85c,
  dirtA: 0x86633f,
  dirtB: 0xba9566,
  stoneA: 0x8f8c84,
  stoneB: 0xc2bdae,
  mortar: 0x4d4a3a,
  sand: 0xdcc890,
  bed: 0x2b5a66,
  edge: 0x1c3526,
};

const THEMES: Readonly<Record<GroundTheme, Palette>> = {
  kul: {
    grassA: 0x2b2729,
    grassB: 0x3b3537,
    grassC: 0x554b48,
    grassDry: 0x5c463a,
    dirtA: 0x3a2d28,
    dirtB: 0x5e4a3e,
    stoneA: 0x4b4648,
    stoneB: 0x6e6567,
    mortar: 0x191515,
    sand: 0x2a1f1c,
    bed: 0x180b07,
    edge: 0x100c0d,
  },
  kar: {
    grassA: 0xc4d8ea,
    grassB: 0xe4eef7,
    grassC: 0xffffff,
    grassDry: 0xb6c8da,
    dirtA: 0x8ea4bb,
    dirtB: 0xb5c8da,
    stoneA: 0x8b98a8,
    stoneB: 0xc2ccd8,
    mortar: 0x56667a,
    sand: 0xdce8f3,
    bed: 0x245a84,
    edge: 0x9db3c9,
  },
  magara: {
    grassA: 0x23262e,
    grassB: 0x30353f,
    grassC: 0x474d59,
    grassDry: 0x3d3a44,
    dirtA: 0x2c2a2e,
    dirtB: 0x4a4648,
    stoneA: 0x3f4450,
    stoneB: 0x636a78,
    mortar: 0x121419,
    sand: 0x2b2d36,
    bed: 0x0a1c2c,
    edge: 0x07080c,
  },
  yagmurOrmani: {
    grassA: 0x2a8348,
    grassB: 0x49ab58,
    grassC: 0x93dc6c,
    grassDry: 0xa6bf62,
    dirtA: 0x74593f,
    dirtB: 0xa98b62,
    stoneA: 0x7f8c88,
    stoneB: 0xb4c0b6,
    mortar: 0x3c4a40,
    sand: 0xe0d49c,
    bed: 0x1c6676,
    edge: 0x143a2e,
  },
};

/**
 * The shader compares these numbers in `groundColor`, and those of the zones in `patches`; change
 * them on both sides together.
 */
const STYLES: Readonly<Record<GroundStyle, number>> = { cim: 0, kul: 1, kar: 2 };
const ZONE_STYLES: Readonly<Record<ZoneStyle, number>> = { toprak: 0, buz: 1, lavTasi: 2, kaya: 3 };
/**
 * Length of the uniform arrays in the shader; the field cuts its plazas and zones to as many.
 */
const SLOTS = 8;

/**
 * A style that is given wins. Otherwise only `kul` and `kar` bring their own; a theme such as
 * `magara` recolours the grass style.
 */
function styleOf({ style, theme }: GroundDef): number {
  if (style) return STYLES[style];
  return theme === 'kul' || theme === 'kar' ? STYLES[theme] : STYLES.cim;
}

/**
 * Fills up to the full length that the shader declares: two plazas give two vectors of their own
 * and six times the same `empty` one.
 */
const slots = <T>(list: readonly T[], fill: (entry: T) => Vector4, empty: Vector4): Vector4[] =>
  Array.from({ length: SLOTS }, (_, i) => (i < list.length ? fill(list[i] as T) : empty));

/**
 * Turns `grassDry` into `uGrassDry`. Works for whatever keys the palette has.
 */
function colorInputs(palette: Palette): Uniforms {
  return Object.fromEntries(
    Object.entries(palette).map(([key, value]): [string, IUniform<Color>] => [
      `u${key.charAt(0).toUpperCase()}${key.slice(1)}`,
      { value: new Color(value) },
    ]),
  );
}

/**
 * Packs plazas and zones into vec4 slots whose order the shader takes for granted. Unused zones
 * get a stretch of 1, as the shader divides by it. Colours of the ground's own come last and
 * override single ones of the theme.
 */
function groundInputs(field: TerrainField, margin: number, ground: GroundDef, lava: boolean): Uniforms {
  const { plazas, zones } = field;
  const none = new Vector4();
  return {
    uHalf: { value: new Vector2(...field.half) },
    uMargin: { value: margin },
    uPlazaN: { value: plazas.length },
    uPlazaA: { value: slots(plazas, ({ x, z, hx, hz }) => new Vector4(x, z, hx, hz), none) },
    uPlazaB: { value: slots(plazas, ({ cos, sin, c }) => new Vector4(cos, sin, c, 0), new Vector4(1, 0, 0, 0)) },
    uZoneN: { value: zones.length },
    uZoneA: { value: slots(zones, ({ x, z, r, soft }) => new Vector4(x, z, r, soft), none) },
    uZoneB: {
      value: slots(
        zones,
        ({ color, strength }) => {
          // Through Color, like the palette, so that both end up in the same colour space.
          const { r, g, b } = new Color(color);
          return new Vector4(r, g, b, strength);
        },
        none,
      ),
    },
    uZoneC: {
      value: slots(zones, ({ style, sx, sz }) => new Vector4(ZONE_STYLES[style], sx, sz, 0), new Vector4(0, 1, 1, 0)),
    },
    uStyle: { value: styleOf(ground) },
    uLava: { value: lava ? 1 : 0 },
    ...colorInputs({ ...(ground.theme ? THEMES[ground.theme] : GRASS), ...ground.colors }),
  };
}

function groundMaterial(inputs: Uniforms): MeshLambertMaterial {
  const material = new MeshLambertMaterial({ color: 0xffffff });
  material.onBeforeCompile = (shader) => {
    // Hands over the uniform objects themselves, so a later write to `uTime.value` or
    // `uCloud.value` reaches the shader.
    Object.assign(shader.uniforms, inputs);
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <common>', GROUND_VERTEX);
    shader.vertexShader = writeAfter(
      shader.vertexShader,
      '#include <begin_vertex>',
      'vDist = aDist;\nvAt = position.xz;',
    );
    let pixel = writeAfter(shader.fragmentShader, '#include <common>', GROUND_PIXEL);
    // Comes before the lights are summed up, so that shadows fall on the painted colour. The glow
    // is kept apart in `ownLight` and joins the emissive light further down, where shade cannot
    // dim it.
    pixel = writeAfter(
      pixel,
      '#include <color_fragment>',
      'vec3 ownLight;\ndiffuseColor.rgb = groundColor(vAt, ownLight);',
    );
    pixel = writeAfter(pixel, '#include <emissivemap_fragment>', 'totalEmissiveRadiance += ownLight * uGlow;');
    // The last metres vanish into the fog, wherever the camera stands.
    shader.fragmentShader = writeAfter(
      pixel,
      '#include <fog_fragment>',
      `#ifdef USE_FOG
  gl_FragColor.rgb = mix(gl_FragColor.rgb, fogColor, smoothstep(uMargin - 8.0, uMargin - 0.5, beyond(vAt)));
#endif`,
    );
  };
  // One key lets all grounds share a program. That holds as long as the shader text does not
  // depend on the inputs; if it ever does, the key has to tell the variants apart.
  material.customProgramCacheKey = () => 'world-ground';
  return material;
}

export interface GroundMesh extends Mesh<BufferGeometry, MeshLambertMaterial> {
  readonly userData: { readonly uCloud: IUniform<number> };
}

/**
 * Pauses wherever the geometry does, so the caller can spread the work; the mesh is the return
 * value, not a yielded one.
 */
export function* createGround(
  field: TerrainField,
  surface: Surface,
  shared: WorldUniforms,
  { ground = {}, margin, lava }: { ground?: GroundDef | undefined; margin: number; lava: boolean },
): Generator<void, GroundMesh> {
  // Clouds darken the ground by at most this share. The same object goes into the uniforms and
  // into `userData`, which lets others change it later.
  const uCloud = { value: 0.14 };
  const inputs = { ...groundInputs(field, margin, ground, lava), uCloud, uTime: shared.uTime, uGlow: shared.uGlow };
  const mesh = new Mesh(yield* groundGeometry(surface), groundMaterial(inputs));
  mesh.name = 'zemin';
  mesh.receiveShadow = true;
  return Object.assign(mesh, { userData: { uCloud } });
}
