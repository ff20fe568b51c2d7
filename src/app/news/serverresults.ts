import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { called, goldIn, keyOf, listed, said, spoken, type Values, type Words, words } from '../../core/said';
import { lineText, lineWords } from '../../core/state/log';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import { firstName } from '../../core/tables/names';
import type { LOG_ROWS, LogKey, Unreported } from '../../core/tables/tellers';
import { clockText } from '../../core/timefmt';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { Told, ToldWay } from '../../core/types/news';
import { prizeOf, prizeTitle, prizeWords } from '../../game/goals/prizes';
import { rewardItems } from '../../game/goals/rewards';
import { stayLine } from '../../game/keep/keeps';
import { addGains, extendReport } from '../../game/news/desk';
import { spokenNews } from '../../game/news/spokennews';
import { BELL_MS, LOOTED_MS, lordsLoot, type ShieldKind } from '../../game/online/war';
import {
  isServerOrder,
  type OrderOutcome,
  type ReadOrder,
  type ServerOrderName,
  unpackOrder,
} from '../../game/orders/commands';
import type { ServerOrder } from '../../game/orders/serverorders';
import { buildTimeWords } from '../../game/town/build';
import { caravanFame, sentItems } from '../../game/town/newage';
import { wayAction } from '../../windows/dialogs/newscard';
import { gemResult } from '../../windows/dialogs/reward';
import type { ToastKind } from '../../windows/uitypes';
import type { Shell } from '../context';
import { contain } from '../errors';
import { metRaiders } from '../hud/raidtale';
import { mayShowFilm, readsMap, reportWaits } from '../hud/scene';
import { nextAttacker } from '../hud/shield';
import { shieldRaised, shutBy, tellShutOut } from '../hud/turnedback';
import {
  arenaEnd,
  arenaName,
  bossEnd,
  bossOf,
  broughtHome,
  caravanEnd,
  coinGain,
  courtPeriodEnd,
  fieldName,
  hitName,
  keepOf,
  lootGains,
  nestEnd,
  nestOf,
  ownSiegeEnd,
  purseGain,
  pvpEnd,
  raidEnd,
  raidedEnd,
  reportName,
  seasonEnd,
  sharesRow,
  siegeEnd,
  siegeName,
} from './ends';
import { keepWarEnded } from './keepnews';
import { reportAction, toReport } from './status';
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
    /** What the news of it is called: the same on each page that hears of it. */
    readonly k: string,
  ) {}

  toast(key: string, params: Values, kind: ToastKind, cue: CueName | '' = '', go?: ToldWay): void {
    this.say(said(key, params), kind, cue, go);
  }

  say(text: Words, kind: ToastKind, cue: CueName | '' = '', go?: ToldWay): void {
    if (cue) playCue(cue);
    const { ui } = this.shell;
    if (this.asked) ui.toast(spoken(text), kind, go && wayAction(ui, go));
    else this.tell({ rank: 'word', text, ...(kind === 'err' && { bad: true }), ...(go && { go }) });
  }

  /** The city that was given the order: what it has brought lies there, whichever he is in. */
  get place(): 0 | 1 {
    return this.w === 1 ? 1 : 0;
  }

  tell(news: Omit<Told, 'k'>, k = this.k): void {
    this.shell.ui.tell({ ...(news.gains?.length && { hit: this.place }), ...news, k });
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
  const { shell, w, args, result } = done;
  if (result === null || typeof result !== 'object') return;
  const items = sentItems(result);
  // From the New Realm gifts travel by caravan. One that set out while he was away may be there by now.
  const road = (!done.waited && args.road) || 0;
  const there = clockText(shell.session.serverNow() + road);
  const list = [listed(items), road ? words` · ${said('car.toast.road', { at: there })}` : ''];
  // With the way to it the slip lies there long enough for both.
  const go = road ? { label: said('view.main.show'), act: 'caravan', v: String(args.id) } : undefined;
  const key = w === 1 ? 'car.toast.sent' : 'fr.toast.send';
  if (items.length) done.toast(key, { name: args.to, list }, 'ok', 'coin', go);
  else done.say(said('fr.err.short'), 'err');
}

