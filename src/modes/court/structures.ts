import { type BufferGeometry, Group, InstancedMesh, Matrix4, Mesh, MeshBasicMaterial } from 'three';
import { hasPlinth, plinthParts } from '../../art/models/courtpieces';
import { DETAIL_MAT } from '../../art/models/detail';
import { boxPrim, coloredMesh, cylinderPrim, joinParts, placeParts, spherePrim } from '../../art/models/kit';
import { fmtNum } from '../../core/i18n';
import { clamp } from '../../core/math';
import { isTrap } from '../../core/tables/courtgrid';
import type { CourtBuilding, CourtState } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { GROUND_Y } from './engines/sectionview';
import { worldOf } from './engines/wallplan';
import { NUMBER_GAP } from './fxkit';
import { landHeight } from './land/relief';
import type { CourtScene } from './scene';

/** The structures of a court as they stand, take blows, burn and fall. Walls and gates are the wall works' own. */

export interface StructureView {
  readonly root: Group;
  readonly mesh: Mesh;
  /** What shines of the City Stone and of a vein, each in a light of its own. */
  readonly glow: Mesh<BufferGeometry, MeshBasicMaterial> | null;
  /** It lies in ruins. */
  dead: boolean;
  flag: Mesh | null;
  top: number;
  /** Seconds for which it flashes. */
  hit: number;
  /** How strongly it shakes from blows, and recoils from its own shots. */
  wob: number;
  rec: number;
  /** Seconds until the next puff of smoke, and for which its ruin smoulders. */
  puff: number;
  ash: number;
  hp: number;
  /** Damage that no number has shown yet, and seconds until one may. */
  dmg: number;
  dmgT: number;
}

const { PI, sin, max, min } = Math;
const PUFFS = touch ? 2 : 3;
const ASH_GAP = touch ? 1.1 : 0.6;
const ASH_S = 9;
const CHARRED = 0x3e3834;
const SMOKE = 0x7a7068;
const ASH = 0x6a625a;
const EMBER = 0xff8a2a;
const STONE_BAR = 0xffc040;
const HOUSE_BAR = 0xff6a50;

const RUINS = [0x7a6e60, 0x8d8272, 0x5e554a, 0x6a4a34] as const;

/** What is left of a building: a low mound under blocks that fell every way. */
function rubbleHeap(size: number): BufferGeometry {
  const r = 0.46 * size;
  const parts = [coloredMesh(cylinderPrim(0.55 * r, r, 0.16, 9), RUINS[0], { y: 0.08, m: DETAIL_MAT.SOIL })];
  for (let i = 0; i < 5 + 5 * size; i++) {
    const a = 2.399 * i;
    const away = r * Math.sqrt(((7 * i + 3) % 17) / 17);
    const block = 0.2 + 0.07 * (i % 4);
    const at = {
      x: away * Math.cos(a),
      z: away * Math.sin(a),
      y: 0.2 - (0.12 * away) / r,
      ry: a,
      rz: 0.35 * (i % 3),
      rx: 0.2,
    };
    const long = i % 4 === 3 ? 2.4 : 1.3;
    parts.push(coloredMesh(boxPrim(long * block, 0.8 * block, block), RUINS[i % 4] ?? RUINS[0], at));
  }
  return joinParts(parts);
}

export const bountyFlag = (): BufferGeometry =>
  joinParts([
    coloredMesh(cylinderPrim(0.035, 0.035, 1.6, 6), 0x5a4030, { y: 0.8 }),
    coloredMesh(boxPrim(0.55, 0.36, 0.03), 0xe8b020, { x: 0.29, y: 1.4 }),
    coloredMesh(spherePrim(0.07, 6, 4), 0xffe070, { y: 1.62 }),
  ]);

// Building

/** How far above the plain a thing stands, on its hill. */
const liftOf = ({ terr }: CourtState, { cx, cz }: CourtBuilding): number => landHeight(terr, cx, cz) - GROUND_Y;

