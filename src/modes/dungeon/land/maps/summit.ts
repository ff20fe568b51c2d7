/*
 * Builds the data of one map whose way runs from the camp at high z down to the castle gate at z
 * -80, -z being uphill. Two tables carry the layout. `STEPS` feeds both the ground's tiers and
 * `terraceWalls`, while `RIDGE` gives both mountain lines and, through `valleyAt`, the length of
 * those walls. The object lists are grouped by the stretch of z they dress and are spread into
 * `objects` at the end. Stairs, paths and clear circles repeat the positions of the steps by hand,
 * so a step that moves must be moved there too.
 */
import { clamp } from '../../../../core/math';
import type { LineDef, MapDefinition, MapPoint, ObjectPlacement, RampDef, StepDef } from '../def';
import { pair, put, route, strew } from './layout';

/**
 * Shared by the ramps of all steps. `OPENING` is written for this width: 5.6 to each side of a
 * stair's middle leaves 0.6 m beyond the ramp's half of 5. The paths break off 5 m before and
 * after a step, half of `run`, as at z 51 and 41 around the step at 46.
 */
const RAMP = { width: 10, run: 10 };

interface Step extends StepDef {
  /**
   * The step runs across the valley at this z. It should lie within the ridge's own range, or
   * `valleyAt` can only answer with its fallback.
   */
  readonly z: number;
  /**
   * Must be listed by rising x, because `terraceWalls` joins the end of one opening to the start
   * of the next. With 24 before -24, the first wall at z 12 would run from -54 to 18.4, straight
   * across the stair at -24.
   */
  readonly ramps: readonly (RampDef & { readonly x: number })[];
}

/** Each lifts the ground by 4 m toward the castle. */
const STEPS: readonly Step[] = [
  { z: 46, ramps: [{ ...RAMP, x: 0 }] },
  {
    z: 12,
    ramps: [
      { ...RAMP, x: -24 },
      { ...RAMP, x: 24 },
    ],
  },
  { z: -22, ramps: [{ ...RAMP, x: 14 }] },
  { z: -54, ramps: [{ ...RAMP, x: 0 }] },
];

/** The mountains on the -x side, from the camp to behind the castle; the others mirror them. */
const RIDGE = route([-61, 92, -59, 46, -56, 12, -52, -22, -49, -54, -47, -80, -40, -100, -30, -116]);

/** How far the ridge stands from the middle line here. */
function valleyAt(z: number): number {
  // Walks the ridge segment by segment and relies on z falling from each point to the next. A
  // segment that rose would be skipped for every z, and a level one would divide by zero.
  for (let i = 0; i + 1 < RIDGE.length; i++) {
    const [a, b] = [RIDGE[i], RIDGE[i + 1]] as [MapPoint, MapPoint];
    // Both ends count as inside, so a z on a corner takes the earlier segment. The later one would
    // give the same x there: at z 46 both yield 59.
    if (z > a[1] || z < b[1]) continue;
    // Interpolates x between the two corners and turns it positive, as the ridge lies on the -x
    // side. For z 0, between (-56, 12) and (-52, -22), the share is 12 / 34 and the result about
    // 54.6.
    return -(a[0] + (b[0] - a[0]) * clamp((a[1] - z) / (a[1] - b[1]), 0, 1));
  }
  // Reached only for a z before the first or behind the last ridge point. It equals the ridge's
  // distance at z -80.
  return 47;
}

/** Half of the opening that a wall leaves for a stair. */
const OPENING = 5.6;

/** Walls along a step, from ridge to ridge but for the stairs. */
function terraceWalls({ z, ramps }: Step): LineDef[] {
  // Stops the wall 2 m short of the ridge line on both sides. The steps at z 46, 12, -22 and -54
  // get 57, 54, 50 and 47.
  const end = valleyAt(z) - 2;
  // Each stair closes one wall and opens the next, so n stairs make n + 1 walls. At z 12 the
  // starts are -54, -18.4 and 29.6 and the ends -29.6, 18.4 and 54, which leaves 11.2 m free
  // around each stair.
  const starts = [-end, ...ramps.map(({ x }) => x + OPENING)];
  const ends = [...ramps.map(({ x }) => x - OPENING), end];
  // With `gate` off, `placeLine` drops no piece near a path, so the gaps come from the openings
  // alone. Points run from -x to +x, which gives the pieces a turn of 0 and keeps their own +z
  // side toward the camp.
  return starts.map((x0, i) => ({
    type: 'setDuvar',
    gate: false,
    variants: [0, 1, 2],
    points: route([x0, z, ends[i] ?? end, z]),
  }));
}

