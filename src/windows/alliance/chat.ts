import { t } from '../../core/i18n';
import type { Outcome } from '../../net/calls';
import type { AllianceState } from '../../net/records/alliance';
import type { ChatHistory, ChatMessage, ChatOps } from '../../net/records/chat';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarState } from '../../net/records/war';
import { pageClock } from '../../net/serverclock';
import { readSetting, writeSetting } from '../../settings/store';
import { isTouchScreen } from '../../settings/uiscale';
import { costly } from '../action';
import { morphHtml } from '../kit/morph';
import { refusalText } from '../kit/refusals';
import { onPress } from '../press';
import { placeIn } from '../stepback';
import type { ToastKind } from '../uitypes';
import { type Overlay, putOnTop } from '../window';
import { CHANNELS, CHAT_PARTS, chatHtml, muteText, REASONS } from './chathtml';
import { allyErrText } from './errors';
import { CHAT_CATEGORIES, type ChatCategory, chatCategory, isNewsKey, type MapTarget, sysText } from './systext';
import { type Partner, UnsaidLines } from './unsaid';

/** The chat: the world, the alliance, and lords among themselves. */

type Channel = ChatMessage['ch'];
type ReportReason = ChatOps['reportUser']['reason'];

/** Lines that a channel keeps. */
const KEPT = 150;
/** So near to its end the list follows new lines. */
const STICKS = 40;
/** A newcomer is left in peace at first, and then told no more than one thing every while. */
const NEWS_QUIET_MS = 60_000;
const NEWS_GAP_MS = 90_000;
const FILTER_STORE = 'vd_chatf';

interface ChatHost {
  /** The player; 0 before the server has told. */
  me(): number;
  now(): number;
  ally(): AllianceState;
  war(): WarState | null;
  /** He has a city in the New Realm. */
  grown(): boolean;
  /** Something lies over the city. */
  busy(): boolean;
  toast(text: string, kind?: ToastKind): void;
  /** Until when he has read a channel, on whatever page and device; nothing before he has. */
  heard(ch: Channel): number | undefined;
  read(ch: Channel, until: number): void;
  history(): Promise<ChatHistory | null>;
  /** False when nothing could be sent. The line comes back with its `ref`. */
  send(ch: Channel, text: string, to: number | undefined, ref: string): boolean;
  block(user: number, on: boolean): Promise<Outcome>;
  report(user: number, reason: ReportReason, msg: number): Promise<Outcome>;
  befriend(user: number, name: string): void;
  /** Operations of the alliance, one at a time. */
  decide(what: 'pin' | 'unpin' | 'invite', id: number, done: string): void;
  joinRally(id: number): void;
  target(target: MapTarget): void;
  reinforce(city: number): void;
  /** The war for the Sky Keeps. */
  openKeeps(): void;
  /** Battles of his alliance. */
  fields(): readonly FieldEntry[];
  /** Where he names his heroes for one of them; 0 for whichever he wants. */
  openFields(battle: number): void;
  watchField(id: number): void;
  /** What the buttons show has changed. */
  changed(): void;
}

type Act = (value: string, button: HTMLElement) => void;

interface Picked {
  readonly id: number;
  readonly name: string;
  /** The line that was tapped, 0 for none. */
  readonly msg: number;
}

/** His alliance, 0 for none. */
const idOf = ({ ally }: AllianceState): number | undefined => (ally === null ? 0 : ally?.id);

function readFilter(): Set<ChatCategory> {
  const stored = (readSetting(FILTER_STORE) ?? '').split(',');
  return new Set(CHAT_CATEGORIES.filter((id) => stored.includes(id)));
}

