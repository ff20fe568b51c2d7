/*
 * Wraps one view of the realm as a room: the constructor builds the view, start() hooks up input
 * and sets the camera, frame() passes time on, and close() gives back what the view was drawn
 * with.
 */
import './kupview.css';
import { fitPicture, giveBackPainted, plainPicture, type Room, sceneParts } from '../../art/drawing/room';
import { arrive, camStep, focusHome } from './camera';
import { readHidden } from './ceremonyact';
import { frame } from './frame';
import { listen } from './input';
import { SKY_COLOR } from './light';
import { makeView } from './stage';
import type { CubeRealmView, KupOptions } from './types';

/** The Cube Realm, which is watched in place of the city. */

declare global {
  /** The tour's view, for those who want to try something in it. */
  var __kupv: CubeRealmView | undefined;
}

class CubeRoom implements Room {
  private readonly view: CubeRealmView;
  readonly el: HTMLElement;

  constructor(private readonly cfg: KupOptions) {
    this.view = makeView(cfg);
    this.el = this.view.el;
  }

  start(): void {
    const { view, cfg } = this;
    if (cfg.demo) globalThis.__kupv = view;
    else view.cerHide = readHidden();
    listen(view, cfg.host.signal);
    focusHome(view);
    arrive(view);
    camStep(view, 0);
    plainPicture(view.R, SKY_COLOR, view.cast);
  }

  resize(): void {
    fitPicture(this.view);
  }

  frame(dt: number): void {
    // Here the bare name means the imported function, not this method, so nothing recurses.
    frame(this.view, dt);
  }

  close(): void {
    const { view } = this;
    // Another demo may have put its own view here since, so only this room's is cleared.
    if (globalThis.__kupv === view) globalThis.__kupv = undefined;
    const parts = sceneParts(view.scene);
    // Cached geometries and shared materials may hang on nothing in the scene just now, so they
    // are added by hand.
    for (const part of [view.unit, ...view.geoCache.values(), ...view.carryMat, ...view.focMats]) parts.add(part);
    for (const { base, head } of view.turKits.values()) for (const part of [...base, ...head]) parts.add(part);
    giveBackPainted(parts);
    view.isle.dispose();
    view.sun.shadow.dispose();
    view.geoCache.clear();
  }
}

export const openKupView = (cfg: KupOptions): Room => new CubeRoom(cfg);
