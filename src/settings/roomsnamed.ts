import { readSetting, writeSetting } from './store';

/** Rooms to which a lord was led on this device, after the day on which that was last: each is named once, and one a day. */

const NAMED = 'vd_rooms_named';

const words = (): readonly string[] => (readSetting(NAMED) ?? '').split(' ');

export const mayNameRoom = (room: string, day: string): boolean => {
  const [last, ...named] = words();
  return last !== day && !named.includes(room);
};

export function noteRoomNamed(room: string, day: string): void {
  const [, ...named] = words();
  writeSetting(NAMED, [day, ...new Set([...named, room])].join(' '));
}
