import { t } from '../i18n';
import { type Named, named, said, spoken, type Words } from '../said';
import type { City } from '../types/city';

/** What a city collects; each copy raises one bonus by a fixed step. */

export interface Relic<Id extends string = RelicId> extends Named {
  readonly id: Id;
  readonly icon: string;
  readonly max: number;
  /** Won from bosses and events, never found by chance. */
  readonly trophy: boolean;
  /** What each copy adds to the bonus that the relic raises. */
  readonly step: number;
  readonly desc: (n: number) => string;
  /** The same in a line that is kept. */
  readonly descWords: (n: number) => Words;
}

function relic<const Id extends string>(id: Id, icon: string, pct: number, trophy = false, max = 5): Relic<Id> {
  const key = id === 'moonseal' ? 'evz.relic' : `data.relic.${id}`;
  const descWords = (n: number) => said(`${key}.desc`, id === 'banner' ? { fame: 12 * n, n } : { pct: pct * n });
  const desc = (n: number) => spoken(descWords(n));
  return { id, ...named(`${key}.name`), icon, max, trophy, step: pct / 100, desc, descWords };
}

const ALL = [
  relic('fang', '🦷', 5),
  relic('chalice', '🏆', 5),
  relic('cup', '⚖️', 6),
  relic('tome', '📜', 8),
  relic('boots', '👢', 6, false, 3),
  relic('banner', '🚩', 0),
  relic('pouch', '👝', 4),
  relic('maw', '🫃', 3, true),
  relic('heart', '🪨', 3, true),
  relic('wyrm', '🐲', 3, true),
  relic('scythe', '⚰️', 5, true),
  relic('phylactery', '🔮', 3, true),
  relic('horn', '😈', 5, true),
  relic('moonseal', '🌕', 4, true),
];
export type RelicId = (typeof ALL)[number]['id'];
export const RELICS: readonly Relic[] = ALL;
export const RELIC_BY_ID: Readonly<Record<string, Relic>> = Object.fromEntries(RELICS.map((r) => [r.id, r]));

export function relicLevel(city: City, id: RelicId): number {
  return city.relics[id] ?? 0;
}

/** The share by which a relic of the city raises its bonus. */
export function relicBonus(city: City, id: RelicId): number {
  return (RELIC_BY_ID[id]?.step ?? 0) * relicLevel(city, id);
}

/** Relics by whose set the city is stronger: all three held, and all three complete. */
export interface RelicSet {
  readonly id: string;
  readonly name: string;
  readonly icon: string;
  readonly relics: readonly RelicId[];
  readonly kind: 'atk' | 'hp' | 'tax' | 'xp';
  readonly have: number;
  readonly full: number;
}
const relicSet = (id: string, icon: string, relics: readonly RelicId[], kind: RelicSet['kind']): RelicSet => ({
  id,
  name: t(`col.set.${id}.name`),
  icon,
  relics,
  kind,
  have: 0.02,
  full: 0.02,
});
export const COLLECTION_SETS: readonly RelicSet[] = [
  relicSet('dragon', '🐲', ['fang', 'wyrm', 'horn'], 'atk'),
  relicSet('sacred', '🛡️', ['chalice', 'heart', 'banner'], 'hp'),
  relicSet('merchant', '💰', ['cup', 'maw', 'boots'], 'tax'),
  relicSet('lore', '📜', ['tome', 'scythe', 'phylactery'], 'xp'),
];
