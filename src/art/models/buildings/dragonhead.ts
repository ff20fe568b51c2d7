/*
 * Builds a horned head with open jaws from simple solids and sorts them into two lists: the mouth
 * and eyes go under glow, the other parts under lit. Parts on the middle plane come first, then
 * one loop adds the paired ones by multiplying z with the side. A caller has to place both lists
 * with the same transform, or the fire leaves the jaws.
 */
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { type LitAndGlow, spikeToward } from './towerkit';

/** A dragon's head of iron that breathes fire along -x. */

const HEAD = 0xa8402e;
const HORN = 0xe8d8b0;

export function dragonHead(metal: number, mouth: number, eye: number): LitAndGlow {
  const jaw = shadeColor(HEAD, 0.72);
  const lit = [
    ballAt(0.26, HEAD, -0.12, 0.06, 0, { sx: 1.2, sy: 0.9 }),
    boxAt(0.44, 0.17, 0.32, HEAD, -0.46, 0.08, 0, { rz: 0.12 }),
    boxAt(0.1, 0.06, 0.34, metal, -0.68, 0.14, 0),
    boxAt(0.42, 0.09, 0.28, jaw, -0.42, -0.2, 0, { rz: 0.38 }),
    drumAt(0.22, 0.2, 0.36, 9, jaw, 0.1, 0, 0, { rz: RIGHT_ANGLE, m: DETAIL_MAT.SLATE }),
    ...[-0.1, 0, 0.1].map((z) =>
      coneAt(0.05, 0.16, 5, metal, Math.abs(z) - 0.04, 0.3 - 0.5 * Math.abs(z), z, { rz: -0.4 }),
    ),
  ];
  const glow = [boxAt(0.32, 0.06, 0.22, mouth, -0.44, -0.06, 0, { rz: 0.18 })];
  for (const side of SIDES) {
    // The lower teeth are laid out from the jaw's centre, so they can take the jaw's own shift and
    // tilt. The one at -0.54 starts at -0.54 + 0.42 = -0.12 and then gets the same -0.42, -0.2 and
    // 0.38 as the jaw box.
    lit.push(
      spikeToward([-0.02, 0.2, 0.15 * side], [0.32, 0.5, 0.3 * side], 0.07, 0.46, HORN, 7),
      boxAt(0.1, 0.05, 0.05, metal, -0.3, 0.2, 0.14 * side),
      ...[-0.58, -0.44].map((x) => coneAt(0.03, 0.09, 4, HORN, x, -0.01, 0.12 * side, { rx: Math.PI })),
      ...placeParts(
        [-0.54, -0.4].map((x) => coneAt(0.025, 0.07, 4, HORN, x + 0.42, 0.07, 0.1 * side)),
        { x: -0.42, y: -0.2, rz: 0.38 },
      ),
    );
    glow.push(ballAt(0.045, eye, -0.32, 0.15, 0.16 * side));
  }
  return { lit, glow };
}
