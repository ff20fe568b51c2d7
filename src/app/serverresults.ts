import type { CueName } from '../audio/cues';
import { playCue } from '../audio/mixer';
import { GOODS } from '../core/goods';
import { fmtNum, t } from '../core/i18n';
import type { ServerEvent } from '../net/wire';
import { openModal } from '../panels/dialogs/frame';
import { gemResult, rewardChipsHtml } from '../panels/dialogs/reward';
import type { ToastAction, ToastKind } from '../panels/uitypes';
import type { PvpResult } from '../rules/args';
import { fmtDuration } from '../rules/build';
import { pvpResultText } from '../rules/pvp';
import type { Shell } from './context';
import { reportAction } from './status';
import { track } from './telemetry';

/** What the player is told of the server's orders once his city has carried them out. */

type Fields = Readonly<Record<string, unknown>>;

/** An order with its arguments read defensively: a missing text is empty, a missing number 0. */
class Order {
  constructor(
    readonly shell: Shell,
    readonly args: readonly unknown[],
    readonly result: unknown,
  ) {}

  text(i: number): string {
    const value = this.args[i];
    return typeof value === 'string' ? value : '';
  }

  number(i: number): number {
    const value = this.args[i];
    return typeof value === 'number' && Number.isFinite(value) ? value : 0;
  }

  toast(key: string, params: Fields, kind: ToastKind, cue: CueName | '' = '', action?: ToastAction): void {
    this.say(t(key, params), kind, cue, action);
  }

  say(text: string, kind: ToastKind, cue: CueName | '' = '', action?: ToastAction): void {
    if (cue) playCue(cue);
    this.shell.ui.toast(text, kind, action);
  }
}

const fieldsOf = (value: unknown): Fields | null =>
  value !== null && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : null;

const numberIn = (value: unknown): number => (typeof value === 'number' ? value : 0);
const goldIn = (result: Fields): number => numberIn(fieldsOf(result['loot'])?.['gold']);

type Telling = (order: Order) => void;

/** A refusal is shown as it is; a number has its own telling. */
const paid =
  (success: (order: Order, amount: number) => void): Telling =>
  (order) => {
    const { result } = order;
    if (typeof result === 'string') order.say(result, 'err');
    else if (typeof result === 'number') success(order, result);
  };

const refusalOnly = paid(() => {});

// Gifts and caravans

function sentText({ gold, goods }: Fields): string {
  const parts = numberIn(gold) > 0 ? [`💰${fmtNum(numberIn(gold))}`] : [];
  for (const [id, n] of Object.entries(fieldsOf(goods) ?? {})) {
    const good = GOODS.find((one) => one.id === id);
    if (good && numberIn(n) > 0) parts.push(`${good.icon} ${good.name} ×${numberIn(n)}`);
  }
  return parts.join(', ');
}

function giftSent(order: Order): void {
  const sent = fieldsOf(order.result);
  if (!sent) return;
  const list = sentText(sent);
  if (!list) order.say(t('fr.err.short'), 'err');
  else order.toast(sent['w'] === 1 ? 'car.toast.sent' : 'fr.toast.send', { name: order.text(3), list }, 'ok', 'coin');
}

function giftCame({ shell: { ui }, result }: Order): void {
  const gift = fieldsOf(result);
  if (!gift) return;
  ui.autoOpen(() => {
    openModal(ui, rewardChipsHtml(gift));
    playCue('coin');
  });
}

// Raids

const title = (icon: string, from: string, to: string): string => `${icon} ${from} → ${to}`;

