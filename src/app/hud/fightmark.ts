import { Vector3 } from 'three';
import { playCue } from '../../art/sound/mixer';
import { clampTarget } from '../../city/camera';
import { type CameraPose, cameraPose } from '../../city/flight';
import { goldUnderWay, thiefToSee } from '../../city/monsters/thieves';
import { fmtNum, fmtPct } from '../../core/i18n';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { MONSTERS } from '../../core/tables/monsters';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { gateAngleOf } from '../../game/land/obstacles';
import { bumpPace } from '../../settings/pacer';
import { closeModal } from '../../windows/dialogs/frame';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { edgeMark } from './places';
import { CALL_S, raidNote } from './raidnote';
import { followRaid, goldDue, isDefending, wallShare } from './raidtale';
import { sceneOf } from './scene';
import { flagTold } from './voice';

/**
 * Leads to a raid: a red mark at the edge of the screen while it runs out of sight, a flag over whatever hides the city, and a
 * camera that stays with the fight and then goes back to where it was.
 */

const { wallR } = CITY_RADII;
/** Raiders this near to each other fight the same fight. */
const CROWD = 16;
/** How far the camera stands from a fight, from raiders on their way, and how far it draws back to show the gate as well. */
const FIGHT_DIST = 28;
const LOOK_DIST = 40;
const FARTHEST_LOOK = 60;
const THIEF_DIST = 25;
/** A thief and a fight this near to each other share the picture, the fight with so much of it while he does this or that. */
const BOTH = 36;
const BOTH_DIST = 32;
const ASIDE = { sneaks: 0.25, climbs: 0.05 } as const;
/** Seconds of his run in which those who shake their fists are still in the picture. */
const SEEN_OFF = 1.3;
/** A hero this near to the raiders fights them. */
const MELEE = 9;
/** The first raids take the camera there by themselves, within this time of the alarm. */
const LED_RAIDS = 3;
const LEAD_MS = 6000;
/** Seconds of peace before the camera goes back. */
const AFTERMATH = 2.5;
/** Who asked for less motion gets cuts instead of flights, and only when the fight has left the picture. */
const calm = matchMedia('(prefers-reduced-motion: reduce)');
const CUT = 16;
const LONGEST_STEP = 0.5;
/** On a low screen, and on others, as a share of the camera's distance. */
const UNDER_FLAG = { low: 0.16, high: 0.06 } as const;
const LOW = 560;
/** Percent of the wall that nobody mends at once but the lord. */
const MENDED = 4;
/** A flag over a window hangs so long each time that it has something new to say. */
const OVER_MS = 7000;
/** How far from the raiders toward the gate it looks. */
const TO_GATE = 0.15;
const LOOK_EVERY_MS = 250;
const STOLEN_MS = 4000;

interface Fight {
  x: number;
  z: number;
  /** From where both the raiders and the gate that they come to are seen. */
  dist: number;
  /** Raiders who are left. */
  n: number;
}

export class FightMark {
  readonly el = document.createElement('button');
  fight: Fight | null = null;
  lookedAt = Number.NEGATIVE_INFINITY;
  frameAt = 0;
  /** View time since which the camera stays with the fight, until the player touches it; -1 while it doesn't. */
  since = -1;
  stolen = 0;
  stolenAt = Number.NEGATIVE_INFINITY;
  /** Where the camera was before, and the view time at which the fight ended. */
  home: CameraPose | null = null;
  endedAt = -1;
  /** The raid to which the camera has gone by itself, or would have. */
  ledTo = -1;
  /** The flag over a window: its situation, and since when it hangs. */
  readonly over = document.createElement('div');
  overKey = '';
  overAt = Number.NEGATIVE_INFINITY;
  overLook = Number.NEGATIVE_INFINITY;
  /** Share of the wall's strength at the last look. */
  wall = 1;

  constructor() {
    this.over.id = 'raidover';
    this.over.hidden = true;
    this.el.className = 'fightmark';
    this.el.dataset['act'] = 'focusCity';
    this.el.dataset['v'] = 'raid';
    this.el.hidden = true;
    this.el.innerHTML = '<i></i><b></b>';
  }
}

