/*
 * Raises the masonry of a keep: towers, walls along a way of points, gatehouses and the great
 * hall, as primitives pushed onto the lists of a KeepBuild. A gatehouse calls zoneTower for its
 * two flanks and then closes its opening with a raised portcullis or with doors, while the hall
 * adds its own turrets, spire and crystal. Heights are measured from the ground at y 0, and pieces
 * overlap a little where they meet. Walls and hall draw from the keep's `random`, so adding or
 * dropping a draw changes what is built after them.
 */
import { TorusGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { archRing, prismPart } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, hexScale, placeParts, type Spot } from '../../../art/models/kit';
import {
  bannerParts,
  crestPart,
  eachStep,
  GOLD,
  hangingBanner,
  IRON,
  type KeepBuild,
  LIT_WINDOW,
  ridgePrism,
  TIMBER,
  TIMBER_DARK,
  wallBeam,
} from './keepkit';
import { sentryFigure, wallTorch } from './keepprops';
import { gemGeo, pickOne, turned } from './kit';

/** Towers, walls and gates of the Sky Keeps, and the hall that crowns them. */

const { CLOTH, PLANK, SLATE, STONE } = DETAIL_MAT;
/**
 * Near black, so that a thin box on the face of a wall passes for an opening.
 */
const SLIT = 0x1b1a20;

interface TowerLook {
  readonly square?: boolean;
  readonly roof?: boolean;
  readonly flag?: boolean;
}

export function zoneTower(
  keep: KeepBuild,
  [x, z]: Spot,
  radius: number,
  height: number,
  { square = false, roof = true, flag = true }: TowerLook = {},
): void {
  const { solid, glow, stone, dark } = keep;
  // A round tower is a drum of twelve sides, a square one a drum of four.
  const sides = square ? 4 : 12;
  // A square tower is so far across, too: its corners lie farther out.
  const corner = square ? Math.SQRT2 : 1;
  // Untouched, a drum of four sides has its corners on the axes; an eighth of a turn makes its
  // faces look along x and z. The cone of the roof uses the same turn to stay in line.
  const face = { ry: square ? Math.PI / 4 : 0, m: STONE };
  /** A ring of masonry around the middle height `y`; its radii are shares of the tower's. */
  const ring = ([top, foot]: readonly [number, number], y: number, high: number, color: number): void => {
    solid.push(drumAt(top * radius * corner, foot * radius * corner, high, sides, color, x, y, z, face));
  };
  /** Where one of twelve directions leaves the tower, or a share of the way. */
  const out = (k: number, share: number): [x: number, z: number, ry: number] => {
    // Steps of 30 degrees from +x toward +z. For a square tower the division pushes the point out
    // to the flat face: with radius 4.4, share 1.1 and `k` 2, `far` is 4.84 / 0.866, about 5.59,
    // and the point lies 4.84 out in z and 2.79 along in x. Blocks there keep `ry` 0, in line with
    // the face.
    const angle = (k * Math.PI) / 6;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const far = (share * radius) / (square ? Math.max(Math.abs(cos), Math.abs(sin)) : 1);
    return [x + far * cos, z + far * sin, square ? 0 : -angle];
  };
  ring([1.14, 1.26], 1.1, 2.2, dark);
  ring([1, 1.08], height / 2, height, stone);
  ring([1.1, 1.1], 0.48 * height, 0.4, hexScale(stone, 1.08));
  // This crown fills `height` to `height + 1`; the merlons stand on it and end at `height + 2`,
  // where a roof begins.
  ring([1.2, 1.04], height + 0.5, 1, hexScale(stone, 0.94));
  for (let k = 0; k < 12; k += 2) {
    const [mx, mz, ry] = out(k, 1.1);
    solid.push(boxAt(0.7, 1, 0.8, stone, mx, height + 1.5, mz, { ry, m: STONE }));
  }
  // Every third direction is an axis, so slits and windows sit on the four sides, in the middle of
  // each face of a square tower. Here `share` is a share of the height, not of the radius.
  for (let k = 0; k < 12; k += 3) {
    for (const share of [0.3, 0.66]) {
      const [sx, sz, ry] = out(k, 1.06);
      solid.push(boxAt(0.12, 1.3, 0.28, SLIT, sx, share * height, sz, { ry }));
    }
    if (!roof) continue;
    const [wx, wz, ry] = out(k, 1.02);
    glow.push(boxAt(0.12, 1.1, 0.6, LIT_WINDOW, wx, height - 2, wz, { ry }));
  }
  // An open tower gets a floor just above its crown and ends here, so `flag` has no effect without
  // a roof.
  if (!roof) {
    ring([1, 1], height + 1.05, 0.2, dark);
    return;
  }
  ring([0.86, 0.86], height + 1.5, 1.1, dark);
  const eaves = height + 2;
  // The roof grows with the width and not the height. Radius 3.3 and height 18 give eaves at 20, a
  // cone 8.58 high and a tip at 28.58, where ball and flagpole start.
  const high = 2.6 * radius;
  solid.push(coneAt(1.34 * radius * corner, high, sides, keep.roof, x, eaves + high / 2, z, { ...face, m: SLATE }));
  solid.push(ballAt(0.2, GOLD, x, eaves + high, z));
  if (flag) towerFlag(keep, x, eaves + high, z);
}

