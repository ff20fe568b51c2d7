/*
 * Turns claims on hexes, the player's home city and the traits of places into the colours, marks
 * and HTML of the world map. Cards ask territory for the claim map, which is rebuilt only while
 * map.terrDirty is set, and derive borders, owners and hints from it. The player's own
 * improvements come from map.opts.war.home, those of other lords from the world records; their
 * marks are cached in map.tesM. Gains are found by comparing the effects of two lists of
 * improvements, so previews change nothing. Buttons are written as data-w attributes, and no click
 * is handled here.
 */
import { esc } from '../../core/esc';
import { noGold } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import {
  type Built,
  hexResource,
  IMPROVEMENT_BY_ID,
  IMPROVEMENTS,
  type Improvement,
  improvementFit,
  improvementSlots,
  improvementSlotsNextHall,
  RESOURCE_BY_ID,
  RESOURCES,
  resourceEffect,
  siteEffects,
  siteOwnsTile,
  siteTile,
  tileResources,
} from '../../core/map/hexres';
import {
  type Claim,
  LAND_GROWTH,
  LAND_LEAD,
  LAND_REACH,
  normSiteLand,
  type SiteLand,
  siteHexes,
  territoryMap,
} from '../../core/map/land';
import { hexRegion, regionList } from '../../core/map/regions';
import {
  ADDITIVE_EFFECTS,
  changeFx,
  type FxKey,
  fxText,
  SITE_FX_DEFAULTS,
  SITE_TRAITS,
  siteTraitName,
  siteTraits,
} from '../../core/map/sites';
import { hexAt, hexClass, hexDist, hexKey, SITE_HEXES } from '../../core/map/terrain';
import { HOUR_MS } from '../../core/spans';
import { hallLevel } from '../../core/state/city';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { goodHex, hexFree, improvementCost, improvementRefund, improvementTerms } from '../../game/land/improvements';
import { SPOILS } from '../../game/online/war';
import type { WorldCity } from '../../net/records/world';
import { type Grey, textButton } from '../../windows/kit/kit';
import { incomeNote, oldCityPays } from '../../windows/kit/labels';
import type { ImprovementMark } from '../mapkit/symbols';
import { ALLY_COLOUR, allianceColour, powerColour } from './lens';
import type { WorldMapWindow } from './window';

/** Land in the cards of the map: whose it is, what it yields, and what may be built on it. */

export const OWN_COLOUR = '255, 209, 102';

/** How strong a city is beside the lord's own, if both are known. */
export function powerBeside({ mine }: WorldMapWindow, { pw }: WorldCity): number | undefined {
  // A missing or zero strength of the player's own gives undefined, which also avoids a division
  // by zero. With 100 of his own, a city of 150 gives 1.5.
  const own = mine?.pw ?? 0;
  return own > 0 && pw !== undefined ? pw / own : undefined;
}

/** A city's colour on the map. */
export function colourOf(map: WorldMapWindow, city: WorldCity): string {
  // The order decides where several cases hold: the player's own city comes first, then the
  // watched one, then allies. Only what is left over is coloured by the lens.
  const { watching, ally } = map.opts;
  if (city.id === map.data?.me) return OWN_COLOUR;
  if (city.id === watching) return '124, 196, 255';
  if (ally && map.mate(city)) return ALLY_COLOUR;
  if (map.lens !== 'pow') return city.ally ? allianceColour(city.ally) : '196, 182, 160';
  const power = powerBeside(map, city);
  return power === undefined ? '170, 160, 150' : powerColour(power);
}

/** The land of all cities; drawn anew only when something about it has changed. */
export function territory(map: WorldMapWindow): ReadonlyMap<number, Claim> {
  // The flag is cleared here, so repeated calls are cheap. Whatever changes the cities, the claims
  // or the lens has to set it again, or the old map stays in use.
  if (map.terrDirty) {
    map.terrDirty = false;
    const { data, lens, opts } = map;
    const cities = data?.cities ?? [];
    const colours = (id: number): string => {
      const city = map.cityOf(id);
      return city ? colourOf(map, city) : '200, 190, 170';
    };
    // Strengths enter the key only under the power lens; elsewhere a change of strength alters no
    // colour.
    const powers = lens === 'pow' ? cities.map(({ pw }) => pw ?? '').join() : '';
    // The colours come from a callback, which can't be compared with an earlier one. This string
    // names what they depend on instead: lens, player, alliance, watched city and strengths.
    const about = [lens, data?.me ?? '', opts.ally?.id() ?? 0, opts.watching ?? '', powers].join(':');
    map.terr.build(cities, colours, about, data?.now ?? 0);
  }
  return map.terr.map;
}

