/*
 * Imports the chosen benches one after the other in alphabetical order and prints their rows as a
 * table. A missed goal or an unknown word sets the exit code to 1, but the remaining benches still
 * run.
 */
import { readdirSync } from 'node:fs';
import type { Bench, Row } from './row';

/** Runs every bench beside this file, or those whose names hold a given word, and prints each row once it is measured. */

const WIDTHS = { name: 56, value: 9, unit: 5 } as const;

/**
 * A value equal to its goal still passes, and a goal of 0 counts as a goal.
 */
const missed = ({ value, goal }: Row): boolean => goal !== undefined && value > goal;
const figure = (value: number): string => value.toLocaleString('en', { maximumSignificantDigits: 4 });

function print(name: string, value: string, unit: string, goal: string): void {
  const cells = [name.padEnd(WIDTHS.name), value.padStart(WIDTHS.value), unit.padEnd(WIDTHS.unit), goal];
  console.log(cells.join('  ').trimEnd());
}

/**
 * Without an argument the word is empty, which every file name includes.
 */
const word = process.argv[2] ?? '';
const all = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.bench.ts'));
const files = all.filter((file) => file.includes(word));
if (files.length) print('name', 'value', 'unit', 'goal');
else {
  const names = all.map((file) => file.replace('.bench.ts', '')).sort();
  console.error(`No bench is called "${word}". There are ${names.join(', ')}.`);
  process.exitCode = 1;
}
for (const file of files.sort()) {
  const { bench } = (await import(`./${file}`)) as { bench: Bench };
  // The `await` unpacks a promised array; `for await` then takes arrays and async iterables alike.
  for await (const row of await bench()) {
    const goal = row.goal === undefined ? '' : `at most ${figure(row.goal)}${missed(row) ? '  missed' : ''}`;
    print(row.name, figure(row.value), row.unit, goal);
    if (missed(row)) process.exitCode = 1;
  }
}