function towerFlag({ solid, colors }: KeepBuild, x: number, top: number, z: number): void {
  solid.push(
    drumAt(0.05, 0.06, 2.6, 5, TIMBER_DARK, x, top + 1.3, z),
    boxAt(0.05, 1.1, 2.4, colors.ban, x, top + 2, z + 1.2, { m: CLOTH }),
  );
}

interface Rampart {
  readonly height: number;
  readonly thick: number;
  /** 1: the field lies where a left turn of the way points. */
  readonly side: 1 | -1;
  readonly guards?: boolean;
  /** Chance of a banner at each buttress. */
  readonly banners?: number;
}

/** A wall along a way, with battlements toward the field. */
export function wallWalk(keep: KeepBuild, way: readonly Spot[], rampart: Rampart): void {
  const { solid, random, stone, dark } = keep;
  const { height, thick, side, guards = false, banners = 0 } = rampart;
  const shades = [stone, hexScale(stone, 0.94), hexScale(stone, 1.05)];
  // The way needs at least two points, as each pair of neighbours makes one stretch. The three
  // numbers for a beam are its thickness, its height and the level it starts from.
  for (let i = 1; i < way.length; i++) {
    const [from, to] = [way[i - 1] as Spot, way[i] as Spot];
    solid.push(
      wallBeam(from, to, [1.35 * thick, 1.8, 0], dark),
      wallBeam(from, to, [thick, height, 0], shades[i % 3] as number),
      wallBeam(from, to, [1.08 * thick, 0.34, 0.62 * height], hexScale(stone, 1.08)),
      wallBeam(from, to, [1.14 * thick, 0.36, height - 0.2], hexScale(stone, 1.12)),
    );
  }
  // Signed: the field edge lies at +thick / 2 or -thick / 2, so the pieces placed by a share of
  // `edge` change sides together with `side`.
  const edge = (side * thick) / 2;
  // The upper band starts at `height - 0.2` and is 0.36 high; its top is the floor for guards and
  // battlements.
  const walk = height + 0.16;
  /** Puts blocks so far across the wall at a place of the way. */
  const mason =
    (at: Spot, ry: number, m: number = STONE) =>
    (across: number, y: number, [wide, high, deep]: readonly [number, number, number], color: number): void => {
      const [x, z] = turned(at, ry, across, 0);
      solid.push(boxAt(wide, high, deep, color, x, y, z, { ry, m }));
    };
  eachStep(way, 0.75, 1.5, (at, ry, i) => {
    const put = mason(at, ry);
    // Even steps get a tall merlon and odd ones a low, wider block that fills the gap between two.
    const [wide, high] = i % 2 ? [1.5, 0.5] : [1, 1.1];
    put(0.92 * edge, walk + high / 2, [0.5, high, wide], shades[i % 3] as number);
    put(-0.95 * edge, height + 0.36, [0.3, 0.4, 1.5], stone);
  });
  // Slits begin at 2.2 and repeat by 4.4, buttresses begin at 4.4 and repeat by 8.8. At 2.2, 6.6
  // and 11 against 4.4 and 13.2 they do not meet, so no slit is buried.
  eachStep(way, 2.2, 4.4, (at, ry) => mason(at, ry, 0)(edge, 0.5 * height, [0.16, 1.4, 0.26], SLIT));
  eachStep(way, 4.4, 8.8, (at, ry) => {
    mason(at, ry)(edge + 0.4 * side, 0.42 * height, [1.1, 0.84 * height, 1.3], hexScale(stone, 0.9));
    // Figures and banners face along the wall's positive across direction; with `side` -1 the
    // field is the other way, which takes half a turn.
    const facing = side > 0 ? ry : ry + Math.PI;
    // Without `guards` no number is drawn here, but the banner check below draws one even when
    // `banners` is 0. Switching guards on therefore shifts later draws.
    if (guards && random() < 0.7) sentryFigure(keep, turned(at, ry, 0.2 * edge, 0), walk, facing);
    if (random() >= banners) return;
    // 1.9 along the way from the buttress, which is 1.3 wide, so the cloth hangs beside it.
    const [x, z] = turned(at, ry, edge + 0.1 * side, 1.9);
    hangingBanner(keep, [x, 0.88 * height, z], 0.45 * height, facing);
  });
}

