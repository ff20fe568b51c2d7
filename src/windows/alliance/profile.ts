import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { momentFormat } from '../../core/timefmt';
import { allyLevelBonus } from '../../game/online/alliance';
import type { AllianceProfile } from '../../net/records/alliance';
import { cxChip, cxColumns, cxWinTop, shareText, splitEmoji } from '../kit/kit';
import { applyButton, coolingText, hallTooLow, waitsText } from './outside';
import {
  type AllianceView,
  btn,
  byRole,
  head,
  LOADING,
  line,
  nameHtml,
  roleIcon,
  roleText,
  type ShownProfile,
  stats,
} from './view';

/** The card of an alliance that everybody can read. */

/** What a level gives, as a sentence. */
export function bonusText(level: number) {
  const { def, march, cap } = allyLevelBonus(level);
  return t('ally.bonus', { def: shareText(def), march: shareText(march), n: cap });
}

/** When it was founded. */
const dateText = {
  long: momentFormat({ day: 'numeric', month: 'long', year: 'numeric' }),
  short: momentFormat({ day: 'numeric', month: 'short', year: 'numeric' }),
} as const;

function figures(v: AllianceView, ally: AllianceProfile): string {
  const { level, n, max, leader, created, fame, pw, req } = ally;
  if (v.cards) {
    return stats(
      v,
      ['⭐', t('proto.al.lv'), level],
      ['👥', splitEmoji(t('ally.tab.members'))[1], `${n}/${max}`],
      ['🏆', t('proto.al.fame'), fmtNum(fame)],
      ['💪', t('proto.al.power'), fmtNum(pw)],
      ['🏰', t('proto.al.req'), req || '—', { alert: reqTooHigh(v, ally) }],
      ...(leader ? [['👑', splitEmoji(roleText('leader'))[1], esc(leader.name)] as const] : []),
    );
  }
  const parts = [
    t('ally.brief', { lv: level, n, max }),
    leader && t('ally.prof.leader', { name: esc(leader.name) }),
    t('ally.prof.since', { date: dateText.long(created) }),
  ];
  return `<p>${parts.filter(Boolean).join(' · ')}</p>`;
}

const reqTooHigh = (v: AllianceView, ally: AllianceProfile): boolean => !v.state.ally && hallTooLow(v, ally);

function joinButtons(v: AllianceView, ally: AllianceProfile): string {
  const { id, n, max, leader } = ally;
  const { state, me } = v;
  if (state.ally?.id === id) return `<span class="muted">${t('ally.prof.mine')}</span>`;
  const write = leader && leader.id !== me;
  const letter = write
    ? btn(v, 'dm', leader.id, `✉️ ${t('ally.prof.dmLead')}`, { more: { n: leader.name }, cls: 'blue' })
    : '';
  if (state.ally) return letter;
  if (state.invites.some((other) => other.id === id)) {
    return btn(v, 'join', id, t('ally.join'), { cls: 'gold', dis: coolingText(v) }) + letter;
  }
  if (state.applied.includes(id)) {
    const waits = waitsText(ally);
    return `<small>(${t('ally.appliedTag')})${waits && ` · ${waits}`}</small> ${btn(v, 'unapply', id, t('ally.unapply'))}${letter}`;
  }
  if (n >= max) return `<small>${t('ally.fullTag')}</small>${letter}`;
  return applyButton(v, ally) + letter;
}

function bodyHtml(v: AllianceView, ally: AllianceProfile): string {
  const { about, req, level, n, max, fame, pw } = ally;
  const need = req > 0 ? t('ally.req.hall', { n: req }) : t('ally.req.none');
  const members = [...ally.members]
    .sort((a, b) => byRole(a, b) || b.hall - a.hall || b.top - a.top)
    .map((member) => {
      const { role, hall, top, face } = member;
      return line(
        lordPicture(face, roleIcon(role) || (face ? '' : '•')),
        nameHtml(member),
        t('ally.prof.mem', { hall, top }),
      );
    });
  return [
    figures(v, ally),
    `<p class="atext">${about ? esc(about) : t('ally.about.none')}</p>`,
    `<p><b>${t('ally.req.label')}:</b> ${need}</p>`,
    reqTooHigh(v, ally) ? `<p class="bad">${t('ally.prof.reqLow', { n: req })}</p>` : '',
    v.cards ? '' : `<p>${t('ally.prof.stats', { fame: fmtNum(fame), pw: fmtNum(pw) })}</p>`,
    `<p class="muted">${t('ally.prof.bonus')}: ${bonusText(level)}</p>`,
    `<div class="acts">${joinButtons(v, ally)}</div>`,
    head(t('ally.prof.members', { n, max })),
    cxColumns(members),
  ].join('');
}

export function profileHtml(v: AllianceView, shown: ShownProfile): string {
  const ally = typeof shown === 'string' ? null : shown;
  const name = ally ? `🛡️ [${esc(ally.tag)}] ${esc(ally.name)}` : `🛡️ ${t('ally.prof.open')}`;
  const chip = ally ? cxChip('📅', dateText.short(ally.created)) : '';
  const top = v.cards ? cxWinTop(name, chip, 'y', { info: false, close: 'profClose' }) : `<h2>${name}</h2>`;
  const body = ally ? bodyHtml(v, ally) : shown === 'err' ? `<p class="bad">${t('ally.prof.err')}</p>` : LOADING();
  const close = v.cards ? '' : `<div class="acts">${btn(v, 'profClose', '', t('ui.common.close'))}</div>`;
  return top + body + close;
}
