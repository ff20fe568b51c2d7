import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { HOUR_S } from '../../core/spans';
import { isRealm, plotOfKind } from '../../core/state/city';
import {
  ANTIQUES,
  depthsFindMul,
  depthsMouthCount,
  inDepths,
  KIT_DIG_MUL,
  KIT_FIND_BONUS,
  KIT_ICONS,
  KIT_PRICE_MINUTES,
  MINE_BONUS_STEPS,
  maxVeins,
  RIG_GUILD_LEVEL,
} from '../../core/tables/depths';
import {
  ORBIT_STRIKE_BOSS_SHARE,
  ORBIT_STRIKE_CD,
  ORBIT_STRIKE_SHARE,
  SPACE_TECH_ICONS,
  SPACE_TECH_LEVEL,
  SPACE_TECHS,
  SPACETECH_ORE_COST,
  SPACETECH_ORE_REFUND,
  spaceTechDesc,
  spaceTechName,
} from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City, MineRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { orbitError } from '../../game/defence/orbit';
import { antiqueName, kitCap, kitName, mineBonusIndex, rigLevel, rigName } from '../../game/hunt/depths';
import { goodCount } from '../../game/town/goods';
import { fmtDecimal, statChip } from '../kit/kit';
import type { Ui } from '../ui';
import { button, choiceRow, muted, pair, sinceText, wide } from './parts';

/** The Miners' Guild, and the Space Technology Center that is built from what its heroes bring up. */

/** Whoever has fallen down there lies there until he rises. */
const diggers = ({ heroes }: City): number =>
  heroes.filter(({ x, z, state }) => state !== 'gone' && state !== 'dead' && inDepths(x, z)).length;
const deepButton = (): string => button('deepView', '', `⛏️ ${t('maden.view.go')}`, { cls: 'sm' });

/** The one thing that the lord decides about digging. */
function bonusRows({ s, watching }: Ui): string {
  const steps = MINE_BONUS_STEPS.map((share, i) => {
    return [i, i === 0 ? t('maden.ui.primOff') : fmtPct(Math.round(100 * share))] as const;
  });
  const paid = `<span class="goldc">${fmtNum(s.mine?.prim ?? 0)}</span>`;
  const choice =
    watching === null
      ? choiceRow('minePrim', t('maden.ui.prim'), mineBonusIndex(s), steps, t('maden.ui.primTitle'))
      : '';
  return choice + pair(t('maden.ui.primPaid'), paid);
}

function rigText(city: City, level: number): string {
  if (!isRealm(city)) return muted(t('maden.ui.rigOld'));
  const rig = rigLevel(city);
  if (rig > 0) return `⚙️ ${rigName(rig)}`;
  return muted(t('maden.ui.rigNone', { n: RIG_GUILD_LEVEL.find((need) => need > level) ?? RIG_GUILD_LEVEL[0] }));
}

function lastAntique({ time }: City, last: MineRecord['last']): string {
  const found = ANTIQUES.find(({ id }) => id === last?.a);
  if (!last || !found) return '—';
  return `${found.icon} ${esc(antiqueName(found.id))} · ${esc(last.n)} ${muted(sinceText('maden.ui', time - last.t))}`;
}

function statsRows(city: City, level: number): string {
  const { mine } = city;
  const cap = kitCap(city);
  const owners = city.heroes.filter((hero) => hero.state !== 'gone' && (hero.mine?.kit ?? 0) > 0).length;
  const sold = t('maden.ui.soldVal', { kits: mine?.kits ?? 0, rigs: mine?.rigs ?? 0 });
  const trips = { n: fmtNum(mine?.trips ?? 0), veins: fmtNum(mine?.n ?? 0), amb: fmtNum(mine?.amb ?? 0) };
  return [
    pair(t('maden.ui.kitCap'), `${KIT_ICONS[cap] ?? ''} ${kitName(cap)}`),
    pair(t('maden.ui.rigCap'), rigText(city, level)),
    pair(t('maden.ui.find'), `×${fmtDecimal(depthsFindMul(level))}`),
    pair(t('maden.ui.trips'), t('maden.ui.tripsVal', trips)),
    pair(t('maden.ui.owners'), `${owners}`),
    pair(t('maden.ui.sold'), sold),
    wide(`${t('maden.ui.mat')}: ${t('maden.ui.matVal', { o: mine?.orik ?? 0, e: mine?.eter ?? 0 })}`),
    pair(t('maden.ui.last'), lastAntique(city, mine?.last)),
  ].join('');
}

/** What the guild sells, and what each kit is worth. */
function kitRows(city: City): string {
  const cap = kitCap(city);
  const rows = KIT_ICONS.slice(1).map((icon, i) => {
    const kit = i + 1;
    const facts = {
      icon,
      name: kitName(kit),
      dig: fmtDecimal(KIT_DIG_MUL[kit] ?? 1),
      find: Math.round(100 * (KIT_FIND_BONUS[kit] ?? 0)),
      min: KIT_PRICE_MINUTES[kit],
    };
    return `<span class="${kit > cap ? 'muted' : ''}">${t('maden.ui.kitRow', facts)}</span>`;
  });
  return wide(`<b>${t('maden.ui.kits')}</b><br>${rows.join('<br>')}`);
}

