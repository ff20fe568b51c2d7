/*
 * Builds a stone pit as a backdrop: a closed ring of cliffs, standing stones, stacks of cut
 * blocks, crystal outcrops and two hoists. The build paints its cart ruts before the first pause
 * and then adds solid and glowing parts group by group. About half of the loose boulders become
 * vents, and these are the places where the theme's dust is meant to rise. Things that face the
 * middle or the camera get their turn from their angle on the ring or from the view angle, so
 * place and turn must change together.
 */
import type { Pen } from '../../../art/drawing/paint';
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { coloredMesh, hexScale, type Parts, type Spot } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  axisPoint,
  type BackdropParts,
  type BackdropTheme,
  between,
  countOf,
  gemGeo,
  jitter,
  offView,
  paintStroke,
  pickOne,
  randomWalk,
  ringSpot,
  rock,
  turned,
  VIEW_ANGLE,
} from './kit';

/** Colossus Quarry: a pit of pale stone with the walls still standing around it. */

const GREYS = [0x9a9488, 0x8a857a, 0xa8a194] as const;
/**
 * Shared by the stacks and the hanging load, so both look cut from the same stone.
 */
const BLOCK = 0xb8b0a0;
const TIMBER = 0x7a5632;
const CRYSTALS = [0x7fd0ff, 0x9ae4ff, 0x6ab0f0] as const;

/** Closed all around: each slab is as wide as its share of the ring. */
function quarryWall(solid: Parts, random: Random): void {
  const count = 30;
  for (let i = 0; i < count; i++) {
    const angle = (2 * Math.PI * i) / count + 0.05 * random();
    const radius = between(random, 33, 36);
    const high = between(random, 9, 18);
    // The chord of one thirtieth of the ring, plus 1.5 to cover the random shift of the angles. At
    // radius 33 that is 6.9 + 1.5 = 8.4.
    const width = 2 * radius * Math.sin(Math.PI / count) + 1.5;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    // The count of 30 divides by three, so the greys also alternate where the ring closes.
    const color = GREYS[i % 3] as number;
    // This turn points a box's own x axis away from the middle, so w is its thickness and d its
    // width along the ring.
    const face = { ry: -angle };
    // Moves the box toward the middle by `inward` while it keeps the slab's direction, which lets
    // one slab carry several layers.
    const put = (w: number, h: number, d: number, inward: number, y: number, tone: number): void => {
      const r = radius - inward;
      solid.push(boxAt(w, h, d, tone, r * cos, y, r * sin, face));
    };
    put(5, high, width, 0, high / 2, color);
    const ledge = high * between(random, 0.35, 0.65);
    // The layers step out toward the arena and grow darker. The slab's face is 2.5 in from its
    // radius, the ledge reaches 3.8 and the rubble 5.1, so both stay visible.
    put(2.4, ledge, 0.86 * width, 2.6, ledge / 2, hexScale(color, 0.86));
    const rubble = between(random, 1, 3.2);
    put(2.2, rubble, 0.5 * width, 4, rubble / 2, hexScale(color, 0.74));
    // Centred on the upper edge and half sunk into it, which breaks the straight line of the
    // slab's top.
    const top = { x: radius * cos, y: high, z: radius * sin, ry: anyTurn(random), sy: 0.7 };
    solid.push(rock(between(random, 1.4, 3), hexScale(color, 1.06), top));
  }
}

function standingStones(solid: Parts, random: Random): void {
  for (let k = 0; k < 10; k++) {
    const angle = (k / 10) * 2 * Math.PI + 0.2;
    const high = between(random, 3.4, 5.2);
    const [x, z] = [12.5 * Math.cos(angle), 12.5 * Math.sin(angle)];
    // Leaves a gap toward the camera, since stones this high at 12.5 from the middle would stand
    // before the battle. The toppled one falls under the same rule.
    if (offView(angle) < 0.6) continue;
    const color = GREYS[k % 3] as number;
    // The fourth lies toppled.
    if (k === 3) solid.push(boxAt(high, 0.75, 1.1, color, x, 0.36, z, { ry: angle + 0.5, rz: 0.03 }));
    else solid.push(boxAt(0.75, high, 1.1, color, x, high / 2, z, { ry: -angle, rz: jitter(random, 0.06) }));
  }
}

function cutBlocks(solid: Parts, random: Random): void {
  const at = ringSpot(random, 15, 27);
  const ry = anyTurn(random);
  [3, 2, 1].forEach((count, row) => {
    for (let i = 0; i < count; i++) {
      // Centres the row on the spot: three blocks sit at -1.5, 0 and 1.5, two at -0.75 and 0.75.
      // Blocks 1.4 wide at steps of 1.5 leave a joint of 0.1.
      const [x, z] = turned(at, ry, (i - (count - 1) / 2) * 1.5, jitter(random, 0.08));
      // The step between rows equals the block's height, so the rows rest on each other at 0.45,
      // 1.35 and 2.25.
      solid.push(boxAt(1.4, 0.9, 1, hexScale(BLOCK, between(random, 0.92, 1.05)), x, 0.45 + 0.9 * row, z, { ry }));
    }
  });
}

