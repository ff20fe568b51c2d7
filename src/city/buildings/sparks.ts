/*
 * Keeps a fixed pool of glowing points in motion on the CPU and draws them as one Points object.
 * Each update ages and moves the sparks, starts the expired ones anew in their old slots and
 * writes places and colours into two buffers for the GPU. A spark's kind decides where it starts,
 * how fast it flies and how long it lives.
 */
import { AdditiveBlending, BufferAttribute, BufferGeometry, Points, PointsMaterial } from 'three';
import { spread } from '../../art/combat/kit';
import { LAMP_STAND, PORTAL_FRAME } from '../../art/models/buildings/portalframe';
import type { Point3 } from '../../art/models/kit';
import { glowSprite } from '../ground/lamps';
import { between, either, noPick, portalFloorY } from './kit';

/** Motes that drift in a slow swirl around the portal's axis. */

const SPARK_COLOURS: readonly Point3[] = [[0.75, 0.5, 1], [0.9, 0.8, 1], [0.5, 0.6, 1], [1, 0.7, 0.95]]; // biome-ignore format: four lights

const { px, cy, r, floor } = PORTAL_FRAME;

/**
 * The colour is that at full light; update dims it by age. A spark lives while age is below max.
 */
interface Spark {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  age: number;
  max: number;
  r: number;
  g: number;
  b: number;
}

/** In the portal's disc, along its rim, or from stands and floor. */
type SparkKind = 0 | 1 | 2;

/**
 * Gives 55 % to the disc, 0.45 * 0.55 or about 25 % to the rim, and the remaining 20 % to the
 * ground.
 */
const anyKind = (): SparkKind => (Math.random() < 0.55 ? 0 : Math.random() < 0.55 ? 1 : 2);

export class PortalSparks {
  readonly points: Points;
  /** How many are drawn. */
  shown: number;
  private readonly sparks: Spark[];
  private readonly position: BufferAttribute;
  private readonly color: BufferAttribute;
  private readonly geometry = new BufferGeometry();

  constructor(
    count: number,
    private readonly stands: boolean,
  ) {
    this.shown = count;
    this.sparks = Array.from({ length: count }, () => {
      const spark = this.make({ x: 0, y: 0, z: 0, vx: 0, vy: 0, vz: 0, age: 0, max: 1, r: 1, g: 1, b: 1 });
      // Random ages at the start keep the pool from flaring up and dying in step.
      spark.age = Math.random() * spark.max;
      return spark;
    });
    this.position = new BufferAttribute(new Float32Array(3 * count), 3);
    this.color = new BufferAttribute(new Float32Array(3 * count), 3);
    this.geometry.setAttribute('position', this.position);
    this.geometry.setAttribute('color', this.color);
    const look = { size: 0.24, map: glowSprite(), vertexColors: true, transparent: true, blending: AdditiveBlending };
    this.points = noPick(
      new Points(this.geometry, new PointsMaterial({ ...look, depthWrite: false, toneMapped: false, fog: false })),
    );
    // The bounding sphere is not recomputed as sparks move, so culling by it could hide them while
    // they are in view.
    this.points.frustumCulled = false;
  }

  /**
   * Restarts sparks of the pool instead of adding any, so the number drawn stays the same. The
   * draw is random over the whole pool: it may hit one spark twice, or one beyond shown. Every
   * third goes to the rim.
   */
  burst(count: number): void {
    for (let i = 0; i < count; i++) {
      const spark = this.sparks[Math.floor(Math.random() * this.sparks.length)];
      if (spark) this.make(spark, i % 3 === 2 ? 1 : 0);
    }
  }