/**
 * Each piece stands within 11 m of (0, 74), the circle that `clear` keeps free of scattered
 * things; the right tent comes closest to its rim with 10.98 m. The tents are written singly
 * because their turns are mirrored, and `pair` gives both sides the same details.
 */
const exilesCamp: ObjectPlacement[] = [
  put('kampAtesi', 0, 73.5, { rot: 0 }),
  put('kurkCadir', -9.5, 79, { rot: 0.7 }),
  put('kurkCadir', 9.5, 79.5, { rot: -0.7 }),
  put('kizak', -9.2, 74.6, { rot: 0.9 }),
  put('sandik', 6.4, 76.8, { rot: -1.2 }),
  put('zirhYigini', 7.8, 71.2),
  ...pair('sancakDiregi', 4.5, 83, { rot: 0 }),
];

/**
 * Dresses the ground before the first step, at z 50.5 to 76. The two `buzRunTasi` flank the path:
 * it is 3.2 m wide, so at x 3.6 their centres are 2 m from its edge.
 */
const siegeField: ObjectPlacement[] = [
  put('kusatmaKalintisi', -34, 76, { rot: 0.6 }),
  put('kusatmaKalintisi', -40, 56, { rot: -0.4 }),
  put('kusatmaKalintisi', 40, 76, { rot: 2.4 }),
  put('kirikHeykel', -14, 50.5, { rot: 0.4 }),
  put('kirikHeykel', 16, 50.5, { rot: -0.5 }),
  ...strew('mezarAniti', [-48, 66, 22, 70, 48, 54.5]),
  ...strew('zirhYigini', [-28.4, 59, 26.4, 63]),
  put('devKilic', 44, 62, { rot: 0.3 }),
  ...pair('sancakDiregi', 6.8, 56.5, { rot: 0 }),
  ...pair('buzRunTasi', 3.6, 62, { rot: 0 }),
];

/**
 * These are the x of each ramp in `STEPS` with the z of its step. Nothing links the two, so a ramp
 * moved only there would leave its stair behind.
 */
const stairs = route([0, 46, -24, 12, 24, 12, 14, -22, 0, -54]).map(([x, z]) => put('devMerdiven', x, z, { rot: 0 }));

/**
 * Lines both sides between the steps at z 46 and 12. The statues' quarter turns make them look at
 * the middle line from either side. Their variants alternate along a row and across it: 0, 1, 0 on
 * the left against 1, 0, 1 on the right.
 */
const avenue: ObjectPlacement[] = [
  ...[40, 29, 18].flatMap((z, i) => [
    put('devHeykel', -16, z, { rot: Math.PI / 2, variant: i % 2 }),
    put('devHeykel', 16, z, { rot: -Math.PI / 2, variant: (i + 1) % 2 }),
  ]),
  ...[43, 33, 23].flatMap((z, i) => [
    put('devSutun', -27, z, { rot: 0, variant: i === 1 ? 1 : 0 }),
    put('devSutun', 27, z, { rot: 0, variant: i === 2 ? 1 : 0 }),
  ]),
  put('devSutun', -38, 36, { rot: 0.35, variant: 2 }),
  put('devSutun', 40, 28, { rot: -0.2, variant: 2 }),
  ...pair('ayazMesalesi', 6.8, 38.5),
  ...pair('sancakDiregi', 8, 24, { rot: 0 }),
  ...pair('buzRunTasi', 30, 18.5, { rot: 0 }),
];

/**
 * Between the steps at z 12 and -22. The three `buzYarigi` form a row along x near z -6, and the
 * quarter turn of `tasKopruDev` lays its own x axis along z, across that row.
 */
