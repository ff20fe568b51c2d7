/*
 * Models the laboratory and the observatory turret that the alchemist's house gains as it grows.
 * labAnnex sets a furnace, its chimney and a copper still at the west end of a glasshouse, all
 * built around z = 0 and shifted once at the end. stargazerTurret works the same way around its
 * own axis, stacking drums up to a domed room with a telescope. turretRadius is exported so that a
 * bridge from outside can end at the turret's tapered wall.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, domePrim, placeParts, RIGHT_ANGLE, spherePrim, tubeBetween } from '../kit';
import {
  ALCHEMIST_BASE_STONE,
  ALCHEMIST_BRICK,
  ALCHEMIST_COPPER,
  ALCHEMIST_GARDEN_DOOR,
  ALCHEMIST_GLOW,
  ALCHEMIST_PALE_STONE,
  ALCHEMIST_PANE_DARK,
  ALCHEMIST_PANE_LIGHT,
  ALCHEMIST_PLASTER,
  ALCHEMIST_SLATE,
  ALCHEMIST_TIMBER,
  ALCHEMIST_TOWER,
  ALCHEMIST_VERDIGRIS,
} from './alchemistcolors';
import { aroundAxis, roundPane } from './alchemistspire';
import { steamPlume } from './alchemistyard';
import { BRASS_COLOR, FLAME_ORANGE, FLAME_YELLOW, IRON_COLOR, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { gableRoof } from './kit/roofs';
import { prismPart } from './kit/solids';
import { telescopeTube } from './telescope';

/** Where the alchemist works: a glasshouse with a furnace and a still, and a turret for looking at stars. */

const { BRICK, FIELD, GLASS, PLANK, PLASTER, STONE } = DETAIL_MAT;
/** Length of the furnace at the glasshouse's west end. */
const FURNACE = 0.64;
/**
 * Lies flat with its axis along y, as the pot's band and the turns of the coil need it.
 */
const hoop = (radius: number, tube: number, segments: number) =>
  new TorusGeometry(radius, tube, 3, segments).rotateX(RIGHT_ANGLE);

/** From `x0` to `x1` along x, `width` across, its door toward +x. */
export function labAnnex(x0: number, x1: number, z: number, width: number, chimneyTop: number): BufferGeometry[] {
  // The chimney starts at 1.2, within the furnace's 1.6 of brick, so it seems to grow out of the
  // roof; for a top of 3 the shaft is 1.8 tall and centred at 2.1. chimneyTop must therefore be
  // well above 1.2. The still's heights count from the cap, and it moves with chimneyTop.
  return placeParts(
    [
      ...glasshouse(x0, x1, width),
      ...placeParts(furnace(width), { x: x0 + FURNACE / 2 }),
      boxAt(0.44, chimneyTop - 1.2, 0.44, ALCHEMIST_BRICK, x0 + 0.3, (chimneyTop + 1.2) / 2, 0, { m: BRICK }),
      boxAt(0.56, 0.1, 0.56, ALCHEMIST_PALE_STONE, x0 + 0.3, chimneyTop, 0, { m: STONE }),
      ...placeParts(copperStill(), { x: x0 + 0.3, y: chimneyTop }),
    ],
    { z },
  );
}

