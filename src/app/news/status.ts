import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import { durationText, fmtLeft } from '../../core/timefmt';
import type { BattleRecord } from '../../core/types/battlerecord';
import { call } from '../../net/api';
import type { WarMarch, WarState } from '../../net/records/war';
import type { SessionStatus } from '../../net/session';
import { bumpPace } from '../../settings/pacer';
import { openModal } from '../../windows/dialogs/frame';
import { openDoor } from '../../windows/doors';
import { warErrText } from '../../windows/kit/labels';
import type { ToastAction } from '../../windows/uitypes';
import { robberKey } from '../../windows/war/banners';
import { waitsFor } from '../../windows/war/war';
import type { FightDoor, Shell } from '../context';
import type { GameUi } from '../gameui';
import { tellFromAbroad } from '../hud/scene';
import { lookForUpdate } from '../hud/updatebar';
import { banNotice, updateNotice } from '../start/notices';

/** What the player learns of his connection and of those who march against him. */

// The connection

const RELOAD = 'data-act="reloadPage"';
const reloadButton = (): string => `<button class="btn gold" ${RELOAD}>${t('net.reload')}</button>`;

/** Message and way out of a session that has ended; nothing while it may still come back. */
function farewell(status: SessionStatus): { message: string; action: string } | null {
  switch (status) {
    case 'banned':
      return { message: esc(banNotice()), action: reloadButton() };
    case 'update':
      return updateNotice(RELOAD);
    case 'elsewhere':
      return { message: t('net.kicked'), action: reloadButton() };
    case 'auth':
      return { message: t('net.err.expired'), action: reloadButton() };
    default:
      return null;
  }
}

export function onStatus({ ui, leaving }: Shell, status: SessionStatus): void {
  if (status === 'ok' && ui.netNote === t('net.unsaved')) ui.toast(t('ui.toast.saved'), 'ok');
  ui.netNote = status === 'lost' || status === 'unsaved' ? t(`net.${status}`) : '';
  ui.dirty = true;
  // A server that is back may have been updated: rooms that this page has yet to load are gone then.
  if (status === 'ok') void lookForUpdate();
  const end = leaving ? null : farewell(status);
  if (!end) return;
  const { message, action } = end;
  openModal(ui, `<h2>${t('net.title')}</h2><p>${message}</p><div class="acts">${action}</div>`, true);
  // Whatever was ordered from now on would be lost: nothing closes this dialog.
  ui.halted = true;
}

// The war

const LOOK_AGAIN_MS = 1000;

/** Leads to the battle reports. */
export const reportAction = ({ ui }: Shell): ToastAction => ({
  label: t('war.toast.report'),
  run: () => openDoor(ui, 'reports'),
});

/** The newest of the lord's fights against a boss, if its report can be had. */
export async function lastBossFight(fights: FightDoor | null, tier: number): Promise<BattleRecord | null> {
  const answer = await call('fetchWarReports');
  const own = answer.err === undefined && answer.list.find(({ boss, side }) => boss === tier && side === 'att');
  return (own && (await fights?.report(own.id))) || null;
}

/** Leads to that one's report; when it can't be had, to the list of all. */
export const bossReportAction = (shell: Shell, tier: number): ToastAction => ({
  label: t('war.toast.report'),
  async run() {
    const { fights } = shell;
    const fight = await lastBossFight(fights, tier);
    if (fight) fights?.tell(fight);
    else openDoor(shell.ui, 'reports');
  },
});

/**
 * Over the city a card or a flag follows whoever is on his way; over a window only words do. Whoever isn't looking hears of
 * him when he comes back, if he is still on his way.
 */
function alarm({ ui }: Shell, arrive: number, text: (time: string) => string): void {
  const tell = (): void => {
    const left = arrive - ui.serverNow();
    // Nobody speaks over a sheet that he reads in a room.
    if (left > 0 && ui.overlaid && ui.onScreen.reads) setTimeout(tell, LOOK_AGAIN_MS);
    else if (left > 0 && ui.overlaid) ui.toast(text(fmtLeft(left)), 'err');
  };
  if (document.hidden) document.addEventListener('visibilitychange', tell, { once: true });
  else tell();
  playCue('horn');
  bumpPace();
}

