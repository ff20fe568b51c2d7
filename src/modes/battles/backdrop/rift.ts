/*
 * Builds a torn land as a backdrop: a dark chasm behind the arena with sheets of light above it,
 * rune rings, shards, ruined columns and floating rocks. Ground marks go to two pens, one for
 * colour and one for light, and the colour pen serves for both when there is no glow pen. The
 * chasm's course comes first, because the cracks painted afterwards start from its points. All
 * painting is done before the first pause; the later steps just add parts. Points along the chasm
 * also become the vents for sparkles and lightning.
 */
import { lightning } from '../../../art/combat/beams';
import type { Pen } from '../../../art/drawing/paint';
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { boxPrim, coloredMesh, conePrim, hexScale, joinParts, type Parts, type Spot } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  type BackdropParts,
  type BackdropTheme,
  between,
  countOf,
  eachLeg,
  gemGeo,
  jitter,
  offView,
  paintRing,
  paintStroke,
  pathStrip,
  pickOne,
  randomWalk,
  ringSpot,
  rock,
  wavyRow,
} from './kit';

/** The World Rift: a tear across the land with light standing in it, and rocks that have forgotten to fall. */

const PILLAR = 0x6a6080;
const SHARD = 0x3a3050;
const VIOLET = 'rgba(180,110,255,0.9)';

const onRing = (radius: number, angle: number): Spot => [radius * Math.cos(angle), radius * Math.sin(angle)];

/** Two rings around the arena and one within, drawn in light. */
export function runeCircle(pen: Pen, radii: readonly number[], widths: readonly number[], color: string): void {
  radii.forEach((radius, i) => {
    paintRing(pen, radius, widths[i] ?? 0.12, color);
  });
}

function runes(random: Random, light: Pen): void {
  runeCircle(light, [10.6, 11.6, 4.2], [0.22, 0.14, 0.12], VIOLET);
  for (let i = 0; i < 28; i++) {
    const angle = (2 * Math.PI * i) / 28;
    // The stroke runs outward and then back to 11.1 with a small step aside. Divided by 11, the
    // 0.25 becomes an angle worth about 0.25 metres at this radius, to the left or right by
    // chance.
    const hook = onRing(11.1, angle + (random() < 0.5 ? -0.25 : 0.25) / 11);
    // From 10.8 to 11.4 the mark fits between the rings at 10.6 and 11.6 without touching either.
    paintStroke(light, [onRing(10.8, angle), onRing(11.4, angle), hook], 0.1, 'rgba(200,150,255,0.85)');
  }
}

/** Only the edges of the rift shine. */
function rift({ solid, veil, vents }: BackdropParts, random: Random, pen: Pen, light: Pen): Spot[] {
  const row = wavyRow(random, 18, 2.5);
  paintStroke(light, row, 6.5, 'rgba(190,100,255,0.85)');
  // Black over the wider violet line puts out its middle and leaves a band of about 1.05 on either
  // side. The order matters: the other way round, the whole chasm would shine.
  paintStroke(light, row, 4.4, '#000');
  // A little wider than the solid strip that is laid above it, so dark ground shows along the
  // strip's edges.
  paintStroke(pen, row, 4.6, '#05030a');
  pathStrip(solid, row, 4.2, 0x050308, 0.03);
  eachLeg(row, ([x0, z0], [x1, z1], length, ry) => {
    // The three sheets all start at the ground, so they overlap: three deep up to 5, two up to 10
    // and one up to 17. The light thins toward the top that way.
    for (const [high, y] of [[5, 2.5], [10, 5], [17, 8.5]] as const) // biome-ignore format: heights of the sheets
      veil.push(coloredMesh(boxPrim(0.02, high, length), 0xffffff, { x: (x0 + x1) / 2, y, z: (z0 + z1) / 2, ry }));
  });
  // Every second point, which makes 12 vents out of the 23 points of the row.
  vents.push(...row.filter((_, i) => i % 2 === 0));
  return row;
}

function shards({ solid, glow }: BackdropParts, random: Random): void {
  for (let i = 0; i < 20; i++) {
    const [x, z] = ringSpot(random, 13, 32, true);
    const high = between(random, 2, 7);
    const wide = between(random, 0.35, 0.75);
    // True for 0, 7 and 14, so three of the twenty shards are lit. They go to the glow list, since
    // the solid list would shade them.
    const lit = i % 7 === 0;
    const color = lit ? 0x7a40c0 : hexScale(SHARD, between(random, 0.8, 1.4));
    const lean = { ry: anyTurn(random), rx: jitter(random, 0.3), rz: jitter(random, 0.3) };
    // With radius 1, sy is half the height. A shard of 4 is centred at 1.4 and reaches from -0.6
    // to 3.4 before it leans, so its lower point is hidden.
    const shard = coloredMesh(gemGeo(1), color, { x, y: 0.35 * high, z, sx: wide, sy: high / 2, sz: wide, ...lean });
    (lit ? glow : solid).push(shard);
  }
}

