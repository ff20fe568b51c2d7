import { keyOf } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { type LogLine, linesOf } from '../../core/state/log';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { ROBBERY_ENDS } from '../../game/online/war';
import type { AssaultKind } from '../hud/raidtale';

/** What becomes of a line of the city's log on the screen, by the key of its text. */

/**
 * `said`: a flag, a slip or a card of its own says the same when it happens. `answer`: the server has ordered it, and what came of
 * the order is told, whenever the city has carried it out. `seen`: it stands on screen as long as it lasts, or
 * the lord did it himself. `loss`: only the log tells of it, and he must know. `feat`: a moment of its own.
 */
type LogFate = 'said' | 'answer' | 'seen' | 'loss' | 'cheer' | 'feat' | 'talk';

const BOSSES = ['sim.log.bossDefeatedBounty', 'sim.log.bossDefeated'];
const ROBBED = ['sim.log.raidLooted', 'sim.log.raidRepelledSkim'];

const SAID = [
  ...ROBBED,
  ...['wall.log.breach', 'def.log.gap', 'sim.log.ultraRare', 'sim.log.legend', 'sim.log.kadim', 'kumar.log.big'],
  ...['sim.log.buildingOpened', 'sim.log.buildingUpgraded', 'mission.log.ok', 'mission.log.fail', 'mission.log.dead'],
  ...['game.ach.log', 'game.arena.relic', 'tz.log.ok', 'tz.log.fail', 'sim.log.warpedOut', 'cos.log.unlock'],
  ...['rnight.log.held', 'rnight.log.fell'],
];

const ANSWERS = [
  ...['keep.log.take', 'keep.log.hold', 'keep.log.lost', 'keep.log.try'],
  ...['pvp.log.fieldWon', 'pvp.log.fieldLost', 'pvp.log.hillWon', 'pvp.log.hillLost', 'pvp.log.season'],
  ...['pvp.log.defWon', 'pvp.log.defLost'],
  ...['war.log.raided', 'war.log.repelled', 'war.log.won', 'war.log.lost', 'war.log.bounced', 'war.log.sleep'],
  ...['war.log.ally', 'war.log.gone', 'car.log.hit.from', 'car.log.hit.to', 'car.log.safe.from', 'car.log.safe.to'],
  ...ROBBERY_ENDS.map((end) => `car.log.${end}`),
  ...['wb.log.raided', 'wb.log.repelled', 'wb.log.prize', 'wb.log.killed', 'kk.log.hit', 'kk.log.held', 'kk.log.prize'],
  ...['kk.log.won', 'kk.log.lost'],
  ...['season.log.award', 'season.log.box', 'daily.log.gift', 'fr.log.gift'],
  ...['xf.log.offer', 'xf.log.in', 'xf.log.home', 'xf.log.kept', 'xf.log.keptPaid', 'xf.log.sold', 'xf.log.back'],
  'prize.log',
];

const SEEN = [
  ...['sim.log.raidStarted', 'sim.log.raidBoss', 'def.log.horde', 'sim.log.siegeStarted', 'sim.log.lairAppeared'],
  ...['sim.log.turtleSpotted', 'sim.log.wbArrived', 'sim.log.lichArrived', 'sim.log.helpCall'],
  ...['game.quests.done', 'game.quests.doneNoReward', 'daily.log.login'],
  ...['game.actions.buildStarted', 'game.actions.upgradeStarted', 'game.actions.edictIssued'],
  ...['game.actions.zoneUnlocked'],
];

const LOSSES = ['sim.log.siegeLooted', 'def.log.looted'];

/** How an attack on the city that he doesn't look at has ended: its alarm has called him, or it has brought or cost something. */
const FAR_ENDS = [
  ...LOSSES,
  ...ROBBED,
  ...['sim.log.siegeRepelled', 'def.log.repelled', 'def.log.scatter'],
  ...['sim.log.lichDefeated', 'sim.log.wbDefeated', 'sim.log.wbLeft'],
];

/** Only the log tells of these, and they are worth a flag. */
const CHEERS = [
  ...['sim.log.raidRepelled', 'sim.log.raidBossDown', 'sim.log.wbDefeated', 'sim.log.lichDefeated', ...BOSSES],
  ...['sim.log.lairDestroyedBounty', 'sim.log.lairDestroyed', 'sim.log.siegeRepelled', 'def.log.repelled'],
  ...['def.log.scatter', 'sim.log.districtOpened', 'sim.log.turtleKilledHeld', 'sim.log.promoted'],
  ...['wed.log.married', 'wed.log.born', 'wed.log.grown'],
];

const said = linesOf(SAID);
const answers = linesOf(ANSWERS);
const seen = linesOf(SEEN);
const losses = linesOf(LOSSES);
const raidEnds = linesOf([...ROBBED, 'sim.log.raidRepelled']);
const siegeEnds = linesOf(['sim.log.siegeRepelled', 'sim.log.siegeLooted']);
const cheers = linesOf(CHEERS);
const bosses = linesOf(BOSSES);
export const isTitle = linesOf(['sim.log.promoted']);

/** The kind of fight at the walls whose end the line tells: its bill says so for a while. */
export const fightEnd = (line: LogLine): AssaultKind | null =>
  raidEnds(line) ? 'raid' : siegeEnds(line) ? 'siege' : null;

export const isFarEnd = linesOf(FAR_ENDS);

/** The lord of a hunting ground falls for the first time only once. */
function firstFall(city: City, { p = {} }: LogLine): boolean {
  const boss = keyOf(p['boss']);
  return cityZones(city).some(({ bossKey }, i) => bossKey === boss && city.zones[i]?.bossKills === 1);
}

/** So many titles of its heroes are news to a city: later each better Academy brings one after the other. */
const FIRST_TITLES = 5;
const fewTitles = ({ heroes }: City): boolean => heroes.reduce((sum, { rank = 0 }) => sum + rank, 0) <= FIRST_TITLES;

export function logFate(city: City, line: LogLine): LogFate {
  if (said(line)) return 'said';
  if (answers(line)) return 'answer';
  if (seen(line)) return 'seen';
  if (losses(line)) return 'loss';
  if (!cheers(line) || (isTitle(line) && !fewTitles(city))) return 'talk';
  if (!bosses(line)) return 'cheer';
  if (!firstFall(city, line)) return 'talk';
  return city.zones.reduce((sum, { bossKills }) => sum + bossKills, 0) === 1 && !isRealm(city) ? 'feat' : 'cheer';
}
