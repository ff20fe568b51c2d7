import { Vector3 } from 'three';
import { fmtNum } from '../../core/i18n';
import { CITY_RADII } from '../../core/map/layout';
import { clamp } from '../../core/math';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import type { Shell } from '../context';
import { edgeMark } from './places';

/** Leads to a raid that runs out of sight: a red mark at the edge of the screen, and a camera that stays with the fight. */

const { wallR } = CITY_RADII;
/** Raiders this near to each other fight the same fight. */
const CROWD = 16;
/** How far the camera stands from a fight, and how far it draws back to have the gate in the picture as well. */
const LOOK_DIST = 46;
const FARTHEST_LOOK = 90;
/** How far from the raiders toward the gate it looks. */
const TO_GATE = 0.35;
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
  /** View time since which the camera stays with the fight, until the player touches it; -1 while it doesn't. */
  since = -1;
  stolen = 0;
  stolenAt = Number.NEGATIVE_INFINITY;

  constructor() {
    this.el.className = 'fightmark';
    this.el.dataset['act'] = 'focusCity';
    this.el.dataset['v'] = 'raid';
    this.el.hidden = true;
    this.el.innerHTML = '<i></i><b></b>';
  }
}

const fromSquare = ({ x, z }: { x: number; z: number }): number => Math.hypot(x, z);

/** Where the raider who is nearest to the treasury fights, and who stands with him. */
function fightOf({ monsters }: City): Fight | null {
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
  // Far outside there is only grass: the look takes in the gate, where the defenders come from.
  const outside = Math.max(0, fromSquare({ x, z }) - wallR);
  const pull = 1 - (TO_GATE * outside) / (wallR + outside);
  return { x: x * pull, z: z * pull, dist: clamp(2 * outside, LOOK_DIST, FARTHEST_LOOK), n };
}

/** The answer to "View": the fight, not the square. */
export function lookAtFight({ view, shownCity, ui }: Shell): void {
  const fight = fightOf(shownCity);
  if (!fight) {
    view.focus(0, 0);
    return;
  }
  ui.select(null);
  view.focus(fight.x, fight.z, fight.dist);
  ui.fightMark.since = view.time;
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

/** Each frame of the city. */
export function markFight(shell: Shell, dt: number, now: number): void {
  const { ui, view, shownCity } = shell;
  const mark = ui.fightMark;
  const { raid, siege } = shownCity;
  if (raid.stolen > mark.stolen) mark.stolenAt = now;
  mark.stolen = raid.stolen;
  const runs = (raid.active || siege?.active === true) && shell.watchId === null;
  if (!runs) mark.fight = null;
  else if (now - mark.lookedAt >= LOOK_EVERY_MS) {
    mark.lookedAt = now;
    mark.fight = fightOf(shownCity);
  }
  const { fight } = mark;
  if (!fight) {
    showMark(mark, false);
    mark.since = -1;
    return;
  }
  if (mark.since >= 0 && view.cam.camUser <= mark.since) {
    const step = Math.min(1, 3 * dt);
    view.cam.target.x += (fight.x - view.cam.target.x) * step;
    view.cam.target.z += (fight.z - view.cam.target.z) * step;
    view.cam.dist += (fight.dist - view.cam.dist) * Math.min(1, dt);
  }
  const taken = now - mark.stolenAt < STOLEN_MS;
  mark.el.classList.toggle('stolen', taken);
  const text = taken ? `−${fmtNum(Math.round(raid.stolen))} 💰` : `⚔️ ${fight.n}`;
  const label = mark.el.lastElementChild;
  if (label && label.textContent !== text) label.textContent = text;
  placeMark(shell, fight);
}
