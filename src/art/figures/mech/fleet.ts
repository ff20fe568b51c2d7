/*
 * Keeps one record per hero id and carries it through each frame. For a single hero, step moves
 * the machine, advances its timers and flight, and poses the model if it is in view; update then
 * sets the clock, runs delayed effects, fires due shots and ages the wrecks. The pose, attack,
 * digging and event modules are handed the fleet and work on the same state. With update coming
 * last, step reads the time of the frame before, while seat and shield rely on what step has just
 * stored.
 */
import {
  AdditiveBlending,
  CanvasTexture,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  RepeatWrapping,
  SphereGeometry,
  type Texture,
  Vector3,
} from 'three';
import { clamp, lerp, smooth, wrapAngle } from '../../../core/math';
import { ring } from '../../combat/blows';
import type { MechKind } from '../../models/mech/colors';
import {
  disposeMechRig,
  MECH_HIP_HEIGHT,
  MECH_TORSO_LIFT,
  MechUnitModel,
  mechScale,
  mechSeatLift,
} from '../../models/mech/rig';
import { MECH_SEAT_X } from '../../models/mech/torso';
import { SmokeGlowClouds } from '../puffs';
import { ambient } from './air';
import { fireShot, MOTION_SECONDS, mechAttack, stepTrail } from './attacks';
import { drillStep, dropDigging, hideDrill, lampStep } from './digging';
import { type MechEvent, mechEvent, stepWreck, toWreck, type Wreck } from './events';
import type { MechHooks, MechRider } from './hooks';
import { poseMech, walkOn } from './pose';
import type { DigSite, MechRecord } from './record';

/** The machines of the city's heroes: each walks under its rider, waits for him, fights and falls. */

const BOARD_SECONDS = 0.7;
const CRUISE = 3.4;
/** Metres still to go: from the first a machine takes wing, below the second it comes down. */
const TAKE_OFF = 12;
/**
 * Between the two a machine keeps to what it was doing: with 8 to go, one on foot stays on foot
 * and one aloft stays aloft.
 */
const LAND = 5;
const JUMP = 30;

export interface HeroMech {
  readonly k: string;
  readonly mk: number;
  /** What is left of its hull, 0 to 1. */
  readonly f: number;
  readonly w?: number;
}

/** Grows a little beyond its size and settles. */
const sprout = (t: number): number => 1 + 2.7 * (t - 1) ** 3 + 1.7 * (t - 1) ** 2;

/**
 * A ridden machine begins boarded and upright, any other kneeling with its lid at 0.1. Taking
 * lastF from the hull at hand keeps the first frame from counting as a hit.
 */
const newMech = (id: number, mech: HeroMech, rider: MechRider, riding: boolean, height: number): MechRecord => ({
  id,
  rig: null,
  k: mech.k as MechKind,
  mk: mech.mk,
  x: rider.x,
  z: rider.z,
  face: rider.face,
  y0: height,
  sc: 1,
  ride: riding ? 1 : 0,
  park: riding ? 0 : 1,
  ph: 0,
  st: 0,
  moving: false,
  act: null,
  at: 0,
  arm: 0,
  tx: 0,
  tz: 0,
  hit: false,
  glint: false,
  trail: false,
  stop: 0,
  arc: null,
  fly: 0,
  wing: 0,
  flyOn: false,
  alt: 0,
  bank: 0,
  glide: 0,
  jetT: 0,
  puff: 0,
  smoke: 0,
  spin: 0,
  spinA: 0,
  hurt: 0,
  lastF: mech.f,
  grow: 0,
  lid: riding ? 1.95 : 0.1,
  seat: new Vector3(rider.x, height + 2, rider.z),
  shots: [],
  seen: false,
  sh: null,
  shA: 0,
  dg: null,
  dgL: new Vector3(rider.x, 0, rider.z),
  dr: 0,
  drill: null,
  drT: 0,
  drS: 0,
  deep: false,
  lamp: null,
});

export class MechFleet {
  readonly map = new Map<number, MechRecord>();
  readonly wrecks: Wreck[] = [];
  /**
   * Effects put off until the clock reaches t; update runs each once, clear discards them unrun.
   */
  readonly later: { readonly t: number; readonly f: () => void }[] = [];
  readonly arcMat = new MeshBasicMaterial({
    vertexColors: true,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    side: DoubleSide,
  });
  readonly puffs: SmokeGlowClouds;
  time = 0;
  live = false;

