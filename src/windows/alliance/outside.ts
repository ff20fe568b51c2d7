import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { hallLevel } from '../../core/state/city';
import { durationText } from '../../core/timefmt';
import {
  ALLY_FOUND,
  ALLY_NAME,
  ALLY_TAG_LENGTH,
  foundingHeld,
  foundingPrice,
  isNewFounder,
} from '../../game/online/alliance';
import type { AllianceSummary } from '../../net/records/alliance';
import { cxLines, cxWinTop, muted } from '../kit/kit';
import { incomeNote, oldCityPays } from '../kit/labels';
import { type AllianceView, btn, clothHtml, columns, head, line, signBtn, stats, tileBtn } from './view';

/** The window of a lord who belongs to no alliance: who wants him, whom he could join, and one of his own. */

/** Whether the price of an alliance will rise, and until when it doesn't. */
function risesText({ home }: Pick<AllianceView, 'home'>): string {
  if (foundingHeld(home)) return t('ally.found.held');
  const early = hallLevel(home) < ALLY_FOUND.hall && isNewFounder(home);
  return t(early ? 'ally.found.growsTo' : 'ally.found.grows', { n: ALLY_FOUND.hall });
}

/** Left an alliance a short while ago: he can't join or found one now. */
export const coolingText = ({ state, now }: Pick<AllianceView, 'state' | 'now'>) =>
  state.cd > now ? t('ally.cdNote', { time: durationText(state.cd - now) }) : '';

export const hallTooLow = ({ home }: Pick<AllianceView, 'home'>, { req }: Pick<AllianceSummary, 'req'>): boolean =>
  hallLevel(home) < req;

/** Why he can't apply to this one now. */
export const applyBlock = (v: AllianceView, ally: Pick<AllianceSummary, 'req'>) =>
  coolingText(v) || (hallTooLow(v, ally) ? t('ally.err.req') : '');

const hallText = (req: number) => t('ally.req.hall', { n: req });

/** Whose answer whoever has applied waits for. */
export const waitsText = ({ admits }: Pick<AllianceSummary, 'admits'>): string =>
  admits ? t('ally.waits', { name: esc(admits) }) : '';

/** The name is for the word that it was sent. */
export const applyButton = (v: AllianceView, { id, req, admits = '' }: AllianceSummary): string =>
  btn(v, 'apply', id, t('ally.apply'), { cls: 'green', dis: applyBlock(v, { req }), more: { n: admits } });

function allianceLine(v: AllianceView, ally: AllianceSummary, right: string, applied = false): string {
  const { id, tag: short, name, level, n, max, req } = ally;
  const link = `<a class="lnk" role="button" tabindex="0" data-y="prof" data-v="${id}" title="${esc(t('ally.prof.open'))}">[${esc(short)}] ${esc(name)}</a>`;
  const need = req > 0 ? ` · <span${hallTooLow(v, ally) ? ' class="bad"' : ''}>🏰 ${hallText(req)}</span>` : '';
  const brief = t('ally.brief', { lv: level, n, max });
  const tag = applied ? ` <small>(${t('ally.appliedTag')})</small>` : '';
  const waits = applied && waitsText(ally);
  const note = brief + need + (waits ? ` · ${waits}` : '');
  return line(lordPicture(ally.face, clothHtml(ally)), link + tag, note, right);
}

const joinButton = (v: AllianceView, { id }: AllianceSummary): string =>
  btn(v, 'join', id, t('ally.join'), { cls: 'gold', dis: coolingText(v) });

function invitation(v: AllianceView, ally: AllianceSummary): string {
  return allianceLine(v, ally, joinButton(v, ally) + signBtn(v, 'decline', ally.id, '✖', t('ally.decline')));
}

function listedAlliance(v: AllianceView, ally: AllianceSummary): string {
  const { id, n, max } = ally;
  if (v.state.applied.includes(id)) {
    return allianceLine(v, ally, btn(v, 'unapply', id, t('ally.unapply')), true);
  }
  if (n >= max) return allianceLine(v, ally, `<small>${t('ally.fullTag')}</small>`);
  // Whoever is called is in at once.
  if (v.state.invites.some((one) => one.id === id)) return allianceLine(v, ally, joinButton(v, ally));
  return allianceLine(v, ally, applyButton(v, ally));
}

function listHtml(v: AllianceView): string {
  const { list, listErr } = v;
  const top = head(t('ally.list'), signBtn(v, 'refresh', '', '⟳', t('ally.list')));
  if (listErr) return `${top}<p class="bad">${t('ally.listErr')}</p>`;
  if (!list) return top + muted(t('ally.loading'));
  if (!list.length) return top + muted(t('ally.listNone'));
  return top + cxLines(list.map((ally) => listedAlliance(v, ally)));
}

