/** What grows and lies outside the walls, by the land's kind; ids are those of the scenery catalogue. */

/** Id, share within its place, smallest and largest size. */
export type Growth = readonly [id: string, share: number, min: number, max: number];

export interface WildRecipe {
  /** Share of the land under trees, 0 to 1, and metres from grove to grove. */
  readonly woods: number;
  readonly span: number;
  /** Metres between two trees of a grove. */
  readonly gap: number;
  /** Trees of a grove: neighbours are mostly of one kind. */
  readonly trees: readonly Growth[];
  /** Along the edge of a grove. */
  readonly edge: readonly Growth[];
  /** In the open, so many to 100 m². */
  readonly open: readonly Growth[];
  readonly thick: number;
  /** Drifts of small flowers, sparks or pebbles, by colour, to 1000 m². */
  readonly drifts?: readonly [count: number, ...colors: number[]];
}

export const WILDS: Readonly<Record<string, WildRecipe>> = {
  // Around the walls, between the hunting grounds
  plain: {
    woods: 0.4,
    span: 34,
    gap: 6,
    trees: [
      ['mese', 0.42, 0.8, 1.15],
      ['cam', 0.32, 0.8, 1.3],
      ['hus', 0.2, 0.85, 1.15],
      ['sonbahar', 0.06, 0.8, 1.05],
    ],
    edge: [
      ['cali', 0.5, 0.9, 1.5],
      ['kayaYosunlu', 0.2, 0.6, 1.2],
      ['cimenUzun', 0.3, 1.2, 1.8],
    ],
    open: [
      ['cimenUzun', 0.55, 1.1, 1.8],
      ['cicek', 0.35, 1.2, 1.9],
      ['cakil', 0.1, 1, 1.8],
    ],
    thick: 1,
    drifts: [1.2, 0xfff6e0, 0xffd84a],
  },
  // Wide and bright, with blossom trees, hedges and flowers
  meadow: {
    woods: 0.38,
    span: 20,
    gap: 7,
    trees: [
      ['kiraz', 0.45, 0.95, 1.35],
      ['mese', 0.35, 1, 1.5],
      ['hus', 0.2, 0.95, 1.3],
    ],
    edge: [
      ['caliMeyveli', 0.5, 0.9, 1.4],
      ['cali', 0.3, 0.8, 1.3],
      ['cicek', 0.2, 1.4, 2],
    ],
    open: [
      ['cicek', 0.5, 1.3, 2.1],
      ['cimenUzun', 0.36, 1.2, 1.9],
      ['kaya', 0.05, 0.4, 0.8],
      ['cakil', 0.09, 1, 1.8],
    ],
    thick: 2.2,
    drifts: [8, 0xfffaf0, 0xffd23a, 0xff8fb8, 0xc79bff],
  },
  // Dark firs with clearings that glow
  forest: {
    woods: 0.66,
    span: 24,
    gap: 4.3,
    trees: [
      ['camKoyu', 0.62, 0.9, 1.6],
      ['cam', 0.28, 0.8, 1.3],
      ['kuru', 0.1, 0.9, 1.3],
    ],
    edge: [
      ['egrelti', 0.4, 1.1, 1.8],
      ['mantar', 0.16, 1.3, 2.2],
      ['mantarIsik', 0.2, 1.8, 3],
      ['kayaYosunlu', 0.16, 0.7, 1.4],
      ['tomruk', 0.08, 0.9, 1.2],
    ],
    open: [
      ['egrelti', 0.48, 1.1, 1.8],
      ['mantarIsik', 0.2, 1.6, 2.8],
      ['mantar', 0.12, 1.3, 2],
      ['kutuk', 0.1, 0.9, 1.2],
      ['cakil', 0.1, 1, 1.6],
    ],
    thick: 2.4,
    drifts: [3, 0x9ff0e0, 0xb9e06a],
  },
  // Pale rock needles, scree and yellow broom
  rocks: {
    woods: 0.52,
    span: 23,
    gap: 6.6,
    trees: [
      ['dikit', 0.5, 1.4, 3],
      ['gocukYigini', 0.32, 1.1, 2.1],
      ['kuru', 0.18, 0.9, 1.2],
    ],
    edge: [
      ['kaya', 0.6, 0.6, 1.4],
      ['cakil', 0.4, 1.2, 2.2],
    ],
    open: [
      ['cakil', 0.45, 1.2, 2.4],
      ['cimenUzun', 0.35, 1, 1.6],
      ['kaya', 0.2, 0.4, 0.9],
    ],
    thick: 1.5,
    drifts: [3, 0xe8d8b0, 0xf0c84a],
  },
  // Basalt organs, burnt trees, cracks that glow
  lava: {
    woods: 0.56,
    span: 22,
    gap: 6.4,
    trees: [
      ['bazaltSutun', 0.42, 0.9, 1.9],
      ['yanikAgac', 0.36, 0.9, 1.3],
      ['obsidyen', 0.22, 1.4, 2.6],
    ],
    edge: [
      ['lavKaya', 0.36, 0.7, 1.4],
      ['kulCali', 0.34, 1, 1.5],
      ['korOtu', 0.3, 1.4, 2.2],
    ],
    open: [
      ['lavCatlagi', 0.42, 1.1, 2.2],
      ['korOtu', 0.3, 1.3, 2.2],
      ['fumarol', 0.1, 0.9, 1.5],
      ['kulCali', 0.18, 0.9, 1.4],
    ],
    thick: 1.6,
  },
  // Red and violet crystals between white trees
  crystal: {
    woods: 0.55,
    span: 22,
    gap: 6.4,
    trees: [
      ['sonbahar', 0.5, 0.9, 1.4],
      ['obsidyen', 0.25, 1.6, 3],
      ['yanikAgac', 0.25, 0.9, 1.2],
    ],
    edge: [
      ['obsidyen', 0.5, 0.9, 1.6],
      ['korOtu', 0.5, 1.4, 2.4],
    ],
    open: [
      ['korOtu', 0.5, 1.4, 2.4],
      ['obsidyen', 0.2, 0.7, 1.2],
      ['cakil', 0.3, 1, 1.8],
    ],
    thick: 1.6,
    drifts: [4, 0xffb060, 0xe08aff],
  },
  // Graves, toppled columns, violet toadstool trees
  ruins: {
    woods: 0.52,
    span: 23,
    gap: 6.4,
    trees: [
      ['kuru', 0.5, 1.1, 1.7],
      ['mantarAgaci', 0.3, 0.8, 1.35],
      ['kirikSutun', 0.2, 1, 1.6],
    ],
    edge: [
      ['duvar', 0.3, 0.9, 1.4],
      ['kemikYigini', 0.25, 0.8, 1.3],
      ['dikilitas', 0.2, 0.7, 1],
      ['isikMantari', 0.25, 1.2, 2],
    ],
    open: [
      ['dikilitas', 0.16, 0.45, 0.65],
      ['tasPlaka', 0.4, 1, 1.8],
      ['isikMantari', 0.22, 1.2, 2],
      ['cakil', 0.22, 1, 1.8],
    ],
    thick: 1.7,
    drifts: [2, 0x7ae0b0],
  },
  // Heather, boulders as large as houses
  highland: {
    woods: 0.34,
    span: 32,
    gap: 8,
    trees: [
      ['cam', 0.45, 1, 1.5],
      ['gocukYigini', 0.35, 1.2, 2.4],
      ['hus', 0.2, 0.9, 1.2],
    ],
    edge: [
      ['kaya', 0.5, 0.9, 2],
      ['cali', 0.5, 0.9, 1.4],
    ],
    open: [
      ['cimenUzun', 0.55, 1.4, 2.2],
      ['kaya', 0.15, 0.6, 1.6],
      ['cicek', 0.3, 1.2, 1.8],
    ],
    thick: 1.6,
    drifts: [5, 0xb98ad8, 0xe8c94a],
  },
};

