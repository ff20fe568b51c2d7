import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { DAY_MS } from '../../core/spans';
import { citiesOf } from '../../core/state/city';
import { COSMETIC_BY_ID, COSMETIC_IDS, cosmeticName } from '../../core/tables/cosmetics';
import { GOODS } from '../../core/tables/goods';
import { RELIC_BY_ID } from '../../core/tables/relics';
import type { Reward } from '../../core/types/city';
import type { Gain, GiftNews } from '../../core/types/news';
import { type ClaimName, dailyNext } from '../../game/goals/claims';
import { SPIN_WHEEL, type Spin, WHEEL_WEIGHT } from '../../game/goals/daily';
import { FREEZE_MAX, rewardCity, SHARDS_PER_RELIC, scaleReward } from '../../game/goals/rewards';
import { BUILDER_DAYS_MS } from '../../game/online/gems';
import { type GivenArgs, nameArgs } from '../../game/orders/commands';
import { redoEarned } from '../../game/step/awaygold';
import { cxChip, iconImg } from '../kit/kit';
import { cityMark } from '../kit/labels';
import type { Ui } from '../ui';
import type { ToastAction } from '../uitypes';
import { openModal } from './frame';

/** What rewards look like, and what the player sees when he takes them. */

/** Names the city that gets the gold and the goods of a reward while he looks at the other one. */
export const payeeMark = ({ home, s }: Ui, { gold, goods = {} }: Reward, payee = rewardCity(home)): string =>
  gold || Object.values(goods).some(Boolean) ? cityMark(s, payee.world ?? 0) : '';

interface RewardItem extends Gain {
  readonly gold?: boolean;
  readonly tip?: string;
}

/** What a reward holds, one after the other; scaled, its gold is what the city that gets it would have. */
export function rewardItems(ui: Ui, reward: Reward, scale = true): RewardItem[] {
  const { gold, h1, h6, chest, freeze } = scale ? scaleReward(rewardCity(ui.home), reward) : reward;
  const { relic, goods = {}, ni, sh } = reward;
  const items: RewardItem[] = [];
  const add = (n: number | undefined, icon: string, text: string, tip = ''): void => {
    if (n) items.push({ icon, text, tip });
  };
  if (gold) items.push({ icon: iconImg('gold'), text: fmtNum(gold), gold: true });
  add(h1, iconImg('skip1'), t('daily.r.skip', { h: 1, n: h1 }));
  add(h6, iconImg('skip6'), t('daily.r.skip', { h: 6, n: h6 }));
  add(chest, iconImg('wchest'), t('daily.r.chest', { n: chest }), t('daily.ui.chestTitle'));
  if (relic) {
    const won = RELIC_BY_ID[relic];
    items.push({ icon: won?.icon ?? iconImg('relic'), text: won?.name ?? t('daily.r.relic') });
  }
  for (const { id, icon, name, desc } of GOODS) {
    const n = goods[id] ?? 0;
    add(n, icon, n > 1 ? `${name} ×${n}` : name, desc);
  }
  add(freeze, '❄️', t('daily.r.freeze', { n: freeze }), t('daily.ui.freezeTip', { max: FREEZE_MAX }));
  add(ni, '🎖', t('aby.r.ni', { n: ni }));
  const have = ui.home.daily?.sh ?? 0;
  add(sh, '🧩', t('daily.r.shard', { n: sh }), t('daily.ui.shardTip', { k: SHARDS_PER_RELIC, have }));
  return items;
}

export const rewardHtml = (ui: Ui, reward: Reward, scale = false): string =>
  rewardItems(ui, reward, scale)
    .map(({ icon, text, gold, tip }) => cxChip(icon, text, tip, gold ? 'goldc' : ''))
    .join('');

/** A reward inside a sentence. */
export const rewardLine = (items: readonly RewardItem[]): string =>
  items.map(({ icon, text }) => `${icon} ${text}`).join(' ');

