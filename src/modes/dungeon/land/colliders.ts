/** Circles on the ground that stop walkers and keep scattered things apart, found by where they lie. */

export interface Collider {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  /** The kind of scenery, or `set` on the edge of a terrace. */
  readonly type: string;
}

/** No collider reaches farther than this from its middle. */
export const REACH = 2.5;

export class Colliders {
  readonly all: Collider[] = [];
  private readonly cells = new Map<number, Collider[]>();

  constructor(private readonly cell = 4) {}

  add(collider: Collider): void {
    this.all.push(collider);
    const key = this.key(Math.floor(collider.x / this.cell), Math.floor(collider.z / this.cell));
    const there = this.cells.get(key);
    if (there) there.push(collider);
    else this.cells.set(key, [collider]);
  }

  private key(cx: number, cz: number): number {
    return cx * 73_856_093 + cz * 19_349_663;
  }

  /** Whether the test holds for one of those whose middle may lie within reach; it ends there. */
  some(x: number, z: number, reach: number, test: (collider: Collider) => boolean): boolean {
    const { cell } = this;
    const lastX = Math.floor((x + reach) / cell);
    const lastZ = Math.floor((z + reach) / cell);
    for (let cx = Math.floor((x - reach) / cell); cx <= lastX; cx++) {
      for (let cz = Math.floor((z - reach) / cell); cz <= lastZ; cz++) {
        const there = this.cells.get(this.key(cx, cz));
        if (there?.some(test)) return true;
      }
    }
    return false;
  }
}
