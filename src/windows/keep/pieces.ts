import { esc } from '../../core/esc';
import { fmtNum, NUM_LOCALE, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  CITIES_LEAST,
  isKeepFocus,
  KEEP_PASS_ICON,
  KEEP_ZONES,
  type KeepId,
  keepZoneCount,
  SQUAD_HEROES,
  SQUADS_LORD,
} from '../../core/tables/keep';
import { clockText, durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { PvpTactic } from '../../game/online/pvp';
import { valeFlag } from '../../net/flags';
import type { Health, KeepEvent, KeepOverview, KeepRecord, KeepSquad, KeepZone } from '../../net/records/keep';
import type { ButtonOptions } from '../kit/kit';
import { pvpTacticLabel } from '../kit/labels';
import { pvpButton } from '../pvp/pieces';
import { focusLabel, keepEventKey, keepEventText, parseKeepZone, zoneIcon } from './keeplabels';
import type { KeepWarPanel } from './panel';

/** What all parts of the keep panel are made of. */

export const button = (
  { pvp }: KeepWarPanel,
  action: string,
  value: string | number,
  label: string,
  o: ButtonOptions = {},
): string => pvpButton(pvp, action, value, label, o);
export const buttons = (...all: string[]): string =>
  all.some(Boolean) ? `<div class="acts">${all.join('')}</div>` : '';

type BarKind = '' | 'gate' | 'stone';
export const bar = (value: number, max: number, kind: BarKind = ''): string =>
  `<div class="bar kp-bar${kind && ` ${kind}`}"><i style="width:${max > 0 ? clamp((100 * value) / max, 0, 100).toFixed(1) : 0}%"></i></div>`;
export const healthText = ([hp, max]: Health): string => `<small>${fmtNum(hp)} / ${fmtNum(max)}</small>`;

export const heroIcons = (realm: City | null, ids: readonly number[], unknown = ''): string =>
  ids
    .map((id) => {
      const hero = realm?.heroes.find((one) => one.id === id);
      return hero ? (CLASS_BY_ID[hero.cls]?.icon ?? unknown) : unknown;
    })
    .join('');

/** What is left until a moment of the server's time. */
export const left = (until: number, now: number) => durationText(Math.max(0, until - now));
/** A share as a percentage without its sign, with one decimal at most. */
export const percentOf = (share: number): string =>
  (100 * share).toLocaleString(NUM_LOCALE, { maximumFractionDigits: 1 });
export const tagText = (tag: string | undefined): string => (tag ? `[${esc(tag)}]` : '—');

// Who may do what

export const isOurs = ({ ally }: KeepOverview, { owner }: Pick<KeepRecord, 'owner'>): boolean =>
  ally !== undefined && owner?.id === ally.id;
/** An alliance with too few cities can't attack, nor plan it. */
export const tooFew = ({ can, cities }: KeepOverview) => (can ? '' : t('keep.ui.few', { n: CITIES_LEAST, c: cities }));
/** Two alliances with a pact leave each other's keep alone. */
export const swornTo = ({ pacts }: KeepOverview, { owner }: Pick<KeepRecord, 'owner'>): boolean =>
  owner !== null && pacts.some(({ ok, ally }) => ok && ally.id === owner.id);
/** Why his alliance can't attack this keep, nor plan it. */
export const attackBlock = (info: KeepOverview, keep: Pick<KeepRecord, 'owner'>) =>
  swornTo(info, keep) ? t('keep.err.pact') : tooFew(info);
export const isStaff = ({ role }: KeepOverview): boolean => role === 'leader' || role === 'officer';
/** Squads march. */
export const isWarOn = ({ state }: KeepOverview): boolean => state === 'muster' || state === 'war';
/** Those who have taken a keep guard it at once: they may fill all posts of their lord, and be posted elsewhere once. */
export function mayGuard({ guards, state }: KeepOverview, keep: KeepId): boolean {
  const posts = guards.filter((post) => post.keep === keep);
  const own = posts.reduce((sum, { heroes }) => sum + heroes.length, 0);
  return state === 'idle' || own < SQUAD_HEROES || posts.some(({ free }) => free?.length);
}

/** All squads that a lord may have are out. */
export const areAllOut = ({ squads }: KeepOverview): boolean =>
  squads.filter(({ deep }) => !deep).length >= SQUADS_LORD;

export function attackButton(war: KeepWarPanel, info: KeepOverview, at: string | number, label: string): string {
  const out = areAllOut(info);
  const keep = info.keeps[parseKeepZone(String(at)).keep];
  const dis = out || (keep && attackBlock(info, keep));
  return button(war, 'kgo', at, `⚔️ ${out ? t('keep.ui.allOut') : label}`, { cls: dis ? '' : 'gold', dis });
}

export function guardButton(war: KeepWarPanel, info: KeepOverview, at: string, label: string, cls = ''): string {
  const free = mayGuard(info, parseKeepZone(at).keep);
  return button(war, 'kgd', at, `🛡️ ${free ? label : t('keep.ui.guardFull')}`, { cls: free ? cls : '', dis: !free });
}

// The ground

export const gateOf = (keep: KeepId, zone: number): number | undefined => KEEP_ZONES[keep]?.[zone]?.gate;
/** The Hidden Passage is open to whoever can play in the Vale. */
export const passageOpen = valeFlag;
export const zonesOf = (keep: KeepId): number[] =>
  Array.from({ length: keepZoneCount(keep) + Number(passageOpen()) }, (_, zone) => zone);

/** The short name of a zone, for the map. */
export function shortName(keep: KeepId, zone: number) {
  const { kind = 'pass', gate } = KEEP_ZONES[keep]?.[zone] ?? {};
  return gate === undefined ? t(`keep.map.${kind}`) : t(`keep.dir.${gate}`);
}

interface ZoneLook {
  readonly icon: string;
  /** Attackers in line, or teams inside the passage. */
  readonly foes: number;
  /** There is fighting. */
  readonly hot: boolean;
  /** Its gate is broken. */
  readonly down: boolean;
  /** Defenders, as far as they are known. */
  readonly held: number | undefined;
  readonly record: KeepZone | undefined;
}

export function lookAt(info: KeepOverview, keep: KeepRecord, zone: number): ZoneLook {
  const record = keep.zones?.[zone];
  const { pass } = keep;
  const inside = zone === keepZoneCount(keep.id);
  const down = record?.gate !== undefined && record.gate[0] <= 0;
  const ours = isOurs(info, keep) ? (keep.our?.[zone] ?? 0) : undefined;
  return {
    icon: down ? '🧱' : inside ? KEEP_PASS_ICON : zoneIcon(keep.id, zone),
    foes: (inside ? pass?.in : record?.q) ?? 0,
    hot: inside ? Boolean(pass?.in) : record?.w !== undefined,
    down,
    held: inside ? (pass?.n ?? ours) : (record?.n ?? ours),
    record,
  };
}

export const isHot = (info: KeepOverview, keep: KeepRecord): boolean =>
  zonesOf(keep.id).some((zone) => lookAt(info, keep, zone).hot);

/** The lord's own guards in a zone. */
export const guardsAt = ({ guards }: KeepOverview, keep: KeepId, zone: number): readonly number[] =>
  guards.find((row) => row.keep === keep && row.zone === zone)?.heroes ?? [];

// Orders and squads

export const stanceText = (stance: { readonly tac: PvpTactic; readonly focus: string } | null | undefined): string =>
  stance ? `${pvpTacticLabel(stance.tac)} · ${isKeepFocus(stance.focus) ? focusLabel(stance.focus) : ''}` : '';

export function squadState({ st, at, n }: KeepSquad, now: number): string {
  const state = t(`keep.sq.${st}`, { left: left(at, now) });
  return `<small class="muted">${state} · ${t('keep.ui.alive', { n })}</small>`;
}

/** In line or in its camp, where it can fall upon others who wait there. */
export const canRaid = ({ state }: KeepOverview, { keep, zone, st }: KeepSquad): boolean =>
  state === 'war' && (st === 'camp' || st === 'q') && gateOf(keep, zone) !== undefined;

/** A line of the war's log. */
export function eventLine(event: KeepEvent): string {
  const { t: time, a = {} } = event;
  const args = Object.fromEntries(
    Object.entries(a).map(([name, value]) => [name, typeof value === 'string' ? esc(value) : value]),
  );
  keepEventText(args);
  if (typeof args['at'] === 'number') args['at'] = clockText(args['at']);
  return `<p><small class="muted">${clockText(time)}</small> ${t(keepEventKey(event), args)}</p>`;
}
