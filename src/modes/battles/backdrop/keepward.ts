/*
 * Lays out one battle ground, the ward, in stages: painted earth and paving first, then walls,
 * towers, stairs and houses on both sides, then the closed gate with the hall behind it, and last
 * the yard's furniture and the sky. buildWardZone is a generator that yields between stages, so a
 * caller can spread the work but must run it to the end to get the whole ward. Its helpers place
 * smithy, training ground and stairs with fixed measures that fit this layout. The stages share
 * one `random` and one `pen`, so their order affects the result.
 */
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { handcart, wellParts } from '../../../art/models/buildings/props';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, hexScale, placeParts, rodBetween, type Spot } from '../../../art/models/kit';
import { spearRack } from './battlefield';
import { IRON, type KeepBuild, paving, ridgePrism, softBlot, TIMBER, TIMBER_DARK } from './keepkit';
import { brazierPart, supplyPile, wardHouse } from './keepprops';
import { skyDressing } from './keepsky';
import { gatehousePart, keepHallPart, wallWalk, zoneTower } from './keepwalls';
import { between, groundDisc, jitter, paintStroke, pickOne } from './kit';

/** The outer ward: barracks and training ground between two rings of walls. */

const { STONE } = DETAIL_MAT;
const EARTH = ['rgba(110,92,64,0.3)', 'rgba(90,80,60,0.3)', 'rgba(140,120,90,0.2)', 'rgba(80,100,60,0.2)'] as const;
const STRAW = 0xd0ae5c;

function smithy({ solid, glow, vents, stone }: KeepBuild, x: number, z: number): void {
  // The chimney is 6.4 high and the ridge of the open roof is at 5.8, so it comes out through the
  // slope.
  solid.push(
    boxAt(3, 1.2, 2.2, hexScale(stone, 0.7), x, 0.6, z, { m: STONE }),
    boxAt(1.4, 6.4, 1.4, hexScale(stone, 0.8), x - 1.2, 3.2, z, { m: STONE }),
    ridgePrism(6, 7, 2, 0x8a4a34, [x, 3.8, z]),
    boxAt(0.9, 0.5, 0.5, IRON, x + 2.6, 1.1, z + 1.4),
    drumAt(0.3, 0.4, 0.9, 8, TIMBER_DARK, x + 2.6, 0.45, z + 1.4),
    boxAt(2.2, 0.7, 0.9, TIMBER, x + 1, 0.35, z + 3),
    boxAt(1.9, 0.06, 0.6, 0x4a7a9a, x + 1, 0.68, z + 3),
  );
  for (const dx of [-2.8, 2.8])
    for (const dz of [-2.6, 2.6]) solid.push(boxAt(0.28, 3.8, 0.28, TIMBER, x + dx, 1.9, z + dz));
  // The coals lie around 1.24 on the hearth, whose top is at 1.2, and the vent sits just above
  // them.
  glow.push(boxAt(1.8, 0.12, 1.3, 0xff6a20, x + 0.3, 1.24, z));
  vents.push([x + 0.3, z, 1.4]);
}

function trainingGround({ solid }: KeepBuild): void {
  for (let i = 0; i < 4; i++) {
    const x = 6 + 3.2 * i;
    solid.push(
      drumAt(0.1, 0.1, 2.2, 6, TIMBER, x, 1.1, -18),
      drumAt(0.34, 0.26, 1, 8, STRAW, x, 1.4, -18),
      ballAt(0.26, hexScale(STRAW, 1.1), x, 2.2, -18),
      boxAt(0.12, 0.12, 1.6, TIMBER, x, 1.7, -18),
    );
  }
  for (let i = 0; i < 3; i++) {
    const x = 24 + 3.4 * i;
    // The discs are tipped to face along z. Each smaller one stands 0.05 further toward +z, or the
    // larger one would hide it.
    for (const [r, color, out] of [[1, 0xf0e8d8, 0], [0.66, 0xb8322a, 0.05], [0.3, 0xf2c230, 0.1]] as const) // biome-ignore format: rings of the target
      solid.push(drumAt(r, r, 0.2, 14, color, x, 1.7, -21 + out, { rx: Math.PI / 2 }));
    // The legs lean inward and forward, from 0.6 beside the middle at the ground to 0.24 at a
    // height of 2.4.
    for (const dx of [-0.6, 0.6]) solid.push(rodBetween([x + dx, 0, -21.5], [x + 0.4 * dx, 2.4, -21.1], 0.08, TIMBER));
  }
}

