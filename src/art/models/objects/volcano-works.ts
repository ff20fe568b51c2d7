/*
 * Assembles a mine cart on its track, and a cauldron that pours melt from a furnace, out of simple
 * solids at fixed places. The helpers share heights as plain numbers, so a change in one often
 * needs the same change in another: wheels stand on rails, the bin on its floor, the pot on the
 * furnace slab. The tipped cart and the chimney are built upright around the origin and then
 * turned and moved as one group. Randomness touches only sleepers, stones, shards and slag.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boulderGeometry, boxGeo, cylGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, cylSpan, mirrored, placeGroup, shapePart } from '../shapes/parts';
import {
  basaltBoulder,
  lavaPainter,
  type ShardOptions,
  shardGeometry,
  shardPainter,
  VOLCANO_BASALT,
  VOLCANO_BASALT_DARK,
  VOLCANO_BASALT_LIGHT,
  VOLCANO_BASALT_MID,
  VOLCANO_EMBER,
  VOLCANO_IRON,
  VOLCANO_IRON_LIGHT,
  VOLCANO_LAVA,
  VOLCANO_LAVA_HOT,
  VOLCANO_OBSIDIAN,
  VOLCANO_RUST,
  VOLCANO_SOOT,
} from './volcano-kit';

/** What miners and smiths left on the slope. */

const box = (size: Point3, color: number, at: Point3, rot?: Point3, more?: Partial<ShapePart>): ShapePart =>
  shapePart(boxGeo(...size), color, at, rot, more);

/**
 * Variant 1 is the tipped cart with three sleepers and a broken rail on the positive z side; other
 * values give the loaded cart on a whole track. The track is built first and so takes its random
 * numbers before the cart.
 */
export function mineCart(rng: Rng, variant: number): PartList {
  const tipped = variant === 1;
  const track = [
    (tipped ? [-0.95, -0.35, 0.85] : [-0.9, -0.3, 0.3, 0.9]).map((x, i) =>
      box([0.17, 0.07, 1.02], 0x3e2f27, [x, 0.035, 0], [0, rng.range(-0.06, 0.06), 0], { paint: noisePainter(0.2, i) }),
    ),
    mirrored((side) => (tipped && side > 0 ? brokenRail() : rail(2.4, 0, 0.34 * side))),
  ];
  return [track, tipped ? tippedCart(rng) : loadedCart(rng)];
}

/**
 * Sleepers end at a height of 0.07, where the rail begins, and the rail's top is at 0.105 + 0.035
 * = 0.14. The wheels of cartBody rely on that height.
 */
const rail = (length: number, x: number, z: number): ShapePart =>
  box([length, 0.07, 0.06], VOLCANO_IRON_LIGHT, [x, 0.105, z], [0, 0, 0], { to: VOLCANO_RUST });

/**
 * The straight piece runs from x = -1.2, like a whole rail, but stops at 0.3. The second piece
 * starts there and bends away to z = 0.62.
 */
const brokenRail = (): ShapePart[] => [
  rail(1.5, -0.45, 0.34),
  boxSpan([0.3, 0.105, 0.34], [1.1, 0.1, 0.62], 0.07, VOLCANO_IRON_LIGHT, { d: 0.06, to: VOLCANO_RUST }),
];

/**
 * Both carts use this body in upright position. The wheel centres at 0.31 less the radius of 0.17
 * give 0.14, the top of the rails.
 */
