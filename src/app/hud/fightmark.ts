import { Vector3 } from 'three';
import { playCue } from '../../art/sound/mixer';
import { goldUnderWay } from '../../city/monsters/thieves';
import { fmtNum, fmtPct } from '../../core/i18n';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { MONSTERS } from '../../core/tables/monsters';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { gateAngleOf } from '../../game/land/obstacles';
import { flagTold, LONGEST_LOOK_MS, READ_MS } from '../../game/news/turns';
import { lastInputAt } from '../../settings/pacer';
import type { Shell } from '../context';
import { lineFlag } from './banners';
import { dangerNear, dangerSeen, outcomeNear } from './dangers';
import { FightCam, type Look, leadCamera, watchFight } from './fightcam';
import { edgeMark } from './places';
import { assaultNote, letHuntersGo } from './raidnote';
import { followRaid, goldDue, isDefending, wallShare } from './raidtale';

/** Leads to a fight at the walls: a red mark at the edge of the screen while it runs out of sight, and a flag over whatever hides it. */

const { wallR } = CITY_RADII;
/** Raiders this near to each other fight the same fight. */
const CROWD = 16;
/** How far the camera stands from a fight, from one with a boss, from raiders on their way, and how far it draws back at most. */
const FIGHT_DIST = 28;
const BOSS_DIST = 40;
const LOOK_DIST = 40;
const FARTHEST_LOOK = 60;
/** A hero this near to the raiders fights them. */
const MELEE = 9;
/** How far from the raiders toward the gate it looks. */
const TO_GATE = 0.15;
const LONGEST_STEP = 0.5;
/** Percent of the wall that nobody mends at once but the lord. */
const MENDED = 4;
/** A flag over a window hangs so long each time that it has something new to say. */
const OVER_MS = 7000;
const LOOK_EVERY_MS = 250;
const STOLEN_MS = 4000;
/** Half of the room that a fight takes on the screen. */
const ROOM = { w: 110, h: 75 } as const;
/** A flag doesn't move away from under busy hands. */
const HANDS_MS = 1500;

interface Fight extends Look {
  /** Attackers who are left. */
  readonly n: number;
}

export class FightMark {
  readonly el = document.createElement('button');
  readonly cam = new FightCam();
  fight: Fight | null = null;
  lookedAt = Number.NEGATIVE_INFINITY;
  followedAt = Number.NEGATIVE_INFINITY;
  frameAt = 0;
  stolen = 0;
  stolenAt = Number.NEGATIVE_INFINITY;
  /** The flag over a window: its situation, and since when it hangs. */
  readonly over = document.createElement('div');
  overKey = '';
  overAt = Number.NEGATIVE_INFINITY;
  /** Something hid the city at the last look. */
  hidden = false;
  /** Beside it the word of a lost connection may hang there. */
  overHangs = false;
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
  if (inMelee) return { x, z, dist: crowd.some(({ boss }) => boss) ? BOSS_DIST : FIGHT_DIST, n };
  // Far outside there is only grass: the look takes in the gate, where the defenders come from.
  const outside = Math.max(0, fromSquare({ x, z }) - wallR);
  const pull = 1 - (TO_GATE * outside) / (wallR + outside);
  return { x: x * pull, z: z * pull, dist: clamp(1.35 * outside, LOOK_DIST, FARTHEST_LOOK), n };
}

/** The way to the fight for whoever asks for it. */
export const lookAtFight = (shell: Shell): void => watchFight(shell, fightOf(shell.shownCity));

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
  const mark = ui.onScreen.covered || view.inputLocked ? null : edgeMark(over, screen, top, at);
  show(el, mark !== null);
  if (!mark) return;
  el.style.transform = `translate(${Math.round(mark.x)}px, ${Math.round(mark.y)}px) translate(-50%, -50%)`;
  el.style.setProperty('--turn', `${Math.round(mark.turn)}deg`);
}

// What is told of it

