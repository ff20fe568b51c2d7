/*
 * Tosses coins and prizes onto the ground, lets them lie and sends them to their heroes. Each body
 * passes through fall and rest, then flies or fades, and it is dropped from its list once its step
 * answers true. A frame first makes what was delayed, then moves the coins, then the larger
 * things; that order matters, because opening chests and crates add new coins and delayed drops
 * along the way. Coins share one instanced mesh, while larger things own meshes that go back to
 * spare lists when they are removed.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  DoubleSide,
  DynamicDrawUsage,
  type Frustum,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Object3D,
  type Scene,
  Sphere,
  type Vector3,
} from 'three';
import { touch } from '../../settings/gfx';
import type { CueName } from '../sound/cues';
import type { EffectsEngine } from './engine';
import { landDrop, pickedUp, restDrop } from './lootacts';
import { fadeOn, fallOn, flyOn, LOOT_SCALE, type LootBody, launch, leaveOn } from './lootbody';
import {
  beamHeight,
  beamShape,
  chestLid,
  coinShape,
  emissive,
  glowShape,
  isLootKind,
  LID_HINGE,
  LOOT_TIER_COLORS,
  type LootKind,
  lootGeometry,
} from './lootmesh';

/** Spoils as things: tossed or fallen from the sky, they lie a moment and fly to the heroes who earned them. */

const MAX_COINS = touch ? 48 : 120;
/**
 * A full list pushes an old thing out to admit a new one, whereas coins over their limit are
 * simply not made.
 */
const MAX_DROPS = touch ? 14 : 32;
const PRIZES = ['sword', 'axe', 'shield', 'crown', 'gem'] as const;

/** What spoils ask of the view they lie in. */
export interface LootHost {
  readonly fx: EffectsEngine;
  /** Writes where a hero catches his loot; false while he can't take any. */
  hero(id: number, out: Vector3): boolean;
  /**
   * The acts take `sfx` and `shake` out of the host and call them bare, so an implementation must
   * not depend on `this`.
   */
  sfx(cue: CueName, x: number, z: number): void;
  shake(amount: number): void;
}

/** Something in a chest or a crate, and whose it is. */
interface InnerDrop {
  readonly k: LootKind;
  readonly tier: number;
  /**
   * A hero's id, or -1 for nobody.
   */
  readonly to: number;
}

interface LootOptions {
  /** Seconds until it is made, and until it leaves the ground at the latest. */
  readonly delay?: number;
  /**
   * A full crate ignores this and waits 9 seconds, since it has to burst first.
   */
  readonly wait?: number;
  /** Height at which it starts, its speed along the ground, and upward. */
  readonly y?: number;
  readonly sp?: number;
  readonly vy?: number;
  readonly sky?: boolean;
  readonly label?: string;
  /** Coins inside and whose they are in turn, and the things inside. */
  readonly spill?: number;
  readonly ids?: readonly number[];
  readonly items?: readonly InnerDrop[];
}

/**
 * Coins are plain bodies without any of this. `step` gets a drop twice, as body and as drop, and a
 * null drop marks a coin.
 */
export interface LootDrop extends LootBody {
  readonly k: LootKind;
  readonly tier: number;
  readonly m: Mesh;
  /**
   * A child of `m`, so it follows the chest without being placed itself.
   */
  readonly lid: Mesh | null;
  readonly glow: Mesh | null;
  /**
   * A chest starts without one; if its tier is 3 or more it gets one when it spills.
   */
  beam: Mesh | null;
  /** Radius of the light on the ground, height of the beam, and how high it hovers. */
  readonly gr: number;
  bh: number;
  readonly hov: number;
  readonly label: string | undefined;
  /** How far a chest is open. */
  open: number;
  /**
   * Set to 0 once the coins are out, so that nothing spills twice.
   */
  spill: number;
  readonly ids: readonly number[];
  items: readonly InnerDrop[];
  /** Seconds after landing at which a full crate bursts; 0 never. */
  readonly bt: number;
}

/**
 * Taken once while the module loads; replacing `Math.random` later has no effect here.
 */
