/*
 * Builds a palace court that runs along x, with the palace closing it at the -x end. The pens lay
 * paving, lines and rune rings first, and then palace, towers, colonnades and gardens push meshes
 * into the shared KeepBuild. Most pieces are made once for each side of z, with a sign that
 * mirrors them. The generator yields between the larger groups, and the gardens draw from the
 * shared random source, so their loops should keep their order.
 */
import { TorusGeometry } from 'three';
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { archRing } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, hexMix, hexScale, SIDES, type Spot } from '../../../art/models/kit';
import { cssColor } from '../../../core/color';
import {
  BRONZE,
  crestPart,
  HEDGE,
  hangingBanner,
  type KeepBuild,
  LIT_WINDOW,
  MARBLE,
  paving,
  ridgePrism,
  TIMBER,
} from './keepkit';
import { brazierPart, fountainPart, royalStatue } from './keepprops';
import { skyDressing } from './keepsky';
import { crystalCrown, zoneTower } from './keepwalls';
import { anyTurn, jitter, paintRing, paintStroke, pickOne } from './kit';

/** The inner court: a palace front, colonnades, and kings in bronze and marble. */

const { MARBLE: POLISHED, SLATE, STONE, TILE } = DETAIL_MAT;
const FLOWERS = [0xf0a0c0, 0xf4e070, 0xf4f0ea, 0xb890f0] as const;

/** Two rings with ticks between them. */
export function runeRing(pen: Pen, inner: number, outer: number, width: number, color: string, slant = 0): void {
  // The 24 ticks are 15 degrees apart and stop 0.2 short of both rings. Slant is an angle in
  // radians added at the outer end alone: 0.05 at a radius of 13.4 leans a tick by about 0.67.
  paintRing(pen, inner, width, color);
  paintRing(pen, outer, width, color);
  for (let k = 0; k < 24; k++) {
    const angle = (Math.PI * k) / 12;
    const at = (r: number, turn: number): Spot => [r * Math.cos(angle + turn), r * Math.sin(angle + turn)];
    paintStroke(pen, [at(inner + 0.2, 0), at(outer - 0.2, slant)], width, color);
  }
}

