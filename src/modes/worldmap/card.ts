import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { regionAt, regionList } from '../../core/map/regions';
import { siteCheck } from '../../core/map/sites';
import { hexAt } from '../../core/map/terrain';
import { MINUTE_MS } from '../../core/spans';
import { agoText, durationText } from '../../core/timefmt';
import { HOSTILE_HURRY_FLOOR_MS } from '../../game/online/gems';
import { HILLS } from '../../game/online/pvp';
import { RICH_MUL, RIVAL_RANGE, RIVAL_RANGE_WIDE } from '../../game/online/war';
import type { WarMarch } from '../../net/records/war';
import type { RivalRow } from '../../net/records/world';
import { protoOn } from '../../windows/proto';
import { hurryButton, ownMarch } from '../../windows/war/war';
import { setCard } from '../mapkit/mapwindow';
import { cityCard } from './citycard';
import { firstLand, hexCard, sitePlain } from './land';
import { nestListHtml } from './nests';
import { bossCard, bossList, caravanCard, finCard, hillCard, nestCard } from './points';
import type { WorldMapWindow } from './window';

/** The card beside the map: what is selected, or what goes on. */

export function renderCard(map: WorldMapWindow): void {
  showCounts(map);
  setCard(map, cardOf(map), protoOn('world') && !map.opts.place);
}

function showCounts(map: WorldMapWindow): void {
  const show = (cls: string, n: number | undefined): void => {
    const span = map.el.querySelector(`.${cls}`);
    if (span) span.textContent = n ? ` ${n}` : '';
  };
  show('wacnt', armyRows(map).length);
  show('wfcnt', map.opts.friends?.dot?.());
  show('wrcnt', map.info()?.unread);
}

export function cardOf(map: WorldMapWindow): string {
  const { data, selNest, selCar, selBoss, selHill, selHex } = map;
  if (map.failed) {
    return `<div class="bad">${t('world.err')}</div><div class="acts"><button class="btn" data-w="retry">${t('world.retry')}</button></div>`;
  }
  if (map.opts.place) return placeCard(map);
  const nest = data?.nests?.find(({ id }) => id === selNest);
  if (nest) return nestCard(map, nest);
  const caravan = data?.caravans?.find(({ id }) => id === selCar);
  if (caravan) return caravanCard(map, caravan);
  const boss = data?.bosses?.find(({ tier }) => tier === selBoss);
  if (boss) return bossCard(map, boss);
  if (selHill !== null) return hillCard(map, selHill);
  const fallen = fallenCard(map);
  if (fallen) return fallen;
  if (map.sel) return cityCard(map, map.sel, armySection(map, t('world.card.marches'), map.sel.id));
  return selHex ? hexCard(map, ...selHex) : overview(map);
}

function fallenCard(map: WorldMapWindow): string {
  const { selFin, data } = map;
  if (selFin === null) return '';
  const dead = data?.bossDead?.find(({ tier }) => tier === selFin);
  const fin = dead?.fin ?? data?.bosses?.find(({ tier }) => tier === selFin)?.fin;
  if (fin) return finCard(map, selFin, fin, dead?.respawn);
  map.selFin = null;
  return '';
}

function overview(map: WorldMapWindow): string {
  return `<div class="muted">${t('world.card.pick')}</div>${armySection(map, t('world.card.marches'))}${rivalsHtml(map)}${bossList(map)}${nestListHtml(map.data?.nests ?? [], map.mine)}`;
}

// Choosing a site

function placeCard(map: WorldMapWindow): string {
  const { cand, data, busy, errMsg } = map;
  const taken = [...(data?.cities ?? []), ...HILLS];
  const hex = cand && hexAt(cand.x, cand.y);
  const problem = hex && siteCheck(hex.q, hex.r, taken);
  let site = '';
  if (cand) {
    const region = regionList()[regionAt(cand.x, cand.y)]?.name ?? '';
    const verdict = problem
      ? `<span class="bad">${t(`world.place.err.${problem}`)}</span>`
      : `<span class="good">${t('world.place.ok')}</span>`;
    const land = problem ? '' : sitePlain(map, cand.x, cand.y) + firstLand(map, cand.x, cand.y);
    site = `<div class="wcand">📍 <b>${region}</b> · ${verdict}</div>${land}`;
  }
  const off = (when: boolean): string => (when ? ' disabled' : '');
  return `<div class="desc">${t('world.place.desc')}</div>${site}${errMsg && `<div class="bad">${esc(errMsg)}</div>`}
    <div class="acts wplace"><button class="btn" data-w="random"${off(busy || !data)}>${t('world.place.random')}</button><button class="btn gold" data-w="here"${off(busy || !cand || Boolean(problem))}>${t('world.place.here')}</button></div>`;
}

// The player's parties

interface ArmyRow {
  readonly icon: string;
  readonly status: string;
  readonly buttons?: string;
}

const recallButton = (id: number, text: string, title = ''): string =>
  `<button class="btn sm" data-w="recall" data-v="${id}"${title && ` title="${title}"`}>↩️${text && ` ${text}`}</button>`;

/** Parties of allies that stand in the player's city or come to it. */
function guestRow({ id, state, arrive }: WarMarch, now: number): ArmyRow {
  const status = state === 'station' ? t('world.army.guest') : `🐎 ${durationText(arrive - now)}`;
  return { icon: '🛡️', status, buttons: recallButton(id, t('ally.sendBack')) };
}

