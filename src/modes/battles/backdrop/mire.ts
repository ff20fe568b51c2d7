/*
 * Builds a swamp backdrop: pools with reeds and lily pads, dead trees, logs, stones and glowing
 * mushrooms. The theme's build fills the shared part lists and paints stains on the ground,
 * pausing between pieces so that the caller can spread the work. Pools are still painted after the
 * first pauses, so the ground picture is not complete until they are done. Pools and mushroom
 * rings also leave their centres in the vents, the places meant for the ambient effect. The layout
 * follows the order of draws from random, so an added draw shifts what comes after it.
 */
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  hexScale,
  type Parts,
  type Point3,
  rodBetween,
  type Spot,
} from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  axisPoint,
  type BackdropParts,
  type BackdropTheme,
  between,
  countOf,
  groundDisc,
  jitter,
  leaning,
  paintBlot,
  pickOne,
  ringSpot,
  rock,
  turned,
} from './kit';

/** Glutton Mire: black pools under dead trees, and mushrooms that light the fog. */

const WATER = 0x4a6a58;
const BARK = 0x4a4032;
const MOSS = 0x6a7c3e;
const CAPS = [0x9aff6a, 0x6affc8, 0xd0ff60] as const;

function pool({ solid, water, vents }: BackdropParts, random: Random, pen: Pen, at: Spot, radius: number): void {
  const [x, z] = at;
  const squash = between(random, 0.6, 1);
  const ry = anyTurn(random);
  // The stain is a full circle a quarter wider than the pool, so it surrounds the squashed water
  // at any turn: a radius of 4 gives a stain of 5.
  paintBlot(pen, x, z, 1.25 * radius, 'rgba(36,44,26,0.6)');
  // Water at 0.04, pads at 0.07 and blossoms at 0.16 keep their order above the ground; flat faces
  // at one height would flicker through each other.
  water.push(coloredMesh(groundDisc(radius, 24), WATER, { x, y: 0.04, z, ry, sz: squash }));
  vents.push(at);
  // Takes the same squash and turn as the water, so a share of 1 falls on its rim. If the two came
  // apart, pads would lie on dry land.
  const inside = (share: number): Spot => {
    const angle = anyTurn(random);
    return turned(at, ry, share * radius * Math.cos(angle), share * radius * squash * Math.sin(angle));
  };
  for (let n = countOf(random, 2, 6); n > 0; n--) {
    // The square root spreads the pads evenly over the area; without it they would crowd at the
    // middle.
    const [px, pz] = inside(0.7 * Math.sqrt(random()));
    const pad = groundDisc(between(random, 0.45, 0.75), 9, 0.8);
    solid.push(coloredMesh(pad, 0x5d8f3a, { x: px, y: 0.07, z: pz, ry: anyTurn(random) }));
    if (random() < 0.3) solid.push(ballAt(0.12, 0xf0a8c8, px, 0.16, pz));
  }
  for (let clump = 0; clump < 3; clump++) {
    // Just past the rim, so that the reeds stand around the water and not in its middle.
    const [cx, cz] = inside(1.02);
    for (let n = countOf(random, 6, 12); n > 0; n--) {
      const high = between(random, 1.1, 2.4);
      const lean = {
        x: cx + jitter(random, 0.5),
        z: cz + jitter(random, 0.5),
        rx: jitter(random, 0.14),
        rz: jitter(random, 0.14),
      };
      solid.push(leaning(conePrim(0.045, high, 3), high, hexScale(0x6f8a3c, between(random, 0.7, 1.1)), lean));
      if (random() < 0.4) {
        // Raised inside the geometry and then placed with the stalk's own lean, so the head stays
        // on the stalk however it tilts. For a stalk of 2 it spans 1.53 to 1.87.
        const head = cylinderPrim(0.07, 0.07, 0.34, 5).translate(0, high - 0.3, 0);
        solid.push(coloredMesh(head, 0x5a3a22, lean));
      }
    }
  }
}

interface DeadTree {
  readonly high: number;
  readonly branches: number;
  readonly color: number;
  readonly moss?: number;
}