/** How long a won raid takes border hexes from the other side. */
const SPOIL_HOURS = SPOILS.ms / HOUR_MS;

/**
 * Works from the claim map, so it gives the land a city holds now, with disputes and won raids
 * counted in. Callers must expect null.
 */
const landOf = (map: WorldMapWindow, city: WorldCity): SiteLand | null =>
  normSiteLand(siteHexes(territory(map), { id: city.id, ...hexAt(city.x, city.y) }));

/** How its own land changes the time of a city's marches. */
export const landOut = (map: WorldMapWindow, city: WorldCity): number =>
  siteEffects(landOf(map, city), (city.id === map.data?.me && homeOf(map)?.tes) || city.ds).out;

/** What remains of a march's time where the alliance speeds it up. */
export const allyPace = ({ opts }: WorldMapWindow): number => 1 / (1 + (opts.ally?.march() ?? 0));

// Resources and effects

function effectSpan(key: FxKey, value: number, arrow = true): string {
  // Whether a change is good is decided by fxText from key and value together, so a rise can be
  // bad for one key and good for another.
  const { text, good } = fxText(key, value);
  const mark = arrow ? (good ? '✓ ' : '✗ ') : '';
  return `<span class="wfx ${good ? 'good' : 'bad'}">${mark}${text}</span>`;
}

/**
 * Resources of one kind share a chip, whose effect is worked out for the whole count. Three hexes
 * of a kind show ×3 and one effect, while a single hex shows no count.
 */
function resourceChips(land: SiteLand | null): string {
  const counts = tileResources(land);
  const chips = RESOURCES.flatMap((row) => {
    const n = counts[row.id] ?? 0;
    if (!n) return [];
    const times = n > 1 ? `×${n}` : '';
    const effect = fxText(row.fx, resourceEffect(row, n)).text;
    return `<span class="wfx good" title="${t(`world.res.${row.id}`)}">${row.icon}${times} ✓ ${effect}</span>`;
  });
  return chips.length ? chips.join(' ') : `<span class="muted">${t('world.place.nores')}</span>`;
}

// Borders between two cities

interface Border {
  /**
   * Hexes disputed by exactly these two cities. It stays 0 when no second city is given.
   */
  readonly con: number;
  /**
   * Hexes the first city holds undisputed because another side was beaten there.
   */
  readonly won: number;
  /**
   * Hexes where the first city is among the beaten.
   */
  readonly lost: number;
  /** When the first of the claims runs out. */
  readonly until: number;
}

/**
 * Direction matters: a pair names the holder first and the beaten second, so beat(a, b) says
 * nothing about beat(b, a).
 */
const beat = (map: WorldMapWindow, a: number, b: number): boolean =>
  map.terr.claims.some(([holder, beaten]) => holder === a && beaten === b);

/** When the first banner falls that keeps a hex from one of these cities. */
function claimEnd(map: WorldMapWindow, { own, con = [], lost = [] }: Claim, losers: readonly number[] = lost): number {
  // A banner counts if it hangs at a city involved in this hex and names a beaten city that is
  // also involved. If city 1 holds banners over 2 until 500 and over 3 until 300, the hex gives
  // 300; with losers [2] it gives 500.
  const sides = new Set([own, ...con, ...lost]);
  let end = Number.POSITIVE_INFINITY;
  for (const id of sides) {
    for (const banner of map.cityOf(id)?.sp ?? []) {
      if (sides.has(banner.id) && losers.includes(banner.id)) end = Math.min(end, banner.until);
    }
  }
  // Zero stands for no banner found, and callers test for it.
  return Number.isFinite(end) ? end : 0;
}

/**
 * Sorts the hexes in reach of the first city into disputed, won and lost, at most one kind for
 * each hex. With a second city, only what lies between the two counts; with null, hexes won from
 * or lost to anybody do.
 */
