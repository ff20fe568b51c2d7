/*
 * Lists the looks of a city with the way each is come by, and works out what the chain looks cost.
 * Small builders, one for each slot, join an id, an icon, a source and the slot's own data into an
 * entry of COSMETICS. The tables by id and by place, the filter by slot and the price tables are
 * all derived from that list at load or on call. Gem prices stand in the entries themselves, while
 * chain prices come from the slot and are split by whether a look belongs to a showcase. The
 * market's price range rests on those chain prices.
 */
import { said, spoken, type Words } from '../said';

/** Every look that a lord can give his city. Looks show; they give no power. */

export const COS_SLOTS = [
  'keep',
  'keepOrn',
  'wall',
  'banner',
  'pattern',
  'crestShape',
  'crestIcon',
  'crestColor',
  'hero',
] as const;
/**
 * Taken from the list above, so a slot is added in one place only. COS_SLOT_ICONS then fails to
 * compile until it has an icon for it, but CHAIN_PRICES is partial and gives no such warning.
 */
export type CosSlot = (typeof COS_SLOTS)[number];
export const COS_SLOT_ICONS: Readonly<Record<CosSlot, string>> = {
  keep: '🏰',
  keepOrn: '🗿',
  wall: '🧱',
  banner: '🚩',
  pattern: '🔰',
  crestShape: '🛡️',
  crestIcon: '⚜️',
  crestColor: '🎨',
  hero: '🧙',
};

export interface KeepColors {
  readonly stone: number;
  /**
   * Darker than stone in every palette here, just as roofD is darker than roof.
   */
  readonly stoneD: number;
  readonly roof: number;
  readonly roofD: number;
  readonly trim: number;
  readonly gem: number;
}
/**
 * The same object serves as the skin of keep.classic, so a change here also changes that look. The
 * crest colours of hue.ruby repeat its roof and trim as separate numbers and do not follow by
 * themselves.
 */
export const DEFAULT_KEEP_COLORS: KeepColors = {
  stone: 0xdccfb2,
  stoneD: 0xbfb296,
  roof: 0xb8382c,
  roofD: 0x8e2a22,
  trim: 0xe8b830,
  gem: 0xd01a3a,
};

/** Blends the heroes' colours toward one, or turns all of them round the colour wheel. */
export interface HeroPalette {
  /**
   * The looks here use amounts from 0.4 to 0.6, and none sets both mix and hue.
   */
  readonly mix?: readonly [color: number, amount: number];
  readonly hue?: number;
}

export type Milestone = 'hall' | 'wall' | 'realm';

/** How a look is come by, with what it asks for. */
interface CosSource {
  /**
   * Decides which of the fields below are filled: ach and mile each fill the one of their own
   * name, gold fills days, and shop fills gem and sometimes vit. The rest carry nothing more. The
   * type does not enforce this; the small source builders do.
   */
  readonly src: 'base' | 'ach' | 'mile' | 'gold' | 'shop' | 'age' | 'season' | 'event' | 'chain';
  /**
   * Several looks may ask for the same tier: the first tier of kills opens both keep.azure and
   * icon.sword.
   */
  readonly ach?: readonly [id: string, tier: number];
  readonly mile?: readonly [kind: Milestone, n: number];
  /** Price in days of the city's income. */
  readonly days?: number;
  /**
   * A price in gems. It is not to be confused with the gem inside a keep's skin, which is a
   * colour.
   */
  readonly gem?: number;
  /** On sale only in the month of its showcase. */
  readonly vit?: true;
}

/**
 * Each slot has its own field: skin for keep, orn for keepOrn, tint for wall, color for banner,
 * pat for pattern, shape for crestShape, glyph for crestIcon, pair for crestColor and pal for
 * hero. All are optional to the type, so it is the builders that see to it that slot and field
 * match.
 */
export interface Cosmetic extends CosSource {
  readonly id: string;
  readonly slot: CosSlot;
  readonly icon: string;
  readonly skin?: KeepColors;
  readonly orn?: string;
  readonly tint?: number;
  /** Absent on the banner that shows the keep's roof colour. */
  readonly color?: number;
  readonly pat?: string;
  readonly shape?: string;
  readonly glyph?: string;
  readonly pair?: readonly [field: number, edge: number];
  readonly pal?: HeroPalette;
}

/**
 * The plain sources are shared constants. The builders spread them into each look, so no look
 * holds on to the shared object.
 */
