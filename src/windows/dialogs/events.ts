import { beastPicture } from '../../art/pictures/lord';
import { picturesDrawn } from '../../art/pictures/pictures';
import { fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { hallLevel } from '../../core/state/city';
import { MONSTERS } from '../../core/tables/monsters';
import { moonUp } from '../../core/tables/moon';
import { LICH_BOSS } from '../../core/tables/worldboss';
import { fmtClock, fmtLeft, fmtWhen } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { CALL_HALL, CALL_HEROES, LICH_HEROES, LICH_LEVEL, lichComes, nextLichWindow } from '../../game/defence/lich';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { TURTLE_HALL, turtleScheduled } from '../../game/hunt/turtle';
import { serverClock } from '../../net/serverclock';
import type { Actions } from '../action';
import { enter, openDoor } from '../doors';
import { cxDesc, cxHead, cxInfoButton, plainText, splitEmoji } from '../kit/kit';
import { protoOn } from '../proto';
import { button, sideHead } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { type EventEntry, goButton, teaser } from './evententry';
import { cubeEntry, cubeHot, keepWarEntry, raidNightEntry, valeEntry, weekEntry } from './eventmodes';
import { closeModal } from './frame';
import { moonEntry, moonPanelHtml } from './moonevent';

/** What happens in the city and the world, what comes next, and what a small city can look forward to. */

/** The world boss only comes to a city that could stand up to it. */
export const worldBossDue = (city: City): boolean => hallLevel(city) >= 2 && city.heroes.length >= 5;

/** The player's own time of day at which an event is due; empty while it is up or can't come. */
export function eventClock(home: City, event: 'wb' | 'turtle'): string {
  const { worldBoss, turtle } = home;
  const due = event === 'wb' ? worldBossDue(home) && !worldBoss.active : turtleScheduled(home);
  const left = event === 'wb' ? worldBoss.timer : (turtle?.timer ?? 0);
  if (!due || left <= 0) return '';
  return new Date(serverClock() + left * 1000).toLocaleTimeString(NUM_LOCALE, {
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  });
}

// The Black Lich

/** The events button counts the Lich from an hour before it can be called. */
const LICH_HOT_LEAD = HOUR_MS;

/** How this week's siege stands: 0 called, 1 on the altar, 2 beaten, 3 escaped; nothing before the call. One that was called late goes on after its window. */
function lichState({ worldBoss: { lich } }: City, week: string): 0 | 1 | 2 | 3 | undefined {
  return lich && (lich.week === week || lich.st < 2) ? lich.st : undefined;
}

/** It comes, and goes on, although heroes have left since it was called. */
const lichOpen = (home: City): boolean => (home.worldBoss.lich?.st ?? 2) < 2 || lichComes(home);

function lichHot(home: City, now: number): boolean {
  const { from, key } = nextLichWindow(now);
  const state = lichState(home, key);
  return lichOpen(home) && (state ?? 0) < 2 && (state !== undefined || from - now <= LICH_HOT_LEAD);
}

/** How many events are on, and whether they call for the player. */
export function eventsHot(ui: Ui, home: City): { n: number; alarm: boolean } {
  const now = ui.serverNow();
  const lichHere = home.worldBoss.active && home.worldBoss.lich?.st === 1;
  const raidNight = Boolean(ui.windows.social?.rnight()?.on);
  const hot = [
    lichHot(home, now),
    moonUp(home),
    home.worldBoss.active && !lichHere,
    (home.turtle?.id ?? -1) >= 0,
    raidNight,
    cubeHot(home, now),
  ];
  return { n: hot.filter(Boolean).length, alarm: lichHere || raidNight };
}

// The city's own events

/** Health of a monster that stands on the field. */
function healthOf({ monsters }: City, id: number): string {
  const monster = monsters.find((one) => one.id === id);
  return fmtPct(monster ? Math.round((monster.hp / monster.maxHp) * 100) : 0);
}

/** A reminder of events whose hour is known, where the device can give one; `bell` is small enough to stand in a line. */
export function remindBtn(ui: Ui, kind: 'wb' | 'turtle' | 'lich', bell = false): string {
  const settings = ui.notifySettings?.();
  if (!settings?.can) return '';
  const set = settings.reminders.includes(kind);
  const offer = kind === 'lich' ? t('daily.ev.remindWeek', { min: REMIND_MINUTES }) : t('daily.ev.remindTip');
  const title = set ? t('daily.ev.remindOff') : offer;
  if (bell) {
    return ` <button class="lnk" data-act="remind" data-v="${kind}" title="${title}">${set ? '✓' : '🔔'}</button>`;
  }
  const label = t(set ? 'daily.ev.reminded' : 'daily.ev.remind');
  return button('remind', kind, label, { cls: set ? 'sm on' : 'sm', title });
}

function lichStatus(home: City, now: number, when: string): [status: string, live: boolean] {
  const { from, key } = nextLichWindow(now);
  switch (lichState(home, key)) {
    case 0:
      return [t('daily.ev.lichWait'), true];
    case 1: {
      const { id, timer } = home.worldBoss;
      return [t('daily.ev.lichOn', { hp: healthOf(home, id), time: fmtClock(timer) }), true];
    }
    case 2:
      return [`${t('daily.ev.lichWon')} · ${when}`, false];
    case 3:
      return [`${t('daily.ev.lichLost')} · ${when}`, false];
    default:
      return now >= from ? [t('daily.ev.lichSoon'), true] : [when, false];
  }
}

function lichEntry(ui: Ui, now: number): EventEntry {
  const { home } = ui;
  const window = nextLichWindow(now);
  const state = lichState(home, window.key);
  const { from, to } = (state ?? 0) >= 2 ? nextLichWindow(window.to + DAY_MS) : window;
  const when = t('daily.ev.lichWhen', { when: fmtWhen(from), left: fmtLeft(from - now) });
  const hour = (ms: number): string =>
    new Date(ms).toLocaleTimeString(NUM_LOCALE, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
  const eligible = lichOpen(home);
  const need = t('daily.ev.lichLocked', { hall: CALL_HALL, heroes: LICH_HEROES, lv: LICH_LEVEL });
  const [status, live] = eligible ? lichStatus(home, now, when) : [teaser('rira.ev.lich', splitEmoji(need)[1]), false];
  const entry: EventEntry = {
    id: 'lich',
    icon: LICH_BOSS.icon,
    name: t('daily.ev.lichName'),
    group: eligible ? (live ? 'on' : 'cal') : 'far',
    status,
    about: [t('daily.ev.lichDesc', { from: hour(from), to: hour(to) }), t('daily.ev.lichReward'), LICH_BOSS.tip],
    beasts: [LICH_BOSS.type],
  };
  if (!eligible) return entry;
  if (state === 0 || state === 1) return { ...entry, control: goButton('wb', ui.s) };
  return now < window.from ? { ...entry, control: remindBtn(ui, 'lich') } : entry;
}

function worldBossEntry(ui: Ui): EventEntry | undefined {
  const { home, s, speed } = ui;
  const { active, id, timer, lich } = home.worldBoss;
  // The Lich has an entry of its own while it stands on the altar.
  if (active && lich?.st === 1) return undefined;
  const { icon, type, tip } = currentWorldBoss(home);
  const entry = {
    id: 'wb',
    icon,
    name: t('daily.ev.wbName', { name: MONSTERS[type]?.name ?? '' }),
    about: [tip, t('ui.mon.match')],
    beasts: [type],
  };
  if (active) {
    const status = t('daily.ev.wbOn', { hp: healthOf(home, id), time: fmtClock(timer) });
    return { ...entry, name: MONSTERS[type]?.name ?? '', group: 'on', status, control: goButton('wb', s) };
  }
  if (!worldBossDue(home)) {
    const need = splitEmoji(t('daily.ev.wbLocked', { hall: CALL_HALL, heroes: CALL_HEROES }))[1];
    return { ...entry, group: 'far', status: teaser('rira.ev.wb', need) };
  }
  if (lich?.st === 0) return { ...entry, group: 'cal', status: t('daily.ev.lichWait') };
  const status = t('daily.ev.at', { clock: eventClock(home, 'wb'), left: fmtLeft((1000 * timer) / speed) });
  return { ...entry, group: 'cal', status, control: remindBtn(ui, 'wb') };
}

function turtleEntry(ui: Ui): EventEntry {
  const { home, s, speed } = ui;
  const { id = -1, timer = 600 } = home.turtle ?? {};
  const entry = {
    id: 'turtle',
    icon: '🐢',
    name: t('daily.ev.turtleName'),
    about: [t('daily.ev.turtleDesc')],
    beasts: ['turtle'],
  };
  if (id >= 0) {
    const status = t('daily.ev.turtleOn', { hp: healthOf(home, id) });
    return { ...entry, group: 'on', status, control: goButton('turtle', s) };
  }
  if (!turtleScheduled(home)) {
    const need = splitEmoji(t('daily.ev.turtleLocked', { n: TURTLE_HALL }))[1];
    return { ...entry, group: 'far', status: teaser('rira.ev.turtle', need) };
  }
  const status = t('daily.ev.at', { clock: eventClock(home, 'turtle'), left: fmtLeft((1000 * timer) / speed) });
  return { ...entry, group: 'cal', status, control: remindBtn(ui, 'turtle') };
}

function eventEntries(ui: Ui): EventEntry[] {
  const now = ui.serverNow();
  return [
    ui.windows.race?.entry(),
    moonEntry(ui.s, now),
    lichEntry(ui, now),
    raidNightEntry(ui, now),
    keepWarEntry(ui, now),
    worldBossEntry(ui),
    turtleEntry(ui),
    weekEntry(ui.home, now),
    valeEntry(ui),
    cubeEntry(ui, now),
  ].filter((entry) => entry !== undefined);
}

// The dialog

const GROUPS = [
  ['on', 'hud.ev.now'],
  ['cal', 'hud.ev.later'],
  ['far', 'rira.ev.far'],
] as const satisfies readonly (readonly [EventEntry['group'], string])[];

/** Device reminders come so many minutes ahead. */
export const REMIND_MINUTES = 2;

function hintText({ notifySettings }: Ui): string {
  const remind = notifySettings?.().can ? ` ${t('daily.ev.hintRemind', { min: REMIND_MINUTES })}` : '';
  return t('daily.ev.hint') + remind;
}

const paragraphs = (about: readonly string[]): string => about.map((text) => `<p>${text}</p>`).join('');

function classicEvents(ui: Ui, entries: readonly EventEntry[]): string {
  const groups = GROUPS.map(([group, label]) => {
    const cards = entries
      .filter((entry) => entry.group === group)
      .map(
        ({ icon, name, status, about, control = '' }) =>
          `<div class="dcard"><i>${icon}</i><div><b>${name}</b><small>${about[0] ?? ''}</small><div class="rmdst">${status}</div></div><span>${control}</span></div>`,
      );
    return cards.length > 0 ? `<h3>${t(label)}</h3><div>${cards.join('')}</div>` : '';
  });
  return `<h2>🎪 ${t('hud.events')}</h2>${groups.join('')}<p class="muted">${hintText(ui)}</p>`;
}

function eventList(entries: readonly EventEntry[], current: EventEntry | undefined): string {
  return GROUPS.map(([group, label]) => {
    const rows = entries
      .filter((entry) => entry.group === group)
      .map((entry) => {
        const { id, icon, name, status } = entry;
        const classes = [entry === current && 'on', group === 'on' && 'live'].filter(Boolean).join(' ');
        return `<button class="${classes}" data-act="evSel" data-v="${id}"><i>${icon}</i><b>${name}</b><small>${plainText(status)}</small></button>`;
      });
    return rows.length > 0 ? cxHead(t(label)) + rows.join('') : '';
  }).join('');
}

function beastRow(beasts: readonly string[]): string {
  if (beasts.length === 0 || !picturesDrawn()) return '';
  return `<div class="evbeasts">${beasts.map((type) => beastPicture('', type)).join('')}</div>`;
}

function eventDetail(ui: Ui, entry: EventEntry): string {
  const { id, icon, name, group, status, about, control = '', beasts = [] } = entry;
  const label = t(GROUPS.find(([one]) => one === group)?.[1] ?? '');
  const moon = id === 'moon' && group !== 'far' ? moonPanelHtml(ui.s, ui.serverNow(), moonUp(ui.s)) : '';
  return `<div class="evtop">${sideHead(icon, name, label)}${control}</div><div class="rmdst">${status}</div>${paragraphs(about)}${beastRow(beasts)}${moon}${cxDesc(hintText(ui))}`;
}

function cardEvents(ui: Ui, entries: readonly EventEntry[]): string {
  const sorted = GROUPS.flatMap(([group]) => entries.filter((entry) => entry.group === group));
  const current = sorted.find(({ id }) => id === ui.windows.events.evSel) ?? sorted[0];
  const head = `<div class="cxmh"><b>${t('hud.events')}</b><span class="cxdcs"></span>${cxInfoButton(ui.cxOn)}</div>`;
  return `${head}<div class="evlist">${eventList(sorted, current)}</div><div class="evinfo">${current ? eventDetail(ui, current) : ''}</div>`;
}

export class EventsWindow implements UiWindow {
  evSel = '';
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'events',
      html: () => (protoOn('events') ? cardEvents : classicEvents)(ui, eventEntries(ui)),
      box: () => (protoOn('events') ? 'evtbox evside' : 'evtbox'),
      live: () => true,
    });
    this.actions = {
      events: { waits: true, run: () => this.open() },
      evSel: (value) => {
        this.evSel = value;
        this.win.re();
      },
      evGo: { waits: true, run: (value) => this.#go(value) },
      evAlly: () => {
        closeModal(ui);
        enter(ui, 'social', (social) => social.openAlly('war'));
      },
      evKeep: () => ui.onKeepTab?.(),
      moonRank: () => {
        closeModal(ui);
        openDoor(this.ui, 'moon');
      },
    };
  }

  open(): void {
    if (this.ui.watching === null) this.win.open();
  }

  update(dt: number): void {
    this.win.update(dt);
  }

  /** Leads to where the event takes place. */
  #go(place: string): void {
    const { ui } = this;
    closeModal(ui);
    // A gate of the New Realm, for whoever has chosen it in the old city.
    const [, gate] = place.split('tz ');
    // The moon shines on both cities; all else comes to the home city.
    if (gate) ui.act('focusDungeon', gate);
    else if (place !== 'evz' && ui.s !== ui.home) ui.onCity?.(0, place);
    else if (place === 'wb') ui.act('focusWB');
    else if (place === 'turtle') ui.act('focusTurtle');
    else if (place === 'party') ui.act('ptNew');
    else if (place === 'kup') ui.windows.cube.open();
    else if (place === 'kupShop') ui.windows.cube.openShop();
    else if (place === 'evz') {
      const zone = ui.s.zones.findIndex((one) => one.moon);
      if (zone >= 0) ui.act('focusZone', String(zone));
    }
  }
}
