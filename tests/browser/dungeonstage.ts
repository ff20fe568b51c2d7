import { DUNGEONS } from '../../src/core/tables/dungeons';
import type { DungeonRunRecord, RunMember, RunSetup } from '../../src/core/types/dungeon';
import { runResult } from '../../src/game/dungeon/dungeonsim';
import { openTzTour, openTzView } from '../../src/modes/dungeon/open';
import type { DungeonViewConfig } from '../../src/modes/dungeon/types';
import { roomStage } from './rooms';

/** Runs in the page: a dungeon's view with a clock in the test's hands. */

/** What the camera looks at, as the room's sound is told. */
const seen = { x: 0, z: 0 };
const rooms = roomStage({ audio: { frame: (_, { x, z }) => Object.assign(seen, { x, z }) } });

const TEAM: readonly (readonly [string, string, RunMember['role'], number])[] = [
  ['Alara', 'tank', 'tank', 1.9],
  ['Bora', 'warrior', 'melee', 1.9],
  ['Ceren', 'ranger', 'range', 9],
  ['Deniz', 'priest', 'heal', 8],
  ['Ece', 'mage', 'range', 8],
  ['Fırat', 'rogue', 'melee', 1.9],
];

/** A team as strong as the dungeon's measure, or so many times stronger. */
function setup(d: number, seed: number, strength: number): RunSetup {
  const team = TEAM.map(([n, c, role, rg], i): RunMember => {
    const hp = 1000 * strength * (role === 'tank' ? 1.6 : 1);
    return { id: i + 1, n, c, L: 120, hp, cd: 1, dps: 100 * strength, rg, sp: 4.2, pot: 2, role, rgn: 0 };
  });
  return { d, seed, ref: { dps: 100, hp: 1000 }, team, lv: 3 };
}

const stage = {
  ...rooms,
  seen,
  get playing(): boolean {
    return rooms.playing;
  },
  setup,
  open(set: RunSetup, more: Partial<DungeonViewConfig> = {}): void {
    const { icon = '', name = '' } = DUNGEONS[set.d] ?? {};
    rooms.stage.show((host) => openTzView(host, { set, title: `${icon} ${name}`, ...more }));
  },
  tour(d: number, pow = 1): void {
    rooms.stage.show((host) => openTzTour(host, d, pow));
  },
  /** Until the land stands. */
  async ready(): Promise<void> {
    while (document.querySelector('#tzv.loading')) await new Promise((done) => setTimeout(done, 20));
  },
  press: (part: string): void => document.querySelector<HTMLElement>(`#tzv ${part}`)?.click(),
  /** How the rules have the run end, and what the city writes down of it. */
  result: runResult,
  record(set: RunSetup): DungeonRunRecord {
    const { t, ok, room } = runResult(set);
    return { t: 0, d: set.d, ok, names: [], fallen: 0, room, gold: 1234, cut: 300, xp: 90, dur: t, set };
  },
  text: (part: string): string => document.querySelector(`#tzv ${part}`)?.textContent ?? '',
};

declare global {
  interface Window {
    tz: typeof stage;
  }
}
window.tz = stage;
