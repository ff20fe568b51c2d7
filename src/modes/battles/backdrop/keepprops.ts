/*
 * Makes set pieces out of drums, boxes, balls and prisms and pushes them onto the shared lists of
 * a KeepBuild. Masonry, wood and cloth go to `solid` and lit surfaces to `glow`, while `fire`,
 * `water`, `vents` and `plume` take entries of their own; nothing is returned, so those lists are
 * the result. Simple pieces are put straight at their place, whereas turned or scaled ones are
 * first built around the origin and then moved by placeParts. Some pieces draw from the keep's
 * `random`, so the order of calls decides what later draws give.
 */
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { barrel, cargoStack, crate } from '../../../art/models/buildings/props';
import { DETAIL_MAT } from '../../../art/models/detail';
import {
  coloredMesh,
  domePrim,
  hexScale,
  type Parts,
  placeParts,
  rodBetween,
  type Spot,
} from '../../../art/models/kit';
import { GOLD, IRON, type KeepBuild, LIT_WINDOW, MARBLE, ridgePrism, TIMBER, TIMBER_DARK } from './keepkit';
import { anyTurn, groundDisc, jitter } from './kit';
import { ramParts, wheels } from './siegedress';
import { pineParts } from './woods';

/** What stands about in and before the Sky Keeps. */

const { CLOTH, PLANK, PLASTER, STONE, TILE } = DETAIL_MAT;
const HIDE = 0x8a6a48;
type Height = readonly [x: number, y: number, z: number];

// Fire

export function brazierPart({ solid, glow, fire, vents }: KeepBuild, x: number, z: number, s = 1, base = 0): void {
  // `s` scales the offsets from `base`, not `base` itself. At `s` 1 the bowl is 0.55 high around
  // 1.55, which puts its rim at 1.825.
  solid.push(
    drumAt(0.12 * s, 0.2 * s, 1.2 * s, 7, IRON, x, base + 0.7 * s, z),
    drumAt(0.75 * s, 0.35 * s, 0.55 * s, 10, 0x4a4c54, x, base + 1.55 * s, z),
  );
  // Three legs, 120 degrees apart, lean in from the ground to the middle of the stem.
  for (let k = 0; k < 3; k++) {
    const angle = (2 * Math.PI * k) / 3;
    const foot = [x + 0.6 * s * Math.cos(angle), base, z + 0.6 * s * Math.sin(angle)] as const;
    solid.push(rodBetween(foot, [x, base + 0.7 * s, z], 0.07 * s, IRON));
  }
  // The embers keep their thickness of 0.1 whatever `s` is. At `s` 1 they reach from 1.77 to 1.87
  // and so show 0.045 above the rim; the bowl is a closed drum and would hide anything lower.
  glow.push(drumAt(0.62 * s, 0.62 * s, 0.1, 10, 0xff8a30, x, base + 1.82 * s, z));
  fire.push([x, base + 1.85 * s, z, 1.5 * s]);
  // Mind the order: `fire` takes x, y, z and a size, but `vents` takes x, z and then the height.
  vents.push([x, z, base + 2.6 * s]);
}

/** On a wall that faces a direction. */
export function wallTorch({ solid, fire, vents }: KeepBuild, [x, y, z]: Height, ry: number): void {
  // A turn by `ry` about y carries +x to (cos, -sin) in x and z, hence the minus. With `ry` at a
  // quarter turn the torch points toward -z.
  const [dx, dz] = [Math.cos(ry), -Math.sin(ry)];
  const tip = [x + 0.75 * dx, y + 0.6, z + 0.75 * dz] as const;
  solid.push(
    rodBetween([x, y - 0.3, z], tip, 0.09, TIMBER_DARK, 0.13),
    boxAt(0.1, 0.5, 0.3, IRON, x, y - 0.2, z, { ry }),
  );
  fire.push([...tip, 0.8]);
  vents.push([tip[0], tip[2], y + 1.2]);
}

