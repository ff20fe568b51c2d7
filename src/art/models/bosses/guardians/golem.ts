/*
 * Builds either golem from one set of part functions, steered by a small record of colours and a
 * flag for the richer one. The parts are modelled at unit size with +x forward and side mirroring
 * z; guardianGolem scales pieces, joints and clips by the same factor while it hangs them on the
 * bones. Colour variation comes from hashes of position instead of a random generator, so the
 * order of calls does not affect it. The poleaxe hangs on the right arm's bone and the shield
 * shares the left arm's.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../../core/math';
import { ballAt, boxAt, coneAt, drumAt } from '../../buildings/kit/forms';
import { hexMix, hexScale, type Parts, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../../kit';
import { hash2, recolorFaces, spikeCone, torusArc } from '../bosskit';
import { RigBuilder } from '../rig';
import { ballPart } from '../solids';
import { membrane } from '../tubes';
import { golemClips } from './clips';

/** The golems of the Stone Hall: the Stone Warden, and the larger one of bronze and gold. */

const STONE = 0x9a927e;
const IRON = 0x3a3c44;
const BAND = 0x5a4a36;
const MOSS = 0x6a8a44;
const GOLD = 0xe8b83a;
const RIVET = 0x9a9aa2;

/** What tells the two apart. */
interface Make {
  readonly bronze: boolean;
  /**
   * Trim on knees, belt, shoulders, helmet, wrists and pole: gold on the bronze golem, plain iron
   * on the other.
   */
  readonly accent: number;
  /**
   * Colour of the shoulder bars, the runes and the ball on the shield. The eye slit does not
   * follow it.
   */
  readonly glow: number;
}

/** Stone that has stood for long: no two faces alike, here and there moss. */
const mottled = (part: BufferGeometry, color = STONE): BufferGeometry =>
  recolorFaces(part, (x, y, z) => {
    // The hash depends on where a face lies at the moment of the call, so moving a part before it
    // is mottled changes its pattern.
    const h = hash2(9 * x + 5 * z, 7 * y);
    // Below 0.1 the face turns to moss by 55 percent; otherwise its brightness follows the hash,
    // so h = 0.5 gives 0.88 + 0.1 = 0.98 of the base colour.
    return h < 0.1 ? hexMix(color, MOSS, 0.55) : hexScale(color, 0.88 + 0.2 * h);
  });

function leg(side: number, { accent }: Make): Parts {
  // Lower joints use 1.05 and 1.08 times this, so the legs spread slightly on the way down. The
  // knee ball covers the seam where the two tubes meet.
  const z = 0.32 * side;
  return [
    tubeBetween([0, 1.35, z], [0.05, 0.75, 1.05 * z], 0.2, 0.17, IRON, 8),
    mottled(ballAt(0.2, STONE, 0.05, 0.75, 1.05 * z, { sx: 1, sy: 0.9, sz: 1 })),
    spikeCone([0.22, 0.78, 1.05 * z], [1, 0.2, 0], 0.06, 0.18, accent, 4),
    tubeBetween([0.05, 0.75, 1.05 * z], [0, 0.2, 1.08 * z], 0.18, 0.22, STONE, 8),
    mottled(boxAt(0.08, 0.4, 0.3, STONE, 0.21, 0.46, 1.07 * z, { rz: 0.08 })),
    boxAt(0.62, 0.22, 0.34, IRON, 0.1, 0.11, 1.08 * z),
    ...[-1, 0, 1].map((k) => ballAt(0.035, RIVET, 0.41, 0.14, 1.08 * z + 0.1 * k)),
  ];
}

