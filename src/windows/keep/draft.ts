import { heroPower } from '../../core/formulas/heropower';
import { t } from '../../core/i18n';
import { presentHero } from '../../core/state/hero';
import {
  DELVE,
  isKeepFocus,
  type KeepFocus,
  type KeepId,
  keepZoneCount,
  SQUAD_HEROES,
  ZONE_GUARDS,
} from '../../core/tables/keep';
import type { Hero } from '../../core/types/hero';
import type { PvpTactic } from '../../game/online/pvp';
import type { KeepOverview } from '../../net/records/keep';
import { parseKeepZone, zoneIcon } from './keeplabels';
import type { KeepWarPanel } from './panel';
import { gateOf, guardsAt } from './pieces';

/** The one order that the lord is writing, and the heroes that he may put on it. */

type DraftMode = 'go' | 'guard' | 'plan' | 'join' | 'order' | 'def' | 'sq' | 'boss' | 'stamp' | 'delve';

export interface SheetTarget {
  readonly mode: DraftMode;
  readonly keep: KeepId;
  readonly gate: number;
  readonly zone: number;
}

export interface KeepDraft extends SheetTarget {
  readonly tac: PvpTactic;
  readonly focus: KeepFocus;
  readonly ids: readonly number[];
  /** Minute of the war at which a planned attack arrives. */
  readonly at: number;
  /** The squad that gets the order. */
  readonly id: number;
}

interface Stance {
  readonly tac: PvpTactic;
  readonly focus: string;
}
const stanceOf = (order: Stance | null | undefined, focus: KeepFocus = 'weak', tac: PvpTactic = 'charge') => ({
  tac: order?.tac ?? tac,
  focus: isKeepFocus(order?.focus) ? order.focus : focus,
});

const blank = (mode: DraftMode, keep: KeepId): KeepDraft => ({
  mode,
  keep,
  gate: 0,
  zone: 0,
  ids: [],
  at: 0,
  id: 0,
  ...stanceOf(null),
});

// Opening

type Opened = KeepDraft | null;

/** Pressed again, the same button closes what it has opened. */
function toggled(war: KeepWarPanel, draft: KeepDraft, same: (open: KeepDraft) => boolean = () => true): Opened {
  const { draft: open, realm } = war;
  if (open?.mode === draft.mode && open.keep === draft.keep && same(open)) return null;
  // Whoever has left the city since he was sent takes no place, and nobody could take him back.
  return { ...draft, ids: draft.ids.filter((id) => realm && presentHero(realm, id)) };
}

function atGate(info: KeepOverview, mode: DraftMode, keep: KeepId, z: number | null): KeepDraft {
  const plan = info.atk[keep];
  const gate = z === null ? (plan?.gate ?? 0) : (gateOf(keep, z) ?? 0);
  return { ...blank(mode, keep), ...stanceOf(plan), gate };
}

function planning(mode: 'plan' | 'join' | 'order') {
  return (war: KeepWarPanel, info: KeepOverview, value: string): Opened => {
    const { keep, z } = parseKeepZone(value);
    const ids = mode === 'join' && info.join?.keep === keep ? info.join.heroes : [];
    const draft = { ...atGate(info, mode, keep, z), at: info.atk[keep]?.at ?? 0, ids };
    return toggled(war, draft, () => z === null);
  };
}

function plain(mode: 'boss' | 'stamp' | 'delve') {
  return (war: KeepWarPanel, _: KeepOverview, value: string): Opened => {
    const keep = value === '1' ? 1 : 0;
    const passage = mode === 'delve' ? { zone: keepZoneCount(keep) } : stanceOf(null, 'strong');
    return toggled(war, { ...blank(mode, keep), ...passage });
  };
}

/** Reads "keep and zone" from a two-digit number. */
export const splitCode = (code: number): { keep: KeepId; z: number } => ({
  keep: Math.floor(code / 10) === 1 ? 1 : 0,
  z: code % 10,
});

