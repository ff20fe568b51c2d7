/*
 * Builds the page of a run and keeps it in step with the state. The constructor writes the markup
 * first, then makes the parts that share its signs: controls, banners, boss panel, markers and
 * coach. In a frame `input` reads what the player wants, and `update` hands the events on and
 * redraws from the run. Pause, help and bag are separate flags that together decide `paused`, and
 * `showOverlays` turns them into what is seen. `dispose` has to be called at the end, because some
 * listeners sit on the document and the window.
 */
import { heroPicture } from '../../../art/pictures/lord';
import { askPictures } from '../../../art/pictures/pictures';
import type { CueName } from '../../../art/sound/cues';
import { t } from '../../../core/i18n';
import type { AttackStyle } from '../../../core/tables/classes';
import { firstName } from '../../../core/tables/names';
import { SKILL_BY_ID } from '../../../core/tables/skills';
import { fmtClock } from '../../../core/timefmt';
import { POTIONS, ROLL } from '../../../game/vale/numbers';
import { heroAt } from '../../../game/vale/state';
import type { HeroUnit, RunEvent, TitanState, TitanStepInput } from '../../../game/vale/types';
import { isTouchDevice } from '../../../settings/gfx';
import { onPress } from '../../../windows/press';
import type { SkinOf } from '../worn';
import { Banners } from './banners';
import { BossPanel } from './bosspanel';
import { Coach } from './coach';
import { bagHtml, classIcon, hudHtml, type MenuAct } from './hudhtml';
import { type HudView, TitanInput } from './input';
import { Markers } from './markers';
import { Sign, Signs } from './sign';

/** The HUD of a run: the party, the controls and their cooldowns, the clock, and what lies over a run that is paused. */

interface HudHooks {
  /** The lord gives up. */
  quit(): void;
  /** He looks after his city, and the run waits for him. */
  home(): void;
  sfx(cue: CueName): void;
  modal(): boolean;
  /** Ms until a passage ends, paused or not. */
  left?(): number;
  readonly skin: SkinOf;
}

const ATTACKS: Readonly<Record<AttackStyle, string>> = {
  melee: '⚔️',
  ranged: '🏹',
  magic: '✨',
  bolt: '⚡',
  rocket: '🚀',
};

/** Pixels between a fight and the lower edge of the page. */
const AIR = 16;
const LOW_HEALTH = 0.3;
/**
 * Seconds. A run without a time limit uses the same number as its time left, which keeps it from
 * counting as late.
 */
const LATE = 60;

/** Minutes and two-digit seconds. */
function clock(seconds: number): string {
  // Time that has run out reads 0:00 instead of going negative; 125.9 seconds read 2:05.
  const whole = Math.floor(Math.max(0, seconds));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}

interface Portrait {
  /** Whose face it shows. */
  look: string;
  readonly box: Sign;
  readonly icon: Sign;
  readonly name: Sign;
  readonly level: Sign;
  readonly health: Sign;
  readonly revive: Sign;
  readonly dots: readonly Sign[];
}

/** A button that cools down: how much is left of how much. */
class Cooling {
  private readonly box: Sign;
  private readonly share: Sign;
  private readonly seconds: Sign;

  /** `exact`: seconds from which on down tenths are told. */
  constructor(
    el: HTMLElement,
    private readonly exact = 1,
  ) {
    const part = (name: string) => new Sign(el.querySelector(name) as HTMLElement);
    this.box = new Sign(el);
    this.share = part('.axh-cdo');
    this.seconds = part('.axh-cds');
  }

  /**
   * `busy` is separate from the time left, because a potion button is also blocked when no potion
   * remains. 2.3 seconds read 3 on a skill and 2.3 on the dodge button, whose `exact` is 99; below
   * one second a skill shows tenths too.
   */
  show(left: number, full: number, busy = left > 0): void {
    this.box.is('axh-cd', busy);
    this.share.share('--p', left > 0 ? left / full : 0);
    this.seconds.text(left <= 0 ? '' : left < this.exact ? left.toFixed(1) : String(Math.ceil(left)));
  }
}

export class TitanHud {
  readonly root = document.createElement('div');
  readonly controls: TitanInput;
  private readonly signs: Signs;
  private readonly banners: Banners;
  private readonly boss: BossPanel;
  private readonly markers: Markers;
  private readonly coach: Coach;
  private readonly party: readonly Portrait[];
  private readonly skills: readonly { el: HTMLElement; icon: Sign; cool: Cooling }[];
  private readonly dodge: Cooling;
  private readonly potion: Cooling;
  private readonly orders: readonly Sign[];
  /** Each skill's whole cooldown, and what was left of it in the last frame, by hero and slot. */
  private readonly full = new Array<number>(16).fill(1);
  /**
   * Four heroes with four skills each, found at 4 * slot + skill: the second skill of the third
   * hero is at 9.
   */
  private readonly left = new Array<number>(16).fill(0);
  /**
   * No slot has this number, so the first frame with a led hero writes his kit.
   */
  private shownSlot = -1;
  private halted = false;
  /**
   * The question whether to give up is part of the pause sheet and stops nothing by itself, so
   * `paused` leaves it out.
   */
  private asking = false;
  private helping = false;
  private bagging = false;
  /** The picture knows which part of it a fight has for itself. */
  private fitted = false;
  private readonly off = new AbortController();

