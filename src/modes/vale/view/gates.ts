/*
 * Raises two towers and a portcullis at each way into and out of an arena, and moves the
 * portcullises as the run goes on. buildGates works from the layout: the towers go into the
 * batches, the portcullises are returned as plain shapes for hangGates to turn into meshes.
 * moveGates then slides those each frame between lo, sunk away, and 0, shut. The record's y is the
 * height that counts, and the mesh is set from it.
 */
import { type BufferGeometry, Color, type Group, Mesh, OctahedronGeometry } from 'three';
import { boxAt, coneAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, joinParts } from '../../../art/models/kit';
import { type PlainShape, plainShape, shapeFrom } from '../../../art/models/plainshape';
import { arenaEncounter } from '../../../game/vale/state';
import type { TitanLayout, TitanState } from '../../../game/vale/types';
import type { TitanLevel } from './level';
import { BIOME_LOOK, biomeIndex, GATE_STONE, GATE_TRIM } from './looks';
import type { Site } from './place';
import { type Parts, placeGeometry } from './props/parts';
import { sharedSolidMaterial } from './util';

/** The gates of the arenas: two towers, and a portcullis that comes out of the ground to shut the party in. */

export interface GateRecord {
  /** Its arena. */
  readonly a: number;
  /** Whether it leads out, onward along the Vale. */
  readonly out: boolean;
  readonly m: Mesh;
  y: number;
  shut: boolean;
  /** Its height when it has sunk away. */
  readonly lo: number;
}

/** One as it is built: its portcullis is yet to be hung. */
export interface GateShape extends Pick<GateRecord, 'a' | 'out' | 'lo'> {
  readonly x: number;
  readonly z: number;
  readonly heading: number;
  readonly portcullis: PlainShape;
}

const { STONE } = DETAIL_MAT;

/** Half the width of the road that meets an arena there. */
export function gateHalfWidth({ shapes, arenas }: TitanLayout, arena: number, exit: boolean): number {
  const { x = 0, z = 0 } = arenas[arena] ?? {};
  let half = 9;
  for (const shape of shapes) {
    if (shape.k !== 'cap') continue;
    // The way out is known by its gate number, the way in by a road whose far end lies on the
    // arena's centre. If several match the last one counts, and with none the width stays 9.
    if (exit ? shape.gate === arena : Math.hypot(shape.x2 - x, shape.z2 - z) <= 1e-6) half = shape.r;
  }
  return half;
}

interface Towers {
  readonly solid: BufferGeometry;
  readonly glow: BufferGeometry;
}

/** The road runs along z between them; a low gate is one that would hide the arena from the camera. */
function gateTowers(half: number, stone: number, trim: number, low: boolean): Towers {
  // The towers are 2.4 wide: for a half width of 9 they stand at 10.7 and their inner faces at
  // 9.5.
  const aside = half + 1.7;
  const height = low ? 2.6 : 10;
  const solid: Parts = [];
  const glow: Parts = [];
  for (const x of [-aside, aside]) {
    solid.push(
      boxAt(2.4, height, 2.6, stone, x, height / 2, 0, { m: STONE }),
      boxAt(3, 0.8, 3.2, trim, x, 0.4, 0, { m: STONE }),
      boxAt(2.9, 0.7, 3.1, trim, x, height + 0.2, 0, { m: STONE }),
      coneAt(1.1, 1.8, 4, trim, x, height + 1.4, 0, { ry: Math.PI / 4 }),
    );
    for (const z of [-1.32, 1.32]) glow.push(boxAt(0.25, low ? 1.6 : 6, 0.1, 0xffffff, x, low ? 1.4 : 5, z));
  }
  if (!low) {
    solid.push(boxAt(2 * aside + 2.4, 1.6, 2.4, stone, 0, 11, 0, { m: STONE }));
    for (let k = -3; k <= 3; k++) solid.push(boxAt(0.9, 0.9, 2.5, trim, (2 * aside * k) / 7, 12.2, 0, { m: STONE }));
    solid.push(coloredMesh(new OctahedronGeometry(0.9), trim, { y: 12.6, sy: 1.4 }));
  }
  return { solid: joinParts(solid), glow: joinParts(glow) };
}

