/*
 * Keeps the raw numbers of hero skills and of the combos that two classes make, and turns them
 * into finished records with names and texts once, when the module loads. Skills are then looked
 * up by id, and the class kits, the variants and the ancient list point to them by id strings
 * alone, so a spelling must agree in all of these and in the text keys. Small functions turn a
 * school level into slots and power, and a raw cooldown into the real one. Combos share the text
 * helper with skills but are matched by class, not by skill.
 */
import { capital, inWords, NUM_LOCALE, t, timesInWords } from '../i18n';
import { percent } from '../math';
import { type Named, named } from '../said';

/** What heroes learn at the Skill School, the ancient skills of the dungeons, and what two heroes do together. */

export interface Skill extends Named {
  /**
   * The row's key in ROWS and also a part of its text keys, as in data.skill.wa_lunge.name; a new
   * id needs both texts.
   */
  readonly id: string;
  /**
   * A finished string, made at load with healing and durations already multiplied by
   * SKILL_EFFECT_MUL. It doesn't follow later changes of the numbers.
   */
  readonly desc: string;
  readonly icon: string;
  /**
   * The raw cooldown. The real one comes from skillCooldown and is half as long again.
   */
  readonly cd: number;
  /** At the target, around the caster, at several single targets, or for friends only. */
  readonly k: 'strike' | 'nova' | 'volley' | 'none';
  readonly color: number;
  /**
   * Missing in exactly those rows whose k is none, so code that reads it has to handle undefined.
   */
  readonly mul?: number;
  /**
   * Each nova has it, and each strike except ro_step; volleys go by n instead.
   */
  readonly r?: number;
  /**
   * Only volley rows give it. The text of a skill without it is handed the word for one.
   */
  readonly n?: number;
  /**
   * Like mul, r and cd, it isn't handed to the text, so wording that speaks of it won't follow a
   * change here.
   */
  readonly stun?: number;
  /** Share of damage that still gets through, for `gt` seconds. */
  readonly guard?: number;
  /**
   * Comes with guard: a row has both or neither. The text shows it multiplied by SKILL_EFFECT_MUL,
   * so 4 reads as 6 seconds.
   */
  readonly gt?: number;
  /** More attack, for `rt` seconds. */
  readonly rage?: number;
  /**
   * Comes with rage in the same way, and is stretched in the text as well, while rage itself is
   * shown as it stands.
   */
  readonly rt?: number;
  /**
   * A share, raw as in the row. The text multiplies it, so the 0.4 of me_pulse reads as 60
   * percent.
   */
  readonly heal?: number;
  /** How far friends feel it; the caster alone when absent. */
  readonly ally?: number;
  /** Seconds the caster stands still before it lands. */
  readonly w?: number;
  /**
   * Among the skills only the one with the id taunt sets it; combos have a flag of their own.
   */
  readonly taunt?: boolean;
  readonly luck?: boolean;
  /**
   * Set on the very ids that ANCIENT_SKILLS lists. Nothing ties the two together, so a new ancient
   * skill has to be entered in both places.
   */
  readonly anc?: boolean;
}

/**
 * Stretches healing, durations and cooldowns alike, so that a longer effect goes with a longer
 * wait: wa_banner has rt 8 and cd 18, which become 12 and 27. Rage and guard are left alone. The
 * rows stay raw, so code that applies heal, rt or gt has to multiply by this itself to agree with
 * the text.
 */
export const SKILL_EFFECT_MUL = 1.5;

/**
 * The type leaves out id, name and description because SKILL_LIST adds them. The keys are plain
 * strings to the compiler, so it won't notice a kit or variant that names a missing row.
 */
