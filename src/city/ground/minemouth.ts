/*
 * Returns one flat list of coloured geometries in the mouth's own frame, with y up and the opening
 * toward +x. The mound, portal and rails are built apart and joined by `mineMouthGeometry`, which
 * sets the cart and other props around them. `FACE` is the shared anchor along x, so changing it
 * shifts all but the mound. Variation comes from loop indexes, not from a random source.
 */
import { type BufferGeometry, CylinderGeometry } from 'three';
import { hashPair, jitterColor } from '../../art/models/buildings/kit/color';
import { boxAt, drumAt } from '../../art/models/buildings/kit/forms';
import { crate, lanternParts } from '../../art/models/buildings/props';
import { oreCart, rockPile } from '../../art/models/buildings/rocks';
import { DETAIL_MAT } from '../../art/models/detail';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE } from '../../art/models/kit';

/** The way down into the Depths: a timbered mouth in a heap of rock, open toward +x. */

const { FIELD, LOG, PLANK, STONE } = DETAIL_MAT;
const ROCK = 0x746a60;
const DARK = 0x0e0b0a;
const TIMBER = 0x6a4a2a;
const IRON = 0x5a5f68;
/** Where the timbers stand. */
const FACE = 1.3;

function mound(): BufferGeometry[] {
  const parts = [
    coloredMesh(domePrim(1.7), ROCK, { x: -0.45, sx: 1.05, sy: 0.95, sz: 1.25, m: FIELD }),
    coloredMesh(domePrim(1.1), jitterColor(ROCK, 3, 0.1), { x: -0.9, z: 1.3, sy: 0.6, m: FIELD }),
  ];
  // The angles run from 0.9 to 5.4 radians, which leaves the side toward +x free for the portal.
  // The stones' centres lie on an ellipsoid close to the large dome, so they sit half sunk in it.
  for (let k = 0; k < 7; k++) {
    const around = 0.9 + 0.75 * k;
    const up = 0.25 + 0.7 * hashPair(k, 4);
    const [x, z] = [-0.45 + 1.75 * Math.cos(up) * Math.cos(around), 2.1 * Math.cos(up) * Math.sin(around)];
    const size = 0.42 + 0.34 * hashPair(k, 9);
    const color = jitterColor(0x82786c, 3 * k, 0.14);
    parts.push(boxAt(size, 0.8 * size, size, color, x, 1.5 * Math.sin(up), z, { rx: k, ry: 2 * k, m: STONE }));
  }
  return parts;
}

/** Dark behind, two posts with braces, and crossed tools over the lintel. */
function portal(): BufferGeometry[] {
  // Half a cylinder, turned so that its axis runs along x and its round side faces up. Its radius
  // is half the dark box's width of 0.95, so the two meet flush at y = 1.
  const arch = new CylinderGeometry(0.475, 0.475, 0.9, 12, 1, false, 0, Math.PI).rotateZ(RIGHT_ANGLE);
  const parts = [
    boxAt(0.9, 1, 0.95, DARK, FACE - 0.5, 0.5, 0),
    coloredMesh(arch, DARK, { x: FACE - 0.5, y: 1 }),
    boxAt(0.24, 0.22, 1.9, TIMBER, FACE, 1.56, 0, { m: LOG }),
    boxAt(0.06, 0.42, 0.62, 0x8a6238, FACE + 0.12, 1.94, 0, { m: PLANK }),
  ];
  // `side` mirrors both place and tilt; the tools share the middle, so their opposite tilts make
  // them cross.
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.2, 1.5, 0.2, jitterColor(TIMBER, side, 0.1), FACE, 0.75, 0.66 * side, { m: LOG }),
      boxAt(0.12, 0.5, 0.1, TIMBER, FACE + 0.02, 1.28, 0.48 * side, { rx: 0.8 * side, m: LOG }),
      boxAt(0.03, 0.4, 0.045, 0xc8a060, FACE + 0.17, 1.94, 0, { rx: 0.75 * side }),
      boxAt(0.035, 0.05, 0.2, IRON, FACE + 0.18, 2.06, -0.12 * side, { rx: 0.75 * side }),
    );
  }
  return parts;
}

function rails(): BufferGeometry[] {
  // Centred half their length beyond `FACE`, the rails begin right at the timbers. Their underside
  // and the planks' top are both at 0.075.
  const parts = [-0.26, 0.26].map((z) => boxAt(2.6, 0.05, 0.06, IRON, FACE + 1.3, 0.1, z));
  for (let k = 0; k < 9; k++) {
    parts.push(boxAt(0.13, 0.05, 0.86, jitterColor(0x5a4026, k, 0.12), FACE + 0.12 + 0.3 * k, 0.05, 0, { m: PLANK }));
  }
  return parts;
}

export function mineMouthGeometry(): BufferGeometry[] {
  const parts = [
    ...mound(),
    ...portal(),
    ...rails(),
    ...placeParts(oreCart(0, 0, 2), { x: FACE + 1.7, y: 0.06, ry: RIGHT_ANGLE }),
    ...lanternParts(FACE + 0.3, 1.08, 0.72, 0xffc860, 1.2),
    ...rockPile(FACE + 1.1, -1.25, 0.38, 5, 2),
    ...crate(FACE + 0.7, 1.35, 0.42, { ry: 0.4 }),
    drumAt(0.025, 0.025, 0.9, 5, IRON, FACE + 1.9, 0.04, 0.85, { rx: RIGHT_ANGLE, ry: 0.5 }),
  ];
  for (let k = 0; k < 4; k++) {
    const size = 0.12 + 0.07 * hashPair(k, 2);
    // Odd lumps fall on one side of the track, even ones on the other.
    const z = (k % 2 ? 0.75 : -0.7) - 0.1 * hashPair(k, 6);
    parts.push(boxAt(size, size, size, jitterColor(0xb08a4a, k, 0.2), FACE + 0.6 + 0.55 * k, size / 2, z, { ry: k }));
  }
  return parts;
}
