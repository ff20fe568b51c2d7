/*
 * Builds the props of a frozen land: a fir, crystals, drifts, a skeleton, a pond and an icefall.
 * Parts are placed by formula and varied by the rng handed in, then joined into one geometry. The
 * larger props also state the room they take and pass a second geometry as glow, used for lit
 * crystals, cracks and bright streaks. Since draws are taken in sequence, a new one shifts
 * everything that comes after it.
 */
import type { BufferGeometry } from 'three';
import { boxAt, coneAt, drumAt } from '../../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../../art/models/detail';
import { joinParts, placeParts, RIGHT_ANGLE } from '../../../../art/models/kit';
import {
  boulderPart,
  crystalAt,
  faceted,
  nothing,
  onBothSides,
  type Parts,
  type PropRecord,
  placeGeometry,
  propRecord,
  type Random,
  rockAt,
  rubbleRing,
  sphereAt,
  torusPart,
} from './parts';

/** The ice: firs under snow, spikes, frozen water, and a beast that did not get through the winter. */

const { SOIL } = DETAIL_MAT;

/**
 * Each white cone ends a little above the green one it covers, at 2.42 over 2.40, 3.10 over 3.05
 * and 3.66 over 3.60. Lower a cap and the green tip pokes through.
 */
export const snowFir = (): BufferGeometry =>
  joinParts([
    drumAt(0.18, 0.25, 1, 6, 0x5a4030, 0, 0.5, 0),
    coneAt(1.1, 1.6, 7, 0x2f5a48, 0, 1.6, 0),
    coneAt(0.98, 0.6, 7, 0xeef4fa, 0, 2.12, 0),
    coneAt(0.85, 1.3, 7, 0x356452, 0, 2.4, 0),
    coneAt(0.72, 0.5, 7, 0xf4f8ff, 0, 2.85, 0),
    coneAt(0.55, 1, 7, 0x3a6a5a, 0, 3.1, 0),
    coneAt(0.36, 0.42, 7, 0xffffff, 0, 3.45, 0),
  ]);

export function iceCrystals(rng: Random): BufferGeometry {
  const parts: Parts = [];
  const count = 3 + Math.floor(3 * rng());
  for (let i = 0; i < count; i++) {
    const height = 1.2 + 2.6 * rng();
    const radius = 0.22 + 0.3 * rng();
    const angle = 2 * Math.PI * rng();
    const away = i === 0 ? 0 : 0.3 + 0.6 * rng();
    const [c, s] = [Math.cos(angle), Math.sin(angle)];
    // Tips each outer crystal away from the middle: at angle 0 only rz is set, to -0.3, which
    // leans the top towards +x. The central one stays upright.
    const lean = away > 0 ? { rx: 0.3 * s, rz: -0.3 * c } : {};
    const color = rng() < 0.5 ? 0xbfe8ff : 0x8ad0f0;
    // Lowering the centre by 0.1 sinks the base into the ground, so a leaning crystal shows no gap
    // under its raised edge.
    parts.push(coneAt(radius, height, 5, color, away * c, height / 2 - 0.1, away * s, lean));
  }
  parts.push(rockAt(0.5, 0xd8e8f4, 0, 0.05, 0, { sy: 0.4 }));
  return faceted(parts);
}

/** A drift of snow over stones. */
export function iceLowProp(rng: Random): BufferGeometry {
  const parts: Parts = [
    sphereAt(1.2, 10, 6, 0xf4f8ff, 0, -0.08, 0, { sx: 1.15, sy: 0.42, sz: 0.8, ry: 3 * rng() }),
    sphereAt(0.75, 8, 5, 0xe8f0fa, 0.7, -0.05, 0.45, { sy: 0.45 }),
  ];
  for (let i = 0; i < 3; i++) {
    // Steps of 2.1 radians are about a third of a turn, and the draw adds less than half a step,
    // so the stones stay spread round the drift.
    const angle = 2.1 * i + rng();
    const s = 0.45 + 0.35 * rng();
    const at = { x: 1.05 * Math.cos(angle), y: 0.08, z: 0.95 * Math.sin(angle), sx: s, sy: 0.7 * s, sz: s };
    parts.push(boulderPart(i === 1 ? 0x9ab4cc : 0x8aa4bc, at));
    // The snow reuses the stone's x and z and scales with the same s, so it stays on its crown
    // whatever the size.
    parts.push(sphereAt(0.5 * s, 7, 4, 0xf8fbff, at.x, 0.08 + 0.36 * s, at.z, { sy: 0.35 }));
  }
  return joinParts(parts);
}

const BONE = 0xdcd6c4;
const SNOW = 0xf6faff;
const ICE = 0xbfe6f8;

