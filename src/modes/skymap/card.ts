import { bossFigure } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import { drawnSky, isleAt, isleName, placeName, SKY_AREA, type SkyIsle } from '../../core/map/isles';
import { mapBoss } from '../../core/map/land';
import { lordSeats, skySiteCheck, skySiteTags } from '../../core/map/skysites';
import { clamp } from '../../core/math';
import { keepName, keepWarWindow } from '../../core/tables/keep';
import { SKY_BOSS_TIER } from '../../core/tables/mapboss';
import { WARP_LEVEL } from '../../core/tables/tuning';
import { durationText } from '../../core/timefmt';
import { RIVAL_LORDS } from '../../game/defence/lords';
import type { KeepIndex, KeepOverview, KeepRecord } from '../../net/records/keep';
import { pageClock, serverClock } from '../../net/serverclock';
import { barHtml, cxDesc, cxIconButton, cxStat, splitEmoji, tipped } from '../../windows/kit/kit';
import { allyBannerColor, bossTierLabel } from '../../windows/kit/labels';
import { protoOn } from '../../windows/proto';
import { skyTraitsHtml } from '../../windows/selection/skytraits';
import { setCard } from '../mapkit/mapwindow';
import { BOSS_ISLE } from './spots';
import type { SkyCity, SkyFounding, SkyMapWindow } from './window';

/** The card beside the map of the Sky Isles: what is selected, or the site that a founder looks at. */

export function renderCard(map: SkyMapWindow): void {
  const { place } = map.opts;
  const cards = protoOn('sky') && !place;
  setCard(map, place ? foundingCard(map, place) : cardOf(map, cards), cards);
}

function cardOf(map: SkyMapWindow, cards: boolean): string {
  const { sel } = map;
  switch (sel?.k) {
    case 'isle':
      return isleCard(drawnSky().isles[sel.i] as SkyIsle, cards);
    case 'keep':
      return keepCard(map, sel.i, cards);
    case 'lord':
      return lordCard(map, sel.i, cards);
    case 'boss':
      return bossCard(map, cards);
    case 'city':
      return cityCard(map, sel.c, sel.own, cards);
    default:
      return muted(t('sky.card.pick'));
  }
}

// Pieces

const muted = (text: string): string => `<div class="muted">${text}</div>`;
const note = (text: string): string => `<div class="bad">${esc(text)}</div>`;
const title = (icon: string, name: string, kind = ''): string =>
  `<div class="wname"><b>${icon} ${name}</b>${kind && ` <small class="goldc">${kind}</small>`}</div>`;
const tiles = (...all: string[]): string => `<div class="cxg">${all.join('')}</div>`;
const location = (isle: string, more = ''): string => `<div>📍 ${isle}${more}</div>`;

/** A button of the classic card; in the card layout the emoji of its text becomes its icon. */
function action(act: string, key: string, cards: boolean, colour = 'gold', tip = ''): string {
  const label = t(key);
  if (!cards) return `<button class="btn ${colour}" data-w="${act}"${tip && ` title="${esc(tip)}"`}>${label}</button>`;
  const [icon, text] = splitEmoji(label);
  return cxIconButton(act, undefined, icon || '➡️', text, tip || text, { at: 'w', cls: 'up' });
}
const actions = (...all: string[]): string => (all.some(Boolean) ? `<div class="acts">${all.join('')}</div>` : '');

const regions = ({ area }: SkyIsle): string =>
  (area / SKY_AREA).toLocaleString(NUM_LOCALE, { maximumFractionDigits: 1 });
const sizeText = (isle: SkyIsle) => t('sky.size', { km: fmtNum(isle.area), x: regions(isle) });

const areaTile = (isle: SkyIsle): string =>
  cxStat('📐', t('proto.sky.area'), `${fmtNum(isle.area)} <small>km²</small>`, { title: sizeText(isle) });
const sizeTiles = (isle: SkyIsle): string =>
  areaTile(isle) + cxStat('🗺️', t('proto.sky.regions'), `×${regions(isle)}`, { title: sizeText(isle) });

const lordSpan = (lord: number): string =>
  `<b style="color:${RIVAL_LORDS[lord]?.color}">${RIVAL_LORDS[lord]?.name ?? ''}</b>`;

// Isles, lords and cities

function isleCard(isle: SkyIsle, cards: boolean): string {
  const lords = lordSeats().flatMap((seat, lord) => (seat.isle === isle.id ? [lord] : []));
  const head = title('🏝️', isleName(isle.id));
  const traits = skyTraitsHtml([isle.biome]);
  if (!cards) {
    const here = lords.map((lord) => `<div>${t('sky.lordHere', { lord: `🏰 ${lordSpan(lord)}` })}</div>`).join('');
    return head + muted(sizeText(isle)) + traits + here;
  }
  const list = lords.map((lord) => RIVAL_LORDS[lord]?.name).join(', ');
  const named = { title: t('sky.lordsHere', { list }) };
  const count = lords.length > 0 ? cxStat('🏰', t('proto.sky.lords'), lords.length, named) : '';
  const here = lords.map((lord) => `🏰 ${lordSpan(lord)}`).join(' · ');
  return head + tiles(sizeTiles(isle), count) + traits + (here && `<div>${here}</div>`);
}