export class ChatPanel implements Overlay {
  readonly el = document.createElement('div');
  readonly lines: Record<Channel, ChatMessage[]> = { w: [], a: [], p: [] };
  ch: Channel = 'w';
  readonly hide = readFilter();
  filtOpen = false;
  pick: Picked | null = null;
  reporting = false;
  /** Whom a private line goes to. */
  dm: Partner | null = null;
  /** He has chosen him, or written to him since the chat was opened; otherwise it is whoever has written last. */
  chosen = false;
  readonly unsaid: UnsaidLines;
  readonly #loaded = new Set<Channel>();
  readonly #shown = new Map<string, string>();
  readonly #born = pageClock();
  /** The first line that was new when the channel was opened. */
  #fresh: ChatMessage | undefined;
  /** A line that a window has put into the field for him. */
  #ready = '';
  #newsAt = 0;
  /** Nothing before the server has told. */
  #allyId: number | undefined;
  /** How many lords he doesn't want to hear. */
  #blocked: number;
  #pressed = false;

  constructor(readonly host: ChatHost) {
    this.unsaid = new UnsaidLines(host.send, (ref) => this.#refuse(ref, t('ally.chat.offline')));
    // What the last page has left in the field is there at once.
    this.ch = this.unsaid.lines.at(-1)?.ch ?? 'w';
    this.el.id = 'chat';
    this.el.className = 'panel';
    this.el.innerHTML = CHAT_PARTS();
    document.body.append(this.el);
    this.#allyId = idOf(host.ally());
    this.#blocked = host.ally().blocked.length;
    this.el.addEventListener('pointerdown', () => {
      this.#pressed = true;
    });
    for (const end of ['pointerup', 'pointercancel']) {
      addEventListener(end, () => {
        if (!this.#pressed) return;
        this.#pressed = false;
        // What came meanwhile; the click itself is still to be heard.
        setTimeout(() => this.render());
      });
    }
    onPress(this.el, 'y', (action, value, button) => this.#acts[action]?.(value, button));
    placeIn(this.el, () => this);
    this.el.addEventListener('submit', (event) => {
      event.preventDefault();
      this.#submit();
    });
    this.el.addEventListener('input', () => this.#written());
    // The game's own keys are no business of somebody who writes.
    this.el.addEventListener('keydown', (event) => {
      event.stopPropagation();
      if (event.key === 'Escape') this.close();
    });
    void this.load();
  }

  // Overlay

  readonly name = 'chat';

  get isOpen(): boolean {
    return this.el.classList.contains('show');
  }
  open(): void {
    this.toggle(true);
  }
  close(): void {
    this.toggle(false);
  }

  toggle(show = !this.isOpen): void {
    if (show) {
      // It opens where somebody has written to him.
      if (!this.unread(this.ch)) this.ch = (['p', 'a'] as const).find((ch) => this.unread(ch)) ?? this.ch;
      this.#open();
    } else {
      this.#clearReady();
      this.el.classList.remove('show', 'qopen');
      this.chosen = false;
      this.pick = null;
      this.reporting = false;
      this.host.changed();
    }
  }

  #open(): void {
    this.el.classList.add('show');
    putOnTop(this);
    this.#fresh = this.#news(this.ch)[0];
    // While a slow phone was building up the city, the first answer may have come too late.
    if (!this.#loaded.has(this.ch)) void this.load();
    this.#see();
    this.render(true);
    this.#showFresh();
    // On a phone it would bring up the keyboard, over half of what there is to read.
    if (!isTouchScreen()) this.#field.focus({ preventScroll: true });
  }

  /** Where all of his alliance read it, with a line that he may send or change. */
  openAllies(line = ''): void {
    this.#clearReady();
    this.ch = 'a';
    this.pick = null;
    this.#open();
    this.#offer(line);
  }

  /** A line is ready, unless he has begun one of his own. */
  #offer(line: string): void {
    if (this.#field.value) return;
    this.#ready = line;
    this.#field.value = line;
  }

  /** What was ready, and he has neither sent nor changed, is for nobody else. */
  #clearReady(): void {
    if (this.#ready && this.#field.value === this.#ready) this.#field.value = '';
    this.#ready = '';
  }

  openDm(id: number, name: string, line = ''): void {
    this.#clearReady();
    this.dm = { id, name };
    this.chosen = true;
    this.ch = 'p';
    this.pick = null;
    this.#open();
    this.#offer(line);
  }

  /** Unread lines that are meant for the player. */
  dot(): number {
    return this.unread('a') + this.unread('p');
  }

  // Lines

  get #field(): HTMLInputElement {
    return this.el.querySelector('input[name=msg]') as HTMLInputElement;
  }

  unread(ch: Channel): number {
    return this.#news(ch).length;
  }

  /** Lines that he hasn't read. What he has answered he has read, on whatever device that was. */
  #news(ch: Channel): ChatMessage[] {
    const lines = this.lines[ch];
    const own = lines.filter(({ from = 0 }) => from > 0 && from === this.host.me()).at(-1);
    const since = this.host.heard(ch) ?? own?.time ?? 0;
    return lines.filter((line) => line.time > since && this.#counts(line));
  }

  /** Scrolls back as far as what is new, with a little of what was said before it. */
  #showFresh(): void {
    const element = this.#fresh && this.el.querySelector(`#cm${this.#fresh.ch}${this.#fresh.id}`);
    if (!element) return;
    const above = element.getBoundingClientRect().top - this.#list.getBoundingClientRect().top - STICKS;
    if (above < 0) this.#list.scrollTop += above;
  }

  #see(): void {
    const last = this.lines[this.ch].at(-1);
    if (last) this.host.read(this.ch, last.time);
    this.host.changed();
  }

  /** Private lines and one's own can't be hidden. */
  shows(line: ChatMessage): boolean {
    const me = this.host.me();
    return line.ch === 'p' || (me > 0 && line.from === me) || !this.hide.has(chatCategory(line));
  }

  #counts = (line: ChatMessage): boolean => line.from !== this.host.me() && this.shows(line);
  #reads = (ch: Channel): boolean => this.isOpen && this.ch === ch;

  /** Takes the server's last lines. */
  async load(): Promise<void> {
    const history = await this.host.history();
    if (!history) return;
    for (const ch of CHANNELS) {
      for (const line of history[ch]) this.#hearOwn(line);
      this.#loaded.add(ch);
      const told = new Set(history[ch].map(({ id }) => id));
      const all = [...history[ch], ...this.lines[ch].filter(({ id }) => !told.has(id))];
      // What he must hear of comes with the last lines, however old it is: as read it counts only where he can read it.
      this.lines[ch] = all.sort((a, b) => a.id - b.id).slice(-Math.max(KEPT, history[ch].length));
      // A newcomer needn't catch up with all that others have talked about.
      if (ch !== 'p' && this.host.heard(ch) === undefined) this.host.read(ch, history[ch].at(-1)?.time ?? 1);
    }
    if (this.ch === 'a' && !this.host.ally().ally) this.ch = 'w';
    if (this.isOpen) {
      this.#fresh ??= this.#news(this.ch)[0];
      this.#see();
    }
    this.host.changed();
    this.render(true);
    this.#showFresh();
  }

  /** The connection is back. */
  onReconnect(): void {
    this.unsaid.sayAgain();
    void this.load();
  }

  /** What has come back as his own is no longer on its way. */
  #hearOwn({ ref }: ChatMessage): void {
    // He needn't send again what has arrived after all.
    if (!ref || this.unsaid.said(ref) !== this.#field.value) return;
    this.#field.value = '';
    this.#written();
  }

  onLine(line: ChatMessage): void {
    this.#hearOwn(line);
    const lines = this.lines[line.ch];
    if (!lines || lines.some(({ id }) => id === line.id)) {
      this.render();
      return;
    }
    lines.push(line);
    if (lines.length > KEPT) lines.shift();
    if (this.#reads(line.ch)) this.#see();
    else this.host.changed();
    this.render();
    this.#tellNews(line);
  }

  /** A newcomer hears what happens in the world, although he doesn't read the chat. */
  #tellNews(line: ChatMessage): void {
    const now = pageClock();
    if (line.ch !== 'w' || !line.sys || !isNewsKey(line.sys) || !this.shows(line)) return;
    if (this.isOpen || this.host.grown() || this.host.busy()) return;
    if (now - this.#born < NEWS_QUIET_MS || now - this.#newsAt < NEWS_GAP_MS) return;
    const text = sysText(line, String);
    if (!text) return;
    this.#newsAt = now;
    this.host.toast(text);
  }

  onError(code: string, until = 0, ref = ''): void {
    this.#refuse(ref, code === 'muted' ? muteText(until, this.host.now()) : refusalText('chat', code));
  }

  #refuse(ref: string, why: string): void {
    this.unsaid.refuse(ref);
    this.host.toast(why, 'err');
    this.render();
  }

  /** Another alliance has other things to talk about. */
  onAlly(state: AllianceState): void {
    const id = idOf(state);
    const before = this.#blocked;
    this.#blocked = state.blocked.length;
    if (id !== this.#allyId) {
      // What was said there before he came isn't for him.
      if (this.#allyId !== undefined) this.host.read('a', this.host.now());
      this.#allyId = id;
      this.lines.a = [];
      this.#loaded.delete('a');
      void this.load();
    } else if (this.#blocked < before) {
      // What somebody has written to him is there again with him.
      void this.load();
    }
    this.render();
  }

  // Writing

  #post(text: string): boolean {
    const line = text.trim();
    if (!line) return false;
    if (this.ch === 'p' && !this.dm) {
      this.host.toast(t('ally.chat.pickDm'), 'err');
      return false;
    }
    if (this.ch === 'a' && !this.host.ally().ally) {
      this.onError('noally');
      return false;
    }
    const sent = this.unsaid.say(this.ch, line, this.dm);
    if (!sent) this.host.toast(t('ally.chat.offline'), 'err');
    else if (this.ch === 'p') this.chosen = true;
    return sent;
  }

  #submit(): void {
    if (!this.#post(this.#field.value)) return;
    this.#ready = '';
    this.#field.value = '';
    this.#written();
    this.render(true);
  }

  /** Another text stands in the field. */
  #written(): void {
    this.unsaid.write(this.ch, this.#field.value, this.dm);
  }

  /** What didn't get through stands in the field again, as soon as that is free. */
  #takeBack(): void {
    const line = this.#field.value ? undefined : this.unsaid.takeBack(this.ch, this.chosen ? this.dm : null);
    if (!line) return;
    this.dm = line.dm ?? this.dm;
    this.#field.value = line.text;
    this.#written();
  }

