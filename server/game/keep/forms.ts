/*
 * Checks the shape of each order in the keep war before anything acts on it. Small checkers for
 * keeps, places, stances and lists are built first and then put together by order in `KEEP_FORMS`.
 * Whether the lord may do the thing at this moment is not decided here.
 */
import {
  KEEP_FOCI,
  KEEP_IDS,
  KEEP_PLAN_MINUTES,
  KEEP_UPGRADES,
  type KeepId,
  keepGateCount,
  keepZoneCount,
} from '../../../src/core/tables/keep';
import { PVP_TACTICS } from '../../../src/game/online/pvp';
import { maybe, needed, oneOf } from '../../../src/game/orders/order';
import type { KeepOps } from '../../../src/net/records/keep';
import { type Forms, numbered, whole, words } from '../ops';

/** What a lord has to say with each thing that he does in the war for a keep. */

const HEROES_MOST = 64;

/**
 * Compare the result with null instead of testing its truth: ids are used as indexes of
 * `war.keeps`, where 0 is a place too.
 */
export const keepOf = (value: unknown): KeepId | null => KEEP_IDS.find((k) => k === value) ?? null;
const keep = needed(keepOf);
/** One of the places that the named keep has. */
const placeIn = (count: (keep: KeepId) => number) => (value: unknown, sent: { readonly keep?: unknown }) => {
  const k = keepOf(sent.keep);
  // With three places 0 to 2 will do. An unknown keep counts none, which leaves the empty range 0
  // to -1.
  return whole(0, (k === null ? 0 : count(k)) - 1)(value);
};
const gate = placeIn(keepGateCount);
const zone = placeIn(keepZoneCount);
/** The Hidden Passage comes after the last zone. */
const post = placeIn((k) => keepZoneCount(k) + 1);
const stance = { tac: oneOf(PVP_TACTICS), focus: oneOf(KEEP_FOCI) };
/**
 * An empty list passes, and so do negative numbers; recordings need both, as an idle step contains
 * -1.
 */
const numbers = needed((value) =>
  Array.isArray(value) && value.every((one) => Number.isSafeInteger(one)) ? (value as readonly number[]) : null,
);
/** None of them twice. */
const heroes = needed((value) => {
  const list = Array.isArray(value) && value.length <= HEROES_MOST ? numbers(value) : null;
  // `numbers` may hand back something other than a list, hence the second look before the
  // duplicates are counted.
  return Array.isArray(list) && new Set(list).size === list.length ? (list as readonly number[]) : null;
});
const id = numbered;
const ally = numbered;
const text = words;
const wall = { keep, zone, g: maybe(whole(0)) };

export const KEEP_FORMS: Forms<KeepOps> = {
  go: { keep, gate, heroes, ...stance },
  recall: { id },
  sq: { id, ...stance },
  raid: { id },
  guard: { keep, zone: post, heroes },
  unguard: { keep, zone: (value, sent) => (value === undefined ? undefined : post(value, sent)) },
  atk: { keep, gate, at: needed((value) => KEEP_PLAN_MINUTES.find((minute) => minute === value)), ...stance },
  atkOff: { keep },
  join: { keep, heroes },
  unjoin: {},
  order: { keep, ...stance },
  def: { keep, zone, ...stance },
  oil: wall,
  repair: wall,
  pact: { ally },
  pactOk: { ally },
  pactNo: { ally },
  upg: { keep, kind: oneOf(KEEP_UPGRADES) },
  decree: { keep, text },
  nick: { keep, text },
  boss: { keep, heroes, ...stance },
  stamp: { hero: whole(0) },
  delve: { keep, heroes },
  delveEnd: { id, inp: numbers },
  delveHold: { id, inp: numbers },
};
