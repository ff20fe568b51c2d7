import { type BufferGeometry, Group, type InstancedMesh, type Material, Mesh, type Object3D, SkinnedMesh } from 'three';
import type { MonsterEffects } from '../../art/combat/monster';
import { lightenAfar } from '../../art/drawing/ladder';
import { settle } from '../../art/drawing/quietscene';
import { inTime } from '../../art/drawing/variants';
import { CreatureModel, makeCreature } from '../../art/figures/creature';
import { fetchGlb } from '../../art/figures/glb';
import { bodyKind } from '../../art/figures/monsterbody';
import { bossMesh, bossPose, motionOf, stepPhase } from '../../art/figures/motion';
import type { LandLook } from '../../art/models/landlook';
import { pitDepth } from '../../core/map/zonegeo';
import { clamp, dist2, wrapAngle } from '../../core/math';
import { MONSTERS, type MonsterDef } from '../../core/tables/monsters';
import { ELITE_SCALE } from '../../core/tables/tuning';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { ViewEvent } from '../../core/types/events';
import type { Monster } from '../../core/types/monster';
import type { CityView } from '../city';
import { makeFighter } from '../heroes/fighter';
import { isBodyBuilt } from '../heroes/herogeo';
import type { BossModels, BossSeen, MonsterFigure, SiegeModel } from '../types';
import { debut } from '../warmup';
import { isRaised, monGeometry } from './mongeo';
import { agLabel, type MonsterLook, makeMonsterLook, monDef } from './monsterlook';
import {
  actMon,
  BREATH_SEEN,
  countMon,
  driveClip,
  dying,
  isWorldBoss,
  monsterDef,
  type Stride,
  setClip,
} from './monstermove';
import { drawRings } from './rings';
import { poseThieves, runThieves, type Thief } from './thieves';

/** Everything that hunts and is hunted: one figure for each monster of the record. */

/** Monsters, and the great bosses with their effects. */
export class Beasts {
  readonly mons = new Map<number, MonsterFigure>();
  readonly monGeo = new Map<string, BufferGeometry>();
  /** Great bodies that were asked for, by kind. */
  readonly raising = new Map<string, Promise<void>>();
  readonly siegeGeo = new Map<string, SiegeModel>();
  readonly bossAt = new Map<number, BossSeen>();
  /** Those in view, and the great ones wherever they are; the first so many are the city's own. */
  readonly shown: MonsterFigure[] = [];
  own = 0;
  /** They have left the record, and still fall. */
  readonly falling: MonsterFigure[] = [];
  /** Figures removed this frame. */
  readonly gone: MonsterFigure[] = [];
  /** Figures made this frame, and when the first of them was begun. */
  fresh = 0;
  freshAt = 0;
  /** When all were last compared with the record, and whether somebody in view still lacks his figure. */
  lookedAt = Number.NEGATIVE_INFINITY;
  lacking = false;
  /** The frame from which one out of view may get his. */
  spareAt = 0;
  extraMons: Monster[] = [];
  thieves: Thief[] = [];
  /** City time of their last step, and what the record said then of the raid's theft. */
  thievesAt = 0;
  taken = 0;
  rings: InstancedMesh | null = null;
  readonly monLook: MonsterLook;
  readonly clipMons = new Set<MonsterFigure>();
  readonly procMons = new Set<MonsterFigure>();
  /** The models of the great bosses, which load after the city. */
  bosses: BossModels | null = null;
  bossSwap = false;
  /** Effects of a boss's cast, and the seconds that they still run. */
  bfx: MonsterEffects | null = null;
  bfxT = 0;

  constructor(land: LandLook) {
    this.monLook = makeMonsterLook(land);
  }
}

/** Room around a figure's place within which it counts as in view. */
const MON_CULL_PAD = 2;
/** Seconds between two looks at all of them: in that time nobody comes through that room. */
const LOOK_EVERY = 0.1;
/** Seconds between two updates of a figure far away, and the squared distance from which it is one. */
const MON_STEP_TIME = 1 / 15;
const FAR2 = 22_500;
/** From here on a step of twice that time is still shorter than a pixel. */
const FARTHEST2 = 62_500;
const MOVE_EPS = 0.02;
const TURN_EPS = 0.01;
/** Farther steps are jumps. */
const JUMP = 8;
const GROWTH_RATE = 3;
/** How much larger than life monsters are drawn, by the camera's distance. */
const [FROM_NEAR, SIZE_NEAR] = [24, 1.2];
const [FROM_HIGH, SIZE_HIGH] = [74, 1.8];
const WALK_RATE = 1;
/** How deep figures stand in the darkness of a pit. */
const PIT_SINK = 0.6;
/** Bosses that move by themselves are built this much too tall. */
const PROC_SIZE = 0.5;
/** Milliseconds of a frame in which new figures are made: the camera may jump into a land full of them. */
const MAKE_MS = 3;
/** One frame in so many makes a figure that is out of view. */
const SPARE_FRAMES = 4;
/** Seconds for which a boss that is gone is remembered. */
const BOSS_MEMORY = 3;

