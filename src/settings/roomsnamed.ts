import { readSetting, writeSetting } from './store';

/**
 * Rooms that a lord has been told of on this device, after the day on which that was last: each is named once, and one a day. One
 * that he hasn't entered yet stays for the rest of that day.
 */

const NAMED = 'vd_rooms_named';
const SHOWN = '?';

const words = (): readonly string[] => (readSetting(NAMED) ?? '').split(' ');

export function mayNameRoom(room: string, day: string): boolean {
  const [last, ...named] = words();
  const shown = named.includes(SHOWN + room);
  return last === day ? shown : !shown && !named.includes(room);
}

/** He has had it before his eyes today, and hasn't gone there. */
export function isRoomShown(room: string, day: string): boolean {
  const [last, ...named] = words();
  return last === day && named.includes(SHOWN + room);
}

function note(room: string, day: string, entered: boolean): void {
  const [, ...named] = words();
  const others = named.filter((one) => one !== room && one !== SHOWN + room);
  const all = [day, ...others, entered ? room : SHOWN + room].join(' ');
  // It is noted as long as it stands there.
  if (all !== readSetting(NAMED)) writeSetting(NAMED, all);
}

export const noteRoomNamed = (room: string, day: string): void => note(room, day, true);
/** Whoever has just entered it isn't told again, though it stood there until then. */
export function noteRoomShown(room: string, day: string): void {
  if (!words().includes(room)) note(room, day, false);
}
