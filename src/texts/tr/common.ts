/**
 * Turkish note that the city is saved before the page opens in the new language.
 */
export const common: Readonly<Record<string, string>> = {
  'common.languageTitle': 'Şehrin kaydedilir, sayfa yeni dilde açılır.',
};
