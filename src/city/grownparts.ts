/*
 * Gathers the models, figures, gates and effects of a grown city in one constant object, so that
 * the single dynamic import in grown.ts brings them together. Code elsewhere reaches them through
 * grownParts, which may give null, or through neededParts, which throws before the load has ended.
 * A module of the first picture that imported this one for its values, and not just for its type,
 * would pull all of it into its own load and undo the split.
 */
import { ZoneEffects } from '../art/combat/zones';
import { LabMachinery } from '../art/figures/labmachinery';
import { MechFleet } from '../art/figures/mech/fleet';
import { forgeMech, mechFighter } from '../art/figures/mech/statue';
import { MinerHeadLamp } from '../art/figures/minelamp';
import { DIG_STRIKE, MinerFigure } from '../art/figures/miner';
import { defenceGlowGeometry, towerMuzzle } from '../art/models/buildings/defence';
import { buildBuildingMesh } from '../art/models/buildings/dispatch';
import { homePorchSeat } from '../art/models/buildings/home';
import { labGlowGeometry } from '../art/models/buildings/labglow';
import { mechworksLayout } from '../art/models/buildings/mechworks';
import { missileSpread } from '../art/models/buildings/missile';
import { buildHeroGeometry } from '../art/models/heroes/assembly';
import { weaponGeometry } from '../art/models/heroes/weapons';
import { mechScale } from '../art/models/mech/rig';
import { dropEpicCard, epicBar, syncEpicBar } from './battles/epicbar';
import { CityStoneView } from './buildings/citystone';
import { PortalScene } from './buildings/scene';
import { syncAddons } from './buildings/walladdons';
import { DungeonGates } from './gates/dungeongates';
import { ValeGate } from './gates/moongate';
import { ridgePass } from './gates/ridgepass';
import { SkyGate } from './gates/skygate';
import { buildTimeless } from './ground/belts';
import { MineEntrance } from './ground/depths';
import { mineMouthGeometry } from './ground/minemouth';
import { RealmIsle } from './isle/isle';
import { findChimneys, hasChimney } from './life/chimneys';
import { ComboFxPool } from './life/relicpool';
import { bossImpact, procStrike, wbBlastFx, wbCastFx, wbFx } from './monsters/bossfx';

/** Everything that a grown city shows and a lord's first one doesn't, in one file: `grown.ts` loads it. */
export const GROWN_PARTS = {
  buildBuildingMesh,
  buildHeroGeometry,
  weaponGeometry,
  // What moves, shines and smokes on buildings
  defenceGlowGeometry,
  towerMuzzle,
  missileSpread,
  labGlowGeometry,
  mechworksLayout,
  LabMachinery,
  findChimneys,
  hasChimney,
  homePorchSeat,
  PortalScene,
  MineEntrance,
  mineMouthGeometry,
  MinerFigure,
  MinerHeadLamp,
  DIG_STRIKE,
  MechFleet,
  forgeMech,
  mechFighter,
  mechScale,
  ValeGate,
  // What great bosses do
  bossImpact,
  procStrike,
  wbBlastFx,
  wbCastFx,
  wbFx,
  // Feats of heroes, and cards of battles
  ZoneEffects,
  ComboFxPool,
  dropEpicCard,
  epicBar,
  syncEpicBar,
  ridgePass,
  // The New Realm
  RealmIsle,
  CityStoneView,
  syncAddons,
  DungeonGates,
  SkyGate,
  buildTimeless,
} as const;

/**
 * Taken from the object itself, so a new entry above is known to callers at once and no second
 * list has to be kept. Where the values shall stay in their own file, import it with `import
 * type`: that vanishes at run time, and so grown.ts can name the type without loading anything.
 */
export type GrownParts = typeof GROWN_PARTS;
