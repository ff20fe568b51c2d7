import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { called, listed, said, type Words, words } from '../../core/said';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../core/spans';
import { clockText, durationWords, fmtWhen } from '../../core/timefmt';
import type { ToldWay } from '../../core/types/news';
import { knows } from '../../game/news/desk';
import { flagTold } from '../../game/news/turns';
import { foeCalled } from '../../game/online/foes';
import { sentItems } from '../../game/town/newage';
import { call } from '../../net/api';
import type { WarMarch, WarState } from '../../net/records/war';
import type { GameSession, SessionStatus } from '../../net/session';
import { bumpPace } from '../../settings/pacer';
import { showLastWord } from '../../windows/dialogs/frame';
import { warErrText } from '../../windows/kit/labels';
import { bossesOn, partyName } from '../../windows/selection/siegecard';
import { helpFlag, roadFlag } from '../../windows/war/banners';
import type { Shell } from '../context';
import type { GameUi } from '../gameui';
import { tellGone, tellShutOut } from '../hud/turnedback';
import { lookForUpdate } from '../hud/updatebar';
import { startOnReturn } from '../leave';
import { standStill } from '../standstill';
import { banNotice, updateNotice } from '../start/notices';

/** What the player learns of his connection and of those who march against him. */

// The connection

const RELOAD = 'data-act="reloadPage"';
const reloadButton = (): string => `<button class="btn gold" ${RELOAD}>${t('net.reload')}</button>`;
const homeButton = (): string => `<button class="btn gold" data-act="goHome">${t('world.card.home')}</button>`;

/** Message and way out of a session that has ended; nothing while it may still come back. */
function farewell(status: SessionStatus): { message: string; action: string } | null {
  switch (status) {
    case 'banned':
      return { message: esc(banNotice()), action: reloadButton() };
    case 'update':
      return updateNotice(RELOAD);
    case 'elsewhere':
      return { message: `${t('net.playHere')}<br><small>${t('net.kicked')}</small>`, action: reloadButton() };
    case 'auth':
      return { message: t('net.err.expired'), action: reloadButton() };
    case 'nowatch':
      return { message: t('world.watch.gone'), action: homeButton() };
    default:
      return null;
  }
}

type Lost = 'lost' | 'unkept';

/**
 * A lord is back at a page without a line: after `from` ms he reads how old its city is, since the server may answer before that. After
 * `read` ms he knows what that means, and the note gets shorter.
 */
const OLD_CITY = { from: 2000, read: 15_000 } as const;

/** In a shorter time he has hardly played elsewhere. */
const OLD_MS = 2 * MINUTE_MS;

/** Whoever comes back to a page without a line sees the city that he has left there: it may not be today's. */
function lostText(status: Lost, { asOf, watching, wokenAt }: GameSession) {
  const since = Date.now() - asOf;
  const back = performance.now() - wokenAt;
  if (!asOf || watching || since < OLD_MS || back < OLD_CITY.from) return t(`net.${status}`);
  const time = since < DAY_MS / 2 ? clockText(asOf) : fmtWhen(asOf);
  if (back < OLD_CITY.read) return t('net.asOf', { time });
  return t(status === 'unkept' ? 'net.asOf.unkept' : 'net.asOf.short', { time });
}

function tellLost(shell: Shell, status: Lost): void {
  const { ui, session } = shell;
  ui.netNote = lostText(status, session);
  ui.dirty = true;
  const back = performance.now() - session.wokenAt;
  const next = Object.values(OLD_CITY).find((ms) => ms > back);
  if (session.asOf && next) setTimeout(() => session.status === status && tellLost(shell, status), next - back);
}

export function onStatus(shell: Shell, status: SessionStatus): void {
  const { ui, leaving } = shell;
  if (status === 'ok' && ui.netNote === t('net.unsaved')) ui.toast(t('ui.toast.saved'), 'ok');
  if (status === 'lost' || status === 'unkept') {
    tellLost(shell, status);
    return;
  }
  ui.netNote = status === 'unsaved' ? t('net.unsaved') : '';
  ui.dirty = true;
  // A server that is back may have been updated: rooms that this page has yet to load are gone then.
  if (status === 'ok') void lookForUpdate();
  const end = leaving ? null : farewell(status);
  if (!end) return;
  const { message, action } = end;
  standStill();
  // No frame comes any more that would take away what hangs there.
  ui.set(ui.banners, '');
  ui.flags.over.hidden = true;
  if (status === 'elsewhere') void startOnReturn();
  // Whatever was ordered from now on would be lost.
  showLastWord(ui, `<h2>${t('net.title')}</h2><p>${message}</p><div class="acts">${action}</div>`);
}

/** What the server's city lacks of all that he has done without a connection; null when he misses nothing. */
export function lossWords({ undone, dropped }: Pick<GameSession, 'undone' | 'dropped'>): Words | null {
  const time = durationWords(MINUTE_MS * Math.round(undone / MINUTE_MS));
  // Only what he has ordered elsewhere keeps these from being given again.
  if (!dropped) return undone ? said('net.undone', { time }) : null;
  const orders = said('net.outplayed.orders', { n: dropped });
  return said('net.outplayed', { what: undone ? listed([time, orders]) : orders });
}

// The war

export const reportAction = (): ToldWay => ({ label: said('war.toast.report'), act: 'reports' });

/** That very report; all of them where an older server doesn't say which. */
export const toReport = (id: number | undefined, label = 'war.toast.report'): ToldWay =>
  id ? { label: said(label), act: 'report', v: String(id) } : reportAction();

