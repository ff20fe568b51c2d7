import { esc } from '../../core/esc';
import { fmtNum, t, UI_LANG } from '../../core/i18n';
import { HOUR_MS } from '../../core/spans';
import { keepName } from '../../core/tables/keep';
import {
  STAKE_TIERS,
  stakeTierIcon,
  TERMS_PAGE_PATH,
  TOKEN_GATE,
  TOKEN_TITLES,
  tokenTitleIcon,
} from '../../core/tables/tuning';
import { fmtWhen } from '../../core/timefmt';
import { DIG_LEVEL, DIG_SHIFT_MS } from '../../game/keep/dig';
import { EARLY_HOURS, TOKEN_PLACES, type TokenEntry, type TokenState, type TokenWallet } from '../../net/records/token';
import { barHtml, cxColumns, cxHead, cxLine } from '../kit/kit';
import { councilHtml, foundationHtml } from './council';
import { fmtTokDay, fmtToken, fmtWeight, lookInfo, shortAddr } from './format';
import { marketHtml, shopHtml, showcaseHtml } from './market';
import { field, note, section, tokenButton, type WalletView } from './pieces';

/** A lord's Parvelite: what he has, how it is earned, what it buys. */

/** The page that takes a one-time code and lets a lord out of the game with his tokens. */
export const PORTAL_PATH = '/portal/';
const TOKEN_RISKS = ['invest', 'value', 'tech', 'keys', 'final', 'law', 'rules', 'test'] as const;
/** Days that earnings wait before they can leave, and the least that can. */
const WARM_DAYS = 7;
const WITHDRAW_MIN = 100;
const DIG = { lv: DIG_LEVEL, h: DIG_SHIFT_MS / HOUR_MS } as const;

/** The page has both languages, and opens in the one that its link names. */
const link = (text: string): string =>
  `<a class="tk-link" href="${TERMS_PAGE_PATH}#${UI_LANG}-" target="_blank" rel="noopener">${text}</a>`;

// Head

/** The title that the lord has, and what the next one asks for. */
function tokenTitleLine({ title = '', ore, earned }: TokenState): string {
  const at = TOKEN_TITLES.findIndex(({ id }) => id === title);
  const next = TOKEN_TITLES[(at < 0 ? TOKEN_TITLES.length : at) - 1];
  const name = (id: string) => t(`tok.ttl.${id}`);
  const own = at < 0 ? '' : `<b>${tokenTitleIcon(title)} ${name(title)}</b>`;
  if (!next) return own;
  const words = { icon: next.icon, name: name(next.id) };
  const more =
    next.ore === undefined
      ? t('tok.ttl.nextPvn', { ...words, have: fmtToken(earned), n: fmtToken((next.pvn ?? 0) * 1000) })
      : t('tok.ttl.nextOre', { ...words, have: fmtNum(ore), n: fmtNum(next.ore) });
  return [own, more].filter(Boolean).join(' · ');
}

const GATE_REASONS = ['terms', 'age', 'hall', 'realm', 'email', 'flag'];

export function earnGateHtml({ gate }: Pick<TokenState, 'gate'>): string {
  if (gate.ok) return note(`✅ ${t('tok.gate.ok')}`, 'good');
  const { why = '', until = 0 } = gate;
  const key = GATE_REASONS.includes(why) ? why : 'bot';
  const n = key === 'age' ? TOKEN_GATE.days : key === 'hall' ? TOKEN_GATE.hall : TOKEN_GATE.flagDays;
  return note(`🔒 ${t(`tok.gate.${key}`, { n, when: fmtTokDay(until) })}`, 'bad') + note(t('tok.gate.why'));
}

function headHtml(k: TokenState): string {
  return `<section class="asec tk-head">${[
    cxHead(`🌠 ${t('tok.title')}`, `<b class="tk-n">${fmtToken(k.n)} <small>PVN</small></b>`),
    note(t('tok.desc')),
    `<p><small class="muted">${t('tok.totals', { e: fmtToken(k.earned), s: fmtToken(k.spent) })}</small></p>`,
    note(tokenTitleLine(k), ''),
    k.test ? note(`🧪 ${t('tok.test')}`, 'tk-test') : '',
    k.on ? '' : note(`⏸️ ${t('tok.off')}`, 'bad'),
    k.on && k.terms < 1 ? '' : earnGateHtml(k),
  ].join('')}</section>`;
}

const legalLine = (): string => `<div class="howbox">${t('tok.legal')} ${link(t('tok.terms.full'))}</div>`;

