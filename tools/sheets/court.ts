import { PCFSoftShadowMap, WebGLRenderer } from 'three';
import { loadEffectModule } from '../../src/art/combat/settings';
import { newKk } from '../../src/game/court/siege/state';
import { REF } from '../../src/game/court/siege/testcourt';
import { promisedSetup } from '../../src/modes/court/designer/promise';
import { raiseCourt } from '../../src/modes/court/scene';
import { atOnce } from '../../src/settings/slices';

/** The Stone Court as it is promised to a lord who has none yet. */

const SIZE = { w: 1100, h: 800 } as const;
const FRAMES = 8;

export async function courtPicture(): Promise<HTMLCanvasElement> {
  await loadEffectModule();
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFSoftShadowMap;
  renderer.shadowMap.autoUpdate = false;
  renderer.setSize(SIZE.w, SIZE.h);
  document.body.append(renderer.domElement);
  const state = newKk(promisedSetup(REF));
  const eyes = { showTraps: true, palette: undefined, sexOf: () => false };
  const scene = atOnce(raiseCourt(renderer, document.createElement('div'), state, eyes));
  scene.eye.resize();
  scene.eye.scout(0.1);
  scene.showStrip(false);
  for (let i = 0; i < FRAMES; i++) scene.frame(state, 0.1, [], -1, false, () => false);
  return renderer.domElement;
}
