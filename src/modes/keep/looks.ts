import { mechScale } from '../../art/models/mech/rig';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { KeepState } from '../../net/records/keep';

/** What the crowds of a keep are made of: one look for each figure, before anybody has a place. */

export interface Look {
  /** Body and cap; a cap of -1 is none. */
  readonly c: number;
  readonly h: number;
  readonly s: number;
  readonly k?: string;
  /** Squad. */
  readonly q?: number;
  /** Mark of the mech it rides. */
  readonly mk?: number;
}

export const TOKEN_COLORS = { mine: 0xffc93c, garrison: 0x8d9098, warden: 0xb0814a, guards: 0x6e86c4, foe: 0xc0504d };
const WARDEN_SCALE = 1.35;

const DEFENDERS = 24;
const COUNTED = 16;
const COUNTED_WARDENS = 4;
const SQUAD = 8;

const GAP = 2.1;
const QUEUE_GAP = 7.5;
const RIDER_GAP = 2.45;

/** A mech's mark from outside input, 0 for none. */
export const markLevel = (value: unknown): number =>
  typeof value === 'number' && value >= 1 ? Math.min(5, Math.round(value)) : 0;

export const plain = (n: number, c: number, q?: number): Look[] =>
  Array.from({ length: Math.max(0, n) }, () => ({ c, h: -1, s: 1, ...(q !== undefined && { q }) }));

const warden = (): Look => ({ c: TOKEN_COLORS.warden, h: -1, s: WARDEN_SCALE });
const isWarden = ({ s }: Look): boolean => s > 1;

/** Whether it fights on the ground, not from a wall. */
export const onGround = (look: Look): boolean =>
  isWarden(look) || look.k === undefined || (CLASS_BY_ID[look.k]?.attack ?? 'melee') === 'melee';

const hero = (c: number, k: string): Look => ({ c, h: CLASS_BY_ID[k]?.color ?? -1, s: 1, k });

export function garrisonLooks({ d, n = 0, wn = 0 }: KeepState['zones'][number], owner: number): Look[] {
  if (!d) {
    const wardens = Array.from({ length: Math.min(COUNTED_WARDENS, wn) }, warden);
    return [...plain(Math.min(COUNTED, n), TOKEN_COLORS.garrison), ...wardens];
  }
  const looks = d.slice(0, DEFENDERS).map(([cls, , , , isOne]) => (isOne ? warden() : hero(owner, cls)));
  return [...looks.filter((look) => !onGround(look)), ...looks.filter(onGround)];
}

export function squadLooks({ id, h, n }: KeepState['squads'][number], c: number): Look[] {
  if (!h) return plain(Math.min(SQUAD, n), c, id);
  const standing = h.filter(([, hp]) => hp > 0).slice(0, SQUAD);
  return standing.map(([cls, , , mark]) => {
    const mk = markLevel(mark);
    return { ...hero(c, cls), q: id, ...(mk > 0 && { mk }) };
  });
}

// Room

const largest = (looks: readonly Look[]): number => looks.reduce((most, { mk = 0 }) => Math.max(most, mk), 0);
export const rides = (looks: readonly Look[]): boolean => largest(looks) > 0;

/** From one figure to the next: riders need more room. */
export function gapOf(looks: readonly Look[]): number {
  const mark = largest(looks);
  return mark ? RIDER_GAP * mechScale(mark) + 0.35 : GAP;
}

/** From one squad in line to the next. */
export function queueGap(looks: readonly Look[]): number {
  const mark = largest(looks);
  return mark ? Math.max(QUEUE_GAP, 2 * gapOf(looks) + RIDER_GAP * mechScale(mark)) : QUEUE_GAP;
}