const rand = Math.random;
/**
 * Scratch space with two uses: it receives a hero's place in `seen` and builds the coins'
 * matrices. All coins are stepped before the first matrix is built, so the two never mix.
 */
const pose = new Object3D();
const sphere = new Sphere();
/**
 * One entry for each tier colour, so a tier is the index into every such list.
 */
const byTier = <T>(make: (color: number, tier: number) => T): T[] => LOOT_TIER_COLORS.map(make);
const lit = (shares: (tier: number) => number): MeshLambertMaterial[] =>
  byTier((color, tier) => new MeshLambertMaterial({ vertexColors: true, emissive: emissive(color, shares(tier)) }));
/**
 * Light is added to what lies behind, so vertex colours that run to black fade out softly. No
 * depth is written, or one light would cut holes into another.
 */
const light = { vertexColors: true, transparent: true, blending: AdditiveBlending, depthWrite: false } as const;

/** Start height, speed along the ground and upward speed, for what is not told otherwise. */
function throwOf(kind: LootKind, sky: boolean): readonly [y: number, speed: number, up: number] {
  // Asked before `sky`, as a chest drops straight down from 5 in either case.
  if (kind === 'chest') return [5, 0, 0];
  if (sky) return [4.6 + 1.2 * rand(), 0, 0];
  if (kind === 'sword') return [2.6, 0, 0];
  return kind === 'crate' ? [0.9, 1, 4.5] : [0.9, 0.9, 5.5];
}

/**
 * Rarer things lie longer: a tier 2 gem leaves after 4 seconds at the latest, a tier 5 gem after
 * 6.
 */
const waitOf = (kind: LootKind, tier: number): number => (kind === 'chest' ? 6.5 : tier > 3 ? 6 : tier === 3 ? 5 : 4);

/**
 * Nothing moves or gets made late between calls of `update`; all delays and sound gaps are
 * measured on its own clock.
 */
export class LootDrops {
  /** Seconds of updates, and the last time that coins rang and something thudded. */
  time = 0;
  /**
   * Starting at -1 lets the first sound through even at time 0.
   */
  tink = -1;
  thud = -1;
  private readonly purse: InstancedMesh;
  /**
   * The order carries no meaning, since the last coin fills the gap of one that goes. Instance i
   * of the purse shows coin i.
   */
  private readonly loose: LootBody[] = [];
  /**
   * Oldest first; `makeRoom` relies on it to find the oldest candidate.
   */
  private readonly drops: LootDrop[] = [];
  private later: { readonly at: number; readonly f: () => void }[] = [];
  private readonly spare = new Map<LootKind | 'glow' | 'beam', Mesh[]>();
  private readonly trinkets = lit((tier) => (tier ? 0.32 : 0.2));
  private readonly boxes = lit(() => 0.12);
  private readonly glows = byTier((color) => new MeshBasicMaterial({ ...light, color }));
  /**
   * An open tube needs both sides, or its far wall would be missing.
   */
  private readonly beams = byTier(
    (color) => new MeshBasicMaterial({ ...light, color, opacity: 0.85, side: DoubleSide }),
  );
  /**
   * These three shapes are built on first use and then shared.
   */
  private lidShape: BufferGeometry | null = null;
  private glowDisc: BufferGeometry | null = null;
  private beamTube: BufferGeometry | null = null;

  constructor(
    private readonly scene: Scene,
    readonly host: LootHost,
  ) {
    const gold = new MeshLambertMaterial({ vertexColors: true, emissive: emissive(LOOT_TIER_COLORS[0], 0.28) });
    // The room for instances is fixed here, so `loose` must never outgrow MAX_COINS; `coin` sees
    // to that.
    this.purse = new InstancedMesh(coinShape(), gold, MAX_COINS);
    this.purse.instanceMatrix.setUsage(DynamicDrawUsage);
    // The coins would be culled as one object by bounds that don't follow each of them, so culling
    // is off and `stepCoins` decides whether they show.
    this.purse.frustumCulled = this.purse.visible = false;
    this.purse.count = 0;
    scene.add(this.purse);
  }

