import { hexMix } from '../../art/models/kit';
import { GATE_GOLD, GATE_TEAL } from '../../city/gates/cubegate';
import { CUBE_TIER_FLOORS, CUBE_WARD_MAX } from '../../game/cube/record';
import { castleRow, isKept, ringWalk, SHAPE, stairClearance } from './blueprint';
import { torchAt } from './defence';
import { focSpot } from './favour';
import { hangBanners, raiseFlag, tierColor } from './flags';
import { CUBE_SIZE, cubeHash, shade } from './kit';
import { Layer } from './layer';
import type { CubeRealmView, TowerView, Xz } from './types';

/** What stands around the towers and tells how they fare. It is laid out anew only when some of it has changed. */

const POST = 0x5a4030;
const STONE = 0x8a8f96;
/** By level of the torch ring. */
const TORCHES = [0, 4, 8, 12] as const;
const OBELISK = { far: 10.6, block: 0.74, most: 14 } as const;
const RIFT_FAR = 105.5;
const STAR_FLOOR = CUBE_TIER_FLOORS[4];
/** In the order in which their lamps are lit. */
const CORNERS: readonly Xz[] = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
];

interface Layers {
  readonly base: Layer;
  readonly solid: Layer;
  readonly glow: Layer;
  readonly halo: Layer;
}

/** A weak base shows in its stones: they sink, tilt and darken. */
function layFoundation({ id, x, z, bq, bd }: TowerView, { base }: Layers): void {
  const strength = Math.max(0, bq) / 20;
  const sound = hexMix(0x7a3e30, 0xc9c1ad, strength);
  for (const [j, [cx, cz]] of ringWalk(bd.d.w + 2).entries()) {
    const broken = cubeHash(id * 31 + j, 7) > strength + 0.12;
    const [px, pz] = [x + cx * CUBE_SIZE, z + cz * CUBE_SIZE];
    const turn = broken ? (cubeHash(j, id) - 0.5) * 0.5 : 0;
    const roll = broken ? (cubeHash(id, j) - 0.5) * 0.5 : 0;
    const color = broken ? shade(sound, 0.62) : sound;
    base.box(px, broken ? 0.15 : 0.25, pz, [CUBE_SIZE, CUBE_SIZE, CUBE_SIZE], color, turn, roll);
  }
}

/** Two torches stand before the tower, and a ring of them around it once the team has built one. */
function lightTorches(view: CubeRealmView, tv: TowerView, { solid, glow, halo }: Layers): void {
  const { x, z, a, bd, dLv } = tv;
  const [cos, sin] = [Math.cos(a), Math.sin(a)];
  const far = ((bd.d.w + 2) / 2) * CUBE_SIZE + 0.9;
  for (const s of [-1.2, 1.2]) {
    const [px, pz] = [x + cos * far - sin * s, z + sin * far + cos * s];
    solid.box(px, 0.6, pz, [0.16, 1.2, 0.16], POST, -a);
    glow.box(px, 1.32, pz, [0.28, 0.28, 0.28], 0xffb347, -a);
    halo.box(px, view.heightAt(px, pz) + 0.07, pz, [3.4, 1, 3.4], 0xffb347);
  }
  const level = Math.max(0, dLv[1]);
  const count = TORCHES[level] ?? 0;
  const best = level === 3;
  for (let i = 0; i < count; i++) {
    const [px, pz] = torchAt(tv, i, count);
    const ground = view.heightAt(px, pz);
    solid.box(px, ground + 0.65, pz, [0.14, 1.3, 0.14], POST, -a);
    glow.box(px, ground + 1.42, pz, [0.24, 0.26, 0.24], best ? 0xffd060 : 0xff9a3a, -a);
    if (!view.lo) halo.box(px, ground + 0.07, pz, [3.2, 1, 3.2], best ? 0xffd070 : 0xffa848);
  }
}

/** The city's Foundation Stone lights a corner lamp for each of its levels, and gilds them all at the last. */
function lightCorners({ x, z, bd }: TowerView, ward: number, { solid, glow }: Layers): void {
  const far = ((bd.d.w + 1) / 2) * CUBE_SIZE;
  for (const [n, [sx, sz]] of CORNERS.entries()) {
    const turn = Math.atan2(sx, sz);
    const color = ward >= CUBE_WARD_MAX ? GATE_GOLD : n < ward ? GATE_TEAL : 0x30363e;
    solid.box(x + sx * far, 0.82, z + sz * far, [0.34, 0.64, 0.34], STONE, turn);
    const out = far + 0.12;
    glow.box(x + sx * out, 0.92, z + sz * out, [0.2, 0.3, 0.2], color, turn);
  }
}