function outcrop({ solid, glow }: BackdropParts, random: Random): void {
  const [x, z] = ringSpot(random, 14, 30);
  solid.push(rock(1.1, 0x7a756c, { x, y: 0.2, z, sy: 0.5, ry: anyTurn(random) }));
  for (let n = countOf(random, 3, 6); n > 0; n--) {
    const high = between(random, 1.2, 2.8);
    const lean = { rx: jitter(random, 0.45), rz: jitter(random, 0.45) };
    // A gem of radius 0.5 is one unit tall, so sy is the crystal's full height. With its centre at
    // 0.3 of that, a crystal of 2 reaches from 0.4 below the ground to 1.6 above it, before it
    // leans.
    const place = { x: x + jitter(random, 0.6), y: 0.3 * high, z: z + jitter(random, 0.6), sx: 0.6, sy: high, sz: 0.6 };
    glow.push(coloredMesh(gemGeo(0.5), pickOne(random, CRYSTALS), { ...place, ...lean }));
  }
}

/** Two posts, a beam, and a block that hangs from it. */
function hoist(solid: Parts, at: Spot): void {
  // Lays the beam across the line of sight, so the camera sees the frame from its broad side.
  const ry = -VIEW_ANGLE + Math.PI / 2;
  const put = (w: number, h: number, d: number, color: number, dx: number, y: number): void => {
    const [x, z] = turned(at, ry, dx, 0);
    solid.push(boxAt(w, h, d, color, x, y, z, { ry }));
  };
  for (const side of [-1.6, 1.6]) {
    put(0.36, 7, 0.36, TIMBER, side, 3.5);
    put(0.9, 0.3, 1.6, hexScale(TIMBER, 0.8), side, 0.15);
  }
  put(4.4, 0.4, 0.45, TIMBER, 0, 7.1);
  // Runs from 3.6 to 7, while the load's top is at 3.65 and the beam's underside at 6.9. The small
  // overlaps hide the ends; move the load or the beam and this must follow.
  solid.push(drumAt(0.05, 0.05, 3.4, 5, 0xc8b080, at[0], 5.3, at[1]));
  put(1.3, 0.9, 1, BLOCK, 0, 3.2);
}

function* build(parts: BackdropParts, random: Random, pen: Pen): Generator<void> {
  const { solid, vents } = parts;
  for (let i = 0; i < 4; i++) {
    const way = randomWalk(random, ...ringSpot(random, 6, 20), 10, 4);
    const rut = 'rgba(70,62,52,0.45)';
    paintStroke(pen, way, 0.25, rut);
    // The second wheel track is the first one shifted as a whole, so both bend at the same places.
    const beside = way.map(([x, z]): Spot => [x + 1.2, z + 0.4]);
    paintStroke(pen, beside, 0.25, rut);
  }
  yield;
  quarryWall(solid, random);
  yield;
  for (let i = 0; i < 16; i++) {
    const [x, z] = ringSpot(random, 12, 28);
    const r = between(random, 0.7, 2.6);
    const lie = { ry: anyTurn(random), rx: jitter(random, 0.3), sy: 0.75 };
    solid.push(rock(r, hexScale(pickOne(random, GREYS), between(random, 0.85, 1.05)), { x, y: 0.35 * r, z, ...lie }));
    if (random() < 0.5) vents.push([x, z]);
  }
  yield;
  standingStones(solid, random);
  yield;
  for (let i = 0; i < 4; i++) cutBlocks(solid, random);
  yield;
  for (let i = 0; i < 7; i++) outcrop(parts, random);
  yield;
  hoist(solid, axisPoint(27, -12));
  hoist(solid, axisPoint(27, 14));
}

export const COLOSSUS_QUARRY: BackdropTheme = {
  sky: 0xa8b0b8,
  fog: [45, 130],
  hemi: [0xe0e8f4, 0x6a5a4a, 1.5],
  sun: [0xfff0d8, 2],
  ground: '#8a8070',
  spots: ['rgba(60,54,46,0.25)', 'rgba(170,160,140,0.3)', 'rgba(110,100,86,0.3)'],
  arena: 'rgba(176,166,146,0.55)',
  glow: false,
  build,
  ambient: (fx, x, z, random) => fx.burst(x + jitter(random, 1), z + jitter(random, 1), 0xb8ae98, 3, 1.2, 0.3, 0.2),
};
