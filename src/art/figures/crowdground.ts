/** The ground of a great battle's crowds: its axis, and the walls they keep to. */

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
  };
}

/** Functions here change such a spot in place: they are asked for every soldier in every frame. */
export interface Spot {
  x: number;
  z: number;
}

export const along = ({ ax, az, px, pz }: CrowdGround, { x, z }: Readonly<Spot>): number =>
  (x - ax) * px + (z - az) * pz;
export const across = ({ ax, az, px, pz }: CrowdGround, { x, z }: Readonly<Spot>): number =>
  (x - ax) * pz - (z - az) * px;

export function setSpot({ ax, az, px, pz }: CrowdGround, spot: Spot, a: number, b: number): void {
  spot.x = ax + px * a + pz * b;
  spot.z = az + pz * a - px * b;
}

/** Brings back whoever is beyond the wall, or beside the camp. */
export function keepInside(ground: CrowdGround, spot: Spot): void {
  const { wall, camp } = ground.bounds;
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
  if (moved) setSpot(ground, spot, a, b);
}