const BASE: CosSource = { src: 'base' };
const AGE: CosSource = { src: 'age' };
const SEASON: CosSource = { src: 'season' };
const EVENT: CosSource = { src: 'event' };
const CHAIN: CosSource = { src: 'chain' };
const ach = (id: string, tier: number): CosSource => ({ src: 'ach', ach: [id, tier] });
const mile = (kind: Milestone, n: number): CosSource => ({ src: 'mile', mile: [kind, n] });
/**
 * Counted in days of income and not in coins, so gold(10) costs a richer city more than a poor
 * one.
 */
const gold = (days: number): CosSource => ({ src: 'gold', days });
const shop = (gem: number): CosSource => ({ src: 'shop', gem });
/**
 * Has the same src as an ordinary shop look, so code that looks at src alone cannot tell the two
 * apart; only the vit mark says that the sale is bound to a month.
 */
const vit = (gem: number): CosSource => ({ src: 'shop', gem, vit: true });

/**
 * Six bare numbers in the order stone, stoneD, roof, roofD, trim, gem. Two of them swapped would
 * still compile and show up only as wrong colours.
 */
type Colors6 = readonly [number, number, number, number, number, number];
/**
 * The source is spread at the top level and the colours go into skin, so the two fields called gem
 * do not clash: keep.coral has gem 400 as its price and skin.gem 0xff8070 as its colour.
 */
function keep(id: string, icon: string, source: CosSource, colors: Colors6): Cosmetic {
  const [stone, stoneD, roof, roofD, trim, gem] = colors;
  return { id: `keep.${id}`, slot: 'keep', icon, ...source, skin: { stone, stoneD, roof, roofD, trim, gem } };
}
/**
 * The id begins with orn and not with the slot's name. Pattern, crest shape, crest icon and crest
 * colour also have prefixes of their own (pat, shape, icon, hue), so read the slot from the field
 * and not from the id.
 */
const ornament = (orn: string, icon: string, source: CosSource): Cosmetic => ({
  id: `orn.${orn}`,
  slot: 'keepOrn',
  icon,
  ...source,
  orn,
});
const wall = (id: string, icon: string, source: CosSource, tint: number): Cosmetic => ({
  id: `wall.${id}`,
  slot: 'wall',
  icon,
  ...source,
  tint,
});
/**
 * Without a colour the key is left out altogether, as for banner.hall. The test is against
 * undefined and not for truth, because black is 0 and would otherwise be lost.
 */
const banner = (id: string, icon: string, source: CosSource, color?: number): Cosmetic => ({
  id: `banner.${id}`,
  slot: 'banner',
  icon,
  ...source,
  ...(color === undefined ? {} : { color }),
});
const pattern = (pat: string, icon: string, source: CosSource): Cosmetic => ({
  id: `pat.${pat}`,
  slot: 'pattern',
  icon,
  ...source,
  pat,
});
const shield = (shape: string, icon: string, source: CosSource): Cosmetic => ({
  id: `shape.${shape}`,
  slot: 'crestShape',
  icon,
  ...source,
  shape,
});
/**
 * The icon is also the glyph on the crest, so changing the one changes the other.
 */
const emblem = (id: string, icon: string, source: CosSource): Cosmetic => ({
  id: `icon.${id}`,
  slot: 'crestIcon',
  icon,
  ...source,
  glyph: icon,
});
/**
 * The pair is field first, then edge: hue.azure is a blue field with a pale edge.
 */
const hue = (id: string, icon: string, source: CosSource, pair: readonly [number, number]): Cosmetic => ({
  id: `hue.${id}`,
  slot: 'crestColor',
  icon,
  ...source,
  pair,
});
/**
 * Only hero.natural comes without a palette, and then has no pal key at all. A palette is an
 * object, so a simple test for truth is enough here.
 */
const hero = (id: string, icon: string, source: CosSource, pal?: HeroPalette): Cosmetic => ({
  id: `hero.${id}`,
  slot: 'hero',
  icon,
  ...source,
  ...(pal ? { pal } : {}),
});

