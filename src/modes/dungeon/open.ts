/*
 * Runs a dungeon view as a room, from the first empty picture to the release of its memory. The
 * constructor makes the view, start readies picture and input and loads the assets, and build then
 * adds land, gate and creatures. Pictures are already drawn while the assets load, but the run's
 * clock stands still until view.land is set. After that the frame function carries the clock's
 * steps to figures, camera, sound and effects, in that order, and renders last. The host's signal
 * is looked at after long waits, so that a room left meanwhile stops building.
 */
import './dungeon.css';
import { DecoCuller } from '../../art/drawing/culler';
import {
  fitPicture,
  giveBack,
  handOver,
  plainPicture,
  type Room,
  type RoomHost,
  renewShadows,
  sceneParts,
} from '../../art/drawing/room';
import { setUniform } from '../../city/gates/dungeongates';
import { DUNGEONS } from '../../core/tables/dungeons';
import { SHADOW, touch } from '../../settings/gfx';
import { inTime, ROOM_MS } from '../../settings/patience';
import { inSlices } from '../../settings/slices';
import { type DungeonAssets, loadDungeonAssets } from './assets';
import { cameraStep, standOff } from './camera';
import { chestStep, riseLoot } from './chest';
import { tellEnd } from './ending';
import { buildGate, buildPowerStone, turnGem } from './entrance';
import { bannerStep, hudStep, listenSpeeds, measureHud } from './hud';
import { listen } from './input';
import { DAYLIGHT, DUNGEON_AMBIENCE, VIEWER_BG } from './looks';
import { animate } from './motion';
import { advance, runClock } from './playback';
import { playQueue } from './sound';
import { makeView } from './stage';
import { listenTour, wander } from './tour';
import type { DungeonView, DungeonViewConfig } from './types';
import { joinMobs, snapViews } from './units';

/** A Talisman Dungeon opens over the city: a run as it happens, one that is over, or a visit without a fight. */

/** Scenery in squares of so many metres is drawn only where it, or its shadow, can be seen. */
const TILE = 8;
const MOTES = { touch: 50, full: 110 } as const;
/** How many of each effect a hazard may show. */
const EFFECTS = {
  decals: 192,
  slashes: 32,
  trails: 256,
  arrows: 16,
  daggers: 16,
  bombs: 16,
  crystals: 96,
  rocks: 32,
  domes: 8,
  particles: touch ? 3072 : 8192,
} as const;

class DungeonRoom implements Room {
  private readonly view: DungeonView;
  readonly el: HTMLElement;
  private assets: DungeonAssets | null = null;
  /** The land stands, and is given to the graphics card. */
  private raising = false;

  constructor(
    private readonly host: RoomHost,
    cfg: DungeonViewConfig,
  ) {
    this.view = makeView(host, cfg);
    this.el = this.view.el;
  }

  /**
   * Input and camera work before the assets arrive. The usual distance is read back after
   * standOff, so it holds whatever distance that call leaves in the view.
   */
  async start(): Promise<void> {
    const { view, host } = this;
    const { signal } = host;
    plainPicture(view.R, VIEWER_BG, view.cast);
    listen(view);
    if (view.tour) listenTour(view, signal);
    else listenSpeeds(view, signal);
    standOff(view, view.dist);
    view.usual = view.dist;
    snapViews(view);
    const assets = await inTime(loadDungeonAssets(), ROOM_MS);
    if (!signal.aborted) await this.build(assets);
  }

  /** Builds the land and lets everybody in. */
  private async build(assets: DungeonAssets): Promise<void> {
    const { view, host } = this;
    const { signal } = host;
    const { dungeon, cast, scene, cfg } = view;
    // Kept before anything below can fail or be aborted, since close releases the assets through
    // this field.
    this.assets = assets;
    const map = assets.maps[dungeon.map];
    if (!map) throw new Error(`The dungeon ${dungeon.id} has no map.`);
    const land = await assets.createWorld(map, {
      shadows: cast,
      shadowMapSize: SHADOW.size,
      chunk: 0,
      maxLamps: 2,
      motes: touch ? MOTES.touch : MOTES.full,
      events: false,
      signal,
    });
    // After the land's many small shapes these take less time. Whoever leaves meanwhile has drawn nothing of the land.
    await assets.growCreatures(view.run.mobs, signal);
    // The land isn't in the view yet, so close can't reach it and it has to be disposed of here.
    if (signal.aborted) {
      land.dispose();
      return;
    }
    // Until this is false again the frame method does nothing, so neither clock nor renderer
    // touches the half-filled scene between the waits below.
    this.raising = true;
    view.land = land;
    land.setAtmosphere(view.atm, scene);
    scene.add(land.group);
    const culler = new DecoCuller(scene, null, null, TILE);
    for (const mesh of land.batches) culler.add(mesh);
    // three.js calls this at the start of a render, after cameraStep has placed the camera, so the
    // culling fits the very picture being drawn. The sun counts only when shadows are cast.
    scene.onBeforeRender = () => culler.update(view.camera, cast ? land.sun : null);
    view.makeBeast = (id) => assets.createCreature(id, { castShadow: cast });
    buildGate(view);
    buildPowerStone(view);
    await inSlices(joinMobs(view), signal);
    // Keeps 3 metres from the edge on either side: a map of 100 by 80 gives 47 and 37. Without a
    // size the 60 by 60 from cameraOf stays.
    if (map.size) view.half = [map.size[0] / 2 - 3, map.size[1] / 2 - 3];
    if (view.live) {
      // A negative clock means that the run hasn't begun, and counts as 0. With a clock at 95 the
      // run is stepped silently up to about 95 before anybody sees it.
      view.T = Math.max(0, cfg.clock?.() ?? 0);
      // An infinite clock would turn later differences such as now - T into NaN, so a huge finite
      // time takes its place.
      if (!Number.isFinite(view.T)) view.T = 1e9;
      advance(view, true);
    }
    snapViews(view);
    cameraStep(view, 0);
    await handOver(view, signal);
    // Handing over takes a while. With this set, walkOn skips its speed limit and the figures
    // stand in their places at once instead of walking there.
    view.snapCam = true;
    this.raising = false;
    // Not awaited: the room opens without the effects. A tour loads them only if the dungeon has a
    // hazard to show.
    if (dungeon.haz || !view.tour) void this.loadEffects();
    view.el.classList.remove('loading');
  }