  constructor(readonly host: MechHooks) {
    this.puffs = new SmokeGlowClouds(host.scene);
  }

  // One machine, once a frame

  step(
    id: number,
    mech: HeroMech | null,
    shown: boolean,
    riding: boolean,
    rider: MechRider,
    dt: number,
    height: number,
    scale: number,
    body: string,
    flight = 0,
  ): MechRecord | null {
    const known = this.map.get(id);
    // Has to come before the next check, which would drop the destroyed machine without leaving a
    // wreck. In later frames the id is unknown and that check returns null.
    if (mech?.w && known?.rig) {
      toWreck(this, known);
      return null;
    }
    if (!shown || !mech || mech.w) {
      if (known) this.drop(id);
      return null;
    }
    const one = known ?? newMech(id, mech, rider, riding, height);
    if (!known) this.map.set(id, one);
    const rig = this.rigOf(one, mech, !known);
    const [x, z, face] = [one.x, one.z, one.face];
    moveWith(one, rider, riding, dt);
    const way = Math.hypot(one.x - x, one.z - z);
    // Both limits must be passed: in a frame of 0.05 seconds, 0.4 a second means 0.02 of way, and
    // below 0.01 seconds the fixed 0.004 is the stricter one.
    one.moving = way > 0.004 && way / Math.max(dt, 0.001) > 0.4;
    this.feel(one, mech.f, riding, dt);
    one.y0 = height;
    one.sc = mechScale(one.mk) * scale * (one.grow < 1 ? Math.max(0.05, sprout(one.grow)) : 1);
    this.flight(one, riding && rig.wings.length > 0, flight, wrapAngle(one.face - face) / Math.max(dt, 0.001), dt);

    const air = smooth(one.fly);
    rig.root.visible = one.seen = this.host.inView(one.x, one.y0 + 1.8 + one.alt, one.z, 4.5 + 0.5 * one.alt);
    rig.root.position.set(one.x, one.y0 + one.alt, one.z);
    rig.root.rotation.set(one.bank, one.face, -0.2 * air * one.glide);
    rig.root.scale.setScalar(one.sc);
    const seat = mechSeatLift(body);
    if (one.seen) {
      poseMech(this, one, rig, way, dt);
      // The seat is read from the torso's world matrix, which has to hold this frame's pose and no
      // longer the last one's.
      rig.root.updateMatrixWorld(true);
      rig.torso.localToWorld(one.seat.set(MECH_SEAT_X, seat, 0));
      stepTrail(this, one, rig);
      ambient(this, one, rig, mech.f, dt);
      drillStep(this, one, rig, dt);
      lampStep(this, one, rig, riding);
    } else {
      hideDrill(one);
      walkOn(one, way);
      // Without a pose the seat is reckoned from the heights alone, so a rider can still be
      // placed; the lean of the torso is left out.
      one.seat.set(one.x, one.y0 + one.alt + (MECH_HIP_HEIGHT + MECH_TORSO_LIFT + seat) * one.sc, one.z);
    }
    return one;
  }

  /** A new mark is a new machine, which grows in. */
  private rigOf(one: MechRecord, { k, mk }: HeroMech, fresh: boolean) {
    if (one.rig && one.k === k && one.mk === mk) return one.rig;
    if (one.rig) {
      disposeMechRig(one.rig);
      dropDigging(one);
      one.grow = 0;
    }
    one.k = k as MechKind;
    one.mk = mk;
    const { mat, glow, shadow, scene, near } = this.host;
    const rig = MechUnitModel(one.k, mk, mat, glow, shadow());
    rig.root.userData.pick = { kind: 'hero', id: one.id };
    scene.add(rig.root);
    one.rig = rig;
    if (fresh && near(one.x, one.z)) this.puffs.steam(one.x, 0.4, one.z, 10, 0, 0.6, 0, 0.45);
    return rig;
  }

