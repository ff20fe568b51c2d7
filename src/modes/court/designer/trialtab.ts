/*
 * Builds the HTML of the trial tab: the result of a trial if the designer has one, the note on
 * unsaved changes, the choice of plan mode, the start keys and the team. trialHtml reads the
 * designer afresh on each call and keeps nothing, so a change shows once the caller asks for the
 * markup again.
 */
import { t } from '../../../core/i18n';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import { COURT_PLAN_MODES } from '../../../game/court/courtgen';
import { siegeOutcome } from '../../../game/court/siege/outcome';
import type { CourtDesigner } from './designer';
import { unsavedHtml } from './layouttab';
import { choice, key, para, row } from './pieces';
import { teamLine } from './teamtabs';
import { TRIAL_SPEEDS, type Trial } from './trial';

/** How the own court holds against the own heroes. */

export const starsHtml = (stars: number): string => `${'★'.repeat(stars)}${'☆'.repeat(3 - stars)}`;

/**
 * The outcome is worked out from the trial's present state, so it can be shown while the battle
 * still runs; the hourglass stays until st.end is set.
 */
function resultHtml({ st, su, speed }: Trial): string {
  const { stars, pct, fallen, back, guardsDown } = siegeOutcome(st, su);
  // A fraction despite its name: 0.496 becomes 49.6 and shows as 50.
  const share = t('kk.ui.pct', { n: Math.round(100 * pct) });
  const time = t('kk.ui.sec', { n: Math.round(st.t) });
  const losses = { fallen: fallen.length, back: back.length, guards: guardsDown.length };
  const speeds = TRIAL_SPEEDS.map((times) => [times, `×${times}`] as const);
  return `<div class="kkdraft"><b class="kkstars">${starsHtml(stars)}</b> ${share} · ${time}${st.end ? '' : ' ⏳'}${para(t('kk.ui.trialRes', losses))}<div class="kkrow">${choice('tspd', speed as (typeof TRIAL_SPEEDS)[number], speeds)}${key('tstop', '', t('kk.ui.trialStop'))}</div></div>`;
}

export function trialHtml(designer: CourtDesigner, city: City, court: Court): string {
  const { trial, planMode, host } = designer;
  const squad = teamLine(designer, city, court);
  const modes = COURT_PLAN_MODES.map(
    (mode) => `<option value="${mode}"${mode === planMode ? ' selected' : ''}>${t(`kk.plan.${mode}`)}</option>`,
  );
  // Without a usable squad both keys are disabled, and the 3D one appears only where the host has
  // a trial view.
  const keys = row(
    key('trial', '', `▶ ${t('kk.ui.trialQuick')}`, { cls: 'gold', dis: squad.no }),
    host.views.trial ? key('trial3d', '', `⚔ ${t('kk.ui.trial3d')}`, { dis: squad.no }) : '',
  );
  return `${trial ? resultHtml(trial) : ''}${unsavedHtml(designer.plan, city, court)}<label class="kkrow"><span>${t('kk.ui.planMode')}</span><select id="kkpm">${modes.join('')}</select></label>${keys}${para(t('kk.ui.trialHint'))}${squad.html}`;
}
