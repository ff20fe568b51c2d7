/*
 * Builds the gates with their roads, lamps and mist, and the stone with its trophies, into one
 * group, then animates them from the city's dungeon state. The gates come first, since roads and
 * lamps are laid along the paths stored with them. From then on update eases each gate's openness
 * toward a goal and hands that number to the portal, the lamps and the shared light. Taps are
 * answered by the pick objects in userData.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  DoubleSide,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  PlaneGeometry,
  PointLight,
  type Scene,
  ShaderMaterial,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { UV_VARYING } from '../../art/combat/combo';
import { still } from '../../art/drawing/quietscene';
import {
  gateArchGeometry,
  hunterStoneGeometry,
  lampPostGeometry,
  pedestalGeometry,
  trophyGeometry,
} from '../../art/models/dungeongate';
import { boxPrim, coloredMesh } from '../../art/models/kit';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { BELT_RADII } from '../../core/map/zonegeo';
import { DUNGEONS, type Dungeon } from '../../core/tables/dungeons';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import type { Selection } from '../../core/types/selection';
import { dungeonGatePoint, stonePoint } from '../../game/dungeon/talismans';
import { cityTerrain, rimEdgeDist } from '../../game/land/isleterrain';
import type { RoadTest } from '../ground/onroad';

/**
 * The gates of the Talisman Dungeons out in the wilds of the New Realm, the roads that lead to them, and the Hunter's
 * Stone with its trophies. They load with the city and so know nothing of the dungeons behind them.
 */

/** The sheet of light in an arch. */
export const PORTAL_SHEET = { width: 7, height: 11.4, y: 5.7 } as const;

// Light and mist

const NOISE = /* glsl */ `
varying vec2 vUv;
float tzh(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
float tzn(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(tzh(i), tzh(i + vec2(1, 0)), f.x), mix(tzh(i + vec2(0, 1)), tzh(i + vec2(1, 1)), f.x), f.y);
}
float tzfbm(vec2 p) {
  float sum = 0.0;
  float amount = 0.5;
  for (int k = 0; k < 4; k++) {
    sum += amount * tzn(p);
    p = 2.03 * p + 7.1;
    amount *= 0.5;
  }
  return sum;
}`;

/**
 * Below 0.62 of the height the edge is measured sideways alone, which gives straight sides; above
 * it the distance is round, with the height stretched by 1.55 because the sheet is 11.4 high and 7
 * wide (a ratio of 1.63). The mask reaches 0 at 0.5, just where the sheet ends at its sides.
 */
const PORTAL = /* glsl */ `${NOISE}
uniform float uT;
uniform float uOpen;
uniform vec3 uCol;
float swirl(float turn, float r) { return tzfbm(vec2(1.6 * turn + 0.35 * uT, 5.0 * r - 0.9 * uT)); }
void main() {
  vec2 c = vUv - vec2(0.5, 0.62);
  float a = vUv.y < 0.62 ? abs(c.x) : length(vec2(c.x, 1.55 * c.y));
  float mask = 1.0 - smoothstep(0.4, 0.5, a);
  if (mask <= 0.001) discard;
  float r = length(vec2(c.x, 0.7 * c.y));
  float turn = atan(c.y, c.x);
  float s = swirl(turn, r);
  // Where the turn starts again, both sides flow into each other.
  float seam = 0.5 * smoothstep(2.2, 3.14159, abs(turn));
  if (seam > 0.0) s = mix(s, swirl(turn - sign(turn) * 6.28318, r), seam);
  float core = 1.0 - smoothstep(0.0, 0.55, r);
  float rim = smoothstep(0.34, 0.44, a) * (1.0 - smoothstep(0.44, 0.5, a));
  vec3 color = mix(0.45 * uCol, vec3(0.95, 1.0, 1.0), s * s * (0.5 + 0.5 * uOpen));
  color += rim * uCol * (0.4 + 1.4 * uOpen) + core * uCol * uOpen * 0.5;
  gl_FragColor = vec4(color, mask * (0.45 + 0.35 * s + 0.2 * uOpen));
  #include <colorspace_fragment>
}`;

