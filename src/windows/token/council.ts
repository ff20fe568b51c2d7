import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { VAULT_ITEMS } from '../../core/tables/tuning';
import { fmtWhen } from '../../core/timefmt';
import { DONATION_MIN, MOTION_PVN, type TokenFoundation, type TokenPoll } from '../../net/records/token';
import { barHtml, cxColumns, cxHead, cxLine } from '../kit/kit';
import { typedText } from '../kit/typed';
import { fmtToken, fmtWeight, monthName, showcaseSetName } from './format';
import { buyButton, field, note, section, tokenButton, type WalletView } from './pieces';

/** What lords decide and buy together: the Realm Council and the foundations of the alliances. */

function optionHtml(view: WalletView, poll: TokenPoll, i: number, open: boolean): string {
  const { id, kind, opts, done, win, mine, my } = poll;
  const { gate } = view.k;
  const { text, w, n, by } = opts[i] as TokenPoll['opts'][number];
  const all = opts.reduce((sum, one) => sum + one.w, 0) || 1;
  // The showcases take turns where nobody has voted; any other question then has no winner.
  const won = done && win === i && (w > 0 || kind === 'vit');
  const chosen = mine === i;
  const name = `${won ? '🏆 ' : ''}${kind === 'vit' ? showcaseSetName(text) : esc(text)}`;
  const author = by ? `${t('tok.poll.by', { name: esc(by) })} · ` : '';
  let vote = chosen ? '<small class="good">✓</small>' : '';
  if (open && view.web && my > 0)
    vote = tokenButton(
      'tokVote',
      `${id}:${i}`,
      t(chosen ? 'tok.poll.voted' : 'tok.poll.vote'),
      chosen ? 'gold' : '',
      chosen || !gate.ok,
    );
  const figures = `${author}${t('tok.poll.w', { w: fmtWeight(w), n })}${barHtml((100 * w) / all)}`;
  return cxLine(won ? '🏆' : '🗳️', name, figures, vote, `tk-opt${won ? ' win' : ''}${chosen ? ' on' : ''}`);
}

function motionForm({ armed, k }: WalletView, id: number): string {
  if (armed !== `p:${id}`)
    return tokenButton('tokPropArm', id, `✍️ ${t('tok.poll.prop', { n: MOTION_PVN })}`, '', !k.gate.ok);
  const typed = `value="${esc(typedText(`motion${id}`))}" data-draft="motion${id}"`;
  const input = field('tkprop', `type="text" maxlength="60" ${typed}`, t('tok.poll.propPh'));
  return `<div class="fradd tk-form" id="tkprop${id}">${input}${tokenButton('tokPropose', id, t('tok.poll.propSure', { n: MOTION_PVN }), 'red', false, true)}</div>`;
}

function pollHtml(view: WalletView, poll: TokenPoll): string {
  const { id, kind, month, q = '', opts, done, to, propose } = poll;
  const open = !done && to > view.now;
  const title = kind === 'vit' ? t('tok.poll.vit', { month: month ? monthName(month) : '' }) : esc(q);
  return [
    cxHead(title, `<small>${t(open ? 'tok.poll.ends' : 'tok.poll.ended', { when: fmtWhen(to) })}</small>`),
    cxColumns(opts.map((_, i) => optionHtml(view, poll, i, open))),
    open && propose && view.web ? motionForm(view, id) : '',
  ].join('');
}

export function councilHtml(view: WalletView, polls: readonly TokenPoll[]): string {
  const my = polls[0]?.my ?? 0;
  let barred = '';
  if (!view.k.gate.ok) barred = `🔒 ${t('tok.poll.gate')}`;
  else if (my <= 0) barred = t('tok.poll.noW');
  return section(
    cxHead(`🏛️ ${t('tok.poll.title')}`),
    note(t(view.web ? 'tok.poll.desc' : 'tok.poll.app')),
    `<p><small>${t('tok.poll.my', { w: fmtWeight(my) })}</small></p>`,
    note(barred),
    ...polls.map((poll) => pollHtml(view, poll)),
  );
}

// The Alliance Foundation

function adornment(view: WalletView, { staff, n, ...active }: TokenFoundation, key: keyof typeof VAULT_ITEMS): string {
  const { icon, pvn, days } = VAULT_ITEMS[key];
  const until = Number(active[key]) || 0;
  const on = until > view.now;
  const state = on ? `<span class="good">${t('tok.av.until', { when: fmtWhen(until) })}</span>` : t('tok.av.offNow');
  const buy = {
    ask: `${on ? '➕' : '🌠'} ${fmtNum(pvn)}`,
    sure: t('tok.av.sure', { n: fmtNum(pvn) }),
    can: view.k.on && n >= pvn * 1000,
  };
  const right = staff && view.web ? buyButton(view, `av:${key}`, 'tokABuy', key, buy) : '';
  return cxLine(icon, t(`tok.av.${key}`), `${t(`tok.av.${key}.d`, { d: days })} · ${state}`, right);
}

export function foundationHtml(view: WalletView, vault: TokenFoundation): string {
  const { tag, n, total, top } = vault;
  const input = field('tkdon', `type="number" min="${DONATION_MIN}" step="1"`, t('tok.av.donPh', { n: DONATION_MIN }));
  const give = `<div class="fradd tk-form">${input}${tokenButton('tokDonate', '', t('tok.av.don'), 'gold', !view.k.on)}</div>`;
  const donors = top.map(({ name, k }, i) => cxLine(`${i + 1}.`, esc(name), '', `<b>${fmtToken(k)}</b>`));
  const keys = Object.keys(VAULT_ITEMS) as (keyof typeof VAULT_ITEMS)[];
  return section(
    cxHead(`🌠 ${t('tok.av.title', { tag: esc(tag) })}`, `<b class="tk-n">${fmtToken(n)} <small>PVN</small></b>`),
    note(t(view.web ? 'tok.av.desc' : 'tok.av.app')),
    `<p><small class="muted">${t('tok.av.total', { n: fmtToken(total) })}</small></p>`,
    cxColumns(keys.map((key) => adornment(view, vault, key))),
    view.web ? give : '',
    donors.length ? cxHead(t('tok.av.top')) + cxColumns(donors) : '',
  );
}