/** The best thing in a reward stands for it where there is room for one. */
export function calIcon({ relic, chest, h6, h1, freeze, goods = {} }: Reward): string {
  if (relic) return iconImg('relic');
  if (chest) return iconImg('wchest');
  if (h6) return iconImg('skip6');
  if (h1) return iconImg('skip1');
  if (freeze) return '❄️';
  return GOODS.find(({ id }) => goods[id])?.icon ?? iconImg('gold');
}

// Claims

const CLAIM_KINDS: Readonly<Record<string, string>> = {
  dLogin: 'login',
  dPack: 'pack',
  dPack2: 'pack2',
  dQuest: 'quest',
  dChest: 'chest',
  dSpin: 'spin',
  wQuest: 'wquest',
  wChest: 'wchest',
} satisfies Record<ClaimName | 'dSpin', string>;

type Granted = Reward & { restored?: number };

function trackClaim(ui: Ui, command: string, { restored }: Granted): void {
  ui.track('daily_claim', { k: CLAIM_KINDS[command] ?? command });
  const used = command === 'dLogin' ? ui.home.daily?.used : 0;
  if (used) ui.track('streak', { k: 'freeze', n: used });
  if (restored) ui.track('streak', { k: 'restore', n: restored });
}

function tellRestored(ui: Ui, days: number | undefined): void {
  if (days) ui.toast(t('daily.ui.restoredToast', { n: days }), 'ok');
}

/** Whatever is claimed: what came, and how much; `first` begins the sentence. */
const tellGains = (ui: Ui, key: string, gains: readonly Gain[], n?: number, first = ''): void =>
  ui.toast(first + t(key, { n, list: '' }).trim(), 'ok', undefined, gains);

function showGranted(ui: Ui, command: string, got: Granted, where = ''): void {
  trackClaim(ui, command, got);
  playCue('coin');
  tellGains(ui, 'daily.ui.got', rewardItems(ui, got, false), undefined, where);
  tellRestored(ui, got.restored);
  ui.dirty = true;
  ui.pxModal?.re();
}

/** Runs a claim and shows what it brought. */
export function granted<N extends ClaimName>(ui: Ui, command: N, ...args: GivenArgs<N>): void {
  const got = ui.cmd(command, ...args);
  if (typeof got === 'string') ui.toast(got, 'err');
  else if (got) showGranted(ui, command, got, payeeMark(ui, got));
}

/** Pays the gold of the time away once more: how much, and what of it lies in the city that he doesn't see; or why not. */
function payDouble(ui: Ui): { readonly paid: boolean; readonly text: string } {
  const other = citiesOf(ui.home).find((city) => city !== ui.s);
  const before = other?.treasury ?? 0;
  // The second time of a day the quest that he has just claimed pays for it.
  const gold = ui.cmd(redoEarned(ui.home) ? 'dRedo' : 'dDouble');
  if (typeof gold !== 'number') return { paid: false, text: gold ?? '' };
  const text = t('daily.ui.doubled', { gold: fmtNum(gold) });
  const there = Math.round((other?.treasury ?? 0) - before);
  const where = other && there > 0 ? ` ${cityMark(ui.s, other.world ?? 0)}+${fmtNum(there)}.` : '';
  return { paid: true, text: text + where };
}

export function doubleGold(ui: Ui): void {
  const { paid, text } = payDouble(ui);
  ui.toast(text, paid ? 'ok' : 'err');
  if (!paid) return;
  playCue('coin');
  ui.pxModal?.re();
}

/** A refusal that never ends would otherwise hold the page. */
const CLAIMS_MAX = 16;
const COUNTED = ['gold', 'h1', 'h6', 'chest', 'freeze', 'ni', 'sh'] as const;

function addReward(sum: Reward, got: Reward): void {
  for (const kind of COUNTED) if (got[kind]) sum[kind] = (sum[kind] ?? 0) + got[kind];
  const goods = (sum.goods ??= {});
  for (const [id, n] of Object.entries(got.goods ?? {})) goods[id] = (goods[id] ?? 0) + n;
}

