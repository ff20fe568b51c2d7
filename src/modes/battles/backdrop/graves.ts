/*
 * Builds a graveyard: a rune circle with cracks running from it, leaning stones, dead trees, bone
 * piles and drifting skulls. Flat marks are painted, standing things go into `solid`, flames into
 * `glow`, and skulls into `float` together with their motion. `build` draws from one random source
 * in a fixed order and yields between groups, so moving a step changes the later ones for the same
 * seed.
 */
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import {
  coloredMesh,
  cylinderPrim,
  eyePair,
  hexScale,
  joinParts,
  type Parts,
  placeParts,
  spherePrim,
} from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  type BackdropParts,
  type BackdropTheme,
  between,
  countOf,
  jitter,
  paintBlot,
  paintStroke,
  pickOne,
  randomWalk,
  ringSpot,
} from './kit';
import { deadTree } from './mire';
import { runeCircle } from './rift';

/** Realm of Death: leaning stones, bones with a candle on them, and skulls that watch. */

const STONES = [0x6a6e68, 0x5a5e5a, 0x7a7c74] as const;
const BONE = 0xd8d2bc;
const FLAME = 0x7dff9a;
const LIGHTS = [0x7dff9a, 0xb8ffd0, 0x9a80ff] as const;

/** Cracks run outward from the circle, dark with light in them. */
export function runeCracks(
  random: Random,
  [pen, light]: readonly [Pen, Pen],
  count: number,
  steps: readonly [number, number],
  dark: string,
  lit: string,
): void {
  // The paths start 11.8 from the centre, the second radius that `build` gives to `runeCircle`;
  // change them together. The wide dark stroke comes before the thin lit one, which would
  // otherwise vanish if both pens are the same.
  for (let i = 0; i < count; i++) {
    const angle = anyTurn(random);
    const from = [11.8 * Math.cos(angle), 11.8 * Math.sin(angle)] as const;
    const way = randomWalk(random, ...from, countOf(random, ...steps), 1.6);
    paintStroke(pen, way, 0.35, dark);
    paintStroke(light, way, 0.12, lit);
  }
}

function gravestone(solid: Parts, random: Random, pen: Pen): void {
  const [x, z] = ringSpot(random, 13, 34, true);
  const high = between(random, 0.9, 1.7);
  const color = pickOne(random, STONES);
  // Modelled upright at the origin. The slab ends 0.45 below the top and a disc of radius 0.45
  // rounds it off, so a stone of height 1.5 has a slab of 1.05. The cross is 0.24 deep against
  // 0.22 and so stands out on both faces.
  const stone: Parts = [
    boxAt(0.9, high - 0.45, 0.22, color, 0, (high - 0.45) / 2, 0),
    coloredMesh(cylinderPrim(0.45, 0.45, 0.22, 12).rotateX(Math.PI / 2), color, { y: high - 0.45 }),
    boxAt(1.2, 0.16, 0.5, hexScale(color, 0.75), 0, 0.08, 0),
    boxAt(0.08, 0.44, 0.24, hexScale(color, 0.6), 0, 0.62 * high, 0),
    boxAt(0.3, 0.08, 0.24, hexScale(color, 0.6), 0, 0.7 * high, 0),
  ];
  const lean = { rx: jitter(random, 0.175), rz: jitter(random, 0.175) };
  // Two steps on purpose: the stone first tilts about its foot, then is turned and set in place.
  // The lean thus belongs to the stone and turns with it.
  solid.push(...placeParts(placeParts(stone, lean), { x, z, ry: anyTurn(random) }));
  paintBlot(pen, x + 0.5, z + 0.5, 0.9, 'rgba(10,12,8,0.35)');
}

