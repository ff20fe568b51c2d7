import { TAU } from '../../core/math';

/** Places outside the walls, made of the catalogue's scenery: a seat for each boss, camps, ruins and ponds. */

/** Id, variant, metres along the land's axis (away from the city) and across it, turn, size, and a colour in place of its own. */
type PlaceThing = readonly [
  id: string,
  variant: number,
  along: number,
  across: number,
  turn: number,
  size: number,
  tint?: number,
];

export interface WildPlace {
  readonly zone: number;
  /** Side beyond 1 lies outside, where nobody walks: what is solid or wet stands there. */
  readonly depth: number;
  readonly side: number;
  /** Nothing else grows within this many metres. */
  readonly room: number;
  /** The colour of the bare earth below it. */
  readonly floor?: number;
  /** Light on the ground at night: where, how wide, and cold or warm. */
  readonly light?: readonly [along: number, across: number, size: number, cold?: boolean];
  /** Its giant gate opens into the void. */
  readonly intoVoid?: true;
  readonly things: readonly PlaceThing[];
}

interface Ring {
  /** Metres from the middle, and the size of each piece. */
  readonly r: number;
  readonly size: number;
  readonly variants?: number;
  /** Where it begins and how far round it goes; 0 points away from the city. */
  readonly from?: number;
  readonly arc?: number;
  readonly tint?: number;
  /** Every other piece leans this far out of the circle, as twigs do in a nest. */
  readonly weave?: number;
}

/** Pieces in a circle that look to its middle, none quite like the next. */
function ring(
  id: string,
  count: number,
  { r, size, variants = 1, from = 0, arc = TAU, tint, weave = 0 }: Ring,
): PlaceThing[] {
  return Array.from({ length: count }, (_, i) => {
    const a = from + (arc * i) / count;
    const own = size * (0.85 + 0.3 * ((i * 0.37) % 1));
    return [id, i % variants, r * Math.cos(a), r * Math.sin(a), Math.PI / 2 - a + (i % 2 ? weave : -weave), own, tint];
  });
}

