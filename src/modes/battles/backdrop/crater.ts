/*
 * Builds a lava crater: glowing cracks, pools and a river, basalt columns, a ring of peaks, a
 * skeleton and a heap of gold. Flat light and dark are painted with two pens, while geometry goes
 * into the `solid` and `glow` lists and the lava spots also into `vents`. `build` yields between
 * its stages and hands one random source through them in turn, so their order is part of the look
 * for a given seed. Larger props are modelled around the origin and then moved as a group.
 */
import { TorusGeometry } from 'three';
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { coloredMesh, hexScale, type Parts, placeParts } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  axisPoint,
  type BackdropParts,
  type BackdropTheme,
  between,
  countOf,
  gemGeo,
  groundDisc,
  jitter,
  paintGlow,
  paintStroke,
  pathStrip,
  randomWalk,
  ringSpot,
  rock,
  wavyRow,
} from './kit';

/** Wyrm Crater: lava between black rocks, an old dragon's bones and a young one's gold. */

const BASALT = 0x3a302c;
const BONE = 0xe6dcc4;
const GOLD = 0xd8a828;
/**
 * Gems take these in turn by index, so their number must match the `i % 3` in `hoard`.
 */
const GEMS = [0xff4a5a, 0x5ae0ff, 0x6aff8a] as const;

function cracks(random: Random, pen: Pen, glow: Pen): void {
  for (let i = 0; i < 17; i++) {
    // One path serves both strokes. The dark one goes first, because both pens may be the same and
    // the thin bright line must end up on top.
    const way = randomWalk(random, ...ringSpot(random, 4, 40), countOf(random, 6, 12), between(random, 1.5, 3.5));
    paintStroke(pen, way, 0.5, 'rgba(10,6,4,0.8)');
    paintStroke(glow, way, between(random, 0.16, 0.32), 'rgba(255,110,30,0.8)');
  }
}

function lavaPool({ solid, glow, vents }: BackdropParts, random: Random, light: Pen): void {
  const [x, z] = ringSpot(random, 14, 28);
  const radius = between(random, 1.8, 4.5);
  const sz = between(random, 0.7, 1.1);
  paintGlow(light, x, z, 2 * radius, [0, 'rgba(255,100,30,0.6)'], [1, 'rgba(255,60,10,0)']);
  // The bright core lies 0.02 above the wider disc; at equal height the two would flicker through
  // each other. Both share `sz`, so they stay the same oval.
  glow.push(
    coloredMesh(groundDisc(radius), 0xff5a10, { x, y: 0.05, z, sz }),
    coloredMesh(groundDisc(0.55 * radius, 16), 0xffb030, { x, y: 0.07, z, sz }),
  );
  for (let k = 0; k < 7; k++) {
    // The random part is at most 0.4 of a step, so the seven stones keep their order around the
    // rim and can't land on one spot.
    const angle = (2 * Math.PI * (k + 0.4 * random())) / 7;
    const r = between(random, 0.4, 0.9);
    // The z offset is scaled by `sz` as the pool is, which keeps the stones along the edge of the
    // oval.
    const at = { x: x + (radius + 0.3) * Math.cos(angle), z: z + (radius + 0.3) * sz * Math.sin(angle) };
    solid.push(rock(r, BASALT, { ...at, y: 0.15 * r, ry: anyTurn(random), sy: 0.6 }));
  }
  vents.push([x, z]);
}

function lavaRiver({ glow, vents }: BackdropParts, random: Random, pen: Pen, light: Pen): void {
  // The painted bed, its light and both lava strips follow this one row, so they can't drift
  // apart. Every third point of it, from the first on, becomes a vent.
  const row = wavyRow(random, 21, 3);
  paintStroke(light, row, 6, 'rgba(255,90,20,0.55)');
  paintStroke(pen, row, 4.2, 'rgba(10,6,4,0.9)');
  pathStrip(glow, row, 2.4, 0xff6a1a, 0.05);
  pathStrip(glow, row, 1.1, 0xffc040, 0.07);
  vents.push(...row.filter((_, i) => i % 3 === 0));
}

function craterRim(solid: Parts, random: Random): void {
  const peak = (angle: number, out: number, r: number, high: number, color: number): void => {
    const turn = { ry: anyTurn(random) };
    // A cone centred at half its height would just touch the ground; 0.4 lower hides its base.
    solid.push(coneAt(r, high, 5, color, out * Math.cos(angle), high / 2 - 0.4, out * Math.sin(angle), turn));
  };
  // Forty peaks at even angles stand about 5.5 apart at a distance of 35 and are 6 to 12 wide, so
  // they close into a wall. The taller, darker ones behind are scattered freely.
  for (let i = 0; i < 40; i++) {
    const color = hexScale(0x33282a, between(random, 0.8, 1.25));
    peak((2 * Math.PI * i) / 40, between(random, 32, 38), between(random, 3, 6), between(random, 9, 21), color);
  }
  for (let i = 0; i < 18; i++)
    peak(anyTurn(random), between(random, 41, 47), between(random, 5, 8), between(random, 16, 30), 0x261c18);
}

function basalt(solid: Parts, random: Random): void {
  const [x, z] = ringSpot(random, 13, 27, true);
  // `n` is drawn once in the loop's head. In the condition it would be drawn again for each
  // column.
  for (let n = countOf(random, 4, 9), i = 0; i < n; i++) {
    const high = between(random, 0.8, 4.3);
    // Columns stand in the honeycomb in which they cooled.
    const angle = (i * Math.PI) / 3;
    // The first column is the centre, the next six surround it at distance 1, and later ones go
    // out to 1.75 in the same six directions: 7 points the way of 1.
    const out = i === 0 ? 0 : i < 7 ? 1 : 1.75;
    const color = hexScale(BASALT, between(random, 0.85, 1.35));
    // A six-sided drum of radius 0.56 is about 0.97 across its flats, so neighbours at distance 1
    // nearly touch.
    solid.push(drumAt(0.56, 0.58, high, 6, color, x + out * Math.cos(angle), high / 2, z + out * Math.sin(angle)));
  }
}