function border(map: WorldMapWindow, { id, x, y }: WorldCity, other: WorldCity | null): Border {
  // Must come before beat reads map.terr.claims, so that a pending rebuild is done first.
  const land = territory(map);
  const { q, r } = hexAt(x, y);
  let [con, won, lost, until] = [0, 0, 0, Number.POSITIVE_INFINITY];
  // Keeps the earliest end over all the hexes counted. An end of 0 is skipped, or it would pass
  // for the earliest.
  const claimed = (claim: Claim, losers?: readonly number[]): void => {
    const end = claimEnd(map, claim, losers);
    if (end) until = Math.min(until, end);
  };
  for (const [dq, dr] of SITE_HEXES) {
    const claim = land.get(hexKey(q + dq, r + dr));
    if (!claim) continue;
    const both = other && claim.con?.length === 2 && claim.con.includes(id) && claim.con.includes(other.id);
    // A dispute among three is left out, since beating one rival would still leave another.
    if (both) con++;
    else if (claim.own === id && claim.lost && !claim.con) {
      // The other city must be among the beaten on this hex, and beaten by this very city; a hex
      // won from somebody else doesn't belong to this border.
      if (other && !(claim.lost.includes(other.id) && beat(map, id, other.id))) continue;
      won++;
      // Passing undefined makes claimEnd fall back on all the beaten sides of the claim.
      claimed(claim, other ? [other.id] : undefined);
    } else if (claim.lost?.includes(id) && (!other || beat(map, other.id, id))) {
      lost++;
      // Only banners over this city count, not those over others beaten on the same hex.
      claimed(claim, [id]);
    }
  }
  return { con, won, lost, until: Number.isFinite(until) ? until : 0 };
}

/**
 * Gives nothing once the end has passed, which also covers the 0 that stands for no known end.
 */
const leftText = (end: number, now: number): string =>
  end > now ? ` · ${t('world.hex.claimLeft', { time: durationText(end - now) })}` : '';

/** What the player and another lord have to settle. */
export function borderHtml(map: WorldMapWindow, city: WorldCity): string {
  const { mine } = map;
  // No border is told of without war, for the player's own city or between allies.
  if (!map.opts.war || !mine || mine.id === city.id || map.mate(city)) return '';
  const { con, won, lost, until } = border(map, mine, city);
  // Both the won and the lost line show this one time, the earliest end among all their hexes.
  const left = leftText(until, map.now());
  const lines = [
    con ? `⚔️ ${t('world.card.border', { n: con, h: SPOIL_HOURS })}` : '',
    won ? `<span class="goldc">⚑ ${t('world.card.borderWon', { n: won })}${left}</span>` : '',
    lost ? `<span class="bad">⚑ ${t('world.card.borderLost', { n: lost })}${left}</span>` : '',
  ].filter(Boolean);
  return lines.length ? `<div class="wnote">${lines.join('<br>')}</div>` : '';
}

// A city's land in its card

function ownLandRows(map: WorldMapWindow, hall: number): string {
  // Finds the first step above the present hall, so LAND_GROWTH must rise. Were there steps at 5
  // and 10, a hall of 5 would be told of 10. Past the last step no row appears.
  const next = LAND_GROWTH.find((step) => hall < step.hall);
  const grows = next
    ? `<div class="whexn muted">${t('world.card.terrNext', { h: next.hall, n: next.hexes })}</div>`
    : '';
  return improvementRow(map) + grows;
}

export function landRow(map: WorldMapWindow, city: WorldCity, own: boolean): string {
  const land = landOf(map, city);
  if (!land) return '';
  // With no second city given, this counts hexes won from and lost to all rivals, but no disputed
  // ones; those come from land.con.
  const { won, lost } = border(map, city, null);
  const parts = [
    `<b>🗺️ ${t('world.card.terr', { n: land.own.length })}</b>`,
    land.con?.length ? `<span class="bad">⚔️ ${t('world.card.terrCon', { n: land.con.length })}</span>` : '',
    won ? `<span class="goldc" title="${t('world.card.terrWonT', { h: SPOIL_HOURS })}">⚑ +${won}</span>` : '',
    lost ? `<span class="bad" title="${t('world.card.terrLostT', { h: SPOIL_HOURS })}">⚑ −${lost}</span>` : '',
    resourceChips(land),
  ];
  return `<div class="whexr">${parts.filter(Boolean).join(' ')}</div>${own ? ownLandRows(map, city.hall) : ''}`;
}

// Improvements

const homeOf = (map: WorldMapWindow): City | null => map.opts.war?.home ?? null;
/**
 * A city that has built nothing may lack the list, and the callers rely on getting an array.
 */
const builtBy = (home: City): Built => home.tes ?? [];
const improvementName = (id: string) => t(`world.tes.n.${id}`);
const iconOf = (id: string): string => IMPROVEMENT_BY_ID[id]?.icon ?? '';

