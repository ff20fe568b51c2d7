import { CLASSES } from '../../core/tables/classes';
import { isOn } from '../../settings/switches';
import type { BurstOptions } from '../effects/types';
import type { WeaponFamily } from './recipes/types';

/** Who fights how and in which colours, and which show each skill gets. */

/** Of each element: light, main and dark. */
export const FX_ELEMENT_COLORS = {
  fire: [0xffd27a, 0xe0401a, 0x5a4a40],
  frost: [0xeaf8ff, 0x4aa8ff, 0xb8d8f0],
  void: [0xf0d8ff, 0x8a3aff, 0x3a2050],
  poison: [0xeaffb0, 0x5ab82a, 0x5a7a30],
  soul: [0xe0fff4, 0x3ac8a0, 0x406a60],
  earth: [0xffe6b8, 0xb07a3a, 0x9a8a70],
  storm: [0xf2f6ff, 0x6a8aff, 0x5a6070],
  wind: [0xf4fffa, 0x8ad8c4, 0xb8c8c0],
  water: [0xdcf6ff, 0x2a8ac8, 0x6a9ab0],
  holy: [0xfff6d0, 0xe8a820, 0xc8b080],
  blood: [0xffc0b0, 0xc01a2a, 0x4a1a20],
  star: [0xfffae0, 0xffc84a, 0x6a6080],
  crystal: [0xf0f4ff, 0x9a7aff, 0x8a8ab0],
} as const;

export type FxElement = keyof typeof FX_ELEMENT_COLORS;

/** The element of each world boss's effects. */
export const WB_ELEMENT: Readonly<Record<string, FxElement>> = {
  worldboss: 'fire',
  wb_frost: 'frost',
  wb_reaper: 'soul',
  wb_lich: 'void',
};

// Classes

interface ClassFxStyle {
  readonly family: WeaponFamily;
  readonly light: number;
  readonly dark: number;
}

const STYLE_ROWS: Readonly<Record<string, readonly [family: WeaponFamily, light: number, dark: number]>> = {
  warrior: ['blade', 0xffe8d0, 0xe04848],
  berserker: ['blade', 0xffc8a8, 0xd0301a],
  tank: ['heavy', 0xdcecff, 0x5a7fa8],
  golem: ['heavy', 0xeee2d0, 0x9a8a72],
  engineer: ['heavy', 0xffe6a8, 0xf0a020],
  farmer: ['heavy', 0xfff2b8, 0xd8a030],
  rogue: ['agile', 0xe6d8ff, 0x7a4cff],
  ranger: ['arrow', 0xfff1c9, 0xff9a3c],
  medic: ['dart', 0xeafff6, 0x3ed89a],
  gambler: ['shot', 0xfff4b8, 0x2fc4c4],
  pirate: ['shot', 0xfff0c0, 0xff8a30],
  cyborg: ['beam', 0xffdada, 0xff2a3a],
  streamer: ['wave', 0xf4e0ff, 0xb36aff],
  mage: ['orb', 0xf0e0ff, 0x9b59ff],
  ghost: ['orb', 0xf0fffc, 0x5fe0c8],
  priest: ['orb', 0xfffbe0, 0xf0b830],
  bard: ['orb', 0xdcf2ff, 0x3aa0d8],
  shaman: ['orb', 0xe8ffe0, 0x5fb85a],
  wisp: ['bolt', 0xe0fdff, 0x4fd8f0],
};

/** A class that isn't here has no show for its plain attacks. */
export const CLASS_FX_STYLE: Readonly<Record<string, ClassFxStyle | undefined>> = Object.fromEntries(
  Object.entries(STYLE_ROWS).map(([cls, [family, light, dark]]) => [cls, { family, light, dark }]),
);

export const MELEE_FAMILIES: ReadonlySet<WeaponFamily> = new Set(['blade', 'heavy', 'agile']);

/** The class that wears a colour; an empty text when several do. */
export const CLASS_BY_COLOR: ReadonlyMap<number, string> = CLASSES.reduce(
  (found, { id, color }) => found.set(color, found.has(color) ? '' : id),
  new Map<number, string>(),
);

/** Whose recorded shouts a class uses; the others have those of `insan`. */
export const CLASS_VOICE: Readonly<Record<string, string | undefined>> = {
  berserker: 'vahsi',
  golem: 'golem',
  cyborg: 'robot',
  ghost: 'hayalet',
  wisp: 'hayalet',
  pirate: 'korsan',
};

// Skills

/** For trying things out: only generic shows, or every recipe in its plain form. */
export const RECIPE_OPTIONS = { generic: false, lite: false };