/** Slot by slot; the first of each is the one that everybody has. */
// biome-ignore format: one look a line
export const COSMETICS: readonly Cosmetic[] = [
  { id: 'keep.classic', slot: 'keep', icon: '🏰', ...BASE, skin: DEFAULT_KEEP_COLORS },
  keep('azure', '🔵', ach('kills', 1), [0xd8dde6, 0xb4bccb, 0x2f5fa8, 0x234680, 0xe8b830, 0x3aa0ff]),
  keep('verdant', '🟢', ach('tax', 1), [0xd6dcc0, 0xb2bb98, 0x2f8a4a, 0x236a38, 0xe0c850, 0x40e080]),
  keep('amethyst', '🟣', ach('arena', 1), [0xdcd2e4, 0xbaaccb, 0x7a3fb0, 0x5a2d85, 0xe8d0f0, 0xd060ff]),
  keep('sandstone', '🟠', mile('hall', 5), [0xe6cf9a, 0xc9b078, 0xc8662a, 0x9c4a1c, 0xd8a020, 0xff7a30]),
  keep('rose', '🌸', ach('pop', 2), [0xecd6d4, 0xcfb2b0, 0xc84a78, 0x9a3558, 0xf0d890, 0xff80b0]),
  keep('frost', '❄️', ach('wb', 1), [0xe8f0f6, 0xc0d0dc, 0x4aa8c8, 0x3585a0, 0xc8e8ff, 0x80f0ff]),
  keep('obsidian', '⚫', ach('bosses', 2), [0x55525c, 0x3e3b46, 0x1e1c26, 0x14121a, 0xb8b8c8, 0xff3050]),
  keep('sunforge', '🌞', mile('hall', 10), [0xf0dca0, 0xd8be72, 0xe89a20, 0xb87414, 0xfff0a0, 0xffe040]),
  keep('ageless', '♾️', AGE, [0xf4f0e8, 0xd8d0c0, 0xe8c850, 0xb89830, 0xffffff, 0x60e0ff]),
  keep('moon', '🌕', EVENT, [0x6a3a44, 0x4e2a32, 0x8a1828, 0x5e1018, 0xf0c0c8, 0xff3050]),
  keep('cube', '🧊', EVENT, [0xb89a6a, 0x8f7550, 0x4f8a3a, 0x386a28, 0xe8d8a8, 0x50d0ff]),
  keep('champion', '🏆', SEASON, [0xdccfb2, 0xbfb296, 0x1a3a7a, 0x122a5a, 0xf4f4f8, 0xffd040]),
  keep('skyrock', '🌠', CHAIN, [0x5a6078, 0x404660, 0x283a6a, 0x1c2a50, 0xc8d8ff, 0x90b8ff]),
  keep('starfall', '☄️', CHAIN, [0x2e2a44, 0x201c34, 0x5a2a8a, 0x3e1c64, 0xffe8a0, 0xfff0c0]),
  keep('cometfire', '☄️', CHAIN, [0xe4d6c0, 0xc4b498, 0xd86a20, 0xa84c14, 0xffd070, 0xff8a30]),
  keep('eclipse', '🌑', CHAIN, [0x3a3a44, 0x2a2a32, 0x1a1a22, 0x101016, 0xd8d8e8, 0xf0f0ff]),
  keep('prismatic', '🔮', CHAIN, [0xe0f0f4, 0xbcd4dc, 0x5ab8d0, 0x3a90a8, 0xf0e0ff, 0xb070ff]),
  keep('emberfall', '✴️', CHAIN, [0x4a3a36, 0x34282a, 0x9a2414, 0x6e180c, 0xffb050, 0xff5020]),
  keep('gold', '🪙', gold(10), [0xf6f2ea, 0xdcd6c8, 0xe0b030, 0xb08a20, 0xfff6d0, 0x40c0ff]),
  keep('palace', '🏛️', gold(5), [0xe8e0d0, 0xc8bea8, 0x6a1a3a, 0x4a1228, 0xe8c050, 0xd02050]),
  keep('coral', '🪸', shop(400), [0xf0dcd0, 0xd4bcae, 0xe0604a, 0xb04634, 0xfff0e0, 0xff8070]),
  keep('jade', '🟩', shop(400), [0xd8e6dc, 0xb4c8b8, 0x2a8a6a, 0x1e6a50, 0xe8d890, 0x50e0a0]),
  keep('nightgold', '🌃', shop(600), [0x3a3848, 0x2a2836, 0x1c1a2a, 0x12101c, 0xf0c040, 0xffd050]),
  keep('blossom', '🌸', vit(500), [0xf4e8ec, 0xdcc8d0, 0xe890b0, 0xc06a8a, 0xffffff, 0xff90c0]),
  keep('harvest', '🌾', vit(500), [0xe8d4a8, 0xc8b080, 0xb8601c, 0x8a4410, 0xf0c040, 0xffa020]),
  keep('winter', '🏔️', vit(500), [0xf4f8fc, 0xd0dce8, 0x7aa8d8, 0x5a88b8, 0xffffff, 0xa0e0ff]),
  keep('dragonfire', '🐉', vit(600), [0x4a2a24, 0x341c18, 0xc8301c, 0x8a1e10, 0xffb030, 0xff6020]),

  ornament('none', '▫️', BASE),
  ornament('torch', '🔥', mile('hall', 3)),
  ornament('crystal', '💎', ach('relics', 1)),
  ornament('lion', '🦁', ach('legends', 1)),
  ornament('laurel', '🌿', mile('wall', 5)),
  ornament('dragon', '🐲', SEASON),
  ornament('phoenix', '🔥', AGE),

  wall('stone', '⬜', BASE, 0xffffff),
  wall('sand', '🟨', mile('wall', 2), 0xf0d8a0),
  wall('slate', '🟦', mile('wall', 3), 0xb8c4d8),
  wall('moss', '🟩', ach('lairs', 1), 0xb4d8a0),
  wall('rose', '🟥', ach('fame', 1), 0xe8b8b0),
  wall('snow', '⬜', ach('trade', 2), 0xf4f8ff),
  wall('obsidian', '⬛', mile('wall', 5), 0x7a7686),
  wall('gilded', '🟡', AGE, 0xffe4a0),
  wall('ember', '🟧', SEASON, 0xf0a078),
  wall('meteor', '🌠', CHAIN, 0xa8b0d8),
  wall('eclipse', '🌑', CHAIN, 0x5a5a6a),
  wall('marble', '⬜', gold(3), 0xfaf6ee),
  wall('bronze', '🟫', gold(3), 0xe8c090),
  wall('coral', '🪸', shop(150), 0xf4c8b8),
  wall('jade', '🟩', shop(150), 0xc0e0cc),
  wall('midnight', '🌃', shop(250), 0x6a7090),
  wall('blossom', '🌸', vit(200), 0xf4d8e0),
  wall('harvest', '🌾', vit(200), 0xe8c890),
  wall('winter', '🏔️', vit(200), 0xe8f0fa),
  wall('dragonfire', '🐉', vit(250), 0x9a6a5a),

  banner('hall', '🚩', BASE),
  banner('azure', '🔵', ach('pop', 1), 0x2f5fa8),
  banner('emerald', '🟢', ach('level', 1), 0x2f8a4a),
  banner('violet', '🟣', ach('relics', 2), 0x7a3fb0),
  banner('gold', '🟡', ach('fame', 2), 0xe0a820),
  banner('black', '⚫', ach('deaths', 1), 0x24222c),
  banner('white', '⚪', ach('legends', 2), 0xeae6dc),
  banner('orange', '🟠', ach('lairs', 2), 0xe07a24),
  banner('dawn', '🌅', SEASON, 0xe8607a),
  banner('ally', '🛡️', EVENT, 0x8a5a2a),
  banner('rnight', '🌑', EVENT, 0x2c2238),
  banner('feud', '⚔️', EVENT, 0x9a1c2c),
  banner('night', '🌌', CHAIN, 0x1c2a5a),
  banner('aurora', '🌈', CHAIN, 0x1a8a7a),
  banner('cinder', '🔥', CHAIN, 0x7a1a10),
  banner('crimson', '🟥', gold(2), 0x9a1830),
  banner('royal', '🟪', gold(2), 0x4a1a6a),
  banner('sky', '🩵', shop(150), 0x4aa8e0),
  banner('coral', '🪸', shop(150), 0xe0604a),
  banner('silver', '🥈', shop(200), 0xc8ccd8),
  banner('blossom', '🌸', vit(150), 0xe890b0),
  banner('harvest', '🌾', vit(150), 0xc8801c),
  banner('winter', '🏔️', vit(150), 0x7aa8d8),
  banner('dragonfire', '🐉', vit(150), 0xc8301c),

  pattern('plain', '▫️', BASE),
  pattern('stripe', '▮', mile('hall', 2)),
  pattern('chevron', '🔻', ach('kills', 2)),
  pattern('cross', '✚', ach('arena', 2)),
  pattern('diamond', '◆', mile('hall', 6)),
  pattern('sun', '☀️', ach('wb', 2)),
  pattern('star', '⭐', AGE),

  shield('heater', '🛡️', BASE),
  shield('round', '⭕', ach('level', 1)),
  shield('kite', '🔶', ach('kills', 3)),
  shield('hex', '⬢', ach('bosses', 1)),

  emblem('castle', '🏰', BASE),
  emblem('sword', '🗡️', ach('kills', 1)),
  emblem('crown', '👑', ach('bosses', 1)),
  emblem('dragon', '🐉', ach('wb', 1)),
  emblem('lion', '🦁', ach('arena', 1)),
  emblem('eagle', '🦅', mile('hall', 4)),
  emblem('tree', '🌲', ach('lairs', 1)),
  emblem('star', '⭐', ach('level', 2)),
  emblem('skull', '💀', ach('deaths', 1)),
  emblem('coin', '💰', ach('tax', 2)),
  emblem('portal', '🌀', mile('realm', 1)),
  emblem('relic', '🏺', ach('relics', 2)),
  emblem('phoenix', '🔥', AGE),
  emblem('trophy', '🏆', SEASON),
  emblem('moon', '🌙', EVENT),
  emblem('cube', '🧊', EVENT),
  emblem('meteor', '🌠', CHAIN),
  emblem('comet', '☄️', CHAIN),
  emblem('orb', '🔮', CHAIN),
  emblem('nova', '✴️', CHAIN),
  emblem('column', '🏛️', gold(2)),
  emblem('gem', '💎', gold(2)),
  emblem('scales', '⚖️', gold(2)),

  hue('ruby', '🟥', BASE, [0xb8382c, 0xe8b830]),
  hue('azure', '🟦', ach('tax', 1), [0x2f5fa8, 0xe8e8f0]),
  hue('green', '🟩', ach('lairs', 1), [0x2f8a4a, 0xe8d070]),
  hue('violet', '🟪', ach('pop', 2), [0x6a3fa0, 0xf0d878]),
  hue('night', '⬛', ach('deaths', 1), [0x1e1c26, 0xd0d0d8]),
  hue('ivory', '⬜', ach('legends', 1), [0xeae6dc, 0xb8382c]),
  hue('gold', '🟨', ach('fame', 2), [0xe0a820, 0x3a2a14]),
  hue('teal', '🟦', ach('trade', 1), [0x1f8a8a, 0xf0e0b0]),
  hue('aurora', '🌌', SEASON, [0x3a2a8a, 0x60f0c8]),
  hue('nebula', '🌌', CHAIN, [0x2a1a5a, 0xc8a0ff]),
  hue('eclipse', '🌑', CHAIN, [0x16161c, 0xe8e8f4]),
  hue('royal', '🟪', gold(2), [0x4a1a6a, 0xf0c040]),

  hero('natural', '🧙', BASE),
  hero('ember', '🔥', ach('kills', 2), { mix: [0xe0502a, 0.5] }),
  hero('frost', '🧊', ach('wb', 1), { mix: [0x6ac8f0, 0.5] }),
  hero('forest', '🌲', ach('lairs', 1), { mix: [0x3a9a50, 0.5] }),
  hero('royal', '👑', ach('fame', 2), { mix: [0x6a48c8, 0.5] }),
  hero('shadow', '🌑', ach('deaths', 2), { mix: [0x2a2a38, 0.6] }),
  hero('sunset', '🌇', ach('arena', 2), { mix: [0xf09030, 0.5] }),
  hero('gilded', '✨', AGE, { mix: [0xf0c840, 0.55] }),
  hero('prism', '🌈', SEASON, { hue: 0.5 }),
  hero('moon', '🩸', EVENT, { mix: [0xb81830, 0.55] }),
  hero('cube', '🟫', EVENT, { mix: [0x8a6a42, 0.5] }),
  hero('stardust', '✨', CHAIN, { mix: [0x8090ff, 0.45] }),
  hero('cometfire', '☄️', CHAIN, { mix: [0xff8a30, 0.4] }),
  hero('halo', '😇', CHAIN, { mix: [0xf0e0a0, 0.5] }),
  hero('silver', '🥈', gold(5), { mix: [0xd8dce8, 0.5] }),
  hero('crimson', '🟥', gold(5), { mix: [0x9a1830, 0.5] }),
];