const ROWS: Readonly<Record<string, Omit<Skill, 'id' | keyof Named | 'desc'>>> = {
  wa_lunge: { icon: '🗡️', cd: 7, k: 'strike', color: 0xe0a050, mul: 2, r: 2.5, stun: 0.5 },
  wa_whirl: { icon: '🌀', cd: 11, k: 'nova', color: 0xff6a5a, mul: 5.5, r: 3.3, guard: 0.75, gt: 2.5 },
  wa_banner: {
    icon: '🚩',
    cd: 18,
    k: 'nova',
    color: 0xff5a4a,
    mul: 1.5,
    r: 2.6,
    stun: 0.7,
    rage: 0.25,
    rt: 8,
    ally: 6,
  },
  wa_verdict: { icon: '⚔️', cd: 22, k: 'strike', color: 0xff3a3a, mul: 8.5, r: 4.5, stun: 1, w: 1 },
  ra_fan: { icon: '🔫', cd: 6, k: 'volley', color: 0xffd17a, mul: 1.6, n: 3 },
  ra_roll: { icon: '🤸', cd: 10, k: 'strike', color: 0xff9a3a, mul: 3, r: 2.8, stun: 0.6, guard: 0.5, gt: 1 },
  ra_rain: { icon: '🏹', cd: 14, k: 'strike', color: 0x08dffa, mul: 3.6, r: 3.6 },
  ra_dead: { icon: '💀', cd: 22, k: 'strike', color: 0xff3a3a, mul: 10, r: 1.5, w: 0.8 },
  ma_fireball: { icon: '🔥', cd: 5, k: 'strike', color: 0xff7a2a, mul: 3.2, r: 2.6 },
  ma_blink: { icon: '✴️', cd: 9, k: 'nova', color: 0xc08aff, mul: 1.8, r: 3.6, stun: 0.8, guard: 0.4, gt: 1 },
  ma_orbs: { icon: '🔮', cd: 16, k: 'volley', color: 0xb47aff, mul: 3, n: 3 },
  ma_meteor: { icon: '☄️', cd: 24, k: 'strike', color: 0xff5a2a, mul: 8, r: 5, w: 1.2 },
  charge: { icon: '🐂', cd: 8, k: 'strike', color: 0x8ab4ff, mul: 4, r: 2.6, stun: 1.2 },
  taunt: { icon: '📢', cd: 14, k: 'nova', color: 0xff5a4a, mul: 0.8, r: 9, guard: 0.4, gt: 4, taunt: true },
  rockwave: { icon: '🪨', cd: 12, k: 'nova', color: 0xc09060, mul: 3, r: 7, stun: 1.5, w: 0.6 },
  dome: {
    icon: '🏰',
    cd: 24,
    k: 'nova',
    color: 0x7ac8ff,
    mul: 1.5,
    r: 5,
    stun: 0.6,
    guard: 0.5,
    gt: 6,
    ally: 5,
    w: 0.8,
  },
  ro_step: { icon: '👤', cd: 6, k: 'strike', color: 0xa07aff, mul: 5, stun: 0.8 },
  ro_fan: { icon: '🔪', cd: 8, k: 'volley', color: 0x8aff6a, mul: 1.2, n: 6 },
  ro_smoke: { icon: '💨', cd: 15, k: 'nova', color: 0x9a8ac8, mul: 0.8, r: 4, stun: 1, guard: 0.6, gt: 4, ally: 4 },
  ro_cuts: { icon: '⚔️', cd: 22, k: 'volley', color: 0x8a6aff, mul: 5.5, n: 8, stun: 0.5, guard: 0.2, gt: 1.5, w: 0.6 },
  en_mines: { icon: '💣', cd: 7, k: 'strike', color: 0xff5a1a, mul: 3.5, r: 2.3 },
  en_tesla: {
    icon: '⚡',
    cd: 14,
    k: 'volley',
    color: 0x7ad8ff,
    mul: 3,
    n: 3,
    stun: 0.3,
    guard: 0.85,
    gt: 8,
    ally: 3.5,
  },
  en_rockets: { icon: '🚀', cd: 11, k: 'volley', color: 0xffa040, mul: 1.9, n: 4 },
  en_orbital: { icon: '🛰️', cd: 24, k: 'strike', color: 0xff4a8a, mul: 9, r: 3, w: 1.2 },
  me_bomb: { icon: '🧪', cd: 8, k: 'strike', color: 0x5ff8d0, mul: 1.8, r: 3.2, heal: 0.1, ally: 8 },
  me_adren: { icon: '💉', cd: 15, k: 'none', color: 0xff4a5a, rage: 0.3, rt: 6, heal: 0.06, ally: 9 },
  me_nano: { icon: '🔬', cd: 16, k: 'nova', color: 0x6ff2ff, mul: 4.8, r: 5.5, heal: 0.12, ally: 8 },
  me_pulse: { icon: '⚡', cd: 26, k: 'nova', color: 0x7dff6a, mul: 5, r: 7.5, stun: 1.6, heal: 0.4, ally: 9, w: 1 },
  ga_cards: { icon: '🃏', cd: 6, k: 'volley', color: 0xf0f0f0, mul: 1.5, n: 4, luck: true },
  ga_dice: { icon: '🎲', cd: 10, k: 'strike', color: 0xf2f2e8, mul: 3.2, r: 1.8, stun: 0.5, luck: true },
  ga_roul: { icon: '🎡', cd: 16, k: 'strike', color: 0xd8282a, mul: 3, r: 3.6, stun: 1.6, w: 0.6, luck: true },
  ga_slot: { icon: '🎰', cd: 24, k: 'nova', color: 0xffd030, mul: 4, r: 7, w: 1, luck: true },
  st_chat: { icon: '💬', cd: 6, k: 'volley', color: 0xb36aff, mul: 1, n: 5, stun: 0.3 },
  st_dono: { icon: '💸', cd: 14, k: 'nova', color: 0xffd040, mul: 2.7, r: 5, guard: 0.85, gt: 6, heal: 0.09, ally: 5 },
  st_raid: { icon: '📣', cd: 20, k: 'volley', color: 0x00a3ff, mul: 2.5, n: 6, stun: 0.6 },
  st_viral: {
    icon: '🔴',
    cd: 24,
    k: 'nova',
    color: 0xff3030,
    mul: 4.5,
    r: 6.5,
    rage: 0.2,
    rt: 8,
    heal: 0.15,
    ally: 9,
    w: 0.8,
  },
  go_boulder: { icon: '🪨', cd: 8, k: 'strike', color: 0xb4a490, mul: 2.6, r: 2.4, stun: 0.6 },
  go_plates: { icon: '🧱', cd: 15, k: 'volley', color: 0xd8b878, mul: 1.6, n: 3, guard: 0.5, gt: 10, ally: 7 },
  go_cage: { icon: '🗿', cd: 13, k: 'strike', color: 0xffaa4a, mul: 5, r: 3.6, stun: 1.4, w: 0.6 },
  go_titan: {
    icon: '⛰️',
    cd: 24,
    k: 'nova',
    color: 0xff7a2a,
    mul: 4.5,
    r: 5.5,
    stun: 1,
    guard: 0.55,
    gt: 8,
    rage: 0.3,
    rt: 8,
    w: 1.2,
  },
  be_cleave: { icon: '🩸', cd: 6, k: 'strike', color: 0xff3a3a, mul: 3.3, r: 3.4, stun: 0.6, heal: 0.03 },
  be_axe: { icon: '⛓️', cd: 9, k: 'strike', color: 0xc0c0c0, mul: 4.3, r: 2.8 },
  be_roar: { icon: '😡', cd: 15, k: 'nova', color: 0xff2a2a, mul: 1.4, r: 6.5, stun: 0.4, rage: 0.4, rt: 8, ally: 9 },
  be_frenzy: { icon: '🪓', cd: 24, k: 'nova', color: 0xff1a1a, mul: 7, r: 4.6, heal: 0.12, ally: 8, w: 0.8 },
  cy_laser: { icon: '👁️', cd: 7, k: 'volley', color: 0xff2a3a, mul: 1.9, n: 4 },
  cy_fist: { icon: '🦾', cd: 9, k: 'strike', color: 0xff8a2a, mul: 2.8, r: 2, stun: 0.9 },
  cy_holo: { icon: '👥', cd: 15, k: 'nova', color: 0x4ae8ff, mul: 2.6, r: 3.6, stun: 1.3, guard: 0.5, gt: 5 },
  cy_mech: { icon: '⚙️', cd: 24, k: 'volley', color: 0xffaa2a, mul: 3.5, n: 4, guard: 0.55, gt: 8, w: 1 },
  fa_pitch: { icon: '🔱', cd: 7, k: 'strike', color: 0xf2c84a, mul: 3.3, r: 1.7, stun: 0.9, heal: 0.06 },
  fa_seed: { icon: '🎃', cd: 11, k: 'strike', color: 0xff8a1a, mul: 4, r: 3 },
  fa_crow: { icon: '🪶', cd: 16, k: 'nova', color: 0x9a6ae0, mul: 5, r: 4.2, w: 0.5 },
  fa_combine: {
    icon: '🚜',
    cd: 24,
    k: 'strike',
    color: 0xffd84a,
    mul: 7,
    r: 3.2,
    stun: 1.2,
    heal: 0.15,
    ally: 6,
    w: 1,
  },
  pi_chain: { icon: '⛓️', cd: 7, k: 'volley', color: 0xffb040, mul: 2.6, n: 3 },
  pi_keg: { icon: '🛢️', cd: 11, k: 'strike', color: 0xff6a1a, mul: 6.6, r: 2.6, w: 0.6, luck: true },
  pi_anchor: { icon: '⚓', cd: 13, k: 'strike', color: 0x9ab8d0, mul: 4.2, r: 2.8, stun: 1.4 },
  pi_ship: { icon: '👻', cd: 24, k: 'volley', color: 0x9affd0, mul: 4, n: 6, rage: 0.2, rt: 8, ally: 10, w: 1.2 },
  gh_phase: { icon: '👻', cd: 7, k: 'strike', color: 0xbff8ff, mul: 3.5, r: 1.5, guard: 0.75, gt: 2.5 },
  gh_polter: { icon: '🪑', cd: 10, k: 'volley', color: 0xc8a070, mul: 1.3, n: 5, stun: 0.35 },
  gh_possess: { icon: '🫥', cd: 15, k: 'strike', color: 0x7affd8, mul: 5, r: 3.4, stun: 3, w: 0.6 },
  gh_manor: {
    icon: '🏚️',
    cd: 24,
    k: 'strike',
    color: 0x8a6ab0,
    mul: 9,
    r: 5.5,
    stun: 0.8,
    guard: 0.75,
    gt: 4,
    ally: 6,
    w: 1.2,
  },
  wi_beam: { icon: '🔦', cd: 7, k: 'volley', color: 0x4fd8f0, mul: 1.5, n: 4 },
  wi_wisps: { icon: '🕯️', cd: 12, k: 'volley', color: 0x7ff0ff, mul: 2.5, n: 3, stun: 0.6 },
  wi_soul: { icon: '🪔', cd: 16, k: 'nova', color: 0x9ff6ff, mul: 2.4, r: 5.5, guard: 0.7, gt: 5, ally: 7 },
  wi_fest: {
    icon: '🏮',
    cd: 24,
    k: 'nova',
    color: 0xffc040,
    mul: 6,
    r: 9,
    stun: 0.8,
    rage: 0.15,
    rt: 5,
    ally: 8,
    w: 1,
  },
  pr_light: { icon: '☀️', cd: 7, k: 'strike', color: 0xfff0a0, mul: 2.4, r: 2.2, heal: 0.06, ally: 8 },
  pr_ward: { icon: '🛡️', cd: 15, k: 'none', color: 0xfff6c0, guard: 0.6, gt: 6, ally: 8 },
  pr_prayer: { icon: '🙏', cd: 18, k: 'none', color: 0xffe890, heal: 0.25, ally: 9 },
  pr_verdict: {
    icon: '🌞',
    cd: 26,
    k: 'nova',
    color: 0xffd040,
    mul: 4.5,
    r: 5.5,
    stun: 1.2,
    heal: 0.18,
    ally: 9,
    w: 1,
  },
  ba_tune: { icon: '🎵', cd: 7, k: 'volley', color: 0x7ad0ff, mul: 1.4, n: 4, stun: 0.6 },
  ba_march: { icon: '🎶', cd: 14, k: 'none', color: 0xffb040, rage: 0.25, rt: 8, ally: 9 },
  ba_lullaby: { icon: '💤', cd: 18, k: 'nova', color: 0xb0a0ff, mul: 1, r: 6, stun: 2.2, w: 0.8 },
  ba_saga: {
    icon: '📜',
    cd: 26,
    k: 'nova',
    color: 0xffd860,
    mul: 3.5,
    r: 6,
    stun: 0.8,
    rage: 0.35,
    rt: 10,
    heal: 0.1,
    ally: 10,
    w: 1,
  },
  sh_spirit: { icon: '🐺', cd: 7, k: 'strike', color: 0x9ad8ff, mul: 2.8, r: 2.2 },
  sh_totem: { icon: '🗿', cd: 15, k: 'none', color: 0x8ad070, guard: 0.65, gt: 8, ally: 8 },
  sh_storm: { icon: '⛈️', cd: 13, k: 'strike', color: 0x7aa8ff, mul: 4, r: 4, stun: 0.8 },
  sh_drum: {
    icon: '🪘',
    cd: 24,
    k: 'nova',
    color: 0xffa050,
    mul: 2.5,
    r: 7,
    guard: 0.6,
    gt: 8,
    heal: 0.12,
    ally: 9,
    w: 1,
  },
  ma_frost: { icon: '❄️', cd: 5, k: 'strike', color: 0x8ad8ff, mul: 2.5, r: 1.8, stun: 1 },
  ma_chain: { icon: '⚡', cd: 16, k: 'volley', color: 0x9ad0ff, mul: 1.55, n: 6, stun: 0.3 },
  wa_charge: { icon: '🐂', cd: 7, k: 'strike', color: 0xffa040, mul: 1.7, r: 2.2, stun: 1 },
  wa_triple: { icon: '🪓', cd: 22, k: 'strike', color: 0xff6a2a, mul: 9.5, r: 3.4, stun: 0.5, w: 0.8 },
  ra_bounce: { icon: '🎯', cd: 6, k: 'volley', color: 0xffe07a, mul: 1.05, n: 5 },
  ra_trap: { icon: '🪤', cd: 10, k: 'strike', color: 0xa0d060, mul: 2.2, r: 3, stun: 1.8 },
  ra_poison: { icon: '🐍', cd: 14, k: 'strike', color: 0x7aff5a, mul: 5.5, r: 1.2 },
  st_bond: { icon: '💚', cd: 6, k: 'none', color: 0x6aff9a, heal: 0.07, ally: 8 },
  st_circle: { icon: '🌼', cd: 14, k: 'none', color: 0xb0ff7a, guard: 0.85, gt: 5, heal: 0.14, ally: 6 },
  st_march: { icon: '🎺', cd: 20, k: 'none', color: 0xffc040, guard: 0.85, gt: 6, rage: 0.3, rt: 10, ally: 9 },
  an_star: { icon: '🌠', cd: 40, k: 'strike', color: 0xffd76a, mul: 20, r: 6, stun: 1.5, w: 1.4, anc: true },
  an_aegis: { icon: '🔰', cd: 45, k: 'none', color: 0x4ae8d0, guard: 0.3, gt: 8, heal: 0.3, ally: 12, anc: true },
  an_storm: { icon: '🌩️', cd: 36, k: 'volley', color: 0x8ac8ff, mul: 4.5, n: 10, stun: 1, w: 0.8, anc: true },
  an_phoenix: { icon: '🦅', cd: 45, k: 'nova', color: 0xff8a2a, mul: 10, r: 8, heal: 0.35, ally: 10, w: 1, anc: true },
  an_void: { icon: '🕳️', cd: 42, k: 'strike', color: 0xa05aff, mul: 26, r: 2, stun: 2, w: 1.6, anc: true },
  an_horn: {
    icon: '📯',
    cd: 45,
    k: 'nova',
    color: 0xff5a3a,
    mul: 3,
    r: 7,
    stun: 1.2,
    rage: 0.5,
    rt: 12,
    ally: 14,
    w: 0.8,
    anc: true,
  },
};

