import { expect, test } from 'vitest';
import { callMuster, fightOn, isOver, openWar, setWindow, TICK_MS } from '../../server/game/keep/course';
import { measure, newWar } from '../../server/game/keep/garrison';
import { lordIn, type Siege, type Wave } from '../../server/game/keep/war';
import { WAVE_MS } from '../../server/game/keep/waves';
import { t } from '../../src/core/i18n';
import { mulberry32 } from '../../src/core/rand';
import { KEEP_IDS, keepName } from '../../src/core/tables/keep';
import { endText } from '../../src/modes/keep/words';
import type { KeepWave } from '../../src/net/records/keep';
import { resultHtml } from '../../src/windows/battles/result';
import { fightOut, fightShow, keepFight } from '../../src/windows/battles/show';
import { keepZoneName } from '../../src/windows/keep/keeplabels';

/** An evening of the war for both keeps: three alliances of four lords send all they have, again and again. */

const MUSTER = Date.parse('2026-10-15T20:45:00+03:00');
const GOOD = { hp: 9500, dps: 600 };
const ALLIES = [1, 2, 3];
const LORDS = 12;
const CLASSES = ['warrior', 'warrior', 'tank', 'ranger', 'mage', 'ranger', 'warrior', 'priest'];

const quiet = (): void => {};

interface Fought extends Omit<KeepWave, 'won'> {
  /** As the server has judged it, null for one that was broken off. */
  judged: boolean | null;
}

function evening(): Fought[] {
  const war = newWar();
  const draw = mulberry32(7);
  const waves = new Map<number, Fought>();
  let now = MUSTER;
  const siege = (): Siege => ({
    war,
    now,
    chest: () => 0,
    seed: () => Math.floor(draw() * 2 ** 32),
    say: quiet,
    hurt: quiet,
    deed: quiet,
    event: quiet,
    fought({ id, kind, keep, zone, entry, at }: Wave, input) {
      const clash = kind === 'clash' && { clash: true as const };
      waves.set(id, { id, keep, zone, entry, at, ms: WAVE_MS, input, state: 'done', ...clash, judged: null });
    },
    over(wave, won) {
      const known = waves.get(wave.id);
      if (known) known.judged = won;
    },
  });
  setWindow(war, MUSTER);
  for (const ally of ALLIES) war.names[ally] = { tag: `A${ally}`, name: `Alliance ${ally}` };
  const cities = Array.from({ length: LORDS }, (_, i) => ({ ally: 1 + (i % ALLIES.length), income: 0, ...GOOD }));
  callMuster(siege(), measure(cities));
  const send = (lord: number): void => {
    const heroes = CLASSES.map((cls, i) => {
      const f = { name: `Hero ${lord}.${i}`, cls, level: 100, hp: GOOD.hp, atk: GOOD.dps, cd: 1 };
      return { id: war.count * 10 + i, f, hp: f.hp };
    });
    const gate = Math.floor(3 * draw());
    const ally = 1 + (lord % ALLIES.length);
    const keep = KEEP_IDS[lord % 2] ?? 0;
    lordIn(war, lord).ally = ally;
    war.squads.push({
      id: ++war.count,
      lord,
      name: `Lord ${lord}`,
      ally,
      keep,
      zone: gate,
      gate,
      heroes,
      rest: 0,
      tac: 'charge',
      focus: 'weak',
      st: 'march',
      t0: now,
      arr: now + 120_000,
    });
  };
  while (!isOver(siege())) {
    now += TICK_MS;
    if (war.state === 'muster' && now >= war.from) openWar(war);
    if (war.state === 'war' && now >= war.to) war.state = 'settle';
    if (war.state === 'war')
      for (let lord = 1; lord <= LORDS; lord++) if (!war.squads.some((one) => one.lord === lord)) send(lord);
    fightOn(siege());
  }
  return [...waves.values()];
}

test('board, film and live view name the same winner of each battle of a war, whichever side one is on', () => {
  const waves = evening();
  const ended = waves.filter(({ judged }) => judged !== null);
  const clashes = ended.filter(({ clash }) => clash);
  expect([ended.length > 50, clashes.length > 5]).toEqual([true, true]);
  for (const { judged, ...wave } of ended) {
    const won = judged === true;
    const { a, b } = wave.input;
    // While it goes on, too.
    for (const told of [wave, { ...wave, won }]) {
      const record = keepFight(told);
      const out = fightOut(record);
      for (const side of [0, 1] as const) {
        const ours = won === (side === 0);
        const board = resultHtml(record, out, side, [a.f, b.f], out.hp, () => '');
        const film = fightShow(record, out, side, { t0: 0, speed: 3, live: false });
        expect([board.startsWith('<b class="good">'), film.won], `${wave.id}`).toEqual([ours, ours]);
      }
      const [best, other] = won ? [a, b] : [b, a];
      const zone = keepZoneName(wave.keep, wave.zone);
      const words = wave.clash
        ? t('keep.ev.clash', { keep: keepName(wave.keep), tag: best.tag ?? '', foe: other.tag ?? '', zone })
        : t(won ? 'klv.waveWon' : 'klv.waveLost', { zone });
      expect(endText(told, out)).toBe(words);
    }
  }
});