/** Claims every daily reward that is ready, and with `doubles` the gold of the time away once more: one slip says what has come. */
export function claimAll(ui: Ui, doubles = false): void {
  const sum: Reward = {};
  const relics: RewardItem[] = [];
  let n = 0;
  let restored = 0;
  while (n < CLAIMS_MAX) {
    const claim = dailyNext(ui.home);
    if (!claim) break;
    const got = ui.cmd(claim.k, ...nameArgs(claim.k, [claim.i]));
    if (typeof got === 'string') ui.toast(got, 'err');
    if (typeof got !== 'object' || !got) break;
    n++;
    trackClaim(ui, claim.k, got);
    restored ||= 'restored' in got ? (got.restored ?? 0) : 0;
    addReward(sum, got);
    if (got.relic) relics.push(...rewardItems(ui, { relic: got.relic }, false));
  }
  if (n === 0) {
    if (doubles) doubleGold(ui);
    return;
  }
  playCue('coin');
  const where = payeeMark(ui, sum);
  const doubled = doubles ? `${payDouble(ui).text} ` : '';
  tellGains(ui, 'daily.ui.gotAll', [...rewardItems(ui, sum, false), ...relics], n, doubled + where);
  tellRestored(ui, restored);
  ui.pxModal?.re();
}

// The wheel

const TURN_MS = 3200;
const FULL_TURNS = 6 * 360;

/** Where each slice of the wheel begins and ends, in degrees. */
export const WHEEL_SLICES = SPIN_WHEEL.map(({ w }, i) => {
  const before = SPIN_WHEEL.slice(0, i).reduce((sum, slice) => sum + slice.w, 0);
  return { from: (before / WHEEL_WEIGHT) * 360, to: ((before + w) / WHEEL_WEIGHT) * 360, share: w / WHEEL_WEIGHT };
});

/** Turns the wheel until the pin stands well inside the slice that has been won, then tells what it was. */
function turnWheel(ui: Ui, { idx, got }: Spin, where: string): void {
  const { daily } = ui.windows;
  const { from = 0, to = 0 } = WHEEL_SLICES[idx] ?? {};
  const start = daily.wheelRot % 360;
  daily.spinning = true;
  daily.wheelRot = FULL_TURNS - (from + (to - from) * (0.2 + 0.6 * Math.random()));
  playCue('click');
  ui.pxModal?.re();
  const disc = ui.modalOpen ? ui.modalBox.querySelector('.wheel > div') : null;
  const turn = disc?.animate([{ transform: `rotate(${start}deg)` }, { transform: `rotate(${daily.wheelRot}deg)` }], {
    duration: TURN_MS,
    easing: 'cubic-bezier(.15, .7, .1, 1)',
  });
  const tell = (): void => {
    // Whoever closed the dialog in the meantime still gets the prize, without the fanfare.
    if (daily.spinning) playCue('win');
    daily.spinning = false;
    showGranted(ui, 'dSpin', got, where);
  };
  // A busy device begins the turn late: what was won must not be told before the wheel stands.
  if (turn) turn.finished.then(tell, tell);
  else tell();
}

/** Spins the wheel of the day; a turn paid with gems has been made by the server, and pays the old city. */
export function spinShow(ui: Ui, paid?: Spin): void {
  if (!paid && ui.windows.daily.spinning) return;
  const spin = paid ?? ui.cmd('dSpin');
  if (typeof spin === 'string') ui.toast(spin, 'err');
  else if (spin) turnWheel(ui, spin, payeeMark(ui, spin.got, paid && ui.home));
}

/** A turn that he has paid for with gems turns before his eyes, too: at once where the window is open, else once nothing lies over the city. */
function paidTurn(ui: Ui, spin: Spin): void {
  const { daily } = ui.windows;
  if (daily.spinning) {
    // The wheel still turns for the one before.
    showGranted(ui, 'dSpin', spin.got, payeeMark(ui, spin.got, ui.home));
  } else if (daily.win.isOpen) {
    daily.dailyTab = 'wheel';
    spinShow(ui, spin);
  } else {
    ui.later(() => {
      daily.open('wheel');
      spinShow(ui, spin);
    });
  }
}

/** Whoever has just bought a look wants to see it. */
export function wearOffer(ui: Ui, id: string): ToastAction | undefined {
  const look = COSMETIC_BY_ID[id];
  return look && { label: t('cos.wear'), run: () => ui.act('cosPick', `${look.slot}:${id}`) };
}