function giftCame(done: DoneOrder<'_gift'>): void {
  const { shell, args, result } = done;
  const { why = '', place = 0, coins } = args;
  const { ui } = shell;
  // What a caravan has brought is told with its arrival.
  if (why === 'caravan' || result === null || typeof result !== 'object') return;
  const gains = [...rewardItems(result), ...coinGain(coins)];
  const prize = prizeOf(why);
  if (!prize) {
    const { from, msg } = result;
    const title = words`🎁 ${from ? said('fr.gift.from', { name: from }) : said('daily.gift.from')}`;
    done.tell({ rank: 'end', window: 'gifts', title, text: msg, gains, gift: { ...result, w: done.place } });
    return;
  }
  if (prize.told) return;
  // The chest for a keep lies on the card of its war.
  if (why === 'keep' && [0, 1].some((keep) => addGains(ui.desk, keepOf(keep), gains))) return;
  const go = prize.act ? { label: said('view.main.show'), act: prize.act } : undefined;
  done.tell({
    rank: prize.end ? 'end' : 'word',
    title: prizeTitle(prize),
    text: prizeWords(why, place),
    gains,
    go,
  });
}

// Raids

const title = (icon: string, from: Words, to: Words) => spoken(words`${icon} ${from} → ${to}`);

/**
 * The battle's name, and how many heroes fight, as its end counts them, the attackers first: the bar above it counts their soldiers,
 * too. Nobody has any where a caravan is robbed.
 */
function filmTitle(name: string, { epic }: BattleRecord): string {
  if (!epic?.sum) return name;
  const [we, they] = epic.sum.heroes;
  const [n, m] = epic.att === 1 ? [they, we] : [we, they];
  // A rally goes by the name of the lord who leads it.
  const led = epic.att === 0 && epic.waves ? title('⚔️', ...epic.names) : name;
  return `${led} · ${spoken(said('war.film.sides', { n, m }))}`;
}

/**
 * Shows a battle that has just been fought. Its end lies ready, for a lord who leaves the film or whose page ends before it, and
 * gives nothing away until then. A battle from the time of his absence is there to be watched.
 */
async function showThenTell(
  done: DoneOrder<'_raidHit' | '_raidRep'>,
  film: BattleRecord | null | undefined | Promise<BattleRecord | null>,
  name: string,
  end: Omit<Told, 'k'>,
  /** What the film's end tells besides. */
  more: Told['rows'] = [],
): Promise<void> {
  const { k, shell, waited } = done;
  const { lying } = shell.ui.turns;
  done.tell(end);
  if (waited || !film) return;
  lying.add(k);
  try {
    const fight = await film;
    const rows = [...more, ...(end.rows ?? [])];
    if (fight) await shell.fights?.showLiveFight(fight, filmTitle(name, fight), spokenNews({ ...end, rows, k }));
  } catch {
    // Whatever becomes of the film, he hears how it ended.
  }
  lying.delete(k);
}

/** The way to whoever has robbed him. */
const wayTo = (foe: number, label: Words): ToldWay => ({ label, act: 'scoutRaid', v: String(foe) });

/** Another lord may be within reach. */
const nextRaid = (): ToldWay => ({ label: said('result.raid.next'), act: 'rivals' });

/** The strike has ended his call to the wall: whoever comes next finds nobody there unless he calls again. */
function callEnded({ war }: Shell['ui'], now: number, text: Words): Pick<Told, 'text' | 'go'> | undefined {
  const next = war && nextAttacker(war, now);
  // Nobody is kept from hunting for long.
  if (!next || next.at - now > BELL_MS) return undefined;
  const { who: foe, at } = next;
  const go = { label: said('result.raided.call', { foe }), act: 'muster', v: String(at), until: at };
  return { text: words`${text} ${said('result.raided.called')}`, go };
}

