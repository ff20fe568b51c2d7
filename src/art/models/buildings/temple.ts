/*
 * Builds a temple that grows with its level, as one list of geometries with the entrance toward
 * +x. Levels below 4 give the small shrine; higher ones give the grand temple, which ends by
 * adding a bell tower or, from level 8, a crossing with a dome. Heights are summed from the ground
 * up, podium, wall, frieze, then ridge, and handed on to the towers, so a change low down lifts
 * what stands above it. The roof point repeats these sums for callers that need a spot on the
 * ridge.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import type { Point3 } from '../kit';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE } from '../kit';
import { BRASS_COLOR, IRON_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, roundWindow } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { gableRoof, roofFinial } from './kit/roofs';
import { archRing, prismPart } from './kit/solids';
import { stepParts } from './kit/walls';
import { pottedPlant } from './props';
import {
  TEMPLE_ACCENT,
  TEMPLE_BRONZE,
  TEMPLE_DOOR,
  TEMPLE_FLAME_CORE,
  TEMPLE_GLASS,
  TEMPLE_GOLD,
  TEMPLE_MARBLE,
  TEMPLE_PLINTH,
  TEMPLE_ROOF,
  TEMPLE_TRIM,
} from './templecolors';
import {
  flameAltar,
  flatRing,
  ridgeOrnament,
  sacredFlame,
  stairCheek,
  templeBanner,
  templeColumn,
  templeEmblem,
  templeFrieze,
  templeOrnament,
  templePodium,
  templeStatue,
  templeWindow,
} from './templeparts';

/** Where the fallen return to life: a shrine, then a temple with a bell tower, then one with a golden dome. */

const { COBBLE, MARBLE } = DETAIL_MAT;
/**
 * Height between the wall's top and the eaves. `templeFrieze` is not handed this number, so the
 * band it draws has to be checked when this one changes.
 */
const FRIEZE = 0.56;
const MARBLE_GABLE = { fill: TEMPLE_MARBLE, fillM: MARBLE, ridge: TEMPLE_TRIM, over: 0.12 } as const;

/** On the ridge, before tower or dome. */
export function templeRoofPoint(level: number): Point3 {
  // The plain numbers repeat the podium and roof rise of the two temples and must change with
  // them. Level 1 gives 1.83 + 0.5 + 0.56 + 0.85 = 3.74, level 4 gives 2.25 + 0.6 + 0.56 + 1.15 =
  // 4.56.
  if (level < 4) return [-0.45, smallWall(level) + 0.5 + FRIEZE + 0.85, 0];
  return [0.65, grandWall(level) + 0.6 + FRIEZE + 1.15, 0];
}

const smallWall = (level: number) => 1.75 + 0.08 * level;
/**
 * 2.25 at level 4 up to 2.49 at level 7, then 2.55 at level 8 up to 2.71 at level 10, where the
 * growth stops.
 */
const grandWall = (level: number) => (level > 7 ? 2.55 + 0.08 * (Math.min(level, 10) - 8) : 2.25 + 0.08 * (level - 4));

/**
 * Makes new geometry at each call; the limit of 4 has to agree with the one in `templeRoofPoint`.
 */
export function templeGeometry(level: number): BufferGeometry[] {
  return level < 4 ? smallTemple(level) : grandTemple(level);
}

/**
 * Level 2 adds a second window on both sides and potted plants, level 3 adds ornaments and a
 * further pair of columns.
 */