/** Every improvement that the map shows. */
export function improvementMarks(map: WorldMapWindow): readonly ImprovementMark[] {
  const home = homeOf(map);
  const land = territory(map);
  // Improvements change in place.
  const from = [JSON.stringify(home?.tes), home?.terr, map.data, land];
  if (map.tesM?.from.every((source, i) => source === from[i])) return map.tesM.list;
  const list: ImprovementMark[] = [];
  const site = home?.terr;
  // The player's own improvements are read from the home city, whose list changes as he builds,
  // rather than from his world record.
  for (const { i, id, lv } of home && site ? builtBy(home) : []) {
    const tile = siteTile(site, i);
    if (tile) list.push({ q: tile.q, r: tile.r, id, lv, on: siteOwnsTile(site, i), city: map.data?.me ?? 0 });
  }
  for (const city of map.data?.cities ?? []) {
    // The player's own record is skipped when the home city has supplied his marks, or they would
    // be listed twice. Without a home city the record is used.
    if (!city.ds || (home && city.id === map.data?.me)) continue;
    const { q, r } = hexAt(city.x, city.y);
    for (const { i, id, lv } of city.ds) {
      const hex = SITE_HEXES[i];
      if (!hex) continue;
      const claim = land.get(hexKey(q + hex[0], r + hex[1]));
      // An improvement works only on a hex that its city holds undisputed; otherwise the mark
      // stays but is shown as idle.
      const on = claim?.own === city.id && !claim.con;
      list.push({ q: q + hex[0], r: r + hex[1], id, lv, on, city: city.id });
    }
  }
  map.tesM = { from, list };
  return list;
}

/** Where the next improvement can stand: first where the wanted one fits, then where one would double what the land yields. */
export function openTile(map: WorldMapWindow, wanted = ''): readonly [q: number, r: number] | null {
  const home = homeOf(map);
  const land = home?.terr;
  if (!home || !land) return null;
  // No fitting hex becomes index -1, and the search goes on below when no tile comes of it.
  const good = siteTile(land, goodHex(home, wanted) ?? -1);
  if (good) return [good.q, good.r];
  const open = land.own.filter((i) => hexFree(home, i)).flatMap((i) => siteTile(land, i) ?? []);
  // Looks for a free hex whose resource is boosted by some kind of improvement that also fits the
  // ground there. A boost alone isn't enough, since that kind might not be allowed on it.
  const rich = open.find(({ q, r, cls, coast }) => {
    const res = hexResource(q, r) ?? '';
    return IMPROVEMENTS.some((kind) => kind.boost?.includes(res) && improvementFit(kind, cls, coast));
  });
  // Without such a hex the first free one will do; null means that nothing is free.
  const tile = rich ?? open[0];
  return tile ? [tile.q, tile.r] : null;
}

function improvementRow(map: WorldMapWindow): string {
  const home = homeOf(map);
  if (!home?.terr) return '';
  const built = builtBy(home);
  const chips = built.map(({ i, id, lv }) => {
    // An improvement on land that has been lost still takes up a slot, so it stays in the row,
    // muted and marked as idle.
    const on = siteOwnsTile(home.terr, i);
    const title = improvementName(id) + (on ? '' : ` · ${t('world.tes.off')}`);
    return `<span${on ? '' : ' class="muted"'} title="${esc(title)}">${iconOf(id)} ${lv}</span>`;
  });
  // Counts all that is built, working or not. Zero or less offers nothing.
  const free = improvementSlots(hallLevel(home)) - built.length;
  const rows = [
    chips.length ? `<b>🏗️ ${t('world.card.tes')}</b> ${chips.join(' ')}` : '',
    free > 0 ? freeHtml(map, home, free) : '',
  ].filter(Boolean);
  return rows.length ? `<div class="whexr">${rows.join(' ')}</div>` : '';
}

function freeHtml(map: WorldMapWindow, home: City, free: number): string {
  const text = `🏗️ ${t('world.tes.free', { n: free, gold: fmtNum(improvementCost(home, 1)) })}`;
  // With slots left but no open hex there is nothing to lead to, so the same words appear without
  // a button.
  if (!openTile(map)) return `<span class="good">${text}</span>`;
  return `<button class="btn sm" data-w="tesFree" title="${t('world.tes.pick')}"><span class="good">${text}</span></button>`;
}

/** How a change of the improvements changes the city. */
function gainChips(land: City['terr'], before: Built, after: Built): string[] {
  // Both lists go through the full effect calculation, so limits shared by several improvements
  // are already in the difference.
  const was = siteEffects(land, before);
  const is = siteEffects(land, after);
  return (Object.keys(is) as FxKey[]).flatMap((key) => {
    const added = ADDITIVE_EFFECTS.has(key);
    // Additive effects are compared by difference, the others by ratio: from 1.10 to 1.21 is a
    // factor of 1.1, shown as a gain of 10 percent.
    const change = added ? is[key] - was[key] : is[key] / was[key];
    const value = key === 'lv' || key === 'happy' ? Math.round(change * 10) / 10 : change;
    // This is the change as a reader would see it: tenths for lv and happy, whole percents for the
    // rest. A factor of 1.003 rounds to 0 and gets no chip.
    const size = key === 'lv' || key === 'happy' ? value : Math.round((added ? value : value - 1) * 100);
    return size ? effectSpan(key, value, false) : [];
  });
}

