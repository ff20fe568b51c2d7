import { ambienceIdle, setRainLevel, updateAmbience } from '../art/sound/ambience';
import { playCue, setListener } from '../art/sound/mixer';
import { setMusicMood } from '../art/sound/music';
import { battleSeen } from '../city/battles/fights';
import { ambZone } from '../city/sky/ambience';
import { called, said } from '../core/said';
import { isRealm } from '../core/state/city';
import type { ViewEvent } from '../core/types/events';
import { achTierCalled } from '../game/goals/achievements';
import { lookAway } from '../game/news/turns';
import { isNews, viewEvents } from '../game/step/events';
import type { TickNews } from '../game/step/tick';
import { holdGfxSampling } from '../settings/adapt';
import { getPerfStats } from '../settings/gfx';
import { governorSample, watchFrame } from '../settings/governor';
import { bumpPace, paceEvents, paceFps, paceStats, recentInput } from '../settings/pacer';
import { lookAtButtons } from '../windows/press';
import type { Shell } from './context';
import { contain } from './errors';
import { takesTurn } from './framerate';
import { tellLabels } from './hud/cover';
import { hearLog } from './hud/feed';
import { lookAtFight, markFight } from './hud/fightmark';
import { flagsInRoom } from './hud/flags';
import { Minimap } from './hud/minimap';
import { placeSpeakers } from './hud/onscreen';
import { tellRaid } from './hud/raidtale';
import { placeOf } from './hud/scene';
import { speak } from './hud/speak';
import { noteCosm } from './hud/update';
import { catchVeil, hideVeil } from './hud/veil';
import { tellGoal } from './news/goals';
import { siegeTension } from './news/siege';
import { simEventFx } from './news/simfx';
import { sourceOf, tell } from './news/source';
import { track } from './news/telemetry';

/**
 * The heartbeat of the game. A frame that takes its turn lets all cities live the time they owe (`runTicks`), sorts what has
 * happened in them (`takeEvents`), and shows one of three things: a room (`drawRoom`), the city as it was while its record
 * catches up (`waitUnderVeil`), or the city itself (`showCity`), which is drawn, heard and talked about.
 */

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

/** The overlay that tells how many frames there are, and how long they take. */
class FrameMeter {
  readonly el = document.createElement('div');
  shownAt = performance.now();
  frames = 0;
  work = 0;

  constructor() {
    this.el.id = 'perf';
    this.el.hidden = true;
    document.body.append(this.el);
  }

  /** A frame has taken so many milliseconds; the overlay follows once a second. */
  count(spent: number, now: number, paused: () => boolean): void {
    const at = performance.now();
    const on = getPerfStats();
    if (on) {
      this.frames++;
      this.work += spent;
      const passed = at - this.shownAt;
      if (passed < 1000) return;
      const rate = Math.round((this.frames * 1000) / passed);
      const pause = paused() ? ' · ⏸' : '';
      this.el.textContent = `${rate} fps · ${(this.work / this.frames).toFixed(1)} ms${pause} · ${paceStats(now)}`;
    }
    if (this.el.hidden === on) this.el.hidden = !on;
    this.shownAt = at;
    this.frames = this.work = 0;
  }
}

class FrameLoop {
  /** The turn of the last frame taken, and when it really came. */
  slot = Number.NEGATIVE_INFINITY;
  last = performance.now();
  viewAt = Number.NEGATIVE_INFINITY;
  /** What happened in all cities since the last frame. */
  events = NO_EVENTS;
  /** What of it the city on screen has to show. */
  shownEvents = NO_EVENTS;
  /** The same of earlier frames, which didn't show the city. */
  heldEvents: ViewEvent[] = [];
  /** News of the time that the city is catching up with: how it ends decides what is still worth a word. */
  lateNews: ViewEvent[] = [];
  /** The server's record of the city that they belong to: with the next one they have never happened. */
  era = 0;
  veiled = false;
  mood: 'tense' | null = null;
  loadReported = document.hidden;
  now = 0;
  dt = 0;
  /** When this frame began to work. */
  began = 0;
  /** Seconds that the interface still has to catch up with. */
  behind = 0;
  /** Seconds since somebody last listened. */
  sinceHeard = HEARD_EVERY;
  /** The figures that speak from the interface may have moved. */
  placed = false;
  readonly next = (now: number): void => runFrame(this, now);

