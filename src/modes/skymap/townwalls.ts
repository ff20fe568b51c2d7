import { isleRadius } from '../../core/map/isles';
import { TAU } from '../../core/math';
import { polyBox, ringNormal, ringPoint } from './townshape';
import { makeBox, makeTower, type TowerShape, type TownSite } from './townsite';

/** The ring walls of the keep towns. */

interface RingWall {
  readonly f: number;
  readonly th: number;
  readonly h: number;
  readonly tower: TowerShape;
  /** About so far apart stand its towers. */
  readonly step: number;
  /** Width of a gate's opening, the towers beside it, and the height of the gatehouse. */
  readonly gate: Omit<TowerShape, 'roof'> & { readonly w: number; readonly house: number };
}
// biome-ignore format: numbers where the eye can compare them
export const OUTER_WALL: RingWall = {
  f: 0.88, th: 4.2, h: 9, step: 34,
  tower: { r: 5.4, h: 15, roof: 'cone', rh: 9 },
  gate: { w: 22, r: 7.4, h: 20, rh: 14, house: 14 },
};
// biome-ignore format: numbers where the eye can compare them
export const INNER_WALL: RingWall = {
  f: 0.5, th: 4, h: 11, step: 29,
  tower: { r: 5, h: 18, roof: 'spire', rh: 12 },
  gate: { w: 16, r: 6.2, h: 21, rh: 13, house: 14 },
};

/** A tower's place on a wall; two belong to each gate. */
interface Mark {
  readonly a: number;
  readonly gate?: number;
}
const ARC_LOOKS = 200;

/** Directions of the towers that part the wall between two gates into equal pieces. */
function towersBetween(site: TownSite, wall: RingWall, a0: number, a1: number): number[] {
  const { K } = site.P;
  const lengths = [0];
  let [x, y] = ringPoint(K, wall.f, a0);
  for (let j = 1; j <= ARC_LOOKS; j++) {
    const [nx, ny] = ringPoint(K, wall.f, a0 + ((a1 - a0) * j) / ARC_LOOKS);
    lengths.push((lengths[j - 1] as number) + Math.hypot(nx - x, ny - y));
    [x, y] = [nx, ny];
  }
  const whole = lengths[ARC_LOOKS] as number;
  const pieces = Math.max(1, Math.round(whole / wall.step));
  return Array.from({ length: pieces - 1 }, (_, e) => {
    const target = (whole * (e + 1)) / pieces;
    let n = 1;
    while (n < ARC_LOOKS && (lengths[n] as number) < target) n++;
    const before = lengths[n - 1] as number;
    const part = (target - before) / Math.max(1e-6, (lengths[n] as number) - before);
    return a0 + ((a1 - a0) * (n - 1 + part)) / ARC_LOOKS;
  });
}

function addWall({ P }: TownSite, { f, th, h }: RingWall, a0: number, a1: number): void {
  const n = Math.max(2, Math.ceil((a1 - a0) / 0.02));
  const angles = Array.from({ length: n + 1 }, (_, j) => a0 + ((a1 - a0) * j) / n);
  const pts = angles.flatMap((a) => ringPoint(P.K, f, a));
  const nrm = angles.flatMap((a) => ringNormal(P.K, f, a));
  const key = pts.reduce((sum, v, i) => (i % 2 ? sum + v : sum), 0) / (n + 1);
  P.items.push({ t: 'wall', key, bb: polyBox(pts, h + 2, h, th), pts, nrm, th, h, z: 0 });
}

function addGate(site: TownSite, { f, th, gate }: RingWall, a: number, half: number, outer: boolean): void {
  const { P } = site;
  const from = ringPoint(P.K, f, a - half);
  const to = ringPoint(P.K, f, a + half);
  const [nx, ny] = ringNormal(P.K, f, a);
  const [cx, cy] = ringPoint(P.K, f, a);
  const width = Math.hypot(to[0] - from[0], to[1] - from[1]);
  const [ux, uy] = [(to[0] - from[0]) / width, (to[1] - from[1]) / width];
  const [x, y] = [cx + 0.35 * th * nx, cy + 0.35 * th * ny];
  const tower: TowerShape = { r: gate.r, h: gate.h, roof: 'spire', rh: gate.rh };
  P.items.push(
    makeBox('gate', [x, y], [ux, uy], { w: width, d: 2.3 * th, h: gate.house, roof: -1 }),
    makeTower(site, from, 0, tower, true),
    makeTower(site, to, 0, tower, true),
  );
  if (!outer) return;
  P.gates.push({ x, y, z: gate.house });
  for (const side of [4.5, -4.5]) {
    P.braziers.push({ x: x + 1.6 * th * nx + side * ux, y: y + 1.6 * th * ny + side * uy, z: 1.5 });
  }
}

/** A wall around the town with towers, and an opening at each gate; war is fought at those of the outer one. */
export function addRingWall(site: TownSite, wall: RingWall, gates: readonly number[], outer: boolean): void {
  const { P, rings } = site;
  const { f, tower, gate } = wall;
  rings.push({ f, m: tower.r + 1.8 });
  const halves = gates.map((a) => gate.w / 2 / (f * isleRadius(P.K, a)));
  const marks: Mark[] = gates.flatMap((a, i) => {
    const half = halves[i] as number;
    const next = (i + 1) % gates.length;
    const a1 = (gates[next] as number) + (next ? 0 : TAU) - (halves[next] as number);
    const towers = towersBetween(site, wall, a + half, a1).map((at) => ({ a: at }));
    return [{ a: a - half, gate: i }, { a: a + half, gate: i }, ...towers];
  });
  const around = marks.map((mark) => ({ ...mark, a: ((mark.a % TAU) + TAU) % TAU })).sort((p, q) => p.a - q.a);
  around.forEach((mark, i) => {
    const next = around[(i + 1) % around.length] as Mark;
    if (mark.gate !== undefined && mark.gate === next.gate) return;
    addWall(site, wall, mark.a, next.a <= mark.a ? next.a + TAU : next.a);
  });
  for (const { a, gate: at } of around) {
    if (at !== undefined) continue;
    P.items.push(makeTower(site, ringPoint(P.K, f, a), 0, tower));
  }
  gates.forEach((a, i) => {
    addGate(site, wall, a, halves[i] as number, outer);
  });
}
