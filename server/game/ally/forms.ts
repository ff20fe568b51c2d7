/*
 * Maps the operations of an alliance to the arguments that they take and the check for each value.
 * Where an operation can be asked for in two ways, as invite by name or by user and donate by
 * minutes or by material, its entry is a list of both shapes. An empty form means that it takes no
 * arguments.
 */
import { MATERIAL_BY_ID } from '../../../src/core/tables/materials';
import { ALLY_DONATIONS, ALLY_REQ_MAX } from '../../../src/game/online/alliance';
import { CHEST_MINUTES } from '../../../src/game/online/assist';
import { keyOf, needed } from '../../../src/game/orders/order';
import type { AllianceOps } from '../../../src/net/records/alliance';
import { type Forms, numbered, whole, words } from '../ops';

/** What a lord has to say with each thing that he does in an alliance. */

const ally = numbered;
const user = numbered;
/**
 * Only a value that is strictly equal to one in the list gets through, so a number sent as text
 * finds no match.
 */
const minutesOf = (list: readonly number[]) => needed((value) => list.find((one) => one === value));
const fund = { mins: minutesOf(CHEST_MINUTES) };

export const ALLY_FORMS: Forms<AllianceOps> = {
  found: { name: words, tag: words },
  apply: { ally },
  unapply: { ally },
  join: { ally },
  decline: { ally },
  invite: [{ name: words }, { user }],
  accept: { user },
  reject: { user },
  uninvite: { user },
  kick: { user },
  promote: { user },
  demote: { user },
  lead: { user },
  leave: {},
  disband: {},
  feud: {},
  pin: { msg: numbered },
  unpin: {},
  rules: { rules: words },
  profile: { about: words, req: whole(0, ALLY_REQ_MAX) },
  assist: { w: needed((value) => (value === 0 || value === 1 ? value : null)), plot: whole(0) },
  assistHelp: { id: numbered },
  assistAll: {},
  donate: [{ mins: minutesOf(ALLY_DONATIONS) }, { mat: keyOf(MATERIAL_BY_ID) }],
  chest: fund,
  banner: fund,
};
