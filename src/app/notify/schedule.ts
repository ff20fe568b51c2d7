import {
  dayKey,
  daysBetween,
  dayTime,
  HILL_LEAD,
  HUNT_LEAD,
  HUNT_SLOT_MS,
  hhmm,
  LIVE_EVENTS,
  liveEventAt,
  weekStartKey,
} from '../../core/calendar';
import { t } from '../../core/i18n';
import { DAY_MINUTES, DAY_MS, HOUR_MS, MINUTE_MS, WEEK_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import { keepWarWindow } from '../../core/tables/keep';
import { MAP_BOSSES, mapBossModel } from '../../core/tables/mapboss';
import { RNIGHT_NOTICE_MS, RNIGHT_WAVE_GAP, RNIGHT_WAVES } from '../../core/tables/raidnight';
import { clockText, hoursText } from '../../core/timefmt';
import type { City, Plot } from '../../core/types/city';
import { LICH_HOURS, LICH_LEAD, lichComes, nextLichWindow } from '../../game/defence/lich';
import { streakGrace } from '../../game/goals/daily';
import { liveEventText } from '../../game/goals/liveweek';
import { dailyQuestProgress } from '../../game/goals/quests';
import { offlineBudget } from '../../game/step/away';
import type { WarState } from '../../net/records/war';
import { missingCastleLevels } from '../../windows/advice/horizon';
import { bossesOn } from '../../windows/selection/siegecard';
import { LEAST_LEAD, type NotificationCandidate } from './fit';

/** What the city will have to say while its lord is away. */

export interface RaceSlot {
  readonly theme: string;
  readonly icon: string;
  readonly from: number;
  readonly to: number;
}

export interface NotifyState {
  readonly root: City;
  readonly war: WarState | null;
  readonly hill: { readonly from: number; readonly to: number } | null;
  readonly serverNow: () => number;
  /** Server times at which the alliance's hunt, the raid night and the war of the keeps begin; 0 for never. */
  readonly hunt: number;
  readonly rnight: number;
  readonly keep: number;
  /** The first slot of the player's favourite race theme that begins after a server time. */
  readonly race: ((after: number) => RaceSlot | null) | null;
  /** The game has been updated since the player last read the news. */
  readonly news?: boolean;
}

const IDS = {
  build: 101,
  cap: 102,
  daily: 103,
  quest: 104,
  streak: 105,
  boss: 106,
  event: 107,
  hill: 108,
  hunt: 109,
  race: 110,
  rnight: 111,
  keep: 112,
  week: 113,
  away: 115,
  away2: 116,
  news: 117,
} as const;

export const LICH_NOTE = IDS.event;

const BUILDS_TOGETHER = 10 * MINUTE_MS;
const BOSS_LEAD = 10 * MINUTE_MS;
const BOSS_MARGIN = 5 * MINUTE_MS;
const QUEST_DELAY = 2 * HOUR_MS;
const QUEST_LATEST = 20 * 60;
const QUEST_UNTIL = 21 * 60;
/** Minutes of the game day. */
const AT = { daily: 10 * 60, quest: 18 * 60, streak: 19 * 60, away: 18 * 60, news: 12 * 60, week: 10 * 60 + 30 };
const AWAY_DAYS = [3, 7] as const;

/** Reads the category of a note from its id, when the player taps it. */
export function categoryOf(id: number): string {
  if (id >= 1000) return 'appt';
  if (id === IDS.away2) return 'away';
  if (id >= IDS.hill && id <= IDS.keep) return 'event';
  return Object.entries(IDS).find(([, one]) => one === id)?.[0] ?? '';
}

type Note = NotificationCandidate | null | false;

// The city's own work

interface Site {
  readonly city: City;
  readonly plot: Plot;
  readonly at: number;
}

function buildNote({ root }: NotifyState, now: number, cap: number, rate: number): Note {
  const cities = root.realm ? [root, root.realm] : [root];
  const sites: Site[] = cities.flatMap((city) =>
    city.plots.flatMap((plot) =>
      plot.build ? [{ city, plot, at: now + (Math.max(0, plot.build.end - city.time) / rate) * 1000 }] : [],
    ),
  );
  const soon = sites.filter(({ at }) => at <= now + cap * 1000).sort((a, b) => a.at - b.at);
  const [first] = soon;
  if (!first) return null;
  const group = soon.filter(({ at }) => at <= first.at + BUILDS_TOGETHER);
  const note = { id: IDS.build, cat: 'build', at: group.at(-1)?.at ?? first.at };
  if (group.length > 1) {
    const body = group.length === sites.length ? t('notify.build.all') : t('notify.build.some', { n: group.length });
    return { ...note, title: t('notify.build.titleMany'), body };
  }
  const { type, build } = first.plot;
  const lv = build?.to ?? 1;
  const name = buildingName(type ?? '', isRealm(first.city));
  const icon = BUILDINGS[type ?? '']?.icon ?? '🏗️';
  const body = t(lv <= 1 ? 'notify.build.opened' : 'notify.build.upgraded', { icon, name, lv });
  return { ...note, title: t('notify.build.title'), body };
}

function fullNote({ root }: NotifyState, now: number, cap: number): Note {
  const h = Math.round(cap / 3600);
  const n = missingCastleLevels(root);
  const body = n > 0 ? t('notify.cap.bodyFar', { h, n }) : t('notify.cap.body', { h });
  return { id: IDS.cap, cat: 'cap', at: now + cap * 1000, title: t('notify.cap.title'), body };
}

// The day's gifts and tasks

function dailyNote({ root }: NotifyState, today: string): Note {
  const start = dayTime(today, 0) + DAY_MS;
  const tomorrow = dayKey(start);
  const { last, streak = 0, week } = root.daily ?? {};
  const gap = last ? daysBetween(last, tomorrow) : 0;
  const n = gap >= 1 && gap <= streakGrace(root) ? streak + 1 : 1;
  const left = missingCastleLevels(root);
  let body = t('notify.daily.body', { n });
  if (week && weekStartKey(tomorrow) === tomorrow) body = t('notify.daily.bodyWeek', { n });
  else if (left > 0 && n <= 3) body = t('notify.daily.bodyFar', { n, left });
  const at = start + AT.daily * MINUTE_MS;
  return { id: IDS.daily, cat: 'daily', go: 'daily', at, until: start + DAY_MS, title: t('notify.daily.title'), body };
}

function questNote({ root }: NotifyState, now: number, today: string): Note {
  const quests = root.daily?.day === today ? (root.daily.quests ?? []) : [];
  const open = quests.filter(({ got }) => !got);
  const at = Math.max(now + QUEST_DELAY, dayTime(today, AT.quest));
  if (!open.length || at > dayTime(today, QUEST_LATEST)) return null;
  const ready = quests.filter((quest, i) => !quest.got && dailyQuestProgress(root, i) >= quest.goal).length;
  const note = { id: IDS.quest, cat: 'quest', go: 'daily', at, until: dayTime(today, QUEST_UNTIL) };
  return ready
    ? { ...note, title: t('notify.quest.titleReady'), body: t('notify.quest.ready', { n: ready }) }
    : {
        ...note,
        title: t('notify.quest.title'),
        body: t('notify.quest.open', {
          n: open.length,
          max: quests.length,
          at: clockText(dayTime(today, DAY_MINUTES)),
        }),
      };
}

function streakNote({ root }: NotifyState): Note {
  const { last, streak = 0 } = root.daily ?? {};
  // A single day is no streak yet.
  if (!last || streak < 2) return null;
  const day = dayTime(last, 0) + streakGrace(root) * DAY_MS;
  const body = t('notify.streak.body', { n: streak, at: clockText(day + DAY_MS) });
  return {
    id: IDS.streak,
    cat: 'streak',
    go: 'daily',
    at: day + AT.streak * MINUTE_MS,
    until: day + DAY_MS,
    early: true,
    title: t('notify.streak.title'),
    body,
  };
}

// Events

function bossNote({ war, serverNow }: NotifyState, now: number): Note {
  const shield = Number(war?.['shield'] ?? 0);
  // Whatever comes before a shield has ended turns back.
  const coming = war && bossesOn(war).find((one) => one.arrive > shield);
  const boss = coming && MAP_BOSSES[mapBossModel(coming.tier)];
  if (!coming || !boss) return null;
  const arrive = coming.arrive - (serverNow() - now);
  const shielded = shield > serverNow();
  // A sleeping city is left alone; only a boss that is nearly there still comes.
  if (war['sleepFree'] && !shielded && arrive > now + HOUR_MS + BOSS_MARGIN) return null;
  const body = t('notify.boss.body', { boss: `${boss.icon} ${boss.name}`, min: BOSS_LEAD / MINUTE_MS });
  const at = arrive - BOSS_LEAD;
  return { id: IDS.boss, cat: 'boss', at, until: at, title: t('notify.boss.title'), body };
}

function lichNote({ root, serverNow }: NotifyState, now: number): Note {
  if (!lichComes(root)) return null;
  const offset = serverNow() - now;
  let window = nextLichWindow(serverNow());
  if (window.from - offset - LICH_LEAD < now + LEAST_LEAD) window = nextLichWindow(window.to + 1);
  const called = root.worldBoss.lich;
  if (called && called.week >= window.key) return null;
  const body = t('notify.event.body', { from: hhmm(60 * LICH_HOURS.from), to: hhmm(60 * LICH_HOURS.to) });
  return {
    id: IDS.event,
    cat: 'event',
    at: window.from - offset - LICH_LEAD,
    until: window.to - offset,
    title: t('notify.event.title'),
    body,
  };
}

function hillNote({ root, hill, serverNow }: NotifyState, now: number): Note {
  if (!hill || hill.from <= 0 || !root.realm) return null;
  let from = hill.from - (serverNow() - now);
  const length = hill.to - hill.from;
  while (from - HILL_LEAD < now + LEAST_LEAD) from += WEEK_MS;
  const title = t('notify.hill.title');
  const to = from + length;
  const body = t('notify.hill.body', { min: HILL_LEAD / MINUTE_MS, ...hoursText({ from, to }) });
  return { id: IDS.hill, cat: 'event', at: from - HILL_LEAD, until: to, title, body, late: underWay(from, to) };
}

/** A note that had to wait comes when it has begun. */
const underWay = (from: number, end: number) => ({ from, body: t('notify.late', { at: clockText(end) }) });

/** A server event that is announced shortly before it begins. */
function eventNote(kind: 'hunt' | 'rnight' | 'keep', state: NotifyState, now: number, lead: number, length: number) {
  if (state[kind] <= 0) return null;
  const start = state[kind] - (state.serverNow() - now);
  const end = start + length;
  const body = t(`notify.${kind}.body`, { min: lead / MINUTE_MS, at: clockText(start) });
  const cat = kind === 'hunt' ? 'slot' : 'event';
  return {
    id: IDS[kind],
    cat,
    at: start - lead,
    until: end,
    title: t(`notify.${kind}.title`),
    body,
    late: underWay(start, end),
  };
}

function raceNote({ race, serverNow }: NotifyState, now: number): Note {
  const offset = serverNow() - now;
  let slot = race?.(serverNow());
  if (slot && slot.from - offset - HUNT_LEAD < now + LEAST_LEAD) slot = race?.(slot.from);
  if (!slot) return null;
  const { theme, icon, from, to } = slot;
  return {
    id: IDS.race,
    cat: 'slot',
    go: 'race',
    at: from - offset - HUNT_LEAD,
    until: to - offset,
    title: t('notify.race.title', { icon }),
    body: t('notify.race.body', { theme: t(`race.theme.${theme}`), min: HUNT_LEAD / MINUTE_MS }),
    late: underWay(from - offset, to - offset),
  };
}

function weekNote({ serverNow }: NotifyState, now: number): Note {
  const { next } = liveEventAt(serverNow());
  const event = LIVE_EVENTS.find(({ id }) => id === next.id);
  if (!event) return null;
  const offset = serverNow() - now;
  const at = Math.max(next.from - offset, dayTime(dayKey(next.from), AT.week) - offset);
  const { icon, name } = event;
  const body = t('notify.week.body', { name, short: liveEventText(event.id, 'short') });
  return { id: IDS.week, cat: 'week', at, until: next.to - offset, title: t('notify.week.title', { icon }), body };
}

// A long absence, and news

function awayNotes(today: string, cap: number): Note[] {
  const h = Math.round(cap / 3600);
  return AWAY_DAYS.map((n, i) => {
    const day = dayTime(today, 0) + n * DAY_MS;
    const id = i === 0 ? IDS.away : IDS.away2;
    const [title, body] = [t('notify.away.title', { n }), t('notify.away.body', { n, h })];
    return { id, cat: 'away', at: day + AT.away * MINUTE_MS, until: day + DAY_MS, title, body };
  });
}

function newsNote(today: string): Note {
  const day = dayTime(today, 0) + DAY_MS;
  const [title, body] = [t('notify.news.title'), t('notify.news.body')];
  return { id: IDS.news, cat: 'news', at: day + AT.news * MINUTE_MS, until: day + DAY_MS, title, body };
}

export function notificationCandidates(state: NotifyState, now: number): NotificationCandidate[] {
  const today = dayKey(now);
  const { cap, rate } = offlineBudget(state.root, 0);
  const war = keepWarWindow(now);
  const notes: Note[] = [
    buildNote(state, now, cap, rate),
    fullNote(state, now, cap),
    dailyNote(state, today),
    questNote(state, now, today),
    streakNote(state),
    bossNote(state, now),
    lichNote(state, now),
    hillNote(state, now),
    eventNote('hunt', state, now, HUNT_LEAD, HUNT_SLOT_MS),
    eventNote('rnight', state, now, RNIGHT_NOTICE_MS, (RNIGHT_WAVES - 1) * RNIGHT_WAVE_GAP),
    eventNote('keep', state, now, war.from - war.muster, war.to - war.from),
    raceNote(state, now),
    weekNote(state, now),
    ...awayNotes(today, cap),
    state.news === true && newsNote(today),
  ];
  return notes.filter((note) => note && note.at >= now + LEAST_LEAD) as NotificationCandidate[];
}
