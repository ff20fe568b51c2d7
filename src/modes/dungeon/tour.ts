/*
 * Builds the controls of a visit without a fight, answers their clicks, and lets the creatures
 * stroll. The markup carries data attributes, and one click listener on the view's element reads
 * them to change the hour, turn the camera, fly to a camp or set off the hazard. Camps go by their
 * index in `dungeon.rooms`, with -1 for the gate. The strolling keeps its state from frame to
 * frame in each creature's `roam`, which is made when `wander` first meets it.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { DUNGEON_MOBS, type Dungeon, type DungeonRoom } from '../../core/tables/dungeons';
import { tip } from '../../windows/kit/kit';
import { standOff } from './camera';
import { banner, bossMarkup, GREAT, isElite, powerBadge, roomBoss } from './hud';
import type { AtmosphereName } from './land/def';
import { showHazard } from './playback';
import type { DungeonView, DungeonViewConfig, MobView, Roam } from './types';

/** A visit without a fight: camps to fly to, the hours of the day, and creatures that go about their own. */

const HOURS: readonly (readonly [AtmosphereName, string])[] = [
  ['gunduz', '☀\uFE0F'],
  ['gunBatimi', '🌅'],
  ['gece', '🌙'],
];

// Markup

function campButton(room: DungeonRoom, index: number): string {
  // A boss outranks an elite. An ordinary camp shows its number counted from 1, while `data-cam`
  // keeps the index from 0 that `flyTo` looks up: the first camp reads 1 and sends 0.
  const [look, sign] = roomBoss(room) ? ['boss', '👑'] : isElite(room) ? ['elite', '⭐'] : ['', index + 1];
  return `<button data-cam="${index}" class="watch-key ${look}">${sign} ${esc(room.name)}</button>`;
}

export function tourMarkup(cfg: DungeonViewConfig, { gate, rooms, haz }: Dungeon, boss: string): string {
  const hours = HOURS.map(([id, sign]) => {
    const on = id === cfg.atm ? ' class="on"' : '';
    return `<button data-atm="${id}"${on} ${tip(`tz.v.atm.${id}`)}>${sign}</button>`;
  });
  const danger = haz ? `<button class="tzvhaz" ${tip('tz.v.haz')}>${esc(t('tz.v.hazBtn'))}</button>` : '';
  return `
    <div class="watch-fx tzvfx"></div>
    <div class="watch-top">
      <b class="tzvtt">${esc(cfg.title)}</b><span class="tzvbadge tourb">${esc(t('tz.v.tour'))}</span>
      ${powerBadge(cfg)}
      <span class="watch-set">${hours.join('')}</span>
      <span class="watch-set">
        <button data-rot="1" ${tip('tz.v.rot')}>⟲</button><button data-rot="-1" ${tip('tz.v.rot')}>⟳</button>${danger}
      </span>
      <button data-leave>${esc(t('tz.v.exit'))}</button>
    </div>
    <div class="watch-hint tzvhint">${esc(t('tz.v.tourHint'))}</div>
    ${bossMarkup(boss)}
    <div class="watch-ban tzvban" role="status"></div>
    <div class="watch-row tzvcards tzvcamps"><button data-cam="-1" class="watch-key">🚪 ${esc(gate)}</button>${rooms.map(campButton).join('')}</div>
    <span class="tzvroom" hidden></span><span class="tzvtime" hidden></span>`;
}

// Buttons

function setHour(view: DungeonView, id: AtmosphereName): void {
  try {
    // The hour is noted after the land has taken it, so `view.atm` keeps the old one if the change
    // throws. Without a land it is noted all the same.
    view.land?.setAtmosphere(id, view.scene);
    view.atm = id;
  } catch (error) {
    console.error('[dungeon]', error);
  }
  view.host.sfx('click');
}