export function pitSink(view: CityView, zone: number, x: number, z: number): number {
  const ground = view.zones[zone];
  return ground?.pit ? PIT_SINK * pitDepth(ground, x, z) : 0;
}

/** A boss that moves by itself, in a group that takes its size and place like any body. */
function procMon(view: CityView, def: MonsterDef | undefined): Group | null {
  // A light of its own would make the whole city's materials anew.
  const boss = def?.proc ? view.beasts.bosses?.makeProcBoss(def.proc, false) : null;
  if (!boss) return null;
  boss.scale.multiplyScalar(PROC_SIZE);
  const body = new Group().add(boss);
  body.userData.barY = PROC_SIZE * boss.barY;
  return body;
}

/** The mesh of a kind of monster; a great body tells how high its name hangs. */
function typeMesh(view: CityView, type: string, material: Material): Mesh {
  const mesh = bossMesh(monGeometry(view, type), material);
  if (mesh instanceof SkinnedMesh) lightenAfar(mesh);
  if (view.beasts.bosses?.hasBossModel(type)) mesh.userData.barY = view.beasts.bosses.topAt(type);
  return mesh;
}

function castShadows(mesh: Object3D): Object3D {
  mesh.traverse((part) => {
    part.castShadow = true;
  });
  return mesh;
}

function makeBody(view: CityView, monster: Monster, def: MonsterDef | undefined): Object3D {
  const { type, cls = 'warrior' } = monster;
  if (type === 'rival') return castShadows(makeFighter(view, cls).body);
  const material = view.beasts.monLook.tints[0];
  const kind = bodyKind(type, view.beasts.bosses?.hasBossModel);
  const own = kind === 'proc' ? procMon(view, def) : kind === 'file' ? makeCreature(def?.mob, material) : null;
  return own ?? castShadows(typeMesh(view, type, material));
}

function holdProc(view: CityView, figure: MonsterFigure): void {
  if (!(figure.mesh instanceof Group)) return;
  figure.pb = figure.mesh.children[0] as MonsterFigure['pb'];
  view.beasts.procMons.add(figure);
}

/** The bodies of a ground's bosses load with its first monster, so that they are there when a boss comes; the city comes first. */
function expectBosses({ zones, shown }: CityView, zone: number): void {
  const { boss, mini } = zones[zone] ?? {};
  for (const type of [boss, mini?.type]) void shown.then(() => fetchGlb(MONSTERS[type ?? '']?.mob));
}

function createMonster(view: CityView, monster: Monster): MonsterFigure {
  const { id, x, z, face } = monster;
  const def = monsterDef(monster);
  const mesh = makeBody(view, monster, def);
  if (motionOf(mesh)) mesh.rotation.order = 'YXZ';
  mesh.userData.pick = { kind: 'monster', id };
  mesh.position.set(x, 0, z);
  debut(view, mesh);
  const figure: MonsterFigure = {
    who: monster,
    def,
    mesh,
    lookedAt: view.frameNo,
    afar: 0,
    does: 0,
    x,
    z,
    face,
    hit: 0,
    label: null,
    hpBar: null,
    agl: agLabel(monster),
    ring: monster.el ? 'elite' : null,
    fire: null,
    fy: undefined,
    born: view.time,
    tu: view.time,
    hv: def?.slam !== undefined,
    clip: null,
    pb: null,
    col: def?.color ?? 0xffffff,
    mt: 0,
    st: 0,
    ph: 0,
    sc: 1,
    by: 0,
    wb: undefined,
    cw: null,
    roared: false,
    unwarn: null,
    ph0: undefined,
  };
  setClip(view, figure);
  if (def?.proc) holdProc(view, figure);
  expectBosses(view, monster.zone);
  view.beasts.mons.set(id, figure);
  return figure;
}

