import type { ColorSpace, ShadowMapType, ToneMapping, WebGLRenderer } from 'three';
import { Color } from 'three';
import { ambienceIdle, setRainLevel, updateAmbience } from '../../art/sound/ambience';
import { playCue, setListener } from '../../art/sound/mixer';
import type { MusicMood } from '../../art/sound/mood';
import { setMusicMood } from '../../art/sound/music';
import { leaveLair } from '../../city/battles/fights';
import { heroPalette } from '../../core/formulas/cosmrules';
import { t } from '../../core/i18n';
import type { HeroPalette } from '../../core/tables/cosmetics';
import type { City } from '../../core/types/city';
import { bumpPace, setQuiet } from '../../settings/pacer';
import { closeModal, openModal } from '../../windows/dialogs/frame';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';

/** Views that take the whole screen borrow the city's renderer, and must give it back as it was. */

interface ViewHost {
  readonly renderer: WebGLRenderer;
  /** From the next frame on the view draws in place of the city. `within`: inside the open window, which stays. */
  enter(frame: (dt: number, now: number) => void, within?: boolean): void;
  leave(): void;
  sfx: typeof playCue;
}

/** What a place sounds like to whoever looks at it. */
interface Soundscape {
  /** Key of its ambience, or nothing. */
  readonly amb: string;
  /** Daylight, 0 to 1. */
  readonly day: number;
  readonly mood: MusicMood;
  readonly x: number;
  readonly z: number;
  readonly dist: number;
  readonly yaw: number;
}

/** All that a view may ask of the game around it; each view names the part that it needs. */
export interface CinematicHost extends ViewHost {
  root(): City;
  readonly mp: boolean;
  /** Shows a dialog over the view; gives its box. */
  openModal(html: string): HTMLElement;
  closeModal(): void;
  modalOpen(): boolean;
  /** Closes the dialog that lies over the view; false when there is none. */
  modal(): boolean;
  toast(text: string): void;
  track(event: string, fields?: Readonly<Record<string, unknown>>): void;
  /** The colours that the player has chosen for his heroes. */
  pal(): HeroPalette | undefined;
  /** Nothing moves: the view may be drawn slowly while nobody touches it. */
  quiet(on: boolean): void;
  readonly audio: { frame(dt: number, place: Soundscape): void };
}

const NIGHT = 0.2;

function hearPlace(dt: number, { amb, day, mood, x, z, dist, yaw }: Soundscape): void {
  setListener(x, z, dist, yaw);
  updateAmbience(dt, day, 0, { key: amb, w: amb ? 1 : 0 });
  setMusicMood(mood, day < NIGHT, true);
}

interface RenderState {
  readonly locked: boolean;
  readonly clear: Color;
  readonly alpha: number;
  readonly tone: ToneMapping;
  readonly exposure: number;
  readonly colors: ColorSpace;
  readonly shadows: boolean;
  readonly shadowType: ShadowMapType;
  readonly shadowAuto: boolean;
  readonly autoClear: boolean;
}

function readState({ renderer, inputLocked }: Shell['view']): RenderState {
  const { shadowMap } = renderer;
  return {
    locked: inputLocked,
    clear: renderer.getClearColor(new Color()),
    alpha: renderer.getClearAlpha(),
    tone: renderer.toneMapping,
    exposure: renderer.toneMappingExposure,
    colors: renderer.outputColorSpace as ColorSpace,
    shadows: shadowMap.enabled,
    shadowType: shadowMap.type,
    shadowAuto: shadowMap.autoUpdate,
    autoClear: renderer.autoClear,
  };
}

function restore(view: Shell['view'], state: RenderState): void {
  const { renderer } = view;
  view.inputLocked = state.locked;
  renderer.setRenderTarget(null);
  renderer.setClearColor(state.clear, state.alpha);
  renderer.toneMapping = state.tone;
  renderer.toneMappingExposure = state.exposure;
  renderer.outputColorSpace = state.colors;
  renderer.shadowMap.enabled = state.shadows;
  renderer.shadowMap.type = state.shadowType;
  renderer.shadowMap.autoUpdate = state.shadowAuto;
  renderer.autoClear = state.autoClear;
}

/** One for the whole visit; it also sets what the frame loop calls when a view fails. */
export function makeHost(shell: Shell): CinematicHost {
  const { view, ui } = shell;
  let saved: RenderState | null = null;

  function enter(frame: (dt: number, now: number) => void, within = false): void {
    if (view.inLair) leaveLair(view, false);
    if (!within) {
      // The dialog that led here would lie over the view.
      if (!saved && ui.modalOpen && !ui.modal.dataset.lock) closeModal(ui);
      closeWindows();
    }
    saved ??= readState(view);
    view.holdPost(true);
    view.inputLocked = true;
    document.body.classList.add('axon');
    setRainLevel(0);
    ambienceIdle();
    bumpPace('cine');
    shell.heldFrame = frame;
  }

  function leave(): void {
    // A view that failed on its way in has locked the city, but holds no frame yet.
    if (!saved) return;
    shell.heldFrame = null;
    setQuiet(false);
    document.body.classList.remove('axon');
    restore(view, saved);
    saved = null;
    view.holdPost(false);
    view.renderer.shadowMap.needsUpdate = true;
    view.invalidate(1000);
    ui.redraw();
    bumpPace('evt', 3000);
  }

  shell.failView = () => {
    leave();
    document.getElementById('axw')?.remove();
    ui.toast(t('axc.fail'), 'err');
  };
  const modal = (): boolean => {
    const open = ui.modalOpen;
    if (open) closeModal(ui);
    return open;
  };
  return {
    renderer: view.renderer,
    enter,
    leave,
    sfx: playCue,
    root: () => shell.root,
    mp: true,
    openModal(html) {
      openModal(ui, html);
      return ui.modalBox;
    },
    closeModal: () => closeModal(ui),
    modalOpen: () => ui.modalOpen,
    modal,
    toast: (text) => ui.toast(text),
    track: (event, fields) => ui.track(event, fields),
    pal: () => heroPalette(shell.shownCity.cosm).pal,
    quiet: setQuiet,
    audio: { frame: hearPlace },
  };
}
