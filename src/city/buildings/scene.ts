/*
 * Builds and animates the effects around a portal ring, such as its disc, runes, crystals, lamps,
 * arcs and sparks, all in one group. The constructor chooses the parts by level. After the group
 * is placed, attach has to run, because walking, the conversions between world and ring, and the
 * clipping all rest on the matrices it copies. From then on update moves everything by time and by
 * a fading pulse that is set off when somebody crosses. What an instance makes for itself goes on
 * a list for dispose, while the two clip materials are shared by all instances and stay.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  type BufferGeometry,
  CircleGeometry,
  Color,
  DoubleSide,
  Group,
  IcosahedronGeometry,
  type Material,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  Plane,
  PlaneGeometry,
  RingGeometry,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import {
  FLOAT_CRYSTAL_Y,
  LAMP_STAND,
  PILLAR_LAMP,
  PORTAL_FRAME,
  RING_FACE,
  RING_LAMP_ANGLES,
  RING_MID_RADIUS,
  ringPointAt,
  ringStudAngles,
  STAIR_ENDS,
  STEP_H,
} from '../../art/models/buildings/portalframe';
import { withDetail } from '../../art/models/detail';
import { heroMaterial } from '../../art/models/herolook';
import { coloredMesh, joinParts, type Placement, RIGHT_ANGLE, SIDES } from '../../art/models/kit';
import { glowSprite } from '../ground/lamps';
import type { PortalStep } from '../types';
import { PortalArcs } from './arcs';
import { glowMaterial, noPick, portalFloorY } from './kit';
import { RUNE_COUNT, runeStripTexture } from './runes';
import { type PortalUniforms, RIM_RADIUS, rimMaterial, VORTEX_RADIUS, vortexMaterial } from './shaders';
import { PortalSparks } from './sparks';

/** The living part of the warp machine, laid over its stones: what fills the ring, glows and crackles. */

const { px, floor, cy, r, R } = PORTAL_FRAME;
/** Where those who arrive stop. */
const WALK_OUT_X = 3.4;
const ARC_CAP = 14;
const ARC_CAP_LOW = 5;
const SPARK_COUNT = 200;
const SPARK_COUNT_LOW = 70;
const WALK_SPEED = 2.6;
const ARRIVAL_SECONDS = 1.5;

/**
 * Shared by every scene, so the last one attached sets the clipping planes for all.
 */
let clipMat: Material | undefined;
let clipLookMat: Material | undefined;

/** For those who are halfway through: what lies behind the ring isn't drawn. */
function portalClipMaterial(): Material {
  clipMat ??= withDetail(new MeshLambertMaterial({ vertexColors: true, clipShadows: true }));
  return clipMat;
}

function portalClipLookMaterial(): Material {
  if (!clipLookMat) {
    clipLookMat = heroMaterial();
    clipLookMat.clipShadows = true;
  }
  return clipLookMat;
}

/**
 * Warm glows flicker like flames, the others breathe with the crystals; ph shifts the flicker so
 * that the lamps aren't in step.
 */
interface Glow {
  readonly s: Sprite;
  readonly base: number;
  readonly warm: boolean;
  readonly ph: number;
}

const crystal = (radius: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new IcosahedronGeometry(radius), color, at);

export class PortalScene {
  readonly group = new Group();
  readonly px = px;
  readonly clipMat = portalClipMaterial();
  readonly clipLookMat = portalClipLookMaterial();
  /**
   * The group's world matrix and its inverse, copied by attach; if the group moves later, attach
   * has to run again.
   */
  private readonly m = new Matrix4();
  private readonly mi = new Matrix4();
  private readonly plane = new Plane();
  private readonly uni: PortalUniforms = { uTime: { value: 0 }, uPulse: { value: 0 } };
  private readonly crystalMat = new MeshLambertMaterial({
    vertexColors: true,
    flatShading: true,
    emissive: 0x6a2ad0,
    emissiveIntensity: 0.55,
  });
  private readonly top: Mesh;
  private readonly moons: readonly Mesh[];
  private readonly runeColors: BufferAttribute;
  private readonly glows: Glow[] = [];
  private readonly lamps: MeshBasicMaterial | null;
  private readonly floorMat = glowMaterial({ map: glowSprite(), color: 0x8a50ff, opacity: 0.5 });
  private readonly arcs: PortalArcs;
  private readonly sparks: PortalSparks;
  private readonly disposables: { dispose(): void }[] = [];
  /**
   * Jumps to 1 on a crossing and fades to 0 in 1 / 1.2, about 0.83 seconds.
   */
  private pulseK = 0;
  /**
   * Scratch vector of attach, toLocal and toWorld; its values are read out before the next use.
   */
  private readonly point = new Vector3();

