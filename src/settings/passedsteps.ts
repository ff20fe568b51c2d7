import { readSetting, writeSetting } from './store';

/**
 * What a lord was advised on this device and hasn't done, with the first and the last day on which he had it before him. Whoever has
 * passed it over on an earlier day needs only a moment of the next one to do it again.
 */

const PASSED = 'vd_steps_passed';
const MOST = 20;

type Passed = readonly (readonly [step: string, first: string, last: string])[];

function passed(): Passed {
  try {
    const known: unknown = JSON.parse(readSetting(PASSED) ?? '[]');
    return Array.isArray(known) ? (known as Passed) : [];
  } catch {
    return [];
  }
}

/** Of what is no task he needn't be told again on the first day either: `soon`. */
export const stepsBack = (step: string, day: string, soon = false): boolean =>
  passed().some(([one, first, last]) => one === step && last === day && (soon || first !== day));

export function notePassed(step: string, day: string): void {
  const known = passed();
  const [, first = day, last] = known.find(([one]) => one === step) ?? [];
  if (last !== day)
    writeSetting(PASSED, JSON.stringify([...known.filter(([one]) => one !== step), [step, first, day]].slice(-MOST)));
}

export function noteTaken(step: string): void {
  const known = passed();
  if (known.some(([one]) => one === step)) writeSetting(PASSED, JSON.stringify(known.filter(([one]) => one !== step)));
}