function cartBody(): PartList {
  // Cylinders are made standing along y; a quarter turn about x lays the wheels' axis along z,
  // across the track.
  const axle: Point3 = [RIGHT_ANGLE, 0, 0];
  // The floor ends at 0.435, where the bin begins, and the bin ends at 0.985, the height of the
  // rim bars. Its top radius of 0.56 gives a half side of 0.396, or 0.594 after the stretch along
  // x, so bars at 0.4 and 0.6 follow its edge.
  return [
    mirrored((end) =>
      mirrored((side) => {
        const at: Point3 = [0.38 * end, 0.31, 0.34 * side];
        return [
          shapePart(cylGeo(0.17, 0.17, 0.07, 7), VOLCANO_IRON, at, axle),
          box([0.1, 0.09, 0.1], VOLCANO_IRON_LIGHT, at, axle),
        ];
      }),
    ),
    mirrored((end) => cylSpan([0.38 * end, 0.31, -0.34], [0.38 * end, 0.31, 0.34], 0.03, VOLCANO_IRON, { seg: 4 })),
    box([1.05, 0.07, 0.5], VOLCANO_IRON, [0, 0.4, 0]),
    squareBin(),
    mirrored((side) => [
      box([1.26, 0.07, 0.07], VOLCANO_IRON, [0, 0.985, 0.4 * side]),
      box([0.07, 0.07, 0.86], VOLCANO_IRON, [0.6 * side, 0.985, 0]),
      box([0.05, 0.56, 0.03], VOLCANO_IRON, [0.28 * side, 0.71, 0.345], [0.27, 0, 0]),
      box([0.05, 0.56, 0.03], VOLCANO_IRON, [0.28 * side, 0.71, -0.345], [-0.27, 0, 0]),
    ]),
    box([0.2, 0.06, 0.1], VOLCANO_IRON_LIGHT, [0.78, 0.5, 0]),
  ];
}

/** Its sides run along x and z before it is stretched. */
const squareBin = (): ShapePart =>
  shapePart(cylGeo(0.56, 0.4, 0.55, 4).rotateY(Math.PI / 4), 0x7a5440, [0, 0.71, 0], [0, 0, 0], {
    scale: [1.5, 1, 1],
    to: 0x3e2c26,
    paint: noisePainter(0.16, 4),
  });

/** Place, size and whether it glows. */
const ORE: readonly (readonly [at: Point3, size: number, hot: boolean])[] = [
  [[0, 1.02, 0], 0.36, true],
  [[-0.32, 1, 0.1], 0.26, false],
  [[0.34, 1.02, -0.08], 0.25, true],
  [[0.1, 1.2, 0.12], 0.22, false],
  [[-0.12, 1.22, -0.1], 0.2, true],
  [[0.3, 1, 0.2], 0.16, false],
];

/**
 * The ore positions are fixed and heaped from about the rim of the bin upwards, so they fit only
 * the upright cart body. Turns and paint seeds of the hot pieces come from their index, which
 * makes them differ without further random draws.
 */
function loadedCart(rng: Rng): PartList {
  const hotOre = ([sx, sy, sz]: Point3, rough: number, at: Point3, rot: Point3, paint: VertexPainter): ShapePart =>
    shapePart(boulderGeometry(rng, { sx, sy, sz, rough, detail: 0 }), 0xffb040, at, rot, { glow: 0.9, paint });
  return [
    cartBody(),
    ORE.map(([at, s, hot], i) =>
      hot
        ? hotOre([s, 0.8 * s, s], 0.34, at, [i, 2 * i, 0], lavaPainter(3 * i, { f: 3 }))
        : basaltBoulder(rng, s, 0.8 * s, s, at, { light: 0x857a78 }),
    ),
    basaltBoulder(rng, 0.16, 0.14, 0.16, [0.6, 0.06, 0.75]),
    hotOre([0.12, 0.1, 0.12], 0.3, [-0.5, 0.06, 0.72], [0, 0, 0], lavaPainter(8, { f: 4 })),
  ];
}

/**
 * Shards in the load use the cart's upright coordinates, while the spilled ones are placed
 * straight on the ground.
 */
