import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { strikeText } from '../../core/timefmt';
import { courtPotential, SIEGE_DUE } from '../../game/court/court';
import { byUrgency, flagTold, isRead, type Scene } from '../../game/news/turns';
import type { WarState } from '../../net/records/war';
import type { Note } from '../../windows/kit/flag';
import { firstStrike } from '../../windows/selection/siegecard';
import { recallable } from '../../windows/war/war';
import type { GameUi } from '../gameui';
import { isHit } from '../news/ends';
import { button, type Danger, isListed, isNew, isOpen, lineOf } from './dangerline';
import { onPhone } from './places';
import { announced, raids } from './raiders';
import { type KnownOdds, plunders } from './raidodds';
import { robbers } from './robbers';
import { courtOpen } from './scene';
import { shieldButton } from './shield';

/**
 * Who means the lord harm: one line for each, with who, how many, its clock, what it may take by then and what can be done
 * about it. The first of them stands before him wherever he is, with how many more there are.
 */

/** A raid's road is shorter: its line stays until it strikes. What is farther away waits behind the bell, once it has been read. */
const STANDS_MS = 30 * MINUTE_MS;
/** Cards that nobody asked for wait from then on until it is over. */
const HOLDS_MS = 15 * MINUTE_MS;
/** Whoever strikes within that time stands first: what is new has its turn after him. */
const LAST_MS = MINUTE_MS;
/** Whoever strikes within that time isn't hidden by monsters. */
const MONSTERS_WAIT_MS = 5 * MINUTE_MS;
/** Whoever hears so late of somebody who has set out was away: that is no new danger. */
const FOUND_MS = 30_000;

/** What the page remembers of dangers. */
export class Dangers {
  /** By danger: the gold at stake as he has read it, and what he owned then. */
  readonly stakes = new Map<string, { readonly gold: number; readonly treasury: number }>();
  /** How each raid will probably end. */
  readonly odds = new Map<string, KnownOdds>();
  /** Who will find a shield up, and the gold that he might have taken. */
  readonly spared = new Map<string, number>();
  /** When the shield ends of which something else tells him, and whom it turns away: its price, or the raid that has brought it. */
  toldTill = Number.POSITIVE_INFINITY;
  /** That names whoever is after his caravans, too. */
  toldCars = false;
  /** The end of the battle at his gate that is about to be shown. */
  film = '';
  /** On a visit: so many questions for the reports that say how a raid has ended are under way. */
  fetched = 0;
  /** When the shield's button was pressed for the first time, and asked back. */
  askedAt = Number.NEGATIVE_INFINITY;
  /** What it cost then: the price stands while he makes up his mind. */
  asked = 0;
  /** The raid that has a card of its own over the city. */
  carded: Danger | undefined;
  /** When the lord first saw each one. */
  readonly met = new Map<string, number>();
  /** The city that he had before him then. */
  city: number | undefined;
  /** The line that he has folded or unfolded himself, and when; `ALL` stands for the list of all but the first. */
  picked: { readonly k: string; readonly open: boolean; readonly listed?: boolean; readonly at?: number } = {
    k: '',
    open: false,
  };
}

const toCourt = (): string => (courtOpen() ? '' : button('kk', t('war.banner.toCourt')));

function courtDanger(ui: GameUi, now: number): Danger[] {
  const { realm } = ui.home;
  const { an, anBy, lk = 0, lkBy, lkId } = realm?.kk ?? {};
  if (realm && lkBy) {
    const text = `${t('war.banner.besieged', { foe: lkBy, time: strikeText(1000 * lk) })}. ${t('war.banner.alone')}`;
    const stake = courtPotential(realm)?.max ?? 0;
    const film = lkId ? button('kkWatch', t('war.toast.watch'), `${lkId} 📯 ${lkBy} → ${ui.account}`, true) : '';
    const who = t('war.danger.besieged', { foe: lkBy });
    return [{ k: 'siege', icon: '🪨', who, at: now + 1000 * lk, stake, text, film, deeds: toCourt() }];
  }
  // The server takes a moment to call off what a shield prevents.
  if (!realm || an === undefined || (ui.war?.shield ?? 0) > now) return [];
  const left = Math.max(0, an - SIEGE_DUE);
  const stake = courtPotential(realm, left)?.max ?? 0;
  const who = t('war.danger.siege', { foe: anBy || '?' });
  const text = t(left > 0 ? 'war.banner.court' : 'war.banner.courtNow', {
    foe: anBy || '?',
    time: strikeText(1000 * left),
  });
  const deeds = toCourt() + (left > 0 ? shieldButton(ui, now, stake, 'court') : '');
  return [{ k: 'court', icon: '🪨', who, at: now + 1000 * left, stake, text, deeds }];
}

const recallButton = (march: number, all = false): string =>
  button('rallyRecall', t(all ? 'ally.rally.off' : 'ally.rally.recall'), String(march));

