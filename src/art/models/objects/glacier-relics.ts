/*
 * Builds the part lists for a half-buried mammoth skeleton and for a warrior frozen in a block of
 * ice, out of small coloured solids at fixed coordinates. Helpers return parts in a local frame;
 * the two exported functions turn and place those groups with placeGroup, then add snow and ice
 * around them in the outer frame. One bone painter is shared by much of the skeleton, while the
 * warriors stack flat plates at the front of an ice block. The same rng passes from helper to
 * helper, so adding or reordering a draw changes the random shapes that follow.
 */
import { type BufferGeometry, Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boxGeo, cylGeo, extrudeGeo, type Point2 } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, coneSpan, cylSpan, mirrored, placeGroup } from '../shapes/parts';
import {
  bonePart,
  HIDE,
  HIDE_DARK,
  ICE_BLUE,
  ICE_PALE,
  iceLumpPart,
  RED_CLOTH,
  RED_CLOTH_DARK,
  SOCKET,
  snowCapPart,
  snowMoundPart,
  WOOD,
  WOOD_DARK,
} from './glacier-kit';
import { gaussBump, icePainter, loftGeo, spikeSpan, tubePart } from './loft';

/** What the ice has kept: a mammoth's bones, warriors. */

const MAMMOTH_BONE = 0xcdbb92;
const MAMMOTH_BONE_DARK = 0x7c6a4c;

/** Bleached above, stained below, with frost on top. */
function bonePainter(): VertexPainter {
  // These colours are created once per painter and only read by the callback, which writes its
  // result into color.
  const [dark, bone, frost] = [new Color(0x6e5c40), new Color(MAMMOTH_BONE), new Color(0xeef4fa)];
  return (color, n, { x, y, z }) => {
    const stain = valueNoise3(2.2 * x, 2.2 * y, 2.2 * z) - 0.5;
    // Facing up gives up to 0.8 of the bleaching and height up to 0.3 more. A top face at y 1.6
    // thus reaches 1.1 before the stain, and the clamp keeps the blend from overshooting the bone
    // colour.
    const light = 0.8 * smoothstep(-0.6, 0.5, n.y) + 0.3 * smoothstep(0, 1.6, y) + 0.3 * stain;
    // lerpColors replaces whatever colour came in, so a part's own colour does not survive this
    // painter. Frost goes on last and covers at most 55 percent.
    color.lerpColors(dark, bone, clamp(light, 0, 1)).lerp(frost, 0.55 * smoothstep(0.55, 0.95, n.y));
  };
}

/**
 * Scales both the height and the half-width of a rib, from the tail end to the neck end. The
 * widest, 1.22 at index 4, tops out at -0.2 + 1.7 * 1.22 = 1.874. The formula in backbone repeats
 * this range, so the two have to change together.
 */
const RIB_WIDTHS = [0.86, 1, 1.12, 1.2, 1.22, 1.17, 1.04, 0.9] as const;

/** Where a rib is left, in angles over the back; two are broken. */
function ribArcs(n: number): readonly (readonly [from: number, to: number])[] {
  // Angles run from the +z side at 0, over the top at a right angle, to the -z side at pi. Rib 1
  // is in two pieces with a gap from 0.9 to about 1.47; rib 6 stops at 2.2, short of the usual
  // 3.02.
  if (n === 1)
    return [
      [RIGHT_ANGLE - 0.1, Math.PI - 0.1],
      [0.1, 0.9],
    ];
  return n === 6 ? [[0.15, 2.2]] : [[0.12, Math.PI - 0.12]];
}

function ribCage(paint: VertexPainter): PartList {
  return RIB_WIDTHS.map((wide, n) =>
    ribArcs(n).map(([from, to]) => {
      const path = Array.from({ length: 7 }, (_, t): Point3 => {
        const angle = from + ((to - from) * t) / 6;
        const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
        // Ribs stand 0.48 apart. The term 1 - sin is zero at the top and nears 1 at the feet,
        // which sweeps the lower ends back by almost 0.5. The small cosine, shifted by n, keeps
        // neighbours from bending alike.
        const x = -2.25 + 0.48 * n - 0.5 * (1 - sin) + 0.03 * Math.cos(3 * angle + n);
        return [x, -0.2 + 1.7 * wide * sin, 1.2 * wide * cos * (1 + 0.05 * Math.sin(2.1 * n))];
      });
      // Thickest halfway along: the radius is 0.07 at both ends and 0.12 at t 0.5.
      return tubePart(path, (t) => 0.07 + 0.05 * Math.sin(Math.PI * t), MAMMOTH_BONE, { n: 4, sx: 1.6, paint });
    }),
  );
}

