import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { DAY_MINUTES } from '../../src/core/spans';
import { citiesOf, hallLevel, isRealm } from '../../src/core/state/city';
import { newCity } from '../../src/core/state/newcity';
import type { City } from '../../src/core/types/city';
import { loadCity } from '../../src/game/saves/migrate';
import { creditAbsence } from '../../src/net/ticks';
import { type Step, withGain } from '../../src/windows/advice/steps';
import { plainText } from '../../src/windows/kit/kit';
import { big, table } from './chronicle';
import { agendaNow, follow } from './follower';
import { sit } from './sitting';

/**
 * A lord who presses the golden button in two short visits a day: what his gold is for when he leaves, and which rows of the agenda he
 * has pressed.
 * `npm run play -- days [days] [seed] [folder for the record of each day] [day whose record lies there, to go on from]`.
 */

const FIRST_VISIT = 60;
const VISIT = 12;
const VISITS = [0, 600] as const;

/** What the golden button says as he leaves, and what the rest of his gold is kept for. */
function leaves(city: City): string[] {
  const began = performance.now();
  const { steps, saving, goal } = agendaNow(city);
  const ms = performance.now() - began;
  const [first] = steps;
  const next = first ? plainText(withGain(first)) : '';
  const plain = plainText(saving || (goal?.text ?? ''));
  return [next.slice(0, 60), first?.from ?? '', plain.slice(0, 90), ms.toFixed(1)];
}

/** Lives for so many days, the first after `past`; gives the visit that has just ended. */
export function* visits(root: City, days: number, past = 0, hear?: (step: Step) => void) {
  let left = past && (past - 1) * DAY_MINUTES + VISITS[1] + VISIT;
  for (let day = 1 + past; day <= days; day++)
    for (const from of VISITS) {
      const start = (day - 1) * DAY_MINUTES + from;
      if (start > left) creditAbsence(root, (start - left) * 60);
      const minutes = start === 0 ? FIRST_VISIT : VISIT;
      sit(root, minutes, { from: start, press: (lord, city, listen) => follow(lord, city, listen, hear) });
      left = start + minutes;
      yield { day, from };
    }
}

export function play([days = '20', seed = '7', folder = '', past = '0']: readonly string[] = []): void {
  const root =
    past === '0' ? newCity(Number(seed)) : loadCity(JSON.parse(readFileSync(`${folder}/${seed}-${past}.json`, 'utf8')));
  if (!root) throw new Error('no such record');
  const rows: string[][] = [];
  /** How often he has pressed each row, and what he paid for that. */
  const pressed = new Map<string, readonly [times: number, gold: number]>();
  const hear = ({ from = '', cost }: Step): void => {
    const [times, gold] = pressed.get(from) ?? [0, 0];
    pressed.set(from, [times + 1, gold + cost]);
  };
  for (const { day, from } of visits(root, Number(days), Number(past), hear)) {
    for (const city of citiesOf(root)) {
      const name = isRealm(city) ? 'New Realm' : `${day}, ${from / 60}:00`;
      rows.push([name, `${hallLevel(city)}`, `${city.heroes.length}`, big(city.treasury), ...leaves(city)]);
      console.error(rows.at(-1)?.join(' | '));
    }
    if (!folder) continue;
    mkdirSync(folder, { recursive: true });
    writeFileSync(`${folder}/${seed}-${day}.json`, JSON.stringify(root));
  }
  table(['left on day', 'castle', 'heroes', 'gold', 'golden button', 'row', 'the gold is for', 'ms'], rows);
  const dearest = [...pressed].sort(([, [, a]], [, [, b]]) => b - a);
  table(
    ['row', 'pressed', 'gold'],
    dearest.map(([row, [times, gold]]) => [row, times, gold]),
  );
}
