/*
 * Builds and animates the lasting ground effects of combos. `start` looks the combo up and lets
 * the maker for its kind build a group and a `tick` closure; `update` then ages each zone and has
 * `tick` pose it afresh from that age, so a skipped frame does no harm. Geometries and plain
 * materials come from one kit shared by all zones. A zone clones just the shader materials whose
 * uniforms it sets, and gives back those clones and its instanced meshes when it ends.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  CircleGeometry,
  Color,
  ConeGeometry,
  CylinderGeometry,
  Euler,
  Group,
  InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  PlaneGeometry,
  Quaternion,
  RingGeometry,
  type ShaderMaterial,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three';
import { clamp01 } from '../../core/math';
import { COMBO_BY_ID, type Combo } from '../../core/tables/skills';
import type { QualityRecord } from '../../settings/gfx';
import {
  backOut,
  hash01,
  MARK_TIMES,
  pulseEnvelope,
  VORTEX_TIMES,
  WALL_BLOCK_HEIGHT,
  WALL_TIMES,
  WALL_TOWER_HEIGHT,
  wallDelay,
  ZAP_DOME_TIMES,
  zapTowerHeight,
} from './combo';
import { smoothRange } from './relic';
import {
  beamMaterial,
  domeMaterial,
  funnelMaterial,
  haloMaterial,
  reticleMaterial,
  ringMaterial,
  vortexMaterial,
  wardMaterial,
  ZONE_RING_INNER,
} from './shaders';

/** What two heroes lay on the ground together: a dome of lightning, a bastion, a maelstrom, a mark on a head. */

interface ZoneOptions {
  /** Where a wall opens. */
  readonly ang?: number;
  /** The marked monster, its size and where it stands. */
  readonly m?: number;
  readonly size?: number;
  readonly tx?: number;
  readonly tz?: number;
}

/**
 * Undefined stands for a monster that can't be found any more, which makes its mark fade.
 */
type Place = { readonly x: number; readonly z: number } | undefined;

interface Zone {
  readonly x: number;
  readonly z: number;
  /**
   * Age in seconds; infinity marks a zone that has been dropped and waits to be filtered out.
   */
  t: number;
  readonly end: number;
  readonly g: Group;
  /** Its own copies, given back at its end. */
  readonly mats: readonly Material[];
  readonly inst: readonly InstancedMesh[];
  /** Poses it for its age; false ends it early. */
  readonly tick: (t: number) => boolean;
}

/**
 * What a maker answers; `start` adds the place and the age.
 */
type Making = Omit<Zone, 'x' | 'z' | 't'>;

// What all zones are made of

const standing = (geometry: BufferGeometry, height: number): BufferGeometry => geometry.translate(0, height / 2, 0);
/**
 * Turns a flat shape from the xy plane to the ground, with its face up. The geometry itself is
 * changed, not a copy.
 */
export const lying = (geometry: BufferGeometry): BufferGeometry => geometry.rotateX(-Math.PI / 2);
const solid = (color: number, emissive = 0): Material =>
  new MeshLambertMaterial({ color, emissive, flatShading: true });

/**
 * Zones draw with these very objects, so they may scale their meshes but must not alter or dispose
 * a part. Many parts measure one unit, which makes a mesh's scale its real size. The stone is
 * white because the colour of each instance is multiplied with it.
 */
