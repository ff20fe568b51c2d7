import { PORTAL_PLOT } from '../../core/map/layout';
import { touch } from '../../settings/gfx';
import { introStore } from '../../windows/advice/intro';
import type { CoachMark } from '../../windows/uitypes';
import type { Shell } from '../context';
import { agendaNow } from '../hud/agenda';
import { hxOn, shows } from '../hud/hud';
import { revealed } from '../hud/reveal';
import { castleWaits, firstRaid, hidesGoal, hushed, watchesBoss, watchesRaid } from '../hud/scene';
import { track } from '../news/telemetry';
import { blockedProbe, ControlProbe, foundHereProbe, worldProbe } from './probes';
import { WorldTargets } from './targets';
import type { StepAnchor, StepView, TargetRect, TutorialContext, TutorialStep } from './types';

/** What the tutorial knows of the running game. */

/** Somebody who is to be touched waits; he is asked again before he walks on, so many times: his lord may be busy or out. */
const ASK_AGAIN_MS = 20_000;
const ASKED_MOST = 9;

/** From so far away he looks at the whole valley, and finds nobody whom the advisor speaks of. */
const FAR_OFF = 150;

/** City seconds after a raid in which he still knows what is meant; its bill hangs for a part of them. */
const FOUGHT_S = 120;

export class TutorialHost {
  private readonly blocked = blockedProbe();
  private readonly world = worldProbe();
  private readonly foundHere = foundHereProbe();
  private readonly controls = new ControlProbe();
  private readonly targets: WorldTargets;
  /** The hero who has been asked to wait, when, and how often anybody has been. */
  private waiting = { id: -1, at: 0, times: 0 };
  /** The control that the player is being led to. */
  private marked: CoachMark = '';
  /** One record for all frames. */
  private readonly now: TutorialContext;

  constructor(
    private readonly shell: Shell,
    /** The opening film is about to start. */
    private readonly filmSoon: () => boolean,
  ) {
    this.targets = new WorldTargets(shell.view, shell.root);
    shell.view.meant = (x, y) => this.targets.meant(x, y, performance.now());
    this.now = {
      s: shell.root,
      mp: true,
      touch,
      hx: false,
      sel: null,
      emptySel: false,
      calm: true,
      fought: false,
      left: '',
      taxes: false,
      nav: false,
      more: false,
      advice: false,
      adv: false,
      cam: { x: 0, z: 0, dist: 0, yaw: 0 },
      placing: false,
      placeCand: false,
      placed: false,
    };
  }

  /** The advisor has to wait: something else speaks, or the own city isn't on screen. */
  busy(): boolean {
    const { ui, view, root, shownCity, stage } = this.shell;
    if (ui.watching !== null || shownCity !== root || stage.room || view.inBattle || view.inputLocked) return true;
    // A list that the player has called up, or the castle's card, has the word; but the way to the map may lead through one.
    if ([ui.menu, ui.alerts, ui.hallCard].some(shows) || ui.modalOpen || this.filmSoon()) return true;
    if (shows(ui.more) && this.marked !== 'map') return true;
    // But for what is said of the first raid itself.
    if (hushed(ui) && (introStore.seen('raid') || !firstRaid(ui))) return true;
    const now = performance.now();
    return this.blocked.get(now) || (this.world.get(now) && !this.shell.placingProbe());
  }

  /** He has nothing to say from there, and nobody waits for him: only the lesson about that takes a lord so far away. */
  get farOff(): boolean {
    return this.shell.view.cam.dist > FAR_OFF && introStore.seen('zoom');
  }

  ctx(): TutorialContext {
    const { shell, now } = this;
    const { ui, view, root } = shell;
    const sel = view.selected;
    now.hx = hxOn();
    now.sel = sel;
    now.emptySel = sel?.kind === 'plot' && sel.id !== PORTAL_PLOT && !root.plots[sel.id]?.type;
    const bill = ui.tale.thief !== null || ui.turns.flag?.k.startsWith('raid') === true;
    const looksOn = !ui.leftOpen && !now.emptySel && !bill;
    now.calm = looksOn && !castleWaits(ui);
    now.watches = watchesBoss(ui);
    now.firstRaid = firstRaid(ui);
    now.atRaid = watchesRaid(ui);
    now.fought = looksOn && ui.tale.bill !== null && root.time - ui.tale.bill.at < FOUGHT_S;
    now.left = ui.leftOpen ? ui.tab : '';
    now.taxes = now.left === 'manage' && ui.windows.manage.mtab === 'main';
    now.nav = shows(ui.nav);
    now.more = shows(ui.more);
    now.advice = shows(ui.advice);
    now.adv = revealed(ui, 'adv', false);
    now.cam.x = view.cam.target.x;
    now.cam.z = view.cam.target.z;
    now.cam.dist = view.cam.dist;
    now.cam.yaw = view.cam.yaw;
    now.placing = shell.placingProbe();
    now.placeCand = now.placing && this.foundHere.get(performance.now());
    now.placed = shell.placed;
    if (ui.watching !== null || hidesGoal(ui)) delete now.doing;
    else now.doing = agendaNow(ui).steps[0]?.key ?? '';
    return now;
  }