/** Lamps on the corner posts of the Star Floor. */
function lightStarFloor({ x, z, fl, bd }: TowerView, { glow }: Layers): void {
  if (fl <= STAR_FLOOR) return;
  const { sh, w, perim } = bd.d;
  const kept = sh === SHAPE.spiral ? stairClearance(STAR_FLOOR, perim).above : null;
  const m = sh === SHAPE.spiral ? 2 : ((sh === SHAPE.castle ? castleRow(STAR_FLOOR).w : w) + 1) / 2;
  for (const [sx, sz] of CORNERS) {
    if (kept && isKept(kept, sx * m, sz * m)) continue;
    const [px, pz] = [x + sx * m * CUBE_SIZE, z + sz * m * CUBE_SIZE];
    glow.box(px, (STAR_FLOOR + 2) * CUBE_SIZE + 0.14, pz, [0.26, 0.28, 0.26], 0xfff0a0);
  }
}

/** Keeps obelisks off the path and out of the throne's sight. */
function obeliskAngle(a: number): number {
  const east = Math.cos(a) >= 0;
  if (Math.sin(a) > 0.82) return a + (east ? -0.3 : 0.3);
  if (Math.sin(a) < -0.9) return a + (east ? 0.32 : -0.32);
  return a;
}

/** On the plaza each tower has an obelisk that grows with it; the highest carries a diamond. */
function raiseObelisk(view: CubeRealmView, tv: TowerView, top: number, stone: Layer, { solid, glow }: Layers): void {
  const angle = obeliskAngle(tv.a);
  const [x, z] = [Math.cos(angle) * OBELISK.far, Math.sin(angle) * OBELISK.far];
  const ground = view.heightAt(x, z);
  const floors = Math.max(0, tv.fl);
  const blocks = Math.min(OBELISK.most, 1 + Math.ceil(floors / 2));
  const { block } = OBELISK;
  stone.box(x, ground + 0.2, z, [1.3, 0.4, 1.3], STONE, -angle);
  for (let i = 0; i < blocks; i++) {
    const color = i % 2 ? shade(tv.col, 0.8) : tv.col;
    stone.box(x, ground + 0.4 + (i + 0.5) * block, z, [block, block, block], color, -angle);
  }
  const y = ground + 0.4 + blocks * block + 0.2;
  if (floors > 0 && floors === top) glow.box(x, y, z, [0.36, 0.36, 0.36], 0xffd84a, Math.PI / 4 - angle);
  else solid.box(x, y - 0.04, z, [0.3, 0.3, 0.3], tierColor(floors), -angle);
}

/** Where a tower's creatures come out of the ground. */
function openRift(view: CubeRealmView, { id, a }: TowerView, rifts: Layer): void {
  const [x, z] = [Math.cos(a) * RIFT_FAR, Math.sin(a) * RIFT_FAR];
  rifts.box(x, view.heightAt(x, z) + 0.09, z, [8, 1, 8], 0xffffff, 6 * cubeHash(id, 5));
}

export function layDeco(view: CubeRealmView): void {
  const stone = new Layer(view.oblMesh);
  const rifts = new Layer(view.riftMesh);
  const layers: Layers = {
    base: new Layer(view.baseMesh),
    solid: new Layer(view.flagMesh),
    glow: new Layer(view.lampMesh),
    halo: new Layer(view.haloMesh),
  };
  for (const [x, z, size, color] of view.haloFix) {
    layers.halo.box(x, view.heightAt(x, z) + 0.07, z, [size, 1, size], color);
  }
  const top = view.towers.reduce((most, { fl }) => Math.max(most, fl), 0);
  const ward = view.s.kup?.ward ?? 0;
  for (const tv of view.towers) {
    layFoundation(tv, layers);
    raiseFlag(tv, layers.solid, layers.glow);
    lightTorches(view, tv, layers);
    if (view.foc >= 0) {
      const [x, z] = focSpot(tv);
      layers.solid.box(x, 1.4, z, [0.12, 2.8, 0.12], POST, -tv.a);
    }
    lightCorners(tv, ward, layers);
    lightStarFloor(tv, layers);
    hangBanners(tv, layers.solid);
    raiseObelisk(view, tv, top, stone, layers);
    openRift(view, tv, rifts);
  }
  for (const layer of [...Object.values(layers), stone, rifts]) layer.done();
  view.decoDirty = false;
}
