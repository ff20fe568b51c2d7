import { t } from '../i18n';
import { polarPoint } from '../map/layout';
import { dist2 } from '../math';
import type { HeroTrait, Point } from '../types/hero';

/** The bosses that visit the home city, what they cast, and the weekly Lich. */

export type WorldBossMechanic = 'breath' | 'shield' | 'summon';

export interface WorldBoss {
  readonly type: string;
  readonly icon: string;
  readonly short: string;
  readonly mech: WorldBossMechanic;
  /** Seconds between two uses of its mechanic. */
  readonly every: number;
  readonly tip: string;
}

const boss = (type: string, icon: string, mech: WorldBossMechanic, every: number): WorldBoss => ({
  type,
  icon,
  short: t(`data.wb.${type}.short`),
  mech,
  every,
  tip: t(`data.wb.${type}.tip`),
});

export const WORLD_BOSSES: readonly WorldBoss[] = [
  boss('worldboss', '🐉', 'breath', 9),
  boss('wb_frost', '🧊', 'shield', 22),
  boss('wb_reaper', '💀', 'summon', 15),
];

export const LICH_BOSS = boss('wb_lich', '☠️', 'summon', 12);
export const LICH_HP_MUL = 1.25;
export const LICH_GOLD_MUL = 1.5;

export interface BossCast {
  readonly k: 'cone' | 'meteor' | 'quake' | 'line';
  readonly name: string;
  /** Seconds between the warning and the blow. */
  readonly wind: number;
  readonly dmg: number;
  readonly r: number;
  readonly half?: number;
  readonly n?: number;
  readonly w?: number;
  readonly push: number;
  readonly stun: number;
}

const cast = (name: string, row: Omit<BossCast, 'name'>): BossCast => ({ name: t(`data.wbcast.${name}`), ...row });

export const WB_CASTS: Readonly<Record<string, readonly BossCast[]>> = {
  worldboss: [
    cast('flame', { k: 'cone', wind: 1.8, dmg: 1.4, r: 15, half: 0.6, push: 4.5, stun: 1.4 }),
    cast('meteor', { k: 'meteor', wind: 2.2, dmg: 1.2, r: 3.4, n: 6, push: 3.2, stun: 1.1 }),
  ],
  wb_frost: [
    cast('quake', { k: 'quake', wind: 2, dmg: 1.2, r: 8.5, push: 4.5, stun: 1.3 }),
    cast('lances', { k: 'line', wind: 1.6, dmg: 1.5, r: 18, w: 3.2, push: 4, stun: 1 }),
  ],
  wb_reaper: [
    cast('harvest', { k: 'quake', wind: 1.6, dmg: 1.3, r: 9, push: 5, stun: 1.2 }),
    cast('seals', { k: 'meteor', wind: 2, dmg: 1.2, r: 3.2, n: 5, push: 3, stun: 1.5 }),
  ],
  wb_lich: [
    cast('bones', { k: 'meteor', wind: 2.2, dmg: 1.2, r: 3.4, n: 6, push: 3.2, stun: 1.1 }),
    cast('deathring', { k: 'quake', wind: 2.2, dmg: 1.3, r: 9, push: 4.5, stun: 1.3 }),
    cast('beam', { k: 'line', wind: 1.6, dmg: 1.5, r: 20, w: 3, push: 4, stun: 1.2 }),
  ],
};

/** How much of a zone's danger a hero puts up with, by his trait; the traits not named here take `normal`. */
const RISK_TOLERANCE: Readonly<Partial<Record<HeroTrait, number>>> & { readonly normal: number } = {
  brave: 0.3,
  cautious: 0.15,
  normal: 0.2,
};
export const riskTolerance = (trait: HeroTrait): number => RISK_TOLERANCE[trait] ?? RISK_TOLERANCE.normal;

/** Seconds for which a hero keeps away from the zone in which he died. */
export const SHUN_TIME = 1800;

/** Three open portals around the home city, for those who can fly to the sky front. */
export const PORTAL_SPOTS: readonly Point[] = [15, 140, 262].map((degrees) => polarPoint(262, degrees));

/** Metres over the ground at which their islets float. */
export const SKY_DECK = 38;

const PORTAL_REACH2 = 64 * 64;

export function nearPortalSpot(x: number, z: number): boolean {
  for (const [px, pz] of PORTAL_SPOTS) if (dist2(x, z, px, pz) < PORTAL_REACH2) return true;
  return false;
}
