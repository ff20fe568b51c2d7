import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { WEEK_MS } from '../../core/spans';
import { server } from '../../net/address';
import { call, callOp } from '../../net/api';
import type { OpArgs, Outcome } from '../../net/calls';
import { writeDraft } from '../../net/drafts';
import type { TokenOps, TokenWalletOps } from '../../net/records/token';
import type { RefusalArea } from '../../net/refusals';
import { nativeBuild } from '../../settings/power';
import type { Action } from '../../windows/action';
import type { Behind } from '../../windows/doors';
import { refusalText } from '../../windows/kit/refusals';
import { lookWords } from '../../windows/token/format';
import { PORTAL_PATH, tokenWalletHtml } from '../../windows/token/wallet';
import type { Shell } from '../context';

/** The lord's tokens: the wallet in the management window, and what its buttons do. */

/** Buttons that are pressed twice. */
const ASKING: readonly string[] = ['tokBuy', 'tokMBuy', 'tokABuy', 'tokPropose'];

/** A browser lets a page open a window only while the finger is still on the button. */
async function portal(): Promise<void> {
  const page = window.open('', '_blank');
  const answer = await callOp('tokWalletOp', 'portal', {});
  const code = answer.err === undefined && answer.code ? `#c=${encodeURIComponent(answer.code)}` : '';
  const address = `${server.base}${PORTAL_PATH}${code}`;
  if (page) {
    page.opener = null;
    page.location.href = address;
  } else location.href = address;
}

/** Tells of each look that somebody has bought, also while its lord was away. */
function tellSales({ session, ui }: Shell): void {
  for (const { t: at, d, k, info: look = '' } of session.news.last.tok?.log ?? []) {
    if (k !== 'market' || d <= 0) continue;
    const text = said('tok.toast.sold', { name: lookWords(look), n: d / 1000 });
    ui.tell({ k: `sale ${at}`, rank: 'word', text, until: at + WEEK_MS });
  }
}

export function parvelite(shell: Shell): Behind<'tok'> | undefined {
  const { session, ui, root, watchId } = shell;
  if (watchId !== null) return;
  const info = () => session.news.last.tok ?? null;
  const site = `${new URL(server.base || location.origin).host}${PORTAL_PATH}`;
  let armed = '';
  let mail = false;

  /** What is typed beside a button, or anywhere in the wallet. */
  function typed(name: string, near?: Element): string {
    const form = near?.closest('.tk-form') ?? ui.leftBody;
    return form.querySelector<HTMLInputElement>(`[name="${name}"]`)?.value.trim() ?? '';
  }
  const ticked = (name: string): boolean =>
    ui.leftBody.querySelector<HTMLInputElement>(`[name="${name}"]`)?.checked === true;

  function show(err: string | undefined, area: RefusalArea, done: string): void {
    if (err) ui.toast(refusalText(area, err), 'err');
    else if (done) ui.toast(t(done), 'ok');
    ui.dirty = true;
  }

  async function op<O extends keyof TokenOps>(name: O, args: OpArgs<TokenOps[O]>, done: string): Promise<boolean> {
    const { err }: Outcome = await callOp('tokOp', name, args as OpArgs<TokenOps[O]>);
    show(err, 'token', done);
    return !err;
  }

  async function wallet<O extends keyof TokenWalletOps>(
    name: O,
    args: OpArgs<TokenWalletOps[O]>,
    done: string,
  ): Promise<void> {
    const { err }: Outcome = await callOp('tokWalletOp', name, args);
    if (!err) mail = false;
    show(err, 'wallet', done);
  }

  async function buy(id: string): Promise<void> {
    const { err } = await call('tokBuyOp', { id });
    show(err === 'net' ? 'bad' : err, 'token', 'tok.toast.bought');
  }

  /** True with the second press of the same button. */
  function sure(key: string): boolean {
    const again = armed === key;
    armed = again ? '' : key;
    return again;
  }

  type Act = (value: string, element?: Element) => unknown;
  const ACTS: Readonly<Record<string, Act>> = {
    tokTerms: () => {
      if (!ticked('tkterms') || !ticked('tkage')) return ui.toast(t('tok.terms.need'), 'err');
      return op('terms', { v: 1 }, 'tok.terms.ok');
    },
    tokBuy: (id) => sure(id) && buy(id),
    tokMBuy: (id) => sure(`mk:${id}`) && op('mbuy', { id: Number(id) }, 'tok.toast.mbuy'),
    tokList: (id, button) => op('list', { item: Number(id), pvn: Number(typed('tkmk', button)) }, 'tok.toast.list'),
    tokUnlist: (id) => op('unlist', { id: Number(id) }, 'tok.toast.unlist'),
    tokVote: (value) => {
      const [id, k] = value.split(':').map(Number);
      return op('vote', { id: id ?? 0, k: k ?? 0 }, 'tok.toast.voted');
    },
    tokPropArm: (id) => {
      armed = `p:${id}`;
    },
    async tokPropose(id, button) {
      const made = await op('propose', { id: Number(id), text: typed('tkprop', button) }, 'tok.toast.proposed');
      // Refused words can be changed.
      if (made) writeDraft(`motion${id}`, null);
      if (made && armed === `p:${id}`) armed = '';
    },
    tokABuy: (item) => sure(`av:${item}`) && op('abuy', { item }, 'tok.toast.abuy'),
    tokDonate: (_, button) => op('donate', { n: Number(typed('tkdon', button)) }, 'tok.toast.donated'),

    tokWMail(_, button) {
      const [pass, code] = [typed('tkpass', button), typed('tkcode', button)];
      const entries = { mail: typed('tkmail', button), ...(pass && { pass }), ...(code && { code }) };
      return wallet('mail', entries, 'tok.w.toast.sent');
    },
    tokWVerify: (_, button) => wallet('verify', { code: typed('tkcode', button) }, 'tok.w.toast.ok'),
    tokWResend: () => wallet('resend', {}, 'tok.w.toast.sent'),
    tokWChangeCode: () => wallet('oldCode', {}, 'tok.w.toast.sent'),
    tokWEdit() {
      mail = !mail;
    },
    tokWCancel: () => wallet('cancel', {}, 'tok.w.toast.cancel'),
    tokPortal: portal,
  };

  /** Any other button takes back what was asked for. */
  const pressed =
    (name: string, act: Act): Action =>
    (value, element) => {
      if (!ASKING.includes(name)) armed = '';
      void act(value, element);
      ui.dirty = true;
    };

  tellSales(shell);
  session.listen('tok', () => {
    ui.dirty = true;
    tellSales(shell);
  });
  return {
    info,
    actions: Object.fromEntries(Object.entries(ACTS).map(([name, act]) => [name, pressed(name, act)])),
    html() {
      const k = info();
      if (!k) return tokenWalletHtml(null);
      const now = session.serverNow();
      return tokenWalletHtml({ k, own: root.cosm.own, web: !nativeBuild, armed, site, mail, now });
    },
  };
}