function makeKit() {
  return {
    base: standing(new CylinderGeometry(0.95, 1.25, 0.55, 8), 0.55),
    shaft: standing(new CylinderGeometry(0.2, 0.32, 1, 8), 1),
    coil: lying(new TorusGeometry(0.55, 0.09, 6, 20)),
    fin: standing(new BoxGeometry(0.75, 1.3, 0.14), 1.3).translate(0.62, 0, 0),
    orb: new SphereGeometry(0.55, 16, 12),
    halo: new SphereGeometry(1.6, 20, 14),
    dome: new SphereGeometry(1, 56, 22, 0, 2 * Math.PI, 0, Math.PI / 2),
    ring: lying(new RingGeometry(1.03 * ZONE_RING_INNER, 1.03, 128)),
    block: standing(new BoxGeometry(1, 1, 1), 1),
    tower: standing(new CylinderGeometry(0.85, 1.05, WALL_TOWER_HEIGHT, 8), WALL_TOWER_HEIGHT),
    roof: standing(new ConeGeometry(1.25, 1.3, 8), 1.3).translate(0, WALL_TOWER_HEIGHT, 0),
    ward: standing(new CylinderGeometry(1, 1, 1, 96, 1, true), 1),
    disc: lying(new CircleGeometry(1, 96)),
    funnel: standing(new CylinderGeometry(1, 0.22, 1, 48, 12, true), 1),
    plate: lying(new PlaneGeometry(2, 2)),
    coin: new CylinderGeometry(0.75, 0.75, 0.16, 28).rotateX(Math.PI / 2),
    beam: standing(new CylinderGeometry(0.35, 0.35, 1, 16, 1, true), 1),

    metal: solid(0x7b8592),
    dark: solid(0x353a44),
    copper: solid(0xc8743a, 0x4a1a04),
    stone: solid(0xffffff),
    coinMat: solid(0xffc83a, 0x6a4200),
    orbMat: new MeshBasicMaterial({ color: 0xe8fbff, toneMapped: false }),
    haloMat: haloMaterial(),
    domeMat: domeMaterial(),
    ringMat: ringMaterial(),
    wardMat: wardMaterial(),
    vortexMat: vortexMaterial(),
    funnelMat: funnelMaterial(),
    reticleMat: reticleMaterial(),
    beamMat: beamMaterial(),
  };
}

type Kit = ReturnType<typeof makeKit>;
/**
 * Made with the first zone and kept for good, also when a ZoneEffects is disposed, since others
 * may draw with it.
 */
let kit: Kit | null = null;

function put(g: Object3D, geometry: BufferGeometry, material: Material, y = 0, order = 0): Mesh {
  const mesh = new Mesh(geometry, material);
  mesh.position.y = y;
  mesh.renderOrder = order;
  // Rays pass through, so an effect never catches a pick meant for what lies behind it.
  mesh.raycast = () => {};
  g.add(mesh);
  return mesh;
}

function dress(material: ShaderMaterial, values: Readonly<Record<string, number>>): void {
  for (const [name, value] of Object.entries(values)) {
    const uniform = material.uniforms[name];
    // A name the material doesn't know is skipped without a word, so check the spelling against
    // the shader.
    if (uniform) uniform.value = value;
  }
}

/**
 * The first pulse counts too: with first 1, every 2 and 5 pulses the last comes at 1 + 2 * 4 = 9
 * seconds.
 */
const lastPulse = ({ first, every, pulses }: Combo): number => first + every * (pulses - 1);

// Thunder Dome

function makeSpire(parts: Kit, high: number, halo: Material): { spire: Group; orb: Mesh; glow: Mesh } {
  const spire = new Group();
  put(spire, parts.base, parts.dark);
  for (let i = 0; i < 3; i++) put(spire, parts.fin, parts.dark).rotation.y = (i * 2 * Math.PI) / 3;
  // The shaft is one unit tall and stands on its foot: raised by 0.5 and stretched to `high -
  // 0.5`, it ends exactly where the orb sits.
  put(spire, parts.shaft, parts.metal, 0.5).scale.y = high - 0.5;
  [1, 0.84, 0.68].forEach((size, i) => {
    put(spire, parts.coil, parts.copper, high * (0.38 + 0.18 * i)).scale.setScalar(size);
  });
  return { spire, orb: put(spire, parts.orb, parts.orbMat, high), glow: put(spire, parts.halo, halo, high, 3) };
}

/**
 * The spire drops from the sky, the dome springs open at the impact and flashes with each pulse;
 * at the end the dome shrinks and fades while the spire sinks into the ground.
 */
