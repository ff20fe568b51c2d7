import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { fmtClock } from '../../core/timefmt';
import { courtPotential, SIEGE_DUE } from '../../game/court/court';
import { raidSpoils } from '../../game/defence/raiddefence';
import { isRaidTarget, type ShieldKind, shieldPrice } from '../../game/online/war';
import { call } from '../../net/api';
import { warErrText } from '../../windows/kit/labels';
import { attackBanners } from '../../windows/war/banners';
import type { GameUi } from '../gameui';
import type { Situation } from './voice';

/** Who means to attack the lord's cities, the dearest attack first: its flag hangs until it is over. */

/** The situation of a siege that has been declared on the Stone Court. */
export const COURT_SIEGE = 'court';
/** A flag that stays covers a part of the city: a raid that was declared for the evening waits behind the bell. */
const STANDS_MS = 15 * MINUTE_MS;
/** What is this near is also told over a window or in a room, and once more in its last minute. */
const NEAR_MS = 3 * MINUTE_MS;
/** The cheapest shield outlasts what is on its way. */
const SHIELD: ShieldKind = 's2';
/** An attacker of the defenders' own strength. */
const EQUAL = { attack: 1, defence: 1, hour: 1 } as const;

interface Danger extends Situation {
  /** When it strikes, in server ms. */
  readonly at: number;
  /** The gold that it may take. */
  readonly stake: number;
}

const button = (act: string, label: string, gold = false): string =>
  `<button class="btn sm${gold ? ' gold' : ''}" data-act="${act}">${label}</button>`;

/** Where no shield can be had, its button says why, and doesn't shine. */
function shieldButton({ home, war }: GameUi, now: number): string {
  const price = shieldPrice(home, SHIELD);
  const off = war?.hour?.on || (war?.shieldCd ?? 0) > now || home.treasury < price;
  return button('shieldUp', t('war.shield.up', { n: fmtNum(price) }), !off);
}

function courtDanger(ui: GameUi, now: number): Danger[] {
  const { realm } = ui.home;
  const { an, anBy } = realm?.kk ?? {};
  // The server takes a moment to call off what a shield prevents.
  if (!realm || an === undefined || (ui.war?.shield ?? 0) > now) return [];
  const left = Math.max(0, an - SIEGE_DUE);
  const stake = courtPotential(realm)?.max ?? 0;
  const news = { foe: esc(anBy || '?'), time: fmtClock(left), n: fmtNum(stake) };
  const text = t(left > 0 ? 'war.banner.court' : 'war.banner.courtNow', news);
  const buttons = button('kk', t('war.banner.toCourt')) + (left > 0 ? shieldButton(ui, now) : '');
  const html = `<div class="banner raid"><span>${text}</span>${buttons}</div>`;
  return [{ k: COURT_SIEGE, hot: true, html, at: now + 1000 * left, stake }];
}

function dangersOf(ui: GameUi): Danger[] {
  const { war, home } = ui;
  if (!war && !home.realm?.kk?.an) return [];
  const now = ui.serverNow();
  const raids = war ? attackBanners(war, now, home) : [];
  const dangers = raids.map(({ k, hot = false, html, at, part }): Danger => {
    const stake = isRaidTarget(part) ? raidSpoils(home, part, EQUAL).loot.gold : 0;
    return { k, hot, html, at, stake };
  });
  return [...courtDanger(ui, now), ...dangers].sort((a, b) => b.stake - a.stake || a.at - b.at);
}

/** A siege of the court stands on the screen, and whatever near raid is dearer still, unless it has a card of its own. */
export function dangerNotes(ui: GameUi): Situation[] {
  const dangers = dangersOf(ui);
  if (dangers.length === 0) return [];
  const { siege, war } = ui;
  const now = ui.serverNow();
  const carded = siege && new RegExp(`^in${siege.id}S?!?$`);
  const first = dangers.find(
    ({ k, at }) =>
      k === COURT_SIEGE || (!carded?.test(k) && at - now < STANDS_MS && at > Math.max(now, war?.shield ?? 0)),
  );
  return dangers.map((one) => {
    const stands = one === first || one.k === COURT_SIEGE;
    return stands || carded?.test(one.k) ? { ...one, box: true, stands } : one;
  });
}

/** Whoever is busy elsewhere hears of it while there is still time. */
export function dangerNear(ui: GameUi): Situation | undefined {
  const dangers = dangersOf(ui);
  if (dangers.length === 0) return undefined;
  const now = ui.serverNow();
  const near = dangers.find(({ at }) => at > Math.max(now, ui.war?.shield ?? 0) && at - now < NEAR_MS);
  return near && { ...near, k: `${near.k}${near.at - now < MINUTE_MS ? '!' : ''}` };
}

/** A shield keeps everybody away, and calls a declared siege off. */
export async function raiseShield(ui: GameUi): Promise<void> {
  const n = shieldPrice(ui.home, SHIELD);
  if (ui.home.treasury < n) {
    ui.toast(t('war.err.gold', { n }), 'err');
    return;
  }
  const { an, anBy: foe = '?' } = ui.home.realm?.kk ?? {};
  const { err } = await call('requestShield', { kind: SHIELD });
  if (err) ui.toast(warErrText(err), 'err');
  else if (an !== undefined) ui.news(t('war.toast.siegeOff', { foe }), 'ok');
}