  readonly minimap: Minimap;

  readonly meter = new FrameMeter();

  constructor(
    readonly shell: Shell,
    /** What waits for the first frame of the city. */
    public first: (() => void) | null,
    readonly wait: number | undefined,
  ) {
    this.minimap = new Minimap(shell.view);
    shell.ui.mapSlot.prepend(this.minimap.el);
    document.addEventListener('visibilitychange', () => {
      if (!document.hidden) return;
      this.loadReported = true;
      lookAway(shell.ui.turns, 'away');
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
  if (quest) tellGoal(shell, quest);
  if (quest?.city === shownCity) {
    ui.questDone();
    if (!stage.room) playCue('win');
  }
  for (const { def, tier, gold, city } of ach) {
    if (!stage.room) playCue('level');
    const names = { icon: def.icon, name: called(def), tier: achTierCalled(tier), gold };
    const paid = sourceOf(shell, isRealm(city));
    if (paid) tell(paid, { k: `achieved ${def.id} ${tier}`, rank: 'word', text: said('view.main.achievement', names) });
  }
}

function runTicks({ shell }: FrameLoop): void {
  const { session, watchId, view } = shell;
  for (const news of session.update(view.onFrame !== null)) if (watchId === null) tellNews(shell, news);
}

/** Out of the queue before anything is done with them: one that fails must not come back. */
function takeEvents(loop: FrameLoop): void {
  const { root, shownCity, session } = loop.shell;
  if (loop.era !== session.era) loop.lateNews.length = 0;
  loop.era = session.era;
  loop.events = viewEvents.length ? viewEvents.splice(0) : NO_EVENTS;
  const inRealm = shownCity !== root;
  loop.shownEvents = loop.events.length
    ? loop.events.filter(({ realm = false, late = false }) => realm === inRealm && !late)
    : NO_EVENTS;
}

function holdEvents({ shownEvents, heldEvents }: FrameLoop): void {
  for (const event of shownEvents) heldEvents.push(event);
  if (heldEvents.length > HELD_EVENTS) heldEvents.splice(0, heldEvents.length - HELD_EVENTS);
}

/** Sounds, slips and flags of what has happened. */
function playEffects({ shell }: FrameLoop, events: readonly ViewEvent[], quiet = false): void {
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
  const { shell, events, lateNews } = loop;
  for (const event of events) if (isNews(event)) lateNews.push(event);
  if (shell.session.catching >= 0) return;
  playEffects(loop, lateNews.splice(0), true);
  hearLog(shell.ui);
}

// Frames that don't show the city

function drawRoom(loop: FrameLoop): void {
  const { shell, dt, now } = loop;
  if (loop.veiled) hideVeil();
  loop.veiled = false;
  loop.viewAt = Number.NEGATIVE_INFINITY;
  lookAway(shell.ui.turns, placeOf(shell.stage.room));
  attempt(hearNews, loop);
  shell.ui.noteEvents(loop.shownEvents);
  shell.ui.onScreen.cover(true, shell.stage.room?.reads);
  tellRaid(shell, now);
  flagsInRoom(shell.ui, now);
  speak(shell.ui, dt);
  placeSpeakers(shell.ui, now);
  loop.heldEvents.length = 0;
  shell.stage.frame(dt);
}

function waitUnderVeil(loop: FrameLoop): void {
  loop.veiled = true;
  bumpPace('evt', 500);
  hearNews(loop);
  holdEvents(loop);
  const { session, ui } = loop.shell;
  // After a stall of a few seconds only the picture stands still: he sees who threatens him, and what he presses answers.
  if (loop.first || session.catchingLong) {
    ui.noteEvents(loop.shownEvents);
    return;
  }
  attempt(feelSiege, loop);
  attempt(talk, loop);
}

// The city

function playEvents(loop: FrameLoop): void {
  playEffects(loop, loop.lateNews.splice(0), true);
  playEffects(loop, loop.events);
  paceEvents(loop.shownEvents);
}

function drawCity(loop: FrameLoop): void {
  const { shell, now, shownEvents, heldEvents } = loop;
  const { view, ui } = shell;
  const hidden = ui.covered(loop.dt) && now - loop.viewAt < COVERED_EVERY_MS && !(ui.chatOnly && recentInput(now));
  if (hidden) {
    holdEvents(loop);
    return;
  }
  const dt = Math.min(LONGEST_STEP, (now - loop.viewAt) / 1000);
  loop.viewAt = now;
  if (heldEvents.length) loop.heldEvents = [];
  view.update(shell.shownCity, dt, heldEvents.length ? [...heldEvents, ...shownEvents] : shownEvents);
}

function feelSiege(loop: FrameLoop): void {
  loop.mood = siegeTension(loop.shell);
}

function sound(loop: FrameLoop): void {
  const { shell, mood } = loop;
  loop.sinceHeard += loop.dt;
  if (loop.sinceHeard < HEARD_EVERY) return;
  const dt = loop.sinceHeard;
  loop.sinceHeard = 0;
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
  const { shell, minimap, shownEvents, now } = loop;
  shell.ui.noteEvents(shownEvents);
  const dt = loop.dt + loop.behind;
  const heavy = performance.now() - loop.began > HEAVY_MS;
  loop.behind = heavy && !loop.first && loop.behind === 0 ? dt : 0;
  if (loop.behind > 0) return;
  // Measured in the frame after they were placed: in the same one the browser would have to lay out the page once more.
  if (loop.placed) tellLabels(shell.ui, shell.view);
  tellRaid(shell, now);
  shell.ui.update(dt);
  shell.ui.tutorTalk = shell.advise?.() ?? false;
  // Nobody speaks before the city is seen, and then the browser has laid out the page.
  if (!loop.first) loop.placed = placeSpeakers(shell.ui, now);
  markFight(shell, now);
  minimap.update(shell.shownCity, dt);
}

/** How long the way to the first picture took; a page that was hidden meanwhile doesn't know. */
function tellLoad(loop: FrameLoop): void {
  if (loop.loadReported) return;
  loop.loadReported = true;
  const { watchId, fresh } = loop.shell;
  const mode = watchId === null ? 'mp' : 'watch';
  track('load_done', { ms: Math.round(performance.now()), wait: loop.wait, mode, fresh });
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
    const { first } = loop;
    loop.first = null;
    if (first) attempt(first, loop);
  }
  return drawn && !ui.covered(0);
}

/** Everything has been set up for the first picture, and another frame would only hold up the programs that it waits for. */
const isWaiting = ({ first, viewAt, shell: { view } }: FrameLoop): boolean =>
  first !== null && viewAt > 0 && view.drawing.warm === 'soon';

/**
 * A city that is behind its record stands still until it has caught up: not before it was drawn once after a room, and not during
 * a flight, where nobody sees it.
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
  const spent = performance.now() - loop.began;
  governorSample(spent, drawn, fps);
  loop.meter.count(spent, now, () => loop.shell.ui.covered(0));
}

function runFrame(loop: FrameLoop, now: number): void {
  requestAnimationFrame(loop.next);
  if (isWaiting(loop)) return;
  const fps = paceFps(now);
  if (takesTurn(loop, now, fps)) takeTurn(loop, now, fps);
  lookAtButtons(now, performance.now());
  watchFrame(now);
}

/** Starts the loop, which runs until the page goes; `first` is called once the city stands on the screen. */
export function frameLoop(shell: Shell, first: () => void, wait?: number): void {
  const loop = new FrameLoop(shell, first, wait);
  // What he has unlocked before is no news; what his time away has earned him is unlocked by the first ticks.
  noteCosm(shell.ui);
  shell.ui.onLookFight = () => lookAtFight(shell);
  // The session may have ended for good while the city was being built.
  if (!(shell.ui.halted && shell.session.halted)) requestAnimationFrame(loop.next);
}
