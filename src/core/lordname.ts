/** What lords may be called, and what opens their accounts. */

const SIGN = /^[A-Za-z0-9_çğıöşüÇĞİÖŞÜ]$/;
export const NAME_LENGTH = { least: 3, most: 16 } as const;
export const PASSWORD_LENGTH = { least: 6, most: 72 } as const;
/** After so many wrong passwords whoever guesses waits for so many minutes. */
export const GUESSES = { most: 10, minutes: 15 } as const;

export const isName = (name: string): boolean =>
  name.length >= NAME_LENGTH.least && name.length <= NAME_LENGTH.most && [...name].every((sign) => SIGN.test(sign));

/** As much of somebody's own name as a lord may bear: a letter that no lord has loses its mark, a space goes. */
export const fittingName = (own: string): string =>
  [...own.normalize('NFC')]
    .map((sign) => (SIGN.test(sign) ? sign : sign.normalize('NFD').charAt(0)))
    .filter((sign) => SIGN.test(sign))
    .slice(0, NAME_LENGTH.most)
    .join('');
