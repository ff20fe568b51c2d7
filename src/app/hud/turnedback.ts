import { listed, said, type Words } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { untilText } from '../../core/timefmt';
import type { ShieldKind } from '../../game/online/war';
import type { WarState } from '../../net/records/war';
import { incomingMarches } from '../../windows/selection/siegecard';
import { caravanWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';
import { shieldWords } from '../news/ends';
import type { Danger } from './dangerline';
import { attacks } from './dangers';
import { ARRIVED_MS, shieldEnd, shutOut } from './shield';

/** Whoever was on his way to him and comes no more is told of once: a shield turns him away, or he has given it up. */

/** Whoever has feared somebody wants to hear that he needn't any more, also when he comes out of a room. */
const RELIEF_MS = 10 * MINUTE_MS;

/** The word that names them; whoever is after his caravans has one of his own. */
const shutName = (shield: number, key = 'war.toast.turns'): string => `${key} ${shield}`;
const CARS = 'car.toast.turns';

/** Those of whom he hasn't heard yet that they will find his shield up. */
function spare(ui: GameUi, war: WarState, shield: number, now: number): Danger[] {
  const { spared } = ui.dangers;
  const coming = attacks(ui, war, now).filter(({ at }) => at > now);
  // A shield that has dropped since turns nobody away: the next one is told anew.
  for (const { k, at } of coming) if (at > shield) spared.delete(k);
  const shut = coming.filter(({ k, at }) => at <= shield && !spared.has(k));
  for (const { k, stake } of shut) spared.set(k, stake);
  return shut;
}

/** This shield is up: no word of its own names whom it turns away where he reads that elsewhere. */
function nameOnce(ui: GameUi, shield: number): void {
  // The server's clock may differ a little, and an earlier shield ends hours before.
  if (shield <= ui.dangers.toldTill - MINUTE_MS) return;
  ui.dangers.toldTill = Number.POSITIVE_INFINITY;
  ui.heard(shutName(shield));
  if (ui.dangers.toldCars) ui.heard(shutName(shield, CARS));
}

/** Whom the shield turns away that stands until then, for whoever tells him of it. */
export function shutBy(ui: GameUi, end: number, now: number, cars = false): string[] {
  ui.dangers.toldTill = end;
  ui.dangers.toldCars = cars;
  if (ui.home.realm?.kk?.an !== undefined) ui.dangers.spared.set('court', 0);
  // The server may have raised it before this page hears why.
  nameOnce(ui, ui.war?.shield ?? 0);
  return shutOut(ui, end, now, cars);
}

/** He has bought a shield: until when it stands, and who turns back before it. */
export function shieldRaised(ui: GameUi, kind: ShieldKind): Words {
  const now = ui.serverNow();
  const end = shieldEnd(ui, kind, now);
  return shieldWords('war.toast.till', end, now, shutBy(ui, end, now, true));
}

/** Who will find the lord's shield up: his line goes, and one word for all says why. */
export function tellShutOut(ui: GameUi, war: WarState): void {
  const { now, shield = 0 } = war;
  nameOnce(ui, shield);
  // Before the film has begun it would give away how that ends, and a report may say the same.
  if (ui.dangers.film || ui.dangers.fetched > 0) return;
  const shut = spare(ui, war, shield, now);
  for (const key of [CARS, 'war.toast.turns']) {
    const all = shut.filter(({ k }) => k.startsWith('rob') === key.startsWith('car'));
    if (all.length === 0) continue;
    const text = said(key, { foe: listed(all.map(({ who }) => who)), time: untilText(shield, now) });
    // Whoever still watches the battle that has brought him the shield would read there how it ends.
    const watches = !ui.onScreen.covered || Boolean(ui.view.battleNews);
    ui.tell({ k: shutName(shield, key), rank: 'word', ...(watches && { w: 0 }), text, until: now + RELIEF_MS });
  }
}

/** Who was on his way and has given it up: his line goes, and a word says so. */
export function tellGone(
  ui: GameUi,
  before: WarState,
  { marches, robbers: left = [], now, shield = 0, lastReport = 0 }: WarState,
): void {
  const early = (at: number): boolean => at > Math.max(now + ARRIVED_MS, shield);
  const relieve = (k: string, text: Words): void => void ui.tell({ k, rank: 'word', text, until: now + RELIEF_MS });
  // Whoever has hurried while this page slept may have struck: his report says how that has ended.
  const struck = lastReport > (before.lastReport ?? 0);
  for (const { id, foe, march } of incomingMarches(before)) {
    const { rally, arrive } = march;
    const comes = marches.some((one) => one.id === march.id || (rally !== undefined && one.rally === rally));
    if (!comes && !struck && early(arrive)) relieve(`in${id} gone`, said('war.toast.gone', { foe }));
  }
  for (const { id, car, byName: foe, arrive, of } of before.robbers ?? []) {
    if (of || left.some((one) => one.id === id) || !early(arrive)) continue;
    relieve(`rob${id} gone`, said('car.toast.gone', { foe, caravan: caravanWords(before, car) }));
  }
}
