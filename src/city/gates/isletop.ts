/*
 * Builds the flat ground mesh of an isle and has its picture painted. The mesh is a fan around the
 * centre with rings outside it, each a scaled copy of the outline. Its vertices are relative to
 * the centre and the mesh is moved there at the end, while the painting takes places that already
 * include the centre. The canvas is painted here only when `pictures.show` returns false.
 */
import { BufferGeometry, Float32BufferAttribute, Mesh, MeshLambertMaterial } from 'three';
import { blotCluster } from '../../art/drawing/paint';
import { withGroundDetail } from '../../art/models/detail';
import { sectorPoint } from '../../core/map/zonegeo';
import { seededRandom } from '../../core/rand';
import type { Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { GroundPictures } from '../ground/pictures';
import {
  anywhere,
  floodZone,
  type GroundPatch,
  groundPatch,
  mottle,
  patchTexture,
  primeGround,
  strokeLine,
} from './frontground';
import type { Outline } from './rock';

/** The painted top of the great isle. */

const HALF = 220;
const RINGS = 24;
const SIDES = 128;
/** How far in the path runs, as a share of the ground's depth. */
const PATH_DEPTH = 0.55;

function paint(patch: GroundPatch, zone: Zone, outline: Outline, arrive: Point): void {
  const { pen, centre } = patch;
  // Every painting step draws from this one sequence, so a draw that is added or moved changes all
  // that is painted after it.
  const random = seededRandom(7177 + zone.id);
  primeGround(patch, '#a6c994', ['#b2d39f', '#96bf86', '#bad8b0'], random);
  for (let i = 0; i < 1600; i++) {
    const pick = random();
    const rgb = pick < 0.35 ? '240,246,250' : pick < 0.7 ? '130,170,112' : pick < 0.85 ? '200,186,232' : '232,218,160';
    blotCluster(pen, ...anywhere(patch, random), 3 + 9 * random(), rgb, pick < 0.35 ? 0.3 : 0.2, random);
  }
  mottle(patch, 1400, () => anywhere(patch, random), [1, 4], 0.08, random);
  floodZone(pen, zone, [[8, 0.06], [4, 0.1], [0, 0.16]]); // biome-ignore format: steps
  const coast = (inset: number): Point[] =>
    Array.from({ length: SIDES + 1 }, (_, k): Point => {
      // The last k equals SIDES, a full turn, which brings the line back to its first point and
      // closes the shore.
      const angle = (2 * Math.PI * k) / SIDES;
      const away = outline(angle) - inset;
      return [centre[0] + away * Math.cos(angle), centre[1] + away * Math.sin(angle)];
    });
  strokeLine(pen, coast(4), 9, 'rgba(120,110,92,0.35)');
  strokeLine(pen, coast(1.6), 3.5, 'rgba(150,160,170,0.4)');
  // Negative values lie behind the arrival point, positive ones ahead: the bright stretch runs
  // from -8 to 10, and the faint one goes on from there.
  const along = (way: number): Point => [arrive[0] + way * zone.cos, arrive[1] + way * zone.sin];
  strokeLine(pen, [along(-8), along(10)], 3, '#e6e0d0');
  strokeLine(pen, [along(10), sectorPoint(zone, PATH_DEPTH, 0)], 2, 'rgba(230,224,208,0.4)');
}

export function isleTop(centre: Point, zone: Zone, outline: Outline, arrive: Point, pictures: GroundPictures): Mesh {
  const positions = [0, 0, 0];
  const uvs = [0.5, 0.5];
  const faces: number[] = [];
  for (let j = 1; j <= RINGS; j++) {
    for (let k = 0; k < SIDES; k++) {
      const angle = (2 * Math.PI * k) / SIDES;
      const away = (outline(angle) * j) / RINGS;
      const [x, z] = [away * Math.cos(angle), away * Math.sin(angle)];
      positions.push(x, 0, z);
      // The picture spans -HALF to HALF, so x = 110, z = 0 lands at 0.75, 0.5. An outline farther
      // out than HALF would reach past its edge.
      uvs.push((x + HALF) / (2 * HALF), 1 - (z + HALF) / (2 * HALF));
      const next = (k + 1) % SIDES;
      // Vertex 0 is the centre, so the second ring starts at 129. `next` wraps to 0, which closes
      // the ring without doubled vertices.
      const [a, b] = [1 + (j - 1) * SIDES + k, 1 + (j - 1) * SIDES + next];
      // Taken in this order the corners make faces that look up; swapping a and b would turn them
      // down.
      if (j === 1) faces.push(0, b, a);
      else faces.push(a - SIDES, b, a, a - SIDES, b - SIDES, b);
    }
  }
  const top = new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('uv', new Float32BufferAttribute(uvs, 2))
    .setIndex(faces);
  const up = positions.map((_, i) => (i % 3 === 1 ? 1 : 0));
  top.setAttribute('normal', new Float32BufferAttribute(up, 3));
  const patch = groundPatch(centre, HALF);
  const map = patchTexture(patch);
  if (!pictures.show('isle', map, patch.pen.canvas)) paint(patch, zone, outline, arrive);
  const mesh = new Mesh(top, withGroundDetail(new MeshLambertMaterial({ map })));
  mesh.position.set(centre[0], 0, centre[1]);
  mesh.receiveShadow = true;
  return mesh;
}