  constructor(
    layer: HTMLElement,
    private run: TitanState,
    private readonly hooks: HudHooks,
  ) {
    const { root } = this;
    const touch = isTouchDevice();
    root.className = touch ? 'axh-w axh-touch' : 'axh-w';
    // Has to come before the signs and parts below, which look for their elements in this markup.
    root.innerHTML = hudHtml(touch, run.kr !== null);
    layer.append(root);
    this.signs = new Signs(root);
    const { signs } = this;
    // The order of the portraits on the page is the order of the heroes' slots.
    this.party = Array.from(root.querySelectorAll<HTMLElement>('.axh-por'), portraitOf);
    this.skills = [0, 1, 2, 3].map((slot) => {
      const { el } = signs.get(`[data-k="sk${slot}"]`);
      return { el, icon: new Sign(el.querySelector('.axh-ski') as HTMLElement), cool: new Cooling(el) };
    });
    // Whoever waits for his next roll counts in tenths.
    this.dodge = new Cooling(signs.get('.axh-dodge').el, 99);
    this.potion = new Cooling(signs.get('.axh-pot').el);
    this.orders = signs.all('[data-k^="cmd"]');
    // These callbacks reach for things that are made further down, such as the coach, so they may
    // run only after the constructor has finished.
    this.controls = new TitanInput(root, {
      joy: signs.get('.axh-joy').el,
      knob: signs.get('.axh-knob').el,
      menu: () => this.paused,
      onPause: () => this.back(),
      onBag: () => this.onBag(),
      onFallen: () => this.coach.revive(),
      sfx: hooks.sfx,
      modal: hooks.modal,
    });
    this.banners = new Banners(signs);
    this.boss = new BossPanel(signs);
    // Takes the controls and the banners, so both must exist by now.
    this.markers = new Markers(signs, this.controls, this.banners);
    this.coach = new Coach(signs, touch);
    const { signal } = this.off;
    onPress(root, 'a', (action) => this.press(action), { signal });
    document.addEventListener('visibilitychange', () => document.hidden && this.halt(), { signal });
    // After a change of size the old measures are worthless. The next frame in which a bar hangs
    // measures again.
    const refit = (): void => {
      this.fitted = false;
      // The sign that asks him to turn his phone lies over the whole fight.
      const sign = document.getElementById('rotate');
      if (sign && getComputedStyle(sign).display !== 'none') this.halt();
    };
    addEventListener('resize', refit, { signal });
    this.showOverlays();
  }

  input(run: TitanState, view: HudView): TitanStepInput {
    // Kept here as well as in `update`, because presses come between frames and ask this run
    // whether it is done.
    this.run = run;
    return this.controls.read(run, view);
  }

  // What lies over the run

  get paused(): boolean {
    return this.halted || this.helping || this.bagging;
  }

  setPaused(on: boolean): void {
    // An open question lets the call through even if the pause itself doesn't change: pausing a
    // paused run again closes the question.
    if (on === this.halted && !this.asking) return;
    this.halted = on;
    this.asking = false;
    if (on) this.controls.release();
    this.showOverlays();
  }

  private setBag(on: boolean): void {
    if (on === this.bagging) return;
    this.bagging = on;
    if (on) {
      this.controls.release();
      // Filled before it is shown, so the bag opens with what the party owns now.
      this.fillBag();
    }
    this.showOverlays();
  }

  /**
   * Rebuilds the whole list from the run. `update` calls it again when something is picked up
   * while the bag is open.
   */
  private fillBag(): void {
    this.signs.get('.axh-bagp .axh-panel').el.innerHTML = bagHtml(this.run);
  }

  private setHelp(on: boolean): void {
    this.helping = on;
    this.showOverlays();
  }

  private ask(on: boolean): void {
    this.asking = on;
    this.showOverlays();
  }

  /**
   * Help hides the bag, and both hide the pause sheet, but the flags below stay set. Whoever opens
   * help from the pause finds the pause again when he closes it.
   */
  private showOverlays(): void {
    const { signs, halted, helping, bagging, asking } = this;
    signs.get('.axh-pausem').is('axh-on', halted && !helping && !bagging);
    signs.get('.axh-pausem').is('axh-asks', asking);
    signs.get('.axh-hintp').is('axh-on', helping);
    signs.get('.axh-bagp').is('axh-on', bagging && !helping);
  }

