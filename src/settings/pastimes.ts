import { readSetting, writeSetting } from './store';

/** What a lord has been offered for its own sake on this device, after the day on which that was: each thing once a day. */

const HAD = 'vd_pastimes';

export function hadOn(day: string): readonly string[] {
  const [last, ...keys] = (readSetting(HAD) ?? '').split(' ');
  return last === day ? keys : [];
}

/** He has gone there, or has had it before him for long. */
export function noteHad(key: string, day: string): void {
  const had = hadOn(day);
  if (!had.includes(key)) writeSetting(HAD, [day, ...had, key].join(' '));
}