function waist({ accent }: Make): Parts {
  // Rounding puts neighbouring faces into cells of 1/12 radian by 1/30 in height. Faces in one
  // cell share a shade, which gives a woven look instead of noise on every face.
  const skirt = recolorFaces(drumAt(0.52, 0.6, 0.42, 16, 0x6a6c74, 0, 1.18, 0), (x, y, z) =>
    hexScale(0x6a6c74, 0.8 + 0.35 * hash2(Math.round(12 * Math.atan2(z, x)), Math.round(30 * y))),
  );
  const plates = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * k) / 8;
    // Plate and rivet take the same angle at two radii, 0.58 and 0.63, so the rivet sits on the
    // plate's outer face. The plate turns by -a because a positive turn about y carries +x towards
    // -z.
    const at = (r: number): readonly [number, number] => [r * Math.cos(a), r * Math.sin(a)];
    const [x, z] = at(0.58);
    const [rx, rz] = at(0.63);
    return [mottled(boxAt(0.06, 0.5, 0.32, STONE, x, 1.12, z, { ry: -a })), ballAt(0.035, accent, rx, 1.28, rz)];
  });
  return [
    drumAt(0.5, 0.46, 0.3, 12, BAND, 0, 1.45, 0),
    skirt,
    ...plates.flat(),
    torusArc(0.5, 0.06, 0x4a3020, { y: 1.62, rx: RIGHT_ANGLE }),
    boxAt(0.08, 0.2, 0.26, accent, 0.54, 1.62, 0),
    boxAt(0.04, 0.1, 0.14, 0x1a1612, 0.58, 1.62, 0),
  ];
}

function shoulder(side: number, { bronze, accent, glow }: Make): Parts {
  const z = 0.72 * side;
  // The bronze golem gets three spikes a shoulder and the stone one two. An x of 0.18 also tilts
  // its spike forward by 0.6 * 0.18, so the outer ones splay apart.
  const spikes = (bronze ? [-0.18, 0, 0.18] : [-0.12, 0.12]).map((x) =>
    spikeCone([x, 2.66, 1.12 * z], [0.6 * x, 1, 0.5 * side], 0.07, 0.32, IRON, 5, bronze ? GOLD : STONE),
  );
  return [
    mottled(ballPart(0.36, STONE, [0, 0, 0], 12, 9).scale(1, 0.75, 1).translate(0, 2.45, z)),
    torusArc(0.34, 0.035, accent, { y: 2.38, z, rx: RIGHT_ANGLE }),
    ...spikes,
    boxAt(0.08, 0.05, 0.34, glow, 0.33, 2.45, z),
  ];
}

function chest(make: Make): Parts {
  const { bronze, glow } = make;
  // The ball is squashed at the origin and moved afterwards. In the other order the scaling would
  // shift the centre too: a height of 2.06 would become 2.06 * 0.82, about 1.69.
  const plate = ballPart(0.6, hexScale(STONE, 0.8), [0, 0, 0], 12, 9).scale(0.55, 0.82, 0.95).translate(0.36, 2.06, 0);
  const rivets = SIDES.flatMap((s) =>
    [0, 1, 2, 3].map((k) => ballAt(0.035, 0xc8c0b0, 0.66, 1.84 + 0.15 * k, 0.16 * s)),
  );
  // Going up, the bars shorten from 0.17 to 0.14 to 0.11 and step back by 0.02, following the
  // curve of the chest. The turn of 0.5 * -s makes each column face outwards on its own side.
  const runes = SIDES.flatMap((s) =>
    [0, 1, 2].map((k) =>
      boxAt(0.04, 0.035, 0.17 - 0.03 * k, glow, 0.62 - 0.02 * k, 1.9 + 0.15 * k, 0.34 * s, { ry: 0.5 * -s }),
    ),
  );
  const medal = [
    torusArc(0.14, 0.035, GOLD, { x: 0.72, y: 2.15, ry: RIGHT_ANGLE }, 18),
    ballAt(0.09, 0xff5a3a, 0.73, 2.15, 0),
  ];
  // The cape hangs from one point behind the neck to three low ones. Like the medal, it is added
  // just for the bronze golem.
  const cape = membrane(
    [-0.45, 2.55, 0],
    [
      [-0.95, 0.3, -1.05],
      [-1.12, 0.2, 0],
      [-0.95, 0.3, 1.05],
    ],
    { inner: 0x8a2a24, outer: 0x5a1a18, vein: GOLD, sag: 0.12, columns: 8, rows: 6 },
  );
  return [
    mottled(ballPart(0.72, STONE, [0, 0, 0], 16, 12).scale(1, 0.95, 0.78).translate(0, 2.05, 0)),
    plate,
    ...rivets,
    ...runes,
    ...(bronze ? [...medal, ...cape] : []),
    ...SIDES.flatMap((side) => shoulder(side, make)),
    drumAt(0.24, 0.3, 0.25, 12, BAND, 0, 2.62, 0),
  ];
}