function colonnade(solid: Parts, random: Random): void {
  for (let k = 0; k < 12; k++) {
    const angle = (k / 12) * 2 * Math.PI + 0.15;
    // Skips the places toward the camera, where columns would stand before the battle.
    if (offView(angle) < 0.6) continue;
    const [x, z] = onRing(13.5, angle);
    solid.push(boxAt(1.9, 0.5, 1.9, hexScale(PILLAR, 0.8), x, 0.25, z, { ry: -angle }));
    // The base stays where it was and the shaft lies on its side two metres farther out, so the
    // spot reads as a fallen column.
    if (random() < 0.25) {
      const [fx, fz] = onRing(15.5, angle);
      solid.push(drumAt(0.58, 0.66, 4.2, 9, PILLAR, fx, 0.6, fz, { rz: Math.PI / 2, ry: angle + jitter(random, 0.8) }));
      continue;
    }
    const high = between(random, 1.2, 6.2);
    solid.push(drumAt(0.58, 0.66, high, 9, PILLAR, x, 0.5 + high / 2, z));
    // Tall shafts count as whole and carry a capital; shorter ones end in a rough stone as if
    // broken. For a height of 5 the shaft ends at 5.5, the drum spans 5.475 to 5.825 and the slab
    // starts at 5.82, so no gap shows.
    if (high > 4.6) {
      solid.push(
        drumAt(0.9, 0.6, 0.35, 9, hexScale(PILLAR, 1.15), x, 0.65 + high, z),
        boxAt(1.8, 0.32, 1.8, hexScale(PILLAR, 1.1), x, 0.98 + high, z, { ry: -angle }),
      );
    } else solid.push(rock(0.62, hexScale(PILLAR, 0.85), { x, y: 0.5 + high, z, sy: 0.5, ry: anyTurn(random) }));
  }
}

function floatingRocks({ float }: BackdropParts, random: Random): void {
  for (let i = 0; i < 12; i++) {
    const [x, z] = ringSpot(random, 10, 32, true);
    const r = between(random, 0.6, 2.2);
    const color = hexScale(0x54487a, between(random, 0.7, 1.1));
    // Built around its own origin and joined into one geometry, so the flat top and the hanging
    // cone bob and turn as one; the place is handed over separately.
    const geo = joinParts([
      rock(r, color, { sy: 0.5 }),
      coloredMesh(conePrim(0.75 * r, 1.5 * r, 6), hexScale(color, 0.75), { y: -0.85 * r, rx: Math.PI }),
    ]);
    // Different phases and speeds keep the rocks from moving in step. At most 0.2 radians a second
    // makes a full turn last over half a minute.
    const drift = { speed: between(random, 0.5, 1.2), phase: anyTurn(random), spin: 0.2 * random() };
    float.push({ geo, x, y: between(random, 3, 10), z, ...drift });
  }
}

function* build(parts: BackdropParts, random: Random, pen: Pen, glow: Pen | null): Generator<void> {
  const light = glow ?? pen;
  runes(random, light);
  const row = rift(parts, random, pen, light);
  for (let i = 0; i < 18; i++) {
    const way = randomWalk(random, ...pickOne(random, row), countOf(random, 5, 10), between(random, 1.5, 3));
    // The dark crack comes first and the thin light runs along its middle; with a single pen the
    // reverse order would bury the light.
    paintStroke(pen, way, 0.4, 'rgba(5,3,10,0.85)');
    paintStroke(light, way, 0.14, 'rgba(120,220,255,0.75)');
  }
  yield;
  shards(parts, random);
  yield;
  colonnade(parts.solid, random);
  yield;
  floatingRocks(parts, random);
}

export const WORLD_RIFT: BackdropTheme = {
  sky: 0x170e26,
  fog: [26, 95],
  hemi: [0xa088ff, 0x140a20, 1.25],
  sun: [0xc8a8ff, 1.5],
  ground: '#2c2540',
  spots: ['rgba(14,10,22,0.4)', 'rgba(120,90,170,0.18)', 'rgba(60,50,90,0.3)'],
  arena: 'rgba(54,44,76,0.6)',
  glow: true,
  build,
  ambient(fx, x, z, random) {
    if (random() < 0.08) {
      const angle = anyTurn(random);
      // The square root spreads the strikes evenly over a disc of 6 metres instead of crowding
      // them at the vent.
      const far = 6 * Math.sqrt(random());
      lightning(fx, x, z, x + far * Math.cos(angle), z + far * Math.sin(angle), between(random, 1.5, 4.5));
      return;
    }
    const color = random() < 0.5 ? 0xb880ff : 0x80d8ff;
    fx.sparkle(x + jitter(random, 1.5), z + jitter(random, 1.5), color, 3, 2);
  },
};
