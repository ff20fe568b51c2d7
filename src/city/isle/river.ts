/*
 * Builds the river as a textured strip, with banks, log bridges, shallow fords with stones and,
 * where the isle has both a fall and a rim, the waterfall. Heights keep the layers apart: banks at
 * -0.03, water at 0.07, ford water at 0.085, stones at 0.12. One generator serves texture, fords
 * and fall in turn, so their order settles how each looks. Once built, the river moves only by its
 * texture offset and the updates of the fall.
 */
import { BufferGeometry, type CanvasTexture, Float32BufferAttribute, Mesh, MeshLambertMaterial } from 'three';
import { canvasTexture, colorHex, mixRgb, rgbColor } from '../../art/drawing/paint';
import { logBridge } from '../../art/models/buildings/cityprops';
import { DETAIL_MAT } from '../../art/models/detail';
import { coloredMesh, cylinderPrim, joinParts } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import type { RiverPass } from '../../game/land/isleterrain';
import { isleRock } from './cliff';
import type { RealmIsle } from './isle';
import { clipToRim, ribbonStrip } from './ribbon';
import type { IslePiece, IsleStage } from './stage';
import { buildFall } from './waterfall';

/** The river of the isle, with bridges for the roads and fords between them. */

type Random = () => number;

/** Beyond this square the picture of the ground ends, and the banks with it. */
const PAINTED_HALF = 309;
const BRIDGE_LENGTH = 9;
const WATER_REPEAT = 10;
const FLOW = 3.2;

function waterTexture(random: Random): CanvasTexture {
  return canvasTexture(64, 64, (pen) => {
    pen.fillStyle = '#3f86c4';
    pen.fillRect(0, 0, 64, 64);
    for (let i = 0; i < 46; i++) {
      pen.strokeStyle = random() < 0.7 ? 'rgba(170,215,245,0.45)' : 'rgba(30,70,120,0.35)';
      pen.lineWidth = 1 + random();
      const [x, y, length] = [64 * random(), 4 + 56 * random(), 6 + 16 * random()];
      pen.beginPath();
      // A streak that crosses the right border comes in again at the left: from x = 60 with length
      // 20 the second copy runs from -4 to 16, so the tile repeats without a cut.
      for (const start of [x, x - 64]) {
        pen.moveTo(start, y);
        pen.lineTo(start + length, y);
      }
      pen.stroke();
    }
  });
}

/** The parts of the river that leave the painted ground, each a line with a point to spare. */
function outerRuns(river: readonly Point[]): Point[][] {
  const outside = (point: Point | undefined): boolean =>
    point !== undefined && Math.max(Math.abs(point[0]), Math.abs(point[1])) > PAINTED_HALF;
  const runs: Point[][] = [[]];
  river.forEach((point, i) => {
    // A point counts if it or a neighbour lies outside, so a run reaches one point into the
    // painted ground. With x at 290, 300, 310 and 320, and z near 0, the run begins at 300.
    if (outside(river[i - 1]) || outside(point) || outside(river[i + 1])) runs[runs.length - 1]?.push(point);
    else runs.push([]);
  });
  // Each inner point opened a new run, so empty ones pile up; they are dropped here.
  return runs.filter((run) => run.length > 1);
}