function lordCard({ opts }: SkyMapWindow, lord: number, cards: boolean): string {
  const isle = drawnSky().isles[lordSeats()[lord]?.isle ?? 0] as SkyIsle;
  const n = Math.round(100 * (opts.lordPow?.(lord) ?? RIVAL_LORDS[lord]?.pow ?? 1));
  const power = t('sky.card.lordPow', { n });
  const head = title('🏰', lordSpan(lord), t('sky.card.lord'));
  const figures = cards
    ? tiles(cxStat('⚔️', t('proto.sky.pow'), fmtPct(n), { title: power }), sizeTiles(isle))
    : `<div>⚔️ ${power}</div>`;
  return head + figures + location(isleName(isle.id));
}

function cityCard({ opts }: SkyMapWindow, { x, y, name, tag }: SkyCity, own: boolean, cards: boolean): string {
  const called = `${tag ? `<small class="muted">[${esc(tag)}]</small> ` : ''}${esc(name)}`;
  const kind = t(!own ? 'sky.card.player' : opts.visit ? 'world.card.watching' : 'sky.card.mine');
  const go = own && opts.onCity ? action('toCity', opts.visit ? 'ui.top.toRealm' : 'sky.card.toCity', cards) : '';
  const place = location(placeName(x, y) || '—');
  return title('🏰', called) + muted(kind) + place + skyTraitsHtml(skySiteTags(x, y)) + actions(go);
}

// Keeps

/** There is something to watch, and a view to watch it in. */
export const canWatchKeep = ({ opts, keeps }: SkyMapWindow): boolean =>
  opts.onKeepLive !== undefined && keeps !== null && keeps.state !== 'idle';

function keepCard(map: SkyMapWindow, keep: KeepIndex, cards: boolean): string {
  const { opts, keeps } = map;
  const isle = drawnSky().keeps[keep] as SkyIsle;
  const watch = canWatchKeep(map) ? action('toKeepLive', 'klv.watch', cards, 'red', t('klv.watchTip')) : '';
  const panel = keeps && opts.onKeep ? action('toKeep', 'sky.keep.go', cards) : '';
  const about = t('sky.keep.card');
  const head = title('🏯', keepName(keep), t('sky.keep.kind'));
  if (cards) return head + keepTiles(map, keep) + cxDesc(about) + actions(watch, panel);
  return `${head}${muted(sizeText(isle))}${keepLines(map, keep)}<div>${about}</div>${actions(watch, panel)}`;
}

interface KeepMoment {
  readonly line: string;
  readonly left: string;
}

/** When the war's next moment comes, as it was known `keepsAt`, and what time it is. */
function nextMoment({ now, state, win }: KeepOverview, keepsAt: number): { end: number; server: number } {
  const server = now + pageClock() - keepsAt;
  return { server, end: { idle: keepWarWindow(now).muster, muster: win.from, war: win.to, settle: server }[state] };
}

/** It has come: the server knows what is new. */
export function momentPassed(keeps: KeepOverview, keepsAt: number): boolean {
  const { end, server } = nextMoment(keeps, keepsAt);
  return server >= end;
}

/** What the war for the keeps waits for, and how long still. */
function keepMoment(keeps: KeepOverview, keepsAt: number): KeepMoment {
  const { state } = keeps;
  const { end, server } = nextMoment(keeps, keepsAt);
  const left = durationText(end - server);
  return { left, line: t(`sky.keep.st.${state}`, { left }) };
}

const ownerText = ({ owner }: KeepRecord) => {
  if (!owner) return t('sky.keep.free');
  const flag = `<i class="pflag" style="background:${allyBannerColor(owner.banner, owner.id)}"></i>`;
  return t('sky.keep.owner', { who: `${flag}<b>[${esc(owner.tag)}] ${esc(owner.name)}</b>` });
};

function rulerLines({ lord, nick, decree }: KeepRecord): string {
  return [
    lord && t('sky.keep.lord', { name: `<b>${esc(lord)}</b>` }),
    nick && `🏰 <i class="kp-nick">«${esc(nick)}»</i>`,
    decree && `📜 <i>“${esc(decree)}”</i>`,
  ]
    .filter(Boolean)
    .map((line) => `<div>${line}</div>`)
    .join('');
}

function keepLines({ keeps, keepsAt }: SkyMapWindow, keep: KeepIndex): string {
  const record = keeps?.keeps.find(({ id }) => id === keep);
  if (!keeps || !record) return '';
  const { line } = keepMoment(keeps, keepsAt);
  return `<div>${ownerText(record)}</div>${rulerLines(record)}<div class="goldc">${line}</div>`;
}

const STATE_ICONS = { idle: '🕊️', muster: '📯', war: '⚔️', settle: '⏳' } as const;