function makeDome(parts: Kit, combo: Combo): Making {
  const { fall, impact, open, fade, end } = ZAP_DOME_TIMES;
  const { r } = combo;
  const high = zapTowerHeight(r);
  const [haloMat, domeMat, ringMat] = [parts.haloMat.clone(), parts.domeMat.clone(), parts.ringMat.clone()];
  const g = new Group();
  const { spire, orb, glow } = makeSpire(parts, high, haloMat);
  g.add(spire);
  const dome = put(g, parts.dome, domeMat, 0, 2);
  put(g, parts.ring, ringMat, 0.06, 2).scale.set(r, 1, r);
  // From 0.4 seconds after the last pulse the dome is drawn a little fainter.
  const over = lastPulse(combo) + 0.4;
  const tick = (t: number): boolean => {
    const falling = clamp01((t - fall) / (impact - fall));
    const sunk = smoothRange(fade + 0.3, end - 0.1, t);
    const since = t - impact;
    spire.visible = t >= fall;
    // Squaring makes the fall speed up: halfway through its time the spire is still 12 of 16 units
    // high. The second part pulls it wholly under the ground at the end.
    spire.position.y = (1 - falling * falling) * 16 - sunk * (high + 0.8);
    // A dying swing after the impact; what the height loses, the width gains. After 0.05 seconds
    // it is about 0.076, so the spire is 1.076 wide and 0.924 high.
    const wobble = since > 0 ? Math.exp(-9 * since) * Math.sin(30 * since) * 0.12 : 0;
    spire.scale.set(1 + wobble, 1 - wobble, 1 + wobble);
    const pulse = pulseEnvelope(t, combo, 5);
    const gone = smoothRange(fade, fade + 0.7, t);
    const shown = smoothRange(impact, impact + open, t) * (1 - gone);
    // Opens from a twentieth of the radius, and shrinks to a tenth of its width while it fades.
    const wide = r * (0.05 + 0.95 * backOut(clamp01(since / open))) * (1 - 0.9 * gone);
    dome.visible = since > 0;
    dome.scale.set(wide, 0.82 * wide, wide);
    dress(domeMat, { uT: t, uA: shown * (t > over ? 0.85 : 1), uF: pulse });
    dress(ringMat, { uT: t, uA: shown * (0.7 + 0.8 * pulse) });
    dress(haloMat, { uA: (since < 0 ? 0.4 * falling : 0.55 + 1.6 * pulse) * (1 - sunk) });
    glow.scale.setScalar(0.8 + 0.9 * pulse + 0.08 * Math.sin(13 * t));
    orb.scale.setScalar(1 + 0.35 * pulse);
    return true;
  };
  return { end, g, mats: [haloMat, domeMat, ringMat], inst: [], tick };
}

// Stone Bastion

const matrix = new Matrix4();
/**
 * These are overwritten for every stone; setMatrixAt copies the numbers out, so nothing may hold
 * on to the objects.
 */
const place = new Vector3();
const size = new Vector3();
const turn = new Quaternion();
/**
 * In this order the tilts act on the stone's own axes and the turn toward the centre comes last,
 * so each stone leans relative to the wall and not to the world.
 */
const lean = new Euler(0, 0, 0, 'YXZ');
/**
 * One object serves all stones, because setColorAt copies it before the next is mixed.
 */
const color = new Color();

/** One stone of the ring, turned to its centre and tilted while it sinks. */
function setStone(
  mesh: InstancedMesh,
  i: number,
  angle: number,
  r: number,
  y: number,
  tilt: number,
  [sx, sy, sz]: readonly [number, number, number],
): void {
  // Points the stone's z axis outward and its x axis along the ring: at angle 0 the turn is 90
  // degrees, which takes +z to +x.
  turn.setFromEuler(lean.set(0.6 * tilt, Math.PI / 2 - angle, tilt));
  place.set(Math.cos(angle) * r, y, Math.sin(angle) * r);
  mesh.setMatrixAt(i, matrix.compose(place, turn, size.set(sx, Math.max(0.001, sy), sz)));
}

const MERLON = 0.42;
const TOWER_SIZE = [1, 1, 1] as const;

/**
 * Blocks, merlons, towers and roofs are four instanced meshes; each tick writes the matrices of
 * all their stones again.
 */