/** Gives a figure its own model once the models of the great bosses have loaded and it is built. */
function swapBoss(view: CityView, figure: MonsterFigure, type: string): void {
  const { beasts } = view;
  const def = MONSTERS[type];
  if (!def || def.model === 'lair' || !beasts.bosses) return;
  const kind = bodyKind(type, beasts.bosses.hasBossModel);
  if (kind === 'proc') {
    const body = procMon(view, def);
    if (body) changeBody(view, figure, body);
    holdProc(view, figure);
    return;
  }
  if (kind !== 'great') return;
  const old = figure.mesh;
  if (!isRaised(view, type)) {
    beasts.bossSwap = true;
    return;
  }
  if (old instanceof Mesh && old.geometry === beasts.monGeo.get(type)) return;
  const next = typeMesh(view, type, old instanceof Mesh ? old.material : beasts.monLook.tints[0]);
  next.castShadow = true;
  changeBody(view, figure, next);
}

function changeBody(view: CityView, figure: MonsterFigure, next: Object3D): void {
  const old = figure.mesh;
  next.userData.pick = old.userData.pick;
  next.visible = old.visible;
  next.position.copy(old.position);
  next.scale.copy(old.scale);
  if (motionOf(next)) next.rotation.order = 'YXZ';
  next.rotation.y = old.rotation.y;
  old.removeFromParent();
  debut(view, next);
  figure.mesh = next;
  figure.fy = undefined;
  setClip(view, figure);
}

const isPlace = (type: string): boolean => type === 'lair' || type === 'turtle';

function rememberBoss(view: CityView, city: City, monster: Monster): void {
  const { id, x, z, type, level, zone } = monster;
  const lich = zone === ALTAR && city.worldBoss.lich?.st === 1;
  const seen = view.beasts.bossAt.get(id);
  if (seen) Object.assign(seen, { x, z, lv: level, zone, lich, t: view.time });
  else view.beasts.bossAt.set(id, { x, z, type, lv: level, zone, lich, t: view.time });
}

/** A figure out of view stands where its monster is and does nothing else. */
function hide({ x, z, face }: Monster, figure: MonsterFigure): void {
  const { mesh, fire } = figure;
  mesh.visible = false;
  if (fire) fire.visible = false;
  figure.x = x;
  figure.z = z;
  figure.face = face;
  figure.hit = 0;
}

/** How seldom the figure is moved. */
function afarOf(view: CityView, { x, z, mesh, born }: MonsterFigure): MonsterFigure['afar'] {
  if (view.filming || !mesh.visible || view.time - born < 1 / GROWTH_RATE) return 0;
  const { x: cx, y, z: cz } = view.camera.position;
  const flat2 = dist2(x, z, cx, cz);
  const far2 = flat2 + y * y;
  return far2 > FARTHEST2 ? 3 : far2 > FAR2 ? 2 : flat2 > BREATH_SEEN ** 2 ? 1 : 0;
}

function guardWorldBoss(view: CityView, city: City, monster: Monster, figure: MonsterFigure, size: number): void {
  const { shield, enraged } = city.worldBoss;
  const { time } = view;
  const { wbShield } = view.marks;
  wbShield.visible = shield > 0;
  if (shield > 0) {
    wbShield.position.set(figure.x, 1.1 * size, figure.z);
    wbShield.scale.setScalar(1.9 * size * (1 + 0.03 * Math.sin(3 * time)));
    (wbShield.material as Material).opacity = 0.18 + 0.22 * Math.min(1, shield / (0.04 * monster.maxHp));
  }
  if (enraged) figure.hit = Math.max(figure.hit, 0.25 + 0.15 * Math.sin(10 * time));
}

/** From high up small monsters are drawn larger, so that they can be told apart; the great ones are seen anyway. */
function seenSize({ cam }: CityView, def: MonsterDef | undefined): number {
  const high = def?.boss || def?.slam ? 0 : clamp((cam.dist - FROM_NEAR) / (FROM_HIGH - FROM_NEAR), 0, 1);
  return SIZE_NEAR + (SIZE_HIGH - SIZE_NEAR) * high;
}

/** One record for all figures: it is written for each of them in every frame. */
const stride: Stride = { size: 1, moving: false, way: 0, dt: 0 };