function smallTemple(level: number): BufferGeometry[] {
  const podium = 0.5;
  const wall = smallWall(level);
  const top = podium + wall;
  const eaves = top + FRIEZE;
  // The door brings no step of its own, since the stairs climb the podium in front of it.
  const door = { w: 0.62, h: 1.2, arch: true, double: true, step: false, color: TEMPLE_DOOR };
  // The hall's front is at -0.72 + 1.95 / 2 = 0.255, where door and emblem sit. The roof reaches
  // on to 0.925 and so covers the columns at 0.72; moving the hall means moving all of these.
  const parts = [
    ...templePodium(-1.9, 1, -1.3, 1.3, podium),
    ...placeParts(stepParts(3, 1.5, podium / 3, 0.2, TEMPLE_TRIM, MARBLE), { x: 1 }),
    boxAt(1.95, wall, 1.7, TEMPLE_MARBLE, -0.72, podium + wall / 2, 0, { m: MARBLE }),
    boxAt(2.01, 0.22, 1.76, TEMPLE_PLINTH, -0.72, podium + 0.11, 0, { m: MARBLE }),
    ...placeParts(doorParts({ ...door, frame: TEMPLE_TRIM, frameM: MARBLE }), { x: 0.255, y: podium }),
    ...placeParts(templeEmblem(0.12, 8), { x: 0.255, y: 1.98 }),
    ...templeFrieze(-0.45, 2.75, 2.4, top, false),
    ...gableRoof(2.4, 2.75, 0.85, eaves, TEMPLE_ROOF, { ...MARBLE_GABLE, ridgeX: true, x: -0.45 }),
    ...placeParts(templeEmblem(0.22, 12), { x: 0.925, y: eaves + 0.306 }),
    ...ridgeOrnament(0.92, eaves + 0.85, 0.22),
    boxAt(0.9, 0.04, 1.1, TEMPLE_PLINTH, 2, 0.02, 0, { m: COBBLE }),
    ...placeParts(flameAltar(1.2), { x: 2 }),
  ];
  for (const side of [-1, 1]) {
    // One window in the middle of the wall, or two at 0.42 on either side of it.
    for (const x of level > 1 ? [-1.14, -0.3] : [-0.72])
      parts.push(...placeParts(templeWindow(0.3, 0.62), sideWallPlace(side, x, side * 0.85, podium + 0.56 * wall)));
    for (const z of [0.33, 0.98])
      parts.push(...placeParts(templeColumn(wall, 0.12), { x: 0.72, y: podium, z: side * z }));
    parts.push(coneAt(0.08, 0.22, 5, TEMPLE_GOLD, 0.975, eaves + 0.12, side * 1.24));
    if (level > 1) parts.push(...pottedPlant(1.3, side * 1.05, 1.1, 0xb0603a, 0x3e7a34));
    if (level > 2) {
      parts.push(
        ...placeParts(templeOrnament(0.85), { x: 1.55, z: side * 1.75 }),
        ...placeParts(templeColumn(wall, 0.12), { x: 0.05, y: podium, z: side * 0.98 }),
      );
    }
  }
  return parts;
}

/**
 * Levels 4 to 7 carry the bell tower, from 8 on the dome. Columns are added at level 6, statues at
 * level 9 and gold at level 10.
 */
function grandTemple(level: number): BufferGeometry[] {
  const dome = level > 7;
  const gold = level > 9;
  const podium = 0.6;
  const wall = grandWall(level);
  const top = podium + wall;
  const eaves = top + FRIEZE;
  // 1.15 is also the rise given to the roof below. At level 8 the wall is 2.55, which makes top
  // 3.15, eaves 3.71 and ridge 4.86.
  const ridge = eaves + 1.15;
  const door = { w: 0.86, h: 1.62, arch: true, double: true, step: false, color: TEMPLE_DOOR };
  // A little smaller than the gable of 3.62 by 1.15, so a marble rim stays visible around it. It
  // is drawn facing z and turned to +x, just in front of the roof's end at 1.475.
  const tympanum = [[-1.53, 0], [1.53, 0], [0, 0.912]] as const; // biome-ignore format: a triangle
  const parts = [
    ...templePodium(-2.3, 1.5, -1.9, 1.9, podium),
    ...placeParts(stepParts(4, 2.3, podium / 4, 0.2, TEMPLE_TRIM, MARBLE), { x: 1.5 }),
    boxAt(2.4, wall, 2.1, TEMPLE_MARBLE, -0.7, podium + wall / 2, 0, { m: MARBLE }),
    boxAt(2.46, 0.26, 2.16, TEMPLE_PLINTH, -0.7, podium + 0.13, 0, { m: MARBLE }),
    ...placeParts(doorParts({ ...door, frame: TEMPLE_GOLD, frameM: 0 }), { x: 0.5, y: podium }),
    ...placeParts(templeEmblem(0.16, 10), { x: 0.5, y: 2.62 }),
    ...templeFrieze(-0.4, 3.75, 3.62, top, gold),
    ...gableRoof(3.62, 3.75, 1.15, eaves, TEMPLE_ROOF, { ...MARBLE_GABLE, ridgeX: true, x: -0.4 }),
    prismPart(tympanum, 0.03, TEMPLE_ACCENT, { x: 1.485, y: eaves + 0.1, ry: RIGHT_ANGLE }),
    ...placeParts(templeEmblem(0.34, 14), { x: 1.495, y: eaves + 0.437 }),
    ...(dome ? roofFinial(1.52, ridge, 0, TEMPLE_GOLD, 1.1) : ridgeOrnament(1.46, ridge, 0.3)),
  ];

  // Places of the side columns along x. Levels 4 and 5 have 0.3 and -0.5; 6 and 7 add -1.3 and
  // -2.05. With a dome just 0.3 and -2.05 remain, because the cross wing fills -1.4 to 0.1 and
  // would swallow the others.
  const beside = [0.3, ...(dome ? [] : [-0.5]), ...(level > 5 ? (dome ? [-2.05] : [-1.3, -2.05]) : [])];
  const column = (x: number, z: number) => {
    parts.push(...placeParts(templeColumn(wall, 0.15, gold), { x, y: podium, z }));
  };
  for (const side of [-1, 1]) {
    const [wide, high] = dome ? [0.3, 0.85] : [0.36, 0.95];
    for (const x of dome ? [-1.7, 0.05] : [-1.25, -0.15])
      parts.push(...placeParts(templeWindow(wide, high), sideWallPlace(side, x, side * 1.05, podium + 0.55 * wall)));
    column(1.12, side * 0.44);
    column(1.12, side * 1.32);
    for (const x of beside) column(x, side * 1.62);
    // Two inner columns that complete the back row between the corner ones at -2.05.
    if (level > 5) column(-2.05, side * 0.6);
    // Ornament or statue stands at 0.82, the same number as is given to the stair cheek beneath
    // it. When statues take that place at level 9, ornaments appear on the ground further out.
    parts.push(
      coneAt(0.1, 0.3, 5, TEMPLE_GOLD, 1.525, eaves + 0.22, side * 1.86),
      ballAt(0.07, TEMPLE_GOLD, 1.525, eaves + 0.04, side * 1.86),
      ...placeParts(stairCheek(0.8, 0.82), { x: 1.5, z: side * 1.38 }),
      ...placeParts(level > 8 ? templeStatue() : templeOrnament(0.8), { x: 1.9, y: 0.82, z: side * 1.38 }),
    );
    if (level > 8) parts.push(...placeParts(templeOrnament(0.9), { x: 2.15, z: side * 2.05 }));
    if (gold) parts.push(...placeParts(templeOrnament(0.7), { x: 1.45, z: side * 2.2 }));
  }
  // The bell tower gets the finished wall top, while the crossing needs wall and podium apart to
  // build walls of its own.
  parts.push(...(dome ? templeDomeCrossing(gold, wall, podium, ridge) : templeBellTower(level, top, ridge)));
  return parts;
}