const MIST = /* glsl */ `${NOISE}
uniform float uT;
uniform float uK;
uniform vec3 uCol;
void main() {
  vec2 p = 5.0 * vUv;
  float n = 0.6 * tzfbm(p + uT * vec2(0.05, 0.03)) + 0.4 * tzfbm(1.7 * p - uT * vec2(0.04, -0.06));
  float fade = 1.0 - smoothstep(0.2, 0.5, length(vUv - 0.5));
  float alpha = smoothstep(0.35, 0.8, n) * fade * uK;
  if (alpha <= 0.003) discard;
  gl_FragColor = vec4(uCol, alpha);
  #include <colorspace_fragment>
}`;

/** Swirls; `uT` is its clock, `uOpen` how far it stands open. */
export function portalMaterial(color: number): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: { uT: { value: 0 }, uOpen: { value: 0 }, uCol: { value: new Color(color) } },
    vertexShader: UV_VARYING,
    fragmentShader: PORTAL,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
  });
}

function gateMistMaterial(color: Color, strength = 0.55): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: { uT: { value: 0 }, uCol: { value: color }, uK: { value: strength } },
    vertexShader: UV_VARYING,
    fragmentShader: MIST,
    transparent: true,
    depthWrite: false,
  });
}

export function setUniform(material: ShaderMaterial, name: string, value: number): void {
  const uniform = material.uniforms[name];
  if (uniform) uniform.value = value;
}

// The road

/** Where the city's main road already leads through the fields. */
const MAIN_ROAD = 100;
const ROAD_LENGTH = 52;
const PAVING_STEP = 1.15;
const ROAD_SIDES = [-1.1, 0, 1.1] as const;
const LAMP_EVERY = 8;

/** Leaves the city's outer ring at its own angle and bends toward the gate. */
function gateRoadPath(gx: number, gz: number, { angle, road }: Pick<Dungeon, 'angle' | 'road'>): Point[] {
  const far = Math.hypot(gx, gz);
  const main = road === MAIN_ROAD;
  // The road is as long before a gate that stands nearer.
  const start = main ? CITY_RADII.wallR + 4 : Math.min(BELT_RADII[6] - 8, far - ROAD_LENGTH);
  // About one step for 4 metres on a side road: 52 metres give 13 steps and, with the gate's own
  // point, 14 points. The lamps are spaced by these points, so a change here moves them too.
  const steps = main ? 60 : Math.max(4, Math.round((far - start) / 4));
  const path: Point[] = [];
  for (let k = 0; k < steps; k++) {
    const t = k / steps;
    // The bend is over at 0.45 of the way; from there the road runs straight out at the gate's
    // angle. The power below 1 turns it early: halfway through the bend, 0.5 ** 0.8 = 0.57 of the
    // turn is done.
    path.push(polarPoint(start + (far - start) * t, road + (angle - road) * Math.min(1, (t / 0.45) ** 0.8)));
  }
  path.push([gx, gz]);
  return path;
}

/**
 * Shared scratch objects. Whoever uses seat must set its position, rotation and scale, as it still
 * holds those of the last instance; setMatrixAt and setColorAt copy the values out.
 */
const seat = new Object3D();
const tone = new Color();

interface Stone {
  readonly x: number;
  readonly z: number;
  readonly turn: number;
  readonly long: number;
  readonly wide: number;
}