function backbone(rng: Rng, paint: VertexPainter): PartList {
  const vertebra = (size: Point3, pos: Point3, turn: number): ShapePart => ({
    geo: boxGeo(...size),
    color: MAMMOTH_BONE,
    pos,
    rot: [0, 0, turn],
    paint,
  });
  const spine = Array.from({ length: 12 }, (_, n) => {
    const x = -2.5 + 0.36 * n;
    // Half a sine wave from x -2.5 to 1.7, highest at x -0.4, so that the spine follows the rib
    // tops.
    const arch = Math.sin(clamp((x + 2.5) / 4.2, 0, 1) * Math.PI);
    // 0.86 and 0.86 + 0.36 = 1.22 are the smallest and largest rib widths. The extra 0.06 sets the
    // vertebrae centres just above the ribs, about 1.93 at the crest against 1.87 for rib 4.
    const y = -0.2 + 1.7 * (0.86 + 0.36 * arch) + 0.06;
    const rise = 0.26 + 0.7 * gaussBump(x, 0.75, 0.75);
    // Each vertebra takes two draws, first its tilt and then the sideways offset of its spine tip.
    // The tip leans toward the tail by 0.18 plus 0.3 of its rise, so taller spines lean further.
    return [
      vertebra([0.32, 0.26, 0.34], [x, y, 0], rng.range(-0.12, 0.12)),
      coneSpan([x, y + 0.05, 0], [x - 0.18 - 0.3 * rise, y + rise, rng.range(-0.04, 0.04)], 0.11, MAMMOTH_BONE, {
        seg: 4,
        paint,
      }),
    ];
  });
  // Point3 is reused here, and for the tail, as x, y and thickness; the third number is not a z.
  const neck: readonly Point3[] = [
    [1.9, 1.3, 0.3],
    [2.25, 1.1, 0.28],
    [2.58, 0.9, 0.26],
  ];
  const tail: readonly Point3[] = [
    [-2.9, 1.05, 0.22],
    [-3.2, 0.76, 0.18],
    [-3.48, 0.46, 0.15],
    [-3.72, 0.2, 0.12],
  ];
  return [
    spine,
    neck.map(([x, y, r]) => vertebra([0.32, r, 1.2 * r], [x, y, 0.02], -0.5)),
    tail.map(([x, y, r]) => vertebra([0.26, r, r], [x, y, 0], 0.8)),
  ];
}

const SHOULDER_BLADE: readonly Point2[] = [
  [-0.36, 0],
  [0.4, 0.1],
  [0.14, 1.15],
  [-0.14, 1.08],
];

function looseBones(paint: VertexPainter): PartList {
  // These bones are coloured by the two tones handed to bonePart and do not use the shared
  // painter.
  const bone = (a: Point3, b: Point3, radius: number): ShapePart[] =>
    bonePart(a, b, radius, MAMMOTH_BONE, MAMMOTH_BONE_DARK);
  return [
    mirrored((side) => ({
      geo: ballGeo(0.66, 0),
      color: MAMMOTH_BONE,
      pos: [-2.55, 0.8, 0.6 * side],
      rot: [0.3 * side, 0, 0.3],
      scale: [0.9, 1, 0.34],
      paint,
    })),
    bone([-2.5, 0.45, 0.95], [-1.8, 0.02, 2], 0.11),
    bone([-3.1, 0.08, 1.3], [-3.7, 0.34, 2.2], 0.085),
    bone([1.6, 0.12, 1.8], [2.2, 0.08, 2.7], 0.1),
    {
      geo: extrudeGeo(SHOULDER_BLADE, 0.08),
      color: MAMMOTH_BONE,
      to: MAMMOTH_BONE_DARK,
      pos: [1.3, 0.1, 1.55],
      rot: [0.3, 0.25, 0.25],
      paint,
    },
  ];
}