function buildBanks(isle: RealmIsle, stage: IsleStage, river: readonly Point[]): void {
  // The offset brings the banks nearer in depth, so they do not flicker against ground at almost
  // the same height.
  const look = new MeshLambertMaterial({
    color: 0x8c8462,
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
  for (const run of outerRuns(river)) {
    // The banks are 9.5 wide against 4.8 of water, which leaves 2.35 metres on each side; their
    // larger margin ends them before the water at the cliff.
    const bank = stage.add(new Mesh(clipToRim(isle, ribbonStrip(run, 9.5, -0.03, WATER_REPEAT), 1.2), look));
    bank.receiveShadow = true;
  }
}

const SHALLOWS: Readonly<Partial<Record<RealmIsle['biome'], Rgb>>> = { ember: [150, 132, 104], frost: [196, 206, 210] };
const SAND: Rgb = [206, 190, 140];
const [FORD_ACROSS, FORD_ALONG] = [6, 4];

/** Light water over sand, fainter up and down the river. */
function fordWater(isle: RealmIsle, { x, z, ang }: RiverPass): BufferGeometry {
  const [cx, cz] = [Math.cos(ang), Math.sin(ang)];
  const positions: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  for (let j = 0; j <= FORD_ALONG; j++) {
    for (let i = 0; i <= FORD_ACROSS; i++) {
      const [a, b] = [i / FORD_ACROSS - 0.5, j / FORD_ALONG - 0.5];
      const across = 7.4 * a;
      // The patch is shorter at its sides, 7.6 metres in the middle and 6.23 at a = 0.5, so its
      // outline is rounded.
      const along = 7.6 * b * (1 - 0.18 * (2 * a) ** 2);
      positions.push(x + cx * across - cz * along, 0.085, z + cz * across + cx * along);
      // Full brightness at the middle and 0.68 of it at both ends.
      const { r, g, b: blue } = rgbColor(SHALLOWS[isle.biome] ?? SAND).multiplyScalar(1 - 0.32 * (2 * b) ** 2);
      colors.push(r, g, blue);
      // The last row and column give points but no quad, as they have no further neighbour.
      if (i === FORD_ACROSS || j === FORD_ALONG) continue;
      const at = j * (FORD_ACROSS + 1) + i;
      const next = at + FORD_ACROSS + 1;
      faces.push(at, next, at + 1, at + 1, next, next + 1);
    }
  }
  const patch = new BufferGeometry();
  patch.setAttribute('position', new Float32BufferAttribute(positions, 3));
  patch.setAttribute('color', new Float32BufferAttribute(colors, 3));
  patch.setIndex(faces);
  patch.computeVertexNormals();
  return patch;
}

function fordStones(isle: RealmIsle, { x, z, ang }: RiverPass, random: Random): BufferGeometry[] {
  const { top, mid } = isleRock(isle.biome);
  const [cx, cz] = [Math.cos(ang), Math.sin(ang)];
  return Array.from({ length: 6 }, (_, k) => {
    // Six stones from -3.4 to 3.4 metres, each shifted by at most 0.15, so they keep their order
    // and span the water.
    const across = -3.4 + 1.36 * k + (random() - 0.5) * 0.3;
    const along = (random() - 0.5) * 1.2;
    const radius = 0.42 + 0.18 * random();
    const color = colorHex(mixRgb(mid, top, 0.5 * random()));
    const at = { x: x + cx * across - cz * along, y: 0.12, z: z + cz * across + cx * along, ry: 6 * random() };
    const stone = cylinderPrim(0.85 * radius, radius, 0.16, 7);
    return coloredMesh(stone, color, { ...at, sx: 1, sy: 1, sz: 0.75 + 0.3 * random(), m: DETAIL_MAT.STONE });
  });
}

function buildFords(isle: RealmIsle, stage: IsleStage, random: Random): void {
  const fords = isle.passes.filter((pass) => !pass.bridge);
  if (!fords.length) return;
  const look = new MeshLambertMaterial({ vertexColors: true, transparent: true, opacity: 0.82, depthWrite: false });
  const water = stage.add(new Mesh(joinParts(fords.map((ford) => fordWater(isle, ford))), look));
  water.receiveShadow = true;
  stage.whole(joinParts(fords.flatMap((ford) => fordStones(isle, ford, random))), true);
}

export function buildRiver(isle: RealmIsle, stage: IsleStage, river: readonly Point[]): IslePiece {
  const random = seededRandom(isle.seed + 53);
  const texture = waterTexture(random);
  const strip = clipToRim(isle, ribbonStrip(river, 4.8, 0.07, WATER_REPEAT), 0.6);
  const water = stage.add(new Mesh(strip, new MeshLambertMaterial({ map: texture, emissive: 0x0a2440 })));
  water.receiveShadow = true;
  buildBanks(isle, stage, river);
  // A turn about the upward axis goes from x toward -z, so the angle changes its sign.
  const bridges = isle.passes.filter((pass) => pass.bridge).map(({ x, z, ang }) => ({ x, z, r: -ang, s: 1 }));
  stage.inst(logBridge(BRIDGE_LENGTH), bridges, true);
  buildFords(isle, stage, random);
  stage.watch(river, 24, 0, 15);
  const fall = isle.fall && isle.rim ? buildFall(stage, isle.fall, isle.rim, random) : null;
  return {
    setLow: (low, ultra) => fall?.setLow?.(low, ultra),
    update(now) {
      // Lowering the offset moves the picture forward along the points of the river, by 3.2 metres
      // or 0.32 repeats for each unit of dt.
      texture.offset.x -= (FLOW * now.dt) / WATER_REPEAT;
      fall?.update?.(now);
    },
  };
}