function glasshouse(x0: number, x1: number, width: number): BufferGeometry[] {
  const half = width / 2;
  /** Everything begins inside the furnace's wall. */
  const from = x0 + FURNACE - 0.1;
  // A bar or pane along the whole house, from the furnace's wall to `over` beyond the gable; a
  // negative `over` sets it back. `y` is the middle of its height.
  const run = (over: number, height: number, wide: number, color: number, y: number, m = 0) =>
    boxAt(x1 + over - from, height, wide, color, (from + x1 + over) / 2, y, 0, { m });
  // The layers stack from the ground: brick to 0.42, a stone sill, lower panes from 0.48 to 0.84,
  // upper panes to 1.34, then the wall plate ending at 1.38. The gable rises 0.55 from there to
  // 1.93, where the ridge beam lies. Moving one layer means moving those above it.
  const parts = [
    run(0, 0.42, width, ALCHEMIST_BRICK, 0.21, BRICK),
    run(0.04, 0.06, width + 0.08, ALCHEMIST_PALE_STONE, 0.45, STONE),
    // Only the lowest panes are lit at night: a whole glasshouse would outshine the street.
    run(-0.03, 0.36, width - 0.06, ALCHEMIST_PANE_DARK, 0.66, GLASS),
    run(-0.03, 0.5, width - 0.06, ALCHEMIST_PANE_LIGHT, 1.09),
    run(-0.01, 0.04, width - 0.02, ALCHEMIST_TIMBER, 0.84),
    run(0.02, 0.08, width + 0.04, ALCHEMIST_TIMBER, 1.34, PLANK),
    run(0.09, 0.09, 0.09, ALCHEMIST_TIMBER, 1.94, PLANK),
    prismPart([[-half, 0], [half, 0], [0, 0.55]], 0.03, ALCHEMIST_PANE_LIGHT, { x: x1 - 0.01, y: 1.38, ry: RIGHT_ANGLE }), // biome-ignore format: a gable
    ballAt(0.06, BRASS_COLOR, x1 + 0.1, 1.96, 0),
    ...placeParts(
      doorParts({
        w: 0.46,
        h: 1,
        color: ALCHEMIST_GARDEN_DOOR,
        frame: ALCHEMIST_TIMBER,
        frameM: PLANK,
        step: false,
      }),
      { x: x1 },
    ),
  ];
  // The roof climbs 0.55 over half the width. For a width of 1.3 that is a pitch of 0.70 and a
  // rafter of 0.85, plus 0.05 of overhang at the ridge and 0.05 at the eaves; this is why sloping
  // measures its middle from slope / 2 - 0.05.
  const pitch = Math.atan2(0.55, half);
  const slope = half / Math.cos(pitch) + 0.1;
  /** On the roof's slope; `up` is the height the ridge has there. */
  const sloping = (long: number, thick: number, color: number, x: number, up: number, side: number, m = 0) =>
    boxAt(long, thick, slope, color, x, up - (slope / 2 - 0.05) * Math.sin(pitch), side * (slope / 2 - 0.05) * Math.cos(pitch), { rx: side * pitch, m }); // biome-ignore format: one slope

  const bays = Math.round((x1 - x0) / 0.4);
  // Bay lines about 0.4 apart, evenly spread from end to end. From -2.28 to 0.12 there are six
  // bays, and the lines at -2.28 and -1.88 fall within the furnace and are dropped, which leaves
  // five.
  const stations = Array.from({ length: bays + 1 }, (_, k) => x0 + (k * (x1 - x0)) / bays).filter(
    (x) => x > x0 + FURNACE + 0.03,
  );
  for (const side of [-1, 1]) {
    parts.push(
      sloping(x1 + 0.05 - from, 0.035, 0xc8f0e6, (from + x1 + 0.05) / 2, 1.91, side),
      sloping(0.06, 0.1, ALCHEMIST_TIMBER, x1 + 0.05, 1.93, side, PLANK),
    );
    // Wall post, rafter and ridge spike use the same stations, so the frame lines up from sill to
    // ridge.
    for (const x of stations) {
      parts.push(
        boxAt(0.05, 0.86, 0.05, ALCHEMIST_TIMBER, x, 0.91, side * (half - 0.01)),
        sloping(0.05, 0.06, ALCHEMIST_TIMBER, x, 1.93, side),
      );
    }
  }
  for (const x of stations) parts.push(coneAt(0.035, 0.14, 4, BRASS_COLOR, x, 2.05, 0));
  // A width of 1.3 gives three panes with posts due at -0.22 and 0.22, both in the doorway, so
  // none is built. A width of 2 would keep those at -0.6 and 0.6.
  const panes = Math.round(width / 0.4);
  for (let k = 1; k < panes; k++) {
    const z = (k / panes) * width - half;
    // The door stands in the middle.
    if (Math.abs(z) >= 0.3) parts.push(boxAt(0.05, 0.86, 0.05, ALCHEMIST_TIMBER, x1 - 0.01, 0.91, z));
  }
  return parts;
}

