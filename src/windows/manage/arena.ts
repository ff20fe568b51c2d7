import { heroPicture } from '../../art/pictures/lord';
import { askPictures } from '../../art/pictures/pictures';
import { esc } from '../../core/esc';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { buildingLevel } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { RELICS, type Relic } from '../../core/tables/relics';
import { arenaTeamSize } from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { ArenaMatch, City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { ARENA_INTERVAL, arenaChampions, GRAND_EVERY, isGrandSeason, strongest } from '../../game/battles/arena';
import { freePlot } from '../advice/goal';
import { toBuild } from '../advice/goalplan';
import { buildHere } from '../advice/steps';
import { cxDesc, cxHead, cxIconButton, cxStat, firstName, levelLabel } from '../kit/kit';
import { protoOn } from '../proto';
import type { Ui } from '../ui';
import { planHtml } from './advice';

/** The league of the old city's arena: champions, rivals, the last match, and the relics won. */

/** A match that its lord hasn't seen: on a visit it is none of his. */
export const newMatch = ({ s, watching }: Ui): boolean => watching === null && s.arena.pending;

const seasonsLeft = (season: number): number => GRAND_EVERY - (season % GRAND_EVERY);
const signed = (n: number): string => (n >= 0 ? `+${n}` : String(n));
const owned = ({ relics }: City): { relic: Relic; n: number }[] =>
  RELICS.map((relic) => ({ relic, n: relics[relic.id] ?? 0 })).filter(({ n }) => n > 0);

function league({ arena }: City): { name: string; rating: number; own: boolean }[] {
  const rivals = arena.rivals.map(({ name, rating }) => ({ name, rating, own: false }));
  return [...rivals, { name: t('ui.arena.ourCity'), rating: arena.rating, own: true }].sort(
    (a, b) => b.rating - a.rating,
  );
}

/** What comes first: a place for it, a house that makes room, or the castle level that it needs. */
function buildButton(ui: Ui): string {
  const { s } = ui;
  if (s.plots.some(({ type }) => type === 'arena')) return '';
  const plot = freePlot(s, 'arena');
  return planHtml(ui, plot > 0 ? { step: buildHere(s, plot, 'arena') } : toBuild(s, 'arena'));
}

function introHtml(ui: Ui): string {
  const { arena } = ui.s;
  const list = arena.rivals.map(({ name, rating }) => `${esc(name)} (${rating})`).join(', ');
  return `<div class="slip"><h3>${t('ui.arena.introTitle')}</h3><p>${t('ui.arena.introText', { n: ARENA_INTERVAL / 60 })}</p><p class="muted">${t('ui.arena.introBuild')}</p><p>${t('ui.arena.rivals', { list })}</p>${buildButton(ui)}</div>`;
}

/** Puts him on the team for good, or takes him off it. */
function pin({ arena }: City, { id }: Hero): string {
  const [icon, title] = arena.picks.includes(id) ? ['✕', t('ui.arena.unpickTitle')] : ['📌', t('ui.hero.pick')];
  return `<button class="cxi" data-act="pick" data-v="${id}" title="${title}">${icon}</button>`;
}

/** Who could fight instead of the champions: as many as those are, the strongest. */
function reserves(city: City): Hero[] {
  const team = arenaChampions(city);
  const others = strongest(city, 2 * team.length).filter((hero) => !team.includes(hero));
  return others.slice(0, team.length);
}

// Classic layout

export function relicsHtml({ s }: Ui): string {
  const rows = owned(s).map(
    ({ relic: { icon, name, max, desc }, n }) =>
      `<div class="relic" title="${esc(name)}"><i>${icon}</i><b>${name}</b> <span class="muted">${n}/${max}</span><br><small>${desc(n)}</small></div>`,
  );
  const list =
    rows.length > 0 ? `<div class="relics">${rows.join('')}</div>` : `<p class="muted">${t('ui.relics.none')}</p>`;
  return `<h3>${t('ui.relics.title')} <small class="muted">${t('ui.relics.sub')}</small></h3>${list}`;
}

const result = ({ won }: ArenaMatch): string =>
  `<b class="${won ? 'good' : 'bad'}">${t(won ? 'ui.arena.victory' : 'ui.arena.defeat')}</b>`;

const kv = (rows: readonly (readonly [label: string, value: string, cls?: string])[]): string =>
  `<div class="kv">${rows.map(([label, value, cls = '']) => `<span>${t(label)}</span><span class="${cls}">${value}</span>`).join('')}</div>`;

function arenaHtml(ui: Ui, level: number): string {
  const { s } = ui;
  const { season, timer, rating, wins, losses, picks, last } = s.arena;
  const grand = isGrandSeason(season);
  const times = kv([
    ['ui.arena.season', String(season)],
    [grand ? 'ui.arena.grandIcon' : 'ui.arena.next', fmtClock(timer), grand ? 'goldc' : ''],
    ['ui.arena.rating', String(rating)],
    ['ui.arena.winLoss', `<span class="good">${wins}</span> / <span class="bad">${losses}</span>`],
    ['ui.arena.teamSize', String(arenaTeamSize(level))],
    [
      'ui.arena.grand',
      grand ? t('ui.arena.thisSeason') : t('ui.arena.seasonsLeft', { n: seasonsLeft(season) }),
      grand ? 'goldc' : '',
    ],
  ]);
  const row = (hero: Hero): string => {
    const pinned = picks.includes(hero.id);
    const name = `<b>${esc(hero.name)}</b> <span class="muted">${levelLabel(hero.level)}</span>`;
    return `<div class="row"><i>${CLASS_BY_ID[hero.cls]?.icon ?? ''}</i><button data-act="heroSheet" data-v="${hero.id}">${pinned ? '📌 ' : ''}${name}</button><span class="goldc">⚡${heroPower(s, hero)}${pin(s, hero)}</span></div>`;
  };
  const [champions, others] = [arenaChampions(s), reserves(s)].map((heroes) => heroes.map(row).join(''));
  const table = league(s).map(
    ({ name, rating: points, own }, i) =>
      `<div class="row${own ? ' me' : ''}"><i>${i + 1}</i><b>${esc(name)}</b><span>${points}</span></div>`,
  );
  const match = last
    ? `<h3>${t('ui.arena.lastMatch', { n: last.season })}</h3><p>vs <b>${esc(last.rival)}</b> ${result(last)}</p>${kv([
        ['ui.arena.reward', fmtNum(last.reward), 'goldc'],
        ['ui.arena.fame', `+${last.fame}`],
        ['ui.arena.rating', signed(last.ratingDelta)],
      ])}<div class="acts"><button class="btn gold" data-act="replay">${t('ui.arena.replay')}</button><button class="btn" data-act="watchArena" title="${t('ui.arena.watchTitle')}">${t('ui.arena.watch')}</button></div>`
    : `<p class="muted">${t('ui.arena.noMatch')}</p>`;
  return `${times}<p class="muted">${t('ui.arena.grandHint', { n: GRAND_EVERY })}</p><h3>${t('ui.arena.champions')} <small class="muted">${t('ui.arena.pinHint')}</small></h3>${champions}<p class="muted">${t('ui.arena.pickHint')}</p>${others}${relicsHtml(ui)}<h3>${t('ui.arena.league')}</h3>${table.join('')}${match}`;
}

// Card layout

function lastMatchK(match: ArenaMatch | null): string {
  if (!match) return `<p class="muted">${t('ui.arena.noMatch')}</p>`;
  const { season, rival, won, reward, fame, ratingDelta } = match;
  const tiles = [
    cxStat('💰', t('ui.arena.reward'), fmtNum(reward), { cls: 'goldc' }),
    cxStat('⭐', t('ui.arena.fame'), `+${fame}`),
    cxStat('📊', t('ui.arena.rating'), signed(ratingDelta), { cls: ratingDelta >= 0 ? 'good' : 'bad' }),
  ];
  const buttons =
    cxIconButton('replay', undefined, '▶️', t('proto.ar.replay'), t('ui.arena.replay'), { cls: 'sm' }) +
    cxIconButton('watchArena', undefined, '🎥', t('proto.ar.watch'), t('ui.arena.watchTitle'), { cls: 'sm' });
  return `${cxHead(t('ui.arena.lastMatch', { n: season }))}<p class="cxlm ${won ? 'won' : 'lost'}">vs <b>${esc(rival)}</b> ${result(match)}</p><div class="cxg">${tiles.join('')}</div><div class="hka">${buttons}</div>`;
}

function arenaK({ s }: Ui, level: number): string {
  const { season, timer, rating, wins, losses, picks, last } = s.arena;
  const grand = isGrandSeason(season);
  const grandHint = t('ui.arena.grandHint', { n: GRAND_EVERY });
  const tiles = [
    cxStat('🏟️', t('ui.arena.season'), season),
    grand
      ? cxStat('🏆', t('proto.ar.grandNow'), fmtClock(timer), { cls: 'goldc' })
      : cxStat('⏳', t('ui.arena.next'), fmtClock(timer)),
    cxStat('📊', t('ui.arena.rating'), rating),
    cxStat('⚔️', t('proto.ar.wl'), `<span class="good">${wins}</span>/<span class="bad">${losses}</span>`, {
      title: t('ui.arena.winLoss'),
    }),
    cxStat('👥', t('proto.ar.team'), arenaTeamSize(level), { title: t('ui.arena.teamSize') }),
    grand
      ? cxStat('🏆', t('ui.arena.grand'), '!', { cls: 'goldc', sub: t('ui.arena.thisSeason'), title: grandHint })
      : cxStat('🏆', t('ui.arena.grand'), seasonsLeft(season), { sub: t('proto.ar.seasons'), title: grandHint }),
  ];
  const hints = [grandHint, `${t('ui.arena.pinHint')} · ${t('ui.arena.pickHint')}`, t('ui.relics.sub')];
  const row = (hero: Hero): string => {
    const pinned = picks.includes(hero.id);
    const face = heroPicture(CLASS_BY_ID[hero.cls]?.icon ?? '', hero.cls, hero.name, hero.skin);
    return `<div class="cxln cxar"><i>${face}</i><button data-act="heroSheet" data-v="${hero.id}"><b>${pinned ? '📌 ' : ''}${esc(firstName(hero))}</b><small>${levelLabel(hero.level)}</small></button><span><b class="goldc">⚡ ${fmtNum(heroPower(s, hero))}</b>${pin(s, hero)}</span></div>`;
  };
  const [champions, others] = [arenaChampions(s), reserves(s)].map((heroes) => heroes.map(row).join(''));
  const relics = owned(s);
  const relicTiles = relics.map(({ relic: { icon, name, max, desc }, n }) =>
    cxStat(icon, name, `${n}/${max}`, { title: `${name}: ${desc(n)}` }),
  );
  const relicText = relics.map(({ relic: { icon, name, desc }, n }) => `${icon} <b>${name}</b>: ${desc(n)}`);
  const shelf =
    relics.length > 0
      ? `<div class="cxg">${relicTiles.join('')}</div>${cxDesc(relicText.join('<br>'))}`
      : `<p class="muted">${t('ui.relics.none')}</p>`;
  const table = league(s).map(
    ({ name, rating: points, own }, i) =>
      `<div class="cxln cxlg${own ? ' me' : ''}"><i>${i + 1}</i><b>${esc(name)}</b><span>${points}</span></div>`,
  );
  const instead = others && `<p class="muted">${t('ui.arena.pickHint')}</p>${others}`;
  const left = `${cxHead(t('ui.arena.champions'), '📌')}${champions}${instead}${cxHead(t('ui.relics.title'))}${shelf}`;
  const right = `${cxHead(t('ui.arena.league'))}${table.join('')}${lastMatchK(last)}`;
  return `<div class="cxg">${tiles.join('')}</div>${cxDesc(hints.join('<br>'))}<div class="cx2"><div>${left}</div><div>${right}</div></div>`;
}

export function renderArena(ui: Ui): void {
  ui.windows.manage.manageStatic = false;
  const level = buildingLevel(ui.s, 'arena');
  if (level === 0) ui.set(ui.leftBody, introHtml(ui));
  else ui.set(ui.leftBody, (protoOn('arena') ? arenaK : arenaHtml)(ui, level));
  askPictures(ui.leftBody);
}