function gainHtml(land: City['terr'], before: Built, after: Built): string {
  const chips = gainChips(land, before, after);
  return chips.length ? chips.join(' ') : `<span class="muted">${t('world.tes.cap')}</span>`;
}

/**
 * The argument off is false for a live button; where gold is short, callers pass the result of
 * noGold instead.
 */
const tileButton = (action: string, value: string | number, text: string, off: Grey = false, sure = false): string =>
  textButton('w', action, value, text, { cls: 'sm', dis: off, sure });

/** By what its price goes, and who pays it. */
const incomeOf = (home: City, lv: number): string =>
  `${incomeNote(improvementCost(home, lv), ...improvementTerms(home, lv))} <small class="muted">${oldCityPays(home)}</small>`;

/** What yields something now may yield nothing more at its next level. */
function vainHtml({ terr, tes = [] }: City, here: Built[number]): string {
  const lv = here.lv + 1;
  // Compares by identity, so here must be the very object from the city's list, not a copy.
  const others = tes.filter((one) => one !== here);
  // Warns only if the improvement adds something today and one level more would add nothing. One
  // that is already without effect gets no such note, since its card says so anyway.
  const vain = gainChips(terr, others, tes).length && !gainChips(terr, tes, [...others, { ...here, lv }]).length;
  return vain ? `<div class="wnote">${t('world.tes.up', { lv })}: ${t('world.tes.cap')}</div>` : '';
}

function standingHtml(map: WorldMapWindow, home: City, here: Built[number], head: string): string {
  const { i, id, lv } = here;
  const owns = siteOwnsTile(home.terr, i);
  const raze = `🔨 ${t('world.tes.raze')}`;
  let buttons = '';
  // While map.tesAsk names this tile, the question and its two answers replace the usual buttons,
  // so raising isn't offered in the middle of it.
  if (map.tesAsk === i) {
    const question = t('world.tes.razeQ', { gold: fmtNum(improvementRefund(home, here)) });
    buttons = `<div class="wnote">${question}</div><div class="acts">${tileButton('tesRazeOk', i, raze, false, true)}${tileButton('tesRazeNo', i, t('world.tes.no'))}</div>`;
  } else {
    // The cost doubles as the permission: 0 means that it can't be raised, be it at level 3, on
    // land not held, or on a hex won in a raid. The lines below test it for that.
    const cost = lv < 3 && owns && !home.terr?.won?.includes(i) ? improvementCost(home, lv + 1) : 0;
    const text = `⬆️ ${t('world.tes.up', { lv: lv + 1 })} · 💰 ${fmtNum(cost)}`;
    const up = cost ? tileButton('tesBuild', `${i}:${id}`, text, home.treasury < cost && noGold(cost)) : '';
    // Razing stays possible even where raising isn't, so a slot taken by an idle improvement can
    // be freed.
    buttons = `${cost ? vainHtml(home, here) : ''}<div class="acts">${up}${tileButton('tesRaze', i, raze)}</div>${cost ? incomeOf(home, lv + 1) : ''}`;
  }
  const all = builtBy(home);
  // The yield is what the city would lose without this one, not its value in isolation. Beside
  // others that already reach a limit it may be nothing.
  const yields = owns
    ? `✓ ${gainHtml(
        home.terr,
        all.filter((one) => one !== here),
        all,
      )}`
    : `<span class="bad">${t('world.tes.off')}</span>`;
  const name = t('world.tes.here', { icon: iconOf(id), name: improvementName(id), lv });
  return `${head}<div class="whexr"><b>${name}</b> ${yields}</div>${buttons}`;
}

function offerHtml(home: City, tile: number, kind: Improvement, fit: number, res: string | null): string {
  const { id, icon, boost } = kind;
  const cost = improvementCost(home, 1);
  // A fit of 1 is full; the kinds that don't fit at all were dropped by the caller, so what
  // remains here is the partial fit.
  const suits =
    fit === 1 ? `<span class="good">${t('world.tes.fit')}</span>` : `<span class="muted">${t('world.tes.half')}</span>`;
  const rich = res ? RESOURCE_BY_ID[res] : undefined;
  const more =
    res && rich && boost?.includes(res)
      ? ` ${t('world.tes.boost', { res: `${rich.icon} ${t(`world.res.${res}`)}` })}`
      : '';
  const built = builtBy(home);
  // A trial entry of level 1 is added to a new list, so the preview leaves the home city as it is.
  const gain = gainHtml(home.terr, built, [...built, { i: tile, id, lv: 1, g: 0 }]);
  const text = `${t('world.tes.build')} · ${fmtNum(cost)}`;
  return `<div class="wtesr"><div>${icon} <b>${improvementName(id)}</b> ${suits}${more}<br>✓ ${gain}</div>${tileButton('tesBuild', `${tile}:${id}`, text, home.treasury < cost && noGold(cost))}</div>`;
}