interface Gatehouse {
  /** Half the width of its opening, and the height of its wall. */
  readonly half: number;
  readonly h: number;
  readonly towers: readonly [radius: number, height: number];
  readonly open: boolean;
  readonly square?: boolean;
}

/** A gate that looks toward +x. */
export function gatehousePart(
  keep: KeepBuild,
  x: number,
  { half, h, towers: [r, high], open, square = false }: Gatehouse,
): void {
  const { solid, stone, dark } = keep;
  // The arch is a half circle of radius `half` whose top is at `crown` and whose middle is at
  // `spring`. With `h` 20 and `half` 8.6 these are 14.4 and 5.8. The Math.max in `arcY` stops
  // rounding at the rim, or a `z` beyond it, from giving NaN.
  const crown = 0.72 * h;
  const spring = crown - half;
  const arcY = (z: number): number => spring + Math.sqrt(Math.max(0, half * half - z * z));
  for (const side of [-1, 1]) {
    // The tower's inner side just touches the opening: 8.6 + 4.4 puts its middle at 13.
    const z = side * (half + r);
    zoneTower(keep, [x, z], r, high, { square });
    solid.push(boxAt(10, h - 1, 1.6, dark, x - 5, (h - 1) / 2, side * (half + 0.8), { m: STONE }));
    // The torches sit on both walls of the passage and point to its middle, toward -z on the +z
    // wall.
    for (const back of [3.2, 5.8]) wallTorch(keep, [x - back, 4.4, side * half], side > 0 ? Math.PI / 2 : -Math.PI / 2);
    const front = bannerParts(0.36 * h, 1.9, keep.colors.ban);
    solid.push(...placeParts(front, { x: x + 1.12 * r, y: 0.82 * high, z }));
  }
  // Fifteen points from -7/8 to 7/8 of `half`; the ends at ±`half` are left to the panel, which
  // would otherwise hold them twice.
  const arch = Array.from({ length: 15 }, (_, i): Spot => {
    const z = -half + (half * (i + 1)) / 8;
    return [z, arcY(z)];
  });
  // The outline runs along the arch and back over the top, so the opening is simply left out and
  // no hole needs cutting. The quarter turn sends its first coordinate to -z, which changes
  // nothing as long as the outline is symmetric.
  const panel: Spot[] = [[-half, Math.max(0, spring)], ...arch, [half, Math.max(0, spring)], [half, h], [-half, h]];
  solid.push(
    prismPart(panel, 2.2, stone, { x, ry: Math.PI / 2, m: STONE }),
    archRing(half - 0.1, 0.34, hexScale(stone, 1.12), { x: x + 1.1, y: spring }, 18),
    boxAt(0.7, 1.7, 1.2, hexScale(stone, 1.18), x + 1.15, crown + 0.4, 0, { m: STONE }),
    boxAt(3, 0.5, 2 * half, hexScale(stone, 1.1), x + 0.3, h + 0.25, 0, { m: STONE }),
  );
  for (let z = -half + 0.7; z < half; z += 1.4)
    solid.push(boxAt(0.9, 0.8, 0.5, dark, x + 1.4, h - 0.4, z, { m: STONE }));
  for (let z = -half + 0.8; z < half; z += 1.6)
    solid.push(boxAt(0.6, 1.1, 0.95, stone, x + 1.5, h + 1, z, { m: STONE }));
  crestPart(keep, [x + 1.35, (crown + h) / 2 + 0.9, 0], 1.6);
  // The doors are square at the top and as high as the crown. Set 0.7 back they stay within the
  // thickness of the panel, which covers their corners above the arch.
  if (open) portcullis(keep, x, half, crown, arcY);
  else gateDoors(keep, x - 0.7, half, crown);
}

