import { CALL_MS, MINUTE_MS } from '../core/spans';
import { lastOfOthers } from '../game/orders/done';
import { readStored, writeStored } from '../settings/store';
import type { CallName, Outcome } from './calls';
import { credentials } from './credentials';
import { send } from './send';
import { pageClock, serverClock } from './serverclock';
import type { GameSession } from './session';

/**
 * Calls that change something, from the press until the server's answer. Each is done once or not at all, and begun after the one
 * before: the page repeats it under its number until it is answered. As long as it isn't, its lord can take it back.
 */

/** For so long a call is repeated; the server knows its number for longer. Shorter for visitors, who wait in front of a form. */
const REPEAT_MS = { lord: CALL_MS, stranger: MINUTE_MS / 2 } as const;
const PAUSE_MS = { first: 500, last: 4000 } as const;
/** Then the lord hears that he still waits. */
const SILENT_MS = 5000;

/** What is sent, and what the device keeps of it for the next page. */
interface SentCall {
  /** One of `Calls`. */
  readonly name: string;
  readonly body: string;
  /** Nobody can guess it. */
  readonly number: string;
  readonly until: number;
  /** What stood on the button; nothing where the page asks by itself. */
  readonly words?: string;
  /** The price that stood there: a higher one is refused, however late the call arrives. */
  readonly price?: number;
  /** Its lord has taken it back, and hasn't heard yet whether it was in time. */
  readonly back?: true;
  /** The pages that have asked for it, and what all others had ordered last when it was made. */
  readonly pages?: readonly string[];
  readonly others?: string;
  /** When that was, by the server's clock. */
  readonly given?: number;
}

/** What only the page around knows, or has to tell its lord. It sets these in `src/app/hud/ordered.ts`. */
export const pageHooks = {
  /** What stands on the button that is being pressed; nothing while nobody presses one. */
  words: (): string | undefined => undefined,
  /** Its price, which `data-cost` holds. */
  price: (): number | undefined => undefined,
  /**
   * Whether the lord meant his press (`src/windows/press.ts`); if not, this also tells him. Asked before each call and each order that
   * costs something. `many`: quick presses in a row count, too.
   */
  mayPay: (_many?: boolean): boolean => true,
  /** A call has set out that changes something. */
  begun: (_answer: Promise<Outcome>): void => {},
  /** One has had no answer for some seconds, or has its answer after all. */
  silent: (_waits: boolean): void => {},
  /** It was taken back when it was done already. */
  tooLate: (): void => {},
};

/** By its sign-in the session that plays: the server takes no call from a page that its lord has left. */
export const players = new Map<string, Pick<GameSession, 'page' | 'root' | 'status'>>();

/** It may have arrived all the same. */
const UNKNOWN = { err: 'silent' } as const;
const TAKEN_BACK = { err: 'back' } as const;
/** Its press wasn't meant for it, as its lord has heard. */
const UNMEANT = { err: 'told' } as const;
export const UNREACHABLE = { err: 'net' } as const;

/** A device that sleeps may stop the page's clock, but not its own: the server doesn't know a number for ever. */
const latest = (): number => Math.max(pageClock(), Date.now());

/** Drawn anew each time, and the same for nobody else. */
export const newNumber = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');

/**
 * Refusals after which the page asks again. `offline`: the call arrived before the city's own connection was back. `late`: it
 * was long on its way and may have been taken back since, so the page says that it still holds. `works`: it is being done.
 */
const NO_ANSWER: readonly (string | undefined)[] = ['offline', 'late', 'works'];

/** A call without an answer. */
export class UnansweredCall {
  readonly answer: Promise<Outcome>;
  /** The next one may set out: this one is done, or the server works on it. */
  readonly over: Promise<void>;
  /** He has waited for some seconds. */
  late = false;
  /** Only the server knows what has come of it. */
  #sent: boolean;
  /** Ends the try, or the pause, that is under way. */
  #hurry = (): void => {};
  #tell: (answer: Outcome) => void = () => {};
  #makeWay: () => void = () => {};