const fromSquare = ({ x, z }: { x: number; z: number }): number => Math.hypot(x, z);

/** Where the raider who is nearest to the treasury fights, and who stands with him. */
function fightOf({ monsters, heroes }: City): Fight | null {
  let lead: Monster | undefined;
  let n = 0;
  for (const one of monsters) {
    if (one.zone !== -1 || one.hp <= 0) continue;
    n++;
    if (!lead || fromSquare(one) < fromSquare(lead)) lead = one;
  }
  if (!lead) return null;
  const { x: lx, z: lz } = lead;
  const crowd = monsters.filter(({ zone, hp, x, z }) => zone === -1 && hp > 0 && Math.hypot(x - lx, z - lz) < CROWD);
  const x = crowd.reduce((sum, one) => sum + one.x, 0) / crowd.length;
  const z = crowd.reduce((sum, one) => sum + one.z, 0) / crowd.length;
  const inMelee = heroes.some((hero) => isDefending(hero) && Math.hypot(hero.x - x, hero.z - z) < MELEE);
  if (inMelee) return { x, z, dist: FIGHT_DIST, n };
  // Far outside there is only grass: the look takes in the gate, where the defenders come from.
  const outside = Math.max(0, fromSquare({ x, z }) - wallR);
  const pull = 1 - (TO_GATE * outside) / (wallR + outside);
  return { x: x * pull, z: z * pull, dist: clamp(1.35 * outside, LOOK_DIST, FARTHEST_LOOK), n };
}

// The camera

interface Look {
  readonly x: number;
  readonly z: number;
  readonly dist: number;
}

/** The thief has the stage while he is on it, the others behind him as long as they fight nearby; else the fight. */
function lookOf({ view }: Shell, fight: Fight | null): Look | null {
  const thief = thiefToSee(view);
  if (!thief) return fight;
  const { monster, act, s } = thief;
  const { x, z } = monster;
  // Once he has a start he has it to himself.
  const both = fight && (act !== 'run' || s < SEEN_OFF) && Math.hypot(fight.x - x, fight.z - z) < BOTH;
  if (!both) return { x, z, dist: THIEF_DIST };
  const k = act === 'sneak' ? ASIDE.sneaks : ASIDE.climbs;
  return { x: x + (fight.x - x) * k, z: z + (fight.z - z) * k, dist: BOTH_DIST };
}

/** The flag and the boards hang over the upper part of the picture: what matters stands below its middle. */
function belowFlag({ view: { cam } }: Shell, { x, z, dist }: Look): Look {
  const up = dist * (innerHeight <= LOW ? UNDER_FLAG.low : UNDER_FLAG.high);
  return { x: x - Math.sin(cam.yaw) * up, z: z - Math.cos(cam.yaw) * up, dist };
}

function glide({ view }: Shell, { x, z, dist }: Look, pace: number, dt: number): number {
  const { cam } = view;
  const step = Math.min(1, pace * dt);
  cam.target.x += (x - cam.target.x) * step;
  cam.target.z += (z - cam.target.z) * step;
  cam.dist += (dist - cam.dist) * step;
  clampTarget(view);
  view.invalidate(100);
  return Math.hypot(x - cam.target.x, z - cam.target.z) + Math.abs(dist - cam.dist);
}

/** The camera goes to the fight and stays with it, until the player touches it. */
function goThere({ view, ui }: Shell): void {
  const mark = ui.fightMark;
  // From another land there is no flight back.
  if (!view.away) mark.home ??= cameraPose(view);
  mark.since = view.time;
  mark.endedAt = -1;
  ui.tale.watched = ui.dirty = true;
}

/** The answer to "Watch the fight": the fight, not the square. Whatever lies over it goes. */
export function lookAtFight(shell: Shell): void {
  const { view, shownCity, ui } = shell;
  const look = lookOf(shell, fightOf(shownCity));
  if (!ui.halted) {
    closeWindows();
    if (ui.modalOpen) closeModal(ui);
  }
  if (!look) {
    view.focus(0, 0);
    return;
  }
  ui.select(null);
  goThere(shell);
  // From another land, or for eyes that want no flights, it jumps.
  if (view.away || calm.matches) view.focus(look.x, look.z, look.dist);
}

