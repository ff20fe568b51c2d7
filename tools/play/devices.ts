import { rand } from '../../src/core/rand';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../src/core/spans';
import { server } from '../../src/net/address';
import { credentials } from '../../src/net/credentials';
import { keptCity } from '../../src/net/handover';
import { connect, type GameSession } from '../../src/net/session';
import { memoryStorage } from '../../src/settings/memorystorage';
import { as, HandClock } from '../../tests/wire/handclock';
import { useOneThread } from '../../tests/wire/onethread';
import { RealGame } from '../../tests/wire/realgame';
import { cut, type Line, Tab, useTabs, way } from '../../tests/wire/tab';
import { type Deed, goneOf, isHis, mark, markOrders, marksOf } from './marks';

/**
 * A week of a lord with several devices: pages that are hidden, frozen and thrown away, lines that break, and a server that stops. All
 * that he does must be in his city in the end, once, or he was told that it is gone. What holds stands in `docs/pageandserver.md`.
 */

const SECOND_MS = 1000;
/** A page gives up a line after two minutes if its city is to come by it. Then it should play, or bring what it has. */
const PATIENCE_MS = 3 * MINUTE_MS;
const HALF_S = 30;
/** So many half minutes of one look may be gone without a word: less than two minutes, and what came after the last save. */
const UNTOLD = 6;
/** The first who signs in. */
const LORD = 1;

const GOOD = { late: 20, holds: Number.POSITIVE_INFINITY, stuck: 0 } as const;
/** How he leaves a page. */
const WAYS = {
  phone: ['hides it', 'puts it away', 'puts it away', 'swipes it away'],
  computer: ['hides it', 'puts it away', 'closes it', 'turns from it', 'turns from it'],
} as const;

interface Device {
  readonly name: string;
  readonly phone: boolean;
  readonly storage: Storage;
  readonly line: Line;
  pages: readonly Page[];
  /** How many pages it has had. */
  opened: number;
}

class Page extends Tab {
  readonly name: string;
  net?: GameSession;
  coming: Promise<unknown> = Promise.resolve();
  /** When he came to it or left it, or the system stopped it. */
  since = Date.now();
  /** For so long he has played there. */
  seconds = 0;
  /** It is hidden or stopped after a while. */
  later?: ReturnType<typeof setTimeout>;

  constructor(
    readonly device: Device,
    hidden: boolean,
  ) {
    super(device.line, device.storage, hidden);
    this.name = `${device.name} ${++device.opened}`;
  }
}

/** The server has let it in. */
type Begun = Page & { readonly net: GameSession };
const hasBegun = (page: Page): page is Begun => page.net !== undefined;

export interface Week {
  readonly seed: number;
  looks: number;
  stops: number;
  readonly orders: Deed[];
  readonly halves: Deed[];
  /** What his stored city has had. */
  stored: readonly string[];
  /** What didn't hold; empty where all did. */
  fault: string;
  /** What had happened by then. */
  readonly log: string[];
}

class Life {
  readonly week: Week;
  readonly #clock: HandClock;
  readonly #game: RealGame;
  readonly #token: string;
  readonly #dice: { rng: number };
  readonly #devices: readonly Device[];
  /** On his computer. Of two, both may tell him of the same loss, or neither. */
  readonly #tabs: number;
  /** The page that he looks at. */
  #at: Begun | null = null;
  /** He stays a moment at each page, and goes to the next one. */
  #hurries = false;
  /** What he knows to be gone. */
  readonly #told = new Set<string>();
  /** While the server is off. */
  #start: Promise<unknown> | null = null;
  /** When it was last there again. */
  #back = 0;
  /** How many orders it has given. */
  #given = 0;

