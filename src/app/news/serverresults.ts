import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import { fmtNum, t } from '../../core/i18n';
import { GOODS } from '../../core/tables/goods';
import type { BattleRecord } from '../../core/types/battlerecord';
import { prizeOf, prizeText, prizeTitle } from '../../game/goals/prizes';
import { stayText } from '../../game/keep/keeps';
import {
  isServerOrder,
  type OrderOutcome,
  type ReadOrder,
  type ServerOrderName,
  unpackOrder,
} from '../../game/orders/commands';
import { fmtDuration } from '../../game/town/build';
import type { ServerEvent } from '../../net/wire';
import { addToEnd, type Result } from '../../windows/dialogs/result';
import { gemResult, giftItems } from '../../windows/dialogs/reward';
import { enter } from '../../windows/doors';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import type { Shell } from '../context';
import { contain } from '../errors';
import { COURT_SIEGE } from '../hud/dangers';
import { tellFromAbroad } from '../hud/scene';
import {
  abroad,
  bossEnd,
  bossOf,
  caravanEnd,
  coinGain,
  courtPeriodEnd,
  fallenLoss,
  keepOf,
  purseGain,
  pvpEnd,
  raidEnd,
  raidedEnd,
  seasonEnd,
  siegeEnd,
} from './ends';
import { keepWarEnded } from './keepnews';
import { bossReportAction, reportAction } from './status';
import { track } from './telemetry';

/** What the player is told of the server's orders once his city has carried them out. */

/** An order that was carried out: what it asked for, and what came of it. */
class DoneOrder<N extends ServerOrderName> {
  constructor(
    readonly shell: Shell,
    /** 1 for an order to the city of the New Realm. */
    readonly w: number,
    readonly args: ReadOrder<N>,
    readonly result: OrderOutcome<N>,
    /** The player waits for the answer. */
    readonly asked: boolean,
    /** It was carried out, or lay ready, while he was away. */
    readonly waited: boolean,
  ) {}

  toast(
    key: string,
    params: Readonly<Record<string, unknown>>,
    kind: ToastKind,
    cue: CueName | '' = '',
    action?: ToastAction,
  ): void {
    this.say(t(key, params), kind, cue, action);
  }

  say(text: string, kind: ToastKind, cue: CueName | '' = '', action?: ToastAction): void {
    if (cue) playCue(cue);
    const { ui } = this.shell;
    if (this.asked) ui.toast(text, kind, action);
    else tellFromAbroad(ui, text, kind, action);
  }
}

type Telling<N extends ServerOrderName> = (done: DoneOrder<N>) => void;

/** A refusal is shown as it is; a number has its own telling. */
const paid =
  <N extends ServerOrderName>(success: (done: DoneOrder<N>, amount: number) => void): Telling<N> =>
  (done) => {
    const { result } = done;
    if (typeof result === 'string') done.say(result, 'err');
    else if (typeof result === 'number') success(done, result);
  };

const refusalOnly = paid(() => {});

// Gifts and caravans

function giftSent(done: DoneOrder<'_fsend'>): void {
  const { w, args, result } = done;
  if (result === null || typeof result !== 'object') return;
  // From the New Realm gifts travel by caravan.
  const parts = result.gold > 0 ? [`💰${fmtNum(result.gold)}`] : [];
  for (const [id, n] of Object.entries(result.goods)) {
    const good = GOODS.find((one) => one.id === id);
    if (good && n > 0) parts.push(`${good.icon} ${good.name} ×${n}`);
  }
  const list = parts.join(', ');
  if (list) done.toast(w === 1 ? 'car.toast.sent' : 'fr.toast.send', { name: args.to, list }, 'ok', 'coin');
  else done.say(t('fr.err.short'), 'err');
}

function giftCame({ shell: { ui }, args: { why = '', place = 0, coins }, result }: DoneOrder<'_gift'>): void {
  if (result === null || typeof result !== 'object') return;
  const prize = prizeOf(why);
  if (!prize) {
    ui.gift(result);
    return;
  }
  if (prize.told) return;
  const [title, text] = [prizeTitle(prize), prizeText(why, place)];
  const gains = [...giftItems(ui, result), ...coinGain(coins)];
  // The chest for a keep lies on the card of its war.
  if (why === 'keep' && [0, 1].some((keep) => addToEnd(ui.moments, keepOf(keep), { gains }))) return;
  if (prize.end) ui.result({ won: true, title, text, gains });
  else ui.news(`${title}: ${text}`, 'ok', undefined, gains);
}