export function termsFormHtml({ terms, test }: TokenState): string {
  const risks = TOKEN_RISKS.filter((risk) => risk !== 'test' || test).map(
    (risk) => `<li>${t(`tok.terms.r.${risk}`)}</li>`,
  );
  const box = (name: string, text: string): string => `<label><input type="checkbox" name="${name}"> ${text}</label>`;
  return `<section class="asec tk-terms tk-form">${[
    cxHead(`⚠️ ${t('tok.terms.title')}`),
    terms > 0 ? note(t('tok.terms.again'), 'bad') : '',
    note(t('tok.terms.lead'), ''),
    `<ul class="tk-risk">${risks.join('')}</ul>`,
    note(link(`📜 ${t('tok.terms.full')}`), ''),
    box('tkterms', t('tok.terms.read')),
    box('tkage', t('tok.terms.age')),
    `<div class="acts">${tokenButton('tokTerms', 1, t('tok.terms.accept'), 'gold')}</div>`,
  ].join('')}</section>`;
}

// Wallet and withdrawal

const codeField = (): string =>
  field('tkcode', 'maxlength="6" inputmode="numeric" autocomplete="one-time-code"', t('tok.w.codePh'));

function mailForm({ pass, emailOk }: TokenWallet): string {
  const rest = emailOk === true;
  const labelled = (label: string, input: string): string => `<label>${t(label)} ${input}</label>`;
  return `<div class="tk-form tk-mailf tk-mailbox">${[
    labelled('tok.w.mailLbl', field('tkmail', 'type="email" maxlength="120"', t('tok.w.mailPh'))),
    pass
      ? labelled(
          'tok.w.passLbl',
          field('tkpass', 'type="password" maxlength="72" autocomplete="current-password"', t('tok.w.passPh')),
        )
      : '',
    rest ? labelled('tok.w.oldCodeLbl', codeField()) + tokenButton('tokWChangeCode', '', t('tok.w.send')) : '',
    tokenButton('tokWMail', '', t(rest ? 'tok.w.change' : 'tok.w.link'), 'gold'),
  ].join('')}</div>`;
}

function mailHtml({ k: { w }, mail }: WalletView): string {
  const { email = '', emailOk } = w;
  const head = `<p><b>${t('tok.w.mail')}</b> <small class="muted">${t('tok.w.mailDesc')}</small></p>`;
  const change = tokenButton('tokWEdit', '', t('tok.w.change'));
  if (!email) return head + mailForm(w);
  const more = mail ? mailForm(w) : '';
  if (emailOk) {
    const about = mail ? note(`<small>${t('tok.w.changeNote')}</small>`) : '';
    return `${head}<p>${t('tok.w.mailOk', { mail: esc(email) })} ${change}</p>${more}${about}`;
  }
  const verify = tokenButton('tokWVerify', '', t('tok.w.verify'), 'gold');
  const again = tokenButton('tokWResend', '', t('tok.w.resend'));
  return `${head}<p>${t('tok.w.mailWait', { mail: esc(email) })}</p><div class="fradd tk-form">${codeField()}${verify}${again}${change}</div>${more}`;
}

function stakeTierLine({ stake = 0, tier = 0 }: TokenWallet): string {
  const at = STAKE_TIERS.findIndex((row) => row.tier === tier);
  const next = STAKE_TIERS[(at < 0 ? STAKE_TIERS.length : at) - 1];
  const own = at < 0 ? '' : `<b>${t('tok.st.have', { icon: stakeTierIcon(tier), name: t(`tok.st.${tier}`) })}</b>`;
  const words = next && { icon: next.icon, name: t(`tok.st.${next.tier}`), have: fmtToken(stake), n: fmtNum(next.min) };
  const line = [own, words ? t('tok.st.next', words) : ''].filter(Boolean).join(' · ');
  return note(line, '') + note(`<small>${t('tok.st.desc', { h: EARLY_HOURS })}</small>`);
}

const HOLDS = ['off', 'bridge', 'wallet', 'pending', 'email', 'flag', 'hold', 'session'];

function withdrawalHtml({ wd, harvest, stake }: TokenWallet): string {
  const { hold = '', until = 0, can = 0, warm = 0, left = 0, fee = 0 } = wd ?? {};
  const small = (text: string): string => `<p><small>${text}</small></p>`;
  return [
    HOLDS.includes(hold) ? note(`🔒 ${t(`tok.w.hold.${hold}`, { when: fmtWhen(until) })}`, 'bad') : '',
    note(t('tok.w.can', { can: fmtToken(can), warm: fmtToken(warm), left: fmtToken(left) }), ''),
    harvest?.cum
      ? small(
          t('tok.w.harvest', {
            cum: fmtToken(harvest.cum),
            claimed: fmtToken(harvest.claimed),
            live: fmtToken(harvest.live),
          }),
        )
      : '',
    stake ? small(t('tok.w.stake', { n: fmtToken(stake) })) : '',
    note(`<small>${t('tok.w.rules', { d: WARM_DAYS, min: WITHDRAW_MIN, fee: fmtWeight(fee * 100) })}</small>`),
  ].join('');
}