  constructor(level: number, low: boolean) {
    this.disposables.push(this.crystalMat, this.floorMat);
    this.addDisc();
    this.addMesh(joinParts(ringCrystals(level)), this.crystalMat);
    this.top = this.addMesh(crystal(0.42, 0xc08cff, { sy: 1.5 }), this.crystalMat);
    this.moons =
      level >= 3 ? [0, 1, 2].map(() => this.addMesh(crystal(0.11, 0xe8d0ff, { sy: 1.5 }), this.crystalMat)) : [];
    this.runeColors = this.addRunes();
    this.addFloor();
    this.lamps = this.addLights(level);
    this.arcs = new PortalArcs(ARC_CAP, ringStudAngles(level), level >= 2);
    this.sparks = new PortalSparks(SPARK_COUNT, level >= 3);
    this.disposables.push(this.arcs, this.sparks);
    this.group.add(this.arcs.mesh, this.sparks.points);
    // Has to come after the arcs and sparks are made, since it writes to both.
    this.setLow(low);
  }

  /** Once it has its place in the world. */
  attach(): void {
    // Parents are brought up to date first; otherwise the copied matrix could miss a move that
    // hasn't been drawn yet.
    this.group.updateWorldMatrix(true, false);
    this.m.copy(this.group.matrixWorld);
    this.mi.copy(this.m).invert();
    const at = this.point.set(px, 0, 0).applyMatrix4(this.m);
    // The normal points along the ring's own x axis, and three.js drops what lies on the other
    // side, so only the part in front of the ring is drawn.
    this.plane.setFromNormalAndCoplanarPoint(new Vector3(1, 0, 0).transformDirection(this.m), at);
    this.clipMat.clippingPlanes = this.clipLookMat.clippingPlanes = [this.plane];
  }

  setLow(low: boolean): void {
    // Both were created for the high numbers, so switching between low and high needs no rebuild.
    this.arcs.cap = low ? ARC_CAP_LOW : ARC_CAP;
    this.sparks.shown = low ? SPARK_COUNT_LOW : SPARK_COUNT;
  }

  /** Somebody crosses. */
  pulse(): void {
    this.pulseK = 1;
    for (let i = 0; i < 4; i++) this.arcs.spawn(1);
    this.sparks.burst(18);
  }

  center(): [number, number] {
    return this.toWorld(px, 0);
  }

  /**
   * Works on the ground: height goes in as 0 and is dropped from the result.
   */
  toLocal(x: number, z: number): [number, number] {
    const { x: lx, z: lz } = this.point.set(x, 0, z).applyMatrix4(this.mi);
    return [lx, lz];
  }

  toWorld(x: number, z: number): [number, number] {
    const { x: wx, z: wz } = this.point.set(x, 0, z).applyMatrix4(this.m);
    return [wx, wz];
  }

  /** Where a hero is `t` seconds after he set out from a point of the world, or from the other realm. */
  walk(dir: 1 | -1, t: number, x0: number, z0: number): PortalStep {
    // Those who leave walk from their place to 1.5 behind the ring's plane; those who arrive start
    // 1.4 behind it and come out along the middle.
    const [sx, sz] = dir === 1 ? this.toLocal(x0, z0) : [px - 1.4, 0];
    const ex = dir === 1 ? px - 1.5 : WALK_OUT_X;
    // The fallback keeps a start right on the goal from dividing by zero.
    const far = Math.hypot(ex - sx, sz) || 1;
    // Leaving has a fixed speed, arriving a fixed duration: a way out of 5.2 takes two seconds,
    // while coming in takes 1.5 whatever the distance.
    const speed = dir === 1 ? WALK_SPEED : far / ARRIVAL_SECONDS;
    const share = Math.min(1, (Math.max(0, t) * speed) / far);
    const lx = sx + (ex - sx) * share;
    // The sideways offset shrinks by the same share, so the path is a straight line that ends on
    // the ring's axis.
    const [x, z] = this.toWorld(lx, sz * (1 - share));
    const [fromX, fromZ] = this.toWorld(sx, sz);
    const [toX, toZ] = this.toWorld(ex, 0);
    // Taken from both ends of the way and not from the last step, so the direction holds even
    // before the start and after the end.
    const face = Math.atan2(-(toZ - fromZ), toX - fromX);
    return { x, z, y: portalFloorY(lx), face, moving: t > 0 && share < 1, lx, done: share >= 1 };
  }