// People, in cloth and in stone; they look along +x

export function sentryFigure({ solid, colors }: KeepBuild, [x, z]: Spot, y: number, ry: number): void {
  // Built with the soles at y 0, so `y` is the floor the figure stands on. The spear is 2.4 long
  // around 1.2 and thus rests on that same floor.
  const parts = [
    drumAt(0.26, 0.36, 0.95, 7, colors.ban, 0, 0.7, 0, { m: CLOTH }),
    boxAt(0.3, 0.24, 0.5, 0x3a3430, 0, 0.12, 0),
    ballAt(0.2, 0xd8a888, 0, 1.36, 0),
    coloredMesh(domePrim(0.25), 0xb8bcc6, { y: 1.38 }),
    drumAt(0.03, 0.03, 2.4, 5, TIMBER, 0.12, 1.2, 0.42),
    coneAt(0.07, 0.32, 5, 0xd8dce4, 0.12, 2.54, 0.42),
  ];
  solid.push(...placeParts(parts, { x, y, z, ry }));
}

/**
 * The plinth fills y 0 to 1.5 and the robe starts at 1.45, sunk a little so that no gap shows.
 * Scaling happens around the origin, which keeps the foot on the ground at any `scale`.
 */
export function royalStatue({ solid }: KeepBuild, x: number, z: number, ry: number, color: number, scale = 1): void {
  const pale = hexScale(color, 1.15);
  const parts = [
    boxAt(1.7, 0.4, 1.7, 0x8a857c, 0, 0.2, 0, { m: STONE }),
    boxAt(1.3, 1.1, 1.3, 0xa8a294, 0, 0.95, 0, { m: STONE }),
    drumAt(0.42, 0.62, 1.9, 9, color, 0, 2.4, 0),
    drumAt(0.5, 0.42, 0.7, 9, pale, 0, 3.5, 0),
    ballAt(0.32, pale, 0, 4.2, 0),
    drumAt(0.32, 0.27, 0.22, 8, GOLD, 0, 4.5, 0),
    boxAt(0.16, 1.3, 0.9, hexScale(color, 0.85), 0.5, 2.7, -0.5),
    boxAt(0.12, 2.3, 0.16, 0xd0d4dc, 0.62, 2.5, 0.62),
    boxAt(0.16, 0.12, 0.6, GOLD, 0.62, 3.5, 0.62),
  ];
  solid.push(...placeParts(parts, { x, z, ry, s: scale }));
}

// Yards

export function fountainPart({ solid, water, vents }: KeepBuild, x: number, z: number): void {
  const pool = (r: number, y: number): void => {
    water.push(coloredMesh(groundDisc(r), 0x4a7a9a, { x, y, z }));
  };
  solid.push(
    drumAt(3.3, 3.5, 0.9, 16, MARBLE, x, 0.45, z, { m: STONE }),
    drumAt(0.4, 0.55, 2.4, 9, MARBLE, x, 1.6, z, { m: STONE }),
    drumAt(1.4, 0.5, 0.5, 12, MARBLE, x, 2.9, z, { m: STONE }),
    drumAt(0.18, 0.3, 0.7, 8, MARBLE, x, 3.5, z),
    ballAt(0.26, GOLD, x, 4, z),
  );
  // The basin and the upper bowl are closed drums with tops at 0.9 and 3.15. Each pool lies 0.03
  // above its top: lower it would vanish inside the stone, and level with it the two faces would
  // flicker.
  pool(3, 0.93);
  pool(1.2, 3.18);
  vents.push([x, z, 4.2]);
}

interface House {
  readonly width: number;
  readonly depth: number;
  readonly height: number;
  /** The side with the door. */
  readonly side: 1 | -1;
}