type Open = (war: KeepWarPanel, info: KeepOverview, value: string) => Opened;

/** By the actions of the buttons. */
export const OPENINGS: Readonly<Record<string, Open>> = {
  kgo(war, info, value) {
    const { keep, z } = parseKeepZone(value);
    const draft = atGate(info, 'go', keep, z);
    return toggled(war, draft, ({ gate }) => gate === draft.gate);
  },
  kgd(war, info, value) {
    const { keep, z } = parseKeepZone(value);
    const zone = z ?? info.guards.find((row) => row.keep === keep)?.zone ?? 0;
    const draft = { ...blank('guard', keep), zone, ids: guardsAt(info, keep, zone) };
    return toggled(war, draft, (open) => open.zone === zone);
  },
  kplan: planning('plan'),
  kjoin: planning('join'),
  korder: planning('order'),
  kdef(_, info, value) {
    const { keep, z } = splitCode(Number(value));
    return { ...blank('def', keep), zone: z, ...stanceOf(info.def[keep]?.[z], 'hold', 'wall') };
  },
  ksq(war, info, value) {
    const squad = info.squads.find(({ id }) => id === Number(value));
    if (!squad) return war.draft;
    const { id, keep, zone } = squad;
    return { ...blank('sq', keep), id, zone, ...stanceOf(squad) };
  },
  kboss: plain('boss'),
  kstamp: plain('stamp'),
  kdelve: plain('delve'),
};

// Heroes

export interface Candidate {
  readonly hero: Hero;
  /** Why he can't be picked: an icon and its reason. */
  readonly why?: readonly [icon: string, reason: string] | undefined;
  /** Another zone of this keep that he guards. */
  readonly from?: number | undefined;
}

/** In war only those change their post who have just taken the keep, and once. */
const mayTurn = ({ guards, state }: KeepOverview, keep: KeepId, id: number): boolean =>
  state === 'idle' || guards.some((row) => row.keep === keep && row.free?.includes(id));

/** Zones of the draft's keep that its heroes may come from. */
const otherPosts = ({ guards }: KeepOverview, { keep, zone }: KeepDraft) =>
  guards.filter((row) => row.keep === keep && row.zone !== zone);

function reason(war: KeepWarPanel, info: KeepOverview, draft: KeepDraft, hero: Hero, from?: number) {
  const { mode, keep } = draft;
  if (mode === 'join') return undefined;
  if (mode === 'stamp') return hero.hk ? (['🔏', t('keep.ui.whySeal')] as const) : undefined;
  const marches = mode === 'go' || mode === 'guard' || mode === 'delve' || mode === 'boss';
  const posts = info.guards.filter((row) => mode === 'go' || row.keep !== keep);
  const below = info.delve ? [info.delve] : [];
  const busy = [...info.squads, ...posts, ...below].some(({ heroes }) => heroes.includes(hero.id));
  if (marches && busy) return ['🏰', t('keep.ui.whyBusy')] as const;
  if (from !== undefined && !mayTurn(info, keep, hero.id))
    return [zoneIcon(keep, from), t('keep.map.whyZone')] as const;
  if (marches && info.fallen.includes(hero.id)) return ['💀', t('keep.ui.whyFallen')] as const;
  // Whoever was hired for the mine or marches to another city is as good as gone, though he still walks to the gate.
  if (hero.state === 'away' || hero.dig || hero.raid !== undefined) return ['🚶', t('keep.ui.whyAway')] as const;
  if (Math.max(hero.hurt ?? 0, hero.lock ?? 0) > war.now()) return ['🩹', t('keep.ui.whyHurt')] as const;
  return undefined;
}

