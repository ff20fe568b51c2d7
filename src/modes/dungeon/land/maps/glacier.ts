/*
 * Describes a snow map as data, from hand-placed objects to camps, timed events and three sets of
 * atmosphere values. The object lists are joined in the definition, where the same places return
 * as zones, clear discs, camps and labels, tied together only by matching coordinates. The default
 * atmosphere is named by its key in the set. Water, paths and bridge meet at shared points, and
 * the wall along z -44 closes off the side with the frozen fall, so a change to one section often
 * calls for a change in another.
 */
import type { MapDefinition, ObjectPlacement } from '../def';
import { facing, put, ring, route, strew } from './layout';

/**
 * Camp pieces sit around the plaza at (0, 10), with the spawn points between the fire and the two
 * sancak. These banners stand at x -2.8 and 2.8, beside a path 2.6 wide, which leaves 1.5 free on
 * each side. The buzKopru is far from the camp but listed here: it must stay at (29, 0.3), a point
 * of the second path, where the dere passes at (29, 0). The first balikDeligi needs the ice zone
 * around (-19, 23) under it.
 */
const furCamp: ObjectPlacement[] = [
  put('kampAtesi', 0, 9.5, { rot: 0 }),
  put('kurkCadir', -9.6, 14.6, { rot: 0.9 }),
  put('kurkCadir', 9.4, 15.4, { rot: -0.8 }),
  put('kurkCadir', -11.5, 5.5, { rot: 1.6 }),
  put('kizak', 12.6, 8.8, { rot: 0.5 }),
  put('kizak', -7.4, 18.4, { rot: 1.8 }),
  put('balikDeligi', -18.5, 22.5, { rot: 0.4 }),
  put('sandik', -5.4, 16, { rot: 0.8 }),
  put('fici', 6.2, 15),
  put('sancak', -2.8, 18, { rot: 0 }),
  put('sancak', 2.8, 18, { rot: 0 }),
  ...strew('tasIsaret', [3.2, 1.6, -8.6, 6.4, 9.4, 7.6, 2.6, 26.4]),
  ...strew('fener', [2.8, -5.4, 13.6, 3.2, -13.4, 12.6, 11.8, 17.8, 1.8, 22]),
  put('buzKopru', 29, 0.3, { rot: 0 }),
];

/**
 * The fight takes place at the middle of the lake, so all nine pieces stand outside the clear disc
 * of radius 12 around (3, -25). The kristalSunak is closest at 12.5, which leaves little room to
 * move it inwards. The buzKemer stands just past the end of the path at (2, -9.5) and forms the
 * way in. The two rear buzSivri, at x -8.5 and 13.5, are outside the fall, which is 13 wide and
 * centred on x 0.
 */
const frozenLake: ObjectPlacement[] = [
  put('kristalSunak', 3, -37.5, { rot: 0 }),
  put('mamutIskeleti', 16.5, -30.5, { rot: -0.6 }),
  put('buzKemer', 2, -11, { rot: 0.04 }),
  put('donmusSavasci', -9.5, -31.5, { rot: 0.8 }),
  put('donmusSavasci', -5.5, -34.5, { rot: 0.5 }),
  put('buzSivri', -15.5, -27.5, { scale: 1.3 }),
  put('buzSivri', 21.5, -27.5, { scale: 1.2 }),
  put('buzSivri', -8.5, -39, { scale: 1.2 }),
  put('buzSivri', 13.5, -39.5, { scale: 1.3 }),
];

/**
 * The camp lies at (-36, -22) with a clear radius of 6, beside a pond to its negative x side. The
 * ice blocks and the snowy rock stay outside that radius, the nearest at about 6.9. The fishing
 * hole and the bones are inside it, about 5.1 and 3.7 from the centre. The kizak stands near the
 * end of the path at (-30, -18), so it should move if that path does.
 */
const walrusCove: ObjectPlacement[] = [
  ...strew('buzKaya', [-42.4, -19.4, -28.6, -25.6]),
  put('karliKaya', -35.6, -31.6),
  put('balikDeligi', -33.5, -26.5, { rot: 1 }),
  put('kemikler', -38.6, -24.6),
  put('kizak', -28.6, -14.6, { rot: -0.7 }),
];

