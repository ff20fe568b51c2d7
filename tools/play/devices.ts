import { rand } from '../../src/core/rand';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import { cityOrders } from '../../src/game/orders/city';
import { lordOrders } from '../../src/game/orders/lords';
import { warOrders } from '../../src/game/orders/war';
import { server } from '../../src/net/address';
import { credentials } from '../../src/net/credentials';
import { keptCity } from '../../src/net/handover';
import { hide, show } from '../../src/net/line';
import { connect, type GameSession } from '../../src/net/session';
import { memoryStorage } from '../../src/settings/memorystorage';
import { as, HandClock, who } from '../../tests/wire/handclock';
import { useOneThread } from '../../tests/wire/onethread';
import { cut, type Line, PageSocket, type Tab, way } from '../../tests/wire/pagesocket';
import { RealGame } from '../../tests/wire/realgame';

/**
 * A week of a lord with several devices: pages that are hidden, frozen and thrown away, lines that break, and a server that stops. All
 * that he does has a name, which must be in his city in the end, once, or he was told that it is gone. What holds stands in
 * `docs/pageandserver.md`.
 */

interface Device {
  readonly name: string;
  readonly phone: boolean;
  readonly storage: Storage;
  readonly line: Line;
  readonly pages: Page[];
}

interface Page extends Tab {
  readonly device: Device;
  readonly net: GameSession;
  /** When the server last took it for the one that plays. */
  played: number;
  /** Since when it could have reached the server, and doesn't play; 0 while it can't, or does. */
  idle: number;
  /** It was looked at whether it has brought its city since then. */
  known: boolean;
  frozenAt: number;
  freezes?: ReturnType<typeof setTimeout>;
}

/** An order of his, or half a minute of play. */
interface Deed {
  readonly name: string;
  readonly device: Device;
  /** As the page names itself. */
  readonly page: string;
  readonly at: number;
  /** When the server had last taken that page for the one that plays. */
  readonly since: number;
  readonly look: number;
}

export interface Week {
  readonly seed: number;
  looks: number;
  stops: number;
  readonly orders: Deed[];
  readonly halves: Deed[];
  /** What didn't hold; empty where all did. */
  fault: string;
  /** What had happened by then. */
  readonly log: string[];
  /** What his city has had, as it is stored. */
  stored: readonly string[];
}

/** What the city lacks of it. */
export const goneOf = (deeds: readonly Deed[], { stored }: Pick<Week, 'stored'>): Deed[] =>
  deeds.filter(({ name }) => !stored.includes(name));

type Marked = City & { marks?: string[] };
const marksOf = (root: City): readonly string[] => (root as Marked).marks ?? [];

function mark(root: Marked, name: unknown): void {
  root.marks ??= [];
  root.marks.push(String(name));
}

/** These orders do nothing but write their name into the city: one that is free, one that costs, and two of the server's. */
function countOrders(): () => void {
  const rows = [
    [cityOrders.mechSub, 'order', 'percent'],
    [cityOrders.casFund, 'order', 'gold'],
    [lordOrders._caravan, 'server', 'name'],
    [warOrders._abyssEnd, 'server', 'trip'],
  ] as const;
  const before = rows.map(([{ run }]) => run);
  for (const [row, kind, field] of rows)
    Object.assign(row, {
      run: ({ root }: { root: City }, args: Record<string, unknown>) => mark(root, `${kind} ${args[field]}`),
    });
  return () => rows.forEach(([row], i) => void Object.assign(row, { run: before[i] }));
}

const SECOND_MS = 1000;
/** So long a page in sight may take to play, and one out of sight to bring what it has: a dead line is noticed after 20 s. */
const PATIENCE_MS = { inSight: 45_000, hidden: 100_000 } as const;
const HALF_S = 30;
/** He may press something on the next page while the last one still sends its city. */
const FAREWELL_MS = 5000;
/** So many half minutes of one look may be gone without a word, since less than two minutes aren't told. */
const UNTOLD = 4;
const GOOD: Omit<Line, 'sockets'> = { up: true, late: 20, holds: Number.POSITIVE_INFINITY };
/** How he leaves a page. */
const WAYS = {
  phone: ['hides', 'puts away', 'puts away', 'swipes away'],
  computer: ['hides', 'hides', 'puts away', 'closes', 'turns from'],
} as const;

