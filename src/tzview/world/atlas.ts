import type { MapDefinition } from './def';
import { buzulVadisi } from './maps/buzul';
import { derinMagara } from './maps/magara';
import { ormanAcikligi } from './maps/orman';
import { buyukSelale } from './maps/selale';
import { vitrin } from './maps/vitrin';
import { volkanEtekleri } from './maps/volkan';
import { ayazZirvesi } from './maps/zirve';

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
