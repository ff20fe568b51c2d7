/*
 * Builds the scenery as joined geometries: an ore vein by kind, a landing with its frame, ladder
 * and three tracks, and the flat planes that stand for its light. The landing and its light come
 * from separate calls that share no state. They fit together because both take the tracks from the
 * same mouth number, which seeds the random draws. A track is laid out along +x first and then
 * turned to its angle, and the lamps of the light go the same way.
 */
import { type BufferGeometry, OctahedronGeometry, PlaneGeometry } from 'three';
import { hashPair, jitterColor, shadeColor } from '../../art/models/buildings/kit/color';
import { boxAt, coneAt, drumAt } from '../../art/models/buildings/kit/forms';
import { flatNormals } from '../../art/models/buildings/kit/solids';
import { crate, lanternParts } from '../../art/models/buildings/props';
import { oreCart, rockPile } from '../../art/models/buildings/rocks';
import { DETAIL_MAT } from '../../art/models/detail';
import { coloredMesh, hexLighten, joinParts, placeParts } from '../../art/models/kit';
import { seededRandom } from '../../core/rand';

/** What stands in the Depths: ore in its rock, and below every mouth a landing with its tracks. */

const { LOG, PLANK } = DETAIL_MAT;
const TIMBER = 0x6a4a30;
const PLANKS = 0x5a4030;
const IRON = 0x6a6e76;

// Veins

/** Iron, gold, gems, and crystal from deep below. */
const ORE_COLORS: readonly (readonly [main: number, other: number])[] = [
  [0xd08a5a, 0xe8c0a0],
  [0xf0c040, 0xfff0a0],
  [0x50d8a0, 0xff70b0],
  [0x80d0ff, 0xc890ff],
];

/**
 * Rows are x, y, z and radius. The order matters too, since the index picks colour and turn.
 */
const NUGGETS = [
  [0.15, 0.78, 0.1, 0.17],
  [-0.3, 0.62, 0.3, 0.14],
  [0.35, 0.62, -0.4, 0.15],
  [0.62, 0.42, -0.2, 0.12],
  [-0.55, 0.38, 0.45, 0.11],
  [-0.1, 0.55, -0.45, 0.13],
  [0.4, 0.5, 0.35, 0.1],
] as const;

/**
 * Rows are x, z, length, and the tilt about x and z.
 */
const SPIKES = [
  [0, 0, 1.5, 0, 0],
  [0.35, 0.1, 1, 0.2, -0.45],
  [-0.3, 0.2, 0.9, 0.5, 0.3],
  [0.1, -0.35, 1.1, -0.45, 0.1],
  [-0.15, -0.2, 0.7, -0.2, 0.6],
] as const;

/**
 * Kind 3 is built of spikes, any other kind of nuggets. A kind without a row in the colour table
 * still gives a vein, in white.
 */
export function depthsOreGeometry(kind: number): BufferGeometry {
  const [main, other] = ORE_COLORS[kind] ?? [0xffffff, 0xffffff];
  if (kind === 3) {
    return joinParts(
      SPIKES.map(([x, z, length, rx, rz]) => {
        // Raised by half its length, the spike has its foot at the origin, so the tilt below
        // swings it about the foot and not the middle.
        const spike = coneAt(0.12, length, 5, Math.abs(x) > 0.2 ? other : main, 0, length / 2, 0);
        return flatNormals(placeParts([spike], { x, y: 0.45, z, rx, rz })[0] as BufferGeometry);
      }),
    );
  }
  return joinParts(
    NUGGETS.map(([x, y, z, radius], j) => {
      // The first nugget is a lightened main colour, numbers 2 and 5 take the other colour, and
      // the rest the plain main one.
      const color = j % 3 === 2 ? other : j ? main : hexLighten(main, 0.2);
      const nugget = new OctahedronGeometry(radius * (kind === 2 ? 1.2 : 1));
      return flatNormals(coloredMesh(nugget, color, { x, y, z, rx: 0.7 * j, rz: 1.3 * j }));
    }),
  );
}

// Landings

/** From the floor up through the mouth, leaning a little back. */
function ladder(): BufferGeometry[] {
  const parts = [-0.36, 0.36].map((z) => boxAt(0.1, 18, 0.1, TIMBER, 0.3 - 0.54, 9, z, { rz: 0.06, m: LOG }));
  for (let y = 0.4; y < 18; y += 0.45) parts.push(boxAt(0.07, 0.06, 0.74, PLANKS, 0.3 - 0.06 * y, y, 0));
  return parts;
}

function headframe(): BufferGeometry[] {
  const parts = [boxAt(3.4, 0.1, 3.4, PLANKS, 0, 0.05, 0, { m: PLANK })];
  for (const [k, x, z] of [[0, -1.6, -1.6], [1, 1.6, -1.6], [2, 1.6, 1.6], [3, -1.6, 1.6]] as const) // biome-ignore format: four corners
    parts.push(boxAt(0.2, 3.4, 0.2, jitterColor(TIMBER, k, 0.14), x, 1.7, z, { m: LOG }));
  for (const side of [-1.6, 1.6]) {
    parts.push(
      boxAt(3.6, 0.2, 0.2, TIMBER, 0, 3.4, side, { m: LOG }),
      boxAt(0.2, 0.2, 3.6, TIMBER, side, 3.4, 0, { m: LOG }),
    );
  }
  return parts;
}

