import type { Room, RoomHost } from '../../art/drawing/room';
import type { CueName } from '../../art/sound/cues';
import { t } from '../../core/i18n';
import { normaliseInput, TitanRecorder } from '../../game/vale/input';
import { currentLevel, levelOf, setLevel } from '../../game/vale/layout';
import { newRun } from '../../game/vale/newrun';
import { STEP } from '../../game/vale/numbers';
import { heroSpec } from '../../game/vale/spec';
import { quitRun, runStep } from '../../game/vale/step';
import type { KeepOptions, RunEvent, RunSetup, TitanHeroSpec, TitanState } from '../../game/vale/types';
import { getLowGfx, touch } from '../../settings/gfx';
import { inSlices } from '../../settings/slices';
import { forgetRun, keepRun, rememberPicks, type ValePick } from './records';
import { eventCues } from './sounds';
import { TitanHud } from './ui/hud';
import { type KeepSender, showKeepResult } from './ui/keepresult';
import { showRunResult } from './ui/result';
import { raiseLand, type TitanLand } from './view/level';
import { openView, type TitanView } from './view/scene';
import { type SkinOf, wornBy } from './worn';

/** One visit to the Vale: it keeps the run in step with the clock, and gives everything back. */

/** An attempt on the Hidden Passage of a keep: the server has chosen all of it, and judges it. */
export interface KeepAttempt extends KeepSender {
  readonly run: RunSetup;
  /** Ms until the recording has to be there: the server's clock goes on while the run is paused. */
  left(): number;
  /** What was played so far, before the page may go. */
  played(recording: readonly number[]): void;
  /** The visit is over. */
  done(): void;
}

/** What a run begins with. */
interface Outing {
  readonly specs: readonly TitanHeroSpec[];
  /** Whom of his cities the lord has picked; nobody below a keep. */
  readonly picks: readonly ValePick[];
  readonly diff: number;
  /** Where it broke off, if it goes on. */
  readonly from?: TitanState;
  /** Lets the lord pick anew, once he is back in the city. */
  readonly anew?: () => void;
}

/** An attempt ends so long before its time is up: what he has reached still has to be sent. */
const SEND_MS = 15_000;
const STEPS_A_FRAME = 5;
const LONGEST_DEBT = 0.25;
/** A picture in which nothing happens is drawn this often. */
const STILL_S = 0.25;

interface Attempt {
  readonly st: TitanState;
  readonly view: TitanView;
  readonly rec: TitanRecorder;
  readonly root: HTMLElement;
  hud: TitanHud | null;
  /** Time that has passed but isn't a whole step yet. */
  acc: number;
  ended: boolean;
  hornT: number;
}

function newSeed(): number {
  const seed = new Uint32Array(1);
  crypto.getRandomValues(seed);
  return seed[0] ?? 0;
}

export class TitanRun implements Room {
  readonly el = document.createElement('div');
  private readonly events: RunEvent[] = [];
  private readonly cues = new Set<CueName>();
  private readonly skin: SkinOf = (spec) => wornBy(this.host.root(), spec);
  private run: Attempt | null = null;
  /** An attempt has lasted as long as it may. */
  private timeUp = false;
  /** The recording has gone to the server. */
  private judged = false;
  /** What was played until the room closed. */
  private played: readonly number[] = [];
  private picksAnew = false;
  private stillT = 0;
  /** Frames until the land begins to grow. */
  private waits = 0;
  /** The first picture can come. */
  private entered = false;

  constructor(
    private readonly host: RoomHost,
    private outing: Outing,
    private readonly keep: KeepAttempt | null = null,
  ) {
    this.el.id = 'axw';
    this.el.className = 'watch';
  }

  get reads(): boolean {
    const { run } = this;
    return !this.entered || run?.ended === true || run?.hud?.paused === true;
  }

  start(): void {
    this.announce();
    const { signal } = this.host;
    // A page that nobody looks at may be closed without a word.
    document.addEventListener('visibilitychange', () => document.hidden && this.save(), { signal });
    addEventListener('pagehide', () => this.save(), { signal });
  }

  /** A paused picture is drawn again at once. */
  resize(): void {
    this.stillT = STILL_S;
  }

