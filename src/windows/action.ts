import { nameArgs, type PlayerOrderName } from '../game/orders/commands';
import { mayPay } from './press';
import type { Ui } from './ui';

/** What a button does: its value (`data-v`), and the button itself. */
export type Action = (value: string, element: Element) => void;

/** A button that does more than its own thing: what becomes of what else is open. */
export interface Button<Run = Action> {
  readonly run: Run;
  /** It opens a dialog or moves the camera: it waits while a room has the screen. */
  readonly waits?: true;
  /** It leads out of the management window and the drop-downs. */
  readonly leaves?: true;
  /** The list in which it stands stays open: that of notes, or of places. */
  readonly stays?: true;
  /** It gives an order, which says itself why not: so it answers while it's grey, too. */
  readonly tells?: true;
}

/** What a window's buttons do, by the name that they carry in `data-act`. */
export type Actions = Readonly<Record<string, Action | Button>>;

/**
 * Orders and calls ask by themselves whether their press was meant. This is for what costs, sends out or is for good without one, and
 * for what closes something before it gives one.
 */
export const costly =
  <Args extends readonly unknown[]>(run: (...args: Args) => unknown) =>
  (...args: Args): unknown =>
    mayPay() && run(...args);
/** What gives the city an order. */
export const ordering = <Run>(run: Run): Button<Run> => ({ run, tells: true });

export const buttonOf = <Run extends (...args: never[]) => void>(action: Run | Button<Run>): Button<Run> =>
  typeof action === 'function' ? { run: action } : action;

const NUMBER = /^-?\d+(\.\d+)?$/;

/** The parts of a value, whole numbers as numbers: `12:forge` is 12 and "forge". */
export const partsOf = (value: string): (string | number)[] =>
  value === '' ? [] : value.split(':').map((part) => (NUMBER.test(part) ? Number(part) : part));

/** Gives the city an order, whose arguments are the parts of a button's value; answers whether it was carried out. */
export const orderOf = (ui: Ui, name: PlayerOrderName, value: string): boolean =>
  ui.order(name, ...nameArgs(name, partsOf(value)));

/** Buttons that give the city the order of their name, whose arguments are the parts of their value, and show a refusal. */
export const commands = (ui: Ui, ...names: readonly PlayerOrderName[]): Actions =>
  Object.fromEntries(names.map((name) => [name, ordering((value) => void orderOf(ui, name, value))]));

/** Picks what isn't picked, and lets go of what is. */
export function flip<V>(list: V[], value: V): void {
  const at = list.indexOf(value);
  if (at < 0) list.push(value);
  else list.splice(at, 1);
}
