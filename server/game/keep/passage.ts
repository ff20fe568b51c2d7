/*
 * Takes a lord's own raid on a keep from its start to its effect on the war. `delve` checks the
 * lord, gathers his party and the guards, and records the run under one id both in the delves and
 * in `war.delves`. `delveEnd` and `delveHold` go to the delves, which were given `settle` to carry
 * an end into the war. Both sides fight as copies strengthened by their alliance's might, so
 * health in the war changes only in `settle`.
 */
import { DELVE, type KeepId, keepZoneCount } from '../../../src/core/tables/keep';
import type { GuardSetup, TitanHeroSpec } from '../../../src/game/vale/types';
import type { KeepVerdict } from '../../../src/net/records/keep';
import type { Database } from '../../database';
import { type Delve, type DelveEnd, type Delves, openDelves } from './delve';
import {
  attackFault,
  busyHeroes,
  callHeroes,
  type KeepActs,
  type KeepDesk,
  type KeepLord,
  type KeepRefusal,
} from './desk';
import {
  bringHome,
  buryFallen,
  calledIn,
  type Delving,
  hallOf,
  lordIn,
  mightOf,
  note,
  postsAt,
  type Ref,
  type Siege,
  tallyOf,
} from './war';

/** The Hidden Passage: four heroes whom their lord leads himself, past the guards and into the Stone Hall. */

export interface Passage {
  readonly acts: Pick<KeepActs, 'delve' | 'delveEnd' | 'delveHold'>;
  readonly delves: Delves;
}

/** Up to four who are posted there, as the passage knows them. */
async function posted(desk: KeepDesk, keep: KeepId): Promise<{ readonly guards: GuardSetup[]; readonly refs: Ref[] }> {
  const { play } = desk;
  const guards: GuardSetup[] = [];
  const refs: Ref[] = [];
  for (const post of postsAt(desk.war(), keep, keepZoneCount(keep))) {
    const specs = await play.look(post.lord, { about: 'delvers', ids: post.heroes.map(({ id }) => id) });
    for (const spec of specs ?? []) {
      const hero = post.heroes.find(({ id }) => id === spec.id);
      // Guards and refs are pushed in pairs, so the same index names the same hero in both.
      // `hurtGuards` relies on that order.
      if (!hero || guards.length >= DELVE.cap) continue;
      guards.push({ spec, u: true, hpf: hero.hp / hero.f.hp });
      refs.push([post.id, hero.id]);
    }
  }
  return { guards, refs };
}

/** His health and attack with what his alliance's chest gives him. */
const armed = (spec: TitanHeroSpec, might: number): TitanHeroSpec => ({
  ...spec,
  hp: Math.round(spec.hp * might),
  atk: spec.atk * might,
});

/**
 * What is left of each guard comes as a share of his full health. He never gains by it: one who
 * has meanwhile dropped to 200 of 1000 stays at 200 even if the run left him 0.5. A missing share
 * counts as 1, and a guard who is no longer at his post is passed over.
 */
function hurtGuards({ war }: Siege, { guards }: Delving, { guards: left }: DelveEnd): void {
  guards.forEach(([band, id], i) => {
    const hero = war.posts.find((post) => post.id === band)?.heroes.find((one) => one.id === id);
    if (hero) hero.hp = Math.min(hero.hp, Math.round((left[i] ?? 1) * hero.f.hp));
  });
}

/** Those who came through stand in the hall, and the stone bears their marks. Gives what it lost. */
function breakIn(siege: Siege, { lord, name, ally, keep, owner }: Delving, heroes: Delving['heroes']): number {
  const { war, now } = siege;
  const place = war.keeps[keep];
  const [hp, max] = place.stone;
  // A passage cannot break the stone by itself: a loss of 300 from a stone at 200 leaves 1 and
  // counts as 199. A stone already at 0 stays there.
  place.stone[0] = Math.max(Math.min(1, hp), hp - Math.round(DELVE.sab * max));
  const lost = hp - place.stone[0];
  tallyOf(war, ally, keep).stone += lost;
  const { tag } = calledIn(war, ally);
  const n = heroes.length;
  // A win may have no survivors. The stone is still damaged then, but no squad is made.
  if (n) {
    war.squads.push({
      id: ++war.count,
      lord,
      name,
      ally,
      keep,
      zone: hallOf(keep),
      gate: 0,
      heroes,
      tac: 'charge',
      focus: 'stone',
      st: 'q',
      t0: now,
      arr: now,
      rest: 0,
      deep: true,
    });
  }
  note(siege, 'delve', { tag, kp: keep, name, n });
  siege.say(ally, 'keep.sys.delveWin', { name, kp: keep, n });
  if (owner) siege.say(owner, 'keep.sys.delveIn', { kp: keep, tag });
  return lost;
}

