import { fieldBattleWindow } from '../../core/calendar';
import { esc } from '../../core/esc';
import { ownsCosmetic } from '../../core/formulas/cosmrules';
import { capital, fmtNum, fmtPct, t } from '../../core/i18n';
import { DAY_MS, WEEK_MS } from '../../core/spans';
import { durationText, hoursText } from '../../core/timefmt';
import { FEUD, FEUD_DAYS, SUNDAY } from '../../game/online/alliance';
import { mayEnter } from '../../game/online/entry';
import { isRaceTheme, kindName, RACE_KINDS, RACE_THEME_ICON, raceKinds, themeName } from '../../game/online/race';
import { FEUD_BANNER, FEUD_FINAL_SHARE } from '../../game/online/season';
import type { AllianceRecord, BloodFeud } from '../../net/records/alliance';
import { cxDesc } from '../kit/kit';
import { type AllianceView, clothHtml, head, note, percent, realmsIn, signBtn } from './view';

/** The feud of the week: one alliance against another of its size. */

const MONDAY = 0;
/** Of what scores, so much is named. */
const DEEDS = 4;
const finalHours = ({ now }: AllianceView) => hoursText(fieldBattleWindow(now));
const TONES: Readonly<Record<string, string>> = { w: 'good', l: 'bad' };

function historyHtml({ hist }: BloodFeud): string {
  if (!hist.length) return '';
  const weeks = hist.map(
    ({ tag, us, them, res }) =>
      `<span class="cxdc">[${esc(tag)}] ${fmtNum(us)}–${fmtNum(them)} <b class="${TONES[res] ?? ''}">${t(`feud.res.${res}`)}</b></span>`,
  );
  return `<p>${t('feud.hist')}</p><div class="cxdcs">${weeks.join('')}</div>`;
}

/** Before the first point a table says nothing: it is folded away. */
const isBlank = ({ total, bonus, me }: BloodFeud): boolean =>
  [total.us, total.them, bonus.us, bonus.them, me].every((points) => points === 0);

/** Two banners, and between them how the feud stands. */
function versusHtml(ally: AllianceRecord): string {
  const { total, foe } = ally.feud;
  const { us, them } = total;
  const tone = us === them ? '' : us > them ? 'good' : 'bad';
  const share = us + them > 0 ? percent(us, us + them) : 50;
  const name = foe?.bot ? t('feud.botFoe') : esc(foe?.name);
  return `<div class="versus">${clothHtml(ally)}<b class="${tone}">${t('feud.us')} ${fmtNum(us)}</b><div class="bar red"><i class="us" style="width:${share}%"></i></div><b>${fmtNum(them)} [${esc(foe?.tag)}] ${name}</b><span class="cloth foe"></span></div>`;
}

function tableHtml({ days, wd, bonus, total }: BloodFeud): string {
  const cell = (day: number, side: 'us' | 'them'): string => {
    const scored = days.find((one) => one.wd === day);
    return scored ? fmtNum(scored[side]) : '–';
  };
  const row = (side: 'us' | 'them'): string =>
    `<tr><th>${t(`feud.${side}`)}</th>${FEUD_DAYS.map((day) => `<td>${cell(day, side)}</td>`).join('')}<td>${fmtNum(bonus[side])}</td><td><b>${fmtNum(total[side])}</b></td></tr>`;
  const heads = FEUD_DAYS.map((day) => `<th${day === wd ? ' class="goldc"' : ''}>${t(`feud.wd.${day}`)}</th>`);
  return `<table class="fdays"><tr><th></th>${heads.join('')}<th>${t('feud.bonus')}</th><th>${t('feud.total')}</th></tr>${row('us')}${row('them')}</table>`;
}

