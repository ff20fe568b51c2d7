/*
 * Builds a throne hall along x, with the throne at the -x end and stained windows down both sides.
 * The floor is painted first, followed by columns and ribs, the two side walls, and the throne
 * with its guardians. COLUMNS sets the rhythm for columns, ribs, banners and windows, so a change
 * there moves them all, while the long beams and walls have fixed lengths. Opaque shapes go into
 * solid, lit ones into glow and light shafts into veil, and the generator yields between the
 * groups.
 */
import { TorusGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { archRing } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import { boxPrim, coloredMesh, hexLighten, hexMix, hexScale, placeParts, SIDES } from '../../../art/models/kit';
import { cssColor } from '../../../core/color';
import { crestPart, GOLD, hangingBanner, type KeepBuild, MARBLE } from './keepkit';
import { brazierPart } from './keepprops';
import { between, fillPolygon, paintBlot, paintRing, paintSlab, pickOne } from './kit';

/** The throne hall: columns under high ribs, and light that falls through coloured glass. */

const { CLOTH, MARBLE: POLISHED, STONE } = DETAIL_MAT;
/**
 * Seven places from -34 to 11, 7.5 apart. The 3.75 used further down is half that distance.
 */
const COLUMNS = Array.from({ length: 7 }, (_, i) => -34 + 7.5 * i);
const CARPET_END = -36;

function floor({ pen, light, random, stone, colors }: KeepBuild): void {
  for (let x = -70, column = 0; x < 72; x += 3, column++) {
    for (let z = -22, row = 0; z < 22; z += 3, row++) {
      const dim = (column + row) % 2 === 0;
      const color = dim ? hexScale(stone, between(random, 0.62, 0.68)) : hexLighten(stone, between(random, 0.04, 0.1));
      // The last row starts at 20 and is cut to a depth of 2, so the floor ends at the wall line
      // of 22.
      paintSlab(pen, x, z, 3, Math.min(3, 22 - z), cssColor(color));
    }
  }
  const strip = (half: number, color: string): void =>
    fillPolygon(pen, [[CARPET_END, -half], [72, -half], [72, half], [CARPET_END, half]], color); // biome-ignore format: corners
  strip(2.7, cssColor(GOLD));
  // Painted over the wider gold strip, this leaves a gold hem of 0.3 along both sides.
  strip(2.4, cssColor(hexScale(colors.ban, 0.8)));
  for (let x = CARPET_END + 3; x < 72; x += 6) paintBlot(pen, x, 0, 0.7, cssColor(GOLD));
  // The rings are centred at x -30, the spot before the throne that is also the first vent.
  if (light) for (const r of [6.5, 7.4]) paintRing(light, r, 0.16, cssColor(colors.crystal), -30, 0);
}

function columns(keep: KeepBuild): void {
  const { solid, stone } = keep;
  const polished = { m: POLISHED };
  for (const x of COLUMNS) {
    for (const side of SIDES) {
      const z = 13.5 * side;
      solid.push(
        boxAt(2.6, 0.8, 2.6, hexScale(MARBLE, 0.8), x, 0.4, z, polished),
        drumAt(0.82, 0.95, 17.6, 12, MARBLE, x, 9.6, z, polished),
        drumAt(1.3, 0.82, 0.8, 12, hexScale(MARBLE, 1.05), x, 18.6, z, polished),
      );
      for (const y of [1.3, 6, 17.6]) solid.push(drumAt(1.02, 1.02, 0.3, 12, GOLD, x, y, z));
      brazierPart(keep, x, 10.8 * side, 0.8);
    }
    // A rib's radius of 13.5 equals the columns' distance from the middle, and it springs at 19,
    // where the capitals end. Change these together or the ribs miss their columns.
    solid.push(archRing(13.5, 0.42, hexScale(stone, 0.9), { x, y: 19 }, 18));
  }
  for (const side of SIDES) {
    solid.push(boxAt(47, 1.1, 1.5, hexScale(stone, 0.85), -11.5, 19.4, 13.5 * side, { m: STONE }));
    // The first column has none before it and is skipped; the others hang a banner halfway back to
    // their neighbour, so six a side.
    for (const x of COLUMNS.slice(1)) hangingBanner(keep, [x - 3.75, 17.6, 13.5 * side], 6.5, 0, 2);
  }
}

/** Each window throws a shaft of light into the hall. */
function sideWall({ solid, glow, veil, random, stone, colors }: KeepBuild, side: 1 | -1): void {
  const z = 22 * side;
  const glass = [
    colors.crystal,
    hexMix(colors.crystal, colors.ban, 0.5),
    hexMix(colors.ban, 0x5a8aff, 0.6),
    0x5a8aff,
    0x8ac0ff,
    0xe06040,
  ];
  solid.push(
    boxAt(56, 29, 1.4, hexScale(stone, 0.62), -16, 14.5, z + 0.7 * side, { m: STONE }),
    boxAt(56, 2.2, 2, hexScale(stone, 0.5), -16, 1.1, z, { m: STONE }),
    boxAt(56, 0.6, 1.8, hexScale(stone, 0.8), -16, 21.5, z, { m: STONE }),
  );
  for (const x of COLUMNS) {
    const at = x + 3.75;
    // Slightly inside the wall line, toward the hall, whichever side is built.
    const face = z - 0.06 * side;
    solid.push(
      boxAt(3.6, 13.4, 0.4, hexScale(stone, 0.8), at, 11.6, z, { m: STONE }),
      archRing(1.7, 0.3, hexScale(stone, 0.9), { x: at, y: 18.2, z, ry: Math.PI / 2 }, 10),
    );
    // Six rows of two panes, each with its own random glass. A pane is 1.9 high on a step of 2.05,
    // and the 0.15 left between them shows the stone behind.
    for (let row = 0; row < 6; row++)
      for (const dx of [-0.75, 0.75])
        glow.push(boxAt(1.35, 1.9, 0.3, pickOne(random, glass), at + dx, 6.4 + 2.05 * row, face - 0.1 * side));
    // The slab is moved so that one end lies at its origin; the tilt then turns it about the
    // window. Its length of 26 times the sine of 0.68 is about 16.3, so from a height of 16.5 it
    // ends just above the floor.
    const shaft = boxPrim(2.8, 0.05, 26).translate(0, 0, 13);
    veil.push(coloredMesh(shaft, 0xffffff, { x: at, y: 16.5, z: face, rx: 0.68, ry: side > 0 ? Math.PI : 0 }));
  }
}

/** With a greatsword before it and a light in its eyes. */
function guardian({ solid, glow, stone, colors }: KeepBuild, side: 1 | -1): void {
  const grey = hexScale(stone, 0.72);
  const parts = [
    boxAt(3.4, 1.4, 3.4, hexScale(stone, 0.55), 0, 0.7, 0, { m: STONE }),
    boxAt(0.9, 3, 0.9, grey, 0, 2.8, -0.6),
    boxAt(0.9, 3, 0.9, grey, 0, 2.8, 0.6),
    drumAt(1.35, 1, 3, 8, grey, 0, 5.7, 0),
    boxAt(1.3, 0.9, 3.6, hexScale(grey, 1.15), 0, 7.1, 0),
    ballAt(0.7, grey, 0, 8.3, 0),
    coneAt(0.75, 1, 8, hexScale(grey, 1.2), 0, 9, 0),
    boxAt(0.22, 5.6, 0.6, 0xc8ccd6, 1.5, 4.2, 0),
    boxAt(0.3, 0.3, 2, GOLD, 1.5, 7, 0),
    drumAt(0.14, 0.14, 1.2, 6, 0x4a2a18, 1.5, 7.7, 0),
    ...SIDES.map((hand) => boxAt(1.6, 0.6, 0.6, grey, 0.9, 7.1, 0.9 * hand, { ry: 0.55 * hand })),
  ];
  const place = { x: -37, z: 9.5 * side };
  solid.push(...placeParts(parts, place));
  // The eyes go into another list than the body, so they are placed by hand from the same spot.
  // This holds while the guardian is moved without a turn. At 0.62 they break through the front of
  // the head, whose radius is 0.7.
  for (const eye of [-0.26, 0.26]) glow.push(ballAt(0.14, colors.crystal, place.x + 0.62, 8.35, place.z + eye));
}

function throne(keep: KeepBuild): void {
  const { solid, glow, stone, colors } = keep;
  solid.push(boxAt(1.6, 32, 46, hexScale(stone, 0.6), -44.8, 16, 0, { m: STONE }));
  // Five steps of 0.35, each smaller than the one below and set 0.4 further back. The top ends
  // near 1.75, and the throne's heights are counted from there.
  for (let i = 0; i < 5; i++)
    solid.push(
      boxAt(12 - 1.5 * i, 0.35, 15 - 1.7 * i, hexScale(MARBLE, 0.9 + 0.03 * i), -38.4 - 0.4 * i, 0.17 + 0.35 * i, 0, {
        m: POLISHED,
      }),
    );
  solid.push(
    boxAt(6.2, 0.06, 2.6, hexScale(colors.ban, 0.9), -37.4, 1.8, 0, { m: CLOTH }),
    boxAt(2, 1.2, 2.6, GOLD, -37.6, 2.4, 0),
    boxAt(1.7, 0.3, 2.1, colors.ban, -37.4, 3.1, 0, { m: CLOTH }),
    boxAt(0.5, 5.4, 2.8, hexScale(GOLD, 0.9), -38.7, 4.6, 0),
    boxAt(0.12, 4, 1.9, colors.ban, -38.4, 4.8, 0, { m: CLOTH }),
    ...SIDES.map((side) => boxAt(1.9, 0.4, 0.4, GOLD, -37.6, 3.9, 1.2 * side)),
    ...[-1, 0, 1].map((at) => coneAt(0.36, at ? 1.3 : 2, 4, GOLD, -38.7, at ? 7.8 : 8.1, at)),
    drumAt(5, 5, 0.6, 28, hexScale(stone, 0.8), -43.8, 17, 0, { rz: Math.PI / 2, m: STONE }),
  );
  const ring = new TorusGeometry(4.6, 0.18, 6, 36).rotateY(Math.PI / 2);
  // Disc, glowing ring and crest lie one before the other: the disc's face is at -43.5, the ring
  // at -43.3 and the crest at -43.2. Closer together, they would sink into each other.
  glow.push(coloredMesh(ring, colors.crystal, { x: -43.3, y: 17 }));
  crestPart(keep, [-43.2, 17, 0], 3.2);
  for (const side of SIDES) {
    guardian(keep, side);
    hangingBanner(keep, [-43.8, 24, 9.5 * side], 12, 0, 3);
  }
}

export function* buildHallZone(keep: KeepBuild): Generator<void> {
  floor(keep);
  yield;
  columns(keep);
  for (const side of SIDES) {
    yield;
    sideWall(keep, side);
  }
  yield;
  throne(keep);
  // Ground points, one before the throne and two on either side of the carpet.
  keep.vents.push([-30, 0], [-10, 6], [-10, -6]);
}
