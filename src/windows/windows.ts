import { buttonOf } from './action';
import { CubePanel } from './cube/panel';
import { AccountWindow } from './dialogs/account';
import { BagWindow } from './dialogs/bagwindow';
import { CollectionWindow } from './dialogs/collection';
import { CrewWindow } from './dialogs/crew';
import { DailyWindow } from './dialogs/daily';
import { EventsWindow } from './dialogs/events';
import { FightWindow } from './dialogs/fight';
import { InnWindow } from './dialogs/inn';
import { LooksWindow } from './dialogs/looks';
import { OfflineWindow } from './dialogs/offline';
import { GuideWindow, RulesWindow, StatsWindow } from './dialogs/pages';
import { PartyWindow } from './dialogs/party';
import { SpeedWindow } from './dialogs/speed';
import { WardrobeWindow } from './dialogs/wardrobe';
import { ZonePickWindow } from './dialogs/zonepick';
import type { Doors, OwnDoors } from './doors';
import { Tours } from './kit/rooms';
import { HeroesTab } from './manage/heroes';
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
  bag: BagWindow,
  collection: CollectionWindow,
  crew: CrewWindow,
  cube: CubePanel,
  daily: DailyWindow,
  events: EventsWindow,
  fight: FightWindow,
  guide: GuideWindow,
  heroes: HeroesTab,
  inn: InnWindow,
  looks: LooksWindow,
  manage: ManageTab,
  offline: OfflineWindow,
  party: PartyWindow,
  rules: RulesWindow,
  side: SidePanel,
  speed: SpeedWindow,
  stats: StatsWindow,
  tours: Tours,
  wardrobe: WardrobeWindow,
  zonePick: ZonePickWindow,
} as const satisfies Readonly<Record<string, new (ui: Ui) => UiWindow>>;

export type Windows = { readonly [K in keyof typeof WINDOWS]: InstanceType<(typeof WINDOWS)[K]> } & Doors &
  Partial<OwnDoors>;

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
export function addWindows(ui: Ui): void {
  for (const [name, Kind] of Object.entries(WINDOWS)) addWindow(ui, name, new Kind(ui));
}