export function buildStructure(scene: CourtScene, state: CourtState, b: CourtBuilding): StructureView {
  const { models, mat, cast } = scene;
  const pair = b.k === 'hq' || b.k === 'store' ? models.pairOf(b.k, b.lv, b.s) : null;
  const geometry = pair?.body ?? models.geoOf(b.k, b.lv, b.s);
  const root = new Group();
  const mesh = new Mesh(geometry, mat);
  const lift = liftOf(state, b);
  root.position.set(worldOf(b.cx), lift, worldOf(b.cz));
  mesh.position.y = GROUND_Y;
  // Traps lie flat.
  mesh.castShadow = cast && !isTrap(b.k);
  mesh.receiveShadow = cast;
  const glow = pair ? new Mesh(pair.glow, new MeshBasicMaterial({ vertexColors: true, toneMapped: false })) : null;
  if (glow) mesh.add(glow);
  root.add(mesh);
  root.visible = !isTrap(b.k) || scene.showTraps;
  scene.scene.add(root);
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  return {
    root,
    mesh,
    glow,
    dead: false,
    flag: null,
    top: GROUND_Y + lift + (geometry.boundingBox?.max.y ?? 1),
    hit: 0,
    wob: 0,
    rec: 0,
    puff: (b.id * 0.37) % 1,
    ash: 0,
    hp: b.hp,
    dmg: 0,
    dmgT: 0,
  };
}

/** All water of the moats in one draw; the piece that is being moved is left out. */
export function buildMoats(scene: CourtScene, state: CourtState): InstancedMesh | null {
  const water = state.b.filter(({ k, id }) => k === 'moat' && id !== scene.hidden);
  if (!water.length) return null;
  const mesh = new InstancedMesh(scene.models.geoOf('moat', 1, 1), scene.mat, water.length);
  const matrix = new Matrix4();
  water.forEach((b, i) => {
    mesh.setMatrixAt(i, matrix.makeTranslation(worldOf(b.cx), GROUND_Y + liftOf(state, b), worldOf(b.cz)));
  });
  mesh.receiveShadow = scene.cast;
  return mesh;
}

/** What all buildings stand on, in one draw. */
export function buildPlinths(scene: CourtScene, state: CourtState): Mesh | null {
  const parts = state.b
    .filter(({ k, id }) => hasPlinth(k) && id !== scene.hidden)
    .flatMap((b) =>
      placeParts(plinthParts(b.s, b.lv), { x: worldOf(b.cx), y: GROUND_Y + liftOf(state, b), z: worldOf(b.cz) }),
    );
  if (!parts.length) return null;
  const mesh = new Mesh(joinParts(parts), scene.mat);
  mesh.castShadow = mesh.receiveShadow = scene.cast;
  return mesh;
}

// The frame

export function structureFrame(scene: CourtScene, state: CourtState, b: CourtBuilding, dt: number): void {
  const view = scene.bv[b.id];
  if (!view) return;
  const { root, mesh } = view;
  if (isTrap(b.k)) {
    root.visible = !b.dead && (scene.showTraps || b.seen) && b.id !== scene.hidden;
    return;
  }
  if (b.dead && !view.dead) ruin(scene, b, view);
  if (!b.dead) root.visible = b.id !== scene.hidden;
  if (view.glow) view.glow.material.color.setScalar(max(0.05, glowOf(scene, state, b)));
  countDamage(scene, b, view, dt);
  smoulder(scene, b, view, dt);
  raiseFlag(scene, b, view);
  if (view.hit > 0) {
    view.hit -= dt;
    mesh.material = view.hit > 0 ? scene.flashMat : scene.mat;
  }
  if (view.dead) return;
  if (view.wob > 0 || view.rec > 0) sway(view, dt);
  if (b.mx > 0 && b.hp < b.mx) {
    const width = min(2.2, 0.6 + 0.35 * b.s);
    const color = b.k === 'hq' ? STONE_BAR : HOUSE_BAR;
    scene.bars.add(root.position.x, view.top + 0.35, root.position.z, width, b.hp / b.mx, color);
  }
}

