/*
 * Turns the plan of a keep's town into geometry, in small portions, since the generators hand
 * control back between items. `buildStatic` gathers world, colours and mesh builders into a `Site`
 * that the adders share, and sends the plan's items through `addItems`, which comes back to itself
 * by way of `addSlab` for whatever stands on a slab. Stairs follow, then trees, court, fields and
 * gardens if there is ornament. The adders write into the shared builders, and these become meshes
 * at the very end, so whatever is to be seen must be added before `addSolid` runs.
 */
import { Mesh, type Object3D } from 'three';
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import {
  CRYSTAL_COLORS,
  KEEP_WORLD_THEMES,
  type KeepTheme,
  STALL_COLORS,
  WOOD_COLOR,
} from '../../core/tables/keepcolors';
import { keepTownFree } from '../skymap/townplan';
import type { TownBox, TownCrystal, TownDome, TownItem, TownSlab, TownTower, TownWall } from '../skymap/towntypes';
import { hash01, KeepMeshBuilder, ringOutline, scaleColour, toColour } from './meshbuilder';
import { courtPieces } from './piececourt';
import { hallPiece, stairHeadPiece, stairRailPiece } from './piecehall';
import { housePiece } from './piecehouse';
import { frameAt, KeepPieceBuilder, stoneMaterial, stoneOf } from './pieces';
import { barnPiece, crystalPiece, fieldPiece, gardenPiece, palacePiece, templePiece } from './piecetown';
import { treePiece } from './piecetree';
import { dockPiece, grown, OBELISK_TURN, obeliskPiece, towerPiece, wallPiece } from './piecewalls';
import { FRONT_STAIR, LOWER_TERRACE, TERRACE_STAIRS, UPPER_TERRACE } from './space';
import { besideStair, givesWay, towerRadius } from './spots';
import type { KeepWorld } from './world';

/** The keep's town as one solid mesh, with ornament where the device can bear it. */

const DARK = toColour([60, 46, 40]);

/**
 * What each adder needs, handed on unchanged down through the slabs. A missing `deco` means a
 * plain town, and the adders then choose fewer sides or simpler doors by it.
 */
interface Site {
  readonly world: KeepWorld;
  readonly T: KeepTheme;
  readonly solid: KeepMeshBuilder;
  readonly stone: Rgb;
  readonly top: Rgb;
  readonly pave: Rgb;
  readonly deco: KeepPieceBuilder | undefined;
  /** Where towers are built that can be taken out of the picture. */
  readonly apart?: Site;
}

/**
 * `pts` and `nrm` are flat lists of pairs that run side by side: the point at `i` has its normal
 * at `i`. Neighbouring stretches share a point and its normal, so their faces meet without a gap
 * at a bend.
 */
function addWall({ world, solid, stone, top, deco }: Site, wall: TownWall): void {
  const { pts, nrm, th, h, z } = wall;
  const high = z + h;
  // Is kept across the stretches, so that the battlements go on evenly around a bend instead of
  // starting anew at every point.
  let merlonAt = 0.6;
  for (let i = 0; i + 3 < pts.length; i += 2) {
    const [px, pz] = world.w(pts[i] as number, pts[i + 1] as number);
    const [qx, qz] = world.w(pts[i + 2] as number, pts[i + 3] as number);
    const [pnx, pnz, qnx, qnz] = nrm.slice(i, i + 4) as [number, number, number, number];
    const p = (out: number, y: number): Point3 => [px + out * pnx, y, pz + out * pnz];
    const q = (out: number, y: number): Point3 => [qx + out * qnx, y, qz + out * qnz];
    const half = th / 2;
    // Light falls on a face by where it looks; the sun does the rest.
    const face = (nx: number, nz: number): Rgb => scaleColour(stone, 0.94 - 0.12 * (0.62 * nx + 0.78 * nz));
    // The whole stretch takes its tone from the normal at its first point. A face that looks along
    // (0.62, 0.78) gets about 0.82 of the stone's colour, one that looks the other way about 1.06.
    const [outer, inner] = [face(pnx, pnz), face(-pnx, -pnz)];
    solid.quadV(p(half, z), p(half, high), q(half, high), q(half, z), scaleColour(outer, 0.74), outer);
    // Runs from q back to p, the reverse of the outer face, so that its corners turn the right way
    // when seen from within.
    solid.quadV(q(-half, z), q(-half, high), p(-half, high), p(-half, z), scaleColour(inner, 0.82), inner);
    solid.quadN(p(-half, high), q(-half, high), q(half, high), p(half, high), [0, 1, 0], top);
    const length = Math.hypot(qx - px, qz - pz);
    const [dx, dz] = [(qx - px) / length, (qz - pz) / length];
    for (; merlonAt < length; merlonAt += 2.4) {
      const t = merlonAt / length;
      // Half a metre in from the outer face: a merlon 0.9 deep then ends 0.05 short of that face
      // and doesn't lie in one plane with it.
      const [ax, , az] = p(half - 0.5, 0);
      const [bx, , bz] = q(half - 0.5, 0);
      solid.box(ax + (bx - ax) * t, az + (bz - az) * t, 1.25, 0.9, dx, dz, high, 1.1, stone, top);
    }
    // What is left over goes to the next stretch. With a length of 5, merlons stand at 0.6 and 3;
    // the next would be at 5.4 and so comes 0.4 into the following stretch.
    merlonAt -= length;
  }
  if (deco) wallPiece(deco, wall);
}

