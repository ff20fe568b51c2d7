/*
 * Sets a siege before a keep's gate, which lies near x 0 with the field toward +x and the keep
 * toward -x. wallLine gives the wall's x for any z, and moat, wall, towers, ladders and siege
 * tower all take their place from it. Ground paint goes down in order, road, dirt, moat, planks,
 * since later strokes cover earlier ones. The generator yields between groups and passes one
 * KeepBuild with one random source through all of them.
 */
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { hexScale, rodBetween, SIDES, type Spot } from '../../../art/models/kit';
import { GOLD, IRON, type KeepBuild, ridgePrism, softBlot, TIMBER, TIMBER_DARK } from './keepkit';
import { coveredRam, keepPine, ladderPart, siegeTowerPart } from './keepprops';
import { skyDressing } from './keepsky';
import { gatehousePart, keepHallPart, wallWalk, zoneTower } from './keepwalls';
import { anyTurn, between, countOf, jitter, paintSlab, paintStroke, pickOne, rock } from './kit';
import { strayArrow } from './siegefield';

/** Before a gate of a Sky Keep: the moat, the bridge, and walls behind walls. */

const { STONE } = DETAIL_MAT;
const GATE_LINE = -3.4;
const EARTH = ['rgba(110,88,58,0.28)', 'rgba(84,70,48,0.22)', 'rgba(60,52,44,0.16)'] as const;

/** Where the wall stands; it bends back toward the keep. */
const wallLine = (z: number): number => GATE_LINE - Math.max(0, Math.abs(z) - 14.6) ** 2 / 150;

/**
 * Walks outward from the gate with positive z and mirrors by side at the end, so both halves run
 * from the gate to the flank. Out moves the line toward the field. The end is reached only if the
 * step fits: 12 to 74 by 4 stops at 72.
 */
const alongWall = (side: number, from: number, to: number, step: number, out: number): Spot[] => {
  const way: Spot[] = [];
  for (let z = from; z <= to; z += step) way.push([wallLine(z) + out, side * z]);
  return way;
};

function moat({ solid, pen, random }: KeepBuild): void {
  for (const side of SIDES) {
    const way = alongWall(side, 10.2, 72, 3, 4.2);
    // The wide dark stroke makes the banks; the narrower water on top leaves 1 of bank on either
    // edge.
    paintStroke(pen, way, 4.6, 'rgba(44,40,34,0.95)');
    paintStroke(pen, way, 2.6, 'rgba(58,74,82,0.9)');
    way.forEach(([x, z], i) => {
      if (i % 2) return;
      for (let k = 0; k < 3; k++) {
        // The foot stands 2.4 from the moat's middle, just past its half width of 2.3, and the tip
        // leans on toward the field.
        const foot = [x + 2.4, 0, z + 0.8 * (k - 1)] as const;
        const tip = [x + 3.5, 1.3 + 0.2 * random(), foot[2] + jitter(random, 0.2)] as const;
        solid.push(rodBetween(foot, tip, 0.1, TIMBER, 0.01));
      }
    });
  }
}

function drawbridge({ solid, pen }: KeepBuild): void {
  for (let x = -3; x < 5.1; x += 0.7) paintSlab(pen, x, -8.2, 0.62, 16.4, x % 1.4 > 0 ? '#6e4a2c' : '#5e3e24');
  // Chains run from 11 up at the gate down to the outer end of the planks.
  for (const z of [-8.1, 8.1]) solid.push(rodBetween([-2.2, 11, z], [5, 0.1, z], 0.1, IRON));
}

function field(keep: KeepBuild): void {
  const { solid, pen, random, colors } = keep;
  for (let i = 0; i < 70; i++)
    strayArrow(solid, random, between(random, 1, 25), jitter(random, 17), jitter(random, 0.35));
  for (let i = 0; i < 9; i++) {
    const [x, z] = [between(random, 4, 30), jitter(random, 25)];
    const r = between(random, 0.5, 1.2);
    softBlot(pen, x, z, 2.6 * r, 'rgba(40,34,26,0.35)');
    // Centred at half its radius, the rock is partly sunk in the ground, over a dark blot that
    // scales with it.
    solid.push(rock(r, 0x8a8478, { x, y: 0.5 * r, z, ry: anyTurn(random) }));
  }
  for (let i = 0; i < 6; i++) {
    const color = pickOne(random, [0x8a2a24, colors.ban, 0x6a6a72]);
    const lie = { rx: jitter(random, 0.14), rz: jitter(random, 0.14) };
    const [x, z] = [between(random, 3, 19), jitter(random, 12)];
    // The boss lies at 0.14, so that it shows above the shield's thin disc.
    solid.push(drumAt(0.5, 0.5, 0.08, 12, color, x, 0.08, z, lie), drumAt(0.14, 0.16, 0.1, 8, GOLD, x, 0.14, z));
  }
}

