/*
 * Builds a ruined temple as a backdrop: a paved floor with a star inside rings of light, and
 * around it columns, obelisks, crystals, braziers and floating gems. Lines of light go to the glow
 * pen, or to the ground pen when there is none, and so they are drawn after the flagstones.
 * Painting goes on after the first pause, because a fallen column darkens the ground beneath it.
 * Obelisks and braziers leave vents, the places meant for the theme's sparkles.
 */
import type { Pen } from '../../../art/drawing/paint';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { coloredMesh, conePrim, hexScale, joinParts, type Spot } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import { runeCracks } from './graves';
import {
  anyTurn,
  type BackdropParts,
  type BackdropTheme,
  between,
  gemGeo,
  jitter,
  leaning,
  paintBlot,
  paintStroke,
  pickOne,
  ringSpot,
  rock,
} from './kit';
import { runeCircle } from './rift';

/** Violet Sanctum: a temple floor with a seven-pointed star, among columns that nobody mends. */

const MARBLE = 0x7c7290;
const CRYSTALS = [0xa060f0, 0xc890ff, 0x7a48d0] as const;
const LIGHTS = [0xc890ff, 0xe8d0ff, 0x8a60ff] as const;
const VIOLET = 'rgba(190,120,255,0.85)';

function flagstones(pen: Pen): void {
  const joint = 'rgba(10,8,14,0.55)';
  for (let z = -14; z <= 14; z += 2) {
    // The last line closes the floor; the break below keeps a further row of cross joints from
    // running past it.
    paintStroke(pen, [[-14, z], [14, z]], 0.08, joint); // biome-ignore format: a line
    if (z === 14) break;
    // Shifts every other row by half a slab, as in a brick wall. The remainder of -14 is -2, which
    // still counts as true, so the pattern holds on the negative side as well.
    for (let x = -14 + (z % 4 ? 1 : 0); x <= 14; x += 2) paintStroke(pen, [[x, z], [x, z + 2]], 0.08, joint); // biome-ignore format: a line
  }
}

function star(light: Pen): void {
  const point = (k: number): Spot => {
    // Indices past 6 need no wrapping, since the angle simply goes on around: point 9 is point 2.
    const angle = (2 * Math.PI * k) / 7;
    // The same radius as the first ring in build, so the star's tips touch it; change both
    // together.
    return [10.8 * Math.cos(angle), 10.8 * Math.sin(angle)];
  };
  // Joining each point to the third one after it gives a single closed line: 0, 3, 6, 2, 5, 1, 4
  // and back to 0.
  for (let k = 0; k < 7; k++) paintStroke(light, [point(k), point(k + 3)], 0.1, VIOLET);
}

function column({ solid }: BackdropParts, random: Random, pen: Pen): void {
  const [x, z] = ringSpot(random, 13, 36, true);
  // One draw settles the fate: below 0.3 the column has fallen, below 0.65 it is broken, and
  // otherwise it stands whole.
  const state = random();
  const color = hexScale(MARBLE, between(random, 0.85, 1.1));
  const ry = anyTurn(random);
  if (state < 0.3) {
    const long = between(random, 3, 6);
    // Grows with the shaft, so a long one does not outreach its dark patch by much: a length of 4
    // gets a radius of 1.8.
    paintBlot(pen, x, z, 0.45 * long, 'rgba(8,6,12,0.35)');
    solid.push(drumAt(0.55, 0.62, long, 9, color, x, 0.55, z, { rz: Math.PI / 2, ry }));
    return;
  }
  solid.push(boxAt(1.8, 0.45, 1.8, hexScale(color, 0.8), x, 0.22, z, { ry }));
  const broken = state < 0.65;
  const high = broken ? between(random, 1.5, 4) : between(random, 5, 8);
  solid.push(drumAt(0.55, 0.62, high, 9, color, x, 0.45 + high / 2, z));
  if (broken) {
    // The piece that broke off lies beside the base, 1.5 away along x.
    solid.push(rock(0.55, hexScale(color, 0.85), { x: x + 1.5, y: 0.25, z: z + jitter(random, 0.8), ry, sy: 0.7 }));
    return;
  }
  // The capital overlaps the shaft slightly. At a height of 6 the shaft ends at 6.45, the drum
  // spans 6.43 to 6.77 and the slab begins at 6.75.
  solid.push(
    drumAt(0.85, 0.56, 0.34, 9, hexScale(color, 1.1), x, 0.6 + high, z),
    boxAt(1.7, 0.3, 1.7, hexScale(color, 1.05), x, 0.9 + high, z, { ry }),
  );
}

