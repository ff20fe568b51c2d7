/*
 * Lays out a siege camp in front of a keep's wall, working from the ground up and from the back
 * forward. Earth and road are painted first, then come wall, towers and hall, then tents and
 * stakes on both sides of the road, and last fires, engines, supplies and flags. The steps fill
 * the lists of one KeepBuild and share its random source, so their order also decides what a seed
 * gives. Between groups the generator yields, which lets the caller spread the work.
 */
import { ballAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { placeParts, type Spot } from '../../../art/models/kit';
import { firePit } from './battlefield';
import { stakeAt } from './keepgate';
import { bannerParts, GOLD, type KeepBuild, softBlot, TIMBER } from './keepkit';
import { ridgeTent, supplyPile } from './keepprops';
import { skyDressing } from './keepsky';
import { keepHallPart, wallWalk, zoneTower } from './keepwalls';
import { between, jitter, paintStroke, pickOne } from './kit';
import { trebuchet } from './siegefield';

/** The camp of those who besiege a Sky Keep, with its wall across the back. */

const ATTACKER_RED = 0x9a2a24;
/** Twice as many are of plain cloth. */
const TENTS = [ATTACKER_RED, 0xc8b088, 0xc8b088, 0x8a7a5a] as const;
const EARTH = ['rgba(110,92,64,0.3)', 'rgba(90,80,60,0.3)', 'rgba(84,70,48,0.25)'] as const;

/**
 * Bends the wall back toward its ends: x is -44 in the middle and -54 at z 70 or -70. Wall and
 * towers both use it, so they stay on one line.
 */
const wallLine = (z: number): number => -44 - 10 * (z / 70) ** 2;

/**
 * One fire feeds several lists: a scorched blot for the ground, the pit and flame as meshes, and
 * bare positions for fire, vents and plume. Move them together.
 */
function campfire(keep: KeepBuild, x: number, z: number): void {
  const { solid, glow, fire, vents, plume, pen, random } = keep;
  softBlot(pen, x, z, 2.4, 'rgba(40,36,32,0.6)');
  firePit(solid, random, x, z, 8);
  glow.push(coneAt(0.34, 0.7, 7, 0xff8a30, x, 0.55, z));
  fire.push([x, 0.25, z, 1.6]);
  vents.push([x, z]);
  plume.push([x, z, 1.6]);
}

export function* buildCampZone(keep: KeepBuild): Generator<void> {
  const { solid, pen, random } = keep;
  for (let i = 0; i < 220; i++)
    softBlot(pen, jitter(random, 65), jitter(random, 65), between(random, 0.8, 3.4), pickOne(random, EARTH));
  // Painted after the earth blots so that the road covers them.
  paintStroke(pen, [[72, 2], [20, -2], [-40, 1]], 7, 'rgba(118,94,62,0.8)'); // biome-ignore format: a way
  yield;
  const wall: Spot[] = [];
  for (let z = -70; z <= 70; z += 5) wall.push([wallLine(z), z]);
  wallWalk(keep, wall, { height: 12, thick: 3.4, side: 1, banners: 0.5 });
  yield;
  for (const z of [-40, -12, 12, 40]) zoneTower(keep, [wallLine(z), z], 3.4, 19);
  yield;
  keepHallPart(keep, -62, 1.2);
  for (const side of [-1, 1]) {
    yield;
    // Nine places a side. Depth, size and colour are drawn even when the test below leaves the
    // place empty, which happens about one time in five.
    for (let x = -12; x <= 50; x += 7) {
      const z = side * between(random, 16, 26);
      const scale = between(random, 0.9, 1.4);
      const color = pickOne(random, TENTS);
      if (random() >= 0.2) ridgeTent(keep, x + jitter(random, 1), z, scale, color, jitter(random, 0.25));
    }
    // The stakes stand at 30, outside the tents, whose centres reach 26 at most.
    for (let x = -16; x <= 60; x += 0.9) stakeAt(keep, x, 30 * side);
  }
  yield;
  for (const [x, z] of [[8, -12], [22, 12], [-6, 13], [36, -11]] as const) campfire(keep, x, z); // biome-ignore format: places
  for (const [x, z, turn] of [[-14, -22, 0.3], [30, 24, -0.6]] as const) // biome-ignore format: places
    solid.push(...placeParts(trebuchet(), { x, z, ry: Math.PI + turn, s: 1.2 }));
  for (const [x, z] of [[14, 22], [-4, -20], [44, -16], [40, 18]] as const) supplyPile(keep, x, z); // biome-ignore format: places
  for (const x of [0, 26]) {
    for (const z of [-12, 12]) {
      solid.push(drumAt(0.09, 0.12, 7, 6, TIMBER, x, 3.5, z), ballAt(0.2, GOLD, x, 7.1, z));
      // The crossbar is the width plus 0.4, so 1.8 long; moving the banner by half of that, 0.9,
      // makes the bar's end meet the pole.
      solid.push(...placeParts(bannerParts(4, 1.4, ATTACKER_RED), { x, y: 6.6, z: z + 0.9 }));
    }
  }
  yield;
  skyDressing(keep, 6);
}