/** What skills and combinations do, as their texts tell it. */
const figures = (
  { heal = 0, rage = 0, rt = 0, guard = 1, gt = 0 }: Pick<Skill, 'heal' | 'rage' | 'rt' | 'guard' | 'gt'>,
  mul = 1,
) => ({
  heal: percent(heal * mul),
  rage: percent(rage),
  guard: percent(1 - guard),
  rt: rt * mul,
  gt: gt * mul,
});

/**
 * Every text gets the full set of figures, with neutral values for what a row lacks: no heal or
 * rage counts as 0, and no guard as 1. Guard is turned round for the reader, from what gets
 * through to what is held off, so the 0.4 of taunt reads as 60 percent. The helper's second
 * argument stretches heal, rt and gt.
 */
const SKILL_LIST: readonly Skill[] = Object.entries(ROWS).map(([id, row]) => ({
  id,
  ...named(`data.skill.${id}.name`),
  desc: capital(t(`data.skill.${id}.desc`, { ...figures(row, SKILL_EFFECT_MUL), n: inWords(row.n ?? 1) })),
  ...row,
}));
/**
 * An id without a row has no entry, so an id that comes from outside these tables needs a check
 * after the lookup.
 */
export const SKILL_BY_ID: Readonly<Record<string, Skill>> = Object.fromEntries(SKILL_LIST.map((s) => [s.id, s]));

