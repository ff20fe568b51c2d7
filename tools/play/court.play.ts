import { COURT_PLAN_MODES, COURT_PRESETS } from '../../src/game/court/courtgen';
import { siegeOutcome } from '../../src/game/court/siege/outcome';
import type { CourtOutcome } from '../../src/game/court/siege/types';
import { ARMIES, setupOf } from './armies';
import { besiege, type Lord } from './besieger';

/**
 * Lords besiege courts of cities as strong as their own: `npm run play -- court [sieges for each] [stone level]`. It prints
 * the mean of the stars, how often there was at least one, and how often there were three.
 */

const LEVELS = [1, 3, 5, 8, 12] as const;
const LORDS: readonly Lord[] = ['plain', 'keen'];
function tell(title: string, ends: readonly CourtOutcome[]): void {
  const part = (fits: (one: CourtOutcome) => boolean): string =>
    `${Math.round((100 * ends.filter(fits).length) / ends.length)} %`.padStart(6);
  const mean = (of: (one: CourtOutcome) => number): number => ends.reduce((n, one) => n + of(one), 0) / ends.length;
  console.log(
    title.padEnd(22),
    mean(({ stars }) => stars).toFixed(2),
    part(({ stars }) => stars > 0),
    part(({ stars }) => stars === 3),
    `down ${Math.round(100 * mean(({ pct }) => pct))} %`.padEnd(10),
    `stone ${part(({ hq }) => hq)}`,
    `${Math.round(mean(({ t }) => t))} s`.padStart(6),
    `fallen ${mean(({ fallen }) => fallen.length).toFixed(1)}`,
  );
}

export function play([sieges = '6', level]: readonly string[]): void {
  const levels = level ? [Number(level)] : LEVELS;
  const ends: { lv: number; lord: Lord; preset: string; army: string; mode: string; end: CourtOutcome }[] = [];
  for (const lv of levels) {
    for (const lord of LORDS) {
      for (const preset of COURT_PRESETS) {
        for (const army of ARMIES) {
          for (let seed = 1; seed <= Number(sieges); seed++) {
            const mode = COURT_PLAN_MODES[seed % COURT_PLAN_MODES.length] ?? 'flat';
            const su = setupOf(lv, preset, army, seed);
            ends.push({ lv, lord, preset, army, mode, end: siegeOutcome(besiege(su, lord, mode), su) });
          }
        }
      }
    }
  }
  console.log('                       stars   won three');
  for (const by of ['lv', 'preset', 'army', 'mode'] as const) {
    for (const lord of LORDS) {
      for (const value of new Set(ends.map((one) => one[by]))) {
        const some = ends.filter((one) => one[by] === value && one.lord === lord).map(({ end }) => end);
        tell(`${lord} ${by} ${value}`, some);
      }
    }
  }
}