/** A raid or a rally of his whose goal has a shield up by now: they will turn back there. */
function turned(war: WarState, now: number): Danger[] {
  const { me, marches, rallies = [] } = war;
  const shut = (foe: string) => ({ icon: '🛡️', who: t('war.danger.shut', { foe }), stake: 0, vain: true });
  const raids = marches.flatMap(({ id, from, rally, toName: foe, shield, arrive: at, n }): Danger[] => {
    if (!shield || rally !== undefined || from !== me) return [];
    const text = t('war.toast.raidShield', { foe, time: strikeText(shield - now) });
    return [{ k: `m${id}S`, ...shut(foe), at, text, deeds: recallButton(id), n }];
  });
  const together = rallies.flatMap((rally): Danger[] => {
    const { id, mine, by, toName: foe, shield = 0, end, arrive: at = end, heroes } = rally;
    if (!shield || !(mine || by === me)) return [];
    const party = recallable(rally, war);
    const text = t('war.toast.rallyShield', { foe, time: strikeText(shield - now) });
    const deeds = party ? recallButton(party.id, by === me) : '';
    return [{ k: `r${id}S`, ...shut(foe), at, text, deeds, ...(heroes && { n: heroes }) }];
  });
  return [...raids, ...together];
}

/** Others have broken into a keep of his alliance. */
const keepDangers = ({ keepAttacks }: GameUi): Danger[] =>
  [...keepAttacks].map(([keep, { name, by, text, until }]) => ({
    k: `keep${keep}`,
    icon: '🏰',
    who: `${by} → ${name}`,
    at: until,
    sometime: true,
    stake: 0,
    text,
    deeds: button('homeKeep', t('home.guards'), String(keep), true),
  }));

export const attacks = (ui: GameUi, war: WarState, now: number): Danger[] => [
  ...raids(ui, war, now),
  ...announced(ui, war, now),
  ...robbers(ui, war, now),
];

/** He sees his gate defended, or is about to, and hasn't read yet how that has ended. */
function watchesGate({ dangers, desk, view }: GameUi): boolean {
  const film = view.battleNews || dangers.film;
  return isHit(film) && desk.list.some(({ k }) => k === film);
}

/** Where he has unfolded one, monsters are only named beside it. */
function raidIsNear({ dangers, war, watching, serverNow }: GameUi): boolean {
  if (!war || watching !== null || dangers.picked.open) return false;
  const now = serverNow();
  return firstStrike(war, now) - now < MONSTERS_WAIT_MS;
}

/**
 * Monsters wait behind the bell: he watches his gate defended, or away from the city, where there is one place for all, a lord's raid
 * is minutes away or a slip says how it has ended.
 */
export const monstersWait = (ui: GameUi, place: Scene['place']): boolean =>
  watchesGate(ui) || (place !== 'city' && (ui.siege !== null || raidIsNear(ui) || [...ui.turns.lying].some(isHit)));

function dangersOf(ui: GameUi): Danger[] {
  const { siege, war, watching } = ui;
  const now = ui.serverNow();
  // Whoever comes behind his shield turns round.
  const comes = ({ at }: Danger): boolean => at > Math.max(now, war?.shield ?? 0);
  const coming = war ? attacks(ui, war, now).filter(comes) : [];
  if (watching !== null) return coming.sort((a, b) => a.at - b.at).map(fromAbroad);
  const others = [...(war ? turned(war, now) : []), ...keepDangers(ui)].filter(({ at }) => at > now);
  // What strikes soonest and costs most comes first: by the gold for each minute that is left. As they come nearer, two of them
  // change places once at most. What will probably be beaten off, or find a shield, comes after all that won't.
  const oddsFor = ({ k }: Danger): KnownOdds | undefined => ui.dangers.odds.get(k.slice(2));
  const lost = Math.min(...coming.flatMap((one) => (plunders(oddsFor(one)) ? one.at : [])));
  const isShut = (one: Danger): boolean => one.at > lost && coming.includes(one);
  const weightOf = (one: Danger): number =>
    oddsFor(one)?.worst === 0 || isShut(one) ? 0 : one.stake / Math.max(MINUTE_MS, one.at - now);
  const all = [...courtDanger(ui, now), ...coming, ...others];
  all.sort((a, b) => weightOf(b) - weightOf(a) || a.at - b.at);
  // But the raid that has its card over the city by now comes before all that strikes later, elsewhere, too.
  const next = all.find((one) => one.k === `in${siege?.id}` && weightOf(one) > 0);
  const first = next ? all.slice(0, all.indexOf(next) + 1).filter(({ at }) => at <= next.at) : [];
  return [...new Set([...first, ...all])];
}