/** The marches of a rally are one attack: the first of them speaks for it. */
function isNews(march: WarMarch, war: WarState, before: WarState | null): boolean {
  if (march.kind === 'help' || march.to !== war.me || march.state !== 'out') return false;
  const { id, rally } = march;
  if (rally && war.marches.some((other) => other.rally === rally && other.id < id)) return false;
  return !before?.marches.some((known) => known.id === id || (rally && known.rally === rally));
}

/** Calls heroes home who wait for a rally to set out. */
export async function recall(ui: GameUi, march: number): Promise<void> {
  const { me, marches = [] } = ui.war ?? {};
  const off = marches.some(({ id, state, via }) => id === march && state === 'gather' && via === me);
  const { err } = await call('recallMarch', { march });
  ui.toast(err ? warErrText(err) : t(off ? 'ally.toast.off' : 'ally.toast.recalled'), err ? 'err' : 'ok');
}

/** A rally that he has called or joined is on its way. */
function tellSetOut(ui: GameUi, { me, now, marches, rallies = [] }: WarState): void {
  for (const { id, state, by, byName, to, toName, boss, nest, heroes = 0, arrive = 0, shield } of rallies) {
    const own = marches.find(({ rally, from }) => rally === id && from === me);
    // Before a shield his danger says where they go.
    if (state !== 'out' || !own || shield || arrive <= now) continue;
    const foe = boss === undefined ? toName : called(mapBoss(boss));
    const about = { foe, n: heroes, at: clockText(arrive) };
    const text =
      by === me ? said('ally.rally.sets', about) : said('ally.rally.setsIn', { ...about, by: byName, own: own.n });
    // On a visit none of his own flags hangs.
    const place = ui.watching === null ? { flag: roadFlag(own) } : { abroad: true as const };
    // On a visit the map knows nothing of his own parties.
    const chooses = by === me && boss === undefined && nest === undefined && ui.watching === null;
    const go = chooses && { go: { label: said('ally.rally.choose'), act: 'mapCity', v: String(to) } };
    ui.tell({ k: `rally ${id} out`, rank: 'word', text, until: arrive, ...place, ...go });
  }
}

/** An ally has sent heroes who will stand by him. */
function tellHelpers(ui: GameUi, { me, now, marches }: WarState): void {
  for (const march of marches) {
    const { id, kind, state, from, fromName: name, to, n, arrive: until } = march;
    if (kind !== 'help' || state !== 'out' || from === me || to !== me || until <= now) continue;
    const text = said('ally.help.comes', { name, n, at: clockText(until) });
    const [k, flag] = [`help ${id}`, helpFlag(march)];
    const place = ui.watching === null ? { flag } : { abroad: true as const };
    // What he has read on an earlier page, or on a visit, needs no flag.
    if (knows(ui.desk, k, now) && !ui.turns.hung.has(flag)) flagTold(ui.turns, flag, performance.now());
    ui.tell({ k, rank: 'word', text, until, ...place });
  }
}

/** Another lord has sent him a caravan. Once it is there its arrival says so. */
function tellCaravans(ui: GameUi, { now, caravans = [] }: WarState): void {
  for (const { id, direction, name, load, arrive: until } of caravans) {
    if (direction !== 'to' || until <= now) continue;
    const text = said('car.toast.comes', { name, list: listed(sentItems(load)), at: clockText(until) });
    ui.tell({ k: `caravan ${id}`, rank: 'word', text, until });
  }
}

/** Compares the war with how it stood before; `before` is null at the start of a visit. */
export function onWar({ ui }: Shell, war: WarState, before: WarState | null): void {
  const { now, robbers = [], spy, turned = [] } = war;
  const known = (id: number): boolean => before?.robbers?.some((old) => old.id === id) === true;
  const heard = new Set(before ? bossesOn(before).map(({ arrive }) => arrive) : []);
  const boss = bossesOn(war).some(({ arrive }) => !heard.has(arrive));
  const robbed = robbers.some(({ id, arrive, of }) => !of && arrive > now && !known(id));
  // Who he is, and how long it takes him, stands on the screen until it is over.
  if (boss || robbed || war.marches.some((march) => isNews(march, war, before))) {
    playCue('horn');
    bumpPace();
  }
  if (spy) {
    const text = spy.name ? said('scout.toast.seen', { foe: spy.name }) : said('scout.toast.seenUnknown');
    // The server names him for a week.
    const until = now + WEEK_MS;
    ui.tell({ k: `spy ${spy.id}`, rank: 'word', bad: true, text, go: reportAction(), until });
  }
  for (const { id, foe, raid, lords } of turned) {
    const gold = ui.dangers.spared.get(`in${raid}`) ?? 0;
    const back = said('war.toast.turned', { foe: lords > 1 ? partyName(foe, lords) : foeCalled(foe) });
    const text = gold > 0 ? words`${back} ${said('war.toast.saved', { gold })}` : back;
    // Whoever watches the battle that has brought him the shield would read there how it ends.
    const watches = ui.view.battleNews && { w: 0 as const };
    // Whoever has just come reads it with all else that happened meanwhile.
    const rank = before ? 'word' : 'end';
    ui.tell({ k: `turned ${id}`, rank, ...watches, text, go: toReport(id), until: now + WEEK_MS });
  }
  for (const { id, toName } of before?.scouts ?? []) {
    if (war.scouts?.some((scout) => scout.id === id)) continue;
    ui.tell({ k: `scout ${id}`, rank: 'word', text: said('scout.toast.report', { foe: toName }), go: reportAction() });
    playCue('click');
  }
  // On a visit he hears first how a raid has ended that may have brought him the shield.
  if (ui.watching === null) tellShutOut(ui, war);
  if (before) tellGone(ui, before, war);
  tellSetOut(ui, war);
  tellHelpers(ui, war);
  tellCaravans(ui, war);
  ui.war = war;
  ui.dirty = true;
}