function ownRow(map: WorldMapWindow, march: WarMarch, me: number, now: number): ArmyRow | null {
  const { id, kind, state, n, arrive, back = 0, rally, boss, nest } = march;
  const help = kind === 'help';
  const hurry = hurryButton(march, me, now, 'w');
  if (state === 'back') {
    return back > now && n > 0 ? { icon: '↩️', status: `🏠 ${durationText(back - now)}`, buttons: hurry } : null;
  }
  if (state === 'station') {
    const recall = recallButton(id, t('ally.recall'), t('world.army.recallT'));
    return { icon: '🤝', status: t('world.army.station'), buttons: recall };
  }
  if (state === 'gather') {
    const end = map.info()?.rallies?.find((one) => one.id === rally)?.end ?? 0;
    return { icon: '📯', status: t('world.army.gather', { time: durationText(Math.max(arrive, end) - now) }) };
  }
  if (arrive <= now) return null;
  const own = ownMarch(march, me);
  let why = '';
  if (!hurry && rally && !own) why = ` · <span title="${t('world.army.rallyT')}">${t('world.army.rally')}</span>`;
  else if (!hurry && own?.hostile) {
    const tip = t('world.army.lateT', { n: HOSTILE_HURRY_FLOOR_MS / MINUTE_MS });
    why = ` · <span title="${esc(tip)}">${t('world.army.late')}</span>`;
  }
  return {
    icon: help ? '🤝' : boss !== undefined || nest !== undefined ? '🐉' : '⚔️',
    status: `🐎 ${durationText(arrive - now)}${why}`,
    buttons: hurry + (help ? recallButton(id, '', t('world.army.recallT')) : ''),
  };
}

function armyRows(map: WorldMapWindow, target?: number): string[] {
  const info = map.info();
  if (!info || map.opts.place) return [];
  const now = map.now();
  return info.marches.flatMap((march) => {
    const { id, kind, state, from, fromName, to, toName, n, rally } = march;
    if (kind === 'car' || kind === 'esc' || (target !== undefined && to !== target)) return [];
    const own = from === info.me;
    const guest = !own && kind === 'help' && to === info.me && state !== 'back';
    if (!own && !guest) return [];
    const row = guest ? guestRow(march, now) : ownRow(map, march, info.me, now);
    if (!row) return [];
    const name = guest ? `${esc(fromName)} → ${t('world.card.you')}` : esc(toName);
    const together = rally ? ' <span class="muted">👥</span>' : '';
    return `<div class="wrep" data-w="armyGo" data-v="${id}"><span class="wico">${row.icon}</span><div><b>${name}</b>${together}<small class="muted">${row.status} · ${n} ⚔</small></div>${row.buttons ?? ''}</div>`;
  });
}

function armySection(map: WorldMapWindow, title: string, target?: number): string {
  const rows = armyRows(map, target);
  const head = target === undefined ? `<b>${title}</b>` : '';
  return rows.length ? `<div class="wsec">${head}<div class="wreps">${rows.join('')}</div></div>` : '';
}

// Rivals

function shieldChip(end: number, sleep: boolean, now: number): string {
  if (end <= now) return '';
  const title = t(sleep ? 'war.map.sleep' : 'war.map.shield');
  return `<span class="chip" title="${title}">${sleep ? '💤 ' : ''}🛡️ ${durationText(end - now)}</span>`;
}

function rivalRow(row: RivalRow, pw: number, now: number, face?: string): string {
  const { id, name, tag, online, d, hall, k, win, shield = 0, sleep, rev, rich, last } = row;
  const power = `<span title="${esc(t('war.riv.kT', { n: fmtNum(pw) }))}">💪 ${t('war.riv.k', { n: Math.round(k * 100) })}</span>`;
  const wealth = `<span title="${esc(t('war.riv.richT', { n: Math.round((RICH_MUL - 1) * 100) }))}">${t('war.riv.rich')}</span>`;
  const parts = [
    `📏 ${t('world.card.km', { n: d })}`,
    `🏰 ${hall}`,
    power,
    rev ? t('war.riv.rev') : '',
    rich ? wealth : '',
    last ? t('war.riv.last', { ago: agoText(now - last) }) : '',
  ].filter(Boolean);
  const head = `${tag ? `<small class="muted">[${esc(tag)}]</small> ` : ''}<b>${esc(name)}</b>${online ? ' <small class="good">●</small>' : ''}`;
  return `<div class="wrep wriv" data-w="rival" data-v="${id}"><span class="wico">${lordPicture(face, ['🔴', '🟡', '🟢'][win] ?? '', online ? '' : 'away')}</span><div>${head} ${shieldChip(shield, Boolean(sleep), now)}<small class="muted">${parts.join(' · ')}</small></div></div>`;
}

function rivalsHtml(map: WorldMapWindow): string {
  if (!map.opts.war || map.opts.place) return '';
  const { rivals } = map;
  const note = (key: string): string => `<div class="muted">${t(key)}</div>`;
  let body = '';
  if (!rivals) body = note('war.riv.loading');
  else if (!rivals.me) body = note('war.riv.unplaced');
  else if (!rivals.rows.length) body = note('war.riv.none');
  else {
    if (!map.rivalsSeen) map.opts.track('rivals', { n: rivals.rows.length, wide: Boolean(rivals.wide) });
    map.rivalsSeen = true;
    const rows = rivals.rows.map((row) => rivalRow(row, rivals.pw, map.now(), map.cityOf(row.id)?.face));
    body = `<div class="wreps">${rows.join('')}</div>`;
  }
  const [lo, hi] = (rivals?.wide ? RIVAL_RANGE_WIDE : RIVAL_RANGE).map((end) => Math.round(end * 100)) as [
    number,
    number,
  ];
  const range = t(rivals?.wide ? 'war.riv.wide' : 'war.riv.desc', { lo, hi });
  return `<div class="wsec wrivs"><b title="${esc(t('war.riv.winT'))}">${t('war.riv.title')}</b><div class="wnote muted">${range}</div>${body}</div>`;
}
