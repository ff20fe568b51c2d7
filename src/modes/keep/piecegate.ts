/*
 * Builds the ornament of one gatehouse. `gatePiece` makes a `Front`, whose `at` turns distances
 * outward, along the wall and upward into a point, and hands it to the other functions, so that
 * they work for a gate facing any direction. Arch and torches are made for both faces; battlements
 * belong to the outer one, and the arms hang on both sides. Thin layers are set a few hundredths
 * apart in depth, and their order decides what is seen in front.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { type KeepMeshBuilder, scaleColour } from './meshbuilder';
import { CLOTH, type KeepPieceBuilder } from './pieces';
import { DOOR_HEIGHT, type KeepGate } from './space';

/** The front of a gatehouse: the arch with its stones, torches, battlements, the owner's arms, and the portcullis. */

const ARCH_STEPS = 14;
const STONES = 9;

/** Half of the width along which the outer battlements jut out. */
export const jutOf = ({ inner }: KeepGate): number => (inner ? 7.4 : 6.7);

interface Front {
  readonly deco: KeepPieceBuilder;
  readonly gate: KeepGate;
  readonly frame: KeepMeshBuilder;
  /** Half of the opening's width, the radius of its arch. */
  readonly c: number;
  /** So far outward and along the wall from the gate's middle, at a height. */
  readonly at: (out: number, aside: number, y: number) => Point3;
}

/**
 * `y` is the foot of the box, not its middle; `wide` runs along the wall and `deep` through it. A
 * `top` of null is passed on as it is, while leaving it out uses the colour of the sides.
 */
function box(
  { gate, frame, at }: Front,
  out: number,
  aside: number,
  y: number,
  [wide, deep, high]: Point3,
  side: Rgb,
  top: Rgb | null = side,
): void {
  const [x, , z] = at(out, aside, 0);
  frame.box(x, z, wide, deep, gate.tx, gate.tz, y, high, side, top);
}

function arch(front: Front, sign: 1 | -1): void {
  const { deco, gate, frame, c, at } = front;
  const { stone, top, trim } = deco;
  const face = sign * gate.hd;
  // The arch is a half circle of radius `c`, so its middle lies that far below the door's height
  // and its crown just reaches it.
  const middle = DOOR_HEIGHT - c;
  const outward: Point3 = [sign * gate.nx, 0, sign * gate.nz];
  // Angle 0 is the springing on the positive side, a quarter turn the crown and a half turn the
  // other springing.
  const on = (a: number, r: number, out: number): Point3 => at(out, r * Math.cos(a), middle + r * Math.sin(a));
  /** Away from the arch's middle, in the plane of the face. */
  const away = (a: number, k = 1): Point3 => [k * gate.tx * Math.cos(a), k * Math.sin(a), k * gate.tz * Math.cos(a)];
  const shade = scaleColour(stone, 0.7);
  const skin = face + 0.02 * sign;
  for (let i = 0; i < ARCH_STEPS; i++) {
    const [a, b] = [(i / ARCH_STEPS) * Math.PI, ((i + 1) / ARCH_STEPS) * Math.PI];
    // The triangles fill the wall between the round arch and the square corner above it. Steps 0
    // to 6 fan out from the corner at `c`, steps 7 to 13 from the one at `-c`, and the two fans
    // meet at the crown.
    const corner = at(skin, (a + b) / 2 < Math.PI / 2 ? c : -c, DOOR_HEIGHT);
    frame.masonry(() => frame.triN(on(a, c, skin), on(b, c, skin), corner, outward, stone));
    const deep = face - 0.55 * sign;
    // The lining of the arch goes 0.55 into the wall. Its normal points to the arch's middle,
    // hence the -1, as it is seen from within the opening.
    frame.quadN(on(a, c, face), on(b, c, face), on(b, c, deep), on(a, c, deep), away((a + b) / 2, -1), shade);
  }
  const proud = face + 0.14 * sign;
  for (let e = 0; e < STONES; e++) {
    // Taking 0.025 radians off both ends leaves a joint of 0.05 between neighbouring stones.
    const [a, b] = [(e / STONES) * Math.PI + 0.025, ((e + 1) / STONES) * Math.PI - 0.025];
    // The fifth of nine stones spans 80° to 100° and so sits on the crown. An even number of
    // stones would have a joint there instead.
    const key = e === 4;
    const r = c + (key ? 1.25 : 0.85);
    const tone = key ? trim : scaleColour(top, e % 2 ? 1.02 : 1.02 * 0.93);
    frame.quadN(on(a, c, proud), on(b, c, proud), on(b, r, proud), on(a, r, proud), outward, tone);
    frame.quadN(
      on(a, r, face),
      on(b, r, face),
      on(b, r, proud),
      on(a, r, proud),
      away((a + b) / 2),
      scaleColour(tone, 0.9),
    );
  }
}