function cityRaided(done: DoneOrder<'_raidHit'>): void {
  const { shell, args, result: battle } = done;
  if (battle === null || typeof battle !== 'object') return;
  if (shell.ui.s === shell.ui.home) metRaiders(shell.ui.tale, battle.def);
  const { foe, attackers, peace = LOOTED_MS } = args;
  const { ui } = shell;
  const now = shell.session.serverNow();
  const ended = battle.called && !done.waited;
  // Of one that was fought while he was away he has what is left.
  const shield = done.waited ? ui.war?.shield : now + peace;
  const shut = battle.won && shield ? shutBy(ui, shield, now) : [];
  const told = raidedEnd(args, battle, shield, now, shut);
  // Whoever has been plundered has a shield now: he needn't call again.
  const again = !battle.won && ended && callEnded(ui, now, told.text);
  if (args.kind.startsWith('wb')) {
    done.tell({ ...told, ...(again ? { watch: reportAction(), ...again } : { go: reportAction() }) });
    return;
  }
  const fight = shell.fights?.defence(battle, spoken(foe), args.part, args.rally);
  const lord = Number(attackers[0]?.u);
  const watch = {
    label: said('war.toast.watch'),
    act: 'lastFight',
    v: `${battle.won ? 'lost' : 'held'} ${spoken(foe)}`,
  };
  const go = battle.won && lord > 0 && { go: wayTo(lord, said('rev.btn')) };
  const end = { ...told, watch, ...go, ...again };
  // It is seen where it is fought: whoever looks at his other city is told how it ended, and watches it if he likes.
  const film = ui.s === ui.home ? fight : null;
  if (film && !done.waited && mayShowFilm(ui)) ui.dangers.film = done.k;
  void showThenTell(done, film, title('⚔️', foe, shell.name), end).then(() => {
    // Another battle may have taken its place meanwhile.
    if (ui.dangers.film === done.k) ui.dangers.film = '';
    if (ui.war) tellShutOut(ui, ui.war);
  });
}

function raidReturned(done: DoneOrder<'_raidRep'>): void {
  const { shell, args, result, waited } = done;
  const { bounced, car, fallen, foe, report, won, home } = args;
  const fee = Number(result);
  const fought = !bounced && report;
  const watch = toReport(report, fought ? 'war.toast.watch' : undefined);
  const ways = car ? { go: watch } : { watch, go: nextRaid() };
  const film = fought && !waited ? shell.fights?.report(fought, fee) : null;
  const place = shell.ui.home.realm && done.place;
  // Whoever is left has a way home.
  const noneLeft = won && !car && !home && fallen.length > 0;
  const end = { ...raidEnd({ ...args, noneLeft, fee }, firstNames(done, fallen), place), ...ways };
  void showThenTell(done, film, title('⚔️', shell.name, foe), end, sharesRow(args));
}

/**
 * What the end of a raid has promised is there. Where nobody is left to carry it, it comes with that end; and from bosses parties
 * come home all day long.
 */
function partyBack(done: DoneOrder<'_raidBack'>): void {
  const { loot, foe, boss, n } = done.args;
  const list = !boss && n !== 0 && broughtHome(loot);
  if (loot.gold > 0) playCue('coin');
  if (list) done.tell({ rank: 'word', text: said('result.back', { foe, list }), hit: done.place, go: reportAction() });
}

function caravanAttacked(done: DoneOrder<'_carHit'>): void {
  const { report, won, by } = done.args;
  const watch = toReport(report, report ? 'war.toast.watch' : undefined);
  // A robbery gives no right of revenge.
  const end = { ...caravanEnd(done.args), watch, ...(won && by && { go: wayTo(by, said('world.card.raid')) }) };
  done.tell(end, report ? reportName(report) : done.k);
}

/** Who also owns the caravan gets two orders about one fight. Both use the report's name, so that he reads of it once. */
function escortFought(done: DoneOrder<'_helpRep'>, car: 'held' | 'lost'): void {
  const { fallen, foe, attacker: att, report } = done.args;
  const end = { k: `car.log.${car}`, p: { foe, att }, as: 'bare' as const };
  const fell = fallen.length ? words` ${said('car.end.ownFell', { n: fallen.length })}` : '';
  const news = { rank: 'word', text: words`${end}${fell}`, go: toReport(report) } as const;
  done.tell({ ...news, ...(car === 'lost' && { bad: true }) }, report ? reportName(report) : done.k);
}

// The Stone Court

const watchCourt = (id: number, name: string): { watch?: ToldWay } =>
  id ? { watch: { label: said('war.toast.watch'), act: 'kkWatch', v: `${id} ${name}` } } : {};

/** Nobody is called to a siege that is over by the time that he hears of it; its flag stands until it comes. */
function courtAnnounced(done: DoneOrder<'_kkAn'>): void {
  const { ui } = done.shell;
  const { foe, seconds } = done.args;
  if ((done.waited ? (ui.home.realm?.kk?.an ?? 0) : seconds) > 0) playCue('horn');
  // With his shield he has read that it turns them away, too; an older server doesn't say who they are.
  const told = ui.dangers.spared.delete('court');
  if (seconds > 0 || told || done.waited || !foe) return;
  const key = (ui.war?.shield ?? 0) > done.shell.session.serverNow() ? 'war.toast.siegeOff' : 'war.toast.gone';
  done.tell({ rank: 'word', text: said(key, { foe }) });
}