/** The four skills of each class, in the order in which they are learned. Rocketeers never go to school. */
export const CLASS_KIT: Readonly<Record<string, readonly string[]>> = {
  warrior: ['wa_lunge', 'wa_whirl', 'wa_banner', 'wa_verdict'],
  ranger: ['ra_fan', 'ra_roll', 'ra_rain', 'ra_dead'],
  mage: ['ma_fireball', 'ma_blink', 'ma_orbs', 'ma_meteor'],
  tank: ['charge', 'taunt', 'rockwave', 'dome'],
  rogue: ['ro_step', 'ro_fan', 'ro_smoke', 'ro_cuts'],
  engineer: ['en_mines', 'en_tesla', 'en_rockets', 'en_orbital'],
  medic: ['me_bomb', 'me_adren', 'me_nano', 'me_pulse'],
  gambler: ['ga_cards', 'ga_dice', 'ga_roul', 'ga_slot'],
  streamer: ['st_chat', 'st_dono', 'st_raid', 'st_viral'],
  golem: ['go_boulder', 'go_plates', 'go_cage', 'go_titan'],
  berserker: ['be_cleave', 'be_axe', 'be_roar', 'be_frenzy'],
  cyborg: ['cy_laser', 'cy_fist', 'cy_holo', 'cy_mech'],
  farmer: ['fa_pitch', 'fa_seed', 'fa_crow', 'fa_combine'],
  pirate: ['pi_chain', 'pi_keg', 'pi_anchor', 'pi_ship'],
  ghost: ['gh_phase', 'gh_polter', 'gh_possess', 'gh_manor'],
  wisp: ['wi_beam', 'wi_wisps', 'wi_soul', 'wi_fest'],
  priest: ['pr_light', 'pr_ward', 'pr_prayer', 'pr_verdict'],
  bard: ['ba_tune', 'ba_march', 'ba_lullaby', 'ba_saga'],
  shaman: ['sh_spirit', 'sh_totem', 'sh_storm', 'sh_drum'],
};

