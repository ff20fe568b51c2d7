import type { EpicRecord } from '../../core/types/battlerecord';

/** What a battle is worth: a brawl is simply shown, a great one gets horns, crowds, duels and slow motion. */

export interface ShowCaps {
  /** Its length sets the speed; a horn, three seconds of waiting, engines that fire early, the city's wall. */
  readonly pace: boolean;
  /** Soldiers around the heroes, and the flags of allied lords. */
  readonly troops: boolean;
  readonly morale: boolean;
  readonly talk: boolean;
  readonly duel: boolean;
  /** War drums before the clash, its cry and its noise. */
  readonly drum: boolean;
  readonly din: boolean;
  /** Coins glitter after a raid that was won. */
  readonly loot: boolean;
  /** Who can't reach his foe throws something. */
  readonly toss: boolean;
  /** The last blow is a show of its own. */
  readonly fin: boolean;
  readonly slow: boolean;
  /** The bar above the battle, its skip button and the card at the end. */
  readonly bar: boolean;
}

const set = (on: boolean): ShowCaps => ({
  pace: on,
  troops: on,
  morale: on,
  talk: on,
  duel: on,
  drum: on,
  din: on,
  loot: on,
  toss: on,
  fin: on,
  slow: on,
  bar: on,
});

export const CAPS_NONE: ShowCaps = set(false);
const CAPS_ALL: ShowCaps = set(true);
const CAPS_BOSS: ShowCaps = { ...CAPS_NONE, talk: true, din: true, fin: true, slow: true, bar: true };
const CAPS_CLASH: ShowCaps = { ...CAPS_BOSS, duel: true, drum: true, toss: true };

function capsOf(epic: EpicRecord | undefined, siege: boolean): ShowCaps {
  if (!epic) return CAPS_NONE;
  if (epic.kind === 'boss') return CAPS_BOSS;
  if (epic.kind === 'raid') return siege ? CAPS_ALL : CAPS_NONE;
  return CAPS_CLASH;
}

/** What may be shown of this battle: on another view's ground only words and the last blow, live nothing slows down. */
export function showCaps(epic: EpicRecord | undefined, siege: boolean, staged: boolean): ShowCaps {
  const caps = capsOf(epic, siege);
  if (caps === CAPS_NONE) return caps;
  const { talk, din, fin } = caps;
  const left = staged ? { ...CAPS_NONE, talk, din, fin } : caps;
  return epic?.live ? { ...left, slow: false } : left;
}
