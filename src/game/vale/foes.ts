/** Who lives in the Vale. Health reads as seconds of the whole party's damage, a hit as a share of a hero's health. */

type MobMind = 'melee' | 'ranged' | 'caster' | 'bomber' | 'charger';

export interface TitanMob {
  readonly look: string;
  readonly ai: MobMind;
  readonly r: number;
  readonly hp: number;
  readonly hit: number;
  readonly cd: number;
  readonly range: number;
  readonly speed: number;
  readonly fly: number;
  readonly elite: boolean;
  /** Size of the figure against the model's own. */
  readonly scale: number;
}

const SMALL = { r: 0.6, cd: 1.5, range: 0.9, speed: 4.4, fly: 0, elite: false, scale: 1 } as const;
const ARCHER = { ...SMALL, ai: 'ranged', cd: 1.8, range: 10, speed: 3.8 } as const;
const CASTER = { ...SMALL, ai: 'caster', cd: 3.6, range: 11, speed: 3.2 } as const;
const LANCER = { ...SMALL, ai: 'charger', speed: 4.6 } as const;
const ELITE = { ...SMALL, ai: 'melee', r: 1.1, cd: 1.9, range: 1.3, speed: 3.8, elite: true } as const;

export const TITAN_MOBS: Readonly<Record<string, TitanMob>> = {
  cut: { ...SMALL, look: 'gobcut', ai: 'melee', hp: 2.5, hit: 0.03, speed: 4.8 },
  spear: { ...ARCHER, look: 'gobspear', hp: 2, hit: 0.03 },
  hurl: { ...CASTER, look: 'hurler', r: 0.9, hp: 3, hit: 0.06, scale: 0.8 },
  ogre: { ...ELITE, look: 'stoneogre', hp: 8, hit: 0.06 },
  lance: { ...LANCER, look: 'glacierlancer', hp: 3, hit: 0.035 },
  rime: { ...ARCHER, look: 'rimewraith', hp: 2.5, hit: 0.03, fly: 0.3 },
  yeti: { ...ELITE, look: 'yeti', hp: 9, hit: 0.06 },
  boom: { ...SMALL, look: 'exploder', ai: 'bomber', hp: 1.5, hit: 0.12, speed: 5 },
  ash: { ...CASTER, look: 'ashspitter', hp: 3, hit: 0.06 },
  cinder: { ...LANCER, look: 'cinderlancer', hp: 3, hit: 0.035 },
  scale: { ...ELITE, look: 'scalebrute', hp: 9, hit: 0.065 },
  spawn: { ...SMALL, look: 'voidspawn', ai: 'melee', hp: 2.5, hit: 0.035, fly: 0.35 },
  rift: { ...ARCHER, look: 'riftgunner', hp: 2.5, hit: 0.035 },
  brute: { ...ELITE, look: 'voidbrute', hp: 10, hit: 0.07 },
};

/** Who strikes the ground on every third attack, and how hard. */
export const MOB_SLAM_DMG: Readonly<Record<string, number>> = {
  cut: 0.1,
  ogre: 0.1,
  yeti: 0.1,
  scale: 0.1,
  brute: 0.12,
};
export const MOB_CHARGE_DMG: Readonly<Record<string, number>> = { cinder: 0.16 };
export const CHARGE_DMG = 0.14;
/** What their blasts are made of; the name colours the warning. */
export const MOB_BLAST_KIND: Readonly<Record<string, string>> = {
  yeti: 'ice',
  lance: 'ice',
  ash: 'ash',
  cinder: 'fire',
  scale: 'fire',
  spawn: 'void',
  brute: 'void',
};

export type BossId = 'giant' | 'frost' | 'wyrm' | 'void';

export interface TitanBoss {
  readonly id: BossId;
  readonly look: string;
  readonly r: number;
  readonly hp: number;
  readonly hit: number;
  readonly cd: number;
  readonly range: number;
  readonly speed: number;
  readonly fly: number;
  /** Seconds of stun it swallows before it staggers. */
  readonly stgMax: number;
  /** Shares of health at which the next phase begins. */
  readonly phases: readonly number[];
  /** Seconds of fighting until it is enraged. */
  readonly enrage: number;
  readonly scale: number;
}

const BOSS = { hit: 0.05, cd: 1.9, fly: 0, phases: [0.7, 0.35], enrage: 180, scale: 3.3 } as const;

export const TITAN_BOSSES: Readonly<Record<BossId, TitanBoss>> = {
  giant: { ...BOSS, id: 'giant', look: 'giantking', r: 2.4, hp: 85, range: 3, speed: 3.8, stgMax: 7 },
  frost: { ...BOSS, id: 'frost', look: 'frostqueen', r: 1.8, hp: 95, hit: 0.035, range: 15, speed: 3.6, stgMax: 8 },
  wyrm: { ...BOSS, id: 'wyrm', look: 'elderwyrm', r: 2.8, hp: 105, range: 3.2, speed: 4.2, stgMax: 9 },
  void: { ...BOSS, id: 'void', look: 'voidlord', r: 2.2, hp: 125, hit: 0.04, range: 14, speed: 3.4, stgMax: 10 },
};

export const isBossId = (id: string): id is BossId => Object.hasOwn(TITAN_BOSSES, id);

/** How much tougher foes grow with each section of the Vale. */
export const SECTION_GROWTH = { hp: 0.1, dmg: 0.06 } as const;
export const PACK_HP_MUL = 1;
/** How much faster an enraged boss comes to its next move. */
export const ENRAGE_RATE = 1.5;
