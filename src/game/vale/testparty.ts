/*
 * Supplies a fixed party whose members share one set of middling values and differ in class,
 * attack, range and health.
 */
import type { TitanHeroSpec } from './types';

/** Four plain heroes for tests: a fighter, an archer, a mage and a healer. */

const HERO: Omit<TitanHeroSpec, 'id' | 'cls' | 'attack' | 'range' | 'hp'> = {
  city: 0,
  name: 'Ada',
  sex: 'f',
  level: 10,
  atk: 20,
  guard: 1,
  cd: 1,
  crit: 0.05,
  regen: 0,
  speed: 4.2,
  kit: [],
  sk: [],
  skp: 1,
  trait: 'normal',
  power: 800,
  weapon: 1,
  armor: 1,
  rank: 0,
};

/**
 * The place in the list is the slot that tests rely on: warrior 0, ranger 1, mage 2, priest 3.
 */
export const PARTY: readonly TitanHeroSpec[] = [
  { ...HERO, id: 1, cls: 'warrior', attack: 'melee', range: 1.9, hp: 400 },
  { ...HERO, id: 2, cls: 'ranger', attack: 'ranged', range: 7, hp: 300 },
  { ...HERO, id: 3, cls: 'mage', attack: 'magic', range: 6.5, hp: 250 },
  { ...HERO, id: 4, cls: 'priest', attack: 'magic', range: 6.5, hp: 280, role: 'heal' },
];
