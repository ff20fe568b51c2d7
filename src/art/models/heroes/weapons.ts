/*
 * Builds the geometry of what a hero holds and works out where its tip rests. A weapon's name
 * picks a builder from a table; weaponParts joins the coloured parts it returns, and
 * weaponGeometry finishes them. weaponTipPoint takes the same path once for each mix of weapon,
 * attack and body, measures the vertices in the resting pose and keeps the result in a shared map.
 */
import { type BufferGeometry, Euler, TorusGeometry, Vector3 } from 'three';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, joinParts, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { axeMesh } from './berserker';
import { raygunMesh } from './cyborg';
import { pitchforkMesh } from './farmer';
import { fistMesh } from './golem';
import { weaponMesh } from './heromesh';
import { wandMesh } from './mage';
import { syringeMesh } from './medic';
import { WEAPON_HAND } from './parts';
import { pistolMesh } from './pirate';
import { handHeight, SWING_REST, weaponReach } from './poses';
import { sunStaffMesh } from './priest';
import { crossbowMesh } from './ranger';
import { launcherMesh } from './rocket';
import { daggerMesh } from './rogue';
import { totemMesh } from './shaman';
import { megaphoneMesh } from './streamer';
import { hammerMesh } from './tank';
import { swordMesh } from './warrior';
import { lightningOrb } from './wisp';

/** What heroes hold: gripped at the origin, pointing along +x. */

function wrench(): BufferGeometry[] {
  const steel = 0xb8c0c8;
  // The ring covers 1.4π, or 252°, which leaves a gap of 108° centred on 306°; the turn of 0.3π,
  // or 54°, about z brings that gap round to +x, so the jaw opens forward.
  const jaw = new TorusGeometry(0.13, 0.045, 6, 10, 1.4 * Math.PI);
  return [
    coloredMesh(boxPrim(0.56, 0.05, 0.09), steel, { x: 0.2 }),
    coloredMesh(boxPrim(0.24, 0.07, 0.12), 0xd03030, { x: -0.04 }),
    coloredMesh(jaw, steel, { x: 0.58, rx: RIGHT_ANGLE, rz: 0.3 * Math.PI }),
    coloredMesh(cylinderPrim(0.035, 0.035, 0.08, 8), 0x8a929e, { x: 0.42, rx: RIGHT_ANGLE }),
  ];
}

function blunderbuss(): BufferGeometry[] {
  const wood = 0x8a5a2b;
  const iron = 0x3a3f48;
  // Turning the barrel by minus a right angle sends its wide end to +x. It is 0.52 long around x
  // 0.38, so it ends at 0.64; the dark disc at 0.645 is 0.01 thick and starts just there, which
  // makes it read as the bore.
  return [
    coloredMesh(boxPrim(0.34, 0.11, 0.09), wood, { x: -0.04, y: -0.02, rz: 0.12 }),
    coloredMesh(boxPrim(0.12, 0.14, 0.085), wood, { x: -0.22, y: -0.06, rz: 0.3 }),
    coloredMesh(cylinderPrim(0.09, 0.045, 0.52, 10), 0xd0a040, { x: 0.38, rz: -RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.075, 0.075, 0.01, 10), 0x2a2a2a, { x: 0.645, rz: RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.06, 0.06, 0.035, 8), 0x8a6a20, { x: 0.25, rz: RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.08, 0.08, 0.035, 8), 0x8a6a20, { x: 0.48, rz: RIGHT_ANGLE }),
    coloredMesh(boxPrim(0.05, 0.07, 0.03), iron, { x: 0.1, y: 0.08, rz: -0.4 }),
    coloredMesh(new TorusGeometry(0.04, 0.01, 4, 8), iron, { x: 0.08, y: -0.08 }),
  ];
}

function luteNeck(wood: number, dark: number): BufferGeometry[] {
  // Height on the head, and the side of the peg. The head leans back by 0.55, whose tangent is
  // about 0.6, so a peg's x falls by 0.6 per unit of height: -0.05 at 0.66 and -0.122 at 0.78.
  const pegs: readonly (readonly [number, number])[] = [
    [0.66, 1],
    [0.72, -1],
    [0.78, 1],
  ];
  return [
    coloredMesh(boxPrim(0.044, 0.42, 0.06), wood, { x: 0.01, y: 0.43 }),
    coloredMesh(boxPrim(0.012, 0.4, 0.064), dark, { x: 0.036, y: 0.43 }),
    coloredMesh(boxPrim(0.04, 0.16, 0.054), wood, { x: -0.025, y: 0.7, rz: 0.55 }),
    ...[0.29, 0.38, 0.47, 0.56].map((y) => coloredMesh(boxPrim(0.016, 0.007, 0.066), 0xd8d0c0, { x: 0.044, y })),
    ...[-0.02, 0, 0.02].map((z) => coloredMesh(boxPrim(0.005, 0.8, 0.005), 0xf4f0e0, { x: 0.064, y: 0.25, z })),
    ...pegs.map(([y, side]) =>
      coloredMesh(cylinderPrim(0.011, 0.011, 0.1, 5), dark, {
        x: -0.05 - 0.6 * (y - 0.66),
        y,
        z: 0.05 * side,
        rx: RIGHT_ANGLE,
      }),
    ),
  ];
}

