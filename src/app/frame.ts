import { ambienceIdle, setRainLevel, updateAmbience } from '../art/sound/ambience';
import { playCue, setListener } from '../art/sound/mixer';
import { setMusicMood } from '../art/sound/music';
import { battleSeen } from '../city/battles/fights';
import { ambZone } from '../city/sky/ambience';
import { fmtNum, t } from '../core/i18n';
import type { ViewEvent } from '../core/types/events';
import { achTierName } from '../game/goals/achievements';
import { isNews, viewEvents } from '../game/step/events';
import type { TickNews } from '../game/step/tick';
import { holdGfxSampling } from '../settings/adapt';
import { getPerfStats } from '../settings/gfx';
import { governorSample, watchFrame } from '../settings/governor';
import { bumpPace, paceEvents, paceFps, paceStats, recentInput } from '../settings/pacer';
import { lookAtButtons } from '../windows/press';
import type { Shell } from './context';
import { contain } from './errors';
import { tellLabels } from './hud/cover';
import { hearLog } from './hud/feed';
import { lookAtFight, markFight, tellRaid } from './hud/fightmark';
import { Minimap } from './hud/minimap';
import { placeSpeakers } from './hud/onscreen';
import { placeOf, tellLateAlarm } from './hud/scene';
import { catchVeil, hideVeil } from './hud/veil';
import { siegeTension } from './news/siege';
import { simEventFx } from './news/simfx';
import { track } from './news/telemetry';
import { say, tellOf } from './news/told';
import { takesTurn } from './turns';

/** The heartbeat of the game: each frame the city lives the time it owes, is drawn, heard, and talked about. */

/** Longer pauses don't make the views jump. */
const LONGEST_STEP = 0.1;
const HELD_EVENTS = 400;
const COVERED_EVERY_MS = 200;
/** Seconds between two looks for what is to be heard: sounds glide from one to the next. */
const HEARD_EVERY = 0.1;
/** A frame has been at work for so long before it comes to the interface: it is one of the heavy ones. */
const HEAVY_MS = 12;
const NIGHT = 0.18;
const NO_EVENTS: readonly ViewEvent[] = [];

class FrameLoop {
  /** The turn of the last frame taken, and when it really came. */
  slot = Number.NEGATIVE_INFINITY;
  last = performance.now();
  viewAt = Number.NEGATIVE_INFINITY;
  /** What happened in all cities since the last frame, what of it the one on screen has to show, and what it couldn't yet. */
  told = NO_EVENTS;
  events = NO_EVENTS;
  held: ViewEvent[] = [];
  /** News of the time that the city is catching up with: how it ends decides what is still worth a word. */
  late: ViewEvent[] = [];
  /** The server's record of the city that they belong to: with the next one they have never happened. */
  era = 0;
  veiled = false;
  mood: 'tense' | null = null;
  loadTold = document.hidden;
  now = 0;
  dt = 0;
  /** When this frame began, and the seconds that the interface still has to catch up with. */
  began = 0;
  unsaid = 0;
  /** Seconds since somebody last listened. */
  unheard = HEARD_EVERY;
  /** The figures that speak from the interface may have moved. */
  placed = false;
  /** Milliseconds that this frame has taken. */
  spent = 0;
  readonly next = (now: number): void => runFrame(this, now);

  readonly minimap: Minimap;

  // The overlay's second
  readonly perf = document.createElement('div');
  perfAt = performance.now();
  frames = 0;
  work = 0;

  constructor(
    readonly shell: Shell,
    /** What waits for the first frame of the city. */
    public first: (() => void) | null,
    readonly wait: number | undefined,
  ) {
    this.minimap = new Minimap(shell.view);
    shell.ui.mapSlot.append(this.minimap.el);
    this.perf.id = 'perf';
    this.perf.hidden = true;
    document.body.append(this.perf);
    document.addEventListener('visibilitychange', () => {
      if (!document.hidden) return;
      this.loadTold = true;
      shell.ui.voice.where = 'away';
    });
  }
}

/** One part of a frame: a fault in it leaves the other parts alone. */
function attempt(part: (loop: FrameLoop) => void, loop: FrameLoop): void {
  try {
    part(loop);
  } catch (error) {
    contain(error);
  }
}

// What the ticks brought

function tellNews(shell: Shell, { quest, ach }: TickNews): void {
  const { ui, stage, shownCity } = shell;
  if (quest === shownCity) {
    ui.questDone();
    if (!stage.room) playCue('win');
  }
  // Their gold goes to the home city.
  const told = ach.length ? tellOf(shell, false) : null;
  if (!told) return;
  for (const { def, tier, gold } of ach) {
    if (!stage.room) playCue('level');
    const names = { icon: def.icon, name: def.name, tier: achTierName(tier), gold: fmtNum(gold) };
    say(told, t('view.main.achievement', names), 'ok');
  }
}

