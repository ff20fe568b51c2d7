/*
 * Turns labels, numbers and kinds into small strings of markup for the tabs to join. The buttons
 * pass through key, which upgradeKey builds on, or through choice. Labels and texts are put in as
 * markup, so names have to be escaped before they get here.
 */
import { heroPicture } from '../../../art/pictures/lord';
import { picture } from '../../../art/pictures/pictures';
import { esc } from '../../../core/esc';
import { fmtNum, fmtPct, t } from '../../../core/i18n';
import { CLASS_BY_ID } from '../../../core/tables/classes';
import type { CourtEngineKind } from '../../../core/tables/courtgrid';
import { firstName } from '../../../core/tables/names';
import type { Hero } from '../../../core/types/hero';
import type { CourtKind } from '../../../game/court/siege/types';
import { classes, cxLine, type Grey, textButton } from '../../../windows/kit/kit';
import { ITEM_ICONS } from './icons';

/** Small markup that all tabs of the designer share. Its buttons carry their action in `data-k`. */

interface KeyOptions {
  readonly on?: boolean;
  /**
   * Callers pass a boolean, or a text that says why the button is grey; an empty text or undefined
   * leaves it usable.
   */
  readonly dis?: Grey;
  /** `gold` for the one main action, `green`, `red`. */
  readonly cls?: string;
  readonly title?: string;
  /** It waits for its second press. */
  readonly sure?: boolean;
  readonly cost?: number;
}

export function key(action: string, value: string | number, label: string, o: KeyOptions = {}): string {
  // Every button but the gold one is small.
  const cls = classes(o.cls !== 'gold' && 'sm', o.cls, o.on && 'on');
  // cls has to come after the spread, or the caller's bare class would replace the joined one.
  return textButton('k', action, value, label, { ...o, cls });
}

/** A choice of one among a few. */
export function choice<T extends string | number>(
  action: string,
  current: T | undefined,
  options: readonly (readonly [value: T, label: string])[],
): string {
  // The comparison is strict: a number 1 doesn't match a text "1", and an undefined current marks
  // nothing.
  const keys = options.map(
    ([value, label]) =>
      `<button${value === current ? ' class="on"' : ''} data-k="${action}" data-v="${esc(value)}">${label}</button>`,
  );
  return `<div class="seg">${keys.join('')}</div>`;
}

export const row = (...parts: readonly string[]): string => `<div class="acts">${parts.join('')}</div>`;
/**
 * An empty text gives no paragraph at all, so callers needn't test for it.
 */
export const para = (text: string, tone = 'muted'): string => (text ? `<p class="${tone}">${text}</p>` : '');
/**
 * The sign makes the text non-empty, so an empty warning would still be drawn; callers have to
 * test first.
 */
export const warning = (text: string): string => para(`⚠ ${text}`, 'warn');

/**
 * Rounded down, so that 999.9 gold isn't shown as 1000 which the lord doesn't have yet.
 */
export const goldText = (gold: number): string => fmtNum(Math.floor(gold));
/**
 * Takes a fraction: 0.256 becomes 26 before it is formatted.
 */
export const shareText = (share: number): string => fmtPct(Math.round(100 * share));
export const levelText = (level: number): string => `${t('ui.common.lvShort')} ${level}`;
export const engineName = (kind: CourtEngineKind) => t(`kk.eng.${kind}`);

/**
 * Object.hasOwn keeps an odd class such as "constructor" from finding something inherited by the
 * table.
 */
export const classIcon = ({ cls }: Pick<Hero, 'cls'>): string =>
  (Object.hasOwn(CLASS_BY_ID, cls) && CLASS_BY_ID[cls]?.icon) || '👤';
/** Head and shoulders; his class's sign until the picture is there. */
export const heroFace = (hero: Pick<Hero, 'cls' | 'name' | 'skin'>): string =>
  heroPicture(classIcon(hero), hero.cls, hero.name, hero.skin);
/**
 * The level is part of the picture's name, so each level can have a picture of its own.
 */
export const kindPicture = (kind: CourtKind, lv: number): string =>
  picture(`court|${kind}|${lv}`, ITEM_ICONS[kind], 'kkpic');
export const shortName = ({ name }: Pick<Hero, 'name'>): string => esc(firstName(name));

/** The price of the next level: green once the treasury holds it. */
export function upgradeKey(action: string, value: string, label: string, price: number, treasury: number): string {
  // Too little gold only takes away the green; the key isn't greyed out here.
  return key(action, value, `${label} · 💰${goldText(price)}`, { cls: treasury >= price ? 'green' : '' });
}

export const dimLine = (dim: boolean, ...[icon, name, note, right]: Parameters<typeof cxLine>): string =>
  cxLine(icon, name, note, right, dim ? 'dim' : '');
