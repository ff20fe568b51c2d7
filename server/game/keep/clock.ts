/*
 * Drives the keep war through its states: idle, muster, war, settle and back to idle. Each tick
 * has the standing run step() on the war, which first clears out whatever no longer fits the
 * accounts and alliances, and then compares the time with the war's muster, from and to. The jobs
 * beside the war follow, each in its own attempt, and old battles are dropped once an hour.
 */
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { KEEP_IDS } from '../../../src/core/tables/keep';
import { mayEnter } from '../../../src/game/online/entry';
import { attempt } from '../faults';
import { beginWeek, callMuster, endWar, fightOn, isOver, openWar, SETTLE_MS } from './course';
import type { KeepDesk } from './desk';
import { measure } from './garrison';
import type { Mines } from './mine';
import type { Passage } from './passage';
import type { Planned } from './planned';
import type { Standing } from './standing';
import type { Treasury } from './treasury';
import { type Band, inBattle, type Pact, type Siege } from './war';

/** The clock of the War of Dominion: what each second does, in peace and in war. */

const CLEAN_MS = HOUR_MS;

export interface KeepClock {
  readonly desk: KeepDesk;
  readonly standing: Standing;
  readonly mines: Mines;
  readonly treasury: Treasury;
  readonly planned: Planned;
  readonly passage: Passage;
  /** When old battles were cleared away last. */
  cleaned: number;
}

/**
 * Gets the old week's leftovers settled before callMuster, which empties the log, deeds and tally
 * and rebuilds the keeps. Whatever has to see the old state must stay above that call.
 */
function muster({ desk, standing, mines, treasury }: KeepClock, siege: Siege): void {
  const { war, now } = siege;
  // A city without lands is still measured, with income and strength of 0.
  const cities = desk.realm().map(({ ally, card: { lands } }) => ({
    ally,
    income: lands?.income ?? 0,
    ...(lands?.best ?? { hp: 0, dps: 0 }),
  }));
  standing.beginTape();
  treasury.shareOut(siege);
  mines.close(siege);
  callMuster(siege, measure(cities));
  // At least one minute is announced: 14 minutes 40 seconds give 15, and 20 seconds give 1 instead
  // of 0.
  const min = Math.max(1, Math.round((war.from - now) / MINUTE_MS));
  const owners = war.keeps.map(({ owner }) => owner);
  // The set makes sure that an alliance is told once, however many cities it has. Cities without
  // an alliance have 0 and are passed over.
  for (const ally of new Set(cities.map((city) => city.ally))) {
    const size = cities.filter((city) => city.ally === ally).length;
    if (ally && mayEnter('keep', size, owners.includes(ally))) siege.say(ally, 'keep.sys.muster', { min });
  }
}

function newWeek({ desk, mines }: KeepClock, siege: Siege): void {
  const { war, now } = siege;
  // The mines pay before beginWeek, which wipes the lords' marks of the past war and sets the next
  // window.
  mines.pay(siege);
  const incomes = desk.realm().map(({ card }) => card.lands?.income ?? 0);
  // The mean income of all cities: 100, 200 and 250 give 183. Without cities it is 0, as the
  // divisor is at least 1.
  war.income = Math.round(incomes.reduce((sum, one) => sum + one, 0) / Math.max(1, incomes.length));
  beginWeek(war, now);
}

/** An alliance that has broken up holds nothing. */
function disown({ desk: { members } }: KeepClock, { war, now }: Siege): void {
  for (const keep of war.keeps) {
    const gone = keep.owner !== 0 && !members.alliance(keep.owner);
    if (gone) Object.assign(keep, { owner: 0, since: now, weeks: 0, nick: '', decree: '' });
  }
}

