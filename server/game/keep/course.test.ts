/*
 * Plays keep wars in memory, with a Field in place of the server. It holds the war and a time of
 * its own, and hands the course functions a Siege whose callbacks write down what they are told. A
 * test calls the muster, sends squads, lets until() run tick by tick and then looks at the war and
 * the records. All chance comes from a seeded generator, so each run goes the same way.
 */
import { describe, expect, test } from 'vitest';
import { mulberry32 } from '../../../src/core/rand';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { KEEP_IDS, type KeepId } from '../../../src/core/tables/keep';
import type { FieldBattleInput } from '../../../src/core/types/battle';
import { resolveField } from '../../../src/game/battles/resolve';
import type { KeepEvent } from '../../../src/net/records/keep';
import { callMuster, endWar, fightOn, isOver, missed, openWar, setWindow, TICK_MS } from './course';
import { measure, newWar } from './garrison';
import { resultsOf } from './taking';
import { lordIn, type Siege, type Squad, type War } from './war';

/** Whole wars without a server: lords send all they have, again and again. */

const MUSTER = Date.parse('2026-10-15T20:45:00+03:00');
/**
 * Used for the cities that are measured as well as for the heroes sent, so attackers at full share
 * match the might the keeps are built for.
 */
const GOOD = { hp: 9500, dps: 600 };

class Field {
  readonly war: War = newWar();
  readonly events: KeepEvent[] = [];
  readonly waves: FieldBattleInput[] = [];
  /**
   * Moves just when until() or a test moves it; the real time plays no part.
   */
  now = MUSTER;
  /** What each alliance's chest gives. */
  chest = 0;
  readonly deeds = new Set<string>();
  /** What the alliances have been told. */
  readonly lines = new Set<string>();
  /** How its battles have ended for those who began them. */
  readonly ends: (boolean | null)[] = [];
  readonly #draw: () => number;

  /**
   * The list gives the number of cities of each alliance. Alliances count from 1, because 0 stands
   * for none.
   */
  constructor(seed: number, cities: readonly number[]) {
    this.#draw = mulberry32(seed);
    setWindow(this.war, MUSTER);
    cities.forEach((_, i) => {
      this.war.names[i + 1] = { tag: `A${i + 1}`, name: `Alliance ${i + 1}` };
    });
    this.size = cities;
  }
  private readonly size: readonly number[];

