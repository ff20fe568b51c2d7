import type { Accounts } from './accounts/accounts';
import { complain } from './faults';
import { dismiss, isOpen, type Link, send, sendFrame } from './links';
import type { openRules } from './rules/rules';
import { type Town, type Towns, wakeJob } from './towns';

/** Looking into a city, and how each waits for his turn with it. */

export interface TownDesk {
  readonly accounts: Pick<Accounts, 'byId'>;
  readonly towns: Towns;
  readonly rules: ReturnType<typeof openRules>;
}

/** Whatever changes a stored city comes after all that was begun before. */
export function inTurn(town: Town, work: () => Promise<void>): Promise<void> {
  town.turn = town.turn.then(work).catch((error) => complain(`City ${town.id}`, error));
  return town.turn;
}

/** Whoever can't be given a city is let go: his client tries again, or tells him. */
export function admit(town: Town, link: Link, work: () => Promise<void>): Promise<void> {
  return inTurn(town, () =>
    work().catch((error) => {
      link.ws.close(1011);
      throw error;
    }),
  );
}

async function show({ accounts, towns, rules }: TownDesk, town: Town, watcher: Link): Promise<void> {
  // He has gone again while others had their turn.
  if (!isOpen(watcher)) return;
  const row = towns.stored(town.id);
  const who = accounts.byId(town.id)?.name;
  if (!row || !who) return dismiss(watcher, 'nowatch');
  const k = town.relay + town.last;
  const { frame, ev } = await rules.ask(watcher.lang, wakeJob(town, row, town.ep, { k, who }));
  sendFrame(watcher, frame);
  send(watcher, { t: 'live', now: Date.now() });
  // While nobody plays the city its orders wait.
  if (town.writer) for (const e of towns.pending(town, ev)) send(watcher, { t: 'ev', e });
}

/** Gives a watcher the city as it stands now. */
export function look(desk: TownDesk, town: Town, watcher: Link): void {
  void admit(town, watcher, () => show(desk, town, watcher));
}
