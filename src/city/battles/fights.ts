import { handOver } from '../../art/drawing/room';
import { gateRing } from '../../art/figures/ringwall';
import { t } from '../../core/i18n';
import { ATTACKED_GATE, CITY_RADII, polarPoint } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import { WALLS } from '../../core/tables/zones';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { inSlices } from '../../settings/slices';
import { type Stand, stepBack, whereItStands } from '../camera';
import type { CityView } from '../city';
import { grownParts, neededParts } from '../grown';
import { prepare } from '../hang';
import { fetchBodies, makeBodies, makeFighter } from '../heroes/fighter';
import type { GateBattle, LairScene } from '../types';
import { type Eye, lookAtShow } from './showeye';
import { FIELD_PITCH, FIELD_SIDE_YAW, FIELD_TIER, isSiegeTier, WAR_CENTER, WAR_PITCH, WAR_YAW } from './warground';
import { loadWarViews, raiseWarView } from './warviews';

/** Battles that the player watches: before the city's gate, or on a ground of their own. */

/** Battles that are being watched. */
export class Shows {
  lair: LairScene | null = null;
  /** It has the screen, but no programs yet. */
  unready: LairScene | null = null;
  /** Ends the way to its first picture. */
  coming = new AbortController();
  readonly lairs = new Map<string, LairScene>();
  /** Where the camera stood before the battle that leads it. */
  before: Stand | null = null;
  /** Where a battle that leads the camera wants it. */
  readonly eye: Eye = { x: 0, z: 0, dist: 0 };
  /** The battle before the gate leads the camera, until the player takes it. */
  gateLeads = false;
  gateSince = 0;
  lairBar: HTMLElement | null = null;
  epicEl: HTMLElement | null = null;
  epicKey = '';
  epicCardEl: HTMLElement | null = null;
  /** The result of this battle has been shown: closing its card doesn't bring it back. */
  epicTold = false;
  showRate: 1 | 2 = 1;
  /** Battles before the city's gate; the first one brings the room that shows them. */
  gate: GateBattle | null = null;
  arenaSeen = false;
  veilAt: Point | null = null;
  frontBar: HTMLElement | null = null;
  frontKey = '';
}

/** Farther battles don't change the music. */
const BATTLE_SEEN_MAX = 90;
const BEAST_OUT = 13;

/** A title and one way out. */
export function plainBar(title: string, exit: string, leave: () => void): HTMLElement {
  const bar = document.createElement('div');
  bar.className = 'lairbar';
  const name = document.createElement('b');
  name.textContent = title;
  const button = document.createElement('button');
  button.className = 'btn sm';
  button.textContent = exit;
  button.addEventListener('click', leave);
  bar.append(name, button);
  return bar;
}

function dropEpicBar(view: CityView): void {
  const { shows } = view;
  if (shows.epicEl !== shows.lairBar) shows.epicEl?.remove();
  shows.epicEl = null;
  grownParts()?.dropEpicCard(view);
  shows.epicTold = false;
  shows.showRate = 1;
}

const SHOW_DIST = 60;
const SHOW_EARSHOT = 30;

/** The room of the battles loads with the first one. */
async function openGateBattle(view: CityView): Promise<GateBattle | null> {
  const { shows, cam } = view;
  if (shows.gate) return shows.gate;
  const room = await import('../../modes/battles/show').catch(() => null);
  if (!room) return null;
  const near = (x: number, z: number): boolean => dist2(x, z, cam.target.x, cam.target.z) < SHOW_EARSHOT ** 2;
  shows.gate ??= new room.BattleShow(
    view.scene,
    view.fx,
    (id, kind, extra) => makeFighter(view, id, kind, extra),
    (x, z) => cam.dist < SHOW_DIST && near(x, z),
    (amount) => view.rock(amount),
  );
  shows.gate.heroFx = view.skfx;
  return shows.gate;
}

