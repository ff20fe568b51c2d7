/*
 * Draws the map of one keep as an HTML string from the server's overview and what the panel has
 * chosen. `keepMap` is the entry: it adds the head and the latest events, and between them either
 * a launcher for the 3D view or the flat map with a panel beside it. The flat map lies in layers:
 * the picture, an SVG with areas and routes, the badges, and the squads on their way. Nothing here
 * changes the war: buttons carry an action in `data-y` and its value in `data-v`, which are
 * handled elsewhere.
 */
import { KEEP_PICTURES } from '../../art/pictures/keeps';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { KEEP_ZONES, type KeepId, keepName, keepZoneCount } from '../../core/tables/keep';
import { durationText } from '../../core/timefmt';
import type { KeepOverview, KeepRecord, KeepSquad } from '../../net/records/keep';
import { pageClock } from '../../net/serverclock';
import { classes } from '../kit/kit';
import { allyBannerColor } from '../kit/labels';
import { innerGateLabel, innerGatesText, keepZoneName } from './keeplabels';
import type { KeepWarPanel } from './panel';
import {
  bar,
  eventLine,
  gateOf,
  guardsAt,
  isHot,
  isOurs,
  isWarOn,
  left,
  lookAt,
  shortName,
  swornTo,
  zonesOf,
} from './pieces';
import { zonePanel } from './zone';

/** The map of one keep: its zones, who stands there, and the ways of the squads. */

interface Spot {
  readonly x: number;
  readonly y: number;
}

/** Spots are in percent of the box; paths, routes and inner gates in map units, as in the box itself. */
export interface KeepMapLayout {
  readonly k: KeepId;
  /**
   * Becomes the `viewBox` of the overlay, and its width and height give the map its proportions.
   */
  readonly box: readonly [x: number, y: number, w: number, h: number];
  /** Badges by zone; the Hidden Passage comes last. */
  readonly at: readonly Spot[];
  /** By gate: where squads wait in line, and where they camp. */
  readonly front: readonly Spot[];
  /**
   * Besides placing squads, these count when the map is cropped, so that no camp falls outside the
   * visible band.
   */
  readonly camp: readonly Spot[];
  /** By zone, as SVG paths with the even-odd rule. */
  readonly area: readonly string[];
  /** By gate, as SVG points. */
  readonly route: readonly string[];
  /** The isle's outline, as an SVG path. */
  readonly shore: string;
  /**
   * The middle of each inner gate, in the order of the directions: the index also picks its health
   * and its name.
   */
  readonly ig: readonly (readonly [x: number, y: number])[];
}

/**
 * What the map needs from the painted pictures. They may not be there yet; then the built-in
 * picture is used and the flat map shows a waiting text.
 */
export interface KeepPictures {
  keepMapLayout(keep: KeepId): KeepMapLayout;
  /** The address of a keep's picture in its owner's colour; null while it is being painted, and `ready` tells when to ask again. */
  keepImageUrl(keep: KeepId, colour: string | null, ready: () => void): string | null;
}

const LAST_EVENTS = 3;
/**
 * The side of an inner gate's square, in map units.
 */
const INNER_GATE = 10;

// The head

function switchIcon(info: KeepOverview, keep: KeepRecord): string {
  // The first match wins: a fight matters more than who owns the keep, and one's own keep more
  // than plans or squads there.
  if (isHot(info, keep)) return '🔴';
  if (isOurs(info, keep)) return '🛡️';
  const wanted = info.atk[keep.id] || info.squads.some((squad) => squad.keep === keep.id);
  return wanted ? '🎯' : '🏰';
}

