import { Color, Fog, PerspectiveCamera, type Scene, type WebGLRenderer } from 'three';
import { EffectsEngine } from '../../art/combat/engine';
import type { CueName } from '../../art/sound/cues';
import type { City } from '../../core/types/city';
import type { CubeRun } from '../../core/types/cube';
import { Bridges } from './bridges';
import { IslandCam } from './camera';
import { Ceremony } from './ceremony';
import type { Chests } from './chests';
import type { Defence } from './defence';
import type { KingsEye } from './eye';
import { Favour } from './favour';
import type { Gate } from './gate';
import { Guide } from './guide';
import type { People } from './heroes';
import { Hud, hudMarkup } from './hud';
import { King } from './king';
import { type Light, SKY_COLOR } from './light';
import type { Look } from './look';
import type { Night } from './night';
import { Clock } from './phase';
import { Pits } from './pits';
import { RareThings } from './rare';
import type { Rubble } from './rubble';
import type { Smith } from './smith';
import type { PhaseStar } from './star';
import { Tour } from './tour';
import type { Site } from './towers';
import type { CubeRealmOptions, Ground, Island, TowerView } from './types';

function makeRoot(demo: boolean): HTMLElement {
  const el = document.createElement('div');
  el.id = 'kupv';
  el.className = 'watch loading';
  el.innerHTML = hudMarkup(demo);
  return el;
}

/**
 * The island of the Cube Realm. It only watches: the rules have resolved each phase when it starts, and everything here
 * is staged from their record and the event's clock, so that every device shows the same moment.
 */
export class CubeRealmView implements Ground {
  readonly el: HTMLElement;
  readonly R: WebGLRenderer;
  readonly scene: Scene;
  readonly camera = new PerspectiveCamera(48, 1, 0.4, 1600);
  readonly fx: EffectsEngine;
  /** Of the picture, in pixels of the page. */
  width = 1;
  height = 1;

  readonly low: boolean;
  readonly shadows: boolean;

  /** The city and its event, as of this frame. */
  city: City;
  run: CubeRun | undefined;
  readonly clock: Clock;
  /** Seconds that the view has been looked at. */
  time = 0;
  /** When each sound was last heard. */
  readonly heard = new Map<CueName, number>();

  readonly look: Look;
  readonly island: Island;
  towers: TowerView[] = [];

  // One field for each area; what it holds stands beside its code
  readonly bridges = new Bridges();
  readonly cam: IslandCam;
  readonly ceremony = new Ceremony();
  readonly chests: Chests;
  readonly defence: Defence;
  readonly eye: KingsEye;
  readonly favour = new Favour();
  readonly gate: Gate;
  readonly hud: Hud;
  readonly king = new King();
  readonly guide = new Guide();
  readonly light: Light;
  readonly night: Night;
  readonly people: People;
  readonly pits = new Pits();
  readonly rare = new RareThings();
  readonly rubble: Rubble;
  readonly site: Site;
  readonly smith: Smith;
  readonly star: PhaseStar;
  readonly tour: Tour | null;

  constructor(readonly options: CubeRealmOptions) {
    const { built } = options;
    this.scene = built.scene;
    this.look = built.look;
    this.island = built.island;
    this.low = built.low;
    this.shadows = built.shadows;
    this.chests = built.chests;
    this.defence = built.defence;
    this.eye = built.eye;
    this.gate = built.gate;
    this.light = built.light;
    this.night = built.night;
    this.people = built.people;
    this.rubble = built.rubble;
    this.site = built.site;
    this.smith = built.smith;
    this.star = built.star;

    this.clock = new Clock(options.now());
    this.city = options.s(this.clock.now);
    this.run = this.city.kup?.run;

    this.tour = options.demo ? new Tour() : null;
    this.el = makeRoot(options.demo === true);
    this.hud = new Hud(this.el);
    this.cam = new IslandCam(this.el);
    this.R = options.host.renderer;
    this.fx = new EffectsEngine(this.scene, this.camera, this.hud.texts);
    this.fx.cubes = true;
    this.scene.background = new Color(SKY_COLOR);
    this.scene.fog = new Fog(SKY_COLOR, 260, 760);
  }

  heightAt(x: number, z: number): number {
    return this.island.heightAt(x, z);
  }
}