function courtBesieged(done: DoneOrder<'_kkSg'>): void {
  const { shell, args, waited } = done;
  if (waited && !shell.ui.home.realm?.kk?.lk) return;
  const { battle, foe } = args;
  const name = title('📯', foe, shell.name);
  playCue('horn');
  if (!battle || !shell.courtReplay || !mayShowFilm(shell.ui)) return;
  track('replay', { k: 'kksg' });
  shell.courtReplay(battle, name, true);
}

function courtFought(done: DoneOrder<'_kkHit'>): void {
  const { shell, args, result } = done;
  if (result === null || typeof result !== 'object') return;
  const { foe, battle, stars } = args;
  const go = { label: said(stars > 0 ? 'result.mend' : 'kk.btn'), act: 'kkMend' };
  // Its film begins by itself, and may be over before the siege is.
  const watch = watchCourt(battle, title('🪨', foe, shell.name));
  const hurt = firstNames(done, args.hurt);
  done.tell({ ...siegeEnd(args, result, hurt), ...watch, go }, siegeName(battle));
}

/** The end of his own siege, which he has mostly just seen for himself. */
function courtWon(done: DoneOrder<'_kkWin'>): void {
  const { shell, args, result: gold } = done;
  if (typeof gold !== 'number') return;
  const { foe, battle = 0, hurt, until } = args.win;
  const names = firstNames(done, hurt);
  const end = ownSiegeEnd(args.win, gold, names, until - shell.session.serverNow());
  const ways = {
    ...watchCourt(battle, title('🪨', shell.name, foe)),
    go: { label: said('result.raid.next'), act: 'kkAttack' },
  };
  // An older server doesn't say which siege it was.
  done.tell({ ...end, ...ways }, battle ? siegeName(battle) : done.k);
}

// World bosses and nests

/** With so many percent left of what a fight takes from it, it falls to whoever is free, before it has healed. */
const LAST_BLOW = 80;

/** Those of alliances keep their wounds, and have other names. */
function toLastBlow({ args: { boss, left = 0 }, waited }: DoneOrder<'_wbRep'>): ToldWay | undefined {
  const prey = MAP_BOSSES.find((one) => keyOf(called(one)) === keyOf(boss));
  if (!prey || !left || left * prey.fights > LAST_BLOW || waited) return undefined;
  return { label: said('wb.toast.last'), act: 'mapBoss', v: String(prey.tier) };
}

function bossFought(done: DoneOrder<'_wbRep'>): void {
  const { trip, fallen, outcome, boss, damage, gold = 0, report, left } = done.args;
  // Once it has fallen, the prize tells of it, and comes first.
  if (outcome === 1) {
    const { home } = done.shell.ui;
    const city = done.w === 1 ? home.realm : home;
    const carried = !fallen.length || city?.heroes.some(({ raid }) => raid === trip);
    const gains = purseGain(lordsLoot(gold, carried));
    // He has closed that card already; after a time away the report has it.
    if (addGains(done.shell.ui.desk, bossOf(boss), gains) || done.waited) return;
    const text = said('wb.toast.killed', { foe: boss, dmg: Math.round(damage) });
    done.tell({ rank: 'word', text, gains, go: toReport(report) });
    return;
  }
  if (outcome > 1) {
    done.toast(outcome === 3 ? 'wb.log.apart' : 'wb.toast.gone', { foe: boss }, 'err', '', toReport(report));
    return;
  }
  const fought = said('wb.toast.fought', { foe: boss, dmg: Math.round(damage) });
  const text = left ? words`${fought} ${said('wb.toast.left', { left })}` : fought;
  done.say(text, 'ok', '', toLastBlow(done) ?? toReport(report));
}

const NEST_ENDS = ['nest.toast.fought', 'nest.toast.killed', 'nest.toast.gone', 'nest.toast.few'];