function headHtml(war: KeepWarPanel, info: KeepOverview, shown: KeepId): string {
  const keeps = info.keeps.map(
    (keep) =>
      `<button${keep.id === shown ? ' class="on"' : ''} data-y="kmk" data-v="${keep.id}">${switchIcon(info, keep)} ${keepName(keep.id)}</button>`,
  );
  // An age that rounds to 59 reads in seconds, and from 60 on `durationText` words it, which takes
  // milliseconds. While `war.at` is still 0 there has been no answer, and the button shows no age.
  const seconds = Math.round((pageClock() - war.at) / 1000);
  const age = seconds < 60 ? t('keep.map.ago', { n: seconds }) : durationText(1000 * seconds);
  const refresh = `<button class="${classes('btn sm km-rf', war.asking && 'on')}" data-y="krefresh" data-v="0" title="${esc(t('keep.map.refresh'))}">🔄${war.at ? ` ${age}` : ''}</button>`;
  return `<div class="km-h"><div class="seg km-sw">${keeps.join('')}</div>${refresh}</div>`;
}

/**
 * Gives the last part of a text key. `roleText` and the hint beside the map both build on it, so a
 * new role needs a text in each of the two groups. The pact is asked about before ownership,
 * because a partner's keep isn't ours but mustn't read as a target.
 */
function roleOf(info: KeepOverview, keep: KeepRecord): string {
  if (!info.ally) return 'none';
  if (swornTo(info, keep)) return 'pact';
  if (!isOurs(info, keep)) return isWarOn(info) ? 'atkWar' : 'atk';
  // Right after a war an own keep reads as in peace.
  return { idle: 'own', settle: 'own', muster: 'ownMuster', war: 'ownWar' }[info.state];
}

/** Its own war is one for a keep only while somebody is at its gates. */
function roleText(info: KeepOverview, keep: KeepRecord) {
  const role = roleOf(info, keep);
  const attacked = zonesOf(keep.id).some((zone) => lookAt(info, keep, zone).foes > 0) || isHot(info, keep);
  // Chooses between two quiet texts: a keep held since before this window is calm, one won since
  // it began has just been taken. Either is used only in place of `ownWar`.
  const calm = keep.since >= info.win.from ? 'ownTaken' : 'ownCalm';
  return t(`keep.map.role.${role === 'ownWar' && !attacked ? calm : role}`, { keep: keepName(keep.id) });
}

// On the ground

const kindOf = (keep: KeepId, zone: number): string => KEEP_ZONES[keep]?.[zone]?.kind ?? 'pass';
/** What lies on top comes last. */
const LAYERS = ['out', 'in', 'hall', 'gate', 'pass'];

function areasHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord, { area }: KeepMapLayout): string {
  // SVG paints later shapes over earlier ones, and the topmost takes the click. Without this order
  // a wide outer area could cover a gate or the hall.
  return zonesOf(keep.id)
    .sort((a, b) => LAYERS.indexOf(kindOf(keep.id, a)) - LAYERS.indexOf(kindOf(keep.id, b)))
    .map((zone) => {
      const { hot, foes } = lookAt(info, keep, zone);
      // A fight hides the mark for waiting foes. With neither, the value is false and no class is
      // added.
      const state = hot ? 'hot' : foes > 0 && 'q';
      const cls = classes('km-a', war.zone === zone && 'on', state, Boolean(keep.our?.[zone]) && 'my');
      return `<path class="${cls}" fill-rule="evenodd" d="${area[zone] ?? ''}" data-y="kmz" data-v="${zone}"/>`;
    })
    .join('');
}

function overlayHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord, map: KeepMapLayout) {
  const routes = war
    .routesOf(keep.id, war.zone)
    .map(({ g, c }) => `<polyline class="km-r ${c}" points="${map.route[g] ?? ''}"/>`);
  // Takes the first zone that reports inner gates; the layout has one set of places for them.
  // While none are reported, no squares are drawn.
  const inner = keep.zones?.find(({ ig }) => ig?.length)?.ig;
  const marks = inner
    ? map.ig.map(([x, y], dir) => {
        // A direction without a report counts as standing.
        const broken = (inner[dir]?.[0] ?? 1) <= 0;
        // From the middle to the corner that SVG wants: a gate at 100 spans 95 to 105.
        const [left0, top] = [x - INNER_GATE / 2, y - INNER_GATE / 2];
        return `<rect class="${classes('km-ig', broken && 'x')}" x="${left0}" y="${top}" width="${INNER_GATE}" height="${INNER_GATE}" rx="2"><title>${innerGateLabel(dir)}</title></rect>`;
      })
    : [];
  // `preserveAspectRatio="none"` stretches the drawing over the whole element. That keeps paths in
  // map units in line with badges placed in percent.
  return `<svg class="km-ov" viewBox="${map.box.join(' ')}" preserveAspectRatio="none">${areasHtml(war, info, keep, map)}${routes.join('')}${marks.join('')}</svg>`;
}

