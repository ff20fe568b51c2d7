import { isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { HOUR_MS } from '../../core/spans';
import { hallLevel } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { WAR_MOVES } from '../../game/battles/moves';
import { fieldPower } from '../../game/battles/resolve';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { FIGHT_S } from '../../game/battles/twoteam';
import { teamEngines } from '../../game/court/court';
import { partFigures } from '../../game/defence/raiddefence';
import type { Blow } from '../../game/online/blows';
import { declareCost } from '../../game/online/pvp';
import { NEST_LORDS } from '../../game/online/season';
import {
  DEFENCE_MOVE_SHARE,
  ENGINE_POWER_SHARE,
  ESCORTS_MAX,
  freeForMarch,
  GUESTS_MAX,
  LORD_MOVES,
  lordsLoot,
  MOVE_MINUTES,
  MOVE_POWER_SHARE,
  marchers,
  RAID_PARTS,
  RALLY_HEROES,
  RALLY_WAITS,
  REVENGE_FAME,
  REVENGE_SHIELD_MS,
  SQUADS_MAX,
  squadSize,
} from '../../game/online/war';
import { call } from '../../net/api';
import type { WarRally } from '../../net/records/war';
import { revocable } from '../../net/unanswered';
import { heroStatusText } from '../../windows/kit/herostatus';
import { firstName, textButton, tipped } from '../../windows/kit/kit';
import { caravanErrText, movesLocked, raidPartLabel, warErrText } from '../../windows/kit/labels';
import { type Plan, planColour, planFoot } from '../../windows/kit/plancard';
import { enginesHtml, joinFault, moveTip, raidsOut, supportsOut } from '../../windows/war/war';
import { askEstimate } from './estimate';
import { nestSquadNote } from './nests';
import { joinButton, rallyOn } from './parties';
import {
  doomOf,
  endOf,
  guardText,
  helpedAgainst,
  inTime,
  missedAttack,
  missedGiant,
  missedNight,
  planOf,
  promisedBattle,
} from './plan';
import type { Point } from './points';
import type { WorldMapWindow } from './window';

/** Putting a party together on the map: a raid, a rally, reinforcements, a squad for a caravan. */

export type MarchMode = 'raid' | 'rally' | 'join' | 'help' | 'carAtk' | 'carEsc';

export interface MarchTarget {
  /** A city; 0 for anything else. */
  readonly to: number;
  readonly mode: MarchMode;
  readonly rally?: number;
  readonly boss?: number;
  readonly nest?: number;
  readonly car?: number;
}

export interface MarchCompose extends MarchTarget {
  mode: MarchMode;
  part: string;
  ids: Set<number>;
  /** He has chosen them himself; else they are the best who are free. */
  picked?: boolean;
  /** Where it sets out from: 0 the home city, 1 the New Realm. */
  w: 0 | 1;
  /** Minutes that a rally gathers. */
  wait: number;
  err: string;
  /** Since it was sent: takes it back as long as nobody has answered. */
  takeBack?(): void;
  /** The lord's moves; absent while he knows none. */
  mv?: readonly string[];
  /** The last forecast against a boss or a nest. */
  seen?: Forecast;
  /** The heroes of either city as they stood first: strength changes by the minute, and nobody may slip under his finger. */
  readonly rows?: readonly [old: number[], realm: number[]];
}

/** What a fight against a boss or a nest usually brings. */
export interface Forecast extends Blow {
  /** Names the party, and who strikes before it. */
  readonly key: string;
  /** Health that those leave. */
  readonly left: number;
}

// The party

/** How many more can go along with a rally, ride beside a caravan or stand by an ally. */
function roomOf(map: WorldMapWindow): number {
  const { compose, data, busy } = map;
  // Those who are just setting out may be counted already.
  if (busy) return Number.POSITIVE_INFINITY;
  const rally = rallyOf(map, compose?.rally);
  if (rally) return RALLY_HEROES - (rally.heroes ?? 0);
  if (compose?.mode === 'help') {
    const guests = map
      .marches()
      .filter(({ kind, to, state }) => kind === 'help' && to === compose.to && state !== 'back');
    return Math.max(0, GUESTS_MAX - guests.reduce((sum, { n }) => sum + n, 0));
  }
  const caravan = compose?.mode === 'carEsc' && data?.caravans?.find(({ id }) => id === compose.car);
  return caravan ? Math.max(0, ESCORTS_MAX - caravan.esc - caravan.escOut) : Number.POSITIVE_INFINITY;
}

const largestSquad = ({ opts }: WorldMapWindow): number => (opts.war ? squadSize(hallLevel(opts.war.home)) : 0);
export const squadOf = (map: WorldMapWindow): number => Math.min(largestSquad(map), roomOf(map));

const cityFrom = ({ opts }: WorldMapWindow, w: 0 | 1): City | undefined =>
  w === 1 ? (opts.war?.home.realm ?? opts.war?.home) : opts.war?.home;

function freeHeroes(map: WorldMapWindow, w: 0 | 1): Hero[] {
  const city = cityFrom(map, w);
  return city ? marchers(city) : [];
}

/** Strength of some heroes of a city as battles count it, and as a target's card does. */
function strengthOf(map: WorldMapWindow, w: 0 | 1, ids: ReadonlySet<number>): number {
  const city = cityFrom(map, w);
  return city ? fieldPower(city.heroes.flatMap((hero) => (ids.has(hero.id) ? heroBattleSnapshot(city, hero) : []))) : 0;
}

/** The city from which a party sets out as long as its lord chooses no other: where his best are free. */
function bestFrom(map: WorldMapWindow, target: Pick<MarchTarget, 'mode'>): 0 | 1 {
  const home = map.opts.war?.home;
  if (!home?.realm) return 0;
  if (target.mode === 'carAtk' || target.mode === 'carEsc') return 1;
  const here = home.active === 1 ? 1 : 0;
  const there = here === 1 ? 0 : 1;
  const best = (w: 0 | 1): number => strengthOf(map, w, new Set(bestTeam(map, w)));
  return best(there) > best(here) ? there : here;
}

/** Hardly a march is home sooner. */
const MARCH_MS = HOUR_MS;

/** The strongest, but for those who are to fight for their alliance meanwhile: their lord may still choose them. */
export function bestTeam(map: WorldMapWindow, w: 0 | 1, most = squadOf(map)): number[] {
  const fields = w === 1 ? (map.opts.pvp?.fields() ?? []) : [];
  const due = fields.flatMap(({ state, at, my }) => (state === 'open' && at < map.now() + MARCH_MS ? my : []));
  return freeHeroes(map, w)
    .flatMap(({ id }) => (due.includes(id) ? [] : id))
    .slice(0, most);
}

/** How well they are just now. */
function healthOf(map: WorldMapWindow, w: 0 | 1, ids: readonly number[]): number[] {
  const city = cityFrom(map, w);
  return ids.map((id) => {
    const hero = city?.heroes.find((one) => one.id === id);
    return city && hero ? heroBattleSnapshot(city, hero).hp : 0;
  });
}

/** With whom, and with what, the plan of a raid begins: cards tell the chance of that party. */
export function readyParty(map: WorldMapWindow) {
  const w = bestFrom(map, { mode: 'raid' });
  const ids = bestTeam(map, w, largestSquad(map));
  return { w, ids, hp: healthOf(map, w, ids), moves: map.info()?.mv?.att ?? [] };
}

/**
 * Whoever has gone elsewhere since he was chosen stays out of the party: no chip is left to take him from it. The next best takes
 * his place, unless the lord has chosen them himself. True when it is another party now.
 */
export function dropBusy(map: WorldMapWindow): boolean {
  const { compose, busy } = map;
  // Those of a party that is just setting out are gone before the server has answered.
  if (!compose?.ids.size || busy) return false;
  const free = new Set(freeHeroes(map, compose.w).map(({ id }) => id));
  const left = [...compose.ids].filter((id) => free.has(id));
  if (left.length === compose.ids.size) return false;
  compose.ids = new Set(compose.picked ? left : bestTeam(map, compose.w));
  return true;
}

/** Whoever comes home while nobody has chosen a party, and nobody is asked about it, has his place among the best. */
export function keepBest(map: WorldMapWindow): void {
  const { compose, busy, question } = map;
  if (compose && !compose.picked && !busy && !question) compose.ids = new Set(bestTeam(map, compose.w));
}

const rallyOf = (map: WorldMapWindow, id?: number): WarRally | undefined =>
  id ? map.info()?.rallies?.find((rally) => rally.id === id) : undefined;

export function startCompose(map: WorldMapWindow, target: MarchTarget): void {
  const { war } = map.opts;
  if (!war) return;
  const w = bestFrom(map, target);
  const moves = map.info()?.mv?.att;
  map.compose = {
    ...target,
    w,
    part: rallyOf(map, target.rally)?.part ?? 'treasury',
    ids: new Set(bestTeam(map, w)),
    wait: RALLY_WAITS[0],
    err: '',
    rows: [[], []],
    ...(moves && { mv: [...moves] }),
  };
  map.render();
  // Below a long card the form would open out of sight.
  map.card.querySelector('.wcomp')?.scrollIntoView({ block: 'start' });
}

/** He has two cities, and either could send them. */
const choosesCity = ({ opts }: WorldMapWindow, { car }: MarchTarget): boolean =>
  opts.war?.home.realm !== undefined && car === undefined;

const atCity = ({ to }: MarchTarget): boolean => to > 0;
const isAttack = ({ mode }: MarchTarget): boolean => mode !== 'help' && mode !== 'carEsc';
/** Moves and engines play in battles at a city; whoever joins one leaves them to its leader. */
const withMoves = (draft: MarchTarget): boolean => atCity(draft) && (draft.mode === 'raid' || draft.mode === 'rally');
const isEstimated = (draft: MarchTarget): boolean => withMoves(draft) || (atCity(draft) && draft.mode === 'join');

/** Why he can't go along with a rally of so many heroes more; how much too late he would be the plan itself says. */
function joinBlock(map: WorldMapWindow, { rally: id, ids }: MarchCompose) {
  const info = map.info();
  const rally = rallyOf(map, id);
  if (!info || !rally) return warErrText('rally');
  const fault = joinFault(rally, info, map.now());
  if (rally.shield && rally.no === fault) return t('plan.shielded', { time: durationText(rally.shield - map.now()) });
  if (fault) return fault === 'late' ? '' : warErrText(fault);
  return (rally.heroes ?? 0) + ids.size > RALLY_HEROES ? warErrText('full') : '';
}

// The form

interface Form {
  readonly title: string;
  readonly text: string;
  /** Why nobody can leave. */
  readonly no: string;
  /** The road, and how many squads are on one. */
  trip(time: string): string;
}

/** What the button that sends them says. */
const SEND: Readonly<Record<MarchMode, string>> = {
  raid: 'war.map.send',
  rally: 'ally.map.sendRally',
  join: 'ally.map.sendJoin',
  help: 'ally.map.sendHelp',
  carAtk: 'car.map.sendRob',
  carEsc: 'car.map.sendEsc',
};

interface ComposeTarget extends Point {
  readonly name: string;
}

const choice = (action: string, value: string | number, text: string, on: boolean, title = ''): string =>
  textButton('w', action, value, text, { cls: on ? 'sm on' : 'sm', title });
const choices = (buttons: readonly string[]): string => `<div class="wparts">${buttons.join('')}</div>`;
const desc = (text: string): string => `<div class="wnote muted">${text}</div>`;

function modeSwitch(map: WorldMapWindow, { mode, boss = 0 }: MarchCompose): string {
  if (!map.opts.ally?.id() || isHuntBoss(boss)) return '';
  const row = (['raid', 'rally'] as const).map((id) => choice('mode', id, t(`ally.map.${id}`), mode === id));
  return choices(row);
}

function rallyWaits(map: WorldMapWindow, { mode, wait, nest, to }: MarchCompose): string {
  if (mode !== 'rally') return '';
  const row = RALLY_WAITS.map((n) => choice('wait', n, t('ally.map.wait', { n }), n === wait));
  const mates = inTime(map, wait);
  // Beside the button he reads why nobody leaves.
  if (to && !mates.max) return desc(t('ally.map.rallyDesc'));
  const few = mates.n < (nest === undefined ? 1 : NEST_LORDS - 1) ? ' bad' : '';
  const called = mates.n > 0 ? ` ${t('ally.map.here', { n: mates.here })} ${t('ally.map.calls')}` : '';
  const reach = mates.max ? t('ally.map.reach', mates) + called : t('ally.map.alone');
  const foe = map.cityOf(to)?.name;
  const heard = foe ? ` <span class="muted">${t('ally.map.lone')} ${t('plan.heard', { foe: esc(foe) })}</span>` : '';
  return `${desc(t('ally.map.rallyDesc'))}${choices(row)}<div class="wnote${few}">${reach}${heard}</div>`;
}

const classesOf = (map: WorldMapWindow, { ids, w }: MarchCompose): string[] =>
  freeHeroes(map, w).flatMap(({ id, cls }) => (ids.has(id) ? cls : []));

function attackForm(map: WorldMapWindow, draft: MarchCompose, target: ComposeTarget): Pick<Form, 'title' | 'text'> {
  const name = esc(target.name);
  const { boss, nest } = draft;
  const waits = rallyWaits(map, draft);
  if (nest !== undefined) {
    const star = map.data?.nests?.find(({ id }) => id === nest)?.star ?? 1;
    const text = desc(t('nest.map.desc', { n: NEST_LORDS })) + nestSquadNote(star, classesOf(map, draft)) + waits;
    return { title: t('nest.map.title', { name }), text };
  }
  const modes = modeSwitch(map, draft);
  if (boss !== undefined) {
    // How a hunt goes already stands above.
    const how = isHuntBoss(boss) ? '' : desc(t('wb.map.desc', { s: FIGHT_S }));
    return { title: t('wb.map.title', { name }), text: modes + how + waits };
  }
  const parts = RAID_PARTS.map((part) => choice('part', part, raidPartLabel(part), part === draft.part));
  const text = modes + choices(parts) + desc(t(`war.partDesc.${draft.part}`, partFigures(draft.part))) + waits;
  const revenge = revengeLeft(map, draft) > 0;
  return { title: revenge ? t('rev.map.title', { name, n: REVENGE_FAME }) : t('war.map.title', { name }), text };
}

function joinForm(map: WorldMapWindow, draft: MarchCompose, target: ComposeTarget): Pick<Form, 'title' | 'text'> {
  const rally = rallyOf(map, draft.rally);
  const part = rally?.part ? ` · ${raidPartLabel(rally.part)}` : '';
  const by = esc(rally?.byName);
  const text = rally
    ? t('ally.map.joinDesc', { by, time: durationText(rally.end - map.now()), p: rally.players })
    : t('war.req.rally');
  const how = rally?.part ? desc(t('ally.map.joinHow', { by, move: t(`war.mv.${LORD_MOVES[0]}`) })) : '';
  const star = map.data?.nests?.find(({ id }) => id === draft.nest)?.star ?? 0;
  return {
    title: t('ally.map.joinTitle', { by, name: esc(target.name) }) + part,
    text: desc(text) + how + nestSquadNote(star, classesOf(map, draft)),
  };
}

function formOf(map: WorldMapWindow, draft: MarchCompose, target: ComposeTarget): Form {
  const info = map.info();
  const name = esc(target.name);
  const { mode } = draft;
  if (!isAttack(draft)) {
    const escort = mode === 'carEsc';
    const n = info ? supportsOut(info, escort ? 'esc' : 'help') : 0;
    const max = escort ? caravanErrText('carEscMax') : warErrText('helpMax');
    const full = escort ? caravanErrText('carFull') : warErrText('helpFull');
    return {
      title: t(escort ? 'car.map.escTitle' : 'ally.map.helpTitle', { name }),
      text: desc(t(escort ? 'car.map.escDesc' : 'ally.map.helpDesc')),
      no: n >= SQUADS_MAX ? max : squadOf(map) ? '' : full,
      trip: (time) => t(escort ? 'car.map.escTrip' : 'ally.map.helpTrip', { time, n, max: SQUADS_MAX }),
    };
  }
  if (isHuntBoss(draft.boss ?? 0)) {
    return { ...attackForm(map, draft, target), no: '', trip: (time) => `${t('world.card.trip')}: ${time}` };
  }
  const n = info ? raidsOut(info) : 0;
  // It would gather for nothing, and break up.
  const alone = mode === 'rally' && atCity(draft) && !inTime(map, draft.wait).max ? t('ally.map.alone') : '';
  const about =
    mode === 'carAtk'
      ? { title: t('car.map.robTitle', { name }), text: desc(t('car.map.robDesc')) }
      : mode === 'join'
        ? joinForm(map, draft, target)
        : attackForm(map, draft, target);
  return {
    ...about,
    no: mode === 'join' ? joinBlock(map, draft) : n >= SQUADS_MAX ? warErrText('max') : alone,
    trip: (time) => t(mode === 'join' ? 'ally.map.joinTrip' : 'war.map.trip', { time, n, max: SQUADS_MAX }),
  };
}

function movesHtml(map: WorldMapWindow, { mv = [], w }: MarchCompose): string {
  const city = cityFrom(map, w);
  const gold = fmtNum(city ? declareCost(city, MOVE_MINUTES, 0) : 0);
  // Each city pays by what it earns.
  const why = t(`plan.income.${w}`, { n: MOVE_MINUTES });
  const { slots = 0, att = [] } = map.info()?.mv ?? {};
  const head = `<b title="${esc(t('war.mv.titleT', { mins: MOVE_MINUTES, gold }))}">${t('war.mv.title')}</b>`;
  if (slots <= 0) return `<div class="wnote">${head} <span class="muted">${movesLocked()}</span></div>`;
  const cost = `${t('war.mv.slots', { n: mv.length, max: slots })} · ${t('war.mv.cost', { gold })} ${why}`;
  const icon = (id: string): string => WAR_MOVES[id]?.icon ?? '';
  const row = LORD_MOVES.map((id) =>
    choice('mv', id, `${icon(id)} ${t(`war.mv.${id}`)}`, mv.includes(id), moveTip(id)),
  );
  // Fingers see no tooltips: what is paid for says what it does.
  const chosen = mv.map((id) => `<div class="wnote">${icon(id)} ${moveTip(id)}</div>`);
  // He hasn't chosen them this time, and they cost as much again.
  const again = mv.length && mv.join() === att.join() ? `<div class="wnote">${t('war.mv.again')}</div>` : '';
  return `<div class="wnote">${head} <span class="muted">${cost}</span></div>${choices(row)}${again}${chosen.join('')}`;
}

function enginesNote(map: WorldMapWindow, { w }: MarchCompose): string {
  const court = map.opts.war?.home.realm?.kk;
  const engines = court ? teamEngines(court, map.now()) : [];
  if (!engines.length) return '';
  const what = w === 1 ? enginesHtml(engines.map(({ k, lv }) => [k, lv] as const)) : t('war.eng.oldOnly');
  return `<div class="wnote" title="${esc(t('war.eng.titleT'))}"><b>${t('war.eng.title')}</b> ${what}</div>`;
}

/**
 * Those who can be sent, each in his place for as long as the plan is open; whoever comes home meanwhile stands last, and whoever
 * has left keeps his place.
 */
function heroRows(map: WorldMapWindow, { w, rows }: MarchCompose, { heroes }: City): Hero[] {
  const order = rows?.[w] ?? [];
  for (const { id } of freeHeroes(map, w)) if (!order.includes(id)) order.push(id);
  return order.flatMap((id) => heroes.find((hero) => hero.id === id) ?? []);
}

function heroChips(map: WorldMapWindow, draft: MarchCompose): string {
  const { ids, w } = draft;
  const city = cityFrom(map, w);
  const heroes = city ? heroRows(map, draft, city) : [];
  if (!city || !heroes.length) return desc(t('war.map.noHeroes'));
  const chips = heroes.map((hero) => {
    const name = `${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${esc(firstName(hero))}`;
    if (!freeForMarch(hero)) {
      return `<span class="chip away">${name} <small>${heroStatusText(city, hero, map.now(), true)}</small></span>`;
    }
    const on = ids.has(hero.id) ? ' on' : '';
    return `<span class="chip${on}" role="button" tabindex="0" data-w="hero" data-v="${hero.id}">${name} ⚡${fmtNum(heroPower(city, hero))}</span>`;
  });
  return `<div class="chips">${chips.join('')}</div>`;
}

const revengeOn = (map: WorldMapWindow, to: number): number =>
  Math.max(0, (map.info()?.rev?.find(({ foe }) => foe === to)?.until ?? 0) - map.now());

/** How long this march is still a revenge; 0 when it is none. */
const revengeLeft = (map: WorldMapWindow, draft: MarchCompose): number =>
  withMoves(draft) ? revengeOn(map, draft.to) : 0;

/** What the lord's own shield has left, if this march ends it; bosses and nests leave it up. */
function shieldLost(map: WorldMapWindow, draft: MarchCompose): number {
  const left = (map.info()?.shield ?? 0) - map.now();
  return left > 0 && isAttack(draft) && draft.boss === undefined && draft.nest === undefined ? left : 0;
}

function revengeNote(map: WorldMapWindow, draft: MarchCompose): string {
  const revenge = revengeLeft(map, draft);
  const about = { time: durationText(revenge), n: REVENGE_FAME, h: REVENGE_SHIELD_MS / HOUR_MS };
  return revenge ? `<div class="wnote goldc">${t('rev.map.tag', about)}</div>` : '';
}

/** The power that stands beside the best of a city. */
function bestPower(map: WorldMapWindow, w: 0 | 1): number {
  const city = cityFrom(map, w);
  const best = new Set(bestTeam(map, w));
  return city ? city.heroes.reduce((sum, hero) => sum + (best.has(hero.id) ? heroPower(city, hero) : 0), 0) : 0;
}

/**
 * Where a party would do better that sets out from the lord's other city: the best of both are compared, whomever he has chosen, and
 * he sees it by their power, too.
 */
function strongerElsewhere(map: WorldMapWindow, draft: MarchCompose, { odds = 2 }: Pick<Plan, 'odds'>) {
  // How a rescue will end nobody foretells: its lord reads it in any case.
  const compares = draft.mode === 'help' || (odds !== 2 && isAttack(draft));
  if (!compares || draft.car !== undefined) return '';
  const best = bestFrom(map, draft);
  return best !== draft.w && bestPower(map, best) > bestPower(map, draft.w) ? t(`plan.stronger.${best}`) : '';
}

/** Whoever is too weak alone may have friends who aren't: he must know that they can come along. */
function withFriends(map: WorldMapWindow, draft: MarchCompose, { odds = 2 }: Pick<Plan, 'odds'>): string {
  const alone = draft.mode === 'raid' && atCity(draft) && odds === 0;
  return alone && RALLY_WAITS.some((wait) => inTime(map, wait).n > 0) ? t('plan.friends') : '';
}

/** Nobody goes before his lord could read how it will probably end. */
const awaitsEstimate = ({ est, estKey, estErr }: WorldMapWindow): boolean => Boolean(estKey) && !est && !estErr;

/** The plan beside its buttons; what the server has just refused stands there, too. */
function foot(map: WorldMapWindow, draft: MarchCompose, form: Form, to: ComposeTarget): string {
  const city = cityFrom(map, draft.w);
  if (!city) return '';
  // Whoever goes back once they are on their way leaves the map, and doesn't call them home.
  const cancel = `<button class="btn" data-w="cancel"${map.busy ? '' : ' data-back'}>${t('war.map.cancel')}</button>`;
  const twin = draft.mode === 'rally' ? rallyOn(map, draft) : undefined;
  if (twin) return planFoot({ n: 0, no: warErrText('twin') }, cancel + joinButton(map, twin));
  const { road, no, ...known } = planOf(map, draft, city, to);
  const nobody = freeHeroes(map, draft.w).length ? t('war.req.empty') : t('war.map.noHeroes');
  const block = form.no || (draft.ids.size ? no : nobody);
  const lost = shieldLost(map, draft) > 0;
  const shield = lost ? t('war.map.dropShield') : '';
  const missed = missedAttack(map, draft, lost ? 0 : (map.info()?.shield ?? 0), known.home);
  const plan: Plan = {
    ...known,
    ...(choosesCity(map, draft) && { from: draft.w }),
    no: block || esc(draft.err),
    tip: form.trip(durationText(road)),
    notes: [
      missed || (isAttack(draft) ? guardText(draft, city) : ''),
      promisedBattle(map, draft, city),
      missedNight(map, draft, known.home),
      missedGiant(draft, city),
      shield,
      strongerElsewhere(map, draft, known),
      withFriends(map, draft, known),
      ...(known.notes ?? []),
    ].filter(Boolean),
  };
  const off = tipped('', block || map.busy || awaitsEstimate(map));
  const send = `<button class="btn ${planColour(plan)}" data-w="send"${off}>${t(SEND[draft.mode])}</button>`;
  return planFoot(plan, cancel + send);
}

/** The form for the party that is being put together. */
export function composeHtml(map: WorldMapWindow, target: ComposeTarget): string {
  const draft = map.compose;
  const home = map.opts.war?.home;
  if (!draft || !home) return '';
  askAbout(map, draft);
  const form = formOf(map, draft, target);
  const from = choosesCity(map, draft)
    ? choices([
        `<small class="muted">${t('war.map.from')}</small>`,
        choice('from', 0, t('war.map.fromOld'), draft.w === 0),
        choice('from', 1, t('war.map.fromRealm'), draft.w === 1),
      ])
    : '';
  const team = { n: draft.ids.size, max: squadOf(map), s: FIGHT_S };
  const free = freeHeroes(map, draft.w);
  const best = !draft.picked && team.n < free.length && free.slice(0, team.n).every(({ id }) => draft.ids.has(id));
  const teamKey = draft.boss !== undefined ? 'wb.map.team' : isAttack(draft) ? 'war.map.team' : 'ally.map.team';
  const extras = withMoves(draft) ? enginesNote(map, draft) + movesHtml(map, draft) : '';
  return `<div class="wsec wcomp"><div class="wform"><b>${form.title}</b>${form.text}${extras}${from}
    <div class="wnote" title="${esc(t(teamKey, team))}">${t('world.card.team', team)}${best && team.n > 0 ? ` · ${t('world.card.best')}` : ''}</div>
    ${heroChips(map, draft)}${draft.mode === 'help' ? '' : estimateHtml(map)}${revengeNote(map, draft)}</div>${foot(map, draft, form, target)}</div>`;
}

// What the server thinks of it

const sortedIds = ({ ids }: MarchCompose): number[] => [...ids].sort((a, b) => a - b);

function askAbout(map: WorldMapWindow, draft: MarchCompose): void {
  const { to, w, part, rally, mv, mode, wait } = draft;
  const ids = sortedIds(draft);
  const help = mode === 'help' ? helpedAgainst(map, draft) : undefined;
  const asks = map.info() && (isEstimated(draft) || help) && ids.length > 0;
  const moves = withMoves(draft) && mv && { moves: mv };
  const company = { ...(rally && { rally }), ...(mode === 'rally' && { wait }), ...(help && { help }) };
  const question = { to, w, part, ids, ...moves, ...company };
  void askEstimate(map, asks ? question : null, rallyOf(map, rally)?.heroes, () => healthOf(map, w, ids));
}

/** Whom they would meet, and what was reckoned with. */
function estimateHtml({ est }: WorldMapWindow): string {
  if (!est) return '';
  const { gold, def, heroes, mul, am, ae, ds } = est;
  const lines = [`<b>${t('war.est.title')}</b>`, t('war.est.line', { gold: fmtNum(lordsLoot(gold)), def, heroes })];
  if (am || ae || ds) {
    const [m, d, e] = [MOVE_POWER_SHARE, DEFENCE_MOVE_SHARE, ENGINE_POWER_SHARE].map(percent);
    const tip = t('war.est.mvT', { m, d, e });
    lines.push(`<span title="${esc(tip)}">${t('war.est.mv', { am, ae, ds })}</span>`);
  }
  if (mul < 0.5) lines.push(`<span class="bad">${t('war.est.weak', { n: Math.round(mul * 100) })}</span>`);
  return `<div class="wnote" title="${esc(t('war.riv.winT'))}">${lines.join('<br>')}</div>`;
}

// Off they go

function sendOrder({
  to,
  mode,
  part,
  ids,
  w,
  wait,
  boss,
  nest,
  car,
  rally,
  mv,
}: MarchCompose): Promise<{ readonly err?: string | undefined }> {
  const party = { ids: [...ids], w };
  if (car !== undefined) {
    return call('sendCaravanSquad', { ...party, mode: mode === 'carEsc' ? 'escort' : 'attack', caravan: car });
  }
  const moves = mv && boss === undefined ? { moves: mv } : {};
  if (mode === 'rally') {
    if (nest !== undefined) return call('openNestRally', { ...party, nest, wait });
    return call('openRally', { ...party, ...moves, to, part, wait, ...(boss !== undefined && { tier: boss }) });
  }
  if (mode === 'join') return call('joinRally', { ...party, rally: rally ?? 0 });
  if (mode === 'help') return call('sendHelp', { ...party, to });
  if (boss !== undefined) return call('sendBossAttack', { ...party, tier: boss });
  return call('sendRaid', { ...party, ...moves, to, part });
}

const SENT: Readonly<Record<MarchMode, string>> = {
  carAtk: 'car.sent.atk',
  carEsc: 'car.sent.esc',
  help: 'ally.sent.help',
  rally: 'ally.sent.rally',
  join: 'ally.sent.join',
  raid: 'war.sent',
};

/** A nest's rally has a word of its own in Turkish. */
const NEST_SENT: Readonly<Partial<Record<MarchMode, string>>> = { rally: 'nest.sent.rally', join: 'nest.sent.join' };

/** Who is sent to his death is gone, and a shield that falls can't be raised again at once: that is asked first. */
export function askMarch(map: WorldMapWindow): void {
  // He sends nobody whom he hasn't seen in the party.
  if (dropBusy(map)) {
    map.render();
    return;
  }
  const draft = map.compose;
  const city = draft && cityFrom(map, draft.w);
  if (!city || awaitsEstimate(map)) return;
  const lost = shieldLost(map, draft);
  const shield = lost && t('war.map.dropAsk', { time: `<b>${durationText(lost)}</b>` });
  const losses = [doomOf(map, draft, city), shield].filter(Boolean);
  if (!losses.length) {
    void sendMarch(map);
    return;
  }
  const { ids } = draft;
  map.ask({
    act: 'send',
    text: `${losses.join(' ')} ${t('war.map.anyway')}`,
    yes: t(SEND[draft.mode]),
    colour: planColour(endOf(map, draft, city)),
    run() {
      // The party that he was asked about: whoever has come home since has taken a place on the card.
      draft.ids = ids;
      if (dropBusy(map)) map.render();
      else void sendMarch(map);
    },
  });
}

async function sendMarch(map: WorldMapWindow): Promise<void> {
  const draft = map.compose;
  const { war, track } = map.opts;
  if (!draft || !war || map.busy) return;
  map.busy = true;
  draft.err = '';
  map.render();
  const est = map.est?.win ?? -1;
  const [answer, takeBack] = revocable(() => sendOrder(draft));
  draft.takeBack = takeBack;
  const { err } = await answer;
  map.busy = false;
  if (err) {
    draft.err = (draft.car === undefined ? warErrText : caravanErrText)(err);
    // Its form is gone, or that of another one stands there.
    if (map.closed || map.compose !== draft) war.toast(draft.err, 'err');
    map.render();
    return;
  }
  const { mode, boss, nest, car } = draft;
  const what = car !== undefined ? 'car' : boss !== undefined ? 'boss' : nest !== undefined ? 'nest' : mode;
  const mv = withMoves(draft) ? (draft.mv?.length ?? 0) : 0;
  track('raid_send', { part: draft.part, n: draft.ids.size, mode: what, est, rev: revengeOn(map, draft.to) > 0, mv });
  const sent = mode === 'raid' ? boss !== undefined && 'wb.sent' : nest !== undefined && NEST_SENT[mode];
  war.toast(t(sent || SENT[mode]), 'ok');
  // The player may have begun another one meanwhile.
  if (map.compose === draft) {
    map.compose = null;
    // Where the party is told of that has just set out.
    map.card.scrollTop = 0;
  }
  map.render();
}