  /**
   * The run sees to it, and pauses; nobody leaves it by a key, but whoever still waits for its land may go. Its end has a
   * button that leads back as soon as one may.
   */
  back(): boolean {
    const { entered, run, el } = this;
    if (!entered) return false;
    if (run?.ended) el.querySelector<HTMLElement>('[data-axp="exit"]')?.click();
    else run?.hud?.back();
    return true;
  }

  /** The land takes a moment to build: its name is on the screen before that begins. */
  private announce(): void {
    const veil = document.createElement('div');
    veil.className = 'axf-wait';
    const name = document.createElement('h2');
    name.textContent = t(this.keep ? 'axk.title' : 'ax.title');
    const exit = document.createElement('button');
    exit.className = 'btn';
    exit.dataset.leave = '';
    exit.textContent = t(this.keep ? 'axk.res.exit' : 'ax.res.exit');
    veil.append(name, exit);
    this.el.replaceChildren(veil);
    this.entered = false;
    this.waits = 2;
  }

  /** The land grows, and gets its first picture, between the frames that show its name. */
  private async enter(): Promise<void> {
    const { el, host, keep } = this;
    const veil = el.firstElementChild;
    setLevel(levelOf({ map: keep?.run.map ?? '' }));
    try {
      const land = await raiseLand(getLowGfx(), touch, host.signal);
      await inSlices(this.build(land), host.signal);
      const { run } = this;
      await run?.view.prepare(run.st, host.signal);
      // Its first words take as long as a picture.
      run?.hud?.update(run.st, [], 0, run.view);
      veil?.remove();
      this.entered = true;
    } catch (error) {
      host.fail(error);
    }
  }

  private *build(land: TitanLand): Generator<void> {
    const { host, el, keep } = this;
    const { specs, diff, from } = this.outing;
    const layer = (name: string): HTMLElement => {
      const element = document.createElement('div');
      element.className = name;
      return element;
    };
    const [fx, hudLayer] = [layer('watch-fx'), layer('axf-hud')];
    // The veil stays over them until the land has had its first picture.
    el.prepend(fx, hudLayer);
    const seed = keep ? keep.run.seed : newSeed();
    const options: KeepOptions = keep ? passageOptions(keep.run) : {};
    const st = from ?? newRun({ seed, diff, party: specs, ...options });
    setLevel(levelOf(st));
    const { skin } = this;
    const view = yield* openView(st, { land, renderer: host.renderer, layer: fx, pal: host.pal(), skin });
    const rec = new TitanRecorder(seed, diff, specs, options);
    const run: Attempt = { st, view, rec, root: hudLayer, hud: null, acc: 0, ended: false, hornT: 0 };
    this.run = run;
    // The first picture comes at once, also behind the help.
    this.stillT = STILL_S;
    yield;
    run.hud = new TitanHud(hudLayer, st, {
      quit: () => {
        if (this.run === run && !run.ended) quitRun(st);
      },
      home: () => {
        this.save();
        host.leave();
      },
      sfx: (cue) => host.sfx(cue),
      modal: () => host.modalOpen(),
      ...(keep && { left: () => keep.left() - SEND_MS }),
      skin,
    });
    if (keep) return;
    // Whoever comes back looks around first.
    if (from) {
      run.hud.setPaused(true);
      return;
    }
    forgetRun();
    const cls = specs.map((spec) => spec.cls.slice(0, 3)).join('+');
    const pw = Math.round(specs.reduce((sum, { power }) => sum + power, 0));
    host.track('ax_start', { diff, cls, pw, mp: host.mp });
  }

  /** The run can go on from here, whatever becomes of the page. */
  private save(): void {
    const { run, keep, outing } = this;
    if (!run || run.ended) return;
    if (keep) keep.played(run.rec.rle());
    else keepRun({ run: run.st, picks: outing.picks });
  }

  // The frame

