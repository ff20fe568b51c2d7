/*
 * Turns the full truth about the war for a keep into what one viewer may know of it. stateFor does
 * so for the war as it stands now, with zonesOf and sees deciding zone by zone, and fogged does so
 * for the record of a war, row by row. In both, whoever may not see the defenders gets their
 * number instead of the list. The war and the tape are only read; what goes out is built anew.
 */
import { MINUTE_MS } from '../../../src/core/spans';
import type { KeepId } from '../../../src/core/tables/keep';
import type { Garrison, TapeRow } from '../../../src/net/keeptape';
import type { KeepDefender, KeepState } from '../../../src/net/records/keep';
import { isWarden } from './garrison';
import type { StoredWar } from './store';
import { calledIn, friends, type Keep, lineAt, postsAt, type Soldier, type Squad, type War } from './war';

/** The war for a keep as somebody of an alliance sees it: the foe's lists lie in the fog. */

/** A squad walks from its pier for so long; before it comes in sight only its friends know of it. */
export const WALK_MS = 20_000;
/**
 * How long before its walk begins a march can already be seen by everybody.
 */
const SIGHT_MS = MINUTE_MS;

/**
 * A squad arriving in 100 seconds starts its walk in 80 and stays hidden; with 80 seconds to go
 * the walk is 60 away and it comes in sight. Once it no longer marches it can't hide.
 */
export const inSight = ({ st, arr }: Squad, now: number): boolean => st !== 'march' || arr - WALK_MS - now <= SIGHT_MS;

/** Who sees everything of a zone: its own people, and whoever fights or waits there. */
function sees(war: War, k: KeepId, zone: number, ally: number, now: number): boolean {
  // Alliance 0 stands for none at all. Such a viewer must be stopped here, before 0 is compared
  // with the owner of a keep that nobody holds.
  if (!ally) return false;
  if (friends(war, war.keeps[k].owner, ally)) return true;
  const fights = war.squads.some(
    (one) => one.keep === k && one.zone === zone && one.st === 'fight' && one.ally === ally,
  );
  // For a fight only the viewer's own alliance counts, but for the waiting line its friends do as
  // well.
  return fights || lineAt(war, k, zone, now).some((one) => friends(war, one.ally, ally));
}

/**
 * Also fills names while it goes: defenders point to their lord by his place in that list, so a
 * name is sent once however many heroes he has posted.
 */
function zonesOf(war: War, k: KeepId, ally: number, now: number, names: string[]): KeepState['zones'] {
  const place = (name: string): number => {
    if (!names.includes(name)) names.push(name);
    return names.indexOf(name);
  };
  const defender = ({ f, hp }: Soldier, player: number, warden: 0 | 1): KeepDefender => [
    f.cls,
    hp,
    f.hp,
    player,
    warden,
  ];
  return war.keeps[k].zones.map(({ gate, ig, own, wave, oil, fix }, z) => {
    const posts = postsAt(war, k, z);
    const heroes = posts.reduce((sum, post) => sum + post.heroes.length, 0);
    const wardens = own.filter(isWarden).length;
    // A function and not a ready list, because building it adds the lords to names, which is sent
    // to the viewer. In a zone under fog it isn't called, and their names stay out.
    const list = () => [
      ...posts.flatMap((post) => post.heroes.map((hero) => defender(hero, place(post.name), 0))),
      ...own.map((one) => defender(one, -1, isWarden(one) ? 1 : 0)),
    ];
    // Fields with nothing to tell are left out, and oil and fix as soon as their time has passed.
    // Under fog, 5 posted heroes and 4 of the keep's own with 1 warden among them give n 8 and wn
    // 1.
    return {
      ...(gate && { gate }),
      ...(ig.length && { ig }),
      ...(wave && { w: wave }),
      ...(oil > now && { oil }),
      ...(fix > now && { fix }),
      ...(sees(war, k, z, ally, now)
        ? { d: list() }
        : { fog: 1 as const, n: heroes + own.length - wardens, wn: wardens }),
    };
  });
}

