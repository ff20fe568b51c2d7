import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { clamp } from '../../core/math';
import { durationText } from '../../core/timefmt';
import { MARCH_TIME_MAX, movesAgainst, raidKey, THREAT_ROAD_MS } from '../../game/online/war';
import type { MarchingBoss, WarMarch, WarState } from '../../net/records/war';
import { cityMark, raidPartLabel } from '../kit/labels';
import type { SiegeView } from '../uitypes';
import { defenceMovesPicker, tacticPicker } from '../war/plan';

interface SiegeCardLook {
  open: boolean;
  /** A call to the wall would help, and hasn't been made. */
  helps: boolean;
  /** Who will meet whom, and what a defeat costs beside gold. */
  sides: string;
  /** Which of his allies come, where the sides don't say it. */
  allies: string;
  /** The button that calls the heroes to the wall, or sends them home. */
  call: string;
  /** The button that keeps all raiders away. */
  shield: string;
  /** The card before was of the same raid: it doesn't come in again. */
  still: boolean;
  /** The home city is on screen. */
  look: boolean;
  /** Gold for each defence move that plays. */
  gold: number;
}

/** The card of a raid that is about to arrive: it reads as its line did. Its clock and bar are filled while it stands. */
export function siegeCardHtml(
  siege: SiegeView,
  { tac, mv }: Pick<WarState, 'tac' | 'mv'>,
  { open, helps, sides, allies, call, shield, still, look, gold }: SiegeCardLook,
): string {
  const foe = esc(siege.foe);
  const root = `evcard sgcard war-in${still ? ' evstill' : ''}`;
  const bar = '<div class="evbar"><i></i></div>';
  // In the New Realm it isn't the treasury above the card.
  const place = cityMark({ world: look ? 0 : 1 }, 0);
  if (!open) {
    const text = place + (siege.left > 0 ? t('war.sg.mini', { foe, n: siege.n }) : t('war.sg.here', { foe }));
    const clock = `${siege.left > 0 ? '\u00a0· ' : ' '}<span class="t"></span>`;
    const head = `<button class="evh" data-act="sgOpen" title="${esc(t('war.sg.openT'))}"><b>⚔️ ${text}${clock}<span class="risk"></span></b><span class="evx">▾</span></button>`;
    // What helps most stays in reach.
    const muster = `<button class="btn sm gold" data-act="sgMuster" title="${esc(t('war.muster.title'))}">${t('war.sg.muster')}</button>`;
    return `<div class="${root} evmini">${head}${helps ? muster : ''}${bar}</div>`;
  }
  const head = `<button class="evh" data-act="sgOpen" title="${esc(t('war.sg.closeT'))}"><b>${place}⚔️ ${t('war.sg.title', { foe })} ⏳\u00a0<span class="t"></span><span class="risk"></span></b><span class="evx">▴</span></button>`;
  const gate = look
    ? `<div class="sgrow"><button class="btn sm" data-act="sgLook" title="${esc(t('war.sg.lookT'))}">${t('war.sg.look')}</button></div>`
    : '';
  const text = sides || t('war.sg.text', { part: esc(raidPartLabel(siege.part)), n: siege.n });
  const help = allies && `<span class="sides"><b>🤝</b><span>${allies}</span></span>`;
  const tactic = `<div class="sgrow"><b>${t('war.sg.tac')}</b>${tacticPicker('def', siege.dtac, siege.key, tac)}</div>`;
  const moves = mv
    ? `<div class="sgrow">${defenceMovesPicker({ slots: mv.slots, def: movesAgainst(siege.key, mv.def ?? null, mv.once) }, gold, siege.key)}</div>`
    : '';
  return `<div class="${root}">${head}<p>${text}${help}</p><div class="acts">${call}${shield}</div>${tactic}${moves}${gate}${bar}</div>`;
}

// The raid to warn of

export const SIEGE_WARN_MS = 180_000;
/** The card stays for a moment after the raiders have arrived. */
const LATE_MS = 8000;

export interface Incoming {
  march: WarMarch;
  id: string;
  foe: string;
  n: number;
  /** Marches of the same rally. */
  lords: number;
  /** Their power; 0 where that of one of them isn't known. */
  pw: number;
}