  /**
   * Made anew for each call, as it copies the time: a Siege kept from earlier would still show the
   * old moment.
   */
  siege(): Siege {
    return {
      war: this.war,
      now: this.now,
      say: (_, line) => void this.lines.add(line),
      hurt: () => {},
      chest: () => this.chest,
      over: (_, won) => void this.ends.push(won),
      deed: (lord, kind) => void this.deeds.add(`${lord} ${kind}`),
      // A whole number from 0 up to 2 ** 32 - 1.
      seed: () => Math.floor(this.#draw() * 2 ** 32),
      event: (event) => void this.events.push(event),
      fought: (_, input) => void this.waves.push(input),
    };
  }

  muster(): void {
    // The sizes 3 and 3 become six cities, three for alliance 1 and three for alliance 2.
    const cities = this.size.flatMap((n, i) => Array.from({ length: n }, () => ({ ally: i + 1, income: 0, ...GOOD })));
    callMuster(this.siege(), measure(cities));
  }

  /**
   * Puts a squad on its way to a gate, two minutes off. Call it after muster(), which would set
   * the lord's alliance back to 0. The share scales both hp and attack.
   */
  send(lord: number, ally: number, keep: KeepId, gate: number, share = 1): Squad {
    const { war, now } = this;
    const classes = ['warrior', 'warrior', 'tank', 'ranger', 'mage', 'ranger', 'warrior', 'priest'];
    const heroes = classes.map((cls, i) => {
      const f = { name: `Hero ${lord}.${i}`, cls, level: 100, hp: GOOD.hp * share, atk: GOOD.dps * share, cd: 1 };
      // The counter goes up with each squad, and eight heroes fit into its ten numbers, so ids
      // don't meet: a count of 3 gives 30 to 37, the next squad at least 40.
      return { id: war.count * 10 + i, f, hp: f.hp };
    });
    const squad: Squad = {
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
    };
    lordIn(war, lord).ally = ally;
    war.squads.push(squad);
    return squad;
  }

  /** Plays on until something has happened, or the war is over. */
  until(what: (war: War) => boolean): boolean {
    // The condition is asked before the time moves, so what is true already costs no tick. The
    // changes of state follow those of the clock, without the payments and the tidying around
    // them.
    while (!isOver(this.siege())) {
      if (what(this.war)) return true;
      this.now += TICK_MS;
      if (this.war.state === 'muster' && this.now >= this.war.from) openWar(this.war);
      if (this.war.state === 'war' && this.now >= this.war.to) this.war.state = 'settle';
      fightOn(this.siege());
    }
    // The war ended without the condition coming true.
    return false;
  }
}

const kinds = (field: Field): string[] => field.events.map(({ k }) => k);

describe('a war for a keep', () => {
  test.each(KEEP_IDS)('six lords break through to the stone of keep %i and hold it', (keep) => {
    const field = new Field(4 + keep, [6]);
    field.muster();
    // Each lord sends two squads, the second at nine tenths of the strength.
    for (let lord = 1; lord <= 6; lord++) {
      field.send(lord, 1, keep, 0);
      field.send(lord, 1, keep, 0, 0.9);
    }
    expect(field.until(({ keeps }) => keeps[keep].owner === 1)).toBe(true);
    expect([...field.deeds]).toEqual(expect.arrayContaining(['1 keep', '1 keepHit', '6 keep', '6 keepHit']));
    const { war } = field;
    // Counted from the opening of the war and not from the muster, in minutes of the field's own
    // time.
    const took = (field.now - war.from) / MINUTE_MS;
    expect(took).toBeGreaterThan(5);
    expect(took).toBeLessThan(45);
    expect(kinds(field)).toEqual(expect.arrayContaining(['muster', 'gate', 'zone', 'take']));
    expect(war.posts.length).toBeGreaterThan(0);
    expect(war.keeps[keep].zones.at(-1)?.own).toHaveLength(6);
    // A condition that is never met plays the war to its end.
    expect(field.until(() => false)).toBe(false);
    // The loop stops as soon as isOver holds and doesn't close the war itself, so the test has to
    // do it before asking for results.
    endWar(field.siege());
    const results = resultsOf(war, () => true);
    expect(results.every((one) => one.keep === keep && one.tier === 'take')).toBe(true);
    expect(results.flatMap(({ titles }) => titles.map(([, bit]) => bit))).toContain(16);
  });

  test('a guard who comes while a battle runs takes no part in it, and saves no keep', () => {
    const field = new Field(4, [6, 1]);
    const { war } = field;
    // Set before the muster, so that the keep has its owner when it is rebuilt and when the war
    // opens.
    war.keeps[1].owner = 2;
    field.muster();
    for (let lord = 1; lord <= 6; lord++) {
      field.send(lord, 1, 1, 0);
      field.send(lord, 1, 1, 0, 0.9);
    }
    const seen = new Set<number>();
    // This condition also acts: before each tick it puts a weak guard into the zone of every
    // battle it hasn't seen yet. The battle must go on as if he weren't there, and the keep must
    // still fall.
    const relieved = ({ waves, posts, keeps }: War): boolean => {
      for (const { id, keep, zone } of waves) {
        if (seen.has(id)) continue;
        seen.add(id);
        const f = { name: 'Late', cls: 'warrior', level: 1, hp: 10, atk: 1, cd: 1 };
        posts.push({ id: ++war.count, lord: 9, name: 'Nine', ally: 2, keep, zone, heroes: [{ id, f, hp: 10 }] });
      }
      return keeps[1].owner === 1;
    };
    expect(field.until(relieved)).toBe(true);
  });

  test.each([
    ['rivals who meet in a court fight each other first', false],
    ['those with a pact storm it together', true],
  ])('%s', (_, pact) => {
    const field = new Field(9, [3, 3]);
    field.muster();
    if (pact) field.war.pacts.push({ from: 1, to: 2, ok: true });
    // Lords 1 to 3 come for alliance 1 through gate 0, lords 4 to 6 for alliance 2 through gate 1.
    for (const lord of [1, 2, 3]) {
      field.send(lord, 1, 1, 0);
      field.send(3 + lord, 2, 1, 1);
    }
    field.until(({ keeps }) => keeps[1].owner !== 0);
    expect(kinds(field).includes('clash')).toBe(!pact);
    // Of those who have a pact the others' squads go home, and hear why.
    expect(field.lines.has('keep.sys.pactHome')).toBe(pact);
    // Either alliance may be the one that begins, so both orders of the tags count as a battle
    // between them.
    const allies = new Set(field.waves.flatMap(({ a, b }) => [`${a.tag} ${b.tag}`]));
    expect(allies.has('A1 A2') || allies.has('A2 A1')).toBe(!pact);
  });

  test.each([0, 0.15])('a War Chest of +%f counts in battle, and wounds keep their share', (chest) => {
    const field = new Field(9, [1]);
    field.chest = chest;
    field.muster();
    // These are the squad's own heroes and not copies, so their hp can be read after the battle.
    const { heroes } = field.send(1, 1, 1, 0);
    expect(field.until(() => field.waves.length > 0)).toBe(true);
    const [first] = field.waves[0]?.a.f ?? [];
    // With a chest of 0.15 the fighter goes in with 10925 hp instead of 9500, and with 690 attack
    // instead of 600.
    expect(first?.max).toBeCloseTo(GOOD.hp * (1 + chest));
    expect(first?.atk).toBeCloseTo(GOOD.dps * (1 + chest));
    const [input] = field.waves;
    // Resolves the same input a second time to learn what hp the battle leaves.
    const left = input ? resolveField(input).hp[0] : [];
    // Once the battle is over, shares are compared and not points, because the chest counts in
    // battle alone: whoever has 5462.5 of 10925 left must be back at 4750 of 9500.
    field.until(({ waves }) => waves.length === 0);
    expect(
      heroes.map(({ hp }, i) => Math.abs(hp / GOOD.hp - (left[i] ?? 0) / (first?.max ?? 1)) < 0.001),
    ).not.toContain(false);
  });

  test('a pause moves the war, a long one ends it', () => {
    const field = new Field(9, [3]);
    field.muster();
    field.send(1, 1, 1, 0);
    field.until(({ state }) => state === 'war');
    const { war } = field;
    // Noted before the pause, to see below how far each has moved.
    const [to, arr] = [war.to, war.squads[0]?.arr ?? 0];
    const last = field.now;
    // Half a minute is short enough to be made up for, second by second, which gives 30 moments.
    field.now = last + 30_000;
    expect(missed(field.siege(), last)).toHaveLength(30);
    // Ten minutes are too long for that but not for the war: one moment is left, and the end and
    // the arrivals move by the whole gap.
    field.now = last + 600_000;
    expect(missed(field.siege(), last)).toEqual([field.now]);
    expect([war.to - to, (war.squads[0]?.arr ?? 0) - arr]).toEqual([600_000, 600_000]);
    // An hour is past the limit of 1,800,000 ms, so the war ends at the last moment it was alive.
    field.now = last + HOUR_MS;
    missed(field.siege(), last);
    expect(war.to).toBe(last);
  });

  test('nobody has lost a battle that was broken off', () => {
    const field = new Field(9, [3]);
    field.muster();
    field.send(1, 1, 1, 0);
    field.until(({ waves }) => waves.length > 0);
    const last = field.now;
    field.now = last + HOUR_MS;
    missed(field.siege(), last);
    // Null is neither won nor lost. The list has one entry, so the battle was reported once and
    // had no result before.
    expect(field.ends).toEqual([null]);
  });
});
