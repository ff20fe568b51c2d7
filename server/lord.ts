import './oldnode';
import { connect } from 'node:net';
import { createInterface } from 'node:readline/promises';
import { Writable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { OWNER_HELP } from './game/owner';
import { type OwnerAnswer, type OwnerOrder, ownerDoor } from './ownerdoor';
import { readSettings } from './settings';

/** `npm run lord`: what whoever runs the server orders it, while it runs. */

/** From the keyboard, unseen, or from a file or program; never among the words, which everybody on this machine can read. */
async function readSecret(): Promise<string> {
  if (!process.stdin.isTTY) return (await text(process.stdin)).replace(/\r?\n$/, '');
  process.stderr.write('New password: ');
  const unseen = new Writable({ write: (_chunk, _coding, done) => done() });
  const keyboard = createInterface({ input: process.stdin, output: unseen, terminal: true });
  const typed = await keyboard.question('').catch(() => null);
  keyboard.close();
  process.stderr.write('\n');
  // Whoever breaks it off has thought better of it.
  return typed ?? process.exit(1);
}

async function tell(folder: string, order: OwnerOrder): Promise<OwnerAnswer> {
  const line = connect(ownerDoor(folder));
  line.write(`${JSON.stringify(order)}\n`);
  try {
    return JSON.parse(await text(line)) as OwnerAnswer;
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EACCES') return { refused: 'Only the user who runs the server may do that.' };
    return { refused: `No server runs with ${folder} (VANDRITH_DATA).` };
  }
}

const words = process.argv.slice(2);
try {
  if (words.length) {
    const { folder } = readSettings(process.env);
    const secret = words[0] === 'password' && words[1] ? await readSecret() : '';
    const { done, refused } = await tell(folder, { words, secret });
    if (!done) throw new Error(refused);
    console.log(done);
  } else console.log(OWNER_HELP);
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