/** What the player may do with a tile of his own land. */
function ownTileHtml(map: WorldMapWindow, q: number, r: number): string {
  const home = homeOf(map);
  const land = home?.terr;
  // Nothing is offered without a home city with known land, nor while map.opts.place is set.
  if (!home || land?.q === undefined || land.r === undefined || map.opts.place) return '';
  // The position in SITE_HEXES is the tile number used throughout the land and its improvements.
  // For land at 33, 21, the hex 34, 21 is found by the offset 1, 0.
  const tile = SITE_HEXES.findIndex(([dq, dr]) => (land.q ?? 0) + dq === q && (land.r ?? 0) + dr === r);
  const built = builtBy(home);
  const here = built.find(({ i }) => i === tile);
  const contested = Boolean(land.con?.includes(tile));
  // Rejects -1, a hex out of reach, and tile 0, where nothing is offered. A standing improvement
  // or a dispute lets the card through even if the tile isn't held.
  if (tile <= 0 || !(here || contested || siteOwnsTile(land, tile))) return '';

  const hall = hallLevel(home);
  const slots = improvementSlots(hall);
  const count = slots ? ` <span class="muted">${t('world.tes.slots', { used: built.length, n: slots })}</span>` : '';
  const head = `<div class="whexr"><b>🏗️ ${t('world.tes.title')}</b>${count}</div>`;
  // What stands there since before the raid stays, and can't be raised either.
  const claim = land.won?.includes(tile) ? `<div class="wnote">⚑ ${t('world.tes.claim')}</div>` : '';
  // Comes before the refusals, so that an improvement on disputed or won land can still be seen
  // and razed.
  if (here) return standingHtml(map, home, here, head) + claim;
  const refusal = (text: string): string => `${head}<div class="wnote">${text}</div>`;
  if (contested) return refusal(t('world.tes.err.con'));
  if (claim) return head + claim;
  if (!slots) return refusal(t('world.tes.slotsNone', { n: improvementSlotsNextHall(0) }));
  // Full slots refuse a new improvement; the text names the hall that brings the next slot, if
  // there is one.
  if (built.length >= slots) {
    const next = improvementSlotsNextHall(hall);
    return refusal(t(next ? 'world.tes.err.slotsNext' : 'world.tes.err.slots', { n: slots, h: next }));
  }
  const ground = siteTile(land, tile);
  const res = hexResource(q, r);
  const first = IMPROVEMENTS.filter(({ id }) => id === map.ledFor);
  // The kind the player was led here for goes first. The set then drops its second appearance and
  // keeps the order of the rest.
  const offers = [...new Set([...first, ...IMPROVEMENTS])].flatMap((kind) => {
    const fit = ground && improvementFit(kind, ground.cls, ground.coast);
    return fit ? offerHtml(home, tile, kind, fit, res) : [];
  });
  if (!offers.length) return refusal(t('world.tes.err.land'));
  return `${head}${offers.join('')}<div class="whexn muted">${incomeOf(home, 1)} ${t('world.tes.note')}</div>`;
}

// The card of a hex

function lordName(map: WorldMapWindow, id: number): string {
  // A claim may name a city that the map can't find; it then shows as a question mark. Tags and
  // names are escaped because they go straight into HTML.
  const city = map.cityOf(id);
  if (!city) return '?';
  const cls = id === map.data?.me ? 'goldc' : map.mate(city) ? 'allyc' : '';
  return `<span${cls && ` class="${cls}"`}>${city.tag ? `[${esc(city.tag)}] ` : ''}${esc(city.name)}</span>`;
}

function ownerHtml(map: WorldMapWindow, claim: Claim | undefined): string {
  const names = (ids: readonly number[]): string => ids.map((id) => lordName(map, id)).join(' · ');
  if (!claim) return `<span class="muted">${t('world.hex.free')}</span>`;
  // A dispute is tested before the owner, since claim.own alone would name one side as if the
  // matter were settled.
  if (claim.con) return `<span class="bad">⚔️ ${t('world.hex.con')}</span>: ${names(claim.con)}`;
  return `${t('world.hex.owner')}: <b>${lordName(map, claim.own)}</b>`;
}