  /** Closes what lies on top; with nothing there it pauses. */
  back(): void {
    // The order follows what covers what. With the question open, the first call closes it and the
    // second one resumes the run. When the run is done a pause can still be lifted, but no new one
    // begins.
    if (this.helping) this.setHelp(false);
    else if (this.bagging) this.setBag(false);
    else if (this.asking) this.ask(false);
    else if (this.halted || this.run.done === 0) this.setPaused(!this.halted);
  }

  private onBag(): void {
    // The same control closes the bag. It doesn't open over a pause or help, nor after the end of
    // the run.
    if (this.bagging) this.setBag(false);
    else if (!this.paused && this.run.done === 0) this.setBag(true);
  }

  /** He can't see the fight. */
  private halt(): void {
    // Help already stops the run. An open bag does too, but here the pause is added beneath it, so
    // closing the bag doesn't throw him back into the fight.
    if (this.run.done === 0 && !this.helping) this.setPaused(true);
  }

  /**
   * The type demands an entry for each `MenuAct`, so a new action doesn't compile until it is
   * handled here.
   */
  private readonly presses: Readonly<Record<MenuAct, () => void>> = {
    resume: () => this.setPaused(false),
    help: () => this.setHelp(true),
    home: () => this.hooks.home(),
    quit: () => this.ask(true),
    quitno: () => this.ask(false),
    quitok: () => {
      // Lifts the pause and closes the question before the hook ends the run.
      this.setPaused(false);
      this.hooks.quit();
    },
    hintok: () => this.setHelp(false),
    bagclose: () => this.setBag(false),
  };

  private press(action: string): void {
    this.hooks.sfx('click');
    // Actions without an entry make their click and do nothing else.
    this.presses[action as MenuAct]?.();
  }

  // Each frame

  update(run: TitanState, events: readonly RunEvent[], dt: number, view: HudView): void {
    this.run = run;
    this.controls.see(run, view);
    // Told before the parts update, so a banner or a flash that starts here is drawn in the same
    // frame.
    for (const event of events) {
      this.banners.tell(run, event);
      this.boss.tell(event);
      if (event.k === 'pickup' && this.bagging) this.fillBag();
    }
    this.showParty(run);
    this.boss.update(run, dt);
    // Measured after the boss panel has switched its bar on, and once until the size changes.
    if (this.boss.hangs && !this.fitted) this.fit(view);
    this.showActions(run);
    this.markers.update(run, dt, view);
    this.showTime(run);
    // Gives false while the run goes on and undefined without the hook. Asking for a number keeps
    // both out and still lets 0 through.
    const left = this.paused && this.hooks.left?.();
    if (typeof left === 'number')
      this.signs.get('.axh-left').text(t('keep.ui.delving', { left: fmtClock(left / 1000) }));
    this.banners.update(run, dt);
    this.coach.update(run, dt);
  }

  /** Between the titan's bar, the party and the right thumb; on an upright screen those two lie above and below. */
  private fit(view: HudView): void {
    this.fitted = true;
    const place = (part: string): DOMRect => this.signs.get(part).el.getBoundingClientRect();
    const [party, boss, thumb] = [place('.axh-party'), place('.axh-boss'), place('.axh-dodge')];
    // On a wide screen with the party ending at 180, the bar at 90, the dodge button starting at
    // 700 and a height of 400, the fight gets 180 to 700 across and 90 to 384 down.
    view.leaveRoom(
      innerHeight > innerWidth
        ? { left: 0, top: Math.max(party.bottom, boss.bottom), right: innerWidth, bottom: thumb.top }
        : { left: party.right, top: boss.bottom, right: thumb.left, bottom: innerHeight - AIR },
    );
  }

  private showParty(run: TitanState): void {
    this.party.forEach((portrait, slot) => {
      const unit = heroAt(run, slot);
      if (!unit) return;
      const { hero, hp, maxHp, look } = unit;
      const share = maxHp > 0 ? hp / maxHp : 0;
      // A face is markup with pictures to be fetched, so it is made anew when the look changes and
      // not in each frame.
      if (portrait.look !== look) showFace(portrait, unit, this.hooks.skin(unit.hero.spec));
      portrait.name.text(firstName(hero.spec.name));
      portrait.level.text(t('axh.lv', { n: hero.spec.level }));
      portrait.box.hint(hero.spec.name);
      portrait.health.fill(share);
      portrait.box.is('axh-me', slot === run.ctl);
      portrait.box.is('axh-down', hero.down);
      // Somebody who is down has no health either, but shows as fallen and not as low too.
      portrait.box.is('axh-low', !hero.down && share < LOW_HEALTH);
      if (hero.down) portrait.revive.share('--r', hero.rev);
      for (let i = 0; i < 4; i++) portrait.dots[i]?.is('axh-rd', (hero.skT[i] ?? 0) <= 0);
    });
  }