function addObelisk({ world, solid, stone, top, deco }: Site, tower: TownTower): void {
  const [x, z] = world.w(tower.x, tower.y);
  const { r, h, rh } = tower;
  solid.box(x, z, 1.6 * r, 1.6 * r, OBELISK_TURN, OBELISK_TURN, tower.z, h, stone, null, 0.2);
  solid.cone(x, z, 1.1 * r, tower.z + h, rh, top, 4);
  if (deco) obeliskPiece(deco, tower);
}

/**
 * An obelisk shares nothing with the round towers and is done first. Of the others, `cone` and
 * `spire` get a roof, and any other value leaves an open top with its merlons.
 */
function addTower(site: Site, tower: TownTower): void {
  const { world, T, solid, stone, top, deco } = site;
  if (tower.roof === 'obel') {
    addObelisk(site, tower);
    return;
  }
  const [x, z] = world.w(tower.x, tower.y);
  const { h, rh } = tower;
  // Comes from `towerRadius` and not straight from the plan; body, merlons, roof and ornament must
  // all use this same value to fit each other.
  const r = towerRadius(world, tower);
  const n = deco ? 14 : 10;
  const crown = tower.z + h;
  const outline = ringOutline(x, z, r, n);
  solid.masonry(() => solid.prism(outline, tower.z, crown, stone, top, false, tower.z < 1 ? 0.2 : 0.1));
  // Every second side gets a merlon, at its middle: hence the half added to `i`. That makes 7 on
  // 14 sides and 5 on 10.
  for (let i = 0; i < n; i += 2) {
    const a = ((i + 0.5) / n) * 2 * Math.PI;
    const [c, s] = [Math.cos(a), Math.sin(a)];
    // The middle of a side lies nearer than its corners, by the cosine of half a side's angle.
    // With r = 5 and 10 sides that is 4.76, and 0.4 less puts the merlon at 4.36, on the stone.
    const away = r * Math.cos(Math.PI / n) - 0.4;
    solid.box(x + away * c, z + away * s, 1.1, 0.8, -s, c, crown, 1, stone, top);
  }
  const tiles = toColour(T.roof);
  const stripe = deco ? 0.07 : 0;
  if (tower.roof === 'cone') solid.cone(x, z, 1.18 * r, crown + 0.6, rh, tiles, n, stripe);
  else if (tower.roof === 'spire') {
    // A drum narrower than the tower lifts the roof by 1.6, and the cone has to start at that same
    // height. Its tip ends 3.6 + `rh` above the crown.
    solid.cyl(x, z, 0.72 * r, crown, 1.6, stone, n, top);
    solid.cone(x, z, 0.86 * r, crown + 1.6, rh + 2, tiles, n, stripe);
  }
  if (deco) towerPiece(deco, tower, r, n);
}

function wallTone({ T, stone }: Site, { kind }: TownBox, x: number, z: number): Rgb {
  // The shade is reckoned from where the house stands, not drawn by chance, so neighbours differ a
  // little without a number stored for each.
  if (kind === 'house') return toColour(T.plaster, 0.96 + 0.06 * hash01(0.37 * x + z));
  if (kind === 'barn') return toColour(WOOD_COLOR, 1.25);
  return kind === 'stall' ? toColour(WOOD_COLOR, 1.1) : stone;
}

function roofTone({ T, top }: Site, { kind, roof }: TownBox): Rgb {
  // Must be asked first: -2 stands for the keep's own roof colour whatever the kind, and would be
  // no index into the lists below.
  if (roof === -2) return toColour(T.roof);
  if (kind === 'stall') return toColour(STALL_COLORS[roof % 3] as Rgb);
  // Numbers beyond the list begin again: with 5 colours, 7 gives the one at 2. Those below zero
  // take the colour of the stone tops.
  return roof >= 0 ? toColour(T.roofs[roof % T.roofs.length] as Rgb) : top;
}

