/*
 * Builds and drives the moving parts that are laid over a building. The constructor chooses one of
 * two builders; it hangs meshes under `group` and returns a closure, which `update` calls each
 * frame after moving the clocks on. Both builders use the countdowns in `cd`, but each gives the
 * slots its own meaning. Geometries are collected in `owned` for `dispose`, while the materials
 * held by the module serve all instances. Smoke and sparks leave through `puffs` in world
 * coordinates.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  ConeGeometry,
  DoubleSide,
  Group,
  LineBasicMaterial,
  LineSegments,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  SphereGeometry,
  TorusGeometry,
} from 'three';
import { IRON_COLOR } from '../models/buildings/kit/color';
import { boxAt, drumAt } from '../models/buildings/kit/forms';
import { mechworksLayout } from '../models/buildings/mechworks';
import { gearWheel } from '../models/buildings/mechworksparts';
import { researchLayout } from '../models/buildings/research';
import { lathePart } from '../models/heroes/parts';
import { coloredMesh, joinParts, type Point3, placeParts, RIGHT_ANGLE, rodBetween } from '../models/kit';
import { bakeMechUnit } from '../models/mech/bake';
import type { SmokeGlowClouds } from './puffs';

/** What moves, sparks and smokes on the research center and the Mech Works. */

/** Room for three arcs of nine stretches, each drawn twice. */
const ARC_VERTICES = 108;
/**
 * Bound to the size of the buffers: 3 arcs * 9 stretches * 2 lines * 2 ends = 108 vertices. Raise
 * either number and `ARC_VERTICES` must grow with it.
 */
const ARCS = 3;
const STRETCHES = 9;
const CORE: Point3 = [0.82, 0.94, 1];
const FRINGE: Point3 = [0.23, 0.54, 1];

const between = (from: number, to: number): number => from + (to - from) * Math.random();

/**
 * Adds to the colours behind it and writes no depth, so one glow doesn't cut a hole into another.
 */
