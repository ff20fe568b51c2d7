/*
 * Describes one map purely as data: a list of placed objects for each place, joined into the map
 * definition at the end together with ground, water, fences, scatter, camps and labels. Nothing
 * links these sections but their coordinates. The same spot is written out again as object
 * positions, ground zone, clear disc, camp and label, so moving a place means editing all of them.
 * The grove, for instance, appears as a zone at (-45, -27), a clear disc and camp at (-45, -25.5)
 * and a label at (-45, -15).
 */
import type { MapDefinition, ObjectPlacement } from '../def';
import { facing, put, ring, route, strew } from './layout';

/** Rune stones around the sacred clearing, in degrees; none where the path comes in, none before the tree. */
const RUNES = [135, 180, 225, 315, 0, 45];

/**
 * The ring callback uses x and z unshifted, so the pillars stand around the origin, inside the
 * plaza of radius 7. Even indices 0, 2 and 4 give a sutun, odd ones a kirikSutun. The kemer at
 * (0.4, -8.2) stands over the path leaving the square: a straight line from (0, -6) to (1.5, -14)
 * is at x 0.41 there, so shifting either one alone pulls them apart.
 */
const square: ObjectPlacement[] = [
  put('dikilitas', 0, -1.2, { rot: 0, scale: 1.35, variant: 0 }),
  ...ring(6, 5.6, 0.52, (x, z, i) => put(i % 2 ? 'kirikSutun' : 'sutun', x, z, { variant: i, scale: 1 })),
  put('kemer', 0.4, -8.2, { rot: 0.1 }),
  put('duvar', -7.6, -5.2, { rot: 0.95, variant: 0 }),
  put('duvar', 7.9, -4.6, { rot: -0.9, variant: 1 }),
  put('duvar', 8.2, 5.6, { rot: 0.75, variant: 2 }),
  put('tasPlaka', -7.6, 1.2, { scale: 1.2 }),
  put('tasPlaka', -9.2, 2.4, { scale: 0.9 }),
  put('tasPlaka', 8.3, -0.9, { scale: 1.1 }),
  put('tasPlaka', 1, -10.6, { scale: 1 }),
];

/**
 * The kopru must stay where the second path and the dere meet: both routes run through z -3 at x
 * 24, so all three move together. Strew reads its numbers as x, z pairs, ten numbers making five
 * lanterns; dropping one number would shift every later pair. The tabela at (-31.6, 8.4) and
 * (31.4, -1.4) stand near the forks at (-30, 6.3) and (30.5, -4).
 */
const wayside: ObjectPlacement[] = [
  put('kopru', 24, -3, { rot: 0 }),
  ...strew('fener', [19.2, -0.9, 29.2, -5.2, -10.5, 3.9, 2.6, -11.6, -24.5, 8.9]),
  put('tabela', -13.2, 5.4, { rot: 0.3 }),
  put('tabela', -31.6, 8.4, { rot: 0.2, variant: 1 }),
  put('tabela', 31.4, -1.4, { rot: -0.2 }),
  put('kuyu', 11.5, 9.5, { rot: 0.4 }),
];

/**
 * The fire at (-15, 19) is the point that the tents and the hedef turn towards. Each of them
 * repeats its own position in the facing call, so a moved tent needs both pairs changed, and a
 * moved fire needs all three calls changed. The two kupaDirek stand on opposite sides of the path
 * that ends at (-12.5, 16.5).
 */
const huntersCamp: ObjectPlacement[] = [
  put('kampAtesi', -15, 19, { rot: 0 }),
  put('cadir', -20.6, 17.6, { rot: facing(-20.6, 17.6, -15, 19) }),
  put('cadir', -17.2, 25, { rot: facing(-17.2, 25, -15, 19) }),
  put('tomruk', -14.6, 21.8, { rot: 0.1, scale: 0.9 }),
  put('tomruk', -12.2, 19.8, { rot: 1.4, scale: 0.9 }),
  ...strew('sandik', [-20.4, 21.4, -12.8, 24.6]),
  ...strew('fici', [-21.4, 20.6, -13.8, 25.2]),
  put('sancak', -10.4, 18.6, { rot: 0.5 }),
  put('avKulesi', -7.4, 25.6, { rot: -0.5 }),
  put('kupaDirek', -13.6, 13.9, { rot: 0.8 }),
  put('kupaDirek', -9.6, 16.6, { rot: 0.8 }),
  put('postSergi', -18.4, 13.4, { rot: 0.2 }),
  put('postSergi', -9.4, 21.8, { rot: -1.1 }),
  put('hedef', -21.8, 24.2, { rot: facing(-21.8, 24.2, -15, 19) }),
];