/** A brick house for the fire, its mouth toward +z. */
function furnace(width: number): BufferGeometry[] {
  // The brick's face lies 0.01 behind this. Orange reaches 0.02 in front of it and the smaller
  // yellow flame 0.0275, so the two glowing faces do not flicker against each other.
  const face = width / 2 + 0.04;
  return [
    boxAt(FURNACE, 1.6, width + 0.06, ALCHEMIST_BRICK, 0, 0.8, 0, { m: BRICK }),
    ...gableRoof(width + 0.06, FURNACE, 0.5, 1.6, ALCHEMIST_SLATE, {
      ridgeX: true,
      kind: 'slate',
      over: 0.12,
      barge: ALCHEMIST_TIMBER,
      fill: ALCHEMIST_BRICK,
      fillM: BRICK,
    }),
    boxAt(0.32, 0.24, 0.04, FLAME_ORANGE, 0, 0.34, face, { m: GLASS }),
    boxAt(0.18, 0.1, 0.045, FLAME_YELLOW, 0, 0.3, face + 0.005, { m: GLASS }),
    boxAt(0.46, 0.08, 0.1, ALCHEMIST_PALE_STONE, 0, 0.5, face, { m: STONE }),
  ];
}

/** Sits on the chimney's cap: burner, pot and swan neck, and a coil that drips into a flask. */
function copperStill(): BufferGeometry[] {
  // Distance of the coil from the chimney's axis, clear of the cap's edge at 0.28. Neck, coil and
  // flask share it. Negative heights hang beside the chimney: the three turns sit at -0.33, -0.45
  // and -0.57, and the flask's underside at -0.68 meets the iron arm whose other end is buried in
  // the brick.
  const coil = 0.72;
  return [
    drumAt(0.2, 0.2, 0.05, 10, FLAME_ORANGE, 0, 0.07, 0, { m: GLASS }),
    coloredMesh(spherePrim(0.25, 10, 6), ALCHEMIST_COPPER, { y: 0.28, sx: 1, sy: 0.88, sz: 1 }),
    coloredMesh(hoop(0.25, 0.022, 12), shadeColor(ALCHEMIST_COPPER, 0.75), { y: 0.28 }),
    drumAt(0.07, 0.12, 0.2, 8, ALCHEMIST_COPPER, 0, 0.55, 0),
    coloredMesh(spherePrim(0.13, 7, 5), ALCHEMIST_COPPER, { y: 0.7 }),
    tubeBetween([0.1, 0.72, 0], [coil, -0.25, 0], 0.028, 0.028, ALCHEMIST_COPPER, 6),
    ...[0.9, 0.95, 1].map((shade, k) =>
      coloredMesh(hoop(0.14, 0.028, 9), shadeColor(ALCHEMIST_COPPER, shade), { x: coil, y: -0.33 - 0.12 * k }),
    ),
    boxAt(0.62, 0.05, 0.05, IRON_COLOR, 0.42, -0.71, 0),
    boxAt(0.05, 0.4, 0.05, IRON_COLOR, 0.36, -0.83, 0, { rz: -0.75 }),
    coloredMesh(spherePrim(0.09, 8, 6), ALCHEMIST_GLOW, { x: coil, y: -0.59, m: GLASS }),
    drumAt(0.03, 0.03, 0.26, 5, ALCHEMIST_COPPER, 0, 0.9, 0),
    ...steamPlume(0, 1.14, 0, 1.8, 3, -0.5, 0.85, 3),
  ];
}

// The turret

export const turretRadius = (y: number, height: number): number => 0.46 - (0.1 * y) / height;