export function miningRows(ui: Ui, level: number): { c: string; r: string; a: string } {
  const { s: city } = ui;
  const { mine } = city;
  const now = diggers(city);
  const found = mine?.ant ?? 0;
  const figures = [
    statChip('🕳️', t('maden.ui.mouths'), depthsMouthCount(level)),
    statChip('🪨', t('maden.ui.veins'), `${mine?.veins.length ?? 0} / ${maxVeins(level)}`),
    statChip('⛏️', t('maden.ui.diggers'), now, now > 0 ? 'good' : ''),
    statChip('💰', t('maden.ui.gold'), fmtNum(mine?.gold ?? 0), 'goldc'),
    statChip('🏺', t('maden.ui.ant'), found, found > 0 ? 'goldc' : ''),
  ];
  const hint = wide(t('maden.ui.hint'), 'muted sdx');
  return { c: figures.join(''), r: bonusRows(ui) + statsRows(city, level) + kitRows(city) + hint, a: deepButton() };
}

/** The guild's place in the management window. */
export function mineSection(ui: Ui) {
  const { s: city } = ui;
  const plot = plotOfKind(city, 'mining');
  const level = city.plots[plot]?.level ?? 0;
  if (level <= 0) return undefined;
  return {
    id: 'mining',
    tab: `⛏️ ${t('maden.bld.name')}`,
    sub: t('maden.ui.short', { n: diggers(city), v: city.mine?.veins.length ?? 0 }),
    go: button('focusPlot', plot, t('maden.ui.goto'), { cls: 'sm' }) + deepButton(),
    body: `<div class="kv">${bonusRows(ui)}${statsRows(city, level)}</div>`,
  };
}

/** What he digs with, and what the Depths have given him. */
export function heroMineRow({ mine }: Hero): string {
  const { kit = 0, n = 0, veins = 0, gold = 0 } = mine ?? {};
  if (kit === 0) return '';
  const facts = {
    kit: `${KIT_ICONS[kit] ?? ''} ${kitName(kit)}`,
    n: fmtNum(n),
    veins: fmtNum(veins),
    gold: fmtNum(gold),
  };
  return pair(t('maden.ui.heroKit'), t('maden.ui.heroKitVal', facts));
}

function nextCost(city: City, level: number): string {
  const price = (['orik', 'eter'] as const).map((ore) => {
    const cost = SPACETECH_ORE_COST[ore][level + 1];
    const icon = ore === 'orik' ? '🟠' : '🔷';
    return cost && `<span class="${goodCount(city, ore) >= cost ? 'good' : 'bad'}">${fmtNum(cost)}</span> ${icon}`;
  });
  return price.every(Boolean)
    ? pair(t('maden.space.next', { n: level + 1 }), price.join(' + '))
    : pair('—', muted(t('maden.space.max')));
}

/** Calls the beam down, or tells when it is ready again. */
function orbitButton({ s, watching }: Ui): string {
  const wait = (s.cd.orbit ?? 0) - s.time;
  const words = {
    horde: Math.round(100 * ORBIT_STRIKE_SHARE),
    boss: Math.round(100 * ORBIT_STRIKE_BOSS_SHARE),
    h: ORBIT_STRIKE_CD / HOUR_S,
  };
  const block = orbitError(s);
  const label = wait > 0 ? t('uzay.orbit.btnCd', { time: fmtClock(wait) }) : t('uzay.orbit.btn');
  const title = block ?? t('uzay.orbit.btnTitle', words);
  const strike = button('orbit', '', label, { cls: 'gold', title, dis: watching !== null || block !== undefined });
  // The button itself counts the time down.
  return block && wait <= 0 ? `${strike} <small class="muted">${block}</small>` : strike;
}

export function spaceTechRows(ui: Ui, level: number): { c: string; r: string; a: string } {
  const { s: city } = ui;
  const o = goodCount(city, 'orik');
  const e = goodCount(city, 'eter');
  const techs = SPACE_TECHS.map((id) => {
    const need = SPACE_TECH_LEVEL[id];
    const state =
      level >= need ? `<span class="good">${t('uzay.panel.on')}</span>` : muted(t('uzay.panel.lock', { n: need }));
    return wide(`${SPACE_TECH_ICONS[id]} <b>${spaceTechName(id)}</b> · ${state}<br>${muted(spaceTechDesc(id))}`);
  });
  return {
    c:
      statChip('🟠', t('data.good.orik.name'), fmtNum(o), o > 0 ? 'goldc' : '') +
      statChip('🔷', t('data.good.eter.name'), fmtNum(e), e > 0 ? 'goldc' : ''),
    r:
      wide(`<b>🚀 ${t('uzay.panel.title')}</b>`) +
      techs.join('') +
      wide(`${t('maden.space.stock')}: ${t('maden.ui.matVal', { o, e })}`) +
      nextCost(city, level) +
      wide(t('maden.space.hint', { pct: percent(SPACETECH_ORE_REFUND) }), 'muted sdx'),
    a: level >= SPACE_TECH_LEVEL.orbit ? orbitButton(ui) : '',
  };
}