/** Metres from one timber frame over the rails to the next; under each hangs a lantern. */
const FRAME = 7;
/**
 * Read by both the tracks and the light, so halos and pools move along with the lanterns.
 */
const LANTERN = { y: 2.06, z: 1.4 } as const;
const HALO = 2.4;

interface Track {
  readonly angle: number;
  readonly length: number;
}

/**
 * The draws come in a fixed order, so a mouth gets the same tracks on each call. Each angle strays
 * at most 0.3 from its third of the circle, which keeps two tracks about 1.5 radians apart or
 * more.
 */
function tracksOf(mouth: number): readonly Track[] {
  const rng = seededRandom(311 + 97 * mouth);
  const start = 2 * Math.PI * rng();
  return [0, 1, 2].map((j) => ({
    angle: start + (j * 2 * Math.PI) / 3 + 0.6 * (rng() - 0.5),
    length: 26 + 20 * rng(),
  }));
}

/** Runs along +x from the landing: rails on sleepers, under timber frames with lanterns. */
function track(length: number, seed: number, cart: boolean): BufferGeometry[] {
  // Rails and sleepers cover the first 0.7 of the length, while the frames go on to the end. For
  // length 30 the rails run from x = 2 to 21.
  const laid = 0.7 * length;
  const parts = [-0.3, 0.3].map((z) => boxAt(laid - 2, 0.05, 0.05, IRON, 1 + laid / 2, 0.09, z));
  for (let x = 2; x < laid; x += 0.9)
    parts.push(boxAt(0.12, 0.05, 0.85, jitterColor(PLANKS, seed + x, 0.14), x, 0.04, 0, { m: PLANK }));
  // For length 30 the frames stand at 7, 14, 21 and 28. landingLight counts them as ceil(30 / 7) -
  // 1 = 4, so both must change together.
  for (let x = FRAME, n = 0; x < length; x += FRAME, n++) {
    for (const side of [-2.1, 2.1])
      parts.push(boxAt(0.2, 2.6, 0.2, jitterColor(TIMBER, seed + side + n, 0.12), x, 1.3, side, { m: LOG }));
    parts.push(boxAt(0.22, 0.22, 4.6, shadeColor(TIMBER, 0.9), x, 2.6, 0, { m: LOG }));
    parts.push(...lanternParts(x, LANTERN.y, LANTERN.z, 0xffc860, 1.5));
  }
  if (cart) parts.push(...placeParts(oreCart(0, 0, seed), { x: 6, y: 0.08, ry: Math.PI / 2 }));
  return parts;
}

export function landingGeometry(mouth: number): BufferGeometry {
  const parts = [
    ...headframe(),
    ...ladder(),
    drumAt(0.24, 0.3, 0.35, 8, 0xb89a6a, -1.1, 0.27, 1.1),
    ...rockPile(2.4, -2, 0.55, mouth + 3, 3),
    ...crate(-2.3, -1.9, 0.5, { color: jitterColor(0x7a5a3a, mouth, 0.15), ry: hashPair(mouth, 5) }),
    ...lanternParts(1.7, 2.9, 1.7, 0xffc860, 1.6),
  ];
  tracksOf(mouth).forEach(({ angle, length }, j) => {
    // A positive turn about y carries +x towards -z, hence the minus sign. The first track alone
    // gets the cart.
    parts.push(...placeParts(track(length, mouth + 7 + j, j === 0), { ry: -angle }));
  });
  return joinParts(parts);
}

/** Pools of light on the ground: a wide one below the mouth, and one under each lantern of the tracks, which has a halo. */
export function landingLight(mouth: number): BufferGeometry {
  const pool = (size: number): BufferGeometry => new PlaneGeometry(size, size).rotateX(-Math.PI / 2);
  // Whichever way one looks, some of them face him.
  const halo = [0, 1, 2, 3].map((n) => new PlaneGeometry(HALO, HALO).rotateX(-0.7).rotateY((n * Math.PI) / 2));
  // The halo faces are moved in place, which is fine as nothing else uses them. The centre of the
  // halo sits 0.15 above the lantern's height.
  const lamp = joinParts([pool(9), ...halo.map((face) => face.translate(0, LANTERN.y + 0.15, 0))]);
  // The lamp is cloned because translate and rotateY change a geometry in place. The shift comes
  // before the turn, since the turn goes about the middle of the landing.
  const lamps = tracksOf(mouth).flatMap(({ angle, length }) =>
    Array.from({ length: Math.ceil(length / FRAME) - 1 }, (_, n) =>
      lamp
        .clone()
        .translate(FRAME * (n + 1), 0, LANTERN.z)
        .rotateY(-angle),
    ),
  );
  return joinParts([pool(24), ...lamps]);
}