/**
 * Modelled around its own origin with the face toward +z. The closing placeGroup yaws it 1 radian
 * toward +x, enlarges it by 1.15 and sets it beyond the last neck piece at x 2.58.
 */
function mammothSkull(paint: VertexPainter): ShapePart[] {
  const skull: PartList = [
    { geo: ballGeo(0.66, 1), color: MAMMOTH_BONE, pos: [0, 1.22, 0], scale: [0.95, 1.18, 0.92], paint },
    cylSpan([0, 1, 0.22], [0, 0.22, 0.6], 0.44, MAMMOTH_BONE, { seg: 6, r1: 0.32, paint }),
    { geo: ballGeo(1, 0), color: SOCKET, pos: [0, 1.12, 0.6], scale: [0.26, 0.2, 0.1] },
    mirrored((side) => {
      // The path swings out to 1.36 from the middle, then curls in to 0.66 at the tip. Multiplying
      // x by side yields the opposite tusk.
      const tusk: Point3[] = [
        [0.3 * side, 0.3, 0.7],
        [0.55 * side, 0.2, 1.5],
        [1.05 * side, 0.4, 2.3],
        [1.36 * side, 1.05, 2.8],
        [1.16 * side, 1.8, 2.95],
        [0.66 * side, 2.3, 2.75],
      ];
      // Tusks get a noise painter of their own, because bonePainter would replace the ivory
      // colours.
      const look = { n: 6, smooth: 12, point: true, to: 0x9a8258, paint: noisePainter(0.07, 3) };
      return [
        { geo: ballGeo(1, 0), color: SOCKET, pos: [0.5 * side, 0.98, 0.28], scale: [0.1, 0.16, 0.14] },
        cylSpan([0.22 * side, 0.5, 0.5], [0.3 * side, 0, 0.76], 0.19, MAMMOTH_BONE, { seg: 6, r1: 0.17, paint }),
        cylSpan([0.56 * side, 0.8, 0.3], [0.42 * side, 0.42, 0.56], 0.07, MAMMOTH_BONE, { seg: 4, paint }),
        tubePart(tusk, (t) => 0.2 * (1 - t) ** 0.7 + 0.02, 0xe6d8b2, look),
      ];
    }),
    { geo: boxGeo(0.5, 0.16, 0.7), color: MAMMOTH_BONE_DARK, pos: [0, 0.02, 0.2], rot: [0.2, 0, 0], paint },
  ];
  return placeGroup(skull, [-0.16, 1, 0.1], [3.05, -0.12, 0.1], 1.15);
}

export function mammothSkeleton(rng: Rng): PartList {
  const paint = bonePainter();
  // backbone draws from rng before the snow below does, so changing its vertebra count also
  // reshapes the mounds.
  const skeleton = [ribCage(paint), backbone(rng, paint), looseBones(paint), mammothSkull(paint)];
  // Mounds and lumps stay outside the group. They do not follow when the skeleton's turn or offset
  // changes and have to be moved by hand.
  return [
    placeGroup(skeleton, [0, -0.36, 0], [-0.55, 0, -0.1]),
    snowMoundPart(rng, 2.9, 1.4, 1.35, [-1.5, 0, -1.9], 0.36, 10),
    snowMoundPart(rng, 1.7, 1, 0.6, [-3.3, 0, 0.1], -0.3, 9),
    snowMoundPart(rng, 1.5, 0.8, 0.42, [0, 0, 1.9], 0.25, 9),
    snowMoundPart(rng, 1.3, 0.9, 0.4, [1.7, 0, 0.1], 0.6, 9),
    snowMoundPart(rng, 1, 0.7, 0.34, [-1.5, 0, 0.6], 0.2, 8),
    iceLumpPart(rng, 0.3, 0.34, 0.28, [-4.2, 0, -0.3]),
    iceLumpPart(rng, 0.24, 0.22, 0.2, [4, 0, -0.6]),
  ];
}