function nestFought(done: DoneOrder<'_nestRep'>): void {
  const { outcome, foe, damage } = done.args;
  const met = outcome < 2;
  if (outcome === 1) playCue('win');
  const text = said(NEST_ENDS[outcome] ?? 'nest.toast.fought', { foe, dmg: Math.round(damage) });
  // Once it has fallen, the spoils take the place of this.
  const more = met ? { go: reportAction(), ...(outcome === 1 && { of: nestOf(foe) }) } : { bad: true as const };
  done.tell({ rank: 'word', text, ...more });
}

/** He mostly watches it; an older server doesn't say which fight it was, and leaves its film alone to tell of it. */
function arenaFought(done: DoneOrder<'_pvpRes'>, gold: number): void {
  const { session } = done.shell;
  const { result } = done.args;
  const { fight, hurt, until } = result;
  if (!fight) return;
  const names = firstNames(done, hurt);
  const watch = { label: said('pvp.replay'), act: 'arenaFight', v: String(fight) };
  const go = { label: said('result.arena.next'), act: 'pvp', v: 'arena' };
  const end = arenaEnd(result, gold, names, until - session.serverNow());
  done.tell({ ...end, watch, go }, arenaName(fight));
}

function pvpFought(done: DoneOrder<'_pvpRes'>): void {
  const { shell, args, result: gold, waited } = done;
  const { result } = args;
  if (typeof gold !== 'number') return;
  // Whoever is there hears of it at once, with its film.
  if (result.k === 'def' && waited) {
    const text = said(result.won ? 'pvp.toast.defWon' : 'pvp.toast.defLost', { foe: result.foe });
    done.say(text, result.won ? 'ok' : 'err', '', { label: said('pvp.tab.arena'), act: 'pvp', v: 'arena' });
  }
  const season = result.k === 'season';
  // Some of them may have left since they fought.
  const here = new Set(shell.ui.home.realm?.heroes.map(({ id }) => id));
  const champions = result.ttl.flatMap(([id]) => (here.has(id) ? id : []));
  const names = firstNames(done, season ? champions : result.hurt);
  const end = pvpEnd(result, gold, shell.ui.home.realm, names, shell.session.serverNow());
  if (result.k === 'keep') keepWarEnded(shell, result, gold);
  else if (result.k === 'arena') arenaFought(done, gold);
  else if (end) {
    const { fight } = result;
    const watch = { label: said('pvp.replay'), act: 'fieldFight', v: String(fight) };
    if (fight) done.tell({ ...end, watch }, fieldName(fight));
    else done.tell(end);
  }
}

// Heroes who change their lord

const toMarket = (): ToldWay => ({ label: said('xf.ui.btn'), act: 'xfer' });

/** By their first names, of which a card has many. */
const firstNames = (done: Parameters<typeof heroName>[0], ids: readonly number[]): string[] =>
  ids.map((id) => firstName(heroName(done, id)));

const heroName = ({ shell: { ui }, w }: { shell: Shell; w: number }, id: number): string =>
  (w === 1 ? ui.home.realm : ui.home)?.heroes.find((hero) => hero.id === id)?.name ?? '?';

function heroWanted(done: DoneOrder<'_xfLock'>): void {
  const { args, result } = done;
  const words = { buyer: args.buyer, name: heroName(done, args.hero) };
  if (result === 'ok') done.toast('xf.log.offer', words, 'ok', 'horn', toMarket());
}

/** Meanwhile he has spent what he had promised. */
function offerUnpaid(done: DoneOrder<'_xfPay'>): void {
  const { args, result } = done;
  if (result !== 'gold' && result !== 'housing') return;
  const words = { name: args.name, why: said(`xf.ui.err.${result}`) };
  done.toast(args.kind === 'c' ? 'xf.toast.noCounter' : 'xf.toast.noBid', words, 'err', '', toMarket());
}

function heroCame(done: DoneOrder<'_xfIn'>): void {
  const { args, result } = done;
  const { name, level } = args.hero ?? {};
  // Who comes back to his own lord has had no other.
  const key = args.seller ? 'xf.log.in' : 'xf.log.home';
  if (result === 'ok')
    done.tell({ rank: 'joy', text: said(key, { name: name ?? '', level: level ?? 1, seller: args.seller }) });
}

function heroStays(done: DoneOrder<'_xfKeep'>): void {
  const { hero, gold } = done.args;
  const words = { name: heroName(done, hero), n: gold };
  if (done.result !== 'ok') return;
  playCue('coin');
  done.tell({ rank: 'word', text: said(gold > 0 ? 'xf.log.keptPaid' : 'xf.log.kept', words), hit: done.place });
}

