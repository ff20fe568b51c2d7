/*
 * Builds the wooden tower for a platform whose surface lies at height top. watchtowerParts joins
 * legs, deck, palisade and ladder, which are the same at each level, and then adds either a bare
 * pennant and arrows at level 1 or the thatched half-roof above it. Legs and ladder stretch with
 * top, while everything on the deck is placed relative to it. The roof's posts, thatch and ridge
 * all rest on one slope, so roofAt and THATCH_PITCH must stay in step with them.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import type { Point3 } from '../kit';
import { placeParts, RIGHT_ANGLE } from '../kit';
import { jitterColor, shadeColor } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { leanToRoof } from './kit/roofs';
import { flatNormals } from './kit/solids';
import { lanternParts, pennantPole } from './props';
import {
  TOWER_BANNER_A,
  TOWER_BASE,
  TOWER_DARK_LOG,
  TOWER_LIGHT_STONE,
  TOWER_LOG,
  TOWER_PLANK,
  TOWER_STONE,
  TOWER_THATCH,
} from './towercolors';
import { alarmBell, arrowBucket, barBetween, deckStores } from './towerdeck';

/** The first tower: four logs on stone piers, a palisaded platform and a ladder. */

const { FIELD, LOG, PLANK, STONE, THATCH } = DETAIL_MAT;

/** The slope of the half-roof, and its height over the platform at x 0. */
const THATCH_PITCH = 0.35 / 0.75;
/**
 * The roof falls towards +x. It is 1.42 above the platform at x -0.3, about 1.93 at the back edge
 * of -1.4 and 1.28 at x 0.
 */
const roofAt = (top: number, x: number): number => top + 1.42 - THATCH_PITCH * (x + 0.3);

/**
 * The extra 0.1 clears the thick bundle laid along the ridge, whose top is 0.09 above the slope.
 */
export const watchtowerRidge = (top: number): number => roofAt(top, -1.4) + 0.1;

export function watchtowerParts(level: number, top: number): BufferGeometry[] {
  return [
    flatNormals(drumAt(1.5, 1.66, 0.16, 8, TOWER_BASE, 0, 0.08, 0, { ry: Math.PI / 8, m: FIELD })),
    ...watchtowerLegs(top),
    boxAt(2.4, 0.16, 2.4, TOWER_PLANK, 0, top - 0.08, 0, { m: PLANK }),
    ...[-0.86, 0.86].map((z) => boxAt(2.8, 0.14, 0.16, TOWER_DARK_LOG, 0, top - 0.24, z, { m: LOG })),
    ...palisade(top),
    ...ladder(top),
    ...alarmBell({ x: 0.45, y: top, z: -0.3 }),
    ...(level <= 1
      ? [
          ...pennantPole(-1.05, top, -1.05, TOWER_BANNER_A, 1.5, 0.55), //
          ...arrowBucket(-0.4, top, 0.3, 4),
        ]
      : halfRoof(top)),
  ];
}

function watchtowerLegs(top: number): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  [-1, 1].forEach((sx, i) => {
    [-1, 1].forEach((sz, k) => {
      const [x, z] = [0.86 * sx, 0.86 * sz];
      // The pier ends at 0.65, inside the cap stone. The log starts at 0.7 and leans inwards, from
      // 0.86 at the foot to 0.79 at the platform.
      const pier = drumAt(0.2, 0.3, 0.55, 4, jitterColor(TOWER_STONE, 2 * i + k, 0.08), x, 0.375, z, {
        ry: Math.PI / 4,
        m: STONE,
      });
      parts.push(
        flatNormals(pier),
        boxAt(0.42, 0.07, 0.42, TOWER_LIGHT_STONE, x, 0.68, z, { m: STONE }),
        barBetween([x, 0.7, z], [0.79 * sx, top, 0.79 * sz], 0.11, jitterColor(TOWER_LOG, 3 * i + k, 0.08)),
      );
    });
  });
  const middle = (0.55 + top) / 2 + 0.25;
  /** From one pier to the far corner of the same face. */
  const braces = [[0.86, -0.86, 0.86, 0.86], [-0.86, 0.86, -0.86, -0.86], [-0.86, 0.86, 0.86, 0.86], [0.86, -0.86, -0.86, -0.86]] as const; // biome-ignore format: one face each
  for (const [x0, z0, x1, z1] of braces) {
    const foot: Point3 = [x0, 0.85, z0];
    parts.push(barBetween(foot, [0.93 * x1, top - 0.3, 0.93 * z1], 0.06, TOWER_DARK_LOG));
    const alongX = z0 === z1;
    // The beam spans the legs where they have leaned in to 0.96 of their spread. Its own thickness
    // of 0.16 is added so that beams meet at the corners: 1.81 in all.
    const girt = 1.72 * 0.96 + 0.16;
    parts.push(
      boxAt(
        alongX ? girt : 0.16,
        0.16,
        alongX ? 0.16 : girt,
        TOWER_LOG,
        alongX ? 0 : 0.96 * x0,
        middle,
        alongX ? 0.96 * z0 : 0,
        {
          m: LOG,
        },
      ),
    );
  }
  return parts;
}

