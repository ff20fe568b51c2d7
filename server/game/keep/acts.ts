/*
 * Answers what lords ask for in the war for a keep, each request becoming either a refusal code or
 * a change of the shared war. Every factory here takes the desk and hands back handlers that read
 * desk.war(), check the request and alter the war inside desk.change. Undefined means that nothing
 * stood against the request; raid answers with an object when it succeeds. Where a handler awaits
 * something before touching squads or posts, it checks again afterwards, since the war goes on in
 * the meantime. Coins are spent after the other checks, so a refused request costs nothing.
 */
import {
  CITIES_LEAST,
  DELVE,
  KEEP_OIL,
  KEEP_REPAIR,
  type KeepId,
  keepZoneCount,
  SQUAD_HEROES,
  SQUADS_LORD,
  ZONE_GUARDS,
} from '../../../src/core/tables/keep';
import { isStaff } from '../ally/members';
import {
  attackFault,
  callHeroes,
  citiesOf,
  isSworn,
  type KeepActs,
  type KeepDesk,
  type KeepLord,
  type KeepRefusal,
  sendSquad,
} from './desk';
import { goHome } from './road';
import {
  calledIn,
  friends,
  lineAt,
  lordIn,
  note,
  type Pair,
  plansOf,
  postsAt,
  type Soldier,
  type Squad,
  type War,
} from './war';
import { raid, raidable } from './waves';

/** What lords do in the war for a keep: squads and guards, plans and orders, oil and mortar. */

/** Of his alliance, for those who may speak for it. */
export const staffFault = (me: KeepLord): KeepRefusal | undefined => (isStaff(me) ? undefined : 'role');
/**
 * Owner 0 means that nobody holds the keep.
 */
export const ownFault = (war: War, { ally }: KeepLord, keep: KeepId): KeepRefusal | undefined =>
  war.keeps[keep].owner === ally ? undefined : 'notown';

/**
 * Looks for id and lord together, so somebody else's squad is answered like one that doesn't
 * exist: callers say 'bad' to both.
 */
function ownSquad(war: War, me: KeepLord, id: number): Squad | undefined {
  return war.squads.find((squad) => squad.id === id && squad.lord === me.id);
}

export function squadActs(desk: KeepDesk): Pick<KeepActs, 'go' | 'recall' | 'sq' | 'raid'> {
  return {
    async go(me, { heroes: ids, ...order }) {
      const { keep } = order;
      // A function and not a value, because it has to count anew after the await below. Squads
      // marked deep don't use up one of the lord's places.
      const squads = (): boolean =>
        desk.war().squads.filter(({ lord, deep }) => lord === me.id && !deep).length >= SQUADS_LORD;
      const fault = attackFault(desk, me, keep) ?? (squads() ? 'squads' : undefined);
      if (fault) return fault;
      // Comes back with the heroes or with a refusal as a string, which is passed on as it is.
      const heroes = await callHeroes(desk, me.id, ids);
      if (typeof heroes === 'string') return heroes;
      // The same checks once more: while the heroes were called, the war may have moved on, or
      // another request of this lord may have taken his last free place.
      const late = attackFault(desk, me, keep) ?? (squads() ? 'squads' : undefined);
      if (late) return late;
      desk.change((siege) => void sendSquad(siege, me, heroes, order));
      return undefined;
    },

    recall(me, { id }) {
      const squad = ownSquad(desk.war(), me, id);
      if (!squad) return 'bad';
      // A squad in battle can't be pulled out of it; the lord has to wait until it ends.
      if (squad.st === 'fight') return 'fighting';
      desk.change(({ war }) => goHome(war, [squad]));
      return undefined;
    },

    sq(me, { id, ...order }) {
      const squad = ownSquad(desk.war(), me, id);
      if (!squad) return 'bad';
      if (squad.st === 'fight') return 'fighting';
      // Writes straight onto the squad found above, which works because desk.war() hands out the
      // living war and nothing is awaited in between.
      desk.change(() => void Object.assign(squad, order));
      return undefined;
    },

    raid(me, { id }) {
      const war = desk.war();
      const squad = ownSquad(war, me, id);
      if (!squad) return 'bad';
      if (war.state !== 'war') return 'closed';
      if (squad.st === 'fight') return 'fighting';
      const { st, zone, gate, rest } = squad;
      // A squad can raid from its camp, or in state 'q' as long as it is still in the zone of the
      // gate it came to.
      const near = st === 'camp' || (st === 'q' && zone === gate);
      return desk.change((siege) => {
        // The rest is a point in time and not a length: at rest = now the squad may raid again.
        if (rest > siege.now) return 'cd';
        // A squad that isn't near gets the same 'empty' as one that finds no foe.
        const foe = near ? raidable(siege, squad) : undefined;
        return foe ? { ok: true, id: raid(siege, squad, foe) } : 'empty';
      });
    },
  };
}

