import { nameArgs, type PlayerOrderName } from '../rules/commands';
import type { GameUi } from './gameui';

/** What a button does: the interface, the button's value, and the button itself. */
export type Action = (ui: GameUi, value: string, element: Element) => void;

/** The actions of one area of the interface, by the name that its buttons carry. */
export type ActionTable = Readonly<Record<string, Action>>;

const NUMBER = /^-?\d+(\.\d+)?$/;

/** The parts of a value, whole numbers as numbers: `12:forge` is 12 and "forge". */
export const partsOf = (value: string): (string | number)[] =>
  value === '' ? [] : value.split(':').map((part) => (NUMBER.test(part) ? Number(part) : part));

/** A button that runs a command of the same kind with its value's parts, and shows a refusal. */
export const command =
  (name: PlayerOrderName): Action =>
  (ui, value) => {
    ui.order(name, ...nameArgs(name, partsOf(value)));
  };

/** A button that changes what an open dialog shows. */
export const redraw = (ui: GameUi): void => {
  ui.pxModal?.re();
  ui.dirty = true;
};

/** Picks what isn't picked, and lets go of what is. */
export function flip<V>(list: V[], value: V): void {
  const at = list.indexOf(value);
  if (at < 0) list.push(value);
  else list.splice(at, 1);
}
