import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { regionList } from '../../core/map/regions';
import { DAY_MS } from '../../core/spans';
import {
  SEASON_ALLY_BANNERS,
  SEASON_CAT_ICON,
  SEASON_CATS,
  SEASON_WORDS,
  type SeasonCat,
  seasonGold,
} from '../../game/online/season';
import { DEEDS_MS, NEIGHBOURS, POWER_HEROES, RAID_POINTS } from '../../game/online/war';
import type { NeighRow, NeighTable, RankTable, SeasonInfo } from '../../net/records/ranks';
import {
  cxChip,
  cxDesc,
  cxHead,
  cxPodium,
  cxRankLine,
  cxTabs,
  cxWinTop,
  MEDALS,
  muted,
  plainText,
  type TabRow,
} from '../kit/kit';
import { awardText } from './awards';
import { NEIGH_MEASURE_ICON, NEIGH_MEASURES, type NeighMeasure, neighbourRank, neighOrder } from './neighbours';

/** The rankings as markup, in both layouts. */

/** What counts, as its texts tell it. */
const RANK_FIGURES = {
  ...RAID_POINTS,
  heroes: POWER_HEROES,
  days: DEEDS_MS / DAY_MS,
  member: SEASON_WORDS.days,
} as const;

export interface RankingsHost {
  /** An online game session is connected. */
  readonly mp: boolean;
  now(): number;
  season(): SeasonInfo | null;
  /** Asks the server for a table; `s` only for a past season. False when nothing could be sent. */
  request(cat: string, reg: number, s?: number): boolean;
  onAlly?(id: number): void;
  /** Only for the player's own city. */
  readonly neigh?: {
    get(): NeighTable | null;
    ask(): void;
    /** Shows a city on the world map. */
    go(id: number): void;
  };
}

export type RankTab = SeasonCat | 'neigh';

/** What the window shows. */
export interface RankView {
  readonly host: RankingsHost;
  readonly cat: RankTab;
  readonly sub: NeighMeasure;
  /** Region of the tables, -1 for the whole world. */
  readonly reg: number;
  /** Shows the season before this one. */
  readonly prev: boolean;
  /** The rules of the awards are unfolded (classic layout). */
  readonly info: boolean;
  /** The last question couldn't be sent. */
  readonly lost: boolean;
  /** The season whose tables are shown; 0 before the server has told. */
  seasonNo(): number;
  table(): RankTable | undefined;
}

const TITLE = (): string => `🏆 <span>${t('season.title')}</span>`;
const tagged = (tag: string | undefined): string => (tag ? `[${esc(tag)}]` : '');
const regionName = (reg: number): string => regionList()[reg]?.name ?? '?';

/** What is left of a season: "12d 4h". */
function timeLeftText(ms: number) {
  const minutes = Math.max(0, Math.ceil(ms / 60_000));
  const [d, h, m] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24, minutes % 60];
  if (d) return t('season.time.dh', { d, h });
  return h ? t('season.time.hm', { h, m }) : t('season.time.m', { m });
}

// Parts of both layouts

/** When the shown season ends. */
function endText({ host, prev }: RankView) {
  const season = host.season();
  if (!season) return '';
  if (prev) return t('season.fin', { n: season.s - 1 });
  const left = season.end - host.now();
  return left <= 0 ? t('season.ending') : t('season.left', { time: timeLeftText(left) });
}

function chip(action: string, value: string | number, label: string, on: boolean, title = ''): string {
  const hint = title && ` title="${esc(title)}"`;
  return `<button class="chip${on ? ' on' : ''}" data-r="${action}" data-v="${value}"${hint}>${label}</button>`;
}