// Guards

interface Wanted {
  readonly keep: KeepId;
  readonly zone: number;
  /**
   * In peace all the heroes asked for; in war without those who have fallen or stand in this zone
   * already.
   */
  readonly ids: readonly number[];
}

/** Why so many heroes of this lord can't stand there; `come` are those of them who come to the keep. */
function roomFault(
  war: War,
  me: KeepLord,
  { keep, zone, ids }: Wanted,
  come: readonly number[],
): KeepRefusal | undefined {
  // Counts the heroes of a post without those of this lord who are on the list, as they are in
  // ids.length already. With four on the list and a post of his that holds two of them and one
  // more, the sum is 4 + 1 = 5 and not 7.
  const others = (post: { lord: number; heroes: Soldier[] }): number =>
    post.heroes.filter(({ id }) => post.lord !== me.id || !ids.includes(id)).length;
  const idle = war.state === 'idle';
  const count = (posts: typeof war.posts): number => posts.reduce((sum, post) => sum + others(post), ids.length);
  // In peace the list replaces what the lord has in this zone, so his old post there takes up no
  // room.
  const here = postsAt(war, keep, zone).filter(({ lord }) => !idle || lord !== me.id);
  // Zones count from 0, so the number of zones is itself the index of the passage, one past the
  // last of them. It has a limit of its own.
  const passage = zone === keepZoneCount(keep);
  if (count(here) > (passage ? DELVE.cap : ZONE_GUARDS)) return passage ? 'passFull' : 'full';
  const own = war.posts.filter((post) => post.lord === me.id && post.keep === keep && !(idle && post.zone === zone));
  // The limit for one lord in the whole keep matters just when new heroes come: moving those who
  // are there already doesn't raise his number.
  return come.length > 0 && count(own) > SQUAD_HEROES ? 'many' : undefined;
}

/** In war only those change their post who have taken the keep, once, and nobody in the middle of a battle. */
function turning(war: War, me: KeepLord, { keep, zone, ids }: Wanted): Soldier[] | KeepRefusal {
  const turned: Soldier[] = [];
  for (const post of war.posts) {
    // Posts in the target zone are left alone, since whoever stands there has nowhere to turn.
    if (post.lord !== me.id || post.keep !== keep || post.zone === zone) continue;
    const heroes = post.heroes.filter(({ id }) => ids.includes(id));
    // One hero without the free mark is enough to refuse the whole list; nobody is moved in part.
    if (heroes.some(({ free }) => !free)) return 'war';
    // A zone's wave is 0 while no battle runs there. Taking heroes out of a running one is
    // refused.
    if (heroes.length && war.keeps[keep].zones[post.zone]?.wave) return 'fighting';
    turned.push(...heroes);
  }
  // These are still in their old posts; it is post() that takes them out.
  return turned;
}

/** Those of a list who guard the keep already. */
const guardsOf = ({ posts }: War, me: KeepLord, keep: KeepId, ids: readonly number[]): Soldier[] =>
  posts
    .filter((one) => one.lord === me.id && one.keep === keep)
    .flatMap(({ heroes }) => heroes.filter(({ id }) => ids.includes(id)));

/**
 * Puts heroes into a zone after taking them out of wherever this lord has them in the keep, so
 * that nobody stands in two posts. In war they join the post that is there, in peace they replace
 * it.
 */
