import type { MapDefinition } from './def';
import { derinMagara } from './maps/cave';
import { buyukSelale } from './maps/falls';
import { ormanAcikligi } from './maps/forest';
import { buzulVadisi } from './maps/glacier';
import { ayazZirvesi } from './maps/summit';
import { vitrin } from './maps/vitrin';
import { volkanEtekleri } from './maps/volcano';

/** Every dungeon's land, by the name that the dungeon gives. */
export const DUNGEON_MAPS: Readonly<Record<string, MapDefinition>> = {
  ormanAcikligi,
  volkanEtekleri,
  buyukSelale,
  buzulVadisi,
  ayazZirvesi,
  derinMagara,
  vitrin,
};