function palisade(top: number): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let side = 0; side < 4; side++) {
    const onX = side < 2;
    const out = side % 2 ? -1.11 : 1.11;
    for (let i = 0; i < 6; i++) {
      // The two sides along z already have stakes at the corners, so the others leave out their
      // first and last. That makes 20 stakes in all.
      if (!onX && (i === 0 || i === 5)) continue;
      const along = 0.42 * i - 1.05;
      // Heights cycle through 0.62, 0.68 and 0.74 along a side, so the top looks rough but is the
      // same on each build.
      const high = 0.62 + 0.06 * ((7 * i + 3 * side) % 3);
      const shade = jitterColor(TOWER_LOG, 5 * i + side, 0.1);
      const [x, z] = onX ? [out, along] : [along, out];
      parts.push(
        drumAt(0.08, 0.08, high, 5, shade, x, top + high / 2, z, { m: LOG }),
        coneAt(0.08, 0.18, 5, shadeColor(shade, 1.15), x, top + high + 0.09, z, { m: LOG }),
      );
    }
    const rail = side % 2 ? -1.15 : 1.15;
    parts.push(
      onX
        ? boxAt(0.07, 0.1, 2.32, TOWER_DARK_LOG, rail, top + 0.4, 0, { m: LOG })
        : boxAt(2.32, 0.1, 0.07, TOWER_DARK_LOG, 0, top + 0.4, rail, { m: LOG }),
    );
  }
  return parts;
}

function ladder(top: number): BufferGeometry[] {
  const high = top + 0.4;
  const parts = [0.06, 0.54].map((x) => barBetween([x, 0, 2.05], [x, high, 1.2], 0.045, TOWER_LOG));
  // A rung's height and depth use the same tenth of the way up, which keeps it on the leaning
  // rails. With top at 4 the fifth is at y 2.2 and z 1.625.
  for (let k = 1; k <= 9; k++)
    parts.push(boxAt(0.5, 0.05, 0.06, TOWER_PLANK, 0.3, 0.1 * k * high, 2.05 - 0.085 * k, { m: PLANK }));
  return parts;
}

/** Thatch over the half that looks out, with stores and a lantern under it. */
function halfRoof(top: number): BufferGeometry[] {
  const ridge = roofAt(top, -1.4);
  const parts: BufferGeometry[] = [];
  // The posts differ by 0.35 over a distance of 0.75, which is exactly THATCH_PITCH, so both beams
  // lie the same distance under the thatch.
  for (const [x, high, radius] of [
    [-1.05, 1.65, 0.07],
    [-0.3, 1.3, 0.06],
  ] as const) {
    // biome-ignore format: back and front
    for (const z of [-1.05, 1.05]) parts.push(drumAt(radius, radius, high, 6, TOWER_LOG, x, top + high / 2, z, { m: LOG }));
    parts.push(boxAt(0.12, 0.12, 2.3, TOWER_DARK_LOG, x, top + high + 0.03, 0, { m: LOG }));
  }
  // Bundles along the courses' lower edges.
  for (let row = 1; row <= 5; row++) {
    const x = (1.4 * row) / 5 - 1.4;
    // Bundles 0.95 long are set 0.92 apart, so they overlap by 0.03 and leave no gap across the
    // roof.
    for (let k = 0; k < 3; k++) {
      const shade = jitterColor(TOWER_THATCH, 7 * row + 3 * k, 0.14);
      const at = { rx: RIGHT_ANGLE, m: THATCH };
      parts.push(drumAt(0.085, 0.085, 0.95, 7, shade, x, roofAt(top, x) + 0.12, 0.92 * (k - 1), at));
    }
  }
  return [
    ...parts,
    ...leanToRoof(1.4, 2.75, 1.4 * THATCH_PITCH, ridge, TOWER_THATCH, { kind: 'thatch', x: -1.4 }),
    boxAt(0.14, 0.14, 2.8, shadeColor(TOWER_THATCH, 0.8), -1.36, ridge + 0.02, 0, { m: THATCH }),
    ...pennantPole(-1.3, ridge, -1.15, TOWER_BANNER_A, 1.2, 0.5),
    ...placeParts(deckStores(0.75, 0.72, 0.5), { y: top }),
    ...arrowBucket(-0.5, top, 0.4, 4),
    ...lanternParts(-0.3, top + 0.75, -1.13, 0xffd070, 1.1),
  ];
}
