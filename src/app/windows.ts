import type { Behind, OwnDoors } from '../windows/doors';
import { addWindow } from '../windows/windows';
import type { Shell } from './context';
import { allianceWindow, buildHelp, chatPanel } from './doors/alliance';
import { stoneCourt } from './doors/courtdoor';
import { friends } from './doors/friends';
import { gemShop } from './doors/gems';
import { heroMarket } from './doors/heromarket';
import { muralWalls } from './doors/mural';
import { pvpBattles } from './doors/pvp';
import { realmRace } from './doors/race';
import { moonRanking, rankings } from './doors/rankings';
import { parvelite } from './doors/tokens';
import { valeDoor } from './doors/vale';
import { warReports } from './doors/warreports';

/**
 * The windows that live from the session: alliance, market, rankings and their kind. A new one is its own file and a line
 * here; its type in `Doors` lets other panels lead to it as `ui.windows.name`. What belongs to the lord alone returns nothing
 * while he watches another city.
 */
const WINDOWS: { readonly [K in keyof OwnDoors]: (shell: Shell) => Behind<K> | undefined } = {
  ax: valeDoor,
  friends,
  social: allianceWindow,
  chat: chatPanel,
  assist: buildHelp,
  gems: gemShop,
  kk: stoneCourt,
  moon: moonRanking,
  mural: muralWalls,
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
