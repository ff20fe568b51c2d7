import { esc } from '../../core/esc';
import { HOUSING_LIMIT, housingCap, housingCapped } from '../../core/formulas/cityrules';
import { inheritLevel } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { buildingEffect, isBuilding } from '../../core/tables/buildings';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { BUILDING_VARIANTS } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { type ButtonOptions, barHtml, firstName, textButton } from '../kit/kit';

/** What the panels of the selection share. All texts are markup. */

export function sideHead(icon: string, name: string, sub = ''): string {
  return `<div class="head"><i>${icon}</i><div><b class="nm">${name}</b>${sub && `<small class="sub">${sub}</small>`}</div></div>`;
}

export const desc = (text: string): string => `<div class="desc">${text}</div>`;

/** How much life is left in a monster. */
export const lifeBar = ({ hp, maxHp }: { hp: number; maxHp: number }): string => barHtml((hp / maxHp) * 100, 'red');

// Pairs of a label and a value

export function pair(label: string, value: string, o: { title?: string; folded?: boolean } = {}): string {
  const cls = o.folded ? ' class="sdx"' : '';
  const title = o.title ? ` title="${esc(o.title)}"` : '';
  return `<span${cls}${title}>${label}</span><span${cls}>${value}</span>`;
}

/** One of a few settings: the value that its button sends, and its label. */
type Choice = readonly [value: number, label: string];

/** A row in which the lord picks one of a few settings; the picked one is marked. */
export function choiceRow(act: string, label: string, now: number, choices: readonly Choice[], title: string): string {
  const buttons = choices.map(
    ([value, text]) =>
      `<button${value === now ? ' class="on"' : ''} data-act="${act}" data-v="${value}">${text}</button>`,
  );
  return `<div class="zsrow" title="${esc(title)}"><span>${label}</span><div class="zseg">${buttons.join('')}</div></div>`;
}

/** A remark beside a value. */
export const muted = (text: string): string => `<small class="muted">${text}</small>`;

/** How long ago something happened in the game's time; each area words it its own way. */
export function sinceText(area: string, seconds: number) {
  const minutes = Math.floor(Math.max(0, seconds) / 60);
  return minutes < 60 ? t(`${area}.agoMin`, { n: minutes }) : t(`${area}.agoHour`, { n: Math.floor(minutes / 60) });
}

/** A line over both columns. */
export const wide = (text: string, cls = ''): string => `<p${cls && ` class="${cls}"`}>${text}</p>`;
export const pairs = (rows: string): string => rows && `<div class="kv">${rows}</div>`;

// Buttons

/** Without an action it only says why it's grey. */
export const button = (act: string, value: string | number, label: string, o?: ButtonOptions): string =>
  textButton('act', act, value, label, o);

/** A word in a row that leads somewhere. */
export const link = (act: string, value: string | number, label: string): string =>
  `<button class="lnk" data-act="${act}" data-v="${esc(value)}">${label}</button>`;

/** A hero named inside a row: his name leads to his sheet. */
export const heroLink = (hero: Pick<Hero, 'id' | 'name'>): string => link('selHero', hero.id, esc(firstName(hero)));

/** Heroes who haven't left for good. */
export const present = ({ heroes }: Pick<City, 'heroes'>): Hero[] => heroes.filter(({ state }) => state !== 'gone');

const CHIPS_MAX = 12;

/** The first dozen of them, each a way to his sheet. */
export function heroChips(heroes: readonly Hero[]): string {
  const chips = heroes
    .slice(0, CHIPS_MAX)
    .map(
      (hero) =>
        `<button class="chip" data-act="selHero" data-v="${hero.id}">${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${esc(firstName(hero))} <small>${hero.level}</small></button>`,
    );
  return chips.length > 0 ? `<div class="cxdcs">${chips.join('')}</div>` : '';
}

/** What a level of a building brings where it stands: in the New Realm it works at least like that of the old city. */
export function effectHere(city: City, kind: string, level: number): string {
  const as = isBuilding(kind) ? Math.max(level, inheritLevel(city, kind)) : level;
  return buildingEffect(kind, as, isRealm(city), level);
}

const BEDS: readonly string[] = ['house', 'inn', 'townhall', 'hearth'];

/** Said where a building promises beds that nobody may sleep in. */
export const bedsFull = (city: City, kind: string) =>
  BEDS.includes(kind) && housingCapped(city) && housingCap(city) >= HOUSING_LIMIT
    ? t('ui.plot.bedsFull', { max: HOUSING_LIMIT })
    : '';

/** What the New Realm's version of a building adds at a level; empty for kinds without one. */
export function variantPlus(kind: string, level: number) {
  const variant = BUILDING_VARIANTS[kind];
  if (!variant) return '';
  const { per, plus } = variant;
  const all = per * level;
  const n = kind === 'house' ? per : kind === 'tower' ? 1 + all : all;
  return t(plus, { pct: Math.round(all * 100), n });
}