/** A bare trunk; moss hangs from its branches where there is any. */
export function deadTree(list: Parts, random: Random, [x, z]: Spot, { high, branches, color, moss }: DeadTree): void {
  list.push(drumAt(0.22, 0.5, high, 6, color, x, high / 2, z));
  const first = anyTurn(random);
  for (let i = 0; i < branches; i++) {
    // Shares the circle out evenly and shifts a branch by at most 0.3 of its share. With three
    // branches that is 120 degrees apart and up to 36 of shift, so two of them never come closer
    // than 84.
    const angle = first + (2 * Math.PI * (i + 0.3 * random())) / branches;
    const long = between(random, 1.4, 2.6);
    const from = high * between(random, 0.55, 0.9);
    // Branches rise at 0.9 radians from the vertical: one of length 2 reaches about 1.57 outward
    // and 1.24 up.
    const out = long * Math.sin(0.9);
    const tip: Point3 = [x + out * Math.cos(angle), from + long * Math.cos(0.9), z + out * Math.sin(angle)];
    list.push(rodBetween([x, from, z], tip, 0.13, color, 0.05));
    if (moss === undefined) continue;
    const hang = between(random, 0.7, 1.5);
    // Turned upside down and lowered by half its length, so the wide end sits at the branch tip
    // and the point hangs down.
    list.push(
      coneAt(0.2, hang, 5, hexScale(moss, between(random, 0.8, 1.1)), tip[0], tip[1] - hang / 2, tip[2], {
        rx: Math.PI,
      }),
    );
  }
}

/**
 * Sets the stalks evenly on a circle of 0.7 around one spot. The stalks take light as solid parts,
 * while the caps go to the unlit glow list and stay bright in the fog.
 */
function mushrooms({ solid, glow, vents }: BackdropParts, random: Random): void {
  const at = ringSpot(random, 11, 30);
  const caps = countOf(random, 3, 6);
  for (let i = 0; i < caps; i++) {
    const angle = (2 * Math.PI * i) / caps;
    const [x, z] = [at[0] + 0.7 * Math.cos(angle), at[1] + 0.7 * Math.sin(angle)];
    const high = between(random, 0.2, 0.5);
    solid.push(drumAt(0.05, 0.07, high, 5, 0xe8e0cc, x, high / 2, z));
    glow.push(coloredMesh(domePrim(between(random, 0.16, 0.26)), pickOne(random, CAPS), { x, y: high, z }));
  }
  vents.push(at);
}

function* build(parts: BackdropParts, random: Random, pen: Pen): Generator<void> {
  const { solid } = parts;
  // These two have fixed places beyond the battle as the camera sees it, so there is water in the
  // picture wherever chance puts the other nine.
  pool(parts, random, pen, axisPoint(21, -3), 8);
  pool(parts, random, pen, axisPoint(18, 15), 5);
  for (let i = 0; i < 9; i++) {
    yield;
    pool(parts, random, pen, ringSpot(random, 14, 36), between(random, 2, 6));
  }
  for (let i = 0; i < 9; i++) {
    yield;
    const tree = { high: between(random, 4, 7), branches: 3, color: BARK, moss: MOSS };
    // Trees are tall enough to hide the battle, hence the clear spot; the low things here do
    // without it.
    deadTree(solid, random, ringSpot(random, 14, 34, true), tree);
  }
  yield;
  for (let i = 0; i < 4; i++) {
    const [x, z] = ringSpot(random, 12, 30);
    const log = { rx: Math.PI / 2, ry: anyTurn(random) };
    const long = between(random, 2.6, 4.6);
    const trunk = cylinderPrim(0.34, 0.42, long, 8).rotateX(Math.PI / 2);
    solid.push(coloredMesh(trunk, BARK, { x, y: 0.3, z, ry: log.ry }));
    // Thinner than the trunk but 0.03 longer, so the pale wood shows just at the two sawn ends.
    const cut = cylinderPrim(0.28, 0.34, long + 0.03, 8).rotateX(Math.PI / 2);
    solid.push(coloredMesh(cut, 0xa08a60, { x, y: 0.3, z, ry: log.ry }));
  }
  for (let i = 0; i < 10; i++) {
    const [x, z] = ringSpot(random, 11, 34);
    const r = between(random, 0.5, 1.7);
    // Flattened and set low, so that roughly a third of the stone is in the ground.
    solid.push(
      rock(r, hexScale(0x6c7260, between(random, 0.85, 1.1)), { x, y: 0.2 * r, z, ry: anyTurn(random), sy: 0.6 }),
    );
  }
  yield;
  for (let i = 0; i < 8; i++) mushrooms(parts, random);
}

export const GLUTTON_MIRE: BackdropTheme = {
  sky: 0x7a8a6a,
  fog: [22, 95],
  hemi: [0xd0e0b8, 0x3a4a2a, 1.25],
  sun: [0xeef4d0, 1.5],
  ground: '#4b5a34',
  spots: ['rgba(40,45,25,0.35)', 'rgba(90,120,50,0.3)', 'rgba(120,130,70,0.2)', 'rgba(30,50,40,0.35)'],
  arena: 'rgba(80,66,44,0.55)',
  glow: false,
  build,
  ambient(fx, x, z, random) {
    if (random() < 0.65) fx.burst(x + jitter(random, 1.5), z + jitter(random, 1.5), 0x9ac0a0, 3, 0.8, 0.12, 0.05);
    else fx.sparkle(x, z, 0xd0ff70, 2, 3);
  },
};