/** The world or one of its regions, and this season or the last. */
function scopeChips({ host, reg, prev }: RankView, short: boolean): string {
  const season = host.season();
  const own = season?.reg ?? -1;
  const chips = [chip('scope', -1, `🌍 ${t('season.scope.global')}`, reg === -1)];
  if (own >= 0) {
    const name = regionName(own);
    chips.push(chip('scope', own, `📍 ${short ? name : t('season.scope.mine', { name })}`, reg === own));
  }
  const options = regionList().map(
    ({ name }, i) => `<option value="${i}"${i === reg ? ' selected' : ''}>${name}${i === own ? ' ★' : ''}</option>`,
  );
  const pick = `<option value="-1"${reg === -1 ? ' selected' : ''}>${t('season.scope.pick')}…</option>`;
  chips.push(`<select class="rscope" aria-label="${t('season.scope.pick')}">${pick}${options.join('')}</select>`);
  if (season && season.s >= 2) {
    const label = t(prev ? 'season.curr' : 'season.prev');
    chips.push(chip('prev', prev ? 0 : 1, `⏮ ${label}`, prev, t('season.prevTitle')));
  }
  return chips.join('');
}

type Entry = RankTable['top'][number];

function entryName({ host, cat }: RankView, { id, name, tag }: Entry): string {
  if (cat !== 'ally') return esc(name);
  const label = `${tagged(tag)} ${esc(name)}`.trim();
  if (!host.onAlly) return label;
  return `<button class="lnk" data-r="ally" data-v="${id}" title="${t('ally.prof.open')}">${label}</button>`;
}

/** On the podium there is room for the alliance's tag alone. */
function entryNote({ cat, reg }: RankView, { tag, ally = '', n = 0, reg: home = -1 }: Entry, podium = false): string {
  const own = podium ? tagged(tag) : `${tagged(tag)} ${esc(ally)}`.trim();
  const what = cat === 'ally' ? t('season.members', { n }) : own;
  return [what, reg === -1 && home >= 0 && `📍 ${regionName(home)}`].filter(Boolean).join(' · ');
}

/** Signs of a title, a banner and a frame, as the player's own rewards carry them. */
const PRIZE_SIGNS = { title: '👑', banner: '🚩', frame: '🖼️' } as const;

/** What the place brings when the season ends; the chest by its income. */
function prizeHtml({ cat, prev }: RankView, { pays, chest = pays }: Entry, place: number): string {
  if (!pays || !chest) return '';
  const ally = cat === 'ally';
  const looks = (['title', 'banner', 'frame'] as const).filter((what) => {
    if (pays === 'top100') return false;
    if (what === 'banner') return ally ? place < SEASON_ALLY_BANNERS : pays !== 'reg';
    return what === 'title' || !ally;
  });
  const time = t('game.time.hours', { n: seasonGold(chest) / 60 });
  const list = [...looks.map((what) => t(`season.pays.${what}`)), t('season.pays.box', { time })].join(', ');
  return ` <span class="pays" title="${esc(t(prev ? 'season.paid' : 'season.pays', { list }))}">${looks.map((what) => PRIZE_SIGNS[what]).join('')} 🎁 ${time}</span>`;
}

/** What those signs mean: fingers see no tooltips. */
const prizeKey = ({ prev }: RankView, top: readonly Entry[]): string =>
  top.some(({ pays }) => pays) ? muted(t(prev ? 'season.paid.key' : 'season.pays.key')) : '';

const scoreText = (cat: string, score: number): string => (cat === 'arena' ? String(Math.round(score)) : fmtNum(score));

function ownText({ host, cat }: RankView, { me }: RankTable) {
  const ally = cat === 'ally';
  if (me) {
    return t(ally ? 'season.meAlly' : 'season.me', { rank: me.rank, score: `<b>${scoreText(cat, me.score)}</b>` });
  }
  return t(ally && !host.season()?.ally ? 'season.meNoAlly' : 'season.meNone');
}

/** What stands in place of a table that hasn't come. */
const waiting = ({ lost }: RankView): string => muted(t(lost ? 'season.noNet' : 'season.loading'));

function awardChips({ host }: RankView): string {
  const awards = (host.season()?.awards ?? []).map(awardText).filter(Boolean);
  if (!awards.length) return muted(t('season.rw.none'));
  return `<div class="cxdcs">${awards.map((award) => `<span class="chip">${award}</span>`).join('')}</div>`;
}

const measureChips = ({ sub }: RankView): string =>
  NEIGH_MEASURES.map((id) =>
    chip(
      'nsub',
      id,
      `${NEIGH_MEASURE_ICON[id]} ${t(`neigh.sub.${id}`, RANK_FIGURES)}`,
      id === sub,
      t(`neigh.subT.${id}`, RANK_FIGURES),
    ),
  ).join('');

