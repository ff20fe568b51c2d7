import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { wordings } from '../../core/wording';
import { prizeInLog } from '../../game/goals/prizes';

/** What becomes of a line of the city's log on the screen. The log keeps finished texts, so a line is known by its wording. */

/** `said`: a flag, a slip or a card of its own says the same. */
type LogFate = 'said' | 'cheer' | 'talk';

const BOSSES = ['sim.log.bossDefeatedBounty', 'sim.log.bossDefeated'];

const SAID = [
  ...['sim.log.raidStarted', 'sim.log.raidBoss', 'sim.log.raidLooted', 'sim.log.raidRepelledSkim', 'wall.log.breach'],
  ...['def.log.horde', 'def.log.gap', 'sim.log.siegeStarted', 'sim.log.lairAppeared', 'sim.log.turtleSpotted'],
  ...['sim.log.wbArrived', 'sim.log.lichArrived', 'sim.log.helpCall', 'sim.log.ultraRare', 'sim.log.legend'],
  ...['sim.log.buildingOpened', 'sim.log.buildingUpgraded', 'mission.log.ok', 'mission.log.fail', 'mission.log.dead'],
  ...['game.ach.log', 'game.arena.relic', 'game.quests.done', 'game.quests.doneNoReward', 'tz.log.ok', 'tz.log.fail'],
  ...['sim.log.kadim', 'kumar.log.big', 'sim.log.warpedOut', 'cos.log.unlock', 'rnight.log.held', 'rnight.log.fell'],
  ...['keep.log.take', 'keep.log.hold', 'keep.log.lost', 'keep.log.try', 'pvp.log.season', 'kk.log.prize'],
  ...['pvp.log.fieldWon', 'pvp.log.fieldLost', 'pvp.log.hillWon', 'pvp.log.hillLost', 'kk.log.hit', 'kk.log.held'],
  ...['wb.log.prize', 'wb.log.killed', 'season.log.award', 'season.log.box', 'daily.log.gift', 'fr.log.gift'],
  ...['xf.log.offer', 'xf.log.in', 'xf.log.kept', 'xf.log.keptPaid', 'xf.log.sold', 'xf.log.back'],
  ...['game.actions.buildStarted', 'game.actions.upgradeStarted', 'game.actions.edictIssued', 'daily.log.login'],
];

/** Only the log tells of these, and they are worth a flag. */
const CHEERS = [
  ...['sim.log.raidRepelled', 'sim.log.raidBossDown', 'sim.log.wbDefeated', 'sim.log.lichDefeated', ...BOSSES],
  ...['sim.log.lairDestroyedBounty', 'sim.log.lairDestroyed', 'sim.log.siegeRepelled', 'def.log.repelled'],
  ...['game.actions.zoneUnlocked', 'sim.log.districtOpened', 'sim.log.turtleKilledHeld', 'sim.log.promoted'],
  ...['wed.log.married', 'wed.log.born', 'wed.log.grown'],
];

const said = wordings(SAID);
const cheers = wordings(CHEERS);
const bosses = wordings(BOSSES);
const clean = wordings(['sim.log.raidRepelled']);

/** A raid that cost nothing: whoever has seen it reads its bill instead. */
export const isCleanRaid = (msg: string): boolean => clean.test(msg);

/** The lord of a hunting ground falls for the first time only once. */
const firstFall = (city: City, msg: string): boolean =>
  city.zones.some(({ bossKills }, i) => bossKills === 1 && msg.includes(cityZones(city)[i]?.bossName ?? '\n'));

export function logFate(city: City, msg: string): LogFate {
  if (said.test(msg) || prizeInLog(msg)) return 'said';
  return cheers.test(msg) && (!bosses.test(msg) || firstFall(city, msg)) ? 'cheer' : 'talk';
}