  update(dt: number, time: number): void {
    const count = Math.min(this.shown, this.sparks.length);
    const { array: places } = this.position;
    const { array: colors } = this.color;
    for (let i = 0; i < count; i++) {
      const spark = this.sparks[i];
      if (!spark) continue;
      spark.age += dt;
      if (spark.age >= spark.max) this.make(spark);
      // Pushes the velocity at right angles to the spark's offset from the axis, which bends its
      // path around it. The push weakens away from the portal's plane: half a unit off, it is
      // halved.
      const swirl = (0.25 / (1 + 2 * Math.abs(spark.x - px))) * dt;
      spark.vy -= spark.z * swirl;
      spark.vz += (spark.y - cy) * swirl;
      spark.x += spark.vx * dt;
      spark.y += spark.vy * dt;
      spark.z += spark.vz * dt;
      // The sine is 0 at birth and near 0 at the end, so the jump to a new start is not seen.
      // Expired sparks must be renewed first, or it would turn negative.
      const light = Math.sin((Math.PI * spark.age) / spark.max) * (0.75 + 0.25 * Math.sin(9 * time + i));
      const at = 3 * i;
      places[at] = spark.x;
      places[at + 1] = spark.y;
      places[at + 2] = spark.z;
      colors[at] = spark.r * light;
      colors[at + 1] = spark.g * light;
      colors[at + 2] = spark.b * light;
    }
    this.geometry.setDrawRange(0, count);
    this.position.needsUpdate = this.color.needsUpdate = true;
  }

  dispose(): void {
    this.geometry.dispose();
    (this.points.material as PointsMaterial).dispose();
  }

  /**
   * A disc start that fails under the floor becomes a rim spark, so one try is enough and no loop
   * is needed.
   */
  private make(spark: Spark, kind: SparkKind = anyKind()): Spark {
    spark.age = 0;
    if (kind === 0 && discMote(spark)) return spark;
    if (kind === 2) this.groundMote(spark);
    else rimSpark(spark);
    return spark;
  }

  private groundMote(spark: Spark): void {
    if (this.stands && Math.random() < 0.6) {
      const { x, z } = LAMP_STAND;
      set(
        spark,
        [x + spread(0.15), 1.43, either() * z + spread(0.15)],
        [spread(0.075), between(0.45, 0.85), spread(0.075)],
        [0.85, 0.55, 1],
      );
      spark.max = between(1.4, 2.6);
      return;
    }
    const x = px - 1.4 + 3.6 * Math.random();
    set(spark, [x, portalFloorY(x) + 0.05, spread(1.8)], [0, between(0.22, 0.52), 0], [1, 0.78, 0.42]);
    spark.max = between(2, 3.5);
  }
}

function set(spark: Spark, [x, y, z]: Point3, [vx, vy, vz]: Point3, [red, g, b]: Point3): void {
  Object.assign(spark, { x, y, z, vx, vy, vz, r: red, g, b });
}

/** Evenly over the disc; none where the floor would hide it. */
function discMote(spark: Spark): boolean {
  const angle = 2 * Math.PI * Math.random();
  // The square root evens out the density: a draw of 0.25 lands at half the radius, inside which
  // lies a quarter of the area.
  const far = Math.sqrt(Math.random()) * 0.92 * r;
  const y = cy + far * Math.cos(angle);
  if (y < floor + 0.1) return false;
  const side = Math.random() < 0.75 ? 1 : -1;
  const color = SPARK_COLOURS[Math.floor(Math.random() * SPARK_COLOURS.length)] ?? [1, 1, 1];
  const speed: Point3 = [side * between(0.25, 0.8), between(0.12, 0.42), spread(0.15)];
  set(spark, [px + 0.05 * side, y, far * Math.sin(angle)], speed, color);
  spark.max = between(1.6, 3.2);
  return true;
}

function rimSpark(spark: Spark): void {
  const angle = spread(2.4);
  const [speed, turn] = [between(0.6, 1.4), either()];
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  // The angle counts from the top. The velocity joins a slide along the ring, either way round,
  // with a weaker pull towards its centre.
  set(
    spark,
    [px + either() * 0.25, cy + r * cos, r * sin],
    [spread(0.2), (-turn * sin * 0.8 - cos * 0.3) * speed, (turn * cos * 0.8 - sin * 0.3) * speed],
    [0.95, 0.85, 1],
  );
  spark.max = between(0.5, 1.1);
}