// Raids

const title = (icon: string, from: string, to: string): string => `${icon} ${from} → ${to}`;

/**
 * Shows a battle that has just been fought. Its end waits behind it, so that it gives nothing away, and only reaches a lord
 * who left before it. A battle from the time of his absence is there to be watched.
 */
async function showThenTell(
  done: DoneOrder<'_raidHit' | '_raidRep'>,
  fight: BattleRecord | null | undefined,
  name: string,
  end: Result,
): Promise<void> {
  const { fights, ui } = done.shell;
  const shown = !done.waited && fight && (await fights?.showLiveFight(fight, name).catch(() => false));
  ui.result(fights && shown ? { ...end, known: fights.sawResult } : end);
}

/** The way to whoever has robbed him. */
const revenge = ({ ui }: Shell, foe: number): ToastAction => ({
  label: t('rev.btn'),
  run: () => ui.act('scoutRaid', String(foe)),
});

function cityRaided(done: DoneOrder<'_raidHit'>): void {
  const { shell, args, result: battle } = done;
  if (battle === null || typeof battle !== 'object') return;
  const { won, prize = 0, loot } = battle;
  const { foe, attackers } = args;
  const words = { foe, gold: fmtNum(won ? loot.gold : prize) };
  const end = raidedEnd(args, battle);
  if (args.kind.startsWith('wb')) {
    const slip = { text: t(won ? 'wb.toast.raided' : 'wb.toast.held', words) };
    void showThenTell(done, null, '', { ...end, slip, go: reportAction(shell) });
    return;
  }
  const { fights } = shell;
  const fight = fights?.defence(battle, foe, args.part, args.rally);
  const watch = fights?.watchAction(async () => fight);
  const lord = Number(attackers[0]?.u);
  const go = won && lord > 0 ? revenge(shell, lord) : reportAction(shell);
  const slip = { text: t(won ? 'war.toast.raided' : prize ? 'war.toast.heldPrize' : 'war.toast.held', words) };
  void showThenTell(done, fight, title('⚔️', foe, shell.name), { ...end, slip, watch, go });
}

const raidSlip = ({ won, bounced, sleep, turned, gold, car }: ReadOrder<'_raidRep'>): string => {
  if (car) return `car.log.${car}`;
  if (turned === 'ally' || turned === 'gone') return `war.log.${turned}`;
  if (bounced) return sleep ? 'war.toast.sleep' : 'war.toast.bounced';
  if (!won) return 'war.toast.lost';
  return gold > 0 ? 'war.toast.wonGold' : 'war.toast.won';
};

function raidReturned(done: DoneOrder<'_raidRep'>): void {
  const { shell, args } = done;
  const { bounced, foe, gold } = args;
  const { fights } = shell;
  const report = fights && args.report && !bounced ? fights.report(args.report) : null;
  const watch = report ? fights?.watchAction(() => report) : undefined;
  const fallen = args.fallen.map((id) => heroName(done, id));
  const end = raidEnd(args, fallen);
  const gains = [...((args.car && end.gains) || []), ...fallenLoss(fallen.length)];
  const slip = { text: t(raidSlip(args), { foe, gold: fmtNum(gold) }), gains };
  // Somebody else may be within reach.
  const rivals = { label: t('war.riv.btn'), run: () => shell.ui.act('rivals') };
  const go = bounced && !args.car ? rivals : reportAction(shell);
  const tell = (fight: BattleRecord | null): void => {
    // Of a battle whose report can't be had there is no film.
    void showThenTell(done, fight, title('⚔️', shell.name, foe), { ...end, slip, watch: fight ? watch : undefined, go });
  };
  // Whatever becomes of the report, he hears how it ended.
  if (report) void report.catch(() => null).then(tell);
  else tell(null);
}

function caravanAttacked({ shell, args }: DoneOrder<'_carHit'>): void {
  const { fights } = shell;
  const { report, won, by } = args;
  const watch = fights && report ? fights.watchAction(() => fights.report(report)) : undefined;
  shell.ui.result({ ...abroad(caravanEnd(args)), watch, go: won && by ? revenge(shell, by) : reportAction(shell) });
}

// The Stone Court

function watchCourt({ courtReplay }: Shell, id: number, name: string): ToastAction | undefined {
  return courtReplay && id ? { label: t('war.toast.watch'), run: () => courtReplay(id, name) } : undefined;
}

