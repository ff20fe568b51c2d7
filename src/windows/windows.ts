import { buttonOf } from './action';
import { CubePanel } from './cube/panel';
import { AccountWindow } from './dialogs/account';
import { CrewWindow } from './dialogs/crew';
import { DailyWindow } from './dialogs/daily';
import { EventsWindow } from './dialogs/events';
import { OfflineWindow } from './dialogs/offline';
import { GuideWindow, RulesWindow, StatsWindow } from './dialogs/pages';
import { SpeedWindow } from './dialogs/speed';
import type { Doors, OwnDoors } from './doors';
import { Tours } from './kit/rooms';
import type { LATER_WINDOWS } from './laterwindows';
import { HeroesTab } from './manage/heroes';
import { LogTab } from './manage/log';
import { ManageTab } from './manage/manage';
import { SidePanel } from './selection/frame';
import type { Ui } from './ui';
import type { UiWindow } from './uitypes';

/**
 * The dialogs, tabs and panels that need nothing but the interface. A new one is its own file and a line here: its buttons
 * work, its `update` runs, and everybody finds it as `ui.windows.name`. Windows that live from the session stand in
 * `app/windows.ts`.
 */
const WINDOWS = {
  account: AccountWindow,
  crew: CrewWindow,
  cube: CubePanel,
  daily: DailyWindow,
  events: EventsWindow,
  guide: GuideWindow,
  heroes: HeroesTab,
  log: LogTab,
  manage: ManageTab,
  offline: OfflineWindow,
  rules: RulesWindow,
  side: SidePanel,
  speed: SpeedWindow,
  stats: StatsWindow,
  tours: Tours,
} as const satisfies Kinds;

type Kinds = Readonly<Record<string, new (ui: Ui) => UiWindow>>;
type Made<T extends Kinds> = { readonly [K in keyof T]: InstanceType<T[K]> };

export type Windows = Made<typeof WINDOWS> & Partial<Made<typeof LATER_WINDOWS>> & Doors & Partial<OwnDoors>;

type AllDoors = Doors & OwnDoors;

/** Gives the buttons of a window their actions, and its clock its time. */
export function addWindow<K extends string>(
  ui: Ui,
  name: K,
  window: UiWindow & (K extends keyof AllDoors ? AllDoors[K] : unknown),
): void {
  for (const [act, action] of Object.entries(window.actions ?? {})) {
    if (ui.actions.has(act)) throw new Error(`Two windows answer the button "${act}".`);
    ui.actions.set(act, buttonOf(action));
  }
  if (window.update) ui.clocked.push(window);
  Object.assign(ui.windows, { [name]: window });
}

/** Builds them all: cheap, since none touches the page before it opens. */
export function addWindows(ui: Ui, kinds: Kinds = WINDOWS): void {
  for (const [name, Kind] of Object.entries(kinds)) addWindow(ui, name, new Kind(ui));
}
