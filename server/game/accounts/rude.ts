import { uncased } from '../names';

/** Parts of words that no lord is called by, in both languages of the game. */
const RUDE = /fuck|shit|cunt|bitch|nigg|fagg|whore|nazi|hitler|orospu|siktir|yarrak|amcik|pezevenk|ibne/;
const LOOKALIKES: Readonly<Record<string, string>> = {
  ...{ 0: 'o', 1: 'i', 3: 'e', 4: 'a', 5: 's', 7: 't', _: '' },
  ...{ ç: 'c', ğ: 'g', ö: 'o', ş: 's', ü: 'u' },
};

export function isRude(text: string): boolean {
  return RUDE.test(uncased(text.normalize('NFC')).replace(/[0-9_çğöşü]/g, (sign) => LOOKALIKES[sign] ?? sign));
}