const gargoyleTerrace: ObjectPlacement[] = [
  put('buzYarigi', 0, -6, { rot: 0, scale: 1.25, variant: 0 }),
  put('buzYarigi', -15, -5.5, { rot: 0.12, scale: 1.1, variant: 1 }),
  put('buzYarigi', 15, -6.5, { rot: -0.1, scale: 1.1, variant: 2 }),
  put('tasKopruDev', 0, -6, { rot: Math.PI / 2 }),
  put('gozcuKulesi', -41, -9, { rot: 0.4 }),
  put('gozcuKulesi', 41, -2, { rot: -0.6 }),
  put('kirikHeykel', -20.5, -15.5, { rot: 0.8 }),
  put('kirikHeykel', 34.5, -16, { rot: -1.1 }),
  put('devZincir', -12, -16, { rot: 0.15 }),
  put('devCan', -33, 4, { rot: 0.5 }),
  ...pair('ayazMesalesi', 6.8, -7.5),
  ...pair('sancakDiregi', 30, 3.5, { rot: 0 }),
  ...pair('sancakDiregi', 18, 3.5, { rot: 0 }),
  ...pair('buzRunTasi', 3.4, 4.5, { rot: 0 }),
];

/**
 * Between the steps at z -22 and -54. Entries without `rot` or `scale` have them drawn when they
 * are placed, so here the turn is fixed mostly for the large pieces and the banners.
 */
const dragonsLair: ObjectPlacement[] = [
  put('devKilic', -2, -26, { rot: 0.5 }),
  put('ejderKemigi', 6, -37, { rot: 0.6 }),
  put('ejderKemigi', -39, -40, { rot: 0 }),
  put('ejderKemigi', 33, -45, { rot: -0.5 }),
  put('devZincir', 25, -36, { rot: 0.9 }),
  ...strew('mezarAniti', [30, -28.4, 20.6, -48.6]),
  put('zirhYigini', -12.6, -38.4),
  put('kirikHeykel', 39.5, -34, { rot: -1.3 }),
  put('ayazMesalesi', 8.4, -28.6),
  ...pair('sancakDiregi', 6.8, -45, { rot: 0 }),
];

/**
 * Between the last step and the gate wall at z -80, around the plaza at (0, -67). The statues turn
 * by 0.25 inward, so they look down the slope and slightly toward the middle line.
 */
const ceremonialSquare: ObjectPlacement[] = [
  put('donmusCesme', -25, -63, { rot: 0 }),
  put('devHeykel', -18, -74, { rot: 0.25 }),
  put('devHeykel', 18, -74, { rot: -0.25 }),
  put('devCan', 26, -63.5, { rot: -0.4 }),
  ...pair('ayazMesalesi', 7.2, -76.5),
  ...pair('ayazMesalesi', 6.8, -61.5),
  ...pair('sancakDiregi', 12, -78, { rot: 0 }),
  ...pair('devSutun', 33.5, -72, { rot: 0 }),
  ...pair('mezarAniti', 38, -62, { rot: 0 }),
  ...pair('buzRunTasi', 14, -60, { rot: 0 }),
];

/**
 * The gate stands in the gap that the two `surDuvar` lines leave between x -11.3 and 11.3. Those
 * lines end at 45, again 2 m inside the ridge's 47. `sato` lies at z -122, beyond half the map's
 * depth plus its margin (85 + 30), as scenery behind the gate. The single `dagSirti` pieces need
 * opposite turns on each side, so `pair` does not serve.
 */
const castle: ObjectPlacement[] = [
  put('devKapi', 0, -80, { rot: 0 }),
  put('buzDiken', 0, -84.5, { rot: 0, scale: 1.4 }),
  put('sato', 0, -122, { rot: 0 }),
  put('dagSirti', -36, -108, { rot: -0.9, scale: 1.5 }),
  put('dagSirti', 36, -108, { rot: 0.9, scale: 1.5 }),
  put('dagSirti', -48, -92, { rot: -1.25, scale: 1.3 }),
  put('dagSirti', 48, -92, { rot: 1.25, scale: 1.3 }),
];

