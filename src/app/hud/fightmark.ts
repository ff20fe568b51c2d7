import { Vector3 } from 'three';
import { playCue } from '../../art/sound/mixer';
import { fmtNum, fmtPct } from '../../core/i18n';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { gateAngleOf } from '../../game/land/obstacles';
import { lastInputAt } from '../../settings/pacer';
import type { Shell } from '../context';
import { FightCam, type Look, leadCamera, watchFight } from './fightcam';
import { type Fight, fightOf, raidLook } from './fightplace';
import { edgeMark, markAbove } from './places';
import { wallShare } from './raidtale';
import { firstRaid } from './scene';

/** Leads to a fight at the walls: a red mark at the edge of the screen, or above a fight that is far away, and the camera. */

const { wallR } = CITY_RADII;
const LONGEST_STEP = 0.5;
/** If the wall gains so many percent of its strength at once, its lord has mended it. */
const MENDED = 4;
const LOOK_EVERY_MS = 250;
const STOLEN_MS = 4000;
/** Half of the room that a fight takes on the screen. */
const ROOM = { w: 110, h: 75 } as const;
/** From farther away than this nobody makes out a few raiders: the mark hangs above them. */
const MADE_OUT = 50;
/** A flag doesn't move away from under busy hands. */
const HANDS_MS = 1500;

export class FightMark {
  readonly el = document.createElement('button');
  readonly cam = new FightCam();
  fight: Fight | null = null;
  /** Where the last one has ended. */
  over: Look | null = null;
  lookedAt = Number.NEGATIVE_INFINITY;
  frameAt = 0;
  stolen = 0;
  stolenAt = Number.NEGATIVE_INFINITY;
  /** Share of the wall's strength at the last look. */
  wall = 1;

  constructor() {
    this.el.className = 'fightmark';
    this.el.dataset['act'] = 'focusCity';
    this.el.dataset['v'] = 'raid';
    this.el.hidden = true;
    this.el.innerHTML = '<i></i><b></b>';
  }
}

/** For the first raid he may wait there. */
const toWatch = ({ ui, shownCity }: Shell, fight: Fight | null): Look | null =>
  fight ?? (firstRaid(ui) ? raidLook(shownCity) : null);

/** The way to the fight for whoever asks for it. */
export const lookAtFight = (shell: Shell): void => watchFight(shell, toWatch(shell, fightOf(shell.shownCity)));

// The mark at the edge

const spot = new Vector3();

/** Even the same word once more would have the page styled anew. */
function show(element: HTMLElement, shown: boolean): void {
  if (element.hidden === shown) element.hidden = !shown;
}

function onScreenAt({ view }: Shell, { x, z }: Fight): { x: number; y: number } {
  spot.set(x, 1, z).project(view.camera);
  // What lies behind the camera is projected upside down.
  const side = spot.z > 1 ? -1 : 1;
  const at = { x: (0.5 + 0.5 * spot.x * side) * innerWidth, y: (0.5 - 0.5 * spot.y * side) * innerHeight };
  if (side < 0) at.y = Math.max(at.y, 2 * innerHeight);
  return at;
}

/** A flag that the fight has come under looks for another place, once nobody is about to press its buttons. */
function keepClear(shell: Shell, fight: Fight | null, now: number): void {
  const { banners, onScreen } = shell.ui;
  const { x, y } = fight ? onScreenAt(shell, fight) : { x: -1, y: -1 };
  const seen = x > 0 && x < innerWidth && y > 0 && y < innerHeight;
  onScreen.fight = seen ? [{ left: x - ROOM.w, right: x + ROOM.w, top: y - ROOM.h, bottom: y + ROOM.h }] : [];
  if (!seen || now - lastInputAt() < HANDS_MS) return;
  const { left, top, right, bottom } = banners.getBoundingClientRect();
  if (x > left && x < right && y > top && y < bottom) onScreen.stale = true;
}

function placeMark(shell: Shell, fight: Fight): void {
  const { view, ui } = shell;
  const { el } = ui.fightMark;
  const { over, top } = ui.onScreen;
  const screen = { w: innerWidth, h: innerHeight };
  const at = onScreenAt(shell, fight);
  const small = view.cam.dist > MADE_OUT ? markAbove(over, screen, top, at) : null;
  const mark = ui.onScreen.covered || view.inputLocked ? null : (edgeMark(over, screen, top, at) ?? small);
  show(el, mark !== null);
  if (!mark) return;
  el.style.transform = `translate(${Math.round(mark.x)}px, ${Math.round(mark.y)}px) translate(-50%, -50%)`;
  el.style.setProperty('--turn', `${Math.round(mark.turn)}deg`);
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

/** Each frame of the city. */
export function markFight(shell: Shell, now: number): void {
  const { ui, shownCity } = shell;
  const mark = ui.fightMark;
  // Where frames are rare the camera takes longer steps: the thief does, too.
  const dt = Math.min(LONGEST_STEP, (now - mark.frameAt) / 1000);
  mark.frameAt = now;
  const { raid, siege } = shownCity;
  const stolen = (siege?.active ? siege.stolen : raid.stolen) - ui.tale.due;
  if (stolen > mark.stolen) mark.stolenAt = now;
  mark.stolen = stolen;
  const runs = (raid.active || siege?.active === true) && shell.watchId === null;
  if (now - mark.lookedAt >= LOOK_EVERY_MS) {
    mark.lookedAt = now;
    const before = mark.fight;
    mark.fight = runs ? fightOf(shownCity) : null;
    keepClear(shell, mark.fight, now);
    // In peace it mends by itself.
    if (before) {
      mark.over = before;
      showMending(shell, before);
    } else mark.wall = wallShare(shownCity);
  }
  const { fight } = mark;
  leadCamera(shell, toWatch(shell, fight), now, dt);
  // The camera is already at the fight.
  if (!fight || mark.cam.since >= 0) {
    show(mark.el, false);
    return;
  }
  const taken = now - mark.stolenAt < STOLEN_MS;
  mark.el.classList.toggle('stolen', taken);
  const text = taken ? `−${fmtNum(Math.round(stolen))} 💰` : `⚔️ ${fight.n}`;
  const label = mark.el.lastElementChild;
  if (label && label.textContent !== text) label.textContent = text;
  placeMark(shell, fight);
}