/** Gives a figure its place and its pose. */
function poseFigure(view: CityView, city: City, figure: MonsterFigure, { size, moving, way, dt }: Stride): void {
  const { who: monster, mesh, def } = figure;
  // Each breathes in a time of his own.
  const clock = view.time + monster.id;
  const motion = motionOf(mesh);
  const alive = motion !== undefined || figure.pb !== null;
  const squash = 1 + (alive ? 0.012 * Math.sin(1.5 * clock) : 0.05 * Math.sin(6 * clock)) + 0.15 * figure.hit;
  const wide = size * (1 + 0.1 * figure.hit);
  const fly = def?.fly ?? 0;
  const hover = fly && !motion ? 0.15 * Math.sin(4 * clock) : 0;
  mesh.scale.set(wide, size / squash, wide);
  mesh.position.set(figure.x, fly + hover - pitSink(view, monster.zone, monster.x, monster.z), figure.z);
  mesh.rotation.y = figure.face;

  if (mesh instanceof CreatureModel) {
    mesh.animate(dt, clock, moving, monster.target >= 0, monster.atkCd, WALK_RATE);
  } else if (motion) {
    figure.st += ((moving ? 1 : 0) - figure.st) * Math.min(1, 5 * dt);
    figure.ph = stepPhase(motion, figure.ph, way, size, dt, figure.st);
    figure.by = mesh.position.y;
    bossPose(mesh, motion, figure.ph, figure.st, clock, size);
    if (figure.clip) driveClip(view, city, figure, stride);
  } else if (!figure.pb) settle(mesh);
}

/** Moves, poses and dresses one figure; `u` seconds have passed since its last update. */
function moveFigure(view: CityView, city: City, figure: MonsterFigure, u: number): void {
  const { who: monster, mesh, def, afar } = figure;
  const { time } = view;
  mesh.visible = true;
  figure.tu = time;
  const dx = monster.x - figure.x;
  const dz = monster.z - figure.z;
  const far = Math.sqrt(dx * dx + dz * dz);
  const jumped = far > JUMP;
  const ease = jumped ? 1 : Math.min(1, 12 * u);
  figure.x += dx * ease;
  figure.z += dz * ease;
  const turn = wrapAngle(monster.face - figure.face) * Math.min(1, 8 * u);
  figure.face += turn;

  const growth = Math.min(1, GROWTH_RATE * (time - figure.born));
  const scale = growth * (monster.el ? ELITE_SCALE : 1) * seenSize(view, def);
  const size = Math.max(0.001, (def?.r ?? 0.5) * scale);
  const moving = Math.abs(dx) + Math.abs(dz) > MOVE_EPS;
  const stirs = moving || figure.hit > 0 || Math.abs(turn) > TURN_EPS || size !== figure.sc;
  figure.hit = Math.max(0, figure.hit - 6 * u);
  // Afar nobody sees those breathe who stand; only what keeps its own matrices can be left as it is.
  const breathes = afar === 0 || (afar === 1 && def?.fly !== undefined);
  if (breathes || stirs || mesh.matrixWorldAutoUpdate) {
    stride.size = size;
    stride.moving = moving;
    stride.way = jumped ? 0 : far * ease;
    stride.dt = u;
    poseFigure(view, city, figure, stride);
  }
  figure.sc = size;
  monDef(view, city, monster, figure, size);
  if (isWorldBoss(city, monster)) guardWorldBoss(view, city, monster, figure, size);
  const fights = figure.hit > 0 || monster.target >= 0 || figure.clip?.busy === true || figure.pb?.busy === true;
  actMon(view, figure, moving, fights, monster.boss || monster.zone < 0);
}

/** The monster's new figure; nothing when it has to wait for one. */
function newcomer(view: CityView, monster: Monster, seen: boolean): MonsterFigure | null {
  const { beasts } = view;
  const { type } = monster;
  // Most monsters of a land are out of view at first, and a flight passes high above them: they come one by one.
  if (!seen && view.frameNo < beasts.spareAt) return null;
  const now = performance.now();
  if (beasts.fresh > 0 && (!seen || view.onFrame || now > beasts.freshAt + MAKE_MS)) {
    beasts.lacking ||= seen;
    return null;
  }
  if (!isRaised(view, type)) return null;
  if (type === 'rival' && !isBodyBuilt(view, monster.cls ?? 'warrior')) return null;
  if (!beasts.fresh++) beasts.freshAt = now;
  if (!seen) beasts.spareAt = view.frameNo + SPARE_FRAMES;
  const figure = inTime(() => createMonster(view, monster));
  beasts.lacking ||= seen && !figure;
  return figure;
}