function torches(front: Front, sign: 1 | -1): void {
  const { deco, gate, frame, c, at } = front;
  const face = sign * gate.hd;
  for (const s of [-c - 2.5, c + 2.5]) {
    box(front, face + 0.3 * sign, s, 4.3, [0.3, 0.3, 0.6], deco.iron);
    const arm = scaleColour(deco.wood, 0.8);
    frame.beam(at(face + 0.5 * sign, s, 4.35), at(face + 0.75 * sign, s, 5.35), 0.16, 0.16, arm);
    deco.fire(...at(face + 0.8 * sign, s, 5.4), 0.9);
  }
}

/** Battlements that jut out over the gate, on corbels. */
function parapet(front: Front): void {
  const { stone, top } = front.deco;
  const { hd, top: roof } = front.gate;
  const half = jutOf(front.gate);
  box(front, hd + 0.5, 0, roof - 1.5, [2 * half, 1, 1.8], stone, top);
  for (let s = 0.6 - half; s <= half - 0.5; s += 2.2) box(front, hd + 0.75, s, roof + 0.3, [1.1, 0.5, 1.1], stone, top);
  const corbel = scaleColour(stone, 0.82);
  // The corbels are 0.8 high from `roof - 2.3`, so they end at `roof - 1.5`, just where the
  // jutting wall begins.
  for (let s = 0.5 - half; s <= half - 0.4; s += 1.15) {
    box(front, hd + 0.4, s, roof - 2.3, [0.42, 0.8, 0.8], corbel, null);
  }
}

/** The owner's arms over the opening, and his colours beside it and behind. */
function arms({ deco, gate, frame, c, at }: Front): void {
  const { cloth, trim, iron } = deco;
  const { nx, nz, hd, top } = gate;
  const shield = (on: KeepMeshBuilder, out: number, w: number, y0: number, y1: number, tone: Rgb): void => {
    const [x, , z] = at(out, 0, 0);
    on.panel(x, z, nx, nz, w, y0, y1, tone);
    // The triangle hangs from the panel's lower edge and gives the shield its point, 0.55 of its
    // width further down.
    on.triN(at(out, -w / 2, y0), at(out, w / 2, y0), at(out, 0, y0 - 0.55 * w), [nx, 0, nz], tone);
  };
  shield(frame, hd + 0.04, 2.4, DOOR_HEIGHT + 2.3, DOOR_HEIGHT + 4.3, trim);
  // Smaller than the shield behind it by 0.25 on each side, this one leaves a rim of trim showing.
  shield(cloth, hd + 0.08, 1.9, DOOR_HEIGHT + 2.5, DOOR_HEIGHT + 4.1, CLOTH);
  const [x, , z] = at(hd + 0.1, 0, 0);
  frame.panel(x, z, nx, nz, 0.3, DOOR_HEIGHT + 1.7, DOOR_HEIGHT + 4.1, trim);
  for (const s of [-c - 1.45, c + 1.45]) {
    // The jutting wall reaches out to `hd + 1`. The cloth hangs just in front of it, then come its
    // trim and the rod; less distance would sink them into the wall.
    const [px, , pz] = at(hd + 1.06, s, 0);
    cloth.pennon(px, pz, nx, nz, 1.5, DOOR_HEIGHT - 0.6, top - 0.15, CLOTH);
    const [bx, , bz] = at(hd + 1.09, s, 0);
    frame.panel(bx, bz, nx, nz, 1.5, top - 1, top - 0.75, trim);
    frame.beam(at(hd + 1.12, s - 0.95, top - 0.08), at(hd + 1.12, s + 0.95, top - 0.08), 0.14, 0.14, iron);
  }
  const [ix, , iz] = at(-hd - 0.06, 0, 0);
  cloth.pennon(ix, iz, -nx, -nz, 2.3, DOOR_HEIGHT + 1.5, top - 0.5, CLOTH);
}

function portcullis(front: Front): void {
  const { deco, gate, frame, c, at } = front;
  // The grating hangs just behind the lining of the arch, which ends 0.55 inside the face.
  const out = gate.hd - 0.62;
  box(front, out, 0, DOOR_HEIGHT - 0.75, [2 * c - 0.3, 0.16, 0.28], deco.iron);
  for (let s = 0.45 - c; s <= c - 0.4; s += 0.9) {
    // The portcullis is drawn raised: its bars fill no more than the top 1.7 of the opening, with
    // a point at each foot.
    box(front, out, s, DOOR_HEIGHT - 1.7, [0.14, 0.14, 1.2], deco.iron);
    const [x, y, z] = at(out, s, DOOR_HEIGHT - 1.7);
    frame.gem(x, y, z, 0.1, 0.02, deco.iron, 4, 0.35);
  }
}

export function gatePiece(deco: KeepPieceBuilder, gate: KeepGate, frame: KeepMeshBuilder, c: number): void {
  const { x, z, nx, nz, tx, tz } = gate;
  const at = (out: number, aside: number, y: number): Point3 => [
    x + out * nx + aside * tx,
    y,
    z + out * nz + aside * tz,
  ];
  const front: Front = { deco, gate, frame, c, at };
  // With 1 the outer face is built, with -1 the inner; the sign turns both the offsets and the
  // normals around.
  for (const sign of [1, -1] as const) {
    arch(front, sign);
    torches(front, sign);
  }
  frame.masonry(() => parapet(front));
  arms(front);
  portcullis(front);
}
