/*
 * Wraps a CubeRealmView as a room that the drawing code can start, resize, step and close. The
 * constructor makes the view; start then sets up input and camera, runs the first step in slices
 * and hands over the picture, and until that is done frame does nothing. Closing gives back what
 * was painted, including parts that are kept outside the scene.
 */
import './cube.css';
import { fitPicture, giveBackPainted, handOver, plainPicture, type Room, sceneParts } from '../../art/drawing/room';
import { inSlices } from '../../settings/slices';
import { arrive, focusHome, stepCamera } from './camera';
import { readHidden } from './ceremonyact';
import { firstStep, frame } from './frame';
import { type BuiltIsland, buildIsland } from './ground';
import { listen } from './input';
import { SKY_COLOR } from './light';
import type { CubeRealmOptions } from './types';
import { CubeRealmView } from './view';

/** The Cube Realm, which is watched in place of the city. */

declare global {
  /** The tour's view, for those who want to try something in it. */
  var __kupv: CubeRealmView | undefined;
}

class CubeRoom implements Room {
  private readonly view: CubeRealmView;
  readonly el: HTMLElement;
  /** The first picture can come. */
  private ready = false;

  constructor(private readonly cfg: CubeRealmOptions) {
    this.view = new CubeRealmView(cfg);
    this.el = this.view.el;
  }

  async start(): Promise<void> {
    const { view, cfg } = this;
    // The saved choice about the ceremony is read for neither a demo nor a visit.
    if (cfg.demo) globalThis.__kupv = view;
    else if (!cfg.visit) view.ceremony.hidden = readHidden();
    listen(view, cfg.host.signal);
    focusHome(view);
    arrive(view);
    // A step of no time, taken after focusHome and arrive have run and before the first picture.
    stepCamera(view, 0);
    plainPicture(view.R, SKY_COLOR, view.shadows);
    await inSlices(firstStep(view), cfg.host.signal);
    await handOver(view, cfg.host.signal);
    view.el.classList.remove('loading');
    // Set last, so a start that fails or is broken off leaves the room without frames.
    this.ready = true;
  }

  resize(): void {
    fitPicture(this.view);
  }

  frame(dt: number): void {
    // The bare name calls the imported function, not this method.
    if (this.ready) frame(this.view, dt);
  }

  close(): void {
    const { view } = this;
    // Another room may have put its own view here since, and that one must stay.
    if (globalThis.__kupv === view) globalThis.__kupv = undefined;
    const { look, favour, defence } = view;
    const parts = sceneParts(view.scene);
    // The scene is all that sceneParts is given, so the looks and turret parts held by the view
    // are added by hand.
    for (const part of [look.box, ...look.shapes.values(), ...look.loads, ...favour.looks]) parts.add(part);
    for (const { base, head } of defence.turrets.values()) for (const part of [...base, ...head]) parts.add(part);
    giveBackPainted(parts);
    view.island.dispose();
    view.light.sun.shadow.dispose();
  }
}

/** Makes what takes a while before the room opens, while the city goes on. */
export const loadIsland = (): Promise<BuiltIsland> => inSlices(buildIsland());

export const openKupView = (cfg: CubeRealmOptions): Room => new CubeRoom(cfg);
