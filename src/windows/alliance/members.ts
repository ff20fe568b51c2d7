import { lordPicture } from '../../art/pictures/lord';
import { picturesDrawn } from '../../art/pictures/pictures';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { agoText } from '../../core/timefmt';
import { ALLY_ABOUT_MAX, ALLY_REQ_MAX, ALLY_RULES_MAX, LEFT_MS } from '../../game/online/alliance';
import type { AllianceApplicant, AllianceMember, AllianceRecord } from '../../net/records/alliance';
import { cxLines, muted } from '../kit/kit';
import { inPlace } from '../kit/places';
import { typedOver } from '../kit/typed';
import { blockedHtml } from './outside';
import {
  type AllianceView,
  btn,
  byRole,
  clothHtml,
  columns,
  head,
  isStaff,
  line,
  nameHtml,
  roleIcon,
  signBtn,
  type TextBlock,
  tileBtn,
} from './view';

/** What the alliance says of itself, who belongs to it, and who decides about that. */

// Info

const editButton = (v: AllianceView, block: TextBlock): string =>
  v.cards ? signBtn(v, 'edit', block, '✏️', t('ally.edit')) : btn(v, 'edit', block, t('ally.edit'));

const saveButtons = (v: AllianceView, block: TextBlock): string =>
  `<div class="acts">${btn(v, 'save', block, t('ally.save'), { cls: 'gold' })}${btn(v, 'edit', '', t('ally.cancel'))}</div>`;

/** Where officers write; whoever had begun before another has saved is offered his own words. */
function textField(v: AllianceView, block: TextBlock, id: number, saved: string, rows: number, most: number): string {
  const draft = `${block}${id}`;
  const { text, was, older } = typedOver(draft, saved);
  const offer =
    older === null
      ? ''
      : `<div class="acts">${muted(t('draft.older'))}${btn(v, 'draft', block, t('draft.take'))}</div>`;
  return `${offer}<textarea id="a${block}${was}" name="a${block}" data-draft="${draft}" data-was="${was}" rows="${rows}" maxlength="${most}" placeholder="${esc(t(`ally.${block}.ph`))}">${esc(text)}</textarea>`;
}

function rulesHtml(v: AllianceView, { id, role, rules, rulesBy, rulesAt }: AllianceRecord): string {
  const staff = isStaff(role);
  const editing = staff && v.editing === 'rules';
  const top = head(t('ally.rules.title'), staff && !editing ? editButton(v, 'rules') : '');
  const hint = muted(t('ally.rules.hint'));
  if (editing) {
    return top + hint + textField(v, 'rules', id, rules, 8, ALLY_RULES_MAX) + saveButtons(v, 'rules');
  }
  const none = muted(t(staff ? 'ally.rules.noneStaff' : 'ally.rules.none'));
  const by =
    rules && rulesBy ? muted(t('ally.rules.by', { name: esc(rulesBy), ago: agoText(v.now - (rulesAt ?? 0)) })) : '';
  return top + hint + (rules ? `<p class="atext">${esc(rules)}</p>${by}` : none);
}

function aboutHtml(v: AllianceView, { id, role, about, req }: AllianceRecord): string {
  const staff = isStaff(role);
  const editing = staff && v.editing === 'about';
  const look = v.cards ? signBtn(v, 'prof', id, '👁️', t('ally.viewProfile')) : '';
  const top = head(t('ally.about.title'), (staff && !editing ? editButton(v, 'about') : '') + look);
  const hint = muted(t('ally.about.hint'));
  const reqText = (n: number) => (n > 0 ? t('ally.req.hall', { n }) : t('ally.req.none'));
  if (editing) {
    const options = Array.from(
      { length: ALLY_REQ_MAX + 1 },
      (_, n) => `<option value="${n}"${n === req ? ' selected' : ''}>${reqText(n)}</option>`,
    );
    const field = textField(v, 'about', id, about, 4, ALLY_ABOUT_MAX);
    const select = `<label>${t('ally.req.label')} <select id="areq" name="areq">${options.join('')}</select></label>`;
    return top + hint + field + select + saveButtons(v, 'about');
  }
  const text = about ? `<p class="atext">${esc(about)}</p>` : muted(t('ally.about.none'));
  const card = v.cards ? '' : `<div class="acts">${btn(v, 'prof', id, t('ally.viewProfile'))}</div>`;
  return `${top}${hint}${text}<p><b>${t('ally.req.label')}:</b> ${reqText(req)}</p>${card}`;
}