  /**
   * Delayed makings count too, each as one: a chest still to fall is 1, whatever it holds.
   */
  get count(): number {
    return this.loose.length + this.drops.length + this.later.length;
  }

  /** Whether the camera sees any of it. */
  live(frustum: Frustum): boolean {
    const seen = ({ x, y, z }: LootBody, up: number, radius: number): boolean => {
      sphere.center.set(x, y + up, z);
      sphere.radius = radius;
      return frustum.intersectsSphere(sphere);
    };
    // The radius grows with the beam: a tier 4 gem has a beam of 6 and is tested with 1 + 3 = 4.
    // What is still to come isn't asked about.
    return this.loose.some((coin) => seen(coin, 0, 0.6)) || this.drops.some((drop) => seen(drop, 0.5, 1 + drop.bh / 2));
  }

  // Making them

  coins(x: number, z: number, ground: number, n: number, hero: number, lift = 0.8, speed = 1.7, up = 5): void {
    for (let i = 0; i < n; i++) this.coin([x, ground + lift, z], ground, hero, speed, up, [0.3, 1.1 + 0.6 * rand()]);
  }

  /** None is made while too many lie about. */
  coin(
    from: readonly [number, number, number],
    ground: number,
    hero: number,
    speed: number,
    up: number,
    rest: readonly [number, number],
  ): void {
    if (this.loose.length < MAX_COINS) this.loose.push(launch(from, ground, hero, speed, up, rest));
  }

  /**
   * Runs `f` in the first update that reaches the time. Several due at once run in the order they
   * were added, not by their times.
   */
  after(seconds: number, f: () => void): void {
    this.later.push({ at: this.time + seconds, f });
  }

  drop(
    kind: string,
    tier: number,
    x: number,
    z: number,
    ground: number,
    hero: number,
    options: LootOptions = {},
  ): void {
    // Names come in as plain strings; an unknown one makes nothing.
    if (!isLootKind(kind)) return;
    const { delay, sky = false, label, spill = 0, ids = [], items = [] } = options;
    // Even a delay of 0 takes this way and waits for the next update.
    if (delay !== undefined) {
      // The delay has to go, or the second call would only put the drop off again, without end.
      const { delay: _, ...now } = options;
      this.after(delay, () => this.drop(kind, tier, x, z, ground, hero, now));
      return;
    }
    if (this.drops.length >= MAX_DROPS) this.makeRoom();
    const [high, speed, up] = throwOf(kind, sky);
    // A full crate belongs to nobody and only bursts. Its wait of 9 outlasts the 1.6 to 2.2
    // seconds until then; with a shorter one it could fade with everything still inside.
    const loaded = kind === 'crate' && (spill > 0 || items.length > 0);
    const box = kind === 'chest' || kind === 'crate';
    const wait = loaded ? 9 : (options.wait ?? waitOf(kind, tier));
    const from = [x, ground + (options.y ?? high), z] as const;
    const rest = [box ? 1.6 : 1.2, wait] as const;
    const body = launch(from, ground, loaded ? -1 : hero, options.sp ?? speed, options.vy ?? up, rest);
    // Chests and swords must land upright, so they don't tumble at all; other things from the sky
    // tumble at a quarter of the rate.
    const calm = kind === 'chest' || kind === 'sword' ? 0 : sky ? 0.25 : 1;
    body.wx *= calm;
    body.wz *= calm;
    const m = this.take(kind, () => lootGeometry(kind), (box ? this.boxes : this.trinkets)[tier]);
    m.castShadow = true;
    const gr = kind === 'chest' ? 1.3 : kind === 'crate' ? 0.8 : tier ? 0.65 : 0;
    // Height 0 means no beam is taken below; for a chest that waits until it opens.
    const bh = kind === 'chest' ? 0 : beamHeight(tier);
    this.drops.push({
      ...body,
      k: kind,
      tier,
      m,
      gr,
      bh,
      label,
      spill,
      ids,
      items,
      open: 0,
      lid: kind === 'chest' ? this.lidOf(m) : null,
      glow: gr ? this.takeGlow(tier) : null,
      beam: bh ? this.takeBeam(tier) : null,
      hov: box || kind === 'sword' ? 0 : 0.3,
      bt: loaded ? 1.6 + 0.6 * rand() : 0,
    });
  }