const light = (color: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({ color, opacity, transparent: true, blending: AdditiveBlending, depthWrite: false });

/**
 * Made at first need and then kept for every later instance. They are not put into `owned`, so
 * disposing of one building leaves them alone.
 */
let haloMat: MeshBasicMaterial | undefined;
let boltMat: LineBasicMaterial | undefined;
let beamMat: MeshBasicMaterial | undefined;

export class LabMachinery {
  readonly group = new Group();
  /**
   * Read afresh each frame by the works; the laboratory takes no notice of it.
   */
  busy = false;
  private t = 0;
  /** Seconds until each of the recurring things happens again. */
  private readonly cd = [0, 0, 0, 0, 0];
  private readonly owned: { dispose(): void }[] = [];
  /**
   * Keeps its own state, such as the time left of an arc, in the variables of the builder that
   * made it.
   */
  private readonly run: (dt: number, low: boolean) => void;

  constructor(
    readonly type: string,
    readonly level: number,
    private readonly material: Material,
    private readonly puffs: SmokeGlowClouds,
  ) {
    // Any type but 'research' gets the works. The builders already use `group`, `cd` and `owned`,
    // which is possible because field initialisers run before this line.
    this.run = type === 'research' ? this.buildLab() : this.buildWorks();
  }

  update(dt: number, low: boolean): void {
    this.t += dt;
    // Slots may run below zero; they stay due until someone asks.
    for (let i = 0; i < this.cd.length; i++) this.cd[i] = (this.cd[i] ?? 0) - dt;
    this.run(dt, low);
  }

  dispose(): void {
    this.group.removeFromParent();
    // The building's material came from outside and is not in the list, so it outlives this
    // object.
    for (const thing of this.owned) thing.dispose();
  }

  /** Whether the thing is due; then it waits for the next time. */
  private due(i: number, wait: number): boolean {
    if ((this.cd[i] ?? 0) > 0) return false;
    // Starts from the full wait and makes up no lost time, so a thing happens at most once per
    // call. With a wait of 0.09 and frames of 0.02 it comes every fifth frame, each 0.1 s.
    this.cd[i] = wait;
    return true;
  }

  private add(geometry: BufferGeometry, material: Material, parent: Object3D = this.group): Mesh {
    const mesh = new Mesh(geometry, material);
    // Only parts in the building's own material throw shadows; halos and beams are light.
    mesh.castShadow = material === this.material;
    this.owned.push(geometry);
    parent.add(mesh);
    return mesh;
  }

  private pivot([x, y, z]: Point3): Group {
    const group = new Group();
    group.position.set(x, y, z);
    this.group.add(group);
    return group;
  }

  // The laboratory

  private buildLab(): (dt: number, low: boolean) => void {
    const { coil, rod, stack, mast } = researchLayout(this.level);
    haloMat ??= light(0x9fe6ff, 0.5);
    const shine = haloMat;
    const halo = this.add(new SphereGeometry(0.3, 12, 8), shine);
    halo.position.set(...coil);
    const strike = this.lightning();
    const dish = this.level >= 3 ? this.pivot([mast[0], mast[1] + 0.06, mast[2]]) : null;
    if (dish) this.add(joinParts(radarDish()), this.material, dish);
    // Just one of the two counts down at a time: `arcOn` while lightning plays, `quiet` between
    // two spells of it.
    let arcOn = 0;
    let quiet = between(1.2, 3.8);

    return (dt, low) => {
      if (arcOn > 0) {
        arcOn -= dt;
        // Slot 0 waits 0.12 s at most and a quiet lasts at least 1.2 s, so a new spell draws its
        // first bolts without delay.
        if (this.due(0, between(0.05, 0.12))) this.strike(strike, coil, rod);
        // Must follow the strike, which makes the lines visible. The other way round, bolts drawn
        // in the last frame would hang in the air through the quiet.
        if (arcOn <= 0) {
          strike.visible = false;
          quiet = between(1.2, 3.8);
        }
      } else {
        quiet -= dt;
        if (quiet <= 0) arcOn = between(0.6, 1.7);
      }
      const sparking = arcOn > 0;
      halo.scale.setScalar(sparking ? between(0.8, 1.3) : 0.55 + 0.08 * Math.sin(3 * this.t));
      shine.opacity = sparking ? 0.55 : 0.28;
      // Swings by 1.3 to either side while its middle slowly drifts round.
      if (dish) dish.rotation.y = 1.3 * Math.sin(0.12 * this.t) + 0.05 * this.t;
      const [x, y, z] = stack;
      // Level 1 smokes every 0.75 s, or 1.5 s when `low`; from level 2 on it is 0.3 s and 0.6 s.
      if (this.due(1, (this.level < 2 ? 2.5 : 1) * (low ? 0.6 : 0.3)))
        this.puffs.exhaust(...this.world(x, y + 0.05, z), 0);
    };
  }

  /**
   * The buffers are made once at full size, and each strike overwrites them in place.
   */
  private lightning(): LineSegments {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(new Float32Array(ARC_VERTICES * 3), 3));
    geometry.setAttribute('color', new BufferAttribute(new Float32Array(ARC_VERTICES * 3), 3));
    boltMat ??= new LineBasicMaterial({
      vertexColors: true,
      transparent: true,
      opacity: 0.95,
      blending: AdditiveBlending,
      depthWrite: false,
    });
    const lines = new LineSegments(geometry, boltMat);
    // The bounds used for culling would not follow the rewritten vertices, and the bolts could
    // vanish while in view.
    lines.frustumCulled = false;
    lines.visible = false;
    // Rays for picking pass through the lightning.
    lines.raycast = () => {};
    this.owned.push(geometry);
    this.group.add(lines);
    return lines;
  }

  private strike(lines: LineSegments, coil: Point3, rod: Point3): void {
    const position = lines.geometry.getAttribute('position') as BufferAttribute;
    const color = lines.geometry.getAttribute('color') as BufferAttribute;
    let i = 0;
    // Vertices must come in pairs, since every two make one separate line. `off` shifts the bluish
    // second line sideways from the bright core.
    const write = (at: Point3, off: number, tint: Point3): void => {
      position.setXYZ(i, at[0] + off, at[1], at[2] - off);
      color.setXYZ(i, ...(tint as [number, number, number]));
      i++;
    };
    for (let arc = 0; arc < ARCS; arc++) {
      const end = arcEnd(coil, rod);
      const on = (k: number): Point3 => {
        const share = k / STRETCHES;
        // Zero at both ends and widest in the middle, so an arc surely begins at the coil and
        // meets its end. At k = 3 it is 0.14 * 0.866 = 0.121, which lets each axis stray by 0.06
        // either way.
        const stray = 0.14 * Math.sin(Math.PI * share);
        const axis = (a: number) =>
          (coil[a] ?? 0) + ((end[a] ?? 0) - (coil[a] ?? 0)) * share + (Math.random() - 0.5) * stray;
        return [axis(0), axis(1), axis(2)];
      };
      let from = on(0);
      for (let k = 1; k <= STRETCHES; k++) {
        const to = on(k);
        write(from, 0, CORE);
        write(to, 0, CORE);
        write(from, 0.025, FRINGE);
        write(to, 0.025, FRINGE);
        // Carried over rather than computed again: `on` is random, and a second call for the same
        // k would tear the arc.
        from = to;
      }
      if (Math.random() < 0.5) this.sparkAt(end);
    }
    // Without this the new vertices would not reach the graphics card.
    position.needsUpdate = color.needsUpdate = true;
    lines.visible = true;
  }

  private sparkAt([x, y, z]: Point3): void {
    const [wx, wy, wz] = this.world(x, y, z);
    this.puffs.glow(wx, wy, wz, {
      n: 2,
      size: 0.14,
      grow: 1.4,
      life: 0.25,
      spread: 0.3,
      c0: 0xffffff,
      c1: 0x5ab0ff,
      a: 0.9,
    });
  }

  // The factory

  private buildWorks(): (dt: number, low: boolean) => void {
    const { gear, beacons, socket, chimneys, valve } = mechworksLayout(this.level);
    const gold = this.level >= 5 ? 0xe8b830 : 0xb07a34;
    const wheel = this.pivot(gear);
    this.add(joinParts(gearWheel(0.6, 14, 0.12, gold, IRON_COLOR)), this.material, wheel);
    const small = this.level >= 3 ? this.pivot([gear[0] + 0.02, gear[1] + 0.62, gear[2] + 0.62]) : null;
    if (small) this.add(joinParts(gearWheel(0.3, 9, 0.1, 0x6d7a8c)), this.material, small);
    beamMat ??= Object.assign(light(0xff9a4a, 0.55), { side: DoubleSide });
    // A pivot at each lamp lets the cone sweep round the lamp instead of round its own middle.
    const beams = beacons.map(([x, y, z]) => {
      const pivot = this.pivot([x, y + 0.15, z]);
      // Its tip is at the lamp, its mouth along +x.
      const cone = new ConeGeometry(0.34, 1.1, 10, 1, true).translate(0, -0.55, 0).rotateZ(RIGHT_ANGLE);
      this.add(cone, beamMat as Material, pivot);
      return pivot;
    });
    // Unlike the shared materials this one belongs to the instance, so it is disposed of with it.
    const weldMat = light(0xbfe8ff, 0.6);
    this.owned.push(weldMat);
    const weld = this.add(new SphereGeometry(0.16, 12, 8), weldMat);
    weld.position.set(...socket);
    weld.visible = false;
    const hook = this.level >= 3 ? this.craneHook() : null;
    let welding = 0;
    // The other slots start at zero and are due at once; this one holds back the first steam.
    this.cd[3] = between(4, 10);

    return (dt, low) => {
      const { busy, t, puffs } = this;
      const speed = busy ? 1.4 : 0.35;
      // Summed up frame by frame, so a change of `busy` alters the speed without a jump in the
      // angle.
      wheel.rotation.x += speed * dt;
      // Turns against the large wheel, faster by the ratio of 14 to 9 given to `gearWheel`: 1.4
      // becomes about 2.18.
      if (small) small.rotation.x -= (14 / 9) * speed * dt;
      for (const beam of beams) {
        beam.visible = busy;
        beam.rotation.y = 4.5 * t;
      }
      if (this.due(0, (busy ? 0.09 : 0.2) * (low ? 2.2 : 1))) {
        for (const top of chimneys) puffs.exhaust(...this.world(...top), busy ? 0.8 : 0.15);
      }
      // `welding` counts down the burn and slot 2 the pause after it. The slot is read directly,
      // not through `due`, because the next pause is set only when a burn ends.
      if (welding > 0) {
        welding -= dt;
        // Flickers, lit in about three frames of four. The test of `welding` makes sure that the
        // last frame of a burn leaves it dark.
        weld.visible = welding > 0 && Math.random() < 0.75;
        weld.scale.setScalar(between(0.6, 1.4));
        const [x, y, z] = socket;
        if (this.due(1, low ? 0.16 : 0.07))
          puffs.sparks(...this.world(x + 0.05, y - 0.05, z + 0.08), low ? 3 : 6, 2.4, 0xffb050);
        if (welding <= 0) this.cd[2] = busy ? between(0.4, 1.4) : between(1.2, 3.7);
      } else if ((this.cd[2] ?? 0) <= 0) welding = between(0.4, 1.3);
      if (hook) {
        hook.rotation.x = 0.05 * Math.sin(0.9 * t);
        hook.rotation.z = 0.035 * Math.sin(0.63 * t + 1);
      }
      const [x, y, z] = valve;
      if (this.level >= 2 && this.due(3, between(4, 10)))
        puffs.steam(...this.world(x, y + 0.05, z), low ? 4 : 8, 0, 2.2, 0, 0.18);
    };
  }

  /** An arm that waits to be fitted. */
  private craneHook(): Group {
    const { statue, socket, gantryTop } = mechworksLayout(this.level);
    const top = gantryTop - 0.24;
    // Chosen so that the arm, placed at -long - 0.53, hangs 0.17 above the socket. The minimum
    // keeps a real length of cable under a low gantry.
    const long = Math.max(0.1, top - (socket[1] + 0.55) - 0.15);
    // The pivot is at the top and all parts hang below it, so turning it swings the whole load.
    const hook = this.pivot([statue.x, top, socket[2]]);
    const { body, arm } = bakeMechUnit('brawler', statue.mk, { noArm: 0 });
    // The bake yields a body as well; only the arm is used, so the rest is freed here.
    for (const shape of body) shape.dispose();
    const parts = [
      ...[-0.05, 0.05].map((x) => drumAt(0.02, 0.02, long, 5, 0x3a3a40, x, -long / 2, 0)),
      boxAt(0.2, 0.16, 0.12, 0xf0c020, 0, -long, 0),
      coloredMesh(new TorusGeometry(0.09, 0.025, 6, 14, 1.4 * Math.PI), 0x3a3a40, { y: -long - 0.17, rz: -2.6 }),
      ...placeParts(arm, { y: -long - 0.53 }),
    ];
    this.add(joinParts(parts), this.material, hook);
    return hook;
  }

  /** Smoke belongs to the city, not to the building. */
  private world(x: number, y: number, z: number): [number, number, number] {
    // `localToWorld` changes the vector it is given. Without the clone the group itself would be
    // moved.
    const { x: wx, y: wy, z: wz } = this.group.localToWorld(this.group.position.clone().set(x, y, z));
    return [wx, wy, wz];
  }
}