/** A long house that lies along x. */
export function wardHouse(
  { solid, glow, stone }: KeepBuild,
  x: number,
  z: number,
  { width, depth, height, side }: House,
): void {
  // The stone storey takes 45 percent of the height and the plastered one the rest: a height of 8
  // gives 3.6 and 4.4. The door is 2.6 high, so `height` must stay well above 6 if the beam
  // between the storeys is to clear it.
  const low = 0.45 * height;
  const up = height - low;
  // The wall with the door. At `z` 30.5, depth 7 and side -1 it lies at 27; offsets multiplied by
  // `side` then point out of the house.
  const front = z + (side * depth) / 2;
  solid.push(
    boxAt(width, low, depth, hexScale(stone, 0.85), x, low / 2, z, { m: STONE }),
    boxAt(width + 0.3, up, depth + 0.3, 0xe8dcc0, x, low + up / 2, z, { m: PLASTER }),
    boxAt(width + 0.5, 0.3, depth + 0.5, TIMBER_DARK, x, low, z, { m: PLANK }),
    ridgePrism(width + 1.2, depth + 1.6, 0.55 * depth, 0xa8543a, [x, height, z], true, TILE),
    boxAt(1.6, 2.6, 0.2, TIMBER_DARK, x, 1.3, front + 0.1 * side, { m: PLANK }),
    boxAt(
      1.1,
      0.55 * depth + 1.4,
      1.1,
      hexScale(stone, 0.8),
      x + 0.3 * width,
      height + 0.3 * depth,
      z - side * 0.18 * depth,
      { m: STONE },
    ),
  );
  // The 0.01 lets rounding in the repeated sum not cost the last post. A width of 22 gets 11
  // posts, corner to corner; a width that 2.2 does not divide, such as 16, ends with a post short
  // of the far corner.
  for (let dx = -width / 2; dx <= width / 2 + 0.01; dx += 2.2)
    solid.push(boxAt(0.22, up, 0.14, TIMBER_DARK, x + dx, low + up / 2, front + 0.2 * side));
  // The plaster stands 0.15 out from `front`. Windows reach 0.24 and the posts 0.27, so both show
  // and the timber stays foremost.
  for (let dx = 1.5 - width / 2; dx < width / 2; dx += 3)
    glow.push(boxAt(0.8, 1.1, 0.1, LIT_WINDOW, x + dx, low + 0.5 * up, front + 0.19 * side));
}

export function supplyPile({ solid, random }: KeepBuild, x: number, z: number): void {
  for (let i = 0; i < 4; i++) {
    const [px, pz] = [x + jitter(random, 1.5), z + jitter(random, 1.5)];
    // One draw sorts by rising limits: below 0.4 a barrel, below 0.75 a crate, otherwise a stack.
    // Barrels take no draw for a turn, so the number of draws varies from pile to pile.
    const kind = random();
    if (kind < 0.4) solid.push(...barrel(px, pz, { r: 0.42, h: 1 }));
    else if (kind < 0.75) solid.push(...crate(px, pz, 0.95, { ry: anyTurn(random) }));
    else solid.push(...placeParts(cargoStack(0, 0, 0), { x: px, z: pz, ry: anyTurn(random), s: 2 }));
  }
}

export function keepPine({ solid, random }: KeepBuild, x: number, z: number, s: number): void {
  solid.push(...placeParts(pineParts(s), { x, z, ry: anyTurn(random) }));
}

// Those who lay siege; the keep lies toward -x

export const coveredRam = ({ solid }: KeepBuild, x: number, z: number, ry: number): void => {
  solid.push(...placeParts(ramParts(), { x, z, ry }));
};

