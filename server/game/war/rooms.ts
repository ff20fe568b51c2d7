import { type Aid, openAid } from './aid';
import { type BossFights, openBossFights } from './bossfights';
import type { WarDesk } from './desk';
import { type Fallen, openFallen, openHurt } from './fallen';
import { type Nests, openNests } from './nests';
import { type Nights, openNights } from './nights';
import { openParties, type Parties } from './parties';
import { openRaids, type Raids } from './raids';
import { openRallies, type Rallies } from './rallies';
import { openScouts, type Scouts } from './scouts';
import { openStrikes } from './strikes';
import { openThreats, type Threats } from './threats';
import { openBosses, type WorldBosses } from './worldbosses';

/** All that goes on in the wars of the lords, each kind with its own tables. */
export interface WarRooms extends WarDesk {
  readonly parties: Parties;
  readonly aid: Aid;
  readonly raids: Raids;
  readonly bosses: WorldBosses;
  readonly fights: BossFights;
  readonly nests: Nests;
  readonly rallies: Rallies;
  readonly threats: Threats;
  readonly nights: Nights;
  readonly scouts: Scouts;
  readonly fallen: Fallen;
  readonly hurt: Fallen;
}

export function openRooms(desk: WarDesk): WarRooms {
  const { db, play } = desk;
  const fallen = openFallen(db, play);
  const hurt = openHurt(db, play);
  const parties = openParties(desk);
  const aid = openAid(desk, parties);
  const raids = openRaids({ ...desk, parties, aid, fallen });
  const strike = openStrikes({ ...desk, parties, aid, fallen });
  const bosses = openBosses(desk, strike);
  const fights = openBossFights({ ...desk, parties, bosses, hurt });
  const nests = openNests(desk, { parties, hurt });
  return {
    ...desk,
    parties,
    aid,
    raids,
    bosses,
    fights,
    nests,
    fallen,
    hurt,
    rallies: openRallies(desk, { parties, raids, fights, nests }),
    threats: openThreats(desk, strike),
    nights: openNights(desk, { aid, hurt }),
    scouts: openScouts(desk),
  };
}