function bonePile({ solid, glow, vents }: BackdropParts, random: Random, candle: boolean): void {
  const [x, z] = ringSpot(random, 12, 30);
  for (let i = 0; i < 5; i++) {
    // A quarter turn lays the bone flat before it gets a random heading. Each one lies 0.05 higher
    // than the last, from 0.1 up to 0.3.
    const lie = { rz: Math.PI / 2, ry: anyTurn(random) };
    solid.push(
      drumAt(
        0.07,
        0.07,
        between(random, 0.6, 1.1),
        5,
        BONE,
        x + jitter(random, 0.5),
        0.1 + 0.05 * i,
        z + jitter(random, 0.5),
        lie,
      ),
    );
  }
  solid.push(
    ...placeParts([ballAt(0.26, BONE, 0, 0, 0), boxAt(0.26, 0.14, 0.24, BONE, 0.12, -0.2, 0)], {
      x,
      y: 0.42,
      z,
      ry: anyTurn(random),
    }),
  );
  // Piles without a candle end here and add neither a flame nor a vent.
  if (!candle) return;
  const high = between(random, 0.5, 1);
  solid.push(drumAt(0.1, 0.13, high, 7, 0xe8e0c8, x + 0.7, high / 2, z));
  // The flame is 0.34 high, so a centre 0.17 above the candle sets its base on the wick end.
  glow.push(coneAt(0.09, 0.34, 6, FLAME, x + 0.7, high + 0.17, z));
  vents.push([x + 0.7, z]);
}

function floatingSkull({ float }: BackdropParts, random: Random): void {
  const [x, z] = ringSpot(random, 10, 28, true);
  const r = between(random, 0.5, 1.1);
  // Measures are multiples of `r`, so a skull keeps its proportions at any size. It faces positive
  // x.
  const skull = [
    coloredMesh(spherePrim(r, 10, 8), BONE, { sx: 1.05 }),
    boxAt(0.8 * r, 0.5 * r, 1.1 * r, hexScale(BONE, 0.88), 0.35 * r, -0.75 * r, 0),
    boxAt(0.1 * r, 0.3 * r, 0.2 * r, 0x181410, 1.02 * r, -0.2 * r, 0),
    ...eyePair(0.78 * r, 0.1 * r, 0.38 * r, 0.27 * r, 0x101010, 0x60ff90),
  ];
  const drift = { speed: between(random, 0.4, 1), phase: anyTurn(random), spin: 0.3 * random() };
  // The parts are joined into one geometry around the origin, while place, speed, phase and spin
  // travel beside it.
  float.push({ geo: joinParts(skull), x, y: between(random, 3, 9), z, ...drift });
}

function* build(parts: BackdropParts, random: Random, pen: Pen, glow: Pen | null): Generator<void> {
  // Falls back to the ground pen when there is no glow layer.
  const light = glow ?? pen;
  runeCircle(light, [10.8, 11.8, 5], [0.24, 0.12, 0.1], 'rgba(110,255,150,0.85)');
  runeCracks(random, [pen, light], 14, [4, 8], 'rgba(6,10,6,0.85)', 'rgba(120,255,160,0.7)');
  yield;
  for (let i = 0; i < 34; i++) gravestone(parts.solid, random, pen);
  for (let i = 0; i < 8; i++) {
    yield;
    const tree = { high: between(random, 4.5, 7.5), branches: 4, color: 0x1c1a18 };
    deadTree(parts.solid, random, ringSpot(random, 16, 34, true), tree);
  }
  yield;
  // Even indices get a candle, so eight of the sixteen piles are lit.
  for (let i = 0; i < 16; i++) bonePile(parts, random, i % 2 === 0);
  yield;
  for (let i = 0; i < 9; i++) floatingSkull(parts, random);
}

export const REALM_OF_DEATH: BackdropTheme = {
  sky: 0x10140f,
  fog: [24, 90],
  hemi: [0x9ab8a0, 0x0c100c, 1.15],
  sun: [0xc8ffd8, 1.3],
  ground: '#34362f',
  spots: ['rgba(14,16,12,0.45)', 'rgba(90,110,80,0.2)', 'rgba(60,62,54,0.35)'],
  arena: 'rgba(40,44,38,0.65)',
  glow: true,
  build,
  // The spark lands up to a jitter of 1 from the given spot, in one of the three `LIGHTS`.
  ambient: (fx, x, z, random) =>
    fx.sparkle(x + jitter(random, 1), z + jitter(random, 1), pickOne(random, LIGHTS), 3, 2),
};