/** What has become of alliances and accounts meanwhile. */
function tidy(clock: KeepClock, siege: Siege): void {
  const { members, play } = clock.desk;
  const { war } = siege;
  // Names are added or renewed but not removed here, so an alliance that has broken up can still
  // be named.
  for (const { id, tag, name } of members.alliances()) war.names[id] = { tag, name };
  // Remembers each answer for this one call, as the same lord turns up in several lists. A stored
  // false counts as an answer, too, since ?? passes on null and undefined alone.
  const there = new Map<number, boolean>();
  const known = ({ lord }: { readonly lord: number }): boolean => {
    const found = there.get(lord) ?? play.accounts.byId(lord) !== undefined;
    there.set(lord, found);
    return found;
  };
  // Bands in a running battle stay until it is over, even if their lord is gone.
  const busy = inBattle(war);
  // With a New Age a lord's heroes are gone, too.
  const lives = ({ lord }: { readonly lord: number }): boolean => (play.towns.card(lord)?.realm ?? 0) > 0;
  const stays = (band: Band): boolean => busy.has(band.id) || (known(band) && lives(band));
  // The list is replaced just when somebody has to go; otherwise it stays the same array.
  if (!war.squads.every(stays)) war.squads = war.squads.filter(stays);
  if (!war.posts.every(stays)) war.posts = war.posts.filter(stays);
  // Nor does anybody count on whoever has left the alliance since.
  for (const [ally, plans] of Object.entries(war.plans)) {
    const joins = (one: { readonly lord: number }): boolean =>
      lives(one) && members.of(one.lord)?.ally === Number(ally);
    if (!plans.joined.every(joins)) plans.joined = plans.joined.filter(joins);
  }
  // Whoever had an alliance's word that is no more may make another pact.
  const lasts = ({ from, to }: Pact): boolean => members.alliance(from) !== null && members.alliance(to) !== null;
  if (!war.pacts.every(lasts)) war.pacts = war.pacts.filter(lasts);
  war.delves = war.delves.filter(known);
  for (const keep of war.keeps) keep.hunters = keep.hunters.filter(known);
  if (war.hunted) war.hunted = war.hunted.filter(known);
  // From muster to the end of the war owners and guards aren't judged by membership here; the rest
  // is for peace.
  if (war.state !== 'idle') return;
  // Owners come first, because the guards below are measured against the owner as he is now.
  disown(clock, siege);
  for (const k of KEEP_IDS) {
    const keep = war.keeps[k];
    const loyal = (post: Band): boolean => post.keep !== k || members.of(post.lord)?.ally === keep.owner;
    if (!war.posts.every(loyal)) war.posts = war.posts.filter(loyal);
  }
}

/**
 * The conditions stand in the order of the week, so one step can pass through several states when
 * much time has gone by. Tidying comes first, so that the rest works with lords who still exist.
 */
function step(clock: KeepClock, siege: Siege): void {
  const { war, now } = siege;
  tidy(clock, siege);
  if (war.state === 'idle' && now >= war.muster) muster(clock, siege);
  if (war.state === 'muster' && now >= war.from) {
    openWar(war);
    clock.planned.refresh();
  }
  // From here on fightOn starts no new battles and just lets the running ones end.
  if (war.state === 'war' && now >= war.to) war.state = 'settle';
  if (war.state !== 'idle') fightOn(siege);
  // True for a single step, since endWar sets war.paid.
  if (isOver(siege)) {
    // Before endWar, which writes down the final owners: an alliance that broke up during the war
    // must not be recorded as holding a keep.
    disown(clock, siege);
    endWar(siege);
    clock.treasury.payWar(siege);
    clock.standing.store.finish(war, now);
  }
  // The settled state lasts until five minutes after war.to, even if the last battle ended sooner.
  if (war.state === 'settle' && war.paid && now >= war.to + SETTLE_MS) newWeek(clock, siege);
}

export function tick(clock: KeepClock): void {
  const { standing, passage, planned, mines, treasury } = clock;
  const now = Date.now();
  standing.live(now, (siege) => step(clock, siege));
  attempt('The Hidden Passage', () => passage.delves.lapse(now));
  attempt('The planned attacks', () => planned.tick(now));
  attempt('The mines', () => mines.tick(now));
  attempt('The taxes of the keeps', () => treasury.collect(now));
  // The second half catches a system clock that was set back; without it nothing would be cleared
  // until the time had caught up again.
  if (now - clock.cleaned < CLEAN_MS && now >= clock.cleaned) return;
  // Set before the clearing, so a failure there isn't tried again on every tick.
  clock.cleaned = now;
  standing.store.dropOld(now);
}