export function iceSkeleton(rng: Random): PropRecord {
  const parts: Parts = [];
  const glow: Parts = [];
  for (let i = 0; i < 9; i++) {
    // The spine is thickest in the middle, 0.95 at i = 4, and thins to 0.71 at both ends. Using i
    // as the turn varies the stones without a draw.
    parts.push(rockAt(0.95 - 0.06 * Math.abs(i - 4), BONE, -8 + 2 * i, 0.2, 0, { sy: 0.7, ry: i }));
  }
  for (let j = 1; j <= 7; j++) {
    const x = -8 + 2 * j;
    // The sine swells the rib cage: about 3.7 at the first and last rib, 5.2 at the fourth.
    const radius = 2.8 + 2.4 * Math.sin((Math.PI * j) / 8);
    const broken = rng() < 0.35;
    // A whole rib is a half ring; a broken one stops between 0.35 and 0.6 of pi.
    const arc = broken ? Math.PI * (0.35 + 0.25 * rng()) : Math.PI;
    const tilt = (rng() - 0.5) * 0.25;
    parts.push(torusPart([radius, 0.3, 5, 16, arc], BONE, { x, y: -0.4, ry: RIGHT_ANGLE, rz: tilt, sy: 1.15 }));
    if (!broken) {
      // The snow's arc of 0.36 pi starts 0.32 pi further round, so it is centred on 0.5 pi, the
      // top of the rib. It would run past the end of a broken rib, which therefore gets none.
      const crest = { x, y: -0.4, ry: RIGHT_ANGLE, rz: tilt + 0.32 * Math.PI, sy: 1.15 };
      parts.push(torusPart([radius + 0.12, 0.22, 4, 6, 0.36 * Math.PI], SNOW, crest));
    }
    if (rng() < 0.5) parts.push(coneAt(0.18, 0.9, 4, ICE, x, 1.1 * radius - 0.9, (rng() - 0.5) * 2, { rx: Math.PI }));
  }
  parts.push(
    sphereAt(2.2, 10, 7, BONE, 10.2, 1.2, 0, { sx: 1.3, sy: 0.9 }),
    boxAt(2.6, 1.2, 2, BONE, 12.4, 0.7, 0),
    ...onBothSides((e) => sphereAt(0.55, 6, 4, 0x2a3440, 11.4, 1.8, 0.95 * e)),
    ...onBothSides((e) => coneAt(0.6, 3, 6, BONE, 9.4, 3, 1.6 * e, { rx: 0.6 * e, rz: 0.5 })),
    sphereAt(1.6, 7, 4, SNOW, 9.8, 2.1, 0, { sx: 1.3, sy: 0.4 }),
  );
  for (let i = 0; i < 7; i++) {
    const x = -10 + 22 * rng();
    const side = rng() < 0.5 ? -1 : 1;
    const z = side * (4.5 + 2.5 * rng());
    const height = 1 + 2 * rng();
    const radius = 0.3 + 0.25 * rng();
    const color = rng() < 0.5 ? ICE : 0x9ad4f0;
    parts.push(coneAt(radius, height, 5, color, x, height / 2 - 0.1, z, { rz: (rng() - 0.5) * 0.4 }));
    // An upright spike's tip is at height - 0.1, so a crystal of radius 0.22 centred at height +
    // 0.1 just touches it.
    if (i < 3) glow.push(crystalAt(0.22, 0x6ad0f0, x, height + 0.1, z));
  }
  for (let i = 0; i < 6; i++) {
    const radius = 1.6 + rng();
    parts.push(sphereAt(radius, 7, 4, SNOW, -9 + 20 * rng(), -0.2, (rng() - 0.5) * 9, { sx: 1.6, sy: 0.3 }));
  }
  // The skull reaches out farther than the tail: the middle of the whole is the middle of its room.
  const middle = { x: -2.4 };
  // Bones run from about -8.7 to 13.7, whose middle is 2.5. The glow takes the same shift, or the
  // lit crystals would leave their spikes.
  return propRecord(placeGeometry(joinParts(parts), middle), 10, 6.6, placeGeometry(joinParts(glow), middle));
}