  /** Dust that is soft, and what the land throws at its visitors; without it they only see where it strikes. */
  private async loadEffects(): Promise<void> {
    const { view } = this;
    try {
      const [{ VFXSystem }, { soften }] = await Promise.all([
        import('../../art/effects/system'),
        import('../../art/combat/gore'),
      ]);
      // Must come before the effects system is made: close may already have run, and nobody would
      // dispose of it then.
      if (this.host.signal.aborted) return;
      const { scene, camera } = view;
      view.vfx = new VFXSystem({ scene, camera, unit: 1, quality: touch ? 0.5 : 1, capacity: EFFECTS });
      const finer = { stage: { v: view.vfx, U: 1 } };
      view.fx.soft = (part) => {
        // The blows of a fight are told from the ground that it stands on.
        part.y += view.lift;
        return soften(finer, part);
      };
    } catch (error) {
      // A failure here doesn't end the visit. While view.vfx is null, showHazard draws its plain
      // warning on the ground instead.
      console.error('[dungeon]', error);
    }
  }

  resize(): void {
    fitPicture(this.view);
    measureHud(this.view);
  }

  frame(dt: number): void {
    // This calls the function of the same name below, not the method itself.
    if (!this.raising) frame(this.view, dt);
  }

  /**
   * Works at whatever stage the room is left, as land, effects and assets may still be null. The
   * assets go last, after what was made from them.
   */
  close(): void {
    const { mobs, vfx, land, scene, bars, mat } = this.view;
    for (const { c } of mobs) c.dispose();
    vfx?.dispose();
    land?.dispose();
    giveBack([...sceneParts(scene), ...Object.values(bars), mat]);
    this.assets?.release();
  }

  left(): void {
    this.view.cfg.back?.();
  }
}

// The frame

function lookInside(view: DungeonView): void {
  const { inside, set } = view.cfg;
  view.inSet.clear();
  if (!inside || view.wait <= 0) return;
  for (let i = 0; i < set.team.length; i++) if (inside(set.team[i]?.id ?? -1)) view.inSet.add(i);
  // Taken once, at the first look during the wait, and never renewed. If heroes 0 and 2 are inside
  // by then, emerge simply puts them there, while hero 1, entering later, comes through the portal
  // with light and sound.
  view.inPre ??= new Set(view.inSet);
}

function sound({ host, dungeon, atm, mood, focus, dist, zoom, yaw }: DungeonView, dt: number): void {
  const amb = DUNGEON_AMBIENCE[dungeon.id] ?? '';
  const { x, z } = focus;
  host.audio.frame(dt, { amb, day: DAYLIGHT[atm], mood, x, z, dist: dist * zoom, yaw: Math.PI - yaw });
}

/**
 * The clock goes first, because animate places figures between steps by view.T. The camera follows
 * the figures just moved, and the sound takes its focus from the camera.
 */
function frame(view: DungeonView, dt: number): void {
  const { land, focus, width, height, fx, vfx, R } = view;
  // Real seconds, whatever the playback speed. Queued sounds and wound-up attacks are timed by it,
  // unlike view.T.
  view.time += dt;
  if (land) {
    runClock(view, dt);
    lookInside(view);
    if (view.tour) wander(view, dt);
  }
  animate(view, dt);
  chestStep(view, dt);
  tellEnd(view, dt);
  riseLoot(view);
  playQueue(view);
  turnGem(view);
  cameraStep(view, dt);
  sound(view, dt);
  for (const material of view.shaders) setUniform(material, 'uT', view.time);
  land?.update(dt, focus, height);
  // Hazards are cast with the run's own warning time. At speed 2 a warning of 1.2 seconds must
  // pass in 0.6 real ones, so their time is scaled here.
  vfx?.update(dt * (view.live || view.ended ? 1 : view.speed));
  fx.update(dt, width, height);
  bannerStep(view, dt);
  hudStep(view, dt);
  if (land) renewShadows(R, land.sun, view.cast);
  R.render(view.scene, view.camera);
}

// Ways in

export const openTzView = (host: RoomHost, cfg: DungeonViewConfig): Room => new DungeonRoom(host, cfg);

/** A visit by day; a dungeon that isn't there leads to the first. */
export function openTzTour(host: RoomHost, dungeon: number, pow = 1, back?: () => void): Room {
  const d = DUNGEONS[dungeon] ? dungeon : 0;
  const { icon = '', name = '' } = DUNGEONS[d] ?? {};
  const set = { d, seed: 1, ref: { dps: 1, hp: 1 }, team: [] };
  return openTzView(host, { set, title: `${icon} ${name}`, tour: true, atm: 'gunduz', pow, ...(back && { back }) });
}
