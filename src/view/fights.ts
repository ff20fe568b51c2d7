import { t } from '../core/i18n';
import { CITY_RADII, polarPoint } from '../core/layout';
import { dist2 } from '../core/math';
import type { City } from '../core/types/city';
import type { CityView } from './city';
import type { DuelCard, FightResult } from './types';

/** Battles that the player watches: before the city's gate, or on a ground of their own. */

/** The middle of a battle ground, and how the camera looks at it. */
export const WAR_CENTER = { x: 0, z: 8 } as const;
export const WAR_YAW = 0.7;
export const WAR_PITCH = 0.5;

const SIEGE_TIERS: readonly number[] = [9, 10];
/** Sieges by day and by night. */
export const isSiegeTier = (tier: number): boolean => SIEGE_TIERS.includes(tier);

/** Farther battles don't change the music. */
const BATTLE_SEEN_MAX = 90;
/** The gate before which recorded fights are shown. */
const SHOW_GATE = 100;

/** From where a battle wants to be seen: near enough for its radius. */
export function lairCamDist(view: CityView, { r }: { readonly r?: number }): number {
  return r ? Math.min(60, Math.max(14, 2.6 * r)) : view.lairDist;
}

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

/** Shows a recorded fight before the gate. */
export function watchFight(view: CityView, result: FightResult): void {
  const [x, z] = polarPoint(CITY_RADII.wallR - 3, SHOW_GATE);
  view.arenaShow.start(result, x, z, true);
  view.veilAt = [x, z];
  view.follow = null;
  view.showRate = 1;
  const long = result.epic !== undefined && result.epic.kind !== 'boss';
  view.focus(...polarPoint(CITY_RADII.wallR + (long ? 13 : 4), SHOW_GATE), long ? 44 : 26);
}

/** The last match of the arena, once more. */
export function watchArena(view: CityView, city: City): void {
  if (city.arena.last) watchFight(view, city.arena.last);
}

/** Back to the city; `notify` tells the owner that the battle was left. */
export function leaveLair(view: CityView, notify = true): void {
  const { lair, lairCam } = view;
  if (!lair) return;
  lair.stop();
  lair.visible = false;
  view.lair = null;
  if (lairCam) {
    view.target.copy(lairCam.target);
    view.dist = lairCam.dist;
    view.yaw = lairCam.yaw;
    view.pitch = lairCam.pitch;
    view.follow = lairCam.follow;
    view.lairCam = null;
  }
  document.body.classList.remove('inlair');
  if (view.epicEl === view.lairBar) view.epicEl = null;
  view.epicCardEl?.remove();
  view.epicCardEl = null;
  view.lairBar?.remove();
  view.lairBar = null;
  view.showRate = 1;
  view.renderer.shadowMap.needsUpdate = true;
  view.invalidate();
  view.onLeaveLair(notify);
}

/** Keeps the score of a long battle up to date; it goes with its battle. */
export function syncEpicBar(view: CityView): void {
  const show = view.lair?.show ?? view.arenaShow;
  if (!view.epicEl || show.epic) return;
  if (view.epicEl !== view.lairBar) view.epicEl.remove();
  view.epicEl = null;
}

/** The mood of what the camera sees, for the music. */
export function battleSeen(view: CityView, city: City): 'lair' | 'boss' | 'tense' | null {
  if (view.lair) return 'lair';
  const reach = Math.min(1.3 * view.dist, BATTLE_SEEN_MAX) ** 2;
  const { worldBoss, raid } = city;
  let tense = false;
  for (const monster of city.monsters) {
    const great =
      (worldBoss.active && monster.id === worldBoss.id) || (monster.boss && monster.zone >= 0 && monster.target >= 0);
    const raider = !tense && monster.zone === -1 && raid.active;
    if (monster.hp <= 0 || !(great || raider)) continue;
    const near = dist2(monster.x, monster.z, view.target.x, view.target.z) < reach;
    if (!near || !view.inView(monster.x, 1, monster.z, 0)) continue;
    if (great) return 'boss';
    tense = true;
  }
  return tense ? 'tense' : null;
}

/** Who fights whom. */
export function duelStrip(cards: readonly DuelCard[]): HTMLElement {
  const strip = document.createElement('div');
  strip.className = 'epduel';
  cards.forEach(({ icon, name, lv }, i) => {
    if (i) strip.append(Object.assign(document.createElement('b'), { textContent: '⚔️' }));
    const card = document.createElement('span');
    const level = Object.assign(document.createElement('small'), { textContent: t('ui.common.lv', { n: lv }) });
    card.append(`${icon} ${name} `, level);
    strip.append(card);
  });
  return strip;
}