/** What a slot also offers, counted from 0. */
const SKILL_VARIANTS: Readonly<Record<string, Readonly<Record<number, string>>>> = {
  warrior: { 0: 'wa_charge', 3: 'wa_triple' },
  ranger: { 0: 'ra_bounce', 1: 'ra_trap', 2: 'ra_poison' },
  mage: { 0: 'ma_frost', 2: 'ma_chain' },
  streamer: { 0: 'st_bond', 1: 'st_circle', 2: 'st_march' },
};

/** Never bought; a hero keeps one at the most. */
export const ANCIENT_SKILLS: readonly string[] = [
  'an_star',
  'an_aegis',
  'an_storm',
  'an_phoenix',
  'an_void',
  'an_horn',
];

/**
 * Worked into neither the rows nor the texts; mul stands there without it.
 */
export const SKILL_DMG_MUL = 0.5;
/**
 * The stun in the rows is likewise without this share; 0.3 of a stun of 2 is 0.6.
 */
export const BOSS_STUN_SHARE = 0.3;
/** The next skill's price by the number already learned. */
export const SKILL_PRICES = [400_000, 1_000_000, 2_500_000, 6_000_000] as const;

/**
 * Equals the length of SKILL_PRICES and of each kit in CLASS_KIT. Raising it takes a fifth price
 * and a fifth skill for each class, or else skillChoices answers with an empty list for the new
 * slot.
 */