/** All of it but the viewer's own squads, which his allies don't share. */
export function stateFor(war: War, k: KeepId, ally: number, now: number, v: number): Omit<KeepState, 'my'> {
  const keep: Keep = war.keeps[k];
  const [hp, max] = keep.stone;
  // Friends see a squad from its start, others only once it is in sight. What is left out here
  // also stays out of the list of alliances below.
  const shown = war.squads.filter((one) => one.keep === k && (inSight(one, now) || friends(war, one.ally, ally)));
  const waves = war.waves.filter((one) => one.keep === k);
  // Squads, waves and the owner refer to alliances by their place in this list. 0 is dropped from
  // it, so a keep without an owner gets the index -1.
  const ids = [...new Set([keep.owner, ...shown.map((one) => one.ally), ...waves.map((one) => one.ally)])].filter(
    Boolean,
  );
  const pn: string[] = [];
  const zones = zonesOf(war, k, ally, now, pn);
  return {
    v,
    now,
    k,
    gw: WALK_MS,
    war: { state: war.state, from: war.from, to: war.to },
    owner: ids.indexOf(keep.owner),
    als: ids.map((id) => ({ id, ...calledIn(war, id) })),
    pn,
    stone: [hp, max, keep.seal > now ? keep.seal : 0] as const,
    zones,
    squads: shown.map(({ id, ally: of, gate, zone, st, t0, arr, heroes, name }) => ({
      id,
      al: ids.indexOf(of),
      gate,
      zone,
      st,
      t0,
      arr,
      n: heroes.length,
      ...(ally !== 0 &&
        friends(war, of, ally) && {
          p: name,
          h: heroes.map(({ f, hp: left }) => [f.cls, left, f.hp, ...(f.mk ? [f.mk] : [])] as const as SquadHero),
        }),
    })),
    waves: waves.map((one) => [one.id, one.zone, one.at, one.end, one.entry, ids.indexOf(one.ally)]),
    log: war.log.filter(({ a }) => a?.['kp'] === undefined || a['kp'] === k),
  };
}
/**
 * The mark is missing, not empty, for a hero who has none.
 */
type SquadHero = readonly [cls: string, hp: number, max: number, mark?: number];

// The record of a war

type Tape = readonly (readonly [time: number, row: TapeRow])[];

/**
 * Guards that are already counted pass unchanged. A list of two warriors and a warden becomes 2
 * heroes and 1 warden.
 */
function counted(guards: Garrison): Garrison {
  if ('heroes' in guards) return guards;
  const wardens = guards.filter((cls) => cls === 'warden').length;
  return { heroes: guards.length - wardens, wardens };
}

/** Lays the fog on the truth: an alliance remembers those whom it stood with or fought, and a lord his own squads wherever he is now. */
export function fogged(tape: Tape, ally: number, lord = ''): Tape {
  // Gathered from the whole tape beforehand, so a zone where the alliance fought is clear from the
  // first row on, even before its wave came.
  const fought = new Set(tape.flatMap(([, row]) => (row.kind === 'wave' && row.ally === ally ? [row.zone] : [])));
  let owner = 0;
  // Without the test for 0, a viewer of no alliance would match a keep of no owner and see
  // everything.
  const seen = (zone: number): boolean => ally !== 0 && (owner === ally || fought.has(zone));
  const shown = (row: TapeRow): TapeRow => {
    // The owner is carried from row to row and set before the row itself is judged, so the rows
    // must be taken in the order of time.
    if (row.kind === 'whole' || row.kind === 'keep') owner = row.owner;
    if (row.kind === 'whole') {
      const zones = row.zones.map((zone, i) => zone && (seen(i) ? zone : { ...zone, guards: counted(zone.guards) }));
      return { ...row, zones };
    }
    if (row.kind === 'zone' && !seen(row.zone)) return { ...row, guards: counted(row.guards) };
    if (row.kind !== 'squad' || (ally !== 0 && row.ally === ally) || (lord && row.player === lord)) return row;
    // The number of heroes stays true, but each becomes the same blank warrior, and the lord's
    // name is emptied.
    return { ...row, player: '', heroes: row.heroes.map(() => ['warrior', 0]) };
  };
  return tape.map(([time, row]) => [time, shown(row)]);
}

/**
 * Keys of an object are strings, while alliances are compared by number elsewhere, so the id is
 * turned back.
 */
export const alliancesOf = ({ als }: StoredWar) =>
  Object.entries(als).map(([id, called]) => ({ id: Number(id), ...called }));