const MIDDLE: Spot = { x: 50, y: 50 };
const place = ({ x, y }: Spot): string => `style="left:${x.toFixed(1)}%;top:${y.toFixed(1)}%"`;

function badgeHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord, zone: number): string {
  const { id, stone, our } = keep;
  const { icon, foes, hot, down, held, record } = lookAt(info, keep, zone);
  const kind = kindOf(id, zone);
  const ours = isOurs(info, keep);
  // The third number of `stone` is compared with the clock, so the lock goes away by itself when
  // that moment has passed.
  const sealed = kind === 'hall' && stone[2] > war.now();
  const mine = ours ? guardsAt(info, id, zone).length : 0;
  const tag = record?.qa ? `<i class="km-tag">${esc(record.qa)}</i>` : '';
  // A known 0 is shown, since an empty post is worth seeing, while undefined leaves the shield
  // out. Entries without a value become empty text when joined.
  const numbers = [
    held === undefined ? '' : `<span>🛡️${held}</span>`,
    record && `<span>${innerGatesText(record)}</span>`,
    mine ? `<span class="km-me">👤${mine}</span>` : '',
    foes ? `<span class="km-q">⚔️${foes}${tag}</span>` : '',
  ];
  let health = '';
  // The order matters: a gate may also have `max`, but its own health comes first. The hall shows
  // its stone only while the keep reports zones, and a zone with nothing to measure gets no bar.
  if (record?.gate) health = bar(...record.gate, 'gate');
  else if (kind === 'hall' && keep.zones) health = bar(stone[0], stone[1], 'stone');
  else if (record?.max) health = bar(record.hp, record.max);
  // When all who wait are his own, their number stands there already.
  const alone = record?.qa === info.ally?.tag && foes === our?.[zone];
  // Names the alliance's share only at a keep that isn't its own. With five foes of whom three are
  // ours it reads "[A] 3"; when all three waiting are ours and the tag is ours too, it would say
  // the same twice.
  const fighters = !ours && info.ally && !alone && our?.[zone];
  const attackers = fighters ? `<small class="km-o">[${esc(info.ally?.tag)}] ${fighters}</small>` : '';
  const cls = classes('km-b', `km-${kind}`, war.zone === zone && 'on', hot && 'hot', down && 'down');
  return `<button class="${cls}" data-y="kmz" data-v="${zone}" title="${esc(keepZoneName(id, zone))}"><span class="km-n">${sealed ? '🔒' : icon} <b>${shortName(id, zone)}</b></span><span class="km-c">${numbers.join('')}</span>${health}${attackers}${hot ? '<i class="km-x">⚔️</i>' : ''}</button>`;
}

// His squads

const SQUAD_MARKS = { march: '🥾', camp: '⛺', fight: '⚔️', q: '⏳', home: '⏳' } as const;
/**
 * Divides the squads between two drawers: those outside are placed freely, the others hang at
 * their zone's badge. Each squad is thus drawn once.
 */
const isOutside = ({ st }: KeepSquad): boolean => st === 'march' || st === 'camp';

/**
 * With a spot the squad stands by itself and shows the time left; without one it hangs at a badge,
 * and the title names its state instead.
 */
function squadHtml(war: KeepWarPanel, { keep, zone, st, at, heroes, n }: KeepSquad, spot?: Spot): string {
  // Four faces at most. A hero who isn't in the realm, or a realm that isn't loaded, gives a
  // question mark.
  const faces = heroes.slice(0, 4).map((id) => {
    const cls = war.realm?.heroes.find((hero) => hero.id === id)?.cls;
    return (cls && CLASS_BY_ID[cls]?.icon) ?? '❔';
  });
  const state = spot ? left(at, war.now()) : t(`keep.sq.${st}`);
  const title = [keepZoneName(keep, zone), state, t('keep.ui.alive', { n })].join(' · ');
  const mark = spot ? `<small>${SQUAD_MARKS[st]} ${state}</small>` : ` ${SQUAD_MARKS[st]}`;
  return `<button class="km-t km-${st}" ${spot ? place(spot) : ''} data-y="kmz" data-v="${zone}" title="${esc(title)}">${faces.join('')}${mark}</button>`;
}

