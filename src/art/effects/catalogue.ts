/*
 * Joins the written description of each named effect with the effect itself, giving one table that
 * is read by id. The cast modules each bring a share of the effects; these are merged into a
 * single lookup, and the last step walks the descriptions and attaches what it finds under the
 * same id. An entry therefore needs both halves under exactly the same key to come out at the end.
 * All of this happens once, while the module loads.
 */
import { BASIC } from './casts/basic';
import { CAVE } from './casts/cave';
import { FIRE } from './casts/fire';
import { FROST } from './casts/frost';
import { ICE } from './casts/ice';
import { MAGE } from './casts/mage';
import { ROGUE } from './casts/rogue';
import { SUPPORT } from './casts/support';
import { TANK } from './casts/tank';
import { VENOM } from './casts/venom';
import { VOLLEY } from './casts/volley';
import { WARRIOR } from './casts/warrior';
import { WATER } from './casts/water';
import type { Effect, EffectTable } from './types';

/** Every effect that can be asked for by name. */

/** Archer, assassin, mage, warrior, support, tank; hits of everybody; dangers of nature. */
export type EffectRole = 'okcu' | 'suikastci' | 'buyucu' | 'savasci' | 'yayinci' | 'tank' | 'genel' | 'doga';

interface EffectSkill {
  readonly name: string;
  readonly emoji: string;
  readonly role: EffectRole;
  /** It moves its caster. */
  readonly moves?: boolean;
  /** It is for friends. */
  readonly ally?: boolean;
  /**
   * ABOUT leaves this field out through Omit; it is filled in only when SKILLS is built.
   */
  readonly fn: Effect;
}

/**
 * Lets a row of ABOUT set the flag by shorthand. A row without it holds undefined, not false, so
 * test for truth instead of comparing with false.
 */
const moves = true;
const ally = true;

/**
 * The order of the rows carries over to SKILLS, because Object.entries keeps insertion order for
 * keys like these. The key type is plain string, so the compiler accepts a misspelt id; such a row
 * finds no effect and drops out.
 */