/** A lord who is doing nothing else just now is taken to his first fights. */
function leadThere(shell: Shell, now: number): void {
  const { ui, view } = shell;
  const { running } = ui.tale;
  const mark = ui.fightMark;
  if (!running || running.wave >= LED_RAIDS || mark.ledTo === running.wave) return;
  const { covered, hands, card, dimmed, listed } = sceneOf(ui);
  const busy = covered || hands || card || dimmed || listed || ui.hasSel || ui.moveFrom >= 0;
  const elsewhere = view.away || view.inputLocked || view.follow !== null;
  if (now - running.since > LEAD_MS || calm.matches) mark.ledTo = running.wave;
  else if (!busy && !elsewhere) {
    mark.ledTo = running.wave;
    bumpPace('evt', 3000);
    goThere(shell);
  }
}

function letGo({ ui }: Shell): void {
  const mark = ui.fightMark;
  mark.since = mark.endedAt = -1;
  mark.home = null;
  ui.tale.watched = false;
  ui.dirty = true;
}

/** The camera stays with the fight, sees the end of it, and goes back to where it was. */
function leadCamera(shell: Shell, look: Look | null, dt: number): void {
  const { view, ui } = shell;
  const mark = ui.fightMark;
  if (mark.since < 0) return;
  if (view.cam.camUser > mark.since || view.follow !== null || ui.hasSel) {
    letGo(shell);
    return;
  }
  if (look) {
    mark.endedAt = -1;
    const off = Math.hypot(look.x - view.cam.target.x, look.z - view.cam.target.z);
    if (!calm.matches) glide(shell, look, 2.2, dt);
    else if (off > CUT) view.focus(look.x, look.z, look.dist);
    return;
  }
  if (mark.endedAt < 0) mark.endedAt = view.time;
  if (view.time - mark.endedAt < AFTERMATH) return;
  const { home } = mark;
  if (home && !calm.matches && glide(shell, home, 2.2, dt) > 0.6) return;
  if (home && calm.matches) view.focus(home.x, home.z, home.dist);
  letGo(shell);
}

const spot = new Vector3();

/** Even the same word once more would have the page styled anew. */
function showMark({ el }: FightMark, shown: boolean): void {
  if (el.hidden === shown) el.hidden = !shown;
}

function placeMark({ view, ui }: Shell, { x, z }: Fight): void {
  const { el } = ui.fightMark;
  const { over, top } = ui.onScreen;
  spot.set(x, 1, z).project(view.camera);
  const screen = { w: innerWidth, h: innerHeight };
  // What lies behind the camera is projected upside down.
  const side = spot.z > 1 ? -1 : 1;
  const at = { x: (0.5 + 0.5 * spot.x * side) * screen.w, y: (0.5 - 0.5 * spot.y * side) * screen.h };
  if (side < 0) at.y = Math.max(at.y, 2 * screen.h);
  const mark = ui.onScreen.covered || view.inputLocked ? null : edgeMark(over, screen, top, at);
  showMark(ui.fightMark, mark !== null);
  if (!mark) return;
  el.style.transform = `translate(${Math.round(mark.x)}px, ${Math.round(mark.y)}px) translate(-50%, -50%)`;
  el.style.setProperty('--turn', `${Math.round(mark.turn)}deg`);
}

/** A window or a room lies over the city: its flag hangs there, each time that it has something new to say. */
export function flagOver({ ui, stage, watchId }: Shell, now: number): void {
  const mark = ui.fightMark;
  const { over } = mark;
  // In a room nobody leads the mark to the fight.
  if (stage.room !== null) showMark(mark, false);
  if (now - mark.overLook < LOOK_EVERY_MS) return;
  mark.overLook = now;
  const hidden = stage.room !== null || ui.onScreen.covered;
  const note = watchId === null ? raidNote(ui) : null;
  const key = note?.k ?? '';
  if (hidden && note && key !== mark.overKey) {
    mark.overAt = now;
    ui.set(over, note.html);
  }
  // What has hung over the city needs no second flag over a window.
  mark.overKey = key;
  const shown = hidden && note !== null && now - mark.overAt < OVER_MS;
  if (over.hidden !== shown) return;
  over.hidden = !shown;
  // A bill that has hung there to the end has been read.
  if (!shown && hidden && note?.end) flagTold(ui.voice, key, now);
}