/** Paving stones, the ones at the edge with gaps; a dungeon's road is always the same. */
function pave(path: readonly Point[], draw: () => number): Stone[] {
  const stones: Stone[] = [];
  for (const [k, [x, z]] of path.entries()) {
    const next = path[k + 1];
    if (!next) break;
    const along = Math.atan2(next[1] - z, next[0] - x);
    const [cos, sin] = [Math.cos(along), Math.sin(along)];
    const length = Math.hypot(next[0] - x, next[1] - z);
    // The rows start afresh at each point of the path: on a 4 metre piece they lie at 0, 1.15, 2.3
    // and 3.45, and the next piece begins 0.55 metres on.
    for (let d = 0; d < length; d += PAVING_STEP) {
      for (const side of ROAD_SIDES) {
        // The middle stone is never left out and takes no draw here. The number and order of draws
        // shape the whole road, so one more or fewer shifts the stones that follow.
        if (side !== 0 && draw() < 0.25) continue;
        const long = 0.85 + 0.25 * draw();
        const wide = 0.8 + 0.3 * draw();
        const turn = -along + (draw() - 0.5) * 0.3;
        const px = x + cos * d - sin * side + (draw() - 0.5) * 0.2;
        const pz = z + sin * d + cos * side + (draw() - 0.5) * 0.2;
        stones.push({ x: px, z: pz, turn, long, wide });
      }
    }
  }
  return stones;
}

/** From the river's middle to where a stone or a lamp stands dry. */
const RIVER_HALF = 3;
/** Metres that the last stone keeps from the cliff. */
const CLIFF_GAP = 3;

function dryLand(city: City): RoadTest {
  const { river, rim } = cityTerrain(city) ?? { river: null, rim: null };
  const wet = (x: number, z: number): boolean =>
    river?.some(([rx, rz]) => Math.abs(rx - x) < RIVER_HALF && Math.hypot(rx - x, rz - z) < RIVER_HALF) === true;
  return (x, z) => rimEdgeDist(rim, x, z) > CLIFF_GAP && !wet(x, z);
}

interface Paved extends Stone {
  readonly light: number;
}

