import { chooseLanguage, type Lang, type Texts } from './language';

/**
 * The words that a page begins with. Tables read them while they load, so whoever starts the page brings them before all
 * that; no file waits for them by itself, or WebKit loses its way among the files. Workers show no text.
 */
export let FIRST_TEXTS: Texts = {};

export async function beginWith(load: (lang: Lang) => Promise<Texts>): Promise<void> {
  FIRST_TEXTS = await load(chooseLanguage());
}
