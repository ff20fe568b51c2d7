/**
 * Holds no entries, so spreading it into a larger table adds no keys.
 */
export const soz: Readonly<Record<string, string>> = {

};