export function* buildGateZone(keep: KeepBuild): Generator<void> {
  const { solid, pen, random, roof, stone } = keep;
  const road: Spot[] = [[72, 0.5], [34, -1.2], [10, 0.4], [GATE_LINE, 0]]; // biome-ignore format: a way
  paintStroke(pen, road, 10, 'rgba(118,94,62,0.92)');
  paintStroke(pen, road, 6.5, 'rgba(140,114,78,0.7)');
  for (let i = 0; i < 70; i++)
    softBlot(pen, between(random, 2, 28), jitter(random, 15), between(random, 0.4, 2), pickOne(random, EARTH));
  yield;
  moat(keep);
  drawbridge(keep);
  for (const side of SIDES) {
    yield;
    // Walls and towers both use wallLine, with z kept positive until side mirrors it.
    wallWalk(keep, alongWall(side, 12, 74, 4, 0), { height: 12, thick: 3.4, side, guards: true, banners: 0.6 });
    for (const z of [30, 52]) zoneTower(keep, [wallLine(z), side * z], 3.2, 18);
    yield;
    const inner: Spot[] = [[-30, 7 * side], [-30, 40 * side], [-24, 58 * side]]; // biome-ignore format: a way
    wallWalk(keep, inner, { height: 17, thick: 3.6, side });
    zoneTower(keep, [-29, 9 * side], 3.6, 25, { square: true });
  }
  yield;
  gatehousePart(keep, GATE_LINE, { half: 9.6, h: 16, towers: [4, 21], open: true });
  for (let i = 0; i < 6; i++) {
    // Alternates the sides, so each gets three houses, standing between the inner and the outer
    // wall.
    const z = (i % 2 ? 1 : -1) * between(random, 15, 37);
    const x = between(random, -24, -12);
    const high = countOf(random, 6, 10);
    solid.push(
      boxAt(5, high, 4, hexScale(stone, 0.92), x, high / 2, z, { m: STONE }),
      ridgePrism(4.8, 5.8, 2.8, roof, [x, high, z]),
    );
  }
  yield;
  keepHallPart(keep, -52, 1.25);
  yield;
  // 1.7 is half the wall's thickness of 3.4 and 12 is its height; if the wall above changes, these
  // must follow. wallLine takes the size of z, so negative places work too.
  for (const z of [-27, -19, 21, 33]) ladderPart(keep, wallLine(z) + 6.4, wallLine(z) + 1.7, z, 12);
  coveredRam(keep, 11, -14, 0.4);
  siegeTowerPart(keep, wallLine(38) + 6.5, -38);
  yield;
  field(keep);
  yield;
  for (let i = 0; i < 26; i++) {
    // Place and size are drawn before the test, so a pine that is left out still uses up those
    // numbers.
    const [x, z] = [between(random, 14, 54), between(random, 20, 64) * (random() < 0.5 ? -1 : 1)];
    const scale = between(random, 0.9, 1.7);
    // The camera looks over this corner.
    if (x <= 30 || Math.abs(z) >= 30) keepPine(keep, x, z, scale);
  }
  yield;
  skyDressing(keep, 9);
}

/**
 * Also used by the camp. The centre at half the height puts the foot on the ground, and the narrow
 * upper radius makes the point.
 */
export const stakeAt = ({ solid, random }: KeepBuild, x: number, z: number): void => {
  const high = between(random, 2, 2.7);
  solid.push(drumAt(0.05, 0.28, high, 6, hexScale(TIMBER_DARK, between(random, 0.9, 1.3)), x, high / 2, z));
};