/**
 * Signs of x and z, multiplied by a half width to reach the corners of either tower.
 */
const CORNERS = [[-1, -1], [-1, 1], [1, -1], [1, 1]] as const; // biome-ignore format: the corners

/** Rises through the back of the roof: shaft, belfry and the eternal flame. */
function templeBellTower(level: number, wallTop: number, ridge: number): BufferGeometry[] {
  // Shaft, belfry and crown are stacked from here. Level 4 has its wall top at 2.85 and ridge at
  // 4.56, so the shaft ends at 4.91 and the belfry at 5.91. The shaft starts at the wall top, not
  // the ridge, so that no gap shows where the roof slopes away.
  const shaft = ridge + 0.35 + 0.08 * (level - 4);
  const high = shaft - wallTop;
  const crown = shaft + 1;
  const parts = [
    boxAt(1.05, high, 1.05, TEMPLE_MARBLE, 0, wallTop + high / 2, 0, { m: MARBLE }),
    boxAt(1.17, 0.1, 1.17, TEMPLE_ACCENT, 0, shaft - 0.05, 0),
    boxAt(1.11, 0.08, 1.11, TEMPLE_TRIM, 0, shaft + 0.04, 0, { m: MARBLE }),
    drumAt(0.12, 0.22, 0.32, 10, TEMPLE_GOLD, 0, shaft + 0.52, 0),
    flatRing(0.22, 0.03, TEMPLE_BRONZE, shaft + 0.37),
    boxAt(0.04, 0.34, 0.04, IRON_COLOR, 0, shaft + 0.84, 0),
    boxAt(1.25, 0.14, 1.25, TEMPLE_MARBLE, 0, crown + 0.07, 0, { m: MARBLE }),
    boxAt(1.15, 0.18, 1.15, TEMPLE_ACCENT, 0, crown + 0.23, 0),
    boxAt(1.29, 0.08, 1.29, TEMPLE_TRIM, 0, crown + 0.36, 0, { m: MARBLE }),
    drumAt(0.18, 0.3, 0.2, 10, TEMPLE_PLINTH, 0, crown + 0.5, 0, { m: MARBLE }),
    drumAt(0.42, 0.22, 0.24, 12, BRASS_COLOR, 0, crown + 0.72, 0),
    flatRing(0.42, 0.035, TEMPLE_GOLD, crown + 0.84),
    ...placeParts(sacredFlame(0.4, 0.85), { y: crown + 0.82 }),
  ];
  // The belfry pillars end at 0.415 + 0.11 = 0.525, flush with the shaft, while the corner strips
  // stand 0.025 proud of it.
  for (const [x, z] of CORNERS) {
    parts.push(
      boxAt(0.14, high, 0.14, TEMPLE_TRIM, 0.48 * x, wallTop + high / 2, 0.48 * z, { m: MARBLE }),
      boxAt(0.22, 1, 0.22, TEMPLE_MARBLE, 0.415 * x, shaft + 0.5, 0.415 * z, { m: MARBLE }),
      coneAt(0.06, 0.2, 4, TEMPLE_GOLD, 0.575 * x, crown + 0.5, 0.575 * z),
    );
  }
  // The inner placing moves the arch out to the face, the outer one swings it round the tower;
  // done in one step, it would turn on the spot. The arch's 0.305 meets the pillars' inner edge,
  // and 0.64 + 0.36 brings its wall up to the crown.
  for (let face = 0; face < 4; face++) {
    const arch = [spandrel(0.305, 0.36), archRing(0.31, 0.045, TEMPLE_TRIM, { x: 0.045, m: MARBLE })];
    parts.push(...placeParts(placeParts(arch, { x: 0.46, y: shaft + 0.64 }), { ry: face * RIGHT_ANGLE }));
  }
  if (level > 5) parts.push(...placeParts(templeEmblem(0.26, 12), { x: 0.52, y: shaft - 0.42 }));
  // The tower is built about its own axis and moved to the back of the roof last, as the turned
  // arches need that axis at zero.
  return placeParts(parts, { x: -1.55 });
}