  constructor(
    public call: SentCall,
    readonly token: string,
    before: Promise<void> | undefined,
    sent: boolean,
  ) {
    this.#sent = sent;
    this.answer = new Promise((told) => {
      this.#tell = told;
    });
    this.over = new Promise((free) => {
      this.#makeWay = free;
    });
    void Promise.resolve(before)
      .then(() => this.#insist())
      .then((answer) => {
        this.#tell(answer);
        this.#makeWay();
      });
    this.#tellSilence();
  }

  /** The page asks no longer, and hears from the server whether it was in time. */
  takeBack(): void {
    if (this.call.back || !queue.has(this)) return;
    this.call = { ...this.call, back: true, until: latest() + REPEAT_MS.lord };
    if (!this.#sent) {
      this.#tell(TAKEN_BACK);
      return;
    }
    keep(this.call);
    this.#hurry();
    void this.answer.then(({ err }) => err || pageHooks.tooLate());
  }

  /** Tries until there is an answer or the time is up, always under the same number. */
  async #insist(): Promise<Outcome> {
    const { token } = this;
    let answer: Outcome | null = null;
    let pause: number = PAUSE_MS.first;
    let slow = false;
    while (latest() < this.call.until) {
      if (this.#isLeft()) this.takeBack();
      const { back, number, name, body, price } = this.call;
      if (back && !this.#sent) return TAKEN_BACK;
      this.#sent = true;
      const stop = new AbortController();
      this.#hurry = () => stop.abort();
      answer = back
        ? await send('takeBack', token, JSON.stringify({ number }), stop)
        : await send(
            `${name}?n=${number}${price === undefined ? '' : `&c=${price}`}${this.#stamp(slow)}`,
            token,
            body,
            stop,
          );
      if (answer && !NO_ANSWER.includes(answer.err)) return answer;
      slow = answer?.err === 'late';
      const works = answer?.err === 'works';
      if (works) this.#makeWay();
      if (slow || works || back !== this.call.back) continue;
      await this.#rest(pause);
      pause = Math.min(2 * pause, PAUSE_MS.last);
    }
    if (answer?.err === 'offline') return answer;
    // Whoever isn't signed in may press again: his password leads him on.
    return token && this.#sent ? UNKNOWN : UNREACHABLE;
  }

  /** Which page asks, before it those of this device that have, when it does, and when its lord pressed. */
  #stamp(slow: boolean): string {
    const page = players.get(this.token)?.page;
    if (!page) return '';
    const { pages = [], given } = this.call;
    const asked = [page, ...pages.filter((one) => one !== page)].join();
    // After "late" the next try leaves its time out: on a slow line it would be late for ever.
    const at = slow ? '' : `&at=${Math.round(serverClock())}`;
    return `&pg=${asked}${at}${given ? `&on=${Math.round(given)}` : ''}`;
  }

  /** He has played on another device since it was given. */
  #isLeft(): boolean {
    const { pages, others } = this.call;
    const player = players.get(this.token);
    if (!player || !pages) return false;
    return player.status === 'elsewhere' || lastOfOthers(player.root, ...pages) !== others;
  }

  #rest(ms: number): Promise<void> {
    return new Promise((rested) => {
      const timer = setTimeout(rested, ms);
      this.#hurry = () => {
        clearTimeout(timer);
        rested();
      };
    });
  }

  #tellSilence(): void {
    const timer = setTimeout(() => {
      this.late = true;
      pageHooks.silent(true);
    }, SILENT_MS);
    void this.answer.then(() => {
      clearTimeout(timer);
      if (this.late) pageHooks.silent(false);
    });
  }
}

/** The oldest first. */
const queue = new Set<UnansweredCall>();
/** Hears of each call that is made; `revocable` sets it for a moment. */
let witness = (_call: UnansweredCall): void => {};

/** Gives what `make` answers, and a function that takes back all calls that `make` has made. */
export function revocable<T>(make: () => T): readonly [answer: T, takeBack: () => void] {
  const calls: UnansweredCall[] = [];
  witness = (one) => void calls.push(one);
  const answer = make();
  witness = () => {};
  const takeBack = (): void => {
    for (const one of calls) one.takeBack();
  };
  return [answer, takeBack];
}

/** The newest call of whose waiting the lord has to know; those that he has taken back come last. */
export function silentCall(): UnansweredCall | undefined {
  const silent = [...queue].filter(({ late, call }) => late && call.words !== undefined);
  return silent.filter(({ call }) => !call.back).at(-1) ?? silent.at(-1);
}

