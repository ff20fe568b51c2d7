import { readChoice, readFlag, writeFlag, writeSetting } from './store';

/** What the player chose to see and hear of his heroes and his city. Each lasts for this device. */

const FLAGS = {
  arms: ['vd_arms', true],
  /** Asks the alliance for help with long builds by itself. */
  assist: ['vd_assist', false],
  heroLabels: ['vd_hlabels', true],
  labels: ['vd_labels', true],
  loot: ['vd_loot', true],
  rude: ['vd_rude', true],
  skfx: ['vd_skfx', true],
  skfxNew: ['vd_sknew', true],
  sksfx: ['vd_sksfx', true],
  murals: ['vd_mur', true],
  /** Small letters are larger than usual. */
  print: ['vd_print', false],
} as const;

const OFFERS = {
  chat: ['off', 'norm', 'lots'],
  orient: ['auto', 'land', 'free'],
  otherMurals: ['all', 'ally', 'off'],
  road: ['light', 'stone'],
  twist: ['off', 'normal', 'invert'],
} as const;

const KEYS = {
  chat: ['vd_chat', 'norm'],
  orient: ['vd_orient', 'auto'],
  otherMurals: ['vd_muro', 'all'],
  road: ['vd_road', 'light'],
  twist: ['vd_twist', 'normal'],
} as const;

export type Flag = keyof typeof FLAGS;
export type Choice = keyof typeof OFFERS;
type Choices = { [K in Choice]: (typeof OFFERS)[K][number] };

const keysOf = <T extends object>(record: T) => Object.keys(record) as (keyof T)[];

const flags = Object.fromEntries(
  keysOf(FLAGS).map((name) => [name, readFlag(FLAGS[name][0], FLAGS[name][1])]),
) as Record<Flag, boolean>;
const choices = Object.fromEntries(
  keysOf(KEYS).map((name) => [name, readChoice<string>(KEYS[name][0], OFFERS[name]) ?? KEYS[name][1]]),
) as Choices;

export const isOn = (name: Flag): boolean => flags[name];
export const chosen = <K extends Choice>(name: K): Choices[K] => choices[name];
export const choicesOf = <K extends Choice>(name: K): (typeof OFFERS)[K] => OFFERS[name];

export function turn(name: Flag, on: boolean): void {
  flags[name] = on;
  writeFlag(FLAGS[name][0], on);
}

/** Keeps one of the offered values; anything else changes nothing. */
export function choose(name: Choice, value: string): void {
  if (!(choicesOf(name) as readonly string[]).some((one) => one === value)) return;
  Object.assign(choices, { [name]: value });
  writeSetting(KEYS[name][0], value);
}
