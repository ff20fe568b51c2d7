import { nameArgs, orderManner, type PlayerOrderName } from '../game/orders/commands';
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
  /**
   * It costs, destroys, gives away or sends out something, or has the next press do so, or is for good: only a press that was meant
   * for it counts.
   */
  readonly costs?: boolean;
  /** He wants many of it in a row: quick presses count, too. */
  readonly many?: boolean;
  /** It gives an order, which says itself why not: so it answers while it's grey, too. */
  readonly tells?: true;
}

/** What a window's buttons do, by the name that they carry in `data-act`. */
export type Actions = Readonly<Record<string, Action | Button>>;

export const costly = <Run>(run: Run): Button<Run> => ({ run, costs: true });
/**
 * It has the server do something all the same. Whatever does is costly otherwise: this can be taken back or chosen anew, or another
 * button asks first.
 */
export const free = <Run>(run: Run): Button<Run> => ({ run, costs: false });
/** What gives such an order: whether that costs something stands in the order's own row. */
export const ordering = <Run>(name: PlayerOrderName, run: Run): Button<Run> => ({
  run,
  tells: true,
  ...orderManner(name),
});

export const buttonOf = <Run extends (...args: never[]) => void>(action: Run | Button<Run>): Button<Run> =>
  typeof action === 'function' ? { run: action } : action;

/** The names of those that cost something. */
export const costlyOf = <Run extends (...args: never[]) => void>(
  table: Readonly<Record<string, Run | Button<Run>>>,
): ReadonlySet<string> =>
  new Set(Object.entries(table).flatMap(([name, action]) => (buttonOf(action).costs ? name : [])));

const NUMBER = /^-?\d+(\.\d+)?$/;

/** The parts of a value, whole numbers as numbers: `12:forge` is 12 and "forge". */
export const partsOf = (value: string): (string | number)[] =>
  value === '' ? [] : value.split(':').map((part) => (NUMBER.test(part) ? Number(part) : part));

/** Gives the city an order, whose arguments are the parts of a button's value; answers whether it was carried out. */
export const orderOf = (ui: Ui, name: PlayerOrderName, value: string): boolean =>
  ui.order(name, ...nameArgs(name, partsOf(value)));

/** Buttons that run a command of the same name with their value's parts, and show a refusal. */
export const commands = (ui: Ui, ...names: readonly PlayerOrderName[]): Actions =>
  Object.fromEntries(names.map((name) => [name, ordering(name, (value) => void orderOf(ui, name, value))]));

/** Picks what isn't picked, and lets go of what is. */
export function flip<V>(list: V[], value: V): void {
  const at = list.indexOf(value);
  if (at < 0) list.push(value);
  else list.splice(at, 1);
}