function cityRaided(order: Order): void {
  const { shell, args } = order;
  const battle = fieldsOf(order.result);
  if (!battle) return;
  const won = battle['won'] === true;
  const foe = order.text(0);
  const words = { foe, gold: fmtNum(goldIn(battle)) };
  const cue = won ? 'lose' : 'win';
  const kind = won ? 'err' : 'ok';
  if (order.text(4).startsWith('wb')) {
    order.toast(won ? 'wb.toast.raided' : 'wb.toast.held', words, kind, cue, reportAction(shell));
    return;
  }
  const { fights } = shell;
  const fight = fights?.defence(battle, foe, order.text(1), args[14]);
  const action = fights ? fights.watchAction(async () => fight) : reportAction(shell);
  const prize = numberIn(battle['prize']);
  if (won) order.toast('war.toast.raided', words, kind, cue, action);
  else if (prize) order.toast('war.toast.heldPrize', { foe, gold: fmtNum(prize) }, kind, cue, action);
  else order.toast('war.toast.held', words, kind, cue, action);
  fights?.showLiveFight(fight, title('⚔️', foe, shell.name));
}

function raidReturned(order: Order): void {
  const { shell, args } = order;
  const { fights } = shell;
  const won = args[3] === true;
  const bounced = args[5] === true;
  const foe = order.text(4);
  const gold = order.number(8);
  const id = order.number(7);
  const report = fights && id && !bounced ? fights.report(id) : null;
  const key = bounced
    ? args[6] === true
      ? 'war.toast.sleep'
      : 'war.toast.bounced'
    : won
      ? gold > 0
        ? 'war.toast.wonGold'
        : 'war.toast.won'
      : 'war.toast.lost';
  const action = fights && report ? fights.watchAction(() => report) : reportAction(shell);
  order.toast(key, { foe, gold: fmtNum(gold) }, won ? 'ok' : 'err', '', action);
  void report?.then((fight) => {
    if (fight) fights?.showLiveFight(fight, title('⚔️', shell.name, foe));
  });
}

// The Stone Court

function watchCourt({ courtReplay }: Shell, id: number, name: string): ToastAction | undefined {
  return courtReplay && id ? { label: t('war.toast.watch'), run: () => courtReplay(id, name) } : undefined;
}

function courtAnnounced(order: Order): void {
  const seconds = order.number(0);
  if (seconds <= 0) return;
  const m = Math.max(1, Math.round((seconds - 900) / 60));
  const { ui } = order.shell;
  order.toast('kk.toast.an', { foe: order.text(1), m }, 'err', 'horn', { label: t('kk.btn'), run: () => ui.act('kk') });
}

function courtBesieged(order: Order): void {
  const { shell } = order;
  const id = order.number(0);
  const foe = order.text(1);
  const name = title('📯', foe, shell.name);
  order.toast('kk.toast.sg', { foe }, 'err', 'horn', watchCourt(shell, id, name));
  if (!id || !shell.courtReplay || shell.ui.overlaid || shell.heldFrame) return;
  track('replay', { k: 'kksg' });
  shell.courtReplay(id, name);
}

function courtFought(order: Order): void {
  const outcome = fieldsOf(order.result);
  if (!outcome) return;
  const foe = order.text(0);
  const stars = order.number(1);
  const action = watchCourt(order.shell, order.number(8), title('🪨', foe, order.shell.name));
  if (stars > 0) {
    order.toast('kk.toast.hit', { foe, n: stars, gold: Math.floor(numberIn(outcome['st'])) }, 'err', 'lose', action);
  } else order.toast('kk.toast.held', { foe }, 'ok', 'win', action);
}

// World bosses and nests

function bossFought(order: Order): void {
  const end = order.number(3);
  const key = end === 2 ? 'wb.toast.gone' : end === 1 ? 'wb.toast.killed' : 'wb.toast.fought';
  const words = { foe: order.text(4), dmg: fmtNum(order.number(2)) };
  order.toast(key, words, end === 2 ? 'err' : 'ok', end === 1 ? 'win' : '', reportAction(order.shell));
}

const NEST_ENDS = ['nest.toast.fought', 'nest.toast.killed', 'nest.toast.gone', 'nest.toast.few'];

function nestFought(order: Order): void {
  const end = order.number(4);
  const met = end < 2;
  const words = { foe: order.text(5), dmg: fmtNum(order.number(3)) };
  const action = met ? reportAction(order.shell) : undefined;
  order.toast(NEST_ENDS[end] ?? 'nest.toast.fought', words, met ? 'ok' : 'err', end === 1 ? 'win' : '', action);
}