export const HOME_PLACES: readonly WildPlace[] = [
  // The Slime King's table: everything that he has carried off and not yet eaten
  {
    zone: 0,
    depth: 0.78,
    side: 0,
    room: 12,
    floor: 0x8a7a3c,
    light: [-3, -5.4, 19],
    things: [
      ...ring('fici', 4, { r: 7.2, size: 1.5, from: 0.5, arc: 1.2 }),
      ...ring('sandik', 3, { r: 7.6, size: 1.4, from: 2.2, arc: 1.1 }),
      ...ring('mantar', 9, { r: 9.6, size: 3.4, variants: 2 }),
      ['kemikler', 0, 5, 5.4, 0.7, 1.8],
      ['kemikler', 0, 2, -7.2, 2.4, 1.5],
      ['kampAtesi', 0, -3, -5.4, 0, 1.9],
      ['sancak', 1, 8.6, 2.6, 2.4, 1.7],
      ['sancak', 1, 8.6, -2.6, 2, 1.5],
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
    side: -0.4,
    room: 4,
    things: [
      ['tabela', 0, 0, 1.2, 0.9, 1.5],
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
  // The Hive Queen's ring of giant toadstools below the oldest tree
  {
    zone: 1,
    depth: 0.78,
    side: 0,
    room: 15,
    floor: 0x3c4a2a,
    light: [2, 0, 34, true],
    things: [
      ['uluAgac', 0, 9, 0, 0, 1.35],
      ...ring('devMantar', 6, { r: 11, size: 1.25, variants: 3, from: 1.1, arc: 4.1 }),
      ...ring('runTasi', 4, { r: 7.4, size: 1.2, from: 2, arc: 2.4 }),
      ['kokKemer', 0, -11, 0, 1.57, 1.3],
      ['sunak', 0, 3.4, -4, 0.8, 1.5],
    ],
  },
  {
    zone: 1,
    depth: 0.06,
    side: 0.5,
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
  // Somebody is at home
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
    depth: 0.52,
    side: -0.3,
    room: 8,
    floor: 0x2f4a3a,
    light: [0, 0, 22, true],
    things: [
      ['heykelBasi', 0, 0, 0, -1.2, 1.7],
      ...ring('runTasi', 5, { r: 6.4, size: 1.1 }),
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
      ...ring('dikit', 7, { r: 13, size: 2.3, variants: 2, from: 0.6, arc: 5, tint: 0xc09c70 }),
      ['madenIskelesi', 0, -11, 0, 1.57, 1.5],
      ['madenRayi', 0, -9.4, 0, 1.57, 1.5],
      ['madenRayi', 0, -6.4, 0, 1.57, 1.5],
      ['madenArabasi', 0, -6, -6, 0.5, 1.3],
      ['madenFeneri', 0, -6, 6, 2, 1.3],
      ['gocukYigini', 0, 6, 8, 0, 1.6, 0xc8ac88],
      ['kristalKume', 0, 8, -5, 0, 1.5, 0xffe0a0],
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
    room: 16,
    floor: 0x2a1a1c,
    light: [2, 0, 34],
    things: [
      ['atesSunagi', 0, 9, 0, -1.57, 2],
      ...ring('bazaltSutun', 6, { r: 13, size: 1.4, variants: 2, from: 0.9, arc: 4.4 }),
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
  // The nest: burnt trunks laid in a circle, and what hatches in the embers
  {
    zone: 4,
    depth: 0.78,
    side: 0,
    room: 14,
    floor: 0x5a2c2c,
    light: [0, 0, 34],
    things: [
      ...ring('tomruk', 22, { r: 8, size: 1.5, variants: 2, tint: 0x8a5444, weave: 0.5 }),
      ...ring('tomruk', 24, { r: 9.2, size: 1.7, variants: 2, from: 0.2, tint: 0x643a34, weave: 0.35 }),
      ...ring('korOtu', 24, { r: 7, size: 3.4, variants: 2, tint: 0xff9a40 }),
      ...ring('lavKaya', 5, { r: 4, size: 1.1, variants: 2, from: 0.5 }),
      ...ring('obsidyen', 6, { r: 13, size: 3.4, variants: 2, from: 0.3, arc: 5.4 }),
      ['kemikler', 0, 3, 4, 0, 1.8],
    ],
  },
  // The lich's hall: what the ruin lacks are the dead in rows before it
  {
    zone: 5,
    depth: 0.78,
    side: 0,
    room: 15,
    floor: 0x20202c,
    light: [0, 0, 32, true],
    things: [
      ...ring('mezarAniti', 5, { r: 11.4, size: 0.8, from: 1.9, arc: 3, tint: 0xa8a0c0 }),
      ...ring('ayazMesalesi', 4, { r: 9.4, size: 1.1, from: 0.78, tint: 0xc0a8ff }),
      ...ring('mantarAgaci', 4, { r: 14.6, size: 1.3, variants: 2, from: 1.2, arc: 4.8 }),
    ],
  },
  // A chapel under the open sky
  {
    zone: 5,
    depth: 0.5,
    side: 0.34,
    room: 13,
    floor: 0x24242e,
    light: [0, 0, 26, true],
    things: [['yeraltiTapinagi', 0, 0, 0, -1.57, 1.6]],
  },
  // The giants' hearth in their circle of stones: barrels for cups, trees for firewood
  {
    zone: 6,
    depth: 0.78,
    side: 0,
    room: 17,
    floor: 0x7a6c48,
    light: [0, 0, 36],
    things: [
      ['kampAtesi', 0, 0, 0, 0, 3.6],
      ...ring('tomruk', 5, { r: 7.4, size: 2.8, variants: 2, from: 0.4 }),
      ['fici', 0, 5.6, 5, 0, 2.6],
      ['fici', 0, -5, 6, 0.4, 2.4],
      ['kemikler', 0, -6, -5, 0.9, 2.6],
      ['kemikler', 0, 4, -8, 2.4, 2.2],
    ],
  },
  // Blackhorn's court: the ribs of something larger, and the shields of all who came before
  {
    zone: 7,
    depth: 0.78,
    side: 0,
    room: 17,
    floor: 0x4c3c2c,
    light: [-2, 0, 38],
    things: [
      ['ejderKemigi', 0, 9, 0, 1.57, 1.2, 0xffe8c8],
      ...ring('zirhYigini', 7, { r: 11.6, size: 1.3, variants: 2, from: 1.2, arc: 4, tint: 0xe0c8a8 }),
      ['kampAtesi', 0, -5, 7, 0, 2.2],
      ['kampAtesi', 0, -5, -7, 0.5, 2.2],
      ['kupaDirek', 0, -12, 4.4, -1.57, 1.8],
      ['kupaDirek', 0, -12, -4.4, -1.57, 1.8],
    ],
  },
  // The ogre chieftain's camp, built from somebody's siege
  {
    zone: 7,
    depth: 0.34,
    side: 0.42,
    room: 11,
    floor: 0x5a4834,
    light: [0, 0, 20],
    things: [
      ['kampAtesi', 0, 0, 0, 0, 1.7],
      ['kusatmaKalintisi', 0, 6, -4, 0.8, 0.9, 0xffe0c0],
      ['cadir', 2, 4, 5, 3.6, 1.6, 0xd08a60],
      ['cadir', 0, -4.4, 5, 5, 1.5, 0xd08a60],
      ['kupaDirek', 0, -5, -4, 4, 1.4],
      ['tabela', 0, -2, -6.4, 2, 1.7],
      ['kemikYigini', 0, 1, 3.6, 0, 1.3],
    ],
  },
  {
    zone: 7,
    depth: 0.5,
    side: -0.45,
    room: 9,
    floor: 0x5a4834,
    things: [['devIskelet', 0, 0, 0, 0.9, 1.5]],
  },
];

/** Beside the belts' roads, where their bosses come out; those wander farther than the ones at home. */
export const REALM_PLACES: readonly WildPlace[] = [
  // The leviathan's bath
  {
    zone: 0,
    depth: 0.55,
    side: 0.058,
    room: 10,
    floor: 0x5a8a90,
    light: [0, 0, 26, true],
    things: [
      ['suTapinagi', 0, 3, 0, -1.57, 1.3],
      ...ring('devIstiridye', 5, { r: 7.4, size: 1.5, from: 1.4, arc: 3.8 }),
      ['kayik', 0, -5, -4, 2, 1.2],
    ],
  },
  // The colossus was broken out of this
  {
    zone: 1,
    depth: 0.55,
    side: 0.045,
    room: 10,
    floor: 0x54407a,
    light: [0, 0, 28, true],
    things: [
      ...ring('devKristal', 6, { r: 8.4, size: 0.95, variants: 2, from: 0.8, arc: 5, tint: 0xf0c0ff }),
      ...ring('kristalKume', 7, { r: 6, size: 1.2, variants: 2, tint: 0xf0c0ff }),
    ],
  },
  // Where the stag drinks starlight
  {
    zone: 2,
    depth: 0.55,
    side: 0.037,
    room: 12,
    floor: 0x1c4450,
    light: [0, 0, 32, true],
    things: [
      ['uluAgac', 0, 6, 0, 0, 1.1, 0x78b8f0],
      ...ring('buzRunTasi', 6, { r: 9, size: 1, from: 1, arc: 4.6, tint: 0xa8c8e0 }),
      ...ring('mantarIsik', 9, { r: 6.6, size: 2.8, variants: 2, from: 0.8, arc: 5 }),
    ],
  },
  // The wyrm's hoard, in the ribs of the one who had it before
  {
    zone: 3,
    depth: 0.55,
    side: 0.031,
    room: 12,
    floor: 0x2e1a16,
    light: [0, 0, 32],
    things: [
      ['ejderKemigi', 0, 3, 0, 1.57, 0.75, 0xffd8b0],
      ...ring('sandik', 6, { r: 4, size: 1.5, variants: 2 }),
      ...ring('kukurt', 9, { r: 6.4, size: 1.5, variants: 2, from: 0.3 }),
      ...ring('bazaltSutun', 5, { r: 10.4, size: 1.2, variants: 2, from: 1.2, arc: 4.2 }),
    ],
  },
  // The queen's court: those who didn't bow stand around it in ice
  {
    zone: 4,
    depth: 0.55,
    side: 0.029,
    room: 13,
    floor: 0x9cc8e0,
    light: [0, 0, 34, true],
    things: [
      ['kristalSunak', 0, 4, 0, -1.57, 1.3],
      ...ring('donmusSavasci', 6, { r: 10, size: 1.1, variants: 2, from: 1.2, arc: 4.4 }),
      ['buzKemer', 0, -10.6, 0, 1.57, 1.2],
    ],
  },
  // A gate that opens into nothing
  {
    zone: 5,
    depth: 0.5,
    side: 0.03,
    room: 13,
    floor: 0x160c24,
    intoVoid: true,
    things: [
      ['devKapi', 0, 7, 0, -1.57, 0.62, 0x6a4a9c],
      ...ring('obsidyen', 8, { r: 10.6, size: 3, variants: 2, from: 1, arc: 4.4 }),
      ...ring('isikMantari', 8, { r: 7, size: 2.2, variants: 2, tint: 0xf0a0ff }),
    ],
  },
  {
    zone: 6,
    depth: 0.6,
    side: 0.4,
    room: 13,
    floor: 0x4a5a34,
    light: [0, 0, 30],
    things: [
      ['ormanDevi', 0, 9, 0, 0, 1],
      ...ring('yosunHeykel', 5, { r: 9, size: 1.3, from: 1.4, arc: 3.6 }),
      ['kampAtesi', 0, -2, 0, 0, 1.8],
    ],
  },
  // Who holds this ground is written on the flags
  {
    zone: 7,
    depth: 0.92,
    side: 0,
    room: 13,
    floor: 0x4a342a,
    light: [0, 0, 30],
    things: [
      ['devKilic', 0, 4, 0, 0.4, 0.8, 0xffd8c0],
      ...ring('zirhYigini', 8, { r: 8.6, size: 1.3, variants: 2, tint: 0xf0d0b8 }),
      ...ring('sancakDiregi', 4, { r: 11, size: 0.9, from: 0.8, tint: 0xffe0d0 }),
    ],
  },
  // The elder of the Timeless Lands sleeps where the last clock stands
  {
    zone: 8,
    depth: 0.4,
    side: 0.05,
    room: 15,
    floor: 0xc8bc98,
    light: [0, 0, 34, true],
    things: [
      ['mamutIskeleti', 0, 4, 0, 0, 1.5],
      ...ring('devSutun', 6, { r: 12, size: 0.7, from: 0.9, arc: 4.5, tint: 0xe8e0cc }),
    ],
  },
  // And the elder of the sky under an arch through which one sees only more sky
  {
    zone: 9,
    depth: 0.62,
    side: 0,
    room: 17,
    floor: 0xe0dcc8,
    light: [0, 0, 38, true],
    things: [
      ['kemer', 0, 8, 0, 1.57, 4, 0xf4f0e4],
      ...ring('devSutun', 6, { r: 14, size: 0.7, from: 1, arc: 4.3, tint: 0xf4f0e4 }),
      ...ring('kristalKume', 8, { r: 10, size: 1.6, variants: 2 }),
    ],
  },
];

/** Flat water outside the hunting grounds: nobody walks on it. */
export const PONDS: readonly (readonly [zone: number, depth: number, side: number, rx: number, rz: number])[] = [
  [0, 0.36, 1.42, 12, 7.5],
  [0, 0.52, -1.34, 9, 6],
  [1, 0.45, -1.42, 12, 8],
];
