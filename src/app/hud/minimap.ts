import { clampTarget } from '../../city/camera';
import type { CityView } from '../../city/city';
import { t } from '../../core/i18n';
import { BAZAAR_SECTOR, CITY_RADII, DISTRICT_RING_R, polarPoint, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { frontIconSpots, zoneCentre, zoneOutline } from '../../core/map/zonegeo';
import { clamp } from '../../core/math';
import { districtOpen, isRealm } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { cityZones, ZONE_BORDERS, type Zone, type ZoneBorder } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';

/** The small round map of the city: up is where the camera looks, and a press brings the camera there. */

const SIZE = 168;
const MIDDLE = SIZE / 2;
const RADIUS = MIDDLE - 1;
/** World units from the middle of the map to its rim. */
const REACH = 310;
const SCALE = RADIUS / REACH;
const CAMERA_REACH = 305;
const REDRAW_S = 0.12;
const BORDER_SEGMENTS = 16;

type Point = readonly [x: number, z: number];

const BORDER_LINES: Readonly<Record<ZoneBorder, readonly [colour: string, width: number]>> = {
  wall: ['#3a3844', 2.2],
  river: ['#3f86c4', 2],
  ridge: ['#5a4a40', 2.6],
  stones: ['#a8a090', 1.6],
  menhir: ['#8c877c', 2],
};
const CLOSED_BORDERS: readonly ZoneBorder[] = ['river', 'wall'];

const cssColour = (colour: number): string => `#${colour.toString(16).padStart(6, '0')}`;

export class Minimap {
  readonly el = document.createElement('canvas');
  readonly #view: CityView;
  readonly #pen: CanvasRenderingContext2D | null;
  #wait = 0;
  #drag = false;
  #centre: Point = [0, 0];

  constructor(view: CityView) {
    this.#view = view;
    const { el } = this;
    el.id = 'minimap';
    el.className = 'panel';
    el.title = t('view.minimap.title');
    const ratio = Math.min(2, devicePixelRatio || 1);
    el.width = el.height = SIZE * ratio;
    this.#pen = el.getContext('2d');
    this.#pen?.scale(ratio, ratio);
    this.#listen();
  }

  toMap(x: number, z: number): Point {
    const [dx, dz] = [x - this.#centre[0], z - this.#centre[1]];
    const [cos, sin] = [Math.cos(this.#view.cam.yaw), Math.sin(this.#view.cam.yaw)];
    return [MIDDLE + (dx * cos - dz * sin) * SCALE, MIDDLE + (dx * sin + dz * cos) * SCALE];
  }

  toWorld(mx: number, my: number): Point {
    const [a, b] = [(mx - MIDDLE) / SCALE, (MIDDLE - my) / SCALE];
    const [cos, sin] = [Math.cos(this.#view.cam.yaw), Math.sin(this.#view.cam.yaw)];
    return [a * cos - b * sin + this.#centre[0], -a * sin - b * cos + this.#centre[1]];
  }

  update(city: City, dt: number): void {
    this.#wait -= dt;
    if (this.#wait > 0) return;
    this.#wait = REDRAW_S;
    // Asking whether it is seen would lay out the page.
    if (this.#pen && this.el.closest('.show')) this.#draw(this.#pen, city);
  }

  // The camera

  #jump({ clientX, clientY }: PointerEvent): void {
    const view = this.#view;
    const { left, top, width, height } = this.el.getBoundingClientRect();
    const [x, z] = this.toWorld(((clientX - left) / width) * SIZE, ((clientY - top) / height) * SIZE);
    view.follow = null;
    if (view.cam.inFront) {
      view.focus(x, z);
      clampTarget(view);
    } else view.focus(clamp(x, -CAMERA_REACH, CAMERA_REACH), clamp(z, -CAMERA_REACH, CAMERA_REACH));
  }

  #listen(): void {
    const { el } = this;
    el.addEventListener('pointerdown', (event) => {
      if (event.button !== 0) return;
      event.stopPropagation();
      this.#drag = true;
      el.setPointerCapture(event.pointerId);
      this.#jump(event);
    });
    el.addEventListener('pointermove', (event) => {
      if (this.#drag) this.#jump(event);
    });
    for (const end of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
      el.addEventListener(end, () => {
        this.#drag = false;
      });
    }
    el.addEventListener('contextmenu', (event) => event.preventDefault());
    el.addEventListener('wheel', (event) => event.stopPropagation(), { passive: true });
  }

  // The picture

  #draw(pen: CanvasRenderingContext2D, city: City): void {
    const front = this.#view.cam.inFront;
    this.#centre = front ? zoneCentre(front) : [0, 0];
    pen.clearRect(0, 0, SIZE, SIZE);
    pen.save();
    pen.beginPath();
    pen.arc(MIDDLE, MIDDLE, RADIUS, 0, 2 * Math.PI);
    pen.clip();
    pen.fillStyle = front ? '#4e4838' : '#3d5a2c';
    pen.fillRect(0, 0, SIZE, SIZE);
    this.#drawIsle(pen);
    this.#drawZones(pen, city);
    if (!isRealm(city)) this.#dot(pen, WORLD_BOSS_SPOT, 3.2, city.worldBoss.active ? '#c050ff' : '#6a5a7a');
    this.#drawTown(pen, city);
    for (const monster of city.monsters) if (monster.hp > 0) this.#drawMonster(pen, monster);
    for (const hero of city.heroes) this.#drawHero(pen, hero);
    this.#drawCamera(pen);
    pen.restore();
    this.#drawRim(pen);
  }

  #dot(pen: CanvasRenderingContext2D, [x, z]: Point, radius: number, fill: string, line = '', width = 1): void {
    pen.beginPath();
    pen.arc(...this.toMap(x, z), radius, 0, 2 * Math.PI);
    if (fill) {
      pen.fillStyle = fill;
      pen.fill();
    }
    if (line) this.#stroke(pen, line, width);
  }

  #stroke(pen: CanvasRenderingContext2D, colour: string, width: number): void {
    pen.strokeStyle = colour;
    pen.lineWidth = width;
    pen.stroke();
  }

  #trace(pen: CanvasRenderingContext2D, points: readonly Point[], closed: boolean): void {
    pen.beginPath();
    for (const [x, z] of points) pen.lineTo(...this.toMap(x, z));
    if (closed) pen.closePath();
  }

  /** The New Realm's land: where it ends, its river, and the ley line across it. */
  #drawIsle(pen: CanvasRenderingContext2D): void {
    const { mapVoid, river, mapLey } = this.#view.isle ?? {};
    if (mapVoid) {
      this.#trace(pen, mapVoid, true);
      pen.fillStyle = '#9cc0e8';
      pen.fill();
    }
    if (river) {
      this.#trace(pen, river, false);
      this.#stroke(pen, '#3f86c4', 2);
    }
    if (mapLey) {
      this.#trace(pen, mapLey, false);
      this.#stroke(pen, 'rgba(200,160,255,.9)', 1.4);
    }
  }

  /** Keeps what is drawn next on the land: a zone at the rim doesn't reach into the sky. */
  #clipToLand(pen: CanvasRenderingContext2D, sky: readonly Point[]): void {
    this.#trace(pen, sky, true);
    pen.rect(-SIZE, -SIZE, 3 * SIZE, 3 * SIZE);
    pen.clip('evenodd');
  }

  #drawZones(pen: CanvasRenderingContext2D, city: City): void {
    const zones = cityZones(city).map((zone, i) => ({ zone, state: city.zones[i] }));
    // The wild land lies around the others.
    zones.sort((a, b) => Number(!a.zone.wild) - Number(!b.zone.wild));
    for (const { zone, state } of zones) {
      const open = Boolean(state?.unlocked || zone.shared);
      this.#drawZone(pen, zone, open, Boolean(state?.moon));
    }
  }

  #drawZone(pen: CanvasRenderingContext2D, zone: Zone, open: boolean, moon: boolean): void {
    const outline = zoneOutline(zone);
    const sky = zone.edge ? this.#view.isle?.mapVoid : undefined;
    pen.save();
    if (sky) this.#clipToLand(pen, sky);
    this.#trace(pen, outline, true);
    pen.globalAlpha = open ? 0.85 : 0.6;
    pen.fillStyle = open ? cssColour(zone.ground) : '#2b2f2a';
    pen.fill();
    pen.restore();
    this.#trace(pen, outline, true);
    if (zone.belt === undefined) this.#stroke(pen, open ? 'rgba(255,255,255,.25)' : 'rgba(0,0,0,.4)', 1);
    if (zone.shared === 'pvp') this.#stroke(pen, 'rgba(255,90,70,.8)', 1);
    if (moon) this.#stroke(pen, 'rgba(255,70,90,.95)', 2);
    if (zone.border) {
      const border = zoneOutline(zone, ZONE_BORDERS[zone.border].d, BORDER_SEGMENTS);
      this.#trace(pen, border, CLOSED_BORDERS.includes(zone.border));
      this.#stroke(pen, ...BORDER_LINES[zone.border]);
    }
    pen.font = '11px sans-serif';
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    pen.globalAlpha = open ? 1 : 0.45;
    pen.fillStyle = '#fff';
    const spots = zone.front && !this.#view.cam.inFront ? frontIconSpots(zone) : [zoneCentre(zone)];
    for (const [x, z] of spots) pen.fillText(open ? zone.icon : '🔒', ...this.toMap(x, z));
    pen.globalAlpha = 1;
  }

  #drawTown(pen: CanvasRenderingContext2D, city: City): void {
    const middle: Point = [0, 0];
    if (districtOpen(city)) this.#dot(pen, middle, DISTRICT_RING_R * SCALE, '', 'rgba(184,154,106,.7)');
    this.#dot(pen, middle, CITY_RADII.wallR * SCALE, '#7a6a52', '#4a4038', 2);
    this.#dot(pen, middle, CITY_RADII.plazaR * SCALE, '#b8a888');
    const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
    this.#dot(pen, polarPoint((r0 + r1) / 2, (a0 + a1) / 2), 2.4, '#d8b060');
  }

  #drawMonster(pen: CanvasRenderingContext2D, { x, z, type, boss, zone }: Monster): void {
    const at: Point = [x, z];
    const seconds = performance.now() / 1000;
    if (type === 'lair') {
      const radius = 3.5 + Math.sin(5 * seconds);
      this.#dot(pen, at, radius + 1.5, '#ff3a3a');
      this.#dot(pen, at, radius, '#2a1a14');
    } else if (type === 'turtle') {
      const radius = 4 + 0.8 * Math.sin(3 * seconds);
      this.#dot(pen, at, radius + 1.5, '#b58cff');
      this.#dot(pen, at, radius, '#3a8a7a');
    } else if (boss) this.#dot(pen, at, zone < 0 ? 5 : 3.4, zone < 0 ? '#e060ff' : '#ff9a2a', '#000');
    // Raiders stand out from the grass also for whoever sees no red.
    else if (zone < 0) this.#dot(pen, at, 1.5, '#ff4040', '#ffe9d0');
    else {
      const [mx, my] = this.toMap(x, z);
      pen.fillStyle = '#d8483a';
      pen.fillRect(mx - 1, my - 1, 2, 2);
    }
  }

  #drawHero(pen: CanvasRenderingContext2D, { id, cls, state, x, z }: Hero): void {
    if (state === 'dead' || state === 'gone' || state === 'away') return;
    if (id === this.#view.follow) this.#dot(pen, [x, z], 3.4, '#ffe066', '#000');
    else this.#dot(pen, [x, z], 2, cssColour(CLASS_BY_ID[cls]?.color ?? 0xffffff));
  }

  /** What the camera sees, wider on the far side. */
  #drawCamera(pen: CanvasRenderingContext2D): void {
    const { target, dist } = this.#view.cam;
    const [x, y] = this.toMap(target.x, target.z);
    const k = dist * SCALE;
    pen.beginPath();
    pen.moveTo(x - 0.55 * k, y - 0.42 * k);
    pen.lineTo(x + 0.55 * k, y - 0.42 * k);
    pen.lineTo(x + 0.38 * k, y + 0.3 * k);
    pen.lineTo(x - 0.38 * k, y + 0.3 * k);
    pen.closePath();
    this.#stroke(pen, 'rgba(255,255,255,.85)', 1.2);
  }

  #drawRim(pen: CanvasRenderingContext2D): void {
    pen.beginPath();
    pen.arc(MIDDLE, MIDDLE, RADIUS, 0, 2 * Math.PI);
    this.#stroke(pen, 'rgba(255,214,120,.55)', 2);
    const [x, z] = this.#centre;
    const [nx, ny] = this.toMap(x, z - REACH);
    const length = Math.hypot(nx - MIDDLE, ny - MIDDLE);
    pen.font = 'bold 10px sans-serif';
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    pen.fillStyle = '#ffd678';
    pen.fillText(
      t('view.minimap.north'),
      MIDDLE + ((nx - MIDDLE) / length) * 76,
      MIDDLE + ((ny - MIDDLE) / length) * 76,
    );
  }
}