/** What a purchase with gems has brought. */
export function gemResult(ui: Ui, kind: string, value: number, result: unknown): void {
  ui.dirty = true;
  ui.windows.gems?.used();
  if (typeof result === 'string') {
    ui.toast(t('gem.toast.refund', { err: result }), 'err');
    return;
  }
  const { spin } = (result ?? {}) as { spin?: Spin };
  if (kind === 'spin' && spin) {
    paidTurn(ui, spin);
    return;
  }
  playCue('coin');
  const look = kind === 'cos' ? (COSMETIC_IDS[value] ?? '') : '';
  const offer = wearOffer(ui, look);
  // Whoever can put it on at once needn't be told where else.
  ui.toast(
    offer ? t('cos.toast.gold', { name: cosmeticName(look) }) : t(`gem.toast.${kind}`, { n: BUILDER_DAYS_MS / DAY_MS }),
    'ok',
    offer,
  );
  ui.pxModal?.re();
}

// Gifts

const giftItems = (ui: Ui, { relics, ...gift }: GiftNews): RewardItem[] => [
  ...rewardItems(ui, gift, false),
  ...relics.flatMap((relic) => rewardItems(ui, { relic }, false)),
];

/** What one sender has given with the same words is one gift. */
function bySender(gifts: readonly GiftNews[]): GiftNews[] {
  const sums: GiftNews[] = [];
  for (const gift of gifts) {
    const sum = sums.find(({ from, msg, w }) => from === gift.from && msg === gift.msg && w === gift.w);
    if (sum) {
      addReward(sum, gift);
      sum.relics.push(...gift.relics);
    } else sums.push(structuredClone(gift));
  }
  return sums;
}

/** What friends and the team have sent, a line for each sender. */
export const giftLines = (ui: Ui, gifts: readonly GiftNews[]): string[] =>
  bySender(gifts).map((gift) => {
    const items = giftItems(ui, gift).map(({ icon, text }) => `${icon} ${text}`);
    const city = gift.w === undefined ? '' : cityMark(ui.s, gift.w);
    const sender = gift.from ? t('fr.gift.from', { name: gift.from }) : t('daily.gift.from');
    return [`🎁 ${city}${sender}:`, gift.msg && `“${gift.msg}”`, items.join(' · ')].filter(Boolean).join(' ');
  });

function giftHtml(ui: Ui, gift: GiftNews, alone: boolean): string {
  const { msg, from, w } = gift;
  const message = msg && `<p>${esc(msg).replaceAll('\n', '<br>')}</p>`;
  const city = w === undefined ? '' : cityMark(ui.s, w);
  const sender = city + (from ? t('fr.gift.from', { name: esc(from) }) : t('daily.gift.from'));
  const items = giftItems(ui, gift).map(({ icon, text, gold }) => cxChip(icon, esc(text), '', gold ? 'goldc' : ''));
  const chips = items.join('');
  return alone
    ? `${message}<p class="muted">${sender}</p><div class="cxdcs">${chips}</div>`
    : `${message}<div class="cxdcs"><span class="muted">${sender}</span>${chips}</div>`;
}

/** What the team and friends have sent since the lord last had time for it, with all that lies in it; letters come first. */
function giftsHtml(ui: Ui, gifts: readonly GiftNews[]): string {
  const alone = gifts.length === 1;
  const title = alone ? t('daily.gift.title') : t('daily.gift.several', { n: gifts.length });
  const list = bySender(gifts).sort((a, b) => Number(b.msg !== '') - Number(a.msg !== ''));
  const ok = `<div class="acts"><button class="btn gold" data-act="closeModal">${t('daily.gift.ok')}</button></div>`;
  return `<h2>${title}</h2>${list.map((gift) => giftHtml(ui, gift, alone)).join('')}${ok}`;
}

export function showGifts(ui: Ui, gifts: readonly GiftNews[]): void {
  openModal(ui, giftsHtml(ui, gifts));
  playCue('coin');
}
