import { esc } from '../../core/esc';
import { ownsSkin } from '../../core/formulas/cosmrules';
import { effLevel } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { classTitle, PROMO_ACADEMY, PROMO_LEVELS, promoPrice } from '../../core/tables/classes';
import { skinName, skinsOfClass } from '../../core/tables/skins';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { skinOffer, skinPrice } from '../../game/town/shopping';
import { levelLabel } from './kit';

/** Small pieces of the selection panel and the hero sheet. */

/** Gathers the buttons of all action rows into one bar under the head; rows marked `keep` stay where they are. */
export function PanelActionBar(markup: string): string {
  const sheet = document.createElement('template');
  sheet.innerHTML = markup;
  const blocks = [...sheet.content.children];
  const head = blocks.find(({ classList }) => classList.contains('head'));
  const rows = blocks.filter(({ classList }) => classList.contains('acts') && !classList.contains('keep'));
  if (!head || rows.length === 0) return markup;
  const bar = document.createElement('div');
  bar.className = 'acts stop';
  for (const row of rows) {
    bar.append(...row.childNodes);
    row.remove();
  }
  head.after(bar);
  return sheet.innerHTML;
}

/** The next title of a hero, and what it takes. */
export function promoRow(city: City, { cls, level, rank = 0 }: Hero): string {
  const needLevel = PROMO_LEVELS[rank];
  const needAcademy = PROMO_ACADEMY[rank];
  if (needLevel === undefined || needAcademy === undefined) {
    return `<div class="hwu g"><small>🎓 ${t('ui.promo.label')}</small><b>${t('ui.promo.maxRank')}</b></div>`;
  }
  const missing = [
    level < needLevel && levelLabel(needLevel),
    effLevel(city, 'academy') < needAcademy && t('ui.promo.academy', { n: needAcademy }),
  ].filter(Boolean);
  const terms =
    missing.length > 0
      ? t('ui.promo.need', { need: missing.join(' + ') })
      : t('ui.promo.fee', { n: fmtNum(promoPrice(level, rank) * city.priceMul) });
  return `<div class="hwu"><small>🎓 ${t('ui.promo.next')}</small><b>${classTitle(cls, rank + 1)}</b><span>${terms}</span></div>`;
}

/** The look that a hero wears, and the next one he could buy; the button leads to the wardrobe. */
export function heroSkinRow(city: City, root: City, hero: Hero): string {
  const skins = skinsOfClass(hero.cls);
  if (skins.length === 0) return '';
  const worn = skins.find(({ id }) => id === hero.skin);
  const next = skinOffer(city, hero);
  const locked = skins.some(({ id, tier }) => tier > (worn?.tier ?? 0) && !ownsSkin(root, id));
  const price = next && { icon: next.icon, name: skinName(next.id), n: fmtNum(skinPrice(city, next)) };
  const note = price ? t('skin.ui.next', price) : locked ? t('skin.ui.locked') : '';
  const look = worn ? `${worn.icon} ${skinName(worn.id)}` : '—';
  return `<button class="hwu" data-act="skins" title="${t('skin.ui.title')}"><small>👘 ${t('skin.ui.row')}</small><b>${look}</b>${note && `<span>${note}</span>`}</button>`;
}

// Widths of texts, so that a panel that is rebuilt all the time needs no layout to pack its buttons

interface Ruler {
  readonly pen: CanvasRenderingContext2D;
  readonly family: string;
}

let ruler: Ruler | null | undefined;
const widths = new Map<string, number>();

function makeRuler(): Ruler | null {
  const pen = globalThis.document?.createElement('canvas').getContext('2d');
  if (!pen) return null;
  // What was measured before a font came is wrong.
  document.fonts.addEventListener('loadingdone', () => widths.clear());
  return { pen, family: getComputedStyle(document.body).fontFamily };
}

/** Width of a text in CSS pixels; the font is weight and size, as in "800 11px". */
export function TextWidthCache(text: string, font: string): number {
  if (ruler === undefined) ruler = makeRuler();
  if (!ruler) return text.length * 7;
  const key = `${font}${text}`;
  let width = widths.get(key);
  if (width === undefined) {
    ruler.pen.font = `${font} ${ruler.family}`;
    width = ruler.pen.measureText(text).width;
    widths.set(key, width);
  }
  return width;
}

interface HudButtonOptions {
  cls?: string;
  on?: boolean;
  dis?: boolean;
  /** A price; it takes the place of the tag. */
  cost?: string;
  tag?: string | number;
}

/** A hero's action, with the room it takes. */
export interface SheetButton {
  readonly html: string;
  readonly w: number;
  /** What its caption adds. */
  readonly lw: number;
  /** Width of the dense form. */
  readonly d: number;
}

export function HudButton(
  act: string,
  value: string | number,
  icon: string,
  label: string,
  title: string,
  o: HudButtonOptions = {},
): SheetButton {
  const badge = String(o.cost ?? o.tag ?? '');
  const classes = ['hwb', o.cls, o.on && 'on'].filter(Boolean).join(' ');
  const caption = label && `<em>${label}</em>`;
  const mark = badge && `<b${o.cost === undefined ? '' : ' class="p"'}>${badge}</b>`;
  return {
    html: `<button class="${classes}" data-act="${act}" data-v="${esc(value)}" title="${esc(title)}"${o.dis ? ' disabled' : ''}><i>${icon}</i>${caption}${mark}</button>`,
    w: 32 + (badge ? 3 + TextWidthCache(badge, '900 10.5px') : 0),
    lw: label ? 3 + TextWidthCache(label, '800 11px') : 0,
    d: 20 + (badge ? 1 + TextWidthCache(badge, '900 9.5px') : 0),
  };
}
