/*
 * Lays out samples of the building kit on grids, one exported function for each family of parts.
 * Each function makes a list of things, where a thing is itself a list of geometries, and hands it
 * to `row`, which moves each thing to its own cell and flattens the result. What comes back is a
 * loose list of parts, not one joined geometry. Openings, some wall pieces and roofs get a plain
 * box or cylinder behind or below them, so that their fit can be seen. The functions share no
 * state and can be called in any order.
 */
import type { BufferGeometry } from 'three';
import { boxPrim, coloredMesh, placeParts } from '../kit';
import * as A from './arms';
import * as O from './kit/openings';
import * as R from './kit/roofs';
import { archRing, cylinderAt, halfDisc, taperedBox } from './kit/solids';
import * as W from './kit/walls';
import * as P from './props';
import { shopSign } from './shopsign';

/**
 * Fills the grid along falling z, then steps back along negative x for the next line. With 8
 * columns and a gap of 1.3, thing 0 lands at z 5.2, thing 7 at z -3.9, and thing 8 at x -1.3 and z
 * 5.2 again. Parts of one thing share an offset, so they keep their places relative to each other.
 */
const row = (things: BufferGeometry[][], cols: number, gap: number) =>
  things.flatMap((t, i) => placeParts(t, { z: -((i % cols) - cols / 2) * gap, x: -Math.floor(i / cols) * gap }));
export function goodsParts() {
  return row(
    [
      P.barrel(0, 0),
      P.barrel(0, 0, { lying: true, ry: 0.4 }),
      P.crate(0, 0, 0.45, { ry: 0.3 }),
      P.sack(0, 0),
      P.sackHeap(0, 0, 0.3),
      P.cargoStack(0, 0, 0.3),
      P.logPile(0, 0, 0.9, 3),
      P.logPile(0, 0, 0.7, 4),
      P.lanternParts(0, 0, 0),
      P.torchPost(0, 0),
      P.lampPost(0, 0, 1.7),
      P.bush(0, 0, 1, undefined, 0xff7ab0),
      P.pottedPlant(0, 0),
      P.smallTree(0, 0),
      P.bench(0, 0, 1.2),
      P.crystalShard(0, 0, 0, 0.8, 0.16, 0x6ad8ff, { rz: 0.2 }),
    ],
    8,
    1.3,
  );
}
/**
 * Shield and sword form a single thing, which makes nine for the 3 by 3 grid. The sword parts move
 * 0.7 along z to stand clear of the shield. The `!` relies on `placeParts` giving back one
 * geometry for the one it is handed.
 */
export function yardParts() {
  return row(
    [
      P.picketFence(0, 0, 1.8),
      P.picketFence(0, 0, 1.8, 0.7, undefined, 'z', true),
      P.pennantPole(0, 0, 0, 0xb8382c),
      P.wellParts(0, 0),
      P.handcart(0, 0, 0.4, 0xc8a868),
      A.weaponRack(1.2),
      A.archeryTarget(0, 0),
      A.trainingDummy(0, 0),
      A.roundShield(0.4, 0xb8382c, 0xe8b83a).concat(
        A.swordParts(1, 0xd0d4da, 0xe8b83a).map((p) => placeParts([p], { z: 0.7 })[0]!),
      ),
    ],
    3,
    2.3,
  );
}
export function signsParts() {
  const syms = ['mug', 'sword', 'shield', 'potion', 'note', 'book', 'coin', 'anvil', 'star'] as const;
  return row(
    syms.map((s) => placeParts(shopSign(0xe8b83a, s), { y: 0.7, ry: -1.3 })),
    5,
    1,
  );
}
/**
 * Half the thickness of 0.3 is taken off x, so the front face lies at x = 0, where the windows,
 * doors and lamps are set without any x of their own. Raising it by h / 2 stands it on the ground.
 */
const wall = (w = 1.8, h = 2) => coloredMesh(boxPrim(0.3, h, w), 0xe0d4b8, { x: -0.15, y: h / 2, m: 4 });
const up = (parts: BufferGeometry[], y: number, z = 0) => placeParts(parts, { y, z });
export function openingsParts() {
  return row(
    [
      [wall(), ...up(O.windowParts(), 1.1)],
      [wall(), ...up(O.windowParts({ arch: true, flowers: true }), 1.1)],
      [wall(), ...up(O.windowParts({ shutter: 0x3a6a8a, flowers: true, w: 0.5 }), 1.1)],
      [wall(), ...up(O.windowParts({ bars: true, cross: false }), 1.1)],
      [wall(), ...O.doorParts()],
      [wall(), ...O.doorParts({ arch: true })],
      [wall(), ...O.doorParts({ arch: true, double: true, w: 1 })],
      [wall(), ...up(O.roundWindow(0.3, 0x5a3a22), 1.2, -0.4), ...up(O.arrowSlit(0.45), 1.2, 0.4)],
    ],
    4,
    2.4,
  );
}
/**
 * Heights inside one thing must agree by hand. In the round tower the shaft ends at 1.5, the wider
 * cap starts there and is 0.25 tall, and so the merlon ring is given 1.75.
 */