function crest(): Parts {
  const plates = Array.from({ length: 7 }, (_, k) => {
    // The seven plates run from 0.5 to 2.6 radians, from the brow over the top to the back of the
    // head. Turning by a minus a right angle stands each on the arc: at k = 3, a is 1.55 and the
    // plate is almost upright.
    const a = 0.5 + (2.1 * k) / 6;
    const at: Point3 = [0.34 * Math.cos(a), 3.28 + 0.3 * Math.sin(a), 0];
    return boxAt(0.16, 0.26, 0.06, k % 2 ? 0xc03a2a : GOLD, ...at, { rz: a - RIGHT_ANGLE });
  });
  const spikes = Array.from({ length: 5 }, (_, k) => {
    // A narrower range than the plates, 0.7 to 2.4 radians, keeps the spikes off both ends of the
    // crest.
    const a = 0.7 + (1.7 * k) / 4;
    const way: Point3 = [Math.cos(a), Math.sin(a), 0];
    return spikeCone([0.42 * way[0], 3.28 + 0.4 * way[1], 0], way, 0.035, 0.14, GOLD, 4);
  });
  const horns = SIDES.flatMap((s) => [
    tubeBetween([0.02, 3.15, 0.28 * s], [-0.2, 3.42, 0.5 * s], 0.07, 0.05, GOLD, 6),
    spikeCone([-0.2, 3.42, 0.5 * s], [-0.7, 0.8, 0.25 * s], 0.05, 0.34, GOLD, 6),
  ]);
  return [...plates, ...spikes, ...horns];
}

/**
 * The eyes are one glowing bar across the face; the iron upright set 0.02 further forward splits
 * it in two. Its colour is fixed and the same for both golems.
 */
function head({ bronze, accent }: Make): Parts {
  return [
    mottled(drumAt(0.3, 0.33, 0.55, 12, STONE, 0, 2.98, 0)),
    mottled(ballPart(0.3, STONE, [0, 0, 0], 12, 8).scale(1, 0.7, 1).translate(0, 3.25, 0)),
    torusArc(0.31, 0.03, accent, { y: 3.22, rx: RIGHT_ANGLE }),
    boxAt(0.05, 0.07, 0.4, 0x9ae8ff, 0.31, 3.02, 0),
    boxAt(0.1, 0.4, 0.07, IRON, 0.33, 2.98, 0),
    ...SIDES.map((s) => boxAt(0.16, 0.3, 0.06, IRON, 0.24, 2.84, 0.24 * s, { ry: -0.5 * s })),
    ...(bronze ? crest() : [boxAt(0.55, 0.12, 0.06, IRON, 0.05, 3.42, 0)]),
  ];
}

function arm(side: number, { accent }: Make): Parts {
  const z = 0.85 * side;
  // Elbow and wrist are named once because tubes and joint ball share them; the bracelet and the
  // fist below have their own literals and must follow by hand.
  const elbow: Point3 = [0.25, 1.85, 1.05 * z];
  const wrist: Point3 = [0.55, 1.55, 0.95 * z];
  return [
    tubeBetween([0, 2.4, z], elbow, 0.18, 0.15, IRON, 8),
    mottled(ballAt(0.2, STONE, ...elbow)),
    tubeBetween(elbow, wrist, 0.17, 0.15, STONE, 8),
    torusArc(0.17, 0.03, accent, { x: 0.44, y: 1.66, z: 0.98 * z, ry: RIGHT_ANGLE, rz: -0.8 }, 14),
    ballPart(0.17, BAND, [0.6, 1.5, 0.95 * z], 10, 8),
    ...[-1, 0, 1].map((k) => spikeCone([0.72, 1.54, 0.95 * z + 0.08 * k], [1, 0.2, 0], 0.03, 0.1, RIVET, 4)),
  ];
}

/**
 * The shield is modelled upright around the origin, with x as its thickness, and is put beside the
 * left arm in the last step.
 */
