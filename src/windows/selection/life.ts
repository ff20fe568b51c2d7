import { esc } from '../../core/esc';
import { nextZone } from '../../core/formulas/cityrules';
import { drillMul, TITAN_STEP, xpLevelFactor } from '../../core/formulas/formulas';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { buildingLevel, isRealm } from '../../core/state/city';
import { CLASS_BY_ID, TRAITS } from '../../core/tables/classes';
import { GOODS } from '../../core/tables/goods';
import {
  drillPrice,
  restFee,
  reviveFee,
  STAT_POINT_BONUS,
  statPointCap,
  statTrainPrice,
  trainingPrice,
} from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import { agoText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { partyName } from '../../game/heroes/partyinfo';
import { DRILL_ACADEMY, drillApplies, trainingCap } from '../../game/town/shopping';
import { cxHead, fmtDecimal, statChip, statChips } from '../kit/kit';
import { heroHomeRow, heroWeddingRows } from './families';
import { heroMechRow } from './mech';
import { heroMineRow } from './mine';
import { pair, pairs } from './parts';
import { warpParts } from './warp';

/** The long part of a hero's sheet: his training, his deeds and his story. */

const next = (n: number): string => ` <small class="muted">${t('ui.hero.nextCost', { n: fmtNum(n) })}</small>`;

/** Below that share of its experience a ground is too easy for a hero. */
const EASY = 0.95;
const learning = ({ level }: Hero, { minL, maxL }: Zone): number => xpLevelFactor(level, (minL + maxL) / 2);

/** A hunt that has grown too easy for him, and the ground to explore when none that is open suits him. */
function zoneHint(city: City, hero: Hero): string {
  const zones = cityZones(city);
  const zone = zones[hero.zone];
  if (!zone || hero.state !== 'hunting') return '';
  const k = learning(hero, zone);
  if (zone.wild || k >= EASY) return '';
  const suited = zones.some((one, i) => city.zones[i]?.unlocked && (one.wild || learning(hero, one) >= EASY));
  const next = suited ? undefined : zones[nextZone(city)];
  const beyond = next ? t('ui.hero.zoneNext', { zone: next.name }) : '';
  const easy = t('ui.hero.zoneEasy', { zone: zone.name, k: fmtDecimal(k) });
  return `<div class="${k < 0.5 ? 'bad' : 'muted'}">${easy}${beyond}</div>`;
}

function titanRow({ titan = 0 }: Hero): string {
  if (titan <= 0) return '';
  return pair(t('ui.hero.titan'), t('ui.hero.titanVal', { n: titan, pct: Math.round(titan * TITAN_STEP * 100) }));
}

const HALLS = [
  { kind: 'gym', field: 'fs', icon: '💪', label: 'ui.hero.gymStr' },
  { kind: 'track', field: 'fe', icon: '🏃', label: 'ui.hero.gymEnd' },
] as const;

/** Strength and endurance, trained in the New Realm. */
function gymRows(city: City, hero: Hero): string {
  if (!isRealm(city)) return '';
  const rows = HALLS.map(({ kind, field, icon, label }) => {
    const level = buildingLevel(city, kind);
    const points = hero[field] ?? 0;
    if (level === 0 && points === 0) return '';
    const cap = statPointCap(level);
    const price = points < cap ? ` · 💰${fmtNum(statTrainPrice(points) * city.priceMul)}` : '';
    const bonus = `+${fmtPct(Math.round(STAT_POINT_BONUS * points * 100))}`;
    return pair(t(label), `${icon} ${points} / ${cap} <small class="muted">${bonus}${price}</small>`);
  });
  return rows.join('');
}

function partyRow({ parties }: City, { party: id }: Hero): string {
  const party = parties?.find((one) => one.id === id);
  return party ? pair(t('party.ui.hero'), `🚩 ${esc(partyName(party))}`) : '';
}

const TRAINING_TOP = 99;

function schooling(city: City, hero: Hero): string {
  const { training, drill = 0, goods = {}, id } = hero;
  const price = training < TRAINING_TOP ? next(trainingPrice(training) * city.priceMul) : '';
  const rows = [titanRow(hero), pair(t('ui.hero.training'), `📚 ${training} / ${trainingCap(city)}${price}`)];
  if (drill > 0 || drillApplies(city, hero)) {
    const value = `🎯 ${drill} ×${fmtDecimal(drillMul(hero))}${next(drillPrice(drill) * city.priceMul)}`;
    rows.push(pair(t('ui.hero.drill'), value, { title: t('ui.hero.drillTitle', { n: DRILL_ACADEMY }) }));
  }
  rows.push(gymRows(city, hero));
  const stall = city.bazaar?.stalls.indexOf(id) ?? -1;
  if (stall >= 0) {
    rows.push(pair(t('bazaar.hero.stall'), `🏪 ${t('bazaar.hero.stallNo', { n: stall + 1 })}`));
  }
  rows.push(
    partyRow(city, hero),
    heroWeddingRows(city, hero),
    heroHomeRow(city, hero),
    heroMechRow(city, hero),
    heroMineRow(hero),
  );
  const finds = GOODS.filter((good) => (goods[good.id] ?? 0) > 0).map((good) => `${good.icon}${goods[good.id]}`);
  if (finds.length > 0) {
    rows.push(pair(t('ui.hero.goods'), finds.join(' '), { title: t('ui.hero.goodsTitle') }));
  }
  return pairs(rows.join(''));
}

function deeds({ priceMul }: City, hero: Hero): string {
  const { level, kills, bossKills, deaths, arenaWins, earned, taxPaid, spent } = hero;
  const fees = `${fmtNum(restFee(level) * priceMul)} / ${fmtNum(reviveFee(level) * priceMul)}`;
  return statChips(
    statChip('💀', t('ui.manage.kills'), fmtNum(kills)),
    statChip('👑', t('ui.hero.bossWins'), bossKills),
    statChip('☠️', t('ui.hero.deaths'), deaths, deaths > 0 ? 'bad' : ''),
    statChip('🏟️', t('ui.hero.arenaWins'), arenaWins),
    statChip('📈', t('ui.hero.earned'), fmtNum(earned), 'good'),
    statChip('🏛️', t('ui.hero.taxPaid'), fmtNum(taxPaid), 'goldc'),
    statChip('🛒', t('ui.hero.spent'), fmtNum(spent), 'goldc'),
    statChip('🛏️', t('ui.hero.fees'), fees),
  );
}

/** What he has told again and again stands once, at the last time, with how often it was. */
function story({ time }: City, hero: Hero): string {
  if (hero.story.length === 0) return '';
  const told = new Map<string, number>();
  const all = hero.story.map(({ t: at, s, m, p }) => ({ at, text: spoken(s ?? m), p }));
  for (const { text } of all) told.set(text, (told.get(text) ?? 0) + 1);
  const lines = all.reverse().map(({ at, text, p }) => {
    const times = told.get(text) ?? 0;
    if (!told.delete(text)) return '';
    const pinned = p ? ` class="stpin" title="${t('ui.hero.storyPin')}"` : '';
    const often = times > 1 ? ` <b>×${times}</b>` : '';
    return `<p${pinned}><span class="t">${agoText((time - at) * 1000)}</span>${esc(text)}${often}</p>`;
  });
  return `${cxHead(t('ui.hero.story'))}<div class="log">${lines.join('')}</div>`;
}

export function lifeStory(city: City, hero: Hero): string {
  const about = `<p class="muted">${CLASS_BY_ID[hero.cls]?.desc ?? ''}<br>${TRAITS[hero.trait].desc}</p>`;
  return [
    zoneHint(city, hero),
    schooling(city, hero),
    warpParts(city, hero).info,
    deeds(city, hero),
    story(city, hero),
    about,
  ].join('');
}
