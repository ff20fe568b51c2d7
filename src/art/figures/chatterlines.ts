import { hasText, tList } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import type { Errand } from '../../core/tables/errands';
import { dayPhase, isEvening, isNight } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { arenaChampions } from '../../game/battles/arena';
import { isOn } from '../../settings/switches';

/** What heroes say: for each occasion a pool of line lists, of which some come up more often than others. */

/** Seconds before a match in which its champions talk of it. */
const ARENA_SOON = 60;

type Weighted = readonly [lines: readonly string[], weight: number];

const cache = new Map<string, readonly string[]>();

/** The alternatives of a text; none while nobody has written it. */
export function lineList(key: string): readonly string[] {
  let lines = cache.get(key);
  if (!lines) {
    lines = hasText(key) ? tList(key) : [];
    cache.set(key, lines);
  }
  return lines;
}

/** Occasions of the game itself, by where their lines stand. */
const BARK_GROUPS = {
  'data.bark.':
    'flee nopot loot tax wb defend fun victory level revive gear promote arrive poor help answer fend sleepy wake tired build porch greet dig digback',
  'kumar.bark.': 'bet jackpot',
  'mech.bark.': 'mech wreck',
  'maden.bark.': 'mine vein',
} as const;

const BARK_LINES: ReadonlyMap<string, readonly string[]> = new Map(
  Object.entries(BARK_GROUPS).flatMap(([group, names]) =>
    names.split(' ').map((name) => [name, lineList(group + name)] as const),
  ),
);

const bark = (name: string): readonly string[] => BARK_LINES.get(name) ?? [];
const said = (key: string, weight: number, when = true): Weighted => [when ? lineList(key) : [], weight];
const barked = (name: string, weight: number, when = true): Weighted => [when ? bark(name) : [], weight];

/** A list by its weight, then any line of it. */
export function pickWeighted(pool: readonly Weighted[]): string | undefined {
  let total = 0;
  for (const [lines, weight] of pool) if (lines.length) total += weight;
  let left = Math.random() * total;
  for (const [lines, weight] of pool) {
    if (!lines.length) continue;
    left -= weight;
    if (left < 0) return lines[Math.floor(Math.random() * lines.length)];
  }
  return undefined;
}

function idlePool(city: City, hero: Hero, rain: number): Weighted[] {
  if (hero.state === 'dead') return [said('soz.idleDead', 1)];
  const { goal, gold, level, happiness, trait } = hero;
  const phase = dayPhase(city.time);
  const hunts = hero.state === 'hunting';
  const bound = (...kinds: Errand[]): boolean => !hunts && kinds.includes(goal.k);
  return [
    said('soz.idle', 3),
    said(`soz.cls.${hero.cls}`, 3),
    said(`soz.trait.${trait}`, 1.2, trait !== 'normal'),
    said('soz.idleNight', 2.5, isNight(city.time)),
    said('soz.idleMorning', 2.5, phase >= 0.95 || phase < 0.08),
    said('soz.idleEvening', 2, isEvening(city.time)),
    said('soz.idleRain', 3, rain > 0.3),
    said('soz.idleHunt', 4, hunts),
    said('soz.idleRich', 1.5, gold > 400 * level),
    barked('poor', 1.5, gold < 5 * level),
    said('soz.idleSad', 2.5, happiness < 35),
    said('soz.idleHappy', 1.2, happiness > 85),
    said('soz.idleTired', 3, (hero.st ?? 100) < 30),
    said('soz.idleHurt', 3, hero.hp < 0.4 * heroMaxHp(city, hero)),
    said('soz.idleRookie', 2, level <= 3),
    said('soz.idleVet', 1.5, level >= 60),
    said('soz.idleMech', 2, hero.mech !== undefined),
    said('soz.idleWed', 1.2, hero.sp !== undefined),
    said('soz.idleRealm', 1, isRealm(city)),
    said('soz.goal.fun', 4, bound('fun')),
    said('soz.goal.buy', 3, bound('buy')),
    said('soz.goal.sell', 3, bound('sell', 'trade')),
    said('soz.goal.arena', 4, city.arena.timer < ARENA_SOON && arenaChampions(city).includes(hero)),
    said('soz.goal.tz', 6, goal.k === 'tz' && !goal.go),
    said('soz.goal.tzGo', 6, goal.k === 'tz' && goal.go === true),
  ];
}

function chatterPool(kind: string, city: City, hero: Hero, rain: number): Weighted[] {
  const rude = isOn('rude');
  const mech = hero.mech !== undefined;
  switch (kind) {
    case 'die':
      return [
        said('soz.die', 3),
        said('soz.dieRude', 3, rude),
        said(`soz.die.${hero.cls}`, 2.5),
        said('soz.dieMech', 2, mech),
      ];
    case 'cry':
      return [said('soz.cry', 1), said(`soz.cry.${hero.cls}`, 4)];
    case 'idle':
      return idlePool(city, hero, rain);
    case 'getup':
      return [said('data.bark.getup', 3), said('soz.x.getup', 1.5)];
    case 'wreck':
      return [barked('wreck', 3), said('soz.x.wreck', 2), said('soz.wreckRude', 2, rude)];
    case 'flee':
      return [
        barked('flee', 3),
        said('soz.x.flee', 1.5),
        barked('nopot', 4, hero.potions === 0),
        said('soz.fleeMech', 2.5, mech),
        said('soz.fleeBrave', 1.5, hero.trait === 'brave'),
      ];
    case 'tax':
      return hero.gold < 20 ? [barked('poor', 1)] : [barked('tax', 3), said('soz.x.tax', 1.5)];
    default:
      return BARK_LINES.has(kind) ? [barked(kind, 3), said(`soz.x.${kind}`, 1.5)] : [said(`soz.${kind}`, 1)];
  }
}

export type LineParams = Readonly<Record<string, string | number>>;

/** Plain text, names and all, never markup; empty when a hero has nothing to say about this. */
export function chatterLine(kind: string, city: City, hero: Hero, rain = 0, params?: LineParams): string {
  const line = pickWeighted(chatterPool(kind, city, hero, rain)) ?? '';
  if (!line.includes('{')) return line;
  const words: LineParams = { sp: hero.sp ?? '', ...params };
  return line.replace(/\{(\w+)\}/g, (whole, name: string) =>
    Object.hasOwn(words, name) ? String(words[name]) : whole,
  );
}