function shield({ bronze, glow }: Make): Parts {
  const boss = bronze ? GOLD : STONE;
  const rivets = SIDES.flatMap((s) => [-0.6, 0, 0.6].map((y) => ballAt(0.04, RIVET, 0.09, y, 0.38 * s)));
  // In this list s serves twice: as left and right for the side rails, and as top and bottom for
  // the cross rails.
  const parts = [
    mottled(boxAt(0.14, 1.75, 1, 0x8a5a28, 0, 0, 0), 0x8a5a28),
    ...SIDES.flatMap((s) => [
      boxAt(0.18, 1.8, 0.07, IRON, 0, 0, 0.5 * s),
      boxAt(0.18, 0.07, 1.06, IRON, 0, 0.88 * s, 0),
    ]),
    ...SIDES.map((s) => boxAt(0.17, 0.1, 1, IRON, 0, 0.42 * s, 0)),
    ballPart(0.22, boss, [0.07, 0, 0], 12, 9),
    ballAt(0.1, glow, 0.25, 0, 0),
    ...rivets,
  ];
  // Turn first, then move: the other way round, the turn would swing the shield about the golem's
  // own axis instead of its own.
  return parts.map((part) => part.rotateY(-0.25).translate(0.78, 1.6, -1.08));
}

function poleaxe({ bronze, accent }: Make): Parts {
  // The same x and z as the pole bone's joint in guardianGolem, so the shaft turns about a point
  // on its own line.
  const [x, z] = [0.6, 0.82];
  // A drum stands along y, so the quarter turn about x lays its flat faces towards z and makes a
  // blade edge-on to the front. The smaller, brighter disc reaches 0.40 + 0.27 = 0.67 from the
  // shaft, the larger one 0.28 + 0.34 = 0.62, which leaves a bright cutting edge.
  const disc = (r: number, color: number, out: number): BufferGeometry =>
    drumAt(r, r, 0.06, 18, color, 0, 0, 0)
      .rotateX(RIGHT_ANGLE)
      .translate(x + out, 3.65, z);
  const tassels = Array.from({ length: 5 }, (_, k) => {
    const a = (TAU * k) / 5;
    return coneAt(0.03, 0.3, 5, k % 2 ? 0xc03a2a : GOLD, x + 0.09 * Math.cos(a), 3.2, z + 0.09 * Math.sin(a));
  });
  return [
    tubeBetween([x, 0.1, z], [x, 4.1, z], 0.05, 0.05, 0x5a3a20, 6),
    ...[0.4, 1.3, 2.7, 3.35].map((y) => drumAt(0.075, 0.075, 0.1, 8, accent, x, y, z)),
    spikeCone([x, 4.05, z], [0, 1, 0], 0.07, 0.5, 0xd8d8e0, 6),
    disc(0.34, 0xc8c8d0, 0.28),
    disc(0.27, 0xeef0f4, 0.4),
    spikeCone([x - 0.05, 3.65, z], [-1, 0, 0], 0.08, 0.4, 0xb8b8c0, 5),
    ...(bronze ? tassels : []),
  ];
}

/** `f` is its size. */
export function guardianGolem(f: number, bronze: boolean): BufferGeometry {
  const make: Make = { bronze, accent: bronze ? GOLD : IRON, glow: bronze ? 0xffd77a : 0x9ae8ff };
  const parts: Parts = [];
  const rig = new RigBuilder(parts);
  // Joints need the same factor as the geometry, or the bones would turn about points outside
  // their parts. With f = 1.5 the pole joint goes from (0.6, 1.5, 0.82) to (0.9, 2.25, 1.23).
  const at = (x: number, y: number, z: number): Point3 => [f * x, f * y, f * z];
  const add = (more: Parts) => (): void => {
    // scale changes the part in place, so a part must go through add just once; a second pass
    // would scale it again.
    for (const part of more) parts.push(part.scale(f, f, f));
  };
  const body = rig.bone('govde', at(0, 1.42, 0), undefined, 0.3 * f);
  const neck = rig.bone('bas', at(0, 2.6, 0), body, 0.12 * f);
  const left = rig.bone('kolL', at(0, 2.45, -0.85), body);
  const right = rig.bone('kolR', at(0, 2.45, 0.85), body);
  const pole = rig.bone('sap', at(0.6, 1.5, 0.82), right);
  // The legs are pushed directly and hang on no bone made here, so the upper body can move over
  // planted feet.
  add(SIDES.flatMap((side) => leg(side, make)))();
  rig.on(body, add([...waist(make), ...chest(make)]));
  rig.on(neck, add(head(make)));
  rig.on(left, add([...arm(-1, make), ...shield(make)]));
  rig.on(right, add(arm(1, make)));
  rig.on(pole, add(poleaxe(make)));
  return rig.merge({ kind: 'walk', bob: 0.04, atk: golemClips(f) });
}