  private showActions(run: TitanState): void {
    // Noted for the whole party and before the return below, not just for the hero who is led.
    // Otherwise a switch to another hero would show his cooldowns against a wrong length.
    for (let slot = 0; slot < 4; slot++) this.noteCooldowns(heroAt(run, slot), slot);
    const led = heroAt(run, run.ctl);
    if (!led) return;
    const { hero } = led;
    if (this.shownSlot !== run.ctl) this.showKit(led, run.ctl);
    this.signs.get('.axh-act').is('axh-off', hero.down || !led.alive);
    this.skills.forEach(({ cool }, i) => {
      const at = 4 * run.ctl + i;
      cool.show(this.left[at] ?? 0, this.full[at] ?? 1);
    });
    this.dodge.show(hero.dodgeCd, ROLL.cd);
    // With no potions left the button is blocked without any seconds on it.
    this.potion.show(run.potCd, POTIONS.cd, run.pots === 0 || run.potCd > 0);
    this.signs.get('.axh-pot').is('axh-emp', run.pots === 0);
    this.signs.get('.axh-potn').text(String(run.pots));
    // The place of a button on the page is the number of its order, so they must stand in the
    // order of `run.cmd`.
    this.orders.forEach((order, n) => {
      order.is('axh-on', run.cmd === n);
    });
  }

  /** A cooldown is as long as it stood right after the cast. */
  private noteCooldowns(unit: HeroUnit | undefined, slot: number): void {
    for (let i = 0; i < 4; i++) {
      const at = 4 * slot + i;
      const now = unit?.hero.skT[i] ?? 0;
      // A rise since the last frame means a new cast, and 0.05 keeps tiny jitter from counting as
      // one. From 0 to 8 the whole is 8, and with 4 left the button is half covered. If the next
      // cast stands at 6, the whole becomes 6, though 8 was longer.
      if (now > (this.left[at] ?? 0) + 0.05 || now > (this.full[at] ?? 1)) this.full[at] = Math.max(now, 0.1);
      // Must come after the comparison, which needs the value of the frame before.
      this.left[at] = now;
    }
  }

  private showKit({ hero }: HeroUnit, slot: number): void {
    this.shownSlot = slot;
    this.signs.get('.axh-atk').el.dataset.kind = hero.spec.attack;
    this.signs.get('.axh-atk span').text(ATTACKS[hero.spec.attack] ?? ATTACKS.melee);
    this.skills.forEach(({ el, icon }, i) => {
      const id = hero.spec.kit[i] ?? '';
      // `Object.hasOwn` keeps an id from matching something that objects inherit. An unknown skill
      // gets a general icon and its id as name.
      const skill = Object.hasOwn(SKILL_BY_ID, id) ? SKILL_BY_ID[id] : undefined;
      icon.text(skill?.icon ?? '✨');
      el.title = `${skill?.name ?? id} [${i + 1}]`;
    });
  }

  private showTime(run: TitanState): void {
    const time = this.signs.get('.axh-time');
    // In a keep the time runs backwards from its limit. Exactly 60 seconds left is not late yet.
    const left = run.kr ? run.kr.t - run.time : LATE;
    time.is('axh-late', left < LATE);
    const wipes = run.wipes > 0 ? `  ☠ ${run.wipes}` : '';
    time.text(run.kr ? `⏳ ${clock(left)}` : `⏱ ${clock(run.time)}${wipes}`);
  }

  dispose(): void {
    // Takes the listeners off the document and the window, which removing the root would leave in
    // place.
    this.off.abort();
    this.controls.dispose();
    this.root.remove();
  }
}

function showFace(portrait: Portrait, { hero, look }: HeroUnit, skin: string | undefined): void {
  const { el } = portrait.icon;
  // Remembered here, so the next frame finds the look unchanged and leaves the face alone.
  portrait.look = look;
  el.innerHTML = heroPicture(classIcon(look), look, hero.spec.name, skin);
  // Comes after the markup, since it is given the element that holds the new picture.
  askPictures(el);
}

function portraitOf(el: HTMLElement): Portrait {
  // The cast trusts the markup to hold each of these parts; a class renamed there has to be
  // renamed here.
  const part = (name: string) => new Sign(el.querySelector(name) as HTMLElement);
  return {
    look: '',
    box: new Sign(el),
    icon: part('.axh-ico'),
    name: part('.axh-pn b'),
    level: part('.axh-pn small'),
    health: part('.axh-hp i'),
    revive: part('.axh-rev'),
    dots: Array.from(el.querySelectorAll<HTMLElement>('.axh-dots i'), (dot) => new Sign(dot)),
  };
}
