import { readdirSync } from 'node:fs';
import type { Bench, Row } from './row';

/** Runs every bench beside this file, or those whose names hold a given word, and prints one table. */
const word = process.argv[2] ?? '';
const files = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.bench.ts') && file.includes(word));
const rows: Row[] = [];
for (const file of files.sort()) {
  const { bench } = (await import(`./${file}`)) as { bench: Bench };
  rows.push(...(await bench()));
}

const missed = (row: Row): boolean => row.goal !== undefined && row.value > row.goal;
const figure = (value: number): string => value.toLocaleString('en', { maximumSignificantDigits: 4 });
const cells = rows.map((row) => [
  row.name,
  figure(row.value),
  row.unit,
  row.goal === undefined ? '' : `at most ${figure(row.goal)}${missed(row) ? '  missed' : ''}`,
]);
const table = [['name', 'value', 'unit', 'goal'], ...cells];
const widths = [0, 1, 2].map((column) => Math.max(...table.map((line) => line[column]?.length ?? 0)));
for (const [name = '', value = '', unit = '', goal = ''] of table) {
  console.log(
    [name.padEnd(widths[0] ?? 0), value.padStart(widths[1] ?? 0), unit.padEnd(widths[2] ?? 0), goal].join('  '),
  );
}
if (!rows.length) console.log(word ? `No bench is called "${word}".` : 'There are no benches yet.');
if (rows.some(missed)) process.exitCode = 1;