/**
 * Four blues from dark to pale. The plates have hardly any relief, so these tones are what sets
 * limbs, body and face apart.
 */
const DARK = 0x183150;
const DIM = 0x284a76;
const CLEAR = 0x3f6898;
const BRIGHT = 0x6288ac;

/** A figure of flat plates behind the ice; later plates lie in front. */
class Silhouette {
  /**
   * Its length doubles as the depth counter, so plates are appended and must not be removed
   * halfway through a figure.
   */
  readonly plates: ShapePart[] = [];

  private depth(): number {
    // Starts just in front of the block's front points at z 0.44 and steps 0.008 per plate, which
    // keeps overlapping plates out of one plane. The sixteenth plate sits at 0.446 + 0.008 * 15 =
    // 0.566, already past the cracks at 0.56.
    return 0.446 + 0.008 * this.plates.length;
  }

  plate(geo: BufferGeometry, color: number, x = 0, y = 0, turn = 0): this {
    this.plates.push({ geo, color, pos: [x, y, this.depth()], rot: [0, 0, turn] });
    return this;
  }

  /**
   * Here depth is the thickness of the cut-out; its place in the stack still comes from plate.
   */
  cut(outline: readonly Point2[], color: number, depth = 0.07, x = 0, y = 0): this {
    return this.plate(extrudeGeo(outline, depth), color, x, y);
  }

  box(width: number, height: number, color: number, x: number, y: number, turn = 0): this {
    return this.plate(boxGeo(width, height, 0.07), color, x, y, turn);
  }

  limb(from: Point2, to: Point2, width: number, color: number): this {
    // Read once before the push, so both ends share one z and the bar lies flat in its layer.
    const z = this.depth();
    this.plates.push(boxSpan([...from, z], [...to, z], width, color, { d: 0.07 }));
    return this;
  }
}

interface IceBlock {
  /**
   * Half-widths from the bottom ring to the top one, paired by index with heights. Both lists need
   * the same length: the cast in iceBlock hides a missing height from the type checker.
   */
  readonly widths: readonly number[];
  readonly heights: readonly number[];
  readonly apex: Point3;
  readonly back: number;
  readonly cracks: readonly (readonly [x: number, y: number, length: number, turn: number])[];
}

function iceBlock({ widths, heights, apex, back, cracks }: IceBlock, variant: number): PartList {
  const rings = widths.map((w, k): Point3[] => {
    const y = heights[k] as number;
    // Six points in the same order for each ring, so the loft can join them side by side. With w
    // 0.84 the front spans -0.84 to 0.84, the flanks bulge to 0.98 at z 0 and the back narrows to
    // about 0.6.
    return [
      [-w, y, 0.44],
      [w, y, 0.44],
      [w + 0.14, y, 0],
      [0.72 * w, y, back],
      [-0.72 * w, y, back],
      [-w - 0.14, y, 0],
    ];
  });
  const clear = { deep: 0x69b4e6, mid: 0xa5dbf5, hi: 0xe2f7ff };
  return [
    {
      geo: loftGeo(rings, { b: apex }),
      color: ICE_PALE,
      paint: icePainter({ seed: 4 + 9 * variant, ...clear, snow: 0.9, snowAt: 0.6, ground: 0.8 }),
    },
    cracks.map(
      ([x, y, length, turn]): ShapePart => ({
        geo: boxGeo(0.035, length, 0.02),
        color: 0xeefaff,
        pos: [x, y, 0.56],
        rot: [0, 0, turn],
      }),
    ),
  ];
}

/**
 * The bottom ring at -0.1 makes up for the backward lean set in frozenWarrior, which lifts the
 * front edge by roughly 0.44 * sin(0.2) = 0.09.
 */
const SWORDSMAN_BLOCK: IceBlock = {
  widths: [0.84, 0.8, 0.66, 0.44],
  heights: [-0.1, 1.2, 2.3, 2.78],
  apex: [0.12, 3.05, -0.1],
  back: -0.55,
  cracks: [
    [-0.3, 1.5, 0.9, 0.5],
    [0.2, 0.75, 0.7, 0.42],
    [0.5, 1.5, 0.5, -0.6],
    [-0.5, 0.6, 0.45, -0.4],
  ],
};

