/*
 * Runs the moon of a zone: its picture, the bats and embers around it, and the lightning it sends.
 * `setOpen` switches it all, and while it is closed `bolt` and `update` do nothing. Each `update`
 * first moves the moon, then ages bolts and flash, then animates bats and embers if they can be
 * seen. The flash is shared state: a strike raises it, `update` lets it fade, and both the moon's
 * shader and the light on the land read it. The random parts are laid out once from a fixed seed.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  type Frustum,
  Group,
  InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  PlaneGeometry,
  Points,
  PointsMaterial,
  type Scene,
  Shape,
  ShapeGeometry,
  Sphere,
  SphereGeometry,
} from 'three';
import type { LandLook } from '../../art/models/landlook';
import { beltPoint, zoneCentre, zoneDist } from '../../core/map/zonegeo';
import { clamp } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import { glowSprite } from '../ground/lamps';
import { MoonBolt } from './moonbolt';
import { bloodMoonShader } from './moonshader';

/** The Crimson Moon over its hunting ground: bats around it, embers under it, and a red sky for whoever is near. */

const HEIGHT = 62;
const BATS = 7;
const EMBERS = 90;
const EMBER_RADIUS = 34;
const EMBER_TOP = 14;
const MOST_BOLTS = 6;
/** Over a ring around the city the moon stands before the camera, this deep in the ring. */
const BELT_DEPTH = 0.55;
/** Nearer to the city's middle than this, the camera doesn't lead it. */
const LEAD_FROM = 40;
/** Metres around the ground over which the red sky fades. */
const TINT_REACH = 20;

/** Half a bat, seen from above. */
const WING = [
  ...[[0, 0.25], [0.5, 0.38], [1.15, 0.32], [1.65, 0.02], [1.25, -0.24]],
  ...[[1.08, -0.04], [0.82, -0.36], [0.62, -0.1], [0.36, -0.34], [0, -0.18]],
] as const; // biome-ignore format: points

interface Bat {
  /** Where it is, and how its wings stand. */
  readonly body: Object3D;
  readonly wings: readonly [Object3D, Object3D];
  /** Radians, and radians a second. */
  a: number;
  /**
   * Below zero it circles the other way round.
   */
  readonly w: number;
  /**
   * Half-widths of the ellipse it flies, along x and z.
   */
  readonly rx: number;
  readonly rz: number;
  readonly y: number;
  /**
   * Shifts bobbing and flapping, so that the bats don't move in step.
   */
  readonly ph: number;
}

interface Ember {
  readonly x: number;
  y: number;
  readonly z: number;
  readonly v: number;
  readonly ph: number;
}

/**
 * Only a zone with a belt uses the degrees; any other has its moon fixed over its centre.
 */
const gatePoint = (zone: Zone, degrees: number): Point =>
  zone.belt === undefined ? zoneCentre(zone) : beltPoint(zone, BELT_DEPTH, degrees);

/** All wings are drawn together, and so are all trunks. */
function batMeshes(): readonly [wings: InstancedMesh, trunks: InstancedMesh] {
  const outline = new Shape();
  WING.forEach(([x, y], i) => {
    if (i) outline.lineTo(x, y);
    else outline.moveTo(x, y);
  });
  // Lays the outline flat with its front edge towards +z, the way a bat flies at turn 0.
  const wing = new ShapeGeometry(outline).rotateX(Math.PI / 2);
  const trunk = new SphereGeometry(0.2, 6, 4).scale(1, 0.9, 2);
  const dark = new MeshBasicMaterial({ color: 0x1a0610, side: DoubleSide, fog: false });
  const meshes = [new InstancedMesh(wing, dark, 2 * BATS), new InstancedMesh(trunk, dark, BATS)] as const;
  for (const mesh of meshes) mesh.frustumCulled = false;
  return meshes;
}

function makeBats(random: () => number): Bat[] {
  return Array.from({ length: BATS }, () => {
    const body = new Object3D();
    const wings = [new Object3D(), new Object3D()] as const;
    // The second wing is the first one mirrored. Mirroring reverses its faces, which the
    // double-sided material allows for.
    wings[1].scale.x = -1;
    body.add(...wings);
    body.scale.setScalar(0.8 + 0.6 * random());
    const a = 6.28 * random();
    const speed = 0.25 + 0.2 * random();
    const w = random() < 0.3 ? -speed : speed;
    const [rx, rz, y] = [15 + 10 * random(), 12 + 10 * random(), -6 + 14 * random()];
    return { body, wings, a, w, rx, rz, y, ph: 6.28 * random() };
  });
}

function makeEmbers(random: () => number): Ember[] {
  return Array.from({ length: EMBERS }, () => {
    const angle = 6.28 * random();
    // The square root spreads the embers evenly over the disc: a draw of 0.25 gives half the
    // radius, inside which lies a quarter of the area.
    const away = EMBER_RADIUS * Math.sqrt(random());
    const [x, z] = [away * Math.cos(angle), away * Math.sin(angle)];
    return { x, y: 12 * random(), z, v: 0.6 + 1.2 * random(), ph: 6.28 * random() };
  });
}