// Without a prototype, no text from outside finds anything but a look.
export const COSMETIC_BY_ID: Readonly<Record<string, Cosmetic>> = Object.assign(
  Object.create(null),
  Object.fromEntries(COSMETICS.map((look) => [look.id, look])),
);
/** Purchases name a look by its place here. */
export const COSMETIC_IDS: readonly string[] = COSMETICS.map((look) => look.id);

/**
 * Keeps the order of COSMETICS, so the look that everybody has comes first. Each call makes a new
 * array that the caller may sort, but the looks in it are the shared ones.
 */
export const slotCosmetics = (slot: CosSlot): Cosmetic[] => COSMETICS.filter((look) => look.slot === slot);
/**
 * An id that names no look is given back unchanged, so there is something to show even for an
 * unknown one.
 */
export const cosmeticCalled = (id: string): Words => (COSMETIC_BY_ID[id] ? said(`cos.n.${id}`) : id);
export const cosmeticName = (id: string) => spoken(cosmeticCalled(id));
/**
 * Takes a place in COSMETICS and not an id: place 21 is keep.coral and gives 400. A look put in
 * before it would shift that place and every later one. No look is listed at 0 gems, so 0 means
 * that the look has no gem price or that the place does not exist, never that it is free.
 */
export const cosmeticGemPrice = (index: number): number => COSMETICS[index]?.gem ?? 0;

