import { readdirSync } from 'node:fs';
import { memoryStorage } from '../../src/settings/memorystorage';

// The tables of a play use the game's own names, in English as the rest of the line.
process.env['VANDRITH_LANG'] = 'en';
globalThis.localStorage = memoryStorage();

/** Runs every `*.play.ts` beside this file, or those whose names hold a given word; what follows the word is for them. */
const [word = '', ...rest] = process.argv.slice(2);
const all = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.play.ts'));
const files = all.filter((file) => file.includes(word));
for (const file of files.sort()) {
  console.log(`— ${file.replace('.play.ts', '')}`);
  const { play } = (await import(`./${file}`)) as { play: (rest: readonly string[]) => Promise<void> | void };
  await play(rest);
}
if (!files.length) {
  const names = all.map((file) => file.replace('.play.ts', '')).sort();
  console.error(`No play is called "${word}". There are ${names.join(', ')}.`);
  process.exitCode = 1;
}