function makeWall(parts: Kit, combo: Combo, { ang = 0 }: ZoneOptions, quality: number): Making {
  const { rise, up, sink, down, end } = WALL_TIMES;
  const { r } = combo;
  // Quality 1 gives 32 blocks, 0.7 gives 22, and 0.4 would give 12 but is held at 14.
  const n = Math.max(14, 2 * Math.round(16 * quality));
  const k = quality >= 1 ? 8 : quality >= 0.6 ? 6 : 4;
  const g = new Group();
  const batch = (geometry: BufferGeometry, count: number, shade: (i: number) => Color): InstancedMesh => {
    const mesh = new InstancedMesh(geometry, parts.stone, count);
    for (let i = 0; i < count; i++) mesh.setColorAt(i, shade(i));
    // The stones move through their instance matrices, which a bounding sphere worked out earlier
    // doesn't follow; with culling, a wall in view could vanish.
    mesh.frustumCulled = false;
    mesh.castShadow = true;
    mesh.raycast = () => {};
    g.add(mesh);
    return mesh;
  };
  const blocks = batch(parts.block, n, (i) => color.setHSL(0.09, 0.12, 0.5 + 0.1 * hash01(i)));
  const merlons = batch(parts.block, 2 * n, (i) => color.setHSL(0.09, 0.1, 0.47 + 0.1 * hash01(i + 50)));
  const towers = batch(parts.tower, k, (i) => color.setHSL(0.08, 0.1, 0.44 + 0.06 * hash01(i + 90)));
  const roofs = batch(parts.roof, k, () => color.setHSL(0.02, 0.55, 0.32));
  // A block's share of the circumference and 4% more, so that neighbours overlap: radius 5 with 32
  // blocks gives about 1.02.
  const wide = ((2 * Math.PI * r) / n) * 1.04;
  const blockSize = [wide, WALL_BLOCK_HEIGHT, 0.75] as const;
  // Slightly deeper than a block, so its faces don't lie in the same plane as those below and
  // flicker.
  const merlonSize = [0.34 * wide, MERLON, 0.81] as const;
  const wardMat = parts.wardMat.clone();
  const ward = put(g, parts.ward, wardMat, 0, 2);

  const risen = (t: number, delay: number): number =>
    t < rise + delay ? 0 : backOut(clamp01((t - rise - delay) / up));
  // The delay counts one and a half times here: a stone that rose 0.2 seconds late sinks 0.3
  // seconds late.
  const sunk = (t: number, delay: number): number => smoothRange(sink + 1.5 * delay, sink + 1.5 * delay + down, t);

  const tick = (t: number): boolean => {
    for (let i = 0; i < n; i++) {
      const angle = ((i + 0.5) / n) * 2 * Math.PI;
      const delay = wallDelay(angle, ang);
      const gone = sunk(t, delay);
      const tilt = gone * (hash01(i + 7) - 0.5) * 0.9;
      // Before it rises, a block lies so deep that the top of its merlons is level with the
      // ground; risen, it stands at 0.
      const y = (risen(t, delay) - 1) * (WALL_BLOCK_HEIGHT + MERLON) - 2.2 * gone;
      setStone(blocks, i, angle, r, y, tilt, blockSize);
      for (const side of [-1, 1]) {
        // A quarter of a block's width to either side; divided by the radius, that length becomes
        // an angle.
        const at = angle + (side * 0.25 * wide) / r;
        setStone(merlons, 2 * i + (side > 0 ? 1 : 0), at, r, y + WALL_BLOCK_HEIGHT, tilt, merlonSize);
      }
    }
    for (let i = 0; i < k; i++) {
      const angle = (i / k) * 2 * Math.PI + ang;
      // Towers run ahead of the blocks beside them: where a block waits 0.5 seconds, a tower
      // starts to rise after 0.24.
      const delay = 0.6 * wallDelay(angle, ang);
      const gone = sunk(t, delay);
      const tilt = gone * (hash01(i + 33) - 0.5) * 0.7;
      const y = (risen(t, delay - 0.06) - 1) * 4 - 4.9 * gone;
      setStone(towers, i, angle, r, y, tilt, TOWER_SIZE);
      // The roof's geometry is already lifted by the height of a tower, so the same pose keeps it
      // on top, even when tilted.
      setStone(roofs, i, angle, r, y, tilt, TOWER_SIZE);
    }
    // Without this the new matrices would never reach the graphics card and the wall would stand
    // still.
    for (const mesh of [blocks, merlons, towers, roofs]) mesh.instanceMatrix.needsUpdate = true;
    const on = smoothRange(1.15, 1.5, t);
    // The ward's times are plain numbers here, apart from WALL_TIMES: whoever shifts the wall's
    // timing must shift them as well.
    dress(wardMat, { uT: t, uA: on * (1 - smoothRange(9.8, 10.3, t)), uF: pulseEnvelope(t, combo, 3) });
    // Keeps the ward inside the stones, which reach 0.405 inward at most.
    ward.scale.set(r - 0.55, 2.4 * (0.6 + 0.4 * on), r - 0.55);
    return true;
  };
  return { end, g, mats: [wardMat], inst: [blocks, merlons, towers, roofs], tick };
}

// Ghost Maelstrom

