import { hasText, setLanguage, t } from '../../core/i18n';
import { fittingName, GUESSES, NAME_LENGTH, PASSWORD_LENGTH } from '../../core/lordname';
import { credentials } from '../../net/credentials';
import { keptCity, takeOver } from '../../net/handover';
import type { GameSession } from '../../net/session';
import { externalSignIn, type Provider, passwordSignIn } from '../../net/signin';
import { signOut } from '../../net/signout';
import { pageHooks } from '../../net/unanswered';
import type { SessionSnapshot } from '../../net/wire';
import { can } from '../../settings/browser';
import { newestBuild } from '../hud/updatebar';
import { track } from '../news/telemetry';
import { returnHome, setStartMode, startMode, type WatchTarget } from '../restart';
import { googleButton, googleName, googleOffered } from './google';
import { loadSession } from './loading';
import { banNotice } from './notices';
import {
  blindBox,
  type FormState,
  failBox,
  loginBox,
  menuBox,
  missingBox,
  newAccountBox,
  noWatchBox,
  offlineBox,
  oldBox,
  updateBox,
  waitBox,
} from './startforms';
import { loadStartPicture, START_PICTURES } from './startpictures';
import { steam, steamName, steamTicket } from './steam';

/** The first screen of every visit: it ends only with an open session, and every fault on the way leads somewhere. */

export interface StartResult {
  readonly mode: 'mp';
  readonly net: GameSession;
  readonly snap: SessionSnapshot;
  readonly name: string;
  readonly watch: number | null;
  /** Milliseconds for which the player looked at the main menu. */
  readonly wait?: number;
  readonly gate: Gate;
}

/** What is left of the start screen: it stands before the city until that is built. */
interface Gate {
  open(): void;
  /** The city can't be opened: the player may try again or leave his account. */
  fail(reason: string): void;
}

const NAME_ERRORS = ['name', 'rude', 'taken'];

/** Why a form was refused, in the text of its code; `otherwise` is that of codes without one. */
function refusedText(code: string, otherwise = 'net.err.server') {
  const key = `net.err.${code}`;
  const values = { ...(code === 'pass' ? PASSWORD_LENGTH : NAME_LENGTH), n: GUESSES.minutes };
  return hasText(key) ? t(key, values) : t(otherwise);
}

/** For whoever may not know his password any more. */
const withHelp = (text: string): string => `${text} ${t('net.forgot')}`;

function complain(form: HTMLFormElement, text: string): void {
  const line = form.querySelector('.serr');
  if (line) line.textContent = text;
  line?.classList.remove('old');
}

/** The sign-in has had no answer for some seconds, and is asked for again by itself. */
function tellSilence(screen: HTMLElement): void {
  const line = screen.querySelector('.serr, .swait');
  if (!line) return;
  line.textContent = t('net.deed.silent');
  line.classList.remove('old', 'bad');
}

const sincePageStart = (): number => Math.round(performance.now());

/** The gold lies on the new lord's button where nobody has played yet; elsewhere only he ticks the box about his age. */
function leadOn(form: HTMLFormElement): void {
  const age = form.querySelector<HTMLInputElement>('[name=age]');
  const stranger = age !== null && (age.checked || !credentials.name);
  for (const button of form.querySelectorAll<HTMLElement>('[data-k]')) {
    button.classList.toggle('gold', (button.dataset.k === 'register') === stranger);
  }
}

class StartScreen implements Gate {
  readonly root = document.createElement('div');
  provider: Provider = 'steam';
  /** Google's word for who the player is. */
  credential = '';
  picture = -1;
  menuAt = 0;
  /** What was typed last, so that a refusal doesn't cost it. */
  typed = credentials.name;
  aged = false;
  pass = '';
  session: GameSession | null = null;