/**
 * All of this is arranged around (0, -38), which is also the spot of the uluGeyik camp. The
 * uluAgac stands 7.8 from it, just beyond the stones at 7.2, and the kokKemer sits on the last
 * stretch of the path. The four strewn trees are all more than 10 away and so outside the clear
 * disc, cherries on the negative x side and autumn trees on the positive.
 */
const sacredClearing: ObjectPlacement[] = [
  put('uluAgac', 0.5, -45.8, { rot: 0 }),
  ...RUNES.map((degrees, i) => {
    // Math.cos and Math.sin take radians. The two multiples of 45 left out of the list are 90,
    // which would fall at z -30.8 beside the kokKemer, and 270, at z -45.2 by the tree.
    const a = (degrees * Math.PI) / 180;
    // For 180 degrees this gives (-7.2, -38); for 225 about (-5.1, -43.1). The 7.2 and the -38
    // must match the centre used for facing below.
    const [x, z] = [7.2 * Math.cos(a), -38 + 7.2 * Math.sin(a)];
    // Every stone looks at the centre of the circle. The index follows the order of the list, not
    // the angle, so reordering the degrees changes which stone gets which variant and size: 135,
    // 225 and 0 get 1.12, while 180, 315 and 45 get 1.
    return put('runTasi', x, z, { rot: facing(x, z, 0, -38), variant: i, scale: i % 2 ? 1 : 1.12 });
  }),
  put('sunak', 0, -42.2, { rot: 0 }),
  put('kokKemer', -1, -30.2, { rot: 0.08 }),
  ...strew('kiraz', [-10.4, -35, -9.8, -44]),
  ...strew('sonbahar', [10.4, -35.2, 9.9, -43.8]),
];

/**
 * The first eight giant mushrooms surround the larger mantarbas camp and stay outside its clear
 * disc of radius 5; the closest, at (-50.4, -25), is about 5.4 from the centre. The ninth, at
 * (-25.2, -5.6), belongs to the smaller camp at (-22, -2.5), about 4.5 away where the disc ends at
 * 4. The kupaDirek marks the end of the path at (-42.5, -19.5).
 */
const mushroomGrove: ObjectPlacement[] = [
  put('devMantar', -45, -32, { scale: 1.15 }),
  put('devMantar', -50.4, -25, { scale: 1.05 }),
  put('devMantar', -40, -31, { scale: 0.95 }),
  put('devMantar', -52, -19, { scale: 0.9 }),
  put('devMantar', -38.4, -23, { scale: 1 }),
  put('devMantar', -47.6, -16.8, { scale: 0.85 }),
  put('devMantar', -56, -29, { scale: 1.1 }),
  put('devMantar', -42.5, -37.5, { scale: 1 }),
  put('devMantar', -25.2, -5.6, { scale: 0.75 }),
  put('kupaDirek', -40.2, -18.4, { rot: 0.5 }),
  put('tomruk', -49.2, -21.4, { rot: 0.7 }),
];

/**
 * Serves two caliKurdu camps. The den and most of the pieces go with the one at (44, -31), and the
 * den has a clear disc of its own at the same coordinates, to be moved along with it. The last
 * pair of bones, (13.6, -22.4), and both dikenCali lie around the roaming pack at (12, -24)
 * instead.
 */
const wolfDen: ObjectPlacement[] = [
  put('kurtIni', 47.6, -36.2, { rot: facing(47.6, -36.2, 43, -29) }),
  ...strew('kemikler', [41.2, -33.4, 47.4, -29.6, 43.4, -27.4, 39.6, -30, 13.6, -22.4]),
  ...strew('kuru', [53, -31.4, 39.2, -37.6, 50.6, -25.2]),
  put('kupaDirek', 39.2, -24.8, { rot: -0.6 }),
  ...strew('dikenCali', [10, -27, 15.6, -26.6]),
];