/** Things of a place: id, variant, metres along the land's axis (away from the city) and across it, turn, size. */
type PlaceThing = readonly [id: string, variant: number, along: number, across: number, turn: number, size: number];

interface WildPlace {
  readonly zone: number;
  /** Side beyond 1 lies outside, where nobody walks. */
  readonly depth: number;
  readonly side: number;
  /** Nothing else grows within this many metres. */
  readonly room: number;
  /** Bare earth below it; 0 for none. */
  readonly floor: number;
  /** Light on the ground at night: where, how wide, and cold or warm. */
  readonly light?: readonly [along: number, across: number, size: number, cold?: boolean];
  readonly things: readonly PlaceThing[];
}

/** Flat water: depth and side in its zone, radii in metres. Outside the hunting grounds: nobody walks on it. */
export const WATERS: readonly (readonly [zone: number, depth: number, side: number, rx: number, rz: number])[] = [
  [0, 0.36, 1.42, 12, 7.5],
  [0, 0.52, -1.34, 9, 6],
  [1, 0.3, -1.36, 12, 8],
];

const ring = (
  id: string,
  n: number,
  r: number,
  size: number,
  variants = 1,
  from = 0,
  arc = 2 * Math.PI,
): PlaceThing[] =>
  Array.from({ length: n }, (_, i) => {
    const a = from + (arc * i) / n;
    return [
      id,
      i % variants,
      r * Math.cos(a),
      r * Math.sin(a),
      -a + Math.PI / 2,
      size * (0.85 + 0.3 * ((i * 0.37) % 1)),
    ];
  });