function saleSettled(done: DoneOrder<'_xfGain'>): void {
  const { kind, name, gold } = done.args;
  const words = { name, n: gold };
  const hit = done.place;
  if (kind === 's') {
    playCue('coin');
    done.tell({ rank: 'word', text: said('xf.log.sold', words), hit });
  } else if (kind === 'b') done.tell({ rank: 'word', text: said('xf.log.back', words), go: toMarket(), hit });
}

/** How he hears of what has come while he was away. */
type Manner =
  /** As if it came just now. */
  | 'told'
  /** He has ordered it himself: a slip answers him. */
  | 'asked'
  /** The report of the time away tells of it, or how it ended. */
  | 'reported'
  /** Whoever isn't there is called when he comes, if it isn't over by then. */
  | 'called';

interface Heard<N extends ServerOrderName> {
  readonly tell: Telling<N>;
  /** `reported` only where each line of the log that names it has its `home` there, or is `beside` one that has. */
  readonly away: (N extends Unreported ? Exclude<Manner, 'reported'> : Manner) | ((args: ReadOrder<N>) => Manner);
}

/** Nobody waits for it, or it's told otherwise: by the log, an event, or what stands on the screen. */
const SILENT = null;

/** Orders that a row of the city's log names as its teller. */
type Answering = Extract<(typeof LOG_ROWS)[LogKey], { readonly answer: string }>['answer'];

