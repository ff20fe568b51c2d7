/*
 * Builds a gatehouse as three meshes: the stone frame, the door leaf and the rubble that replaces
 * it. `buildDoor` derives the half opening `c` once and passes it to the builders of all three,
 * which keeps their sizes matched. Frame and rubble are modelled in world coordinates, but the
 * leaf around its own centre, so that it can be moved. The leaf, its material and the rubble are
 * stored on the door for later use.
 */
import { Mesh, MeshLambertMaterial } from 'three';
import { KEEP_WORLD_THEMES, WOOD_COLOR } from '../../core/tables/keepcolors';
import { hash01, KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { gatePiece, jutOf } from './piecegate';
import { frameAt, type KeepPieceBuilder, stoneMaterial, stoneOf } from './pieces';
import { leafPiece } from './piecewalls';
import { DOOR_HEIGHT, type KeepDoor, type KeepGate } from './space';
import type { KeepWorld } from './world';

/** Gatehouses with their doors, and what is left of a door that was broken. */

const BAND = toColour([70, 66, 64]);
const THICK = 0.9;
const wood = toColour(WOOD_COLOR);

/** Piers, lintel and battlements; `c` is half of the opening. */
function frameOf(world: KeepWorld, gate: KeepGate, c: number, deco: KeepPieceBuilder | undefined): KeepMeshBuilder {
  const { x, z, nx, nz, tx, tz, hd, hl, hw, top } = gate;
  const T = KEEP_WORLD_THEMES[world.k];
  const [stone, cap] = [stoneOf(T), toColour(T.top)];
  const frame = new KeepMeshBuilder();
  // Outward is to the right of the wall's own direction.
  const at = frameAt(x, z, tx, tz);
  const put = (aside: number, out: number, w: number, d: number, y: number, h: number, foot = 0): void =>
    frame.box(...at(aside, -out), w, d, tx, tz, y, h, stone, cap, foot);
  // `c` is `hw` + 0.25, so this is what remains beside the opening. With `hl` 6 and `hw` 2.5, the
  // pier is 3.25 wide around 4.375, reaching from 2.75 to 6.
  const pier = hl - hw - 0.25;
  frame.masonry(() => {
    for (const side of [-1, 1]) put(side * (c + pier / 2), 0, pier, 2 * hd, 0, top, 0.2);
    put(0, 0, 2 * c, 2 * hd, DOOR_HEIGHT, top - DOOR_HEIGHT);
  });
  // The underside of the lintel, seen when passing through: it faces down and is darkened to look
  // shaded.
  const corners = [
    [-c, -hd],
    [c, -hd],
    [c, hd],
    [-c, hd],
  ].map(([u, v]) => at(u as number, v as number));
  const [p, q, r, s] = corners.map(([px, pz]) => [px, DOOR_HEIGHT, pz] as const);
  if (p && q && r && s) frame.quadN(p, q, r, s, [0, -1, 0], scaleColour(stone, 0.55));
  // Battlements 1.2 wide at steps of 2.4 along both faces; for `hl` 6 they stand at -5.2, -2.8,
  // -0.4, 2 and 4.4. On the outer face, those within the jut of the decorated gate are left out.
  for (let u = 0.8 - hl; u < hl; u += 2.4) {
    for (const side of [1, -1]) {
      if (deco && side > 0 && Math.abs(u) < jutOf(gate)) continue;
      put(u, side * (hd - 0.5), 1.2, 0.8, top, 1.1);
    }
  }
  if (deco) gatePiece(deco, gate, frame, c);
  else {
    const band = toColour(T.trim, 0.8);
    frame.box(x + (hd + 0.06) * nx, z + (hd + 0.06) * nz, 2 * c + 1, 0.12, tx, tz, 7, 1, band, band);
  }
  return frame;
}

function leafOf(c: number, deco: KeepPieceBuilder | undefined): KeepMeshBuilder {
  const leaf = new KeepMeshBuilder();
  // Slightly smaller than the opening, so the leaf does not touch the stone.
  const [width, height] = [2 * c - 0.2, DOOR_HEIGHT - 0.3];
  leaf.box(0, 0, width, THICK, 1, 0, -height / 2, height, wood, wood);
  const bands = [-0.3, 0.05, 0.32].map((share) => share * DOOR_HEIGHT);
  // Deeper than the wood by 0.05 on either side, so the bands stand out instead of flickering in
  // the same plane.
  for (const y of bands) leaf.box(0, 0, width + 0.04, THICK + 0.1, 1, 0, y, 0.35, BAND, BAND);
  if (deco) leafPiece(deco, leaf, width, height, THICK, bands);
  return leaf;
}

function rubbleOf(world: KeepWorld, gate: KeepGate, c: number): KeepMeshBuilder {
  const rubble = new KeepMeshBuilder();
  const { x, z, nx, nz, tx, tz, g, hd } = gate;
  const stone = toColour(KEEP_WORLD_THEMES[world.k].stone, 0.85);
  for (let n = 0; n < 9; n++) {
    // Hashing the piece and the gate gives a gate the same heap each time. Pieces are centred
    // within nine tenths of the opening's half width and depth.
    const u = (hash01(3.1 * n + g) - 0.5) * 1.8 * c;
    const v = (hash01(5.7 * n + g) - 0.5) * 1.8 * hd;
    const s = 0.5 + 0.9 * hash01(2.3 * n);
    const a = Math.atan2(tz, tx) + 2 * hash01(1.9 * n + g);
    const tone = n % 3 ? stone : scaleColour(wood, 0.8);
    rubble.box(x + u * tx + v * nx, z + u * tz + v * nz, 1.4 * s, s, Math.cos(a), Math.sin(a), 0, 0.6 * s, tone, tone);
  }
  return rubble;
}

export function buildDoor(world: KeepWorld, door: KeepDoor, deco: KeepPieceBuilder | undefined): void {
  const { G } = door;
  const c = G.hw + 0.25;
  const solid = stoneMaterial();
  const frame = new Mesh(frameOf(world, G, c, deco).build(), solid);
  frame.castShadow = frame.receiveShadow = true;
  frame.matrixAutoUpdate = false;
  // A material of its own for each door, so changing one leaf does not affect others.
  const mat = new MeshLambertMaterial({ vertexColors: true });
  const leaf = new Mesh(leafOf(c, deco).build(), mat);
  leaf.castShadow = true;
  // Sets the leaf 1.2 behind the outer face.
  const away = G.hd - 1.2;
  leaf.position.set(G.x + away * G.nx, DOOR_HEIGHT / 2, G.z + away * G.nz);
  // A blow tilts it inward, wherever it looks.
  leaf.rotation.order = 'YXZ';
  // Turns the leaf's own x axis along the wall: for a wall direction of (0, 1) the angle is -90
  // degrees.
  leaf.rotation.y = Math.atan2(-G.tz, G.tx);
  const rubble = new Mesh(rubbleOf(world, G, c).build(), solid);
  // Built in advance and hidden, so showing it later needs no new geometry.
  rubble.visible = false;
  rubble.receiveShadow = true;
  world.root.add(frame, leaf, rubble);
  Object.assign(door, { leaf, mat, rubble });
}