/** A long climb over four terraces, from an exiles' camp to the gate of a frozen castle. */
export const ayazZirvesi: MapDefinition = {
  name: 'Ayaz Zirvesi',
  size: [110, 170],
  seed: 91,
  margin: 30,
  atmosphere: 'gunduz',
  atmospheres: {
    gunduz: {
      fog: 0x9fb2c8,
      fogNear: 55,
      fogFar: 150,
      sky: 0xc8d8ea,
      earth: 0x6f8098,
      ambient: 0.95,
      sun: 0xdfe8f4,
      sunPower: 1.35,
      cloud: 0.26,
      motes: { color: 0xffffff, power: 0.45, size: 0.06, blink: 0.3 },
    },
    gunBatimi: {
      fog: 0xa898b4,
      fogNear: 50,
      fogFar: 140,
      sky: 0xb8bcf0,
      earth: 0x6c74a4,
      ambient: 1.25,
      sun: 0xffdccc,
      sunPower: 2.4,
    },
    gece: {
      fog: 0x0e1628,
      fogNear: 42,
      fogFar: 125,
      sky: 0x6f8fd0,
      earth: 0x1c2a48,
      motes: { color: 0x8fd0ff, power: 1.2, size: 0.09, blink: 0.9 },
    },
  },
  liquid: 'su',
  weather: { kind: 'kar', amount: 0.6 },
  vista: { anchor: 'kule' },
  ground: {
    theme: 'kar',
    tiers: { rise: 4, steps: STEPS },
    paths: [
      { points: route([0, 86, 0, 78, 0, 66, 0, 56, 0, 51]), width: 3.2 },
      { points: route([0, 41, 0, 30, 0, 22, -8, 19, -18, 18.5, -24, 17]), width: 3 },
      { points: route([8, 19, 18, 18.5, 24, 17]), width: 3 },
      { points: route([-24, 7, -16, 3, -6, 2.5, 0, 2]), width: 3 },
      { points: route([24, 7, 16, 3, 6, 2.5, 0, 2]), width: 3 },
      { points: route([0, -14, 6, -16, 12, -16.5, 14, -17]), width: 3 },
      { points: route([14, -27, 10, -32, 5, -38, 1, -44, 0, -49]), width: 3 },
      { points: route([0, -59, 0, -68, 0, -76]), width: 3.6 },
    ],
    plazas: [
      { at: [0, 74], r: 8 },
      { at: [0, -67], size: [28, 18], round: 2 },
    ],
    zones: [
      { at: [-24, -39], r: 11, soft: 2.5, color: 0x9ad2ee, strength: 0.96, style: 'buz', stretch: [1.35, 0.9] },
      { at: [0, -6], r: 6, soft: 2, color: 0x9fd4ee, strength: 0.85, style: 'buz', stretch: [3.2, 0.6] },
      { at: [-22, 62], r: 14, soft: 5, color: 0x8e9cae, strength: 0.6 },
      { at: [0, -67], r: 15, soft: 4, color: 0x7f8ea4, strength: 0.75, style: 'kaya', stretch: [1.3, 0.8] },
      { at: [0, -4], r: 16, soft: 5, color: 0x8796ab, strength: 0.55, style: 'kaya', stretch: [1.7, 0.6] },
      { at: [0, 28], r: 12, soft: 4, color: 0x94a3b8, strength: 0.6, style: 'kaya', stretch: [0.7, 1.5] },
      { at: [6, -38], r: 10, soft: 4, color: 0x8b97a6, strength: 0.5 },
      { at: [0, 74], r: 11, soft: 4, color: 0xa3b4c6, strength: 0.6 },
    ],
  },
  objects: [
    ...exilesCamp,
    ...siegeField,
    ...stairs,
    ...avenue,
    ...gargoyleTerrace,
    ...dragonsLair,
    ...ceremonialSquare,
    ...castle,
  ],
  lines: [
    { type: 'dagSirti', gate: false, variants: [0, 1, 2], points: RIDGE },
    {
      type: 'dagSirti',
      gate: false,
      variants: [0, 1, 2],
      points: RIDGE.map(([x, z]): MapPoint => [-x, z]).reverse(),
    },
    ...STEPS.flatMap(terraceWalls),
    { type: 'surDuvar', gate: false, variants: [0, 1, 2], points: route([-45, -80, -11.3, -80]) },
    { type: 'surDuvar', gate: false, variants: [0, 2, 1], points: route([11.3, -80, 45, -80]) },
  ],
  clear: [
    [0, 74, 11],
    [0, 46, 8],
    [-24, 12, 8],
    [24, 12, 8],
    [14, -22, 8],
    [0, -54, 8],
    [0, -67, 15],
    [0, 26, 12],
    [-24, -39, 18],
    [0, -6, 9],
    [-28, -12, 6],
    [28, -15, 5],
    [-30, 28, 5],
    [31, 24, 5],
  ],
  scatter: [
    { types: ['karliKaya', 'buzSivri'], count: 70, area: 'border', minDist: 5, scale: [1.3, 2] },
    { types: ['karliCam', 'donmusAgac'], count: 70, area: 'border', minDist: 4.5, scale: [1, 1.5] },
    { types: ['karliCam', 'donmusAgac'], count: 24, minDist: 7, patch: 0.4, avoid: { path: 3 } },
    { types: ['karliKaya', 'buzKaya', 'buzSivri'], count: 36, minDist: 7, avoid: { path: 2 } },
    { type: 'karYigini', count: 60, minDist: 5, patch: 0.4 },
    { type: 'donukOt', count: 220, patch: 0.5, cluster: [4, 0.9] },
    { type: 'cakil', count: 60, near: { path: [-0.4, 1.4] }, avoid: { path: -0.6 }, tint: 0xa8b8ca },
  ],
  spawns: route([0, 77, -2.4, 78, 2.4, 78, -4.4, 76.6, 4.4, 76.6, 0, 80]),
  respawns: route([0, 77, -11, 44, -36, 7, 24, -31, -19, -58]),
  camps: [
    {
      type: 'ayazMuhafizi',
      at: [-36, 66],
      count: 3,
      radius: 2,
      name: 'Kuşatma Devriyesi',
      entry: [-14, 70],
      patrol: route([-36, 66, -26, 54, -13, 58, -22, 68]),
    },
    {
      type: 'ayazMuhafizi',
      at: [13, 60],
      count: 3,
      radius: 2,
      name: 'Doğu Devriyesi',
      entry: [12, 70],
      patrol: route([13, 60, 30, 55, 38, 68]),
      patrolMode: 'gitgel',
      patrolWait: 2,
    },
    {
      type: 'ayazDevi',
      at: [-8, 33],
      count: 1,
      radius: 0,
      name: 'Devler Caddesi',
      entry: [0, 43],
      patrol: route([-8, 33, -8, 17.5, 8, 17.5, 8, 33]),
      giant: true,
      aggro: 10,
    },
    { type: 'ayazMuhafizi', at: [-31, 28], count: 3, radius: 3, name: 'Batı Sütun Nöbeti', entry: [-31, 40] },
    { type: 'ayazMuhafizi', at: [32, 24], count: 3, radius: 3, name: 'Doğu Sütun Nöbeti', entry: [33, 37] },
    { type: 'kiragiGargoyli', at: [-28, -12], count: 2, radius: 3, name: 'Gargoyl Yuvası', entry: [-30, 2] },
    { type: 'kiragiGargoyli', at: [29, -14], count: 1, radius: 2, name: 'Kule Gargoylü', entry: [24, -2] },
    {
      type: 'ayazMuhafizi',
      at: [-16, 0],
      count: 3,
      radius: 2,
      name: 'Köprü Devriyesi',
      entry: [-34, 7],
      patrol: route([-16, 0, 16, 0]),
      patrolMode: 'gitgel',
      patrolWait: 2.5,
    },
    {
      type: 'kiragiEjderi',
      at: [-10, -30],
      count: 1,
      radius: 0,
      name: 'Ejder İni',
      entry: [22, -30],
      patrol: route([-10, -30, -24, -27, -39, -32, -39, -47, -24, -50, -10, -45]),
      giant: true,
      aggro: 11,
    },
    {
      type: 'satoBekcisi',
      at: [0, -72],
      count: 1,
      radius: 0,
      name: 'Şato Kapısı',
      entry: [0, -57],
      facing: 0,
      giant: true,
      aggro: 11,
    },
  ],
  events: [
    { type: 'kuleAtesi', id: 'kuleAtesi', every: [30, 44], first: 12 },
    { type: 'ejderGecisi', id: 'ejderGecisi', every: [40, 58], first: 24 },
    {
      type: 'cig',
      id: 'cig',
      every: [36, 52],
      first: 34,
      damage: 66,
      lanes: [
        { from: [-56, 60], to: [-16, 58], width: 8 },
        { from: [56, 30], to: [20, 32], width: 8 },
        { from: [-54, -2], to: [-12, -3], width: 8 },
        { from: [52, -36], to: [18, -38], width: 8 },
        { from: [-48, -66], to: [-12, -66], width: 8 },
      ],
    },
    { type: 'tipi', id: 'tipi', every: [80, 110], first: 60, damage: 17 },
  ],
  labels: [
    { text: 'Sürgün Kampı', at: [0, 85] },
    { text: 'Kuşatma Alanı', at: [-30, 72] },
    { text: 'Devler Caddesi', at: [0, 44.5] },
    { text: 'Gargoyl Terası', at: [0, 9.5] },
    { text: 'Ejder İni', at: [-24, -24.5] },
    { text: 'Tören Meydanı', at: [0, -57.5] },
  ],
};