/** What the lord does for the wall is seen on it at once. */
function showMending({ ui, view, shownCity }: Shell, fight: Fight): void {
  const mark = ui.fightMark;
  const share = wallShare(shownCity);
  const more = Math.round(100 * (share - mark.wall));
  mark.wall = share;
  if (more < MENDED) return;
  const [x, z] = polarPoint(wallR, gateAngleOf(fight.x, fight.z));
  view.fx.dust(x, z, 3, 0xd8c8a8, view.fxLow ? 12 : 30);
  view.fx.text(x, 6, z, `🔧 +${fmtPct(more)}`, 'heal', 2, 1.2);
  playCue('build', { x, z });
}

/** Before the interface is written: what the treasury still shows, and who is on his way to it. */
export function tellRaid({ ui, view, shownCity, watchId }: Shell, now: number): void {
  const { tale, fightMark } = ui;
  goldDue(tale, goldUnderWay(view), now);
  const [thief] = view.beasts.thieves;
  const stage = thief && watchId === null ? (thief.laden ? 'goes' : 'comes') : null;
  if (stage !== tale.thief) ui.dirty = true;
  tale.thief = stage;
  if (thief) {
    const laden = view.beasts.thieves.filter((one) => one.laden);
    tale.name = MONSTERS[thief.monster.type]?.name ?? '';
    tale.gold = laden.reduce((sum, { amount }) => sum + amount, 0);
    tale.thieves = laden.length;
  }
  if (watchId !== null || now - fightMark.lookedAt < LOOK_EVERY_MS) return;
  const fought = tale.running !== null;
  const before = tale.running?.called === true;
  followRaid(tale, shownCity, now);
  if (tale.running?.called && !before) playCue('horn');
  // Those who were called for this fight go back to their own business after it.
  const called = (ui.home.muster ?? 0) > ui.home.time && (ui.home.muster ?? 0) <= ui.home.time + CALL_S;
  if (fought && !tale.running && called && !ui.siege) ui.orderHome('muster', { seconds: 0 });
}

/** Each frame of the city. */
export function markFight(shell: Shell, now: number): void {
  const { ui, shownCity } = shell;
  const mark = ui.fightMark;
  // Where frames are rare the camera takes longer steps: the thief does, too.
  const dt = Math.min(LONGEST_STEP, (now - mark.frameAt) / 1000);
  mark.frameAt = now;
  const { raid, siege } = shownCity;
  const stolen = raid.stolen - ui.tale.due;
  if (stolen > mark.stolen) mark.stolenAt = now;
  mark.stolen = stolen;
  const runs = (raid.active || siege?.active === true) && shell.watchId === null;
  if (now - mark.lookedAt >= LOOK_EVERY_MS) {
    mark.lookedAt = now;
    const before = mark.fight;
    mark.fight = runs ? fightOf(shownCity) : null;
    // In peace it mends by itself.
    if (before) showMending(shell, before);
    else mark.wall = wallShare(shownCity);
  }
  flagOver(shell, now);
  if (runs && mark.since < 0) leadThere(shell, now);
  const { fight } = mark;
  const look = lookOf(shell, fight);
  leadCamera(shell, look && belowFlag(shell, look), dt);
  // Who is there needs no way.
  if (!fight || mark.since >= 0) {
    showMark(mark, false);
    return;
  }
  const taken = now - mark.stolenAt < STOLEN_MS;
  mark.el.classList.toggle('stolen', taken);
  const text = taken ? `−${fmtNum(Math.round(stolen))} 💰` : `⚔️ ${fight.n}`;
  const label = mark.el.lastElementChild;
  if (label && label.textContent !== text) label.textContent = text;
  placeMark(shell, fight);
}
