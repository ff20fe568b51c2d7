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
  readonly el: FxElement;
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
const DEFAULT_BOSS_KIT: BossKit = {
  el: 'earth',
  plan: ['strike', 'strike', 'slam', 'strike', 'gap', 'strike', 'crowd'],
  rage: ['slam', 'strike', 'gap', 'crowd', 'strike'],
  gap: ['leap', 'charge'],
  crowd: 'spin',
};

/** By monster type; guardians of the Keeps stand under `kp:` and their kind. */
const BOSS_MOVE_KITS: Readonly<Record<string, BossKit | undefined>> = {
  glutton: {
    el: 'poison',
    gore: 'ichor',
    plan: ['strike', 'pull', 'strike', 'slam', 'rain', 'strike', 'gap', 'crowd'],
    rage: ['rain', 'leap', 'pull', 'crowd', 'strike', 'slam'],
    gap: ['leap', 'pull'],
    crowd: 'slam',
  },
  golem: {
    el: 'earth',
    gore: 'stone',
    plan: ['strike', 'slam', 'strike', 'spikes', 'strike', 'throw', 'gap', 'crowd'],
    rage: ['spikes', 'slam', 'throw', 'leap', 'crowd', 'strike'],
    gap: ['throw', 'leap', 'charge'],
    crowd: 'slam',
  },
  elderwyrm: {
    el: 'fire',
    fly: true,
    plan: ['strike', 'breath', 'strike', 'swoop', 'strike', 'rain', 'crowd'],
    rage: ['breath', 'rain', 'swoop', 'crowd', 'breath', 'strike'],
    gap: ['swoop', 'breath'],
    crowd: 'nova',
  },
  worldboss: {
    el: 'void',
    gore: 'spirit',
    plan: ['strike', 'slam', 'strike', 'rain', 'strike', 'pull', 'gap', 'nova'],
    rage: ['rain', 'nova', 'leap', 'pull', 'slam', 'rain'],
    gap: ['leap', 'pull', 'charge'],
    crowd: 'nova',
  },
  death: {
    el: 'soul',
    gore: 'spirit',
    still: true,
    plan: ['strike', 'spin', 'strike', 'rain', 'strike', 'blink', 'pull', 'nova'],
    rage: ['rain', 'blink', 'spin', 'pull', 'nova', 'rain'],
    gap: ['blink', 'pull'],
    crowd: 'spin',
  },
  lichking: {
    el: 'frost',
    gore: 'bone',
    still: true,
    plan: ['strike', 'nova', 'strike', 'spikes', 'strike', 'rain', 'blink'],
    rage: ['rain', 'nova', 'spikes', 'blink', 'rain', 'strike'],
    gap: ['spikes', 'blink'],
    crowd: 'nova',
  },
  boar: {
    el: 'earth',
    plan: ['strike', 'charge', 'strike', 'slam', 'strike', 'gap', 'crowd'],
    rage: ['charge', 'slam', 'charge', 'crowd', 'strike'],
    gap: ['charge'],
    crowd: 'spin',
  },
  blackhorn: {
    el: 'earth',
    plan: ['strike', 'charge', 'slam', 'strike', 'throw', 'crowd'],
    rage: ['charge', 'slam', 'throw', 'charge', 'crowd'],
    gap: ['charge', 'throw'],
    crowd: 'slam',
  },
  bloodmoon: {
    el: 'blood',
    plan: ['strike', 'rain', 'strike', 'nova', 'gap', 'crowd'],
    rage: ['rain', 'nova', 'leap', 'rain', 'crowd'],
    gap: ['leap', 'charge'],
    crowd: 'nova',
  },
  queen: {
    el: 'void',
    gore: 'ichor',
    plan: ['strike', 'blink', 'strike', 'rain', 'strike', 'nova'],
    rage: ['rain', 'blink', 'nova', 'strike', 'rain'],
    gap: ['blink', 'pull'],
    crowd: 'nova',
  },
  demon: {
    el: 'fire',
    plan: ['strike', 'breath', 'strike', 'slam', 'rain', 'gap', 'crowd'],
    rage: ['rain', 'breath', 'leap', 'crowd', 'slam'],
    gap: ['leap', 'charge'],
    crowd: 'spin',
  },
  lich: {
    el: 'frost',
    gore: 'bone',
    plan: ['strike', 'nova', 'strike', 'spikes', 'rain', 'blink'],
    rage: ['rain', 'spikes', 'nova', 'blink', 'strike'],
    gap: ['blink', 'spikes'],
    crowd: 'nova',
  },
  broodmother: {
    el: 'poison',
    fly: true,
    plan: ['strike', 'breath', 'strike', 'swoop', 'rain', 'crowd'],
    rage: ['breath', 'swoop', 'rain', 'crowd'],
    gap: ['swoop', 'breath'],
    crowd: 'nova',
  },
  giantking: {
    el: 'earth',
    plan: ['strike', 'slam', 'strike', 'throw', 'gap', 'spikes', 'crowd'],
    rage: ['slam', 'throw', 'leap', 'spikes', 'crowd'],
    gap: ['leap', 'throw', 'charge'],
    crowd: 'spin',
  },
  wb_frost: {
    el: 'frost',
    gore: 'ice',
    plan: ['strike', 'slam', 'spikes', 'strike', 'throw', 'nova', 'gap'],
    rage: ['spikes', 'nova', 'throw', 'leap', 'slam'],
    gap: ['throw', 'leap'],
    crowd: 'nova',
  },
  wb_reaper: {
    el: 'soul',
    gore: 'spirit',
    plan: ['strike', 'spin', 'blink', 'strike', 'rain', 'pull'],
    rage: ['rain', 'blink', 'spin', 'pull', 'nova'],
    gap: ['blink', 'pull'],
    crowd: 'spin',
  },
  wb_lich: {
    el: 'frost',
    gore: 'bone',
    plan: ['strike', 'nova', 'spikes', 'strike', 'rain', 'blink'],
    rage: ['rain', 'spikes', 'nova', 'blink'],
    gap: ['blink', 'spikes'],
    crowd: 'nova',
  },
  leviathan: {
    el: 'water',
    plan: ['strike', 'breath', 'strike', 'nova', 'pull', 'rain'],
    rage: ['breath', 'nova', 'rain', 'pull', 'strike'],
    gap: ['pull', 'breath'],
    crowd: 'nova',
  },
  crystalcolossus: {
    el: 'crystal',
    gore: 'crystal',
    plan: ['strike', 'spikes', 'slam', 'strike', 'throw', 'gap', 'crowd'],
    rage: ['spikes', 'slam', 'throw', 'rain', 'crowd'],
    gap: ['throw', 'leap'],
    crowd: 'slam',
  },
  starstag: {
    el: 'star',
    gore: 'spirit',
    plan: ['strike', 'charge', 'strike', 'rain', 'nova', 'gap'],
    rage: ['charge', 'rain', 'nova', 'leap'],
    gap: ['charge', 'leap'],
    crowd: 'nova',
  },
  frostqueen: {
    el: 'frost',
    gore: 'ice',
    plan: ['strike', 'breath', 'spikes', 'strike', 'rain', 'blink'],
    rage: ['rain', 'breath', 'spikes', 'nova', 'blink'],
    gap: ['blink', 'spikes'],
    crowd: 'nova',
  },
  voidlord: {
    el: 'void',
    gore: 'dark',
    plan: ['strike', 'rain', 'strike', 'pull', 'nova', 'gap', 'slam'],
    rage: ['rain', 'pull', 'nova', 'leap', 'rain'],
    gap: ['pull', 'leap', 'blink'],
    crowd: 'nova',
  },
  ageelder: {
    el: 'crystal',
    plan: ['strike', 'charge', 'slam', 'strike', 'spikes', 'crowd'],
    rage: ['charge', 'spikes', 'slam', 'crowd'],
    gap: ['charge'],
    crowd: 'slam',
  },
  skyelder: {
    el: 'storm',
    plan: ['strike', 'charge', 'rain', 'strike', 'slam', 'crowd'],
    rage: ['rain', 'charge', 'slam', 'rain', 'crowd'],
    gap: ['charge'],
    crowd: 'nova',
  },
  'kp:warden': {
    el: 'earth',
    gore: 'metal',
    plan: ['strike', 'slam', 'strike', 'throw', 'spikes', 'crowd'],
    rage: ['slam', 'spikes', 'throw', 'leap', 'crowd'],
    gap: ['throw', 'leap'],
    crowd: 'spin',
  },
  'kp:bronze': {
    el: 'fire',
    gore: 'metal',
    plan: ['strike', 'slam', 'strike', 'charge', 'spikes', 'crowd'],
    rage: ['slam', 'charge', 'spikes', 'leap', 'crowd'],
    gap: ['charge', 'leap'],
    crowd: 'spin',
  },
  'kp:serpent': {
    el: 'frost',
    still: true,
    plan: ['strike', 'breath', 'strike', 'spikes', 'spin', 'pull'],
    rage: ['breath', 'spikes', 'spin', 'breath', 'pull'],
    gap: ['pull', 'spikes'],
    crowd: 'spin',
  },
  'kp:king': {
    el: 'holy',
    fly: true,
    plan: ['strike', 'rain', 'strike', 'nova', 'swoop', 'strike'],
    rage: ['rain', 'swoop', 'nova', 'rain'],
    gap: ['swoop', 'rain'],
    crowd: 'nova',
  },
  'kp:mist': {
    el: 'void',
    gore: 'spirit',
    still: true,
    plan: ['strike', 'blink', 'rain', 'strike', 'pull', 'nova'],
    rage: ['rain', 'blink', 'nova', 'pull'],
    gap: ['blink', 'pull'],
    crowd: 'nova',
  },
  'kp:eagle': {
    el: 'wind',
    fly: true,
    plan: ['strike', 'swoop', 'strike', 'breath', 'nova', 'rain'],
    rage: ['swoop', 'breath', 'rain', 'nova'],
    gap: ['swoop', 'breath'],
    crowd: 'nova',
  },
};

export const bossMoveKit = (type = ''): BossKit => BOSS_MOVE_KITS[type] ?? DEFAULT_BOSS_KIT;