function post(war: War, me: KeepLord, keep: KeepId, zone: number, heroes: Soldier[]): void {
  const { id: lord, name, ally } = me;
  const ids = heroes.map(({ id }) => id);
  for (const one of war.posts.filter((other) => other.lord === lord && other.keep === keep)) {
    // In peace the list is the whole of what a lord has there.
    const leaves = war.state === 'idle' && one.zone === zone;
    one.heroes = one.heroes.filter(({ id }) => !leaves && !ids.includes(id));
  }
  // Must come before the search below: a post that was just emptied is dropped here, and the
  // heroes get a new one with a new id.
  war.posts = war.posts.filter((one) => one.heroes.length > 0);
  const own = war.posts.find((one) => one.lord === lord && one.keep === keep && one.zone === zone);
  if (own) own.heroes.push(...heroes);
  else if (heroes.length) war.posts.push({ id: ++war.count, lord, name, ally, keep, zone, heroes });
}

const postFault = (war: War, me: KeepLord, keep: KeepId): KeepRefusal | undefined =>
  ownFault(war, me, keep) ?? (isSworn(war, me) ? 'sworn' : undefined);

export function guardActs(desk: KeepDesk): Pick<KeepActs, 'guard' | 'unguard'> {
  return {
    async guard(me, { keep, zone, heroes: wanted }) {
      // An empty list isn't a way to clear a zone; that is what unguard is for.
      const fault = postFault(desk.war(), me, keep) ?? (wanted.length ? undefined : 'bad');
      if (fault) return fault;
      let want: Wanted = { keep, zone, ids: wanted };
      // Nobody is called who guards it already: he may be out just now, and fights all the same.
      const stay = guardsOf(desk.war(), me, keep, wanted).map(({ id }) => id);
      let come = wanted.filter((id) => !stay.includes(id));
      if (desk.war().state !== 'idle') {
        // In war the list is cut down first. Say 1 to 4 are wanted, 1 has fallen, 2 stands here
        // already and 3 guards another zone: ids becomes 3 and 4, and come is 4 alone.
        const { posts, lords } = desk.war();
        const standing =
          posts.find((one) => one.lord === me.id && one.keep === keep && one.zone === zone)?.heroes ?? [];
        // A lord without a record in this war has nobody fallen.
        const { fallen = [] } = lords[me.id] ?? {};
        // They have fallen since he looked, or stand there already.
        const ids = wanted.filter((id) => !fallen.includes(id) && !standing.some((hero) => hero.id === id));
        want = { keep, zone, ids };
        // Asked before anybody is called, so that a refusal comes early. The result serves just to
        // tell who need not be called; the move itself asks again.
        const turned = turning(desk.war(), me, want);
        if (typeof turned === 'string') return turned;
        // Nothing left to do is no fault.
        if (!ids.length) return undefined;
        come = ids.filter((id) => !turned.some((hero) => hero.id === id));
      }
      const heroes = come.length ? await callHeroes(desk, me.id, come, keep) : [];
      if (typeof heroes === 'string') return heroes;
      // Ownership is checked again after the wait, and the room is counted here for the first
      // time, against the posts as they are now.
      const late = postFault(desk.war(), me, keep) ?? roomFault(desk.war(), me, want, come);
      if (late) return late;
      return desk.change(({ war }) => {
        if (war.state === 'idle') {
          // The guards who stay are looked up again instead of being kept from before the wait, so
          // that post() gets them as they stand now.
          post(war, me, keep, zone, [...guardsOf(war, me, keep, stay), ...heroes]);
          return undefined;
        }
        // A battle may have begun in their old zone while the others were called.
        const turned = turning(war, me, want);
        if (typeof turned === 'string') return turned;
        // Dropping the free mark uses up the one change of post: the next time turning() answers
        // 'war' for these heroes.
        post(war, me, keep, zone, [...turned.map(({ free: _free, ...hero }) => hero), ...heroes]);
        // Ties the lord's record in this war to his alliance. The next muster sets it back to 0.
        Object.assign(lordIn(war, me.id), { ally: me.ally });
        return undefined;
      });
    },

    // Guards can be taken away in peace alone. Without a zone all posts of the lord in this keep
    // go.
    unguard(me, { keep, zone }) {
      const fault = ownFault(desk.war(), me, keep) ?? (desk.war().state === 'idle' ? undefined : 'war');
      if (fault) return fault;
      desk.change(({ war }) => {
        const leaves = (one: War['posts'][number]): boolean =>
          one.lord === me.id && one.keep === keep && (zone === undefined || one.zone === zone);
        war.posts = war.posts.filter((one) => !leaves(one));
      });
      return undefined;
    },
  };
}

