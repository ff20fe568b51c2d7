import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import {
  BOSS_MATS,
  isForged,
  MAT_SUBSTITUTE,
  MATERIAL_BY_ID,
  MATERIALS,
  type Material,
} from '../../core/tables/materials';
import { MONSTERS } from '../../core/tables/monsters';
import { MECH_MARK_MATS } from '../../core/tables/tuning';
import { REALM_ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { markName } from '../../game/heroes/mechstate';
import { DARK_NESTS, nestName } from '../../game/online/season';
import type { Ui } from '../ui';
import { muted } from './parts';

/** What a material of the New Realm's bosses is good for, and where it comes from. */

function zoneSources({ zones }: City, { boss }: Material): string[] {
  return REALM_ZONES.flatMap((zone, i) => {
    if (zone.boss !== boss) return [];
    const words = {
      zone: `${zone.icon} ${esc(zone.name)}`,
      boss: esc(zone.bossName || MONSTERS[boss]?.name),
      ...BOSS_MATS,
    };
    const shut = zones[i]?.unlocked || zone.shared ? '' : ` ${muted(t('mech.mat.shut'))}`;
    return `⚔️ ${t(zone.shared ? 'mech.mat.zoneShared' : 'mech.mat.zone', words)}${shut}`;
  });
}

/** What lies in the store; a touch tells more about a material. */
export function materialChips({ s, windows }: Ui, title: (material: Material) => string): string {
  const { mechMat } = windows.side;
  const chips = MATERIALS.map((material) => {
    const { id, icon, name } = material;
    const n = s.mats?.[id] ?? 0;
    const state = (id === mechMat ? ' on' : '') + (n > 0 ? '' : ' none');
    return `<button class="cxdc mat${state}" data-act="mechMat" data-v="${id}" title="${title(material)}">${icon} <em>${name}</em> <b>${n}</b></button>`;
  });
  return chips.join('');
}

/** All that gives the material, with how much of it. */
function givers<G extends { mats: Readonly<Record<string, number>> }>(
  list: readonly G[],
  id: string,
  name: (giver: G, index: number) => string,
): string {
  return list.flatMap((giver, i) => (giver.mats[id] ? `${name(giver, i)} ×${giver.mats[id]}` : [])).join(', ');
}

function mechMatSources(city: City, material: Material): string[] {
  const { id } = material;
  const bosses = givers(MAP_BOSSES, id, ({ icon, name }) => `${icon} ${esc(name)}`);
  const nests = givers(DARK_NESTS, id, (_, i) => nestName(i + 1));
  return [
    ...zoneSources(city, material),
    bosses && `🌍 ${t('mech.mat.wb', { list: bosses })}`,
    nests && `🕳️ ${t('mech.mat.nest', { list: nests })}`,
    `🏴 ${t('mech.mat.assault')}`,
    `🛡️ ${t('mech.mat.raid')}`,
    `🧿 ${t('mech.mat.tz')}`,
  ].filter(Boolean);
}

function uses({ id }: Material): string {
  const marks = MECH_MARK_MATS.flatMap((mats, i) => (mats[id] ? `${markName(i)} ×${mats[id]}` : []));
  const { mat, pay, n } = MAT_SUBSTITUTE;
  const swap =
    id === mat || id === pay ? { to: MATERIAL_BY_ID[mat]?.icon, from: MATERIAL_BY_ID[pay]?.icon, n } : undefined;
  return [
    t('mech.mat.what'),
    isForged(id) ? t('mech.mat.forge') : '',
    marks.length > 0 ? t('mech.mat.need', { list: marks.join(' · ') }) : '',
    swap ? t('mech.mat.sub', swap) : '',
  ]
    .filter(Boolean)
    .join(' ');
}

/** The card of the chosen material; it closes by the same button. */
export function mechMatCard({ s, windows }: Ui): string {
  const material = MATERIAL_BY_ID[windows.side.mechMat];
  if (!material) return '';
  const { id, name, icon, color } = material;
  const have = t('mech.mat.have', { n: s.mats?.[id] ?? 0 });
  const close = `<button class="btn sm" data-act="mechMat" data-v="${id}" title="${t('ui.common.close')}">✖️</button>`;
  const sources = mechMatSources(s, material).map((line) => `<li>${line}</li>`);
  return `<div class="matcard" style="--q:${color}"><div class="cxh"><b>${icon} ${esc(name)}</b><small>${have}</small>${close}</div><p class="muted">${uses(material)}</p><b>${t('mech.mat.from')}</b><ul>${sources.join('')}</ul></div>`;
}
