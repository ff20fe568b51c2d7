/*
 * Moves the world on by one step and, at every tenth tick, pays the lord for a goal he has
 * reached. The goals of the first cities stand in one ordered list, and `tutorial` of the city is
 * the index into it, raised with each payment. Past the end of that list the endless goals take
 * over until GOALS_CLOSED, and the chain of the New Realm has its turn in each look in which home
 * has paid nothing. What was reached goes back to the caller as news, or null when there is
 * nothing to tell.
 */
import { unlockEarnedLooks } from '../../core/formulas/cosmrules';
import { counted, said, spoken, type Values, type Words } from '../../core/said';
import { MINUTE_S } from '../../core/spans';
import { buildingLevel, hallLevel } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { BuildingId } from '../../core/tables/buildings';
import { RUNE_SMITH, RUNES_MAX, STEP_DT } from '../../core/tables/tuning';
import { ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { ARENA_INTERVAL } from '../battles/arena';
import { CALL_HALL, CALL_HEROES } from '../defence/lich';
import { type AchievementGain, checkAchievements } from '../goals/achievements';
import {
  type Aim,
  type CityGoal,
  endlessGoalCheck,
  GOALS_CLOSED,
  realmGoalCheck,
  skyGoals,
  task,
} from '../goals/citygoals';
import { SCOUTS } from '../town/build';
import { stepWorld } from './step';

/** One tick of the game, and the goals that lead a new lord through his first cities. */

interface TutorialQuest extends CityGoal {
  /**
   * Asked only while the goal is the current one, but against the city as it stands: what was done
   * long before counts at once.
   */
  readonly done: (city: City) => boolean;
}

/** What goals ask for, as their texts tell it. */
const FIGURES = {
  min: ARENA_INTERVAL / MINUTE_S,
  hall: CALL_HALL,
  heroes: CALL_HEROES,
  smith: RUNE_SMITH,
  scouts: counted(SCOUTS),
};

/**
 * The hint is told with FIGURES and `more`, and `more` wins where both have a name; the text
 * itself gets only `more`.
 */
const quest = (
  id: string,
  reward: number,
  aim: Aim,
  done: TutorialQuest['done'],
  more: Values = {},
): TutorialQuest => ({
  id,
  aim,
  ...task(`game.quests.${id}.text`, more),
  hint: spoken(said(`game.quests.${id}.hint`, { ...FIGURES, ...more })),
  reward,
  done,
});
/**
 * A building still under its first construction has level 0, so ordering it is not enough.
 */
const builds = (id: BuildingId, reward: number) =>
  quest(id, reward, { k: 'build', kind: id }, (city) => buildingLevel(city, id) > 0);
/**
 * A zone missing from the table would be told with level 1.
 */
const explores = (id: string, reward: number, zone: number) =>
  quest(id, reward, { k: 'land' }, (city) => city.zones[zone]?.unlocked === true, { lv: ZONES[zone]?.minL ?? 1 });
const defeats = (id: string, reward: number, zone: number) =>
  quest(id, reward, { k: 'boss', z: zone }, (city) => (city.zones[zone]?.bossKills ?? 0) > 0);
/**
 * Counts the entries of the list whatever their state, so a dead hero who is still in it counts
 * too.
 */
const gathers = (id: string, reward: number, n: number) =>
  quest(id, reward, { k: 'people', n }, (city) => city.heroes.length >= n, { n });
const raises = (id: string, reward: number, level: number) =>
  quest(id, reward, { k: 'castle' }, (city) => hallLevel(city) >= level, { n: level });

/** In order: `tutorial` of the city is the place of the current one. */
export const TUTORIAL_QUESTS: readonly TutorialQuest[] = [
  builds('inn', 100),
  builds('blacksmith', 120),
  builds('alchemist', 120),
  builds('market', 150),
  gathers('heroes6', 150, 6),
  builds('temple', 200),
  explores('forest', 200, 1),
  raises('hall2', 300, 2),
  defeats('slimeKing', 300, 0),
  builds('arena', 400),
  quest('arenaWin', 500, { k: 'arena' }, (city) => city.arena.wins > 0),
  builds('tower', 300),
  builds('guild', 500),
  gathers('heroes12', 600, 12),
  explores('quarry', 1000, 2),
  builds('bank', 1500),
  // The arena's matches bring them.
  quest('relic', 1500, { k: 'arena' }, ({ relics }) => Object.keys(relics).length > 0),
  quest('worldBoss', 2500, { k: 'giant' }, (city) => city.worldBoss.kills > 0),
  raises('hall4', 3000, 4),
  explores('ashlands', 5000, 3),
  defeats('demonLord', 10_000, 3),
  builds('monument', 0),
  explores('phoenixNest', 50_000, 4),
  defeats('phoenix', 100_000, 4),
  explores('blackKeep', 300_000, 5),
  defeats('lich', 600_000, 5),
  quest('runes', 1_000_000, { k: 'champion' }, (city) => city.heroes.some((hero) => (hero.rune ?? 0) >= RUNES_MAX), {
    n: counted(RUNES_MAX),
  }),
  explores('giants', 2_000_000, 6),
  defeats('giantKing', 4_000_000, 6),
];

type Reached = Pick<CityGoal, 'words' | 'reward'> | null;

/**
 * Pays one goal at most. With `tutorial` 0 and an inn, the treasury gets 100 and `tutorial`
 * becomes 1; a blacksmith that already stands is paid at the next look.
 */
function homeGoalCheck(city: City): Reached {
  const goal = TUTORIAL_QUESTS[city.tutorial];
  if (goal?.done(city)) {
    const { words: text, reward } = goal;
    city.tutorial++;
    city.treasury += reward;
    // The monument pays 0 and gets a line without a sum.
    pushLog(
      city,
      reward > 0 ? line('game.quests.done', { text, reward }) : line('game.quests.doneNoReward', { text }),
      'good',
    );
    return goal;
  }
  // A current goal that isn't done yet ends here with null; the endless goals are asked only when
  // the list has no entry left.
  return (!goal && city.tutorial < GOALS_CLOSED ? endlessGoalCheck(city) : null) ?? null;
}

const realmCheck = ({ realm }: City): Reached => (realm ? realmGoalCheck(realm) : null) ?? null;

/** Pays the goal that a city has just reached; after the first ones, and in the New Realm, other chains go on. */
export const checkTutorialQuest = (root: City): Reached => homeGoalCheck(root) ?? realmCheck(root);

/**
 * At least one of the two has something to tell, else gameTick gives null.
 */
export interface TickNews {
  /** The goal that has been reached, in which city, and what it has paid. */
  quest: { readonly city: City; readonly text: Words; readonly reward: number } | null;
  ach: AchievementGain[];
}

/** Ticks between two looks at goals and achievements. */
const CHECK_TICKS = 10;

/**
 * Ticks 0 to 8 give null without a look; tick 9 is the first to look, as 9 + 1 divides by ten.
 */
export function gameTick(root: City, tickNumber: number, quiet = false): TickNews | null {
  // The step comes first, so that the look below sees what it has changed.
  stepWorld(root, STEP_DT, quiet);
  if ((tickNumber + 1) % CHECK_TICKS !== 0) return null;
  if (root.realm) skyGoals(root.realm);
  const home = homeGoalCheck(root);
  const goal = home ?? realmCheck(root);
  // Without a goal from home it can only have come from the realm, so the news names that city.
  const quest = goal && { city: home ? root : (root.realm ?? root), text: goal.words, reward: goal.reward };
  const ach = checkAchievements(root);
  unlockEarnedLooks(root);
  return quest || ach.length > 0 ? { quest, ach } : null;
}