/** Up to the walk of the side wall. */
function stairs({ solid, stone }: KeepBuild, side: number): void {
  // Twelve solid blocks from the ground up, 1 to 12 high, climb from x 30 down to x 19. The last
  // matches the outer wall's height of 12, so change the two together. The extra 0.02 makes
  // neighbours overlap and closes the seams.
  for (let i = 0; i < 12; i++) {
    const high = i + 1;
    const x = 30 - (11 * (i + 0.5)) / 12;
    solid.push(
      boxAt(11 / 12 + 0.02, high, 2.4, hexScale(stone, 0.9 + 0.05 * (i % 2)), x, high / 2, side * 37, { m: STONE }),
    );
  }
}

export function* buildWardZone(keep: KeepBuild): Generator<void> {
  const { solid, pen, random } = keep;
  // Paint covers what was painted before, so the blots come first, the paving lies over them and
  // the dark lines edge it.
  for (let i = 0; i < 400; i++)
    softBlot(pen, jitter(random, 60), jitter(random, 40), between(random, 0.6, 3), pickOne(random, EARTH));
  paving(keep, { x: [-24, 72], z: [-5, 5], size: [1.8, 1.2] });
  for (const z of [-5.2, 5.2]) paintStroke(pen, [[-24, z], [72, z]], 0.3, 'rgba(50,42,32,0.7)'); // biome-ignore format: a line
  for (const side of [-1, 1] as const) {
    yield;
    // The wall starts at z 11.2, inside the gate tower that fills 8.6 to 17.4, so the joint is
    // hidden.
    const inner: Spot[] = [[-24, 11.2 * side], [-26, 30 * side], [-25, 42 * side]]; // biome-ignore format: a way
    wallWalk(keep, inner, { height: 16, thick: 4, side, guards: true, banners: 0.8 });
    // Their battlements look out, away from the ward.
    const outer: Spot[] = [[-25, 40 * side], [74, 40 * side]]; // biome-ignore format: a way
    wallWalk(keep, outer, { height: 12, thick: 3.4, side: side > 0 ? -1 : 1, guards: true });
    // Both outer ways run toward +x, so left is -z. The wall at z 40 thus needs side -1 and the
    // one at -40 side 1 to turn their battlements outward.
    yield;
    for (const x of [-10, 16, 42, 68]) zoneTower(keep, [x, 40 * side], 3.3, 18);
    stairs(keep, side);
    yield;
    // The sign is turned round so that the doors open toward the paved road in the middle.
    wardHouse(keep, 4, 30.5 * side, { width: 22, depth: 7, height: 8, side: side > 0 ? -1 : 1 });
    wardHouse(keep, 32, 31 * side, { width: 16, depth: 6, height: 6.5, side: side > 0 ? -1 : 1 });
    for (const x of [-14, 0, 14]) brazierPart(keep, x, 12.5 * side);
  }
  yield;
  gatehousePart(keep, -24, { half: 8.6, h: 20, towers: [4.4, 26], open: false, square: true });
  // Its front wall comes to x -39.6, behind the gate passage that ends at -34. At scale 1.3 the
  // spire's tip is near 51, well above the gate of 20.
  keepHallPart(keep, -50, 1.3);
  yield;
  smithy(keep, -12, -22);
  // The well is made at the origin and moved afterwards, since scaling it in place would also
  // multiply its position. The disc of trodden earth lies 0.03 up to stay clear of the ground.
  solid.push(
    ...placeParts(wellParts(0, 0, 1), { x: 18, z: 15, s: 2.2 }),
    coloredMesh(groundDisc(2.6), 0x8a7c64, { x: 18, y: 0.03, z: 15 }),
  );
  yield;
  trainingGround(keep);
  spearRack(solid, -8, 17);
  spearRack(solid, -4, -14);
  for (const [x, z] of [[-14, 14], [10, 21], [26, -15], [-18, -27], [40, 22], [44, -24]] as const) supplyPile(keep, x, z); // biome-ignore format: places
  for (const [x, z] of [[34, 14], [40, 17]] as const) solid.push(...placeParts(handcart(0, 0, 0.4 * z), { x, z, s: 1.8 })); // biome-ignore format: places
  solid.push(coneAt(0.8, 1.1, 7, STRAW, 37, 0.5, 20));
  yield;
  skyDressing(keep, 6);
}
