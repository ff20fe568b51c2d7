import type { FxElement } from './tables';

/** How bosses fight where a battle is shown: their element, what their wounds spray, and the order of their moves. */

export type BossMove =
  | 'strike'
  | 'slam'
  | 'leap'
  | 'spin'
  | 'charge'
  | 'breath'
  | 'rain'
  | 'nova'
  | 'spikes'
  | 'blink'
  | 'pull'
  | 'throw'
  | 'swoop';

export type Gore = 'blood' | 'ichor' | 'stone' | 'spirit' | 'bone' | 'ice' | 'crystal' | 'dark' | 'metal';

export interface BossKit {
  readonly el?: FxElement;
  /** Blood when absent. */
  readonly gore?: Gore;
  /** Its leap is a swoop, or with `still` a blink. */
  readonly fly?: boolean;
  readonly still?: boolean;
  /** The cycle before its rage and after; `gap` and `crowd` stand for the moves below. */
  readonly plan: readonly (BossMove | 'gap' | 'crowd')[];
  readonly rage: readonly (BossMove | 'gap' | 'crowd')[];
  /** How it closes in, in turn. */
  readonly gap: readonly BossMove[];
  /** Against several foes at once. */
  readonly crowd: BossMove;
}

/** Of bosses that have no kit of their own. */
export const DEFAULT_BOSS_KIT: BossKit = {
  plan: ['strike', 'strike', 'slam', 'strike', 'gap', 'strike', 'crowd'],
  rage: ['slam', 'strike', 'gap', 'crowd', 'strike'],
  gap: ['leap', 'charge'],
  crowd: 'spin',
};