function tippedCart(rng: Rng): PartList {
  const shard = (at: Point3, r: number, height: number, lean: ShardOptions['lean'], rot?: Point3): ShapePart =>
    shapePart(shardGeometry(r, height, rng, { n: 4, lean, shoulder: 0.55 }), VOLCANO_OBSIDIAN, at, rot, {
      glow: 0.12,
      paint: shardPainter(rng.range(0, 40)),
    });
  const load = [
    shard([-0.2, 0.9, 0], 0.2, 0.75, [-0.1, 0.1]),
    shard([0.2, 0.92, -0.05], 0.17, 0.6, [0.15, 0]),
    shard([0, 0.9, 0.15], 0.15, 0.5, [0, 0.2]),
  ];
  // Cart and load go through one turn of 0.62 radians about x, roughly 36 degrees, so the load
  // stays in the bin. This tips the top towards positive z, the side with the broken rail and the
  // spilled shards.
  return [
    placeGroup([cartBody(), load], [0.62, 0.12, 0], [0, -0.03, -0.12]),
    shard([0.1, 0.1, 0.85], 0.16, 0.7, [0, 0], [1.3, 0.4, 0]),
    shard([-0.45, 0.08, 0.7], 0.13, 0.55, [0, 0], [1.4, -0.6, 0]),
    shard([0.5, 0, 0.62], 0.14, 0.42, [0.1, 0.1]),
    shapePart(
      boulderGeometry(rng, { sx: 0.14, sy: 0.1, sz: 0.12, rough: 0.4, detail: 0 }),
      VOLCANO_OBSIDIAN,
      [-0.1, 0.05, 1.05],
      [0, 0, 0],
      { glow: 0.1, paint: shardPainter(3) },
    ),
  ];
}

/** Melts ore over a furnace whose door looks along +z, and pours it into a mould. */
export function emberCauldron(rng: Rng): PartList {
  // The four parts share one origin at the middle of the furnace. Only the cauldron uses random
  // numbers; the others come out the same in each build.
  return [furnace(), cauldron(rng), pouring(), chimney()];
}

const hewn = (seed: number): VertexPainter => noisePainter(0.16, seed);

function furnace(): PartList {
  // A cylinder with 8 sides has a corner at positive z. Turning it by half a side puts a flat face
  // there, and the door needs that face.
  const turn: Point3 = [0, Math.PI / 8, 0];
  // The body ends at 0.75 and the slab on it at 0.87, where the cauldron starts. In the door each
  // layer reaches a little further out than the last, soot to 1.0, fire to 1.01 and bars to about
  // 1.04, so none of them hides in another.
  return [
    shapePart(cylGeo(1, 1.08, 0.75, 8), VOLCANO_BASALT, [0, 0.375, 0], turn, { to: 0x3a3436, paint: hewn(2) }),
    shapePart(cylGeo(1.07, 1, 0.12, 8), VOLCANO_BASALT_LIGHT, [0, 0.81, 0], turn, { paint: hewn(5) }),
    box([0.62, 0.5, 0.1], VOLCANO_SOOT, [0, 0.27, 0.95]),
    box([0.5, 0.36, 0.04], VOLCANO_LAVA_HOT, [0, 0.22, 0.99], [0, 0, 0], { to: VOLCANO_EMBER, glow: 1 }),
    [-0.16, 0, 0.16].map((x) => box([0.035, 0.44, 0.035], VOLCANO_IRON, [x, 0.25, 1.02])),
    box([0.8, 0.14, 0.2], VOLCANO_BASALT_LIGHT, [0, 0.58, 0.95], [0, 0, 0], { paint: hewn(8) }),
    mirrored((side) =>
      box([0.16, 0.56, 0.2], VOLCANO_BASALT, [0.39 * side, 0.28, 0.95], [0, 0, 0], { paint: hewn(side + 3) }),
    ),
  ];
}

function cauldron(rng: Rng): PartList {
  const bubble = { scale: [1, 0.5, 1], glow: 1 } as const;
  const slag = (sx: number, sz: number, at: Point3): ShapePart =>
    shapePart(boulderGeometry(rng, { sx, sy: 0.04, sz, rough: 0.3, detail: 0 }), 0x5a2410, at);
  // The pot rises from 0.87 to 1.37 with a top radius of 0.8, which the collar takes up and
  // carries to 1.59. The melt's surface lies at 1.625, and bubbles and slag are set just above
  // that, so they have to move along with it.
  return [
    shapePart(cylGeo(0.8, 0.52, 0.5, 10), VOLCANO_IRON_LIGHT, [0, 1.12, 0], [0, 0, 0], { to: 0xb8431a, glow: 0.28 }),
    shapePart(cylGeo(0.74, 0.8, 0.22, 10), VOLCANO_IRON_LIGHT, [0, 1.48, 0], [0, 0, 0], { to: VOLCANO_IRON }),
    shapePart(torusArcGeo(0.75, 0.05, Math.PI * 2, 10), VOLCANO_IRON, [0, 1.59, 0], [RIGHT_ANGLE, 0, 0]),
    shapePart(cylGeo(0.69, 0.69, 0.04, 10), VOLCANO_LAVA_HOT, [0, 1.605, 0], [0, 0, 0], {
      glow: 1,
      paint: lavaPainter(4, { f: 3.2, cool: VOLCANO_LAVA }),
    }),
    shapePart(ballGeo(0.09, 0), 0xfff2c0, [0.2, 1.64, 0.1], [0, 0, 0], bubble),
    shapePart(ballGeo(0.06, 0), 0xfff2c0, [-0.25, 1.635, -0.15], [0, 0, 0], bubble),
    slag(0.2, 0.14, [-0.2, 1.63, 0.3]),
    slag(0.14, 0.1, [0.3, 1.63, -0.25]),
  ];
}

