import { dayTakings, richerPrice, roundPrice } from '../formulas/income';
import { t } from '../i18n';
import { said, spoken, type Words } from '../said';
import { DAY_MINUTES } from '../spans';
import { hallLevel } from '../state/city';
import type { City } from '../types/city';

/** The five wonders of a great castle, and the works that every city can pay for. */

type WonderId = 'colossus' | 'spire' | 'beacon' | 'garden' | 'altar';
interface Wonder {
  readonly id: WonderId;
  readonly icon: string;
  /** Bonus of each stage. */
  readonly per: number;
}
export const WONDERS: readonly Wonder[] = [
  { id: 'colossus', icon: '🗿', per: 0.01 },
  { id: 'spire', icon: '🗡️', per: 0.01 },
  { id: 'beacon', icon: '🗼', per: 0.01 },
  { id: 'garden', icon: '🌳', per: 0.01 },
  { id: 'altar', icon: '🐉', per: 0.02 },
];
export const WONDER_BY_ID: Readonly<Record<string, Wonder>> = Object.fromEntries(WONDERS.map((w) => [w.id, w]));
export const isWonderId = (id: string): boolean => Object.hasOwn(WONDER_BY_ID, id);
export const wonderName = (id: string) => t(`lv.w.${id}.name`);
export const wonderDescWords = (id: string, stage: number): Words =>
  said(`lv.w.${id}.desc`, { pct: Math.round((WONDER_BY_ID[id]?.per ?? 0) * stage * 100) });
export const wonderDesc = (id: string, stage: number) => spoken(wonderDescWords(id, stage));

/** Days of income that each stage costs, as its lord lives them. */
export const WONDER_DAYS = [1, 3, 10, 30, 100] as const;
export const WONDER_MAX = 5;

export function wonderTotalDays(stages: Readonly<Record<string, number>> | undefined): number {
  let days = 0;
  for (const { id } of WONDERS)
    for (let i = 0; i < Math.min(WONDER_MAX, stages?.[id] ?? 0); i++) days += WONDER_DAYS[i] ?? 0;
  return days;
}
export const wonderLevel = (root: City, id: string): number => root.wonders?.[id] ?? 0;
export const wonderBonus = (root: City, id: WonderId): number =>
  1 + (WONDER_BY_ID[id]?.per ?? 0) * wonderLevel(root, id);
export const wondersOpen = (root: City): boolean => hallLevel(root) >= 10;
/** Gold a minute at least. */
const POOREST = 20;

/** From now on the next star costs by what a day brings now: nobody saves after a price that grows as fast as his gold. */
export function holdWonderPrice(root: City): void {
  root.wonderDay = dayTakings(root);
}

/** Gold of the next stage, whichever city pays. Whoever earns less by now pays less. */
export function wonderCost(root: City, id: string): number {
  const days = WONDER_DAYS[wonderLevel(root, id)] ?? 0;
  const now = dayTakings(root);
  const lived = Math.min(now, root.wonderDay || now);
  // Until one of his days is over, by the clock.
  return lived > 0
    ? Math.max(POOREST * DAY_MINUTES * days, roundPrice(days * lived))
    : richerPrice(root, days * DAY_MINUTES, POOREST);
}

interface ProjectBranch {
  readonly icon: string;
  readonly per: number;
  readonly text: string;
}
export type ProjectId = 'roads' | 'mint' | 'library' | 'drill';
export interface Project {
  readonly id: ProjectId;
  readonly name: string;
  readonly icon: string;
  readonly base: number;
  readonly mul: number;
  readonly a: ProjectBranch;
  readonly b: ProjectBranch;
}
function project(
  id: ProjectId,
  icon: string,
  base: number,
  mul: number,
  a: [string, number],
  b: [string, number],
): Project {
  const branch = (k: 'a' | 'b', [sign, per]: [string, number]) => ({
    icon: sign,
    per,
    text: `data.project.${id}.${k}`,
  });
  return { id, name: t(`data.project.${id}.name`), icon, base, mul, a: branch('a', a), b: branch('b', b) };
}
export const PROJECTS: readonly Project[] = [
  project('roads', '🛤️', 8000, 2.1, ['🐎', 0.04], ['⛺', 0.05]),
  project('mint', '🪙', 12_000, 2.15, ['⚖️', 0.05], ['🎒', 0.05]),
  project('library', '📚', 15_000, 2.2, ['📖', 0.06], ['🩹', 0.05]),
  project('drill', '🎯', 20_000, 2.25, ['🛡️', 0.04], ['⚔️', 0.07]),
];
export const PROJECT_BY_ID: Readonly<Record<string, Project>> = Object.fromEntries(PROJECTS.map((p) => [p.id, p]));
export const projectCost = (p: Project, level: number): number => Math.round(p.base * p.mul ** level);
