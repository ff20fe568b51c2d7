/**
 * Turkish endings take their sound from the word before them, and a figure is a word, too: %33'ü, 4'te, Ada'ya. A text has
 * them after its places as anybody says them after "iki", {n}'si, {n}'yi, {n}'de, or after another number; they are fitted to
 * the value. Only {n}'i needs care: it is "its share", as in %{n}'i, while what something is done to is {name}'yi.
 */

const ENDINGS = 'si sini sine sinde sinden sinin siyle yi ye de deki den nin yle lik ler'.split(' ');
/**
 * What belongs to something takes an n before its endings: Kuzey Kapısı'nı, Kaya Devi'nden. The game's own names are told by
 * their end, for no lord has two words; Dış Avlu, Taş Mızraklı, Goblin Mızrakçı and Ada Gökbörü belong to nobody.
 */
const OWNED = /\p{L} (?!(?:\p{L}*börü|Akademi)$)\p{L}*(?:[^\P{L}aâeıioöuücçl]|[aâeıioöuü]l|oğl)[ıiuü]$/u;
const AFTER_OWNED: Readonly<Record<string, string>> = { yi: 'ni', ye: 'ne', de: 'nde', deki: 'ndeki', den: 'nden' };
/** Between two vowels only. */
const JOINT = /^[syn]/;

/** An ending as it is said after "iki". */
function plainEnding(ending: string): string | undefined {
  const plain = ending.replace(/a/g, 'e').replace(/[ıuü]/g, 'i').replace(/^t/, 'd');
  return ENDINGS.find((known) => known === plain) ?? ENDINGS.find((known) => known.replace(JOINT, '') === plain);
}
export const isEnding = (ending: string): boolean => plainEnding(ending) !== undefined;

const ONES = ['sıfır', 'bir', 'iki', 'üç', 'dört', 'beş', 'altı', 'yedi', 'sekiz', 'dokuz'];
const TENS = ['', 'on', 'yirmi', 'otuz', 'kırk', 'elli', 'altmış', 'yetmiş', 'seksen', 'doksan'];
const GROUPS = ['yüz', 'bin', 'milyon', 'milyar'];
/** Written short and said in full; an hour takes its endings as if it were "saet". A map, for a lord may be called `valueOf`. */
const SHORT: ReadonlyMap<string, string> = new Map([
  ...Object.entries({ B: 'bin', M: 'milyon', Mr: 'milyar' }),
  ...Object.entries({ sn: 'saniye', dk: 'dakika', sa: 'saet', saat: 'saet' }),
]);

/** What is said last when a number is read aloud: "yüz" of 1.200. */
function lastWord(digits: string): string {
  const zeros = /[1-9](0*)$/.exec(digits)?.[1]?.length ?? 0;
  const last = Number(digits.at(-1 - zeros));
  if (zeros < 2) return (zeros ? TENS : ONES)[last] ?? '';
  return GROUPS[Math.floor(zeros / 3)] ?? '';
}

/** Without markup; nobody says the minutes of a full hour. */
const bare = (value: string): string => value.replace(/<[^>]*>|:00$/g, '');

/** Names that end otherwise than they are written: Kemal'in, Hilal'e, Resul'ün, Emily'nin. */
const SOUNDS: readonly (readonly [RegExp, string])[] = [
  [/([hlm]|^mer|^ikb)al$/, '$1el'],
  [/resul$/, 'resül'],
  [/([^aâeıioöuü])y$/, '$1i'],
];

/** The last word of a value. */
function heard(value: string): string {
  const [end = ''] = /(?:\d[\d.,]*|\p{L}+)(?=[^\p{L}\d]*$)/u.exec(bare(value)) ?? [];
  if (/^\d/.test(end)) return lastWord(end.replace(/\D/g, ''));
  return SHORT.get(end) ?? SOUNDS.reduce((word, [from, to]) => word.replace(from, to), end.toLocaleLowerCase('tr'));
}

/** What a span is counted in takes its endings as any word does, once it is written out: 15 saatte, 15 dk'da. */
const WRITTEN_OUT = /\d\s(?:saat|gün|dakika|saniye)$/;
export const isWrittenOut = (value: string): boolean => WRITTEN_OUT.test(bare(value));

const VOWEL = /[aâeıioöuü]/g;
const NARROW: Readonly<Record<string, string>> = { a: 'ı', â: 'ı', ı: 'ı', o: 'u', u: 'u', ö: 'ü', ü: 'ü' };

/** The ending as it is said after this value; one that nobody knows stays as it is. */
export function fitEnding(value: string, ending: string): string {
  const word = heard(value);
  const usual = plainEnding(ending);
  if (!word || !usual) return ending;
  const plain = (OWNED.test(bare(value)) && AFTER_OWNED[usual]) || usual;
  let vowel = word.match(VOWEL)?.at(-1) ?? 'e';
  const fitted = word.endsWith(vowel) ? plain : plain.replace(JOINT, '');
  return fitted.replace(/^d/, /[çfhkpqsştx]$/.test(word) ? 't' : 'd').replace(/[ei]/g, (sound) => {
    vowel = sound === 'i' ? (NARROW[vowel] ?? 'i') : /[aâıou]/.test(vowel) ? 'a' : 'e';
    return vowel;
  });
}
