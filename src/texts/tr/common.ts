export const common: Readonly<Record<string, string>> = {
  'common.language': '🌐 Dil',
  'common.languageTitle': 'Şehrin kaydedilir, sayfa yeni dilde açılır.',
};