/**
 * The camp at (30.5, 25.5) lies between two ponds, and these pieces edge its ground: none comes
 * within the clear radius of 4.5, the nearest being the bones at about 5.3. The entries without
 * options leave rotation and the rest to put.
 */
const marsh: ObjectPlacement[] = [
  ...strew('kuru', [36, 21.4, 47, 31.6, 33.4, 34.4]),
  put('tomruk', 26.6, 21.4, { rot: 0.5 }),
  put('kemikler', 32.6, 20.6),
  put('kutuk', 37.6, 34.2),
];

/**
 * The walls follow the tilt of the plaza at (48, 3), which is turned by 0.12. Two have a rotation
 * of -0.12 and one 1.45, a quarter turn (1.57) away from them, so they stay square to each other.
 * The kemer also has 1.45 and stands where the path ends at (40.5, -2). Changing the plaza's
 * rotation means changing these values too.
 */
const ruins: ObjectPlacement[] = [
  put('kemer', 40.9, -1.6, { rot: 1.45 }),
  put('heykelBasi', 52.6, -0.4, { rot: -0.35 }),
  ...strew('sutun', [42.4, 8.2, 54.4, 9.2], { scale: 1 }),
  ...strew('kirikSutun', [45.2, -3.9, 48.6, 9.4, 55.8, 4.4], { scale: 1 }),
  put('duvar', 49.6, -5, { rot: -0.12, variant: 0 }),
  put('duvar', 56.6, -1.6, { rot: 1.45, variant: 1 }),
  put('duvar', 45.4, 11.2, { rot: -0.12, variant: 2 }),
  put('dikilitas', 41, 4.8, { rot: 1.2 }),
  ...strew('tasPlaka', [44.2, 1.4, 51.4, 5.6, 46.2, 7.2]),
];

/**
 * Single trees, stumps and rocks for the ground between the places. Each stands outside all the
 * clear discs of the map; the tightest is the kaya at (-27.5, -3.5), about 5.6 from the small
 * mushroom camp, whose disc has radius 4. Keep to that when adding more, so the fighting ground
 * stays open.
 */
const between: ObjectPlacement[] = [
  put('mese', -10.5, -8.5, { scale: 1.3 }),
  put('mese', 10.8, -9.4, { scale: 1.2 }),
  ...strew('kiraz', [-14.8, -5.6, 15.2, -8, -3, 13.6]),
  ...strew('sonbahar', [-29.8, -10.4, 32, 3.4]),
  put('kuru', -33.6, 14.2),
  ...strew('kutuk', [-19.8, -11, 29, -14.8]),
  ...strew('kayaYosunlu', [18.8, -9.8, -9.8, -22]),
  put('kaya', -27.5, -3.5, { scale: 1.5 }),
  put('kaya', 33.8, 9.6),
];

