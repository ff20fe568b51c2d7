/** The language that this device is set to, and where its texts lie. */

export type Lang = 'tr' | 'en';
type Texts = Readonly<Record<string, string>>;

export const LANG_KEY = 'vandrith_lang';
export const hasPage = typeof document !== 'undefined';
export const inWorker = !hasPage && typeof self !== 'undefined' && typeof process === 'undefined';

export function chooseLanguage(): Lang {
  try {
    const stored = typeof localStorage === 'undefined' ? null : localStorage.getItem(LANG_KEY);
    if (stored === 'tr' || stored === 'en') return stored;
    if (!hasPage) return 'tr';
    return /^tr\b/i.test(navigator.language) ? 'tr' : 'en';
  } catch {
    return 'tr';
  }
}

/** What the city and its interface need from the start. */
export const loadCityTexts = async (lang: Lang): Promise<Texts> =>
  lang === 'en' ? (await import('../texts/en/citytexts')).CITY : (await import('../texts/tr/citytexts')).CITY;

/** What nobody hears or reads before the first picture. */
export const loadLateTexts = async (lang: Lang): Promise<Texts> =>
  lang === 'en' ? (await import('../texts/en/latetexts')).LATER : (await import('../texts/tr/latetexts')).LATER;

export const loadAllTexts = async (lang: Lang): Promise<Texts> =>
  lang === 'en' ? (await import('../texts/en/index')).EN : (await import('../texts/tr/index')).TR;

/** The few words of the start screen. */
export const loadStartTexts = async (lang: Lang): Promise<Texts> =>
  lang === 'en' ? (await import('../texts/en/start')).EN : (await import('../texts/tr/start')).TR;

/** A painter's worker shows no text, so it loads two keys instead of nine thousand. */
const loadSmallTexts = async (lang: Lang): Promise<Texts> =>
  lang === 'en' ? (await import('../texts/en/small')).EN : (await import('../texts/tr/small')).TR;

/** What is read before `loadTexts`: the game's own page begins with its splash, where the start screen's words are enough. */
export function loadFirstTexts(lang: Lang): Promise<Texts> {
  if (inWorker) return loadSmallTexts(lang);
  return (hasPage && document.getElementById('boot') ? loadStartTexts : loadAllTexts)(lang);
}
