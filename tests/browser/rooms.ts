import type { Shell } from '../../src/app/context';
import { Stage } from '../../src/app/stage';
import { makeRenderer } from '../../src/art/drawing/renderer';
import type { GameHost } from '../../src/art/drawing/room';
import type { CueName } from '../../src/art/sound/cues';

/** Runs in the page: the game's own stage for rooms, without a city; frames come when the test asks for them. */
export function roomStage(game: Partial<GameHost> = {}, dialog?: HTMLElement) {
  document.body.insertAdjacentHTML('afterbegin', '<canvas id="game" style="position:fixed;inset:0"></canvas>');
  const renderer = makeRenderer(document.querySelector('#game') as HTMLCanvasElement);
  renderer.setPixelRatio(1);
  renderer.setSize(innerWidth, innerHeight);
  renderer.shadowMap.enabled = true;
  const { render } = renderer;
  const heard: CueName[] = [];
  const told: string[] = [];
  const nothing = (): void => {};
  const view = { renderer, heldDraw: (draw: () => void) => draw(), holdPost: nothing, invalidate: nothing };
  const ui = {
    modal: dialog,
    get modalOpen(): boolean {
      return dialog?.classList.contains('show') ?? false;
    },
    redraw: nothing,
    toast: (text: string) => told.push(text),
  };
  const stage = new Stage({ view, ui, root: {}, shownCity: {} } as unknown as Shell);
  Object.assign(stage.game, { sfx: (cue: CueName) => heard.push(cue), ...game });
  return {
    stage,
    renderer,
    heard,
    told,
    get playing(): boolean {
      return stage.room !== null;
    },
    /** Everything but the picture, which takes long in software. */
    blind(on: boolean): void {
      renderer.render = on ? () => {} : render;
    },
    /** What the graphics card holds. */
    held: (): number => renderer.info.memory.geometries + renderer.info.memory.textures,
    frames(n: number, dt = 1 / 30): void {
      for (let i = 0; i < n && stage.room; i++) stage.frame(dt);
    },
  };
}