/** Whoever can pay for an alliance is asked, and whoever finds none. */
export const offersFounding = (v: AllianceView): boolean =>
  v.offered ||
  v.list?.length === 0 ||
  (hallLevel(v.home) >= ALLY_FOUND.hall && v.home.treasury >= foundingPrice(v.home));

function foundingForm(v: AllianceView): string {
  const price = foundingPrice(v.home);
  // What is held is no longer so many hours of it.
  const byIncome = price > ALLY_FOUND.least && !foundingHeld(v.home);
  const low = hallLevel(v.home) < ALLY_FOUND.hall;
  const short = v.home.treasury < price;
  const cost = t(byIncome ? 'ally.found.cost' : 'ally.found.costLeast', {
    n: price,
    h: ALLY_FOUND.minutes / 60,
  });
  const needs = v.cards
    ? stats(
        v,
        [
          '🏰',
          t('proto.al.hall'),
          ALLY_FOUND.hall,
          { alert: low, title: t('ally.found.hall', { n: ALLY_FOUND.hall }) },
        ],
        ['💰', t('proto.al.cost'), fmtNum(price), { alert: short, title: cost }],
      )
    : `<p><span${low ? ' class="bad"' : ''}>${t('ally.found.hall', { n: ALLY_FOUND.hall })}</span> · <span${short ? ' class="bad"' : ''}>${cost}</span></p>`;
  const dis = coolingText(v) || (low && t('ally.err.hall', { n: ALLY_FOUND.hall })) || (short && t('ally.err.gold'));
  const caption = v.cards ? t('proto.al.found') : t('ally.found.btn');
  return [
    head(t('ally.found.title')),
    `<div class="fradd"><input id="aname" name="aname" maxlength="${ALLY_NAME.most}" autocomplete="off" placeholder="${esc(t('ally.found.name'))}"><input id="atag" name="atag" class="atag" maxlength="${ALLY_TAG_LENGTH}" autocomplete="off" placeholder="${esc(t('ally.found.tag'))}"></div>`,
    muted(t('ally.found.alone')),
    muted(`${t('ally.found.rules', { ...ALLY_NAME, tag: ALLY_TAG_LENGTH })} ${t('ally.found.keeps')}`),
    needs,
    v.cards && byIncome ? `${incomeNote(price, ALLY_FOUND.minutes)} · ` : '',
    `<small class="muted">${risesText(v)} ${t('ally.found.who')}</small>`,
    `<small class="muted"> ${oldCityPays(v.home)}</small>`,
    `<div class="acts">${tileBtn(v, 'found', '', '🏰', caption, { cls: v.cards ? 'up' : 'gold', dis, cost: price })}</div>`,
  ].join('');
}

function foundingLater(v: AllianceView): string {
  const key = hallLevel(v.home) >= ALLY_FOUND.hall ? 'rira.ally.gold' : 'rira.ally.later';
  return muted(`${t(key, { n: ALLY_FOUND.hall, cost: foundingPrice(v.home) })} ${risesText(v)}`);
}

/** Lords from whom the player wants to hear nothing. */
export function blockedHtml(v: AllianceView): string {
  const { blocked } = v.state;
  if (!blocked.length) return '';
  const list = blocked.map(({ id, name }) => {
    const free = v.cards ? signBtn(v, 'unblock', id, '✖', t('ally.unblock')) : btn(v, 'unblock', id, t('ally.unblock'));
    return line('🚫', esc(name), '', free);
  });
  return head(t('ally.blocked')) + cxLines(list);
}

export function outsideHtml(v: AllianceView): string {
  const { invites } = v.state;
  const title = `🤝 ${t('ally.title')}`;
  const top = v.cards ? cxWinTop(title, '', 'y') : `<h2>${title}</h2>`;
  const block = coolingText(v);
  const wait = block && `<p class="bad">${block}</p>`;
  const called = invites.length ? head(t('ally.invites')) + cxLines(invites.map((ally) => invitation(v, ally))) : '';
  const list = listHtml(v);
  const founding = offersFounding(v) ? foundingForm(v) : '';
  const body = founding
    ? v.cards
      ? columns(v, called + list, founding)
      : called + founding + list
    : called + list + foundingLater(v);
  const close = v.cards ? '' : `<div class="acts">${btn(v, 'close', '', t('ui.common.close'))}</div>`;
  return top + muted(t('ally.desc')) + wait + body + blockedHtml(v) + close;
}