function obelisk({ solid, glow, vents }: BackdropParts, random: Random): void {
  const [x, z] = ringSpot(random, 15, 30, true);
  const high = between(random, 4, 6.5);
  solid.push(
    boxAt(1.5, 0.4, 1.5, 0x4a4258, x, 0.2, z),
    boxAt(1, high, 1, 0x5a5070, x, high / 2, z),
    coneAt(0.71, 0.9, 4, 0x6a5e84, x, high + 0.45, z, { ry: Math.PI / 4 }),
  );
  // Hovers just above the point: for a height of 5 the pyramid ends at 5.9 and the gem begins at
  // about 6.02.
  glow.push(coloredMesh(gemGeo(0.34), 0xc890ff, { x, y: high + 1.6, z, sy: 1.7 }));
  vents.push([x, z]);
}

function brazier({ solid, glow, vents }: BackdropParts, random: Random): void {
  const [x, z] = ringSpot(random, 12.5, 20);
  solid.push(drumAt(0.12, 0.34, 1.2, 7, 0x3a3644, x, 0.6, z), drumAt(0.55, 0.25, 0.4, 9, 0x4a4658, x, 1.35, z));
  // The flame is a plain unlit cone whose foot, at about 1.5, dips just below the bowl's rim at
  // 1.55.
  glow.push(coneAt(0.36, 0.95, 7, 0xd0a0ff, x, 1.98, z));
  vents.push([x, z]);
}

function* build(parts: BackdropParts, random: Random, pen: Pen, glow: Pen | null): Generator<void> {
  const light = glow ?? pen;
  flagstones(pen);
  runeCircle(light, [10.8, 11.8, 6], [0.24, 0.12, 0.1], VIOLET);
  star(light);
  runeCracks(random, [pen, light], 10, [3, 7], 'rgba(10,6,16,0.85)', 'rgba(190,120,255,0.7)');
  yield;
  for (let i = 0; i < 22; i++) column(parts, random, pen);
  yield;
  for (let i = 0; i < 6; i++) obelisk(parts, random);
  yield;
  for (let i = 0; i < 14; i++) {
    const [x, z] = ringSpot(random, 12, 34);
    for (let k = 0; k < 4; k++) {
      const high = between(random, 0.6, 2);
      const at = {
        x: x + jitter(random, 0.5),
        z: z + jitter(random, 0.5),
        rx: jitter(random, 0.5),
        rz: jitter(random, 0.5),
      };
      // The crystals of a cluster lean from their feet, so a strong tilt does not lift them off
      // the ground.
      parts.glow.push(leaning(conePrim(0.24, high, 5), high, pickOne(random, CRYSTALS), at));
    }
  }
  yield;
  for (let i = 0; i < 8; i++) brazier(parts, random);
  yield;
  for (let i = 0; i < 10; i++) {
    const [x, z] = ringSpot(random, 10, 28, true);
    const r = between(random, 0.4, 1);
    // The stone hangs below the gem with a small gap: for r = 1 the gem ends at -1.8 and the stone
    // starts no higher than -1.97. Joined, the two float and turn together.
    const geo = joinParts([
      coloredMesh(gemGeo(r), 0xb880ff, { sy: 1.8 }),
      rock(0.55 * r, 0x4a4258, { y: -2.3 * r, sy: 0.6 }),
    ]);
    const drift = { speed: between(random, 0.4, 1), phase: anyTurn(random), spin: 0.6 * random() };
    parts.float.push({ geo, x, y: between(random, 3, 9), z, ...drift });
  }
}

export const VIOLET_SANCTUM: BackdropTheme = {
  sky: 0x120c1a,
  fog: [24, 90],
  hemi: [0xb8a0d8, 0x100c16, 1.15],
  sun: [0xe0c8ff, 1.3],
  ground: '#2e2a36',
  spots: ['rgba(14,10,20,0.45)', 'rgba(110,80,150,0.18)', 'rgba(58,52,66,0.35)'],
  arena: 'rgba(48,42,58,0.7)',
  glow: true,
  build,
  ambient: (fx, x, z, random) =>
    fx.sparkle(x + jitter(random, 1), z + jitter(random, 1), pickOne(random, LIGHTS), 3, 2),
};