  /** With whom he has talked last. */
  get #partner(): Partner | null {
    const { from = 0, name = '?', to = 0, toName = '?' } = this.lines.p.at(-1) ?? {};
    const last = from === this.host.me() ? { id: to, name: toName } : { id: from, name };
    return last.id ? last : null;
  }

  /** A private answer goes to whoever has written last, unless he has chosen somebody or writes one already. */
  #answer(): void {
    const writes = this.unsaid.typedIn === 'p' || this.el.classList.contains('qopen');
    if (this.ch !== 'p' || this.chosen || writes) return;
    this.dm = this.#partner;
    // What he had begun to write elsewhere is for him, too.
    if (this.#field.value) this.#written();
  }

  // Buttons

  /** Does something with the lord whose name was tapped, and lets go of him. */
  #withPick(step: (pick: Picked) => void): void {
    const { pick } = this;
    this.pick = null;
    this.reporting = false;
    this.render(true);
    if (pick) step(pick);
  }

  async #block({ id, name }: Picked, on: boolean): Promise<void> {
    const { err } = await this.host.block(id, on);
    if (err) return this.host.toast(allyErrText(err), 'err');
    this.host.toast(t(on ? 'ally.toast.blocked' : 'ally.toast.unblocked', { name }), 'ok');
    if (on) for (const ch of CHANNELS) this.lines[ch] = this.lines[ch].filter(({ from }) => from !== id);
    this.render(true);
  }

  async #report({ id, name, msg }: Picked, value: string): Promise<void> {
    const reason = REASONS.find((one) => one === value) ?? 'other';
    const { err } = await this.host.report(id, reason, msg);
    if (!err) return this.host.toast(t('ally.report.ok', { name }), 'ok');
    this.host.toast(refusalText('report', err), 'err');
  }

  #filter(category: string): void {
    const id = CHAT_CATEGORIES.find((one) => one === category);
    if (!id) return;
    if (!this.hide.delete(id)) this.hide.add(id);
    writeSetting(FILTER_STORE, [...this.hide].join(','));
    this.render(true);
  }

  #quick(text: string): void {
    if (!this.#post(text)) return;
    this.el.classList.remove('qopen');
    this.render(true);
  }

  /** The costly ones close the card that they stand on, or say something. */
  readonly #acts: Readonly<Record<string, Act>> = {
    chatClose: () => this.close(),
    ch: (value) => {
      this.#clearReady();
      this.ch = CHANNELS.find((ch) => ch === value) ?? 'w';
      this.pick = null;
      this.el.classList.remove('qopen');
      this.#fresh = this.#news(this.ch)[0];
      this.#see();
      this.render(true);
      this.#showFresh();
    },
    filt: (value) => {
      this.filtOpen = value === '1' || !this.filtOpen;
      this.render();
    },
    fcat: (value) => this.#filter(value),
    name: (value, { dataset }) => {
      const id = Number(value);
      if (!id || id === this.host.me()) return;
      this.pick = { id, name: dataset['n'] ?? '?', msg: Number(dataset['m']) || 0 };
      this.reporting = false;
      this.render();
    },
    pickClose: () => this.#withPick(() => {}),
    pickReport: () => {
      this.reporting = !this.reporting;
      this.render();
    },
    report: costly((reason) => this.#withPick((pick) => void this.#report(pick, reason))),
    pickDm: () => this.#withPick(({ id, name }) => this.openDm(id, name)),
    pickBlock: costly(() => this.#withPick((pick) => void this.#block(pick, true))),
    pickUnblock: costly(() => this.#withPick((pick) => void this.#block(pick, false))),
    pickFriend: () => this.#withPick(({ id, name }) => this.host.befriend(id, name)),
    pickInvite: costly(() =>
      this.#withPick(({ id, name }) => this.host.decide('invite', id, t('ally.toast.invited', { name }))),
    ),
    pickPin: costly(() =>
      this.#withPick(({ msg }) => {
        if (msg) this.host.decide('pin', msg, t('ally.toast.pinned'));
      }),
    ),
    unpin: () => this.host.decide('unpin', 0, t('ally.toast.unpinned')),
    quick: () => {
      const follows = this.#atEnd();
      this.el.classList.toggle('qopen');
      this.render(follows);
    },
    qsend: costly((key) => this.#quick(t(key))),
    qemo: costly((emoji) => this.#quick(emoji)),
    dmClear: () => {
      this.chosen = false;
      this.dm = this.#partner;
      this.render();
    },
    joinRally: (id) => this.host.joinRally(Number(id)),
    akin: (city, { dataset: { w, k } }) =>
      this.host.target({ city: Number(city), ...(w && { boss: Number(w) }), ...(k && { nest: Number(k) }) }),
    help: (city) => this.host.reinforce(Number(city)),
    field: (id) => this.host.watchField(Number(id)),
    keep: () => this.host.openKeeps(),
    sign: (battle) => this.host.openFields(Number(battle)),
  };

  // Drawing

  get #list(): HTMLElement {
    return this.el.querySelector('.clist') as HTMLElement;
  }
  #atEnd(): boolean {
    const { scrollHeight, scrollTop, clientHeight } = this.#list;
    return scrollHeight - scrollTop - clientHeight <= STICKS;
  }

  /** `end` shows the last line, wherever the player had scrolled. */
  render(end = false): void {
    if (!this.isOpen) return;
    this.#takeBack();
    this.#answer();
    const follows = end || this.#atEnd();
    for (const [part, html] of Object.entries(chatHtml(this))) {
      // A button under the finger stays what it is; the next line brings the rest.
      if (this.#shown.get(part) === html || (this.#pressed && !end)) continue;
      this.#shown.set(part, html);
      const element = this.el.querySelector(`.${part}`);
      if (element) morphHtml(element, html);
    }
    if (follows) this.#list.scrollTop = this.#list.scrollHeight;
  }
}