function runTicks({ shell }: FrameLoop): void {
  const { session, watchId, view } = shell;
  for (const news of session.update(view.onFrame !== null)) if (watchId === null) tellNews(shell, news);
}

/** Out of the queue before anything is done with them: one that fails must not come back. */
function takeEvents(loop: FrameLoop): void {
  const { root, shownCity, session } = loop.shell;
  if (loop.era !== session.era) loop.late.length = 0;
  loop.era = session.era;
  loop.told = viewEvents.length ? viewEvents.splice(0) : NO_EVENTS;
  const inRealm = shownCity !== root;
  loop.events = loop.told.length
    ? loop.told.filter(({ realm = false, late = false }) => realm === inRealm && !late)
    : NO_EVENTS;
}

function keepEvents(loop: FrameLoop): void {
  for (const event of loop.events) loop.held.push(event);
  if (loop.held.length > HELD_EVENTS) loop.held.splice(0, loop.held.length - HELD_EVENTS);
}

function tell({ shell }: FrameLoop, events: readonly ViewEvent[], quiet = false): void {
  for (const event of events) {
    try {
      simEventFx(shell, event, quiet || event.late);
    } catch (error) {
      contain(error);
    }
  }
}

/** While nobody sees the city, its news is heard all the same, once it is in step. */
function hearNews(loop: FrameLoop): void {
  const { shell, told, late } = loop;
  for (const event of told) if (isNews(event)) late.push(event);
  if (shell.session.catching >= 0) return;
  tell(loop, late.splice(0), true);
  hearLog(shell.ui);
}

// Frames that don't show the city

function drawRoom(loop: FrameLoop): void {
  const { shell, dt, now } = loop;
  if (loop.veiled) hideVeil();
  loop.veiled = false;
  loop.viewAt = Number.NEGATIVE_INFINITY;
  shell.ui.voice.where = placeOf(shell.stage.room);
  attempt(hearNews, loop);
  shell.ui.noteEvents(loop.events);
  shell.ui.onScreen.cover(true, shell.stage.room?.reads);
  tellLateAlarm(shell.ui);
  tellRaid(shell, now);
  placeSpeakers(shell.ui, now);
  loop.held.length = 0;
  shell.stage.frame(dt);
}

function waitUnderVeil(loop: FrameLoop): void {
  loop.veiled = true;
  bumpPace('evt', 500);
  hearNews(loop);
  loop.shell.ui.noteEvents(loop.events);
  keepEvents(loop);
}

// The city

function playEvents(loop: FrameLoop): void {
  tell(loop, loop.late.splice(0), true);
  tell(loop, loop.told);
  paceEvents(loop.events);
}

function drawCity(loop: FrameLoop): void {
  const { shell, now, events, held } = loop;
  const { view, ui } = shell;
  const hidden = ui.covered(loop.dt) && now - loop.viewAt < COVERED_EVERY_MS && !(ui.chatOnly && recentInput(now));
  if (hidden) {
    keepEvents(loop);
    return;
  }
  const dt = Math.min(LONGEST_STEP, (now - loop.viewAt) / 1000);
  loop.viewAt = now;
  if (held.length) loop.held = [];
  view.update(shell.shownCity, dt, held.length ? [...held, ...events] : events);
}

function feelSiege(loop: FrameLoop): void {
  loop.mood = siegeTension(loop.shell);
}

function sound(loop: FrameLoop): void {
  const { shell, mood } = loop;
  loop.unheard += loop.dt;
  if (loop.unheard < HEARD_EVERY) return;
  const dt = loop.unheard;
  loop.unheard = 0;
  const { view, shownCity } = shell;
  setListener(view.cam.target.x, view.cam.target.z, view.cam.dist, view.cam.yaw);
  // Whoever watches a battle on its own ground has left the city's air, and no rain falls in the Depths.
  const wet = view.inLair || view.cam.inDeepCam ? 0 : view.weather.rain;
  setRainLevel(wet);
  if (view.inLair) ambienceIdle();
  else updateAmbience(dt, view.light.daylight, wet, ambZone(view));
  const seen = battleSeen(view, shownCity);
  setMusicMood(seen === 'lair' ? 'boss' : (seen ?? mood), view.light.daylight < NIGHT, seen === 'lair');
}

