import type { RoomHost } from '../../art/drawing/room';
import type { CueName } from '../../art/sound/cues';
import { makeCourtTerrain } from '../../core/formulas/courtterrain';
import { SIEGE_FLAGS_MAX, SIEGE_GROUPS } from '../../core/tables/courtgrid';
import { heroSex } from '../../core/tables/names';
import type { CourtAim, CourtEvent, CourtOrder, CourtSetup } from '../../core/types/siege';
import { newKk } from '../../game/court/siege/state';
import type { CourtFx, CourtState, CourtUnit } from '../../game/court/siege/types';
import { SoundGate } from './cues';
import type { CourtStage } from './types';

/** A battle for a Stone Court as its player leads it, from the first look to the result. */

export interface BattleOutcome {
  readonly stars: number;
  readonly pct: number;
  readonly hq: boolean;
  readonly t: number;
  /** Names of heroes and engines, in words. */
  readonly fallen: readonly string[];
  readonly back: readonly string[];
  readonly eng: readonly string[];
  readonly guards: number;
  readonly note?: string;
  readonly loot?: { readonly gold: number; readonly chest?: number; readonly crystal?: number };
  readonly rating?: number;
  /** Minutes until the fallen are well again, and until lost engines are repaired. */
  readonly hurtM?: number;
  readonly fixM?: number;
}

export interface CourtBattleCfg {
  readonly su: CourtSetup;
  readonly title: string;
  /** Against the own court: it may be sped up and fought again. */
  readonly trial: boolean;
  /** Seconds for looking and planning. */
  readonly planT: number;
  readonly flagCost: number;
  canFlag(flags: number): boolean;
  /** Gold that the stone holds open, and what a siege can take at most. */
  readonly pot?: { readonly open: number; readonly max: number };
  /** Shows this recording. */
  readonly replay?: readonly CourtEvent[];
  /** The lord who watches it was besieged: what it brought is his loss. */
  readonly ours?: boolean;
  /** All orders until now, each time that one is carried out. */
  ordered?(evs: readonly CourtEvent[], su: CourtSetup): void;
  /** The outcome, or the reason why there is none; rejects while the server is out of reach. */
  finish(evs: readonly CourtEvent[], state: CourtState, su: CourtSetup): Promise<BattleOutcome | string>;
  /** The battle is closed; `again` asks for another one. */
  done(again: boolean): void;
}

export type BattlePhase = 'scout' | 'plan' | 'fight' | 'open' | 'result';

const MESSAGE_SECONDS = 2.6;

/** Women among the units, soldiers left out: heroes, engines, then the guards by their posts. */
function womenOf({ att, eng = [], guards, layout }: CourtSetup): boolean[] {
  const woman = (hero: { readonly name: string }): boolean => heroSex(hero) === 'f';
  const posted = layout.posts.flatMap(({ u }) => guards[u] ?? []);
  return [...att.map(woman), ...eng.map(() => false), ...posted.map(woman)];
}