function ruin(scene: CourtScene, b: CourtBuilding, view: StructureView): void {
  const { mesh, glow } = view;
  view.dead = true;
  view.ash = ASH_S;
  mesh.position.y = GROUND_Y;
  if (b.k === 'hq') {
    const { body, glow: light, top } = scene.models.pairOf('hq', b.lv, b.s, true);
    mesh.geometry = body;
    mesh.scale.setScalar(1);
    if (glow) glow.geometry = light;
    view.top = scene.tops[b.id] = GROUND_Y + view.root.position.y + top;
    return;
  }
  mesh.geometry = scene.models.once(`rubble:${b.s}`, () => rubbleHeap(b.s));
  mesh.scale.setScalar(1);
  if (glow) glow.visible = false;
}

/** How brightly the stone shines: by what is in it, and by what is left of it. */
function glowOf({ time, pulseT }: CourtScene, { fill }: CourtState, b: CourtBuilding): number {
  const left = b.mx > 0 ? max(0, b.hp) / b.mx : 1;
  if (b.k !== 'hq') return b.dead ? 0 : 0.5 + 0.5 * left;
  if (b.dead) return 0.18;
  const full = fill >= 0 ? fill : 0.5;
  return (0.35 + 0.75 * full) * (0.45 + 0.55 * left) + 0.08 * sin(2.2 * time) + 1.6 * pulseT;
}

/** Small losses gather into one number. */
function countDamage({ fx, units }: CourtScene, b: CourtBuilding, view: StructureView, dt: number): void {
  if (view.dead) return;
  const lost = view.hp - b.hp;
  view.hp = b.hp;
  if (lost > 0.5) {
    view.dmg += lost;
    view.wob = max(view.wob, 0.5);
  }
  view.dmgT -= dt;
  if (view.dmg < 1 || view.dmgT > 0) return;
  const { x, z } = view.root.position;
  if (!units.mayTell(x, z)) return;
  fx.text(x, view.top + 0.45, z, `−${fmtNum(Math.round(view.dmg))}`, 'dmg', 0.7, 1.1);
  view.dmg = 0;
  view.dmgT = NUMBER_GAP;
}

/** A ruin smokes for a while; what still stands smokes from half its health on, and burns at the last quarter. */
function smoulder({ fx }: CourtScene, b: CourtBuilding, view: StructureView, dt: number): void {
  const { x, z } = view.root.position;
  if (view.dead) {
    if (view.ash <= 0) return;
    view.ash -= dt;
    view.puff -= dt;
    if (view.puff > 0) return;
    view.puff = ASH_GAP;
    fx.plume(x, 0.3, z, 0.35 * b.s, ASH, PUFFS);
    return;
  }
  if (b.mx <= 0 || b.hp >= 0.5 * b.mx) return;
  view.puff -= dt;
  if (view.puff > 0) return;
  const burns = b.hp < 0.25 * b.mx;
  view.puff = (burns ? 0.45 : 0.8) * (touch ? 1.7 : 1);
  fx.plume(x, 0.7 * view.top, z, 0.3 * b.s, burns ? CHARRED : SMOKE, PUFFS);
  if (!burns) return;
  const aside = (): number => (Math.random() - 0.5) * b.s;
  fx.burst(x + aside(), z + aside(), EMBER, 3, 1.5, 0.11, view.top * (0.4 + 0.5 * Math.random()));
}

function raiseFlag(scene: CourtScene, b: CourtBuilding, view: StructureView): void {
  const up = b.flag && !b.dead;
  if (up === (view.flag !== null)) return;
  if (!up) {
    view.flag?.removeFromParent();
    view.flag = null;
    return;
  }
  view.flag = new Mesh(scene.flagGeo, scene.mat);
  view.flag.position.set(0.3 * b.s, view.top - view.root.position.y, -0.3 * b.s);
  view.flag.castShadow = scene.cast;
  view.root.add(view.flag);
}

function sway(view: StructureView, dt: number): void {
  view.wob = clamp(view.wob - 5 * dt, 0, 1);
  view.rec = clamp(view.rec - 6 * dt, 0, 1);
  const w = sin(3 * PI * view.wob) * view.wob;
  const r = sin(PI * view.rec) * view.rec;
  view.mesh.scale.set(1 + 0.05 * w, 1 - 0.07 * w - 0.05 * r, 1 + 0.05 * w);
  view.mesh.position.y = GROUND_Y - 0.04 * r;
}