/**
 * The ring is shifted to the camp centre at (46, -8) and flattened along z: 8.6 times 0.85 is
 * about 7.3. That still clears the disc of radius 6.5 there; a factor below about 0.76 would bring
 * trees into it. Sizes repeat every three trees as 1.05, 1.17 and 1.29, so with seven trees the
 * first and last are both 1.05.
 */
const foxGrove: ObjectPlacement[] = [
  ...ring(7, 8.6, 0.4, (x, z, i) =>
    put('karliCam', 46 + x, -8 + z * 0.85, { variant: i, scale: 1.05 + (i % 3) * 0.12 }),
  ),
  put('karliKaya', 50.6, -4.6),
  put('kemikler', 43.6, -10.6),
  put('donmusAgac', 51.6, -11.6),
];

/**
 * The cave mouth turns towards (40, 29), the centre of both the camp and its clear disc, and
 * stands about 9.9 away, beyond the radius of 7. The first two arguments of facing repeat the
 * cave's own position and must change with it. The frozen warrior and the ice spikes also keep
 * outside the disc, while the bones lie within it. The tasIsaret marks the arrival of the path
 * that ends at (34.5, 26.5).
 */
const iceCave: ObjectPlacement[] = [
  put('buzMagara', 46.5, 36.5, { rot: facing(46.5, 36.5, 40, 29) }),
  put('donmusSavasci', 37.6, 36.4, { rot: 2.8 }),
  ...strew('buzSivri', [49.4, 28.4, 39.4, 38.8]),
  ...strew('kemikler', [43.6, 31.2, 37.4, 26.6]),
  put('tasIsaret', 33.4, 29.2),
];

/**
 * The offsets are added to the camp centre (-38, 26), and z is flattened to 0.9, so the ring is
 * slightly oval. Odd indices give a karYigini at scale 1.25, even ones a karliKaya at scale 1,
 * three of each in turn; an odd number of pieces would put two rocks side by side. Both iglo look
 * at the centre from the negative x side, leaving the side where the path arrives at (-33, 24)
 * free.
 */
const snowballSlope: ObjectPlacement[] = [
  ...ring(6, 7.2, 1.1, (x, z, i) =>
    put(i % 2 ? 'karYigini' : 'karliKaya', -38 + x, 26 + z * 0.9, { variant: i, scale: 1 + (i % 2) * 0.25 }),
  ),
  put('iglo', -46.5, 33.5, { rot: facing(-46.5, 33.5, -38, 26) }),
  put('iglo', -45.5, 19.5, { rot: facing(-45.5, 19.5, -38, 26) }),
];

/**
 * Frames the camp with three pairs, each with one piece on either side of x 0 and slightly uneven
 * coordinates. All six are outside the camp's clear disc of radius 9, and also outside those of
 * the small roaming camps at (13, 14) and (-16, -6). The scale given to strew is one option object
 * for the whole list, so a different size for one tree needs an entry of its own.
 */
const aroundCamp: ObjectPlacement[] = [
  ...strew('donmusAgac', [-17.4, 9.4, 17.4, 9.6]),
  ...strew('karliCam', [-13.6, 24.6, 14.8, 24.4], { scale: 1.15 }),
  ...strew('buzKaya', [8.6, -3.4, -10.6, -1.8]),
];