/** On their way and in their camps. */
function marchersHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepId, map: KeepMapLayout): string {
  // Counts the squads already drawn at each gate, so that later ones are shifted and don't cover
  // them. With a camp at 50/50 the third stands at 58/60; the upper limits keep long rows inside
  // the box.
  const stacks = new Map<number, number>();
  return info.squads
    .filter((squad) => squad.keep === keep && isOutside(squad))
    .map((squad) => {
      const gate = gateOf(keep, squad.zone) ?? 0;
      const { x, y } = map.camp[gate] ?? MIDDLE;
      const k = stacks.get(gate) ?? 0;
      stacks.set(gate, k + 1);
      return squadHtml(war, squad, { x: Math.min(96, x + 4 * k), y: Math.min(97, y + 5 * k) });
    })
    .join('');
}

/** A zone's badge; the squads that stand there hang at its outer edge, where no other badge is. */
function zoneHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord, zone: number, at: Spot): string {
  const here = info.squads.filter((one) => one.keep === keep.id && one.zone === zone && !isOutside(one));
  const squads = here.map((squad) => squadHtml(war, squad)).join('');
  // In the lower half of the map the outer edge is below the badge, so the squads hang there.
  const own = squads && `<div class="km-ts${at.y > MIDDLE.y ? ' low' : ''}">${squads}</div>`;
  return `<div class="km-z" ${place(at)}>${badgeHtml(war, info, keep, zone)}${own}</div>`;
}

/** Room above and below the outermost spots, in percent of the box: for what is written there. */
const MARGIN = 9;

/** The part of the picture that the keep takes, 0 to 1: around it is only sky. */
function bandOf({ at, camp }: KeepMapLayout): { readonly top: number; readonly high: number } {
  // The places in line before the gates don't count, only badges and camps. With rows from 12 to
  // 88 the band runs from 3 to 97, which gives a top of 0.03 and a height of 0.94.
  const rows = [...at, ...camp].map(({ y }) => y);
  const top = Math.max(0, Math.min(...rows) - MARGIN);
  return { top: top / 100, high: (Math.min(100, Math.max(...rows) + MARGIN) - top) / 100 };
}

function flatMap(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord, image: string): string {
  const map = war.doors.pictures()?.keepMapLayout(keep.id);
  // Without a layout there are no places for badges or squads, even if a picture is at hand.
  if (!map) return `<div class="km-map"><div class="km-wait">${t('keep.map.painting')}</div></div>`;
  const [, , w, h] = map.box;
  const picture = `<img class="km-img" src="${esc(image)}" alt="" draggable="false">`;
  const badges = zonesOf(keep.id).map((zone) => zoneHtml(war, info, keep, zone, map.at[zone] ?? MIDDLE));
  const overlay = overlayHtml(war, info, keep, map);
  const { top, high } = bandOf(map);
  // Percentages here refer to the visible frame, not to the whole picture. With a top of 0.1 and a
  // height of 0.8 the land is 125% high and moved up by 12.5%, so exactly the band shows. `--wide`
  // has to divide by the same height, or the picture would be distorted.
  const land = `top:${((-100 * top) / high).toFixed(1)}%;height:${(100 / high).toFixed(1)}%`;
  return `<div class="km-map" style="--wide:${(w / (h * high)).toFixed(3)}"><div class="km-land" style="${land}">${picture}${overlay}${badges.join('')}${marchersHtml(war, info, keep.id, map)}</div></div>`;
}