function dragonBones(solid: Parts, random: Random): void {
  const [x, z] = axisPoint(13, 13);
  // The skeleton lies along x with its skull at the positive end, and is moved and turned as a
  // whole at the end.
  const bones: Parts = [drumAt(0.14, 0.26, 9, 7, BONE, 0, 0.5, 0, { rz: Math.PI / 2 })];
  for (let i = 0; i < 6; i++) {
    // The ribs swell and shrink along the spine: about 1.09 for the first, 1.53 for the third,
    // 1.01 for the last.
    const size = 1.6 - 0.22 * Math.abs(i - 2.3);
    // Half a ring made in the xy plane, turned to arch across the spine instead of along it.
    const rib = new TorusGeometry(size, 0.11, 6, 12, Math.PI).rotateY(Math.PI / 2);
    bones.push(coloredMesh(rib, BONE, { x: 2.9 - 1.15 * i, y: 0.1, rz: 0.12 }));
  }
  bones.push(
    boxAt(1.5, 0.75, 1, BONE, 5.3, 0.75, 0, { rz: -0.1 }),
    boxAt(1.3, 0.42, 0.62, BONE, 6.5, 0.52, 0, { rz: -0.1 }),
    boxAt(1.9, 0.16, 0.7, hexScale(BONE, 0.85), 6, 0.14, 0),
  );
  for (const side of [-1, 1]) {
    bones.push(
      ballAt(0.2, 0x1c1410, 5.75, 0.92, 0.42 * side),
      coneAt(0.16, 1.5, 6, hexScale(BONE, 0.8), 4.4, 1.35, 0.42 * side, { rz: 1, rx: 0.3 * side }),
    );
    // Half a turn about x points the teeth down.
    for (let i = 0; i < 4; i++)
      bones.push(coneAt(0.06, 0.3, 4, BONE, 6.2 + 0.25 * i, 0.3, 0.26 * side, { rx: Math.PI }));
  }
  solid.push(...placeParts(bones, { x, z, ry: between(random, 0.4, 1) }));
}

function hoard({ solid, glow }: BackdropParts, random: Random): void {
  const [x, z] = axisPoint(12, -11);
  solid.push(
    coneAt(2.4, 1.3, 14, GOLD, x, 0.65, z),
    coneAt(1.5, 1, 12, hexScale(GOLD, 1.15), x + 0.9, 0.45, z + 0.9),
    ...placeParts(
      [
        boxAt(1.3, 0.6, 0.8, 0x6a4020, 0, 0.3, 0),
        boxAt(1.34, 0.1, 0.84, GOLD, 0, 0.5, 0),
        boxAt(1.1, 0.1, 0.6, GOLD, 0, 0.62, 0),
        drumAt(0.42, 0.42, 1.3, 10, 0x7a4c26, 0, 0.86, -0.52, { rz: Math.PI / 2 }),
      ],
      { x: x - 2.6, z: z + 1.1, ry: 0.7 },
    ),
  );
  for (let i = 0; i < 30; i++) {
    const angle = anyTurn(random);
    const out = between(random, 2, 4.2);
    const flat = { rx: jitter(random, 0.3) };
    solid.push(drumAt(0.16, 0.16, 0.05, 8, 0xf0c040, x + out * Math.cos(angle), 0.05, z + out * Math.sin(angle), flat));
  }
  for (let i = 0; i < 7; i++) {
    const angle = anyTurn(random);
    const out = between(random, 0.4, 2.2);
    // The height falls with the distance much as the heap's slope does, so gems rest near its
    // surface: 1.15 at 0.4 from the middle, 0.25 at 2.2.
    const at = { x: x + out * Math.cos(angle), y: 1.35 - 0.5 * out, z: z + out * Math.sin(angle) };
    glow.push(coloredMesh(gemGeo(0.18), GEMS[i % 3] as number, { ...at, ry: anyTurn(random) }));
  }
}

function* build(parts: BackdropParts, random: Random, pen: Pen, glow: Pen | null): Generator<void> {
  const { solid } = parts;
  // Without a glow pen the light is painted into the ground picture itself.
  const light = glow ?? pen;
  cracks(random, pen, light);
  yield;
  for (let i = 0; i < 6; i++) lavaPool(parts, random, light);
  yield;
  lavaRiver(parts, random, pen, light);
  yield;
  craterRim(solid, random);
  yield;
  for (let i = 0; i < 7; i++) basalt(solid, random);
  yield;
  dragonBones(solid, random);
  yield;
  hoard(parts, random);
}

export const WYRM_CRATER: BackdropTheme = {
  sky: 0x3c2420,
  fog: [30, 105],
  hemi: [0xff9a6a, 0x2a1210, 1.1],
  sun: [0xffa868, 1.7],
  ground: '#2b2422',
  spots: ['rgba(10,8,8,0.35)', 'rgba(90,80,75,0.3)', 'rgba(60,40,30,0.3)'],
  arena: 'rgba(70,52,44,0.6)',
  glow: true,
  build,
  ambient(fx, x, z, random) {
    if (random() < 0.55) fx.sparkle(x, z, 0xff8a30, 3, 1.5);
    else fx.burst(x + jitter(random, 0.75), z + jitter(random, 0.75), 0xff6a20, 4, 2, 0.12, 0.1);
  },
};
