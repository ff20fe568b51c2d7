import { mulberry32 } from '../../src/core/rand';
import type { FieldFighter } from '../../src/core/types/battle';
import type { BattleRecord } from '../../src/core/types/battlerecord';
import { fieldBattle } from '../../src/game/battles/resolve';
import type { GfxLevel } from '../../src/settings/gfx';

/** Every view of the game, and how a player gets there. */

export interface Way {
  readonly name: string;
  /** Steps in the page that open it from the city; `shell` is all that the running game knows, `ui` its interface. */
  readonly open?: string;
  /** True in the page once it stands. */
  readonly stands?: string;
  /** The lord is in his second city. */
  readonly realm?: true;
  /** A map, painted without the graphics card: it is pushed to and fro, since it rests otherwise. */
  readonly map?: true;
  /** Of the graphics settings, when not the one that a phone starts with. */
  readonly level?: GfxLevel;
  /** The most that it may draw, when that isn't what all views may. */
  readonly triangles?: number;
}

const ROOM = "shell.stage.room !== null && !document.querySelector('.watch.loading')";
const GROWN = "shell.view.wilds.state === 'grown'";
/** Milliseconds that a finger needs from one button to the next. */
const FINGER_MS = 300;
const press = (button: string): string =>
  `await until(() => document.querySelector('${button}:not(:disabled)')); await rest(${FINGER_MS});
    document.querySelector('${button}').click();`;
/** The last three lands are the farthest. */
const PEAKS = 7;

const CLASSES = ['warrior', 'ranger', 'mage', 'priest', 'tank', 'rogue', 'berserker', 'bard'];
const MANY = 24;

/** Two alliances in the open field. */
function fight(): BattleRecord {
  const side = (no: number): FieldFighter[] =>
    Array.from({ length: MANY }, (_, i) => ({
      name: `${no ? 'Foe' : 'Friend'} ${i}`,
      cls: CLASSES[(i + 3 * no) % CLASSES.length] ?? 'warrior',
      level: 40,
      hp: 1400,
      atk: 60,
      cd: 1,
      mk: i % 4 ? 0 : 2,
    }));
  const [ours, theirs] = [side(0), side(1)];
  const { timeline, won } = fieldBattle(mulberry32(5), { f: ours, tac: 'charge' }, { f: theirs, tac: 'wall' }, 150, 4);
  const epic = { kind: 'field', names: ['We', 'They'], gold: 4200, att: 0 } as const;
  return { title: 'The field', ours, theirs, timeline, won, formation: true, lair: 6, epic };
}

export const WAYS: readonly Way[] = [
  { name: 'city' },
  { name: 'city by night', open: 'shell.view.light.dayPhase = 0.75' },
  { name: 'city, lowest level', level: 'low', triangles: 300_000 },
  { name: 'whole land', open: 'shell.view.focus(0, 0, 320)', stands: GROWN },
  { name: 'Bonebreaker Peaks', open: `ui.act('focusZone', '${PEAKS}')`, stands: GROWN },
  { name: 'New Realm', realm: true },
  { name: 'whole New Realm', realm: true, open: 'shell.view.focus(0, 0, 320)', stands: GROWN },
  { name: 'Sky Keep', open: 'ui.windows.tours.keepTour()', stands: ROOM },
  { name: 'Cube Realm', open: 'ui.windows.cube.watch(true)', stands: ROOM },
  { name: 'dungeon', open: 'ui.windows.tours.tzTour(0)', stands: ROOM },
  { name: 'pictures', open: 'ui.windows.tours.resimTour()', stands: ROOM },
  {
    name: 'Stone Court',
    realm: true,
    open: 'ui.windows.kk.open()',
    stands: "document.querySelector('.kk3d') !== null",
  },
  {
    name: 'siege',
    realm: true,
    open: `ui.windows.kk.fullTrial(); ${press('[data-a=deploy]')} await rest(700); ${press('[data-a=go]')}`,
    stands: ROOM,
  },
  {
    name: 'Vale of Titans',
    open: `ui.windows.ax.open(); ${press('[data-axp=auto]')} ${press('[data-axp=go]')}`,
    stands: "document.querySelector('.axf-hud') !== null",
  },
  {
    name: 'arena of a titan',
    open: `ui.windows.ax.open(); ${press('[data-axp=auto]')} ${press('[data-axp=go]')}
      await until(() => shell.stage.room?.run);
      for (const hero of shell.stage.room.run.st.units.slice(0, 4)) Object.assign(hero, { x: 0, z: -186 });`,
    stands: 'shell.stage.room.run.st.seal >= 0',
  },
  { name: 'battle', open: `ui.onWatchFight(${JSON.stringify(fight())})`, stands: 'shell.view.inLair' },
  { name: 'world map', open: "ui.act('world')", stands: "document.querySelector('#world canvas') !== null", map: true },
  { name: 'sky map', open: "ui.act('skyMap')", stands: "document.querySelector('#world canvas') !== null", map: true },
];