  /** The main chest lands before a fallen boss, the others fan out around it. */
  bossChests(
    x: number,
    z: number,
    ground: number,
    tier: number,
    containers: number,
    items: number,
    coins: number,
    heroes: readonly number[],
    dx: number,
    dz: number,
    distance: number,
    delay = 0,
  ): void {
    // Heroes take turns: with heroes 7 and 9, three prizes go to 7, 9 and 7. Without heroes there
    // are neither prizes nor coins.
    const prizes = Array.from({ length: heroes.length ? items : 0 }, (_, i): InnerDrop => {
      const k = PRIZES[Math.floor(rand() * PRIZES.length)] ?? 'gem';
      // Takes off 0 or 1 tier, rarely 2, but never goes below 1: a boss of tier 4 leaves prizes of
      // tier 4, 3 or now and then 2.
      return { k, tier: Math.max(1, tier - Math.floor(2.2 * rand())), to: heroes[i % heroes.length] ?? -1 };
    });
    const gold = heroes.length ? coins : 0;
    const sides = containers - 1;
    // Without others beside it the main chest holds everything.
    const own = sides > 0 ? Math.ceil(prizes.length / 2) : prizes.length;
    // The main chest gets the larger half. Of 5 prizes and 20 coins in 4 containers it holds 3 and
    // 10, which leaves 2 and 10 for the other three.
    const spill = sides > 0 ? Math.ceil(gold / 2) : gold;
    const main = { ids: heroes, spill, items: prizes.slice(0, own), delay };
    // `dx` and `dz` must form a vector of length 1 for `distance` to hold.
    this.drop('chest', tier, x + dx * distance, z + dz * distance, ground, -1, main);
    const rest = prizes.slice(own);
    const left = gold - spill;
    const base = Math.atan2(dz, dx);
    const spread = Math.min(1.1 * Math.PI, 0.55 * sides);
    for (let a = 0; a < sides; a++) {
      // Three at the sides share a spread of 1.65 radians and turn by -0.825, 0 and 0.825. A
      // single one would divide by zero here, so it goes 0.6 to either side.
      const turn = sides > 1 ? (a / (sides - 1) - 0.5) * spread : rand() < 0.5 ? -0.6 : 0.6;
      const angle = base + turn + 0.2 * (rand() - 0.5);
      const far = distance + 1.6 + 1.2 * rand();
      // The first ones take what doesn't divide evenly: 10 coins for three make 4, 3 and 3.
      const share = Math.floor(left / sides) + (a < left % sides ? 1 : 0);
      const second = a === 0 && containers > 2;
      const grade = second ? Math.max(0, tier - 1) : 1 + Math.floor(rand() * Math.max(1, tier - 1));
      // With heroes about each holds at least one coin, so every crate is full and bursts. They
      // fall one by one, 0.35, 0.6, 0.85 seconds after the main chest and so on.
      this.drop(second ? 'chest' : 'crate', grade, x + far * Math.cos(angle), z + far * Math.sin(angle), ground, -1, {
        ids: heroes,
        spill: heroes.length ? Math.max(1, share) : 0,
        items: rest.filter((_, i) => i % sides === a),
        sky: true,
        delay: delay + 0.35 + 0.25 * a,
      });
    }
  }

  /** What nobody misses goes first; chests stay as long as anything else can go. */
  private makeRoom(): void {
    const { drops } = this;
    // First a fading thing, then one in flight, then anything but a chest, and at last the oldest
    // chest. What is pushed out in flight vanishes without being picked up.
    const order = [
      drops.findIndex(({ ph }) => ph === 'fade'),
      drops.findIndex(({ ph }) => ph === 'fly'),
      drops.findIndex(({ k }) => k !== 'chest'),
      0,
    ];
    this.remove(order.find((i) => i >= 0) ?? 0);
  }

  // The frame