export const PLACES: readonly WildPlace[] = [
  // The Slime King's table: everything that he has carried off and not yet eaten
  {
    zone: 0,
    depth: 0.78,
    side: 0,
    room: 12,
    floor: 0x8a7a3c,
    light: [-3, -5.4, 19],
    things: [
      ...ring('fici', 4, 7.2, 1.5, 1, 0.5, 1.2),
      ...ring('sandik', 3, 7.6, 1.4, 1, 2.2, 1.1),
      ['kemikler', 0, 5, 5.4, 0.7, 1.8],
      ['kemikler', 0, 2, -7.2, 2.4, 1.5],
      ['kampAtesi', 0, -3, -5.4, 0, 1.9],
      ...ring('mantar', 9, 9.6, 3.4, 2),
      ['sancak', 1, 8.6, 0, 2.4, 1.7],
      ['sancak', 1, 7.6, 3.6, 2, 1.5],
      ['kuyu', 0, -7.4, 5.6, 0.4, 1.25],
    ],
  },
  // Hunters rest where the road comes in
  {
    zone: 0,
    depth: 0.1,
    side: 0.62,
    room: 9,
    floor: 0xa88a5a,
    light: [0, 0, 17],
    things: [
      ['kampAtesi', 0, 0, 0, 0, 1.25],
      ['cadir', 0, 3.6, -2.4, 2.1, 1.15],
      ['cadir', 1, 3.2, 3.2, 3.9, 1.15],
      ['hedef', 0, -1, 6.4, 3.1, 1.15],
      ['sancak', 0, -3, -4, 1, 1.2],
      ['fici', 0, 1, -4.6, 0, 1],
      ['fici', 0, 1.9, -5.1, 0.6, 0.9],
      ['tomruk', 0, -2.6, 0.6, 1.5, 1],
      ['postSergi', 0, 5.6, 0.4, 1.5, 1.2],
    ],
  },
  {
    zone: 0,
    depth: 0.02,
    side: -0.34,
    room: 4,
    floor: 0,
    things: [
      ['tabela', 0, 0, 1.4, 0.9, 1.5],
      ['cit', 0, 1, -1, 1.57, 1.2],
      ['cit', 1, 1, -3.4, 1.57, 1.2],
      ['cit', 2, 1.2, -5.8, 1.5, 1.2],
    ],
  },
  // An old gate, long without a wall
  {
    zone: 0,
    depth: 0.52,
    side: -0.55,
    room: 8,
    floor: 0x9a9478,
    things: [
      ['kemer', 0, 0, 0, 0.6, 1.5],
      ['duvar', 0, 3, 4.4, 1.1, 1.5],
      ['duvar', 1, -3.6, 4.6, 2.3, 1.4],
      ['kirikSutun', 0, 4.4, -3, 0.4, 1.3],
      ['kirikSutun', 1, -4, -3.2, 1.4, 1.2],
      ['tasPlaka', 0, 0, 3, 0, 2],
      ['tasPlaka', 1, 1.6, -1.6, 1, 1.8],
    ],
  },
  // The miller has moved out: too many slimes in the flour
  {
    zone: 0,
    depth: 0.33,
    side: 1.1,
    room: 8,
    floor: 0xa08a58,
    light: [-4, 0, 14],
    things: [['suDegirmeni', 0, 0, 0, 2.2, 1.3]],
  },
  // The Forest Queen's ring of giant toadstools below the oldest tree
  {
    zone: 1,
    depth: 0.78,
    side: 0,
    room: 15,
    floor: 0x3c4a2a,
    light: [2, 0, 34, true],
    things: [
      ['uluAgac', 0, 9, 0, 0, 1.35],
      ...ring('devMantar', 6, 11, 1.25, 3, 1.1, 4.1),
      ...ring('runTasi', 4, 7.4, 1.2, 1, 2, 2.4),
      ['kokKemer', 0, -11, 0, 1.57, 1.3],
      ['sunak', 0, 3.4, -4, 0.8, 1.5],
    ],
  },
  {
    zone: 1,
    depth: 0.06,
    side: 0.4,
    room: 8,
    floor: 0x6a5638,
    light: [-2.6, 1.6, 18],
    things: [
      ['avKulesi', 0, 2, -2, 0.4, 1.2],
      ['kampAtesi', 0, -2.6, 1.6, 0, 1.2],
      ['kupaDirek', 0, -4, -2.6, 4.4, 1.2],
      ['postSergi', 0, 0.6, 4, 2.4, 1.2],
      ['cadir', 2, -1, 5.8, 4.2, 1.1],
    ],
  },
  {
    zone: 1,
    depth: 0.4,
    side: 0.35,
    room: 9,
    floor: 0x3a3226,
    light: [-3, 0, 13],
    things: [
      ['kurtIni', 0, 0, 0, -1.57, 1.5],
      ['kemikler', 0, -5.6, 2.6, 0.4, 1.4],
      ['dikenCali', 0, 2, 6, 0, 1.2],
      ['dikenCali', 1, 1.4, -6, 1, 1.2],
    ],
  },
  {
    zone: 1,
    depth: 0.55,
    side: -0.12,
    room: 8,
    floor: 0x2f4a3a,
    light: [0, 0, 22, true],
    things: [
      ['heykelBasi', 0, 0, 0, -1.2, 1.7],
      ...ring('runTasi', 5, 6.4, 1.1, 1),
      ['mantarIsik', 0, 2.6, 3, 0, 2.6],
      ['mantarIsik', 1, -3, -2.4, 1, 2.8],
    ],
  },
  // The golem was a quarry once
  {
    zone: 2,
    depth: 0.78,
    side: 0,
    room: 15,
    floor: 0x8a7a60,
    light: [-6, 6, 18],
    things: [
      ...ring('dikit', 7, 13, 2.3, 2, 0.6, 5),
      ['madenIskelesi', 0, -11, 0, 1.57, 1.5],
      ['madenArabasi', 0, -6, -6, 0.5, 1.3],
      ['madenFeneri', 0, -6, 6, 2, 1.3],
      ['gocukYigini', 0, 6, 8, 0, 1.6],
      ['kristalKume', 0, 8, -5, 0, 1.5],
    ],
  },
  {
    zone: 2,
    depth: 0.3,
    side: -0.5,
    room: 9,
    floor: 0x7a6a52,
    light: [0, 0, 14],
    things: [
      ['kasifKampi', 0, 0, 0, 1, 1.3],
      ['madenFeneri', 0, 4, 3, 0, 1.2],
      ['devFosil', 0, 2, -8, 0.6, 1.1],
    ],
  },
  // The demon's altar, and its mountain at the end of the land
  {
    zone: 3,
    depth: 0.78,
    side: 0,
    room: 15,
    floor: 0x2a1a1c,
    light: [0, 0, 34],
    things: [
      ['atesSunagi', 0, 9, 0, -1.57, 2],
      ...ring('bazaltSutun', 6, 13, 1.4, 2, 0.9, 4.4),
      ['devIskelet', 0, -6, 9, 0.4, 1],
    ],
  },
  { zone: 3, depth: 1.2, side: 0.25, room: 34, floor: 0x2a1a1c, things: [['volkan', 0, 0, 0, 0, 1.5]] },
  {
    zone: 3,
    depth: 0.35,
    side: -0.4,
    room: 9,
    floor: 0x2a1a1c,
    light: [-5, 0, 18],
    things: [['magaraAgzi', 0, 0, 0, -1.57, 1.4]],
  },
  // The nest
  {
    zone: 4,
    depth: 0.78,
    side: 0,
    room: 14,
    floor: 0x6a4030,
    light: [0, 0, 30],
    things: [
      ...ring('korOtu', 26, 8, 4.2, 2),
      ...ring('korOtu', 30, 9.4, 5, 2, 0.1),
      ...ring('yanikAgac', 5, 11.5, 1.1, 2, 0.8, 5),
      ...ring('obsidyen', 5, 13, 3.4, 2, 0.3, 5.4),
      ['kemikler', 0, 3, 4, 0, 1.8],
    ],
  },
  // The lich's chapel under the open sky
  {
    zone: 5,
    depth: 0.62,
    side: 0.3,
    room: 13,
    floor: 0x24242e,
    light: [0, 0, 26, true],
    things: [['yeraltiTapinagi', 0, 0, 0, -1.57, 1.6]],
  },
];