function portcullis({ solid }: KeepBuild, x: number, half: number, crown: number, arcY: (z: number) => number): void {
  // The grille is drawn up and hangs 3 below the crown. Its bars follow the arch, and those near
  // the sides, where the arch is lower than `foot`, are skipped.
  const foot = crown - 3;
  for (let z = -half + 0.42; z < half; z += 0.85) {
    const high = arcY(z) - foot;
    if (high < 0.3) continue;
    solid.push(
      boxAt(0.2, high, 0.2, IRON, x - 0.4, foot + high / 2, z),
      coneAt(0.16, 0.6, 4, IRON, x - 0.4, foot - 0.3, z, { rx: Math.PI }),
    );
  }
  // Half the width of the arch 2.4 below its crown, the level of the lower crossbar: about 5.96
  // for `half` 8.6. The factor shortens the upper bar to follow the curve roughly. Below a `half`
  // of 1.2 the difference turns negative, which Math.max catches.
  const reach = Math.sqrt(Math.max(0, half * half - (half - 2.4) ** 2));
  for (const up of [0.6, 1.6]) solid.push(boxAt(0.24, 0.2, 2 * reach * (1 - 0.12 * up), IRON, x - 0.4, foot + up, 0));
}

function gateDoors({ solid }: KeepBuild, x: number, half: number, h: number): void {
  for (const side of [-1, 1]) {
    const planks = 7;
    const wide = half / planks;
    for (let i = 0; i < planks; i++) {
      // The remainder runs 0, 3, 2, 1, 0, 3, 2, so neighbouring planks differ in shade without a
      // random draw.
      const color = hexScale(TIMBER, 0.9 + 0.08 * ((3 * i) % 4));
      solid.push(boxAt(0.4, h, wide - 0.04, color, x, h / 2, side * (i + 0.5) * wide, { m: PLANK }));
    }
    for (const y of [0.18, 0.48, 0.78]) {
      solid.push(boxAt(0.5, 0.5, half - 0.4, IRON, x, y * h, (side * half) / 2));
      // Six studs spread evenly from 0.7 beside the middle to 0.7 short of the edge, whatever the
      // width.
      for (let i = 0; i < 6; i++)
        solid.push(ballAt(0.12, 0x5a5c66, x + 0.26, y * h, side * (0.7 + ((half - 1.4) * i) / 5)));
    }
    const ring = new TorusGeometry(0.5, 0.09, 6, 14).rotateY(Math.PI / 2);
    solid.push(coloredMesh(ring, GOLD, { x: x + 0.32, y: 0.36 * h, z: 1.1 * side }));
  }
  // Thicker than the planks, this post covers the seam where the two leaves meet.
  solid.push(boxAt(0.56, h, 0.4, TIMBER_DARK, x, h / 2, 0, { m: PLANK }));
}

