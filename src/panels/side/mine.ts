import { isRealm, plotOfKind } from '../../core/city';
import {
  ANTIQUES,
  depthsFindMul,
  depthsMouthCount,
  inDepths,
  KIT_ICONS,
  MINE_BONUS_STEPS,
  maxVeins,
  RIG_GUILD_LEVEL,
} from '../../core/depths';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import {
  SPACE_TECH_ICONS,
  SPACE_TECH_LEVEL,
  SPACE_TECHS,
  SPACETECH_ORE_COST,
  spaceTechDesc,
  spaceTechName,
} from '../../core/tuning';
import type { City, MineRecord } from '../../core/types/city';
import { goodCount } from '../../rules/goods';
import { orbitError } from '../../rules/orbit';
import { antiqueName, kitCap, kitName, mineBonusIndex, rigLevel, rigName } from '../../sim/depths';
import { fmtDecimal, statChip } from '../kit';
import { button, pair, sinceText, wide } from './parts';

/** The Miners' Guild, and the Space Technology Center that is built from what its heroes bring up. */

const diggers = ({ heroes }: City): number =>
  heroes.filter(({ x, z, state }) => state !== 'gone' && inDepths(x, z)).length;
const muted = (text: string): string => `<small class="muted">${text}</small>`;
const deepButton = (): string => button('deepView', '', `⛏️ ${t('maden.view.go')}`, { cls: 'sm' });

/** The one thing that the lord decides about digging. */
function bonusRows(city: City): string {
  const title = t('maden.ui.primTitle');
  const now = mineBonusIndex(city);
  const steps = MINE_BONUS_STEPS.map((share, i) =>
    button('minePrim', i, i === 0 ? t('maden.ui.primOff') : fmtPct(Math.round(100 * share)), {
      cls: i === now ? 'sm on' : 'sm',
      title,
    }),
  );
  const paid = `<span class="goldc">${fmtNum(city.mine?.prim ?? 0)}</span>`;
  return `${wide(`<b>${t('maden.ui.prim')}</b>`)}<div class="acts keep">${steps.join('')}</div>${pair(t('maden.ui.primPaid'), paid)}`;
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
    pair(t('maden.ui.owners'), `${owners} · ${sold}`),
    pair(t('maden.ui.mat'), t('maden.ui.matVal', { o: mine?.orik ?? 0, e: mine?.eter ?? 0 })),
    pair(t('maden.ui.last'), lastAntique(city, mine?.last)),
  ].join('');
}

export function miningRows(city: City, level: number): { c: string; r: string; a: string } {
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
  return { c: figures.join(''), r: bonusRows(city) + statsRows(city, level) + hint, a: deepButton() };
}

/** The guild's place in the management window. */
export function mineSection(city: City) {
  const plot = plotOfKind(city, 'mining');
  const level = city.plots[plot]?.level ?? 0;
  if (level <= 0) return undefined;
  return {
    id: 'mining',
    tab: `⛏️ ${t('maden.bld.name')}`,
    sub: t('maden.ui.short', { n: diggers(city), v: city.mine?.veins.length ?? 0 }),
    go: button('focusPlot', plot, t('maden.ui.goto'), { cls: 'sm' }) + deepButton(),
    body: `<div class="kv">${bonusRows(city)}${statsRows(city, level)}</div>`,
  };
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

export function spaceTechRows(city: City, level: number): { c: string; r: string; a: string } {
  const o = goodCount(city, 'orik');
  const e = goodCount(city, 'eter');
  const techs = SPACE_TECHS.map((id) => {
    const need = SPACE_TECH_LEVEL[id];
    const state =
      level >= need ? `<span class="good">${t('uzay.panel.on')}</span>` : muted(t('uzay.panel.lock', { n: need }));
    return pair(`${SPACE_TECH_ICONS[id]} ${spaceTechName(id)}`, state) + wide(muted(spaceTechDesc(id)));
  });
  const block = orbitError(city);
  const orbit = button('orbit', '', t('uzay.orbit.btn'), { title: block ?? undefined, dis: Boolean(block) });
  return {
    c:
      statChip('🟠', t('data.good.orik.name'), fmtNum(o), o > 0 ? 'goldc' : '') +
      statChip('🔷', t('data.good.eter.name'), fmtNum(e), e > 0 ? 'goldc' : ''),
    r:
      wide(`<b>🚀 ${t('uzay.panel.title')}</b>`) +
      techs.join('') +
      pair(t('maden.space.stock'), t('maden.ui.matVal', { o, e })) +
      nextCost(city, level) +
      wide(t('maden.space.hint'), 'muted sdx'),
    a: level >= SPACE_TECH_LEVEL.orbit ? orbit : '',
  };
}
