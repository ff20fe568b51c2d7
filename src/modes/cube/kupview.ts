import './kupview.css';
import { NoToneMapping } from 'three';
import { fitPicture, giveBackPainted, sceneParts } from '../../art/drawing/room';
import { ownFrames } from '../../settings/ownframes';
import { arrive, camStep, focusHome } from './camera';
import { readHidden } from './ceremonyact';
import { frame } from './frame';
import { listen } from './input';
import { SKY_COLOR } from './light';
import { makeView } from './stage';
import type { CubeRealmView, KupOptions } from './types';

/** The Cube Realm opens over the city, takes the screen, and gives everything back when it closes. */

declare global {
  /** The tour's view, for those who want to try something in it. */
  var __kupv: CubeRealmView | undefined;
}

let shown: KupWindow | null = null;

class KupWindow {
  private readonly view: CubeRealmView;
  private readonly off = new AbortController();

  constructor(private readonly cfg: KupOptions) {
    this.view = makeView(cfg);
  }

  start(): void {
    const { view, cfg } = this;
    const { host } = cfg;
    document.body.append(view.el);
    if (cfg.demo) globalThis.__kupv = view;
    else view.cerHide = readHidden();
    const { signal } = this.off;
    listen(view, () => this.close(), signal);
    addEventListener('resize', () => fitPicture(view, host), { signal });
    focusHome(view);
    arrive(view);
    camStep(view, 0);
    view.R.shadowMap.enabled = view.cast;
    if (host) {
      host.enter((dt) => this.frame(dt));
      view.R.setClearColor(SKY_COLOR, 1);
      view.R.toneMapping = NoToneMapping;
    } else {
      ownFrames(view, (dt) => this.frame(dt));
    }
    fitPicture(view, host);
  }

  /** A view that fails leaves nothing of itself behind; the host tells the player. */
  private frame(dt: number): void {
    try {
      frame(this.view, dt);
    } catch (error) {
      this.close();
      throw error;
    }
  }

  close(): void {
    const { view, cfg } = this;
    if (view.closed) return;
    view.closed = true;
    if (shown === this) shown = null;
    if (globalThis.__kupv === view) globalThis.__kupv = undefined;
    this.off.abort();
    try {
      cfg.host?.leave();
    } catch (error) {
      console.error('[kup]', error);
    }
    view.el.remove();
    release(view);
    cfg.onClose?.();
  }
}

// Giving back

function release(view: CubeRealmView): void {
  const parts = sceneParts(view.scene);
  for (const part of [view.unit, ...view.geoCache.values(), ...view.carryMat, ...view.focMats]) parts.add(part);
  for (const { base, head } of view.turKits.values()) for (const part of [...base, ...head]) parts.add(part);
  giveBackPainted(parts);
  view.isle.dispose();
  view.sun.shadow.dispose();
  view.geoCache.clear();
  if (view.cfg.host) return;
  view.R.dispose();
  view.R.forceContextLoss();
}

/** Only one is ever open. */
export function openKupView(cfg: KupOptions): void {
  shown?.close();
  const next = new KupWindow(cfg);
  shown = next;
  try {
    next.start();
  } catch (error) {
    next.close();
    throw error;
  }
}
