import { MINUTE_MS } from '../../../src/core/spans';
import { fieldPower } from '../../../src/game/battles/resolve';
import { signUpOpen } from '../../../src/game/online/entry';
import { FIELD_LEAST, FIELD_OWN, FIELD_SIDE } from '../../../src/game/online/pvp';
import { POWER_HEROES } from '../../../src/game/online/war';
import type { FieldEntry } from '../../../src/net/records/pvp';
import { complain } from '../faults';
import { shared } from '../shared';
import type { Neighbour } from '../towns';
import type { Absent, Troop } from './army';
import type { Battle } from './battles';
import type { PvpDesk } from './desk';
import { type FieldDesk, signedFor, tellAllies } from './fielddesk';
import { foresee } from './muster';

/** How battles between alliances stand before they begin: who would come, and how strong the others would be. */

/** Lords grow with each minute: only a change of so much is news for all of them, and a greater one of those who are far stronger. */
const STRENGTH_STEP = { near: 0.05, far: 0.5 } as const;
const FAR_STRONGER = 2;
function beside(foe: number, own: number): number {
  if (own <= 0) return 0;
  const step = foe < FAR_STRONGER * own ? STRENGTH_STEP.near : STRENGTH_STEP.far;
  return step * Math.max(1, Math.round(foe / own / step));
}

const MIGHT_MS = 2000;

/** How strong an alliance is beside one's own: the power of those lords whose heroes would fill its side. */
export function openMights({ members, play }: Pick<PvpDesk, 'members' | 'play'>) {
  const might = shared(MIGHT_MS, (ally: number): number => {
    const lords = members.list(ally).map(({ id }) => play.towns.card(id));
    const powerOf = ({ field, power }: Neighbour): number => field ?? (power * FIELD_OWN) / POWER_HEROES;
    const powers = lords.flatMap((card) => (card?.realm ? powerOf(card) : [])).sort((a, b) => b - a);
    return powers.slice(0, FIELD_SIDE / FIELD_OWN).reduce((sum, power) => sum + power, 0);
  });
  return (foe: number, own: number): number => beside(might(foe), might(own));
}

/** Heroes are wounded and heal: an outlook holds for so long, and for less in the last half hour. */
const HOLDS_MS = { far: 10 * MINUTE_MS, near: MINUTE_MS } as const;
const NEAR_MS = 30 * MINUTE_MS;

type Coming = Pick<NonNullable<FieldEntry['come']>, 'n' | 'k' | 'could' | 'called' | 'lords'> & {
  readonly absent: readonly Absent[];
};
interface Outlook {
  /** When it was last asked for. */
  readonly at: number;
  /** Who had signed up then. */
  readonly named: string;
  /** Nothing before the first answer. */
  readonly sides?: Readonly<Record<'a' | 'b', Coming & { readonly signed: number }>> | undefined;
}

/** Nothing is said of the odds where it would come to no battle. */
function comingOf({ f: ours, own, absent, called }: Troop, { f: foe }: Troop, fights: boolean): Coming {
  const k = fights && { k: beside(fieldPower(foe), fieldPower(ours)) };
  const lords = [...own.values()].map(({ n: name, i }) => [name, i.length] as const);
  return { n: ours.length, lords, absent, ...k, ...(called && { called }) };
}

/** Who is missed on one's own side, by lord and reason. */
function missedBy(absent: readonly Absent[], account: number): Pick<NonNullable<FieldEntry['come']>, 'out' | 'mine'> {
  const mine = absent.find((lord) => lord.account === account)?.out.length;
  const out = absent
    .filter((lord) => lord.account !== account)
    .flatMap(({ account: id, name: by, out: all }) =>
      [...new Set(all)].map((why) => ({ id, by, n: all.filter((one) => one === why).length, why })),
    );
  return { ...(out.length && { out }), ...(mine && { mine }) };
}

export interface Outlooks {
  /** Who would come for a side of it, and how strong the others would be, as one of its lords is told; nothing while that is looked up. */
  of(battle: number, mine: 'a' | 'b', signed: number, account?: number): FieldEntry['come'];
  /** How many would fight on either side; nothing while that is looked up. */
  fighters(battle: number): Readonly<Record<'a' | 'b', number>> | undefined;
  /** Looks anew at one of these battles if its outlook is too old, or others have signed up. */
  tick(open: readonly Battle[], now: number): void;
}

export function openOutlooks(desk: FieldDesk): Outlooks {
  const known = new Map<number, Outlook>();
  let busy = false;

  async function look(battle: Battle, named: string, signed: Readonly<Record<'a' | 'b', number>>): Promise<void> {
    const { id } = battle;
    const [a, b, could] = await foresee(desk, battle);
    const fights = ({ f }: Troop): boolean => f.length >= FIELD_LEAST && b.f.length > 0;
    const foe = could ?? a;
    const sides = {
      a: { ...comingOf(a, b, fights(a)), signed: signed.a },
      b: { ...comingOf(b, foe, fights(foe)), signed: signed.b, ...(could && { could: true as const }) },
    };
    const before = known.get(id)?.sides;
    known.set(id, { at: Date.now(), named, sides });
    if (JSON.stringify(before) !== JSON.stringify(sides)) tellAllies(desk, battle.a, battle.b);
  }

  /** Whether that battle has to be looked at. */
  function renew(battle: Battle, now: number): boolean {
    const { id, a, b, at } = battle;
    const rows = { a: signedFor(desk, id, a), b: b ? signedFor(desk, id, b) : [] };
    // When nobody can be named any more only those count who have been.
    const named = JSON.stringify([b, rows, signUpOpen(at, now)]);
    const last = known.get(id);
    if (last?.named === named && now - last.at < (at - now < NEAR_MS ? HOLDS_MS.near : HOLDS_MS.far)) return false;
    const count = (side: 'a' | 'b'): number => rows[side].reduce((sum, { heroes }) => sum + heroes.length, 0);
    busy = true;
    // One that fails has its next turn after the others.
    known.set(id, { at: now, named, sides: last?.sides });
    look(battle, named, { a: count('a'), b: count('b') })
      .catch((error) => complain('The outlook of a battle', error))
      .finally(() => {
        busy = false;
      });
    return true;
  }

  return {
    of(battle, mine, signed, account = 0) {
      const side = known.get(battle)?.sides?.[mine];
      if (side?.signed !== signed) return undefined;
      const { n, k, could, lords, called, absent } = side;
      return {
        n,
        ...(lords?.length && { lords }),
        ...(k && { k }),
        ...(k && could && { could }),
        ...(called && { called }),
        ...missedBy(absent, account),
      };
    },
    fighters(battle) {
      const sides = known.get(battle)?.sides;
      return sides && { a: sides.a.n, b: sides.b.n };
    },
    tick(open, now) {
      for (const id of known.keys()) if (!open.some((battle) => battle.id === id)) known.delete(id);
      if (busy) return;
      const askedAt = ({ id }: Battle): number => known.get(id)?.at ?? 0;
      const inTurn = [...open].sort((one, other) => askedAt(one) - askedAt(other));
      inTurn.some((battle) => battle.kind !== 'week' && battle.at > now && renew(battle, now));
    },
  };
}