/** All that a weak device shows of a house's ornament: a door and a window on both of its sides. */
function plainDoors({ world, solid }: Site, { x, y, w, d, ca, sa, z, h, kind }: TownBox): void {
  const at = frameAt(...world.w(x, y), ca, sa);
  const wide = kind === 'barn' ? 2.6 : 1;
  for (const side of [1, -1]) {
    // A little before the wall, for a panel in the very plane of the wall would flicker with it.
    const out = side * (d / 2 + 0.06);
    const [nx, nz] = [-sa * side, ca * side];
    solid.panel(...at(-0.18 * w, out), nx, nz, wide, z, z + 1.7, DARK);
    if (kind === 'house') solid.panel(...at(0.22 * w, out), nx, nz, 0.8, z + 0.45 * h, z + 0.75 * h, DARK);
  }
}

/**
 * Kinds drop out one after another: docks and stalls return before the common walls and roof, so
 * what is added below doesn't reach them.
 */
function addBox(site: Site, box: TownBox): void {
  const { world, solid, stone, pave, deco } = site;
  const { kind, w, d, ca, sa, z, h, rh } = box;
  // Gatehouses and stairs are built from the gates themselves.
  if (kind === 'gate' || kind === 'step') return;
  const [x, y] = world.w(box.x, box.y);
  if (kind === 'dock') {
    solid.box(x, y, w, d, ca, sa, z, h, scaleColour(stone, 0.92), pave);
    if (deco) dockPiece(deco, box);
    return;
  }
  const [walls, roof] = [wallTone(site, box, x, y), roofTone(site, box)];
  if (kind === 'stall') {
    // A stall starts at height 0, not at the `z` of its box, and its roof sits at `h` accordingly.
    solid.box(x, y, w, d, ca, sa, 0, h, walls, null);
    solid.gable(x, y, w, d, ca, sa, h, 0.5, roof, roof, 0.2);
    return;
  }
  // With a gable above, the body gets no colour for a top, since the roof covers it; a flat house
  // shows its roof colour there.
  solid.box(x, y, w, d, ca, sa, z, h, walls, rh > 0 ? null : roof);
  if (rh > 0) solid.gable(x, y, w, d, ca, sa, z + h, rh, roof, walls);
  if (!deco) {
    if (kind === 'house' || kind === 'barn') plainDoors(site, box);
    return;
  }
  if (kind === 'house') housePiece(deco, box, roof);
  else if (kind === 'barn') barnPiece(deco, box);
  else palacePiece(deco, box);
}

/** Whether a stair arrives there, so that no battlements stand in its way. */
function stairGap({ gates }: KeepWorld, lane: (a: number) => number, y: number): boolean {
  // Height tells which stairs count: at the upper terrace the front one, at the lower one those of
  // all gates. Half a metre of play absorbs rounding; at any other height nothing is left out.
  if (Math.abs(y - UPPER_TERRACE.z) < 0.5) return lane(FRONT_STAIR.a) < 4.4;
  return Math.abs(y - LOWER_TERRACE.z) < 0.5 && gates.some(({ a }) => lane(a) < 5.9);
}

function addHall({ world, T, solid, deco }: Site, slab: TownSlab, pts: readonly number[]): void {
  const { z, h } = slab;
  const [mx, mz] = world.w(world.P.stone.x, world.P.stone.y);
  // The farthest corner from the middle decides, so that the roof, 2% wider still, reaches over
  // all of them even if the outline isn't regular.
  let r = 0;
  for (let i = 0; i < pts.length; i += 2) {
    r = Math.max(r, Math.hypot((pts[i] as number) - mx, (pts[i + 1] as number) - mz));
  }
  const plaster = toColour(T.plaster);
  const trim = toColour(T.trim);
  solid.prism(pts, z, z + h, plaster, null);
  solid.prism(grown(pts, 0.06), z + h, z + h + 0.8, trim, trim);
  solid.cone(mx, mz, 1.02 * r, z + h + 0.8, 0.75 * h, toColour(T.roof), 8, deco ? 0.06 : 0);
  if (deco) {
    hallPiece(deco, slab, pts, r);
    return;
  }
  // The remainder by `n` joins the last corner to the first, so the closing side gets its door or
  // window too.
  for (let i = 0, n = pts.length; i < n; i += 2) {
    const px = ((pts[i] as number) + (pts[(i + 2) % n] as number)) / 2;
    const pz = ((pts[i + 1] as number) + (pts[(i + 3) % n] as number)) / 2;
    const away = Math.hypot(px - mx, pz - mz);
    const [nx, nz] = [(px - mx) / away, (pz - mz) / away];
    // Sides that look toward +z within about 26 degrees get the door, the rest a window. The dark
    // panel is 0.8 narrower and 0.1 further out than the trim, which leaves a frame of 0.4 at
    // either side.
    if (nz > 0.9) {
      solid.panel(px + 0.2 * nx, pz + 0.2 * nz, nx, nz, 4.2, z, z + 5.6, trim, 1.6);
      solid.panel(px + 0.3 * nx, pz + 0.3 * nz, nx, nz, 3.4, z, z + 5.2, DARK, 1.3);
    } else solid.box(px, pz, 1.6, 0.2, -nz, nx, z + 0.35 * h, 0.4 * h, DARK, DARK);
  }
}