  /**
   * He reads a panel, and this isn't about it: a bubble would call him away from the very button that he is looking for. Or he
   * watches a fight, and this doesn't lead him to something that he can do about it.
   */
  interrupts({ kind, about }: TutorialStep, { anchor }: StepView): boolean {
    const { ui } = this.shell;
    const helps = about === 'boss' && anchor.k !== 'none';
    if (kind !== 'now' && (firstRaid(ui) || (!helps && watchesBoss(ui)))) return true;
    const { side, selbar, leftOpen, root } = ui;
    // Before the last button of what the goal's card leads to, that one alone wears a ring.
    const reads = shows(side) || Boolean(root.dataset.step);
    // An open window lies over the panel.
    if (kind === 'now' || anchor.k === 'plot' || leftOpen || !reads) return false;
    if (anchor.k !== 'dom') return anchor.k !== 'none' || kind === 'core';
    const isThere = (selector: string): boolean =>
      [side, selbar].some((panel) => panel.matches(selector) || panel.querySelector(selector) !== null);
    return ![anchor.sel].flat().some(isThere);
  }

  rect(anchor: StepAnchor): TargetRect | null {
    if (anchor.k === 'none') return null;
    // A building that he moves would land on the plot to which he is led.
    if (anchor.k === 'plot' && this.shell.ui.moveFrom >= 0) return null;
    const now = performance.now();
    if (anchor.k !== 'hero') this.targets.letGo();
    if (anchor.k === 'dom') return this.controls.rect(anchor, now);
    const rect = this.targets.rect(anchor, now);
    if (anchor.k === 'hero' && anchor.id === undefined && rect && rect.state !== 'hid') this.letWait(now);
    // Whoever reads a window isn't called out into the city.
    return rect?.state === 'off' && this.shell.ui.leftOpen ? { ...rect, state: 'hid' } : rect;
  }

  private letWait(now: number): void {
    const id = this.targets.calledHero;
    const { id: asked, at, times } = this.waiting;
    if (id < 0 || times === ASKED_MOST || (id === asked && now - at < ASK_AGAIN_MS)) return;
    this.waiting = { id, at: now, times: times + 1 };
    this.shell.session.exec(0, 'meet', { hero: id });
  }

  /** A lesson begins: where it leads to a plot, the next press there is for that, and no building moves any more. */
  begin({ anchor }: StepView): void {
    const { ui } = this.shell;
    if (anchor.k === 'plot' && ui.moveFrom >= 0) ui.act('moveCancel');
  }

  /** He has read about the card of what he picked: it makes room for the next lesson. */
  putAway(anchor: StepAnchor): void {
    const { ui } = this.shell;
    if (anchor.k === 'dom' && ui.hasSel && [anchor.sel].flat().some((card) => ui.selbar.querySelector(card)))
      ui.select(null);
  }

  /** Shows the player where it is. The bar of what he had chosen before is about something else. */
  focus(anchor: StepAnchor): void {
    this.waiting.times = 0;
    if (anchor.k === 'dom') this.controls.scrollBack();
    else if (anchor.k === 'raid') this.shell.ui.onLookFight?.();
    else if (anchor.k !== 'none') {
      const { ui } = this.shell;
      const now = performance.now();
      const chosen = ui.view.selected;
      if (chosen && !(chosen.kind === 'plot' && chosen.id === this.targets.place(anchor, now)?.id)) ui.select(null);
      this.targets.focus(anchor, now);
    }
  }

  mark(name: CoachMark): void {
    this.marked = name;
    this.shell.ui.tutorMark(name);
  }

  track(id: string): void {
    track('coach', { s: id });
  }
}