function claimHtml(map: WorldMapWindow, claim: Claim | undefined): string {
  if (!claim?.lost) return '';
  const lost = claim.lost.map((id) => lordName(map, id)).join(' · ');
  const text = claim.con
    ? t('world.hex.claimOut', { lost })
    : t('world.hex.claim', { who: lordName(map, claim.own), lost });
  // With no losers given, claimEnd takes all the beaten sides, so the time is that of the first of
  // them to return.
  return `<div class="wnote goldc">⚑ ${text}${leftText(claimEnd(map, claim), map.now())}</div>`;
}

function hexHint(me: number, claim: Claim | undefined): string {
  // The order matters: a beaten player is told how he gets the hex back even if others still
  // dispute it. For player 1, a dispute of 1 and 2 promises the hex for a won raid, while one of
  // 1, 2 and 3 gets the general note.
  if (claim?.lost?.includes(me)) return 'world.hex.claimBack';
  if (claim?.lost && claim.own === me && !claim.con) return 'world.hex.claimMine';
  // Among three, one beaten side still leaves the other.
  if (claim?.con?.includes(me) && claim.con.length === 2) return 'world.hex.conWin';
  return claim?.con ? 'world.hex.conNote' : 'world.hex.note';
}

function yieldHtml(q: number, r: number): string {
  const row = RESOURCE_BY_ID[hexResource(q, r) ?? ''];
  if (!row) return `<div class="wnote muted">${t('world.hex.nores')}</div>`;
  const one = fxText(row.fx, resourceEffect(row, 1)).text;
  const cap = t('world.hex.cap', { v: fxText(row.fx, row.cap).text });
  return `<div class="wnote">${row.icon} <b>${t(`world.res.${row.id}`)}</b> <span class="good">✓ ${one}</span> <span class="muted">${cap}</span></div>`;
}

function foreignHtml(map: WorldMapWindow, q: number, r: number): string {
  // His own is told of below; on land that changed hands another may stand beside it.
  const own = homeOf(map) && map.data?.me;
  // Without a home city the value of own matches no mark, so the player's improvements are shown
  // here too, as ownTileHtml then stays empty.
  const mark = improvementMarks(map).find((one) => one.q === q && one.r === r && one.city !== own);
  if (!mark) return '';
  const { id, lv, on } = mark;
  const off = on ? '' : ` <span class="muted">${t('world.tes.offO')}</span>`;
  return `<div class="whexr">🏗️ ${t('world.tes.here', { icon: iconOf(id), name: improvementName(id), lv })}${off}</div>`;
}

export function hexCard(map: WorldMapWindow, q: number, r: number): string {
  // The claim is fetched once and shared by owner, claim and hint, so these parts of the card
  // can't disagree.
  const claim = territory(map).get(hexKey(q, r));
  const region = regionList()[hexRegion(q, r)]?.name ?? '';
  return `<div class="wname"><b>⬡ ${t(`world.hex.cls.${hexClass(q, r)}`)}</b> <span class="muted">📍 ${region}</span></div>
    ${yieldHtml(q, r)}${foreignHtml(map, q, r)}<div class="wloc">${ownerHtml(map, claim)}</div>${claimHtml(map, claim)}
    ${ownTileHtml(map, q, r)}<div class="whexn muted">${t(hexHint(map.data?.me ?? 0, claim), { h: SPOIL_HOURS, n: LAND_LEAD, reach: LAND_REACH.join(', ') })}</div>
    <div class="acts"><button class="btn" data-w="hexClose" data-back>${t('ui.common.close')}</button></div>`;
}

// What a place is like

const traitsAt = (x: number, y: number) => SITE_TRAITS.filter(({ id }) => siteTraits(x, y).includes(id));

const traitRows = (x: number, y: number): string =>
  traitsAt(x, y)
    .map(
      ({ id, icon, plus, minus }) =>
        `<div><b>${icon} ${siteTraitName(id)}</b> ${effectSpan(...plus)} ${effectSpan(...minus)}<br><small class="muted">${t(`world.site.${id}.d`)}</small></div>`,
    )
    .join('');

export function siteHtml(x: number, y: number, open: boolean): string {
  const click = ` data-w="site" title="${t('world.card.more')}"`;
  // Both the open and the folded form carry the same data-w action, so one click target serves for
  // unfolding and folding.
  if (open) return `<div class="wtraits"${click}>${traitRows(x, y)}<i>▴</i></div>`;
  const chips = traitsAt(x, y).map(({ id, icon }) => `<span class="chip">${icon} ${siteTraitName(id)}</span>`);
  return `<div class="wsite"${click}>${chips.join('')}<i>${t('world.card.fx')} ▾</i></div>`;
}