  update(dt: number): void {
    this.time += dt;
    if (this.later.length) {
      const due = this.later.filter(({ at }) => at <= this.time);
      // The list is replaced before anything runs, so what a callback adds lands in the new list
      // and waits for a later update.
      if (due.length) this.later = this.later.filter(({ at }) => at > this.time);
      for (const { f } of due) f();
    }
    this.stepCoins(dt);
    // Backwards, so that a removal doesn't shift those still to come. The list must not grow in
    // here either: spilled prizes therefore always carry a delay, and spilled coins go to the
    // other list.
    for (let i = this.drops.length - 1; i >= 0; i--) {
      const drop = this.drops[i] as LootDrop;
      if (this.step(drop, dt, drop)) this.remove(i);
      else poseDrop(drop, this.time);
    }
  }

  private stepCoins(dt: number): void {
    const { loose, purse, time } = this;
    for (let i = loose.length - 1; i >= 0; i--) {
      if (!this.step(loose[i] as LootBody, dt, null)) continue;
      const last = loose.pop();
      // Going backwards, the coin moved into the gap has already been stepped. With five coins and
      // the third gone, the fifth takes its place; when the last one goes, the pop is enough.
      if (last && i < loose.length) loose[i] = last;
    }
    purse.visible = loose.length > 0;
    purse.count = loose.length;
    if (!loose.length) return;
    loose.forEach((coin, i) => {
      const size = LOOT_SCALE * coin.s;
      // `ry` itself grows by 5 a second at rest, so a coin bobs at 9 radians a second, each in its
      // own beat.
      const up = coin.ph === 'rest' ? 0.16 + 0.03 * Math.sin(4 * time + coin.ry) : 0.14;
      pose.position.set(coin.x, coin.y + up * size, coin.z);
      pose.rotation.set(coin.rx, coin.ry, coin.rz);
      pose.scale.setScalar(size);
      pose.updateMatrix();
      purse.setMatrixAt(i, pose.matrix);
    });
    // Only the matrices in use are sent, 16 numbers each: ten coins make 160. Without the clearing
    // the ranges would pile up from frame to frame.
    purse.instanceMatrix.clearUpdateRanges();
    purse.instanceMatrix.addUpdateRange(0, 16 * loose.length);
    purse.instanceMatrix.needsUpdate = true;
  }

  /**
   * On false the last known place stays as it was, so a flight goes on to where the hero was last
   * seen. A field and not a method, because `leaveOn` calls it bare.
   */
  private readonly seen = (body: LootBody): boolean => {
    if (body.to < 0 || !this.host.hero(body.to, pose.position)) return false;
    body.hx = pose.position.x;
    body.hy = pose.position.y;
    body.hz = pose.position.z;
    return true;
  };

  /** True once it is gone. */
  private step(body: LootBody, dt: number, drop: LootDrop | null): boolean {
    body.t += dt;
    if (body.ph === 'fall') {
      if (fallOn(body, dt, drop?.k ?? null) && drop) landDrop(this, drop);
    } else if (body.ph === 'rest') {
      // Tilt left from the fall dies away, by a third in a frame of 1/30 second. The cap keeps a
      // long frame from tipping it past upright.
      const ease = 1 - Math.min(1, 10 * dt);
      body.rx *= ease;
      body.rz *= ease;
      if (drop) restDrop(this, drop, dt);
      else body.ry += 5 * dt;
      // Asked again, because a crate may have burst just now and be fading.
      if (body.ph === 'rest') leaveOn(body, this.seen);
    } else if (body.ph === 'fly') {
      this.seen(body);
      if (!flyOn(body, dt)) return false;
      pickedUp(this, body, drop);
      return true;
    } else return fadeOn(body, drop?.k ?? null);
    return false;
  }

  /** Forgets everything, also what was still to come. */
  clear(): void {
    // The clock runs on and the spare meshes are kept for the next fight.
    this.later = [];
    this.loose.length = 0;
    this.purse.count = 0;
    this.purse.visible = false;
    while (this.drops.length) this.remove(this.drops.length - 1);
  }

  // Meshes, used again and again