export class ValeGate {
  readonly group = new Group();
  /**
   * Moves with the moon and carries picture, bats and embers. Bolts hang in `group` instead, so a
   * strike stays where it hit while the moon drifts on.
   */
  readonly anchor = new Group();
  readonly bolts: MoonBolt[] = [];
  /** Never strikes: it keeps the programs of those that do. */
  readonly spare = new MoonBolt(0, 0, { x: 1, z: 0 }, false, 1);
  private readonly moonLook = bloodMoonShader();
  private readonly sphere = new Sphere(undefined, 90);
  /**
   * Bats fly less than 25 out and 10.5 up or down; with their wings they stay inside 32. Wider
   * paths need a larger sphere, or bats would stop in plain view.
   */
  private readonly batSphere = new Sphere(undefined, 32);
  /**
   * The margin covers the sway and the climb: an ember at the rim gets at most about 38 from the
   * centre, against 39 here.
   */
  private readonly emberSphere = new Sphere(undefined, EMBER_RADIUS + 5);
  private readonly flock = new Group();
  private readonly batMeshes = batMeshes();
  private readonly bats: readonly Bat[];
  private readonly ember: readonly Ember[];
  private readonly embers: Points<BufferGeometry, PointsMaterial>;
  private degrees: number;
  private open = false;
  private low = false;
  /**
   * Runs only while the moon is in sight and not set low, so the animation halts otherwise and
   * goes on without a jump.
   */
  private t = 0;
  private flash = 0;

  constructor(private zone: Zone) {
    const random = seededRandom(7771);
    this.degrees = zone.angle;
    this.group.visible = false;
    const moon = new Mesh(new PlaneGeometry(2, 2), this.moonLook);
    moon.position.y = this.flock.position.y = HEIGHT;
    moon.frustumCulled = false;
    moon.renderOrder = 5;
    this.bats = makeBats(random);
    this.flock.add(...this.batMeshes);
    // Fills the instance matrices before the first frame, as `update` may not reach the bats until
    // they come into sight.
    this.placeBats();
    this.ember = makeEmbers(random);
    const places = new BufferAttribute(new Float32Array(3 * EMBERS), 3);
    this.embers = new Points(
      new BufferGeometry().setAttribute('position', places),
      new PointsMaterial({
        map: glowSprite(),
        color: 0xff7a5a,
        size: 1.1,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
      }),
    );
    this.embers.frustumCulled = false;
    this.writeEmbers();
    this.anchor.add(moon, this.flock, this.embers);
    this.group.add(this.anchor);
    this.place(gatePoint(zone, this.degrees));
  }

  get isOpen(): boolean {
    return this.open;
  }

  build(scene: Scene): void {
    scene.add(this.group);
  }

  retarget(zone: Zone): void {
    // Leaving early for the same zone keeps the angle to which the moon has drifted.
    if (zone === this.zone) return;
    this.zone = zone;
    this.degrees = zone.angle;
    this.place(gatePoint(zone, this.degrees));
  }

  private place([x, z]: Point): void {
    this.anchor.position.set(x, 0, z);
    this.sphere.center.set(x, 25, z);
    this.batSphere.center.set(x, HEIGHT, z);
    this.emberSphere.center.set(x, 0, z);
  }

  setOpen(on: boolean): void {
    // A repeated call changes nothing. Closing disposes of the bolts at once, since `update` no
    // longer ages them, and clears the flash so that it doesn't linger until the next opening.
    if (on === this.open) return;
    this.open = this.group.visible = on;
    if (on) return;
    for (const bolt of this.bolts) bolt.dispose();
    this.bolts.length = 0;
    this.flash = 0;
  }

  setLow(on: boolean): void {
    this.low = on;
    this.embers.visible = this.flock.visible = !on;
  }

  /** Lightning strikes a point of the ground. */
  bolt(x: number, z: number, big: boolean): void {
    if (!this.open) return;
    // At the limit the oldest bolt makes room; bolts are pushed at the end, so it is the first.
    if (this.bolts.length >= MOST_BOLTS) this.bolts.shift()?.dispose();
    const bolt = new MoonBolt(x, z, this.anchor.position, big, 1 + Math.floor(1e9 * Math.random()));
    this.bolts.push(bolt);
    this.group.add(bolt.group);
    // The larger value wins, so a small strike during a flash of 0.8 doesn't dim it to 0.6.
    this.flash = Math.max(this.flash, big ? 1 : 0.6);
  }

  /** Whether something of it moves that can be seen. */
  live(frustum: Frustum): boolean {
    if (!this.open) return false;
    // Bolts and flash count even when the moon is out of view, since they light places far from
    // it.
    return this.bolts.length > 0 || this.flash > 0 || (!this.low && frustum.intersectsSphere(this.sphere));
  }