/** Places whose drawback brings raids are hard for a first city. */
const HARDSHIPS: readonly FxKey[] = ['raidN', 'raidT'];
/**
 * Looks only at which effect the drawback touches, not at how large it is.
 */
export const toughSite = (x: number, y: number): boolean =>
  traitsAt(x, y).some(({ minus }) => HARDSHIPS.includes(minus[0]));

/** What a place gives and takes, in sum. `unfolded`: all its traits stand below, with what they mean. */
export function siteSum(x: number, y: number, unfolded = false): string {
  const hard = toughSite(x, y);
  const verdict = `<b class="${hard ? 'bad' : 'good'}">${t(hard ? 'rira.site.hard' : 'rira.site.even')}</b>`;
  // What one trait gives, another may take: the new lord sees what is left of it, the good first.
  const fx = { ...SITE_FX_DEFAULTS };
  // changeFx works on the object it is given, hence the copy of the defaults above; otherwise one
  // place would leak into the next.
  for (const { plus, minus } of traitsAt(x, y)) for (const change of [plus, minus]) changeFx(fx, change);
  // Traits that cancel out leave no chip. Against a default of 1, a sum of 1.004 is dropped and
  // 1.01 is kept.
  const keys = (Object.keys(fx) as FxKey[]).filter((key) => Math.abs(fx[key] - SITE_FX_DEFAULTS[key]) >= 0.005);
  // Good and bad are judged on the sum, not on the trait an effect came from, so a drawback
  // outweighed by a gain counts as good.
  const [good, bad] = [true, false].map((wanted) => keys.filter((key) => fxText(key, fx[key]).good === wanted));
  const chips = [...(good ?? []), ...(bad ?? [])].map((key) => effectSpan(key, fx[key]));
  // Whoever founds his first city knows neither tax nor raids: what they mean comes before the figures.
  const told = traitsAt(x, y).map(({ id, icon }) => `<span class="wtold">${icon} ${t(`world.site.${id}.d`)}</span>`);
  // The explanations are left out when unfolded, because the rows below already hold them.
  return `${verdict} ${unfolded ? '' : told.join('')}${chips.join(' ')}`;
}

/** The pros and cons of a place that a new lord thinks about; the sum stays above what it is made of. */
export function sitePlain({ siteOpen }: WorldMapWindow, x: number, y: number): string {
  const more = siteOpen ? '▴' : `${t('rira.site.more')} ▾`;
  const sum = `<div class="wsite ufk-site" role="button" tabindex="0" data-w="site" title="${t('world.card.more')}">${siteSum(x, y, siteOpen)}<i>${more}</i></div>`;
  return siteOpen ? `${sum}<div class="wtraits">${traitRows(x, y)}</div>` : sum;
}

function growthText() {
  // Reads just the first two steps of growth, and the text has room for these two.
  const [first, last] = LAND_GROWTH;
  return t('world.place.grow', { a: first?.hexes, ha: first?.hall, b: last?.hexes, hb: last?.hall });
}

/** The land that a new city would have at once. */
export function firstLand(map: WorldMapWindow, x: number, y: number): string {
  const { q, r } = hexAt(x, y);
  // Cities farther than 6 hexes are left out of the calculation. An alliance of 0 drops the key
  // altogether, so lords without one don't appear to share it.
  const near = (map.data?.cities ?? [])
    .map(({ id, x: cx, y: cy, hall, ally, bare }) => ({
      ...hexAt(cx, cy),
      id,
      hall,
      ...(ally && { ally }),
      ...(bare && { bare }),
    }))
    .filter((city) => hexDist(q, r, city.q, city.r) <= 6);
  // Whoever moves has a castle already, and may have allies.
  const home = map.opts.war?.home;
  const ally = map.opts.ally?.id();
  // The provisional id must differ from those of the cities nearby. A first city starts with hall
  // 1, while a lord who moves brings his present hall, and his alliance if he has one.
  const settler = { id: 2 ** 31, q, r, hall: home ? hallLevel(home) : 1, ...(ally && { ally }) };
  // No won raids are passed in, so the forecast rests on the cities' places, halls and alliances.
  const land = normSiteLand(siteHexes(territoryMap([...near, settler]), settler));
  const size = t('world.place.terr', { n: land?.own.length ?? 0 });
  return `<div class="whexr"><b>🗺️ ${size}</b> ${resourceChips(land)}</div><div class="whexn muted">${growthText()}</div>`;
}