  update(dt: number, time: number): void {
    const { uni, crystalMat, top, moons } = this;
    this.pulseK = Math.max(0, this.pulseK - 1.2 * dt);
    const p = this.pulseK;
    uni.uTime.value = time;
    uni.uPulse.value = p;
    // Runs between 0 and 1 and is shared by crystals, cool glows and floor, which therefore swell
    // together.
    const breath = 0.5 + 0.5 * Math.sin(2.1 * time);
    crystalMat.emissiveIntensity = 0.45 + 0.3 * breath + 0.9 * p;
    top.rotation.y += 0.9 * dt;
    top.position.set(px, FLOAT_CRYSTAL_Y + 0.08 * Math.sin(1.6 * time), 0);
    moons.forEach((moon, k) => {
      // Three moons on one orbit, a third of a turn apart.
      const q = 0.8 * time + (2 * Math.PI * k) / 3;
      moon.position.set(px + 0.95 * Math.cos(q), FLOAT_CRYSTAL_Y + 0.15 * Math.sin(2 * q + k), 0.95 * Math.sin(q));
      moon.rotation.set(1.3 * time + k, 2 * time + k, 0);
    });
    this.lightRunes(time, p);
    for (const { s, base, warm, ph } of this.glows) {
      const flicker = 0.88 + 0.08 * Math.sin(13 * time + ph) + 0.05 * Math.sin(29 * time + ph);
      s.scale.setScalar(base * (warm ? flicker : 0.9 + 0.1 * breath + 0.35 * p));
    }
    // Both bulbs share this material; below level 2 there is none and the line does nothing.
    this.lamps?.color.setRGB(1, 0.85 + 0.08 * Math.sin(13 * time), 0.56);
    this.floorMat.opacity = 0.42 + 0.12 * breath + 0.45 * p;
    this.arcs.update(dt, p);
    this.sparks.update(dt, time);
  }

  dispose(): void {
    this.group.removeFromParent();
    for (const thing of this.disposables) thing.dispose();
  }

  // Building

  private addMesh(geometry: BufferGeometry, material: Material, place?: (mesh: Object3D) => void): Mesh {
    // Registers the geometry for disposal but not the material, which may serve several meshes;
    // the caller has to register that.
    const mesh = new Mesh(geometry, material);
    place?.(mesh);
    this.disposables.push(geometry);
    this.group.add(mesh);
    return mesh;
  }

  private addDisc(): void {
    const [vortex, rim] = [vortexMaterial(this.uni), rimMaterial(this.uni)];
    this.disposables.push(vortex, rim);
    // Merges one copy for each side, turned to face outwards and moved a little off the middle, so
    // the ring is filled seen from either side.
    const bothSides = (make: () => BufferGeometry, off: number): BufferGeometry =>
      mergeGeometries(
        SIDES.map((side) =>
          make()
            .rotateY(side * RIGHT_ANGLE)
            .translate(px + side * off, cy, 0),
        ),
      );
    const disc = (): BufferGeometry => new CircleGeometry(VORTEX_RADIUS, 64);
    this.addMesh(bothSides(disc, 0.02), vortex);
    const ring = (): BufferGeometry => new RingGeometry(r - 0.3, RIM_RADIUS, 64);
    // Taps pass through the rim, while the disc behind it can still be hit.
    noPick(this.addMesh(bothSides(ring, RING_FACE + 0.06), rim));
  }

  /** A glyph on each lamp of both faces; a wave of light runs through them. */
  private addRunes(): BufferAttribute {
    const squares = RING_LAMP_ANGLES.flatMap((angle, n) =>
      SIDES.map((side, k) => {
        const square = new PlaneGeometry(0.34, 0.34).rotateY(side * RIGHT_ANGLE).rotateX(angle);
        const uv = square.getAttribute('uv');
        // The two faces of a lamp show neighbouring glyphs: lamp 1 has cells 2 and 3, and with
        // eight glyphs lamp 4 starts again at 0.
        const cell = (2 * n + k) % RUNE_COUNT;
        // Squeezes the square's texture range into one cell: cell 3 of 8 covers 0.375 to 0.5.
        for (let i = 0; i < uv.count; i++) uv.setX(i, (cell + uv.getX(i)) / RUNE_COUNT);
        return square.translate(
          ...(ringPointAt(angle, RING_MID_RADIUS, px + side * (RING_FACE + 0.075)) as [number, number, number]),
        );
      }),
    );
    // Merging keeps the order, so the vertices of lamp n are 8n to 8n + 7; lightRunes counts on
    // that.
    const geometry = mergeGeometries(squares);
    const colors = new BufferAttribute(new Float32Array(geometry.getAttribute('position').count * 3), 3);
    geometry.setAttribute('color', colors);
    const material = glowMaterial({ map: runeStripTexture(), vertexColors: true, side: DoubleSide });
    this.disposables.push(material);
    noPick(this.addMesh(geometry, material));
    return colors;
  }