/** Nobody is called to a siege that is over by the time that he hears of it. */
function courtAnnounced({ shell: { ui }, args, waited }: DoneOrder<'_kkAn'>): void {
  const { foe } = args;
  const seconds = waited ? (ui.home.realm?.kk?.an ?? 0) : args.seconds;
  if (seconds <= 0) return;
  const m = Math.max(1, Math.round((seconds - 900) / 60));
  playCue('horn');
  ui.alarm(t('kk.toast.an', { foe, m }), { label: t('kk.btn'), run: () => ui.act('kk') }, COURT_SIEGE);
}

function courtBesieged({ shell, args, waited }: DoneOrder<'_kkSg'>): void {
  if (waited && !shell.ui.home.realm?.kk?.lk) return;
  const { battle, foe } = args;
  const name = title('📯', foe, shell.name);
  playCue('horn');
  shell.ui.alarm(t('kk.toast.sg', { foe }), watchCourt(shell, battle, name));
  if (!battle || !shell.courtReplay || shell.ui.overlaid || shell.stage.room) return;
  track('replay', { k: 'kksg' });
  shell.courtReplay(battle, name, true);
}

function courtFought({ shell, args, result }: DoneOrder<'_kkHit'>): void {
  if (result === null || typeof result !== 'object') return;
  const { foe, battle } = args;
  const watch = watchCourt(shell, battle, title('🪨', foe, shell.name));
  const go = {
    label: t(args.stars > 0 ? 'result.mend' : 'kk.btn'),
    run: () => enter(shell.ui, 'kk', (kk) => kk.openLayout()),
  };
  // Its film begins by itself, and may be over before the siege is.
  const known = (): boolean => shell.watchedSiege === battle;
  shell.ui.result({ ...siegeEnd(args, result), watch, go, known });
}

/** The end of his own siege, which he has mostly just seen for himself. */
function courtWon({ shell: { siege, ui }, args: { win }, result: gold }: DoneOrder<'_kkWin'>): void {
  if (typeof gold !== 'number') return;
  const { foe, stars } = win;
  const seen = (): boolean => siege?.seen === true;
  const text = stars > 0 ? t('kk.log.won', { foe, n: stars, gold }) : t('kk.log.lost', { foe });
  ui.newsUnless(seen, text, stars > 0 ? 'ok' : 'err', { label: t('kk.btn'), run: () => ui.act('kk') });
}

// World bosses and nests

function bossFought(done: DoneOrder<'_wbRep'>): void {
  const { outcome, boss, damage, gold = 0, report } = done.args;
  const { fights, ui } = done.shell;
  // Once it has fallen, the prize tells of it, and comes first.
  if (outcome === 1) {
    const told = addToEnd([...ui.moments, ui.results], bossOf(boss), { gains: purseGain(gold) });
    // He has closed that card already; after a time away the report has it.
    if (told || done.waited) return;
    const watch = fights && report ? fights.watchAction(() => fights.report(report)) : undefined;
    const text = t('wb.toast.killed', { foe: boss, dmg: fmtNum(damage) });
    ui.news(text, 'ok', watch ?? reportAction(done.shell), purseGain(gold));
    return;
  }
  const gone = outcome === 2;
  const words = { foe: boss, dmg: fmtNum(damage) };
  done.toast(gone ? 'wb.toast.gone' : 'wb.toast.fought', words, gone ? 'err' : 'ok', '', reportAction(done.shell));
}

const NEST_ENDS = ['nest.toast.fought', 'nest.toast.killed', 'nest.toast.gone', 'nest.toast.few'];

function nestFought(done: DoneOrder<'_nestRep'>): void {
  const { outcome, foe, damage } = done.args;
  const met = outcome < 2;
  const action = met ? reportAction(done.shell) : undefined;
  const key = NEST_ENDS[outcome] ?? 'nest.toast.fought';
  done.toast(key, { foe, dmg: fmtNum(damage) }, met ? 'ok' : 'err', outcome === 1 ? 'win' : '', action);
}

function pvpFought({ shell, args: { result }, result: gold, waited }: DoneOrder<'_pvpRes'>): void {
  if (typeof gold !== 'number') return;
  // Whoever is there hears of it at once, with its film.
  if (result.k === 'def' && waited) {
    const text = t(result.won ? 'pvp.toast.defWon' : 'pvp.toast.defLost', { foe: result.foe });
    shell.ui.news(text, result.won ? 'ok' : 'err', {
      label: t('pvp.tab.arena'),
      run: () => shell.ui.act('pvp', 'arena'),
    });
  }
  const end = pvpEnd(result, gold);
  if (result.k === 'keep') keepWarEnded(shell, result, gold);
  else if (end) shell.ui.result(abroad(end));
}