/** His blade has broken out of the ice. */
function swordsman(rng: Rng): PartList {
  // Call order is stacking order: the wide dark back panel comes first, then legs, body and arms,
  // with the round shield and the sword last and so in front.
  const figure = new Silhouette()
    .cut(
      [
        [-0.38, 1.72],
        [0.38, 1.72],
        [0.52, 0.5],
        [-0.52, 0.5],
      ],
      DARK,
      0.05,
    )
    .limb([-0.15, 0.24], [-0.2, 1.05], 0.21, DIM)
    .limb([0.15, 0.24], [0.2, 1.05], 0.21, DIM)
    .box(0.27, 0.13, DARK, 0.17, 0.26)
    .box(0.27, 0.13, DARK, -0.17, 0.26)
    .cut(
      [
        [-0.3, 1],
        [0.3, 1],
        [0.25, 1.3],
        [-0.25, 1.3],
      ],
      DIM,
    )
    .cut(
      [
        [-0.25, 1.25],
        [0.25, 1.25],
        [0.35, 1.72],
        [-0.35, 1.72],
      ],
      CLEAR,
    )
    .box(0.56, 0.07, DARK, 0, 1.23)
    .limb([-0.32, 1.64], [-0.5, 1.3], 0.15, DIM)
    .limb([0.32, 1.64], [0.54, 1.98], 0.15, DIM)
    .limb([0.54, 1.98], [0.42, 2.34], 0.13, DIM)
    .box(0.23, 0.25, BRIGHT, 0, 1.88)
    .cut(
      [
        [-0.16, 1.95],
        [0.16, 1.95],
        [0.13, 2.12],
        [0, 2.2],
        [-0.13, 2.12],
      ],
      DARK,
    )
    .cut(
      [
        [-0.1, 1.78],
        [0.1, 1.78],
        [0, 1.62],
      ],
      DARK,
    )
    .plate(cylGeo(0.31, 0.31, 0.07, 10).rotateX(RIGHT_ANGLE), CLEAR, -0.56, 1.2)
    .plate(cylGeo(0.1, 0.1, 0.07, 6).rotateX(RIGHT_ANGLE), DARK, -0.56, 1.2)
    .limb([0.42, 2.3], [0.39, 2.52], 0.06, DARK)
    .box(0.3, 0.055, DARK, 0.385, 2.53, -0.12)
    .limb([0.385, 2.55], [0.34, 2.86], 0.1, BRIGHT);
  // The solid blade starts at y 2.8, overlapping the figure's last limb, which ends at 2.86, and
  // rises past the apex at 3.05 to a tip at 3.58. Moving the sword arm means moving both solid
  // pieces too.
  return [
    iceBlock(SWORDSMAN_BLOCK, 0),
    figure.plates,
    boxSpan([0.345, 2.8, 0.37], [0.27, 3.42, 0.34], 0.1, 0xdfe8f0, { d: 0.03, to: 0x9fb2c4 }),
    coneSpan([0.27, 3.42, 0.34], [0.255, 3.58, 0.33], 0.05, 0xeef4fa, { seg: 4 }),
    snowCapPart(rng, 0.42, 0.34, 0.2, [-0.05, 2.9, -0.2], 0, 7, 0.08),
  ];
}

const BEARER_BLOCK: IceBlock = {
  widths: [0.98, 0.95, 0.8, 0.5],
  heights: [-0.1, 1, 1.9, 2.3],
  apex: [-0.2, 2.55, -0.15],
  back: -0.62,
  cracks: [
    [-0.2, 1.3, 0.9, -0.5],
    [0.4, 0.7, 0.7, 0.45],
    [0.6, 1.5, 0.45, 0.6],
    [-0.7, 0.6, 0.4, 0.3],
  ],
};

/**
 * The straight edge at x 0 runs along the pole, with its top corner as the origin, so the cloth
 * hangs down from the point where it is placed.
 */
const BANNER: readonly Point2[] = [
  [0, 0],
  [0.86, -0.08],
  [0.7, -0.3],
  [0.9, -0.52],
  [0.45, -0.46],
  [0.5, -0.66],
  [0, -0.6],
];

