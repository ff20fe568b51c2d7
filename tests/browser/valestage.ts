import { makeRenderer } from '../../src/art/drawing/renderer';
import type { CueName } from '../../src/art/sound/cues';
import { passageRun } from '../../src/game/vale/passage';
import { PARTY } from '../../src/game/vale/testparty';
import type { TitanState } from '../../src/game/vale/types';
import { openAx, openAxKeep } from '../../src/modes/vale/open';
import type { ValeHost } from '../../src/modes/vale/run';
import { TitanView } from '../../src/modes/vale/view/scene';
import { grownCity } from '../../tools/bench/growncity';

/** Runs in the page: the Vale on a stage of its own, whose frames come only when they are asked for. */

document.body.innerHTML =
  '<canvas id="game" style="position:fixed;inset:0"></canvas><div id="ui"><div id="modal"><div class="box panel cxon"></div></div></div>';
const modal = document.querySelector('#modal') as HTMLElement;
const box = modal.firstElementChild as HTMLElement;
const city = grownCity(12, 1);
const renderer = makeRenderer(document.querySelector('#game') as HTMLCanvasElement);
renderer.setPixelRatio(1);
renderer.setSize(innerWidth, innerHeight);

let frame: ((dt: number) => void) | null = null;
const heard: CueName[] = [];
const told: string[] = [];

const host: ValeHost = {
  renderer,
  mp: true,
  root: () => city,
  enter(next) {
    document.body.classList.add('axon');
    frame = next;
  },
  leave() {
    document.body.classList.remove('axon');
    frame = null;
  },
  openModal(html) {
    box.innerHTML = html;
    modal.classList.add('show');
    return box;
  },
  closeModal: () => modal.classList.remove('show'),
  modalOpen: () => modal.classList.contains('show'),
  toast: (text) => told.push(text),
  sfx: (cue) => heard.push(cue),
  track: (event, fields) => told.push(`${event} ${JSON.stringify(fields)}`),
  pal: () => undefined,
};

let run: TitanState | null = null;
const draw = TitanView.prototype.frame;
TitanView.prototype.frame = function (state, ...rest): void {
  run = state;
  // What a step brings is tested; the picture costs a second in software.
  if (stage.drawn) draw.call(this, state, ...rest);
};

const stage = {
  host,
  drawn: true,
  renderer,
  city,
  heard,
  told,
  open: () => openAx(host),
  /** Below a keep; the recordings that were handed in come back as they are sent. */
  delve(): { sent: number[]; done: number } {
    const seen = { sent: [] as number[], done: 0 };
    openAxKeep(host, {
      run: passageRun(7, PARTY),
      keep: 'Dawn Keep',
      send: async (recording) => {
        seen.sent.push(recording.length);
        return 'bad';
      },
      done: () => seen.done++,
    });
    return seen;
  },
  get run(): TitanState {
    if (!run) throw new Error('Nothing was drawn yet.');
    return run;
  },
  get playing(): boolean {
    return frame !== null;
  },
  /** Plays so many frames of a thirtieth of a second. */
  frames(count: number): void {
    for (let i = 0; i < count; i++) frame?.(1 / 30);
  },
};

declare global {
  interface Window {
    vale: typeof stage;
  }
}
window.vale = stage;
