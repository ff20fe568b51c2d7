import { linkRealm } from '../../core/formulas/formulas';
import { DAY_S, MINUTE_S } from '../../core/spans';
import { citiesOf } from '../../core/state/city';
import { backToTown } from '../../core/state/hero';
import { STEP_DT } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { viewEvents } from './events';
import { takePace } from './pace';
import { restBoosts } from './passing';
import { stepWorld } from './step';
import { aside } from './withcity';

/**
 * How a city goes on without its lord is seen, not remembered. While he plays, a copy of it lives for some minutes by itself, and
 * a time away goes on at the pace of these minutes.
 */

/** Until all are about their business again. */
const SETTLE_MINUTES = 5;
/** Luck evens out over so many. */
export const CALM_MINUTES = 20;

const TICKS_A_MINUTE = Math.round(MINUTE_S / STEP_DT);
const TRIAL_TICKS = (SETTLE_MINUTES + CALM_MINUTES) * TICKS_A_MINUTE;

/** A copy that lives without its lord. */
export interface Trial {
  readonly copy: City;
  ticks: number;
}

/** What he has begun is over there, and whoever marches for him, or lies wounded from it, is at home and well. */
export function beginTrial(root: City): Trial {
  const copy = structuredClone(root);
  linkRealm(copy);
  restBoosts(copy, DAY_S);
  for (const city of citiesOf(copy)) {
    city.muster = 0;
    // Between two steps, so that each minute ends with the same one.
    city.minuteTimer = MINUTE_S - STEP_DT / 2;
    for (const hero of city.heroes) {
      hero.unhappyTime = 0;
      hero.hurt = undefined;
      if (hero.raid === undefined || hero.help !== undefined) continue;
      hero.raid = undefined;
      backToTown(hero);
    }
  }
  return { copy, ticks: 0 };
}

function endMinute(root: City, { copy, ticks }: Trial): void {
  const copies = citiesOf(copy);
  // Whoever would leave waits with it until his lord is there.
  for (const { heroes } of copies) for (const hero of heroes) hero.unhappyTime = 0;
  if (ticks <= SETTLE_MINUTES * TICKS_A_MINUTE) return;
  citiesOf(root).forEach((city, i) => {
    const other = copies[i];
    const minute = other?.incomeHist.at(-1);
    if (!other || !minute) return;
    city.calm = [...(city.calm ?? []), { ...minute }].slice(-CALM_MINUTES);
    takePace(city, other);
  });
}

/** Lets it live on as long as there is `time` for it. False when it has shown enough. */
export function liveTrial(root: City, trial: Trial, time: () => boolean): boolean {
  // The people of another age are gone.
  if (trial.copy.age !== root.age) return false;
  const told = viewEvents.length;
  aside(() => {
    do {
      stepWorld(trial.copy, STEP_DT, true);
      trial.ticks++;
      if (trial.ticks % TICKS_A_MINUTE === 0) endMinute(root, trial);
    } while (trial.ticks < TRIAL_TICKS && time());
  });
  // Nobody sees or hears of it.
  viewEvents.length = told;
  return trial.ticks < TRIAL_TICKS;
}

/** All of it at once. */
export function wholeTrial(root: City): void {
  liveTrial(root, beginTrial(root), () => true);
}