  private feel(one: MechRecord, hull: number, riding: boolean, dt: number): void {
    // Losses up to 0.004 in one frame cause no flinch. A greater one sets it to 1, and it fades
    // within a third of a second.
    if (hull < one.lastF - 0.004) one.hurt = 1;
    one.lastF = hull;
    one.hurt = Math.max(0, one.hurt - 3 * dt);
    one.grow = Math.min(1, one.grow + dt / 0.75);
    // It digs only while fully boarded, standing, grounded and not striking; once one of these
    // fails, it straightens up, faster than it bent down.
    const digs = one.dg !== null && riding && one.ride >= 1 && !one.moving && !one.act && one.fly === 0;
    one.dr = clamp(one.dr + (digs ? dt / 0.7 : -dt / 0.45), 0, 1);
    if (one.stop > 0) one.stop -= dt;
    else if (one.act) {
      one.at += dt / MOTION_SECONDS[one.act];
      if (one.at >= 1) one.act = null;
    }
    one.spin = Math.max(0, one.spin - 18 * dt);
    one.spinA += one.spin * dt;
    const waits = !riding && one.ride <= 0 && !one.moving;
    one.park = lerp(one.park, waits ? 1 : 0, Math.min(1, 3 * dt));
    one.lid = lerp(one.lid, riding || one.ride > 0 ? 1.95 : 0.1, Math.min(1, 6 * dt));
  }

  private flight(one: MechRecord, winged: boolean, wish: number, turnRate: number, dt: number): void {
    // An attack, too, calls a flying machine down, and only a wish above TAKE_OFF sends it up
    // again afterwards.
    if (!winged || one.ride < 1 || one.act) one.flyOn = false;
    else if (wish > TAKE_OFF) one.flyOn = true;
    else if (wish < LAND) one.flyOn = false;
    const before = one.fly;
    if (one.flyOn) {
      one.wing = Math.min(1, one.wing + dt / 0.7);
      // The wings open first: 0.6 of their 0.7 seconds, some 0.42, pass before it rises. On
      // landing the order is reversed, and they fold only once it stands.
      if (one.wing > 0.6) one.fly = Math.min(1, one.fly + dt / 1.5);
    } else {
      one.fly = Math.max(0, one.fly - dt / 1.2);
      if (one.fly === 0) one.wing = Math.max(0, one.wing - dt / 0.8);
    }
    if (before === 0 && one.fly > 0) this.liftoff(one, true);
    else if (before > 0 && one.fly === 0) this.liftoff(one, false);
    const air = smooth(one.fly);
    one.alt = CRUISE * air + (air > 0 ? 0.14 * air * Math.sin(1.7 * this.time + one.id) : 0);
    one.glide = lerp(one.glide, one.moving ? 1 : 0, Math.min(1, 3 * dt));
    // A turn of 1 radian a second leans it by 0.35; from about 1.43 on the limit of 0.5 holds. On
    // the ground air is 0, and so is the lean it strives for.
    one.bank = lerp(one.bank, clamp(-0.35 * turnRate, -0.5, 0.5) * air, Math.min(1, 4 * dt));
  }

  private liftoff({ x, z, sc }: MechRecord, up: boolean): void {
    const { host, puffs } = this;
    if (!host.near(x, z)) return;
    const low = host.low();
    ring(host.fx, x, z, up ? 0xffb050 : 0xd8c8a0, 3 * sc, 0.6);
    host.fx.dust(x, z, 1.6 * sc, 0x8a7a60, low ? 8 : 20);
    puffs.dust(x, z, 1.5 * sc, low ? 4 : 10);
    if (up) {
      puffs.fire(x, 0.2, z, low ? 3 : 6, 0.7, 0.4);
      host.sfx('mechJet');
      return;
    }
    puffs.steam(x, 0.6, z, 6, 0, 1, 0, 0.35);
    host.sfx('thud');
    host.shake(0.08);
  }

  /** Lifts the rider from his own point into the hatch, with a hop. */
  seat(one: MechRecord, rider: MechRider, x: number, y: number, z: number): void {
    const share = smooth(one.ride);
    if (share <= 0) return;
    rider.group.position.set(x, y, z).lerp(one.seat, share);
    rider.group.position.y += 0.9 * Math.sin(Math.PI * share);
    // Past 0.6 of the way the rider counts as seated and takes his turn and sway from the machine;
    // the weapon hidden here is not shown again by this method.
    if (share <= 0.6 || !one.rig) return;
    rider.weapon.visible = false;
    rider.body.position.y = 0;
    rider.body.scale.setScalar(1);
    rider.group.rotation.y = one.face;
    rider.body.rotation.z = (one.act ? -0.12 : 0) + 0.6 * one.rig.torso.rotation.z;
    rider.body.rotation.x = 0.8 * one.rig.hips.rotation.x;
  }