// Heroes who change their lord

const toMarket = ({ ui }: Shell): ToastAction => ({ label: t('xf.ui.btn'), run: () => ui.act('xfer') });

const heroName = ({ shell: { ui }, w }: { shell: Shell; w: number }, id: number): string =>
  (w === 1 ? ui.home.realm : ui.home)?.heroes.find((hero) => hero.id === id)?.name ?? '?';

function heroWanted(done: DoneOrder<'_xfLock'>): void {
  const { shell, args, result } = done;
  const words = { buyer: args.buyer, name: heroName(done, args.hero) };
  if (result === 'ok') done.toast('xf.log.offer', words, 'ok', 'horn', toMarket(shell));
}

function heroCame({ shell, args, result }: DoneOrder<'_xfIn'>): void {
  const { name, level } = args.hero ?? {};
  // Who comes back to his own lord has had no other.
  const key = args.seller ? 'xf.log.in' : 'xf.log.home';
  if (result === 'ok') shell.ui.triumph(t(key, { name, level, seller: args.seller }));
}

function heroStays(done: DoneOrder<'_xfKeep'>): void {
  const { hero, gold } = done.args;
  const words = { name: heroName(done, hero), n: fmtNum(gold) };
  if (done.result === 'ok') done.toast(gold > 0 ? 'xf.log.keptPaid' : 'xf.log.kept', words, 'ok', 'coin');
}

function saleSettled(done: DoneOrder<'_xfGain'>): void {
  const { kind, name, gold } = done.args;
  const words = { name, n: fmtNum(gold) };
  if (kind === 's') done.toast('xf.log.sold', words, 'ok', 'coin');
  else if (kind === 'b') done.toast('xf.log.back', words, '', '', toMarket(done.shell));
}

const TELLINGS: { readonly [N in ServerOrderName]?: Telling<N> } = {
  _day: ({ shell: { ui }, result }) => {
    if (result !== true) return;
    ui.dailyNudge();
    ui.dayTurned();
  },
  _march: refusalOnly,
  _abyss: refusalOnly,
  _pvpGo: refusalOnly,
  _shield: (done) => {
    if (done.result === null) done.toast('war.toast.shield', {}, 'ok', 'coin');
    else done.say(done.result, 'err');
  },
  _chestPay: paid((done, n) =>
    done.toast(done.args.kind === 'bn' ? 'bn.toast.paid' : 'wch.toast.paid', { n: fmtNum(n) }, 'ok', 'coin'),
  ),
  _scoutPay: (done) => {
    const { result } = done;
    if (typeof result === 'string') done.say(result, 'err');
    else if (result) done.toast('scout.toast.sent', { n: fmtNum(result[0]) }, 'ok', 'click');
  },
  _allyPay: paid((done) =>
    done.toast(done.args.kind === 'found' ? 'ally.toast.founded' : 'ally.toast.donated', {}, 'ok', 'coin'),
  ),
  _allyMats: paid((done) => done.toast('ally.toast.donated', {}, 'ok', 'coin')),
  _assist: (done) => {
    if (!Array.isArray(done.result)) return;
    const time = fmtDuration(done.result[0]);
    done.toast('assist.toast.got', { name: done.args.helper, time }, 'ok', 'coin');
  },
  _helpRep: (done) => {
    const { fallen, foe, report } = done.args;
    if (!fallen.length) return;
    const { fights } = done.shell;
    const list = reportAction(done.shell);
    // The report of that battle, unless an older server has written none.
    const action = fights && report ? { ...fights.watchAction(() => fights.report(report)), label: list.label } : list;
    done.toast('ally.toast.helpDead', { foe, n: fallen.length }, 'err', '', action);
  },
  _pvpPay: paid((done, n) => done.toast('pvp.toast.declared', { n: fmtNum(n) }, 'ok', 'horn')),
  _glad: paid((done, n) => done.toast('pvp.toast.glad', { n }, 'ok', 'coin')),
  _keepStay: ({ shell: { ui }, args }) => {
    const { onKeepTab } = ui;
    ui.toast(stayText(args.keep, args.why), 'err', onKeepTab && { label: t('pvp.tab.keep'), run: onKeepTab });
  },
  _keepSeal: paid((done) => done.toast('keep.toast.sealed', {}, 'ok', 'coin')),
  _pvpRes: pvpFought,
  _season: ({ shell, args, result }) => {
    if (typeof result === 'number' && result > 0) shell.ui.result(seasonEnd(args));
  },
  _gem: ({ shell, args, result }) => gemResult(shell.ui, args.kind, args.value, result),
  _gift: giftCame,
  _fsend: giftSent,
  _caravan: (done) => {
    const { direction, name, fame } = done.args;
    const text = t(direction === 'to' ? 'car.toast.got' : 'car.toast.arrived', { name, fame });
    const robbed = done.args.robbed ? `. ${t('car.fight.wasRobbed')}` : '';
    done.say(text + robbed, 'ok', 'coin', reportAction(done.shell));
  },
  _carHit: caravanAttacked,
  _raidHit: cityRaided,
  _raidRep: raidReturned,
  _raidBack: ({ args }) => {
    if (args.loot.gold > 0) playCue('coin');
  },
  _wbRep: bossFought,
  _nestRep: nestFought,
  _nestPrize: (done) => {
    const { foe, gold } = done.args;
    done.toast('nest.toast.prize', { foe, gold: fmtNum(gold) }, 'ok', 'coin');
  },
  _wbPrize: ({ shell, args, result }) => {
    if (!result || typeof result !== 'object') return;
    const go = args.fall ? bossReportAction(shell, args.fall.tier) : reportAction(shell);
    shell.ui.result({ ...abroad(bossEnd(args, result)), go });
  },
  _xfLock: heroWanted,
  _xfIn: heroCame,
  _xfKeep: heroStays,
  _xfGain: saleSettled,
  _kkAn: courtAnnounced,
  _kkSg: courtBesieged,
  _kkHit: courtFought,
  _kkWin: courtWon,
  _kkPrize: ({ shell, args, result }) => {
    if (typeof result === 'number' && result > 0) shell.ui.result(courtPeriodEnd(args, result));
  },
};