function keepTiles({ keeps, keepsAt }: SkyMapWindow, keep: KeepIndex): string {
  const isle = drawnSky().keeps[keep] as SkyIsle;
  const record = keeps?.keeps.find(({ id }) => id === keep);
  if (!keeps || !record) return tiles(sizeTiles(isle));
  const { state } = keeps;
  const { owner } = record;
  const { line, left } = keepMoment(keeps, keepsAt);
  const held = owner ? `<span class="goldc">[${esc(owner.tag)}]</span>` : '—';
  const short = state === 'settle' ? '…' : left.split(/\s/).slice(0, 2).join(' ');
  const figures = tiles(
    cxStat(owner ? '🚩' : '🛡️', t('proto.sky.owner'), held, {
      title: owner ? t('sky.keep.owner', { who: `[${owner.tag}] ${owner.name}` }) : t('sky.keep.free'),
    }),
    cxStat(STATE_ICONS[state], t(`proto.sky.st.${state}`), short, { title: line, alert: state === 'war' }),
    areaTile(isle),
  );
  return figures + (owner ? `<div>${ownerText(record)}</div>` : '') + rulerLines(record);
}

// The boss

function bossCard({ boss, opts }: SkyMapWindow, cards: boolean): string {
  if (!boss) return muted(t('sky.card.pick'));
  const { hp, max, respawn } = boss;
  const { icon, name } = mapBoss(SKY_BOSS_TIER);
  const figure = bossFigure(SKY_BOSS_TIER, respawn === undefined ? (100 * hp) / Math.max(1, max) : undefined);
  const head = title(icon, name, bossTierLabel(SKY_BOSS_TIER)) + figure;
  const place = location(isleName(BOSS_ISLE.id), ` · ${t('wb.sky.title')}`);
  if (respawn !== undefined) {
    const time = durationText(respawn - serverClock());
    const dead = t('wb.sky.dead', { time });
    if (!cards) return `${head}${place}<div>${dead}</div>`;
    return head + tiles(cxStat('⏳', t('proto.sky.back'), time, { title: dead }), sizeTiles(BOSS_ISLE)) + place;
  }
  const percent = clamp((100 * hp) / Math.max(1, max), 0, 100);
  const health = `${fmtNum(hp)} / ${fmtNum(max)}`;
  const figures = cards
    ? tiles(
        cxStat('❤️', t('proto.sky.hp'), fmtPct(Math.round(percent)), {
          cls: 'bad',
          title: health,
          sub: health,
          bar: percent,
        }),
        sizeTiles(BOSS_ISLE),
      )
    : `${barHtml(percent, 'red')}<div>❤️ ${health}</div>`;
  const go = opts.onBoss ? muted(t('wb.sky.hint')) + actions(action('toBoss', 'wb.sky.go', cards)) : '';
  return head + figures + place + muted(t('wb.card.still')) + go;
}

// Founding

function siteLines(map: SkyMapWindow, { x, y }: { readonly x: number; readonly y: number }): string {
  const isle = drawnSky().isles[isleAt(x, y).i];
  const wrong = skySiteCheck(x, y, map.others);
  const verdict = wrong
    ? `<span class="bad">${t(`sky.place.err.${wrong}`)}</span>`
    : `<span class="good">${t('sky.place.ok')}</span>`;
  const traits = wrong ? '' : skyTraitsHtml(skySiteTags(x, y));
  const name = isle ? isleName(isle.id) : '—';
  return location(`<b>${name}</b> · ${verdict}`) + (isle ? muted(sizeText(isle)) : '') + traits;
}

function foundingCard(map: SkyMapWindow, { cost, costOk, pop, popOk, cross, err }: SkyFounding): string {
  const { cand, errMsg, others, busy } = map;
  const block = err();
  const how = t('sky.place.how', { n: WARP_LEVEL });
  const intro = cand ? '' : `<div class="desc">${t('sky.place.desc')}<br>${how}</div>`;
  const price = `<span>${t('sky.place.cost')}</span><b class="${costOk ? 'goldc' : 'bad'}">💰 ${cost}</b>`;
  const people = `<span>${t('sky.place.pop')}</span><b${popOk ? '' : ' class="bad"'}>👥 ${pop}</b>`;
  const able = `<span>${t('sky.place.cross', { n: WARP_LEVEL })}</span><b class="${cross > 0 ? 'good' : 'bad'}">🌀 ${cross}</b>`;
  const wrong = cand && skySiteCheck(cand.x, cand.y, others);
  const off = tipped('', block || (wrong && t(`sky.place.err.${wrong}`)) || busy || !cand);
  const text = [
    intro,
    `<div class="kv">${price}${able}${people}</div>`,
    block ? note(block) : '',
    errMsg ? note(errMsg) : '',
    cand ? siteLines(map, cand) : muted(t('sky.place.shared')),
  ];
  return `<div class="wtext">${text.join('')}</div><div class="acts wplace"><button class="btn" data-w="random">${t('sky.place.random')}</button><button class="btn gold" data-w="here"${off}>${t('sky.place.here')}</button></div>`;
}