export const SKILLS_MAX = 4;
/**
 * One slot for each school level until the cap: level 0 gives none, level 3 gives three, level 7
 * still four. A negative level would be passed through, so the level has to be 0 or more.
 */
export const skillSlots = (schoolLevel: number): number => Math.min(SKILLS_MAX, schoolLevel);
/**
 * Levels 0 and 1 both give 1, as the lower bound keeps a missing school from weakening skills to
 * 0.9. Unlike the slots it has no cap: level 4 gives 1.3, and level 11 gives 2.
 */
export const skillPow = (schoolLevel: number): number => 1 + 0.1 * Math.max(0, schoolLevel - 1);
/**
 * Use this and not cd wherever a wait is shown or measured; a cd of 22 gives 33.
 */
export const skillCooldown = (skill: Skill): number => skill.cd * SKILL_EFFECT_MUL;

/** The skills that a class may learn in a slot: none, one, or two to choose from. */
export function skillChoices(cls: string, slot: number): string[] {
  // Slots count from 0, so the last is 3. A class without a kit and a slot past the end both come
  // out as undefined here instead of throwing.
  const base = CLASS_KIT[cls]?.[slot];
  // A variant is offered only beside a kit skill; an entry in SKILL_VARIANTS for a slot that the
  // kit lacks would never show.
  if (!base) return [];
  // Sparse on both levels: most classes have no variants, and a mage has them for slots 0 and 2
  // only.
  const other = SKILL_VARIANTS[cls]?.[slot];
  // The kit's own skill comes first: a mage's slot 2 gives ma_orbs and then ma_chain, slot 1 just
  // ma_blink. The array is new on each call, so a caller may change it without touching the
  // tables.
  return other ? [base, other] : [base];
}

