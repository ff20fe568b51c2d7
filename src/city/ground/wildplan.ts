import type { IsleBiome } from '../isle/biomes';

/** What grows outside the walls, land by land; ids are those of the scenery catalogue. */

/** Id, share of its place, smallest and largest size, and a colour in place of its own. */
export type Growth = readonly [id: string, share: number, least: number, most: number, tint?: number];

export interface WildRecipe {
  /** Share of the land under trees, 0 to 1, and metres from grove to grove. */
  readonly woods: number;
  readonly span: number;
  /** Metres between two trees of a grove. */
  readonly gap: number;
  /** Of a grove: neighbours are mostly of one kind. */
  readonly trees: readonly Growth[];
  /** On its rim. */
  readonly edge: readonly Growth[];
  /** In the open, so many to 100 m². */
  readonly open: readonly Growth[];
  readonly thick: number;
  /** Drifts of small flowers to 1000 m², and their colours. */
  readonly drifts?: readonly [count: number, ...colors: number[]];
}

/** Metres of camera distance up to which grass and flowers are drawn, and up to which bushes and boulders. */
export const GRASS_DIST = 105;
export const BUSH_DIST = 135;

// biome-ignore format: a list
const GRASSES: ReadonlySet<string> = new Set(['buzCicegi', 'cakil', 'cicek', 'cimenUzun', 'donukOt', 'egrelti',
  'isikMantari', 'kutuk', 'mantar', 'mantarIsik', 'orkide']);
// biome-ignore format: a list
const BUSHES: ReadonlySet<string> = new Set(['cali', 'caliMeyveli', 'devYaprak', 'dikilitas', 'fumarol', 'kamis',
  'karYigini', 'kaya', 'kayaYosunlu', 'kemikYigini', 'korOtu', 'kulCali', 'lavKaya', 'nilufer', 'tasPlaka', 'tomruk']);

/** Whatever is as high as a tree is seen from everywhere. */
export function seenUpTo(id: string): number {
  if (GRASSES.has(id)) return GRASS_DIST;
  return BUSHES.has(id) ? BUSH_DIST : Number.POSITIVE_INFINITY;
}