class Life {
  readonly week: Week;
  readonly #clock: HandClock;
  readonly #game: RealGame;
  readonly #token: string;
  readonly #dice: { rng: number };
  readonly #devices: readonly Device[];
  readonly #pages: Page[] = [];
  /** On his computer. Of two, both may tell him of the same loss, or neither. */
  readonly #tabs: number;
  /** The page that he looks at, and since when. */
  #at: Page | null = null;
  #since = 0;
  /** What he knows to be gone. */
  readonly #told = new Set<string>();
  /** The server is off until then. */
  #start: Promise<unknown> | null = null;
  /** Its orders to the city, and when it gave the last one. */
  #given = 0;
  #givenAt = 0;

  constructor(seed: number, clock: HandClock, game: RealGame, token: string) {
    this.week = { seed, looks: 0, stops: 0, orders: [], halves: [], fault: '', log: [], stored: [] };
    this.#clock = clock;
    this.#game = game;
    this.#token = token;
    this.#dice = { rng: seed };
    const names = this.#chance(0.3) ? ['phone', 'computer', 'tablet'] : ['phone', 'computer'];
    this.#tabs = this.#chance(0.3) ? 2 : 1;
    this.#devices = names.map((name) => ({
      name,
      phone: name !== 'computer',
      storage: memoryStorage(),
      line: { ...GOOD, sockets: new Set() },
      pages: [],
    }));
    setInterval(() => this.#watch(), SECOND_MS);
  }

  #chance(odds: number): boolean {
    return rand(this.#dice) < odds;
  }

  #pick<T>(list: readonly T[]): T {
    return list[Math.floor(rand(this.#dice) * list.length)] as T;
  }

  #say(text: string): void {
    const { log, fault } = this.week;
    if (!fault) log.push(`${new Date().toISOString().slice(5, 19).replace('T', ' ')}  ${text}`);
  }

  #fail(text: string): void {
    this.#say(text);
    this.week.fault ||= text;
  }

  // His pages

  async #open(device: Device): Promise<Page | null> {
    const tab = { device, line: device.line, frozen: false, behind: 0, idle: 0, known: false, frozenAt: 0 };
    const coming = as(tab, () => connect(this.#token, null, undefined, keptCity()));
    const net = await this.#clock.during(coming.then((come) => come.net).catch(() => null));
    this.#say(`${device.name}: a new page ${net ? 'starts' : 'finds no server'}`);
    if (!net) {
      this.#clock.forget(tab);
      return null;
    }
    const page: Page = Object.assign(tab, { net, played: this.#clock.now });
    device.pages.push(page);
    this.#pages.push(page);
    this.#tell(page, net.lost);
    net.onLost = (reasons) => this.#tell(page, reasons);
    // It may have the city for less than a second.
    net.onReconnect = () => void (page.played = this.#clock.now);
    let seconds = 0;
    const frame = (): void => {
      if (net.hiddenAt) return;
      // They would take most of the time, and his orders don't need them.
      net.root.monsters.length = 0;
      net.update();
      if (page !== this.#at) return;
      this.#watch();
      if (net.halted || !net.inStep || ++seconds % HALF_S) return;
      mark(net.root, this.#note(page, this.week.halves, 'half minute'));
    };
    as(page, () => setInterval(frame, SECOND_MS));
    return page;
  }

  #note({ device, net, played }: Page, deeds: Deed[], kind: string): string {
    const name = `${kind} ${deeds.length + 1}`;
    deeds.push({ name, device, page: net.page, at: this.#clock.now, since: played, look: this.week.looks });
    return name;
  }

  /** He reads what is gone of all that he did on this device. */
  #tell({ device, net }: Page, reasons: readonly string[]): void {
    const { root, undone, dropped } = net;
    if (!undone && !dropped && !reasons.length) return;
    this.#say(`${device.name}: he reads that ${Math.round(undone / MINUTE_MS)} min and ${dropped} orders are gone`);
    const { orders, halves } = this.week;
    const gone = (deeds: readonly Deed[]): Deed[] =>
      goneOf(deeds, { stored: marksOf(root) }).filter((deed) => deed.device === device && !this.#told.has(deed.name));
    const [lost, time] = [gone(orders), undone ? gone(halves) : []];
    for (const { name } of [...lost, ...time]) this.#told.add(name);
    if (this.#tabs > 1) return;
    // Besides, there may be some that were too short to be told.
    if (time.length / 2 > (2 * undone) / MINUTE_MS + UNTOLD)
      this.#fail(`${time.length / 2} min are gone, and he reads of ${Math.round(undone / MINUTE_MS)}`);
    if (lost.length !== dropped + reasons.length)
      this.#fail(`${lost.length} orders are gone, and he reads of ${dropped}`);
    const needless = lost.find(
      ({ page, since }) => !orders.some((one) => one.page !== page && one.at > since - FAREWELL_MS),
    );
    if (needless) this.#fail(`${needless.name} is dropped though he has ordered nothing elsewhere`);
  }

  #drop(page: Page): void {
    const { pages } = page.device;
    pages.splice(pages.indexOf(page), 1);
    page.frozen = true;
    this.#clock.forget(page);
  }

  async #reload(page: Page): Promise<Page | null> {
    const { status } = page.net;
    if (status !== 'elsewhere') this.#fail(`${page.device.name}: its page has ended (${status})`);
    this.#drop(page);
    return this.#open(page.device);
  }

  #freeze(page: Page): void {
    Object.assign(page, { frozen: true, frozenAt: this.#clock.now });
    for (const socket of page.line.sockets) if (socket.tab === page) socket.rest(true);
    this.#say(`${page.device.name}: the system stops its page`);
  }

  #look(page: Page): void {
    clearTimeout(page.freezes);
    for (const other of page.device.pages) if (other !== page) as(other, () => hide(other.net));
    if (page.frozen) {
      // Some devices' clocks stand still while they sleep.
      if (this.#chance(0.5)) this.#clock.fallBehind(page, this.#clock.now - page.frozenAt);
      page.frozen = false;
      for (const socket of page.line.sockets) if (socket.tab === page) socket.rest(false);
    }
    page.idle = 0;
    const { net } = page;
    as(page, () => {
      show(net);
      // In a browser it hears that somebody has touched it.
      if (!net.live) Object.assign(net, { wokenAt: performance.now(), wokenK: net.k });
    });
  }

  async #come(device: Device): Promise<Page | null> {
    const { pages, line, name } = device;
    const another = !device.phone && pages.length < this.#tabs && this.#chance(0.3);
    const page = pages.length && !another ? this.#pick(pages) : await this.#open(device);
    if (!page) return null;
    this.#say(`${name}: he looks at its page${line.up ? '' : ', without a line'}`);
    this.#look(page);
    return page.net.halted ? this.#reload(page) : page;
  }

  #leave(page: Page): void {
    this.#watch();
    const { device, net } = page;
    const how = this.#pick<string>(WAYS[device.phone ? 'phone' : 'computer']);
    this.#say(`${device.name}: he ${how} the page`);
    this.#at = null;
    const conceal = (): void => as(page, () => hide(net));
    if (how === 'swipes away') {
      for (const socket of device.line.sockets) if (socket.tab === page) socket.break(false);
      this.#drop(page);
    } else if (how === 'closes') {
      as(page, () => net.save(true));
      as(page, () => net.close());
      this.#drop(page);
    } else if (how === 'turns from') page.freezes = setTimeout(conceal, 5 * MINUTE_MS);
    else conceal();
    if (how === 'puts away') page.freezes = setTimeout(() => this.#freeze(page), this.#pick([1, 10, 50]) * SECOND_MS);
  }

  // What he does, and what happens to him

  #press(page: Page): void {
    const { orders } = this.week;
    const n = orders.length + 1;
    const free = this.#chance(0.5);
    const { net } = page;
    const refused = as(page, () =>
      free ? net.exec(0, 'mechSub', { percent: n }) : net.exec(0, 'casFund', { gold: n }),
    );
    if (refused === null) this.#say(`${page.device.name}: ${this.#note(page, orders, 'order')}`);
  }

  #changeLine(line: Line): void {
    if (line.up) cut(line, this.#chance(0.5));
    else Object.assign(line, GOOD);
    this.#say(`the line is ${line.up ? 'back' : 'gone'}`);
  }

  #serverOrders(): void {
    const { play } = this.#game;
    const n = ++this.#given;
    const patient = this.#chance(0.5);
    this.#givenAt = this.#clock.now;
    this.#say(`the server gives order ${n}${patient ? ', which can wait' : ''}`);
    if (patient) void play.ask(LORD, 0, '_abyssEnd', { trip: n, until: 0 });
    else void play.ask(LORD, 0, '_caravan', { direction: 'from', name: `${n}`, fame: 1, robbed: false });
  }

  #serverStops(): void {
    const seconds = this.#pick([2, 60, 1200, 7200]);
    const kill = this.#chance(0.5);
    this.week.stops++;
    this.#say(`the server ${kill ? 'is killed' : 'stops'} for ${seconds} s`);
    const off = new Promise((on) => setTimeout(on, seconds * SECOND_MS));
    this.#start = (kill ? this.#game.kill(off) : this.#game.restart(off)).then(() => {
      this.#start = null;
      this.#say('the server is back');
    });
  }

  #happens(): void {
    if (this.#chance(0.15) && !this.#start) this.#serverOrders();
    if (this.#chance(0.06) && !this.#start) this.#serverStops();
  }

  async look(): Promise<void> {
    const device = this.#pick(this.#devices);
    const holds = this.#chance(0.25) ? Math.floor(20 * rand(this.#dice)) : GOOD.holds;
    Object.assign(device.line, { up: !this.#chance(0.2), late: this.#pick([20, 20, 200, 1500]), holds });
    this.week.looks++;
    let page = await this.#come(device);
    for (let stays = this.#pick([1, 2, 4, 8]); page && stays > 0 && !this.week.fault; stays--) {
      if (this.#at !== page) this.#since = this.#clock.now;
      this.#at = page;
      const { net } = page;
      // Pages give this one by themselves.
      if (this.#chance(0.3)) as(page, () => net.exec(0, 'evWait', { seconds: 1 }));
      if (this.#chance(0.6)) this.#press(page);
      if (this.#chance(0.15)) this.#changeLine(device.line);
      this.#happens();
      await this.#clock.pass(this.#pick([1, 5, 20, 40, 150]) * SECOND_MS);
      if (!net.halted) continue;
      // Whoever has touched nothing for a minute may be taken for gone.
      if (net.status !== 'elsewhere' || this.#clock.now - this.#since < MINUTE_MS)
        this.#fail(`${device.name}: its page stops before his eyes (${net.status})`);
      page = await this.#reload(page);
    }
    if (page) this.#leave(page);
    this.#at = null;
    this.#compare();
  }

  async rest(): Promise<void> {
    const ms = this.#pick([2, 20, 120, 1200, 5 * 3600, 10 * 3600]) * SECOND_MS;
    const { least } = this.#clock;
    // Nobody notices how rarely the server looks at what is due.
    this.#clock.least = Math.max(least, ms / 20);
    for (const part of [0.5, 0.5]) {
      this.#happens();
      await this.#clock.pass(part * ms);
    }
    this.#clock.least = least;
  }

  // What must hold

  /** Whoever looks at a page with a line plays there, and one out of sight brings what it has. */
  #watch(): void {
    const { now } = this.#clock;
    const writer = this.#start ? null : this.#game.play.towns.get(LORD).writer;
    for (const page of this.#pages) {
      const { net, device, frozen } = page;
      if (writer?.page === net.page && net.live && !frozen) page.played = now;
      const could = !net.live && !frozen && device.line.up && !this.#start && device.pages.includes(page);
      page.idle = could ? page.idle || now : 0;
      page.known &&= could;
      const idle = could ? now - page.idle : 0;
      if (page === this.#at) {
        if (net.halted && now - page.played <= SECOND_MS)
          this.#fail(`${device.name}: the page that he plays at is stopped`);
        if (idle > PATIENCE_MS.inSight) this.#fail(`${device.name}: he looks at a page with a line, and doesn't play`);
      } else if (idle >= PATIENCE_MS.hidden && !net.halted && !page.known) {
        page.known = true;
        const older = this.#givenAt > page.played || this.#pages.some(({ played }) => played > page.played);
        const stored = new Set(marksOf(this.#game.stored(LORD)));
        if (!older && marksOf(net.root).some((name) => !stored.has(name)))
          this.#fail(`${device.name}: a page out of sight doesn't bring what it has`);
      }
    }
  }

  /** Whatever the server has stored stays there, once. */
  #compare(): void {
    if (this.#start) return;
    const stored = marksOf(this.#game.stored(LORD));
    const twice = stored.find((name, i) => stored.indexOf(name) !== i);
    const gone = this.week.stored.find((name) => !stored.includes(name));
    if (twice) this.#fail(`${twice} is in the city twice`);
    if (gone) this.#fail(`an older city has come back: ${gone} was stored`);
    this.week.stored = stored;
  }

  /** He founds his city. */
  async begin(): Promise<void> {
    const page = await this.#open(this.#devices[0] as Device);
    await this.#clock.pass(MINUTE_MS);
    if (page) this.#leave(page);
  }

  /** He looks at each of his pages once more, and then all is known. */
  async end(): Promise<void> {
    if (this.#start) await this.#clock.during(this.#start);
    for (const device of this.#devices) {
      Object.assign(device.line, GOOD);
      for (const page of device.pages.length ? [...device.pages] : [await this.#open(device)]) {
        if (!page) return this.#fail('he is kept out');
        this.#say(`${device.name}: he looks once more`);
        this.#look(page);
        this.#at = page.net.halted ? await this.#reload(page) : page;
        await this.#clock.pass(MINUTE_MS);
        const last = this.#at;
        if (last) as(last, () => hide(last.net));
        this.#at = null;
        await this.#clock.pass(MINUTE_MS);
      }
    }
    this.#compare();
    const { week } = this;
    for (let n = 1; n <= this.#given; n++)
      if (!week.stored.includes(`server ${n}`)) this.#fail(`the server's order ${n} was never carried out`);
    if (this.#tabs > 1) return;
    const untold = (deeds: readonly Deed[]): Deed[] => goneOf(deeds, week).filter(({ name }) => !this.#told.has(name));
    for (const { name } of untold(week.orders)) this.#fail(`${name} is gone without a word`);
    const halves = untold(week.halves);
    for (const { look } of halves)
      if (halves.filter((one) => one.look === look).length > UNTOLD)
        this.#fail(`some minutes of look ${look} are gone without a word`);
  }

  close(): void {
    for (const { net } of this.#pages) net.close();
  }
}

/** The first who signs in. */
const LORD = 1;

async function signIn({ accounts }: RealGame['play']): Promise<string> {
  const lord = { mode: 'register', name: 'Ada', pass: 'stronghold', age: 1 } as const;
  const answer = await accounts.operations.passwordSignIn(null, lord, '127.0.0.1');
  return (answer as { token: string }).token;
}

/** Each page has the memory of its device. */
function lendStorage(): Storage {
  const nobody = memoryStorage();
  const own = (): Storage => (who() as Page | undefined)?.device.storage ?? nobody;
  return {
    ...nobody,
    getItem: (key) => own().getItem(key),
    setItem: (key, value) => own().setItem(key, value),
    removeItem: (key) => own().removeItem(key),
  };
}

/** The same seed gives the same week, of which a few days may do. */
export async function liveWeek(seed: number, days = 7): Promise<Week> {
  const { localStorage, WebSocket } = globalThis;
  const useThreads = await useOneThread(seed);
  const clock = new HandClock(Date.UTC(2030, 0, 7) + seed * WEEK_MS);
  const obeyOrders = countOrders();
  Object.assign(globalThis, { localStorage: lendStorage(), WebSocket: PageSocket });
  const game = new RealGame();
  way.join = () => game.join();
  server.base = 'http://game';
  try {
    await clock.during(game.open());
    const life = new Life(seed, clock, game, await signIn(game.play));
    credentials.name = 'Ada';
    await life.begin();
    for (const until = clock.now + days * DAY_MS; clock.now < until && !life.week.fault; ) {
      await life.look();
      await life.rest();
    }
    if (!life.week.fault) await life.end();
    life.close();
    return life.week;
  } finally {
    await clock.during(game.close());
    clock.end();
    useThreads();
    obeyOrders();
    Object.assign(globalThis, { localStorage, WebSocket });
    server.base = credentials.name = '';
  }
}