function palace(keep: KeepBuild): void {
  const { solid, glow, stone, dark, roof, colors } = keep;
  // The face toward the court: the main block is 16 deep about x -35, so it ends at -27. Details
  // on the facade are measured from here, but the block's own numbers are not, so both must move
  // together.
  const front = -27;
  const window = hexMix(colors.crystal, 0x6aa0ff, 0.5);
  const pale = hexScale(stone, 1.12);
  solid.push(
    boxAt(16, 24, 44, stone, -35, 12, 0, { m: STONE }),
    boxAt(17, 2.4, 45, dark, -35, 1.2, 0, { m: STONE }),
    boxAt(16.6, 0.6, 44.6, pale, -35, 11, 0, { m: STONE }),
    boxAt(17, 0.9, 45, pale, -35, 23.8, 0, { m: STONE }),
    ridgePrism(44, 16, 8, roof, [-35, 24, 0]),
    ridgePrism(3, 13, 7, pale, [front - 1, 24, 0], true, STONE),
  );
  for (let z = -21; z <= 21; z += 2.1) solid.push(boxAt(0.9, 1.2, 1.1, stone, front + 0.1, 24.8, z, { m: STONE }));
  for (const z of [-17, -8, 8, 17]) {
    solid.push(
      boxAt(1.4, 25, 1.6, pale, front + 0.3, 12.5, z, { m: STONE }),
      coneAt(1.2, 3, 4, roof, front + 0.3, 26.5, z, { ry: Math.PI / 4, m: SLATE }),
    );
  }
  // Each window is a thin pane with a four-sided cone, flattened along x, as its pointed top. The
  // cone starts 0.1 below the pane's upper edge, so no slit shows.
  for (const z of [-19.4, -14, -11, 11, 14, 19.4])
    for (const y of [6.4, 16.6])
      glow.push(
        boxAt(0.3, 4, 1.2, window, front + 0.06, y, z),
        coneAt(0.6, 1, 4, window, front + 0.06, y + 2.4, z, { sx: 0.3 }),
      );
  // Eight panes circle the middle one at a radius of 1.9. They reach 2.52, just inside the stone
  // ring, whose inner edge is at 2.65.
  const rose = [0, 1, 2, 3, 4, 5, 6, 7].map((k) => (k * Math.PI) / 4);
  glow.push(drumAt(0.9, 0.9, 0.3, 12, colors.crystal, front + 0.1, 18.5, 0, { rz: Math.PI / 2 }));
  for (const a of rose)
    glow.push(
      drumAt(0.62, 0.62, 0.3, 8, window, front + 0.1, 18.5 + 1.9 * Math.sin(a), 1.9 * Math.cos(a), { rz: Math.PI / 2 }),
    );
  // A torus is made facing z; the quarter turn makes it face the court along x.
  solid.push(coloredMesh(new TorusGeometry(3, 0.35, 6, 24).rotateY(Math.PI / 2), pale, { x: front + 0.15, y: 18.5 }));
  // The portal stands open.
  glow.push(boxAt(0.2, 7.4, 5.2, 0xffb060, front + 0.02, 5, 0));
  // The arch springs at 8.4, the top of the two posts beside the portal.
  solid.push(archRing(3, 0.5, pale, { x: front + 0.3, y: 8.4 }, 12));
  for (const side of SIDES) {
    solid.push(
      boxAt(2.7, 7.2, 0.3, TIMBER, front + 1.4, 4.8, 3 * side, { ry: -0.25 * side }),
      boxAt(0.9, 8.4, 0.9, pale, front + 0.4, 4.2, 3.5 * side, { m: STONE }),
    );
    hangingBanner(keep, [front + 0.7, 15, 5.6 * side], 9, 0, 2);
    solid.push(boxAt(1.8, 1.6, 1.8, dark, front + 8.4, 0.8, 7 * side, { m: STONE }));
    brazierPart(keep, front + 8.4, 7 * side, 1, 1.6);
  }
  crestPart(keep, [front + 0.5, 13.2, 0], 1.7);
  // Each step is 1.1 shallower than the one below, and its centre moves by half its depth, so all
  // backs stay on the facade. Six steps of 0.22 end at 1.32, level with the foot of the portal at
  // 1.3.
  for (let i = 0; i < 6; i++)
    solid.push(boxAt(1.1 * (6 - i), 0.22, 13 - i, MARBLE, front + 0.55 * (6 - i), 0.11 + 0.22 * i, 0, { m: POLISHED }));
}

function greatTower(keep: KeepBuild, side: 1 | -1): void {
  const z = 24.5 * side;
  zoneTower(keep, [-30, z], 4.4, 34);
  // Windows and banner sit just past -30 + 4.4, at x -25.5 and -25.3. They do not follow the tower
  // by themselves if its place or size changes.
  for (const y of [10, 17, 24]) keep.glow.push(boxAt(0.3, 2, 0.9, LIT_WINDOW, -25.5, y, z));
  hangingBanner(keep, [-25.3, 30, z], 11, 0, 2.4);
}

