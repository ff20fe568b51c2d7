import { Vector3 } from 'three';
import { COURT_SIDE, COURT_TOWER_ORDER } from '../../src/core/tables/courtgrid';
import type { CourtEvent, CourtSetup } from '../../src/core/types/siege';
import { courtTerrain } from '../../src/game/court/court';
import { courtLayout } from '../../src/game/court/courtgen';
import { siegeOutcome } from '../../src/game/court/siege/outcome';
import { runRecorded } from '../../src/game/court/siege/replay';
import { fighter, REF } from '../../src/game/court/siege/testcourt';
import type { CourtOutcome } from '../../src/game/court/siege/types';
import type { BattleOutcome, CourtBattleCfg } from '../../src/modes/court/battle';
import { localOutcome } from '../../src/modes/court/localoutcome';
import { openKkBattle } from '../../src/modes/court/open';
import { CourtScene } from '../../src/modes/court/scene';
import { pressTwice } from './hasty';
import { roomStage } from './rooms';

/** Runs in the page: sieges of one court, whose frames come when the test asks for them. */

const rooms = roomStage({ pal: () => undefined });
const { renderer } = rooms;

/** The battle's scene, caught at its first frame. */
let scene: CourtScene | null = null;
const { frame } = CourtScene.prototype;
CourtScene.prototype.frame = function (...args) {
  scene = this;
  if (stage.broken) throw new Error('broken');
  frame.apply(this, args);
};

const LEVEL = 5;
const NAMES = ['Ayla Demir', 'Bora Kaya', 'Cem Aksoy', 'Defne Su', 'Ege Tan', 'Feride Ok', 'Gökhan Er', 'Hale Ay'];

/** A court of middle strength, and eight heroes with all four engines against it. */
function siegeSetup(strength = 1.3): CourtSetup {
  const terr = 7;
  const layout = courtLayout('ring', LEVEL, courtTerrain(terr), COURT_TOWER_ORDER, 3, LEVEL, 1);
  const named = (cls: string, i: number, by = strength) => ({ ...fighter(cls, i + 1, by), name: NAMES[i] ?? '?' });
  const att = ['tank', 'warrior', 'ranger', 'healer', 'mage', 'warrior', 'ranger', 'tank'].map((cls, i) =>
    named(cls, i),
  );
  const guards = ['warrior', 'ranger', 'tank'].map((cls, i) => named(cls, i, 1));
  const eng = (['cat', 'ram', 'bal', 'tower'] as const).map((k) => ({ k, lv: 4 }));
  return {
    terr,
    layout,
    ref: REF,
    guards,
    fill: 0.6,
    att,
    eng,
    seed: 11,
    grp: att.map(() => 0),
    pri: att.map(() => 'tower'),
  };
}

const stage = {
  ...rooms,
  /** Every frame fails. */
  broken: false,
  outcome: null as BattleOutcome | null,
  /** The same as the simulation tells it. */
  truth: null as CourtOutcome | null,
  evs: [] as readonly CourtEvent[],
  su: null as CourtSetup | null,
  closed: '',
  get playing(): boolean {
    return rooms.playing;
  },
  /** How many times the server can't be reached. */
  away: 0,
  /** Answers once the court stands. */
  async open(more: Partial<CourtBattleCfg> = {}, strength?: number): Promise<void> {
    stage.closed = '';
    const cfg: CourtBattleCfg = {
      su: siegeSetup(strength),
      title: 'Kaan · Lv 5',
      trial: false,
      planT: 120,
      flagCost: 12_000,
      pot: { open: 800_000, max: 400_000 },
      canFlag: () => true,
      async finish(evs, state, su) {
        if (stage.away-- > 0) throw new Error('away');
        stage.evs = evs;
        stage.su = su;
        stage.truth = siegeOutcome(state, su);
        stage.outcome = { ...localOutcome(state, su, ''), loot: { gold: 312_000, chest: 1 }, rating: 18, fixM: 60 };
        return stage.outcome;
      },
      done(again) {
        stage.closed = again ? 'again' : 'home';
      },
      ...more,
    };
    rooms.stage.show((host) => openKkBattle(host, cfg));
    while (rooms.playing && !document.querySelector('.kkvtop')) {
      rooms.frames(1, 0);
      await new Promise((done) => setTimeout(done, 20));
    }
  },
  /** After the window has changed. */
  size(): void {
    renderer.setSize(innerWidth, innerHeight);
    dispatchEvent(new Event('resize'));
  },
  pressTwice: (action: string): void => pressTwice(`[data-a="${action}"]`, () => rooms.frames(1)),
  calls: (): number => renderer.info.render.calls,
  /** Where on the page a point of the court's ground is seen. */
  spot(x: number, z: number): { x: number; y: number } {
    if (!scene) throw new Error('Nothing has been drawn.');
    const { x: px, y: py } = new Vector3(x - COURT_SIDE / 2, 0.2, z - COURT_SIDE / 2).project(scene.eye.camera);
    return { x: ((px + 1) / 2) * innerWidth, y: ((1 - py) / 2) * innerHeight };
  },
  zoom: (): number => scene?.eye.cam.zoom ?? 0,
  /** What the recording ends with, fought again without a picture. */
  again: (): CourtOutcome | null => stage.su && siegeOutcome(runRecorded(stage.su, stage.evs), stage.su),
};

declare global {
  interface Window {
    siege: typeof stage;
  }
}
window.siege = stage;