  /** A bubble of hexagons while its shell recharges. */
  shield(id: number, on: boolean, dt: number): void {
    const one = this.map.get(id);
    if (!one?.rig) return;
    one.shA = lerp(one.shA, on && one.seen ? 1 : 0, Math.min(1, dt * (on ? 3 : 6)));
    if (one.shA < 0.02 || !one.seen) {
      if (one.sh) one.sh.visible = false;
      return;
    }
    if (!one.sh) {
      const look = {
        color: 0x5cc8ff,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
        side: DoubleSide,
      };
      // The material is this machine's own, since its opacity changes with shA; sphere and texture
      // are shared, so drop disposes of the material alone.
      one.sh = new Mesh(shieldSphere(), new MeshBasicMaterial({ map: shieldTexture(), ...look }));
      one.sh.renderOrder = 2;
      // Keeps the bubble out of ray picking, so that the machine inside can still be hit.
      one.sh.raycast = () => {};
      this.host.scene.add(one.sh);
    }
    const { sh, sc } = one;
    sh.visible = true;
    sh.position.set(one.x, one.y0 + one.alt + 1.7 * sc, one.z);
    sh.scale.set(2 * sc, 2.35 * sc, 2 * sc);
    sh.rotation.y = 0.6 * this.time + id;
    sh.material.opacity = one.shA * (0.3 + 0.12 * Math.sin(5 * this.time + id));
  }

  dig(id: number, site: DigSite | null, deep: boolean): void {
    const one = this.map.get(id);
    if (!one) return;
    one.dg = site;
    one.deep = deep;
    // The point is copied, so it outlasts the site when null ends the digging and the machine is
    // still straightening up.
    if (site) one.dgL.set(site.x, site.y, site.z);
  }

  riding(id: number): boolean {
    const one = this.map.get(id);
    return one?.rig != null && one.ride > 0.5;
  }

  /** Ready for whoever marks a rider in the air: how high his machine flies, 0 for those without one. */
  flying(id: number): number {
    return this.map.get(id)?.alt ?? 0;
  }

  pickables(list: Object3D[]): void {
    for (const { rig } of this.map.values()) if (rig?.root.visible) list.push(rig.root);
  }

  attack(id: number, tx: number, tz: number): boolean {
    return mechAttack(this, id, tx, tz);
  }

  event(event: MechEvent, seen = this.host.near(event.x, event.z)): boolean {
    return mechEvent(this, event, seen);
  }

  // All of them, once a frame

  update(dt: number, time: number, height: number, fov: number): void {
    this.time = time;
    // Goes backwards because entries are removed on the way. Each is taken out before it runs, so
    // an effect that adds another leaves the rest in place, and the new one waits for the next
    // update.
    for (let i = this.later.length - 1; i >= 0; i--) {
      const effect = this.later[i];
      if (!effect || effect.t > time) continue;
      this.later.splice(i, 1);
      effect.f();
    }
    let active = false;
    for (const one of this.map.values()) {
      const busy = one.act !== null || one.moving || one.fly > 0 || one.shA > 0.02 || one.park < 0.5;
      active ||= one.seen && busy;
      if (one.arc && !one.arc.update(time)) {
        one.arc.dispose();
        one.arc = null;
      }
      if (one.shots.length > 0) this.fireDue(one);
    }
    for (let i = this.wrecks.length - 1; i >= 0; i--) {
      const wreck = this.wrecks[i];
      if (!wreck) continue;
      if (stepWreck(this, wreck, dt)) {
        disposeMechRig(wreck.rig);
        this.wrecks.splice(i, 1);
      } else active ||= wreck.rig.root.visible;
    }
    this.puffs.update(dt, height, fov);
    this.live = active || this.puffs.live;
  }

