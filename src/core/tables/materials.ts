import { type Named, named } from '../said';
import type { City } from '../types/city';

/** What the bosses of the New Realm leave behind, and what is forged from it. */

export interface Material extends Named {
  readonly id: string;
  readonly icon: string;
  readonly boss: string;
  readonly color: string;
}
const material = (id: string, icon: string, boss: string, color: string): Material => ({
  id,
  ...named(`data.mat.${id}.name`),
  icon,
  boss,
  color,
});
/** What a boss of the New Realm leaves of its material. */
export const BOSS_MATS = { a: 2, b: 3 } as const;

export const MATERIALS: readonly Material[] = [
  material('pearl', '🦪', 'leviathan', '#cfe6ee'),
  material('core', '💠', 'crystalcolossus', '#b48cff'),
  material('star', '✨', 'starstag', '#ffe680'),
  material('scale', '🐉', 'elderwyrm', '#ff7a4a'),
  material('frost', '🧊', 'frostqueen', '#9fe0ff'),
  material('void', '🌑', 'voidlord', '#a060ff'),
];
export const MATERIAL_BY_ID: Readonly<Record<string, Material>> = Object.fromEntries(MATERIALS.map((m) => [m.id, m]));
export const MATERIAL_BY_BOSS: Readonly<Record<string, Material>> = Object.fromEntries(
  MATERIALS.map((m) => [m.boss, m]),
);

export interface Artifact extends Named {
  readonly id: string;
  readonly icon: string;
  readonly boss: string;
  readonly atk: number;
  readonly hp: number;
}
const artifact = (id: string, icon: string, boss: string, atk: number, hp: number): Artifact => ({
  id,
  ...named(`data.art.${id}.name`),
  icon,
  boss,
  atk,
  hp,
});
export const ARTIFACTS: readonly Artifact[] = [
  artifact('tide', '🔱', 'leviathan', 0.12, 0),
  artifact('prism', '🔷', 'crystalcolossus', 0, 0.18),
  artifact('antler', '🦌', 'starstag', 0.1, 0.1),
  artifact('wyrmheart', '❤️‍🔥', 'elderwyrm', 0.22, 0.05),
  artifact('crown', '👑', 'frostqueen', 0.12, 0.22),
  artifact('voidblade', '🗡️', 'voidlord', 0.3, 0.12),
];
export const ARTIFACT_BY_ID: Readonly<Record<string, Artifact>> = Object.fromEntries(ARTIFACTS.map((a) => [a.id, a]));
export const ARTIFACT_BY_BOSS: Readonly<Record<string, Artifact>> = Object.fromEntries(
  ARTIFACTS.map((a) => [a.boss, a]),
);

export const artifactPower = (a?: Artifact | null): number => (a ? (1 + a.atk) * (1 + a.hp) : 1);
export const artifactChance = (zone: number): number => 0.04 + 0.01 * zone;
/** What the treasury gets for an artifact that nobody keeps. */
export const artifactPrice = (zone: number): number => 250_000 * (zone + 1);

interface LegendItem extends Named {
  readonly id: string;
  readonly icon: string;
  readonly atk: number;
  readonly hp: number;
  readonly power: number;
}
const legend = (id: string, icon: string, atk: number, hp: number): LegendItem => ({
  id,
  ...named(`data.leg.${id}.name`),
  icon,
  atk,
  hp,
  power: atk + hp,
});
export const LEGEND_ITEMS: readonly LegendItem[] = [
  legend('hornhelm', '🪖', 0, 0.08),
  legend('bonecleaver', '🪓', 0.08, 0),
  legend('yakhide', '🧥', 0, 0.12),
  legend('warhorn', '📯', 0.06, 0.06),
  legend('mountainheart', '💚', 0.08, 0.12),
];
export const LEGEND_BY_ID: Readonly<Record<string, LegendItem>> = Object.fromEntries(
  LEGEND_ITEMS.map((i) => [i.id, i]),
);

export type GearKind = 'weapon' | 'armor';

/** The first material is all that a city's early forgings need. */
const FORGE_MATS: Readonly<Record<number, Readonly<Record<GearKind, Readonly<Record<string, number>>>>>> = {
  6: { weapon: { scale: 3, frost: 1 }, armor: { frost: 2, scale: 2 } },
  7: { weapon: { scale: 5, frost: 2 }, armor: { frost: 4, scale: 3 } },
  8: { weapon: { void: 4, frost: 2 }, armor: { void: 3, frost: 3 } },
};
const FORGED = new Set(Object.values(FORGE_MATS).flatMap(({ weapon, armor }) => Object.keys({ ...weapon, ...armor })));
/** Whether gear is made of it; mechs take all of them. */
export const isForged = (material: string): boolean => FORGED.has(material);

export const MAT_SUBSTITUTE = { mat: 'scale', pay: 'void', n: 4 } as const;

/** The best that smiths make without a workshop, and the best there is. */
export const FINE_TIER = 5;
export const PARAGON_TIER = 9;
/** Workshop levels that open tiers 6, 7 and 8. */
export const FORGE_TIER_STEPS = [1, 3, 5] as const;
export const forgeMaxTier = (workshop: number): number =>
  FINE_TIER + FORGE_TIER_STEPS.filter((l) => workshop >= l).length;

/** The first `n` forgings of a kind need one material only; after them every `step` add one of each, up to `max` more. */
export const FORGE_EASY = { n: 3, step: 2, max: 3 } as const;

/** Materials of a forging, after `n` earlier ones of its kind. */
function forgeMatCost(tier: number, kind: GearKind, n: number): Record<string, number> {
  const rows = Object.entries(FORGE_MATS[tier]?.[kind] ?? {});
  if (n < FORGE_EASY.n) return Object.fromEntries(rows.slice(0, 1));
  const more = Math.min(FORGE_EASY.max, Math.floor((n - FORGE_EASY.n) / FORGE_EASY.step));
  return Object.fromEntries(rows.map(([id, count]) => [id, count + more]));
}

export function forgeMats(city: City, tier: number, kind: GearKind): Record<string, number> {
  return forgeMatCost(tier, kind, city.forged?.[kind + tier] ?? 0);
}

/** What the store gives for it, with what stands in for each scale that is missing; null when that isn't there either. */
function outOfStore(city: City, need: Readonly<Record<string, number>>): Readonly<Record<string, number>> | null {
  const { mat, pay, n } = MAT_SUBSTITUTE;
  const missing = (need[mat] ?? 0) - (city.mats?.[mat] ?? 0);
  const given =
    missing > 0 ? { ...need, [mat]: (need[mat] ?? 0) - missing, [pay]: (need[pay] ?? 0) + n * missing } : need;
  for (const id in given) if ((city.mats?.[id] ?? 0) < (given[id] ?? 0)) return null;
  return given;
}

export const hasMaterials = (city: City, need: Readonly<Record<string, number>>): boolean =>
  outOfStore(city, need) !== null;

/** For whoever has them. */
export function payMaterials(city: City, need: Readonly<Record<string, number>>): void {
  const given = outOfStore(city, need) ?? {};
  city.mats ??= {};
  for (const id in given) city.mats[id] = (city.mats[id] ?? 0) - (given[id] ?? 0);
}

export function addMaterials(city: City, gain: Readonly<Record<string, number>>): void {
  city.mats ??= {};
  for (const id in gain) city.mats[id] = (city.mats[id] ?? 0) + (gain[id] ?? 0);
}

/** What a lord wins abroad goes to his New Realm. Until he founds one his old city keeps it. */
export const winMaterials = (root: City, gain: Readonly<Record<string, number>>): void =>
  addMaterials(root.realm ?? root, gain);