/** The wall above a round arch that faces +x; the origin is the middle of the arch. */
function spandrel(radius: number, height: number): BufferGeometry {
  // Nine points from the right foot over the top to the left foot, 22.5 degrees apart.
  const arc = Array.from({ length: 9 }, (_, k): [number, number] => {
    const angle = (k / 8) * Math.PI;
    return [radius * Math.cos(angle), radius * Math.sin(angle)];
  });
  // The left upper corner must come first: the arc ends on the left, and the other order would
  // make the outline cross itself. `height` has to be more than `radius` to leave wall above the
  // arch.
  const outline = [...arc, [-radius, height], [radius, height]] as const;
  return prismPart(outline, 0.09, TEMPLE_MARBLE, { ry: RIGHT_ANGLE, m: MARBLE });
}

/**
 * A wing across the temple, with a gable at both ends and the domed tower over the middle.
 */
function templeDomeCrossing(gold: boolean, wall: number, podium: number, ridge: number): BufferGeometry[] {
  const x = -0.65;
  const top = podium + wall;
  const eaves = top + FRIEZE;
  const parts = [
    ...templePodium(-1.55, 0.25, -2.35, 2.35, podium),
    boxAt(1.5, wall, 4.4, TEMPLE_MARBLE, x, podium + wall / 2, 0, { m: MARBLE }),
    boxAt(1.56, 0.26, 4.46, TEMPLE_PLINTH, x, podium + 0.13, 0, { m: MARBLE }),
    ...templeFrieze(x, 1.7, 4.6, top, gold, false),
    ...[-0.88, 0.88].flatMap((z) => placeParts(templeBanner(), { x: 1.12, y: top - 0.66, z })),
    ...placeParts(crossingTower(top, ridge), { x }),
  ];
  for (const side of [-1, 1]) {
    // Puts parts on an end of the wing. 2.2 is half the wall's 4.4; the round window passes 2.305
    // to stand in front of the gable, which ends at 1.425 + 0.875 = 2.3.
    const onEnd = (part: BufferGeometry[], px: number, y: number, z = 2.2) =>
      parts.push(...placeParts(part, sideWallPlace(side, px, side * z, y)));
    // Two short roofs, not one: their inner ends at 0.55 vanish inside the tower, whose half width
    // is 0.78.
    parts.push(
      ...gableRoof(1.7, 1.75, 0.8, eaves, TEMPLE_ROOF, { ...MARBLE_GABLE, x, z: 1.425 * side }),
      ...roofFinial(x, eaves + 0.8, 2.34 * side, TEMPLE_GOLD, 0.8),
    );
    onEnd(templeWindow(0.5, 1.15), x, podium + 0.5 * wall);
    onEnd(templeBanner(), -1.13, podium + 0.55 * wall);
    onEnd(templeBanner(), -0.17, podium + 0.55 * wall);
    onEnd(roundWindow(0.2, TEMPLE_GOLD, TEMPLE_GLASS, 6), x, eaves + 0.304, 2.305);
  }
  return parts;
}

