import { nameArgs, type PlayerOrderName } from '../game/orders/commands';
import { type Button, partsOf } from '../windows/action';
import type { GameUi } from './gameui';

/** What a button of the frame does: the interface, the button's value, and the button itself. */
export type FrameAction = (ui: GameUi, value: string, element: Element) => void;

/** Buttons that belong to no window, by the name that they carry. */
export type ActionTable = Readonly<Record<string, FrameAction | Button<FrameAction>>>;

/** A button that runs a command of the same kind with its value's parts, and shows a refusal. */
export const command =
  (name: PlayerOrderName): FrameAction =>
  (ui, value) => {
    ui.order(name, ...nameArgs(name, partsOf(value)));
  };