/** In a heavy frame the interface waits for the next one, and never for a second; it belongs to the first picture. */
function talk(loop: FrameLoop): void {
  const { shell, minimap, events, now } = loop;
  shell.ui.noteEvents(events);
  const dt = loop.dt + loop.unsaid;
  const heavy = performance.now() - loop.began > HEAVY_MS;
  loop.unsaid = heavy && !loop.first && loop.unsaid === 0 ? dt : 0;
  if (loop.unsaid > 0) return;
  // Measured in the frame after they were placed: in the same one the browser would have to lay out the page once more.
  if (loop.placed) tellLabels(shell.ui, shell.view);
  tellRaid(shell, now);
  shell.ui.update(dt);
  shell.ui.tutorTalk = shell.advise?.(dt) ?? false;
  // Nobody speaks before the city is seen, and then the browser has laid out the page.
  if (!loop.first) loop.placed = placeSpeakers(shell.ui, now);
  markFight(shell, now);
  minimap.update(shell.shownCity, dt);
}

/** How long the way to the first picture took; a page that was hidden meanwhile doesn't know. */
function tellLoad(loop: FrameLoop): void {
  if (loop.loadTold) return;
  loop.loadTold = true;
  const { watchId, fresh } = loop.shell;
  const mode = watchId === null ? 'mp' : 'watch';
  track('load_done', { ms: Math.round(performance.now()), wait: loop.wait, mode, fresh });
}

function showPerf(loop: FrameLoop): void {
  const { perf, now } = loop;
  const at = performance.now();
  const on = getPerfStats();
  if (on) {
    loop.frames++;
    loop.work += loop.spent;
    const passed = at - loop.perfAt;
    if (passed < 1000) return;
    const rate = Math.round((loop.frames * 1000) / passed);
    const pause = loop.shell.ui.covered(0) ? ' · ⏸' : '';
    perf.textContent = `${rate} fps · ${(loop.work / loop.frames).toFixed(1)} ms${pause} · ${paceStats(now)}`;
  }
  if (perf.hidden === on) perf.hidden = !on;
  loop.perfAt = at;
  loop.frames = loop.work = 0;
}

/** True when the player saw a new picture of the city. */
function showCity(loop: FrameLoop): boolean {
  const { view, ui } = loop.shell;
  if (loop.veiled) {
    loop.veiled = false;
    view.invalidate(1000);
    holdGfxSampling(1000);
  }
  attempt(loop.shell.session.catching >= 0 ? hearNews : playEvents, loop);
  attempt(feelSiege, loop);
  const before = view.drawing.drawn;
  attempt(drawCity, loop);
  attempt(sound, loop);
  attempt(talk, loop);
  const drawn = view.drawing.drawn !== before;
  if (drawn) attempt(tellLoad, loop);
  if (view.drawing.warm !== 'soon') {
    loop.first?.();
    loop.first = null;
  }
  return drawn && !ui.covered(0);
}

/** Everything has been set up for the first picture, and another frame would only hold up the programs that it waits for. */
const isWaiting = ({ first, viewAt, shell: { view } }: FrameLoop): boolean =>
  first !== null && viewAt > 0 && view.drawing.warm === 'soon';

/**
 * A city that is behind its record stands still until it has caught up. First it takes the place of the room that its lord
 * has left; a flight shows the land from afar, where nobody sees that its people catch up.
 */
function standsStill({ first, shell: { session, view } }: FrameLoop): boolean {
  const due = first === null && view.stale;
  return !view.onFrame && !due && catchVeil(session);
}

function takeTurn(loop: FrameLoop, now: number, fps: number): void {
  loop.began = performance.now();
  loop.dt = Math.min(LONGEST_STEP, Math.max(0, (now - loop.last) / 1000));
  loop.last = loop.now = now;
  attempt(runTicks, loop);
  takeEvents(loop);
  let drawn = false;
  if (loop.shell.stage.room) {
    drawRoom(loop);
    drawn = true;
  } else if (standsStill(loop)) waitUnderVeil(loop);
  else drawn = showCity(loop);
  loop.spent = performance.now() - loop.began;
  governorSample(loop.spent, drawn, fps);
  attempt(showPerf, loop);
}

function runFrame(loop: FrameLoop, now: number): void {
  requestAnimationFrame(loop.next);
  if (isWaiting(loop)) return;
  const fps = paceFps(now);
  if (takesTurn(loop, now, fps)) takeTurn(loop, now, fps);
  lookAtButtons(performance.now());
  watchFrame(now);
}

/** Starts the loop, which runs until the page goes; `first` is called once the city stands on the screen. */
export function frameLoop(shell: Shell, first: () => void, wait?: number): void {
  const loop = new FrameLoop(shell, first, wait);
  shell.ui.onLookFight = () => lookAtFight(shell);
  requestAnimationFrame(loop.next);
}
