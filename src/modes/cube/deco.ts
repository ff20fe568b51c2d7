import { hexMix, RIGHT_ANGLE, type Spot } from '../../art/models/kit';
import { GATE_GOLD, GATE_TEAL } from '../../city/gates/cubegate';
import { CUBE_TIER_FLOORS, CUBE_WARD_MAX } from '../../game/cube/record';
import { castleRow, isKept, ringWalk, SHAPE, stairClearance } from './blueprint';
import { shaded } from './chunks';
import { TORCHES, torchAt } from './defence';
import { pennantSpot } from './favour';
import { hangBanners, raiseFlag, tierColor } from './flags';
import { SHADOW_SLANT } from './growth';
import { CUBE_SIZE, cubeHash, shade } from './kit';
import { Layer } from './layer';
import { RING_COLOR } from './terrain';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';
import { lightWindows } from './windows';

/** What stands around the towers and tells how they fare. It is laid out anew only when some of it has changed. */

const POST = 0x5a4030;
const STONE = 0x8a8f96;
/** Metres that a painted shadow reaches at most. */
const SHADOW_LONG = 8;
const OBELISK = { far: 10.6, block: 0.74, most: 14 } as const;
const RIFT_FAR = 105.5;
/** Halos of the glow around a tower. */
export const SHINE_HALOS = 7;
/** They lie on one another in the air. */
const SHINE = { air: 0xc88a40, ground: 0xffc070 } as const;
const STAR_FLOOR = CUBE_TIER_FLOORS[4];
/** In the order in which their lamps are lit. */
const CORNERS: readonly Spot[] = [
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
function layFoundation({ id, x, z, baseStep, cubes }: TowerView, { base }: Layers): void {
  const strength = Math.max(0, baseStep) / 20;
  const sound = hexMix(0x7a3e30, 0xc9c1ad, strength);
  for (const [j, [cx, cz]] of ringWalk(cubes.blueprint.width + 2).entries()) {
    const broken = cubeHash(id * 31 + j, 7) > strength + 0.12;
    const [px, pz] = [x + cx * CUBE_SIZE, z + cz * CUBE_SIZE];
    const turn = broken ? (cubeHash(j, id) - 0.5) * 0.5 : 0;
    const roll = broken ? (cubeHash(id, j) - 0.5) * 0.5 : 0;
    const color = broken ? shade(sound, 0.62) : sound;
    base.box(px, broken ? 0.15 : 0.25, pz, [CUBE_SIZE, CUBE_SIZE, CUBE_SIZE], color, turn, roll);
  }
}

/** On the ring, of what is too large to be seen without its shadow. */
function paintShadow({ x, z, floors, cubes }: TowerView, { base }: Layers): void {
  const long = Math.min(SHADOW_LONG, SHADOW_SLANT * floors * CUBE_SIZE);
  if (long <= 0) return;
  const wide = (cubes.blueprint.width + 1) * CUBE_SIZE;
  base.box(x - (wide + long) / 2, 0, z, [long, 0.06, wide], shaded(RING_COLOR));
}

/** Two torches stand before the tower, and a ring of them around it once the team has built one. */
function lightTorches(view: CubeRealmView, tower: TowerView, { solid, glow, halo }: Layers): void {
  const { x, z, bearing, cubes, defences } = tower;
  const [cos, sin] = [Math.cos(bearing), Math.sin(bearing)];
  const far = ((cubes.blueprint.width + 2) / 2) * CUBE_SIZE + 0.9;
  for (const s of [-1.2, 1.2]) {
    const [px, pz] = [x + cos * far - sin * s, z + sin * far + cos * s];
    solid.box(px, 0.6, pz, [0.16, 1.2, 0.16], POST, -bearing);
    glow.box(px, 1.32, pz, [0.28, 0.28, 0.28], 0xffb347, -bearing);
    halo.box(px, view.heightAt(px, pz) + 0.07, pz, [5.6, 1, 5.6], 0xff9226);
  }
  const level = Math.max(0, defences[1]);
  const count = TORCHES[level] ?? 0;
  const best = level === 3;
  for (let i = 0; i < count; i++) {
    const [px, pz] = torchAt(tower, i, count);
    const ground = view.heightAt(px, pz);
    solid.box(px, ground + 0.65, pz, [0.14, 1.3, 0.14], POST, -bearing);
    glow.box(px, ground + 1.42, pz, [0.24, 0.26, 0.24], best ? 0xffd060 : 0xff9a3a, -bearing);
    if (!view.low) halo.box(px, ground + 0.07, pz, [5.2, 1, 5.2], best ? 0xffa83a : 0xff8a22);
  }
}

/** A warm glow around a tower, which shows it from afar: upright halos that cross in its middle, and one on the ground. */
function shineAround(view: CubeRealmView, { x, z, floors, bearing }: TowerView, { halo }: Layers): void {
  if (floors <= 0) return;
  const high = floors * CUBE_SIZE;
  const wide = 6 + 1.3 * high;
  for (let i = 1; i < SHINE_HALOS; i++) {
    const turn = bearing + (i / (SHINE_HALOS - 1)) * 2 * Math.PI;
    halo.box(x, high / 2, z, [wide, 1, 2 * high], SHINE.air, turn, RIGHT_ANGLE);
  }
  halo.box(x, view.heightAt(x, z) + 0.08, z, [wide, 1, wide], SHINE.ground);
}

/** The city's Foundation Stone lights a corner lamp for each of its levels, and gilds them all at the last. */
function lightCorners({ x, z, cubes }: TowerView, ward: number, { solid, glow }: Layers): void {
  const far = ((cubes.blueprint.width + 1) / 2) * CUBE_SIZE;
  for (const [n, [sx, sz]] of CORNERS.entries()) {
    const turn = Math.atan2(sx, sz);
    const color = ward >= CUBE_WARD_MAX ? GATE_GOLD : n < ward ? GATE_TEAL : 0x30363e;
    solid.box(x + sx * far, 0.82, z + sz * far, [0.34, 0.64, 0.34], STONE, turn);
    const out = far + 0.12;
    glow.box(x + sx * out, 0.92, z + sz * out, [0.2, 0.3, 0.2], color, turn);
  }
}

/** Lamps on the corner posts of the Star Floor. */
function lightStarFloor({ x, z, floors, cubes }: TowerView, { glow }: Layers): void {
  if (floors <= STAR_FLOOR) return;
  const { shape, width, path } = cubes.blueprint;
  const kept = shape === SHAPE.spiral ? stairClearance(STAR_FLOOR, path).above : null;
  const m = shape === SHAPE.spiral ? 2 : ((shape === SHAPE.castle ? castleRow(STAR_FLOOR).width : width) + 1) / 2;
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
function raiseObelisk(view: CubeRealmView, tower: TowerView, top: number, stone: Layer, { solid, glow }: Layers): void {
  const angle = obeliskAngle(tower.bearing);
  const [x, z] = [Math.cos(angle) * OBELISK.far, Math.sin(angle) * OBELISK.far];
  const ground = view.heightAt(x, z);
  const floors = Math.max(0, tower.floors);
  const blocks = Math.min(OBELISK.most, 1 + Math.ceil(floors / 2));
  const { block } = OBELISK;
  stone.box(x, ground + 0.2, z, [1.3, 0.4, 1.3], STONE, -angle);
  for (let i = 0; i < blocks; i++) {
    const color = i % 2 ? shade(tower.color, 0.8) : tower.color;
    stone.box(x, ground + 0.4 + (i + 0.5) * block, z, [block, block, block], color, -angle);
  }
  const y = ground + 0.4 + blocks * block + 0.2;
  if (floors > 0 && floors === top) glow.box(x, y, z, [0.36, 0.36, 0.36], 0xffd84a, Math.PI / 4 - angle);
  else solid.box(x, y - 0.04, z, [0.3, 0.3, 0.3], tierColor(floors), -angle);
}

/** Where a tower's creatures come out of the ground. */
function openRift(view: CubeRealmView, { id, bearing }: TowerView, rifts: Layer): void {
  const [x, z] = [Math.cos(bearing) * RIFT_FAR, Math.sin(bearing) * RIFT_FAR];
  rifts.box(x, view.heightAt(x, z) + 0.09, z, [8, 1, 8], 0xffffff, 6 * cubeHash(id, 5));
}

export function layDeco(view: CubeRealmView): void {
  const stone = new Layer(view.site.obelisks);
  const rifts = new Layer(view.night.rifts);
  const windows = new Layer(view.site.windows);
  const layers: Layers = {
    base: new Layer(view.site.foundations),
    solid: new Layer(view.site.flags),
    glow: new Layer(view.site.lamps),
    halo: new Layer(view.light.halos),
  };
  for (const [x, z, size, color] of view.light.fixedHalos) {
    layers.halo.box(x, view.heightAt(x, z) + 0.07, z, [size, 1, size], color);
  }
  const top = view.towers.reduce((most, { floors }) => Math.max(most, floors), 0);
  const ward = view.city.kup?.ward ?? 0;
  for (const tower of view.towers) {
    layFoundation(tower, layers);
    if (!view.shadows) paintShadow(tower, layers);
    raiseFlag(tower, layers.solid, layers.glow);
    lightTorches(view, tower, layers);
    shineAround(view, tower, layers);
    if (view.favour.job >= 0) {
      const [x, z] = pennantSpot(tower);
      layers.solid.box(x, 1.4, z, [0.12, 2.8, 0.12], POST, -tower.bearing);
    }
    lightCorners(tower, ward, layers);
    lightStarFloor(tower, layers);
    lightWindows(tower, windows);
    hangBanners(tower, layers.solid);
    raiseObelisk(view, tower, top, stone, layers);
    openRift(view, tower, rifts);
  }
  for (const layer of [...Object.values(layers), stone, rifts, windows]) layer.done();
  view.site.decoStale = false;
}
