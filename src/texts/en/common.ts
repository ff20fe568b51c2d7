/**
 * Holds the English notice that goes with changing the language.
 */
export const common: Readonly<Record<string, string>> = {
  'common.languageTitle': 'Your city is saved and the page reloads in the new language.',
};
