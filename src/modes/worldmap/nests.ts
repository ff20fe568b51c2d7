/*
 * Makes the HTML for dark nests (card, list, rally button and squad note) and paints their badges
 * on the canvas. The HTML functions only return strings; their buttons name an action in data-w
 * and, where needed, a nest in data-v. Card, list and canvas take the health from one function, so
 * their bars and percentages agree. Size on the canvas grows with both zoom and stars.
 */
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import { durationText } from '../../core/timefmt';
import {
  DARK_NESTS,
  NEST_FULL_PRIZES,
  NEST_ICON,
  NEST_LORDS,
  NEST_NOROLE_MUL,
  NEST_OPENER_BONUS,
  NEST_SHIELD_STARS,
  nestRoles,
  nestStars,
} from '../../game/online/season';
import { HURT_SPAN } from '../../game/online/war';
import type { NestEntry } from '../../net/records/world';
import { tipped } from '../../windows/kit/kit';
import { disc, glyph, type Project } from '../mapkit/symbols';

/** Dark nests: targets for the rallies of an alliance. */

export const nestRadius = (scale: number, star: number): number => clamp(6 + scale * 5, 8, 15) + star;

/**
 * A share from 0 to 1, even if the maximum is 0 or the health lies outside its range.
 */
const healthOf = ({ hp, max }: NestEntry): number => clamp(hp / Math.max(1, max), 0, 1);

interface NestContext {
  readonly now: number;
  /** Kilometres from the own city, if there is one. */
  readonly dist: number | null;
  /** What becomes of its materials, for a lord without a New Realm. */
  readonly kept: string;
}

function spoilsText(star: number) {
  // Stars count from 1, the table from 0. A star without an entry gives an empty text instead of
  // an error.
  const spoils = DARK_NESTS[star - 1];
  if (!spoils) return '';
  const { mins, mats, ley, titan, chest, akce } = spoils;
  // Prizes the nest doesn't have become empty strings and vanish when joined.
  const extra = [ley && 'ley', titan && 'titan', chest && 'chest'].map((key) => (key ? t(`nest.card.${key}`) : ''));
  return t('nest.card.rewards', {
    mins,
    mats: Object.entries(mats)
      .map(([id, n]) => `${n} ${MATERIAL_BY_ID[id]?.icon ?? ''} ${MATERIAL_BY_ID[id]?.name ?? '?'}`)
      .join(', '),
    extra: extra.join(''),
    akce,
    opener: Math.round(NEST_OPENER_BONUS * 100),
    daily: NEST_FULL_PRIZES,
  });
}

export const placeActs = (buttons: string): string => `<div class="acts wplace">${buttons}</div>`;

/** Opens a rally against it: nobody can strike it alone. Why there is no button isn't folded away with the explanations. */
export function rallyButton({ id }: NestEntry, members: number, close = ''): string {
  // Without members there is a note and no rally button, but whatever was passed as close still
  // appears.
  if (members === 0) return `<div class="wnote">${t('nest.card.noally')}</div>${placeActs(close)}`;
  // Too few members only warn: the button loses its gold and gets the reason as a hint, yet can
  // still be pressed. From NEST_LORDS members on, few is empty and both notes disappear.
  const few = members < NEST_LORDS ? t('nest.card.few', { n: members, min: NEST_LORDS }) : '';
  const colour = few ? '' : ' gold';
  const open = `<button class="btn${colour}" data-w="nestRally" data-v="${id}"${tipped('', few)}>${t('nest.card.open')}</button>`;
  return `${few && `<div class="wnote bad">${few}</div>`}${placeActs(open + close)}`;
}

export function nestCardHtml(nest: NestEntry, { now, dist, kept }: NestContext): string {
  const { star, hp, max, until, players, mine } = nest;
  // Empty rows vanish when joined. A distance of 0 is shown, since only null means there is no own
  // city; a share of 0 in mine is left out.
  const rows = [
    dist === null ? '' : `<span>${t('world.card.dist')}</span><b>${t('world.card.km', { n: dist })}</b>`,
    `<span>${t('nest.card.players')}</span><b>${players}</b>`,
    mine ? `<span>${t('nest.card.mine')}</span><b>${fmtNum(mine)}</b>` : '',
  ];
  // Only nests from NEST_SHIELD_STARS up carry this note, the same limit that nestSquadNote uses.
  const role =
    star >= NEST_SHIELD_STARS
      ? `<div class="wnote">${t('nest.card.role', { n: Math.round(NEST_NOROLE_MUL * 100) })}</div>`
      : '';
  return `<div class="wname"><b>${NEST_ICON} ${t('nest.title')}</b> <span class="goldc">${nestStars(star)}</span></div>
    <div class="bar red"><i style="width:${(healthOf(nest) * 100).toFixed(1)}%"></i></div>
    <div class="wnote">❤️ ${fmtNum(hp)} / ${fmtNum(max)} · ${t('nest.card.until', { time: durationText(until - now) })}</div>
    <div class="wnote">${t('nest.card.min', { n: NEST_LORDS })}</div>${role}
    <div class="kv">${rows.join('')}</div>
    <div class="wnote">${spoilsText(star)}.${kept}</div><div class="wnote muted">${t('nest.card.opener')} ${t('nest.card.desc', HURT_SPAN)}</div>`;
}

