import { readdirSync } from 'node:fs';

/** Runs every `*.play.ts` beside this file, or those whose names hold a given word: each exports `play()`. */
const word = process.argv[2] ?? '';
const files = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.play.ts') && file.includes(word));
for (const file of files.sort()) {
  console.log(`— ${file.replace('.play.ts', '')}`);
  const { play } = (await import(`./${file}`)) as { play: () => Promise<void> | void };
  await play();
}
if (!files.length) {
  console.error(word ? `No play is called "${word}".` : 'There are no plays yet.');
  process.exitCode = 1;
}