export function walletHtml(view: WalletView): string {
  const { w } = view.k;
  const title = cxHead(`🔐 ${t('tok.w.title')}`);
  // Nothing can be linked, withdrawn or staked yet.
  if (w.wd?.hold === 'off') return section(title, note(`🔒 ${t('tok.w.hold.off')}`, ''));
  const { totp, addr, pending } = w;
  const address = addr
    ? t('tok.w.addr', { addr: `<code title="${esc(addr)}">${esc(shortAddr(addr))}</code>` })
    : t('tok.w.noAddr');
  const moving = pending
    ? `${note(t('tok.w.pending', { addr: esc(shortAddr(pending.addr)), when: fmtWhen(pending.at) }), 'bad')}${tokenButton('tokWCancel', '', t('tok.w.cancel'), 'red')}`
    : '';
  const portal = view.web
    ? `<p>${t('tok.w.portal')} ${tokenButton('tokPortal', '', t('tok.w.portalLink'), 'gold')}</p>`
    : note(t('tok.w.app', { url: esc(view.site) }));
  return section(
    title,
    mailHtml(view),
    note(t('tok.w.totp', { s: t(totp ? 'tok.w.on' : 'tok.w.off') }), ''),
    note(address, ''),
    moving,
    withdrawalHtml(w),
    stakeTierLine(w),
    portal,
  );
}

// Earning

function weekHtml({ week, mine }: TokenState): string {
  const { emit, got, cap } = week;
  const dug = mine && {
    keep: keepName(mine.keep),
    ore: fmtNum(mine.ore),
    total: fmtNum(mine.total),
    est: fmtToken(mine.est),
  };
  return section(
    cxHead(`📅 ${t('tok.week.title')}`),
    note(t('tok.week.emit', { n: fmtNum(emit) }), ''),
    note(t('tok.week.cap', { got: fmtToken(got), cap: fmtToken(cap) }), ''),
    barHtml(cap ? (100 * got) / cap : 0),
    dug ? note(`⛏️ ${t('tok.week.mine', dug)}`, '') : '',
    note(t('tok.week.note')),
  );
}

const WAYS = { mine: '⛏️', kboss: '🐲', wboss: '💀', war: '🏰', season: '🏆', moon: '🌕' } as const;

function waysHtml(): string {
  const places: Readonly<Record<string, number>> = TOKEN_PLACES;
  const cards = Object.entries(WAYS).map(([way, icon]) =>
    cxLine(icon, t(`tok.way.${way}.t`), t(`tok.way.${way}.d`, { ...DIG, n: places[way] ?? 0 })),
  );
  return section(cxHead(t('tok.way.title')), cxColumns(cards));
}

// What has moved

function entryHtml({ t: time, d, k, info = '' }: TokenEntry): string {
  const amount = d >= 0 ? `<b class="good">+${fmtToken(d)}</b>` : `<b class="bad">−${fmtToken(-d)}</b>`;
  const about =
    k === 'shop' || k === 'market' ? esc(lookInfo(info)) : ['vakif', 'nick', 'vote'].includes(k) ? esc(info) : '';
  return `<div><span class="muted">${fmtWhen(time)}</span> ${amount} ${t(`tok.k.${k}`)}${about && ` · ${about}`}</div>`;
}

function logHtml({ log }: TokenState): string {
  if (!log.length) return section(note(t('tok.log.none')));
  return section(cxHead(`📜 ${t('tok.log.title')}`), `<div class="log">${log.map(entryHtml).join('')}</div>`);
}

/** The whole wallet; whoever hasn't accepted the terms sees little more than them. */
export function tokenWalletHtml(view: WalletView | null): string {
  if (!view) return note(t('tok.loading'));
  const { k } = view;
  if (k.on && k.terms < 1) return headHtml(k) + termsFormHtml(k) + legalLine();
  return [
    headHtml(k),
    walletHtml(view),
    weekHtml(k),
    waysHtml(),
    k.vit ? showcaseHtml(view, k.vit) : '',
    shopHtml(view),
    k.mk ? marketHtml(view, k.mk) : '',
    k.polls?.length ? councilHtml(view, k.polls) : '',
    k.av ? foundationHtml(view, k.av) : '',
    logHtml(k),
    legalLine(),
  ].join('');
}
