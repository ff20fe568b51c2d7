import { heroScore } from '../../core/formulas/heropower';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { rand, randInt } from '../../core/rand';
import { said, type Words } from '../../core/said';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import { heroAtk, heroMaxHp } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { heroName } from '../../core/tables/names';
import { arenaPrizeMul, arenaTeamSize } from '../../core/tables/tuning';
import type { Fighter } from '../../core/types/battle';
import type { ArenaRecord, City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { grantRelic, scaleReward } from '../goals/rewards';
import { pushEvent } from '../step/events';
import { bookIncome } from '../town/purse';
import { twoTeamBattle } from './twoteam';

/** Every ten minutes the city's champions fight those of a rival city; every sixth season is a grand tournament. */

export const ARENA_INTERVAL = 600;
/** The first match comes sooner: a new lord's goal waits for it. */
const FIRST_MATCH = 60;
export const GRAND_EVERY = 6;
const NEAREST_RIVAL_CHANCE = 0.65;
/** Heroes whose gear the rivals' champions copy. */
const MODELS = 10;

export const isGrandSeason = (season: number): boolean => season % GRAND_EVERY === 0;

// Champions

/** Who fights next: the lord's picks, then the strongest. */
export function arenaChampions(city: City): Hero[] {
  const size = arenaTeamSize(buildingLevel(city, 'arena'));
  if (!size) return [];
  const present = city.heroes.filter(({ state }) => state !== 'gone');
  const picked = city.arena.picks.flatMap((id) => present.filter((hero) => hero.id === id));
  return [...picked, ...strongest(city, size).filter((hero) => !picked.includes(hero))].slice(0, size);
}

export function strongest(city: City, count: number): Hero[] {
  return city.heroes
    .filter(({ state }) => state !== 'gone')
    .map((hero) => ({ hero, score: heroScore(city, hero) }))
    .sort((a, b) => b.score - a.score || a.hero.id - b.hero.id)
    .slice(0, count)
    .map(({ hero }) => hero);
}

/** Puts a hero on the team for good, or takes him off it. */
export function pickChampion(city: City, id: number): string | null {
  const { arena } = city;
  if (arena.picks.includes(id)) {
    arena.picks = arena.picks.filter((other) => other !== id);
    return null;
  }
  if (!city.heroes.some((hero) => hero.id === id && hero.state !== 'gone')) return t('game.actions.pickHero');
  const size = Math.max(1, arenaTeamSize(buildingLevel(city, 'arena')));
  // A full team makes room: whoever was picked first leaves.
  arena.picks = [...arena.picks, id].slice(-size);
  return null;
}

function ourTeam(city: City, champions: readonly Hero[]): Fighter[] {
  return champions.map((hero) => ({
    name: hero.name,
    cls: hero.cls,
    level: hero.level,
    hp: heroMaxHp(city, hero),
    atk: heroAtk(city, hero),
    cd: CLASS_BY_ID[hero.cls]?.cd ?? 1,
    heroId: hero.id,
  }));
}

const plainHp = (level: number): number => 100 * (1 + 0.18 * (level - 1));
const plainAtk = (level: number): number => 10 * (1 + 0.15 * (level - 1));

/** Rivals are made in our image: a hero's gear, another level, and as good as our rating makes them. */
function rivalTeam(city: City, ours: readonly Fighter[], rating: number): Fighter[] {
  const { arena } = city;
  const levels = Math.max(-2, Math.round((rating - arena.rating) / 70));
  const strength = clamp(0.8 + (arena.rating - 1000) / 1500, 0.8, 1.25);
  const models = strongest(city, MODELS).map((hero) => ({
    cls: hero.cls,
    level: hero.level,
    hp: heroMaxHp(city, hero),
    atk: heroAtk(city, hero),
  }));
  return ours.map((own) => {
    const model = models[Math.floor(rand(city) * models.length)] ?? own;
    const level = Math.max(1, own.level + randInt(city, -2, 2) + levels);
    const name = heroName(() => rand(city));
    return {
      name,
      cls: model.cls,
      level,
      hp: (model.hp / plainHp(model.level)) * plainHp(level) * strength * (0.9 + 0.2 * rand(city)),
      atk: (model.atk / plainAtk(model.level)) * plainAtk(level) * strength * (0.9 + 0.2 * rand(city)),
      cd: CLASS_BY_ID[model.cls]?.cd ?? 1,
    };
  });
}

type Rival = ArenaRecord['rivals'][number];

function chooseRival(city: City, grand: boolean): Rival | undefined {
  const { rivals, rating } = city.arena;
  if (grand) return rivals.reduce((best, rival) => (rival.rating > best.rating ? rival : best), rivals[0] as Rival);
  const near = [...rivals].sort((a, b) => Math.abs(a.rating - rating) - Math.abs(b.rating - rating));
  return rand(city) < NEAREST_RIVAL_CHANCE ? near[0] : (near[1] ?? near[0]);
}

// The fight

const expectedScore = (ours: number, theirs: number): number => 1 / (1 + 10 ** ((theirs - ours) / 400));

/** Moves both ratings; gives what ours changed by. */
function rate(arena: ArenaRecord, rival: Rival, won: boolean, expected: number): number {
  const change = won ? Math.max(1, Math.round(32 * (1 - expected))) : Math.min(-1, Math.round(-32 * expected));
  arena.rating += change;
  rival.rating -= change;
  for (const other of arena.rivals) other.rating = Math.min(other.rating + 4, arena.rating + 50);
  return change;
}

function cheer(city: City, hero: Hero, won: boolean, grand: boolean, rival: string): void {
  hero.happiness = Math.min(100, hero.happiness + (won ? 15 : 3));
  if (won) {
    hero.gold += 40 + 10 * city.arena.season;
    hero.arenaWins++;
    const n = hero.arenaWins;
    if (!grand && (n === 1 || n % 10 === 0)) heroNote(city, hero, said('game.arena.winNote', { n, rival }));
  }
  if (grand) heroNote(city, hero, said(won ? 'game.arena.grandWinNote' : 'game.arena.grandLossNote', { rival }));
}

/** One match; false when nobody can be sent. */
export function arenaFight(city: City): boolean {
  const { arena } = city;
  const { season } = arena;
  const champions = arenaChampions(city);
  const grand = isGrandSeason(season);
  if (!champions.length || !arena.rivals.length) return false;
  const rival = chooseRival(city, grand);
  if (!rival) return false;

  const ours = ourTeam(city, champions);
  const theirs = rivalTeam(city, ours, rival.rating);
  const { won, timeline } = twoTeamBattle(() => rand(city), ours, theirs);

  const factor = arenaPrizeMul(buildingLevel(city, 'arena')) * (grand ? 3 : 1);
  const reward = Math.round(factor * (won ? 220 + 45 * season : 50 + 10 * season));
  const fame = (won ? 15 : 3) * (grand ? 2 : 1);
  const expected = expectedScore(arena.rating, rival.rating);
  const ratingDelta = rate(arena, rival, won, expected);
  city.treasury += reward;
  bookIncome(city, reward);
  const stands = city.plots[plotOfKind(city, 'arena')];
  if (stands) stands.revenue += reward;
  city.fameBonus += fame;
  for (const hero of champions) cheer(city, hero, won, grand, rival.name);
  if (won) arena.wins++;
  else arena.losses++;
  const trophy = won && (grand || rand(city) < 0.4 + 0.3 * (1 - expected));
  const relic = trophy ? awardRelic(city, said('game.arena.relicWhy', { rival: rival.name })) : null;

  arena.picks = arena.picks.filter((id) => city.heroes.some((hero) => hero.id === id && hero.state !== 'gone'));
  arena.last = { season, rival: rival.name, won, ours, theirs, timeline, reward, fame, ratingDelta, relic, grand };
  arena.pending = true;
  const key = `game.arena.${won ? 'won' : 'lost'}${grand ? 'Grand' : ''}` as const;
  pushLog(city, line(key, { season, rival: rival.name, reward, fame }), 'arena');
  arena.season++;
  return true;
}

/** Counts down to the next match; a city without an arena waits for its first one. */
export function arenaTick(city: City, dt: number): void {
  if (buildingLevel(city, 'arena') < 1) return;
  const { arena } = city;
  if (arena.season === 1) arena.timer = Math.min(arena.timer, FIRST_MATCH);
  arena.timer -= dt;
  if (arena.timer > 0) return;
  arena.timer = ARENA_INTERVAL;
  if (arenaFight(city) && arena.last) pushEvent({ t: 'arena', match: arena.last });
}

// Relics

/** What comes instead when the city has them all, as rewards count gold. */
const FULL_GOLD = 2;

/** Gives the city a relic and tells which; a city that has them all gets gold, and there is nothing to tell. */
export function awardRelic(city: City, why: Words): string | null {
  const relic = grantRelic(city, why);
  if (relic) return relic;
  const { gold = 0 } = scaleReward(city, { gold: FULL_GOLD });
  city.treasury += gold;
  bookIncome(city, gold);
  pushLog(city, line('game.arena.relicFull', { gold, why }), 'good');
  return null;
}
