/** Where no line ends: a price stays with its coin, a figure with its unit, and the end of a range with its beginning. */

const COIN = /([💰💎])( ?)(?=(?:<b>)?[~+−×]?[\d{])/gu;
/** The unit may stand there in its forms for one and several, and in Turkish with its endings. */
const UNIT =
  /([\d}](?:<\/b>)?) (?=(?:\{\w+#)?(?:(?:gold|gems?|min|sec|s|h|d|hours?|days?|minutes?|seconds?|dk|sn|sa)(?!\p{L})|altın|elmas|saat|gün|dakika|saniye))/gu;
const RANGE = /([\d}][-–])(?=[\d{])/g;

/** For texts as they are written, with their values still to come. */
export const keptTogether = (text: string): string =>
  text
    .replace(COIN, (_, coin: string, blank: string) => coin + (blank ? '\u00a0' : '\u2060'))
    .replace(UNIT, '$1\u00a0')
    .replace(RANGE, '$1\u2060');
