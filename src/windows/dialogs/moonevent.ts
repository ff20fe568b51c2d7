import { MOON_HIT, MOON_HP } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { DAY_MS } from '../../core/spans';
import { MONSTERS } from '../../core/tables/monsters';
import {
  lordsMoonRecord,
  MOON_CHESTS,
  MOON_COSMETICS,
  MOON_CREATURES,
  MOON_LOOT,
  MOON_LORD,
  MOON_SEAL_CHANCE,
  moonCosmeticName,
  moonScore,
  moonUp,
  moonWindow,
  moonZone,
  SURE_SEALS,
} from '../../core/tables/moon';
import { RELIC_BY_ID, relicLevel } from '../../core/tables/relics';
import { cityZones } from '../../core/tables/zones';
import { fmtLeft, fmtWhen } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { button } from '../selection/parts';
import { type EventEntry, goButton, teaser } from './evententry';

/** The Crimson Moon among the events: when it shines, and what it brings. */

/** How much a factor adds. */
const factorPct = (factor: number): number => percent(factor - 1);
const strength = { hp: factorPct(MOON_HP), hit: factorPct(MOON_HIT), loot: factorPct(MOON_LOOT) } as const;
/** Percent of loot gold that each seal is worth. */
const SEAL_LOOT = percent(RELIC_BY_ID['moonseal']?.step ?? 0);

function sealText(city: City): string {
  const seal = RELIC_BY_ID['moonseal'];
  return `${seal?.icon ?? ''} ${seal?.name ?? ''} ×${relicLevel(city, 'moonseal')}`;
}

const rankButton = (): string => button('moonRank', '', `🏆 ${t('evz.rank.btn')}`, { cls: 'sm' });

/** How the city stands in the moon's ranking, and the way there. */
function rankLine(city: City, now: number): string {
  const [a, b, c] = MOON_CHESTS;
  const mine = t('evz.rank.mine', { n: fmtNum(moonScore(city, now)) });
  return `<div class="acts keep">${rankButton()}<span>${mine} · ${t('evz.rank.prize', { a, b, c })}</span></div>`;
}

export function moonEntry(city: City, now: number): EventEntry | undefined {
  const { open, to, nextFrom } = moonWindow(now);
  const index = moonZone(city);
  const open0 = index >= 0;
  // Before the first hunting ground of its own, a city is promised the one that comes next.
  const zone = cityZones(city)[open0 ? index : 1];
  if (!zone) return undefined;
  const { name, minL: min, maxL: max } = zone;
  const here = moonUp(city);
  let status = t('evz.ev.closed', { when: fmtWhen(nextFrom), left: fmtLeft(nextFrom - now) });
  if (!open0) status = teaser('rira.ev.moon', t('evz.ev.locked', { zone: name }), { zone: name });
  else if (open) status = here ? t('evz.ev.open', { left: fmtLeft(to - now), to: fmtWhen(to) }) : t('evz.ev.opening');
  const { boss } = lordsMoonRecord(city);
  const days = Math.round((nextFrom - to) / DAY_MS);
  const entry: EventEntry = {
    id: 'moon',
    icon: '🌕',
    name: `${t('evz.name')} · ${name}`,
    group: open0 ? (here || open ? 'on' : 'cal') : 'far',
    status,
    about: [
      t('evz.ev.desc', { zone: name, min, max, days }),
      t('evz.ev.reward', { ...strength, pct: SEAL_LOOT }),
      t('evz.ev.mine', { boss, seal: sealText(city) }),
    ],
  };
  if (!open0) return entry;
  return { ...entry, control: here ? goButton('evz') : rankButton() };
}

/** What comes down on the red lightning, and how far the lord has come with it; who visits him has a rank of his own. */
export function moonPanelHtml(city: City, now: number, own = true): string {
  const { to } = moonWindow(now);
  const up = moonUp(city);
  const { boss, kills, cos } = lordsMoonRecord(city);
  const next = MOON_COSMETICS.find(({ id }) => !cos.includes(id));
  const nameOf = (type: string) => MONSTERS[type]?.name ?? '';
  const progress = `${sealText(city)} · ${t('evz.panel.progress', { boss, kills })}`;
  const looks = MOON_COSMETICS.map(({ id }) => {
    const got = cos.includes(id);
    return `<span class="chip${got ? '' : ' muted'}">${got ? '✓' : '🔒'} ${moonCosmeticName(id)}</span>`;
  });
  const lines = [
    up && `<b>${t('evz.panel.head', { left: fmtLeft(to - now) })}</b>`,
    up && t('evz.panel.buff', strength),
    t('evz.panel.spawn', { mons: MOON_CREATURES.map(nameOf).join(', '), boss: nameOf(MOON_LORD) }),
    // Whoever has them all gets no more.
    relicLevel(city, 'moonseal') < (RELIC_BY_ID['moonseal']?.max ?? 0) &&
      t('evz.panel.loot', { pct: SEAL_LOOT, sure: SURE_SEALS, chance: percent(MOON_SEAL_CHANCE) }),
    next ? `${progress} · ${t('evz.panel.nextCos', { n: next.boss })}` : progress,
  ];
  return `<div class="desc evzbox">${lines.filter(Boolean).join('<br>')}<div class="cxdcs">${looks.join('')}</div></div>${own ? rankLine(city, now) : ''}`;
}
