import { uncased } from '../names';

/** No honest word of either language has these in it. */
const ANYWHERE = /fuck|orospu|pezevenk|yarra[kg]/;
/** Whole words, whatever ends them: "klasiktir", "şahitler" and Nazım have the same letters in them. */
const WORD =
  /^(?:shit|bitch|whore|cunt(?!a)|nigg(?:a|er)|faggot|hitler|siktir|amci[kg]|ibne|(?:nazi(?:s|ler.*)?|fag)$)/;
const LOOKALIKES: Readonly<Record<string, string>> = {
  0: 'o',
  1: 'i',
  3: 'e',
  4: 'a',
  5: 's',
  7: 't',
  ç: 'c',
  ğ: 'g',
  ö: 'o',
  ş: 's',
  ü: 'u',
};

/** In a name without spaces a word begins with its capital. */
const wordsOf = (text: string): string[] => text.replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2').split(/[^\p{L}\p{N}]+/u);
const plain = (word: string): string => uncased(word).replace(/[0-9çğöşü]/g, (sign) => LOOKALIKES[sign] ?? sign);

export function isRude(text: string): boolean {
  const whole = text.normalize('NFC');
  if (ANYWHERE.test(plain(whole.replaceAll('_', '')))) return true;
  // Digits stand for letters, or behind a name.
  return wordsOf(whole).some((word) => WORD.test(plain(word)) || WORD.test(plain(word.replace(/\d+$/, ''))));
}