function settle(desk: KeepDesk, delve: Delve, end: DelveEnd): Pick<KeepVerdict, 'sab' | 'late'> {
  return desk.change((siege) => {
    const { war, now } = siege;
    const entry = war.delves.find(({ id }) => id === delve.id);
    // Each run is settled once: a second end finds no entry and changes nothing.
    if (!entry) return { sab: 0 };
    const { lord, ally, keep, owner } = entry;
    war.delves = war.delves.filter((one) => one !== entry);
    lordIn(war, lord).delveAt = now + DELVE.cd;
    // An unhurt end still costs the waiting time set above, but no health, guards or stone.
    if (end.unhurt) return { sab: 0 };
    // The run counts health with the might included, so it is scaled back: 600 left of 1200 is 500
    // for a hero whose full health is 1000. Rounding up keeps a survivor with a sliver of health
    // above 0, and a missing value counts as dead.
    delve.run.party.forEach((spec, i) => {
      const hero = entry.heroes.find(({ id }) => id === spec.id);
      // What heals them below is forgotten above.
      if (hero) hero.hp = Math.min(hero.hp, Math.ceil((hero.f.hp * (end.hp[i] ?? 0)) / spec.hp));
    });
    const fallen = entry.heroes.filter(({ hp }) => hp <= 0).map(({ id }) => id);
    lordIn(war, lord).fallen.push(...fallen);
    if (fallen.length) siege.hurt(lord, keep, fallen);
    hurtGuards(siege, entry, end);
    buryFallen(siege, keep);
    const heroes = entry.heroes.filter(({ hp }) => hp > 0);
    // Who came too late has won nothing.
    const open = war.state === 'war' && war.keeps[keep].owner === owner;
    // The survivors go one way only, into the hall here or home below. The owner must be the one
    // noted at the start, so a keep that changed hands meanwhile makes the win late.
    if (end.win && open) return { sab: breakIn(siege, entry, heroes) };
    bringHome(war, { lord, heroes });
    if (end.win) return { sab: 0, late: true };
    note(siege, 'delveHeld', { tag: calledIn(war, ally).tag, kp: keep });
    return { sab: 0 };
  });
}

/** `together` undoes what has changed in the war when the rest fails. */
export function openPassage(db: Database, desk: KeepDesk, together: <T>(work: () => T) => T): Passage {
  const { play } = desk;

  const delves = openDelves(db, together, (delve, end) => settle(desk, delve, end));

  // `delve` asks this both before and after its waits, so it must change nothing itself. A lord
  // without a record in the war has no waiting time.
  function fault(me: KeepLord, keep: KeepId, count: number): KeepRefusal | undefined {
    const closed = attackFault(desk, me, keep);
    if (closed) return closed;
    if (desk.war().state !== 'war') return 'closed';
    if (count !== DELVE.n) return 'four';
    if (delves.running(me.id)) return 'delving';
    return (desk.war().lords[me.id]?.delveAt ?? 0) > Date.now() ? 'cd' : undefined;
  }

  const acts: Passage['acts'] = {
    async delve(me, { keep, heroes: ids }) {
      const early = fault(me, keep, ids.length);
      if (early) return early;
      const heroes = await callHeroes(desk, me.id, ids);
      if (typeof heroes === 'string') return heroes;
      const party = await play.look(me.id, { about: 'delvers', ids });
      // One hero who cannot be read is enough to refuse the whole party.
      if (party?.length !== ids.length) return 'hurt';
      const { guards, refs } = await posted(desk, keep);
      // Meanwhile he may have sent them elsewhere.
      const taken = busyHeroes(desk, me.id);
      // The war may have moved on during the waits, and a second request may have passed the first
      // check too. Nothing is awaited from here to the end of the change, so this answer still
      // holds when the run begins.
      const late = fault(me, keep, ids.length) ?? (ids.some((id) => taken.has(id)) ? 'busy' : undefined);
      if (late) return late;
      return desk.change((siege) => {
        const { war, now } = siege;
        // Health follows the order of `party`, which need not be that of `ids`, because the two
        // are handed over side by side.
        const health = party.map(({ id: own }) => {
          const hero = heroes.find((one) => one.id === own);
          return hero ? hero.hp / hero.f.hp : 1;
        });
        const { id: lord, name, ally } = me;
        const { owner } = war.keeps[keep];
        const [ours, theirs] = [mightOf(siege, ally), mightOf(siege, owner)];
        // The id given here is what `settle` later looks for in `war.delves`, so both records are
        // made within one change.
        const { id, run } = delves.begin(
          lord,
          keep,
          party.map((spec) => armed(spec, ours)),
          guards.map((guard) => ({ ...guard, spec: armed(guard.spec, theirs) })),
          health,
        );
        war.delves.push({ id, lord, name, ally, keep, owner, heroes, guards: refs, dl: now + DELVE.ms });
        const his = lordIn(war, lord);
        his.ally = ally;
        his.part[keep] = true;
        note(siege, 'delveIn', { tag: calledIn(war, ally).tag, kp: keep });
        return { id, run };
      });
    },
    async delveEnd(me, { id, inp }) {
      const answer = await delves.end(me.id, id, inp);
      return 'err' in answer ? answer.err : answer;
    },
    delveHold: (me, { id, inp }) => delves.hold(me.id, id, inp),
  };
  return { acts, delves };
}