const SKILL_EFFECT_NAMES: Readonly<Record<string, string | undefined>> = {
  ra_fan: 'seriAtis',
  ra_roll: 'taklaAtis',
  ra_rain: 'okYagmuru',
  ra_dead: 'olumAtisi',
  ro_fan: 'hancerYelpazesi',
  ro_smoke: 'dumanBombasi',
  ro_cuts: 'binKesik',
  ma_frost: 'buzMizragi',
  ma_chain: 'zincirSimsek',
  wa_charge: 'savasHucumu',
  wa_triple: 'ucluYarma',
  ra_bounce: 'sekenOk',
  ra_trap: 'dikenTuzagi',
  ra_poison: 'zehirOku',
  st_bond: 'sifaBagi',
  st_circle: 'yasamCemberi',
  st_march: 'cesaretMarsi',
};

/** These have a recipe too, for players who prefer the look of old. */
const NEW_SKILL_EFFECT_NAMES: Readonly<Record<string, string | undefined>> = {
  ma_meteor: 'meteor',
  wa_whirl: 'celikGirdap',
  charge: 'kalkanDarbesi',
  rockwave: 'yerSarsintisi',
  dome: 'korumaKubbesi',
};

/** The named effect that shows a skill; nothing when it has a recipe or a generic show. */
export function skillEffectName(skill: string): string | undefined {
  const fresh = isOn('skfxNew') && !RECIPE_OPTIONS.generic;
  return SKILL_EFFECT_NAMES[skill] ?? (fresh ? NEW_SKILL_EFFECT_NAMES[skill] : undefined);
}

/** Without a show of their own these fall from the sky as a rock, or as a beam. */
export const SKY_ROCK_SKILLS: ReadonlySet<string> = new Set(['wa_verdict', 'ma_meteor', 'gh_manor', 'fa_combine']);
export const SKY_BEAM_SKILLS: ReadonlySet<string> = new Set(['en_orbital', 'sh_storm', 'pr_light']);
/** And these are thrown as bombs. */
export const LOBBED_SKILLS: ReadonlySet<string> = new Set(
  'en_mines fa_seed pi_keg ga_dice go_boulder pi_anchor en_rockets pi_chain pi_ship gh_polter'.split(' '),
);

/** Light and dark of what heals, guards and enrages. */
export const HEAL_COLORS = [0xd8ffd8, 0x3ed86a] as const;
export const GUARD_COLORS = [0xe0f0ff, 0x4a90ff] as const;
export const RAGE_COLORS = [0xffd0c0, 0xff3020] as const;

/** Seconds within which another kill gets only a small pop. */
export const KILL_CHAIN_GAP = 0.6;
/** Skills that are ready again sooner than this are drawn plainly when they come twice within the window. */
export const SPAM_COOLDOWN = 10;
export const SPAM_WINDOW = 1.5;

// What plain attacks and kills always tell the emitters

export const HEAVY_DUST_OPTS: BurstOptions = {
  flat: true,
  speed: [1.5, 3.5],
  radius: 0.2,
  up: 0.3,
  delay: 0.12,
  sizeMul: 0.6,
};
export const SHOT_GLOW_OPTS: BurstOptions = { sizeMul: 0.55 };
export const BEAM_GLOW_OPTS: BurstOptions = { sizeMul: 0.4 };
export const KILL_GLOW_OPTS: BurstOptions = { sizeMul: 0.9 };
export const KILL_SPARK_OPTS: BurstOptions = { speed: [2.5, 5], up: 1.5 };
export const KILL_DUST_OPTS: BurstOptions = { flat: true, speed: [0.6, 1.4], radius: 0.2 };

// Sounds

/** Made ready in the background, the most frequent first. Those of the wild are made when somebody asks for them. */
export const PRELOAD_SOUNDS: readonly string[] = `
  okAtis okUcus okIsabet okSaplanma yayGerme runAktif buyuIsabet buyuParilti takla inis olumSarj sokDalgasi kritikVurus
  olumCani golgeGecis golgeBelirme savurma savurmaAgir hancerSaplanma hancerFirlat fitil dumanPuf kilicVurus vurusAgir
  atilma kesikFinal patlama atesTopu atesPatlama simsek gokGurultusu metalCarpma hupKalin hupInce hahKalin hahInce
  hiyaKalin hiyaInce vurusHafif vurusOrta sarj atesTutusma yanmaHasar yaratikSaldiri yaratikAci odul altinlar buton
  yasasinKalin yasasinInce oohKalin oohInce hmmKalin hmmInce hahaKalin hahaInce ahKalin ahInce altin yaratikDogus
  ayakSesi buzKirilma buzOlusum hucum kalkanBlok kubbeAcilis marsBorusu meteorDusus sekme sifaCani simsekCat tasCarpma
  tuzakKapan yaratikOlum yerSarsinti zehirFokurtu`
  .trim()
  .split(/\s+/);