/** Around the walls, between the hunting grounds. */
export const PLAIN: WildRecipe = {
  woods: 0.4,
  span: 34,
  gap: 6,
  trees: [
    ['mese', 0.34, 0.8, 1.15],
    ['cam', 0.48, 0.8, 1.3],
    ['hus', 0.12, 0.85, 1.15],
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
};

/** The hunting grounds of the home land, in their order. */
export const HOME_WILDS: readonly WildRecipe[] = [
  // Green Meadows: wide and bright, with blossom trees, hedges and flowers
  {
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
  // Whispering Woods: dark firs, and clearings that glow
  {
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
  // Stone Quarries: needles of rock, rubble, scree and yellow broom
  {
    woods: 0.52,
    span: 23,
    gap: 6.6,
    trees: [
      ['dikit', 0.5, 1.4, 3, 0xc09c70],
      ['gocukYigini', 0.32, 1.1, 2.1, 0xc8ac88],
      ['kuru', 0.18, 0.9, 1.2],
    ],
    edge: [
      ['kaya', 0.6, 0.6, 1.4, 0xffe4c0],
      ['cakil', 0.4, 1.2, 2.2, 0xffe4c0],
    ],
    open: [
      ['cakil', 0.45, 1.2, 2.4, 0xffe4c0],
      ['cimenUzun', 0.35, 1, 1.6, 0xffe070],
      ['kaya', 0.2, 0.4, 0.9, 0xffe4c0],
    ],
    thick: 1.5,
    drifts: [3, 0xe8d8b0, 0xf0c84a],
  },
  // Ashlands: basalt organs and burnt trees
  {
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
      ['korOtu', 0.46, 1.3, 2.2],
      ['kulCali', 0.26, 0.9, 1.4],
      ['lavKaya', 0.16, 0.35, 0.8],
      ['fumarol', 0.12, 0.9, 1.5],
    ],
    thick: 1.6,
  },
  // Phoenix Nest: golden trees between violet crystals
  {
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
  // Black Keep: graves, toppled columns, violet toadstool trees
  {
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
  // Giant Highlands: heather, and rocks as high as men
  {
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
    drifts: [11, 0xb98ad8, 0xc9a0e0, 0xe8c94a],
  },
  // Bonebreaker Peaks: firs under snow, and what the goblins have gnawed
  {
    woods: 0.56,
    span: 28,
    gap: 5.8,
    trees: [
      ['karliCam', 0.6, 0.9, 1.6],
      ['gocukYigini', 0.25, 1.2, 2.6, 0xf4e4cc],
      ['kuru', 0.15, 1, 1.5],
    ],
    edge: [
      ['karliKaya', 0.5, 0.5, 1.1],
      ['cali', 0.2, 0.8, 1.3, 0xb07840],
      ['karYigini', 0.3, 0.7, 1.3],
    ],
    open: [
      ['cimenUzun', 0.42, 1.2, 2, 0xffc080],
      ['cakil', 0.28, 1.2, 2.2, 0xf4e4cc],
      ['karYigini', 0.2, 0.6, 1.4],
      ['kemikYigini', 0.05, 0.8, 1.2],
    ],
    thick: 1.7,
    drifts: [4, 0xf0a040, 0xd8584a],
  },
];

/** What shines in the cracks of their earth. */
export const HOME_CRACKS: Readonly<Record<number, number>> = { 3: 0xd04008, 5: 0x4a2496 };
/** And how much light is lost in those of dry stone. */
export const HOME_CLEFTS: Readonly<Record<number, number>> = { 2: 0x5c6674 };

/** The rings around a city of the New Realm, from the inside out. */
export const REALM_BELTS: readonly WildRecipe[] = [
  // Mist: silver firs, and willows by the water
  {
    woods: 0.54,
    span: 22,
    gap: 7,
    trees: [
      ['sogut', 0.32, 0.75, 1.1, 0xb8dce0],
      ['cam', 0.48, 0.8, 1.3, 0xa8ccd0],
      ['kaya', 0.2, 1, 2, 0xb8d0dc],
    ],
    edge: [
      ['egrelti', 0.5, 1.1, 1.8, 0xb0e0f0],
      ['kaya', 0.2, 0.5, 1, 0xb8d0dc],
      ['cimenUzun', 0.3, 1.2, 1.8, 0xc0e8ff],
    ],
    open: [
      ['cimenUzun', 0.6, 1.1, 1.8, 0xc0e8ff],
      ['cakil', 0.32, 1, 1.8],
      ['devIstiridye', 0.08, 0.8, 1.2],
    ],
    thick: 1.8,
    drifts: [5, 0xf4fbff, 0xa8e8f0],
  },
  // Crystal: lilac trees between crystals as high as houses
  {
    woods: 0.5,
    span: 22,
    gap: 6.2,
    trees: [
      ['kiraz', 0.6, 0.8, 1.25, 0xc8a8ff],
      ['devKristal', 0.4, 0.5, 1, 0xf0c0ff],
    ],
    edge: [
      ['kristalKume', 0.6, 0.7, 1.4, 0xf0c0ff],
      ['cimenUzun', 0.4, 1.2, 1.8, 0xd0b0ff],
    ],
    open: [
      ['kristalKume', 0.2, 0.4, 0.8, 0xf0c0ff],
      ['cimenUzun', 0.5, 1.1, 1.8, 0xd0b0ff],
      ['cakil', 0.3, 1, 1.8, 0xd8c8ff],
    ],
    thick: 1.6,
    drifts: [6, 0xf0d8ff, 0xb890ff],
  },
  // Stars: tall blue firs over lights in the moss
  {
    woods: 0.68,
    span: 26,
    gap: 5,
    trees: [
      ['camKoyu', 0.85, 1.1, 1.9, 0xa8d0ff],
      ['kuru', 0.15, 1, 1.4, 0xa8c0e0],
    ],
    edge: [
      ['egrelti', 0.4, 1.1, 1.9, 0x90d0f0],
      ['mantarIsik', 0.4, 1.8, 3],
      ['kayaYosunlu', 0.2, 0.7, 1.4, 0xa8d0ff],
    ],
    open: [
      ['mantarIsik', 0.35, 1.6, 2.8],
      ['egrelti', 0.5, 1.1, 1.8, 0x90d0f0],
      ['cakil', 0.15, 1, 1.6],
    ],
    thick: 2.2,
    drifts: [7, 0xf4fff0, 0x9ff0ff],
  },
  // Dragons: basalt and burnt trees
  {
    woods: 0.5,
    span: 24,
    gap: 6.8,
    trees: [
      ['bazaltSutun', 0.5, 1, 2.1, 0xffd8c8],
      ['yanikAgac', 0.5, 1, 1.5],
    ],
    edge: [
      ['lavKaya', 0.5, 0.8, 1.6],
      ['korOtu', 0.5, 1.4, 2.4],
    ],
    open: [
      ['korOtu', 0.6, 1.3, 2.2],
      ['lavKaya', 0.4, 0.4, 0.8],
    ],
    thick: 1.6,
  },
  // Frost: firs under snow, spires of ice
  {
    woods: 0.56,
    span: 26,
    gap: 5.8,
    trees: [
      ['karliCam', 0.76, 0.9, 1.6],
      ['buzSivri', 0.24, 0.9, 1.9],
    ],
    edge: [
      ['karliKaya', 0.5, 0.6, 1.2],
      ['karYigini', 0.5, 0.9, 1.6],
    ],
    open: [
      ['karYigini', 0.5, 0.8, 1.8],
      ['donukOt', 0.3, 1.2, 2],
      ['buzCicegi', 0.2, 1.4, 2.4],
    ],
    thick: 1.7,
  },
  // Void: violet toadstools as high as trees, and columns of a city that nobody remembers
  {
    woods: 0.5,
    span: 26,
    gap: 7,
    trees: [
      ['mantarAgaci', 0.45, 0.9, 1.7, 0xe0b0ff],
      ['obsidyen', 0.3, 1.6, 3.2],
      ['kirikSutun', 0.25, 1.3, 2.2, 0xb8a0e0],
    ],
    edge: [
      ['isikMantari', 0.5, 1.4, 2.4, 0xf0a0ff],
      ['obsidyen', 0.5, 0.7, 1.3],
    ],
    open: [
      ['isikMantari', 0.4, 1.2, 2.2, 0xf0a0ff],
      ['tasPlaka', 0.3, 1, 1.8, 0xb8a0e0],
      ['cakil', 0.3, 1, 1.8, 0xb8a0e0],
    ],
    thick: 1.6,
    drifts: [4, 0xd080ff, 0x80a0ff],
  },
  // No time: ivory trees that have stopped growing, around what else is left there
  {
    woods: 0.5,
    span: 30,
    gap: 8,
    trees: [
      ['mese', 0.55, 1.3, 2.2, 0xe8dcb8],
      ['cam', 0.3, 1.3, 2.2, 0xc8dcd0],
      ['kuru', 0.15, 1.4, 2, 0xd8d0c0],
    ],
    edge: [
      ['cali', 0.6, 1.2, 1.9, 0xe8dcb8],
      ['kaya', 0.4, 1, 2, 0xd8d4c8],
    ],
    open: [
      ['cimenUzun', 0.6, 1.4, 2.2, 0xf0e8c8],
      ['tasPlaka', 0.4, 1.2, 2, 0xd8d4c8],
    ],
    thick: 1,
    drifts: [4, 0xfffaf0, 0xf0dca0],
  },
];

/** On these isles the first ring isn't all mist: what each is known for grows right before the walls. */
export const ISLE_WOODS: Readonly<Partial<Record<IsleBiome, WildRecipe>>> = {
  bloom: {
    woods: 0.5,
    span: 20,
    gap: 6.4,
    trees: [
      ['kiraz', 0.8, 0.9, 1.4],
      ['mese', 0.2, 0.9, 1.3],
    ],
    edge: [
      ['cicek', 0.6, 1.4, 2.1],
      ['cimenUzun', 0.4, 1.2, 1.8],
    ],
    open: [
      ['cicek', 0.6, 1.3, 2.1],
      ['cimenUzun', 0.4, 1.1, 1.8],
    ],
    thick: 2.2,
    drifts: [8, 0xfffaf0, 0xff8fb8, 0xffc0dc],
  },
  // Dense groves, and empty snow between them
  crystal: {
    woods: 0.28,
    span: 36,
    gap: 4.7,
    trees: [
      ['kiraz', 0.62, 0.9, 1.4, 0xc8a8ff],
      ['devKristal', 0.32, 0.6, 1.1, 0xf0c0ff],
      ['devKristal', 0.06, 1.5, 2.2, 0xf0c0ff],
    ],
    edge: [
      ['kristalKume', 0.2, 0.9, 1.6, 0xf0c0ff],
      ['cimenUzun', 0.8, 1.2, 1.8, 0xd0b0ff],
    ],
    open: [
      ['cimenUzun', 0.6, 1.1, 1.8, 0xd0b0ff],
      ['cakil', 0.4, 1, 1.8, 0xd8c8ff],
    ],
    thick: 1.4,
    drifts: [5, 0xf0d8ff, 0xb890ff],
  },
  frost: REALM_BELTS[4],
  ember: REALM_BELTS[3],
};

/** Where dragons have burnt an isle, and along the edges of that ring, if it isn't as on all others. */
export const ISLE_ASHLANDS: Readonly<Partial<Record<IsleBiome, WildRecipe>>> = {
  // Violet basalt, and crystals that the fire couldn't break
  crystal: {
    woods: 0.5,
    span: 24,
    gap: 6.8,
    trees: [
      ['bazaltSutun', 0.42, 1, 2.1, 0x9c8cf0],
      ['yanikAgac', 0.36, 1, 1.5, 0xa898d8],
      ['devKristal', 0.17, 1.2, 1.9, 0xf0c0ff],
      ['devKristal', 0.05, 2.8, 3.8, 0xf0c0ff],
    ],
    edge: [
      ['kristalKume', 0.3, 0.8, 1.6, 0xf0c0ff],
      ['korOtu', 0.7, 1.4, 2.4, 0xc8a0ff],
    ],
    open: [
      ['korOtu', 0.8, 1.3, 2.2, 0xc8a0ff],
      ['kristalKume', 0.2, 0.4, 0.8, 0xf0c0ff],
    ],
    thick: 1.6,
  },
};

/** The great isle in the sky: blossom in white and pale blue, and stones of a city that has fallen upward. */
export const SKY_ISLE: WildRecipe = {
  woods: 0.5,
  span: 26,
  gap: 7,
  trees: [
    ['kiraz', 0.6, 1, 1.6, 0xfff0fa],
    ['mese', 0.25, 1, 1.5, 0xd4ecff],
    ['kirikSutun', 0.15, 1.6, 2.6, 0xffffff],
  ],
  edge: [
    ['cali', 0.5, 1, 1.6, 0xd4ecff],
    ['kristalKume', 0.5, 0.7, 1.3],
  ],
  open: [
    ['cicek', 0.5, 1.4, 2.2],
    ['cimenUzun', 0.3, 1.2, 2, 0xe0f0d8],
    ['tasPlaka', 0.2, 1.2, 2, 0xf0ecdc],
  ],
  thick: 1.7,
  drifts: [7, 0xffffff, 0xc8b8ff, 0x90c8ff],
};

/** The grounds of the New Realm that several lords share, by their zone. */
export const REALM_GROUNDS: Readonly<Record<number, WildRecipe>> = {
  // The peaceful one: giant leaves, tree ferns and orchids
  6: {
    woods: 0.5,
    span: 24,
    gap: 6.6,
    trees: [
      ['agacEgrelti', 0.6, 0.8, 1.2],
      ['mese', 0.4, 1, 1.4],
    ],
    edge: [
      ['devYaprak', 0.7, 0.8, 1.3],
      ['cali', 0.3, 0.9, 1.4],
    ],
    open: [
      ['orkide', 0.45, 1.2, 1.9],
      ['cimenUzun', 0.45, 1.1, 1.8],
      ['kayaYosunlu', 0.1, 0.6, 1],
    ],
    thick: 2,
    drifts: [5, 0xff8fc0, 0xfff0f8],
  },
  // The one where lords fight: rubble, dead wood, and poppies where somebody fell
  7: {
    woods: 0.46,
    span: 24,
    gap: 7,
    trees: [
      ['dikit', 0.5, 1.4, 2.8, 0xb8604c],
      ['kuru', 0.5, 1, 1.5],
    ],
    edge: [
      ['gocukYigini', 0.3, 0.7, 1.4, 0xf8c8a8],
      ['kaya', 0.7, 0.6, 1.5, 0xf8c8a8],
    ],
    open: [
      ['cakil', 0.6, 1.2, 2.2, 0xf8c8a8],
      ['kaya', 0.3, 0.4, 0.9, 0xf8c8a8],
      ['kemikYigini', 0.1, 0.8, 1.1],
    ],
    thick: 1.4,
    drifts: [11, 0xd01c24, 0xe8382c],
  },
};