/** A rally goes by the name of the lord who called it, and the number of the others. */
export const partyName = (foe: string, lords = 1): string => (lords > 1 ? `${foe} +${lords - 1}` : foe);

/** Attacks on their way to the player's city, the next one first; the marches of a rally are one. */
export function incomingMarches(war: WarState): Incoming[] {
  const groups = new Map<string, Incoming>();
  for (const march of war.marches) {
    if (march.to !== war.me || march.state !== 'out' || march.kind === 'help') continue;
    const id = raidKey(march);
    const group = groups.get(id);
    const { pw = 0 } = march;
    if (!group) groups.set(id, { march, id, foe: march.fromName, n: march.n, lords: 1, pw });
    else {
      group.n += march.n;
      group.pw = pw && group.pw && group.pw + pw;
      group.lords++;
      // A rally goes by the name of the lord who called it.
      if (march.from === march.via) group.foe = march.fromName;
    }
  }
  return [...groups.values()].sort((a, b) => a.march.arrive - b.march.arrive);
}

/** Parties of allies that stand by him, or will by then. */
export const helpersOf = ({ me, marches }: WarState, by = Number.POSITIVE_INFINITY): WarMarch[] =>
  marches.filter(
    ({ kind, to, state, arrive }) =>
      kind === 'help' && to === me && (state === 'station' || (state === 'out' && arrive <= by)),
  );

/** Who of his allies stands by him, or comes, be it too late for the raid that strikes at `at`; else whether one still can. */
export function alliesText(war: WarState, at: number, now: number): string {
  const helpers = helpersOf(war).map(({ fromName, n, state, arrive }) => {
    const how = state === 'station' ? 'here' : arrive <= at ? 'ally' : 'late';
    return t(`war.danger.${how}`, { name: esc(fromName), n, time: durationText(arrive - now) });
  });
  if (helpers.length > 0) return helpers.join(', ');
  return t(now + (war.aid ?? 0) < at ? 'war.danger.nobody' : 'war.danger.tooFar');
}

/** The bosses of the map that march on him, the first to strike first. */
export const bossesOn = ({ bossIn, bossesIn = [] }: WarState): readonly MarchingBoss[] =>
  bossIn ? [bossIn, ...bossesIn] : [];

/** Whom a shield would turn away: all who march on the city or have declared a raid on it. */
export const attackersOf = (war: WarState): { readonly who: string; readonly at: number }[] => {
  const { threats = [] } = war;
  return [
    ...incomingMarches(war).map(({ foe, lords, march }) => ({ who: partyName(foe, lords), at: march.arrive })),
    ...threats.map(({ byName: who, at }) => ({ who, at: at + THREAT_ROAD_MS })),
    ...bossesOn(war).map(({ tier, arrive: at }) => ({ who: mapBoss(tier).name, at })),
  ];
};

/** When the first of them strikes whom no shield turns away. */
export const firstStrike = (war: WarState, now: number): number =>
  Math.min(...attackersOf(war).flatMap(({ at }) => (at > Math.max(now, war.shield ?? 0) ? at : [])));

/** The earliest raid that is worth a warning. */
export function incomingSiege(war: WarState, now: number): SiegeView | null {
  let first: Incoming | null = null;
  for (const raid of incomingMarches(war)) {
    const { arrive } = raid.march;
    const left = arrive - now;
    if (left > SIEGE_WARN_MS || left < -LATE_MS || (war.shield ?? 0) >= arrive) continue;
    if (!first || arrive < first.march.arrive) first = raid;
  }
  if (!first) return null;
  const { march, id, foe, n, lords } = first;
  const { arrive, depart, part, dtac } = march;
  const travel = clamp(arrive - depart, 1000, MARCH_TIME_MAX);
  return {
    id,
    key: id,
    march: march.id,
    foe: partyName(foe, lords),
    part: part ?? 'treasury',
    n,
    arrive,
    left: Math.max(0, arrive - now),
    p: clamp(1 - (arrive - now) / travel, 0, 1),
    ...(dtac && { dtac }),
  };
}