/** What scores now, what to do for it, and what it brings. */
function scoringHtml(v: AllianceView, { theme, themeEnd }: BloodFeud): string {
  if (!isRaceTheme(theme)) return '';
  const time = durationText(themeEnd - v.now);
  const deeds = raceKinds(theme)
    .slice(0, DEEDS)
    .map((kind) => `${RACE_KINDS[kind].icon} ${kindName(kind)}`);
  const now = t('feud.now', { icon: RACE_THEME_ICON[theme], theme: themeName(theme), time });
  return ` · <b class="goldc">${now}</b><br>${t('feud.do', { deeds: deeds.join(' · '), akce: FEUD.akce })}`;
}

function duelHtml(v: AllianceView, ally: AllianceRecord): string {
  const { feud } = ally;
  const { res, wd, next, end, raids, me, final } = feud;
  const over = res !== undefined || wd === SUNDAY;
  const tuesday = next - WEEK_MS + DAY_MS;
  const running =
    wd === MONDAY
      ? `<b>${t('feud.soon', { time: durationText(tuesday - v.now) })}</b>`
      : capital(t('feud.left', { time: durationText(end - v.now) })) + scoringHtml(v, feud);
  const state = over
    ? `${res ? `<b class="${TONES[res] ?? ''}">${t(`feud.res.${res}`)}</b> · ` : ''}${t('feud.done', { time: durationText(next - v.now) })}`
    : running;
  const got = final > 0 ? ` · ${t('feud.finalGot', { n: fmtNum(final) })}` : '';
  // In a feud with the Lords' Army nobody meets his rival in the field.
  const finalRule = feud.foe?.bot
    ? t('feud.finalBot', {
        ...finalHours(v),
        pct: fmtPct(100 * FEUD_FINAL_SHARE.other),
        n: fmtNum(FEUD_FINAL_SHARE.otherMin),
        army: fmtPct(100 * FEUD_FINAL_SHARE.ai),
        least: fmtNum(FEUD_FINAL_SHARE.aiMin),
      })
    : t('feud.final', {
        ...finalHours(v),
        pct: fmtPct(100 * FEUD_FINAL_SHARE.rival),
        n: fmtNum(FEUD_FINAL_SHARE.rivalMin),
      });
  const lastDay = mayEnter('field', realmsIn(ally)) ? `<p>${capital(finalRule)}</p>` : '';
  const hints = over
    ? ''
    : `${lastDay}${note(v, t('feud.bonusHint', { raid: FEUD.raid, max: FEUD.raids, field: FEUD.field, keep: fmtNum(FEUD.keep) }))}`;
  const points = `${tableHtml(feud)}<p>${t('feud.raids', { us: raids.us, them: raids.them })} · ${t('feud.me', { n: fmtNum(me) })}${got}</p>`;
  return [versusHtml(ally), `<p>${state}</p>`, v.cards && isBlank(feud) ? cxDesc(points) : points, hints].join('');
}

export function feudHtml(v: AllianceView, ally: AllianceRecord): string {
  const { feud } = ally;
  const { cups, streak, best, foe, next } = feud;
  const prize = ownsCosmetic(v.home, FEUD_BANNER)
    ? t('feud.banner')
    : streak > 0
      ? t('feud.bannerNext', { n: Math.max(1, FEUD.streak - streak) })
      : '';
  const time = durationText(next - v.now);
  // Whoever has lords enough by now was founded, or grew, after Monday's pairing.
  const waiting =
    ally.n >= FEUD.members ? t('feud.wait', { time }) : t('feud.none', { n: FEUD.members, days: FEUD.days, time });
  const won = t('feud.cups', { n: cups, s: streak, b: best });
  return [
    head(`⚔️ ${t('feud.title')}`, signBtn(v, 'feud', '', '⟳', t('feud.title'))),
    cups || best ? `<p>${won}${prize && ` · ${prize}`}</p>` : note(v, won),
    historyHtml(feud),
    foe ? duelHtml(v, ally) : `${note(v, t('feud.desc', finalHours(v)))}<p>${waiting}</p>`,
    note(v, t('feud.rw', { akce: FEUD.akce, n: FEUD.least, s: FEUD.streak })),
  ].join('');
}
