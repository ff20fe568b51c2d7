import { passageRun } from '../../src/game/vale/passage';
import { PARTY } from '../../src/game/vale/testparty';
import type { TitanState } from '../../src/game/vale/types';
import { openAx, openAxKeep } from '../../src/modes/vale/open';
import type { KeepAttempt } from '../../src/modes/vale/run';
import { TitanView } from '../../src/modes/vale/view/scene';
import { grownCity } from '../../tools/bench/growncity';
import { roomStage } from './rooms';

/** Runs in the page: the Vale on a stage of its own, whose frames come only when they are asked for. */

document.body.innerHTML = '<div id="ui"><div id="modal"><div class="box panel cxon"></div></div></div>';
const modal = document.querySelector('#modal') as HTMLElement;
const box = modal.firstElementChild as HTMLElement;
const city = grownCity(12, 1);
const news: string[] = [];
const rooms = roomStage(
  {
    root: () => city,
    openModal(html) {
      box.innerHTML = html;
      modal.classList.add('show');
      return box;
    },
    track: (event, fields) => news.push(`${event} ${JSON.stringify(fields)}`),
    pal: () => undefined,
  },
  modal,
);

let run: TitanState | null = null;
const draw = TitanView.prototype.frame;
TitanView.prototype.frame = function (state, ...rest): void {
  run = state;
  // What a step brings is tested; the picture costs a second in software.
  if (stage.drawn) draw.call(this, state, ...rest);
};

const stage = {
  ...rooms,
  drawn: true,
  city,
  news,
  /** So many frames of a run; first its land grows, which takes its time. */
  async frames(count: number): Promise<void> {
    while (rooms.playing && document.querySelector('.axf-wait')) {
      rooms.frames(1, 0);
      await new Promise((done) => setTimeout(done, 10));
    }
    rooms.frames(count);
  },
  open: () => openAx(rooms.stage.game, (make) => rooms.stage.show(make)),
  /** Below a keep; the lengths of the recordings come back as they are written down and sent. */
  delve(): { kept: number[]; sent: number[]; done: number } {
    const seen = { kept: [] as number[], sent: [] as number[], done: 0 };
    const attempt: KeepAttempt = {
      run: passageRun(7, PARTY),
      keep: 'Dawn Keep',
      left: () => 9e5,
      played: (recording) => void seen.kept.push(recording.length),
      send: async (recording) => {
        seen.sent.push(recording.length);
        return 'bad';
      },
      done: () => seen.done++,
    };
    rooms.stage.show((host) => openAxKeep(host, attempt));
    return seen;
  },
  get run(): TitanState {
    if (!run) throw new Error('Nothing was drawn yet.');
    return run;
  },
  get playing(): boolean {
    return rooms.playing;
  },
};

declare global {
  interface Window {
    vale: typeof stage;
  }
}
window.vale = stage;