/**
 * Three in ten arcs hit the rod, about one in seven ends on a ring just below the coil, and the
 * rest end in the air.
 */
function arcEnd(coil: Point3, rod: Point3): Point3 {
  const chance = Math.random();
  const angle = 2 * Math.PI * Math.random();
  const [x, y, z] = coil;
  if (chance < 0.3) return rod;
  if (chance < 0.45) return [x + 0.42 * Math.cos(angle), y - 0.26, z + 0.42 * Math.sin(angle)];
  const [far, up] = [between(0.6, 1.15), between(-0.4, 0.6)];
  // `up` is an angle, so the end lies exactly `far` from the coil: for far = 1 and up = 0.5 it is
  // 0.48 higher and 0.88 out.
  return [x + far * Math.cos(up) * Math.cos(angle), y + far * Math.sin(up), z + far * Math.cos(up) * Math.sin(angle)];
}

/** Looks up and out along +x; its mount is at the origin. */
function radarDish(): BufferGeometry[] {
  // A parabola from radius 0.02 to 0.56, where it is 0.235 high; the ring at 0.24 sits on that
  // rim.
  const profile = Array.from({ length: 7 }, (_, k): [number, number] => {
    const radius = 0.02 + 0.09 * k;
    return [radius, 0.75 * radius * radius];
  });
  const dish = [
    lathePart(profile, 18, 0xd0d4d8),
    lathePart(
      [...profile].reverse().map(([r, y]): [number, number] => [r, y - 0.012]),
      18,
      0x9aa0a8,
    ),
    coloredMesh(new TorusGeometry(0.56, 0.02, 5, 20).rotateX(RIGHT_ANGLE), 0x9aa0a8, { y: 0.24 }),
    drumAt(0.025, 0.035, 0.1, 7, 0x3a3a40, 0, 0.52, 0),
    drumAt(0.08, 0.06, 0.1, 8, 0x5c616c, 0, -0.05, 0),
    ...[0, 1, 2].map((k) => {
      // Three struts, a third of a turn apart, lean from near the rim to one point above the bowl.
      const a = (2 * Math.PI * k) / 3;
      return rodBetween([0.55 * Math.cos(a), 0.24, 0.55 * Math.sin(a)], [0, 0.52, 0], 0.01, 0x5c616c);
    }),
  ];
  // Only the bowl and what it carries are tilted, by 0.75 towards +x; the mount stays upright.
  return [
    ...placeParts(dish, { y: 0.2, rz: -0.75 }),
    boxAt(0.1, 0.28, 0.5, 0x5c616c, 0, 0.1, 0),
    drumAt(0.05, 0.05, 0.56, 8, 0x3a3a40, 0, 0.18, 0, { rx: RIGHT_ANGLE }),
  ];
}
