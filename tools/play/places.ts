import { pickSkySite, skySiteTags } from '../../src/core/map/skysites';
import { mulberry32 } from '../../src/core/rand';
import { isleTerrainAt } from '../../src/game/land/isleterrain';

interface Place {
  readonly x: number;
  readonly y: number;
  readonly river: boolean;
  readonly tags: readonly string[];
}

const DRAWS = 400;

/** Places for a New Realm, drawn as the game does: each kind of isle once with a river and once without, where there is one. */
export function kindsOfPlaces(seed: number): Place[] {
  const random = mulberry32(seed);
  const seen = new Set<string>();
  const places: Place[] = [];
  for (let n = 0; n < DRAWS; n++) {
    const site = pickSkySite([], random);
    if (!site) continue;
    const river = isleTerrainAt(site).river !== null;
    const tags = skySiteTags(site.x, site.y);
    const fresh = tags.map((tag) => `${tag} ${river}`).filter((kind) => !seen.has(kind));
    if (fresh.length === 0) continue;
    for (const kind of fresh) seen.add(kind);
    places.push({ ...site, river, tags });
  }
  return places;
}