export function flyTo(view: DungeonView, index: number): void {
  const { dungeon, host } = view;
  const room = dungeon.rooms[index];
  // The gate's button sends -1, which finds no room, so the flight goes to the entrance.
  if (!room) {
    const [x, z] = dungeon.start;
    view.goal = { x, z };
    standOff(view, 20);
    banner(view, dungeon.gate, 'tourban', 1.8);
    host.sfx('click');
    return;
  }
  const boss = roomBoss(room);
  view.goal = { x: room.x, z: room.z };
  standOff(view, boss || isElite(room) ? 26 : 20);
  // Several groups in a room may share a name, and the set shows it once. An id without a table
  // entry stands for itself.
  const names = new Set(room.mobs.map(([id]) => DUNGEON_MOBS[id]?.name ?? id));
  banner(view, `${room.name}\n${[...names].join(' · ')}`, boss ? 'boss tourban' : 'tourban', 2.6);
  host.sfx(boss ? 'boss' : 'click');
}

/** Near what is looked at; nobody is hurt. */
function throwHazard(view: DungeonView): void {
  const { haz } = view.dungeon;
  if (!haz || !view.land) return;
  const turn = 2 * Math.PI * Math.random();
  const far = 4 * Math.random();
  const x = view.focus.x + far * Math.cos(turn);
  const z = view.focus.z - 2 + far * Math.sin(turn);
  showHazard(view, { x, z, r: haz.r, w: haz.wind, fx: haz.fx });
}

export function listenTour(view: DungeonView, signal: AbortSignal): void {
  const press = ({ target }: MouseEvent): void => {
    const button = target instanceof Element ? target.closest('button') : null;
    if (!button) return;
    const { atm, rot, cam } = button.dataset;
    const choose = (group: string): void => {
      for (const one of view.el.querySelectorAll(group)) one.classList.toggle('on', one === button);
    };
    if (atm !== undefined) {
      choose('[data-atm]');
      setHour(view, atm as AtmosphereName);
    } else if (rot !== undefined) {
      // An eighth of a circle for each press, so eight presses the same way come full round.
      view.yaw += (Number(rot) * Math.PI) / 4;
      view.host.sfx('click');
    } else if (cam !== undefined) {
      choose('[data-cam]');
      flyTo(view, Number(cam));
    } else if (button.classList.contains('tzvhaz')) throwHazard(view);
  };
  view.el.addEventListener('click', press, { signal });
}

// Creatures at home

function roamOf({ dungeon }: DungeonView, { u, mob }: MobView): Roam {
  // Bosses and great creatures keep within 1.6 of home; the others may stray 1.5 beyond their
  // room's radius. Without a table entry the speed counts as 2, which gives a stroll of 0.7.
  const calm = mob?.boss === true || (mob?.r ?? 0) >= GREAT;
  return {
    hx: u.x,
    hz: u.z,
    tx: u.x,
    tz: u.z,
    wait: 4 * Math.random(),
    reach: calm ? 1.6 : (dungeon.rooms[u.room]?.r ?? 0) + 1.5,
    speed: Math.min(1.3, 0.35 * (mob?.speed ?? 2)),
  };
}

export function wander(view: DungeonView, dt: number): void {
  for (const one of view.mobs) {
    one.roam ??= roamOf(view, one);
    const { u, roam } = one;
    if (roam.wait > 0) {
      roam.wait -= dt;
      continue;
    }
    const [dx, dz] = [roam.tx - u.x, roam.tz - u.z];
    const d = Math.hypot(dx, dz);
    const step = Math.min(d, roam.speed * dt);
    // The first target is home itself, so the distance is 0 after the first wait, and dividing by
    // it would turn the place into NaN.
    if (d > 0) {
      u.face = Math.atan2(dz, dx);
      u.x += (dx / d) * step;
      u.z += (dz / d) * step;
    }
    // Near enough counts as arrived; only then are a new rest of 2 to 7 seconds and a new target
    // drawn.
    if (d - step >= 0.08) continue;
    const turn = 2 * Math.PI * Math.random();
    // The root spreads targets evenly over the disc; without it they would crowd round home. With
    // a reach of 1.6, a draw of 0.25 gives 0.8.
    const far = roam.reach * Math.sqrt(Math.random());
    roam.wait = 2 + 5 * Math.random();
    roam.tx = roam.hx + far * Math.cos(turn);
    roam.tz = roam.hz + far * Math.sin(turn);
  }
}
