/*
 * Tables that give the court's items, siege engines and roles their colour or emoji. A full Record
 * won't compile until a new kind has its entry; ITEM_ICONS is Partial, so wall, gate and moat give
 * undefined there and its readers must allow for that.
 */
import type { CourtEngineKind } from '../../../core/tables/courtgrid';
import type { CourtRole } from '../../../core/types/siege';
import type { CourtKind } from '../../../game/court/siege/types';

/** How things of the court look on the flat plan. */

export const ITEM_COLORS: Readonly<Record<CourtKind, string>> = {
  hq: '#4a7f9c',
  store: '#3f6fb4',
  barracks: '#8a5a34',
  wall: '#b9ab90',
  gate: '#c98b3c',
  moat: '#2f6d9a',
  watch: '#8d7b55',
  bastion: '#6f6a66',
  ballista: '#96653a',
  flame: '#a8452a',
  frost: '#4c8fb0',
  catapult: '#7a6a4a',
  missile: '#8c3f6c',
  spike: '#7d5a4a',
  icetrap: '#5f9fb5',
  barrel: '#8f5c2c',
  tar: '#3a3230',
  net: '#8f8458',
  bomb: '#57404a',
  lurk: '#5d3f7a',
};

/** Walls and moats speak by their colour alone. */
export const ITEM_ICONS: Readonly<Partial<Record<CourtKind, string>>> = {
  hq: '🪨',
  store: '💠',
  barracks: '⛺',
  watch: '🗼',
  bastion: '🏰',
  ballista: '🎯',
  flame: '🔥',
  frost: '❄️',
  catapult: '☄️',
  missile: '🚀',
  spike: '🔱',
  icetrap: '🧊',
  barrel: '🧨',
  tar: '🛢️',
  net: '🕸️',
  bomb: '💣',
  lurk: '👁️',
};

/**
 * Keyed by engine kinds, not item kinds: `cat` has the same emoji as the `catapult` item, while
 * `bal` and `ballista` differ.
 */
export const ENGINE_ICONS: Readonly<Record<CourtEngineKind, string>> = { cat: '☄️', ram: '🐏', bal: '🏹', tower: '🪜' };

export const ROLE_COLORS: Readonly<Record<CourtRole, string>> = {
  tank: '#7f93b5',
  melee: '#d99a4e',
  ranged: '#7fbf62',
  heal: '#f2f2e6',
  buff: '#e8cf5a',
  ward: '#a98be0',
};