/** Makes a recorded fight ready, which takes its time; the answer shows it. Nothing when it can't be had. */
export async function readyFight(view: CityView, result: BattleRecord): Promise<(() => Promise<void>) | null> {
  await fetchBodies(view, result.theirs);
  if (!grownParts()) return null;
  const { lair: tier } = result;
  if (tier !== undefined) {
    await loadWarViews();
    // Towers and weapons stand on the wall as the buildings they are.
    const { look = result.theirs } = result;
    const record = { ...result, theirs: look };
    const lair = await inSlices(raiseLair(view, record, tier));
    if (lair) {
      return () => {
        enterLair(view, lair, record, tier);
        return firstPicture(view);
      };
    }
  }
  const show = await openGateBattle(view);
  return show && (async () => fightAtGate(view, show, result));
}

function fightAtGate(view: CityView, show: GateBattle, result: BattleRecord): void {
  const { shows } = view;
  const parts = neededParts();
  const { wallR } = CITY_RADII;
  // Around a boss there must be room, outside of the wall.
  const beast = result.epic?.kind === 'boss';
  const [x, z] = polarPoint(wallR + (beast ? BEAST_OUT : -3), ATTACKED_GATE);
  if (shows.lair) leaveLair(view, false);
  show.monsterFx = parts.wbFx(view);
  const ring = gateRing(wallR, ATTACKED_GATE);
  // Our own raids are fought here when their ground can't be shown: then we are the ones outside.
  const ours = result.epic?.kind === 'raid' && result.epic.att === 0;
  if (ours) show.start({ ...result, flip: true }, x, z, { px: ring.gateX, pz: ring.gateZ, att: 0, walk: 18 }, ring);
  else show.start(result, x, z, true, ring);
  shows.veilAt = [x, z];
  const before = shows.before ?? whereItStands(view);
  const army = result.epic?.kind === 'raid' || beast || Boolean(result.formation);
  view.focus(...polarPoint(wallR + (army ? 13 : 4), ATTACKED_GATE), army ? 44 : 26);
  Object.assign(shows, { before, gateLeads: true, gateSince: view.time });
  dropEpicBar(view);
  if (!show.epic) return;
  shows.epicEl = parts.epicBar(view, show.epic, '✖', t('ui.common.close'), () => closeGateBattle(view));
  document.body.prepend(shows.epicEl);
}

/** Ends a great battle before the gate, and its card; false when none is shown. */
export function closeGateBattle(view: CityView): boolean {
  const { gate } = view.shows;
  if (!gate?.epic || view.shows.lair) return false;
  gate.stop();
  grownParts()?.syncEpicBar(view);
  return true;
}

/** How far a battle ground is seen from, by the larger of its sides. */
export function lairDistance(tier: number, fighters: number, formation: boolean): number {
  const more = Math.max(0, fighters - 6);
  if (isSiegeTier(tier)) return Math.min(52, 42 + 0.6 * more);
  if (formation) return fighters > 20 ? 38 : 30;
  return Math.min(48, 23 + 0.9 * more);
}

/** Over the shoulders of a Colossus nobody sees anything. */
const towers = ({ timeline }: BattleRecord): boolean => timeline.some(({ ko, side }) => ko === 1 && side === 0);

function frameLair(view: CityView, lair: LairScene, result: BattleRecord, tier: number): void {
  const { x, z } = WAR_CENTER;
  const fighters = Math.max(result.ours.length, result.theirs.length);
  view.follow = null;
  if (isSiegeTier(tier)) view.cam.target.set(x - 6 * Math.sin(WAR_YAW), 0, z - 6 * Math.cos(WAR_YAW));
  else view.cam.target.set(x + 1, 0, z);
  view.cam.dist = view.shows.eye.dist = lairDistance(tier, fighters, Boolean(result.formation));
  const along = tier === FIELD_TIER && (view.camera.aspect < 1 || towers(result));
  view.cam.yaw = along ? FIELD_SIDE_YAW : lair.yaw;
  view.cam.pitch = isSiegeTier(tier) ? 0.45 : result.formation ? FIELD_PITCH : WAR_PITCH;
  // The battle leads the eye from the start.
  view.cam.camUser = -99;
  const { x: ex, z: ez, dist } = lookAtShow(view, lair.show);
  view.cam.target.set(ex, 0, ez);
  view.cam.dist = dist;
}