/** All who live there: first those who can go, the highest level of each group before the others. */
export function candidates(war: KeepWarPanel, info: KeepOverview, draft: KeepDraft): Candidate[] {
  const posts = draft.mode === 'guard' ? otherPosts(info, draft) : [];
  return (war.realm?.heroes ?? [])
    .filter(({ state }) => state !== 'gone')
    .map((hero): Candidate => {
      const from = posts.find(({ heroes }) => heroes.includes(hero.id))?.zone;
      return { hero, from, why: reason(war, info, draft, hero, from) };
    })
    .sort((a, b) => Number(Boolean(a.why)) - Number(Boolean(b.why)) || b.hero.level - a.hero.level);
}

/** Places at a post that the others of his alliance leave him. */
export function placesAt(info: KeepOverview, { keep, zone }: KeepDraft): number {
  const own = guardsAt(info, keep, zone).length;
  const others = (info.keeps[keep]?.our?.[zone] ?? own) - own;
  return Math.max(own, (zone === keepZoneCount(keep) ? DELVE.cap : ZONE_GUARDS) - others);
}

/** How many heroes the order takes. All posts of a lord in one keep share one limit. */
export function pickLimit(info: KeepOverview, draft: KeepDraft): number {
  if (draft.mode === 'delve') return DELVE.n;
  if (draft.mode === 'stamp') return 1;
  if (draft.mode !== 'guard') return SQUAD_HEROES;
  const { keep, ids } = draft;
  const posted = (rows: KeepOverview['guards']): readonly number[] => rows.flatMap(({ heroes }) => heroes);
  const elsewhere = posted(otherPosts(info, draft)).filter((id) => !ids.includes(id)).length;
  // Those who have taken the keep may be more than that.
  const there = posted(info.guards.filter((row) => row.keep === keep)).filter((id) => ids.includes(id)).length;
  return Math.min(placesAt(info, draft), Math.max(there, SQUAD_HEROES - elsewhere));
}

/** Guards whom the war holds at their post. */
export const lockedGuards = (info: KeepOverview, { mode, keep, zone }: KeepDraft): readonly number[] =>
  mode === 'guard' && info.state !== 'idle' ? guardsAt(info, keep, zone) : [];

export function pickHero(info: KeepOverview, draft: KeepDraft, id: number): KeepDraft {
  const { mode, ids } = draft;
  if (mode === 'stamp') return { ...draft, ids: ids.includes(id) ? [] : [id] };
  if (ids.includes(id)) {
    return lockedGuards(info, draft).includes(id) ? draft : { ...draft, ids: ids.filter((one) => one !== id) };
  }
  const { keep } = draft;
  const moves =
    mode === 'guard' &&
    ids.length < placesAt(info, draft) &&
    mayTurn(info, keep, id) &&
    otherPosts(info, draft).some((row) => row.heroes.includes(id));
  return moves || ids.length < pickLimit(info, draft) ? { ...draft, ids: [...ids, id] } : draft;
}

export function pickStrongest(war: KeepWarPanel, info: KeepOverview, draft: KeepDraft): KeepDraft {
  const { realm } = war;
  if (!realm) return draft;
  const locked = lockedGuards(info, draft);
  const fresh = { ...draft, ids: locked };
  const free = candidates(war, info, draft)
    .filter(({ hero, why, from }) => !why && from === undefined && !locked.includes(hero.id))
    .map(({ hero }) => ({ id: hero.id, power: heroPower(realm, hero) }))
    .sort((a, b) => b.power - a.power);
  const room = Math.max(0, pickLimit(info, fresh) - locked.length);
  return { ...draft, ids: [...locked, ...free.slice(0, room).map(({ id }) => id)] };
}

export function turnToZone(info: KeepOverview, draft: KeepDraft, zone: number): KeepDraft {
  const turned = { ...draft, zone };
  if (draft.mode !== 'guard') return turned;
  const posted = guardsAt(info, draft.keep, zone);
  if (posted.length > 0) return { ...turned, ids: posted };
  const elsewhere = info.state === 'idle' ? [] : otherPosts(info, turned).flatMap(({ heroes }) => heroes);
  const ids = draft.ids.filter((id) => !elsewhere.includes(id));
  return { ...turned, ids: ids.slice(0, placesAt(info, turned)) };
}
