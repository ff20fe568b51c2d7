import type { City } from '../core/types/city';
import type { PlayerOrderName } from '../game/orders/commands';
import { bountyStep } from '../game/town/build';
import { type Button, ordering, orderOf } from '../windows/action';
import { closeModal, openModal } from '../windows/dialogs/frame';
import { givingHtml } from '../windows/dialogs/giving';
import type { GameUi } from './gameui';
import { agendaNow, stepAt } from './hud/agenda';

/** What a button of the frame does: the interface, the button's value, and the button itself. */
export type FrameAction = (ui: GameUi, value: string, element: Element) => void;

/** Buttons that belong to no window, by the name that they carry. */
export type ActionTable = Readonly<Record<string, FrameAction | Button<FrameAction>>>;

/** A button that gives the city this order, whose arguments are the parts of its value, and shows a refusal. */
export const command = (name: PlayerOrderName): Button<FrameAction> =>
  ordering((ui, value) => void orderOf(ui, name, value));

/** Whoever gives away more of the treasury than this is asked first. */
const MUCH = 1 / 3;

/** The same for gold that never comes back; `price` says how much it is. */
export const giving = (name: PlayerOrderName, price: (city: City, value: string) => number): Button<FrameAction> =>
  ordering((ui, value, element) => {
    const { s } = ui;
    const gold = price(s, value);
    const sure = element instanceof HTMLElement && element.dataset.sure !== undefined;
    // The golden button that leads here has named the sum, or the advisor.
    const lesson = ui.coachOn === 'bounty' && gold === bountyStep(s, 0);
    const advised = lesson || stepAt(ui, agendaNow(ui).steps)?.cost === gold;
    if (!sure && !advised && gold <= s.treasury && gold > MUCH * s.treasury) {
      openModal(ui, givingHtml(gold, s.treasury, element.getAttribute('data-act') ?? '', value));
      return;
    }
    if (sure) closeModal(ui);
    orderOf(ui, name, value);
  });