/** A battle ground of its own, and what its fighters are made of; nothing when there is none. */
function* raiseLair(view: CityView, result: BattleRecord, tier: number): Generator<void, LairScene | null> {
  const lair = yield* raiseWarView(view, tier, result.place ?? '');
  if (!lair) return null;
  yield* makeBodies(view, [...result.ours, ...result.theirs]);
  yield;
  return lair;
}

/** Opens a battle ground in place of the city. */
function enterLair(view: CityView, lair: LairScene, result: BattleRecord, tier: number): void {
  const { shows } = view;
  if (shows.lair) {
    shows.lair.stop();
    shows.lair.visible = false;
  } else {
    shows.before ??= whereItStands(view);
  }
  // Its bar and its card go with it: nobody could end it any more.
  if (shows.gate?.active) shows.gate.stop();
  lair.setShadows(view.q.shadows);
  lair.setQuality(view.q, view.fxLow);
  lair.visible = true;
  shows.lair = lair;
  lair.start(result);
  frameLair(view, lair, result, tier);
  document.body.classList.add('inlair');
  dropEpicBar(view);
  shows.lairBar?.remove();
  const exit = t('wb.lair.exit');
  const leave = (): void => leaveLair(view);
  shows.lairBar = result.epic
    ? neededParts().epicBar(view, result.epic, exit, exit, leave)
    : plainBar(lair.title, exit, leave);
  if (result.epic) shows.epicEl = shows.lairBar;
  document.body.prepend(shows.lairBar);
  view.renderer.shadowMap.needsUpdate = true;
  view.invalidate();
}

/** A new ground is drawn once the graphics card knows it; until then the last picture stays, or a veil lies over it. */
async function firstPicture(view: CityView): Promise<void> {
  const { shows, renderer: R, camera, post } = view;
  const { lair } = shows;
  if (!lair) return;
  shows.unready = lair;
  shows.coming.abort();
  shows.coming = new AbortController();
  const { signal } = shows.coming;
  const { scene } = lair;
  // Handing it over empties the canvas.
  lair.loading = !post;
  if (!post) view.drawing.scene = null;
  await (post ? prepare(view, scene, scene) : handOver({ R, scene, camera }, signal).catch(() => {}));
  if (signal.aborted) return;
  lair.loading = false;
  shows.unready = null;
  view.invalidate();
}

/** Back to the city; `notify` tells the owner that the battle was left. */
export function leaveLair(view: CityView, notify = true): void {
  const { shows } = view;
  const { lair } = shows;
  if (!lair) return;
  lair.stop();
  lair.visible = false;
  shows.lair = shows.unready = null;
  // The canvas is the city's again.
  shows.coming.abort();
  stepBack(view);
  document.body.classList.remove('inlair');
  if (shows.epicEl === shows.lairBar) shows.epicEl = null;
  grownParts()?.dropEpicCard(view);
  shows.lairBar?.remove();
  shows.lairBar = null;
  shows.showRate = 1;
  view.renderer.shadowMap.needsUpdate = true;
  view.invalidate();
  view.onLeaveLair(notify);
}

/** The mood of what the camera sees, for the music. */
export function battleSeen(view: CityView, city: City): 'lair' | 'boss' | 'tense' | null {
  const { cam } = view;
  if (view.shows.lair) return 'lair';
  const reach = Math.min(1.3 * cam.dist, BATTLE_SEEN_MAX) ** 2;
  const { worldBoss, raid, siege } = city;
  const attacked = raid.active || siege?.active === true;
  let tense = false;
  for (const monster of city.monsters) {
    const great =
      (worldBoss.active && monster.id === worldBoss.id) || (monster.boss && monster.zone >= 0 && monster.target >= 0);
    const raider = !tense && monster.zone === WALLS && attacked;
    if (monster.hp <= 0 || !(great || raider)) continue;
    const near = dist2(monster.x, monster.z, cam.target.x, cam.target.z) < reach;
    if (!near || !view.inView(monster.x, 1, monster.z, 0)) continue;
    if (great) return 'boss';
    tense = true;
  }
  return tense ? 'tense' : null;
}
