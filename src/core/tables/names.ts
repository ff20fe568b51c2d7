import { tList } from '../i18n';

/** First names of the land; whoever is in neither list below is called a man's name. */
export const FIRST_NAMES: readonly string[] = [
  'Ayaz',
  'Bora',
  'Cem',
  'Deniz',
  'Ece',
  'Efe',
  'Elif',
  'Emre',
  'Eren',
  'Esra',
  'Gökhan',
  'Hande',
  'Ilgın',
  'İpek',
  'Kaan',
  'Kerem',
  'Lale',
  'Mert',
  'Nehir',
  'Oğuz',
  'Ozan',
  'Pınar',
  'Rüzgar',
  'Selin',
  'Sena',
  'Tuna',
  'Tolga',
  'Umut',
  'Yağmur',
  'Yiğit',
  'Zeynep',
  'Alp',
  'Aslı',
  'Barış',
  'Ceren',
  'Doruk',
  'Ege',
  'Feride',
  'Gaye',
  'Harun',
  'Irmak',
  'Kutay',
  'Melis',
  'Onur',
  'Sarp',
  'Tan',
  'Toprak',
  'Yaren',
  'Ada',
  'Arda',
  'Aylin',
  'Batu',
  'Berk',
  'Beren',
  'Can',
  'Defne',
  'Derin',
  'Dila',
  'Duru',
  'Ekin',
  'Emir',
  'Eylül',
  'Göktuğ',
  'Güneş',
  'Hazal',
  'İlkay',
  'Kayra',
  'Koray',
  'Lara',
  'Mavi',
  'Mira',
  'Nil',
  'Orhun',
  'Öykü',
  'Poyraz',
  'Sude',
  'Tarık',
  'Ulaş',
  'Utku',
  'Vera',
  'Zafer',
  'Bilge',
  'Cansu',
  'Atlas',
  'Begüm',
  'Alkım',
  'Çağan',
  'Tuğra',
];
export const FEMALE_NAMES: ReadonlySet<string> = new Set([
  'Ece',
  'Elif',
  'Esra',
  'Hande',
  'Ilgın',
  'İpek',
  'Lale',
  'Nehir',
  'Pınar',
  'Selin',
  'Sena',
  'Yağmur',
  'Zeynep',
  'Aslı',
  'Ceren',
  'Feride',
  'Gaye',
  'Irmak',
  'Melis',
  'Yaren',
  'Ada',
  'Aylin',
  'Beren',
  'Defne',
  'Dila',
  'Duru',
  'Eylül',
  'Hazal',
  'Lara',
  'Mira',
  'Nil',
  'Öykü',
  'Sude',
  'Vera',
  'Cansu',
  'Begüm',
]);
export const UNISEX_NAMES: ReadonlySet<string> = new Set([
  'Deniz',
  'Tuna',
  'Umut',
  'Ege',
  'Derin',
  'Ekin',
  'Güneş',
  'İlkay',
  'Kayra',
  'Mavi',
  'Bilge',
  'Alkım',
]);

const REROLLS = 8;

export type Sex = 'f' | 'm';

/** Letters of a hero's name, twice as many as any has; other lords read it, too. */
const NAME_MAX = 40;
const UNSEEN = /\p{Cc}|\p{Bidi_Control}/gu;
/** A hero's name from outside. */
export const plainName = (name: string): string => name.replace(UNSEEN, '').slice(0, NAME_MAX);

export const firstName = (name: string): string => name.split(' ', 1)[0] ?? name;

/** Draws from the list; a name in use is drawn again, up to eight times. */
function drawName(draw: () => number, list: readonly string[], used?: ReadonlySet<string>): string {
  const pick = () => list[Math.floor(draw() * list.length)] ?? '';
  let name = pick();
  for (let n = 0; n < REROLLS && used?.has(name); n++) name = pick();
  return name;
}

export function heroName(draw: () => number, used?: ReadonlySet<string>): string {
  const name = drawName(draw, FIRST_NAMES, used);
  const whole = tList('data.epithets').map((epithet) => `${name} ${epithet}`);
  return drawName(draw, whole, used);
}

export function heroNameOfSex(draw: () => number, sex: Sex, family: string, used?: ReadonlySet<string>): string {
  const list = FIRST_NAMES.filter((name) => !UNISEX_NAMES.has(name) && FEMALE_NAMES.has(name) === (sex === 'f'));
  return `${drawName(draw, list, used)} ${family}`;
}

/** Read from the name; where it doesn't tell, the full name always gives the same answer. */
export function heroSex(hero: { readonly name: string }): Sex {
  const first = firstName(hero.name);
  if (FEMALE_NAMES.has(first)) return 'f';
  if (!UNISEX_NAMES.has(first) && FIRST_NAMES.includes(first)) return 'm';
  let hash = 0;
  for (let i = 0; i < hero.name.length; i++) hash = (Math.imul(hash, 31) + hero.name.charCodeAt(i)) | 0;
  return hash & 1 ? 'f' : 'm';
}
