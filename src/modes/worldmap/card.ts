import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { regionAt, regionList } from '../../core/map/regions';
import { siteCheck } from '../../core/map/sites';
import { hexAt } from '../../core/map/terrain';
import { agoText, durationText } from '../../core/timefmt';
import { LOOT_INCOME_MINUTES } from '../../game/defence/raiddefence';
import { HILLS } from '../../game/online/pvp';
import { POWER_HEROES, RICH_MUL, RIVAL_RANGE, RIVAL_RANGE_WIDE } from '../../game/online/war';
import type { RivalRow } from '../../net/records/world';
import { tipped } from '../../windows/kit/kit';
import { refusalText } from '../../windows/kit/refusals';
import { protoOn } from '../../windows/proto';
import { setCard } from '../mapkit/mapwindow';
import { cityCard, weakNote } from './citycard';
import { firstLand, hexCard, sitePlain } from './land';
import { nestListHtml } from './nests';
import { armyRows, armySection, calledBy, rallyLine, scoutsTo, strikes } from './parties';
import { bossCard, bossList, caravanCard, finCard, hillCard, nestCard, ownBattles } from './points';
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
    return `<div class="bad">${t('world.noCities')}</div><div class="acts"><button class="btn" data-w="retry">${t('world.retry')}</button></div>`;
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
  const { sel } = map;
  if (sel) {
    const parties = armySection(map, ({ to }) => to === sel.id) + scoutsTo(map, sel.id);
    const battles = sel.id === map.mine?.id ? ownBattles(map) : '';
    return cityCard(map, sel, parties + battles + calledBy(map, sel.id) + rallyLine(map, { to: sel.id }));
  }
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
  // No form stands here: he may have pressed "Join" before the rally's goal was on this map.
  map.compose = null;
  return `<div class="muted">${t('world.card.pick')}</div>${armySection(map)}${ownBattles(map)}${rivalsHtml(map)}${bossList(map)}${nestListHtml(map.data?.nests ?? [], map.mine)}`;
}

// Choosing a site

function placeCard(map: WorldMapWindow): string {
  const { cand, suggested, data, busy, errMsg } = map;
  const taken = [...(data?.cities ?? []), ...HILLS];
  const hex = cand && hexAt(cand.x, cand.y);
  const problem = hex && siteCheck(hex.q, hex.r, taken);
  const wrong = problem && t(`world.place.err.${problem}`);
  let site = '';
  if (cand) {
    const region = regionList()[regionAt(cand.x, cand.y)]?.name ?? '';
    const verdict = problem ? `<span class="bad">${wrong}</span>` : `<span class="good">${t('world.place.ok')}</span>`;
    const land = problem ? '' : sitePlain(map, cand.x, cand.y) + firstLand(map, cand.x, cand.y);
    site = `<div class="wcand">📍 <b>${region}</b> · ${verdict}</div>${land}`;
  }
  // His city stood elsewhere before.
  const again = map.opts.war?.home.site ? `<div class="desc">${t('world.place.again')}</div>` : '';
  // Once he has tapped a good place he knows how.
  const how = cand && !suggested && !wrong ? '' : `<div class="desc">${t('world.place.desc')}</div>`;
  const text = `${errMsg && `<div class="bad">${esc(errMsg)}</div>`}${again}${site}${how}`;
  return `<div class="wtext">${text}</div>
    <div class="acts wplace"><button class="btn" data-w="random"${tipped('', busy || !data)}>${t('world.place.random')}</button><button class="btn gold" data-w="here"${cand && suggested ? ` data-v="${cand.x}:${cand.y}" data-sure` : ''}${tipped('', wrong || busy || !cand)}>${t('world.place.here')}</button></div>`;
}

// Rivals

function shieldChip(end: number, sleep: boolean, now: number): string {
  if (end <= now) return '';
  const title = t(sleep ? 'war.map.sleep' : 'war.map.shield');
  return `<span class="chip" title="${title}">${sleep ? '💤 ' : ''}🛡️ ${durationText(end - now)}</span>`;
}

function rivalRow(row: RivalRow, pw: number, now: number, struck: boolean, face?: string): string {
  const { id, name, tag, online, d, hall, k, win, shield = 0, sleep, no, rev, rich, last } = row;
  const weak = weakNote(row);
  const power = `<span title="${esc(t('war.riv.kT', { n: fmtNum(pw), heroes: POWER_HEROES }))}">💪\u00a0${t('war.riv.k', { n: Math.round(k * 100) })}</span>`;
  const wealth = `<span class="goldc" title="${esc(t('war.riv.richT', { h: LOOT_INCOME_MINUTES / 60, n: Math.round((RICH_MUL - 1) * 100) }))}">${t('war.riv.rich')}</span>`;
  const parts = [
    `📏\u00a0${t('world.card.km', { n: d })}`,
    `🏰\u00a0${hall}`,
    power,
    no ? `<span title="${esc(refusalText('war', no))}">${t('war.riv.no')}</span>` : '',
    struck || no || shield > now ? '' : t('war.riv.best', { word: t(`war.riv.win.${win}`) }),
    rev ? `<span class="goldc">${t('war.riv.rev')}</span>` : '',
    weak,
    rich ? wealth : '',
    last ? t('war.riv.last', { ago: agoText(now - last) }) : '',
  ].filter(Boolean);
  const sign = struck ? '⚔️' : shield > now ? '🛡️' : no ? '⏳' : (['🔴', '🟡', '🟢'][win] ?? '');
  const head = `${tag ? `<small class="muted">[${esc(tag)}]</small> ` : ''}<b>${esc(name)}</b>${online ? ' <small class="good">●</small>' : ''}`;
  return `<div class="wrep wriv" role="button" tabindex="0" data-w="rival" data-v="${id}"><span class="wico">${lordPicture(face, sign, online ? '' : 'away')}</span><div>${head} ${shieldChip(shield, Boolean(sleep), now)}<small class="muted">${parts.join(' · ')}</small></div></div>`;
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
    const rows = rivals.rows.map((row) =>
      rivalRow(row, rivals.pw, map.now(), strikes(map, row.id), map.cityOf(row.id)?.face),
    );
    body = `<div class="wreps">${rows.join('')}</div>`;
  }
  const [lo, hi] = (rivals?.wide ? RIVAL_RANGE_WIDE : RIVAL_RANGE).map((end) => Math.round(end * 100)) as [
    number,
    number,
  ];
  const range = t(rivals?.wide ? 'war.riv.wide' : 'war.riv.desc', { lo, hi });
  return `<div class="wsec wrivs"><b title="${esc(t('war.riv.winT'))}">${t('war.riv.title')}</b><div class="wnote muted">${range}</div>${body}</div>`;
}
