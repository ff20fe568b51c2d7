/*
 * Describes people as plain data: colours and optional pieces of dress, which the model builder
 * turns into geometry. Walkers and guests get their looks worked out from an index, by stepping
 * through short colour lists at different paces, so the same index gives the same look. Workers
 * and the collector have looks written out by hand.
 */
import { hexLighten } from '../../art/models/kit';

/** What the people of the city wear. */

export interface VillagerLook {
  readonly cloth: number;
  readonly skin: number;
  readonly hair: number;
  readonly pants?: number;
  /** A skirt or robe in place of the trousers. */
  readonly skirt?: number;
  /** Trousers come with a belt, unless this is null. */
  readonly belt?: number | null;
  readonly apron?: number;
  readonly hat?: 'straw' | 'cap' | 'scarf' | 'top' | 'turban';
  /**
   * Without it the hat takes the colour of straw.
   */
  readonly hatC?: number;
  readonly sack?: boolean;
  readonly basket?: boolean;
  readonly pack?: number;
  readonly beard?: number;
  readonly bun?: boolean;
}

export const SKIN_TONES = [0xf0c8a0, 0xd8a878, 0xb07850, 0xe8b890] as const;
const CLOTH_COLORS = [0x4a6a9a, 0x8a4a3a, 0x5a7a3a, 0x9a7a3a, 0x6a4a7a, 0x3a6a6a, 0xa05a5a] as const;
const HAIR_COLORS = [0x3a2418, 0x6a4422, 0x1e1a18, 0xb8742a, 0x8a5a30] as const;
export const PANTS_COLORS = [0x4a3e32, 0x5a4a3a, 0x3e4450, 0x6a5a44] as const;
const SCARVES = [0xc85a4a, 0x5a7ac0, 0xd8a838] as const;
const ROBES = [0x2a8a9a, 0xc8642a, 0x8a2a6a, 0xd8b030, 0x3a5ac8, 0x6a8a2a] as const;
const TURBANS = [0xf0ece0, 0xe8c848, 0xc83a3a] as const;

/** The colour at a place of a list that starts over at its end. */
const at = (colors: readonly number[], i: number): number => colors[i % colors.length] ?? 0;

export const lighten = (color: number): number => hexLighten(color, 0.35);

/** Neighbours in the row of walkers differ in dress, and no two of the city's walkers look the same. */
export function villagerLook(i: number): VillagerLook {
  const skin = at(SKIN_TONES, i);
  // Steps of 3 through 5 colours give the places 0, 3, 1, 4, 2, so each hair colour comes up
  // before one repeats.
  const hair = at(HAIR_COLORS, 3 * i);
  const first = at(CLOTH_COLORS, i);
  // Three places on in a list of seven, so the second colour is not the first one again.
  const second = at(CLOTH_COLORS, i + 3);
  // The cut of the clothes repeats after 6 people but the cloth after 7. Walkers 0, 6 and 12 all
  // wear straw hats, with cloth from places 0, 6 and 5.
  switch (i % 6) {
    case 0:
      return { cloth: first, skin, hair, pants: at(PANTS_COLORS, i), hat: 'straw' };
    case 1:
      return { cloth: lighten(first), skin, hair, skirt: second, apron: 0xf0e8d8, bun: true, basket: true };
    case 2:
      return { cloth: first, skin, hair, pants: at(PANTS_COLORS, i + 1), hat: 'cap', hatC: second, apron: 0xc8b090 };
    case 3:
      return { cloth: first, skin, hair, skirt: lighten(second), hat: 'scarf', hatC: at(SCARVES, i), belt: 0x7a5a3a };
    // A skirt has no belt unless one is named, unlike trousers.
    case 4:
      // Cloth, hair and beard are fixed here, so walkers 4 and 10 differ by their skin, from
      // places 0 and 2.
      return { cloth: 0x7a6a5a, skin, hair: 0xd8d4cc, beard: 0xe0dcd4, pants: PANTS_COLORS[2] };
    default:
      return { cloth: second, skin, hair, pants: PANTS_COLORS[3] };
  }
}

/**
 * One sweeper is made for each entry, in this order, and the first is the one who works in a small
 * city.
 */
export const SWEEPER_LOOKS: readonly VillagerLook[] = [
  {
    cloth: 0x7a6a4a,
    skin: SKIN_TONES[1],
    hair: HAIR_COLORS[1],
    pants: 0x4a4a52,
    hat: 'cap',
    hatC: 0x5a5a62,
    apron: 0xb8b0a0,
  },
  {
    cloth: 0x8a5a3a,
    skin: SKIN_TONES[2],
    hair: HAIR_COLORS[0],
    skirt: 0x5a4a3a,
    hat: 'scarf',
    hatC: 0x9a8a6a,
    apron: 0xc8c0b0,
  },
];

export const WATERER_LOOKS: readonly VillagerLook[] = [
  {
    cloth: 0x5a8a3a,
    skin: SKIN_TONES[3],
    hair: HAIR_COLORS[3],
    pants: PANTS_COLORS[1],
    hat: 'straw',
    apron: 0x8a6a2a,
    belt: 0x5a3a20,
  },
  {
    cloth: 0x6a9a4a,
    skin: SKIN_TONES[0],
    hair: HAIR_COLORS[4],
    skirt: 0x7a5a3a,
    hat: 'scarf',
    hatC: 0x8ac04a,
    apron: 0xe8dcc0,
    bun: true,
  },
];

export const COLLECTOR_LOOK: VillagerLook = {
  cloth: 0x7a1a2a,
  skin: SKIN_TONES[0],
  hair: HAIR_COLORS[2],
  beard: HAIR_COLORS[2],
  pants: 0x2a2a30,
  hat: 'top',
  hatC: 0x2a2a2a,
  sack: true,
};

/** Travellers from far away, in robes and turbans. */
export function guestLook(i: number): VillagerLook {
  // Six robes serve ten guests, so guest 6 wears the robe of guest 0, but with other skin and
  // hair.
  const robe = at(ROBES, i);
  const hair = at(HAIR_COLORS, i);
  // Cloth and skirt share one colour, so that body and skirt look like a single robe. Guests with
  // odd numbers have a beard in the colour of their hair.
  return {
    cloth: robe,
    skirt: robe,
    skin: at(SKIN_TONES, i + 2),
    hair,
    belt: 0xd8b040,
    hat: 'turban',
    hatC: at(TURBANS, i),
    pack: 0x8a6a2a,
    ...(i % 2 ? { beard: hair } : {}),
  };
}