function* addSlab(site: Site, slab: TownSlab): Generator<void> {
  const { world, solid, stone, top, pave } = site;
  const { K } = world;
  // Slab outlines come in the map's coordinates; even places hold x and odd ones y, and each loses
  // its part of the keep's centre `K`.
  const pts = slab.pts.map((v, i) => v - (i % 2 ? K.y : K.x));
  if (slab.top === 'hall') {
    addHall(site, slab, pts);
    return;
  }
  const high = slab.z + slab.h;
  solid.masonry(() => solid.prism(pts, slab.z, high, stone, scaleColour(pave, 1.02)));
  for (let i = 0, n = pts.length; slab.cren && i < n; i += 2) {
    const [ax, az] = [pts[i] as number, pts[i + 1] as number];
    const [dx, dz] = [(pts[(i + 2) % n] as number) - ax, (pts[(i + 3) % n] as number) - az];
    const length = Math.hypot(dx, dz);
    // Here the count starts anew on each side, unlike on walls: a side of 6 has merlons at 1.2 and
    // 3.8.
    for (let u = 1.2; u < length; u += 2.6) {
      const [x, z] = [ax + (dx * u) / length, az + (dz * u) / length];
      if (stairGap(world, (a) => world.lane(x, z, a), high)) continue;
      solid.box(x, z, 1.1, 0.7, dx / length, dz / length, high, 0.9, stone, top);
    }
  }
  yield* addItems(site, slab.kids);
}

function addDome({ world, T, solid, deco }: Site, dome: TownDome): void {
  const [x, z] = world.w(dome.x, dome.y);
  solid.cyl(x, z, dome.r, dome.z, dome.h, toColour(T.plaster));
  solid.dome(x, z, 1.05 * dome.r, dome.z + dome.h, toColour(T.dome));
  if (deco) templePiece(deco, dome);
}

function addCrystal({ world, solid, deco }: Site, crystal: TownCrystal): void {
  const [x, z] = world.w(crystal.x, crystal.y);
  const { r, h, c, glow } = crystal;
  const tone = toColour(CRYSTAL_COLORS[c] as Rgb, glow ? 1.15 : 1);
  // Shaft and point share the height, 0.78 and 0.22 of it: a crystal of 10 has its point from 7.8
  // upward.
  solid.cyl(x, z, r, crystal.z, 0.78 * h, tone, 6);
  solid.cone(x, z, r, crystal.z + 0.78 * h, 0.22 * h, scaleColour(tone, 1.1), 6);
  if (deco && glow) crystalPiece(deco, crystal, toColour(CRYSTAL_COLORS[c] as Rgb));
}

function* addItems(site: Site, items: readonly TownItem[]): Generator<void> {
  for (const item of items) {
    // Stands before the test below, so an item that gives way costs a turn as well.
    yield;
    if (givesWay(site.world, item)) continue;
    if (item.t === 'wall') site.solid.masonry(() => addWall(site, item));
    else if (item.t === 'tower') addTower((besideStair(site.world, item) && site.apart) || site, item);
    else if (item.t === 'box') addBox(site, item);
    else if (item.t === 'slab') yield* addSlab(site, item);
    else if (item.t === 'dome') addDome(site, item);
    else addCrystal(site, item);
  }
}

