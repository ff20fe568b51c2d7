/** What lords may be called. */

const SIGN = /^[A-Za-z0-9_çğıöşüÇĞİÖŞÜ]$/;
const LENGTH = { least: 3, most: 16 } as const;

export const isName = (name: string): boolean =>
  name.length >= LENGTH.least && name.length <= LENGTH.most && [...name].every((sign) => SIGN.test(sign));

/** As much of somebody's own name as a lord may bear: a letter that no lord has loses its mark, a space goes. */
export const fittingName = (own: string): string =>
  [...own.normalize('NFC')]
    .map((sign) => (SIGN.test(sign) ? sign : sign.normalize('NFD').charAt(0)))
    .filter((sign) => SIGN.test(sign))
    .slice(0, LENGTH.most)
    .join('');