  constructor(seed: number, clock: HandClock, game: RealGame, token: string) {
    this.week = { seed, looks: 0, stops: 0, orders: [], halves: [], stored: [], fault: '', log: [] };
    this.#clock = clock;
    this.#game = game;
    this.#token = token;
    this.#dice = { rng: seed };
    const names = this.#chance(0.3) ? ['phone', 'computer', 'tablet'] : ['phone', 'computer'];
    this.#tabs = this.#chance(0.3) ? 2 : 1;
    this.#devices = names.map((name) => {
      const line = { ...GOOD, back: 0, sockets: new Set<never>() };
      return { name, phone: name !== 'computer', storage: memoryStorage(), line, pages: [], opened: 0 };
    });
  }

  get #pages(): Page[] {
    return this.#devices.flatMap(({ pages }) => pages);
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

  #open(device: Device, hidden = false): Page {
    const page = new Page(device, hidden);
    device.pages = [...device.pages, page];
    const coming = as(page, () => connect(this.#token, null, undefined, keptCity()));
    page.coming = coming.then(
      ({ net }) => this.#begin(Object.assign(page, { net })),
      () => this.#drop(page),
    );
    return page;
  }

  #begin(page: Begun): void {
    const { name, net } = page;
    this.#say(`${name}: begins`);
    this.#tell(page);
    net.onLoss = () => this.#tell(page);
    net.onStatus = () => {
      if (page !== this.#at || !net.halted) return;
      // Whoever has touched nothing for a minute may be taken for gone if another page plays.
      const { writer } = this.#game.play.towns.get(LORD);
      const idle = !net.live && writer?.page !== net.page && this.#clock.now - page.since > MINUTE_MS;
      if (net.status !== 'elsewhere' || !idle) this.#fail(`${name}: stops before his eyes (${net.status})`);
    };
  }

  #drop(page: Page): void {
    const { device } = page;
    device.pages = device.pages.filter((one) => one !== page);
    page.frozen = true;
    this.#clock.forget(page);
  }

  /** He looks at a page until it has begun. One that has ended he reloads. */
  async #look(page: Page): Promise<Begun | null> {
    clearTimeout(page.later);
    const { device, name } = page;
    this.#say(`${name}: he looks at it`);
    for (const other of device.pages) if (other !== page) other.hide(true);
    // Some devices' clocks stand still while they sleep.
    if (page.frozen && this.#chance(0.5)) this.#clock.fallBehind(page, this.#clock.now - page.since);
    Object.assign(page, { frozen: false, since: this.#clock.now });
    page.hide(false);
    await this.#clock.during(page.coming);
    if (!hasBegun(page)) return null;
    const { net } = page;
    // In a browser it hears that somebody has touched it.
    if (!net.live) as(page, () => Object.assign(net, { wokenAt: performance.now(), wokenK: net.k }));
    if (!net.halted) return page;
    if (net.status !== 'elsewhere') this.#fail(`${name}: has ended (${net.status})`);
    this.#drop(page);
    return this.#look(this.#open(device));
  }

  #leave(page: Begun): void {
    const { device, net } = page;
    // Whoever waits for a line leaves the page as it is.
    const waits = !device.phone && device.line.back > this.#clock.now;
    const how = waits ? 'turns from it' : this.#pick<string>(WAYS[device.phone ? 'phone' : 'computer']);
    this.#say(`${page.name}: he ${how}`);
    this.#at = null;
    page.since = this.#clock.now;
    if (how === 'turns from it') page.later = setTimeout(() => page.hide(true), 10 * MINUTE_MS);
    else if (how === 'swipes it away') cut(device.line);
    else if (how === 'closes it') {
      page.tell('pagehide');
      as(page, () => net.close());
    } else page.hide(true);
    if (how === 'swipes it away' || how === 'closes it') this.#drop(page);
    if (how !== 'puts it away') return;
    const freeze = (): void => void Object.assign(page, { frozen: true, since: this.#clock.now });
    page.later = setTimeout(freeze, this.#pick([0, 0, 20]) * SECOND_MS);
  }

  /** Time passes. Pages in sight have a frame each second. */
  async #pass(ms: number): Promise<void> {
    for (const until = this.#clock.now + ms; this.#clock.now < until; ) {
      const seen = this.#pages.filter(({ hidden, frozen }) => !hidden && !frozen).filter(hasBegun);
      const left = until - this.#clock.now;
      await this.#clock.pass(seen.length ? Math.min(SECOND_MS, left) : left);
      for (const page of seen) if (!page.hidden) this.#frame(page);
    }
    this.#check();
  }

  #frame(page: Begun): void {
    const { net } = page;
    // They would take most of the time, and his orders don't need them.
    net.root.monsters.length = 0;
    as(page, () => net.update());
    if (page !== this.#at || net.halted || !net.inStep || ++page.seconds % HALF_S) return;
    mark(net.root, this.#note(page, this.week.halves, 'half minute'));
  }

  // What he does, and what happens to him

  #note({ device, net: { page, root } }: Begun, deeds: Deed[], kind: string): string {
    const name = `${kind} ${deeds.length + 1}`;
    deeds.push({ name, device: device.name, page, look: this.week.looks, had: marksOf(root) });
    return name;
  }

  #press(page: Begun): void {
    const { net } = page;
    const { orders } = this.week;
    const n = orders.length + 1;
    const free = this.#chance(0.5);
    const refused = as(page, () =>
      free ? net.exec(0, 'mechSub', { percent: n }) : net.exec(0, 'casFund', { gold: n }),
    );
    if (refused === null) this.#say(`${page.name}: ${this.#note(page, orders, 'order')}`);
  }

  /** The server often gives an order while a line fails: the answer is late then, or lost. */
  #failLine({ name, line }: Device): void {
    const seconds = this.#pick([0, 12, 120, 120, 3600]);
    if (seconds === 12) {
      this.#say(`${name}: nothing gets through for 12 s`);
      line.stuck = this.#clock.now + seconds * SECOND_MS;
    } else {
      // Whoever changes his network has the next line at once.
      this.#say(`${name}: its line is gone for ${seconds} s`);
      cut(line, seconds * SECOND_MS, this.#chance(0.5));
      line.late = this.#pick([20, 20, 200, 1500]);
      // It often breaks again while the city is on its way.
      line.holds = this.#pick([2, 3, 20, GOOD.holds]);
    }
    if (this.#chance(0.5)) this.#giveOrder();
  }

  /** It was closed with its pages, and brings them back. */
  #startBrowser({ name, line, pages }: Device): void {
    this.#say(`${name}: its browser starts anew`);
    cut(line);
    for (const page of pages) {
      this.#drop(page);
      this.#open(page.device, true);
    }
  }

  #giveOrder(): void {
    if (this.#start) return;
    const { play } = this.#game;
    const n = ++this.#given;
    const patient = this.#chance(0.5);
    this.#say(`the server gives order ${n}${patient ? ', which can wait' : ''}`);
    if (patient) void play.ask(LORD, 0, '_abyssEnd', { trip: n, until: 0 });
    else void play.ask(LORD, 0, '_caravan', { direction: 'from', name: `${n}`, fame: 1, robbed: false });
  }

  #stopServer(): void {
    const seconds = this.#pick([2, 60, 1200, 7200]);
    const kill = this.#chance(0.5);
    this.week.stops++;
    this.#say(`the server ${kill ? 'is killed' : 'stops'} for ${seconds} s`);
    const off = new Promise((on) => setTimeout(on, seconds * SECOND_MS));
    this.#start = (kill ? this.#game.kill(off) : this.#game.restart(off)).then(() => {
      this.#start = null;
      this.#back = this.#clock.now;
      this.#say('the server is back');
    });
  }

  #happens(): void {
    if (this.#chance(0.15)) this.#giveOrder();
    if (this.#hurries) return;
    const device = this.#pick(this.#devices);
    if (this.#chance(0.15)) this.#failLine(device);
    if (this.#chance(0.05) && device !== this.#at?.device) this.#startBrowser(device);
    if (this.#chance(0.05) && !this.#start) this.#stopServer();
  }

  async visit(): Promise<void> {
    const device = this.#pick(this.#devices);
    const { line, pages } = device;
    this.week.looks++;
    // While something fails, or has just failed, the server can't know which of two pages he came to last.
    const fine = Math.max(this.#back, ...this.#devices.map(({ line }) => line.back)) < this.#clock.now - MINUTE_MS;
    this.#hurries = fine && !this.#start && this.#chance(this.#hurries ? 0.8 : 0.2);
    if (this.#hurries) for (const { line: each } of this.#devices) Object.assign(each, GOOD);
    else if (this.#chance(0.15)) this.#failLine(device);
    const another = !pages.length || (!device.phone && pages.length < this.#tabs && this.#chance(0.3));
    let page = await this.#look(another ? this.#open(device) : this.#pick(pages));
    for (let stays = this.#hurries ? 1 : this.#pick([1, 2, 4, 8]); page && stays > 0; stays--) {
      const { net }: Begun = page;
      this.#at = page;
      // Pages give this one by themselves.
      if (this.#chance(0.3)) as(page, () => net.exec(0, 'evWait', { seconds: 1 }));
      if (this.#chance(0.6)) this.#press(page);
      this.#happens();
      await this.#pass(this.#pick(this.#hurries ? [1, 3] : [5, 20, 40, 150]) * SECOND_MS);
      if (net.halted) page = await this.#look(page);
      // Without a line he tries the next device.
      if (line.back > this.#clock.now) stays = this.#pick([1, stays]);
    }
    if (page) this.#leave(page);
    this.#at = null;
  }

  async rest(): Promise<void> {
    const ms = this.#pick(this.#hurries ? [1, 5] : [60, 120, 1200, 5 * 3600, 10 * 3600]) * SECOND_MS;
    for (const part of [0.5, 0.5]) {
      this.#happens();
      await this.#pass(part * ms);
    }
  }

  // What must hold

  /** He reads what is gone of all that he did on this device. */
  #tell({ name, device, net }: Begun): void {
    const { root, undone, dropped, refused } = net;
    if (!undone && !dropped && !refused.length) return;
    const minutes = Math.round(undone / MINUTE_MS);
    this.#say(`${name}: he reads that ${minutes} min and ${dropped} orders are gone`);
    const marks = marksOf(root);
    const { orders, halves } = this.week;
    const gone = (deeds: readonly Deed[]): Deed[] =>
      goneOf(deeds, marks).filter((deed) => deed.device === device.name && !this.#told.has(deed.name));
    const [presses, time] = [gone(orders), undone ? gone(halves) : []];
    for (const { name } of [...presses, ...time]) this.#told.add(name);
    if (this.#tabs > 1) return;
    // Besides, there may be some that were too short to be told.
    if (time.length / 2 > 2 * minutes + UNTOLD)
      this.#fail(`${time.length / 2} min are gone, and he reads of ${minutes}`);
    if (presses.length !== dropped + refused.length)
      this.#fail(`${presses.length} orders are gone, and he reads of ${dropped}`);
    const last = presses.at(-1);
    const isNew = ({ name, page }: Deed): boolean =>
      page !== last?.page && marks.includes(name) && !last?.had.includes(name);
    if (last && !orders.some(isNew)) this.#fail(`${last.name} is dropped though he has ordered nothing elsewhere`);
  }

  /** Whatever is stored stays so, once. Whoever looks at a page with a line plays there, and one out of sight brings what it has. */
  #check(): void {
    if (this.#start) return;
    const { week } = this;
    const root = this.#game.stored(LORD);
    const stored = marksOf(root);
    const twice = stored.find((name, i) => stored.indexOf(name) !== i);
    const gone = week.stored.find((name) => !stored.includes(name));
    if (twice) this.#fail(`${twice} is in the city twice`);
    if (gone) this.#fail(`an older city has come back: ${gone} was stored`);
    week.stored = stored;
    const { ep } = this.#game.play.towns.get(LORD);
    for (const page of this.#pages.filter(hasBegun)) {
      const { net, device, frozen, hidden, since } = page;
      const could = this.#clock.now - Math.max(device.line.back, this.#back, since) > PATIENCE_MS;
      if (!could || net.live || net.halted || frozen) continue;
      if (page === this.#at) this.#fail(`${page.name}: he looks at it with a line, and doesn't play`);
      // Whoever has had the city since has a newer one.
      else if (
        hidden &&
        net.root.sync?.ep === ep &&
        marksOf(net.root).some((name) => isHis(name) && !stored.includes(name))
      )
        this.#fail(`${page.name}: is out of sight, and doesn't bring what it has`);
    }
  }

  /** He founds his city. */
  async begin(): Promise<void> {
    const page = await this.#look(this.#open(this.#devices[0] as Device));
    await this.#pass(MINUTE_MS);
    if (page) this.#leave(page);
  }

  /** He looks at each of his pages once more, and then all is known. */
  async end(): Promise<void> {
    if (this.#start) await this.#clock.during(this.#start);
    for (const device of this.#devices) {
      Object.assign(device.line, GOOD, { back: this.#clock.now });
      for (const page of device.pages.length ? device.pages : [this.#open(device)]) {
        this.#at = await this.#look(page);
        if (!this.#at) return this.#fail('he is kept out');
        await this.#pass(MINUTE_MS);
        this.#at.hide(true);
        this.#at = null;
        await this.#pass(MINUTE_MS);
      }
    }
    const { stored, orders, halves } = this.week;
    for (let n = 1; n <= this.#given; n++)
      if (!stored.includes(`server ${n}`)) this.#fail(`the server's order ${n} was never carried out`);
    if (this.#tabs > 1) return;
    const untold = (deeds: readonly Deed[]): Deed[] =>
      goneOf(deeds, stored).filter(({ name }) => !this.#told.has(name));
    for (const { name } of untold(orders)) this.#fail(`${name} is gone without a word`);
    const looks = untold(halves).map(({ look }) => look);
    for (const look of looks)
      if (looks.filter((one) => one === look).length > UNTOLD)
        this.#fail(`some minutes of look ${look} are gone without a word`);
  }

  close(): void {
    for (const { net } of this.#pages) net?.close();
  }
}

async function signIn({ accounts }: RealGame['play']): Promise<string> {
  const lord = { mode: 'register', name: 'Ada', pass: 'stronghold', age: 1 } as const;
  const answer = await accounts.operations.passwordSignIn(null, lord, '127.0.0.1');
  return (answer as { token: string }).token;
}

/** The same seed gives the same week, of which a few days may do. */
export async function liveWeek(seed: number, days = 7): Promise<Week> {
  const endThread = await useOneThread(seed);
  const clock = new HandClock(Date.UTC(2030, 0, 7) + seed * WEEK_MS);
  const undo = [endThread, () => clock.end(), markOrders(), useTabs()];
  const game = new RealGame();
  way.join = () => game.join();
  server.base = 'http://game';
  try {
    await clock.during(game.open());
    const life = new Life(seed, clock, game, await signIn(game.play));
    credentials.name = 'Ada';
    await life.begin();
    for (const until = clock.now + days * DAY_MS; clock.now < until && !life.week.fault; ) {
      await life.visit();
      await life.rest();
    }
    if (!life.week.fault) await life.end();
    life.close();
    return life.week;
  } finally {
    await clock.during(game.close());
    for (const end of undo) end();
    server.base = credentials.name = '';
  }
}