function makeVortex(parts: Kit, combo: Combo): Making {
  const { r } = combo;
  // The closing is counted from the last pulse, so a combo with more pulses lasts longer by
  // itself.
  const closes = lastPulse(combo) + VORTEX_TIMES.close;
  const { open, shut } = VORTEX_TIMES;
  // Both grow with the radius up to a limit: radius 10 gives 4.5 and 2.2, and the limits take hold
  // a little above 13.
  const [high, wide] = [Math.min(6, 0.45 * r), Math.min(3, 0.22 * r)];
  const [vortexMat, funnelMat] = [parts.vortexMat.clone(), parts.funnelMat.clone()];
  const g = new Group();
  put(g, parts.disc, vortexMat, 0.05, 1).scale.set(1.05 * r, 1, 1.05 * r);
  const funnel = put(g, parts.funnel, funnelMat, 0, 3);
  const tick = (t: number): boolean => {
    const opened = smoothRange(0, open, t);
    const closed = smoothRange(closes, closes + shut, t);
    const pulse = pulseEnvelope(t, combo, 4);
    const uO = Math.max(0.001, opened * (1 - closed));
    // Stays opaque for the first 60% of the closing, so that the hole is seen to shut before it
    // fades.
    const uA = opened * (1 - smoothRange(closes + 0.6 * shut, closes + shut, t));
    // The factor multiplies the whole age, so the swirl races while it closes: around 10 seconds
    // its time runs from 12 to 24.
    dress(vortexMat, { uT: t * (0.6 + 0.6 * opened + 1.2 * closed), uO, uF: pulse, uA });
    const a = smoothRange(0.5, 1.1, t) * (1 - closed);
    funnel.visible = a > 0.01;
    const across = wide * (0.4 + 0.6 * a) * (1 + 0.15 * pulse);
    funnel.scale.set(across, Math.max(0.001, high * a), across);
    funnel.rotation.y = -3 * t;
    dress(funnelMat, { uT: t, uA: a, uF: pulse });
    return true;
  };
  return { end: closes + shut + 0.2, g, mats: [vortexMat, funnelMat], inst: [], tick };
}

// Bounty Mark

const LOST_FADE = 0.35;
/**
 * Must stay above LOST_FADE, or the mark would be cut off before it has faded.
 */
const LOST_END = 0.4;

function makeMark(parts: Kit, combo: Combo, options: ZoneOptions, find: (id: number) => Place): Making {
  const { m = -1, size: body = 0.8, tx = 0, tz = 0 } = options;
  const wide = Math.max(1.1, 1.5 * body);
  const last = lastPulse(combo);
  const end = combo.vt ?? 12;
  const [reticleMat, beamMat] = [parts.reticleMat.clone(), parts.beamMat.clone()];
  const g = new Group();
  const reticle = put(g, parts.plate, reticleMat, 0.08, 2);
  const beam = put(g, parts.beam, beamMat, 0, 3);
  beam.scale.set(0.55 * wide, 12, 0.55 * wide);
  const high = 2.2 * body + 1.9;
  const coin = put(g, parts.coin, parts.coinMat, high);
  // The age at which the monster was lost; infinity while it is still there.
  let lost = Number.POSITIVE_INFINITY;
  g.position.set(tx, 0, tz);
  const tick = (t: number): boolean => {
    // Once lost, it isn't looked for again: the mark stays at the last known place and fades, even
    // if the monster should turn up.
    const target = t < lost ? find(m) : undefined;
    if (target) g.position.set(target.x, 0, target.z);
    else lost = Math.min(lost, t);
    if (t > lost + LOST_END) return false;
    // Runs from 1 to 0 while the mark locks on. Squared below, it shrinks the reticle from 3.6
    // times its size and brings its turn to rest.
    const left = 1 - clamp01(t / MARK_TIMES.lock);
    // Whichever fading is further along wins. The check on `lost` keeps infinite limits out of
    // smoothRange.
    const out = Math.max(smoothRange(end - 0.5, end, t), t > lost ? smoothRange(lost, lost + LOST_FADE, t) : 0);
    const pulse = pulseEnvelope(t, combo, 5);
    reticle.scale.setScalar(wide * (1 + 2.6 * left * left) * (1 + 0.12 * pulse));
    reticle.rotation.y = 2.5 * left * left;
    dress(reticleMat, {
      uSpin: t * (1.2 + 9 * left),
      uA: smoothRange(0, 0.25, t) * (1 - out) * (0.85 + 0.15 * Math.sin(6 * t)),
      uF: Math.max(smoothRange(last, last + 0.15, t), 0.6 * pulse),
    });
    // Two flashes of the beam, at the lock and at the last pulse; the first is down to 3% after a
    // second.
    const locked = t >= MARK_TIMES.lock ? Math.exp(-3.5 * (t - MARK_TIMES.lock)) : 0;
    const paid = t >= last ? Math.exp(-3 * (t - last)) : 0;
    beam.visible = locked + paid > 0.01;
    dress(beamMat, { uA: (locked + 1.3 * paid) * (1 - out) });
    // `dress` sets numbers only. Cloning the material copied its colour too, so this recolours no
    // other mark.
    (beamMat.uniforms.uC?.value as Color | undefined)?.set(t >= last ? 0xffc040 : 0xff5a3a);
    const there = clamp01((t - MARK_TIMES.lock) / 0.3);
    coin.visible = there > 0 && out < 1;
    coin.scale.setScalar(backOut(there) * (1 + 0.6 * paid) * (1 - out) + 0.001);
    coin.position.y = high + 0.15 * Math.sin(2.4 * t);
    // The pulse multiplies the whole age, so the coin whirls forward as a pulse rises and back as
    // it dies away.
    coin.rotation.y = t * (2.2 + 10 * pulse);
    return true;
  };
  return { end, g, mats: [reticleMat, beamMat], inst: [], tick };
}