function pavingOf(path: readonly Point[], d: number, dry: RoadTest): Paved[] {
  // A fixed seed for each dungeon, such as 913 + 7919 * 3 = 24670 for dungeon 3, is what makes its
  // road come out alike on each build.
  let state = 913 + 7919 * d;
  const draw = (): number => {
    state = (Math.imul(1_664_525, state) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
  // The whole road is drawn before wet stones are dropped, so the terrain can't shift the stones
  // that stay. Their light is drawn afterwards and does depend on how many were dropped before
  // them.
  const stones = pave(path, draw).filter(({ x, z }) => dry(x, z));
  return stones.map((stone) => ({ ...stone, light: 0.42 + 0.16 * draw() }));
}

function pavingMesh(stones: readonly Paved[], lambert: Material): InstancedMesh {
  const mesh = new InstancedMesh(coloredMesh(boxPrim(1, 0.1, 1), 0x8a9098), lambert, stones.length);
  for (const [k, { x, z, turn, long, wide, light }] of stones.entries()) {
    seat.position.set(x, 0.03, z);
    seat.rotation.set(0, turn, 0);
    seat.scale.set(long, 1, wide);
    seat.updateMatrix();
    mesh.setMatrixAt(k, seat.matrix);
    mesh.setColorAt(k, tone.setHSL(0.58, 0.06, light));
  }
  mesh.receiveShadow = true;
  return mesh;
}

interface LampSpot {
  readonly x: number;
  readonly z: number;
  readonly along: number;
}

function lampSpots(path: readonly Point[], main: boolean, dry: RoadTest): LampSpot[] {
  const spots: LampSpot[] = [];
  // The sides alternate even where a wet spot is left out. The last two points before the gate
  // stay free: 14 points give lamps at 2 and 10, and the main road's 61 points give seven, from 6
  // to 54.
  for (let k = main ? 6 : 2, side = 1; k + 2 < path.length; k += LAMP_EVERY, side = -side) {
    const [x, z] = path[k] ?? [0, 0];
    const [nx, nz] = path[k + 1] ?? [x, z];
    const along = Math.atan2(nz - z, nx - x);
    const spot = { x: x - 2.4 * side * Math.sin(along), z: z + 2.4 * side * Math.cos(along), along };
    if (dry(spot.x, spot.z)) spots.push(spot);
  }
  return spots;
}

/** Posts, or with an arm and a height what hangs on them. */
function onPosts(geometry: BufferGeometry, look: Material, spots: readonly LampSpot[], arm = 0, y = 0): InstancedMesh {
  const mesh = new InstancedMesh(geometry, look, spots.length);
  seat.scale.setScalar(1);
  for (const [k, { x, z, along }] of spots.entries()) {
    seat.rotation.set(0, -along, 0);
    seat.position.set(x + arm * Math.cos(along), y, z + arm * Math.sin(along));
    seat.updateMatrix();
    mesh.setMatrixAt(k, seat.matrix);
  }
  return mesh;
}

// The gates

const FOREST_MIST = 0xd4ead0;
const PALE_MIST = new Color(0xe8eef0);
/** Trophies of later dungeons turn on their pedestals. */
const SPIN_FROM = 2;

interface Gate {
  readonly d: number;
  readonly x: number;
  readonly z: number;
  /** From the city to the gate. */
  readonly road: readonly Point[];
  readonly portal: ShaderMaterial;
  readonly lamp: MeshBasicMaterial;
  /** How far it stands open, 0 to 1. */
  open: number;
}

/**
 * Call build once, then update with the running clock; before build, update does nothing. The
 * lambert material comes from outside and stays the caller's, while the other materials are made
 * here.
 */
export class DungeonGates {
  readonly group = new Group();
  readonly gates: Gate[] = [];
  stone: Point = [0, 0];
  built = false;
  /** Leads to the dungeon that was last busy. */
  private readonly stonePick = { kind: 'tz', id: 0 };
  private readonly mists: ShaderMaterial[] = [];
  private readonly trophies: Group[] = [];
  private readonly spins: Group[] = [];
  private rune = new MeshBasicMaterial();
  private glow = new MeshBasicMaterial();
  private light: PointLight | null = null;

  constructor(
    private readonly lambert: Material,
    private readonly low: boolean,
    /** Has only those drawn that are in view. */
    private readonly spread: (mesh: InstancedMesh) => void = () => {},
  ) {}

  build(scene: Scene, city: City): void {
    if (this.built) return;
    this.built = true;
    const dry = dryLand(city);
    // Goes through the dungeons in order, so a gate's index equals its d. The roads need the list
    // that this fills.
    for (const [d, dungeon] of DUNGEONS.entries()) this.buildGate(city, d, dungeon);
    this.layRoads(dry);
    this.buildStone();
    if (!this.low) {
      this.light = new PointLight(0x9fe8b0, 0, 26, 1.6);
      this.group.add(this.light);
    }
    // Comes after the parts are in the group, and names the ones that update moves: the turning
    // prizes and, where there is one, the light.
    still(this.group, this.light ? [...this.spins, this.light] : this.spins);
    scene.add(this.group);
  }

  private buildGate(city: City, d: number, dungeon: Dungeon): void {
    const { lambert, group } = this;
    const [x, z] = dungeonGatePoint(city, d);
    // The direction from the city's middle to the gate. For a gate at (100, 0) it is 0, and the
    // turn of -90 degrees below sends the gate's z axis to -x, back to the city.
    const out = Math.atan2(z, x);
    const gate = { d, x, z, portal: portalMaterial(dungeon.hue), lamp: new MeshBasicMaterial({ color: 0xd8f0a0 }) };
    const path = gateRoadPath(x, z, dungeon);
    this.gates.push({ ...gate, road: path, open: 0 });

    const arch = new Mesh(gateArchGeometry(), lambert);
    arch.castShadow = arch.receiveShadow = true;
    const sheet = new Mesh(new PlaneGeometry(PORTAL_SHEET.width, PORTAL_SHEET.height), gate.portal);
    sheet.position.y = PORTAL_SHEET.y;
    // The pick sits on the group, not on the meshes, so whoever casts a ray has to climb from the
    // mesh it hit to the parent that carries it.
    const pick: Selection = { kind: 'tz', id: d };
    const place = new Group();
    place.position.set(x, 0, z);
    // It looks toward the city.
    place.rotation.y = -out - Math.PI / 2;
    place.userData.pick = pick;
    place.add(arch, sheet);
    group.add(place);
    this.spreadMist(d, dungeon.hue, x, z, out);
  }

  /** The stones of all roads are one mesh, and so are the posts of their lamps. */
  private layRoads(dry: RoadTest): void {
    const { lambert, group, gates } = this;
    const lamps = gates.map(({ d, road }) => lampSpots(road, DUNGEONS[d]?.road === MAIN_ROAD, dry));
    const roads = [
      pavingMesh(
        gates.flatMap(({ d, road }) => pavingOf(road, d, dry)),
        lambert,
      ),
      onPosts(lampPostGeometry(), lambert, lamps.flat()),
    ];
    const head = new BoxGeometry(0.32, 0.4, 0.32);
    // The heads can't be one mesh like the posts, since the lamps of each road have their gate's
    // own material and brighten with it.
    group.add(...roads, ...gates.map(({ lamp }, i) => onPosts(head, lamp, lamps[i] ?? [], 0.38, 2.05)));
    for (const mesh of roads) this.spread(mesh);
  }

  private spreadMist(d: number, hue: number, x: number, z: number, out: number): void {
    const color = d === 0 ? new Color(FOREST_MIST) : new Color(hue).lerp(PALE_MIST, 0.7);
    for (let i = 0; i < (this.low ? 1 : 3); i++) {
      const material = gateMistMaterial(color, i === 0 ? 0.6 : 0.4);
      const layer = new Mesh(new PlaneGeometry(1, 1), material);
      // The layers lie 2 metres before the gate, then 12 and 26 behind it, each 0.25 higher than
      // the last so that they don't share one plane and flicker.
      const away = 14 * i - 2;
      layer.position.set(x + away * Math.cos(out), 0.35 + 0.25 * i, z + away * Math.sin(out));
      layer.rotation.x = -Math.PI / 2;
      layer.scale.setScalar(i === 0 ? 34 : 46);
      layer.renderOrder = 2;
      this.mists.push(material);
      this.group.add(layer);
    }
  }

  private buildStone(): void {
    this.stone = stonePoint();
    this.rune = new MeshBasicMaterial({ color: 0x8fe6a8, transparent: true, opacity: 0.5 });
    this.glow = new MeshBasicMaterial({ vertexColors: true });
    const place = new Group();
    const body = new Mesh(hunterStoneGeometry(), this.lambert);
    body.castShadow = true;
    const runes = [0, Math.PI].map((turn) => new PlaneGeometry(0.55, 1.9).translate(0, 2.6, 0.41).rotateY(turn));
    place.add(new Mesh(mergeGeometries(runes), this.rune), body, ...DUNGEONS.map((_, d) => this.makeTrophy(d)));
    const [x, z] = this.stone;
    place.position.set(x, 0, z);
    // Its x axis points away from the city's middle.
    place.rotation.y = -Math.atan2(z, x);
    // The object itself, not a copy: update changes its id, and a tap then reads the new one.
    place.userData.pick = this.stonePick;
    this.group.add(place);
  }

  /** Hidden until its dungeon has been won. */
  private makeTrophy(d: number): Group {
    const all = DUNGEONS.length;
    // The trophies stand in a fan around the x axis, at most 0.62 radians apart and 2.6 in all.
    // Six dungeons give 2.6 / 5 = 0.52, so dungeon 0 stands at -1.3 and the last at 1.3. Math.max
    // keeps a lone dungeon from dividing by 0.
    const turn = (d - (all - 1) / 2) * Math.min(0.62, 2.6 / Math.max(1, all - 1));
    const holder = new Group();
    holder.position.set(3.4 * Math.cos(turn), 0, 3.4 * Math.sin(turn));
    holder.rotation.y = -turn;
    holder.visible = false;
    const { solid, glow } = trophyGeometry(d);
    const pedestal = new Mesh(pedestalGeometry(), this.lambert);
    const trophy = new Mesh(solid, this.lambert);
    pedestal.castShadow = trophy.castShadow = !this.low;
    const prize = new Group();
    prize.scale.setScalar(1.5);
    prize.position.y = -0.31;
    prize.add(trophy);
    if (glow) prize.add(new Mesh(glow, this.glow));
    holder.add(pedestal, prize);
    this.trophies.push(holder);
    if (d >= SPIN_FROM) this.spins.push(prize);
    return holder;
  }

  update(city: City, time: number, dt: number): void {
    if (!this.built) return;
    const { run, gate, dw } = city.zin ?? {};
    // A run comes before a gate. The ?? and the test against undefined matter, as dungeon 0 is a
    // valid answer.
    const active = run?.d ?? gate?.d;
    if (active !== undefined) this.stonePick.id = active;
    // During a run the goal sways between 0.5 and 1; a gate that merely stands open goes to 1.
    const busy = run ? 0.75 + 0.25 * Math.sin(3 * time) : 1;
    for (const each of this.gates) {
      // Closes a share of the gap, a tenth at dt 0.05. From half a second on the share is capped
      // at 1, so a long frame can't overshoot.
      each.open += ((each.d === active ? busy : 0) - each.open) * Math.min(1, 2 * dt);
      setUniform(each.portal, 'uT', time);
      setUniform(each.portal, 'uOpen', each.open);
      each.lamp.color.setHSL(0.54, 0.8, 0.55 + 0.25 * each.open);
    }
    for (const mist of this.mists) setUniform(mist, 'uT', time);
    for (const [d, holder] of this.trophies.entries()) holder.visible = (dw?.[d] ?? 0) > 0;
    for (const prize of this.spins) prize.rotation.y = 0.4 * time;
    this.glow.color.setScalar(0.85 + 0.15 * Math.sin(2.2 * time));
    this.rune.color.set(DUNGEONS[active ?? 0]?.hue ?? 0x8fe6a8);
    // Quiet runes stay at 0.35; an open gate makes them pulse between 0.47 and 0.95.
    this.rune.opacity = 0.35 + (gate ? 0.6 * (0.6 + 0.4 * Math.sin(4 * time)) : 0);
    this.lightGate();
  }

  /** One light for all of them: it stands before the gate that is open widest. */
  private lightGate(): void {
    const { light, gates } = this;
    let widest = gates[0];
    for (const gate of gates) if (widest && gate.open > widest.open) widest = gate;
    if (!light || !widest) return;
    const { x, z, d, open } = widest;
    // Pulls the light 2 metres toward the city: for a gate at 200 metres the factor is 0.99, which
    // gives 198.
    const nearer = 1 - 2 / Math.hypot(x, z);
    light.position.set(x * nearer, 5, z * nearer);
    light.color.set(DUNGEONS[d]?.hue ?? 0x9fe8b0);
    light.intensity = 3 + 22 * open;
  }

  /** Gives back all it made; it can be built anew. */
  dispose(): void {
    this.group.removeFromParent();
    // This reaches hidden trophies too, and must run before clear cuts the children off. An
    // InstancedMesh is also a Mesh, and its own dispose frees the instance buffers.
    this.group.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.geometry.dispose();
      if (part.material !== this.lambert) part.material.dispose();
      if (part instanceof InstancedMesh) part.dispose();
    });
    this.group.clear();
    // The id in stonePick is kept, so after a new build the stone still leads to the last busy
    // dungeon.
    for (const list of [this.gates, this.mists, this.trophies, this.spins]) list.length = 0;
    this.light = null;
    this.built = false;
  }
}