  constructor(
    readonly watch: WatchTarget | null,
    readonly crossing: boolean,
    readonly greeted: () => void,
    readonly finish: (result: StartResult) => void,
  ) {
    this.root.id = 'start';
    pageHooks.silent = (waits) => waits && tellSilence(this.root);
    this.root.addEventListener('click', (event) => this.#press(event));
    document.body.append(this.root);
    // The portal's light stays before whatever only waits.
    if (!crossing) document.getElementById('boot')?.remove();
  }

  begin(): void {
    if (!can.play()) this.root.innerHTML = oldBox();
    else if (startMode() !== 'mp') this.menu();
    else if (credentials.token) void this.connect();
    else if (steam) this.menu();
    else this.login();
  }

  #press({ target }: MouseEvent): void {
    if (!(target instanceof Element)) return;
    const action = target === this.root ? 'shot' : target.closest<HTMLElement>('[data-a]')?.dataset.a;
    if (action) this.#act(action);
  }

  #act(action: string): void {
    switch (action) {
      case 'shot':
        if (this.picture >= 0) this.shots(true);
        break;
      case 'mp':
        track('mode_pick', { m: 'mp', auto: false, ms: sincePageStart() });
        this.signIn();
        break;
      case 'retry':
        this.signIn();
        break;
      case 'form':
        this.login();
        break;
      case 'menu':
        setStartMode('menu');
        this.menu();
        break;
      case 'home':
        returnHome();
        break;
      case 'link':
        this.login('', true);
        break;
      case 'extNew':
        void this.newAccount({ name: '' });
        break;
      case 'logout':
        void this.#signOut();
        break;
      case 'quit':
        steam?.quit();
        break;
      case 'eye':
        this.#turnEye();
        break;
      case 'reload':
        location.reload();
        break;
      case 'en':
      case 'tr':
        setLanguage(action);
        break;
    }
  }

  /** The way in that suits this player and this build. */
  signIn(): void {
    if (credentials.token) void this.connect();
    else if (steam) void this.external('steam');
    else this.login();
  }

  menu(): void {
    if (!steam) {
      this.signIn();
      return;
    }
    if (!this.menuAt) {
      this.menuAt = performance.now();
      track('start_shown', { ms: sincePageStart() });
    }
    this.shots();
    this.root.innerHTML = menuBox();
  }

  // The city's connection

  async connect(): Promise<void> {
    // Whoever comes through the portal sees its light instead.
    if (!this.crossing) this.shots();
    this.root.innerHTML = waitBox(t('net.connecting'));
    const watch = this.watch?.id ?? null;
    try {
      // The rules of the game come with the session: whoever only looks at the form doesn't wait for them.
      const { connect, resume } = await loadSession().catch(async (error: Error) => {
        // It has come, and this browser can't read it.
        if (error.name === 'SyntaxError') throw new Error('old');
        // There is a server: only a new page knows the names of its files.
        throw (await newestBuild()) ? new Error('missing') : error;
      });
      const left = this.crossing ? takeOver() : null;
      if (left) this.greeted();
      const { net, snap } = left
        ? resume(left)
        : await connect(credentials.token, watch, this.greeted, watch === null ? keptCity() : null);
      setStartMode('mp');
      this.session = net;
      this.root.id = 'gate';
      this.root.innerHTML = waitBox(t('net.waking'));
      const wait = this.menuAt ? { wait: Math.round(performance.now() - this.menuAt) } : {};
      this.finish({ mode: 'mp', net, snap, name: credentials.name, watch, ...wait, gate: this });
    } catch (error) {
      this.#unconnected((error as Error).message);
    }
  }

  #unconnected(cause: string): void {
    if (cause === 'auth') {
      credentials.clear();
      if (steam) void this.external('steam');
      else this.login(withHelp(t('net.err.expired')));
    } else if (cause === 'banned') this.login(banNotice());
    else if (cause === 'update') this.root.innerHTML = updateBox();
    else if (cause === 'old') this.root.innerHTML = oldBox();
    else if (cause === 'missing') this.root.innerHTML = missingBox();
    else if (cause === 'nowatch') this.root.innerHTML = noWatchBox();
    else this.root.innerHTML = offlineBox(t(cause === 'elsewhere' ? 'net.err.elsewhere' : 'net.err.offline'));
  }

  // The gate

  open(): void {
    // One that still comes would only flash.
    this.picture = -1;
    this.root.className += ' out';
    this.root.addEventListener('transitionend', () => this.root.remove());
    // A hidden page has no transitions.
    setTimeout(() => this.root.remove(), 1000);
  }

  fail(reason: string): void {
    this.session?.close();
    this.root.innerHTML = failBox(reason);
  }

  async #signOut(): Promise<void> {
    this.root.innerHTML = waitBox(t('net.connecting'));
    if (this.session && !(await signOut(this.session))) {
      this.root.innerHTML = offlineBox(t('net.err.offline'));
      return;
    }
    setStartMode('menu');
    location.reload();
  }

  // Name and password

  login(error = '', linking = false): void {
    this.shots();
    const google = !linking && googleOffered();
    this.root.innerHTML = loginBox({
      name: this.typed,
      error,
      aged: this.aged,
      remember: credentials.remember,
      linking: linking ? this.provider : null,
      google,
    });
    const form = this.#form((kind) => this.#submitLogin(form, kind, linking));
    this.#field(form, 'remember').addEventListener('change', ({ target }) => {
      credentials.remember = (target as HTMLInputElement).checked;
    });
    this.#field(form, 'pass').value = this.pass;
    leadOn(form);
    form.addEventListener('change', () => leadOn(form));
    // Enter presses the first button, and that signs in: whoever has ticked the box of new lords means the other one.
    form.addEventListener('keydown', (event) => {
      const register = form.querySelector<HTMLElement>('[data-k=register]');
      if (event.key !== 'Enter' || !register || !form.querySelector<HTMLInputElement>('[name=age]')?.checked) return;
      if (!(event.target as Element).matches('input')) return;
      event.preventDefault();
      form.requestSubmit(register);
    });
    this.#field(form, this.typed ? 'pass' : 'name').focus();
    const slot = google && this.root.querySelector<HTMLElement>('.sgoogle');
    if (!slot) return;
    googleButton(slot, t('net.google.btn'), {
      taken: (credential) => {
        this.credential = credential;
        void this.external('google');
      },
      failed: () => this.login(t('net.google.fail')),
    });
  }

  #form(submit: (kind: string | undefined) => void): HTMLFormElement {
    const form = this.root.querySelector('form') as HTMLFormElement;
    // What is missing is told in the form's own line.
    form.noValidate = true;
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      const empty = form.querySelector<HTMLInputElement>('input:invalid');
      if (empty) complain(form, refusedText(empty.name));
      else submit(event.submitter?.dataset.k);
      empty?.focus();
    });
    // Whoever mends what was wrong needn't read it any longer; the line keeps its room, or the buttons would move away
    // from under the press that left the field.
    form.addEventListener('change', () => form.querySelector('.serr')?.classList.add('old'));
    return form;
  }

  #field(form: HTMLFormElement, name: string): HTMLInputElement {
    return form.elements.namedItem(name) as HTMLInputElement;
  }

  #turnEye(): void {
    const field = this.root.querySelector<HTMLInputElement>('[name=pass]');
    if (!field) return;
    const shown = field.type === 'password';
    field.type = shown ? 'text' : 'password';
    field.nextElementSibling?.setAttribute('aria-pressed', String(shown));
  }

  /** Nobody founds a city without having confirmed his age. */
  #oldEnough(form: HTMLFormElement): boolean {
    const box = this.#field(form, 'age');
    this.aged = box.checked;
    if (!this.aged) complain(form, t('net.err.age'));
    box.ariaInvalid = String(!this.aged);
    return this.aged;
  }

  async #submitLogin(form: HTMLFormElement, kind: string | undefined, linking: boolean): Promise<void> {
    const mode = kind === 'register' ? 'register' : 'login';
    credentials.remember = this.#field(form, 'remember').checked;
    this.typed = this.#field(form, 'name').value.trim();
    const pass = this.#field(form, 'pass').value;
    this.pass = pass;
    this.aged = form.querySelector<HTMLInputElement>('[name=age]')?.checked ?? this.aged;
    if (mode === 'register' && !this.#oldEnough(form)) return;
    for (const button of this.root.querySelectorAll('button')) button.disabled = true;
    const credential = linking ? await this.#credential() : '';
    const { token, err = '' } = await passwordSignIn(mode, this.typed, pass, {
      ...(credential && { [this.provider]: credential }),
      ...(mode === 'register' && { age: 1 }),
    });
    if (token) {
      this.pass = '';
      void this.connect();
    } else if (err === 'banned') this.login(banNotice(), linking);
    else {
      // Nobody has played on this device yet: it may be his first visit.
      const first = err === 'wrong' && !linking && !credentials.name;
      const text = refusedText(err) + (first ? ` ${t('net.newHere', { register: t('net.register') })}` : '');
      this.login(err === 'wrong' || err === 'locked' ? withHelp(text) : text, linking);
      if (NAME_ERRORS.includes(err)) this.root.querySelector<HTMLElement>('[name=name]')?.focus();
    }
  }

  // Accounts from outside

  async #credential(): Promise<string> {
    return this.provider === 'google' ? this.credential : steamTicket();
  }

  async external(provider: Provider, name?: string): Promise<void> {
    this.provider = provider;
    this.root.innerHTML = waitBox(t(`net.${provider}.wait`));
    const credential = await this.#credential();
    const { token, err = '' } = credential ? await externalSignIn(provider, credential, name) : { err: provider };
    if (token) void this.connect();
    else if (err === 'new') void this.newAccount({ name: name ?? '' });
    else if (NAME_ERRORS.includes(err)) void this.newAccount({ name: name ?? '', error: refusedText(err) });
    else if (err === 'banned') this.login(banNotice());
    else this.login(refusedText(err, `net.${provider}.fail`));
  }

  async newAccount(state: FormState): Promise<void> {
    const suggested = this.provider === 'google' ? googleName(this.credential) : await steamName();
    const name = state.name || fittingName(suggested);
    this.root.innerHTML = newAccountBox(this.provider, { ...state, name, aged: this.aged }, steam !== undefined);
    const form = this.#form(() => {
      if (this.#oldEnough(form)) void this.external(this.provider, this.#field(form, 'name').value.trim());
    });
    this.#field(form, 'name').focus();
  }

  // Pictures

  shots(advance = false): void {
    if (this.picture >= 0 && !advance) return;
    this.picture = (this.picture + 1) % START_PICTURES.length;
    void this.#show(this.picture);
  }

  async #show(index: number): Promise<void> {
    const picture = START_PICTURES[index] ?? START_PICTURES[0];
    this.root.classList.add('ufk-shots');
    // Without it the hearth's light stays.
    const come = await loadStartPicture(picture).then(
      () => true,
      () => false,
    );
    if (!come || index !== this.picture) return;
    this.root.style.setProperty('--shot', `url("${picture.address}")`);
    this.root.dataset.cap = t(picture.cap);
  }
}

/** Whoever would never see his city is told before he founds it. */
export function tellBlind(): void {
  const form = document.querySelector('#start form');
  const screen = form?.closest('#start');
  if (screen) screen.innerHTML = blindBox();
}

/** Opens the start screen; answers once the session stands, and never fails. `greeted`: the city is on its way, or here. */
export function openStart(watch: WatchTarget | null, crossing: boolean, greeted: () => void): Promise<StartResult> {
  return new Promise((finish) => new StartScreen(watch, crossing, greeted, finish).begin());
}
