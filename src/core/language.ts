/** The language that this device is set to, and where its texts lie. */

export type Lang = 'tr' | 'en';
export type Texts = Readonly<Record<string, string>>;

export const LANG_KEY = 'vandrith_lang';
const hasPage = typeof document !== 'undefined';
export const inWorker = !hasPage && typeof self !== 'undefined' && typeof process === 'undefined';

function storedLanguage(): string | null {
  // Without a page whoever starts the rules says it: Node's own storage is nobody's.
  if (!hasPage) return globalThis.process?.env['VANDRITH_LANG'] ?? null;
  try {
    return localStorage.getItem(LANG_KEY);
  } catch {
    // Its owner lets nobody use the storage: the address may name one for this visit.
    return new URLSearchParams(location.search).get('lang');
  }
}

export function chooseLanguage(): Lang {
  const stored = storedLanguage();
  if (stored === 'tr' || stored === 'en') return stored;
  return !hasPage || /^tr\b/i.test(navigator.language) ? 'tr' : 'en';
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