/** The marches of a rally are one attack: the first of them speaks for it. */
function isNews(march: WarMarch, war: WarState, before: WarState | null): boolean {
  if (march.kind === 'help' || march.to !== war.me || march.state !== 'out') return false;
  const { id, rally } = march;
  if (rally && war.marches.some((other) => other.rally === rally && other.id < id)) return false;
  return !before?.marches.some((known) => known.id === id || (rally && known.rally === rally));
}

function announceBoss(shell: Shell, { bossIn }: WarState, before: WarState | null): void {
  const boss =
    bossIn && bossIn.arrive !== before?.bossIn?.arrive && MAP_BOSSES.find(({ tier }) => tier === bossIn.tier);
  if (!boss) return;
  alarm(shell, bossIn.arrive, (time) => t('wb.toast.incoming', { boss: `${boss.icon} ${boss.name}`, time }));
}

/** Whoever has just been plundered hears what is left to him: peace for a while, and a raid in return. */
function tellRevenge({ ui }: Shell, { rev = [], shield = 0, now }: WarState, before: WarState | null): void {
  const right =
    before && rev.find(({ foe, until }) => !before.rev?.some((old) => old.foe === foe && old.until === until));
  if (!right || shield <= now) return;
  const go = { label: t('rev.btn'), run: () => ui.act('scoutRaid', String(right.foe)) };
  ui.news(t('rev.toast', { time: durationText(shield - now) }), '', go);
}

/** Calls heroes home who wait for a rally to set out. */
export async function recall(ui: GameUi, march: number): Promise<void> {
  const { err } = await call('recallMarch', { march });
  ui.toast(err ? warErrText(err) : t('ally.toast.recalled'), err ? 'err' : 'ok');
}

/** A shield has gone up before a rally of his: as long as it gathers he can call his heroes home. */
function tellRallyShield({ ui }: Shell, war: WarState, before: WarState | null): void {
  const { now, rallies = [] } = war;
  for (const rally of rallies) {
    const { id, mine, shield = 0, toName: foe } = rally;
    if (!mine || !shield || before?.rallies?.some((old) => old.id === id && old.shield)) continue;
    const waits = waitsFor(rally, war);
    const go = waits && {
      label: t('ally.rally.recall'),
      costs: true as const,
      run: () => ui.act('rallyRecall', String(waits.id)),
    };
    ui.alarm(t('war.toast.rallyShield', { foe, time: durationText(shield - now) }), go);
  }
}

function tellRobbers({ ui }: Shell, { now, robbers = [] }: WarState, before: WarState | null): void {
  for (const { id, car, byName: foe, arrive } of robbers) {
    if (arrive <= now || before?.robbers?.some((old) => old.id === id)) continue;
    const go = { label: t('view.main.show'), run: () => ui.act('caravan', String(car)) };
    ui.alarm(t('car.toast.robber', { foe, time: fmtLeft(arrive - now) }), go, robberKey(id));
  }
}

/** Compares the war with how it stood before; `before` is null at the start of a visit. */
export function onWar(shell: Shell, war: WarState, before: WarState | null): void {
  const { ui } = shell;
  for (const march of war.marches) {
    if (!isNews(march, war, before)) continue;
    alarm(shell, march.arrive, (time) => t('war.toast.incoming', { foe: march.fromName, time }));
  }
  announceBoss(shell, war, before);
  const { spy } = war;
  if (spy && before && spy.id !== before.spy?.id) {
    const text = spy.name ? t('scout.toast.seen', { foe: spy.name }) : t('scout.toast.seenUnknown');
    ui.news(text, 'err', reportAction(shell));
    playCue('click');
  }
  for (const { id, toName } of before?.scouts ?? []) {
    if (war.scouts?.some((scout) => scout.id === id)) continue;
    tellFromAbroad(ui, t('scout.toast.report', { foe: toName }), 'ok', reportAction(shell));
    playCue('click');
  }
  tellRevenge(shell, war, before);
  tellRallyShield(shell, war, before);
  tellRobbers(shell, war, before);
  ui.war = war;
  ui.dirty = true;
}