/** Whoever visits another city has his own neither before him nor in hand: the way home is all that helps. */
const fromAbroad = (danger: Danger): Danger => ({
  ...danger,
  place: `${t('war.danger.own')}: `,
  stake: 0,
  deeds: button('goHome', t('world.card.home'), '', true),
});

const isRaid = (k: string): boolean => k.startsWith('in');

/** It strikes before long, or it will soon be too late to help: its line stays before him. */
const isNear = ({ at, closes, vain }: Danger, now: number): boolean => !vain && (closes?.at ?? at) - now < STANDS_MS;

/** The raid whose orders he had before him has struck: those for the next one take their place if it is near by then, not later. */
function unfoldNext(dangers: Dangers, coming: readonly Danger[], now: number): void {
  const { picked } = dangers;
  if (!picked.open || !isRaid(picked.k) || coming.some(({ k }) => k === picked.k)) return;
  const next = coming.filter(({ k, at }) => isRaid(k) && at - now < MONSTERS_WAIT_MS).sort((a, b) => a.at - b.at)[0];
  dangers.picked = next ? { ...picked, k: next.k } : { ...picked, k: '', open: false };
}

/**
 * Whoever comes back to the page, or from his other city, finds them on their way: only the first line is news, the others stand
 * behind it.
 */
function findOthers({ dangers, turns, s, siege }: GameUi, coming: readonly Danger[], now: number): void {
  const [, ...others] = coming.filter(({ k }) => k !== `in${siege?.id}`);
  const back = dangers.city !== undefined && dangers.city !== s.world;
  dangers.city = s.world;
  for (const danger of others) {
    const { k, since = now } = danger;
    const found = back || (!dangers.met.has(k) && now - since > FOUND_MS);
    if (found && isNear(danger, now)) flagTold(turns, k, performance.now());
  }
}

function forgetOthers({ met, stakes, odds }: Dangers, coming: readonly Danger[]): void {
  const gone = (k: string): boolean => !coming.some((one) => one.k === k);
  for (const k of met.keys()) if (gone(k)) met.delete(k);
  for (const k of stakes.keys()) if (gone(k)) stakes.delete(k);
  for (const id of odds.keys()) if (gone(`in${id}`)) odds.delete(id);
}

/**
 * All dangers, the first of them that whose turn it is. One that strikes in hours is told as it appears, then waits behind the bell
 * until it is near, and only counts beside the line of a nearer one; a siege that has been declared is near from the beginning.
 */
export function dangerNotes(ui: GameUi, place: Scene['place']): Note[] {
  const now = ui.serverNow();
  const { dangers, eventCard, siege, turns } = ui;
  const card = siege ? `in${siege.id}` : '';
  // During the film only new or imminent dangers hang: one that vanished would tell how the battle ends.
  const films = watchesGate(ui);
  const coming = dangersOf(ui);
  findOthers(ui, coming, now);
  unfoldNext(dangers, coming, now);
  forgetOthers(dangers, coming);
  const all = coming.map((danger, i) => {
    const { k, at, vain, sometime } = danger;
    // Not where he holds against the first, and the next one will plunder him.
    const before = coming.slice(0, i).filter((one) => isRaid(one.k) && one.at < at);
    const follows = isRaid(k) && before.some((one) => isRead(turns, one.k));
    const open = isListed(dangers) || isOpen(dangers, k);
    const read = isRead(turns, k);
    const strikes = !vain && !sometime && at - now < LAST_MS;
    const holds = at - now < HOLDS_MS || !read || k === 'court' || open;
    const when = strikes ? 'now' : holds ? undefined : 'far';
    const near = k === 'court' || isNear(danger, now);
    return { k, at, danger, open, when, follows, stays: open || strikes || !read || (near && !films) } as const;
  });
  const list = byUrgency(turns, [...all.filter(({ stays }) => stays), ...all.filter(({ stays }) => !stays)]);
  dangers.carded = list.find(({ k }) => k === card)?.danger;
  const hasCard = (k: string): boolean => place === 'city' && k === card;
  const line = list.some(({ k, stays }) => stays && !hasCard(k));
  // An unfolded line has no room below a raid's card, nor on a phone above the choices of an event, and would cover a window.
  const chooses = eventCard.evOpen !== '' && onPhone();
  const unfolds = !card && !chooses && place === 'city' ? list[0]?.k : undefined;
  return list.map(({ danger, stays, ...one }) => {
    const { k } = one;
    const { vain, icon, who, as } = danger;
    const name = `${icon} ${esc(as === 'war.danger.robber' ? t(as, { foe: who }) : who)}`;
    const flag = lineOf(danger, now, isOpen(dangers, k, isNew(dangers, k) && k === unfolds && !isListed(dangers)));
    // Beside the line of a nearer one all others are counted.
    const spot = stays || (line && !vain) ? (hasCard(k) ? 'card' : 'line') : 'bell';
    return { ...one, ...flag, kind: 'danger', spot, name };
  });
}