/** The text in place of a neighbourhood, nothing when there is one. */
function noNeighbours(table: NeighTable | null | undefined): string {
  if (!table) return muted(t('season.loading'));
  return table.me && table.rows.length ? '' : muted(t('neigh.empty'));
}

const distance = ({ d }: NeighRow, own: boolean): string => (own ? '' : `📏 ${t('neigh.km', { n: d })}`);
const goThere = ({ id }: NeighRow): string => `data-r="go" data-v="${id}" title="${t('neigh.go')}"`;

// Classic layout

const closeButton = (): string =>
  `<div class="acts"><button class="btn" data-r="close">${t('ui.common.close')}</button></div>`;

export const offlineHtml = (): string => `<h2>${TITLE()}</h2><p>${t('season.offline')}</p>${closeButton()}`;

function row(place: number, name: string, note: string, score: string, own: boolean, attrs = ''): string {
  const medal = MEDALS[place] ?? `#${place + 1}`;
  return `<div class="row${own ? ' me' : ''}"${attrs && ` ${attrs}`}><i>${medal}</i><div><b>${name}</b><small>${note}</small></div><span>${score}</span></div>`;
}

function tableHtml(w: RankView): string {
  const table = w.table();
  if (!table) return waiting(w);
  const rows = table.top.map((entry, i) =>
    row(
      i,
      entryName(w, entry),
      entryNote(w, entry) + prizeHtml(w, entry, i),
      scoreText(w.cat, entry.score),
      table.me?.rank === i + 1,
    ),
  );
  const total = t('season.total', { n: fmtNum(table.total) });
  return `${prizeKey(w, table.top)}${rows.length ? `<div>${rows.join('')}</div>` : muted(t('season.empty'))}<p>${ownText(w, table)} <span class="muted">${total}</span></p>`;
}

function awardsHtml(w: RankView): string {
  const fold = `<button class="lnk" data-r="info">${w.info ? '▾' : '▸'} ${t('season.rw.title')}</button>`;
  const rules = w.info ? `<p class="howbox">${t('season.rw.rule', SEASON_WORDS)}</p>` : '';
  return `${cxHead(`🎁 ${t('season.rw.mine')}`, fold)}${rules}${awardChips(w)}`;
}

function neighHtml({ host, sub }: RankView): string {
  const table = host.neigh?.get();
  const none = noNeighbours(table);
  if (none || !table) return none;
  const rows = neighOrder(table, sub).map((near, i) => {
    const own = near.id === table.me;
    const name = `${esc(near.name)} ${tagged(near.tag)}`.trim();
    return row(i, name, distance(near, own), fmtNum(near[sub]), own, goThere(near));
  });
  const place = neighbourRank(table, sub);
  const footer = place
    ? `<p>${t('neigh.me', place)} <span class="muted">${t(`neigh.subT.${sub}`, RANK_FIGURES)}</span></p>`
    : '';
  return `<div>${rows.join('')}</div>${footer}`;
}

export function mpHtml(w: RankView): string {
  const { host, cat } = w;
  const season = host.season();
  const head = season
    ? `<p><b>${t('season.head', { n: w.seasonNo() })}</b> <span class="muted">${endText(w)}</span></p>`
    : '';
  const tab = (id: string, label: string, title: string): string =>
    `<button${id === cat ? ' class="on"' : ''} data-r="cat" data-v="${id}" title="${esc(title)}">${label}</button>`;
  const tabs = SEASON_CATS.map((id) =>
    tab(id, `${SEASON_CAT_ICON[id]} ${t(`season.cat.${id}`)}`, t(`season.desc.${id}`, RANK_FIGURES)),
  );
  if (host.neigh) tabs.push(tab('neigh', `🏘 ${t('neigh.tab')}`, t('neigh.tabTitle', { n: NEIGHBOURS })));
  const body =
    cat === 'neigh'
      ? `<div class="cxdcs">${measureChips(w)}</div>${muted(t('neigh.desc', { n: NEIGHBOURS }))}${neighHtml(w)}`
      : `<div class="cxdcs">${scopeChips(w, false)}</div>${muted(t(`season.desc.${cat}`, RANK_FIGURES))}${tableHtml(w)}${awardsHtml(w)}`;
  return `<h2>${TITLE()}</h2>${head}<div class="tabs">${tabs.join('')}</div>${body}${closeButton()}`;
}