/** A snowed-in valley under a wall of ice, with a frozen fall and a frozen lake. */
export const buzulVadisi: MapDefinition = {
  name: 'Buzul Vadisi',
  size: [120, 96],
  seed: 67,
  margin: 28,
  atmosphere: 'gunduz',
  atmospheres: {
    gunduz: {
      fog: 0xc6dcee,
      fogNear: 50,
      fogFar: 135,
      sky: 0xeaf4ff,
      earth: 0x8fa6c0,
      sun: 0xfff4e6,
      motes: { color: 0xffffff, power: 0.5, size: 0.06, blink: 0.3 },
    },
    gunBatimi: {
      fog: 0xdcbccc,
      fogNear: 46,
      fogFar: 125,
      sky: 0xb4c2f6,
      earth: 0x7c88bc,
      ambient: 1.25,
      sun: 0xffd8ca,
      sunPower: 2.3,
    },
    gece: {
      fog: 0x14223c,
      fogNear: 38,
      fogFar: 110,
      sky: 0x7fa6e6,
      earth: 0x263a5c,
      motes: { color: 0x8fffe0, power: 1.2, size: 0.09, blink: 0.9 },
    },
  },
  liquid: 'su',
  weather: { kind: 'kar', amount: 0.4 },
  waterColors: { shallow: 0xa6e0f2, deep: 0x1f5a94, foam: 0xffffff },
  ground: {
    theme: 'kar',
    paths: [
      { points: route([0, 3, 1, -4, 2, -9.5]), width: 2.4 },
      { points: route([6, 8, 16, 4, 24, 1, 29, 0.3, 36, -2, 41, -5]), width: 2.2 },
      { points: route([5, 13, 16, 18, 27, 23, 34.5, 26.5]), width: 2 },
      { points: route([-6, 12, -16, 16, -27, 21, -33, 24]), width: 2 },
      { points: route([-5, 5, -14, -2, -22, -10, -30, -18]), width: 2 },
      { points: route([0, 17, 0, 31, -1, 50]), width: 2.6 },
    ],
    plazas: [{ at: [0, 10], r: 7 }],
    zones: [
      { at: [3, -25], r: 13, soft: 2.5, color: 0x9ad2ee, strength: 0.96, style: 'buz', stretch: [1.5, 1] },
      { at: [-19, 23], r: 6.5, soft: 2, color: 0xa4d8f0, strength: 0.92, style: 'buz', stretch: [1.3, 1] },
      { at: [24, 12], r: 5.5, soft: 2, color: 0xa4d8f0, strength: 0.92, style: 'buz' },
      { at: [-14, -9], r: 5, soft: 2, color: 0xa4d8f0, strength: 0.9, style: 'buz', stretch: [1, 1.4] },
      { at: [0, -45], r: 11, soft: 4, color: 0x7f97b4, strength: 0.7, style: 'kaya', stretch: [5.5, 0.5] },
      { at: [40, 29], r: 9, soft: 4, color: 0x9aaec4, strength: 0.6, style: 'kaya' },
      { at: [-36, -22], r: 9, soft: 4, color: 0x9cb2c8, strength: 0.7 },
      { at: [46, -8], r: 10, soft: 5, color: 0xb9cbdc, strength: 0.5 },
    ],
  },
  water: [
    { type: 'golet', at: [-46, -28], r: 6.4, wobble: 0.2, stretch: [1.25, 1] },
    { type: 'golet', at: [51, 14.5], r: 5.2, wobble: 0.22 },
    { type: 'dere', points: route([22, -20, 27, -11, 29, 0, 34, 8.5, 43, 13, 48, 14.5]), width: 2.8 },
  ],
  falls: [{ at: [0, -42.4], width: 13, height: 9, back: 4, kind: 'buz' }],
  objects: [...furCamp, ...frozenLake, ...walrusCove, ...foxGrove, ...iceCave, ...snowballSlope, ...aroundCamp],
  lines: [
    { type: 'buzulDuvar', gate: false, points: route([-66, -44, 66, -44]) },
    { type: 'buzulDuvar', gate: false, points: route([-63, -8, -63, -44]) },
    { type: 'buzulDuvar', gate: false, points: route([63, -44, 63, -8]) },
  ],
  clear: [
    [0, 10, 9],
    [0, 13, 5],
    [3, -25, 12],
    [-38, 26, 6.5],
    [46, -8, 6.5],
    [-36, -22, 6],
    [40, 29, 7],
    [13, 14, 4],
    [-16, -6, 4],
  ],
  scatter: [
    {
      types: ['karliKaya', 'buzSivri'],
      count: 60,
      area: { rect: [-88, -72, 88, -49] },
      minDist: 5,
      clear: false,
      scale: [1.3, 2],
    },
    { type: 'buzParcasi', count: 9, area: { circle: [-46, -28, 8] }, minDist: 2 },
    { type: 'buzParcasi', count: 7, area: { circle: [51, 14.5, 6.5] }, minDist: 2 },
    { type: 'buzParcasi', count: 10, minDist: 3 },
    { type: 'buzSivri', count: 12, area: { ring: [3, -25, 17, 23] }, minDist: 4, scale: [0.9, 1.3] },
    { type: 'buzCicegi', count: 50, area: { ring: [3, -25, 14, 21] }, clear: false, cluster: [3, 0.7] },
    { type: 'karYigini', count: 14, area: { circle: [-38, 26, 12] }, minDist: 3 },
    { type: 'karliCam', count: 110, minDist: 4.6, patch: 0.4 },
    { type: 'karliCam', count: 30, area: { rect: [-58, 4, -8, 46] }, minDist: 4.2 },
    { type: 'donmusAgac', count: 26, minDist: 8 },
    { types: ['karliCam', 'karliCam', 'donmusAgac'], count: 180, area: 'border', minDist: 3.6, scale: [1, 1.4] },
    { type: 'buzKaya', count: 24, minDist: 8 },
    { type: 'karliKaya', count: 26, minDist: 8 },
    { types: ['buzKaya', 'karliKaya'], count: 14, near: { water: [0.8, 3] }, minDist: 4 },
    { type: 'buzSivri', count: 16, minDist: 10 },
    { types: ['karliKaya', 'buzKaya', 'buzSivri'], count: 50, area: 'border', minDist: 5, scale: [1.1, 1.6] },
    { type: 'karYigini', count: 50, minDist: 5, patch: 0.4 },
    { type: 'karYigini', count: 40, area: 'border', minDist: 4 },
    { type: 'tasIsaret', count: 10, near: { path: [1.2, 2.6] }, minDist: 12 },
    { type: 'kemikler', count: 7, minDist: 14 },
    { type: 'cakil', count: 60, near: { path: [-0.4, 1.4] }, avoid: { path: -0.6 }, tint: 0xa8b8ca },
    { type: 'cakil', count: 40, near: { water: [0.2, 1.6] }, tint: 0x8fa2b8 },
    { type: 'donukOt', count: 420, patch: 0.46, cluster: [4, 0.9] },
    { type: 'donukOt', count: 120, near: { water: [0.4, 2.4] }, cluster: [3, 0.7] },
    { type: 'donukOt', count: 140, area: 'border', cluster: [3, 0.9] },
    { type: 'buzCicegi', count: 90, patch: 0.56, cluster: [3, 0.7] },
  ],
  spawns: route([0, 13.8, -2.4, 14.8, 2.4, 14.8, -4.4, 13.4, 4.4, 13.4, 0, 16.4]),
  camps: [
    { type: 'kartopak', at: [13, 14], count: 3, radius: 3, name: 'Gezgin Kartopaklar', entry: [8, 12] },
    { type: 'kartopak', at: [-38, 26], count: 6, radius: 4.5, name: 'Kartopu Yamacı', entry: [-28, 20] },
    { type: 'buzTilkisi', at: [-16, -6], count: 2, radius: 3, name: 'Gezgin Tilkiler', entry: [-8, 1] },
    { type: 'buzTilkisi', at: [46, -8], count: 4, radius: 4.5, name: 'Tilki Korusu', entry: [35, -1] },
    { type: 'buzdisiMors', at: [-36, -22], count: 3, radius: 4.5, name: 'Mors Koyu', entry: [-25, -12] },
    { type: 'karAdami', at: [40, 29], count: 1, radius: 0, name: 'Buz Mağarası', entry: [28, 22], facing: -2.2 },
    { type: 'buzulMamutu', at: [3, -26], count: 1, radius: 0, name: 'Donmuş Göl', entry: [2, -8], facing: 0 },
  ],
  events: [
    {
      type: 'cig',
      id: 'cig',
      every: [30, 46],
      first: 10,
      lanes: [
        { from: [-28, -41], to: [-22, -4], width: 8 },
        { from: [28, -41], to: [16, -6], width: 8 },
        { from: [-60, 2], to: [-24, 10], width: 7 },
        { from: [60, -24], to: [30, -10], width: 7 },
        { from: [-6, -40], to: [0, 2], width: 9 },
      ],
    },
    { type: 'sarkit', id: 'sarkit', every: [26, 40], first: 18 },
    { type: 'buzCatlagi', id: 'buzCatlagi', every: [36, 52], first: 28 },
    { type: 'tipi', id: 'tipi', every: [80, 110], first: 46 },
  ],
  labels: [
    { text: 'Kürk Kampı', at: [0, 19] },
    { text: 'Donmuş Göl', at: [3, -10.5] },
    { text: 'Mors Koyu', at: [-36, -13] },
    { text: 'Tilki Korusu', at: [46, 2.5] },
    { text: 'Buz Mağarası', at: [40, 39] },
    { text: 'Kartopu Yamacı', at: [-38, 36] },
  ],
};