function pouring(): PartList {
  const melt = { glow: 1 };
  // Shared by the mould and the melt in it, which would no longer line up if only one of them were
  // turned.
  const turn: Point3 = [0, 0.5, 0];
  return [
    boxSpan([0.5, 1.56, 0.36], [0.74, 1.47, 0.52], 0.16, VOLCANO_IRON, { d: 0.06 }),
    boxSpan([0.5, 1.6, 0.36], [0.74, 1.51, 0.52], 0.08, VOLCANO_LAVA_HOT, { ...melt, d: 0.03 }),
    cylSpan([0.74, 1.5, 0.52], [0.8, 0.4, 0.57], 0.03, VOLCANO_LAVA_HOT, { ...melt, r1: 0.022, seg: 4 }),
    box([0.5, 0.32, 0.4], VOLCANO_BASALT, [0.8, 0.16, 0.58], turn, { to: 0x3a3436, paint: hewn(11) }),
    box([0.34, 0.06, 0.2], VOLCANO_LAVA_HOT, [0.8, 0.345, 0.58], turn, { ...melt, to: VOLCANO_EMBER }),
    box([0.34, 0.1, 0.16], VOLCANO_IRON_LIGHT, [-0.82, 0.05, 0.6], [0, -0.5, 0]),
    box([0.34, 0.1, 0.16], 0x6a6a78, [-0.72, 0.05, 0.78], [0, -0.42, 0]),
    box([0.34, 0.1, 0.16], 0xc8521c, [-0.78, 0.15, 0.68], [0, -0.6, 0], { glow: 0.5 }),
  ];
}

function chimney(): PartList {
  // The lower block ends at 1.5 and the upper one starts at 1.475, an overlap that leaves no gap,
  // and an iron band covers the joint. The last piece is a hood that slopes forward and down to
  // 1.72, just above the melt.
  const stack = [
    box([0.7, 1.5, 0.62], VOLCANO_BASALT, [0, 0.75, 0], [0, 0, 0], { to: 0x3a3436, paint: hewn(14) }),
    box([0.56, 1.35, 0.5], VOLCANO_BASALT_MID, [0, 2.15, 0], [0, 0, 0], { to: VOLCANO_BASALT, paint: hewn(17) }),
    box([0.7, 0.16, 0.64], VOLCANO_BASALT_DARK, [0, 2.9, 0]),
    box([0.42, 0.04, 0.36], VOLCANO_EMBER, [0, 2.985, 0], [0, 0, 0], { glow: 0.8 }),
    box([0.74, 0.07, 0.66], VOLCANO_IRON, [0, 1.5, 0]),
    box([0.6, 0.07, 0.54], VOLCANO_IRON, [0, 2.25, 0]),
    boxSpan([0, 2.05, 0.25], [0, 1.72, 0.78], 0.62, VOLCANO_IRON_LIGHT, { d: 0.06, to: VOLCANO_IRON }),
  ];
  // The slight tilt is applied to the whole stack, and the shift along z puts it behind the
  // furnace with the hood reaching over the cauldron.
  return placeGroup(stack, [-0.04, 0, 0.03], [0, 0, -0.82]);
}
