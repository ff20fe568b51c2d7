import { rmSync } from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { complain } from './game/faults';
import type { Obey } from './game/owner';

/** Windows has such doors in a place of their own. */
const PLACE = process.platform === 'win32' ? '\\\\?\\pipe' : '';

/** Where the server hears whoever runs it: a file that only his user can open, and no address of the network. */
export const ownerDoor = (folder: string): string => join(PLACE, folder, 'lord.sock');

export interface OwnerOrder {
  readonly words: readonly string[];
  readonly secret: string;
}

/** What came of it: one of both. */
export interface OwnerAnswer {
  readonly done?: string;
  readonly refused?: string;
}

/** An order is one line: on Windows, whoever says that he has ended hears no answer any more. */
async function heard(line: Socket): Promise<OwnerOrder> {
  let order = '';
  line.setEncoding('utf8');
  await new Promise<void>((done) => {
    line.on('data', (part: string) => {
      order += part;
      if (order.endsWith('\n')) done();
    });
  });
  return JSON.parse(order) as OwnerOrder;
}

async function answer(line: Socket, obey: Obey): Promise<OwnerAnswer> {
  const { words, secret } = await heard(line);
  try {
    return { done: await obey(words, secret) };
  } catch (error) {
    return { refused: (error as Error).message };
  }
}

/** Systems cut a longer address, and the door would be another server's. */
const PATH_MAX = PLACE ? 255 : 103;

/** The store must be open already: whoever has it is the only server of this folder, and another one's door is a dead one's. */
export function openOwnerDoor(folder: string, obey: Obey): Server {
  const door = createServer((line) => {
    line.on('error', () => {});
    answer(line, obey).then(
      (told) => line.end(JSON.stringify(told)),
      () => line.destroy(),
    );
  });
  const shut = (why: string): void => complain('"npm run lord" won\'t reach this server', why);
  door.on('error', ({ message }) => shut(message));
  if (Buffer.byteLength(ownerDoor(folder)) > PATH_MAX) {
    shut('the path of its data is too long');
    return door;
  }
  const mask = process.umask(0o177);
  try {
    // On Windows it goes with its server.
    if (!PLACE) rmSync(ownerDoor(folder), { force: true });
    door.listen(ownerDoor(folder));
  } finally {
    process.umask(mask);
  }
  return door;
}