/** Takes back the call of that number, if it still waits. */
export const takeBack = (wanted: string): void =>
  [...queue].find(({ call: { number } }) => number === wanted)?.takeBack();

// What outlives the page

const placeOf = (lord: string): string => `vandrith_deeds_${lord}`;

const isSentCall = (value: unknown): value is SentCall => {
  const { name, body, number, until } = (value ?? {}) as Readonly<Record<string, unknown>>;
  return [name, body, number].every((word) => typeof word === 'string') && typeof until === 'number';
};

function left(): SentCall[] {
  try {
    const list: unknown = JSON.parse(readStored('localStorage', placeOf(credentials.name)) ?? '[]');
    return Array.isArray(list) ? list.filter(isSentCall) : [];
  } catch {
    return [];
  }
}

/** An earlier lord of this name has left them. */
export const forgetCalls = (): void => writeStored('localStorage', placeOf(credentials.name), null);

/** Never kept for the next page: a call with a password, and the deletion of his account. Whoever comes back no longer wants that. */
const isForThisPage = ({ name, body, back }: SentCall): boolean =>
  body.includes('"pass"') || (name === 'deleteAccount' && !back);

/** For the next page, should this one be thrown away; another tab has calls of its own. */
function keep(call: SentCall, answered = false): void {
  if (!credentials.token || isForThisPage(call)) return;
  const others = left().filter(({ number }) => number !== call.number);
  const list = answered ? others : [...others, call];
  writeStored('localStorage', placeOf(credentials.name), list.length ? JSON.stringify(list) : null);
}

// Making calls

/** Calls that choose one of several things. If he chooses A, B and A again while he waits, the second A is a call of its own. */
const CHOICES: ReadonlySet<string> = new Set<CallName>(['setTactic', 'setDefTactic', 'setDefMoves', 'setDigLimit']);

function enqueue(call: SentCall, token: string, sent = false): UnansweredCall {
  const before = [...queue].filter((one) => one.token === token).at(-1);
  const waiting = new UnansweredCall(call, token, before?.over, sent);
  queue.add(waiting);
  keep(call);
  void waiting.answer.then(() => {
    queue.delete(waiting);
    keep(call, true);
  });
  return waiting;
}

/**
 * The words and the price on the button that is being pressed, and whether the press was meant. For a `free` call it always was, unless
 * the button has a price.
 */
export function pressedNow(free = false) {
  const price = pageHooks.price();
  return { words: pageHooks.words(), price, meant: (free && price === undefined) || pageHooks.mayPay() };
}
export type Pressed = ReturnType<typeof pressedNow>;

/** Makes a call that changes something. The same one, made again while it waits for its answer, gets that answer. */
export function act(name: string, body: string, { words, price, meant }: Pressed): Promise<Outcome> {
  if (!meant) return Promise.resolve(UNMEANT);
  const { token } = credentials;
  const alike = [...queue].filter((one) => one.token === token && one.call.name === name && !one.call.back);
  const known = (CHOICES.has(name) ? alike.slice(-1) : alike).find(({ call }) => call.body === body);
  if (known) {
    witness(known);
    return known.answer;
  }
  const player = players.get(token);
  const pages = player && [player.page];
  const waiting = enqueue(
    {
      name,
      body,
      number: newNumber(),
      until: latest() + REPEAT_MS[token ? 'lord' : 'stranger'],
      ...(words !== undefined && { words }),
      ...(price !== undefined && { price }),
      ...(pages && { pages, others: lastOfOthers(player.root, ...pages), given: serverClock() }),
    },
    token,
  );
  witness(waiting);
  pageHooks.begun(waiting.answer);
  return waiting.answer;
}

/**
 * Repeats the calls of an earlier page that never heard their answer; gives those whose answer its lord waits for. After a long
 * absence the answer is that nobody knows what has come of it.
 */
export function askOn(): readonly UnansweredCall[] {
  const { token } = credentials;
  const page = players.get(token)?.page;
  return left().flatMap((call) => {
    // What he has asked for in his own city waits until he is back from a visit: no server would do it before.
    if (call.pages && !page) return [];
    const pages = page && call.pages ? { pages: [...call.pages, page] } : {};
    const waiting = enqueue({ ...call, ...pages }, token, true);
    return call.words === undefined ? [] : [waiting];
  });
}
