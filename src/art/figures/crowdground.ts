import { clamp } from '../../core/math';

/** The ground of a great battle's crowds: its axis, and the walls and gates they keep to. */

export interface CrowdGround {
  /** Middle of the battle, and the direction of its axis. */
  readonly ax: number;
  readonly az: number;
  readonly px: number;
  readonly pz: number;
  /** All at a distance `a` along the axis; `dir` is the side of it that they close off. */
  readonly bounds: {
    readonly wall?: { readonly a: number; readonly dir: number };
    readonly camp?: { readonly a: number; readonly dir: number; readonly half: number };
    readonly gate?: { readonly a: number; readonly half: number };
  };
}

/** Functions here change such a spot in place: they are asked for every soldier in every frame. */
export interface Spot {
  x: number;
  z: number;
}

/** Half the depth of a gate. */
const GATE_DEPTH = 1.3;
/** Who comes from aside lines up before the gate; who stands before it goes straight through. */
const LINE_UP = { before: 1.2 * GATE_DEPTH, aside: 0.6 } as const;
const THROUGH = { beyond: 1.5 * GATE_DEPTH, aside: 0.8 } as const;

export const along = ({ ax, az, px, pz }: CrowdGround, { x, z }: Readonly<Spot>): number =>
  (x - ax) * px + (z - az) * pz;
export const across = ({ ax, az, px, pz }: CrowdGround, { x, z }: Readonly<Spot>): number =>
  (x - ax) * pz - (z - az) * px;

export function setSpot({ ax, az, px, pz }: CrowdGround, spot: Spot, a: number, b: number): void {
  spot.x = ax + px * a + pz * b;
  spot.z = az + pz * a - px * b;
}

/** Brings back whoever is beyond the wall, beside the camp or in the gate's walls. */
export function keepInside(ground: CrowdGround, spot: Spot): void {
  const { wall, camp, gate } = ground.bounds;
  let a = along(ground, spot);
  let b = across(ground, spot);
  let moved = false;
  if (wall && a * wall.dir > wall.a * wall.dir) {
    a = wall.a;
    moved = true;
  }
  if (camp && a * camp.dir >= camp.a * camp.dir && Math.abs(b) > camp.half) {
    b = Math.sign(b) * camp.half;
    moved = true;
  }
  if (gate && Math.abs(a - gate.a) < GATE_DEPTH && Math.abs(b) > gate.half) {
    b = Math.sign(b) * gate.half;
    moved = true;
  }
  if (moved) setSpot(ground, spot, a, b);
}

/** Turns a target beyond the gate into the next point on the way there. */
export function passGate(ground: CrowdGround, from: Readonly<Spot>, target: Spot): void {
  const { gate } = ground.bounds;
  if (!gate) return;
  const { a: line, half } = gate;
  const a = along(ground, from);
  const b = across(ground, from);
  const side = a >= line ? 1 : -1;
  const inGate = Math.abs(a - line) < GATE_DEPTH && Math.abs(b) <= half;
  if (inGate || (along(ground, target) >= line ? 1 : -1) === side) return;
  if (Math.abs(b) <= THROUGH.aside * half) setSpot(ground, target, line - side * THROUGH.beyond, b);
  else {
    const mouth = LINE_UP.aside * half;
    setSpot(ground, target, line + side * LINE_UP.before, clamp(b, -mouth, mouth));
  }
}
