/*
 * Builds the edge of the cliff top in two parts: a strip of grass, four points wide, that bends
 * from the meadow over the rim, and clumps of roots and vines set along it as instances. Both
 * follow the rim through linePt and give way to the waterfall, the strip by folding up and the
 * strands by being left out. They draw from one generator, the grass first, so a change there
 * moves the clumps too.
 */
import { BufferGeometry, Float32BufferAttribute, IcosahedronGeometry } from 'three';
import { mixRgb, parseRgb, rgbColor } from '../../art/drawing/paint';
import { DETAIL_MAT } from '../../art/models/detail';
import { coloredMesh, cylinderPrim, joinParts } from '../../art/models/kit';
import { smoothstep } from '../../core/math';
import { EDGE_GROWTH } from './biomes';
import { isleRock } from './cliff';
import type { RealmIsle } from './isle';
import type { IsleItem, IsleStage } from './stage';

/** Grass that curls over the top of the cliff, and the roots and vines that hang from it. */

const HALF = 900;
const STEP = 2;
/** From the meadow over the edge: how far inward, and how high. */
const ROWS = [[1.4, 0.03], [0.25, 0.1], [-0.5, 0], [-0.6, -0.45]] as const; // biome-ignore format: four lines

function grassOverEdge(isle: RealmIsle, random: () => number): BufferGeometry {
  const { soil, rim } = isle;
  const [, p1 = 0, , p3 = 0] = rim?.p ?? [];
  const grass = parseRgb(soil.grass);
  const tones = [
    rgbColor(grass),
    rgbColor(mixRgb(grass, soil.lit, 0.12)),
    rgbColor(mixRgb(grass, soil.moss, 0.35)),
    rgbColor(mixRgb(soil.moss, isleRock(isle.biome).top, 0.35), 0.8),
  ];
  const positions: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  let before = 0;
  for (let along = -HALF, column = 0; along <= HALF; along += STEP, column++) {
    // It gives way where the river runs over the edge.
    const weight = smoothstep(3.4, 6.9, isle.fallDist(...isle.linePt(along)));
    // The product of the two sines stays between 0 and 1, so with the random part the droop lies
    // between 0.25 and 1.25 metres.
    const wave = Math.abs(Math.sin(0.83 * along + p1) * Math.sin(0.27 * along + p3));
    const droop = 0.25 + 0.75 * wave + 0.25 * random();
    ROWS.forEach(([inward, height], row) => {
      const last = row === 3 ? droop : 0;
      // linePt counts outward and ROWS inward, hence the minus. At weight 1 and droop 1 the last
      // row lies 0.75 out and 1.45 down; at weight 0 all four rows meet 1.4 metres inland at a
      // height of 0.03, so the strip has no width.
      const [x, z] = isle.linePt(along, -(1.4 + (inward - 0.15 * last - 1.4) * weight));
      positions.push(x, 0.03 + (height - last - 0.03) * weight, z);
      const { r = 0, g = 0, b = 0 } = tones[row] ?? {};
      colors.push(r, g, b);
    });
    // Faces are left out only where both neighbouring columns are folded up; the first column has
    // nothing before it to join.
    if (column && Math.max(before, weight) > 0.01) {
      // Three quads between four rows: for column 1, a runs over 0, 1 and 2. A fourth would reach
      // into the next column.
      for (let a = 4 * (column - 1); a < 4 * column - 1; a++) faces.push(a, a + 4, a + 1, a + 4, a + 5, a + 1);
    }
    before = weight;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('color', new Float32BufferAttribute(colors, 3));
  const material = new Float32Array(positions.length / 3).fill(DETAIL_MAT.GRASS);
  geometry.setAttribute('mat', new Float32BufferAttribute(material, 1));
  geometry.setIndex(faces);
  geometry.computeVertexNormals();
  return geometry;
}

/**
 * Three pieces of 1.4 metres, set 1.35 apart, so they overlap and leave no gap where they tilt.
 */
function rootParts(color: number, m: number): BufferGeometry[] {
  return [
    coloredMesh(cylinderPrim(0.16, 0.12, 1.4, 5), color, { y: -0.7, m }),
    coloredMesh(cylinderPrim(0.12, 0.08, 1.4, 5), color, { x: 0.12, y: -2.05, rz: 0.15, m }),
    coloredMesh(cylinderPrim(0.08, 0.02, 1.4, 5), color, { x: 0.1, y: -3.4, rz: -0.2, m }),
  ];
}

const LEAVES = [[0.24, -0.9, 0.05, 0.4], [-0.1, -1.75, -0.2, 2.6], [0.3, -2.6, 0.12, -0.3]] as const; // biome-ignore format: three leaves

function vineGeometry(m: number): BufferGeometry {
  const leaves = LEAVES.map(([x, y, z, ry]) => {
    const shape = { sx: 0.3, sy: 0.14, sz: 0.05, rz: -0.5, m: DETAIL_MAT.GRASS };
    return coloredMesh(new IcosahedronGeometry(1), 0xffffff, { x, y, z, ry, ...shape });
  });
  return joinParts([...rootParts(0xb4b4b4, m), ...leaves]);
}

function hang(isle: RealmIsle, stage: IsleStage, random: () => number): void {
  const growth = EDGE_GROWTH[isle.biome];
  const wild = isle.biome !== 'none';
  const vines: IsleItem[] = [];
  const roots: IsleItem[] = [];
  for (let along = -620; along < 620; along += wild ? 6 + 11 * random() : 10 + 18 * random()) {
    const count = 2 + Math.floor(3 * random());
    for (let i = 0; i < count; i++) {
      const [x, z] = isle.linePt(along + (random() - 0.5) * 2.6, 0.55 + 0.3 * random());
      const r = 6 * random();
      // Biomes without vine colours get roots alone.
      const vine = random() < 0.7 && growth.vines.length > 0;
      // The first strand of a clump is long in about a third of cases, 1.6 to 2.4; the others stay
      // between 0.45 and 1.2, so a clump has at most one long strand.
      const s = i === 0 && random() < 0.35 ? 1.6 + 0.8 * random() : 0.45 + 0.75 * random();
      if (isle.fallDist(x, z) < 6) continue;
      const colors = vine ? growth.vines : growth.roots;
      const c = colors[Math.floor(random() * colors.length)] ?? 0xffffff;
      (vine ? vines : roots).push({ x, y: -0.35, z, r, s, c });
    }
  }
  const wood = isle.biome === 'frost' ? DETAIL_MAT.STONE : DETAIL_MAT.LOG;
  stage.inst(joinParts(rootParts(0xffffff, wood)), roots, false);
  stage.inst(vineGeometry(wood), vines, false);
}

export function buildLip(isle: RealmIsle, stage: IsleStage, random: () => number): void {
  stage.whole(grassOverEdge(isle, random), false);
  hang(isle, stage, random);
}
