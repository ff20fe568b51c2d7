import { t } from '../../core/i18n';
import type { LogEntry } from '../../core/types/city';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import type { GameUi } from '../gameui';

/** Who speaks, and when: an alarm before an answer, an answer before news, news before small talk. */

/** Seconds before a raid in which nothing opens by itself. */
const RAID_NEAR = 20;
/** City news waits so long for the slip before it to be read, and no longer than the second for its turn. */
const SLIP_GAP = 2200;
const LINK_GAP = 4000;
const NEWS_LIFE = 30_000;
/** Between two triumphs the city catches its breath. */
const TRIUMPH_GAP = 20_000;
const TRIUMPH_SHOWN = 8000;
const TRIUMPH_LIFE = 60_000;

interface News {
  text: string;
  kind: ToastKind;
  action: ToastAction | undefined;
  at: number;
}

export class Voice {
  /** News of the city that wait for the slip. */
  readonly news: News[] = [];
  /** When the next may be told. */
  newsAt = Number.NEGATIVE_INFINITY;
  /** Triumphs that wait for the flag, and the one that hangs. */
  readonly triumphs: { text: string; at: number }[] = [];
  triumph: { text: string; at: number } | null = null;
}

/** Monsters are at the city, or about to come. */
export const alarm = ({ s }: GameUi): boolean => s.raid.active || s.horde?.on !== undefined || s.siege?.active === true;

const alarmNear = (ui: GameUi): boolean =>
  alarm(ui) || (ui.s.heroes.length > 2 && ui.s.raid.timer < RAID_NEAR && ui.s.world !== 1);

// Lines of the log, known by their wording

const pattern = (key: string): RegExp =>
  new RegExp(
    `^${t(key)
      .replace(/[.*+?^$()|[\]\\]/g, '\\$&')
      .replace(/\{\w+\}/g, '.*')}`,
    'u',
  );

const oneOf = (...keys: string[]): (() => readonly RegExp[]) => {
  let made: readonly RegExp[] | undefined;
  return () => (made ??= keys.map(pattern));
};

/** Flag, slip, goal card or castle card say the same. */
const SAID_ELSEWHERE = oneOf(
  ...['sim.log.raidStarted', 'sim.log.raidBoss', 'sim.log.raidLooted', 'sim.log.raidRepelledSkim', 'wall.log.breach'],
  ...['def.log.horde', 'def.log.gap', 'sim.log.siegeStarted', 'sim.log.lairAppeared', 'sim.log.turtleSpotted'],
  ...['sim.log.wbArrived', 'sim.log.lichArrived', 'sim.log.helpCall', 'sim.log.ultraRare', 'sim.log.legend'],
  ...['sim.log.buildingOpened', 'sim.log.buildingUpgraded', 'mission.log.ok', 'mission.log.fail', 'mission.log.dead'],
  ...['game.ach.log', 'cos.log.unlock', 'game.arena.relic', 'game.quests.done', 'game.quests.doneNoReward'],
  ...['sim.log.kadim', 'kumar.log.big', 'sim.log.warpedOut', 'rnight.log.held', 'rnight.log.fell'],
  ...['game.actions.buildStarted', 'game.actions.upgradeStarted', 'game.actions.edictIssued', 'daily.log.login'],
);

/** Only the log tells of these, and they are worth a cheer. */
const TRIUMPHS = oneOf(
  ...['sim.log.raidRepelled', 'sim.log.bossDefeatedBounty', 'sim.log.bossDefeated', 'sim.log.raidBossDown'],
  ...['sim.log.wbDefeated', 'sim.log.lichDefeated', 'sim.log.lairDestroyedBounty', 'sim.log.lairDestroyed'],
  ...['sim.log.siegeRepelled', 'def.log.repelled', 'game.actions.zoneUnlocked', 'sim.log.districtOpened'],
  ...['wed.log.married', 'wed.log.born', 'wed.log.grown', 'sim.log.promoted', 'sim.log.turtleKilledHeld'],
);

const matches = (list: readonly RegExp[], { msg }: LogEntry): boolean => list.some((one) => one.test(msg));

/** What of the log is left as small talk; triumphs go to the flag on the way. */
export function smallTalk(ui: GameUi, entries: readonly LogEntry[]): LogEntry[] {
  const now = performance.now();
  return entries.filter((entry) => {
    if (matches(SAID_ELSEWHERE(), entry)) return false;
    if (!matches(TRIUMPHS(), entry)) return true;
    ui.voice.triumphs.push({ text: entry.msg, at: now });
    return false;
  });
}

// The flag of a triumph

/** The triumph that hangs now, if no alarm needs the place. */
export function triumphNow(ui: GameUi, now: number): string {
  const { voice } = ui;
  while (voice.triumphs[0] && now - voice.triumphs[0].at > TRIUMPH_LIFE) voice.triumphs.shift();
  const { triumph } = voice;
  const over = !triumph || now - triumph.at > TRIUMPH_GAP;
  if (over && voice.triumphs.length && !alarm(ui) && !ui.overlaid) {
    const next = voice.triumphs.shift();
    voice.triumph = next ? { text: next.text, at: now } : null;
  }
  const shown = voice.triumph;
  return shown && now - shown.at < TRIUMPH_SHOWN ? shown.text : '';
}

// Slips

/** News of the city: after what the player has just been answered, never in an alarm, never over a window. */
export function tellNews(ui: GameUi, text: string, kind: ToastKind, action?: ToastAction): void {
  if (ui.voice.news.some((one) => one.text === text)) return;
  ui.voice.news.push({ text, kind, action, at: performance.now() });
}

export function runVoice(ui: GameUi): void {
  const { news } = ui.voice;
  const now = performance.now();
  while (news[0] && now - news[0].at > NEWS_LIFE) news.shift();
  const [next] = news;
  if (!next || now < ui.voice.newsAt) return;
  if (next.kind !== 'err' && (alarm(ui) || ui.overlaid || ui.hallCard.classList.contains('show'))) return;
  news.shift();
  ui.voice.newsAt = now + (next.action ? LINK_GAP : SLIP_GAP);
  ui.toast(next.text, next.kind, next.action);
}

/** The city on screen with nothing in the player's hands: the moment for a window that nobody asked for. */
export const calmNow = (ui: GameUi): boolean =>
  !alarmNear(ui) &&
  ![ui.more, ui.nav, ui.advice, ui.alerts, ui.menu].some(({ classList }) => classList.contains('show'));