  private fireDue(one: MechRecord): void {
    const due = one.shots.filter(({ t }) => t <= this.time);
    if (due.length === 0) return;
    // Taken off the list before the check below, so shots that fall due out of view are lost, not
    // saved up.
    one.shots = one.shots.filter(({ t }) => t > this.time);
    if (one.rig && one.seen) for (const shot of due) fireShot(this, one, one.rig, shot);
  }

  drop(id: number): void {
    const one = this.map.get(id);
    if (!one) return;
    if (one.rig) disposeMechRig(one.rig);
    dropDigging(one);
    one.arc?.dispose();
    one.sh?.removeFromParent();
    one.sh?.material.dispose();
    this.map.delete(id);
  }

  /** Ready for whoever begins anew: machines and wrecks are gone at once, and so is what they had still to do. */
  clear(): void {
    for (const id of this.map.keys()) this.drop(id);
    for (const { rig } of this.wrecks) disposeMechRig(rig);
    this.wrecks.length = this.later.length = 0;
  }
}

/** The machine follows its rider, fetches him, or stays where he left it. */
function moveWith(one: MechRecord, rider: MechRider, riding: boolean, dt: number): void {
  if (!riding) {
    // It stays put; ride still needs up to 0.7 seconds to reach 0, and a rider who returns before
    // that goes on boarding from the share he had.
    one.ride = Math.max(0, one.ride - dt / BOARD_SECONDS);
    return;
  }
  const [x, z] = [rider.x + (rider.kx ?? 0), rider.z + (rider.kz ?? 0)];
  const [dx, dz] = [x - one.x, z - one.z];
  const far = Math.hypot(dx, dz);
  const face = (wish: number, rate: number) => {
    one.face += wrapAngle(wish - one.face) * Math.min(1, rate * dt);
  };
  if (far > JUMP || one.ride >= 1) {
    one.x = x;
    one.z = z;
    one.ride = 1;
    face(rider.face, 12);
  } else if (far > 0.7 && one.ride <= 0) {
    // From 12 away it goes 30 a second, slowing as it nears, but not below 4.5, which holds from
    // 1.8 inwards; the outer minimum keeps it from overshooting.
    const step = Math.min(far, dt * Math.max(4.5, 2.5 * far));
    one.x += (dx / far) * step;
    one.z += (dz / far) * step;
    // Facing 0 looks along x, and a growing angle turns towards negative z, hence the minus.
    face(Math.atan2(-dz, dx), 8);
  } else {
    one.ride = Math.min(1, one.ride + dt / BOARD_SECONDS);
    const close = Math.min(1, 10 * dt);
    one.x += dx * close;
    one.z += dz * close;
    face(rider.face, 8);
  }
}

// The shield's look

let sphere: SphereGeometry | undefined;
/**
 * Made on first use and shared by all shields from then on; disposing of one machine must leave
 * both alone.
 */
let texture: Texture | undefined;

function shieldSphere(): SphereGeometry {
  sphere ??= new SphereGeometry(1, 24, 16);
  return sphere;
}

/** Hexagons that join at all edges. */
function shieldTexture(): Texture {
  if (texture) return texture;
  const canvas = document.createElement('canvas');
  const radius = 32 / Math.sqrt(3);
  canvas.width = 128;
  // A hexagon of radius 18.5 is 32 wide, so four fit the 128. Rows lie 1.5 radii apart, and four
  // of them make 6 radii, about 111; their number must be even, as every other row is shifted by
  // half a width.
  canvas.height = Math.round(6 * radius);
  const pen = canvas.getContext('2d');
  if (pen) {
    pen.strokeStyle = '#fff';
    pen.lineWidth = 2.5;
    // Rows and columns run from -1 to 4, beyond the four that fit, so that outlines cut by one
    // edge are completed at the opposite one.
    for (let row = -1; row <= 4; row++) {
      for (let column = -1; column <= 4; column++) {
        const [x, y] = [32 * (column + (row % 2 ? 0.5 : 0)), 1.5 * radius * row];
        pen.beginPath();
        for (let k = 0; k < 6; k++) {
          const a = ((30 + 60 * k) * Math.PI) / 180;
          pen.lineTo(x + 0.92 * radius * Math.cos(a), y + 0.92 * radius * Math.sin(a));
        }
        pen.closePath();
        pen.stroke();
      }
    }
  }
  texture = new CanvasTexture(canvas);
  texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.repeat.set(5, 3);
  return texture;
}