/** His banner still flies. */
function bannerBearer(rng: Rng): PartList {
  const figure = new Silhouette()
    .cut(
      [
        [-0.5, 0.42],
        [-0.05, 0.42],
        [-0.02, 1.05],
        [-0.56, 1],
      ],
      DARK,
      0.05,
      0.42,
      0.42,
    )
    .limb([-0.16, 0.22], [-0.12, 0.95], 0.22, DIM)
    .limb([0.12, 0.22], [0.2, 0.95], 0.22, DIM)
    .box(0.29, 0.14, DARK, -0.18, 0.24)
    .box(0.29, 0.14, DARK, 0.14, 0.24)
    .cut(
      [
        [-0.36, 0.85],
        [0.36, 0.85],
        [0.4, 1.3],
        [0.3, 1.62],
        [-0.3, 1.62],
        [-0.4, 1.3],
      ],
      CLEAR,
    )
    .box(0.74, 0.1, DIM, 0, 0.9)
    .box(0.6, 0.06, DARK, 0, 1.2)
    .cut(
      [
        [-0.24, 1.55],
        [0.24, 1.55],
        [0.26, 1.85],
        [0.12, 2.02],
        [-0.12, 2.02],
        [-0.26, 1.85],
      ],
      DIM,
    )
    .box(0.2, 0.2, BRIGHT, 0, 1.76)
    .limb([0.34, 1.5], [0.52, 1.18], 0.17, DIM)
    .limb([-0.34, 1.5], [-0.6, 1.3], 0.17, DIM)
    .limb([-0.6, 1.3], [-0.56, 1.62], 0.15, DIM)
    .box(0.17, 0.15, DARK, -0.56, 1.66)
    .limb([-0.52, 0.3], [-0.62, 2.2], 0.06, DARK);
  // The solid pole takes over from the flat one with an overlap from y 2.1 to 2.2, then clears the
  // block's apex at 2.55. The ball and the cloth are placed to match its upper end.
  return [
    iceBlock(BEARER_BLOCK, 1),
    figure.plates,
    cylSpan([-0.615, 2.1, 0.34], [-0.69, 3.55, 0.28], 0.035, WOOD, { seg: 5, to: WOOD_DARK }),
    { geo: ballGeo(0.06, 0), color: 0xdfe8f0, pos: [-0.69, 3.6, 0.28] },
    {
      geo: extrudeGeo(BANNER, 0.02),
      color: RED_CLOTH,
      to: RED_CLOTH_DARK,
      pos: [-0.66, 3.5, 0.28],
      rot: [0, 0.25, 0],
      wind: [0.75, 0.15],
    },
    { geo: boxGeo(0.16, 0.13, 0.14), color: HIDE, to: HIDE_DARK, pos: [0.54, 1.12, 0.51], rot: [0.2, 0, 0.3] },
    snowCapPart(rng, 0.62, 0.42, 0.2, [0.15, 2.36, -0.22], 0, 8, 0.08),
  ];
}

export function frozenWarrior(rng: Rng, variant: number): PartList {
  // Variant 0 is the swordsman, and any other number gives the banner bearer. The lean carries the
  // block, the figure and whatever sticks out of it, while the snow, lump and spike at the foot
  // keep their own placement.
  return [
    variant === 0
      ? placeGroup(swordsman(rng), [-0.2, 0.08, 0.04], [0, 0, -0.05])
      : placeGroup(bannerBearer(rng), [-0.24, -0.12, -0.07], [0, 0, -0.1]),
    snowMoundPart(rng, 1.1, 0.6, 0.3, [0.3, 0, -0.6], 0.2, 8),
    snowMoundPart(rng, 0.6, 0.4, 0.2, [-0.95, 0, 0.5], 1.2, 6),
    iceLumpPart(rng, 0.28, 0.3, 0.26, [1, 0, 0.6], { rot: [0.1, 0, 0.2] }),
    spikeSpan([-0.9, -0.05, 0.2], [-1.2, 0.75, 0.3], 0.16, ICE_PALE, { n: 5, tip: 0.45, to: ICE_BLUE }),
  ];
}