function portcullisGeometry(half: number, height: number): BufferGeometry {
  // Each end reaches a little into its tower: 19.2 wide for a half width of 9, where the gap is
  // 19.
  const width = 2 * half + 1.2;
  const parts: Parts = [];
  for (let x = -width / 2 + 0.4; x <= width / 2 - 0.3; x += 1.05) {
    parts.push(
      boxAt(0.24, height, 0.24, 0x3a3a42, x, height / 2, 0),
      coneAt(0.2, 0.7, 4, 0x55555e, x, height + 0.3, 0),
    );
  }
  for (const y of height > 5 ? [1.4, 4.6, 7.8] : [0.8, height - 0.5]) {
    parts.push(boxAt(width, 0.28, 0.32, 0x2a2a30, 0, y, 0));
  }
  return joinParts(parts);
}

/**
 * Writes over the colours in place, so the white given to the strips in gateTowers never shows,
 * and the geometry passed in is the one returned.
 */
function tinted(geometry: BufferGeometry, color: number): BufferGeometry {
  const { r, g, b } = new Color(color);
  const colors = geometry.getAttribute('color');
  for (let i = 0; i < colors.count; i++) colors.setXYZ(i, r, g, b);
  return geometry;
}

/** The towers go into the level's batches, the portcullises stand on their own. */
export function buildGates({ level, batches }: Site): GateShape[] {
  return level.arenas.flatMap((arena, a) => {
    const biome = biomeIndex(arena.bi);
    const ways = a === level.arenas.length - 1 ? [false] : [false, true];
    return ways.map((out) => {
      const [x, z] = out ? [arena.outX, arena.outZ] : [arena.inX, arena.inZ];
      const half = gateHalfWidth(level, a, out);
      const heading = Math.atan2(x - arena.x, z - arena.z);
      // True for gates on the +z side of the arena's centre, within about 72 degrees of that axis.
      const low = Math.cos(heading) > 0.3;
      const height = low ? 2.4 : 9.2;
      const towers = gateTowers(half, GATE_STONE[biome], GATE_TRIM[biome], low);
      const band = batches.bandOf(z);
      batches.raw(band, 'solid', placeGeometry(towers.solid, { x, z, ry: heading }));
      batches.raw(band, 'glow', placeGeometry(tinted(towers.glow, BIOME_LOOK[biome].glow), { x, z, ry: heading }));
      // The extra 1.2 takes the spikes on top below ground too: a height of 9.2 gives lo -10.4.
      return { a, out, x, z, heading, lo: -(height + 1.2), portcullis: plainShape(portcullisGeometry(half, height)) };
    });
  });
}

/** All of them stand open. */
export function hangGates(shapes: readonly GateShape[], group: Group): GateRecord[] {
  return shapes.map(({ a, out, x, z, heading, lo, portcullis }) => {
    const m = new Mesh(shapeFrom(portcullis), sharedSolidMaterial());
    m.position.set(x, lo, z);
    m.rotation.y = heading;
    m.visible = false;
    group.add(m);
    return { a, out, m, y: lo, shut: false, lo };
  });
}

/**
 * A way out is shut while its encounter is in any state but 3, and also when no encounter is
 * found. A way in is shut only while run.seal names its arena.
 */
const isShut = (run: TitanState, { a, out }: GateRecord): boolean =>
  out ? run.encs[arenaEncounter(run, a)]?.st !== 3 : run.seal === a;

/**
 * A tall gate has 10.4 to travel, which takes 0.65 seconds to shut and about 2 to open.
 */
const SHUTTING = 16;
const OPENING = 5;
/** How far off one still feels it. */
const FELT = 60;

export function moveGates(
  level: Pick<TitanLevel, 'gates' | 'shake'>,
  run: TitanState,
  dt: number,
  heroX: number,
  heroZ: number,
): void {
  for (const gate of level.gates) {
    const { m, lo } = gate;
    const felt = Math.hypot(m.position.x - heroX, m.position.z - heroZ) < FELT;
    const shut = isShut(run, gate);
    // Compared before gate.shut is renewed, so a change jolts once. Math.max keeps a stronger
    // shake that is already going on.
    if (shut !== gate.shut && felt) level.shake = Math.max(level.shake, 0.25);
    gate.shut = shut;
    if (shut && gate.y < 0) {
      // Stopping at exactly 0 lets the next line see the landing, and only once, since the test
      // for y below 0 fails from then on.
      gate.y = Math.min(0, gate.y + SHUTTING * dt);
      if (gate.y === 0 && felt) level.shake = Math.max(level.shake, 0.6);
    } else if (!shut && gate.y > lo) gate.y = Math.max(lo, gate.y - OPENING * dt);
    m.position.y = gate.y;
    m.visible = gate.y > lo + 0.05;
  }
}
