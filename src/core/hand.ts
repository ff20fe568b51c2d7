import type { Lang } from './language';

/** A finger taps, a mouse clicks. Texts are written for the finger. */

/** Where a text names both, the finger's word stands first. */
const TAP: Readonly<Record<Lang, RegExp>> = {
  en: /\btap( or click)?\b/gi,
  tr: /\bdokun( ya da tıkla|up|unca)?(?!\p{L})/giu,
};
const CLICK: Readonly<Record<Lang, string>> = { en: 'click', tr: 'tıkla' };
const ENDINGS: Readonly<Record<string, string>> = { up: 'yıp', unca: 'yınca' };

export function tapOrClick(text: string, lang: Lang, mouse: boolean): string {
  return text.replace(TAP[lang], (tap: string, more = '') => {
    if (!mouse) return more.startsWith(' ') ? tap.slice(0, -more.length) : tap;
    const click = CLICK[lang] + (ENDINGS[more] ?? '');
    return /^\p{Lu}/u.test(tap) ? click.charAt(0).toUpperCase() + click.slice(1) : click;
  });
}
