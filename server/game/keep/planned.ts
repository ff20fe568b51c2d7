import { MINUTE_MS } from '../../../src/core/spans';
import { type KeepId, SQUAD_HEROES, SQUADS_LORD } from '../../../src/core/tables/keep';
import type { Stay } from '../../../src/game/keep/keeps';
import { complain } from '../faults';
import { attackFault, busyHeroes, isSore, type KeepDesk, type KeepLord, marchTime, sendSquad, soldierOf } from './desk';
import { type Band, calledIn, inBattle, note, type Plans, type Siege, type War } from './war';

/** What happens without its lord: planned attacks set off, and the guards take up their arms. */

/** A lord who plays is stored all the time, and each look reads his whole city. */
const LOOK_MS = MINUTE_MS;

type Joined = Plans['joined'][number];

const bandsOf = ({ posts, squads }: War, account: number): Band[] =>
  [...posts, ...squads].filter(({ lord }) => lord === account);

export interface Planned {
  tick(now: number): void;
  /** Whom a lord has named for a planned attack, and when they set off. */
  awaited(account: number): { readonly at: number; readonly heroes: readonly number[] }[];
  /** Guards fight as strong as they are when the war begins. */
  refresh(): void;
}

function lordOf({ play, members }: KeepDesk, account: number): KeepLord | null {
  const me = members.of(account);
  const card = play.towns.card(account);
  return me && card?.realm ? { ...me, card } : null;
}

/** The first squad of an alliance's plan is news for everybody who watches. */
function noteFirst(siege: Siege, { ally }: KeepLord, keep: KeepId): void {
  const { war } = siege;
  const all = war.plans[ally]?.joined.filter((one) => one.keep === keep) ?? [];
  if (all.filter(({ gone }) => gone).length === 1)
    note(siege, 'plan', { tag: calledIn(war, ally).tag, kp: keep, n: all.length });
}

/** Those who are at home set off, or their lord hears why they stay. */
async function leave(desk: KeepDesk, me: KeepLord, joined: Joined): Promise<void> {
  const { play } = desk;
  const { heroes, keep } = joined;
  const ids = heroes.length ? heroes : null;
  const found = await play.look(me.id, { about: 'champions', ids, now: Date.now(), planned: true });
  // He has left the game meanwhile.
  if (!found) return;
  desk.change((siege) => {
    const { war, now } = siege;
    const plan = war.plans[me.ally]?.atk[keep];
    const entry = war.plans[me.ally]?.joined.find((one) => one.lord === me.id);
    if (!plan || entry?.keep !== keep || entry.gone) return;
    entry.gone = true;
    const busy = busyHeroes(desk, me.id);
    const home = found.free.map((f) => soldierOf(war, me.id, f));
    const free = home.filter(({ id }) => !busy.has(id) && !isSore(war, me.id, id, now));
    const squads = war.squads.filter((one) => one.lord === me.id && !one.deep).length;
    const stay = (why: Stay): void => void play.order(me.id, 1, '_keepStay', { keep, why });
    const fault = attackFault(desk, me, keep);
    if (fault === 'own' || fault === 'pact' || fault === 'few' || fault === 'sworn') return stay(fault);
    if (squads >= SQUADS_LORD) return stay('squads');
    if (!free.length) return stay(home.some(({ id }) => busy.has(id)) ? 'busy' : 'hurt');
    const squad = free.slice(0, SQUAD_HEROES);
    sendSquad(siege, me, squad, { keep, gate: plan.gate, tac: plan.tac, focus: plan.focus });
    if (squad.length < Math.min(heroes.length, SQUAD_HEROES)) stay('part');
    noteFirst(siege, me, keep);
  });
}

/** Whoever has left his city fights for its lord no more. `arm`: the guards are as strong from now on as they are at home. */
async function renew(desk: KeepDesk, account: number, arm: boolean): Promise<void> {
  const ids = bandsOf(desk.war(), account).flatMap(({ heroes }) => heroes.map(({ id }) => id));
  const found = await desk.play.look(account, { about: 'champions', ids, now: Date.now() });
  const there = found && new Set(found.known.map(([id]) => id));
  if (!arm && ids.every((id) => !there || there.has(id))) return;
  desk.change(({ war }) => {
    const busy = inBattle(war);
    for (const band of bandsOf(war, account).filter(({ id }) => !busy.has(id))) {
      // Those who were sent since we asked are there.
      if (there) band.heroes = band.heroes.filter(({ id }) => there.has(id) || !ids.includes(id));
      if (!arm || !war.posts.includes(band)) continue;
      // Whoever is out or has died meanwhile fights as he was when he was sent.
      for (const hero of band.heroes) {
        const f = found?.free.find(({ heroId }) => heroId === hero.id);
        if (f) Object.assign(hero, { f, hp: Math.max(1, Math.round((f.hp * hero.hp) / hero.f.hp)) });
      }
    }
    war.posts = war.posts.filter(({ heroes }) => heroes.length > 0);
    war.squads = war.squads.filter(({ heroes }) => heroes.length > 0);
  });
}

/** When those set off whom a lord has given to his alliance's plan; never, if there is none. */
function leavesAt(war: War, me: KeepLord, keep: KeepId): number {
  const plan = war.plans[me.ally]?.atk[keep];
  return plan ? Math.max(war.muster, war.from + plan.at * MINUTE_MS - marchTime(me, keep)) : Number.POSITIVE_INFINITY;
}

/** `leaving`: lords whose squads are being called together. */
function sendDue(desk: KeepDesk, leaving: Set<number>, now: number): void {
  const war = desk.war();
  if (war.state !== 'muster' && war.state !== 'war') return;
  for (const [ally, { joined }] of Object.entries(war.plans)) {
    for (const one of joined.filter(({ gone, lord }) => !gone && !leaving.has(lord))) {
      const me = lordOf(desk, one.lord);
      if (me?.ally !== Number(ally) || now < leavesAt(war, me, one.keep)) continue;
      leaving.add(me.id);
      leave(desk, me, one)
        .catch((error) => complain(`The squad of ${me.id}`, error))
        .finally(() => leaving.delete(me.id));
    }
  }
}

export function openPlanned(desk: KeepDesk): Planned {
  const leaving = new Set<number>();
  const look = (account: number, arm: boolean): void =>
    void renew(desk, account, arm).catch((error) => complain(`The heroes of ${account}`, error));
  /** When the heroes of a lord were looked for last. */
  const looked = new Map<number, number>();
  // Whoever was sold or has moved away leaves his place to another hero, long before the war and in it.
  desk.play.towns.onKept.push(({ now: { id } }) => {
    const now = Date.now();
    if (!bandsOf(desk.war(), id).length || Math.abs(now - (looked.get(id) ?? 0)) < LOOK_MS) return;
    looked.set(id, now);
    look(id, false);
  });
  return {
    tick: (now) => sendDue(desk, leaving, now),
    awaited(account) {
      const me = lordOf(desk, account);
      const joined = me && desk.war().plans[me.ally]?.joined.find(({ lord, gone }) => lord === account && !gone);
      const at = joined ? leavesAt(desk.war(), me, joined.keep) : Number.POSITIVE_INFINITY;
      return joined && at > Date.now() && Number.isFinite(at) ? [{ at, heroes: joined.heroes }] : [];
    },
    refresh() {
      const lords = new Set(desk.war().posts.map(({ lord }) => lord));
      for (const account of lords) look(account, true);
    },
  };
}