/** A sunlit wood with a camp, a mushroom grove, a wolf den, a marsh, ruins and a sacred clearing. */
export const ormanAcikligi: MapDefinition = {
  name: 'Av Ormanı',
  size: [120, 96],
  seed: 11,
  atmosphere: 'gunduz',
  ground: {
    paths: [
      { points: route([-62, 3, -48, 4.5, -37, 5, -26, 7, -15, 3, -5.5, 0.5]), width: 2.6 },
      { points: route([5.5, 0, 13, -2, 20, -3, 28, -3, 34, -4.5, 40.5, -2]), width: 2.6 },
      { points: route([0, -6, 1.5, -14, -3, -21, -2, -28, -0.6, -31.5]), width: 2.4 },
      { points: route([-2.5, 6, -6.5, 12, -12.5, 16.5]), width: 2 },
      { points: route([-30, 6.3, -35.5, -3, -39, -12, -42.5, -19.5]), width: 1.8 },
      { points: route([30.5, -4, 35, -11, 38.5, -19, 41.5, -25]), width: 1.8 },
      { points: route([3.2, 6, 6.5, 13.5, 8.2, 22, 14, 29.5, 26, 31.5, 34, 30.5]), width: 1.8 },
    ],
    plazas: [
      { at: [0, 0], r: 7 },
      { at: [48, 3], size: [15, 12], rot: 0.12, round: 2 },
    ],
    zones: [
      { at: [-45, -27], r: 11, soft: 4, color: 0x3a6a5c, strength: 0.75 },
      { at: [44, -31], r: 9, soft: 3, color: 0x7a6244, strength: 0.8 },
      { at: [31, 26], r: 14, soft: 5, color: 0x5f7036, strength: 0.72 },
      { at: [0, -38], r: 9.5, soft: 3, color: 0x8ccc5a, strength: 0.6 },
      { at: [48, 3], r: 12, soft: 4, color: 0x8f8f66, strength: 0.4 },
      { at: [-15, 19.5], r: 6.5, soft: 3, color: 0x8a7048, strength: 0.5 },
    ],
  },
  water: [
    { type: 'dere', points: route([18, -70, 20, -48, 25.5, -30, 23.2, -14, 24, -3, 25.5, 6, 21.5, 14]), width: 3.4 },
    { type: 'golet', at: [18.5, 19.5], r: 6.6, wobble: 0.2, stretch: [1.3, 1] },
    { type: 'golet', at: [41, 27.5], r: 5, wobble: 0.22, stretch: [1.25, 1] },
    { type: 'golet', at: [-51.5, -33], r: 3.1, wobble: 0.25 },
  ],
  objects: [
    ...square,
    ...wayside,
    ...huntersCamp,
    ...sacredClearing,
    ...mushroomGrove,
    ...wolfDen,
    ...marsh,
    ...ruins,
    ...between,
  ],
  lines: [
    { type: 'cit', points: route([-34, 9.6, -28, 10.4, -22, 10.2, -17.6, 8.6]) },
    { type: 'cit', points: route([-24.6, 15.2, -25.6, 21.4, -23.2, 26.2]) },
    { type: 'cit', points: route([12.4, 3.2, 16.6, 4.6, 19.4, 7.6]) },
  ],
  clear: [
    [0, 0, 8.5],
    [-15, 19.5, 6.5],
    [0, 4, 4],
    [0, -38, 10],
    [-45, -25.5, 5],
    [44, -31, 7.5],
    [47.6, -36.2, 5.5],
    [41, -24.5, 3.5],
    [30.5, 25.5, 4.5],
    [48, 3, 8.5],
    [12, -24, 4.5],
    [-22, -2.5, 4],
  ],
  scatter: [
    { type: 'dikenCali', count: 15, area: { ring: [44, -31, 6.6, 11] }, clear: false, minDist: 2.6 },
    { types: ['sonbahar', 'kuru'], count: 9, area: { ring: [44, -31, 10, 16] }, minDist: 5 },
    { type: 'camKoyu', count: 16, area: { ring: [-45, -27, 9, 15] }, minDist: 4 },
    {
      type: 'mantarIsik',
      count: 44,
      area: { circle: [-45, -27, 12] },
      clear: false,
      cluster: [3, 0.8],
      minDist: 0.5,
    },
    { type: 'mantar', count: 10, area: { circle: [-45, -27, 12] }, minDist: 2 },
    { type: 'egrelti', count: 36, area: { circle: [-45, -27, 13] }, clear: false, cluster: [3, 1.2] },
    { type: 'cicek', count: 70, area: { circle: [0, -38, 9] }, clear: false, cluster: [4, 1] },
    { type: 'egrelti', count: 22, area: { ring: [0, -38, 7.6, 11] }, clear: false, cluster: [2, 1] },
    { type: 'mantarIsik', count: 12, area: { ring: [0, -38, 6, 9.5] }, clear: false, minDist: 1.2 },
    { type: 'kayaYosunlu', count: 6, area: { ring: [48, 3, 8.5, 12] }, minDist: 3, scale: [0.6, 1] },
    {
      type: 'mantarIsik',
      count: 8,
      area: { circle: [0, 0, 9] },
      clear: false,
      near: { plaza: [0.3, 2.5] },
      minDist: 1.5,
    },
    { types: ['cam', 'cam', 'camKoyu'], count: 58, area: { rect: [-58, -46, -8, -8] }, minDist: 4.4 },
    { types: ['mese', 'mese', 'sonbahar'], count: 34, area: { rect: [6, -46, 58, -10] }, minDist: 5.5 },
    { type: 'hus', count: 38, area: { rect: [-58, 9, -4, 46] }, minDist: 3.8 },
    { types: ['mese', 'hus'], count: 16, area: { rect: [28, -2, 58, 46] }, minDist: 5.5 },
    { types: ['mese', 'hus', 'cam'], count: 12, area: { rect: [-4, 30, 28, 46] }, minDist: 5 },
    {
      types: ['cam', 'cam', 'camKoyu', 'camKoyu', 'mese', 'hus'],
      count: 210,
      area: 'border',
      minDist: 3.8,
      scale: [1, 1.5],
    },
    { types: ['kaya', 'kayaYosunlu'], count: 22, minDist: 7 },
    {
      type: 'kayaYosunlu',
      count: 12,
      near: { water: [0.4, 2.2] },
      avoid: { water: 0.3 },
      minDist: 4,
      scale: [0.6, 1],
    },
    { type: 'cakil', count: 44, near: { water: [-0.5, 1.2] }, avoid: { water: -0.6 } },
    { type: 'cakil', count: 50, near: { path: [-0.4, 1.4] }, avoid: { path: -0.6 } },
    { types: ['cali', 'cali', 'caliMeyveli'], count: 70, minDist: 2.6, patch: 0.45 },
    { type: 'cali', count: 56, area: 'border', minDist: 2.4 },
    { type: 'egrelti', count: 66, area: { rect: [-58, -46, -6, -6] }, cluster: [3, 1.4] },
    { type: 'egrelti', count: 45, patch: 0.56, cluster: [3, 1.2] },
    { type: 'mantar', count: 18, patch: 0.5, minDist: 3 },
    { type: 'mantarIsik', count: 24, area: { rect: [-58, -46, -6, -6] }, cluster: [3, 0.8], minDist: 0.5 },
    { type: 'cicek', count: 220, patch: 0.55, cluster: [5, 1.3] },
    { type: 'cicek', count: 40, area: { circle: [18.5, 19.5, 14] }, cluster: [4, 1.1] },
    { type: 'cimenUzun', count: 460, patch: 0.5, cluster: [4, 0.9] },
    { type: 'cimenUzun', count: 120, near: { water: [0.3, 2] }, cluster: [3, 0.6] },
    { type: 'cimen', count: 1800, clear: false },
    { types: ['cimen', 'cimenUzun'], count: 360, area: 'border' },
    { type: 'kamis', count: 84, cluster: [3, 0.5] },
    { type: 'nilufer', count: 9, area: { circle: [18.5, 19.5, 8] }, minDist: 1.8 },
    { type: 'nilufer', count: 7, area: { circle: [41, 27.5, 6] }, minDist: 1.6 },
    { type: 'nilufer', count: 3, area: { circle: [-51.5, -33, 3] }, minDist: 1.2 },
  ],
  spawns: route([0, 3.6, -2.4, 4.6, 2.4, 4.6, -4.4, 3.2, 4.4, 3.2, 0, 6.2]),
  camps: [
    { type: 'mantarbas', at: [-22, -2.5], count: 3, radius: 3, name: 'Mantar Sürüsü', entry: [-19, 5.2] },
    { type: 'mantarbas', at: [-45, -25.5], count: 6, radius: 4.5, name: 'Mantar Koruluğu', entry: [-39.5, -13.5] },
    { type: 'caliKurdu', at: [12, -24], count: 3, radius: 3.5, name: 'Gezgin Sürü', entry: [0.5, -15.5] },
    { type: 'caliKurdu', at: [44, -31], count: 4, radius: 5, name: 'Kurt İni', entry: [36.5, -14] },
    { type: 'golKurbagasi', at: [30.5, 25.5], count: 3, radius: 4, name: 'Bataklık', entry: [16, 30] },
    {
      type: 'yosunGolemi',
      at: [47.6, 2.6],
      count: 1,
      radius: 0,
      name: 'Yıkıntılar',
      entry: [33.5, -4.2],
      facing: -1.2,
    },
    { type: 'uluGeyik', at: [0, -38], count: 1, radius: 0, name: 'Kutsal Açıklık', entry: [-2.6, -23], facing: 0 },
  ],
  labels: [
    { text: 'Meydan', at: [0, 8.6] },
    { text: 'Avcı Kampı', at: [-15, 27.4] },
    { text: 'Mantar Koruluğu', at: [-45, -15] },
    { text: 'Kurt İni', at: [44, -20.5] },
    { text: 'Bataklık', at: [30.5, 35] },
    { text: 'Yıkıntılar', at: [48, 12.5] },
    { text: 'Kutsal Açıklık', at: [0, -27.5] },
  ],
};