function legendKey(info: KeepOverview, keep: KeepRecord): string {
  // Live numbers come first, whoever owns the keep.
  if (keep.zones) return 'keep.map.legendLive';
  return isOurs(info, keep) ? 'keep.map.legendOwn' : 'keep.map.legend';
}

// The way into the 3D view

function launcher(info: KeepOverview, keep: KeepRecord, image: string): string {
  const { id } = keep;
  const ours = isOurs(info, keep);
  const hot = isHot(info, keep);
  const picture = `<img class="km-img" src="${esc(image)}" alt="" draggable="false">`;
  const name = hot ? t('klv.watch') : `🏰 ${t('keep.map3.open')}`;
  // The value ends in a colon without a zone, which `parseKeepZone` reads as the keep alone.
  const go = `<button class="${classes('km3-go', hot && 'hot')}" data-y="klive" data-v="${id}:" title="${esc(t('klv.watchTip'))}">${picture}<span><b>${name}</b><small>${t(ours ? 'keep.map3.own' : 'keep.map3.atk')}</small></span></button>`;
  const zones = zonesOf(id).map((zone) => {
    const { icon, foes, hot: fought, down, held, record } = lookAt(info, keep, zone);
    const mine = ours ? guardsAt(info, id, zone).length : 0;
    const inner = record ? innerGatesText(record) : '';
    const figures = [
      held === undefined ? '' : `<b>🛡️${held}</b>`,
      inner && `<b>${inner}</b>`,
      mine ? `<b>👤${mine}</b>` : '',
      foes ? `<small>⚔️${foes}</small>` : '',
    ];
    // Names the keep as well as the zone, unlike the badges of the flat map, which carry the zone
    // alone.
    return `<button class="${classes('km-c', fought && 'hot', down && 'down')}" data-y="kmz" data-v="${id}:${zone}" title="${esc(keepZoneName(id, zone))}">${icon} ${shortName(id, zone)} ${figures.filter(Boolean).join(' ')}</button>`;
  });
  return `${go}<div class="km-strip km3-z">${zones.join('')}</div><p class="km-l">${t('keep.map3.zones')}</p>`;
}

export function keepMap(war: KeepWarPanel, info: KeepOverview): string {
  const shown = war.shownKeep;
  const keep = info.keeps[shown];
  if (!keep) return '';
  const { owner } = keep;
  const colour = owner && allyBannerColor(owner.banner, owner.id);
  // While the picture in the owner's colour is still being painted this gives null, and the
  // built-in one fills in. The callback draws the panel again when the painted one is ready. A
  // keep without an owner asks with a null colour.
  const image = war.doors.pictures()?.keepImageUrl(shown, colour, () => war.render()) ?? KEEP_PICTURES[shown];
  const role = roleOf(info, keep);
  // Filtering makes a new list, so sorting it leaves the server's log in its order.
  const events = info.log
    .filter(({ a }) => a?.['kp'] === shown)
    .sort((a, b) => b.t - a.t)
    .slice(0, LAST_EVENTS)
    .map(eventLine);
  const news = events.length ? `<div class="km-ev">${events.join('')}</div>` : '';
  const head = `${headHtml(war, info, shown)}<p class="km-role">${roleText(info, keep)}</p>`;
  const live = keep.zones && 'live';
  // In this view the chosen zone isn't looked at, and no zone panel is drawn beside the launcher.
  if (war.doors.live3d()) {
    return `<div class="${classes('km km3', live)}">${head}${launcher(info, keep, image)}${news}</div>`;
  }
  // The choice may date from the other keep and be too high for this one; then it counts as none.
  // A number equal to the zone count is valid, since that is the Hidden Passage.
  const picked = war.zone !== null && war.zone <= keepZoneCount(shown) ? war.zone : null;
  const side =
    picked === null
      ? `<p class="km-hint">👆 ${t(`keep.map.tap.${role === 'pact' ? 'none' : role}`)}</p>`
      : zonePanel(war, info, keep, picked);
  return `<div class="${classes('km', live)}">${head}<div class="km-body"><div>${flatMap(war, info, keep, image)}<p class="km-l">${t(legendKey(info, keep))}</p></div><div>${side}${news}</div></div></div>`;
}
