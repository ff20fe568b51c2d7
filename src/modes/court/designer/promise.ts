import type { CourtSetup } from '../../../core/types/siege';
import { courtTerrain } from '../../../game/court/court';
import { makeCourtSetup } from '../../../game/court/courtarmy';
import { courtLayout } from '../../../game/court/courtgen';

/** What a court can become, for a lord who has none yet; `npm run sheets court` paints it for those who wait. */

const PROMISE = { terr: 12, lv: 9, variant: 3 } as const;

export function promisedSetup(ref: CourtSetup['ref']): CourtSetup {
  const { terr, lv, variant } = PROMISE;
  const layout = courtLayout('ring', lv, courtTerrain(terr), undefined, 0, lv, variant);
  return makeCourtSetup({ terr, layout, ref, guards: [], fill: 1 }, [], 1);
}
