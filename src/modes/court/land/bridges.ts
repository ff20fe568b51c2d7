/*
 * Builds the geometry of the bridges and their gates, and the glowing sheets inside the gates. One
 * bridge and one gate are modelled along the +x axis, then copied four times by a quarter turn
 * about the court's middle. The solid parts come back as a list for a larger shape, while the
 * sheets become a mesh of their own because they need a see-through material.
 */
import { type BufferGeometry, CircleGeometry, DoubleSide, Mesh, MeshBasicMaterial } from 'three';
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { joinParts, placeParts, RIGHT_ANGLE } from '../../../art/models/kit';
import { COURT_SIDE } from '../../../core/tables/courtgrid';
import { COBBLE, EARTH, STONE, TRIM } from '../engines/masonry';

/** Four bridges over the clouds, each with the gate of light through which attackers come. */

/** From the court's edge outward: where one begins, how long it is, half its width, and the rock at its end. */
export const BRIDGE = { out: 0.9, long: 13, wide: 1.7, head: 4.2 } as const;

const SLABS = 8;
const START = COURT_SIDE / 2 + BRIDGE.out;
/**
 * 13 + 4.2 - 0.4 puts the gate 16.8 beyond START, near the middle of the rock at the end.
 */
const GATE_X = START + BRIDGE.long + BRIDGE.head - 0.4;
const GATE = { apart: 2.2, high: 4.6 } as const;
const LIGHT = 0x9fe6ff;
const m = DETAIL_MAT.STONE;

/** Each side's turn about the court's middle. */
const SIDES = [0, 1, 2, 3].map((side) => side * RIGHT_ANGLE);

function bridge(): BufferGeometry[] {
  // The deck runs 1.2 past the nominal length at both ends, so it rests on the ground there: 15.4
  // in 8 slabs of 1.925.
  const long = (BRIDGE.long + 2.4) / SLABS;
  const parts: BufferGeometry[] = [];
  for (let i = 0; i < SLABS; i++) {
    const t = (i + 0.5) / SLABS;
    const x = START - 1.2 + (i + 0.5) * long;
    const y = 0.08 + 0.7 * Math.sin(Math.PI * t);
    // The tilt follows the slope of the arc above: rising at the court, level in the middle,
    // falling at the gate. Change the height and this must change with it.
    const rz = 0.17 * Math.cos(Math.PI * t);
    parts.push(boxAt(long + 0.08, 0.4, 2 * BRIDGE.wide, i % 2 ? COBBLE : EARTH, x, y - 0.2, 0, { rz, m }));
    for (const z of [-BRIDGE.wide, BRIDGE.wide]) {
      parts.push(boxAt(long + 0.06, 0.55, 0.34, STONE, x, y + 0.2, z, { rz, m }));
      if (i % 2) parts.push(boxAt(0.5, 0.95, 0.5, TRIM, x, y + 0.35, z, { m }));
    }
  }
  for (const x of [START + 0.3 * BRIDGE.long, START + 0.72 * BRIDGE.long]) {
    parts.push(boxAt(1.3, 18, 2.9, EARTH, x, -8.7, 0, { m }), boxAt(1.9, 0.6, 3.5, STONE, x, 0.02, 0, { m }));
  }
  return parts;
}

function gate(): BufferGeometry[] {
  const { apart, high } = GATE;
  return [
    ...[-apart, apart].flatMap((z) => [
      boxAt(1.5, 0.7, 1.5, EARTH, GATE_X, 0.35, z, { m }),
      boxAt(1.05, high, 1.05, STONE, GATE_X, high / 2, z, { m }),
      boxAt(1.35, 0.35, 1.35, TRIM, GATE_X, high, z, { m }),
      drumAt(0, 0.42, 1.3, 4, LIGHT, GATE_X, high + 0.8, z),
    ]),
    boxAt(0.95, 0.8, 2 * apart + 0.6, STONE, GATE_X, high + 0.1, 0, { m }),
    boxAt(1.15, 0.25, 2 * apart + 1, TRIM, GATE_X, high + 0.6, 0, { m }),
    drumAt(2.6, 2.9, 0.25, 12, COBBLE, GATE_X, 0.08, 0, { m }),
  ];
}

export const bridgeParts = (): BufferGeometry[] => SIDES.flatMap((ry) => placeParts([...bridge(), ...gate()], { ry }));

/** The light in the gates. */
export function gateLights(): Mesh<BufferGeometry, MeshBasicMaterial> {
  const sheets = SIDES.flatMap((ry) => {
    // Scale before turning: the disc still lies in its own plane here. It becomes 1.7 by 2.2 in
    // half-axes, just enough to touch the columns, whose inner faces are at 1.675.
    const sheet = new CircleGeometry(1, 20).scale(GATE.apart - 0.5, GATE.high / 2 - 0.1, 1).rotateY(RIGHT_ANGLE);
    return placeParts([sheet.translate(GATE_X, GATE.high / 2, 0)], { ry });
  });
  const look = { color: LIGHT, transparent: true, side: DoubleSide, depthWrite: false };
  return new Mesh(joinParts(sheets), new MeshBasicMaterial({ ...look, fog: false }));
}
