import { hasText, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { WARP_LEVEL } from '../../core/tables/tuning';
import { ALLY_FOUND, ALLY_MAX_LEVEL, allyLevelBonus } from '../../game/online/alliance';
import { DEAD_LOCK_MS, NEW_CITY_MS } from '../../game/online/war';
import { REALM_HALL } from '../../game/town/lord';
import { button } from '../selection/parts';

/** A short illustrated manual of four pages. */

interface GuidePage {
  readonly key: string;
  readonly icon: string;
  readonly body: (online: boolean) => string;
  /** Has words of its own for play without the server. */
  readonly offline?: true;
}

interface Tile {
  readonly icon: string;
  /** Key of title and text, without their endings. */
  readonly key: string;
  readonly words?: Readonly<Record<string, number>>;
}

const tiles = (page: string, list: readonly Tile[]): string => {
  const cells = list.map(({ icon, key, words }) => {
    const at = `guide.${page}.${key}`;
    return `<div><i>${icon}</i><b>${t(`${at}.t`)}</b><p>${t(`${at}.d`, words)}</p></div>`;
  });
  return `<div class="gdcards">${cells.join('')}</div>`;
};

/** Tiles `c1`, `c2` and so on, by their icons. */
const numbered = (page: string, icons: readonly string[], from = 1): string =>
  tiles(
    page,
    icons.map((icon, i) => ({ icon, key: `c${from + i}` })),
  );

const LOOP_ICONS = ['⚔️', '🎒', '🛒', '💰', '🏗️'] as const;
const FIRST_STEPS = 5;

function gameplay(): string {
  const loop = LOOP_ICONS.map((icon, i) => `<li><i>${icon}</i>${t(`guide.p2.loop${i + 1}`)}</li>`);
  const steps = Array.from({ length: FIRST_STEPS }, (_, i) => `<li>${t(`guide.p2.s${i + 1}`)}</li>`);
  return `<ol class="gdloop">${loop.join('')}</ol><h3>${t('guide.p2.first')}</h3><ol class="gdsteps">${steps.join('')}</ol><p class="muted">${t('guide.p2.controls')}</p>`;
}

function world(online: boolean): string {
  const everywhere = tiles('p4', [
    { icon: '🗺️', key: 'c1' },
    { icon: '🚨', key: 'c2' },
    { icon: '🌀', key: 'c3', words: { hall: REALM_HALL, lv: WARP_LEVEL } },
  ]);
  if (!online) return `${everywhere}<p class="muted">${t('guide.p4.spMp')}</p>`;
  const together = tiles('p4', [
    { icon: '🌍', key: 'c4' },
    { icon: '🐎', key: 'c5', words: { days: NEW_CITY_MS / DAY_MS, h: DEAD_LOCK_MS / HOUR_MS } },
    { icon: '🤝', key: 'c6', words: { hall: ALLY_FOUND.hall, n: allyLevelBonus(ALLY_MAX_LEVEL).cap } },
    { icon: '🐲', key: 'c7' },
    { icon: '🏰', key: 'c8' },
  ]);
  return `<h3>${t('guide.p4.all')}</h3>${everywhere}<h3>${t('guide.p4.mp')} <small>${t('guide.p4.mpTag')}</small></h3>${together}`;
}

const GUIDE_PAGES: readonly GuidePage[] = [
  { key: 'p1', icon: '🏰', body: () => numbered('p1', ['🏗️', '🗡️', '😊', '🏆']) },
  { key: 'p2', icon: '🔄', body: gameplay },
  {
    key: 'p3',
    icon: '💰',
    body: () => `${numbered('p3', ['🏛️', '🛒', '🎪', '📜', '🏟️', '🎁'])}<p class="muted">${t('guide.p3.spend')}</p>`,
  },
  { key: 'p4', icon: '🌍', body: world, offline: true },
];
const LAST = GUIDE_PAGES.length - 1;

export const guidePage = (page: number): number => clamp(Math.trunc(page) || 0, 0, LAST);

function actions(page: number, first: boolean, bare: boolean): string {
  const gap = '<span class="gdgap"></span>';
  const start = button('closeModal', '', t('guide.start'), { cls: 'gold' });
  if (bare) return gap + start;
  if (first && page === 0) return gap + button('guide', 1, `${t('guide.more')} →`) + start;
  const leave = page === LAST ? button('rules', '', t('guide.rules')) : button('closeModal', '', t('guide.skip'));
  const back = page > 0 ? button('guide', page - 1, `← ${t('guide.back')}`) : '';
  const done = first ? start : button('closeModal', '', t('guide.done'), { cls: 'gold' });
  return (
    leave + gap + back + (page === LAST ? done : button('guide', page + 1, `${t('guide.next')} →`, { cls: 'gold' }))
  );
}

/** `first`: the guide greets a new lord; `bare`: he has built nothing yet and gets one page without tabs. */
export function guideHtml(page: number, first: boolean, online: boolean, bare = false): string {
  const shown = bare ? 0 : guidePage(page);
  const { key, icon, body, offline } = GUIDE_PAGES[shown] ?? (GUIDE_PAGES[0] as GuidePage);
  const text = (name: string) => {
    const own = `guide.${key}.${name}Sp`;
    return t(offline && !online && hasText(own) ? own : `guide.${key}.${name}`);
  };
  const tabs = GUIDE_PAGES.map((one, i) => {
    const state = i === shown ? 'on' : i < shown ? 'done' : '';
    return `<button class="${state}" data-act="guide" data-v="${i}"><i>${one.icon}</i>${t(`guide.${one.key}.tab`)}</button>`;
  });
  const place = `<small>${t('guide.page', { n: shown + 1, of: GUIDE_PAGES.length })}</small><div class="gdtabs">${tabs.join('')}</div>`;
  const side = `<div class="gdside"><i class="gdart">${icon}</i>${bare ? '' : place}</div>`;
  const main = `<div class="gdmain"><h3 class="gdtitle">${text('title')}</h3><p class="gdlead">${text('lead')}</p>${body(online)}<p class="gdtip">💡 ${text('tip')}</p></div>`;
  return `${side}${main}<div class="acts gdacts">${actions(shown, first, bare)}</div>`;
}