/** A row for each order: without one it doesn't compile, nor if one is silent that the log relies on. */
const ORDERS: {
  readonly [N in ServerOrderName | Answering]: Heard<N> | (N extends Answering ? never : typeof SILENT);
} = {
  _day: {
    away: 'told',
    tell: ({ shell: { ui }, result }) => {
      if (result !== true) return;
      ui.dailyNudge();
      ui.dayTurned();
    },
  },
  _march: { away: 'asked', tell: refusalOnly },
  _abyss: { away: 'asked', tell: refusalOnly },
  _pvpGo: { away: 'asked', tell: refusalOnly },
  _shield: {
    away: 'asked',
    tell: (done) => {
      const { ui } = done.shell;
      const card = { label: said('ui.common.go'), act: 'shields' };
      if (done.result !== null) done.say(done.result, 'err');
      else if (!done.waited) done.say(shieldRaised(ui, done.args.kind as ShieldKind), 'ok', 'coin', card);
      // One that he bought before he left may be over by now: then only the log has it.
      else if ((ui.war?.shield ?? 0) > ui.serverNow()) done.toast('war.toast.shield', {}, 'ok', 'coin');
    },
  },
  _chestPay: {
    away: 'asked',
    tell: paid((done, n) =>
      done.toast(done.args.kind === 'bn' ? 'bn.toast.paid' : 'wch.toast.paid', { n }, 'ok', 'coin'),
    ),
  },
  _scoutPay: {
    away: 'asked',
    tell: (done) => {
      const { args, result, shell, waited } = done;
      if (typeof result === 'string') {
        done.say(result, 'err');
        return;
      }
      if (!result) return;
      const sent = said('scout.toast.sent', { n: result[0] });
      // One who set out while he was away may be there by now.
      const at = !waited && args.road ? clockText(shell.session.serverNow() + args.road) : '';
      done.say(at ? words`${sent} ${said('scout.toast.there', { foe: args.foe, at })}` : sent, 'ok', 'click');
    },
  },
  _allyPay: {
    away: 'asked',
    tell: paid((done) =>
      done.toast(done.args.kind === 'found' ? 'ally.toast.founded' : 'ally.toast.donated', {}, 'ok', 'coin'),
    ),
  },
  _allyMats: { away: 'asked', tell: paid((done) => done.toast('ally.toast.donated', {}, 'ok', 'coin')) },
  _assist: {
    away: 'told',
    tell: (done) => {
      if (!Array.isArray(done.result)) return;
      const [help] = done.result;
      playCue('coin');
      const text = said('assist.toast.got', { name: done.args.helper, time: buildTimeWords(help) });
      done.tell({ rank: 'word', text, help });
    },
  },
  _helpRep: {
    away: 'told',
    tell: (done) => {
      const { car, fallen, foe, report } = done.args;
      if (car) escortFought(done, car);
      else if (fallen.length) done.toast('ally.toast.helpDead', { foe, n: fallen.length }, 'err', '', toReport(report));
    },
  },
  _pvpPay: { away: 'asked', tell: paid((done, n) => done.toast('pvp.toast.declared', { n }, 'ok', 'horn')) },
  _glad: { away: 'asked', tell: paid((done, n) => done.toast('pvp.toast.glad', { n }, 'ok', 'coin')) },
  _keepStay: {
    away: 'told',
    tell: ({ shell: { ui }, args }) => {
      const { onKeepTab } = ui;
      ui.toast(
        lineText(stayLine(args.keep, args.why)),
        'err',
        onKeepTab && { label: t('pvp.tab.keep'), run: onKeepTab },
      );
    },
  },
  // Prizes are given without a question: who has one already hears of no refusal.
  _akce: {
    away: 'told',
    tell: (done) => {
      if (typeof done.result === 'string' && done.args.kind !== 'feud') done.say(done.result, 'err');
    },
  },
  _keepSeal: { away: 'asked', tell: paid((done) => done.toast('keep.toast.sealed', {}, 'ok', 'coin')) },
  _pvpRes: { away: 'reported', tell: pvpFought },
  _season: {
    away: 'told',
    tell: ({ shell: { ui }, args, result, k }) => {
      if (typeof result !== 'number' || result <= 0) return;
      const chests = ui.home.log.filter((one) => one.k === 'season.log.box' && one.p?.['n'] === args.season);
      const gold = chests.reduce((sum, one) => sum + goldIn(lineWords(one)), 0);
      // Titles and gems are the lord's, wherever he is.
      ui.tell({ ...seasonEnd(args, gold), k });
    },
  },
  _gem: { away: 'told', tell: ({ shell, args, result }) => gemResult(shell.ui, args.kind, args.value, result) },
  // Prizes stand there, the letters of friends don't.
  _gift: { away: ({ why = '' }) => (prizeOf(why) ? 'reported' : 'told'), tell: giftCame },
  _fsend: { away: 'asked', tell: giftSent },
  _caravan: {
    away: 'told',
    tell: (done) => {
      const { direction, name, fame, load } = done.args;
      const text = said(direction === 'to' ? 'car.toast.got' : 'car.toast.arrived', { name });
      const robbed = done.args.robbed ? words` ${said('car.fight.wasRobbed')}` : '';
      const gains = load ? lootGains(load, false) : [];
      playCue('coin');
      done.tell({ rank: 'word', text: [text, robbed, caravanFame(fame)], gains, go: reportAction() });
    },
  },
  _carHit: { away: 'reported', tell: caravanAttacked },
  _raidHit: { away: 'reported', tell: cityRaided },
  _raidRep: { away: 'reported', tell: raidReturned },
  _raidBack: { away: 'reported', tell: partyBack },
  // The report has what has come of a fight with a boss of the map, but for its fall.
  _wbRep: { away: ({ outcome }) => (outcome === 0 ? 'reported' : 'told'), tell: bossFought },
  _nestRep: { away: 'told', tell: nestFought },
  _nestPrize: {
    away: 'told',
    tell: (done) => {
      playCue('coin');
      done.tell({ ...nestEnd(done.args), go: reportAction() });
    },
  },
  _wbPrize: {
    away: 'reported',
    tell: (done) => {
      const { args, result } = done;
      if (!result || typeof result !== 'object') return;
      const go = { ...reportAction(), ...(args.fall && { act: 'lastFight', v: `boss ${args.fall.tier}` }) };
      done.tell({ ...bossEnd(args, result), go });
    },
  },
  _xfLock: { away: 'reported', tell: heroWanted },
  _xfPay: { away: 'asked', tell: offerUnpaid },
  _xfIn: { away: 'reported', tell: heroCame },
  _xfKeep: { away: 'told', tell: heroStays },
  _xfGain: { away: 'reported', tell: saleSettled },
  _kkAn: { away: 'called', tell: courtAnnounced },
  _kkSg: { away: 'called', tell: courtBesieged },
  _kkHit: { away: 'reported', tell: courtFought },
  _kkWin: { away: 'reported', tell: courtWon },
  _kkPrize: {
    away: 'reported',
    tell: (done) => {
      const { args, result } = done;
      if (typeof result === 'number' && result > 0) done.tell(courtPeriodEnd(args, result));
    },
  },
  _abyssEnd: SILENT,
  _assistAsk: SILENT,
  _bell: SILENT,
  _cosOwn: SILENT,
  _digBack: SILENT,
  _digCall: SILENT,
  _evzone: SILENT,
  _foes: SILENT,
  _heal: SILENT,
  _hills: SILENT,
  _due: SILENT,
  _keep: SILENT,
  _keepDue: SILENT,
  _keepHurt: SILENT,
  _keepKadim: SILENT,
  _kkBond: SILENT,
  _kkLock: SILENT,
  _kkPay: SILENT,
  _kup: SILENT,
  _live: SILENT,
  _rnAward: SILENT,
  _rnHurt: SILENT,
  _rnight: SILENT,
  _site: SILENT,
  _terr: SILENT,
  _title: SILENT,
  _tok: SILENT,
  _tokMk: SILENT,
  _tokOff: SILENT,
  _unlock: SILENT,
  _xbEnd: SILENT,
  _xfClr: SILENT,
  _xfFree: SILENT,
  _xfGo: SILENT,
};

