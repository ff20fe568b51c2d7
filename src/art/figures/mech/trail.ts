/*
 * Keeps a short history of inner and outer points and draws it as a strip of triangles that
 * darkens with age. A swing begins with start(), which drops the old points and sets colours and
 * life; add() then appends points, and update() drops the expired ones and writes the rest into
 * the vertex buffers. Times given to add() and update() must come from the same clock.
 */
import { BufferAttribute, BufferGeometry, Color, type Material, Mesh, type Scene, type Vector3 } from 'three';

/** The ribbon that a fist or a blade draws through the air. */

const PAIRS = 28;
const STEP = 0.16;

interface Pair {
  readonly inner: Vector3;
  readonly outer: Vector3;
  readonly t: number;
}

export class SwingTrail {
  private readonly mesh: Mesh;
  private readonly geometry = new BufferGeometry();
  /**
   * Six floats a pair: two points of three coordinates, so pair j owns vertices 2j and 2j + 1.
   */
  private readonly position = new BufferAttribute(new Float32Array(PAIRS * 6), 3);
  private readonly color = new BufferAttribute(new Float32Array(PAIRS * 6), 3);
  private readonly outerColor = new Color();
  private readonly innerColor = new Color();
  private pairs: Pair[] = [];
  private life = 0.2;

  constructor(scene: Scene, material: Material) {
    const index: number[] = [];
    for (let k = 0; k < PAIRS - 1; k++) {
      const a = 2 * k;
      index.push(a, a + 1, a + 2, a + 1, a + 3, a + 2);
    }
    this.geometry.setIndex(index);
    this.geometry.setAttribute('position', this.position);
    this.geometry.setAttribute('color', this.color);
    this.mesh = new Mesh(this.geometry, material);
    // The points move while no bounding sphere is recomputed, so culling would go by stale bounds.
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = 3;
    this.mesh.visible = false;
    this.mesh.raycast = () => {};
    scene.add(this.mesh);
  }

  start(outer: number, inner: number, life = 0.2): void {
    this.pairs = [];
    this.outerColor.set(outer);
    this.innerColor.set(inner);
    this.life = life;
  }

  /** Fills the angle that was swept around the pivot since the last point. */
  add(inner: Vector3, outer: Vector3, pivot: Vector3, time: number): void {
    const last = this.pairs[this.pairs.length - 1];
    if (last && last.outer.distanceTo(outer) < 0.04) return;
    if (last) {
      const angle = last.outer.clone().sub(pivot).angleTo(outer.clone().sub(pivot));
      // A fast swing leaves wide gaps between frames. An angle of 0.5 gives floor(0.5 / 0.16) = 3
      // extra pairs, at shares 1/4, 1/2 and 3/4.
      const extra = Math.min(8, Math.floor(angle / STEP));
      for (let j = 1; j <= extra; j++) {
        const share = j / (extra + 1);
        this.pairs.push({
          inner: between(pivot, last.inner, inner, share),
          outer: between(pivot, last.outer, outer, share),
          t: last.t + (time - last.t) * share,
        });
      }
    }
    this.pairs.push({ inner: inner.clone(), outer: outer.clone(), t: time });
    // The buffers hold 28 pairs, so the oldest give way.
    if (this.pairs.length > PAIRS) this.pairs.splice(0, this.pairs.length - PAIRS);
  }

  /** False once nothing is left of it. */
  update(time: number): boolean {
    this.pairs = this.pairs.filter(({ t }) => time - t <= this.life);
    const { pairs, position, color, outerColor: o, innerColor: n } = this;
    this.mesh.visible = pairs.length > 1;
    // One pair spans no area: the mesh is hidden, but the answer stays true until that pair
    // expires too.
    if (pairs.length < 2) return pairs.length > 0;
    pairs.forEach(({ inner, outer, t }, j) => {
      const w = Math.max(0, 1 - (time - t) / this.life);
      // Age and place both dim it: at half its life the newest pair has 0.5 * 0.5 * 1 = 0.25 of
      // its light, and the oldest place gets 0.35 of what its age leaves.
      const light = w * w * (0.35 + (0.65 * j) / (pairs.length - 1));
      position.setXYZ(2 * j, inner.x, inner.y, inner.z);
      position.setXYZ(2 * j + 1, outer.x, outer.y, outer.z);
      color.setXYZ(2 * j, n.r * 0.35 * light, n.g * 0.35 * light, n.b * 0.35 * light);
      color.setXYZ(2 * j + 1, o.r * light, o.g * light, o.b * light);
    });
    position.needsUpdate = color.needsUpdate = true;
    // Vertices past the last pair still hold old points, so the range stops before them.
    this.geometry.setDrawRange(0, 6 * (pairs.length - 1));
    return true;
  }

  dispose(): void {
    this.mesh.removeFromParent();
    this.geometry.dispose();
  }
}

/** On the arc around the pivot, not on the chord. */
function between(pivot: Vector3, a: Vector3, b: Vector3, share: number): Vector3 {
  const [from, to] = [a.clone().sub(pivot), b.clone().sub(pivot)];
  // Taken before normalize() overwrites both vectors; radii 1 and 2 at share 0.5 give 1.5.
  const far = from.length() + (to.length() - from.length()) * share;
  return from.normalize().lerp(to.normalize(), share).normalize().multiplyScalar(far).add(pivot);
}