// The Parvelite showcase and the Sky Market, in whole PVN

const CHAIN_PRICES: Partial<Record<CosSlot, number>> = {
  keep: 400,
  hero: 200,
  wall: 150,
  banner: 100,
  crestColor: 80,
  crestIcon: 60,
};
/** Looks that are sold in one month only, the castle's first: of that there are so many and no more. */
export const TOKEN_SHOWCASES: Readonly<Record<string, readonly string[]>> = {
  comet: ['keep.cometfire', 'icon.comet', 'hero.cometfire'],
  eclipse: ['keep.eclipse', 'wall.eclipse', 'hue.eclipse'],
  prism: ['keep.prismatic', 'icon.orb', 'banner.aurora'],
  ember: ['keep.emberfall', 'icon.nova', 'banner.cinder'],
};
export const SHOWCASE_COPIES = 100;

/**
 * The slot alone sets the price, so all chain keeps cost 400 and all chain banners 100. Ornaments,
 * patterns and crest shapes have no chain price and would come out at 0; no chain look uses those
 * slots at present.
 */
const pricesOf = (looks: readonly Cosmetic[]): Readonly<Record<string, number>> =>
  Object.fromEntries(looks.map(({ id, slot }) => [id, CHAIN_PRICES[slot] ?? 0]));