export class CourtBattle {
  phase: BattlePhase = 'scout';
  /** Seconds of this phase, and of looking and planning together. */
  phaseT = 0;
  prepT = 0;
  su: CourtSetup;
  readonly terr: Uint8Array;
  st: CourtState;
  /** The plan: cells by card, targets by engine, and the buildings that get a flag. */
  readonly drops = new Map<number, { readonly x: number; readonly z: number }>();
  readonly aims = new Map<number, number>();
  readonly flags = new Set<number>();
  /** What each group goes for. */
  readonly gpri: CourtAim[] = Array.from({ length: SIEGE_GROUPS }, () => 'tower');
  sel = -1;
  selG = 0;
  flagMode = false;
  /** The player is asked whether he means to end the battle. */
  quits = false;
  /** All orders as the simulation got them: the recording. */
  readonly evs: CourtEvent[] = [];
  /** Orders that wait for their step, from `pi` on, and those of this frame. */
  pending: CourtEvent[] = [];
  pi = 0;
  queue: CourtOrder[] = [];
  acc = 0;
  speed = 1;
  readonly fxBuf: CourtFx[] = [];
  private readonly female: readonly boolean[];
  readonly isFemale = (unit: number): boolean => this.female[unit] ?? false;
  now = 0;
  /** Seconds until the HUD is written again. */
  hudT = 0;
  /** The HUD's markup as it stands on the page. */
  shown = '';
  msgT = 0;
  outcome: BattleOutcome | null = null;
  outErr = '';
  /** The result has been asked for and isn't there. */
  asking = false;
  /** He who leaves wants to fight it once more. */
  again = false;
  /** The unit that was tapped last, and when. */
  tapAt = { unit: -1, time: -9 };
  /** Set once the view stands. */
  scene: CourtStage | null = null;
  readonly el = document.createElement('div');
  readonly layer = document.createElement('div');
  readonly hud = document.createElement('div');
  private readonly msg = document.createElement('div');
  private readonly sounds: SoundGate;

  constructor(
    readonly host: RoomHost,
    readonly cfg: CourtBattleCfg,
  ) {
    const { su, replay } = cfg;
    this.su = replay
      ? { ...su, grp: [...su.grp], pri: [...su.pri] }
      : { ...su, grp: su.att.map(() => 0), pri: su.att.map(() => 'tower') };
    this.terr = makeCourtTerrain(su.terr);
    this.female = womenOf(su);
    this.st = newKk(this.su);
    this.sounds = new SoundGate((cue) => host.sfx(cue));
    this.el.id = 'kkv';
    this.el.className = 'watch loading';
    this.layer.className = 'watch-fx';
    this.hud.className = 'kkvhud';
    this.msg.className = 'kkvmsg';
    this.msg.setAttribute('role', 'status');
    this.el.append(this.layer, this.hud, this.msg);
  }

  /** `gap` is in seconds since the same cue was heard. */
  sfx(cue: CueName, gap = 0): void {
    this.sounds.play(cue, gap, this.now);
  }

  say(text: string, wrong = false): void {
    this.msg.textContent = text;
    this.msg.className = `kkvmsg show${wrong ? ' err' : ''}`;
    this.msgT = MESSAGE_SECONDS;
    if (wrong) this.sfx('error', 0.3);
  }

  hush(): void {
    this.msg.classList.remove('show');
  }

  /** The HUD is written with the next frame. */
  redraw(): void {
    this.hudT = 0;
  }

  enterPhase(phase: BattlePhase): void {
    this.phase = phase;
    this.phaseT = 0;
    this.quits = this.flagMode = false;
    this.redraw();
  }

  get cards(): number {
    return this.st.nAtt;
  }

  /** It was closed, whoever still waits for something. */
  get gone(): boolean {
    return this.host.signal.aborted;
  }

  get live(): boolean {
    return !this.cfg.replay;
  }

  /** Orders that the simulation hasn't seen yet. */
  *waiting(): Generator<CourtOrder> {
    for (let i = this.pi; i < this.pending.length; i++) {
      const order = this.pending[i];
      if (order) yield order;
    }
    yield* this.queue;
  }

  flagsInUse(): number {
    if (this.phase === 'scout' || this.phase === 'plan') return this.flags.size;
    let flags = this.st.flags;
    for (const { k } of this.waiting()) if (k === 'flag') flags++;
    return Math.min(SIEGE_FLAGS_MAX, flags);
  }

  /** Landed, and neither home nor fallen. */
  afield(card: number): CourtUnit | null {
    const unit = this.st.u[card];
    return unit?.dep && unit.out === 0 ? unit : null;
  }

  hasUlt(card: number): boolean {
    const unit = this.afield(card);
    if (!unit || unit.spec.eng || unit.ult || unit.wantUlt || !this.live) return false;
    for (const order of this.waiting()) if (order.k === 'ult' && order.u === card) return false;
    return true;
  }
}
