import { applyEffects, type Built, siteEffects } from '../map/hexres';
import { placeFx, SITE_FX_DEFAULTS, type SiteFx } from '../map/sites';
import { skySiteFx } from '../map/skysites';
import { isRealm } from '../state/city';
import type { City } from '../types/city';

/** Everything that lasts and changes a city's rules: its place, its land, and what the New Realm's powers lend it. */

interface CityMods extends SiteFx {
  /** Factor of all damage that its heroes deal to bosses; `boss` is the chance that one comes. */
  bossDmg: number;
}

/** How much a title of the Realm Lord changes. */
export const TITLE_BONUS = 0.1;

const NOTHING_BUILT: Built = [];

/** All that the effects are worked out from. Land records are replaced as a whole, improvements may change in place. */
interface Grounds {
  x: number;
  y: number;
  spot: string | undefined;
  land: City['terr'];
  built: Built;
  title: string;
  hill: number;
  keep: number;
}

const titleOf = ({ throne, time }: City): string => (throne && throne.end > time ? throne.id : '');
const placeOf = (city: City): City['site'] => (isRealm(city) ? (city.sky ?? city.site) : city.site);

function sameBuilt(a: Built, b: Built): boolean {
  if (a.length !== b.length) return false;
  for (let k = 0; k < a.length; k++) {
    const [one, other] = [a[k], b[k]];
    if (one?.i !== other?.i || one?.id !== other?.id || one?.lv !== other?.lv) return false;
  }
  return true;
}

function stillHolds(was: Grounds, city: City): boolean {
  const place = placeOf(city);
  return (
    was.x === (place?.x ?? -1) &&
    was.y === (place?.y ?? -1) &&
    was.spot === place?.spot &&
    was.land === city.terr &&
    was.title === titleOf(city) &&
    was.hill === (city.pvp?.hill ?? 0) &&
    was.keep === (city.pvp?.keep?.b ?? 0) &&
    sameBuilt(was.built, city.tes ?? NOTHING_BUILT)
  );
}

function groundsOf(city: City): Grounds {
  const place = placeOf(city);
  return {
    x: place?.x ?? -1,
    y: place?.y ?? -1,
    spot: place?.spot,
    land: city.terr,
    built: (city.tes ?? NOTHING_BUILT).map((row) => ({ ...row })),
    title: titleOf(city),
    hill: city.pvp?.hill ?? 0,
    keep: city.pvp?.keep?.b ?? 0,
  };
}

function workOut(city: City, { land, built, title, hill, keep }: Grounds): CityMods {
  const mods: CityMods = { ...SITE_FX_DEFAULTS, bossDmg: 1 };
  const { sky, site } = city;
  // The copy keeps a record that was changed in place from giving its old effects.
  applyEffects(mods, isRealm(city) && sky ? skySiteFx(sky.x, sky.y) : placeFx(site && { ...site }));
  if (land) applyEffects(mods, siteEffects(land, built));
  // Banner Hills and Sky Keeps pay their alliance's cities in tax and experience.
  for (const share of [hill, keep]) applyEffects(mods, { tax: 1 + share, xp: 1 + share });
  if (title === 'builder') mods.build /= 1 + TITLE_BONUS;
  else if (title === 'hunter') mods.bossDmg *= 1 + TITLE_BONUS;
  else if (title === 'trader') mods.tax *= 1 + TITLE_BONUS;
  else if (title === 'jester') mods.tax *= 1 - TITLE_BONUS;
  return mods;
}

const known = new WeakMap<City, { grounds: Grounds; mods: CityMods }>();

/** The city's lasting effects. Worked out anew only when something that they come from has changed. */
export function cityMods(city: City): Readonly<CityMods> {
  let entry = known.get(city);
  if (!entry || !stillHolds(entry.grounds, city)) {
    const grounds = groundsOf(city);
    entry = { grounds, mods: workOut(city, grounds) };
    known.set(city, entry);
  }
  return entry.mods;
}