export function siegeTowerPart({ solid, plume }: KeepBuild, x: number, z: number): void {
  // Built around the origin with its bridge toward -x; there is no turn to pass, so the tower
  // faces that way wherever it stands.
  const parts: Parts = [...wheels(1.8, 2.1, 0.8)];
  for (const dx of [-1.8, 1.8]) for (const dz of [-1.8, 1.8]) parts.push(boxAt(0.36, 13, 0.36, TIMBER, dx, 7, dz));
  // Floors come at 1.2, 3.6, 6, 8.4 and 10.8. The hides on both flanks hang at all five.
  for (let y = 1.2; y < 12; y += 2.4) {
    parts.push(boxAt(4, 0.2, 4, hexScale(TIMBER, 1.2), 0, y, 0, { m: PLANK }));
    for (const dz of [-1.98, 1.98]) parts.push(boxAt(3.6, 2, 0.1, HIDE, 0, y + 1.2, dz, { m: CLOTH }));
    // Front and back are covered up to the floor at 8.4. The one at 10.8 stays open there, since
    // the bridge leaves through it at 11.6.
    if (y < 9)
      parts.push(
        boxAt(0.1, 2, 3.6, HIDE, -1.98, y + 1.2, 0, { m: CLOTH }),
        boxAt(0.1, 2, 3.6, HIDE, 1.98, y + 1.2, 0, { m: CLOTH }),
      );
  }
  // The positive `rz` lifts the +x end of the bridge, so its outer end, toward -x, drops by about
  // 0.2.
  parts.push(
    boxAt(4.4, 0.3, 4.4, TIMBER_DARK, 0, 13.4, 0, { m: PLANK }),
    boxAt(3.6, 0.2, 2.6, hexScale(TIMBER, 1.25), -3.7, 11.6, 0, { rz: 0.12, m: PLANK }),
  );
  for (const dz of [-2.1, 2.1]) parts.push(boxAt(4.4, 0.9, 0.14, HIDE, 0, 14, dz, { m: CLOTH }));
  solid.push(...placeParts(parts, { x, z }));
  plume.push([x, z, 13]);
}

/** From a foot on the field to the top of a wall. */
export function ladderPart({ solid }: KeepBuild, footX: number, topX: number, z: number, h: number): void {
  // The ladder is made upright around its own middle, then leaned by `rz` and set halfway between
  // foot and top. With `footX` 3, `topX` 0 and `h` 4 it is 5 long; its top moves 1.5 toward -x
  // from the middle at 1.5 and lands at x 0, y 4, while its foot lands at x 3, y 0.
  const long = Math.hypot(footX - topX, h);
  const parts = [-0.45, 0.45].map((dz) => boxAt(0.14, long, 0.14, TIMBER, 0, 0, dz));
  // Rungs start 0.4 above the foot, measured along the ladder and not straight up.
  for (let y = 0.4 - long / 2; y < long / 2; y += 0.6) parts.push(boxAt(0.1, 0.1, 0.9, hexScale(TIMBER, 1.2), 0, y, 0));
  solid.push(...placeParts(parts, { x: (footX + topX) / 2, y: h / 2, z, rz: Math.atan2(footX - topX, h) }));
}

export function ridgeTent({ solid }: KeepBuild, x: number, z: number, s: number, color: number, ry: number): void {
  // The gable is at x 1.8 and the door at 1.81, just before it, so that the darker cloth shows.
  // The quarter turn brings the door's flat outline into the plane of the gable.
  const parts = [
    ridgePrism(3.6, 3.4, 2.6, color, [0, 0, 0], true, CLOTH),
    prismPart([[-0.5, 0], [0.5, 0], [0, 1.7]], 0.06, hexScale(color, 0.45), { x: 1.81, ry: Math.PI / 2 }), // biome-ignore format: its door
    boxAt(3.7, 0.1, 0.1, TIMBER, 0, 2.62, 0),
  ];
  for (const end of [-1.8, 1.8]) parts.push(drumAt(0.06, 0.06, 3.1, 5, TIMBER, end, 1.55, 0));
  parts.push(prismPart([[0, 0], [0.8, -0.2], [0, -0.4]], 0.04, GOLD, { x: 1.8, y: 3.1 })); // biome-ignore format: a pennant
  solid.push(...placeParts(parts, { x, z, ry, s }));
}
