import { BagWindow } from './dialogs/bagwindow';
import { CollectionWindow } from './dialogs/collection';
import { FightWindow } from './dialogs/fight';
import { InnWindow } from './dialogs/inn';
import { LooksWindow } from './dialogs/looks';
import { PartyWindow } from './dialogs/party';
import { WardrobeWindow } from './dialogs/wardrobe';
import { ZonePickWindow } from './dialogs/zonepick';

/** Dialogs that come right after the first picture; until then their buttons wait. */
export const LATER_WINDOWS = {
  bag: BagWindow,
  collection: CollectionWindow,
  fight: FightWindow,
  inn: InnWindow,
  looks: LooksWindow,
  party: PartyWindow,
  wardrobe: WardrobeWindow,
  zonePick: ZonePickWindow,
} as const;