function colonnade({ solid, glow, stone }: KeepBuild, side: 1 | -1): void {
  const z = 19 * side;
  const column = { m: POLISHED };
  // Columns stand 4 apart, and an arch of radius 1.7 is centred 2 further on, so it bridges the
  // gap to the next. The beam at 7.3 rests on the crowns of the arches.
  for (let x = -23; x <= 74; x += 4) {
    solid.push(
      boxAt(1.1, 0.4, 1.1, MARBLE, x, 0.2, z, column),
      drumAt(0.36, 0.44, 4.9, 9, MARBLE, x, 2.8, z, column),
      boxAt(1.1, 0.4, 1.1, MARBLE, x, 5.4, z, column),
      archRing(1.7, 0.22, MARBLE, { x: x + 2, y: 5.4, z, ry: Math.PI / 2 }, 8),
    );
  }
  solid.push(boxAt(98, 0.8, 1.4, hexScale(MARBLE, 0.96), 25.5, 7.3, z, column));
  // The +z side stays an open arcade; the back wall, lean-to roof and windows below are for the -z
  // side. That is why the code after this can subtract 4 to go outward.
  if (side > 0) return;
  const back = z - 4;
  solid.push(
    boxAt(98, 12, 1, hexScale(stone, 0.9), 25.5, 6, back, { m: STONE }),
    boxAt(98, 0.3, 5, 0xa8543a, 25.5, 7.9, z - 2, { m: TILE, rx: 0.12 }),
    ridgePrism(98, 3.4, 2, 0xa8543a, [25.5, 12, back], true, TILE),
  );
  // Starting at -21, halfway between two columns, centres the windows over the arches.
  for (let x = -21; x < 74; x += 4) glow.push(boxAt(1.1, 1.8, 0.2, LIT_WINDOW, x, 10, back + 0.55));
}

function gardens(keep: KeepBuild): void {
  const { solid, random } = keep;
  for (const side of SIDES) {
    // The two rows start with different materials and alternate, so a bronze king always faces a
    // marble one across the court.
    let metal = side < 0;
    for (let x = -18; x < 70; x += 11, metal = !metal)
      royalStatue(keep, x, 14.8 * side, side > 0 ? Math.PI / 2 : -Math.PI / 2, metal ? BRONZE : MARBLE);
    // The offset of 5 from the statues sets the hedges between them: a hedge from -15.5 to -10.5
    // lies between the statues at -18 and -7.
    for (let x = -13; x < 70; x += 11) {
      const z = 15.6 * side;
      solid.push(boxAt(5, 0.9, 1.9, HEDGE, x, 0.45, z), coneAt(0.7, 3.8, 8, hexScale(HEDGE, 0.8), x, 2.6, z));
      // At 0.95 the flowers sit half sunk in the hedge, whose top is at 0.9.
      for (let i = 0; i < 6; i++)
        solid.push(ballAt(0.16, pickOne(random, FLOWERS), x + jitter(random, 2.2), 0.95, z + jitter(random, 0.7)));
    }
    fountainPart(keep, 22, 12.5 * side);
    for (const x of [-12, 4, 36]) brazierPart(keep, x, 13.5 * side, 0.9);
  }
  for (let x = -19; x < 74; x += 8) brazierPart(keep, x, 21, 0.7);
}

export function* buildCourtZone(keep: KeepBuild): Generator<void> {
  const { pen, light, colors, stone } = keep;
  paving(keep, { x: [-70, 72], z: [-19, 19], size: [2.2, 1.6] });
  for (const z of [-6, 6]) paintStroke(pen, [[-70, z], [72, z]], 0.3, cssColor(hexScale(stone, 1.2))); // biome-ignore format: a line
  runeRing(pen, 11.5, 12.6, 0.14, cssColor(hexScale(colors.crystal, 0.6)));
  if (light) runeRing(light, 11.5, 12.6, 0.14, cssColor(colors.crystal));
  yield;
  palace(keep);
  for (const side of SIDES) {
    yield;
    greatTower(keep, side);
    yield;
    colonnade(keep, side);
  }
  // This tower starts at 22, inside the palace block that is 24 high, so it seems to rise through
  // the roof. Its cone ends at 50, just under the crown at 51.
  keep.solid.push(
    drumAt(3.6, 4.2, 20, 12, stone, -37, 32, 0, { m: STONE }),
    coneAt(4.8, 8, 12, keep.roof, -37, 46, 0, { m: SLATE, ry: anyTurn(keep.random) }),
  );
  crystalCrown(keep, [-37, 51, 0], 3.4, 2);
  yield;
  gardens(keep);
  yield;
  skyDressing(keep, 6);
}
