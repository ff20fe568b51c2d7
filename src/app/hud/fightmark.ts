import { Vector3 } from 'three';
import { fmtNum } from '../../core/i18n';
import { CITY_RADII } from '../../core/map/layout';
import { clamp } from '../../core/math';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import type { Shell } from '../context';

/** Leads to a raid that runs out of sight: a red mark at the edge of the screen, and a camera that stays with the fight. */

/** Raiders this near to each other fight the same fight. */
const CROWD = 16;
const LOOK_DIST = 46;
const INSET = 34;
/** From the gate outward, so that both it and those who storm it are seen. */
const TO_GATE = 0.12;
const STOLEN_MS = 4000;
/** What answers and news take at the lower edge. */
const SLIP_H = 60;
/** And the flag at the upper one. */
const FLAG_H = 62;

const { wallR } = CITY_RADII;

export class FightMark {
  readonly el = document.createElement('button');
  /** View time since which the camera stays with the fight, until the player touches it. */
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

interface Fight {
  x: number;
  z: number;
  n: number;
}

const raidersOf = ({ monsters }: City): Monster[] => monsters.filter(({ zone, hp }) => zone === -1 && hp > 0);

/** Where the raider who is nearest to the treasury fights, and who stands with him. */
function fightOf(city: City): Fight | null {
  const raiders = raidersOf(city);
  const [first] = raiders;
  if (!first) return null;
  const reach = ({ x, z }: Monster): number => Math.hypot(x, z);
  const lead = raiders.reduce((near, one) => (reach(one) < reach(near) ? one : near), first);
  const crowd = raiders.filter(({ x, z }) => Math.hypot(x - lead.x, z - lead.z) < CROWD);
  const x = crowd.reduce((sum, one) => sum + one.x, 0) / crowd.length;
  const z = crowd.reduce((sum, one) => sum + one.z, 0) / crowd.length;
  const out = Math.hypot(x, z);
  const pull = out > wallR ? 1 - TO_GATE * (1 - wallR / out) : 1;
  return { x: x * pull, z: z * pull, n: raiders.length };
}

/** The answer to "View": the fight, not the square. */
export function lookAtFight({ view, shownCity, ui }: Shell): void {
  const fight = fightOf(shownCity);
  if (!fight) {
    view.focus(0, 0);
    return;
  }
  ui.select(null);
  view.focus(fight.x, fight.z, Math.min(view.cam.dist, LOOK_DIST));
  ui.fightMark.since = view.time;
}

const spot = new Vector3();

function place(shell: Shell, fight: Fight): void {
  const { view, ui } = shell;
  const { el } = ui.fightMark;
  spot.set(fight.x, 1, fight.z).project(view.camera);
  const behind = spot.z > 1 ? -1 : 1;
  const top = document.querySelector('.hxm')?.getBoundingClientRect().bottom ?? 0;
  const side = document.querySelector('#side.show')?.getBoundingClientRect();
  const x0 = INSET;
  const x1 = (side && side.left > innerWidth / 2 ? side.left : innerWidth) - INSET;
  const y0 = top + FLAG_H + INSET;
  const y1 = innerHeight - SLIP_H - INSET;
  const x = (0.5 + 0.5 * spot.x * behind) * innerWidth;
  const y = (0.5 - 0.5 * spot.y * behind) * innerHeight;
  el.hidden = ui.overlaid || view.inputLocked || (behind > 0 && x > x0 && x < x1 && y > top && y < y1 + INSET);
  if (el.hidden) return;
  const cx = (x0 + x1) / 2;
  const cy = (y0 + y1) / 2;
  const reach = Math.max(Math.abs(x - cx) / ((x1 - x0) / 2), Math.abs(y - cy) / ((y1 - y0) / 2), 0.01);
  const px = clamp(cx + (x - cx) / reach, x0, x1);
  let py = clamp(cy + (y - cy) / reach, y0, y1);
  // Above buttons and the advisor, if it would stand on them.
  for (const element of document.querySelectorAll(
    '#hudbl .hb, #hudbr .hb, #toasts > *, #feed p, #tutor:not(.tut-off) .tut-bub',
  )) {
    const { left, right, top: above, height } = element.getBoundingClientRect();
    if (height && px > left - INSET && px < right + INSET && above > cy / 2) py = Math.min(py, above - INSET);
  }
  el.style.transform = `translate(${Math.round(px)}px, ${Math.round(py)}px) translate(-50%, -50%)`;
  el.style.setProperty('--turn', `${Math.round((Math.atan2(y - py, x - px) * 180) / Math.PI)}deg`);
}

/** Each frame of the city. */
export function markFight(shell: Shell, dt: number): void {
  const { ui, view, shownCity } = shell;
  const mark = ui.fightMark;
  const now = performance.now();
  const { raid } = shownCity;
  if (raid.stolen > mark.stolen) mark.stolenAt = now;
  mark.stolen = raid.stolen;
  const fight = raid.active && shell.watchId === null ? fightOf(shownCity) : null;
  if (!fight) {
    mark.el.hidden = true;
    mark.since = -1;
    return;
  }
  if (mark.since >= 0 && view.cam.camUser <= mark.since) {
    const step = Math.min(1, 3 * dt);
    view.cam.target.x += (fight.x - view.cam.target.x) * step;
    view.cam.target.z += (fight.z - view.cam.target.z) * step;
  }
  const taken = now - mark.stolenAt < STOLEN_MS;
  mark.el.classList.toggle('stolen', taken);
  const text = taken ? `−${fmtNum(Math.round(raid.stolen))} 💰` : `⚔️ ${fight.n}`;
  const label = mark.el.lastElementChild;
  if (label && label.textContent !== text) label.textContent = text;
  place(shell, fight);
}