  /** Has the land shine red, most at night and in each flash of lightning, and tells how brightly. */
  shineOn(land: LandLook, daylight: number): number {
    const { x, z } = this.anchor.position;
    // With daylight 1 this gives 0.4, at night 1, and at night in a full flash 1.8. A closed gate
    // still passes on its 0, which puts the light out.
    const light = this.open ? (1 - 0.6 * daylight) * (1 + 0.8 * this.flash) : 0;
    land.moonlight(x, HEIGHT, z, light);
    return light;
  }

  /** How strongly it colours the light where the camera looks, 0 to 1. */
  update(dt: number, x: number, z: number, frustum: Frustum): number {
    if (!this.open) return 0;
    this.lead(dt, x, z);
    // Goes backwards, so that removing a bolt doesn't make the loop skip the next one.
    for (let i = this.bolts.length - 1; i >= 0; i--) {
      if (this.bolts[i]?.update(dt)) continue;
      this.bolts[i]?.dispose();
      this.bolts.splice(i, 1);
    }
    // A full flash is gone after 0.4 seconds.
    this.flash = Math.max(0, this.flash - 2.5 * dt);
    const { uFlash, uTime } = this.moonLook.uniforms;
    if (uFlash) uFlash.value = this.flash;
    const inSight = frustum.intersectsSphere(this.sphere);
    // A bolt may strike in view while the moon is behind the camera, so bolts keep the group
    // visible.
    this.group.visible = inSight || this.bolts.length > 0;
    if (!this.low && inSight) {
      this.t += dt;
      if (uTime) uTime.value = this.t;
      this.fly(dt, frustum);
    }
    // Full at distance 0, a half at 10, nothing from 20 on.
    return clamp(1 - zoneDist(this.zone, x, z) / TINT_REACH, 0, 1);
  }

  /** Over a ring it drifts around the city, to stay before the camera. */
  private lead(dt: number, x: number, z: number): void {
    if (this.zone.belt === undefined || Math.hypot(x, z) <= LEAD_FROM) return;
    const angle = (Math.atan2(z, x) * 180) / Math.PI;
    // Folds the difference into -180 to 180 for the shorter way: from 165 to -150 it is -315, plus
    // 540 makes 225, less 180 gives 45. The second remainder is needed because % keeps a minus
    // sign and `degrees` may grow past a full turn.
    const turn = ((((angle - this.degrees + 540) % 360) + 360) % 360) - 180;
    if (Math.abs(turn) <= 0.5) return;
    // The cap keeps a long frame from swinging past the goal.
    this.degrees += turn * Math.min(1, 0.6 * dt);
    this.place(gatePoint(this.zone, this.degrees));
  }

  private fly(dt: number, frustum: Frustum): void {
    if (frustum.intersectsSphere(this.emberSphere)) {
      for (const ember of this.ember) {
        ember.y += ember.v * dt;
        // Starts again at the ground, at the same x and z.
        if (ember.y > EMBER_TOP) ember.y = 0;
      }
      this.writeEmbers();
    }
    if (!frustum.intersectsSphere(this.batSphere)) return;
    for (const bat of this.bats) bat.a += bat.w * dt;
    this.placeBats();
  }

  private placeBats(): void {
    const [sails, trunks] = this.batMeshes;
    this.bats.forEach(({ body, wings, a, w, rx, rz, y, ph }, i) => {
      body.position.set(rx * Math.cos(a), y + 2.5 * Math.sin(2 * a + ph), rz * Math.sin(a));
      // Heads along the path; a bat that circles backwards is turned by half a turn.
      body.rotation.y = -a + (w < 0 ? Math.PI : 0);
      const flap = 0.75 * Math.sin(11 * this.t + ph);
      wings[0].rotation.z = flap;
      // The mirrored wing needs the opposite turn for both tips to rise together.
      wings[1].rotation.z = -flap;
      // The bodies are in no scene, so nothing else updates their matrices. Without a parent these
      // are relative to the flock, just as the instances need them.
      body.updateMatrixWorld();
      trunks.setMatrixAt(i, body.matrixWorld);
      sails.setMatrixAt(2 * i, wings[0].matrixWorld);
      sails.setMatrixAt(2 * i + 1, wings[1].matrixWorld);
    });
    sails.instanceMatrix.needsUpdate = trunks.instanceMatrix.needsUpdate = true;
  }

  private writeEmbers(): void {
    const places = this.embers.geometry.getAttribute('position');
    this.ember.forEach(({ x, y, z, ph }, i) => {
      // The sway is added only as places are written and never stored, so embers don't wander off.
      places.setXYZ(i, x + 1.2 * Math.sin(0.6 * this.t + ph), y, z + 1.2 * Math.cos(0.5 * this.t + ph));
    });
    places.needsUpdate = true;
  }
}