/**
 * Chosen by src, so a look joins the chain prices as soon as its source is CHAIN.
 */
const chainLooks = COSMETICS.filter((look) => look.src === 'chain');
/**
 * The ids of all showcases in one set, which splits the chain looks in two. An id must be spelled
 * here exactly as in COSMETICS: with a slip, the look would drop out of SHOWCASE_PRICES and turn
 * up in SHOP_PRICES instead.
 */
const showcased = new Set(Object.values(TOKEN_SHOWCASES).flat());
/**
 * Chain looks outside the showcases, such as keep.skyrock at 400 and wall.meteor at 150. Looks
 * whose src is shop are not among them; those are priced in gems.
 */
export const SHOP_PRICES = pricesOf(chainLooks.filter(({ id }) => !showcased.has(id)));
/**
 * The other half of the split. No id can be in both tables, since each chain look either is in the
 * set or is not.
 */
export const SHOWCASE_PRICES = pricesOf(chainLooks.filter(({ id }) => showcased.has(id)));
/** Share of a sale that the market keeps. */
export const MARKET_FEE = 0.05;
/** The lowest and the highest asking price, in parts of the showcase's. */
export const MARKET_MIN_SHARE = 0.5;
const MARKET_MAX_SHARE = 5;

/**
 * Looks in both price tables, and as they share no id, the order does not matter. A keep at 400
 * may be offered for 200 to 2000, a crest icon at 60 for 30 to 300. The lower bound is rounded up,
 * so an odd price of 75 would give 38 and the range stays in whole PVN; the upper one needs no
 * rounding because its factor is whole. A look without a chain price, such as banner.coral, gives
 * 0 and 0.
 */
export function marketPriceRange(id: string): [low: number, high: number] {
  const price = SHOP_PRICES[id] ?? SHOWCASE_PRICES[id] ?? 0;
  return [Math.ceil(MARKET_MIN_SHARE * price), MARKET_MAX_SHARE * price];
}