/** Built upright, then laid across the bard's belly. */
function lute(): BufferGeometry[] {
  const wood = 0x9a5a2a;
  const dark = 0x3a2010;
  const gold = 0xf0c040;
  const red = 0xcc3038;
  const parts = [
    coloredMesh(spherePrim(0.2, 14, 10), wood, { x: -0.02, sx: 0.55, sy: 1.25 }),
    coloredMesh(spherePrim(0.19, 14, 10), 0xe8c48a, { x: 0.035, sx: 0.12, sy: 1.22 }),
    coloredMesh(new TorusGeometry(0.19, 0.012, 4, 22).rotateY(RIGHT_ANGLE), dark, { x: 0.035, sy: 1.22 }),
    coloredMesh(cylinderPrim(0.055, 0.055, 0.012, 14).rotateZ(RIGHT_ANGLE), 0x1e1008, { x: 0.058, y: 0.06 }),
    coloredMesh(new TorusGeometry(0.06, 0.011, 4, 16).rotateY(RIGHT_ANGLE), gold, { x: 0.058, y: 0.06 }),
    coloredMesh(boxPrim(0.024, 0.026, 0.11), dark, { x: 0.062, y: -0.15 }),
    ...luteNeck(wood, dark),
    coloredMesh(conePrim(0.03, 0.06, 6).rotateZ(Math.PI), red, { y: -0.28 }),
    coloredMesh(spherePrim(0.025, 5, 4), gold, { y: -0.25 }),
    ...[-0.016, 0, 0.016].map((z) => coloredMesh(boxPrim(0.008, 0.09, 0.008), red, { y: -0.35, z })),
  ];
  // Two placements, because turns don't commute: the tilt about x first lays the neck mostly along
  // -z, then the lute as a whole is turned about y and moved.
  return placeParts(placeParts(parts, { rx: -1.25 }), { x: 0.37, y: -0.12, z: -0.15, ry: 0.13 });
}

/** By the class's weapon. */
const WEAPONS: Readonly<Record<string, () => BufferGeometry[]>> = {
  lightning: lightningOrb,
  syringe: syringeMesh,
  dagger: daggerMesh,
  rocket: launcherMesh,
  wrench,
  blunderbuss,
  wand: wandMesh,
  lute,
  pitchfork: pitchforkMesh,
  pistol: pistolMesh,
  raygun: raygunMesh,
  fist: fistMesh,
  totem: totemMesh,
  axe: axeMesh,
  sunstaff: sunStaffMesh,
  megaphone: megaphoneMesh,
  sword: swordMesh,
  crossbow: crossbowMesh,
  hammer: hammerMesh,
};

/**
 * A name that isn't in the table gets a plain bar, so the caller has something to show.
 */
export function weaponParts(weapon: string): BufferGeometry {
  const build = WEAPONS[weapon];
  return build ? joinParts(build()) : coloredMesh(boxPrim(0.4, 0.1, 0.1), 0xd8dde6);
}

/** Builds anew on every call; views keep it by weapon. */
export function weaponGeometry(weapon: string): BufferGeometry {
  return weaponMesh(weaponParts(weapon));
}

const tips = new Map<string, Vector3>();

/** Ready for figures whose weapon isn't built: where its tip is at rest, in their frame. Shared: don't change it. */
export function weaponTipPoint(weapon: string, attack: string, body?: string): Vector3 {
  // Attack and body belong in the key: the attack sets the turn and the reach, the body the height
  // of the hand.
  const key = `${weapon}:${attack}:${body ?? ''}`;
  const known = tips.get(key);
  if (known) return known;
  const geometry = weaponGeometry(weapon);
  const position = geometry.getAttribute('position');
  const turn = attack === 'melee' ? new Euler(0, SWING_REST.yaw, SWING_REST.roll) : new Euler();
  const reach = weaponReach(weapon, attack);
  const points = Array.from({ length: position.count }, (_, i) =>
    new Vector3().fromBufferAttribute(position, i).multiplyScalar(reach).applyEuler(turn),
  );
  geometry.dispose();
  const farthest = points.reduce((most, point) => Math.max(most, point.x + point.y), Number.NEGATIVE_INFINITY);
  const tip = new Vector3();
  let count = 0;
  for (const point of points) {
    // The tip is the mean of the points within 0.08 of the farthest by x + y, so it sits in the
    // middle of the end and not on one corner. With a farthest of 1.2, points from 1.12 on count;
    // the farthest itself passes, so there is one to divide by.
    if (point.x + point.y < farthest - 0.08) continue;
    tip.add(point);
    count++;
  }
  // Moves the tip from the grip to the figure's frame; the height comes from the body, not from
  // WEAPON_HAND.
  tip.divideScalar(count).add(new Vector3(WEAPON_HAND[0], handHeight(body), WEAPON_HAND[2]));
  tips.set(key, tip);
  return tip;
}
