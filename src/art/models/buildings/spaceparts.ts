/*
 * Supplies the large pieces of a space centre: rocket and boosters, launch pad, service tower,
 * dish and observatory. Each builder works around its own vertical axis from the ground up and
 * returns a flat list of coloured geometries, leaving position and turn to the caller. Sizes
 * derive from a few inputs such as height and radius, mostly as shares, while small trim keeps
 * fixed sizes. Parts that repeat around an axis are made once per step and set out with ringSet,
 * and a level or flag adds details or swaps materials.
 */
import { type BufferGeometry, SphereGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { lathePart } from '../heroes/parts';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BRASS_COLOR, IRON_COLOR, jitterColor, mixColor, shadeColor, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { windowParts } from './kit/openings';
import { cylinderAt, flatNormals, prismPart } from './kit/solids';
import {
  SPACE_ACCENT,
  SPACE_AETHER,
  SPACE_BASE,
  SPACE_BEACON,
  SPACE_CHECK_A,
  SPACE_CHECK_B,
  SPACE_FLAME,
  SPACE_HULL,
  SPACE_JIB,
  SPACE_PAD,
  SPACE_PLASTER,
  SPACE_SLATE,
  SPACE_STEEL,
  SPACE_STONE,
  SPACE_STRIPE,
} from './spacecolors';
import { ringSet } from './towerdeck';
import { hoop, ringPoint, squareBeam } from './towerkit';

/** What looks at the stars and flies to them. */

const { COBBLE, PLANK, PLASTER, STONE } = DETAIL_MAT;

/**
 * A tube of one thickness from end to end, for struts and cables.
 */
const rod = (a: Point3, b: Point3, radius: number, color: number, sides = 5): BufferGeometry =>
  tubeBetween(a, b, radius, radius, color, sides);

// The rocket

interface Rocket {
  /**
   * Height of the hull's foot above the ground; nozzle and flame hang below it.
   */
  readonly base: number;
  /**
   * From the hull's foot to the tip of the nose cone. The spike and ball on top add roughly 0.27
   * more.
   */
  readonly height: number;
  readonly radius: number;
  /** Rows of portholes. */
  readonly rows: number;
  /**
   * Adds the exhaust cones, which reach 2.1 radii below the nozzle.
   */
  readonly flame: boolean;
  readonly checker: boolean;
}

export function rocketParts({ base, height: h, radius: r, rows, flame, checker }: Rocket): BufferGeometry[] {
  // Pairs of radius and height, from the foot up. The hull ends where the nose starts, at radius r
  // and 0.6 of the height, so the two colours meet without a gap; move both points together.
  const hull = [[0.72 * r, 0], [0.96 * r, 0.05 * h], [r, 0.12 * h], [r, 0.6 * h]] as const; // biome-ignore format: one outline
  const nose = [
    [r, 0.6 * h], [0.95 * r, 0.7 * h], [0.78 * r, 0.8 * h], [0.48 * r, 0.9 * h], [0.16 * r, 0.97 * h], [0, h],
  ] as const; // biome-ignore format: one outline
  const fin = [[0, 0], [0.95 * r, -0.06], [0.7125 * r, 0.1176 * h], [0, 0.28 * h]] as const; // biome-ignore format: one outline
  const band = (share: number, out: number, high: number, color: number) =>
    drumAt(r + out, r + out, high, 14, color, 0, share * h, 0);
  const parts = [
    lathePart(hull, 14, SPACE_HULL),
    lathePart(nose, 14, SPACE_SLATE),
    band(0.3, 0.006, 0.022, SPACE_STRIPE),
    band(0.45, 0.006, 0.022, SPACE_STRIPE),
    band(0.12, 0.025, 0.06, BRASS_COLOR),
    band(0.6, 0.025, 0.06, BRASS_COLOR),
    drumAt(0.02, 0.03, 0.22, 6, BRASS_COLOR, 0, h + 0.1, 0),
    ballAt(0.045, BRASS_COLOR, 0, h + 0.22, 0),
    drumAt(0.5 * r, 0.72 * r, 0.16, 12, 0x3a3e48, 0, -0.06, 0),
  ];
  // Fins stand on the diagonals, which keeps the portholes at 0 and a quarter turn clear of them.
  // Starting at 0.85 * r buries their roots in the hull, and the tips reach 1.8 * r.
  for (let k = 0; k < 4; k++) {
    parts.push(...ringSet([prismPart(fin, 0.05, SPACE_ACCENT)], Math.PI / 4 + k * RIGHT_ANGLE, 0.85 * r, 0.02));
  }
  // Ten blocks, each a tenth of the girth wide, close the ring; an even count is needed for the
  // two colours to alternate across the seam. Without the checker the loop runs zero times.
  for (let k = 0; k < (checker ? 10 : 0); k++) {
    const block = boxAt(0.03, 0.08, (2 * Math.PI * r) / 10, k % 2 ? SPACE_CHECK_A : SPACE_CHECK_B, 0, 0, 0);
    parts.push(...ringSet([block], (k * Math.PI) / 5, r + 0.008, 0.19 * h));
  }
  // Shrinks the glass on slim rockets: radius 0.22 gives about 0.062, while radius 0.3 would give
  // 0.084 and is held to 0.075.
  const pane = Math.min(0.075, 0.28 * r);
  for (let k = 0; k < rows; k++) {
    for (const angle of [0, RIGHT_ANGLE]) {
      const porthole = [
        drumAt(pane, pane, 0.04, 12, SPACE_AETHER, 0.01, 0, 0, { rz: -RIGHT_ANGLE }),
        coloredMesh(new TorusGeometry(pane + 0.015, 0.016, 5, 12).rotateY(RIGHT_ANGLE), BRASS_COLOR, { x: 0.02 }),
      ];
      // Rows go downward from 0.52 of the height in steps of 0.1, so three rows sit at 0.52, 0.42
      // and 0.32. Many more would run into the checker at 0.19.
      parts.push(...ringSet(porthole, angle, r, h * (0.52 - 0.1 * k)));
    }
  }
  // The half turn points the cones down. Each centre lies half its length below -0.14, the
  // nozzle's lower end, so both cones start there, and the narrow bright one is longer and shows
  // beyond the wide one.
  if (flame) {
    const down = { rx: Math.PI };
    parts.push(
      coneAt(0.62 * r, 1.5 * r, 10, SPACE_AETHER, 0, -0.14 - 0.75 * r, 0, down),
      coneAt(0.34 * r, 2.1 * r, 8, SPACE_FLAME, 0, -0.14 - 1.05 * r, 0, down),
    );
  }
  return placeParts(parts, { y: base });
}

/** A small engine strapped to the rocket's side. */
export const rocketBooster = (high: number, radius: number): BufferGeometry[] => [
  drumAt(radius, radius, 0.72 * high, 10, SPACE_HULL, 0, 0.42 * high, 0),
  coneAt(radius, 0.22 * high, 10, SPACE_ACCENT, 0, 0.89 * high, 0),
  drumAt(0.6 * radius, 0.85 * radius, 0.08 * high, 10, 0x3a3e48, 0, 0.03 * high, 0),
  ...[0.2, 0.66].map((share) => drumAt(1.08 * radius, 1.08 * radius, 0.05, 10, BRASS_COLOR, 0, share * high, 0)),
];

export function launchPad(radius: number, level: number): BufferGeometry[] {
  // The turn by a sixteenth puts a flat edge, not a corner, toward each axis. Flat normals keep
  // the eight sides crisp instead of shading them as a round drum.
  const octagon = (top: number, bottom: number, color: number, y: number, m: number) =>
    flatNormals(drumAt(top, bottom, 0.12, 8, color, 0, y, 0, { ry: Math.PI / 8, m }));
  const plate = level >= 3 ? SPACE_AETHER : BRASS_COLOR;
  const parts = [
    octagon(radius + 0.12, radius + 0.2, SPACE_BASE, 0.06, STONE),
    octagon(radius, radius + 0.04, SPACE_PAD, 0.18, COBBLE),
    boxAt(radius + 0.1, 0.03, 0.3, SPACE_CHECK_B, (radius + 0.1) / 2, 0.245, 0),
    ...SIDES.map((side) => boxAt(radius + 0.1, 0.05, 0.045, SPACE_CHECK_A, (radius + 0.1) / 2, 0.255, 0.18 * side)),
    cylinderAt(0.32, 0.42, 0.03, plate, { y: 0.235, seg: 16 }),
  ];
  for (let k = 0; k < 16; k++) {
    const tile = boxAt(0.08, 0.02, 0.2, k % 2 ? SPACE_CHECK_A : SPACE_CHECK_B, 0, 0, 0);
    parts.push(...ringSet([tile], (k * Math.PI) / 8, radius - 0.1, 0.245));
  }
  // The glowing strip lies above the dark lane, which has its top at 0.26, and so remains visible.
  if (level >= 3) parts.push(boxAt(0.85 * radius, 0.02, 0.2, SPACE_AETHER, 0.55 * radius, 0.265, 0));
  return parts;
}

// The service tower: its arms reach toward +x

interface Gantry {
  /**
   * Height of the frame alone; the steel deck, cabin and crane rise above it.
   */
  readonly height: number;
  /**
   * Measured from the tower's axis to the arm's end, not from its face, so it must exceed the
   * frame's half width of 0.26 or 0.32.
   */
  readonly arm: number;
  readonly wooden: boolean;
  /** Heights of the platforms, as shares. */
  readonly platforms: readonly number[];
  /**
   * How far the crane's jib extends from the axis. It falls back to arm and matters only for the
   * steel tower.
   */
  readonly reach?: number;
}

export function serviceGantry({ height: g, arm, wooden, platforms, reach = arm }: Gantry): BufferGeometry[] {
  const half = wooden ? 0.26 : 0.32;
  const frame = wooden ? WOOD_COLOR : SPACE_STEEL;
  const m = wooden ? PLANK : 0;
  const brace = wooden ? shadeColor(WOOD_COLOR, 0.8) : mixColor(SPACE_STEEL, 0xffffff, 0.15);
  // Storeys are about 0.68 high and never fewer than three: a height of 1.86 gives 3, and 3.7
  // gives 5.
  const storeys = Math.max(3, Math.round(g / 0.68));
  const parts = SIDES.flatMap((a) => SIDES.map((b) => boxAt(0.08, g, 0.08, frame, half * a, g / 2, half * b, { m })));
  for (let k = 0; k < storeys; k++) {
    const [low, high] = [(k * g) / storeys, ((k + 1) * g) / storeys];
    // Flipping the lean on each storey joins the diagonals into one zigzag, as a brace ends at the
    // corner where the next begins.
    const lean = k % 2 ? 1 : -1;
    for (const side of SIDES) {
      parts.push(
        boxAt(2 * half, 0.05, 0.05, frame, 0, high, half * side, { m }),
        boxAt(0.05, 0.05, 2 * half, frame, half * side, high, 0, { m }),
        squareBeam([-lean * half, low, half * side], [lean * half, high, half * side], 0.03, 0.03, brace, m),
      );
    }
    // This brace closes the +x face only. The -x face stays open, which is where the wooden tower
    // has its ladder.
    parts.push(squareBeam([half, low, -lean * half], [half, high, lean * half], 0.03, 0.03, brace, m));
  }
  for (const share of platforms) parts.push(...platform(share * g, half, arm, wooden, frame, m));
  return [...parts, ...(wooden ? woodenTop(g, half) : steelTop(g, half, reach))];
}

function platform(y: number, half: number, arm: number, wooden: boolean, frame: number, m: number): BufferGeometry[] {
  const floor = 2 * half + 0.16;
  // The walkway fills the gap from the frame's face at half to the arm's end, hence the length arm
  // - half around this midpoint. With arm 0.5 and half 0.32 it is 0.18 long, centred at 0.41.
  const middle = (arm + half) / 2;
  return [
    boxAt(floor, 0.06, floor, wooden ? shadeColor(WOOD_COLOR, 0.9) : IRON_COLOR, 0, y, 0, { m }),
    boxAt(arm - half, 0.07, 0.22, frame, middle, y, 0, { m }),
    ...SIDES.flatMap((side) => [
      boxAt(arm - half, 0.03, 0.03, BRASS_COLOR, middle, y + 0.24, 0.11 * side),
      boxAt(0.03, 0.24, 0.03, BRASS_COLOR, middle, y + 0.12, 0.11 * side),
    ]),
    boxAt(0.08, 0.14, 0.32, BRASS_COLOR, arm - 0.06, y, 0),
  ];
}

function woodenTop(g: number, half: number): BufferGeometry[] {
  // The ladder stands 0.05 outside the unbraced face. Rungs come every 0.25, and the cap at g -
  // 0.05 holds the last one below the deck: at g 1.9 the eighth would be at 1.95 and is set at
  // 1.85.
  const x = -half - 0.05;
  return [
    boxAt(2 * half + 0.14, 0.06, 2 * half + 0.14, shadeColor(WOOD_COLOR, 0.9), 0, g, 0, { m: PLANK }),
    ...SIDES.map((side) => boxAt(0.03, g, 0.03, WOOD_COLOR, x, g / 2, 0.13 * side, { m: PLANK })),
    ...Array.from({ length: Math.round(g / 0.25) }, (_, k) =>
      boxAt(0.03, 0.03, 0.26, WOOD_COLOR, x, Math.min(g - 0.05, 0.2 + 0.25 * k), 0, { m: PLANK }),
    ),
  ];
}

/** A deck with a cabin and a crane. */
function steelTop(g: number, half: number, reach: number): BufferGeometry[] {
  // The deck's centre, half its thickness above the frame. Everything up here is measured from it,
  // or from the jib.
  const deck = g + 0.04;
  // The rim of the deck slab, where railing, posts and corner lamp stand.
  const edge = half + 0.12;
  // The jib runs from x -0.46 to reach; its counterweight hangs on the short end, and the cable
  // drops 0.12 inside the long end.
  const jib = deck + 0.72;
  return [
    boxAt(2 * half + 0.24, 0.08, 2 * half + 0.24, IRON_COLOR, 0, deck, 0),
    ...SIDES.flatMap((side) => [
      boxAt(2 * edge, 0.03, 0.03, BRASS_COLOR, 0, deck + 0.28, edge * side),
      boxAt(0.03, 0.03, 2 * edge, BRASS_COLOR, edge * side, deck + 0.28, 0),
      ...SIDES.map((end) => boxAt(0.03, 0.28, 0.03, BRASS_COLOR, edge * end, deck + 0.14, edge * side)),
    ]),
    boxAt(0.34, 0.5, 0.42, SPACE_PLASTER, -0.06, deck + 0.29, 0, { m: PLASTER }),
    boxAt(0.4, 0.05, 0.48, SPACE_SLATE, -0.06, deck + 0.56, 0),
    boxAt(0.02, 0.16, 0.3, SPACE_AETHER, 0.12, deck + 0.32, 0),
    boxAt(0.1, 0.36, 0.1, SPACE_STEEL, 0, deck + 0.6, 0),
    boxAt(reach + 0.46, 0.12, 0.09, SPACE_JIB, (reach - 0.46) / 2, jib, 0),
    ...[0, 1, 2, 3, 4].map((k) =>
      boxAt(0.02, 0.13, 0.1, SPACE_CHECK_B, -0.3 + ((k + 0.5) * (reach + 0.2)) / 5, jib, 0),
    ),
    boxAt(0.2, 0.22, 0.24, 0x50545c, -0.35, jib - 0.14, 0),
    rod([reach - 0.12, jib - 0.04, 0], [reach - 0.12, jib - 0.4, 0], 0.008, IRON_COLOR, 4),
    boxAt(0.06, 0.08, 0.05, BRASS_COLOR, reach - 0.12, jib - 0.44, 0),
    drumAt(0.012, 0.012, 0.5, 4, IRON_COLOR, -0.1, jib + 0.3, 0.1),
    ballAt(0.06, SPACE_BEACON, -0.1, jib + 0.58, 0.1),
    ballAt(0.05, SPACE_BEACON, reach - 0.03, jib + 0.08, 0),
    ballAt(0.05, SPACE_FLAME, edge, deck + 0.32, edge),
  ];
}

export function satelliteDish(s: number): BufferGeometry[] {
  // The head is built facing straight up around its own origin, then tilted as a whole toward +x
  // and lifted onto the post. Every size carries the factor s, so the dish keeps its proportions.
  const head = [
    drumAt(0.55 * s, 0.12 * s, 0.18 * s, 14, 0xeae6da, 0, 0, 0),
    hoop(0.55 * s, 0.025 * s, BRASS_COLOR, 0.09 * s, {}, 14),
    ballAt(0.05 * s, SPACE_BEACON, 0, 0.58 * s, 0),
    ...[0, 1, 2, 3, 4, 5].flatMap((k) =>
      ringSet(
        [boxAt(0.42 * s, 0.022 * s, 0.022 * s, BRASS_COLOR, 0, 0, 0, { rz: 0.02 })],
        (k * Math.PI) / 3,
        0.32 * s,
        0.095 * s,
      ),
    ),
    ...[0, 1, 2].map((k) =>
      rod(ringPoint((2 * Math.PI * k) / 3, 0.45 * s, 0.08 * s), [0, 0.55 * s, 0], 0.012 * s, IRON_COLOR, 4),
    ),
  ];
  return [
    drumAt(0.2 * s, 0.24 * s, 0.1 * s, 10, IRON_COLOR, 0, 0.05 * s, 0),
    boxAt(0.1 * s, 0.4 * s, 0.1 * s, SPACE_STEEL, 0, 0.3 * s, 0),
    ...placeParts(head, { rz: -0.75, y: 0.6 * s }),
  ];
}

// The observatory

export function observatoryTower(radius: number, high: number, level: number): BufferGeometry[] {
  // The stone lower part takes 0.45 of the height but at most 1: a tower 1.3 high has 0.585 of
  // stone, one 2.3 high has 1. Plaster fills the rest.
  const drum = Math.min(1, 0.45 * high);
  // The top of the cornice, which is 0.14 thick and centred on high. Dome, gallery and telescope
  // are all placed from here.
  const dome = high + 0.07;
  const m = { m: STONE };
  const pane = (w: number, h: number, glass: number, arch: boolean) =>
    windowParts({ w, h, glass, arch, cross: false, frame: SPACE_STONE });
  const parts = [
    cylinderAt(0, radius + 0.14, 0.18, SPACE_BASE, { seg: 18, m: STONE }),
    drumAt(radius + 0.02, radius + 0.06, drum, 18, SPACE_STONE, 0, drum / 2, 0, m),
    drumAt(radius, radius, high - drum, 18, SPACE_PLASTER, 0, (high + drum) / 2, 0, { m: PLASTER }),
    drumAt(radius + 0.07, radius + 0.07, 0.09, 18, SPACE_STONE, 0, drum, 0, m),
    drumAt(radius + 0.13, radius + 0.06, 0.14, 18, SPACE_STONE, 0, high, 0, m),
    ...[0.8, 1.25].flatMap((turn) =>
      ringSet(pane(0.24, 0.4, 0x9ad8ff, true), turn * Math.PI, radius, (high + drum) / 2 - 0.05),
    ),
    ...ringSet(pane(0.2, 0.3, 0xffd890, false), 1.25 * Math.PI + 0.4, radius + 0.04, 0.55 * drum),
  ];
  // The gallery posts end at dome + 0.29, exactly where the brass handrail runs.
  if (level >= 2) {
    parts.push(
      drumAt(radius + 0.22, radius - 0.02, 0.07, 18, SPACE_BASE, 0, dome - 0.08, 0, m),
      hoop(radius + 0.18, 0.022, BRASS_COLOR, dome + 0.29, {}, 24),
      ...Array.from({ length: 12 }, (_, k) =>
        ringSet([boxAt(0.035, 0.3, 0.035, IRON_COLOR, 0, 0, 0)], (k * Math.PI) / 6, radius + 0.18, dome + 0.14),
      ).flat(),
    );
  }
  return [
    ...parts,
    ...placeParts(openDome(radius + 0.02), { y: dome }),
    ...telescope(level, dome + 0.35 * (radius + 0.02)),
  ];
}

/** Its slit looks toward +z. */
function openDome(r: number): BufferGeometry[] {
  const gore = Math.PI / 6;
  // A patch of sphere, bounded by a start angle and width around the axis and by a start and
  // extent down from the top. In three.js an angle of a quarter turn around the axis faces +z.
  const shell = (radius: number, from: number, wide: number, top = 0, down = RIGHT_ANGLE) =>
    new SphereGeometry(radius, 3, 6, from, wide, top, down);
  const parts = [
    coloredMesh(new SphereGeometry(0.95 * r, 16, 6, 0, 2 * Math.PI, 0, RIGHT_ANGLE), SPACE_CHECK_B),
    drumAt(r + 0.05, r + 0.05, 0.07, 18, SPACE_ACCENT, 0, 0.02, 0),
    drumAt(0.13, 0.17, 0.16, 10, BRASS_COLOR, 0, r + 0.02, 0),
    ballAt(0.08, SPACE_AETHER, 0, r + 0.17, 0),
  ];
  // Twelve gores would close the dome; leaving out number 0 opens the slit. Gore 1 starts at 105
  // degrees and gore 11 ends at 435, which is 75, so the gap is 30 degrees wide around +z. The
  // dark sphere inside is what shows through it.
  for (let k = 1; k <= 11; k++) {
    const color = k % 2 ? SPACE_SLATE : jitterColor(SPACE_SLATE, k, 0.07);
    parts.push(coloredMesh(shell(r, RIGHT_ANGLE + (k - 0.5) * gore, gore), color));
  }
  // The offset of half a gore puts the ribs on the joints between panels, including both edges of
  // the slit.
  for (let k = 0; k < 12; k++) {
    const rib = coloredMesh(new TorusGeometry(r + 0.01, 0.022, 4, 6, RIGHT_ANGLE), BRASS_COLOR);
    parts.push(...placeParts([rib], { ry: k * gore - gore / 2 }));
  }
  for (const side of SIDES) {
    // A patch grows from its start angle upward, so the shutter on the lower side must start a
    // full width earlier. That leaves the same 0.06 radians between each shutter and the slit:
    // they cover about 57 to 72 and 108 to 123 degrees.
    const from = RIGHT_ANGLE + side * (gore / 2 + 0.06) - (side < 0 ? gore / 2 : 0);
    parts.push(coloredMesh(shell(r + 0.04, from, gore / 2, 0.1, 0.38 * Math.PI), SPACE_ACCENT));
  }
  return parts;
}

/** Leans out toward +x. */
function telescope(level: number, y: number): BufferGeometry[] {
  // The tube extends from -0.15 to 0.85 of its length around the origin, so the tilt pivots near
  // its lower end and the lens at 0.86 closes the upper one.
  const long = 1 + 0.18 * level;
  const [wide, narrow] = [0.15 + 0.01 * level, 0.1 + 0.01 * level];
  return placeParts(
    [
      drumAt(narrow, wide, long, 12, BRASS_COLOR, 0, 0.35 * long, 0),
      ...[0, 0.4].map((share) => drumAt(0.17, 0.17, 0.05, 12, SPACE_ACCENT, 0, share * long, 0)),
      drumAt(0.12, 0.12, 0.03, 12, SPACE_AETHER, 0, 0.86 * long, 0),
    ],
    { x: 0.1, y, rz: -0.9 },
  );
}
