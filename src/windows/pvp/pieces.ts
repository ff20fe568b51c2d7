import { heroPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { HOUR_MS } from '../../core/spans';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { KEEP_SEAL_ICON } from '../../core/tables/keep';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { STANCE_WORDS } from '../../game/battles/resolve';
import {
  BANNER_COLORS,
  bestPvpTitle,
  DECLARE_MIN_PREP_MS,
  PVP_TACTICS,
  PVP_TITLE_ICONS,
  type PvpTactic,
} from '../../game/online/pvp';
import { type Asking, askingButton, type ButtonOptions, cxCard, firstName, type Grey, levelLabel } from '../kit/kit';
import { pvpTacticLabel, pvpTitleText } from '../kit/labels';
import type { PvpPanel } from './panel';

/** What all tabs of the battles window are made of. Its buttons carry their action in `data-y`. */

type Value = string | number;

export const pvpButton = (win: Asking, action: string, value: Value, label: string, o?: ButtonOptions): string =>
  askingButton(win, 'y', action, value, label, o);

/** The three tactics, what the chosen one does, and what `more` there is to know; `value` gives what a button carries. */
export function tacticButtons(
  win: Asking,
  action: string,
  current: PvpTactic,
  value: (tactic: PvpTactic) => string = (tactic) => tactic,
  more = '',
): string {
  const buttons = PVP_TACTICS.map(
    (tactic) =>
      `<button${tactic === current ? ' class="on"' : ''} data-y="${action}" data-v="${value(tactic)}" title="${esc(t(`pvp.tacDesc.${tactic}`, STANCE_WORDS))}"${win.busy ? ' disabled' : ''}>${pvpTacticLabel(tactic)}</button>`,
  );
  return `<div class="seg">${buttons.join('')}</div>${muted(`${t(`pvp.tacDesc.${current}`, STANCE_WORDS)} ${more}`.trim())}`;
}

/** How many hours both sides have, by what was chosen; the shortest time for anything else. */
export const prepHours = (value: string): number => Number(value) || DECLARE_MIN_PREP_MS / HOUR_MS;

/** A lord's colour, flying beside his name. */
export const bannerFlag = (banner = 0): string => {
  const color = BANNER_COLORS[banner];
  return color ? `<span class="pvflag" style="color:${color}">⚑</span> ` : '';
};

/** The name of a lord or an alliance as it is shown everywhere. */
export const tagged = ({ tag, name }: { readonly tag?: string | undefined; readonly name: string }): string =>
  `${tag ? `[${esc(tag)}] ` : ''}${esc(name)}`;

interface HeroCardOptions {
  readonly on?: boolean;
  readonly dis?: Grey;
  /** More to say of him, as markup. */
  readonly extra?: string;
  readonly now: number;
}

/** A hero who can be picked. */
export function heroCard(city: City, hero: Hero, action: string, o: HeroCardOptions): string {
  const { id, cls, level, glad = 0, hurt = 0, hk, pt } = hero;
  const title = bestPvpTitle(pt);
  const name = `${esc(firstName(hero))}${o.on ? ' ✓' : ''}`;
  const marks = [
    levelLabel(level),
    `⚡${fmtNum(heroPower(city, hero))}`,
    glad ? `🛡️${glad}` : '',
    title
      ? `<span title="${esc(pvpTitleText(title))}">${PVP_TITLE_ICONS[title]} ${t(`pvp.title.${title}`)}</span>`
      : '',
    hk ? KEEP_SEAL_ICON : '',
    hurt > o.now ? `<span class="bad">🩹 ${durationText(hurt - o.now)}</span>` : '',
    o.extra ?? '',
  ];
  const face = heroPicture(CLASS_BY_ID[cls]?.icon ?? '❔', cls, hero.name, hero.skin);
  return cxCard(action, id, face, name, marks.filter(Boolean).join(' '), {
    at: 'y',
    on: o.on ?? false,
    dis: o.dis ?? false,
  });
}

/** `of`: what they are chosen for, if they are to keep their place while the lines above them change. */
export const heroGrid = (cards: readonly string[], of = ''): string =>
  `<div class="cxcg cxpick"${of && ` data-of="${of}"`}>${cards.join('')}</div>`;

/**
 * Everybody who lives there: the picked ones first, the strongest of each group before the others. They keep their places as
 * long as their lord chooses among them.
 */
export function inOrder(win: PvpPanel, city: City, picked: readonly number[] = []): Hero[] {
  if (!win.order) {
    // By what he reads on their cards.
    const strength = new Map(city.heroes.map((hero) => [hero.id, heroPower(city, hero)]));
    const ids = [...strength.keys()].sort((a, b) => (strength.get(b) ?? 0) - (strength.get(a) ?? 0));
    win.order = [...ids.filter((id) => picked.includes(id)), ...ids.filter((id) => !picked.includes(id))];
  }
  const places = new Map(win.order.map((id, place) => [id, place]));
  const placeOf = ({ id }: Hero): number => places.get(id) ?? places.size;
  return city.heroes.filter(({ state }) => state !== 'gone').sort((a, b) => placeOf(a) - placeOf(b));
}

export const muted = (text: string): string => `<p class="muted">${text}</p>`;