/** One flight, from one ring to another: every step reaches to its end. */
function addFlight(
  site: Site,
  [f0, f1]: readonly [number, number],
  a: number,
  width: number,
  y: number,
  rise: number,
): void {
  const { world, solid, stone, pave, deco } = site;
  const [from, to] = [world.ring(f0, a), world.ring(f1, a)];
  const run = Math.hypot(to[0] - from[0], to[1] - from[1]);
  const [dx, dz] = [(to[0] - from[0]) / run, (to[1] - from[1]) / run];
  const at = frameAt(...from, dx, dz);
  const steps = Math.round(rise);
  for (let t = 0; t < steps; t++) {
    // Each step is a block reaching to the upper end, and the 0.05 lets it stick out at the front.
    // For a rise of 7 over a run of 14, the first is 14.05 long and 1 high, the last 2.05 long and
    // 7 high.
    const length = (1 - t / steps) * run + 0.05;
    const high = (rise * (t + 1)) / steps;
    solid.box(
      ...at(run - length / 2, 0),
      length,
      width,
      dx,
      dz,
      y,
      high,
      scaleColour(stone, 0.95),
      scaleColour(pave, 0.97),
    );
  }
  if (deco) stairRailPiece(deco, from, to, width, y, rise);
}

function addStairs(site: Site): void {
  const { f0, f1, hw } = TERRACE_STAIRS;
  // `hw` is half a width, hence the doubling. These flights start at 0 and end where the front
  // stair begins, at the height of the lower terrace.
  for (const { a } of site.world.gates) addFlight(site, [f0, f1], a, 2 * hw, 0, LOWER_TERRACE.z);
  const rise = UPPER_TERRACE.z - LOWER_TERRACE.z;
  addFlight(site, [LOWER_TERRACE.f, UPPER_TERRACE.f], FRONT_STAIR.a, 2 * FRONT_STAIR.hw, LOWER_TERRACE.z, rise);
  if (site.deco) stairHeadPiece(site.deco);
}

function* addTrees({ world, deco }: Site): Generator<void> {
  const { R, K, k } = world;
  for (let x0 = -R; x0 <= R; x0 += 7.5) {
    yield;
    for (let z0 = -R; z0 <= R; z0 += 7.5) {
      // Shifts a tree by up to 2.5 either way from its place in a grid of 7.5, which breaks the
      // rows yet keeps neighbours in a row at least 2.5 apart.
      const x = x0 + 5 * (hash01(0.31 * x0 + 1.7 * z0) - 0.5);
      const z = z0 + 5 * (hash01(2.3 * x0 - 0.7 * z0) - 0.5);
      // Thins them out first, then asks the plan, which wants map coordinates: hence `K` is added
      // back.
      if (hash01(0.13 * x + 0.29 * z) < 0.45 || !keepTownFree(k, x + K.x, z + K.y)) continue;
      // Where squads fight none stands before them.
      if (deco && !world.near(x, z)) treePiece(deco, x, z, 2.6 + 2.2 * hash01(x + 3 * z));
    }
  }
}

function* addSolid(root: Object3D, solid: KeepMeshBuilder): Generator<void> {
  const mesh = new Mesh(yield* solid.raise(), stoneMaterial());
  mesh.castShadow = mesh.receiveShadow = true;
  // The mesh stays at its parent's origin. Whoever moves it later has to call `updateMatrix`
  // himself.
  mesh.matrixAutoUpdate = false;
  root.add(mesh);
}

/** Builds all that stands still; answers who adds the ornament, unless the device shall be spared. */
export function* buildStatic(world: KeepWorld, low: boolean): Generator<void, KeepPieceBuilder | undefined> {
  const T = KEEP_WORLD_THEMES[world.k];
  const solid = new KeepMeshBuilder();
  const deco = low ? undefined : new KeepPieceBuilder(world, T, solid);
  const plain = { world, T, stone: stoneOf(T), top: toColour(T.top), pave: toColour(T.pave) };
  const towers = new KeepMeshBuilder();
  // Has no `apart` of its own, and its ornament goes into the towers' builder, so that it vanishes
  // together with them.
  const apart: Site = { ...plain, solid: towers, deco: deco && new KeepPieceBuilder(world, T, towers) };
  const site: Site = { ...plain, solid, deco, apart };
  yield* addItems(site, world.P.items);
  addStairs(site);
  if (deco) {
    yield* addTrees(site);
    yield* courtPieces(deco);
    for (const piece of world.P.ground) {
      yield;
      if (piece.g === 'field') fieldPiece(deco, piece);
      else if (piece.g === 'garden') gardenPiece(deco, piece);
    }
  }
  yield;
  yield* addSolid(world.root, solid);
  // Without a tower beside a stair there is nothing to raise, and no empty mesh is hung up.
  if (!towers.empty) yield* addSolid(world.stairTowers, towers);
  return deco;
}