export function wallsParts() {
  return row(
    [
      [wall(2.4), ...W.halfTimbering(2.4, 1.9, 0)],
      W.logWalls(1.6, 1.6, 1.6, 0x8a5a33),
      [
        coloredMesh(boxPrim(1.6, 1.6, 1.6), 0xd8ccb0, { y: 0.8, m: 6 }),
        ...W.plinthStones(1.6, 1.6, 0.3, 0x8f897e),
        ...W.cornerQuoins(1.6, 1.6, 0.3, 1.2, 0xa89c88),
        W.ledgeBand(1.6, 1.6, 1.6, 0xa89c88),
        ...W.merlonRow(1.72, 'z', 1.66, 0.16, 0xd8ccb0, { x: 0.78 }),
      ],
      W.chimney(0, 0, 0, 1.2, undefined, 0xff7a20).concat(W.chimneySmoke(0.1, 1.5, 0.08)),
      W.stepParts(3, 1.2, 0.15, 0.25, 0xa89c88),
      W.columnParts(1.8, 0.14, 0xe0d8c8),
      [
        cylinderAt(0, 0.7, 1.5, 0xd8ccb0),
        ...W.corbelRing(0.74, 1.4, 0x9a9284, 10),
        cylinderAt(0, 0.86, 0.25, 0xbfb296, { y: 1.5 }),
        ...W.merlonRing(0.78, 1.75, 0xd8ccb0, 7),
      ],
      [wall(), ...up(W.wallLamp(), 1.3, -0.6), ...up(W.signBoard(1, 0.4, 0xb8382c, 0xe8b83a), 1.2, 0.4)],
      [wall(), ...up(W.stripedAwning(1.5, 0.7, [0xb8382c, 0xf0e8d0], 0.3), 1.5)],
      W.pavedPad(2, 2, 0xa89c88, { tile: 0.5 }),
      [halfDisc(0.5, 0.1, 0xb8382c), archRing(0.56, 0.05, 0xe8b83a)],
      [taperedBox(1, 1, 0.5, 0.7, 0.8, 0xb8382c, { y: 0.4 })],
      [cylinderAt(0.4, 0.7, 0.3, 0x8899aa, { arc: 2, start: 0 })],
    ],
    5,
    2.8,
  );
}
/**
 * The top of this box is at 1.2, the same number the roofs below take as the height they start
 * from; change both together. The finial's 2.3 is that 1.2 plus the roof's rise of 1.1.
 */
const house = () => coloredMesh(boxPrim(2, 1.2, 2.4), 0xe0d4b8, { y: 0.6, m: 4 });
export function roofsParts() {
  const f = { fill: 0xe0d4b8, barge: 0x5a3a22 };
  return row(
    [
      [
        house(),
        ...R.gableRoof(2, 2.4, 1.1, 1.2, 0xb4502e, { kind: 'tile', ...f }),
        ...R.roofFinial(0, 2.3, 1.2, 0xe8b83a),
      ],
      [house(), ...R.gableRoof(2, 2.4, 1.1, 1.2, 0xc8a058, { kind: 'thatch', ...f })],
      [house(), ...R.gableRoof(2, 2.4, 1.1, 1.2, 0x5a6478, { kind: 'slate', ...f })],
      [house(), ...R.gableRoof(2.4, 2, 1.1, 1.2, 0x7a5a3a, { kind: 'shingle', ...f, ridgeX: true })],
      [house(), ...R.pyramidRoof(2, 2.4, 1.5, 1.2, 0xb4502e)],
      [cylinderAt(0, 0.9, 1.2, 0xe0d4b8), ...R.pyramidRoof(1.8, 0, 1.8, 1.2, 0x5a6478, { sides: 10, over: 0.15 })],
      [coloredMesh(boxPrim(0.2, 1.8, 2), 0xe0d4b8, { x: -0.1, y: 0.9 }), ...R.leanToRoof(1, 2, 0.5, 1.7, 0x7a5a3a)],
    ],
    4,
    4,
  );
}