/** What the player has ordered himself; all else is news. */
const ASKED: ReadonlySet<ServerOrderName> = new Set([
  ...(['_march', '_abyss', '_pvpGo', '_shield', '_chestPay', '_scoutPay'] as const),
  ...(['_allyPay', '_allyMats', '_pvpPay', '_glad', '_keepSeal', '_fsend'] as const),
]);

/** What the report of the time away tells of, or how it ended. */
const REPORTED: ReadonlySet<ServerOrderName> = new Set([
  ...(['_raidHit', '_raidRep', '_raidBack', '_carHit', '_pvpRes', '_season', '_wbPrize'] as const),
  ...(['_xfLock', '_xfIn', '_xfGain', '_kkHit', '_kkPrize'] as const),
]);

/** The report is yet to be read, and tells of this, too. */
function reported({ ui: { windows, home } }: Shell, event: ServerEvent): boolean {
  const { offline } = windows;
  const { c, a } = event;
  if (!offline.due) return false;
  offline.end = home.time;
  if (c === '_gift') return prizeOf(unpackOrder(c, a)?.why ?? '') !== undefined;
  return isServerOrder(c) && REPORTED.has(c);
}

function tell<N extends ServerOrderName>(
  shell: Shell,
  name: N,
  { w, a }: ServerEvent,
  result: unknown,
  waited: boolean,
): void {
  const args = unpackOrder(name, a);
  const telling: Telling<N> | undefined = TELLINGS[name];
  if (args) telling?.(new DoneOrder(shell, w, args, result as OrderOutcome<N>, ASKED.has(name), waited));
}

/** Whoever isn't there is called when he comes, if it isn't over by then. */
const CALLS: readonly string[] = ['_kkAn', '_kkSg'] satisfies ServerOrderName[];

/** `waited`: it was given while he was away. */
export function onSys(shell: Shell, event: ServerEvent, result: unknown, waited = false): void {
  const { c } = event;
  if (document.hidden && CALLS.includes(c)) {
    document.addEventListener('visibilitychange', () => onSys(shell, event, result, true), { once: true });
    return;
  }
  if (waited && reported(shell, event)) return;
  // A watcher is only told that the day has turned.
  if (!isServerOrder(c) || (shell.watchId !== null && c !== '_day')) return;
  try {
    tell(shell, c, event, result, waited);
  } catch (error) {
    // The city has carried it out; what comes after it is told all the same.
    contain(error);
  }
}