/** A window or a room lies over the city: its flag hangs there, each time that it has something new to say. */
function flagOver({ ui, stage }: Shell, now: number, passed: number): void {
  const mark = ui.fightMark;
  // In a room nobody leads the mark to the fight.
  if (stage.room !== null) show(mark.el, false);
  const hidden = stage.room !== null || ui.onScreen.covered;
  const { reads } = ui.onScreen;
  // What he has unfolded over the city would lie on the buttons of a window.
  if (hidden && !mark.hidden) ui.dangers.picked = { k: '', open: false };
  mark.hidden = hidden;
  // How an attack has ended hangs for a while from when it is seen: over the city that is for its own flags to say.
  const outcome = () => (hidden && !reads ? outcomeNear(ui) : undefined);
  const fight = assaultNote(ui);
  // A bill is for the city: it lies over no window, and once he has had it before him over no room.
  const read = hidden && fight?.end && (!stage.room || (ui.turns.hung.get(fight.k)?.ms ?? 0) > 0);
  const danger = dangerNear(ui);
  const note = (read ? null : fight) ?? outcome() ?? danger;
  const key = note?.k ?? '';
  if (hidden && key !== mark.overKey) mark.overAt = now;
  // What has hung over the city needs no second flag over a window.
  mark.overKey = key;
  // It waits until he has read what lies over a room.
  const due = note !== undefined && (note.stands || now - mark.overAt < OVER_MS);
  if (due && reads) mark.overAt = now;
  const shown = hidden && due && !reads;
  // Whatever he does there may be in vain without a connection.
  const line = hidden ? lineFlag(ui) : '';
  // What he orders there shows on it at once.
  if (shown || line) ui.set(mark.over, line + (shown ? note.html : ''));
  if (shown && note === danger) dangerSeen(ui, key, now, passed);
  // A bill that has hung there to the end has been read; but only its first line, and what it cost awaits him outside.
  if (!shown && mark.overHangs && hidden && !reads && note?.end) {
    flagTold(ui.turns, key, now, note.cost ? READ_MS : undefined);
  }
  mark.overHangs = shown;
  const hangs = shown || line !== '';
  if (hangs && mark.over.hidden) ui.onScreen.fresh = true;
  show(mark.over, hangs);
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

/** Who is on his way to the treasury or away from it; in a room nobody leads him. */
function tellThief({ ui, view, stage, watchId }: Shell, now: number): void {
  const { tale } = ui;
  const thieves = watchId === null && !stage.room ? view.beasts.thieves : [];
  goldDue(tale, ui.s, thieves.length ? goldUnderWay(view) : 0, now);
  const [thief] = thieves;
  const does = thief ? (thief.laden ? 'goes' : 'comes') : null;
  if (does !== tale.thief) ui.dirty = true;
  tale.thief = does;
  if (!thief) return;
  const { nm, type } = thief.monster;
  const laden = thieves.filter((one) => one.laden);
  tale.name = nm ?? MONSTERS[type]?.name ?? '';
  tale.gold = laden.reduce((sum, { amount }) => sum + amount, 0);
  tale.thieves = laden.length;
}

/** Before the interface is written, and in a room instead of it. */
export function tellRaid(shell: Shell, now: number): void {
  const { ui, shownCity, watchId } = shell;
  const { tale, fightMark } = ui;
  tellThief(shell, now);
  if (watchId !== null || now - fightMark.followedAt < LOOK_EVERY_MS) return;
  const passed = Math.min(LONGEST_LOOK_MS, now - fightMark.followedAt);
  fightMark.followedAt = now;
  const over = followRaid(tale, shownCity, now);
  if (over) letHuntersGo(ui, over);
  flagOver(shell, now, passed);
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
    if (before) showMending(shell, before);
    else mark.wall = wallShare(shownCity);
  }
  const { fight } = mark;
  leadCamera(shell, fight, now, dt);
  // Who is there needs no way.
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
