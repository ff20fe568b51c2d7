import { MINUTE_MS } from '../../../src/core/spans';
import { SQUAD_HEROES } from '../../../src/core/tables/keep';
import type { Stay } from '../../../src/game/keep/keeps';
import { complain } from '../faults';
import { busyHeroes, isSore, type KeepDesk, type KeepLord, marchTime, SQUADS_LORD, sendSquad, soldierOf } from './desk';
import { calledIn, friends, note, type Plans, type War } from './war';

/** What happens without its lord: planned attacks set off, and the guards take up their arms. */

type Joined = Plans['joined'][number];

export interface Planned {
  tick(now: number): void;
  /** Guards fight as strong as they are when the war begins. */
  refresh(): void;
}

export function openPlanned(desk: KeepDesk): Planned {
  const { play, members } = desk;
  const leaving = new Set<number>();

  function lordOf(account: number): KeepLord | null {
    const me = members.of(account);
    const card = play.towns.card(account);
    return me && card?.realm ? { ...me, card } : null;
  }

  /** Nothing for a plan that is off, and for one whose keep can't be attacked any more. */
  function planOf(war: War, ally: number, { keep }: Joined) {
    const { owner } = war.keeps[keep];
    return friends(war, owner, ally) ? null : war.plans[ally]?.atk[keep];
  }

  async function leave(me: KeepLord, joined: Joined): Promise<void> {
    const found = await play.look(me.id, {
      about: 'champions',
      ids: joined.heroes.length ? joined.heroes : null,
      now: Date.now(),
    });
    desk.change((siege) => {
      const { war, now } = siege;
      const plan = planOf(war, me.ally, joined);
      const entry = war.plans[me.ally]?.joined.find((one) => one.lord === me.id);
      if (!plan || entry?.keep !== joined.keep || entry.gone) return;
      entry.gone = true;
      const busy = busyHeroes(desk, me.id);
      const home = (found?.free ?? []).map((f) => soldierOf(war, me.id, f));
      const free = home.filter(({ id }) => !busy.has(id) && !isSore(war, me.id, id, now));
      const { keep } = joined;
      const squads = war.squads.filter((one) => one.lord === me.id && !one.deep).length;
      const stay = (why: Stay): void => void play.order(me.id, 1, '_keepStay', { keep, why });
      if (squads >= SQUADS_LORD) return stay('squads');
      if (!free.length) return stay(home.some(({ id }) => busy.has(id)) ? 'busy' : 'hurt');
      sendSquad(siege, me, free.slice(0, SQUAD_HEROES), { keep, gate: plan.gate, tac: plan.tac, focus: plan.focus });
      const all = war.plans[me.ally]?.joined.filter((one) => one.keep === keep) ?? [];
      if (all.filter(({ gone }) => gone).length === 1) {
        note(siege, 'plan', { tag: calledIn(war, me.ally).tag, kp: keep, n: all.length });
      }
    });
  }

  async function renew(lord: number): Promise<void> {
    const ids = desk
      .war()
      .posts.filter((one) => one.lord === lord)
      .flatMap(({ heroes }) => heroes.map(({ id }) => id));
    const found = await play.look(lord, { about: 'champions', ids, now: Date.now() });
    // Whoever is out or has died meanwhile fights as he was when he was sent.
    desk.change(({ war }) => {
      const fighting = new Set(war.waves.flatMap(({ refs }) => refs.flat().map(([band]) => band)));
      for (const post of war.posts.filter((one) => one.lord === lord && !fighting.has(one.id))) {
        for (const hero of post.heroes) {
          const f = found?.free.find(({ heroId }) => heroId === hero.id);
          if (f) Object.assign(hero, { f, hp: Math.max(1, Math.round((f.hp * hero.hp) / hero.f.hp)) });
        }
      }
    });
  }

  return {
    tick(now) {
      const war = desk.war();
      if (war.state !== 'muster' && war.state !== 'war') return;
      for (const [ally, { atk, joined }] of Object.entries(war.plans)) {
        for (const one of joined.filter(({ gone, lord }) => !gone && !leaving.has(lord))) {
          const plan = atk[one.keep];
          const me = lordOf(one.lord);
          if (!plan || me?.ally !== Number(ally)) continue;
          if (now < Math.max(war.muster, war.from + plan.at * MINUTE_MS - marchTime(me, one.keep))) continue;
          leaving.add(me.id);
          leave(me, one)
            .catch((error) => complain(`The squad of ${me.id}`, error))
            .finally(() => leaving.delete(me.id));
        }
      }
    },
    refresh() {
      const lords = new Set(desk.war().posts.map(({ lord }) => lord));
      for (const lord of lords) renew(lord).catch((error) => complain(`The guards of ${lord}`, error));
    },
  };
}