/**
 * What two heroes of fitting classes do together, as a row of pulses. Unlike those of a skill, its
 * numbers reach the text without SKILL_EFFECT_MUL.
 */
export interface Combo {
  readonly id: string;
  readonly name: string;
  readonly desc: string;
  readonly icon: string;
  readonly kind: 'heal' | 'zap' | 'wall' | 'pull' | 'mark';
  /**
   * Class keys as in CLASS_KIT, not skill ids. One hero of the pair comes from this list and the
   * other from b, and no combo has the same class on both sides.
   */
  readonly a: readonly string[];
  readonly b: readonly string[];
  /** How near the two must stand. */
  readonly pair: number;
  readonly r: number;
  /**
   * Not for skillCooldown, which takes a Skill; no factor is applied to it here.
   */
  readonly cd: number;
  /**
   * No combo has it longer than first, and the length told in the text leaves it out.
   */
  readonly w: number;
  /**
   * Where a row has mul, that list holds exactly this many numbers; keep the two in step when
   * changing either.
   */
  readonly pulses: number;
  /**
   * The last pulse comes at first plus every for each pulse after the first: for dome 1.8 + 5 *
   * 0.9 = 6.3.
   */
  readonly first: number;
  readonly every: number;
  /** Damage of each pulse. */
  readonly mul?: readonly number[];
  readonly stun?: number;
  readonly heal?: number;
  readonly rage?: number;
  readonly rt?: number;
  readonly guard?: number;
  readonly gt?: number;
  readonly taunt?: boolean;
  readonly pull?: number;
  /**
   * A factor, not a share: 1.3 reads as 30 percent more. Where it's missing, the text counts it as
   * 1, which is nothing more.
   */
  readonly vuln?: number;
  /**
   * Has no default, so only the text of a combo that gives it can name it; mark alone does,
   * together with vuln.
   */
  readonly vt?: number;
}

/**
 * Makes one combo and its text. The time told runs to the last pulse plus the guard that outlasts
 * it, rounded: bastion has 1 + 3 * 2.2 + 2.8 = 10.4, told as 10. Rage that outlasts the last pulse
 * isn't counted, so relic has 3.6 + 4 * 2 = 11.6, told as 12. The last pulse is compared with the
 * first by division, 3.5 / 1.5 for mark, so a list in mul mustn't begin with 0.
 */
