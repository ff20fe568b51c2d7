/*
 * Adds the pieces that depend on the chosen tactics to the scenery lists. Each model is built
 * around its own origin with -x toward the city, then siegeParts turns it and sets it down by
 * depth and side. The gate leaves are hung in every battle, and the defenders' sortie decides both
 * their angle and where the ram stands.
 */
import { ballAt, boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import { hexScale, type Parts, placeParts, rodBetween } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import { type BackdropParts, jitter, type SiegeLook } from './kit';
import { ATTACKER_BLUE, HIDE, IRON, TIMBER, TIMBER_DARK } from './siegefield';
import { gateLeafPart, siegeParts, wallTopPoint } from './siegekit';

/** What the tactics of both sides bring to a siege: ladders and a tower, a ram, open gates, boiling oil. */

const { CLOTH, PLANK } = DETAIL_MAT;
/**
 * Radians: about 95 degrees, so the leaves swing slightly past square.
 */
const OPEN = 1.66;
const CLOSED = 0.02;

/** Its foot stands toward the field. */
function ladder(): Parts {
  // Rungs run from -2.9 in steps of 0.46 up to 3.08, fourteen in all.
  const long = 6.4;
  const parts = [-0.36, 0.36].map((z) => boxAt(0.1, long, 0.1, TIMBER, 0, 0, z));
  for (let y = -long / 2 + 0.3; y < long / 2; y += 0.46)
    parts.push(boxAt(0.07, 0.07, 0.72, hexScale(TIMBER, 1.25), 0, y, 0));
  // Tilted by 0.36, half the length spans 3.2 * cos(0.36), nearly 3 in height, so a lift of 3
  // brings the foot to the ground. The top leans about 1.1 toward the wall.
  return placeParts(parts, { y: 3, rz: 0.36 });
}

/**
 * Drums stand upright by default, hence the quarter turn that lays their axle along z. The centre
 * is as high as the radius, so the wheels touch the ground, and the hub is thicker than the wheel
 * to show on both faces.
 */
export function wheels(x: number, z: number, radius: number): Parts {
  return [-1, 1].flatMap((side) =>
    [-1, 1].flatMap((end) => [
      drumAt(radius, radius, 0.18, 10, TIMBER_DARK, end * x, radius, side * z, { rx: Math.PI / 2 }),
      drumAt(0.3 * radius, 0.3 * radius, 0.24, 6, IRON, end * x, radius, side * z, { rx: Math.PI / 2 }),
    ]),
  );
}

/** Rolls toward -x, where its bridge hangs out. */
function siegeTower(): Parts {
  const parts = [...wheels(1.3, 1.7, 0.6)];
  for (const x of [-1.4, 1.4]) for (const z of [-1.4, 1.4]) parts.push(boxAt(0.26, 8.4, 0.26, TIMBER, x, 4.7, z));
  for (const y of [1, 3.6, 6.1, 8.6]) parts.push(boxAt(3.2, 0.16, 3.2, hexScale(TIMBER, 1.2), 0, y, 0, { m: PLANK }));
  for (const z of [-1.52, 1.52]) parts.push(boxAt(2.6, 6.6, 0.08, HIDE, 0, 4.6, z, { m: CLOTH }));
  for (const z of [-1.52, 1.52])
    for (const y of [2.3, 4.8, 7.3]) parts.push(boxAt(2.9, 0.14, 0.12, TIMBER_DARK, 0, y, z));
  // The front hide ends at 5.95, where the bridge begins. The bridge reaches to about x = -3.9, so
  // with the tower at depth 11.4 its end lies just over the wall's middle line at 15.
  parts.push(
    boxAt(0.08, 4.9, 2.6, HIDE, -1.52, 3.5, 0, { m: CLOTH }),
    boxAt(2.6, 0.12, 2, hexScale(TIMBER, 1.25), -2.6, 5.85, 0, { rz: 0.2, m: PLANK }),
    drumAt(0.05, 0.06, 2.6, 5, TIMBER_DARK, 1.3, 9.9, 1.3),
    prismPart([[0, 0], [1.3, -0.35], [0, -0.75]], 0.04, ATTACKER_BLUE, { x: 1.3, y: 11.1, z: 1.3, m: CLOTH }), // biome-ignore format: a flag
  );
  for (const x of [-1.5, 1.5]) parts.push(boxAt(0.1, 0.8, 3, HIDE, x, 9, 0, { m: CLOTH }));
  return parts;
}

/** A log under a roof of hides; it strikes toward -x. */
export function ramParts(): Parts {
  const parts = [...wheels(1.7, 1.15, 0.45)];
  for (const x of [-1.8, 0, 1.8]) for (const z of [-0.95, 0.95]) parts.push(boxAt(0.2, 2.4, 0.2, TIMBER, x, 1.4, z));
  // Both roof halves slope down and outward and meet under the ridge beam; the ropes hang the log
  // from there.
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(4.6, 0.1, 1.6, HIDE, 0, 2.72, 0.68 * side, { rx: 0.5 * side, m: CLOTH }),
      boxAt(4.2, 0.2, 0.2, TIMBER_DARK, 0, 0.7, 0.95 * side),
      rodBetween([side, 2.6, 0], [side, 1.5, 0], 0.05, 0xc8b080),
    );
  }
  parts.push(
    boxAt(4.7, 0.16, 0.16, TIMBER_DARK, 0, 3.05, 0),
    drumAt(0.32, 0.3, 5.6, 9, hexScale(TIMBER, 1.25), -0.6, 1.4, 0, { rz: Math.PI / 2 }),
    drumAt(0.4, 0.4, 0.7, 9, IRON, -3.5, 1.4, 0, { rz: Math.PI / 2 }),
    ballAt(0.36, IRON, -3.85, 1.4, 0),
  );
  return parts;
}

function cauldron({ solid, glow, vents }: BackdropParts, along: number): void {
  const [x, z] = wallTopPoint(along, 0.25);
  solid.push(
    drumAt(0.55, 0.36, 0.6, 10, IRON, x, 9.25, z),
    drumAt(0.6, 0.6, 0.08, 10, hexScale(IRON, 1.4), x, 9.53, z),
  );
  // The hot surface goes into the glow list, a hair above the rim so that the iron does not cover
  // it.
  glow.push(drumAt(0.48, 0.48, 0.04, 10, 0xff9a30, x, 9.58, z));
  vents.push([x, z, 9.7]);
}

export function dressSiege(parts: BackdropParts, random: Random, { tac, dtac }: SiegeLook): void {
  const { solid } = parts;
  const sally = dtac === 'sortie';
  for (const side of [-1, 1] as const) solid.push(gateLeafPart(side, sally ? OPEN : CLOSED));
  if (tac === 'storm') {
    // A fresh ladder for each place, because siegeParts moves the geometry it is given. The gap
    // from -11.5 to 11.5 keeps the gate free, and the tower at -16.5 fits halfway between two
    // ladders.
    for (const v of [-31.5, -21.5, -11.5, 11.5, 21.5, 31.5])
      solid.push(...siegeParts(ladder(), 13.5, v + jitter(random, 0.5)));
    solid.push(...siegeParts(siegeTower(), 11.4, -16.5));
  }
  // Before closed leaves the ram's head reaches depth 15.1, right at the gate. In a sortie it
  // stands askew to the side, clear of the way out.
  if (tac === 'gate')
    solid.push(...(sally ? siegeParts(ramParts(), 7.5, -7, { ry: 0.6 }) : siegeParts(ramParts(), 10.9, 0)));
  if (dtac === 'oil') for (const along of [-2.2, 2.2]) cauldron(parts, along);
}