function mannerOf<N extends ServerOrderName>(name: N, a: ServerOrder['a']): Manner | undefined {
  const row: Heard<N> | null = ORDERS[name];
  const away = row?.away;
  if (typeof away !== 'function') return away;
  const args = unpackOrder(name, a);
  return args ? away(args) : undefined;
}

/**
 * A report that he hasn't read yet tells of this, too. The answer is whether a slip does as well: over the map one has led to the
 * report already, and nothing would say that it tells of more by now.
 */
function addToReport({ ui }: Shell, gold: readonly number[]): boolean {
  const { desk, home, turns } = ui;
  extendReport(desk, home.time, home.time, gold);
  const told = readsMap(ui) && desk.list.some(({ k }) => turns.offered.has(k));
  if (told) turns.offeredAt = home.time;
  return told;
}

/** The report is yet to be read, and tells of this, too. */
function reported(shell: Shell, order: ServerOrder, gold: readonly number[]): boolean {
  const { ui } = shell;
  const { c, a } = order;
  if (!reportWaits(ui)) return false;
  if (addToReport(shell, gold)) return false;
  if (!isServerOrder(c) || mannerOf(c, a) !== 'reported') return false;
  // His own escort would tell of it once more.
  const { report = 0 } = (c === '_carHit' && unpackOrder(c, a)) || {};
  if (report) ui.heard(reportName(report));
  return true;
}

/** Of a raid's end he may have heard already, on a visit. */
function nameOf(c: ServerOrderName, n: number, args: object): string {
  if (c === '_raidHit') return hitName(n);
  const report = c === '_raidRep' && 'report' in args && Number(args.report);
  // An older server doesn't say which report it is.
  return report ? reportName(report) : `${c} ${n}`;
}

function tell<N extends ServerOrderName>(
  shell: Shell,
  name: N,
  { n, w, a }: ServerOrder,
  result: unknown,
  waited: boolean,
): void {
  const args = unpackOrder(name, a);
  // The city could not carry it out, and says no more than that.
  const answer = result === 'error' ? t('net.err.server') : result;
  const row: Heard<N> | null = ORDERS[name];
  const asked = row?.away === 'asked';
  if (args) row?.tell(new DoneOrder(shell, w, args, answer as OrderOutcome<N>, asked, waited, nameOf(name, n, args)));
}

/** `waited`: it was given while he was away; `gold`: what it has brought each of his cities since then. */
export function onSys(
  shell: Shell,
  order: ServerOrder,
  result: unknown,
  waited = false,
  gold: readonly number[] = [],
): void {
  const { c } = order;
  if (document.hidden && isServerOrder(c) && ORDERS[c]?.away === 'called') {
    document.addEventListener('visibilitychange', () => onSys(shell, order, result, true, gold), { once: true });
    return;
  }
  if (waited && reported(shell, order, gold)) return;
  // He hears of it at once; but the report may have said when this loot comes, and he reads that only afterwards.
  if (!waited && c === '_raidBack' && reportWaits(shell.ui)) addToReport(shell, gold);
  // A watcher is only told that the day has turned.
  if (!isServerOrder(c) || (shell.watchId !== null && c !== '_day')) return;
  try {
    tell(shell, c, order, result, waited);
  } catch (error) {
    // The city has carried it out; what comes after it is told all the same.
    contain(error);
  }
}
