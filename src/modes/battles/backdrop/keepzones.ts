/*
 * Turns a keep, 0 or 1, and a kind of ground into a BackdropTheme: light, fog, ground colours,
 * drifting effects and a function that builds the scene. keepZoneTheme picks colours and light at
 * once, but building waits until the theme's `build` is called with lists, random and pens. That
 * call wraps them in a KeepBuild and hands it to the zone's builder from the table. The table's
 * keys also define which place names count as keep grounds.
 */
import type { Pen } from '../../../art/drawing/paint';
import { hexScale } from '../../../art/models/kit';
import { cssColor } from '../../../core/color';
import type { Random } from '../../../core/rand';
import { buildCampZone } from './keepcamp';
import { buildCourtZone } from './keepcourt';
import { buildGateZone } from './keepgate';
import { buildHallZone } from './keephall';
import { KEEP_COLORS, type KeepBuild, type KeepColors } from './keepkit';
import { buildWardZone } from './keepward';
import { type BackdropParts, type BackdropTheme, jitter } from './kit';

/**
 * The zones of the Sky Keeps as battle grounds. They are laid out in plain x and z: the keep lies toward -x, the
 * attackers come from +x, where the camera stands.
 */

const KEEP_ZONE_BUILDERS = {
  gate: buildGateZone,
  out: buildWardZone,
  in: buildCourtZone,
  hall: buildHallZone,
  camp: buildCampZone,
} as const;
type KeepGroundKind = keyof typeof KEEP_ZONE_BUILDERS;

/**
 * Object.hasOwn rather than `in`, so inherited names such as "toString" do not pass as a ground.
 */
export const isKeepGround = (place: string): place is KeepGroundKind => Object.hasOwn(KEEP_ZONE_BUILDERS, place);

export const GRASS = ['#6a9050', '#6f8a5e'] as const;
export const GREENS = [
  'rgba(90,130,70,0.35)',
  'rgba(120,160,80,0.3)',
  'rgba(70,100,56,0.3)',
  'rgba(150,160,110,0.2)',
] as const;
const EARTHS = ['rgba(110,92,64,0.3)', 'rgba(90,80,60,0.3)', 'rgba(140,120,90,0.2)', 'rgba(80,100,60,0.2)'] as const;
/**
 * Fully transparent: it makes the spots and the arena of the paved grounds invisible while the
 * fields stay filled.
 */
const CLEAR = 'rgba(0,0,0,0)';

export const keepBuild = (
  parts: BackdropParts,
  random: Random,
  pen: Pen,
  light: Pen | null,
  colors: KeepColors,
  roofShade: number,
): KeepBuild => ({
  ...parts,
  random,
  pen,
  light,
  colors,
  stone: colors.stone,
  dark: hexScale(colors.stone, 0.72),
  roof: hexScale(colors.ban, roofShade),
});

type GroundLook = Pick<BackdropTheme, 'ground' | 'spots' | 'arena' | 'glow'>;

/**
 * `keep` affects just the grass; the paved grounds take their colour from the stone, darkened. A
 * new kind in the builder table needs an entry here as well.
 */
const groundLook = (keep: 0 | 1, kind: KeepGroundKind, stone: number): GroundLook => {
  const meadow = { ground: GRASS[keep], spots: GREENS, arena: 'rgba(112,90,60,0.5)', glow: false };
  const paved = { spots: [CLEAR], arena: CLEAR, glow: true };
  return {
    gate: meadow,
    out: { ground: '#7a6a4c', spots: EARTHS, arena: 'rgba(104,86,60,0.45)', glow: false },
    in: { ground: cssColor(hexScale(stone, 0.6)), ...paved },
    hall: { ground: cssColor(hexScale(stone, 0.7)), ...paved },
    camp: meadow,
  }[kind];
};

/** Motes hang in the light of the hall; outside only fires smoke. */
const ambientOf =
  (hall: boolean): BackdropTheme['ambient'] =>
  (fx, x, z, random, height) => {
    // In the hall 35 percent of calls give a mote between 2 and 8 high, and the rest split evenly
    // into smoke and sparks, about 32.5 percent each. Outside, the test stops at `hall` without a
    // draw and the split is half and half.
    if (hall && random() < 0.35) {
      fx.sparkle(x + jitter(random, 3), z + jitter(random, 3), 0xfff0c0, 1, 1.5, 2 + 6 * random());
    } else if (random() < 0.5) {
      // `??` falls back just for a missing height, so a height of 0 is kept. Smoke then starts at
      // 2.4 and sparks at 0.2.
      fx.burst(x + jitter(random, 0.15), z + jitter(random, 0.15), 0x8a8680, 2, 0.6, 0.3, height ?? 2.4);
    } else fx.sparkle(x, z, random() < 0.5 ? 0xffb050 : 0xffd27a, 2, 0.4, height ?? 0.2);
  };

export function keepZoneTheme(keep: 0 | 1, kind: KeepGroundKind): BackdropTheme {
  const colors = KEEP_COLORS[keep] as KeepColors;
  const hall = kind === 'hall';
  const light: Pick<BackdropTheme, 'sky' | 'fog' | 'hemi' | 'sun'> = hall
    ? { sky: 0x221e26, fog: [38, 115], hemi: [0xffe8c8, 0x2a2428, 1.15], sun: [0xffe2b0, 1.5] }
    : {
        sky: keep ? 0xb4b8e2 : 0xa4cef0,
        fog: [75, 200],
        hemi: [0xf4f8ff, keep ? 0x6a6480 : 0x7a7058, 1.45],
        sun: [0xfff2dc, 2],
      };
  return {
    ...light,
    ...groundLook(keep, kind, colors.stone),
    detail: true,
    veil: 0xffe0a0,
    // The camp's roof colour is the banner colour at 0.85, a little darker than the 0.92 of the
    // other grounds. For the ward the call returns a generator, and nothing is built until it is
    // stepped.
    build: (parts, random, pen, glow) =>
      KEEP_ZONE_BUILDERS[kind](keepBuild(parts, random, pen, glow, colors, kind === 'camp' ? 0.85 : 0.92)),
    ambient: ambientOf(hall),
  };
}