  private lightRunes(time: number, pulse: number): void {
    const colors = this.runeColors;
    // Four corners a square, two squares a lamp.
    for (let lamp = 0; lamp < colors.count / 8; lamp++) {
      // The fourth power narrows the wave to a short flash, and each lamp lags 1.05 behind the one
      // before. Light runs from 0.3 to 1 and reaches 1.8 at the height of a pulse.
      const wave = Math.max(0, Math.sin(1.6 * time - 1.05 * lamp)) ** 4;
      const light = 0.3 + 0.7 * wave + 0.8 * pulse;
      for (let i = 8 * lamp; i < 8 * lamp + 8; i++) colors.setXYZ(i, 0.72 * light, 0.5 * light, light);
    }
    colors.needsUpdate = true;
  }

  private addFloor(): void {
    const patch = (w: number, d: number, x: number, y: number): BufferGeometry =>
      new PlaneGeometry(w, d).rotateX(-RIGHT_ANGLE).translate(x, y, 0);
    const step = STAIR_ENDS[1] - STAIR_ENDS[0];
    // The patches get lower and narrower with each step, 2.295 and then 1.755 wide, and float 0.02
    // above the stone so that the surfaces don't flicker through each other.
    const stairs = ([0, 1] as const).map((i) =>
      patch(step, 2.7 * (0.85 - 0.2 * i), STAIR_ENDS[i] + step / 2, floor - (i + 1) * STEP_H + 0.02),
    );
    const shine = mergeGeometries([patch(3.6, 5.6, px, floor + 0.05), ...stairs]);
    noPick(this.addMesh(shine, this.floorMat));
  }

  private addGlow(x: number, y: number, z: number, color: number, base: number, warm = false): void {
    const look = { map: glowSprite(), color, blending: AdditiveBlending, depthWrite: false, fog: false };
    // Each glow has a colour of its own and so a material of its own; sprites share their geometry
    // in three.js, so nothing else is registered for disposal.
    const material = new SpriteMaterial({ ...look, toneMapped: false, transparent: true });
    const s = noPick(new Sprite(material));
    s.position.set(x, y, z);
    s.scale.setScalar(base);
    this.disposables.push(material);
    this.glows.push({ s, base, warm, ph: 10 * Math.random() });
    this.group.add(s);
  }

  private addLights(level: number): MeshBasicMaterial | null {
    this.addGlow(px, FLOAT_CRYSTAL_Y, 0, 0x9a60ff, 2.6);
    // Lamps come with level 2, the glow on the lamp stands with level 3.
    if (level < 2) return null;
    const bulbs = new MeshBasicMaterial({ color: new Color(0xffd890), toneMapped: false });
    this.disposables.push(bulbs);
    for (const side of SIDES) {
      const { x, z, ly } = PILLAR_LAMP;
      this.addMesh(new SphereGeometry(0.13, 10, 8), bulbs, ({ position }) => position.set(x, ly, z * side));
      this.addGlow(x, ly, z * side, 0xffa040, 1.5, true);
      if (level >= 3) this.addGlow(LAMP_STAND.x, LAMP_STAND.y + 0.35, LAMP_STAND.z * side, 0x9a60ff, 1.8);
    }
    return bulbs;
  }
}

/** On the ring's edge, and from level 3 on the lamp stands. */
function ringCrystals(level: number): BufferGeometry[] {
  const parts = ringStudAngles(level).flatMap((angle) => {
    // The sign mirrors the small crystal's offset and tilt: at angle 0.5 it sits at 0.57, at -0.5
    // it sits at -0.57, so both halves of the ring match.
    const side = Math.sign(angle);
    const spot = (at: number, radius: number, rx: number, sy: number): Placement => {
      const [x, y, z] = ringPointAt(at, radius);
      return { x, y, z, rx, sy };
    };
    return [
      crystal(0.22, 0xb87cff, spot(angle, R + 0.42, angle, 1.7)),
      crystal(0.11, 0xe0c0ff, spot(angle + 0.07 * side, R + 0.3, angle + 0.4 * side, 1.6)),
    ];
  });
  if (level < 3) return parts;
  const { x, y, z } = LAMP_STAND;
  for (const side of SIDES) {
    const at = z * side;
    parts.push(
      crystal(0.2, 0xb87cff, { x, y: y + 0.32, z: at, sy: 1.8 }),
      crystal(0.13, 0xd8b0ff, { x: x + 0.14, y: y + 0.18, z: at + 0.1, rz: -0.5, sy: 1.6 }),
      crystal(0.12, 0x9a6af0, { x: x - 0.12, y: y + 0.16, z: at - 0.12, rz: 0.5, sy: 1.6 }),
    );
  }
  return parts;
}