const combo = (id: string, row: Omit<Combo, 'id' | 'name' | 'desc'>): Combo => {
  // These defaults serve the words only. The record below spreads the row itself, so a field that
  // the row lacks stays undefined for whoever reads the combo.
  const { pulses, first, every, gt = 0, mul = [1], vuln = 1, vt } = row;
  const words = {
    n: inWords(pulses),
    every: every.toLocaleString(NUM_LOCALE),
    vuln: percent(vuln - 1),
    vt,
    // The last wave against the first, and how long it is felt.
    last: timesInWords((mul.at(-1) ?? 1) / (mul[0] ?? 1)),
    s: Math.round(first + (pulses - 1) * every + gt),
  };
  // Here figures gets no second argument, so heal, rt and gt are told as the row has them: a heal
  // of 0.08 reads as 8 percent.
  return {
    id,
    name: t(`data.combo.${id}.name`),
    desc: t(`data.combo.${id}.desc`, { ...figures(row), ...words }),
    ...row,
  };
};

/**
 * Relic has no mul, and its text takes the last pulse as equal to the first. The zeros in
 * bastion's mul are places held for its later pulses, so that the list stays as long as pulses
 * says. The class names are plain strings, so a misspelt one compiles and simply matches no hero.
 */
export const COMBOS: readonly Combo[] = [
  combo('relic', {
    icon: '🔺',
    kind: 'heal',
    a: ['priest', 'medic'],
    b: ['streamer'],
    pair: 12,
    r: 16,
    cd: 60,
    w: 1.35,
    pulses: 5,
    first: 3.6,
    every: 2,
    heal: 0.08,
    rage: 0.25,
    rt: 4,
  }),
  combo('dome', {
    icon: '⚡',
    kind: 'zap',
    a: ['wisp', 'shaman'],
    b: ['engineer', 'cyborg'],
    pair: 12,
    r: 11,
    cd: 60,
    w: 1.2,
    pulses: 6,
    first: 1.8,
    every: 0.9,
    mul: [1.3, 1.3, 1.3, 1.3, 1.3, 1.3],
    stun: 0.4,
  }),
  combo('bastion', {
    icon: '🏰',
    kind: 'wall',
    a: ['tank', 'golem'],
    b: ['farmer', 'bard'],
    pair: 12,
    r: 10,
    cd: 60,
    w: 1,
    pulses: 4,
    first: 1,
    every: 2.2,
    mul: [2, 0, 0, 0],
    stun: 1.2,
    guard: 0.55,
    gt: 2.8,
    taunt: true,
  }),
  combo('maelstrom', {
    icon: '🌀',
    kind: 'pull',
    a: ['pirate'],
    b: ['ghost', 'rogue'],
    pair: 12,
    r: 12,
    cd: 60,
    w: 1,
    pulses: 5,
    first: 1.1,
    every: 1,
    mul: [1, 1, 1, 1, 2],
    stun: 0.7,
    pull: 2.6,
  }),
  combo('mark', {
    icon: '🎯',
    kind: 'mark',
    a: ['ranger', 'mage'],
    b: ['gambler', 'berserker'],
    pair: 12,
    r: 14,
    cd: 60,
    w: 1,
    pulses: 4,
    first: 1.4,
    every: 0.8,
    mul: [1.5, 1.5, 1.5, 3.5],
    vuln: 1.3,
    vt: 12,
  }),
];
/**
 * Separate from SKILL_BY_ID, with text keys of its own, so an id may occur in both: dome is a
 * tank's skill and also a combo.
 */
export const COMBO_BY_ID: Readonly<Record<string, Combo>> = Object.fromEntries(COMBOS.map((c) => [c.id, c]));

/**
 * Either side counts, so a pirate and a rogue both find maelstrom. With the lists above, a class
 * gets one combo at the most; a warrior, in none of them, gets an empty array, and so does an
 * unknown class. The array is new, but the combos in it are the shared records.
 */
export function combosOfClass(cls: string): Combo[] {
  return COMBOS.filter((c) => c.a.includes(cls) || c.b.includes(cls));
}