/** Square tower, round drum, dome and lantern, one on the other. */
function crossingTower(wallTop: number, ridge: number): BufferGeometry[] {
  // Each height starts from the one before. 1.02 is the drum's 0.82 plus its two rims of 0.12 and
  // 0.08. The dome rises 0.76 * 1.25 = 0.95, so at 0.89 the lantern sinks slightly into it. A
  // ridge of 4.86 gives 5.26, 5.38, 6.4 and 7.29.
  const top = ridge + 0.4;
  const high = top - wallTop;
  const drum = top + 0.12;
  const dome = drum + 1.02;
  const lantern = dome + 0.89;
  const parts = [
    boxAt(1.56, high, 1.56, TEMPLE_MARBLE, 0, wallTop + high / 2, 0, { m: MARBLE }),
    boxAt(1.62, 0.2, 1.62, TEMPLE_ACCENT, 0, top - 0.1, 0),
    boxAt(1.78, 0.12, 1.78, TEMPLE_MARBLE, 0, top + 0.06, 0, { m: MARBLE }),
    drumAt(0.68, 0.68, 0.82, 16, TEMPLE_MARBLE, 0, drum + 0.41, 0, { m: MARBLE }),
    drumAt(0.8, 0.74, 0.12, 16, TEMPLE_MARBLE, 0, drum + 0.88, 0, { m: MARBLE }),
    drumAt(0.7, 0.72, 0.08, 16, TEMPLE_ACCENT, 0, drum + 0.98, 0),
    coloredMesh(domePrim(0.76), TEMPLE_GOLD, { y: dome, sx: 1, sy: 1.25, sz: 1 }),
    drumAt(0.2, 0.24, 0.08, 10, TEMPLE_TRIM, 0, lantern + 0.04, 0, { m: MARBLE }),
    drumAt(0.11, 0.11, 0.26, 8, TEMPLE_FLAME_CORE, 0, lantern + 0.22, 0),
    coneAt(0.25, 0.26, 10, TEMPLE_GOLD, 0, lantern + 0.51, 0),
    drumAt(0.02, 0.02, 0.2, 5, TEMPLE_GOLD, 0, lantern + 0.7, 0),
    ...[0, Math.PI].flatMap((ry) => placeParts(templeEmblem(0.24, 12), { y: lantern + 0.98, ry })),
  ];
  for (const [x, z] of CORNERS) {
    parts.push(
      boxAt(0.16, high, 0.16, TEMPLE_TRIM, 0.72 * x, wallTop + high / 2, 0.72 * z, { m: MARBLE }),
      coneAt(0.07, 0.24, 4, TEMPLE_GOLD, 0.82 * x, top + 0.24, 0.82 * z),
    );
  }
  // A rib is a quarter ring from the dome's foot to its top. It must share the dome's radius and
  // its stretch of 1.25, or it would float or sink in. Pilasters stand under the ribs, and the
  // windows are turned by a further 22.5 degrees to fall between them.
  for (let k = 0; k < 8; k++) {
    const turn = (k * Math.PI) / 4;
    const rib = new TorusGeometry(0.76, 0.035, 5, 8, RIGHT_ANGLE);
    parts.push(
      coloredMesh(rib, TEMPLE_BRONZE, { y: dome, ry: turn, sx: 1, sy: 1.25, sz: 1 }),
      ...placeParts([boxAt(0.1, 0.82, 0.12, TEMPLE_TRIM, 0.69, drum + 0.41, 0, { m: MARBLE })], { ry: turn }),
      ...placeParts(placeParts(templeWindow(0.2, 0.36), { x: 0.665, y: drum + 0.344 }), { ry: turn + Math.PI / 8 }),
    );
  }
  // Six posts around the lantern's light, 60 degrees apart. A positive turn about y leads from +x
  // toward -z, hence the minus that makes them face outward.
  for (let k = 0; k < 6; k++) {
    const angle = (k * Math.PI) / 3;
    const [x, z] = [0.16 * Math.cos(angle), 0.16 * Math.sin(angle)];
    parts.push(boxAt(0.05, 0.32, 0.05, TEMPLE_MARBLE, x, lantern + 0.23, z, { ry: -angle, m: MARBLE }));
  }
  return parts;
}