/** Cracks start near the middle and never reach the rim. */
function pondCracks(rng: Random, radius: number): BufferGeometry {
  const parts: Parts = [];
  for (let crack = 0; crack < 6; crack++) {
    let heading = 2 * Math.PI * rng();
    let x = 0.2 * radius * Math.cos(heading);
    let z = 0.2 * radius * Math.sin(heading);
    for (let step = 0; step < 5; step++) {
      // Each step bends the crack by at most 0.6 radians either way, so it wanders without
      // doubling back at once.
      heading += (rng() - 0.5) * 1.2;
      const length = radius * (0.12 + 0.1 * rng());
      const [x2, z2] = [x + length * Math.cos(heading), z + length * Math.sin(heading)];
      // Five steps of up to 0.22 radius from a start at 0.2 could reach 1.3 radius. The test comes
      // before the piece is added, and ends this crack only.
      if (Math.hypot(x2, z2) > 0.95 * radius) break;
      // The box lies along x, and a positive turn about y swings +x towards -z, hence the minus
      // sign.
      parts.push(boxAt(length, 0.02, 0.07, 0x6ab8e0, (x + x2) / 2, 0.075, (z + z2) / 2, { ry: -heading }));
      [x, z] = [x2, z2];
    }
  }
  return parts.length > 0 ? joinParts(parts) : nothing();
}

export function frozenPond(rng: Random, radius: number): PropRecord {
  const parts: Parts = [
    drumAt(radius, radius, 0.06, 22, 0x9ccbe6, 0, 0.03, 0),
    drumAt(0.62 * radius, 0.62 * radius, 0.06, 18, 0xbfe2f4, 0.15 * radius, 0.045, -0.1 * radius),
    torusPart([radius, 0.55, 4, 22], 0xf4f8ff, { y: 0.06, rx: RIGHT_ANGLE, sz: 0.35 }),
  ];
  for (let i = 0; i < 4; i++) {
    const angle = 2 * Math.PI * rng();
    const away = radius * (0.3 + 0.5 * rng());
    const s = 0.6 + 0.6 * rng();
    const at = { x: away * Math.cos(angle), z: away * Math.sin(angle), sx: s, sy: 0.6 * s, sz: s };
    parts.push(boulderPart(0xd8e6f2, at));
  }
  for (let i = 0; i < 8; i++) {
    const angle = 2 * Math.PI * rng();
    const away = radius + 0.4 + rng();
    const [x, z] = [away * Math.cos(angle), away * Math.sin(angle)];
    parts.push(sphereAt(0.9 + 0.8 * rng(), 6, 4, 0xf4f8ff, x, 0, z, { sx: 1.4, sy: 0.4, ry: angle }));
  }
  // The cracks are handed over as glow. Their top at 0.085 clears the inner sheet's 0.075; level
  // with it they would flicker.
  return propRecord(joinParts(parts), radius + 1.2, 0.5, pondCracks(rng, radius));
}

export function iceFall(rng: Random): PropRecord {
  const parts: Parts = [
    boxAt(4, 10, 9, 0x8aa4bc, -2.4, 5, 0, { m: SOIL }),
    boxAt(4.4, 0.9, 9.4, 0xf4f8ff, -2.3, 10.2, 0),
    sphereAt(2.4, 7, 5, 0xf4f8ff, -2.6, 10.5, 2.5, { sy: 0.4 }),
    sphereAt(2.1, 7, 5, 0xf4f8ff, -2.2, 10.4, -2.8, { sy: 0.4 }),
    drumAt(1, 1.5, 9.5, 7, 0xbfe8ff, -0.2, 4.8, 0),
    drumAt(0.6, 1, 7, 6, 0xd8f4ff, 0.1, 3.6, 1.3),
    drumAt(0.5, 0.8, 6, 6, 0xa8dcf4, 0, 3.2, -1.2),
    sphereAt(2.2, 8, 5, 0xcfeefc, 0.9, 0.1, 0, { sx: 1.2, sy: 0.45 }),
  ];
  for (let i = 0; i < 9; i++) {
    const [radius, height] = [0.18 + 0.15 * rng(), 0.8 + 1.4 * rng()];
    // Nine icicles in a row from z -4 to 4, turned point down. The cliff's face is at x -0.4 and
    // the thinnest is 0.18 in radius, so each reaches back into the rock.
    parts.push(coneAt(radius, height, 4, 0xbfe8ff, -0.3, 9.3 - 0.4 * rng(), -4 + i, { rx: Math.PI }));
  }
  // The ring is moved forward so that most of the rubble lies before the fall rather than inside
  // the cliff.
  parts.push(...placeParts(rubbleRing(rng, 6, 3.8, 0xd8e6f2, 0.8), { x: 1.5 }));
  // At mid-height the main column is 1.25 in radius round x -0.2, so its front is near 1.05, where
  // the streaks are centred. Moved back, they would vanish in the ice.
  const glow = joinParts([
    boxAt(0.12, 8, 0.5, 0x7ad8ff, 1.05, 4.6, 0.2),
    boxAt(0.1, 5.5, 0.35, 0x9ae4ff, 1.05, 3.2, -0.9),
  ]);
  return propRecord(joinParts(parts), 5, 11, glow);
}