  frame(dt: number): void {
    if (this.waits > 0 && --this.waits === 0) void this.enter();
    const { run, events, host } = this;
    if (!run || !this.entered) return;
    const { st, hud, view } = run;
    events.length = 0;
    if (run.ended || !hud) {
      this.still(run, dt);
      return;
    }
    if (!hud.paused && st.done === 0 && host.modalOpen()) hud.setPaused(true);
    if (st.done === 0 && this.keep && this.keep.left() < SEND_MS) {
      quitRun(st);
      this.timeUp = st.done !== 0;
    }
    const paused = hud.paused;
    if (paused || document.hidden) run.acc = 0;
    else this.step(run, hud, dt);
    run.hornT = Math.max(0, run.hornT - dt);
    if (events.length > 0) this.sound(run);
    if (paused) this.still(run, dt);
    else view.frame(st, dt, Math.min(1, run.acc / STEP), events);
    hud.update(st, events, dt, view);
    if (st.done !== 0) this.end(run, hud);
  }

  private step(run: Attempt, hud: TitanHud, dt: number): void {
    const { st, view, rec } = run;
    this.stillT = 0;
    run.acc = Math.min(LONGEST_DEBT, run.acc + dt);
    for (let n = 0; n < STEPS_A_FRAME && run.acc >= STEP && st.done === 0; n++) {
      const input = normaliseInput(hud.input(st, view));
      rec.push(input);
      runStep(st, input);
      for (const event of st.ev) this.events.push(event);
      run.acc -= STEP;
    }
    // What a slow device still owes is forgiven.
    if (run.acc > STEP) run.acc = STEP;
  }

  private still({ st, view }: Attempt, dt: number): void {
    this.stillT += dt;
    if (this.stillT < STILL_S) return;
    view.frame(st, Math.min(0.1, this.stillT), 1, []);
    this.stillT = 0;
  }

  private sound(run: Attempt): void {
    const { cues, host, events, keep } = this;
    const { st } = run;
    cues.clear();
    run.hornT = eventCues(st, events, run.hornT, cues);
    for (const cue of cues) host.sfx(cue);
    if (keep) return;
    for (const event of events) {
      if (event.k === 'cp') this.save();
      if (event.k !== 'bossdead') continue;
      const b = currentLevel().arenas[event.arena]?.boss ?? '?';
      host.track('ax_boss', { b, t: Math.round(st.time), diff: st.diff, wipes: st.wipes });
    }
  }

  // Its end

  private end(run: Attempt, hud: TitanHud): void {
    const { host, el, keep } = this;
    const { st, rec } = run;
    run.ended = this.judged = true;
    run.hud = null;
    hud.dispose();
    run.root.remove();
    const hooks = { exit: () => host.leave(), sfx: (cue: CueName) => host.sfx(cue), skin: this.skin };
    if (keep) {
      showKeepResult(el, st, keep, rec.rle(), hooks, this.timeUp);
      return;
    }
    forgetRun();
    const bosses = st.stats.bossT.filter((at) => at >= 0).length;
    const { time, diff, wipes, cp } = st;
    const res = st.done === 1 ? 'win' : 'quit';
    host.track('ax_end', { res, t: Math.round(time), diff, wipes, bosses, cp, mp: host.mp });
    const change = (): void => {
      this.picksAnew = true;
      host.leave();
    };
    showRunResult(el, st, { ...hooks, change, again: (diff) => this.again(diff) });
  }

  /** The same four, as they are in their cities now. */
  private again(diff: number): void {
    const root = this.host.root();
    const { picks, specs, anew } = this.outing;
    rememberPicks(picks, diff);
    const fresh = picks.flatMap(({ city, id }) => heroSpec(root, city, id) ?? []);
    this.outing = { specs: fresh.length === specs.length ? fresh : specs, picks, diff, ...(anew && { anew }) };
    this.drop();
    this.announce();
  }

  private drop(): void {
    const { run } = this;
    this.run = null;
    if (!run) return;
    run.hud?.dispose();
    run.view.dispose();
  }

  close(): void {
    if (this.keep && this.run) this.played = this.run.rec.rle();
    this.drop();
  }

  left(): void {
    const { keep, judged, picksAnew, outing, played } = this;
    if (picksAnew) outing.anew?.();
    if (!keep) return;
    // An attempt that broke off is told to the server, or it would hold the lord until its time is up.
    const told = judged ? Promise.resolve() : keep.send(played);
    void told.catch(() => {}).then(() => keep.done());
  }
}

const passageOptions = ({ map, guards, kr, hpf }: RunSetup): KeepOptions => ({
  ...(map !== undefined && { map }),
  ...(guards && { guards }),
  ...(hpf && { hpf }),
  ...(kr && { kr }),
});
