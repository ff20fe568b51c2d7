import type { ColorSpace, ShadowMapType, ToneMapping, WebGLRenderer } from 'three';
import { Color } from 'three';
import { playCue, setRainLevel, updateAmbience } from '../audio/mixer';
import { t } from '../core/i18n';
import { leaveLair } from '../view/fights';
import { bumpPace, setQuiet } from '../view/pace/pacer';
import type { Shell } from './context';

/** Views that take the whole screen borrow the city's renderer, and must give it back as it was. */

export interface ViewHost {
  readonly renderer: WebGLRenderer;
  /** From the next frame on the view draws in place of the city. */
  enter(frame: (dt: number, now: number) => void): void;
  leave(): void;
  sfx: typeof playCue;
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
export function makeHost(shell: Shell): ViewHost {
  const { view, ui } = shell;
  let saved: RenderState | null = null;

  function enter(frame: (dt: number, now: number) => void): void {
    if (view.inLair) leaveLair(view, false);
    shell.closeOnlineWindows();
    ui.skyMap?.close();
    saved ??= readState(view);
    view.holdPost(true);
    view.inputLocked = true;
    document.body.classList.add('axon');
    setRainLevel(0);
    updateAmbience(0, 1, 0, { key: '', w: 0 });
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
    view.invalidate(1000);
    ui.redraw();
    bumpPace('evt', 3000);
  }

  shell.failView = () => {
    leave();
    document.getElementById('axw')?.remove();
    ui.toast(t('axc.fail'), 'err');
  };
  return { renderer: view.renderer, enter, leave, sfx: playCue };
}
