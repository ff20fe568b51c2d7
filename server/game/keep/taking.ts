import { KEEP_IDS, KEEP_OWN_BONUS, KEEP_SEAL_MS, type KeepId } from '../../../src/core/tables/keep';
import { rouse } from './garrison';
import { goHome, standGuard, toCamp } from './road';
import { bringHome, calledIn, friends, lordIn, note, type Siege, type War } from './war';

/** A keep changes hands, and what the war leaves to each of its lords. */

const GUARDS_LORD = 8;
const LEFT_WHOLE = 0.5;

const halve = (pair: [number, number]): void => {
  if (pair[0] <= 0) pair[0] = Math.round(LEFT_WHOLE * pair[1]);
};

/** Whose blow broke the stone. */
export interface Breaker {
  readonly ally: number;
  readonly lord: string;
  readonly hero: string;
}

/** Battles that go on elsewhere in the keep are about nothing any more. */
function breakOff(siege: Siege, keep: KeepId): void {
  const { war } = siege;
  for (const wave of war.waves.filter((one) => one.keep === keep)) siege.over(wave, null);
  war.waves = war.waves.filter((one) => one.keep !== keep);
}

export function takeKeep(siege: Siege, k: KeepId, { ally, lord, hero }: Breaker): void {
  const { war, now } = siege;
  const keep = war.keeps[k];
  const old = keep.owner;
  breakOff(siege, k);
  Object.assign(keep, {
    owner: ally,
    since: now,
    weeks: 0,
    seal: now + KEEP_SEAL_MS,
    nick: '',
    decree: '',
    // Its new owner may proclaim his own in the same week.
    nickWeek: '',
    decreeWeek: '',
    broke: lord,
  });
  keep.lv = keep.lv.map((level) => Math.max(0, level - 1));
  keep.stone[0] = Math.round(LEFT_WHOLE * keep.stone[1]);
  for (const zone of keep.zones) {
    if (zone.gate) halve(zone.gate);
    zone.ig.forEach(halve);
    zone.wave = 0;
  }
  for (const room of keep.rooms) room.hp = room.max;
  war.hunted = [...(war.hunted ?? []), ...keep.hunters];
  keep.hunters = [];
  if (old && war.plans[old]) war.plans[old].def[k] = [];
  const plan = war.plans[ally];
  if (plan) {
    plan.atk[k] = null;
    plan.joined = plan.joined.filter((one) => one.keep !== k || one.gone);
  }
  for (const post of war.posts.filter(({ keep: at }) => at === k)) bringHome(war, post);
  war.posts = war.posts.filter((post) => post.keep !== k);
  const squads = war.squads.filter((one) => one.keep === k);
  const partners = squads.filter((squad) => squad.ally !== ally && friends(war, squad.ally, ally));
  goHome(war, partners);
  for (const squad of squads) {
    if (partners.includes(squad)) continue;
    if (squad.ally === ally && squad.st !== 'march') standGuard(war, squad);
    else if (squad.st === 'fight' || (squad.st === 'q' && squad.zone !== squad.gate)) toCamp(squad, now);
  }
  rouse(war, k, LEFT_WHOLE);
  const { tag, name } = calledIn(war, ally);
  note(siege, 'take', { tag, kp: k, name: lord });
  for (const partner of new Set(partners.map((squad) => squad.ally)))
    siege.say(partner, 'keep.sys.pactHome', { kp: k, tag });
  siege.say(ally, 'keep.sys.taken', { kp: k, name: lord, hero });
  if (old) siege.say(old, 'keep.sys.lost', { kp: k, tag, ally: name });
  siege.say(0, 'keep.sys.world.take', { tag, ally: name, kp: k });
}

// The end

type Tier = 'take' | 'hold' | 'try';

export interface Result {
  readonly lord: number;
  readonly keep: KeepId;
  readonly tier: Tier;
  /** His alliance held it when the war began, and doesn't any more. */
  readonly lost: boolean;
  /** Heroes who were on the winning side of a wave. */
  readonly win: readonly number[];
  readonly titles: readonly (readonly [hero: number, bit: number])[];
}

const BREAKER = 16;
const WARDEN = 32;

type Title = Result['titles'][number];

function titlesOf(war: War, account: number, keep: KeepId): Title[] {
  const titles: Title[] = [];
  const [breaker, warden] = [bestAt(war, keep, 'stone'), bestAt(war, keep, 'kills')];
  if (breaker?.lord === account) titles.push([breaker.hero, BREAKER]);
  if (warden?.lord === account) titles.push([warden.hero, WARDEN]);
  return titles;
}

/**
 * One for each keep that a lord has fought for; whoever holds one isn't told that he failed at the other.
 * `loyal`: he has his part in what the alliance wins that he fought for.
 */
export function resultsOf(war: War, loyal: (lord: number, ally: number) => boolean): Result[] {
  return Object.entries(war.lords).flatMap(([id, { ally, part }]) => {
    const lord = Number(id);
    const all = KEEP_IDS.filter((k) => part[k]).map((keep): Result => {
      const mine = ally !== 0 && war.keeps[keep].owner === ally && loyal(lord, ally);
      const tier = !mine ? 'try' : war.owners[keep] === ally ? 'hold' : 'take';
      const winners = war.deeds.filter((deed) => deed.lord === lord && deed.keep === keep && deed.won > 0);
      const win = tier === 'try' ? [] : winners.map(({ hero }) => hero);
      const lost = ally !== 0 && war.owners[keep] === ally && war.keeps[keep].owner !== ally;
      return { lord, keep, tier, lost, win, titles: titlesOf(war, lord, keep) };
    });
    const better = all.some(({ tier }) => tier !== 'try');
    return all.filter(({ tier, titles }) => tier !== 'try' || !better || titles.length > 0);
  });
}

/** The hero who hurt the stone most, or who felled the most attackers on guard. */
export function bestAt(war: War, keep: KeepId, what: 'stone' | 'kills') {
  return war.deeds
    .filter((deed) => deed.keep === keep && deed[what] > 0)
    .sort((a, b) => b[what] - a[what] || a.hero - b.hero)[0];
}

/** Everybody goes home, but for the best guards of each lord. */
export function disband(war: War): void {
  war.squads = [];
  const places = new Map<string, number>();
  const strongest = war.posts
    .flatMap((post) => post.heroes.map((hero) => ({ post, hero })))
    .sort((a, b) => b.hero.f.atk * b.hero.f.hp - a.hero.f.atk * a.hero.f.hp);
  const stay = new Set<object>();
  for (const { post, hero } of strongest) {
    const key = `${post.lord} ${post.keep}`;
    const n = places.get(key) ?? 0;
    places.set(key, n + 1);
    if (n < GUARDS_LORD) stay.add(hero);
  }
  for (const post of war.posts) {
    post.heroes = post.heroes.filter((hero) => stay.has(hero)).map(({ free: _free, ...hero }) => hero);
  }
  war.posts = war.posts.filter(({ heroes }) => heroes.length > 0);
}

/** What the realm's cities of an alliance gain by its keeps. */
export const bonusOf = (war: War, ally: number): number =>
  KEEP_IDS.reduce<number>((sum, k) => sum + (ally && war.keeps[k].owner === ally ? KEEP_OWN_BONUS[k] : 0), 0);

export const markOwners = (war: War): void => {
  war.owners = [war.keeps[0].owner, war.keeps[1].owner];
  for (const { lord, keep, ally } of war.posts) {
    const his = lordIn(war, lord);
    his.ally = ally;
    his.part[keep] = true;
  }
};