function pvpFought(order: Order): void {
  const record = fieldsOf(order.args[0]) as unknown as PvpResult | null;
  if (typeof order.result !== 'number' || !record || !['field', 'hill', 'season'].includes(record.k)) return;
  const good = record.won || record.k === 'season';
  order.say(pvpResultText(record, order.result), good ? 'ok' : 'err', good ? 'win' : 'lose');
}

const TELLINGS: Readonly<Record<string, Telling>> = {
  _march: refusalOnly,
  _abyss: refusalOnly,
  _pvpGo: refusalOnly,
  _shield: (order) => {
    if (order.result === null) order.toast('war.toast.shield', {}, 'ok', 'coin');
    else refusalOnly(order);
  },
  _chestPay: paid((order, n) =>
    order.toast(order.text(1) === 'bn' ? 'bn.toast.paid' : 'wch.toast.paid', { n: fmtNum(n) }, 'ok', 'coin'),
  ),
  _scoutPay: (order) => {
    if (!Array.isArray(order.result)) refusalOnly(order);
    else order.toast('scout.toast.sent', { n: fmtNum(numberIn(order.result[0])) }, 'ok', 'click');
  },
  _allyPay: paid((order) =>
    order.toast(order.text(2) === 'found' ? 'ally.toast.founded' : 'ally.toast.donated', {}, 'ok', 'coin'),
  ),
  _allyMats: paid((order) => order.toast('ally.toast.donated', {}, 'ok', 'coin')),
  _assist: (order) => {
    if (!Array.isArray(order.result)) return;
    const time = fmtDuration(numberIn(order.result[0]));
    order.toast('assist.toast.got', { name: order.text(2), time }, 'ok', 'coin');
  },
  _helpRep: (order) => {
    const dead = order.args[1];
    if (!Array.isArray(dead) || !dead.length) return;
    order.toast('ally.toast.helpDead', { foe: order.text(2), n: dead.length }, 'err', '', reportAction(order.shell));
  },
  _pvpPay: paid((order, n) => order.toast('pvp.toast.declared', { n: fmtNum(n) }, 'ok', 'horn')),
  _glad: paid((order, n) => order.toast('pvp.toast.glad', { n }, 'ok', 'coin')),
  _keepSeal: paid((order) => order.toast('keep.toast.sealed', {}, 'ok', 'coin')),
  _pvpRes: pvpFought,
  _season: (order) => {
    const count = numberIn(order.result);
    if (count > 0) order.toast('season.toast.award', { n: order.number(0), count }, 'ok', 'win');
  },
  _gift: giftCame,
  _fsend: giftSent,
  _caravan: (order) => {
    const key = order.text(0) === 'to' ? 'car.toast.got' : 'car.toast.arrived';
    order.toast(key, { name: order.text(1), fame: order.number(2) }, 'ok', 'coin', reportAction(order.shell));
  },
  _raidHit: cityRaided,
  _raidRep: raidReturned,
  _raidBack: ({ args }) => {
    if (numberIn(fieldsOf(args[1])?.['gold']) > 0) playCue('coin');
  },
  _wbRep: bossFought,
  _nestRep: nestFought,
  _nestPrize: (order) =>
    order.toast('nest.toast.prize', { foe: order.text(0), gold: fmtNum(order.number(1)) }, 'ok', 'coin'),
  _wbPrize: (order) => {
    const words = { foe: order.text(0), rank: order.number(7) + 1, gold: fmtNum(order.number(1)) };
    order.toast('wb.toast.prize', words, 'ok', 'coin');
  },
  _kkAn: courtAnnounced,
  _kkSg: courtBesieged,
  _kkHit: courtFought,
};

export function onSys(shell: Shell, { c, a }: ServerEvent, result: unknown): void {
  const { ui, watchId } = shell;
  if (c === '_day' && result === true) {
    ui.dailyNudge();
    ui.dayTurned();
  }
  if (watchId !== null) return;
  const order = new Order(shell, a, result);
  if (c === '_gem') gemResult(ui, order.text(1), result);
  else if (Object.hasOwn(TELLINGS, c)) TELLINGS[c]?.(order);
}