const ABOUT: Readonly<Record<string, Omit<EffectSkill, 'fn'>>> = {
  seriAtis: { name: 'Seri Atış', emoji: '🔫', role: 'okcu' },
  taklaAtis: { name: 'Takla Atış', emoji: '🤸', role: 'okcu', moves },
  okYagmuru: { name: 'Ok Yağmuru', emoji: '🏹', role: 'okcu' },
  olumAtisi: { name: 'Ölüm Atışı', emoji: '💀', role: 'okcu' },
  zehirOku: { name: 'Zehir Oku', emoji: '🐍', role: 'okcu' },
  dikenTuzagi: { name: 'Diken Tuzağı', emoji: '🪤', role: 'okcu' },
  sekenOk: { name: 'Seken Ok', emoji: '🎯', role: 'okcu' },
  golgeAdimi: { name: 'Gölge Adımı', emoji: '👤', role: 'suikastci', moves },
  hancerYelpazesi: { name: 'Hançer Yelpazesi', emoji: '🔪', role: 'suikastci' },
  dumanBombasi: { name: 'Duman Bombası', emoji: '💨', role: 'suikastci' },
  binKesik: { name: 'Bin Kesik', emoji: '⚔️', role: 'suikastci', moves },
  buzMizragi: { name: 'Buz Mızrağı', emoji: '❄️', role: 'buyucu' },
  meteor: { name: 'Meteor', emoji: '☄️', role: 'buyucu' },
  zincirSimsek: { name: 'Zincir Şimşek', emoji: '⚡', role: 'buyucu' },
  ucluYarma: { name: 'Üçlü Yarma', emoji: '🪓', role: 'savasci', moves },
  celikGirdap: { name: 'Çelik Girdap', emoji: '🌪️', role: 'savasci', moves },
  savasHucumu: { name: 'Savaş Hücumu', emoji: '🐂', role: 'savasci', moves },
  sifaBagi: { name: 'Şifa Bağı', emoji: '💚', role: 'yayinci', ally },
  yasamCemberi: { name: 'Yaşam Çemberi', emoji: '🌼', role: 'yayinci', ally },
  cesaretMarsi: { name: 'Cesaret Marşı', emoji: '🎺', role: 'yayinci', ally },
  kalkanDarbesi: { name: 'Kalkan Darbesi', emoji: '🛡️', role: 'tank', moves },
  yerSarsintisi: { name: 'Yer Sarsıntısı', emoji: '🌋', role: 'tank', moves },
  korumaKubbesi: { name: 'Koruma Kubbesi', emoji: '🔰', role: 'tank', ally },
  temelAtis: { name: 'Temel Atış', emoji: '➶', role: 'genel' },
  temelVurus: { name: 'Temel Vuruş', emoji: '🗡️', role: 'genel' },
  yaratikOlum: { name: 'Yaratık Ölümü', emoji: '☠️', role: 'genel' },
  isabet: { name: 'İsabet', emoji: '✴️', role: 'genel' },
  sersem: { name: 'Sersemleme', emoji: '💫', role: 'genel' },
  volkanPatlamasi: { name: 'Volkan Patlaması', emoji: '🌋', role: 'doga' },
  atesTopu: { name: 'Ateş Topu', emoji: '☄️', role: 'doga' },
  lavPuskurmesi: { name: 'Lav Püskürmesi', emoji: '🔥', role: 'doga' },
  akinti: { name: 'Akıntı', emoji: '🌊', role: 'doga' },
  gayzer: { name: 'Gayzer', emoji: '⛲', role: 'doga' },
  dalga: { name: 'Dalga', emoji: '💦', role: 'doga' },
  saganakSimsek: { name: 'Sağanak Şimşeği', emoji: '⛈️', role: 'doga' },
  buzSarkiti: { name: 'Buz Sarkıtı', emoji: '🧊', role: 'doga' },
  cig: { name: 'Çığ', emoji: '🏔️', role: 'doga' },
  buzCatlagi: { name: 'Buz Çatlağı', emoji: '🩵', role: 'doga' },
  karFirtinasi: { name: 'Kar Fırtınası', emoji: '🌨️', role: 'doga' },
  ayazGullesi: { name: 'Ayaz Güllesi', emoji: '🏰', role: 'doga' },
  ayazNefesi: { name: 'Ayaz Nefesi', emoji: '🐉', role: 'doga' },
  kayaDusmesi: { name: 'Kaya Düşmesi', emoji: '⛰️', role: 'doga' },
  tasSarkit: { name: 'Taş Sarkıt', emoji: '🗡️', role: 'doga' },
  zehirBulutu: { name: 'Zehir Bulutu', emoji: '☠️', role: 'doga' },
  yarasaSurusu: { name: 'Yarasa Sürüsü', emoji: '🦇', role: 'doga' },
};

/**
 * Later spreads win: if two modules held the same id, the one lower in this list would replace the
 * other without an error. An effect that has no row in ABOUT stays in here and never reaches
 * SKILLS.
 */
const EFFECTS: EffectTable = {
  ...VOLLEY,
  ...VENOM,
  ...ROGUE,
  ...MAGE,
  ...WARRIOR,
  ...SUPPORT,
  ...TANK,
  ...BASIC,
  ...FIRE,
  ...WATER,
  ...ICE,
  ...FROST,
  ...CAVE,
};

/**
 * An unknown id yields undefined at run time, although the Record type alone does not say so.
 */
export const SKILLS: Readonly<Record<string, EffectSkill>> = Object.fromEntries(
  Object.entries(ABOUT).flatMap(([id, about]) => {
    const fn = EFFECTS[id];
    // flatMap removes one level of array, hence the double brackets: for meteor, [['meteor',
    // {...}]] leaves one key and value pair for fromEntries, while the empty array adds nothing.
    return fn ? [[id, { ...about, fn }]] : [];
  }),
);