  private take(key: LootKind | 'glow' | 'beam', shape: () => BufferGeometry, material: Material | undefined): Mesh {
    const mesh = this.spare.get(key)?.pop() ?? new Mesh(shape());
    // A spare mesh may have served another tier, so its material is set each time.
    if (material) mesh.material = material;
    mesh.visible = true;
    this.scene.add(mesh);
    return mesh;
  }

  private takeGlow(tier: number): Mesh {
    this.glowDisc ??= glowShape();
    const disc = this.glowDisc;
    const mesh = this.take('glow', () => disc, this.glows[tier]);
    mesh.renderOrder = 2;
    // Hidden until `poseDrop` has placed it and finds it shining.
    mesh.visible = false;
    return mesh;
  }

  takeBeam(tier: number): Mesh {
    this.beamTube ??= beamShape();
    const tube = this.beamTube;
    const mesh = this.take('beam', () => tube, this.beams[tier]);
    mesh.renderOrder = 3;
    mesh.visible = false;
    return mesh;
  }

  private lidOf(chest: Mesh): Mesh {
    this.lidShape ??= chestLid();
    // A chest used before still carries its lid; it is only shut again and given the new tier's
    // material.
    const lid = (chest.children[0] as Mesh | undefined) ?? new Mesh(this.lidShape);
    lid.material = chest.material;
    lid.castShadow = true;
    lid.position.set(...LID_HINGE);
    lid.rotation.x = 0;
    if (!lid.parent) chest.add(lid);
    return lid;
  }

  /**
   * The only way out of `drops`: it returns the meshes to the spares. The lid goes along as the
   * chest's child and has no list.
   */
  private remove(index: number): void {
    const [drop] = this.drops.splice(index, 1);
    if (!drop) return;
    const keep = (key: LootKind | 'glow' | 'beam', mesh: Mesh | null): void => {
      if (!mesh) return;
      mesh.removeFromParent();
      const list = this.spare.get(key);
      if (list) list.push(mesh);
      else this.spare.set(key, [mesh]);
    };
    keep(drop.k, drop.m);
    keep('glow', drop.glow);
    keep('beam', drop.beam);
  }
}

/** How strongly it shines: it wakes on the ground and goes out in the air. */
function shine({ ph, t }: LootBody): number {
  // `t` starts over with each phase, so these times count from landing, take-off or the start of
  // fading.
  if (ph === 'rest') return Math.min(1, t / 0.25);
  return ph === 'fall' ? 0 : Math.max(0, 1 - t / (ph === 'fly' ? 0.2 : 0.6));
}

function poseDrop(drop: LootDrop, time: number): void {
  const { m, lid, glow, beam, ph, x, y, z, g, ry } = drop;
  m.position.set(x, y, z);
  m.rotation.set(drop.rx, ry, drop.rz);
  m.scale.setScalar(LOOT_SCALE * drop.s);
  // Opens fast and settles slowly: half open gives 1 - 0.125 = 0.875 of the swing, about -1.71
  // radians.
  if (lid) lid.rotation.x = -1.95 * (1 - (1 - drop.open) ** 3);
  const e = shine(drop);
  if (glow) {
    glow.visible = e > 0.01;
    // Placed only at rest, so the light stays on the ground and goes out there while the thing
    // flies off.
    if (ph === 'rest') glow.position.set(x, g + 0.04, z);
    glow.scale.setScalar(Math.max(0.001, drop.gr * LOOT_SCALE * e * (1 + 0.08 * Math.sin(5 * time + ry))));
  }
  if (!beam) return;
  // A chest's beam grows with its lid, others within half a second of landing; after that it fades
  // with the glow.
  const f = ph !== 'rest' ? e : lid ? drop.open : Math.min(1, drop.t / 0.5);
  beam.visible = f > 0.01;
  if (ph === 'rest') beam.position.set(x, g, z);
  const wide = LOOT_SCALE * (1 + 0.12 * Math.sin(7 * time + ry)) * Math.max(0.2, f);
  // At f = 0.5 the height is 0.5 * 0.75 = 0.375 of the full one, 2.25 for a beam of 6. The floor
  // of 0.001 keeps the scale from reaching zero.
  beam.scale.set(wide, Math.max(0.001, drop.bh * f * (1 - (1 - f) ** 2)), wide);
}