/** With fewer members it shows whoever may invite others a free place for them. */
const EMPTY_HALL = 5;

/** The alliance as it stands: its banner, and the lords with their castles, those who are here first. */
function hallHtml(v: AllianceView, ally: AllianceRecord): string {
  if (!picturesDrawn()) return '';
  const { tag, members, role } = ally;
  const lords = [...members]
    .map((one) => (one.id === v.me ? { ...one, online: true } : one))
    .sort((a, b) => Number(b.online) - Number(a.online) || byRole(a, b) || b.fame - a.fame)
    .map(
      (one) =>
        `<span class="seat${one.online ? '' : ' away'}">${lordPicture(one.face, roleIcon(one.role))}<em><i class="adot${one.online ? ' on' : ''}"></i>${esc(one.name)}</em></span>`,
    );
  const more = isStaff(role) && members.length < EMPTY_HALL;
  const free = more
    ? `<button class="seat" data-y="tab" data-v="manage"><i>+</i><em>${t('ally.invite')}</em></button>`
    : '';
  return `<div class="muster">${clothHtml(ally, tag)}${lords.join('')}${free}</div>`;
}

export function infoHtml(v: AllianceView, ally: AllianceRecord): string {
  const { pin } = ally;
  const pinned = !pin
    ? ''
    : v.cards
      ? cxLines([line('📌', esc(pin.name), esc(pin.text), '', 'on')])
      : `${head(t('ally.pinTitle'))}<p><b>${esc(pin.name)}</b> ${esc(pin.text)}</p>`;
  if (v.cards) return hallHtml(v, ally) + pinned + columns(v, rulesHtml(v, ally), aboutHtml(v, ally));
  return rulesHtml(v, ally) + pinned + aboutHtml(v, ally);
}

// Members

function rankButtons(v: AllianceView, own: AllianceRecord['role'], { id, role }: AllianceMember): string {
  const leads = own === 'leader';
  const rank =
    role === 'member' ? btn(v, 'promote', id, `⬆️ ${t('ally.promote')}`) : btn(v, 'demote', id, `⬇️ ${t('ally.demote')}`);
  const kicks = leads || (own === 'officer' && role === 'member');
  return [
    leads ? rank + btn(v, 'lead', id, `👑 ${t('ally.lead')}`) : '',
    kicks ? btn(v, 'kick', id, `✖ ${t('ally.kick')}`) : '',
  ].join('');
}

function memberLine(v: AllianceView, own: AllianceRecord['role'], member: AllianceMember): string {
  const { id, name, role, online, seen, hall, top, fame, donated } = member;
  const mine = id === v.me;
  const dot = `<i class="adot${online ? ' on' : ''}"></i>`;
  const stat = t('ally.memStat', { hall, top, fame: fmtNum(fame), don: fmtNum(donated) });
  // Who looks for a place in a full alliance wants to know who has gone for good.
  const away = !mine && seen && v.now - seen > DAY_MS ? ` · ${t('fr.seen', { ago: agoText(v.now - seen) })}` : '';
  const open = v.open === id;
  const row = line(
    lordPicture(member.face, roleIcon(role) || (member.face ? '' : '•'), online || mine ? '' : 'away'),
    `${dot}${nameHtml(member)}`,
    stat + away,
    mine ? '' : signBtn(v, 'more', id, open ? '▴' : '…', t('ally.more', { name }), { cls: open ? 'on' : '' }),
    mine ? 'on' : '',
  );
  if (!open || mine) return row;
  const more = { n: name };
  const buttons = [
    btn(v, 'dm', id, `✉️ ${t('ally.dm')}`, { more }),
    btn(v, 'help', id, `🤝 ${t('ally.helpTitle')}`),
    v.caravans
      ? btn(v, 'car', id, `🐫 ${t('car.ally.btn')}`, { more, dis: !member.realm && t('fr.err.theirrealm') })
      : '',
    rankButtons(v, own, member),
  ];
  return `${row}<div class="appmore"><div class="acts">${buttons.join('')}</div></div>`;
}