/** Finds the monster's figure, and whether it is to be seen. */
function lookAt(view: CityView, city: City, monster: Monster, swap: boolean): void {
  const { beasts, selected } = view;
  const { type, id, x, z, boss } = monster;
  const known = beasts.mons.get(id);
  const great = boss || isPlace(type);
  const seen =
    great ||
    (selected?.kind === 'monster' && selected.id === id) ||
    view.inView(x, 1, z, MON_CULL_PAD + 2 * ((known ? known.def : monsterDef(monster))?.r ?? 0.5));
  const figure = known ?? newcomer(view, monster, seen);
  if (!figure) return;
  if (known && swap && type !== 'rival' && !figure.pb) swapBoss(view, figure, type);
  figure.who = monster;
  figure.lookedAt = view.frameNo;
  if (boss || type === 'turtle') rememberBoss(view, city, monster);
  if (!seen) hide(monster, figure);
  else {
    figure.afar = afarOf(view, figure);
    beasts.shown.push(figure);
  }
}

function removeFigure(view: CityView, figure: MonsterFigure): void {
  const { beasts } = view;
  const { who, mesh, fire, label, x, z } = figure;
  if (view.inView(x, 1, z, 4)) view.drawing.dirty = true;
  beasts.gone.push(figure);
  figure.unwarn?.();
  beasts.clipMons.delete(figure);
  beasts.procMons.delete(figure);
  for (const part of [mesh, fire]) part?.removeFromParent();
  label?.remove();
  beasts.mons.delete(who.id);
}

/** Compares all figures with the record: who has come, who is in view, who is gone. */
function lookAround(
  view: CityView,
  city: City,
  thieves: readonly Monster[],
  dt: number,
  events: readonly ViewEvent[],
): void {
  const { beasts, frameNo } = view;
  beasts.lookedAt = view.time;
  const swap = beasts.bossSwap;
  beasts.bossSwap = beasts.lacking = false;
  beasts.shown.length = 0;
  for (const monster of city.monsters) lookAt(view, city, monster, swap);
  beasts.own = beasts.shown.length;
  for (const monster of beasts.extraMons) lookAt(view, city, monster, swap);
  for (const monster of thieves) lookAt(view, city, monster, swap);
  for (const [id, { t }] of beasts.bossAt) if (view.time - t > BOSS_MEMORY) beasts.bossAt.delete(id);
  for (const figure of beasts.mons.values()) {
    if (figure.lookedAt === frameNo || beasts.falling.includes(figure)) continue;
    if ((figure.clip || figure.pb) && dying(view, figure, dt, events)) beasts.falling.push(figure);
    else removeFigure(view, figure);
  }
}

function fallOn(view: CityView, dt: number, events: readonly ViewEvent[]): void {
  const { falling } = view.beasts;
  for (let i = falling.length - 1; i >= 0; i--) {
    const figure = falling[i];
    if (!figure || dying(view, figure, dt, events)) continue;
    falling.splice(i, 1);
    removeFigure(view, figure);
  }
}

/** As long as the camera stands still and nobody in view falls, a few looks a second will do. */
function looksDue({ beasts, swept, time }: CityView): boolean {
  if (swept || beasts.lacking || beasts.bossSwap || time - beasts.lookedAt >= LOOK_EVERY) return true;
  return beasts.shown.some(({ who }) => who.hp <= 0);
}

export function syncMonsters(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  const { beasts, frameNo } = view;
  beasts.gone.length = 0;
  beasts.fresh = 0;
  fallOn(view, dt, events);
  const thieves = runThieves(view, city, events);
  if (looksDue(view)) lookAround(view, city, thieves, dt, events);
  const stride = Math.min(4, Math.max(1, Math.round(MON_STEP_TIME / Math.max(dt, 0.001))));
  for (const figure of beasts.shown) {
    const { who, afar } = figure;
    const rest = (afar - 1) * stride;
    if (rest <= 1) moveFigure(view, city, figure, dt);
    else if ((frameNo + who.id) % rest === 0) moveFigure(view, city, figure, view.time - figure.tu);
    else countMon(view, figure);
  }
  poseThieves(view);
  const { worldBoss } = city;
  if (!worldBoss.active || worldBoss.shield <= 0) view.marks.wbShield.visible = false;
  drawRings(view);
}