export function nestListHtml(
  nests: readonly NestEntry[],
  from: { readonly x: number; readonly y: number } | null,
): string {
  if (!nests.length) return '';
  const far = ({ x, y }: NestEntry): number => (from ? Math.hypot(x - from.x, y - from.y) : 0);
  // Sorts a copy: nearest first if there is a place to measure from, otherwise most stars first.
  // At most six are listed.
  const shown = [...nests].sort((a, b) => (from ? far(a) - far(b) : b.star - a.star)).slice(0, 6);
  const buttons = shown.map(
    (nest) =>
      `<button class="btn sm" data-w="nest" data-v="${nest.id}">${NEST_ICON} ⭐${nest.star} · ${fmtPct(Math.round(healthOf(nest) * 100))}</button>`,
  );
  return `<div class="wsec"><b>${t('nest.list')}</b><div class="wparts wbl">${buttons.join('')}</div></div>`;
}

export function drawNests(
  ctx: CanvasRenderingContext2D,
  nests: readonly NestEntry[],
  project: Project,
  view: {
    readonly w: number;
    readonly h: number;
    readonly scale: number;
    readonly sel: number | null;
    readonly names: boolean;
  },
): void {
  const { w, h, scale, sel, names } = view;
  for (const nest of nests) {
    const [x, y] = project(nest.x, nest.y);
    // Nests up to 40 pixels outside the view are still painted, so a badge doesn't pop in at the
    // edge.
    if (x < -40 || y < -40 || x > w + 40 || y > h + 40) continue;
    // The tap test in navigate adds 8 pixels to this same radius, so a larger badge is also easier
    // to hit.
    const r = nestRadius(scale, nest.star);
    const selected = nest.id === sel;
    disc(ctx, x, y, r + 2);
    ctx.fillStyle = 'rgba(255, 120, 40, 0.22)';
    ctx.fill();
    disc(ctx, x, y, r);
    ctx.fillStyle = 'rgba(22, 12, 26, 0.95)';
    ctx.fill();
    ctx.lineWidth = selected ? 3 : 1.5;
    ctx.strokeStyle = selected ? '#fff' : 'rgba(255, 150, 70, 0.9)';
    ctx.stroke();
    glyph(ctx, NEST_ICON, x, y + 1, r * 1.1);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.65)';
    // The dark frame is a pixel larger on each side than the bar. With r = 10 the full bar is 22
    // pixels wide, and half health fills 11.
    ctx.fillRect(x - 1.1 * r - 1, y - r - 8, 2.2 * r + 2, 5);
    ctx.fillStyle = '#e8424a';
    ctx.fillRect(x - 1.1 * r, y - r - 7, 2.2 * r * healthOf(nest), 3);
    // The stars are written only if names are on or the nest is selected; the badge and its bar
    // are there either way.
    if (!names && !selected) continue;
    ctx.font = `bold ${selected ? 11 : 9}px Nunito, sans-serif`;
    ctx.lineWidth = 3;
    ctx.strokeStyle = 'rgba(20, 14, 8, 0.85)';
    ctx.fillStyle = '#ffd36b';
    ctx.strokeText(nestStars(nest.star), x, y + r + 8);
    ctx.fillText(nestStars(nest.star), x, y + r + 8);
  }
}

/** Tells whether a squad has what a strong nest asks for. */
export function nestSquadNote(star: number, classes: readonly string[]): string {
  // Weaker nests ask for no roles, so there is nothing to tell.
  if (star < NEST_SHIELD_STARS) return '';
  const { tank, healer } = nestRoles(classes);
  const mark = (there: boolean): string => (there ? '✅' : '❌');
  return `<div class="wnote">${t('nest.map.role', { tank: mark(tank), heal: mark(healer) })}</div><div class="wnote muted">${t('nest.map.roleHint')}</div>`;
}
