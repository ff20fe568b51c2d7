import type { Behind, Doors, OwnDoors } from '../panels/doors';
import type { UiWindow } from '../panels/uitypes';
import { addWindow } from '../panels/windows';
import { allianceWindow, buildHelp, chatPanel } from './alliance';
import type { Shell } from './context';
import { stoneCourt } from './courtdoor';
import { friends } from './friends';
import { gemShop } from './gems';
import { heroMarket } from './heromarket';
import { pvpBattles } from './pvp';
import { realmRace } from './race';
import { moonRanking, rankings } from './rankings';
import { parvelite } from './tokens';
import { valeDoor } from './vale';
import { warReports } from './warreports';

/**
 * The windows that live from the session: alliance, market, rankings and their kind. A new one is its own file and a line
 * here; its type in `Doors` lets other panels lead to it as `ui.windows.name`. What belongs to the lord alone returns nothing
 * while he watches another city.
 */
const WINDOWS: { readonly [K in keyof OwnDoors]: (shell: Shell) => Behind<K> | undefined } & {
  readonly [K in 'ax' | 'moon' | 'ranks' | 'reports']: (shell: Shell) => Doors[K] & UiWindow;
} = {
  ax: valeDoor,
  friends,
  social: allianceWindow,
  chat: chatPanel,
  assist: buildHelp,
  gems: gemShop,
  kk: stoneCourt,
  moon: moonRanking,
  pvp: pvpBattles,
  race: realmRace,
  ranks: rankings,
  reports: warReports,
  tok: parvelite,
  xfer: heroMarket,
};

export function addOnlineWindows(shell: Shell): void {
  for (const [name, make] of Object.entries(WINDOWS)) {
    const window = make(shell);
    if (window) addWindow(shell.ui, name, window);
  }
}