// Card layout

function placeChip(rank: string, title: string, on: boolean): string {
  return cxChip('🏅', rank, title, on ? 'on' : '');
}

/** The chips that stand with the choice of the table, and its rows. */
function tableHtmlK(w: RankView): { chips: string; rows: string } {
  const table = w.table();
  if (!table) return { chips: '', rows: waiting(w) };
  const { me, top, total } = table;
  const title = `${t('proto.rk.me')}: ${plainText(ownText(w, table))}`;
  const entrants = cxChip('👥', fmtNum(total), t('season.total', { n: fmtNum(total) }));
  const rows = top.map((entry, i) =>
    cxRankLine(
      i,
      entryName(w, entry),
      entryNote(w, entry, i < 3) + prizeHtml(w, entry, i),
      scoreText(w.cat, entry.score),
      me?.rank === i + 1,
      '',
      (sign) => lordPicture(entry.face, sign),
    ),
  );
  return {
    chips: placeChip(me ? `#${me.rank}` : '—', title, me !== undefined) + entrants,
    rows: rows.length
      ? prizeKey(w, top) + cxPodium(rows)
      : muted(`${t('season.empty')} ${t(`season.desc.${w.cat}`, RANK_FIGURES)}`),
  };
}

function neighHtmlK({ host, sub }: RankView): { chips: string; rows: string } {
  const table = host.neigh?.get();
  const none = noNeighbours(table);
  if (none || !table) return { chips: '', rows: none };
  const place = neighbourRank(table, sub);
  const rows = neighOrder(table, sub).map((near, i) => {
    const own = near.id === table.me;
    const note = [tagged(near.tag), distance(near, own)].filter(Boolean).join(' · ');
    return cxRankLine(i, esc(near.name), note, fmtNum(near[sub]), own, goThere(near), (sign) =>
      lordPicture(near.face, sign),
    );
  });
  const rank = place ? `#${place.rank} / ${place.n}` : '—';
  return { chips: placeChip(rank, t('proto.rk.me'), place !== null), rows: cxPodium(rows) };
}

function topHtml(w: RankView): string {
  const { host, cat, prev } = w;
  const season = host.season();
  const left = (season?.end ?? 0) - host.now();
  const time = prev ? '✔' : left <= 0 ? '…' : timeLeftText(left);
  const n = w.seasonNo();
  const chips = season ? cxChip('📅', n, t('season.head', { n })) + cxChip('⏳', time, endText(w)) : '';
  const tabs: TabRow[] = SEASON_CATS.map((id) => [id, `${SEASON_CAT_ICON[id]} ${t(`season.cat.${id}`)}`]);
  if (host.neigh) tabs.push(['neigh', `🏘 ${t('neigh.tab')}`]);
  return cxWinTop(TITLE(), chips, 'r', { tabs: cxTabs('r', 'cat', cat, tabs) });
}

export function mpHtmlK(w: RankView): string {
  const { cat, sub, host } = w;
  if (cat === 'neigh') {
    const { chips, rows } = neighHtmlK(w);
    const about = cxDesc(`${t('neigh.desc', { n: NEIGHBOURS })}<br>${t(`neigh.subT.${sub}`, RANK_FIGURES)}`);
    return `${topHtml(w)}<div class="cxdcs">${measureChips(w)}${chips}</div>${about}${rows}`;
  }
  const { chips, rows } = tableHtmlK(w);
  const won = host.season()?.awards.length ?? 0;
  return `${topHtml(w)}<div class="cxdcs">${scopeChips(w, true)}${chips}</div>${cxDesc(t(`season.desc.${cat}`, RANK_FIGURES))}${rows}${cxHead(`🎁 ${t('season.rw.mine')}`, String(won))}${cxDesc(t('season.rw.rule', SEASON_WORDS))}${awardChips(w)}`;
}
