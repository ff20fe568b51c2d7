import { isHuntBoss } from '../calendar';
import { t } from '../i18n';
import { type Named, named } from '../said';
import { HOUR_MS } from '../spans';

/** The bosses that stand on the world map. */

export interface MapBoss extends Named {
  readonly tier: number;
  /** Its monster type. */
  readonly mon: string;
  readonly lair: string;
  readonly icon: string;
  readonly fights: number;
  readonly bite: number;
  readonly cleave: number;
  readonly cd: number;
  /** Share of full health that it heals in an hour. */
  readonly regen: number;
  /** Milliseconds until it rages; 0 never. */
  readonly rage: number;
  /** Minutes of income for a hit and for the kill. */
  readonly hitMins: number;
  readonly killMins: number;
  readonly mats: Readonly<Record<string, number>>;
  readonly ally: number;
  readonly fame: number;
  readonly relic: string;
  readonly titan: number;
  /** Titan gear of the best attacker, when it differs. */
  readonly titan1?: number;
  readonly loot: number;
  readonly march: number;
  readonly minHp: number;
  readonly minAtk: number;
  /** Never leaves its lair. */
  readonly still?: boolean;
  readonly cap?: number;
}

type Strength = readonly [fights: number, bite: number, cleave: number, cd: number, regen: number, rageHours: number];
type Prize = readonly [
  hit: number,
  kill: number,
  ally: number,
  fame: number,
  titan: number,
  loot: number,
  march: number,
];

function boss(
  tier: number,
  mon: string,
  icon: string,
  [fights, bite, cleave, cd, regen, rageHours]: Strength,
  [hitMins, killMins, ally, fame, titan, loot, march]: Prize,
  mats: MapBoss['mats'],
  relic: string,
  [minHp, minAtk]: readonly [number, number],
  more: Partial<Pick<MapBoss, 'titan1' | 'still' | 'cap'>> = {},
): MapBoss {
  return {
    tier,
    mon,
    ...named(`data.wb.${tier}`),
    lair: t(`data.wb.lair.${tier}`),
    icon,
    fights,
    bite,
    cleave,
    cd,
    regen,
    rage: rageHours * HOUR_MS,
    hitMins,
    killMins,
    mats,
    ally,
    fame,
    relic,
    titan,
    loot,
    march,
    minHp,
    minAtk,
    ...more,
  };
}

// biome-ignore format: one boss to three lines
export const MAP_BOSSES: readonly MapBoss[] = [
  boss(0, 'glutton', '🐸',
    [4, 2.7, 2, 1.6, 0.08, 8], [40, 90, 40, 30, 1, 0.4, 0.6],
    { core: 6, pearl: 4 }, 'maw', [500_000, 12_000]),
  boss(1, 'golem', '🗿',
    [10, 4.3, 2, 2, 0.05, 12], [80, 180, 100, 60, 2, 0.6, 0.5],
    { star: 8, scale: 6 }, 'heart', [1_500_000, 24_000]),
  boss(2, 'elderwyrm', '🐉',
    [16, 10.8, 3, 2, 0.035, 18], [160, 360, 240, 120, 3, 0.8, 0.45],
    { scale: 12, void: 8 }, 'wyrm', [4_000_000, 40_000]),
  boss(3, 'worldboss', '👹',
    [30, 14.7, 3, 2.2, 0.025, 24], [320, 720, 600, 240, 3, 1, 0.4],
    { void: 16, frost: 12 }, 'horn', [10_000_000, 60_000], { titan1: 2 }),
  boss(4, 'death', '💀',
    [6000, 1470, 3, 2.2, 0.001, 0], [32_000, 7200, 6000, 2400, 10, 0, 0.3],
    { void: 160, frost: 120 }, 'scythe', [1_000_000_000, 6_000_000], { titan1: 3, still: true, cap: 2400 }),
  boss(5, 'lichking', '👑',
    [1200, 294, 3, 2.2, 0.003, 0], [6400, 3600, 2000, 800, 6, 0, 0.3],
    { void: 60, frost: 45 }, 'phylactery', [200_000_000, 1_200_000], { titan1: 2, still: true, cap: 1200 }),
];

/** The beast of the alliances' hunt. */
export const HUNT_BOSS = 'boar';
/** Ready for whoever needs all their bodies at hand. */
export const MAP_BOSS_MONSTERS: readonly string[] = [...MAP_BOSSES.map(({ mon }) => mon), HUNT_BOSS];

/** Death himself lives above the clouds. */
export const SKY_BOSS_TIER = 4;

/** Alliances fight bosses of their own, modelled on the first four. */
export const ALLY_BOSS_FROM = 1000;
export const isAllianceBossTier = (id: number): boolean => id >= ALLY_BOSS_FROM;

/** The tier that a boss is modelled on. */
export function mapBossModel(id: number): number {
  if (isHuntBoss(id)) return 0;
  return isAllianceBossTier(id) ? (id - ALLY_BOSS_FROM) % 4 : id;
}

/** The relic is for so many, for the last blow and for whoever has a great part in the fall. */
export const MAP_BOSS_TROPHIES = 3;
/** Extra shares of the three best attackers. */
export const MAP_BOSS_RANK_SHARES = [0.25, 0.15, 0.1] as const;
export const MAP_BOSS_SHARE = 0.15;