// Plans and orders

function planFault(desk: KeepDesk, me: KeepLord, keep: KeepId): KeepRefusal | undefined {
  const war = desk.war();
  const { owner } = war.keeps[keep];
  if (!isStaff(me)) return 'role';
  if (owner === me.ally) return 'own';
  // The owner is tested first, because a keep that nobody holds has no partner to a pact.
  if (owner && friends(war, owner, me.ally)) return 'pact';
  return citiesOf(desk, me.ally) < CITIES_LEAST ? 'few' : undefined;
}

/** Members join the attack that their leaders have planned. */
const joinActs = (desk: KeepDesk): Pick<KeepActs, 'join' | 'unjoin'> => ({
  async join(me, { keep, heroes }) {
    // A plan that was called off is null and counts like one that was never made.
    if (!desk.war().plans[me.ally]?.atk[keep]) return 'bad';
    if (citiesOf(desk, me.ally) < CITIES_LEAST) return 'few';
    if (heroes.length > SQUAD_HEROES) return 'many';
    // An empty list is allowed: the lord joins without naming heroes, and there is nothing to look
    // up.
    if (heroes.length) {
      const found = await desk.play.look(me.id, { about: 'champions', ids: heroes, now: Date.now() });
      // All heroes named must be known. If five are asked for and four come back, nothing is
      // stored.
      if (found?.known.length !== heroes.length) return 'bad';
    }
    desk.change(({ war }) => {
      const plans = plansOf(war, me.ally);
      // The old entry goes before the new one is added, so a lord has joined one attack at most,
      // whichever keep it is for.
      plans.joined = [...plans.joined.filter(({ lord }) => lord !== me.id), { lord: me.id, keep, heroes }];
    });
    return undefined;
  },

  unjoin(me) {
    desk.change(({ war }) => {
      const plans = plansOf(war, me.ally);
      plans.joined = plans.joined.filter(({ lord }) => lord !== me.id);
    });
    return undefined;
  },
});

export function planActs(desk: KeepDesk): Pick<KeepActs, 'atk' | 'atkOff' | 'join' | 'unjoin' | 'order' | 'def'> {
  return {
    ...joinActs(desk),
    atk(me, { keep, ...order }) {
      const fault = planFault(desk, me, keep);
      if (fault) return fault;
      desk.change((siege) => {
        // One plan for each keep: a new one replaces the old, and those who have joined stay
        // joined.
        plansOf(siege.war, me.ally).atk[keep] = order;
        siege.say(me.ally, 'keep.sys.plan', { name: me.name, kp: keep, z: order.gate, at: order.at });
      });
      return undefined;
    },

    atkOff(me, { keep }) {
      const fault = staffFault(me);
      if (fault) return fault;
      // Calling off what isn't planned changes nothing, and nobody is told.
      if (!desk.war().plans[me.ally]?.atk[keep]) return undefined;
      desk.change((siege) => {
        const plans = plansOf(siege.war, me.ally);
        plans.atk[keep] = null;
        // Whoever has joined and still waits goes along with the next plan.
        plans.joined = plans.joined.filter((one) => one.keep !== keep || !one.gone);
        siege.say(me.ally, 'keep.sys.planOff', { name: me.name, kp: keep });
      });
      return undefined;
    },

    order(me, { keep, ...order }) {
      const fault = staffFault(me) ?? (desk.war().state === 'idle' ? 'closed' : undefined);
      if (fault) return fault;
      desk.change((siege) => {
        // Squads in battle keep the orders they went in with, and aren't counted in the n that the
        // alliance is told.
        const squads = siege.war.squads.filter(
          (one) => one.ally === me.ally && one.keep === keep && one.st !== 'fight',
        );
        for (const squad of squads) Object.assign(squad, order);
        siege.say(me.ally, 'keep.sys.order', { name: me.name, kp: keep, ...order, n: squads.length });
      });
      return undefined;
    },

    def(me, { keep, zone, ...order }) {
      const fault = staffFault(me) ?? ownFault(desk.war(), me, keep);
      if (fault) return fault;
      desk.change(({ war }) => {
        const { def } = plansOf(war, me.ally);
        // The list is built anew to its full length, with the other zones' orders carried over.
        // With three zones and a first order for zone 1 it reads null, order, null.
        const orders = def[keep] ?? [];
        // No gaps, which a stored list would lose.
        def[keep] = Array.from({ length: keepZoneCount(keep) }, (_, i) => (i === zone ? order : (orders[i] ?? null)));
      });
      return undefined;
    },
  };
}