// All that lie on the ground now

export class ZoneEffects {
  private on: Zone[] = [];
  private quality = 1;
  /** Kinds whose programs are ready. */
  private readonly warm = new Set<Combo['kind']>();

  constructor(
    private readonly scene: Object3D,
    /** Where a monster stands. */
    private readonly find: (id: number) => Place,
    /** Makes the programs of its first of each kind ready. */
    private readonly prepare?: (root: Object3D) => void,
  ) {}

  setQuality({ ultra }: Pick<QualityRecord, 'ultra'>, low: boolean): void {
    // Low wins over ultra. Only walls use this, when they are built; those already standing keep
    // their stones.
    this.quality = low ? 0.4 : ultra ? 1 : 0.7;
  }

  get live(): boolean {
    return this.on.length > 0;
  }

  /**
   * Compares centres only: a point well inside a zone but away from its middle isn't covered.
   */
  covers(x: number, z: number): boolean {
    return this.on.some((zone) => Math.abs(zone.x - x) < 0.01 && Math.abs(zone.z - z) < 0.01);
  }

  private make(combo: Combo, x: number, z: number, options: ZoneOptions): Making | null {
    kit ??= makeKit();
    switch (combo.kind) {
      case 'zap':
        return makeDome(kit, combo);
      case 'wall':
        return makeWall(kit, combo, options, this.quality);
      case 'pull':
        return makeVortex(kit, combo);
      case 'mark':
        // The options come last, so a `tx` and `tz` from the caller win over the place of the
        // cast.
        return makeMark(kit, combo, { tx: x, tz: z, ...options }, this.find);
      default:
        return null;
    }
  }

  /**
   * An unknown id or a kind without a maker does nothing.
   */
  start(id: string, x: number, z: number, options: ZoneOptions = {}): void {
    const combo = COMBO_BY_ID[id];
    const made = combo && this.make(combo, x, z, options);
    if (!made) return;
    const { g } = made;
    // A mark has already placed its group at its monster.
    if (combo.kind !== 'mark') g.position.set(x, 0, z);
    this.scene.add(g);
    if (this.prepare && !this.warm.has(combo.kind)) {
      this.warm.add(combo.kind);
      // Comes before the first tick, which hides parts such as the beam and the coin; here they
      // all still count as visible.
      this.prepare(g);
    }
    // `x` and `z` stay where the zone was started, even when a mark wanders off with its monster.
    this.on.push({ ...made, x, z, t: 0 });
    // Poses it at once, or it could be drawn for a frame with its parts at their unscaled size.
    made.tick(0);
  }

  update(dt: number): void {
    let over = false;
    for (const zone of this.on) {
      zone.t += dt;
      // The end is tested first, so `tick` never sees an age beyond it.
      if (zone.t < zone.end && zone.tick(zone.t)) continue;
      zone.t = Number.POSITIVE_INFINITY;
      this.drop(zone);
      over = true;
    }
    // Filtered after the loop, because taking zones out during it would skip the one that follows.
    if (over) this.on = this.on.filter(({ t }) => t < Number.POSITIVE_INFINITY);
  }

  /**
   * Shared geometries and materials stay untouched; disposing an instanced mesh frees only its own
   * instance data.
   */
  private drop({ g, mats, inst }: Zone): void {
    g.removeFromParent();
    for (const material of mats) material.dispose();
    for (const mesh of inst) mesh.dispose();
  }

  /**
   * The kit is left alone, so new zones can be started afterwards.
   */
  dispose(): void {
    for (const zone of this.on) this.drop(zone);
    this.on = [];
  }
}