/** What all of a keep looks up to; a crystal hangs above it. Its sizes are those of a hall of scale 1. */
export function keepHallPart(keep: KeepBuild, x: number, scale: number): void {
  const { solid, stone, dark, roof } = keep;
  const box = (w: number, h: number, d: number, y: number, color: number): void => {
    solid.push(boxAt(w * scale, h * scale, d * scale, color, x, y * scale, 0, { m: STONE }));
  };
  box(17.4, 2, 23.4, 1, dark);
  box(16, 15, 22, 7.5, stone);
  box(17, 0.8, 23, 15.2, hexScale(stone, 1.12));
  // The ridge runs along z. The base is sunk 0.1 into the cornice, whose top is at 15.6.
  solid.push(ridgePrism(22 * scale, 16 * scale, 7 * scale, roof, [x, 15.5 * scale, 0]));
  for (const dx of [-8, 8]) for (const dz of [-11, 11]) hallTurret(keep, [x + dx * scale, dz * scale], scale, dx > 0);
  for (const dz of [-7, -3.5, 3.5, 7]) {
    const light = pickOne(keep.random, [LIT_WINDOW, 0xffd090]);
    keep.glow.push(boxAt(0.3, 3.4 * scale, 1.3 * scale, light, x + 8.05 * scale, 9.5 * scale, dz * scale));
  }
  hallSpire(keep, x, scale);
  crystalCrown(keep, [x, 41 * scale, 0], 3.2 * scale, 2 * scale);
}

/** At a corner of the hall; those in front have a window. */
function hallTurret({ solid, glow, stone, roof }: KeepBuild, [x, z]: Spot, scale: number, front: boolean): void {
  solid.push(
    drumAt(2 * scale, 2.2 * scale, 22 * scale, 10, hexScale(stone, 0.96), x, 11 * scale, z, { m: STONE }),
    drumAt(2.4 * scale, 2 * scale, 0.9 * scale, 10, hexScale(stone, 1.1), x, 22 * scale, z, { m: STONE }),
    coneAt(2.7 * scale, 6 * scale, 10, roof, x, 25.4 * scale, z, { m: SLATE }),
  );
  if (front) glow.push(boxAt(0.3, 1.6 * scale, 0.7 * scale, LIT_WINDOW, x + 2.08 * scale, 18 * scale, z));
}

function hallSpire({ solid, glow, stone, roof }: KeepBuild, x: number, scale: number): void {
  // The shaft starts at 19, inside the roof. There the roof is still 4 wide to either side of its
  // ridge, the same as the shaft's foot, so the foot does not poke out of the slopes.
  solid.push(
    drumAt(3.4 * scale, 4 * scale, 14 * scale, 12, stone, x, 26 * scale, 0, { m: STONE }),
    drumAt(4 * scale, 3.4 * scale, 1.2 * scale, 12, hexScale(stone, 1.1), x, 33 * scale, 0, { m: STONE }),
    coneAt(4.3 * scale, 6 * scale, 12, roof, x, 36.6 * scale, 0, { m: SLATE }),
  );
  for (let k = 0; k < 6; k++) {
    // The shaft narrows upward and is about 3.57 in radius at the height of 29, so windows at 3.6
    // stand just out of it.
    const angle = (k * Math.PI) / 3;
    const [wx, wz] = [x + 3.6 * scale * Math.cos(angle), 3.6 * scale * Math.sin(angle)];
    glow.push(boxAt(0.3, 1.8 * scale, 0.8 * scale, LIT_WINDOW, wx, 29 * scale, wz, { ry: -angle }));
  }
}

/** A ring of light with a slowly turning crystal above it. */
export function crystalCrown(
  { glow, float, colors }: Pick<KeepBuild, 'glow' | 'float' | 'colors'>,
  [x, y, z]: readonly [number, number, number],
  ring: number,
  size: number,
): void {
  glow.push(coloredMesh(new TorusGeometry(ring, 0.14, 6, 32).rotateX(Math.PI / 2), colors.crystal, { x, y, z }));
  // The gem stays around its own origin and its place goes into the `float` entry, so that it can
  // turn about its own axis.
  const geo = coloredMesh(gemGeo(size), colors.crystal, { sy: 1.9 });
  float.push({ geo, x, y: y + 1, z, speed: 0.6, phase: 0, spin: 0.35 });
}
