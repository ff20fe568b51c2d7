/*
 * Plays whole runs with a simulated lord and prints two lines for each pairing of difficulty and
 * skill. A run's number yields both its party and its seed, so each skill meets the same heroes
 * and the same seeds. Each run is stepped until it is done or patience gives out, while the causes
 * of falls and the time spent in the steps are gathered in a tale. The tales of one pairing are
 * then boiled down to counts, means and a median.
 */
import { newHero } from '../../src/core/state/hero';
import { newCity } from '../../src/core/state/newcity';
import { newRun } from '../../src/game/vale/newrun';
import { STEP } from '../../src/game/vale/numbers';
import { passageRun } from '../../src/game/vale/passage';
import { heroSpec } from '../../src/game/vale/spec';
import { unitById } from '../../src/game/vale/state';
import { runStep } from '../../src/game/vale/step';
import type { RunSetup, TitanHeroSpec, TitanState } from '../../src/game/vale/types';
import { SKILLS, type Skill, ValePlayer } from './valeplayer';

/**
 * Lords of three skills play the Vale of Titans and the Hidden Passage:
 * `npm run play -- vale [runs] [difficulty or passage] [skill]`. It prints how far they get, how long it takes and what
 * their heroes fall to.
 */

const PARTIES = [
  ['warrior', 'ranger', 'mage', 'medic'],
  ['tank', 'berserker', 'ranger', 'priest'],
  ['rogue', 'tank', 'engineer', 'mage'],
  ['ranger', 'golem', 'bard', 'pirate'],
  ['warrior', 'rogue', 'shaman', 'wisp'],
] as const;
const DIFFICULTIES = ['Easy', 'Normal', 'Hard', 'Nightmare'] as const;
/** Nobody sits at it longer than this, or tries more often. */
const PATIENCE = { seconds: 40 * 60, wipes: 12 } as const;

function partyOf(seed: number): TitanHeroSpec[] {
  const city = newCity(seed);
  // Parties take turns by seed: seed 7 gives 7 % 5 = 2, the third one. The fallback is there for
  // the type checker, as the index is in range for a whole seed from 0 up.
  return (PARTIES[seed % PARTIES.length] ?? PARTIES[0]).flatMap((cls, i) => {
    // The second argument runs from 12 to 31 and differs within a party: seed 3 gives 12 + 21 % 20
    // = 13 to the first hero and 12 + 24 % 20 = 16 to the second.
    const hero = newHero(city, 12 + ((seed * 7 + i * 3) % 20), cls);
    city.heroes.push(hero);
    // The hero is looked up by id, so he must have joined the city's heroes first. Without a spec
    // the empty list lets flatMap drop him, and the party is smaller.
    return heroSpec(city, 0, hero.id) ?? [];
  });
}

interface Tale {
  run: TitanState;
  falls: Map<string, number>;
  /** Milliseconds that the steps took. */
  spent: number;
}

function playRun(setup: RunSetup, skill: Skill): Tale {
  const run = newRun(setup);
  const player = new ValePlayer(skill, setup.seed);
  const falls = new Map<string, number>();
  let spent = 0;
  while (run.done === 0 && run.time < PATIENCE.seconds && run.wipes < PATIENCE.wipes) {
    const input = player.play(run);
    // Blows that several should have shared are told apart from those that one should have left.
    const due = run.tele.find(({ soak, dur, t }) => soak > 0 && dur - t < 1.5 * STEP);
    // The clock starts after the player has chosen his input, so only the game's own step is
    // measured.
    const from = performance.now();
    runStep(run, input);
    spent += performance.now() - from;
    // Holds the latest hit on each unit within this one step. A fall is put down to the hit that
    // stands before it in the event list; with no such hit it is booked under "?".
    const last = new Map<number, string>();
    for (const event of run.ev) {
      if (event.k === 'hit') {
        const src = unitById(run, event.src);
        const how = event.how.replace(/^(tele|haz):/, '$1 ');
        last.set(event.dst, `${src?.foe?.def ?? '?'} ${due && event.how === `tele:${due.kind}` ? 'shared' : how}`);
      } else if (event.k === 'down') {
        const what = last.get(event.id) ?? '?';
        falls.set(what, (falls.get(what) ?? 0) + 1);
      }
    }
  }
  return { run, falls, spent };
}

const clock = (s: number): string => `${Math.floor(s / 60)}:${String(Math.floor(s % 60)).padStart(2, '0')}`;
/**
 * Sorts the list it is given in place, so pass a fresh one. With an even count it takes the upper
 * of the middle two: 1, 2, 3, 4 gives 3. An empty list gives NaN, so the caller asks first whether
 * anything was won.
 */
const median = (list: number[]): number => list.sort((a, b) => a - b)[Math.floor(list.length / 2)] ?? Number.NaN;

function tell(title: string, tales: readonly Tale[]): void {
  const won = tales.filter(({ run }) => run.done === 1);
  const arenas = tales[0]?.run.stats.bossT.length ?? 0;
  const reached = Array.from(
    { length: arenas },
    (_, a) => tales.filter(({ run }) => (run.stats.bossT[a] ?? -1) >= 0).length,
  );
  const falls = new Map<string, number>();
  for (const tale of tales) for (const [what, n] of tale.falls) falls.set(what, (falls.get(what) ?? 0) + n);
  const worst = [...falls].sort((a, b) => b[1] - a[1]).slice(0, 7);
  const steps = tales.reduce((sum, { run }) => sum + run.tick, 0);
  const spent = tales.reduce((sum, tale) => sum + tale.spent, 0);
  const mean = (of: (run: TitanState) => number) =>
    (tales.reduce((sum, { run }) => sum + of(run), 0) / tales.length).toFixed(1);
  console.log(
    `${title.padEnd(22)} won ${String(won.length).padStart(3)}/${tales.length}` +
      `  arenas ${reached.join(' ')}  time ${won.length ? clock(median(won.map(({ run }) => run.time))) : '—'}` +
      `  wipes ${mean(({ wipes }) => wipes)}  falls ${mean(({ stats }) => stats.downs.reduce((a, b) => a + b))}` +
      `  step ${((spent / steps) * 1000).toFixed(0)} µs`,
  );
  console.log(
    `    fell to: ${worst.map(([what, n]) => `${what} ${(n / tales.length).toFixed(1)}`).join(', ') || 'nothing'}`,
  );
}

export function play([runs = '100', where = '', who = '']: readonly string[] = []): void {
  const count = Number(runs);
  for (const [i, name] of [...DIFFICULTIES, 'Passage'].entries()) {
    // A place is chosen by the start of its name or by its index, so "n" plays both Normal and
    // Nightmare, while "2" plays Hard alone and "4" the Passage.
    if (where && !name.toLowerCase().startsWith(where.toLowerCase()) && where !== String(i)) continue;
    for (const [skillName, skill] of Object.entries(SKILLS)) {
      if (who && !skillName.startsWith(who)) continue;
      const tales = Array.from({ length: count }, (_, n) => {
        const party = partyOf(n);
        const seed = n * 7919 + 1;
        return playRun(name === 'Passage' ? passageRun(seed, party) : { seed, diff: i, party }, skill);
      });
      tell(`${name}, ${skillName}`, tales);
    }
  }
}
