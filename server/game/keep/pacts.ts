/*
 * Keeps the week's agreements between alliances as entries in the war's `pacts`. An entry starts
 * as an open offer, comes into force when `ok` is set, and stays behind with `off` set once it is
 * broken. The acts look for a reason to refuse first and return it as a key. They touch the war
 * only inside `desk.change`, and undefined means that the act was done.
 */
import { MINUTE_MS } from '../../../src/core/spans';
import { CITIES_LEAST } from '../../../src/core/tables/keep';
import { allowed } from '../attempts';
import { staffFault } from './acts';
import { citiesOf, type KeepActs, type KeepDesk, type KeepLord, type KeepRefusal } from './desk';
import { calledIn, type Pact, type Siege, type War } from './war';

/** Alliances agree not to attack each other in the week's war for the keeps. */

/** Each is told in the other alliance's channel. */
const PACT_OFFERS = { most: 5, within: MINUTE_MS } as const;

const isOther = ({ members }: KeepDesk, ally: number, me: KeepLord): boolean =>
  ally !== me.ally && members.alliance(ally) !== null;

const isFought = ({ state }: War): boolean => state === 'war' || state === 'settle';

/** Each has one a week, even one that was broken. */
const hasPact = ({ pacts }: War, ally: number): boolean =>
  pacts.some(({ ok, off, from, to }) => (ok || off) && (from === ally || to === ally));

const pactBetween = ({ pacts }: War, a: number, b: number): Pact | undefined =>
  pacts.find(({ off, from, to }) => !off && ((from === a && to === b) || (from === b && to === a)));

/** Why an alliance can make no pact with another now. */
function pactFault(desk: KeepDesk, me: KeepLord, other: number): KeepRefusal | undefined {
  const war = desk.war();
  if (!isOther(desk, other, me)) return 'bad';
  const fault = staffFault(me);
  if (fault) return fault;
  if (isFought(war)) return 'pactWar';
  // An open offer does not count here, so an alliance may have several at once until one of them
  // is accepted.
  return hasPact(war, me.ally) || hasPact(war, other) ? 'pactHas' : undefined;
}

/** Both hear of it, each by the name of the other. */
function tellBoth(
  { members }: KeepDesk,
  siege: Siege,
  keys: readonly [string, string],
  me: number,
  other: number,
): void {
  const called = (ally: number): Record<string, string> => {
    const { tag = '', name = '' } = members.alliance(ally) ?? {};
    return { tag, ally: name };
  };
  siege.say(me, keys[0], called(other));
  siege.say(other, keys[1], called(me));
}

export const pactActs = (desk: KeepDesk): Pick<KeepActs, 'pact' | 'pactOk' | 'pactNo'> => ({
  pact(me, { ally: to }) {
    const fault = pactFault(desk, me, to);
    if (fault) return fault;
    if (pactBetween(desk.war(), me.ally, to)) return 'pactSent';
    if (citiesOf(desk, to) < CITIES_LEAST) return 'few';
    // The limit is kept by alliance, so its lords share it, and it is asked last so that an offer
    // refused above does not reach it.
    if (!allowed(`pacts ${me.ally}`, PACT_OFFERS)) return 'cd';
    desk.change((siege) => {
      siege.war.pacts.push({ from: me.ally, to, ok: false });
      tellBoth(desk, siege, ['keep.sys.pactSent', 'keep.sys.pactOffer'], me.ally, to);
    });
    return undefined;
  },

  pactOk(me, { ally: from }) {
    const fault = pactFault(desk, me, from);
    if (fault) return fault;
    const offer = pactBetween(desk.war(), me.ally, from);
    // The pair is found in either direction, so this keeps an alliance from accepting its own
    // offer. Without an offer it refuses as well.
    if (offer?.to !== me.ally) return 'bad';
    desk.change((siege) => {
      const both = [me.ally, from];
      offer.ok = true;
      const others = siege.war.pacts.filter(
        (one) => one !== offer && [one.from, one.to].some((id) => both.includes(id)),
      );
      for (const one of others) {
        // The third alliance hears which of the two is taken: when 1 and 2 agree, an offer from 3
        // to 2 and one from 2 to 3 both give `other` 3 and `taken` 2.
        const [other, taken] = both.includes(one.from) ? [one.to, one.from] : [one.from, one.to];
        const { tag, name } = calledIn(siege.war, taken);
        siege.say(other, 'keep.sys.pactGone', { tag, ally: name });
      }
      siege.war.pacts = siege.war.pacts.filter((one) => !others.includes(one));
      tellBoth(desk, siege, ['keep.sys.pactOn', 'keep.sys.pactOn'], me.ally, from);
    });
    return undefined;
  },

  pactNo(me, { ally }) {
    const pact = isOther(desk, ally, me) ? pactBetween(desk.war(), me.ally, ally) : undefined;
    if (!pact) return 'bad';
    const fault = staffFault(me);
    if (fault) return fault;
    // Once the war is on, only an alliance's own offer that is still unanswered can be withdrawn.
    if (isFought(desk.war()) && (pact.ok || pact.from !== me.ally)) return 'pactWar';
    desk.change((siege) => {
      // An open offer leaves no trace, so neither side has used up its pact of the week.
      if (!pact.ok) {
        siege.war.pacts = siege.war.pacts.filter((one) => one !== pact);
        return;
      }
      // The broken pact stays in the list for `hasPact`, which bars both sides from another, while
      // `pactBetween` passes over it.
      Object.assign(pact, { ok: false, off: true });
      tellBoth(desk, siege, ['keep.sys.pactOff', 'keep.sys.pactOff'], me.ally, ally);
    });
    return undefined;
  },
});
