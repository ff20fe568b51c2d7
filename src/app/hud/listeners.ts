import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { flagPressed } from '../../game/news/turns';
import { onAutoSaver, onQualityChange, onUltraDropped } from '../../settings/gfx';
import { dismissModal } from '../../windows/dialogs/frame';
import { noteClick, notePress, noteScroll, onPress, refusal, spendPress, wasForButton } from '../../windows/press';
import { dialogPlace, type Place, placeIn } from '../../windows/stepback';
import type { GameUi } from '../gameui';
import { renderMenu, toggleMenu } from '../menu/menu';
import { buttonNamed } from '../router';
import { stayOpen } from './dangerline';
import { tickHallCard } from './hallcard';
import { shows } from './hud';
import { followCalls } from './ordered';
import { pressWithOtherHand } from './otherhand';
import { giveWay, noteAnswer } from './speak';
import { tipsByTouch } from './touchtip';
import { renderPanels } from './update';

/** What the page hears: presses, keys and scrolls on their way to the buttons, and answers to orders on theirs to the lord. */

const early: AddEventListenerOptions = { capture: true, passive: true };
const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'number';
const isCanvas = (target: EventTarget | null): boolean => target instanceof Element && target.id === 'game';

function dropStrayClick(event: MouseEvent): void {
  if (noteClick(event)) return;
  event.stopImmediatePropagation();
  event.preventDefault();
}

function pressButtons(ui: GameUi): void {
  const act = (name: string, value: string, button: HTMLElement): void => {
    noteAnswer(ui, button);
    if (button.closest('.danger.open')) stayOpen(ui.dangers);
    else if (button.closest('#bnr .banner:not(.danger)') && buttonNamed(ui, name)?.stays) flagPressed(ui.turns);
    ui.act(name, value, button);
    // The next press may come within the same picture: what it is on must be what this one has left there.
    ui.pressed = false;
    renderPanels(ui);
    // The panel that he has called up takes the place of the castle's card at once, however long the next picture takes.
    if (ui.castleCard.hallCardLeft > 0) tickHallCard(ui, 0);
  };
  onPress(ui.pxEl, 'act', act);
  const press = onPress(ui.root, 'act', act);
  // Of a grey button the browser tells no click. The order that it stands for says why it's refused; too early a press, its tip.
  tipsByTouch((grey) => buttonNamed(ui, grey.dataset['act'] ?? '')?.tells === true && press(grey));
  refusal.tell = (why) => ui.toast(why);
}

/** A press beside a window closes it. */
function closeFromBackdrop(ui: GameUi): void {
  const backdrop = (element: HTMLElement, close: () => void): void =>
    element.addEventListener('pointerdown', (event) => {
      if (event.target !== element) return;
      if (element === ui.modal && element.dataset.lock) return;
      close();
      spendPress();
    });
  backdrop(ui.modal, () => dismissModal(ui));
  backdrop(ui.left, () => ui.leaveLeft());
  backdrop(ui.menu, () => toggleMenu(ui, false));
}

/** Drop-downs close by a press anywhere but on themselves and on their button. */
function closeDropDowns(ui: GameUi, target: EventTarget | null): void {
  const inside = (selector: string): boolean => target instanceof Element && target.closest(selector) !== null;
  for (const [element, action] of [
    [ui.advice, 'advice'],
    [ui.alerts, 'alerts'],
    [ui.menu, 'menu'],
    [ui.more, 'hxMore'],
    [ui.nav, 'navMenu'],
  ] as const) {
    if (!shows(element) || inside(`#${element.id}, [data-act="${action}"]`)) continue;
    element.classList.remove('show');
    ui.dirty = true;
  }
}

function followMenuDrag(ui: GameUi): void {
  const { settings } = ui;
  const settled = (): void => {
    if (!settings.menuDrag) return;
    settings.menuDrag = false;
    if (settings.menuStale && shows(ui.menu)) renderMenu(ui);
    settings.menuStale = false;
  };
  addEventListener('pointerup', settled);
  addEventListener('pointercancel', settled);
  onQualityChange(() => {
    if (!shows(ui.menu)) return;
    if (settings.menuDrag) settings.menuStale = true;
    else renderMenu(ui);
  });
}

/** What he comes back to who opens something from there. */
function nameParts(ui: GameUi): void {
  placeIn(ui.modal, () => dialogPlace(ui));
  placeIn(ui.left, () => ui.leftPlace);
  const menu: Place = {
    name: 'menu',
    get isOpen() {
      return shows(ui.menu);
    },
    open: () => toggleMenu(ui, true),
  };
  placeIn(ui.menu, () => menu);
}

export function listenToPlayer(ui: GameUi): void {
  nameParts(ui);
  followCalls(ui);
  ui.root.addEventListener('pointerdown', (event) => {
    ui.downTarget = event.target instanceof Element ? event.target : null;
    ui.pressed = true;
  });
  addEventListener(
    'pointerdown',
    (event) => {
      const taken = giveWay(ui) && !wasForButton(event);
      notePress(event);
      if (!taken) {
        event.stopImmediatePropagation();
        spendPress();
      }
      closeDropDowns(ui, event.target);
    },
    early,
  );
  addEventListener('click', dropStrayClick, { capture: true });
  // A press that becomes a scroll ends with a cancel.
  for (const end of ['pointerup', 'pointercancel'] as const) {
    addEventListener(end, () => {
      ui.pressed = false;
      // Click handlers of the same press still need to see where it began.
      setTimeout(() => {
        ui.downTarget = null;
        ui.dirty = true;
      });
    });
  }
  for (const kind of ['wheel', 'touchmove', 'scroll'] as const) {
    addEventListener(kind, (event) => isCanvas(event.target) || noteScroll(event), early);
  }
  // Some browsers would turn the number in which he has typed last.
  addEventListener('wheel', ({ target }) => isNumberField(target) && target.blur(), early);
  for (const kind of ['pointerdown', 'pointerup', 'keydown', 'input'] as const) {
    addEventListener(
      kind,
      (event) => {
        if (event instanceof KeyboardEvent && event.repeat) return;
        ui.dirty = true;
        ui.calm.playedAt = performance.now();
      },
      early,
    );
  }
  addEventListener('resize', () => {
    ui.covering.fitKey = '';
  });
  pressButtons(ui);
  closeFromBackdrop(ui);
  followMenuDrag(ui);
  pressWithOtherHand();
  onAutoSaver((source) => ui.toast(t(source === 'powerSave' ? 'ui.toast.powerSave' : 'ui.toast.batteryLow'), 'ok'));
  onUltraDropped(() => {
    const go = { label: said('ui.toast.slowGo'), act: 'adapt', v: 'on' };
    ui.tell({ k: 'slow', rank: 'word', text: said('ui.toast.slow'), go });
  });
}