export function membersHtml(v: AllianceView, ally: AllianceRecord): string {
  // Whoever reads this is here, even if the list is older than his arrival.
  const known = ally.members.map((one) => (one.id === v.me ? { ...one, online: true } : one));
  const sorted = known.sort((a, b) => byRole(a, b) || Number(b.online) - Number(a.online) || b.fame - a.fame);
  const members = inPlace(v.places, sorted);
  const here = members.filter(({ online }) => online).length;
  const count = `<p><i class="adot on"></i> <b>${here}/${members.length}</b> ${t('proto.al.online')}</p>`;
  // Nobody else can let a friend in, and the leader may be the one who plays least.
  const lonely = ally.role === 'leader' && members.length > 1 && !members.some(({ role }) => role === 'officer');
  const hint = lonely ? muted(t('ally.officers')) : '';
  return (v.cards ? count : '') + hint + cxLines(members.map((member) => memberLine(v, ally.role, member)));
}

// Manage

function applicantLine(v: AllianceView, applicant: AllianceApplicant): string {
  const { id, name, online, time, hall, top, pw, realm, heroes, fame, face } = applicant;
  const open = v.open === id;
  const answer = v.cards
    ? signBtn(v, 'accept', id, '✔', t('ally.accept'), { cls: 'green' }) +
      signBtn(v, 'reject', id, '✖', t('ally.reject'), { cls: 'red' })
    : btn(v, 'accept', id, t('ally.accept'), { cls: 'green' }) + btn(v, 'reject', id, t('ally.reject'));
  const short = t('ally.appShort', { hall, top, pw: fmtNum(pw) });
  const more = `<a class="lnk" role="button" tabindex="0" data-y="more" data-v="${id}">${esc(name)} ${open ? '▴' : '▾'}</a>`;
  const lord = lordPicture(face, '', online ? '' : 'away');
  const row = line(lord || (online ? '🟢' : '⚪'), more, `${agoText(v.now - time)} · ${short}`, answer);
  if (!open) return row;
  const long = t('ally.appLong', { hall, realm: realm ?? '—', heroes, top, pw: fmtNum(pw), fame: fmtNum(fame) });
  const buttons =
    btn(v, 'map', id, `🧭 ${t('ally.appCity')}`) + btn(v, 'dm', id, `✉ ${t('ally.appDm')}`, { more: { n: name } });
  return `${row}<div class="appmore"><p>${long}</p><div class="acts">${buttons}</div></div>`;
}

function applicationsHtml(v: AllianceView, { apps }: AllianceRecord): string {
  const list = apps.length ? cxLines(apps.map((one) => applicantLine(v, one))) : muted(t('ally.appsNone'));
  return head(t('ally.apps', { n: apps.length })) + list;
}

function invitingHtml(v: AllianceView, { invited }: AllianceRecord): string {
  const field = `<input id="ainv" name="ainv" maxlength="20" autocomplete="off" placeholder="${esc(t('ally.inviteName'))}">`;
  const list = invited.map(({ id, name, time }) => {
    const back = v.cards
      ? signBtn(v, 'uninvite', id, '✖', t('ally.uninvite'))
      : btn(v, 'uninvite', id, t('ally.uninvite'));
    return line('📨', esc(name), agoText(v.now - time), back);
  });
  const send = btn(v, 'invite', '', t('ally.inviteBtn'), { cls: 'gold' });
  return `${head(t('ally.invite'))}<div class="fradd">${field}${send}</div>${cxLines(list)}`;
}

function leavingHtml(v: AllianceView, { role, n }: AllianceRecord): string {
  const leads = role === 'leader';
  const buttons = v.cards
    ? tileBtn(v, 'leave', '', '🚪', t('proto.al.leave'), { title: t('ally.leave') }) +
      (leads ? tileBtn(v, 'disband', '', '💥', t('proto.al.disband'), { title: t('ally.disband') }) : '')
    : btn(v, 'leave', '', t('ally.leave'), { cls: 'red' }) +
      (leads ? btn(v, 'disband', '', t('ally.disband'), { cls: 'red' }) : '');
  const h = LEFT_MS / HOUR_MS;
  const stay = `${t(leads ? 'ally.leaveLeader' : 'ally.leaveNote', { h })} ${t('ally.leavePrizes')}`;
  const note = muted(n === 1 ? t('ally.leaveLast', { h }) : stay) + (leads ? muted(t('ally.disbandNote')) : '');
  return `${head(t('ally.leaveTitle'))}${note}<div class="acts">${buttons}</div>`;
}

export function manageHtml(v: AllianceView, ally: AllianceRecord): string {
  const end = leavingHtml(v, ally) + blockedHtml(v);
  return isStaff(ally.role) ? columns(v, applicationsHtml(v, ally) + invitingHtml(v, ally), end) : columns(v, end);
}