/** A slim round tower under a dome; its telescope looks toward the azimuth. */
export function stargazerTurret(x: number, z: number, height: number, azimuth: number): BufferGeometry[] {
  // Twelve-sided, with the top radius before the bottom one.
  const drum = (top: number, bottom: number, tall: number, color: number, y: number, m: number) =>
    drumAt(top, bottom, tall, 12, color, 0, y, 0, { m });
  // The second drum's radii, 0.46 below and 0.36 above, are the ones turretRadius interpolates
  // between, so the two must agree. What sits above the shaft is placed from height, so a taller
  // turret lifts gallery, dome and finial unchanged.
  const parts = [
    drum(0.52, 0.56, 0.3, ALCHEMIST_BASE_STONE, 0.15, STONE),
    drum(0.36, 0.46, height, ALCHEMIST_TOWER, height / 2, FIELD),
    drum(0.56, 0.36, 0.24, ALCHEMIST_PALE_STONE, height - 0.08, STONE),
    drum(0.6, 0.6, 0.08, ALCHEMIST_TIMBER, height + 0.08, PLANK),
    drum(0.32, 0.32, 0.42, ALCHEMIST_PLASTER, height + 0.33, PLASTER),
    coloredMesh(new TorusGeometry(0.56, 0.025, 4, 16).rotateX(RIGHT_ANGLE), BRASS_COLOR, { y: height + 0.44 }),
    coloredMesh(domePrim(0.38), ALCHEMIST_VERDIGRIS, { y: height + 0.54 }),
    drumAt(0.025, 0.04, 0.3, 5, BRASS_COLOR, 0, height + 1.02, 0),
    ballAt(0.05, BRASS_COLOR, 0, height + 1.19, 0),
  ];
  // The radius depends on the share alone: 0.36 of the way up it is 0.46 - 0.036, and 0.05 more
  // lets the band stand out from the stones.
  for (const share of [0.36, 0.7]) {
    const radius = turretRadius(share * height, height) + 0.05;
    parts.push(drum(radius, radius, 0.1, ALCHEMIST_BASE_STONE, share * height, STONE));
  }
  // Each pair is an angle and a share of the height, which scatters the panes around the shaft.
  // They are sunk by 0.02 because the wall slopes.
  for (const [angle, share] of [[0.4, 0.52], [1.6, 0.84], [-0.9, 0.2]] as const) // biome-ignore format: a table
    parts.push(
      ...aroundAxis(roundPane(0.11), angle, turretRadius(share * height, height) - 0.02, share * height, 0, 0),
    );
  // Eight posts at the brass rail's radius of 0.56. They run from height + 0.12, the gallery
  // floor's top, to height + 0.48, slightly past the rail at 0.44.
  for (let k = 0; k < 8; k++) {
    const post = coloredMesh(boxPrim(0.035, 0.36, 0.035), BRASS_COLOR);
    parts.push(...aroundAxis([post], (k * Math.PI) / 4, 0.56, height + 0.3, 0, 0));
  }
  for (let k = 0; k < 4; k++) {
    const rib = coloredMesh(boxPrim(0.43, 0.03, 0.03), shadeColor(ALCHEMIST_VERDIGRIS, 0.7), { rz: -0.75 });
    parts.push(...aroundAxis([rib], (k * Math.PI) / 3, 0.27, height + 0.81, 0, 0));
  }
  // A radius of 0 turns the telescope about the turret's own axis. This has to come before the
  // final shift to x and z, since the parts up to here are placed around the origin.
  parts.push(...aroundAxis(telescope(), azimuth, 0, height, 0, 0));
  return placeParts(parts, { x, z });
}

/** Looks up and out along +x from the dome. */
function telescope(): BufferGeometry[] {
  // The tube starts inside the dome. The dark block spans x from 0.28 to 0.40 and so breaks
  // through the dome's skin, whose radius is 0.38; it reads as an opening although the dome itself
  // is not cut.
  return [
    ...placeParts(telescopeTube(), { x: 0.12, y: 0.72, rz: -0.95 }),
    boxAt(0.12, 0.3, 0.22, 0x2a3a3a, 0.34, 0.62, 0),
  ];
}
