import { readSetting, writeSetting } from '../../settings/store';

/** The last look at a city that a New Age has left behind, for the page that comes after it. */

const PICTURE = 'vd_oldcity';

interface Kept {
  readonly at: number;
  readonly picture: string;
}

/** `at`: seconds of that city. */
export function keepOldCity(at: number, picture: string): void {
  writeSetting(PICTURE, JSON.stringify({ at: Math.round(at), picture } satisfies Kept));
}

/** The picture of the city that ended then; empty where none could be kept. */
export function oldCityPicture(at: number): string {
  try {
    const kept = JSON.parse(readSetting(PICTURE) || 'null') as Kept | null;
    return kept?.at === at ? kept.picture : '';
  } catch {
    return '';
  }
}