// What the walls can do

/** The gate of a zone, or the inner one in that direction. */
function wallOf(war: War, keep: KeepId, zone: number, g = -1): { wall: Pair; inner: { g?: number } } | null {
  const place = war.keeps[keep].zones[zone];
  // A zone's own gate goes before its inner ones. Without a gate and without g, index -1 finds
  // nothing and the callers answer 'bad'.
  const wall = place?.gate ?? place?.ig[g];
  // The g is kept just for an inner gate. If inner is empty, oil strikes the whole line, and the
  // note names no direction.
  return wall ? { wall, inner: place?.gate ? {} : { g } } : null;
}

export function wallActs(desk: KeepDesk): Pick<KeepActs, 'oil' | 'repair'> {
  return {
    oil(me, { keep, zone, g }) {
      const place = wallOf(desk.war(), keep, zone, g);
      if (!place) return 'bad';
      const { inner } = place;
      const fault = staffFault(me) ?? ownFault(desk.war(), me, keep);
      if (fault) return fault;
      if (desk.war().state !== 'war') return 'closed';
      // All checks that depend on time or on who stands there are made inside the change, next to
      // what they protect.
      return desk.change((siege) => {
        const { war, now } = siege;
        const ground = war.keeps[keep].zones[zone];
        const line = lineAt(war, keep, zone, now).filter(({ gate }) => inner.g === undefined || gate === inner.g);
        // The time in ground.oil is when the next oil may be poured, and it holds for the zone,
        // whichever inner gate was used.
        if (!ground || ground.oil > now) return 'cd';
        if (!line.length) return 'empty';
        // Has to be the last check, because it takes the coins.
        if (!desk.coins.spend(me.id, KEEP_OIL.akce, 'oil')) return 'akce';
        for (const hero of line.flatMap(({ heroes }) => heroes)) {
          // Oil wounds but never kills: with dmg at 0.25 a hero with 101 hp keeps 76, and whoever
          // would round down to 0 keeps 1.
          hero.hp = Math.max(1, Math.round(hero.hp * (1 - KEEP_OIL.dmg)));
        }
        ground.oil = now + KEEP_OIL.cd;
        const n = line.reduce((sum, { heroes }) => sum + heroes.length, 0);
        note(siege, 'oil', { tag: calledIn(war, me.ally).tag, kp: keep, z: zone, n, ...inner });
        return undefined;
      });
    },

    repair(me, { keep, zone, g }) {
      const place = wallOf(desk.war(), keep, zone, g);
      if (!place) return 'bad';
      // This pair is the wall in the war itself, so writing to it below mends the real one.
      const { wall, inner } = place;
      const fault = staffFault(me) ?? ownFault(desk.war(), me, keep);
      if (fault) return fault;
      if (desk.war().state !== 'war') return 'closed';
      return desk.change((siege) => {
        const { war, now } = siege;
        const ground = war.keeps[keep].zones[zone];
        // A battle in the zone is answered with 'cd', like a repair that came too recently.
        if (!ground || ground.fix > now || ground.wave) return 'cd';
        // A wall at 0 can't be raised again by repair.
        if (wall[0] <= 0) return 'broken';
        if (wall[0] >= wall[1]) return 'whole';
        if (!desk.coins.spend(me.id, KEEP_REPAIR.akce, 'repair')) return 'akce';
        // The gain is a share of the full wall and not of what is left. With pct at 0.1 a wall of
        // 500 out of 1000 rises to 600, and one of 950 stops at 1000.
        wall[0] = Math.min(wall[1], Math.round(wall[0] + KEEP_REPAIR.pct * wall[1]));
        ground.fix = now + KEEP_REPAIR.cd;
        note(siege, 'repair', { tag: calledIn(war, me.ally).tag, kp: keep, z: zone, ...inner });
        return undefined;
      });
    },
  };
}
